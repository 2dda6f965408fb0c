/*
 * Walks a phone through the advertisement of a business: its ways to the map and to a call, the
 * card that it sends by WhatsApp, and its picture. Each test has a world of its own, whose
 * database it can read and change, and a phone that touches things and waits for what should
 * follow. Results are read from the screen, from the links opened or from the Outbox. Answers are
 * held back and requests lost on purpose, so that the awkward order of events happens every time.
 */
#include <gtest/gtest.h>

#include "tests/phone.h"

using namespace tests;

static const std::string sent = "The information about this business has been sent to your WhatsApp";

static void open_advertisement(Phone& phone) {
    phone.scroll_to("Clases de pan con Celia");
    phone.touch("Clases de pan con Celia");
    phone.wait_for_screen(screens::advertisement);
}

TEST(Advertisement, LeadsToTheBusiness) {
    World world;
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    open_advertisement(ana);
    ana.wait_until([&] { return ana.shows("img_rectangle_business_map_m_Business_Adv_Map_Icon"); },
                   "the business on its map");
    ana.pass(2);
    ana.picture("advertisement");
    ana.touch("img_go_to_google_maps");
    EXPECT_EQ(ana.opened().back(), "https://www.google.com/maps/search/?api=1&query=20.6455,-87.0795");
    ana.touch("img_go_to_call_business");
    EXPECT_EQ(ana.opened().back(), "tel:+529841000003");
    ana.key("back");
    ana.wait_for_screen(screens::home);
    open_advertisement(ana);
    ana.touch("img_back_to_4");
    ana.wait_for_screen(screens::home);
}

TEST(Advertisement, SendsItsCardOnlyToWhoHasANumberAndTellsHowThatWent) {
    World world;
    // Counts the cards with the right name, number and address. It must be 0 after the lost
    // request and exactly 1 after the second try, so a card sent twice would fail as well.
    const auto cards = [&] {
        return world.value(
            "SELECT COUNT(*) FROM Outbox WHERE TARGET='529841000001' AND BODY LIKE "
            "'%Clases de pan con Celia%Tel: +52 984 100 0003 Dir: Calle Laurel 291 Playa Caribe%'");
    };
    Phone phone(world);
    phone.wait_for_screen(screens::welcome);
    phone.touch("Continue as Guest");
    phone.wait_for("Horno Azul");
    open_advertisement(phone);
    phone.touch("img_share_with_whatsapp");
    phone.touch("button__msgbox_1");
    phone.wait_for_screen(screens::sign_in);

    phone.open_screen(screens::welcome);
    phone.sign_in("ana@demo.test");
    // The answer about Horno Azul is kept back until the advertisement of another business is
    // open. The card must still be Celia's.
    phone.hold_answers("WHERE S.ID=");
    phone.touch("Horno Azul");
    phone.key("back");
    open_advertisement(phone);
    phone.let_answers("WHERE S.ID=");  // the portal knows the other store only now
    phone.lose_requests("/Gateway/Message");
    phone.touch("img_share_with_whatsapp");
    phone.wait_for("Network Error");
    EXPECT_FALSE(phone.sees(sent));
    EXPECT_EQ(cards(), "0");
    // Holding the answer keeps the screen in the middle of sending, long enough for its picture.
    phone.hold_answers("/Gateway/Message");
    phone.touch("Try again");
    phone.pass(0.5);
    phone.picture("advertisement_sending");
    phone.let_answers("/Gateway/Message");
    phone.wait_for(sent);
    EXPECT_EQ(cards(), "1");
}

TEST(Advertisement, NeverShowsThePictureOfAnotherBusiness) {
    World world;
    // The copy takes the way over a table of its own because its ID has to change before it can
    // stand beside business 3.
    world.run(
        "CREATE TEMP TABLE More AS SELECT * FROM Businesses WHERE ID=3;"
        "UPDATE More SET ID=33, BUSINESS_NAME='Without a picture';"
        "INSERT INTO Businesses SELECT * FROM More; DROP TABLE More");
    Phone phone(world);
    phone.wait_for_screen(screens::welcome);
    phone.touch("Continue as Guest");
    phone.wait_for("Horno Azul");
    // The first advertisement is left before its picture has come. It arrives when the second one
    // is open, which has none to cover it.
    phone.hold_answers("business_advertisement");
    open_advertisement(phone);
    phone.key("back");
    phone.scroll_to("Without a picture");
    phone.touch("Without a picture");
    phone.wait_for_screen(screens::advertisement);
    phone.let_answers("business_advertisement");
    phone.pass(2);
    phone.picture("advertisement_without_picture");
    EXPECT_TRUE(phone.sees("Without a picture"));
}

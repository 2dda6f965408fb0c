// The account hub: who is signed in, and all that he can do with his account.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <iterator>

#include "tests/phone.h"

using namespace tests;
namespace fs = std::filesystem;

namespace {

// Goes through the account screen row by row and compares what the phone says with the Users table
// and the files on both sides. Each fixture starts on a fresh World, and its small helpers choose
// a row, answer a question or read a column. Requests are lost before they reach the server,
// answers are lost or held after it has acted, and the tests use this difference to see what the
// phone believes. A second phone on the same folder shows what outlives a restart. The last part
// follows a tester who replaces his position by one from the database.
const std::string no_position = "Your location is disabled", sos_code = "SET PANIC_BUTTON_SECURITY_CODE",
                  plan = "SET PLAN_NAME=''", deactivation = "SET STATUS='F'", upload = "Upload_dedazozeve",
                  virtual_gps = "__Get_Virtual_GPS2";

// A file that isn't there gives an empty string, so comparing two missing files would succeed.
// Tests that rely on a photo first make sure that there is one.
std::string content(const std::string& file) {
    std::ifstream in(file, std::ios::binary);
    return {std::istreambuf_iterator<char>(in), {}};
}

class Profile : public testing::Test {
  protected:
    void SetUp() override {
        // Written only where there is none yet. The unnamed stream closes at the end of the
        // statement, so the whole photo is on disk before a phone asks for it.
        if (!fs::exists(photo_on_server)) std::ofstream(photo_on_server) << "\xFF\xD8 an old photo \xFF\xD9";
    }
    // The second at the end lets the hub fill in what it gets from the server, before a test
    // touches a row.
    void open(const std::string& user = "ana@demo.test") {
        phone.sign_in(user);
        phone.touch("Profile");
        phone.wait_for_screen(screens::account);
        phone.pass(1);
    }
    void choose(const std::string& row) {
        phone.scroll_to(row);
        phone.touch(row);
        phone.pass(1);
    }
    // Waits for any part of the question, so a few telling words are enough, and gives the phone a
    // second to act on the button.
    void answer(const std::string& question, const std::string& button) {
        phone.wait_for(question);
        phone.touch(button);
        phone.pass(1);
    }
    // And leads back to the hub.
    void expect_way_to(const std::string& screen) {
        phone.wait_for_screen(screen);
        phone.open_screen(screens::account);
    }
    // Takes any SQL expression and not just a column, as in "PLAN_NAME || PLAN_ON", and reads it
    // from the server's row, not from the phone.
    std::string ana(const std::string& column) {
        return world.value("SELECT " + column + " FROM Users WHERE ID=1");
    }

    // The order of these members matters, as they are made from top to bottom: the photo on the
    // server needs the folder of the world, the phone needs the world, and its own photo needs the
    // folder of the phone.
    World world;
    const std::string photo_on_server = world.folder() + "/users_image/Profile__1.jpg";
    Phone phone{world};
    const std::string photo = phone.folder() + "/temporary/Profile__1.jpg";
};

TEST_F(Profile, LeadsToWhatBelongsToTheAccount) {
    open();
    phone.picture("profile_top");
    for (const char* line : {"Ana Rivero", "ana@demo.test / +52 984 100 0001", "Code to invite friends: ana"})
        EXPECT_TRUE(phone.sees(line)) << line;
    phone.wait_for("SOS Plan: SOS Inicio");
    // Winner Announcements and Promotional Events open the same screen, so there only the title
    // shows that the right row was followed.
    const struct {
        std::string row, screen, title;  // of a screen that serves several rows
    } rows[] = {{"Profile Data", screens::profile},
                {"Change Password", screens::change_password},
                {"Emergency Contacts", screens::contacts, "Emergency Contacts"},
                {"Bank Data", screens::bank_account},
                {"Track Active Orders", screens::active_orders, "My Orders"},
                {"Routes and SOS Alerts", screens::tracking},
                {"Past Shared Rides", screens::past_tracking},
                {"Invite your friends and win prizes", screens::phone_contacts},
                {"Friends registered in this period", screens::invited_friends},
                {"Check goals and prizes", screens::goals},
                {"Prizes won by you", screens::prizes},
                {"Winner Announcements", screens::events, "Winner Announcements"},
                {"Raffles List", screens::raffles},
                {"Promotional Events", screens::events, "Promotional Events"},
                {"My Active Tickets", screens::my_tickets},
                {"Sell Tickets and Win", screens::sell_ticket}};
    for (const auto& [row, screen, title] : rows) {
        SCOPED_TRACE(row);
        phone.scroll_to(row);
        // An impatient double touch must still lead to the one screen and not to whatever lies
        // below the finger there.
        phone.touch_twice(row);
        phone.wait_for_screen(screen);
        phone.wait_for(title);
        phone.open_screen(screens::account);
    }
    phone.picture("profile_middle");
    phone.scroll_to("Delete Temporary Files");
    phone.picture("profile_end");

    phone.lose_position();
    choose("Raffles List");
    answer(no_position, "OK");
    phone.cut_network(true);
    // Signing out needs the server. Without it the user stays signed in and on the hub, from where
    // he can go on.
    choose("Sign Out");
    answer("Network Error", "OK");
    EXPECT_EQ(phone.screen(), screens::account);
    phone.key("back");
    phone.wait_for_screen(screens::home);
}

TEST_F(Profile, OpensTheFormThatAnotherScreenAsksFor) {
    // Without an address his data are incomplete, so the wallet sends him to the profile form
    // first.
    world.run("UPDATE Users SET ADDRESS='' WHERE ID=2");
    phone.sign_in("dario@demo.test");
    phone.touch("Wallet");
    phone.touch("Add Payment Method");
    answer("Update Profile Data", "Yes");
    phone.wait_for_screen(screens::profile);
    // The form was opened on behalf of the wallet, so the back key returns there and not to the
    // hub. After that the request is used up, and Profile shows the account again.
    phone.key("back");
    phone.wait_for_screen(screens::wallet);
    phone.touch("Profile");
    phone.pass(1);
    EXPECT_EQ(phone.screen(), screens::account) << "only once";

    phone.touch("Wallet");
    phone.touch("Add Payment Method");
    answer("Update Profile Data", "Yes");
    phone.wait_for_screen(screens::profile);
    // This time he leaves the form by another way than back. The request has to be dropped all the
    // same, or the next touch on Profile would open the form.
    phone.open_screen(screens::home);  // as a ride does that goes on
    phone.touch("Profile");
    phone.pass(1);
    EXPECT_EQ(phone.screen(), screens::account) << "he wants to see his account";
}

TEST_F(Profile, OffersAGuestAnAccount) {
    // The same version as in the tests of the virtual GPS below, where that row does appear, so
    // its absence here is due to the guest and not to the version.
    Phone guest(world, {.version = "64"});
    guest.touch("Continue as Guest");
    guest.wait_for_screen(screens::home);
    guest.touch("Profile");
    guest.wait_for("Registration");
    guest.picture("profile_guest");
    for (const char* row : {"My Account", "Sign Out", "Turn On Virtual GPS"}) EXPECT_FALSE(guest.sees(row));
    guest.touch("img_hello_profile_image");
    guest.wait_for("You need to sign in to continue");
    guest.touch("Cancel");
    guest.touch("Registration");
    guest.wait_for_screen(screens::sign_up);
    guest.open_screen(screens::account);
    guest.touch("Sign In");
    guest.wait_for_screen(screens::sign_in);
}

TEST_F(Profile, KeepsANewPhotoUntilTheServerHasIt) {
    open();
    const std::string old = content(photo);
    // The phone begins with the server's photo, and giving up the choice must leave that copy as
    // it is.
    EXPECT_EQ(old, content(photo_on_server));
    phone.touch("img_hello_profile_image");
    phone.touch("Cancel");
    EXPECT_EQ(content(photo), old);

    // The upload is lost, so for a while the two sides differ: the new photo on the phone, the old
    // one on the server.
    phone.lose_requests(upload);
    phone.touch("img_hello_profile_image");
    phone.picture("profile_frames_photo");
    phone.touch("Done");
    phone.pass(1);
    phone.picture("profile_new_photo");
    const std::string chosen = content(photo);
    EXPECT_NE(chosen, old);
    EXPECT_EQ(content(photo_on_server), old);

    // The same folder after a restart. The photo still has to be sent, and the old one from the
    // server must not replace it on the phone meanwhile.
    Phone restarted(world, {.folder = phone.folder()});
    restarted.wait_for_screen(screens::home);
    restarted.touch("Profile");
    restarted.wait_until([&] { return content(photo_on_server) == chosen; }, "the photo on the server");
    EXPECT_EQ(content(photo), chosen);
}

TEST_F(Profile, ChangesTheSosCodeOnceTheServerHasIt) {
    // Stops short of any expectation, because the same steps end in a complaint, a network error
    // or success.
    const auto type_code = [&](const std::string& code) {
        choose("Change SOS code");
        phone.type("textfield_inputbox000_text", code);
        phone.touch("Update");
        phone.pass(1);
    };
    open();
    // Four characters, but only two digits once the blanks are gone.
    type_code(" 12 ");
    answer("The SOS code must have at least three digits", "OK");
    // The request never arrives, so 1234 still holds on the server. The phone must not offer 777
    // afterwards as if it were the code.
    phone.lose_requests(sos_code);
    type_code("777");
    answer("Network Error", "Cancel");
    EXPECT_EQ(ana("PANIC_BUTTON_SECURITY_CODE"), "1234");
    choose("Change SOS code");
    phone.picture("profile_sos_code");
    EXPECT_EQ(phone.text("textfield_inputbox000_text"), "") << "no other code holds yet";
    phone.touch("Cancel");

    // Here the server has already stored 888 when the error shows. Trying again sends the same
    // code once more, which changes nothing, and then the phone knows it, too.
    phone.lose_answers(sos_code);
    type_code("888");
    answer("Network Error", "Try again");
    EXPECT_EQ(ana("PANIC_BUTTON_SECURITY_CODE"), "888");
    choose("Change SOS code");
    EXPECT_EQ(phone.text("textfield_inputbox000_text"), "888");
    phone.touch("Cancel");

    // The code can also be changed in the profile form. The dialog has to show 999 then, not the
    // 888 that it set itself.
    choose("Profile Data");
    phone.type("textfield__auto_form_User_Profile_PANIC_BUTTON_SECURITY_CODE", "999");
    phone.touch("img_save_edit_profile");
    phone.wait_for_screen(screens::account);
    choose("Change SOS code");
    EXPECT_EQ(phone.text("textfield_inputbox000_text"), "999");
}

TEST_F(Profile, CancelsAPlanThatThereIs) {
    open();
    // The plan is looked up on the server before the question is asked. Trying again has to go on
    // to that question rather than end the matter.
    phone.lose_requests("SELECT PLAN_NAME");
    choose("Cancel SOS Plan");
    answer("Network Error", "Try again");
    phone.picture("profile_cancels_plan");
    answer("Your current SOS plan is \"SOS Inicio\"", "No");
    EXPECT_EQ(ana("PLAN_NAME"), "SOS Inicio");
    // Kept to be put back, since the steps after this one need a plan with its usual end.
    const std::string end = ana("PLAN_COVERAGE_EXPIRES_YYYY_MM_DD");
    world.run("UPDATE Users SET PLAN_COVERAGE_EXPIRES_YYYY_MM_DD='' WHERE ID=1");
    choose("Cancel SOS Plan");
    // Without an end date, the question follows directly on the name of the plan, with no line
    // about an expiry in between.
    answer("SOS Plan: SOS Inicio\n\nDo you want", "No");  // it has no end
    world.run("UPDATE Users SET PLAN_COVERAGE_EXPIRES_YYYY_MM_DD='" + end + "' WHERE ID=1");

    // The cancellation gets lost. The plan must still be there on the server and also in the line
    // of the hub.
    phone.lose_requests(plan);
    choose("Cancel SOS Plan");
    answer("Your current SOS plan is", "Yes");
    answer("Network Error", "Cancel");
    EXPECT_EQ(ana("PLAN_NAME"), "SOS Inicio");
    EXPECT_TRUE(phone.sees("SOS Plan: SOS Inicio"));

    choose("Cancel SOS Plan");
    answer("Your current SOS plan is", "Yes");
    answer("Your plan has been cancelled.", "OK");
    phone.wait_for("SOS Plan: Inactive");
    // The name is empty and the plan is off, so the two joined are just "F".
    EXPECT_EQ(ana("PLAN_NAME || PLAN_ON"), "F");
    world.run(
        "UPDATE Users SET PLAN_NAME='SOS Semanal' WHERE ID=1; UPDATE Users SET PLAN_ON='T', "
        "PLAN_COVERAGE_EXPIRES_YYYY_MM_DD='2026_01_01' WHERE ID=1");  // has run out
    choose("Cancel SOS Plan");
    answer("You do not have an SOS plan at the moment.", "OK");
    world.run(
        "UPDATE Vehicles SET OWNER_ID=1, PLAN_NAME='Flotilla Mensual' WHERE ID=4; UPDATE Vehicles SET "
        "PLAN_ON='T', "
        "PLAN_COVERAGE_EXPIRES_YYYY_MM_DD='2099_01_31' WHERE ID=4");  // which has the SOS service, too
    // His own plan has run out, but a vehicle that now belongs to him has one until 2099. The hub
    // names this as the cover, and speaks of a vehicle plan, which isn't cancelled from here.
    choose("Cancel SOS Plan");
    phone.wait_for("SOS Plan: Flotilla Mensual");
    EXPECT_TRUE(phone.sees("Your current vehicle plan is"));
    phone.picture("profile_covered_by_vehicle");
}

TEST_F(Profile, SignsOffWithoutATrace) {
    // Held before signing in, so the photo is still on its way when the user signs out. Its late
    // arrival must not put a file of his back on the phone.
    phone.hold_answers("users_image/Profile__1");
    open();
    phone.keep("$D__word_es_1.txt", "Te espero en la esquina");  // as a chat leaves it
    choose("Sign Out");
    phone.wait_for_screen(screens::welcome);
    phone.let_answers();
    phone.pass(1);
    EXPECT_FALSE(fs::exists(photo)) << "it came late";
    EXPECT_EQ(phone.kept("$D__word_es_1.txt"), "");
    // A restart on the same folder leads to the welcome screen, so nothing is left that would sign
    // him in again.
    Phone restarted(world, {.folder = phone.folder()});
    restarted.wait_for_screen(screens::welcome);
}

TEST_F(Profile, ClosesTheAccountOnlyWithTheServer) {
    // Joins the user with the vehicle he drives, so one query can show both the account's STATUS
    // and the vehicle's CURRENT_STATE. "TT" means that neither has been touched.
    const auto dario = [&](const std::string& state) {
        return world.value("SELECT " + state +
                           " FROM Users JOIN Vehicles ON DRIVER_ID=Users.ID WHERE Users.ID=2");
    };
    open("dario@demo.test");
    world.run("UPDATE Vehicles SET CURRENT_STATE='T'");
    // A trip under way keeps the account open. Cancelling it further down takes this hindrance
    // away, so the later refusal comes from the network alone.
    world.run(
        "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, DRIVER_ID) VALUES ('TRIP', 'Ride in Progress', "
        "1, "
        "(SELECT ID FROM Users WHERE EMAIL='dario@demo.test'))");
    choose("Close Account");
    answer("Do you want to deactivate and close your account?", "Yes, Proceed");
    answer("can't be closed while a trip is under way", "OK");
    EXPECT_EQ(dario("STATUS||CURRENT_STATE"), "TT");
    world.run("UPDATE Orders SET ORDER_TYPE='Ride Cancelled by Driver' WHERE ORDER_TYPE='Ride in Progress'");

    phone.lose_requests(deactivation);
    choose("Close Account");
    answer("Do you want to deactivate and close your account?", "Yes, Proceed");
    answer("Network Error", "Cancel");
    EXPECT_EQ(dario("STATUS||CURRENT_STATE"), "TT");

    // He leaves the hub before the answer comes. The account is closed on the server by then, so
    // the answer must still sign him out, whichever screen he is on.
    phone.hold_answers(deactivation);
    choose("Close Account");
    answer("Do you want to deactivate and close your account?", "Yes, Proceed");
    phone.touch("Home");
    phone.wait_for_screen(screens::home);
    phone.let_answers();
    phone.wait_for_screen(screens::welcome);
    answer("Your account has been deactivated", "OK");
    EXPECT_EQ(dario("CURRENT_STATE"), "F") << "nobody waits for him";
    phone.send_login("dario@demo.test");
    phone.wait_for("Account Disabled");
    EXPECT_FALSE(fs::exists(phone.folder() + "/documents/User_2")) << "his places are left";
}

TEST_F(Profile, IsHeldByNoOrderThatItsStoreHasForgotten) {
    // Moves the stored time of every store order by the given span, counting from where it stands,
    // so two calls with 20 days make 40.
    const auto make_older = [&](const char* time) {
        world.run(std::string("UPDATE Orders SET FECHO=datetime(FECHO,'") + time + "') WHERE KIND='STORE'");
    };
    const auto close = [&] {
        choose("Close Account");
        answer("Do you want to deactivate and close your account?", "Yes, Proceed");
    };
    open();
    // Twenty days are too few for an open order to be forgotten: the account is still held.
    make_older("-20 days");
    close();
    answer("can't be closed while an order is open", "OK");
    make_older("-20 days");
    // Now the orders are forty days older and one of them is paid. Ana may close her account,
    // because what is left to do with a paid order is up to the store.
    world.run("UPDATE Orders SET PAID='T', PAYMENT_METHOD='Wallet' WHERE ORDER_NUMBER='demo-order-1'");
    close();
    answer("Your account has been deactivated", "OK");

    const std::string held = "SELECT COUNT(*) FROM In_Hand WHERE WHAT='order' AND USER_ID=3";
    EXPECT_EQ(world.value(held), "3") << "the store has yet to earn what is paid";
    // Only paid orders are changed here, yet the count falls from 3 to 0. So old orders that
    // nobody paid were no longer holding the store either.
    world.run("UPDATE Orders SET ORDER_TYPE='eCommerce Sale' WHERE KIND='STORE' AND PAID='T'");
    EXPECT_EQ(world.value(held), "0");
}

TEST_F(Profile, GoesOnAfterThePurge) {
    open();
    choose("Delete Temporary Files");
    phone.picture("profile_asks_for_purge");
    // Nothing is deleted before the user agrees; the photo stands for all temporary files.
    phone.touch("Cancel");
    EXPECT_TRUE(fs::exists(photo));
    choose("Delete Temporary Files");
    phone.touch("Yes");
    EXPECT_TRUE(phone.sees("Please wait while we delete the temporary files."));
    // Looked at while the purge still shows its message. The file goes first and is fetched again
    // afterwards, so this check must come before the answer below.
    EXPECT_FALSE(fs::exists(photo));
    phone.picture("profile_purges");
    answer("please restart the app", "OK");
    EXPECT_TRUE(phone.sees("Sign Out"));
    EXPECT_TRUE(fs::exists(photo)) << "it has come again";
    phone.touch("Home");
    // The list of stores has to come back as well, although what the phone had stored of it may be
    // gone.
    phone.wait_for("Horno Azul");
}

// Starts with the admin signed in and on the hub. The body of the constructor can use the phone,
// as the members are ready by then.
class VirtualGps : public testing::Test {
  protected:
    VirtualGps() {
        tester.sign_in("admin@demo.test");
        open_hub();
    }
    void open_hub() {
        tester.open_screen(screens::account);
        tester.pass(1);
    }
    void choose(const std::string& row) {
        tester.scroll_to(row);
        tester.touch(row);
        tester.pass(1);
    }
    // User and password go into one field with a comma between them. What comes of it is left to
    // the caller.
    void name_user(const std::string& typed) {
        choose("V. GPS");
        tester.type("textfield_inputbox000_text", typed);
        tester.touch("Set");
        tester.pass(1);
    }
    void answer(const std::string& text, const std::string& button = "OK") {
        tester.wait_for(text);
        tester.touch(button);
    }
    // Ends on the sign-in screen, so callers open the hub again before the next row. Seven seconds
    // leave room for the position to be asked for more than once, even after a lost request.
    void expect_position(const std::string& position, const std::string& why) {
        tester.open_screen(screens::sign_in);  // which shows it
        tester.pass(7);
        EXPECT_TRUE(tester.sees(position)) << why << ": " << tester.text("label_current_gps_situation2");
    }

    World world;
    Phone tester{world, {.version = "64"}};
    const std::string own = "20.6476 , -87.083", virtual_place = "20.7 , -87.05";
};

TEST_F(VirtualGps, BelongsToWhoKnowsThePassword) {
    // Nobody has been named yet, so the switch refuses and tells what is missing.
    choose("Turn On Virtual GPS");
    answer("To use the virtual GPS, you must set its admin user.");
    name_user("admin@demo.test");
    answer("Please enter the user and the password");
    // Capitals don't matter for the name. The message repeats it as typed, while the row shows it
    // as the server has it.
    name_user("Admin@demo.test,demo1234");
    answer("Admin user (Admin@demo.test) Set");
    EXPECT_TRUE(tester.sees("Set Admin User (admin@demo.test) V. GPS"));
    tester.picture("profile_tester");

    // Ana has an account but is no admin, so she is refused. Neither this nor the lost request
    // after it may replace the admin who was set before.
    name_user("ana@demo.test,demo1234");
    answer("The admin user or the password is incorrect.");
    tester.lose_requests("VGPS_PASSWORD");
    name_user("ana@demo.test,demo1234");
    answer("Network Error", "Cancel");
    EXPECT_TRUE(tester.sees("Set Admin User (admin@demo.test) V. GPS"));
}

TEST_F(VirtualGps, HoldsOnEveryScreenUntilItEnds) {
    // The user has to be named first, as the switch refuses to turn on without one.
    const auto switch_on = [&] {
        name_user("admin@demo.test,demo1234");
        answer("Set");
        choose("Turn On Virtual GPS");
        answer("Virtual GPS has been turned ON");
    };
    // Blanks around the number are allowed in the database: ' 20.7 ' has to be shown as "20.7 ,
    // -87.05". Before the switch is on, this place has no effect.
    world.run("UPDATE Users SET CURRENT_LAT=' 20.7 ', CURRENT_LON='-87.05' WHERE ID=6");
    expect_position(own, "before");
    open_hub();
    // Two requests in a row get lost, and the virtual place must still show within the time that
    // expect_position() allows.
    tester.lose_requests(virtual_gps, 2);
    switch_on();
    expect_position(virtual_place, "on");
    // A request is under way, with 20.71 in its answer, when the virtual GPS is turned off. Let go
    // afterwards, this answer must not bring the virtual place back.
    tester.hold_answers(virtual_gps);
    world.run("UPDATE Users SET CURRENT_LAT='20.71' WHERE ID=6");
    tester.pass(2);
    open_hub();
    choose("Turn Off Virtual GPS");
    answer("Virtual GPS has been turned OFF");
    expect_position(own, "off");
    tester.let_answers();
    expect_position(own, "a late answer");

    open_hub();
    switch_on();
    // The switch belongs to the phone and not to the user: it holds through signing out and for
    // the next one who signs in, now with the 20.71 from the database.
    choose("Sign Out");
    tester.wait_for_screen(screens::welcome);
    expect_position("20.71 , -87.05", "signed off");
    tester.open_screen(screens::welcome);
    tester.sign_in("ana@demo.test");
    open_hub();
    expect_position("20.71 , -87.05", "for somebody else");
    open_hub();
    // Even somebody who is no tester can turn it off while it is on. Once it is off, the row is
    // gone for her, so she can't turn it on again.
    choose("Turn Off Virtual GPS");
    answer("Virtual GPS has been turned OFF");
    expect_position(own, "switched off by her");
    open_hub();
    tester.scroll_to("Delete Temporary Files");
    EXPECT_FALSE(tester.sees("Turn Off Virtual GPS")) << "she is no tester";
}

}  // namespace

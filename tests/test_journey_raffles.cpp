// Raffles and events: from the list to a ticket, and from the draw to the winners.
#include <gtest/gtest.h>

#include "tests/phone.h"

using namespace tests;

// Plays raffles and events on simulated phones, from the list through the choice of a number, the
// confirmation and the payment to the tickets, the draw and the winners. Each test has a world of
// its own and shapes the raffle with SQL, often after a phone has loaded its list, so that the app
// has to cope with stale data. Tests that buy a ticket go through this helper, which needs the
// raffle list to be open and leaves the phone on the ticket choice. What was sold is then read
// from the Tickets table.
static void choose_bicycle(Phone& phone) {
    phone.wait_for("Bicicleta de playa");
    phone.pass(1);
    phone.touch("Bicicleta de playa");
    phone.wait_for_screen(screens::choose_ticket);
    phone.pass(1);
}

// Only rows with an order count as sold. The numbers come as plain decimals joined by commas, so
// ticket 000 alone gives "0".
static std::string tickets_of(World& world, int user) {
    return world.value(
        "SELECT group_concat(BOLETO_BASE_10) FROM Tickets WHERE EVENT_ID=1 AND ORDER_ID<>0 AND USER_ID=" +
        std::to_string(user));
}

TEST(Raffles, SellTheNumberThatWasChosen) {
    World world;
    // SQLite's printf makes 200 spaces and replace turns each into " más", so the description
    // grows by 200 words and pushes the price far down the confirmation screen.
    world.run("UPDATE Raffles SET DESCR=DESCR||replace(printf('%200s',''),' ',' más') WHERE ID=1");
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.open_screen(screens::raffles);
    ana.wait_for("Bicicleta de playa");
    ana.pass(1);
    ana.picture("raffles");
    choose_bicycle(ana);
    ana.picture("ticket_choice");
    world.run("DELETE FROM Tickets WHERE EVENT_ID=1");

    // 000 has been sold since the list was loaded; a second phone is told so when it pays.
    Phone eva(world);
    eva.sign_in("eva@demo.test");
    eva.open_screen(screens::raffles);
    choose_bicycle(eva);
    // Both phones reach the confirmation before either pays, so both hold number 000 and the clash
    // can only come out at the payment.
    for (Phone* phone : {&ana, &eva}) {
        phone->touch("Complete Purchase");
        phone->wait_for_screen(screens::confirm_ticket);
        phone->pass(1);
        EXPECT_TRUE(phone->sees("Ticket Number: 000"));
        EXPECT_TRUE(phone->sees("Ticket Price: $25")) << "below a long description";
    }
    ana.picture("ticket_confirm");
    // The order decides who wins: Ana pays first and gets the ticket, and Eva's payment for the
    // same number is then refused.
    for (Phone* phone : {&ana, &eva}) {
        phone->touch("Complete Purchase");
        phone->wait_for_screen(screens::pay);
        phone->pass(1);
        phone->touch("Pay");
        phone->pass(3);
    }
    EXPECT_TRUE(eva.sees("This ticket is already sold. Please choose another number."));
    ana.touch("OK");
    ana.wait_for_screen(screens::my_tickets);
    ana.wait_for("Ticket Number: 000");
    ana.picture("tickets");
    EXPECT_EQ(tickets_of(world, 1), "0");

    // Back at the choice, the number is no longer offered.
    eva.touch("OK");
    eva.wait_for_screen(screens::choose_ticket);
    eva.pass(1);
    eva.touch("Complete Purchase");
    EXPECT_TRUE(
        eva.sees("That ticket is no longer available. Please pick another one, or let us get you any "
                 "available ticket."));
    // Replaces the sold number with a free one, after which the purchase can go on.
    eva.touch("Give me any available ticket");
    eva.touch("Complete Purchase");
    eva.wait_for_screen(screens::confirm_ticket);
}

TEST(Raffles, TellWhenNoTicketCanBeBought) {
    World world;
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.open_screen(screens::raffles);
    ana.wait_for("Bicicleta de playa");
    ana.pass(1);
    ana.lose_requests("rnd=41368");
    ana.touch("Bicicleta de playa");
    ana.wait_for_screen(screens::choose_ticket);
    ana.wait_for("Cancel");
    ana.touch("Cancel");
    // The tickets haven't arrived because their request was lost, so there is none to hand out yet
    // and the user is asked to wait.
    ana.touch("Get me any available ticket");
    EXPECT_TRUE(ana.sees("We are still loading the tickets. Please try again in a few seconds."));
    ana.touch("OK");
    ana.pass(1);
    ana.touch("Complete Purchase");
    ana.wait_for_screen(screens::confirm_ticket);

    // Either reason ends the sales by itself. The first draw is only 20 minutes away; the second
    // is a week ahead, so there only FINALIZED can be the cause.
    for (const char* change :
         {"DRAW_AT=datetime(NOW(),'+20 minutes')", "DRAW_AT=datetime(NOW(),'+7 days'),FINALIZED='T'"}) {
        ana.open_screen(screens::raffles);
        ana.pass(1);
        // Changed after the list is on screen, so the raffle can still be touched there and the
        // refusal has to come on the way to the tickets.
        world.run(std::string("UPDATE Raffles SET ") + change + " WHERE ID=1");
        ana.touch("Bicicleta de playa");
        ana.wait_for("Ticket Sales Have Ended");
        ana.touch("OK");
        ana.wait_for_screen(screens::home);
    }
}

TEST(Raffles, TakeNothingButDigits) {
    World world;
    // Sets the length of a ticket number to five digits, which is also why the untouched field
    // shows "00000".
    world.run("UPDATE Raffles SET NBOLETOS=5 WHERE ID=1");
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.open_screen(screens::raffles);
    choose_bicycle(ana);
    // The sign, the point and the letter are dropped, leaving 1523789; the field is full after
    // five digits, so 15237 stays and 89 is lost.
    ana.type("textfield_boleto", "-1.5e23789");
    EXPECT_EQ(ana.text("textfield_boleto"), "15237");
    ana.picture("ticket_typed");
    ana.touch("Complete Purchase");
    ana.wait_for("Ticket Number: 15237");
    ana.key("back");
    ana.wait_for_screen(screens::choose_ticket);
    EXPECT_EQ(ana.text("textfield_boleto"), "15237") << "to change a digit of it";
    // Going back keeps the typed number, but coming in again from the list starts afresh.
    ana.open_screen(screens::raffles);
    choose_bicycle(ana);
    EXPECT_EQ(ana.text("textfield_boleto"), "00000");
}

TEST(Raffles, LetASellerBuyForACustomer) {
    World world;
    world.run("UPDATE Settings SET ADMIN_COMMISSION_TICKET_SALE=0.1");
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.open_screen(screens::sell_ticket);
    ana.type("textfield_phone_or_email", "ana@demo.test");
    ana.touch("Verify Customer");
    ana.wait_for("You can't sell tickets to yourself.");
    ana.touch("OK");
    ana.type("textfield_phone_or_email", "nobody@demo.test");
    ana.touch("Verify Customer");
    ana.wait_for("We couldn't find that customer. Please try again.");
    ana.touch("OK");
    // The number is typed with spaces and must still find the customer, whose name shows up later
    // on the payment screen.
    ana.type("textfield_phone_or_email", "984 100 0004");
    ana.picture("sell_tickets");
    ana.touch("Verify Customer");
    ana.wait_for("Yes");
    ana.picture("sell_confirm");
    ana.touch("Yes");
    ana.wait_for_screen(screens::raffles);
    choose_bicycle(ana);
    ana.touch("Proceed");
    ana.touch("Get me any available ticket");
    ana.touch("Complete Purchase");
    ana.wait_for_screen(screens::confirm_ticket);
    ana.touch("Complete Purchase");
    ana.wait_for_screen(screens::pay);
    ana.pass(1);
    EXPECT_TRUE(ana.sees("Bruno Salas"));
    ana.touch("Pay");
    ana.wait_for("OK");
    ana.touch("OK");
    ana.wait_for_screen(screens::account);
    // The ticket belongs to user 4, the customer, although Ana touched Pay. Any number will do,
    // since she asked for whichever was available.
    EXPECT_NE(tickets_of(world, 4), "");
    EXPECT_EQ(world.value("SELECT WALLET_BALANCE FROM Wallets WHERE USER_ID=4"), "300");
}

TEST(Raffles, ShowWhoHasWon) {
    World world;
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.open_screen(screens::raffles);
    ana.pass(1);
    ana.touch("Ended");
    ana.wait_for("Winning Numbers");
    ana.pass(1);
    ana.picture("raffles_over");
    ana.touch("Tableta de dibujo");
    // An ended raffle stays in the list, but touching it gives a message instead of the ticket
    // choice.
    EXPECT_TRUE(ana.sees("This raffle has ended."));
    ana.touch("OK");
    ana.touch("Winning Numbers");
    ana.wait_for_screen(screens::winners);
    ana.wait_for("Ticket Number: 07");
    ana.picture("winners");
    ana.touch("img_back_winning_tickets");
    ana.wait_for("Award Event");
    ana.pass(1);
    ana.touch("Award Event");
    ana.wait_for_screen(screens::award);
    ana.pass(3);
    ana.picture("draw_first");
    ana.pass(3);
    ana.picture("draw_ball");
    // The digits of 07 appear one after the other, so the test waits for "0" first; waiting for
    // "07" alone wouldn't show that the draw goes digit by digit.
    ana.wait_until([&] { return ana.text("label_final_results") == "0"; }, "the first digit");
    ana.wait_until([&] { return ana.text("label_final_results") == "07"; }, "the second digit");
    ana.wait_for("Ticket Price: $20");
    ana.picture("draw_end");
}

TEST(Raffles, KeepTheirPlaceWhileAnAwardShows) {
    World world;
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.open_screen(screens::raffles);
    ana.touch("Ended");
    ana.wait_for("Winning Numbers");
    ana.drag(240, 800, 240, 200);
    ana.pass(2);
    // Taken once the list has come to rest after the drag. The same texts after the way back prove
    // that both the tab and the scroll position were kept.
    const std::vector<std::string> seen = ana.texts();
    ana.touch("button_premiacion_id_6");
    ana.wait_for("Watch the Award Event Online");
    ana.pass(1);
    ana.picture("award_link");
    ana.touch("Watch the Award Event Online");
    // Compares the whole list, so a link opened twice would fail as well.
    EXPECT_EQ(ana.opened(), std::vector<std::string>{"https://example.com/television"});
    ana.key("back");
    ana.wait_for_screen(screens::raffles);
    ana.pass(1);
    EXPECT_EQ(ana.texts(), seen);
}

TEST(Events, DrawThePrizeThatIsPicked) {
    World world;
    // Two numbers for the tertiary prizes, so the third one has none. Touching it below brings a
    // message instead of a draw.
    world.run("UPDATE Raffles SET WINNING_TICKET_NUMBERS_PREMIO_TERCIARIO='08,33' WHERE ID=7");
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.open_screen(screens::account);
    ana.pass(1);
    ana.scroll_to("Promotional Events");
    ana.touch("Promotional Events");
    ana.wait_for("Tarde de regalos");
    ana.pass(1);
    ana.picture("events");
    ana.touch("Tarde de regalos");
    EXPECT_TRUE(ana.sees("You don't need a ticket to attend this event"));
    ana.touch("OK");

    ana.open_screen("990p");
    ana.touch("raffle events");
    ana.wait_for_screen(screens::events);
    ana.touch("Ended");
    ana.wait_for("Award Event");
    ana.pass(1);
    ana.touch("Award Event");
    ana.wait_for("Tertiary Prize #3");
    ana.touch("Tertiary Prize #3");
    ana.wait_for("..... Award Event .....");  // it has no number yet
    ana.touch("OK");
    ana.picture("event_prizes");
    ana.touch("Secondary Prize #2");
    ana.wait_for("Cena para dos");
    // The test leaves after the first digit, so the draw is cut off while it still has work to do.
    ana.wait_until([&] { return ana.text("label_final_results") == "6"; }, "the first digit");

    // Back at the prizes, nothing of that draw goes on.
    ana.key("back");
    // Long enough for the abandoned draw to show itself if it were still running; the list of
    // prizes has to be there all the same.
    ana.pass(12);
    EXPECT_TRUE(ana.sees("Main Prize #1"));
    ana.touch("Main Prize #1");
    // The result must be the main prize's number alone, with no trace of the 6 from the draw
    // before.
    ana.wait_until([&] { return ana.text("label_final_results") == "17"; }, "its number");
    ana.key("back");
    ana.key("back");
    ana.wait_for("Winning Numbers");
    ana.touch("Winning Numbers");
    ana.wait_for_screen(screens::winners);
    // The winners are looked up one by one with a scroll before each, as they needn't all fit on
    // the screen; 17 is the number the main draw has just ended on.
    for (const char* number : {"17", "04", "62"}) {
        ana.scroll_to(std::string("Ticket Number: ") + number);
        EXPECT_TRUE(ana.sees(std::string("Ticket Number: ") + number));
    }
}

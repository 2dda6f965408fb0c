// The wallet: its payment methods come, prove themselves and go, and money follows them once, whatever is
// lost.
#include <gtest/gtest.h>

#include <filesystem>

#include "tests/payer.h"
#include "tests/phone.h"

using namespace tests;

namespace {

// Joins the count and the cents of the recharges behind the test charges to the card ending in
// 0005. One charge of $3.70 that was booked once reads "1 370"; booked twice, it would read "2
// 740".
std::string validations(World& world) {
    return world.value(
        "SELECT COUNT(*)||' '||SUM(CENTS) FROM Movements WHERE USER_ID=1 AND MTYPE='Wallet Recharge'"
        " AND ORDER_ID IN (SELECT ID FROM Orders WHERE CREDIT_CARD='Visa|0005')");
}

// Answers the question that an unproved card asks when it is touched. It returns without waiting
// for the outcome, so the caller can lose or hold answers beforehand and decide itself which
// notice must follow.
void tell_charge(Phone& phone, const std::string& amount) {
    phone.touch("....0005");
    phone.type("textfield_inputbox000_text", amount);
    phone.touch("OK");
}

}  // namespace

// Others end and cancel what she pays for.
TEST(Wallet, HoldsWhatItShowsWhileSheLooksAtIt) {
    World world;
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    // Cut before the wallet opens, so that no balance can have arrived and the dots have to stand
    // in for it, however long she waits.
    ana.cut_network(true);
    ana.touch("Wallet");
    ana.pass(20);
    EXPECT_EQ(ana.text("label_current_ride_cash_balance"), "...");
    ana.cut_network(false);
    ana.wait_for("$2,000");
    // The fee goes straight into the database and nothing is touched afterwards. The wallet has to
    // notice by itself that 2,000 - 5 = 1,995.
    world.run(
        "INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, PASSENGER_ID, AMOUNT_TOTAL_PAID) "
        "VALUES ('FEE', 'Ride Cancelled by Customer', 'FEE', 1, 5)");
    ana.wait_for("$1,995");
}

// The same touches mean different things here. Opened from the tabs, the wallet marks the chosen
// method and stays; opened by screen 990p, it hands the choice over and returns there.
TEST(Wallet, LetsAnotherScreenAskForAMethod) {
    World world;
    add_new_card(world, "T");
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    // Holding just this answer keeps the dots on the screen long enough to be checked; letting it
    // go must replace them without another touch.
    ana.hold_answers("WALLET_BALANCE");
    ana.touch("Wallet");
    EXPECT_EQ(ana.text("label_current_ride_cash_balance"), "...");
    ana.let_answers("WALLET_BALANCE");
    ana.wait_for("$2,000");
    ana.picture("wallet");
    ana.touch("....4242");
    EXPECT_EQ(ana.screen(), screens::wallet) << "nobody has asked";
    EXPECT_TRUE(ana.shows("img_chosen_method_4"));

    // This card has not proved itself yet, so a touch brings up the question for the code instead
    // of choosing it.
    ana.touch("....0005");
    ana.wait_for("Code from Our Email");
    ana.key("back");  // ends the typing
    ana.key("back");
    EXPECT_EQ(ana.screen(), screens::wallet) << "the way back leads out of the question first";
    ana.key("back");
    EXPECT_EQ(ana.screen(), screens::home);
    ana.open_screen("990p");
    ana.touch("way to pay");
    ana.picture("wallet_picker");
    EXPECT_FALSE(ana.sees("Favorite")) << "the tabs lead away from who asks";
    ana.touch("....0005");
    ana.wait_for("Code from Our Email");
    ana.picture("wallet_validation");
    // The same two steps back ended in the wallet above. Now that 990p is waiting, the second one
    // leads out to it.
    ana.key("back");  // ends the typing
    ana.key("back");
    EXPECT_EQ(ana.screen(), "990p");
    ana.touch("way to pay");
    // Choosing this method answers 990p at once. The next visit shows it marked, so the choice has
    // outlived the return.
    ana.touch("Configure Mercado Pago");
    EXPECT_EQ(ana.screen(), "990p");
    ana.touch("way to pay");
    EXPECT_TRUE(ana.shows("img_chosen_method_3"));
}

// She adds what she lacks on the way, and the one who has asked still waits for her. Not so when she has gone
// on to something else.
TEST(Wallet, LeadsBackToWhoAskedAfterEachDetour) {
    World world;
    // Without an address and a customer token, adding a payment method has to ask for her profile
    // first, which makes that detour longer than the others.
    world.run("UPDATE Users SET ADDRESS='', ZELPAY_CUSTOMER_TOKEN='' WHERE ID=1");
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.open_screen("990p");
    ana.touch("way to pay");
    for (const char* detour : {"Add Funds", "Transfer", "Transactions", "Gift Code", "Add Payment Method"}) {
        SCOPED_TRACE(detour);
        ana.touch(detour);
        ana.pass(1);
        // Not every detour asks for the profile, so the question is answered only where it shows
        // up.
        if (ana.sees("Update Profile Data")) ana.touch("Yes");
        EXPECT_NE(ana.screen(), screens::wallet);
        ana.key("back");  // ends the typing
        // Where no typing was open, the first step back has already reached the wallet. A second
        // one would then leave it and spoil the check.
        if (ana.screen() != screens::wallet) ana.key("back");
        ana.wait_for_screen(screens::wallet);
    }
    EXPECT_FALSE(ana.sees("Favorite"));
    // After five detours the wallet still knows who asked: this touch leads to 990p instead of
    // staying.
    ana.touch("Wallet");
    ana.wait_for_screen("990p");

    ana.touch("way to pay");
    ana.touch("Transactions");
    // Leaving through the tab bar, unlike stepping back, drops the question. That is why choosing
    // cash afterwards stays in the wallet.
    ana.touch("button_floating_tabbar_4");
    ana.touch("Cash");
    EXPECT_EQ(ana.screen(), screens::wallet) << "nobody waits any more";
    ana.open_screen("990p");
    ana.touch("way to pay");
    // The question is left open on purpose when Ana signs off. Eva must find the plain wallet with
    // its tabs, not a picker that belongs to someone else.
    ana.open_screen("990p");
    ana.touch("sign off");
    ana.sign_in("eva@demo.test");
    ana.open_screen(screens::wallet);
    EXPECT_TRUE(ana.sees("Favorite")) << "that was Ana's question";
}

TEST(Wallet, ShowsAGuestWhatAnAccountOpens) {
    World world;
    Phone guest(world);
    guest.wait_for_screen(screens::welcome);
    guest.open_screen(screens::wallet);
    // A guest has no balance to wait for, so it reads $0 at once and not the dots that stand for a
    // missing answer.
    EXPECT_EQ(guest.text("label_current_ride_cash_balance"), "$0");
    for (const char* control : {"Add Funds", "Transfer", "Transactions", "Gift Code", "Add Payment Method"}) {
        guest.touch(control);
        guest.wait_for("You need to sign in to continue");
        // Cancel has to leave the wallet usable, or the next control in the list could not be
        // touched.
        guest.touch("Cancel");
    }
    guest.touch("Add Funds");
    guest.touch("Continue");
    EXPECT_EQ(guest.screen(), screens::sign_in);
}

// Each request on the way may get lost, or its answer after the work was done.
TEST(Wallet, CardProvesToBeItsUsersByATestCharge) {
    // One way for the charge to go wrong: a request that never reaches the server, or an answer
    // lost after the server has done the work. An empty text loses nothing. The first member goes
    // to add_new_card and also decides which refusal is expected.
    struct Break {
        const char *demo, *request, *answer;
    };
    for (const auto& [demo, request, answer] :
         {Break{"T", "", ""}, Break{"F", "", ""}, Break{"F", "Autenticate_Card", ""},
          Break{"F", "", "Autenticate_Card"}, Break{"F", "INSERT INTO Orders", ""},
          Break{"F", "", "INSERT INTO Orders"}}) {
        SCOPED_TRACE(std::string(demo) + request + "|" + answer);
        World world;
        add_new_card(world, demo);
        Phone ana(world);
        ana.sign_in("ana@demo.test");
        ana.touch("Wallet");
        // The right amount is 3.70. 3.07 has the same digits in another order, so a comparison
        // that is careless about the decimals would let it through.
        tell_charge(ana, "3.07");
        ana.wait_for(*demo == 'T' ? "The code is not correct." : "The amount is not correct.");
        ana.touch("OK");
        // The wrong try is counted in what the phone keeps, the count that blocks it after ten.
        EXPECT_EQ(ana.kept("$D_Validation_Error"), "1");

        // Set only after the wrong try, so that the loss strikes the attempt with the right
        // amount.
        if (*request) ana.lose_requests(request);
        if (*answer) ana.lose_answers(answer);
        tell_charge(ana, "3.70");
        // A loss may end in two ways. Either the phone reports a network error and she tells the
        // amount again, or the payment is on its way and completes without her. Both have to
        // arrive at the same balance and at a single movement.
        if (*request || *answer) {
            ana.pass(1);
            if (ana.sees("Network Error")) {
                ana.touch("OK");
                tell_charge(ana, "3.70");
            } else {
                ana.touch("OK");  // on its way
                ana.picture("wallet_due");
                ana.wait_for("The payment has been completed successfully.");
                ana.touch("OK");
            }
        }
        ana.wait_for("$2,003.7");
        // Once proved, the new card moves to the first place among the cards, so its picture
        // carries the 4 and no longer the 5.
        ana.wait_until([&] { return ana.shows("img_use_method_4"); }, "the new card is the first, and valid");
        // One movement of 370 cents, even where the answer was lost after the order was stored and
        // the amount was told twice.
        EXPECT_EQ(validations(world), "1 370");
        EXPECT_EQ(world.value("SELECT COUNT(*) FROM Cards WHERE USER_ID=1"), "2");
    }
}

// Neither another user nor a sign-off, a restart or a full phone gives a thief more tries.
TEST(Wallet, TenWrongTestChargesBlockThePhone) {
    World world;
    add_new_card(world, "T");
    // User 5 gets the same card, so that whoever signs in second on this phone has a ....0005 to
    // try as well.
    world.run(std::string("INSERT INTO Cards (USER_ID, CARD) VALUES (5, '") + new_card + "')");
    std::string folder;
    {
        Phone phone(world);
        phone.sign_in("ana@demo.test");
        phone.touch("Wallet");
        const std::string in_the_way = phone.folder() + "/documents/Validation_Error.unfinished";
        // A folder that is not empty stands where the phone wants to write its count, so the
        // writing fails just as it would without room. The amount must then get no verdict, or
        // tries could be had without being counted.
        std::filesystem::create_directories(in_the_way + "/as on a full phone");
        tell_charge(phone, "3.71");
        phone.wait_for("Your phone's storage is full.");
        phone.touch("OK");
        std::filesystem::remove_all(in_the_way);
        // The try on the full phone has used up none of the ten: each of these is still answered,
        // and the block shows only afterwards.
        for (int tries = 1; tries <= 10; ++tries) {
            tell_charge(phone, "3.71");
            phone.wait_for("The code is not correct.");
            phone.touch("OK");
        }
        phone.open_screen("990p");
        phone.touch("sign off");
        folder = phone.folder();
    }
    // The first phone is gone by the end of its block, and this one starts on the same folder. The
    // count can have come along only through what was stored there.
    Phone phone(world, {.folder = folder});
    phone.sign_in("eva@demo.test");
    phone.touch("Wallet");
    phone.touch("....0005");
    phone.wait_for("Our fraud prevention system has blocked");
    phone.touch("OK");
    // Adding a card is closed too; otherwise a new card would open a way round the block.
    phone.open_screen(screens::add_card);
    phone.touch("button_save_card");
    phone.wait_for("Our fraud prevention system has blocked");
}

// What one phone chooses, proves or removes, the other one of the same user knows.
TEST(Wallet, ACardLivesOnTwoPhones) {
    World world;
    add_new_card(world, "F");
    Phone ana(world), other(world);
    for (Phone* phone : {&ana, &other}) {
        phone->sign_in("ana@demo.test");
        phone->touch("Wallet");
        phone->wait_for("....0005");
    }
    ana.touch("....4242");
    tell_charge(ana, "3.7");
    ana.wait_until([&] { return ana.shows("img_use_method_4"); }, "it is valid");
    // The other phone's list is held back as it was before the proof. There the new card is still
    // number 5, while on Ana's phone it is number 4 by now. The removal must hit the card that is
    // shown, not whatever holds that place on the server.
    other.hold_answers("AS CCS");
    other.touch("img_remove_card_5");  // which it still has as it was
    other.touch("Remove");
    other.wait_until([&] { return !other.sees("....0005"); }, "it is gone");
    EXPECT_EQ(world.value("SELECT COUNT(*) FROM Cards WHERE USER_ID=1"), "1");
    other.let_answers();

    // A ride in progress that is paid with the remaining card makes the server refuse its removal.
    // Once the ride is cancelled below, the same touches succeed.
    world.run(
        "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, PAYMENT_METHOD, CARD_TOKEN) SELECT 'TRIP', "
        "'Ride in Progress', 1, 'Credit Card', CARD_TOKEN FROM Gateway_Cards WHERE LAST4='4242'");
    other.touch("img_remove_card_4");
    other.touch("Remove");
    other.wait_for("A ride that is under way is paid with this card.");
    other.touch("OK");
    world.run(
        "UPDATE Orders SET ORDER_TYPE='Ride Cancelled by Customer' WHERE ORDER_TYPE='Ride in Progress'");

    ana.wait_until([&] { return !ana.sees("....0005"); }, "the list as it is now");
    // Ana is already on the way to pay with 4242 when the other phone removes it, so her payment
    // names a card that no longer exists and has to fail.
    ana.touch("Add Funds");
    other.touch("img_remove_card_4");
    other.touch("Remove");
    other.wait_until([&] { return !other.sees("....4242"); }, "it is gone");
    ana.type("textfield_amount_to_recharge", "100");
    ana.touch("button_proceed_with_recharge");
    ana.touch("Yes");
    ana.wait_for("Your payment could not be processed.");
    ana.touch("OK");
    ana.key("back");
    // The card she had chosen does not vanish silently. It stays with a notice and without a
    // button to remove it, while cash takes its place as the chosen method.
    ana.wait_for("Visa ....4242\nThis card is no longer among your payment methods.");
    ana.picture("wallet_card_gone");
    EXPECT_FALSE(ana.shows("img_remove_card_4"));
    EXPECT_TRUE(ana.shows("img_chosen_method_1"));
}

TEST(Wallet, RemovedCardIsGoneOnlyWhenTheServerSaysSo) {
    World world;
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.touch("Wallet");
    ana.touch("....4242");
    EXPECT_TRUE(ana.shows("img_chosen_method_4"));
    const auto remove = [&] {
        ana.touch("img_remove_card_4");
        ana.wait_for("Are you sure you want to remove this card?");
    };
    remove();
    ana.touch("Cancel");
    remove();
    // Here the request never arrives, so the card still exists and has to stay in the list.
    ana.lose_requests("DELETE FROM Cards");
    ana.touch("Remove");
    ana.wait_for("Network Error");
    EXPECT_TRUE(ana.sees("....4242"));
    // Now the server removes the card but the phone doesn't hear of it. It must report an error
    // again, and only the list of the next visit shows the truth.
    ana.lose_answers("DELETE FROM Cards");
    ana.touch("Try again");
    ana.wait_for("Network Error");
    ana.touch("Cancel");
    ana.touch("Home");
    ana.touch("Wallet");
    ana.wait_until([&] { return !ana.sees("....4242"); }, "the card is gone");
    EXPECT_TRUE(ana.shows("img_chosen_method_1")) << "cash pays instead";
    EXPECT_EQ(world.value("SELECT COUNT(*) FROM Cards WHERE USER_ID=1"), "0");
}

TEST(Wallet, LateAnswersLeaveTheNextVisitAlone) {
    World world;
    add_new_card(world, "T");
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.touch("Wallet");
    // The order is stored and the card proved, but the phone learns nothing of it before she has
    // left the wallet and come back.
    ana.hold_answers("INSERT INTO Orders");
    tell_charge(ana, "3.7");
    ana.touch("Home");
    ana.touch("Wallet");
    ana.wait_until([&] { return ana.shows("img_use_method_4"); }, "the server has it first already");
    // The proved card has taken number 4, so number 5 is now the old 4242.
    ana.touch("img_remove_card_5");
    ana.hold_answers("DELETE FROM Cards");
    ana.touch("Remove");
    // The answer to the earlier visit's charge overtakes the one to the removal. It may show its
    // notice, but must not end the waiting sign that belongs to the removal.
    ana.let_answers("INSERT INTO Orders");
    ana.wait_for("The payment has been completed successfully.");
    ana.touch("OK");
    EXPECT_TRUE(ana.shows("img_wait_for_card_update")) << "the removal has no answer yet";
    ana.let_answers();
    ana.wait_until([&] { return !ana.sees("....4242"); }, "the other card is gone");
    EXPECT_TRUE(ana.shows("img_remove_card_4"));
    EXPECT_FALSE(ana.shows("img_remove_card_5")) << "each card is there once";
}

TEST(Wallet, MakesAPayerOfWhoAddsTheFirstCard) {
    World world;
    world.run("UPDATE Users SET ADDRESS='' WHERE ID=2");
    Phone dario(world);
    dario.sign_in("dario@demo.test");
    dario.touch("Wallet");
    dario.touch("Add Payment Method");
    dario.wait_for("Update Profile Data");
    dario.touch("No");
    world.run("UPDATE Users SET ADDRESS='Calle 1' WHERE ID=2");
    // The server makes the customer, but the phone sees an error. Trying again must leave the user
    // with a token that the gateway knows, which the join below checks.
    dario.lose_answers("Create_Customer_Token");
    dario.touch("Add Payment Method");
    dario.wait_for("Network Error");
    dario.touch("Try again");
    dario.wait_until([&] { return !dario.shows("img_wait_for_card_update"); },
                     "the next screen or its notice");
    EXPECT_EQ(world.value("SELECT COUNT(*) FROM Users JOIN Gateway_Customers ON USER_ID=Users.ID"
                          " AND CUSTOMER_TOKEN=ZELPAY_CUSTOMER_TOKEN WHERE USER_ID=2"),
              "1");
}

// A card by direct debit: the bank refuses, then approves, and its mandate ends with the card.
TEST(Wallet, DebitCardComesAndGoesWithItsMandate) {
    // Nothing is lost at first, then the answer to storing the card, then the answer to booking
    // the money. All three rounds must end with one card and one payment.
    for (const char* lost : {"", "INSERT INTO Gateway_Cards", "INSERT INTO Orders"}) {
        SCOPED_TRACE(lost);
        World world;
        world.run("UPDATE Settings SET PAYMENTS_DEMO='F'");
        world.run(
            "UPDATE Gateway_Customers SET PAYMENT_METHOD='Santander MX', API_KEY='u,p,1,2' WHERE USER_ID=1");
        Phone ana(world);
        ana.sign_in("ana@demo.test");
        ana.touch("Wallet");
        ana.touch("Add Payment Method");
        ana.wait_for_screen(screens::direct_debit);
        ana.pass(3);
        ana.picture("bank");
        decide_at_bank(world, "deny");
        ana.pass(3);
        // The refusal has been read and used up, yet the screen stays open and its button can be
        // used, so she may try again.
        EXPECT_EQ(world.value("SELECT COUNT(*) FROM Link_Payments WHERE USED='F'"), "0");
        EXPECT_TRUE(ana.can_use("img_94602703"));
        // An error that names a card number, an OK without one, and something unreadable: none of
        // them may pass for an approval.
        for (const char* none : {"{`response`:`error: 51`,`cc_number`:`1111`}", "{`response`:`OK`}", "?"})
            world.run("INSERT INTO Link_Payments (URL_ID,DESCRIPTION,USED) SELECT URL_ID,'" +
                      std::string(none) + "','F' FROM Link_Payments WHERE USED='T'");
        ana.pass(3);
        EXPECT_EQ(ana.screen(), screens::direct_debit) << "that approves nothing";
        world.run("DELETE FROM Link_Payments WHERE USED='F'");

        if (*lost) ana.lose_answers(lost);
        decide_at_bank(world, "approve");
        // Depending on what was lost, she is led back at once or first told that the payment is on
        // its way.
        ana.wait_until([&] { return ana.screen() == screens::wallet || ana.sees("Payment on its Way"); },
                       "the decision");
        if (ana.screen() != screens::wallet) ana.touch("OK");
        ana.wait_for_screen(screens::wallet);
        if (ana.sees("The payment has been completed successfully.")) ana.touch("OK");
        ana.wait_for("$2,050");
        // The bank decides which card it is, so its last digits are read from the server; the
        // debit token tells it from the card she had before.
        const std::string card =
            "...." + world.value("SELECT LAST4 FROM Gateway_Cards WHERE DEBIT_TOKEN<>''");
        ana.wait_for(card);
        EXPECT_EQ(world.value("SELECT COUNT(*) FROM Cards WHERE USER_ID=1"), "2");

        EXPECT_EQ(world.value("SELECT COUNT(*)||' '||SUM(CENTS) FROM Movements WHERE USER_ID=1"
                              " AND MTYPE='Wallet Recharge' AND CENTS=5000"),
                  "1 5000");

        ana.touch("img_remove_card_5");
        // The bank has ended the mandate, but the phone can't know. The card has to stay, for if
        // it went now nobody could try again to end a mandate that might still live.
        ana.lose_answers("CancelarDomiciliacionIndi");
        ana.touch("Remove");
        ana.wait_for("Your bank has not confirmed yet");
        EXPECT_TRUE(ana.sees(card)) << "its mandate may live";
        world.run("UPDATE Gateway_Customers SET BLOCKED='unknown'");  // the bank refuses to end it once more
        ana.touch("Try again");
        ana.wait_for("Your bank has not confirmed yet");
        ana.touch("Try again");
        ana.wait_until([&] { return !ana.sees(card); }, "the card is gone");
        // The gateway keeps its record of the card, marked as no longer confirmed, although the
        // card has left her list.
        EXPECT_EQ(world.value("SELECT CONFIRMED FROM Gateway_Cards WHERE DEBIT_TOKEN<>''"), "F");
        EXPECT_EQ(ana.screen(), screens::wallet);
    }
}

// Goes to the bank's pages, and back without waiting for its decision.
static void begin_debit_card(Phone& ana) {
    ana.touch("Add Payment Method");
    ana.wait_for_screen(screens::direct_debit);
    ana.touch("img_94602703");
    ana.wait_for_screen(screens::wallet);
}

// The bank may decide on a payment when its user has given up waiting and begun another.
TEST(Wallet, TakesACardFromEachLinkThatIsPaid) {
    World world;
    world.run("UPDATE Gateway_Customers SET PAYMENT_METHOD='santander', API_KEY='u,p,1,2' WHERE USER_ID=1");
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.touch("Wallet");
    for (int link = 1; link <= 2; ++link) begin_debit_card(ana);
    // Time moves on a good deal between the payments and the decision; both links still have to be
    // looked up.
    ana.set_clock_ahead(48);
    ana.touch("Home");
    ana.touch("Wallet");
    ana.pass(1);  // nothing is decided yet
    world.run("UPDATE Link_Payments SET DESCRIPTION=replace(DESCRIPTION,'open','approved'), USED='F'");
    ana.touch("Home");
    ana.touch("Wallet");
    // Two links of $50 each: 2,000 + 2 * 50 = 2,100, and two cards join the one she had.
    ana.wait_for("$2,100");
    EXPECT_EQ(world.value("SELECT COUNT(*) FROM Cards WHERE USER_ID=1"), "3");
}

// What is known of one link tells nothing about another.
TEST(Wallet, KeepsAPaidLinkUntilItsCardIsThere) {
    World world;
    world.run("UPDATE Gateway_Customers SET PAYMENT_METHOD='santander', API_KEY='u,p,1,2' WHERE USER_ID=1");
    std::string folder;
    {
        // In a TZ value the sign is reversed: EAST-12 is twelve hours ahead of UTC and WEST12
        // twelve behind. The local date therefore differs by a day after the restart, and a link
        // must not be lost over that.
        setenv("TZ", "EAST-12", 1);
        Phone ana(world);
        ana.sign_in("ana@demo.test");
        ana.touch("Wallet");
        for (int link = 1; link <= 2; ++link) begin_debit_card(ana);
        folder = ana.folder();
    }
    // Only the older link is paid. The one still open must neither hide it nor be taken for paid,
    // so the balance ends at 2,050 and not at 2,100.
    world.run(
        "UPDATE Link_Payments SET DESCRIPTION=replace(DESCRIPTION,'open','approved'), USED='F' "
        "WHERE ID=(SELECT MIN(ID) FROM Link_Payments WHERE USED='T')");
    setenv("TZ", "WEST12", 1);  // another day
    Phone ana(world, {.folder = folder});
    ana.wait_for_screen(screens::home);
    ana.lose_answers("INSERT INTO Gateway_Cards");
    // She leaves twice while the answer to storing the card goes missing. The link has to be kept
    // until a later visit finishes the work.
    for (int visit = 1; visit <= 2; ++visit) {
        ana.touch("Wallet");
        ana.pass(1);
        ana.touch("Home");
    }
    ana.touch("Wallet");
    ana.wait_for("$2,050");
}

// The bank takes what a full phone can't keep: it comes as soon as there is room, and nobody reads that
// nothing was charged.
TEST(Wallet, ADebitCardWaitsForRoomOnThePhone) {
    World world;
    world.run("UPDATE Gateway_Customers SET PAYMENT_METHOD='santander', API_KEY='u,p,1,2' WHERE USER_ID=1");
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.touch("Wallet");
    // Full before she reaches the bank: she must be stopped here, since the phone could not
    // remember the link she would pay.
    ana.fill_up();
    ana.touch("Add Payment Method");
    ana.wait_for("Your phone is full");
    EXPECT_EQ(ana.screen(), screens::wallet) << "nothing is paid that nobody would find";
    ana.touch("OK");
    ana.fill_up(false);
    begin_debit_card(ana);
    // Full again, but after the link was kept. The approval can't be completed now and has to wait
    // for a visit with room.
    ana.fill_up();
    decide_at_bank(world, "approve");
    ana.touch("Home");
    ana.touch("Wallet");
    ana.wait_for("Your phone is full");
    ana.touch("OK");
    ana.fill_up(false);
    ana.touch("Home");
    ana.touch("Wallet");
    ana.wait_for("$2,050");
    EXPECT_EQ(world.value("SELECT COUNT(*) FROM Cards WHERE USER_ID=1"), "2");
}

TEST(Wallet, KeepsBothPaymentsOfOneLink) {
    World world;
    world.run("UPDATE Gateway_Customers SET PAYMENT_METHOD='santander', API_KEY='u,p,1,2' WHERE USER_ID=1");
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.touch("Wallet");
    begin_debit_card(ana);
    world.run("UPDATE Link_Payments SET DESCRIPTION=replace(DESCRIPTION,'open','approved'), USED='F'");
    ana.touch("Home");
    ana.touch("Wallet");
    ana.wait_for("$2,050");
    // A second decision on the same link, with a 9 put before the card number so that it is
    // another card. Taking the link as finished after its first payment would lose these $50.
    world.run(
        "INSERT INTO Link_Payments (URL_ID,DESCRIPTION,USED) SELECT "
        "URL_ID,replace(DESCRIPTION,'`cc_number`:`','"
        "`cc_number`:`9'),'F' FROM Link_Payments");
    ana.touch("Home");
    ana.touch("Wallet");
    ana.wait_for("$2,100");
}

// The card is added even if the user leaves the bank's pages right after paying, signs off or ends the app.
// She goes on to something else while the card of her last link is being stored.
TEST(Wallet, DebitCardCallsNobodyBack) {
    World world;
    world.run("UPDATE Gateway_Customers SET PAYMENT_METHOD='santander', API_KEY='u,p,1,2' WHERE USER_ID=1");
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.touch("Wallet");
    begin_debit_card(ana);
    decide_at_bank(world, "approve");
    // The paid link is found when she asks for another card, and storing its card is held there.
    // Answers that come once she is at home may finish the work but must not pull her off that
    // screen.
    ana.hold_answers("INSERT INTO Gateway_Cards");
    ana.touch("Add Payment Method");
    ana.pass(1);
    ana.touch("Home");
    ana.let_answers();
    ana.pass(2);
    EXPECT_EQ(ana.screen(), screens::home);
    ana.touch("Wallet");
    ana.wait_for("$2,050");
}

TEST(Wallet, FindsADebitCardThatWasPaidForBehindItsBack) {
    World world;
    world.run("UPDATE Gateway_Customers SET PAYMENT_METHOD='santander', API_KEY='u,p,1,2' WHERE USER_ID=1");
    std::string folder;
    {
        Phone ana(world);
        ana.sign_in("ana@demo.test");
        ana.touch("Wallet");
        ana.touch("Add Payment Method");
        ana.wait_for_screen(screens::direct_debit);
        // She leaves while the bank's page is open and signs off, so no screen is waiting when the
        // bank approves. Only what the folder keeps can lead to the card.
        ana.open_screen("990p");
        ana.touch("sign off");
        folder = ana.folder();
    }
    decide_at_bank(world, "approve");
    Phone ana(world, {.folder = folder});
    ana.sign_in("ana@demo.test");
    // She leaves again before the card is stored; the late answer must leave her at home, and the
    // next visit shows the money and the card.
    ana.hold_answers("INSERT INTO Gateway_Cards");
    ana.touch("Wallet");
    ana.pass(1);
    ana.touch("Home");
    ana.let_answers();
    ana.pass(1);
    EXPECT_EQ(ana.screen(), screens::home);
    ana.touch("Wallet");
    ana.wait_for("$2,050");
    ana.wait_for("...." + world.value("SELECT LAST4 FROM Gateway_Cards WHERE DEBIT_TOKEN<>''"));
}

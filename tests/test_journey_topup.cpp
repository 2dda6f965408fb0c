// The payment screen: filling the wallet, and paying a ticket for oneself or for a customer.
#include <gtest/gtest.h>

#include "tests/phone.h"

using namespace tests;

namespace {

const std::string pay = "button_proceed_with_recharge", amount = "textfield_amount_to_recharge";

// The phone refers to the given world, which therefore has to outlive it. The tests declare the
// world first for that reason.
Phone signed_in(World& world, const PhoneOptions& options = {}) {
    Phone ana(world, options);
    ana.sign_in("ana@demo.test");
    ana.open_screen("990p");
    return ana;
}

// Movements outside the wallet, such as those in cash, are left out. Tests compare two readings,
// so they don't depend on what the demo data start with.
int cents_of(World& world, int user) {
    return std::stoi(world.value("SELECT SUM(CENTS) FROM Movements WHERE IN_WALLET='T' AND USER_ID=" +
                                 std::to_string(user)));
}

// An empty string stands for a ticket that nobody has bought.
std::string owner_of_ticket(World& world) {
    return world.value("SELECT USER_ID FROM Tickets WHERE EVENT_ID=1 AND BOLETO_BASE_10=7");
}

}  // namespace

// The screen was opened an hour ago, and its question stays open for another.
TEST(WalletFees, AreThoseOfNow) {
    // The totals follow the column: with 20 and then 30 in it, a transfer of 100 comes to 120 and
    // then 130. The recharge adds 4 more that the column does not hold, hence 124 and 134.
    const struct {
        const char *screen, *column, *field, *button, *told, *told_anew;
    } cases[] = {
        {screens::pay, "ADMIN_COMMISSION_WALLET_RECHARGE_VALUE", "textfield_amount_to_recharge",
         "button_proceed_with_recharge", "you will be charged $124.", "you will be charged $134."},
        {screens::transfer, "ADMIN_COMMISSION_WALLET_TRANSFER", "textfield_pin_gift_code",
         "button_add_funds3", "you will be charged $120 in total.", "you will be charged $130 in total."}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.column);
        // Each case gets a new world, as the settings changed by one would otherwise be found by
        // the next.
        World world;
        Phone ana(world);
        ana.sign_in("ana@demo.test");
        ana.open_screen(screens::wallet);
        ana.open_screen(c.screen);
        ana.type(c.field, "100");
        // Only the transfer has a recipient. Asking whether the field can be used lets one loop
        // serve both screens.
        if (ana.can_use("textfield_email_target")) ana.type("textfield_email_target", "eva@demo.test");
        world.run(std::string("UPDATE Settings SET ") + c.column + "=20");
        // With the network cut, the touch can succeed only with a fee remembered from the opening.
        // The error that follows shows that the fee is asked for again.
        ana.cut_network(true);
        ana.pass(3600);
        ana.touch(c.button);
        ana.wait_for("Network Error");
        ana.cut_network(false);
        ana.touch("Try again");
        ana.wait_for(c.told);
        // The fee rises while the question is open. Agreeing to $124 must not pay $134, so "Yes"
        // leads to a new question with the new total.
        world.run(std::string("UPDATE Settings SET ") + c.column + "=30");
        ana.pass(3600);
        ana.touch("Yes");
        ana.wait_for(c.told_anew);
    }
}

TEST(TopUp, AsksForTheFeeAndFillsTheWallet) {
    World world;
    Phone ana = signed_in(world);
    const int before = cents_of(world, 1);
    ana.open_screen(screens::wallet);
    ana.touch("Add Funds");
    ana.picture("top_up");
    EXPECT_TRUE(ana.sees("...."));
    // Empty, zero, negative and not a number at all: each gets the same answer, and the button has
    // to work again after it.
    for (const char* nothing : {"", "0", "-5", "x"}) {
        ana.type(amount, nothing);
        ana.touch(pay);
        EXPECT_TRUE(ana.sees("The amount must be greater than zero.")) << nothing;
        ana.touch("OK");
        EXPECT_TRUE(ana.can_use(pay)) << nothing;
    }
    // Each amount lies one cent beyond its limit, so a limit that is off by a cent or rounds the
    // amount is noticed.
    const std::pair<const char*, const char*> refused[] = {
        {"5000.01", "The maximum amount for a single recharge is $5,000."},
        {"49.99", "The minimum amount for a single recharge is $50."}};
    for (const auto& [typed, why] : refused) {
        ana.type(amount, typed);
        ana.touch(pay);
        EXPECT_TRUE(ana.sees(why));
        ana.touch("OK");
    }
    ana.type(amount, "100");
    ana.touch(pay);
    EXPECT_TRUE(ana.sees("To top up $100, you will be charged $107. Do you want to continue?"));
    ana.picture("top_up_fee");
    ana.touch("No");
    EXPECT_TRUE(ana.can_use(pay));
    // Up to here there were only refusals and a "No", none of which may move money.
    EXPECT_EQ(cents_of(world, 1), before);

    ana.touch(pay);
    // Holding back the answer to the booking keeps the payment under way for as long as the test
    // needs. Meanwhile the button is locked and the back key does not leave the screen.
    ana.hold_answers("INSERT INTO Orders");
    ana.touch("Yes");
    ana.picture("top_up_under_way");
    EXPECT_FALSE(ana.can_use(pay));
    ana.key("back");
    EXPECT_EQ(ana.screen(), screens::pay);
    ana.let_answers("INSERT INTO Orders");
    ana.wait_for("The payment has been completed successfully.");
    // The wallet gets the $100 that were typed, 10000 cents. The other $7 of the $107 charged are
    // the fee.
    EXPECT_EQ(cents_of(world, 1) - before, 10000);
    ana.touch("OK");
    EXPECT_EQ(ana.screen(), screens::wallet);
    EXPECT_TRUE(ana.sees("For now, you pay for your rides and orders with Visa ....4242."));
    ana.picture("top_up_method");
    ana.wait_for("$2,100");
    // The wallet is left and entered once more to see that the note about the way to pay came with
    // the top-up and is not repeated.
    ana.touch("Add Funds");
    ana.pass(10);
    ana.key("back");
    EXPECT_FALSE(ana.sees("For now, you pay")) << "it is no news";
}

TEST(TopUp, TellsWhyTheCardIsRefused) {
    World world;
    // The demo mode of payments is switched off and the customers are blocked at the gateway, so
    // that the refusal comes from there.
    world.run("UPDATE Settings SET PAYMENTS_DEMO='F'; UPDATE Gateway_Customers SET BLOCKED='T'");
    Phone ana = signed_in(world, {.width = 360, .height = 640});
    const int before = cents_of(world, 1);
    ana.open_screen(screens::wallet);
    ana.touch("Add Funds");
    ana.type(amount, "50");
    ana.picture("top_up_small");
    for (const int lost_before : {0, 1}) {  // a refusal that follows a lost answer is told as well
        ana.touch(pay);
        // In the second round the phone doesn't hear the refusal at first and has to find out by
        // itself how the charge ended. The message must be the same.
        if (lost_before) ana.lose_answers("/Process_Card_Payment");
        ana.touch("Yes");
        ana.wait_for("Your credit card payments are currently blocked by our fraud control system.");
        ana.picture("top_up_refused_small");
        ana.touch("OK");
        EXPECT_TRUE(ana.can_use(pay));
        // The amount stays in its field, so that the user can try again without typing it anew.
        EXPECT_EQ(ana.text(amount), "50");
    }
    EXPECT_EQ(cents_of(world, 1), before);
}

TEST(TopUp, IsSettledForItsUserWhoeverIsSignedInByThen) {
    World world;
    world.run("UPDATE Settings SET PAYMENTS_DEMO='F'");
    // The user changes at two different moments: while the answer about the card is outstanding,
    // and while the one about the booking is.
    for (const char* late : {"/Process_Card_Payment", "INSERT INTO Orders"}) {
        SCOPED_TRACE(late);
        Phone phone = signed_in(world);
        // Read again in each round, because both rounds share one world and the first top-up stays
        // in the wallet.
        const int anas = cents_of(world, 1), darios = cents_of(world, 2);
        phone.open_screen(screens::wallet);
        phone.touch("Add Funds");
        phone.type(amount, "100");
        phone.touch(pay);
        // The hold has to be set before "Yes" and lifted only after Dario has signed in. Otherwise
        // the payment could end while Ana is still there.
        phone.hold_answers(late);
        phone.touch("Yes");
        phone.open_screen("990p");
        phone.touch("sign off");
        phone.sign_in("dario@demo.test");
        phone.let_answers(late);
        phone.pass(60);
        // The first letter is left out so that both "Payment" and "payment" are found.
        EXPECT_FALSE(phone.sees("ayment")) << "that is not Dario's business";
        EXPECT_EQ(cents_of(world, 1) - anas, 10000);
        EXPECT_EQ(cents_of(world, 2), darios);
        // A charge that is still unbooked would mean that the card has paid and the wallet has not
        // received it.
        EXPECT_EQ(world.value("SELECT COUNT(*) FROM Gateway_Charges WHERE BOOKED='F'"), "0");
    }
    // Two top-ups of $100 at $107 each make 21400 cents, so neither round has charged the card
    // twice.
    EXPECT_EQ(world.value("SELECT SUM(CENTS) FROM Gateway_Charges"), "21400");
}

TEST(TopUp, TellsTheBalanceAsSoonAsTheServerAnswers) {
    World world;
    Phone ana = signed_in(world);
    const std::string balance = "label_current_balance";
    // The first request for the balance gets lost. The label shows dots until a later one is
    // answered, not a zero or an old amount.
    ana.lose_requests("WALLET_BALANCE, DEBT");
    ana.open_screen(screens::pay);
    ana.pass(2);
    EXPECT_EQ(ana.text(balance), "...");
    ana.wait_until([&] { return ana.text(balance) != "..."; }, "the balance");
}

TEST(TopUp, NeedsAValidatedCard) {
    World world;
    // Removed before she signs in, so the phone doesn't know of any card.
    world.run("DELETE FROM Cards");
    Phone ana = signed_in(world);
    ana.touch("way to pay");
    ana.touch("Add Funds");
    EXPECT_TRUE(ana.sees("No Card"));
    EXPECT_FALSE(ana.shows(pay));
    ana.type(amount, "150");
    ana.picture("top_up_no_card");
    ana.touch("Add Payment Method");
    ana.wait_for_screen(screens::add_card);
    ana.key("back");
    ana.key("back");
    ana.wait_for_screen(screens::pay);
    // The detour to the form for a new card must not cost her the amount she had typed.
    EXPECT_EQ(ana.text(amount), "150");
    ana.key("back");
    ana.key("back");
    EXPECT_EQ(ana.screen(), "990p") << "which the wallet had been opened for before";
    ana.open_screen("990p");
    ana.touch("buy ticket");
    // The same screen can be used without a card when the wallet pays for a ticket.
    EXPECT_TRUE(ana.can_use(pay)) << "from the wallet";
}

TEST(TopUp, TakesTheCardThatIsTouchedThoughTheListHasChanged) {
    World world;
    Phone ana = signed_in(world);
    world.run("DELETE FROM Cards");  // on another phone
    // The fresh list, now without the card, is held back until the old one is on the screen. She
    // then touches what she sees, and that card has to be the chosen one even though the new list
    // has come in between.
    ana.hold_answers("group_concat(CARD");
    ana.open_screen(screens::wallet);
    ana.touch("Add Funds");
    ana.let_answers();
    ana.pass(1);
    ana.touch("....4242");
    EXPECT_EQ(ana.text("label_current_last_four_digits"), "....4242");
}

TEST(TopUp, TellsItsEndToWhoHasLeft) {
    World world;
    Phone ana = signed_in(world);
    ana.open_screen(screens::wallet);
    ana.touch("Add Funds");
    ana.type(amount, "100");
    ana.touch(pay);
    ana.hold_answers("INSERT INTO Orders");
    ana.touch("Yes");
    // She leaves with the booking still unanswered. The message has to find her on the home
    // screen, and it must not pull her back to the payment.
    ana.open_screen(screens::home);
    ana.let_answers();
    ana.wait_for("The payment has been completed successfully.");
    EXPECT_EQ(ana.screen(), screens::home);
}

// Of both the answer gets lost, and each is settled although the other asks as well.
TEST(TopUp, IsSettledBesideTheNextOne) {
    World world;
    world.run("UPDATE Settings SET PAYMENTS_DEMO='F'");
    Phone ana = signed_in(world);
    const int before = cents_of(world, 1);
    // The phone asks this to learn how a charge ended. Held back, it keeps the first top-up
    // unsettled until the second has lost its answer too.
    const std::string is_charged = "SELECT ORDER_NUMBER FROM Open_Charges";
    ana.hold_answers(is_charged);
    for (const char* typed : {"100", "50"}) {
        ana.open_screen(screens::pay);
        ana.type(amount, typed);
        ana.touch(pay);
        // Set anew in each round, after the amount and before "Yes", so that each charge loses its
        // own answer.
        ana.lose_answers("/Process_Card_Payment");
        ana.touch("Yes");
        ana.pass(3);
        ana.open_screen("990p");
    }
    ana.let_answers(is_charged);
    ana.wait_for("The payment has been completed successfully.");
    ana.pass(5);
    // $100 and $50 make 15000 cents: both have arrived, and neither twice.
    EXPECT_EQ(cents_of(world, 1) - before, 15000);
    EXPECT_EQ(world.value("SELECT COUNT(*) FROM Gateway_Charges WHERE BOOKED='F'"), "0");
}

TEST(TicketPayment, BeginsForNobodyWhoHasLeft) {
    World world;
    Phone ana = signed_in(world);
    const int before = cents_of(world, 1);
    ana.touch("buy ticket");
    // This request comes before the payment itself. She leaves while it is outstanding, so its
    // late answer must not go on to buy the ticket.
    ana.hold_answers("TIEMPO_CIERRE_MINS");
    ana.touch(pay);
    EXPECT_FALSE(ana.can_use(pay));
    ana.open_screen(screens::home);
    ana.let_answers();
    ana.pass(5);
    EXPECT_EQ(owner_of_ticket(world), "");
    EXPECT_EQ(cents_of(world, 1), before);
}

TEST(TicketPayment, TakesThePriceFromTheWallet) {
    World world;
    Phone ana = signed_in(world);
    // A long title shows in the picture whether the layout holds, and it is expected in full in
    // the booking's description below.
    ana.keep("$D_test_raffle", "Bicicleta de playa con canasta, luces y casco para toda la familia");
    ana.lose_requests("FROM Wallets");
    ana.touch("buy ticket");
    ana.picture("ticket");
    // The balance gets lost a second time, now at the touch on the button, so that the phone has
    // to decide without having learnt it.
    ana.lose_requests("FROM Wallets");
    ana.touch(pay);
    EXPECT_TRUE(ana.sees("Network Error")) << "nobody pays from a balance that isn't known";
    ana.touch("OK");
    // With 29 minutes to the draw the sale is closed, with two hours, as set further down, it is
    // open. The change comes while the screen is already showing the ticket.
    world.run("UPDATE Raffles SET DRAW_AT=datetime(NOW(),'+29 minutes') WHERE ID=1");
    ana.touch(pay);
    EXPECT_TRUE(ana.sees("Tickets are no longer on sale"));
    ana.touch("OK");
    ana.wait_for_screen(screens::choose_ticket);
    ana.wait_for("Ticket Sales Have Ended");  // nor is another number for sale
    ana.touch("OK");
    world.run("UPDATE Raffles SET DRAW_AT=datetime(NOW(),'+2 hours') WHERE ID=1");

    ana.open_screen("990p");
    ana.touch("buy ticket");
    // Read only now, so that the comparison covers the one purchase that follows.
    const int before = cents_of(world, 1);
    // A nervous double touch must pay once: the difference is 2500 cents, not 5000.
    ana.touch_twice(pay);
    ana.wait_for("The payment has been completed successfully.");
    ana.touch("OK");
    EXPECT_EQ(before - cents_of(world, 1), 2500);
    EXPECT_EQ(owner_of_ticket(world), "1");
    EXPECT_EQ(world.value("SELECT WALLET_DESCRIPTION FROM Orders ORDER BY ID DESC LIMIT 1"),
              "Sorteo [" + ana.kept("$D_test_raffle") + "] Boleto [007] Id [1]");

    // The wallet was emptied elsewhere since the screen has asked for its balance.
    world.run("DELETE FROM Tickets WHERE BOLETO_BASE_10=7");
    // With its row deleted, ticket 7 is for sale again, and the screen loads a balance that is
    // still sufficient.
    ana.open_screen("990p");
    ana.touch("buy ticket");
    // The debit takes all but $24.99, one cent less than the ticket costs. The phone has not heard
    // of it yet, so this refusal has to come from the server.
    world.run(
        "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, AMOUNT_TOTAL_PAID)"
        " SELECT 'WALLET', 'Wallet Admin Debit', 1, WALLET_BALANCE-24.99 FROM Wallets WHERE USER_ID=1");
    ana.touch(pay);
    ana.wait_for("The wallet balance is too low.");
    ana.touch("OK");
    // Opened again, the screen knows the new balance and refuses by itself, with another text.
    ana.open_screen("990p");
    ana.touch("buy ticket");
    ana.touch(pay);
    EXPECT_TRUE(ana.sees("You do not have enough balance for this purchase."));
    EXPECT_EQ(cents_of(world, 1), 2499);
    EXPECT_EQ(owner_of_ticket(world), "");
}

TEST(TicketPayment, PutsIntoTheWalletWhatACardPaidForASoldTicket) {
    World world;
    world.run("UPDATE Settings SET PAYMENTS_DEMO='F'");
    Phone ana = signed_in(world);
    const int before = cents_of(world, 1);
    ana.touch("buy ticket");
    ana.touch("....4242");
    ana.touch(pay);
    // The price of $25 and a fee of $4.
    EXPECT_TRUE(ana.sees("To pay $25, you will be charged $29. "));
    // The charge is made, but the phone hears of it late. In between the ticket is sold to user 5,
    // so the card has paid for something that can no longer be had.
    ana.hold_answers("/Process_Card_Payment");
    ana.touch("Yes");
    const std::string sell = "INSERT INTO Tickets (EVENT_ID, BOLETO_BASE_10, USER_ID) VALUES (1, 7, 5)";
    world.run(sell);
    ana.let_answers("/Process_Card_Payment");
    ana.wait_for("The amount that your card was charged is in your wallet now.");
    ana.picture("ticket_gone");
    ana.touch("OK");
    // The whole charge goes into the wallet, 2900 cents with the fee, not just the price of 2500.
    EXPECT_EQ(cents_of(world, 1) - before, 2900);

    // The card payment and its return appear as two movements of opposite sign, and each has a
    // receipt that names the ticket.
    for (const char* movement : {"$29", "-$29"}) {
        ana.open_screen(screens::movements);
        ana.touch("All transactions and cash, last 30 days");
        ana.touch(movement);
        ana.wait_for("Boleto [");
        // The first character, $ or -, gives the two pictures different names.
        ana.picture(std::string("ticket_gone_receipt") + movement[0]);
    }
    EXPECT_TRUE(ana.sees("Returned to your wallet: $29"));

    ana.open_screen("990p");
    ana.touch("buy ticket");
    ana.touch(pay);
    ana.wait_for("This ticket is already sold. Please choose another number.");
}

TEST(TicketPayment, OfASellerIsPaidFromHisWalletOnly) {
    World world;
    Phone ana = signed_in(world);
    ana.touch("sell ticket");
    EXPECT_TRUE(ana.sees("Buying a ticket for"));
    EXPECT_TRUE(ana.sees("Eva Montes"));
    // No card may be offered here: a seller pays from his wallet.
    EXPECT_FALSE(ana.sees("...."));
    ana.picture("ticket_for_customer");

    // The customer may owe something, and neither pays nor keeps anything now.
    world.run(
        "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, AMOUNT_TOTAL_PAID)"
        " VALUES ('WALLET', 'Wallet Admin Debit', 5, 80)");
    // The debit of $80 above may leave the customer in debt. Her balance is compared before and
    // after the sale, as a payment that touched it could settle that debt by mistake.
    const int owed = cents_of(world, 5), before = cents_of(world, 1);
    ana.touch(pay);
    ana.wait_for("The payment has been completed successfully.");
    ana.touch("OK");
    EXPECT_EQ(owner_of_ticket(world), "5");
    EXPECT_EQ(cents_of(world, 5), owed);
    // The ticket costs 2500 cents and the seller keeps 250 of them, so his wallet goes down by
    // 2250.
    EXPECT_EQ(before - cents_of(world, 1), 2500 - 250);

    ana.open_screen("990p");
    ana.open_screen(screens::wallet);
    // The screen has just served a sale. Opened from the wallet it must have forgotten the
    // customer and offer the ways to pay again.
    ana.touch("Add Funds");
    EXPECT_FALSE(ana.sees("Buying a ticket for")) << "a seller's own top-up";
    EXPECT_TRUE(ana.sees("Select Payment Method"));
}

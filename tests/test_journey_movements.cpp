// The wallet's movements, chosen by period and kind.
#include <algorithm>

#include <gtest/gtest.h>

#include "tests/phone.h"

using namespace tests;

namespace {

// Gives Eva, user 5, three wallet movements: a commission of an hour ago, a debit of two hours ago
// and a credit of 40 days ago, which lies outside the 30 days shown at first. The tests take it as
// their world, add more where they need them and compare what the list shows after touches, waits
// and late answers.
struct Movements : World {
    Movements() {
        add("Commission for Ticket Sale", "12.5", "-1 hour");
        add("Wallet Admin Debit", "7", "-2 hours");
        add("Wallet Admin Credit", "31", "-40 days");
    }
    // Adds an order and relies on the database to make its movement, which the second statement
    // finds by the newest order and gives the same age. The order number is built from type and
    // amount, so those two together should differ between calls.
    void add(const std::string& type, const std::string& amount, const std::string& when) {
        run("INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, PASSENGER_ID, AMOUNT_TOTAL_PAID, PAID, "
            "PAYMENT_METHOD, FECHO) VALUES ('WALLET','" +
            type + "','" + type + amount + "',5," + amount + ",'T','Wallet',datetime(NOW(),'" + when + "'))");
        run("UPDATE Movements SET FECHO=datetime(NOW(),'" + when +
            "') WHERE ORDER_ID=(SELECT MAX(ID) FROM Orders)");
    }
};

Phone eva_at_movements(World& world) {
    Phone eva(world);
    eva.sign_in("eva@demo.test");
    eva.open_screen(screens::movements);
    return eva;
}

// Counts whole texts that are equal, because sees() cannot tell one row from the same row shown
// twice.
size_t times_seen(Phone& phone, const std::string& text) {
    const std::vector<std::string> texts = phone.texts();
    return std::count(texts.begin(), texts.end(), text);
}

}  // namespace

TEST(WalletMovements, AreChosenByPeriodAndKind) {
    Movements world;
    Phone eva = eva_at_movements(world);
    eva.wait_for("Commission for Ticket Sale");
    EXPECT_TRUE(eva.sees("All Transactions"));
    // The balance takes in the old credit too: 12.5 - 7 + 31 is 36.5, on top of 50 that she had
    // before.
    EXPECT_TRUE(eva.sees("$86.5"));
    EXPECT_TRUE(eva.sees("-$7"));
    // Older than the period, so it is missing from the list although it is part of the balance.
    EXPECT_FALSE(eva.sees("$31"));
    eva.picture("movements");

    eva.touch("button_wallet_debit");
    eva.wait_for("-$7");
    EXPECT_FALSE(eva.sees("Commission for Ticket Sale"));
    eva.picture("movements_debit");
    eva.touch("button_wallet_credit");
    eva.wait_for("Commission for Ticket Sale");
    EXPECT_FALSE(eva.sees("-$7"));

    eva.touch("Unpaid Cash Transactions");
    eva.wait_for("There are no transactions to show.");
    eva.picture("movements_none");

    eva.touch("Wallet transactions, last 30 days");
    eva.wait_for("Commission for Ticket Sale");
    EXPECT_TRUE(eva.sees("-$7")) << "a new period begins with all kinds";
}

TEST(WalletMovements, LeadToTheirOrder) {
    Movements world;
    // Up to nine large movements of a minute ago, written straight to the table. They are newer
    // than the commission and push it down the list, so that it has to be scrolled to; the amount
    // also tries the commas, as -123456789 cents is -$1,234,567.89.
    world.run(
        "INSERT INTO Movements (ORDER_ID, USER_ID, MTYPE, CENTS, IN_WALLET, FECHO) SELECT ID,5,"
        "'Amount Owed to Platform from eCommerce Cash Sale',-123456789,'T',datetime(NOW(),'-1 minute') "
        "FROM Orders LIMIT 9");
    Phone eva(world);
    eva.sign_in("eva@demo.test");
    eva.open_screen("990p");
    eva.touch("my wallet");
    eva.wait_for("-$1,234,567.89");
    EXPECT_TRUE(eva.sees("My Wallet"));
    // The summary opened from here comes without the choice of periods.
    EXPECT_FALSE(eva.sees("Unpaid Cash Transactions"));
    eva.picture("movements_summary");
    eva.scroll_to("Commission for Ticket Sale");
    eva.touch("Commission for Ticket Sale");
    eva.wait_for_screen(screens::order);
    for (const char* text : {"Commission for Ticket Sale", "$12.5", "Wallet"}) EXPECT_TRUE(eva.sees(text));
    eva.wait_until([&] { return eva.can_use("button_add_business_to_favs"); }, "the details");
    eva.picture("movement_details");
    eva.key("back");
    eva.wait_for_screen(screens::movements);
}

TEST(WalletMovements, BeginWithTheNewestButForWhoComesBackFromOne) {
    Movements world;
    // One credit for each of the last 20 days, worth 100 plus its age, so $118 is 18 days old and
    // far below the $12.5 of an hour ago.
    for (int day = 20; day > 0; --day)
        world.add("Wallet Admin Credit", std::to_string(100 + day), "-" + std::to_string(day) + " days");
    Phone eva(world);
    eva.sign_in("eva@demo.test");
    eva.touch("Wallet");
    eva.touch("Transactions");
    eva.wait_for("$12.5");
    eva.scroll_to("$118");
    EXPECT_FALSE(eva.sees("$12.5"));
    eva.touch("$118");
    eva.wait_for_screen(screens::order);
    eva.key("back");
    eva.wait_for_screen(screens::movements);
    eva.pass(1);
    // Coming back from an order keeps the place in the list.
    EXPECT_TRUE(eva.sees("$118") && !eva.sees("$12.5"));
    eva.key("back");
    eva.wait_for_screen(screens::wallet);
    eva.touch("Transactions");
    eva.pass(1);
    // Opened anew from the wallet, the list begins at its top again.
    EXPECT_TRUE(eva.sees("$12.5") && !eva.sees("$118"));
}

// The hub has shown them last.
TEST(WalletMovements, LeadBackToTheWalletThatOpenedThem) {
    Movements world;
    Phone eva(world);
    eva.sign_in("eva@demo.test");
    eva.touch("Business");
    eva.scroll_to("Summary of Transactions");
    eva.touch("Summary of Transactions");
    eva.wait_for_screen(screens::movements);
    eva.touch("button_floating_tabbar_4");
    eva.wait_for_screen(screens::wallet);
    eva.touch("Transactions");
    eva.wait_for_screen(screens::movements);
    // The way back follows who opened the movements last, which is the wallet and no longer the
    // business screen.
    eva.key("back");
    EXPECT_EQ(eva.screen(), screens::wallet);
}

TEST(WalletMovements, OfOverlappingLoadsOnlyTheLatestShows) {
    Movements world;
    Phone eva(world);
    eva.sign_in("eva@demo.test");
    // Held before the screen opens, so that even its first load is still waiting while the period
    // and the kind are changed.
    eva.hold_answers();
    eva.open_screen(screens::movements);
    EXPECT_EQ(eva.text("label_current_balance_wallet"), "...");
    EXPECT_TRUE(eva.shows("img_wait_for_my_wallet_to_complete"));
    eva.picture("movements_waiting");
    eva.touch("Summary of this month");
    eva.touch("button_wallet_credit");
    eva.touch("button_wallet_all");
    eva.let_answers("", true);
    eva.wait_for("Commission for Ticket Sale");
    eva.pass(5);
    // If two of the loads had filled the list, each row would be there twice.
    EXPECT_EQ(times_seen(eva, "Commission for Ticket Sale"), 1u);
    EXPECT_EQ(times_seen(eva, "-$7"), 1u);
    EXPECT_TRUE(eva.sees("$86.5"));
}

TEST(WalletMovements, ComeWhileTheyAreLookedAt) {
    Movements world;
    Phone eva = eva_at_movements(world);
    eva.wait_for("$86.5");
    // Added while Eva looks on. Nothing is touched after it, so the screen must ask by itself, and
    // 86.5 becomes 89.5.
    world.add("Wallet Admin Credit", "3", "-1 minute");
    eva.wait_for("$89.5");
    eva.wait_for("$3");
    EXPECT_TRUE(eva.sees("Commission for Ticket Sale"));

    eva.cut_network(true);
    eva.pass(60);
    EXPECT_TRUE(eva.sees("$89.5")) << "silence changes nothing";
    EXPECT_TRUE(eva.sees("Commission for Ticket Sale"));
    EXPECT_FALSE(eva.shows("img_wait_for_my_wallet_to_complete"));
}

TEST(WalletMovements, LockNothingWithoutAnAnswer) {
    Movements world;
    Phone eva(world);
    eva.sign_in("eva@demo.test");
    // The balance and the list are asked for separately, so each is lost in its own round.
    for (const char* lost : {"FROM Wallets", "FROM Movements"}) {
        SCOPED_TRACE(lost);
        eva.open_screen("990p");
        // Two answers are lost: one for opening the screen and one for changing the period. The
        // third try gets through.
        eva.lose_answers(lost, 2);
        eva.open_screen(screens::movements);
        eva.wait_for("We can't reach our server right now.");
        eva.picture("movements_offline");
        eva.touch("All transactions and cash, last 30 days");
        eva.wait_for("We can't reach our server right now.");
        eva.touch("Try again");
        eva.wait_for("Commission for Ticket Sale");
    }
}

namespace {

// Dario has driven for $120.5 twice, in cash and by card, and waited for somebody who came too late.
struct Earnings : World {
    Earnings() {
        // Clears what Dario had before, so that the rows below can be counted exactly.
        run("DELETE FROM Movements WHERE USER_ID=2");
        add("Cash", 'T');
        add("Credit Card", 'T');
        // The fee of 12.05 is split into 11.35 for the driver and 0.7 for the platform, which is
        // again 0.5 and 0.2.
        run("INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, PASSENGER_ID, DRIVER_ID, PAYMENT_METHOD, "
            "AMOUNT_TOTAL_PAID, AMOUNT_FOR_PROVIDER, AMOUNT_FOR_PLATFORM, "
            "AMOUNT_PASSENGER_PLATFORM_USAGE_FEE, "
            "AMOUNT_PROVIDER_PLATFORM_USAGE_FEE) VALUES ('FEE','Ride Cancelled by "
            "Customer','FX',1,2,'Wallet',"
            "12.05,11.35,0.7,0.5,0.2)");
    }
    // A finished ride of 120.5, of which 101.25 belongs to the driver and 19.25 to the platform.
    // Paid in cash, the driver already holds all of it and the wallet is debited 19.25.
    void add(const std::string& method, char paid) {
        run("INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, PASSENGER_ID, DRIVER_ID, VEHICLE_ID, PAID, "
            "TRIP_ENDED_BY_DRIVER, PAYMENT_METHOD, AMOUNT_TOTAL_PAID, AMOUNT_FOR_PROVIDER, "
            "AMOUNT_FOR_PLATFORM, "
            "AMOUNT_PASSENGER_PLATFORM_USAGE_FEE, AMOUNT_PROVIDER_PLATFORM_USAGE_FEE) VALUES ('TRIP','Ride',"
            "'" +
            method + "',1,2,1,'" + std::string(1, paid) + "','T','" + method + "',120.5,101.25,19.25,5,2)");
    }
};

}  // namespace

TEST(WalletMovements, OfADriverShowHowTheyCameAbout) {
    Earnings world;
    Phone dario(world);
    dario.sign_in("dario@demo.test");
    dario.open_screen(screens::movements);
    dario.wait_for("Amount Owed to Platform from Ride Cash Sale");
    EXPECT_TRUE(dario.sees("Earned from a Cancelled Ride"));
    EXPECT_TRUE(dario.sees("$12.05 - $0.7 = $11.35"));
    EXPECT_EQ(times_seen(dario, "$120.5 - $19.25 = $101.25"), 2u) << "of the cash, and of the card";
    dario.touch("All transactions and cash, last 30 days");
    dario.wait_for("$120.5");
    // The wider period also lists the cash itself, which makes a third row with the same sum.
    EXPECT_EQ(times_seen(dario, "$120.5 - $19.25 = $101.25"), 3u);
    dario.picture("movements_driver");

    struct Receipt {
        // The movement is the text to touch and to find again on the way back; the name only tells
        // the pictures apart.
        std::string movement, name;
        std::vector<std::string> lines;
    };
    for (const Receipt& receipt : {
             Receipt{"Amount Owed to Platform from Ride Cash Sale",
                     "cash",
                     {"Trip Cost", "$120.5", "Total for Driver", "$101.25", "Cash", "Wallet", "-$19.25"}},
             {"Earned from a Cancelled Ride",
              "cancelled",
              {"It was too late to cancel for free.", "Cancellation fee", "$12.05", "Wallet", "$11.35"}},
         }) {
        dario.touch(receipt.movement);
        dario.wait_for("Total for Driver");
        for (const std::string& line : receipt.lines) EXPECT_TRUE(dario.sees(line)) << line;
        EXPECT_FALSE(dario.sees("Pickup Address")) << "nobody has told it";
        dario.picture("movement_receipt_" + receipt.name);
        dario.key("back");
        dario.wait_for(receipt.movement);
    }
}

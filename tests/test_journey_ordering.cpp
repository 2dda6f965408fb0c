// The ordering system: an owner opens and closes stores, sees the orders come in, and looks back on the
// rejected ones.
#include <gtest/gtest.h>

#include <algorithm>

#include "tests/phone.h"

using namespace tests;

namespace {

// open_options is the text that tells that a store's options are on the screen. opening is the
// piece of SQL by which lose_requests picks the request that opens a store.
const std::string open_options = "Business Options", counting = "COUNT(*) AS N",
                  opening = "CURRENT_STATE='T'";

// Changes made through world.run reach the database behind the phone's back, so a test can play a
// customer, another phone or the server while celia's phone has to notice by itself. GoogleTest
// builds a new fixture for each test, so no debt or store state passes from one to the next.
class Ordering : public testing::Test {
  protected:
    // Ends on the screen of her stores, though its rows may still be on their way. Callers that
    // need one wait for its name.
    void open() {
        celia.sign_in("celia@demo.test");
        celia.touch("Business");
        celia.wait_for_screen(screens::business);
        celia.touch("Run your Business");
        celia.wait_for_screen(screens::my_stores);
    }
    // state is "open" or "close" and completes the name of the button. The list must be showing.
    // It returns right after the touch, so callers wait for the outcome themselves.
    void choose(const std::string& store, const std::string& state) {
        celia.touch(store);
        celia.wait_for(open_options);
        celia.touch("button_business_options_" + state);
    }
    // Asks the database and not the phone, so that what is stored can be told from what is shown.
    // The name goes into the SQL as it is and must hold no quote.
    std::string state_of(const std::string& store) {
        return world.value("SELECT CURRENT_STATE FROM Businesses WHERE BUSINESS_NAME='" + store + "'");
    }
    // The database changes before the phone has heard the answer, hence the extra time after the
    // state is right.
    void wait_for_state(const std::string& store, const std::string& state) {
        celia.wait_until([&] { return state_of(store) == state; }, store + " to be " + state);
        celia.pass(2);
    }
    // How many stores are closed, as the list tells.
    int closed() {
        // Counts texts that are exactly "Closed" on whatever screen is showing. A longer text with
        // the word in it doesn't count.
        const std::vector<std::string> texts = celia.texts();
        return int(std::count(texts.begin(), texts.end(), "Closed"));
    }
    void wait_for_closed(int stores) {
        celia.wait_until([&] { return closed() == stores; }, std::to_string(stores) + " to be closed");
    }
    // Takes the amount from the wallet of user 3, who is celia, as a debit already paid. The
    // amount stands in the SQL without quotes, so it must be a plain number.
    void owe(const std::string& amount) {
        world.run(
            "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, AMOUNT_TOTAL_PAID, PAID) VALUES "
            "('WALLET', 'Wallet Admin Debit', 3, " +
            amount + ", 'T')");
    }
    double balance() { return std::stod(world.value("SELECT WALLET_BALANCE FROM Wallets WHERE USER_ID=3")); }
    // The type carries the state of the order. User 1 buys from store 1 of user 3, and the address
    // is what a list can be searched for later.
    void add_order(const std::string& type) {
        world.run(
            "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, DRIVER_ID, BUSINESS_ID, AMOUNT_TOTAL_PAID, "
            "PAYMENT_METHOD, ADR2) VALUES ('STORE', '" +
            type + "', 1, 3, 1, 50, 'Cash', 'Calle Sol 1')");
    }
    // A counter that isn't on the screen reads as "", so a test can compare a missing one like any
    // other.
    std::string counter(int state) {
        const std::string name = "label_Circle_Counter" + std::to_string(state);
        return celia.shows(name) ? celia.text(name) : "";
    }
    void wait_for_counter(int state, const std::string& count) {
        celia.wait_until([&] { return counter(state) == count; },
                         "counter " + std::to_string(state) + " to be " + count);
    }

    // Must stay above celia: members are built in this order and destroyed in reverse, and her
    // phone refers to the world.
    World world;
    Phone celia{world};
};

TEST_F(Ordering, OpensAndClosesStores) {
    world.run("UPDATE Businesses SET CURRENT_STATE='F'");
    open();
    celia.wait_for("Horno Azul");
    wait_for_closed(2);
    world.run("UPDATE Businesses SET CURRENT_STATE='T'");  // as another phone of hers does
    wait_for_closed(0);
    celia.picture("stores");
    choose("Horno Azul", "close");
    wait_for_state("Horno Azul", "F");
    wait_for_closed(1);
    EXPECT_EQ(state_of("Botica Prado"), "T");
    celia.touch("Horno Azul");
    celia.wait_for(open_options);
    celia.picture("store_options");
    // A touch on the title leaves the options open. The back key closes them without leaving the
    // list.
    celia.touch(open_options);
    EXPECT_TRUE(celia.sees(open_options));
    celia.key("back");
    EXPECT_FALSE(celia.sees(open_options));
    EXPECT_EQ(celia.screen(), screens::my_stores);

    // The request never arrives, so the store is still 'F' when the phone offers to try again.
    celia.lose_requests(opening);
    choose("Horno Azul", "open");
    celia.wait_for("Try again");
    EXPECT_EQ(state_of("Horno Azul"), "F");
    celia.touch("Try again");
    wait_for_state("Horno Azul", "T");
    wait_for_closed(0);

    // Here the request does arrive, but the trigger aborts any update of Businesses. With the
    // answer held, she is in her wallet before the failure is told. The trigger has to go before
    // she tries again, or the second attempt would fail as well.
    world.run("CREATE TRIGGER Refuses BEFORE UPDATE ON Businesses BEGIN SELECT RAISE(ABORT,'deadlock'); END");
    celia.hold_answers("CURRENT_STATE='F'");
    choose("Horno Azul", "close");
    celia.touch("Wallet");
    celia.wait_for_screen(screens::wallet);
    celia.let_answers();
    celia.wait_for("Try again");
    celia.picture("store_stays_open");
    world.run("DROP TRIGGER Refuses");
    celia.touch("Try again");
    wait_for_state("Horno Azul", "F");
    EXPECT_EQ(celia.screen(), screens::wallet);
    celia.open_screen(screens::my_stores);
    wait_for_closed(1);
    choose("Horno Azul", "open");
    wait_for_closed(0);

    // While this change is unanswered, the store's options stay shut, even after she has left the
    // list and come back.
    celia.hold_answers("CURRENT_STATE='F'");
    choose("Horno Azul", "close");
    celia.touch("Orders");
    celia.wait_for_screen(screens::order_counters);
    celia.key("back");
    celia.wait_for_screen(screens::my_stores);
    celia.pass(2);
    celia.touch("Horno Azul");
    EXPECT_FALSE(celia.sees(open_options)) << "one change after the other";
    celia.let_answers();
    wait_for_closed(1);
    celia.touch("Horno Azul");
    celia.wait_for(open_options);
    celia.key("back");
    celia.touch("Home");
    wait_for_closed(1);  // where both were closed when she came
}

TEST_F(Ordering, CallsNoStoreOpenThatCustomersDontFind) {
    world.run("UPDATE Businesses SET CURRENT_STATE='T'");
    open();
    celia.wait_for("Horno Azul");
    wait_for_closed(0);
    // The date is long past, so one of the two stores reads as closed although its CURRENT_STATE
    // is still 'T'.
    world.run("UPDATE Businesses SET PLAN_COVERAGE_EXPIRES_YYYY_MM_DD='2020_01_01' WHERE ID=1");
    wait_for_closed(1);
    EXPECT_TRUE(celia.sees("It has no plan in force."));
    celia.picture("store_without_plan");
    // "Closed" shows before and after both changes, so the database has to tell whether they
    // worked.
    choose("Horno Azul", "close");
    wait_for_state("Horno Azul", "F");
    choose("Horno Azul", "open");
    wait_for_state("Horno Azul", "T");
    EXPECT_EQ(closed(), 1);
    celia.picture("store_opened_without_plan");
    world.run("UPDATE Businesses SET PLAN_COVERAGE_EXPIRES_YYYY_MM_DD='' WHERE ID=1");
    wait_for_closed(0);
}

TEST_F(Ordering, OpensNoStoreOfADebtorUntilSheHasPaid) {
    world.run(
        "UPDATE Businesses SET CURRENT_STATE=CASE BUSINESS_NAME WHEN 'Botica Prado' THEN 'T' ELSE 'F' END");
    open();
    celia.wait_for("Horno Azul");
    // Brings the wallet to exactly zero. The fee of 2.5 that follows isn't marked as paid, and it
    // alone doesn't keep her from opening.
    owe(std::to_string(balance()));
    world.run(  // an order that has just come in, with its fee
        "INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, PASSENGER_ID, DRIVER_ID, BUSINESS_ID) VALUES "
        "('STORE', 'eCommerce Sale Pending', 'new', 1, 3, 1);"
        "INSERT INTO Orders (KIND, ORDER_TYPE, FOR_ORDER_NUMBER, PASSENGER_ID, AMOUNT_TOTAL_PAID) VALUES "
        "('WALLET', 'Wallet Admin Debit', 'new', 3, 2.5)");
    choose("Horno Azul", "open");
    wait_for_state("Horno Azul", "T");
    choose("Horno Azul", "close");
    wait_for_state("Horno Azul", "F");

    // 25.5 and the fee of 2.5 make the $28 of the message.
    owe("25.5");
    choose("Horno Azul", "open");
    celia.wait_for("You owe $28.");  // as her wallet shows it, with the fee of the new order
    celia.picture("store_refused");
    EXPECT_EQ(state_of("Horno Azul"), "F");
    // A debt stops her from opening, not from closing.
    choose("Botica Prado", "close");
    wait_for_state("Botica Prado", "F");

    // The credit takes 28 down to the fee of 2.5, with which she could open before.
    world.run(
        "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, AMOUNT_TOTAL_PAID, PAID) VALUES "
        "('WALLET', 'Wallet Admin Credit', 3, 25.5, 'T')");
    choose("Horno Azul", "open");
    wait_for_state("Horno Azul", "T");
}

// Only she opens and closes them: in debt, what comes in waits.
TEST_F(Ordering, ADebtClosesNoStore) {
    world.run("UPDATE Businesses SET CURRENT_STATE='T'; UPDATE Users SET CREDIT_LIMIT=50 WHERE ID=3");
    // Leaves the wallet at -50.01, one cent beyond the credit limit of 50.
    owe(std::to_string(balance() + 50.01));
    open();
    celia.wait_for("Horno Azul");
    wait_for_closed(0);
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.open_screen(screens::favourites);
    ana.wait_for("Horno Azul");
    ana.wait_for("Open");
    add_order("eCommerce Sale Pending");
    celia.touch("Orders");
    // One order was waiting from the start, and the new one makes two.
    wait_for_counter(1, "2");
}

TEST_F(Ordering, ShowsWhereNewOrdersWait) {
    // An empty count waits for the mark to disappear, since a hidden mark reads as "".
    const auto wait_for_mark = [this](const std::string& count) {
        const std::string mark = "label_floating_tabbar_mark_2";
        celia.wait_until([&] { return (celia.shows(mark) ? celia.text(mark) : "") == count; },
                         count + " at the tab");
    };
    celia.sign_in("celia@demo.test");
    wait_for_mark("1");
    celia.touch("Wallet");
    add_order("eCommerce Sale Pending");
    wait_for_mark("2");
    celia.touch("Business");
    celia.wait_for("Run your Business");
    EXPECT_EQ(celia.text("label_option_count"), "2");
    celia.picture("hub_new_orders");
    // With no pending order left, mark and count vanish instead of showing 0.
    world.run(
        "UPDATE Orders SET ORDER_TYPE='eCommerce Sale in Progress' WHERE ORDER_TYPE='eCommerce Sale "
        "Pending'");
    wait_for_mark("");
    EXPECT_FALSE(celia.shows("label_option_count"));
}

// Whatever the list waits for, and however often it has shown the same.
TEST_F(Ordering, LeadsToOrdersAtAnyTime) {
    open();
    celia.wait_for("Horno Azul");
    celia.key("back");
    celia.pass(2);
    EXPECT_TRUE(celia.sees("Horno Azul"));
    // The list now gets no answers, yet the ways to the orders and the rejected ones must work.
    // The answers come while she is on another screen, and the list must still fill when she
    // returns.
    celia.hold_answers();
    celia.key("back");
    celia.touch("Orders");
    celia.wait_for_screen(screens::order_counters);
    celia.key("back");
    celia.wait_for_screen(screens::my_stores);
    celia.touch("Rejected Orders");
    celia.wait_for_screen(screens::rejected_orders);
    celia.let_answers();
    celia.touch("img_back_to_stores");
    celia.wait_for_screen(screens::my_stores);
    celia.wait_for("Horno Azul");
}

TEST_F(Ordering, CountsTheOrdersOfEachState) {
    // Near misses of a state: another case, a space at the end, a shorter name and none at all. No
    // counter may include them.
    for (const char* type : {"eCommerce Sale pending", "eCommerce Sale Pending ", "eCommerce", ""})
        add_order(type);
    open();
    celia.touch("Orders");
    celia.wait_for_screen(screens::order_counters);
    wait_for_counter(1, "1");
    celia.picture("counters");
    // The texts are joined, not added: five counters of "1" read "11111".
    EXPECT_EQ(counter(2) + counter(3) + counter(4) + counter(5) + counter(6), "11111");
    EXPECT_FALSE(celia.sees("You have a new order."));

    add_order("eCommerce Sale Pending");
    celia.wait_for("You have a new order.");
    EXPECT_EQ(counter(1), "2");
    celia.picture("counters_new_order");
    // This notice has to be gone by the later check that an old order raises none.
    celia.pass(6);
    world.run(
        "UPDATE Orders SET ORDER_TYPE='eCommerce Sale in Progress' WHERE ORDER_TYPE='eCommerce Sale "
        "Pending'");
    // One order was in progress, and the two pending ones join it.
    wait_for_counter(2, "3");
    EXPECT_EQ(counter(1), "");
    // The counter rises from nothing to 1 as it would for a new order, but this one was known
    // before.
    world.run("UPDATE Orders SET ORDER_TYPE='eCommerce Sale Pending' WHERE ORDER_NUMBER='demo-order-2'");
    wait_for_counter(1, "1");
    EXPECT_FALSE(celia.sees("You have a new order.")) << "it is an old one";

    celia.cut_network(true);
    celia.wait_for("We can't reach our server right now.");
    celia.picture("counters_offline");
    celia.cut_network(false);
    celia.wait_until([&] { return !celia.sees("We can't reach our server right now."); }, "the server");
    EXPECT_EQ(counter(1), "1");
}

TEST_F(Ordering, ShowsRejectedOrdersToLookBackOn) {
    open();
    celia.touch("Rejected Orders");
    celia.wait_for("Ana Rivero");
    celia.picture("rejected");
    celia.touch("Ana Rivero");
    celia.wait_for("Receipt");
    celia.picture("rejected_receipt");
    celia.key("back");
    EXPECT_FALSE(celia.sees("Receipt"));
    celia.pass(2);
    EXPECT_TRUE(celia.sees("Ana Rivero"));
    EXPECT_EQ(celia.screen(), screens::rejected_orders);

    for (int order = 0; order < 26; ++order) add_order("eCommerce Cancelled by Business");
    celia.key("back");
    // This address comes from add_order, so seeing it proves that the list has been read again
    // before the old order is looked for.
    celia.wait_for("Calle Sol 1");
    EXPECT_FALSE(celia.sees("$234")) << "25 are newer";
}

}  // namespace

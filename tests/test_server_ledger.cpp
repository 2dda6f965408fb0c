/*
 * Runs SQL scripts against a fresh platform database and compares the balances, debts and order
 * states that follow from them. The fixture sets the clock, opens a new file and adds three users,
 * and begin() puts orders and movements back to two starting credits, so a test can run many cases
 * on one database. Small builder functions return typical requests as SQL strings, which the tests
 * chain into scripts or lists of steps. refusal() turns a rejected script into its reason, so one
 * comparison covers both acceptance and rejection. One test replays seeded random requests and
 * checks general rules after each.
 */
#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <map>
#include <random>

#include "server/database.h"
#include "server/functions.h"
#include "server/schema.h"

// The wallet ledger: what each event leaves in the wallets, whatever is repeated or arrives out of order.
namespace {

using server::Database;
using Steps = std::vector<std::string>;

// 1 Ana pays, 2 Dario drives, 3 Celia owns a store. Ana has 100.00 and Celia 50.00.
class Ledger : public testing::Test {
  protected:
    // The process id in the file name keeps test processes that run side by side apart, and
    // remove() clears what an aborted run with the same id left behind. The clock must stay at
    // this moment: gift cards that expire on 2026-03-05, draws at 14:50 and the transfers of a day
    // are all chosen around it.
    void SetUp() override {
        file_ = testing::TempDir() + "ledger_" + std::to_string(getpid()) + ".db";
        remove();
        server::set_clock("2026-03-05 14:20:00");
        server::open_platform(file_);
        // The tables are new, so the users get the ids 1, 2 and 3 that the tests write out as
        // numbers. The transfer limit of a million lies far above the amounts used here, and
        // PAYMENTS_DEMO lets card payments pass without a row in Gateway_Charges. The tests about
        // limits and charges change these settings themselves.
        db().run_script(
            "INSERT INTO Users (FIRST_NAME) VALUES ('Ana'), ('Dario'), ('Celia');"
            "INSERT INTO Settings (PAYMENTS_DEMO, MAX_AMOUNT_WALLET_TRANSFERS_PER_DAY) VALUES ('T', 1e6)");
        begin();
    }
    void TearDown() override {
        server::set_clock("");
        remove();
    }
    // Brings a test back to its start without opening the database again. Only orders and
    // movements go: users, settings, plans and vehicles stay as the test left them. The balances
    // have to follow the deleted movements, or the next case would start with the money of the one
    // before. Both credits carry the number 'start', so an order number alone doesn't identify an
    // order; the payer differs.
    static void begin() {
        db().run_script(
            "DELETE FROM Orders; DELETE FROM Movements;"
            "INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, PASSENGER_ID, AMOUNT_TOTAL_PAID) VALUES"
            " ('WALLET', 'Wallet Admin Credit', 'start', 1, 100), ('WALLET', 'Wallet Admin Credit', 'start', "
            "3, 50)");
    }
    static Database& db() { return Database::local(); }
    // Returns all wallets, so a comparison with a whole map also fails on a missing or an
    // additional user. Balances stay text as the database writes them: 79.5 must match exactly,
    // with no tolerance for rounding.
    static std::map<int, std::string> balances() {
        std::map<int, std::string> result;
        for (const auto& row : db().run("SELECT USER_ID, WALLET_BALANCE FROM Wallets").rows)
            result[std::stoi(row[0])] = row[1];
        return result;
    }
    // Returns an empty string when the script is accepted, else the reason the database gave. Only
    // Database::Failure is caught, so an exception of another type still ends the test. A script
    // may hold several statements, and the tests rely on a refused one leaving none of them
    // behind.
    static std::string refusal(const std::string& sql) {
        try {
            db().run_script(sql);
            return "";
        } catch (const Database::Failure& failure) {
            return failure.reason;
        }
    }

  private:
    // SQLite keeps its write-ahead log and shared memory in files beside the database. They must
    // go with it, or a new database of the same name could meet an old log. Removing a file that
    // doesn't exist is no error, so this also works before the first run.
    void remove() {
        for (const char* ending : {"", "-wal", "-shm"}) std::filesystem::remove(file_ + ending);
    }
    std::string file_;
};

// A trip of 20.50 that pays the driver 15.25, taken by Dario.
std::string trip(const std::string& method) {
    // The order number is the constant 'T', so a second insert meets the first and does nothing,
    // like a request sent again. PAID is left out: the trip starts unpaid and waits for the update
    // in paid. The shares add up to the total, 15.25 + 5.25 = 20.50.
    return "INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, PASSENGER_ID, DRIVER_ID, VEHICLE_ID, "
           "PAYMENT_METHOD,"
           " AMOUNT_TOTAL_PAID, AMOUNT_FOR_PROVIDER, AMOUNT_FOR_PLATFORM)"
           " VALUES ('TRIP', 'Ride in Progress', 'T', 1, 2, 1, '" +
           method + "', 20.5, 15.25, 5.25) ON CONFLICT DO NOTHING";
}
// An order of 40 in Celia's store that leaves her 35.
std::string order(const std::string& method, const std::string& paid) {
    // DRIVER_ID holds the owner of the store here, since that column names whoever earns from the
    // order. The caller chooses PAID because wallet and card orders arrive already paid, while
    // cash ones are paid later.
    return "INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, PASSENGER_ID, DRIVER_ID, PAID, "
           "PAYMENT_METHOD,"
           " AMOUNT_TOTAL_PAID, AMOUNT_FOR_PROVIDER, AMOUNT_FOR_PLATFORM)"
           " VALUES ('STORE', 'eCommerce Sale Pending', 'S', 1, 3, '" +
           paid + "', '" + method + "', 40, 35, 5) ON CONFLICT DO NOTHING";
}
std::string event(const std::string& type, const std::string& number, int user, const std::string& amount,
                  const std::string& more_columns = "", const std::string& more_values = "") {
    return "INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, PASSENGER_ID, AMOUNT_TOTAL_PAID" +
           more_columns + ") VALUES ('WALLET', '" + type + "', '" + number + "', " + std::to_string(user) +
           ", " + amount + more_values + ") ON CONFLICT DO NOTHING";
}
// Fills in the newest open fee of this type, recognized by passenger 0. Once it has a passenger
// the subquery finds nothing and gives NULL, and since no ID equals NULL, running the same
// statement again changes no row. open_fee() must have run before.
std::string fee(const std::string& type, int user, const std::string& amount) {
    return "UPDATE Orders SET PASSENGER_ID=" + std::to_string(user) + ", AMOUNT_TOTAL_PAID=" + amount +
           " WHERE ID=(SELECT MAX(ID) FROM Orders WHERE KIND='FEE' AND RID='r' AND PASSENGER_ID=0 AND "
           "ORDER_TYPE='" +
           type + "')";
}
// Books a fee without a payer or an amount; fee() supplies both in a second step. Sent twice it
// must still leave one open row, otherwise a repeated fee() would find another one to fill and
// charge twice.
std::string open_fee(const std::string& type) {
    return "INSERT INTO Orders (KIND, ORDER_TYPE, RID, ORDER_NUMBER) VALUES ('FEE', '" + type +
           "', 'r', 'F') ON CONFLICT DO NOTHING";
}

// The condition PAID='F' makes a repeat touch no row at all. The next statement has no such
// condition, so its repeat writes the same value again, and the ledger has to withstand both kinds
// of repetition.
const std::string paid = "UPDATE Orders SET PAID='T' WHERE KIND IN ('TRIP','STORE') AND PAID='F'";
const std::string ended = "UPDATE Orders SET TRIP_ENDED_BY_DRIVER='T' WHERE KIND='TRIP'";
// Acts only on a ride that is still in progress. Whether the payment comes before or after it is
// up to the order of the steps in a case.
const std::string ride_cancelled =
    "UPDATE Orders SET ORDER_TYPE='Ride Cancelled by Driver' WHERE KIND='TRIP' AND ORDER_TYPE='Ride in "
    "Progress'";
// Neither this statement nor the rejection below looks at the present state of the order, so a
// change that isn't allowed must be refused by the database, not skipped by the WHERE clause.
const std::string sold = "UPDATE Orders SET ORDER_TYPE='eCommerce Sale' WHERE KIND='STORE'";
const std::string rejected =
    "UPDATE Orders SET ORDER_TYPE='eCommerce Cancelled by Business' WHERE KIND='STORE'";
// FOR_ORDER_NUMBER 'S' ties the fee to the order that order() creates. This link lets a rejection
// give the fee back and keeps it out of the debt until the sale is over.
const std::string usage_fee = event("Wallet Admin Debit", "US", 3, "2", ", FOR_ORDER_NUMBER", ", 'S'");

// A fee is booked with its order. It counts against the owner once the sale has brought what pays it.
TEST_F(Ledger, OwnersOweNoFeeBeforeTheirSaleIsOver) {
    // Celia starts each case at 0. Paid in cash she keeps the 40 herself and owes the platform its
    // share of 5 and the fee of 2: balance -7, debt 7. Paid by wallet she gets 35 - 2 = 33. In the
    // last case the fee of 2 lowers the balance to -12, but only the other debit of 10 counts as
    // debt while the sale is open.
    const struct {
        const char* name;
        Steps steps;
        const char *balance, *debt;
    } cases[] = {
        {"new order", {order("Cash", "F"), usage_fee}, "-2", "0"},
        {"delivered, to be paid", {order("Cash", "F"), usage_fee, sold}, "-2", "0"},
        {"paid in cash", {order("Cash", "F"), usage_fee, sold, paid}, "-7", "7"},
        {"paid by wallet", {order("Wallet", "T"), usage_fee, sold}, "33", "0"},
        {"rejected", {order("Cash", "F"), usage_fee, rejected}, "0", "0"},
        {"another debt",
         {order("Cash", "F"), usage_fee, event("Wallet Admin Debit", "D", 3, "10")},
         "-12",
         "10"},
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.name);
        begin();
        // Takes her 50.00 away first, since with money in the wallet a fee of 2 would not push the
        // balance below 0 and the difference between balance and debt would stay hidden.
        db().run_script(event("Wallet Admin Debit", "all", 3, "50"));
        for (const std::string& step : expected.steps) db().run_script(step);
        const auto wallet = db().run("SELECT WALLET_BALANCE, DEBT FROM Wallets WHERE USER_ID=3");
        EXPECT_EQ(wallet.get("WALLET_BALANCE"), expected.balance);
        EXPECT_EQ(wallet.get("DEBT"), expected.debt);
    }
}

// Every sale has one: what booking it takes must not grow with the sales before.
TEST_F(Ledger, BooksAFeeAtOnceHoweverManyThereAre) {
    // Makes 6000 finished sales S1 to S6000, then a fee of 0.01 for each, numbered US1 and so on.
    // Cutting the first letter of US1 gives S1, the sale it belongs to. The sales carry no
    // amounts, so only the fees count: 50 - 60 = -10. The last statement adds the order whose fee
    // is timed.
    db().run_script(
        "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i+1 FROM n WHERE i<6000) "
        "INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, PASSENGER_ID, DRIVER_ID) "
        "SELECT 'STORE', 'eCommerce Sale', 'S'||i, 1, 3 FROM n;"
        "INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, PASSENGER_ID, AMOUNT_TOTAL_PAID) "
        "SELECT 'WALLET', 'Wallet Admin Debit', 'U'||ORDER_NUMBER, 3, 0.01 FROM Orders WHERE KIND='STORE';"
        "UPDATE Orders SET FOR_ORDER_NUMBER=substr(ORDER_NUMBER,2) WHERE ORDER_TYPE='Wallet Admin Debit';" +
        order("Cash", "F"));
    // Only the new fee is timed, not the long setup. The steady clock never jumps when the system
    // time is changed. Afterwards the balance is -10 - 2 = -12, which shows that the fee was
    // booked and not just passed over quickly.
    const auto start = std::chrono::steady_clock::now();
    db().run_script(usage_fee);
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(2));
    EXPECT_EQ(balances()[3], "-12");
}

// Plays each case from a clean start and compares all three wallets at the end. The whole table
// runs a second time with each step sent twice in a row, and the same balances must come out.
TEST_F(Ledger, EveryEventLeavesItsBalancesOnce) {
    // The steps are SQL statements run in this order, and the three texts are the final balances
    // of users 1, 2 and 3.
    struct Case {
        const char* name;
        Steps steps;
        const char *ana, *dario, *celia;
    };
    // A wallet ride takes 20.50 from Ana, 100 - 20.50 = 79.50, and gives Dario 15.25. In cash he
    // already holds the fare and owes the share of 5.25. A cancelled card ride is returned to the
    // wallet: 120.50. A store order in cash with its fee leaves Celia 50 - 5 - 2 = 43. For the
    // cents, 19.99 must count in full although 19.99 * 100 falls just below 1999 in floating
    // point, 0.019 counts as 0.01, and 0.1+0.2 as 0.30: together 120.30.
    const std::vector<Case> cases = {
        {"ride by wallet", {trip("Wallet"), paid, ended}, "79.5", "15.25", "50"},
        {"ride ended before it is paid", {trip("Wallet"), ended, paid}, "79.5", "15.25", "50"},
        {"ride paid, not ended: the driver waits", {trip("Wallet"), paid}, "79.5", "0", "50"},
        {"ride in cash: the driver owes the platform", {trip("Cash"), paid, ended}, "100", "-5.25", "50"},
        {"ride by card", {trip("Credit Card"), paid, ended}, "100", "15.25", "50"},
        {"wallet ride cancelled", {trip("Wallet"), paid, ride_cancelled}, "100", "0", "50"},
        {"card ride cancelled: money goes to the wallet",
         {trip("Credit Card"), paid, ride_cancelled},
         "120.5",
         "0",
         "50"},
        {"card approved after the cancellation",
         {trip("Credit Card"), ride_cancelled, paid},
         "120.5",
         "0",
         "50"},
        {"cash ride cancelled", {trip("Cash"), paid, ride_cancelled, ended}, "100", "0", "50"},
        {"method changed after the payment",
         {trip("Cash"), paid, "UPDATE Orders SET PAYMENT_METHOD='Wallet' WHERE KIND='TRIP'", ended},
         "100",
         "-5.25",
         "50"},
        {"method changed with the payment",
         {trip("Credit Card"),
          "UPDATE Orders SET PAYMENT_METHOD='Wallet', PAID='T' WHERE KIND='TRIP' AND PAID='F'", ended},
         "79.5",
         "15.25",
         "50"},
        {"store order by wallet", {order("Wallet", "T")}, "60", "0", "50"},
        {"store order sold", {order("Wallet", "T"), sold}, "60", "0", "85"},
        {"store order sold, taken back and sold again",
         {order("Wallet", "T"), sold,
          "UPDATE Orders SET ORDER_TYPE='eCommerce Pickup Pending' WHERE KIND='STORE'", sold},
         "60",
         "0",
         "85"},
        {"store order in cash, with the usage fee",
         {order("Cash", "F"), usage_fee, sold, paid},
         "100",
         "0",
         "43"},
        {"store order rejected: the fee comes back",
         {order("Wallet", "T"), usage_fee, rejected},
         "100",
         "0",
         "50"},
        {"usage fee after the rejection", {order("Credit Card", "T"), rejected, usage_fee}, "140", "0", "50"},
        {"top-up with its fee",
         {event("Wallet Recharge", "W", 1, "108"), open_fee("Wallet Admin Debit"),
          fee("Wallet Admin Debit", 1, "8")},
         "200",
         "0",
         "50"},
        {"transfer", {event("Wallet Transfer", "W", 1, "30", ", DRIVER_ID", ", 2")}, "70", "30", "50"},
        {"transfer to a bank, fee first",
         {event("Wallet Admin Debit", "W1", 1, "5"), event("Wallet Withdraw", "W2", 1, "95")},
         "0",
         "0",
         "50"},
        {"plan", {event("Payment for Business Plan", "W", 3, "49.99")}, "100", "0", "0.01"},
        {"a customer's ticket, paid by a seller, may come before the money",
         {event("Wallet Debit - Purchase Ticket", "W", 2, "10", ", FOR_ORDER_NUMBER", ", 'transfer'")},
         "100",
         "-10",
         "50"},
        {"ticket by card", {event("Ticket Purchase", "W", 1, "10")}, "100", "0", "50"},
        {"seller's commission",
         {open_fee("Commission for Ticket Sale"), fee("Commission for Ticket Sale", 3, "3.26")},
         "100",
         "0",
         "53.26"},
        {"late cancellation by the passenger pays the driver",
         {"INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, PASSENGER_ID, DRIVER_ID, AMOUNT_TOTAL_PAID, "
          "AMOUNT_FOR_PROVIDER)"
          " VALUES ('FEE', 'Ride Cancelled by Customer', 'FT', 1, 2, 2.05, 1.5) ON CONFLICT DO NOTHING"},
         "97.95",
         "1.5",
         "50"},
        {"cancellation by the driver",
         {open_fee("Ride Cancelled by Driver"), fee("Ride Cancelled by Driver", 2, "2.05")},
         "100",
         "-2.05",
         "50"},
        {"cents are exact and cut",
         {event("Wallet Recharge", "a", 1, "19.99"), event("Wallet Recharge", "b", 1, "0.019"),
          event("Wallet Recharge", "c", 1, "0.1+0.2")},
         "120.3",
         "0",
         "50"},
        {"all of the wallet after a ride in cash",
         {trip("Cash"), paid, event("Wallet Withdraw", "W", 1, "100")},
         "0",
         "0",
         "50"},
        {"store order in cash with an empty wallet",
         {event("Wallet Withdraw", "W", 1, "100"), order("Cash", "F")},
         "0",
         "0",
         "50"},
        {"guests have no wallet", {event("Wallet Recharge", "a", 0, "10")}, "100", "0", "50"},
    };
    // Repeats are the outer loop, so a case that fails only in the second round has a correct
    // booking and a repetition that isn't harmless.
    for (const int repeats : {1, 2}) {
        for (const Case& test : cases) {
            SCOPED_TRACE(std::string(test.name) + (repeats == 2 ? ", every request sent twice" : ""));
            begin();
            // Each step must be accepted, the repeated ones too. A client that sends a request
            // again because it missed the answer must not get an error for something that has
            // already happened.
            for (const std::string& step : test.steps)
                for (int i = 0; i < repeats; i++) EXPECT_EQ(refusal(step), "") << step;
            EXPECT_EQ(balances(),
                      (std::map<int, std::string>{{1, test.ana}, {2, test.dario}, {3, test.celia}}));
        }
    }
}

// What must hold at any moment, as a question for the orders or users that break it.
const std::pair<const char*, const char*> rules[] = {
    {"a movement happens once",
     "SELECT ORDER_ID FROM Movements GROUP BY ORDER_ID, USER_ID, MTYPE HAVING COUNT(*)>1"},
    {"what the payer gives is what provider and platform get, or comes back",
     "SELECT o.ID FROM Orders o WHERE KIND IN ('TRIP','STORE') AND"
     " (SELECT -TOTAL(CENTS) FROM Movements WHERE ORDER_ID=o.ID AND MTYPE NOT LIKE 'Amount Not Owed%')<>"
     " ROUND(100*CASE WHEN PAID='F' THEN 0"
     "  WHEN EXISTS (SELECT 1 FROM Movements WHERE ORDER_ID=o.ID AND MTYPE LIKE 'Earned%') THEN "
     "AMOUNT_FOR_PLATFORM"
     "  WHEN ORDER_TYPE LIKE '%Cancelled%' AND PAYMENT_METHOD<>'Cash' THEN 0 ELSE AMOUNT_TOTAL_PAID END)"},
    {"cash moves no payer's wallet",
     "SELECT o.ID FROM Orders o JOIN Movements m ON m.ORDER_ID=o.ID AND m.USER_ID=o.PASSENGER_ID"
     " WHERE KIND IN ('TRIP','STORE') AND PAYMENT_METHOD='Cash' AND IN_WALLET='T'"},
    {"a rejected order costs its owner no fee",
     "SELECT o.ID FROM Orders o JOIN Orders f ON f.FOR_ORDER_NUMBER=o.ORDER_NUMBER WHERE o.ORDER_TYPE="
     "'eCommerce Cancelled by Business' AND (SELECT SUM(CENTS) FROM Movements WHERE ORDER_ID IN (o.ID,f.ID)"
     " AND USER_ID=f.PASSENGER_ID)<>0"},
    {"a balance is the sum of its movements",
     "SELECT USER_ID FROM Movements JOIN Balances b USING (USER_ID) WHERE IN_WALLET='T'"
     " GROUP BY USER_ID HAVING SUM(Movements.CENTS)<>b.CENTS"},
};

// Few orders and many requests: most are repeats, and come in an order that no app would choose.
std::string any_request(std::mt19937& random) {
    // The sequence of mt19937 is laid down by the C++ standard, while the standard distributions
    // may differ between libraries, so a plain remainder keeps each seed reproducible. No
    // expression below draws twice, which matters because C++ leaves the order of operands and
    // arguments open.
    const auto below = [&](unsigned count) { return static_cast<int>(random() % count); };
    // Twelve numbers for 300 requests make collisions frequent, so most changes meet an order that
    // already has a history.
    const std::string number = std::to_string(below(12));
    // The remainder maps payer 1 to provider 2, 2 to 3 and 3 to 1, so nobody buys from himself.
    // cents is at least 1, which keeps below(cents) from dividing by zero, and share stays under
    // cents, so the platform gets at least one cent.
    const int payer = 1 + below(3), provider = payer % 3 + 1, cents = 1 + below(6000), share = below(cents);
    // Gives six decimals, for example 1234 cents as 12.340000, so whole cents survive the way
    // through text.
    const auto money = [](int amount) { return std::to_string(amount / 100.0); };
    // The payer is drawn anew for each request, so the same number can come with another payer.
    // The NOT EXISTS condition keeps a number to a single order, and change(), which looks only at
    // the number, then affects at most one. The number begins with the kind, so trip 5 and store
    // order 5 stay apart.
    const auto sale = [&](const std::string& kind, const std::string& state) {
        const char* methods[] = {"Cash", "Wallet", "Credit Card"};
        return "INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, PASSENGER_ID, DRIVER_ID, PAYMENT_METHOD,"
               " AMOUNT_TOTAL_PAID, AMOUNT_FOR_PROVIDER, AMOUNT_FOR_PLATFORM) SELECT '" +
               kind + "', '" + state + "', '" + kind + number + "', " + std::to_string(payer) + ", " +
               std::to_string(provider) + ", '" + methods[below(3)] + "', " + money(cents) + ", " +
               money(share) + ", " + money(cents - share) +
               " WHERE NOT EXISTS (SELECT 1 FROM Orders WHERE ORDER_NUMBER='" + kind + number + "')";
    };
    // When no order has this number yet, the update matches nothing and counts as accepted. A
    // payment or an end that comes before its order is therefore simply lost.
    const auto change = [&](const std::string& kind, const std::string& what) {
        return "UPDATE Orders SET " + what + " WHERE ORDER_NUMBER='" + kind + number + "'";
    };
    // The states are drawn without regard to the present one, so an order may go back from sold to
    // pending or be rejected after it was earned.
    const char* states[] = {"eCommerce Sale Pending", "eCommerce Pickup Pending", "eCommerce Sale",
                            "eCommerce Cancelled by Business"};
    // These types are refused when the wallet doesn't hold enough, so the random run also meets
    // refusals that depend on what came before.
    const char* covered[] = {"Wallet Transfer", "Wallet Withdraw", "Payment for Business Plan"};
    // Cases 0 to 7 have one chance in ten each. The default takes both 8 and 9, so payments come
    // twice as often as other requests, because without them little money would move.
    switch (below(10)) {
        case 0:
            return sale("TRIP", "Ride in Progress");
        case 1:
            return sale("STORE", "eCommerce Sale Pending");
        case 2:
            return change("TRIP", "TRIP_ENDED_BY_DRIVER='T'");
        case 3:
            return change("TRIP", "ORDER_TYPE='Ride Cancelled by Customer'");
        case 4:
            return change("STORE", std::string("ORDER_TYPE='") + states[below(4)] + "'");
        case 5:
            return change(below(2) ? "TRIP" : "STORE", "PAYMENT_METHOD='Wallet'");
        case 6:
            // Copies the owner from the store order itself, so the fee is charged to whoever that
            // order was created for and not to the payer drawn for this request. Without such an
            // order the SELECT is empty and nothing is inserted.
            return "INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, FOR_ORDER_NUMBER, PASSENGER_ID, "
                   "AMOUNT_TOTAL_PAID) SELECT 'WALLET', 'Wallet Admin Debit', 'U'||ORDER_NUMBER, "
                   "ORDER_NUMBER, DRIVER_ID, 1.5 FROM Orders WHERE ORDER_NUMBER='STORE" +
                   number + "' ON CONFLICT DO NOTHING";
        case 7:
            return event(covered[below(3)], "W" + number, payer, money(cents), ", DRIVER_ID",
                         ", " + std::to_string(provider));
        default:
            return change(below(2) ? "TRIP" : "STORE", "PAID='T'");
    }
}

TEST_F(Ledger, HoldsInWhateverOrderRequestsArrive) {
    // Boils the ledger down to one text for comparing before and after: the fields of the orders
    // that these requests change, and the number of movements. Amounts aren't in it, because
    // any_request() never changes them on an existing order. begin() leaves two orders, so
    // group_concat has rows to join and doesn't turn the whole text into NULL.
    const auto everything = [] {
        return db()
            .run(
                "SELECT (SELECT group_concat(ID||ORDER_TYPE||PAID||PAYMENT_METHOD||TRIP_ENDED_BY_DRIVER) "
                "FROM "
                "Orders)||(SELECT COUNT(*) FROM Movements) AS X")
            .get("X");
    };
    // The seeds are constants, so a failure comes back in the next run. The trace names the seed,
    // the position and the full SQL of the request.
    for (const unsigned seed : {1, 2, 3}) {
        std::mt19937 random(seed);
        begin();
        for (int i = 0; i < 300; i++) {
            // The state is read after the request is built and before it is sent, so any
            // difference in after comes from this request alone.
            const std::string request = any_request(random), before = everything();
            SCOPED_TRACE("seed " + std::to_string(seed) + ", request " + std::to_string(i) + ": " + request);
            const bool refused = !refusal(request).empty();
            const std::string after = everything();
            ASSERT_TRUE(!refused || after == before) << "a refused request leaves no trace";
            // The answer to the repeat is ignored on purpose: it may be accepted or refused. What
            // counts is that the state stays the same.
            refusal(request);
            ASSERT_EQ(everything(), after) << "the same request again";
            // Each rule is a query that returns what breaks it, so an empty result means it holds.
            // For the second one, take a paid wallet trip of 20.50 with 5.25 for the platform: its
            // movements must add up to -2050 cents, then to -525 once the driver has earned 1525,
            // and to 0 if it is cancelled instead. The last rule compares the stored balance with
            // the movements, which catches a total that has drifted away from its parts.
            for (const auto& [rule, broken] : rules) ASSERT_TRUE(db().run(broken).empty()) << rule;
        }
    }
}

TEST_F(Ledger, RefusesWhatIsNotCoveredAndWritesNothing) {
    // GOOD expires today and still counts, while OLD ended yesterday. A code also needs a row in
    // Gift_Code_Tries for the user who redeems it. GUESSED is a good card without that row, and
    // NONE is the reverse: a recorded try for a card that doesn't exist.
    db().run_script(
        "INSERT INTO Gift_Cards (PIN, AMOUNT, EXPIRES, USED_BY) VALUES"
        " ('GOOD', 25, '2026-03-05', 0), ('OLD', 25, '2026-03-04', 0), ('USED', 25, '2027-01-01', 3),"
        " ('GUESSED', 25, '2027-01-01', 0);"
        "INSERT INTO Gift_Code_Tries (USER_ID, PIN) VALUES"
        " (1, 'GOOD'), (1, 'OLD'), (1, 'USED'), (1, 'NONE'), (3, 'GOOD')");
    // The order number is made from the code, so redeeming the same code again is the same
    // request.
    const auto gift = [](const std::string& pin, const std::string& amount) {
        return event("Wallet Gift Card", "G" + pin, 1, amount, ", GIFT_PIN", ", '" + pin + "'");
    };
    const std::string short_balance = "The wallet balance is too low.",
                      no_recipient = "The transfer has no recipient.",
                      bad_code = "The gift code is not valid.",
                      bad_amount = "An amount is below 0 or too high.";
    // Amounts lie close to the limit: 100.01 against a wallet of 100, or 61 after an order of 40
    // has left 60. '1e400' is too large for a double and becomes infinite. Scripts with several
    // statements change a user or place an order before the refused step, and these changes have
    // to vanish with it, since there is no begin() between the cases. GUESSED gives no reason, yet
    // it must not leave an order either.
    const std::vector<std::pair<std::string, std::string>> cases = {
        {event("Wallet Transfer", "W", 1, "100.01", ", DRIVER_ID", ", 2"), short_balance},
        {event("Wallet Withdraw", "W", 2, "0.01"), short_balance},
        {event("Payment for Business Plan", "W", 3, "51"), short_balance},
        {event("Wallet Debit - Purchase Ticket", "W", 2, "10"), short_balance},
        {"UPDATE Users SET CITY='' WHERE ID=1;" + order("Wallet", "T") + ";" +
             event("Wallet Withdraw", "W", 1, "61"),
         short_balance},
        {event("Wallet Transfer", "W", 1, "-5", ", DRIVER_ID", ", 2"), bad_amount},
        {event("Wallet Recharge", "W", 1, "'1e400'"), bad_amount},
        {event("Wallet Transfer", "W", 1, "5", ", DRIVER_ID", ", ''"), no_recipient},
        {"UPDATE Users SET STATUS='F' WHERE ID=2;" +
             event("Wallet Transfer", "W", 1, "5", ", DRIVER_ID", ", 2"),
         no_recipient},
        {gift("OLD", "25"), bad_code},
        {gift("USED", "25"), bad_code},
        {gift("GOOD", "2500"), bad_code},
        {gift("NONE", "25"), bad_code},
        {gift("GUESSED", "25"), ""},  // like one that doesn't exist
        {order("Cash", "F") + ";" + rejected + ";" + paid, "The order is closed."},
    };
    for (const auto& [sql, reason] : cases) EXPECT_EQ(refusal(sql), reason) << sql;
    // Only the two starting credits may be left. This count is what shows that the refused scripts
    // were undone as a whole and that GUESSED credited nothing.
    EXPECT_EQ(db().run("SELECT COUNT(*) AS N FROM Orders").get("N"), "2");

    EXPECT_EQ(refusal(gift("GOOD", "25")), "");
    EXPECT_EQ(refusal(gift("GOOD", "25")), "") << "a repeated request is harmless";
    // Celia has a recorded try for GOOD, so the refusal comes from the card being used up already.
    // A new order number makes this a new request and not a repeat.
    EXPECT_EQ(refusal(event("Wallet Gift Card", "again", 3, "25", ", GIFT_PIN", ", 'GOOD'")), bad_code);
    EXPECT_EQ(balances().at(1), "125");
}

TEST_F(Ledger, RefusesAmountsThatNobodyPaid) {
    // The amounts are pasted in as SQL, so a case decides whether a number or a text arrives.
    // There is no conflict clause: a second trip with the number 'T' would be an error, not a
    // silent repeat.
    const auto sale = [](const std::string& total, const std::string& provider, const std::string& platform) {
        return "INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, PASSENGER_ID, DRIVER_ID, PAYMENT_METHOD,"
               " AMOUNT_TOTAL_PAID, AMOUNT_FOR_PROVIDER, AMOUNT_FOR_PLATFORM)"
               " VALUES ('TRIP', 'Ride in Progress', 'T', 1, 2, 'Wallet', " +
               total + ", " + provider + ", " + platform + ")";
    };
    const std::string no_number = "An amount is not a number.",
                      too_much = "The shares are higher than the total.";
    // Shares of 9 and 1.01 exceed a total of 10 by one cent, which is enough to refuse. The
    // accepted amounts add up exactly: 127.17 + 39.99 = 167.16, and -2 + 7 = 5, where the
    // provider's share is negative because the platform's part is larger than the fare. The last
    // case deletes the trip accepted before it, whose number would otherwise be in the way.
    const std::vector<std::pair<std::string, std::string>> cases = {
        {sale("10", "5000", "0"), too_much},
        {sale("10", "9", "1.01"), too_much},
        {sale("10", "0", "-5000"), "An amount is below 0 or too high."},
        {sale("''", "0", "0"), no_number},
        {sale("'abc'", "0", "0"), no_number},
        {sale("'1,000.5'", "0", "0"), no_number},
        {sale("'nan'", "0", "0"), no_number},
        {sale("10", "'9 pesos'", "0"), no_number},
        // As the app sends them: cut fractions, and fixed fees above a small fare
        {sale("'167.16'", "'127.17'", "'39.99'"), ""},
        {"DELETE FROM Orders WHERE KIND='TRIP';" + sale("'5'", "'-2'", "'7'"), ""},
    };
    for (const auto& [sql, reason] : cases) EXPECT_EQ(refusal(sql), reason) << sql;
    // The trip left over has a total of 5, so the shares are checked on updates as well as on
    // inserts.
    EXPECT_EQ(refusal("UPDATE Orders SET AMOUNT_FOR_PROVIDER='5000' WHERE KIND='TRIP'"), too_much);
}

TEST_F(Ledger, WhatIsPaidKeepsItsAmounts) {
    // Nothing but trips is touched, so the starting credits stay out of the way until the last
    // line of the test changes them.
    const auto change = [](const std::string& what) {
        return refusal("UPDATE Orders SET " + what + " WHERE KIND='TRIP'");
    };
    const std::string is_paid = "The order is already paid.";
    db().run_script(trip("Wallet") + ";" + paid);
    EXPECT_EQ(change("AMOUNT_TOTAL_PAID=90"), is_paid);
    // Until the driver has earned his part, a new split of the same total is accepted: 14.25 +
    // 6.25 = 20.50. The total sent along as text counts as unchanged.
    EXPECT_EQ(change("AMOUNT_TOTAL_PAID='20.5', AMOUNT_FOR_PROVIDER='14.25', AMOUNT_FOR_PLATFORM='6.25'"), "")
        << "the split arrives late";
    db().run_script(ended);
    // The end of the trip has paid the driver 14.25, so from now on the split is closed too, even
    // for the amounts the trip had at first.
    EXPECT_EQ(change("AMOUNT_FOR_PROVIDER=15.25, AMOUNT_FOR_PLATFORM=5.25"), is_paid);
    EXPECT_EQ(balances().at(1) + " " + balances().at(2), "79.5 14.25");
    // A wallet order is booked when it is inserted, so its amount can't change from the start,
    // although no statement ever marked it as paid.
    EXPECT_EQ(refusal("UPDATE Orders SET AMOUNT_TOTAL_PAID=1000 WHERE KIND='WALLET'"), is_paid);
}

TEST_F(Ledger, CardPaymentsNeedTheirOwnCharge) {
    // The UPDATE has no condition and must come before the INSERT, or it would switch the '[Demo]'
    // area off as well. The gateway counts in cents: 10800 are 108.00. The charge 'card 1' is a
    // card validation, and its number is used by none of the orders below.
    db().run_script(
        "UPDATE Settings SET PAYMENTS_DEMO='F';"
        "INSERT INTO Settings (AVAILABLE_AREA, PAYMENTS_DEMO) VALUES ('[Demo]', 'T');"
        "INSERT INTO Gateway_Customers (CUSTOMER_TOKEN, USER_ID) VALUES ('ana', 1), ('dario', 2);"
        "INSERT INTO Gateway_Charges (ORDER_NUMBER, CUSTOMER_TOKEN, CENTS, DESCRIPTION) VALUES"
        " ('N1', 'ana', 10800, 'Wallet Recharge'), ('N2', 'ana', 2500, 'Wallet Recharge'),"
        " ('N3', 'ana', 9900, 'eCommerce Payment'), ('card 1', 'ana', 1270, 'Card Validation')");
    const std::string none = "No card was charged for this payment.";
    // Total and state are constants, so only the number decides whether a charge of 9900 cents
    // stands behind the order.
    const auto store_order = [](const std::string& number) {
        return "INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, PASSENGER_ID, AMOUNT_TOTAL_PAID, "
               "PAYMENT_METHOD, PAID) VALUES ('STORE', 'eCommerce Sale Pending', '" +
               number + "', 1, 99, 'Credit Card', 'T')";
    };
    // The cases build on one another. N1 is refused for another user and another amount before its
    // owner uses it, and N3 fails as a recharge before the store order takes it, so a refusal must
    // not use up a charge. 108.004 is cut to 10800 cents. The validation charge of 12.70 is found
    // although its number differs from N5, and then it is spent: N6 gets nothing.
    const struct {
        const char* what;
        std::string sql, refusal;
    } cases[] = {
        {"no charge", event("Wallet Recharge", "N0", 1, "108"), none},
        {"somebody else's", event("Wallet Recharge", "N1", 2, "108"), none},
        {"another amount", event("Wallet Recharge", "N1", 1, "1080"), none},
        {"its own, with the fee as the app reckons it", event("Wallet Recharge", "N1", 1, "'108.004'"), ""},
        {"the same request again", event("Wallet Recharge", "N1", 1, "'108.004'"), ""},
        {"charged for a store order", event("Wallet Recharge", "N3", 1, "99"), none},
        {"what it was charged for", store_order("N3"), ""},
        {"a store order without a charge", store_order("N8"), none},
        {"a ticket", event("Ticket Purchase", "N2", 1, "25"), ""},
        {"a ticket without a charge", event("Ticket Purchase", "N4", 1, "25"), none},
        {"the test charge of a card", event("Wallet Recharge", "N5", 1, "12.7"), ""},
        {"the test charge again", event("Wallet Recharge", "N6", 1, "12.7"), none},
        {"where payments are for trial", event("Wallet Recharge", "N7", 1, "10", ", GEOFENCE", ", 'Demo'"),
         ""},
    };
    for (const auto& test : cases) EXPECT_EQ(refusal(test.sql), test.refusal) << test.what;
    // The accepted recharges add up: 100 + 108 + 12.70 + 10 = 230.70. The ticket and the store
    // order were paid by card and leave the wallet alone.
    EXPECT_EQ(balances().at(1), "230.7");
    EXPECT_EQ(balances().at(2), "0");
}

TEST_F(Ledger, SellsOnlyTicketsThatThereAre) {
    // Sales close 30 minutes before the draw, and it is 14:20. Raffle 1 draws at 14:50:01 and is
    // open for one more second, while raffle 2 draws at 14:50:00 and has just closed. Raffle 4
    // draws days later but is already finalized, which closes it as well.
    db().run_script(
        "INSERT INTO Raffles (ID, NBOLETOS, TIEMPO_CIERRE_MINS, DRAW_AT, FINALIZED) VALUES"
        " (1, 2, 30, '2026-03-05 14:50:01', 'F'), (2, 2, 30, '2026-03-05 14:50:00', 'F'),"
        " (3, 2, 0, '2026-03-04 20:00:00', 'T'), (4, 2, 0, '2026-03-09 20:00:00', 'T')");
    // Books the payment and then a ticket that points to it, in one script. The ticket finds its
    // payment by payer and order number, so a repeat, whose payment insert does nothing, still
    // reaches the first payment.
    const auto buy = [](const std::string& type, const std::string& raffle, const std::string& number,
                        const std::string& order) {
        return event(type, order, 1, "10") +
               ";INSERT INTO Tickets (EVENT_ID, BOLETO_BASE_10, USER_ID, ORDER_ID) SELECT '" + raffle +
               "', '" + number + "', 1, ID FROM Orders WHERE PASSENGER_ID=1 AND ORDER_NUMBER='" + order + "'";
    };
    const std::string over = "There are no more tickets on sale: the draw is about to start or is over.",
                      no_number = "There is no ticket with this number.";
    // The first case sells 07, so the second, which asks for 7, meets a sold ticket: leading zeros
    // make no difference. The order of the two matters.
    const struct {
        const char* what;
        std::string raffle, number, refusal;
    } cases[] = {
        {"a good one", "1", "07", ""},
        {"sold", "1", "7", "This ticket is already sold. Please choose another number."},
        {"beyond the digits", "1", "100", no_number},
        {"no number", "1", "x", no_number},
        {"sales just closed", "2", "5", over},
        {"drawn", "3", "5", over},
        {"finished before its time", "4", "5", over},
        {"unknown", "9", "5", "There is no such raffle or event."},
    };
    for (const auto& test : cases) {
        const std::string order = std::string("W ") + test.what;
        EXPECT_EQ(refusal(buy("Wallet Debit - Purchase Ticket", test.raffle, test.number, order)),
                  test.refusal)
            << test.what;
    }
    // A refused ticket undoes the wallet payment made in the same script, so the single good
    // ticket costs 100 - 10 = 90.
    EXPECT_EQ(balances().at(1), "90") << "only the good one is paid";
    // Number 7 is sold by now, but to this very order, so the repeat is accepted instead of being
    // told to choose another number.
    EXPECT_EQ(refusal(buy("Wallet Debit - Purchase Ticket", "1", "07", "W a good one")), "") << "repeated";

    // The card was charged before the server hears of the ticket.
    for (const auto& test : cases)
        for (int i = 0; i < 2; i++)
            EXPECT_EQ(
                refusal(buy("Ticket Purchase", test.raffle, test.number, std::string("C ") + test.what)), "")
                << test.what;
    // None of the eight gets a ticket, not even the first, since 07 already went to the wallet
    // purchase. Each payment of 10 goes back to the wallet once although it was sent twice: 90 +
    // 80 = 170.
    EXPECT_EQ(balances().at(1), "170") << "eight payments came back";
    EXPECT_EQ(refusal(buy("Ticket Purchase", "1", "8", "C8")), "");
    EXPECT_EQ(balances().at(1), "170");
    EXPECT_EQ(refusal(event("Wallet Recharge", "R", 1, "10")), "");
    // The order with the number R is a recharge, already credited to the wallet. Taking it as the
    // payment for a ticket would spend the same money twice.
    EXPECT_EQ(refusal(buy("Ticket Purchase", "1", "9", "R")), "This payment was not for a ticket.");
    // Only the numbers 7 and 8 were given out, and 07 is stored as 7.
    EXPECT_EQ(db().run("SELECT group_concat(BOLETO_BASE_10) AS X FROM Tickets").get("X"), "7,8");
}

TEST_F(Ledger, EarnedOrderCannotBeRejected) {
    for (const std::string& step : {order("Wallet", "T"), sold}) EXPECT_EQ(refusal(step), "");
    // The state may go back to pending, but Celia's earning stays booked. The rejection that
    // follows is refused because of this earning, even though the order looks unearned again.
    EXPECT_EQ(refusal("UPDATE Orders SET ORDER_TYPE='eCommerce Sale Pending' WHERE KIND='STORE'"), "");
    EXPECT_EQ(refusal(rejected), "The order is already in work.");
    // Ana has paid her 40 and gets nothing back from the refused rejection.
    EXPECT_EQ(balances().at(1), "60");
}

TEST_F(Ledger, OrdersKnowTheDayOfTheirPayment) {
    // An order that arrives already paid takes its payment day from its own FECHO, not from the
    // clock.
    db().run_script("INSERT INTO Orders (KIND, PAID, FECHO) VALUES ('TRIP', 'T', '2026-03-01 10:00:00')");
    EXPECT_EQ(db().run("SELECT PAID_DATE FROM Orders WHERE KIND='TRIP'").get("PAID_DATE"),
              "2026-03-01 10:00:00");

    // Cash is paid when it is handed over.
    db().run_script(order("Cash", "F"));
    const std::string store = " WHERE KIND='STORE'";
    // A date that is already in the column must not survive the payment: the update to PAID='T'
    // has to replace it with the time of the clock.
    db().run_script("UPDATE Orders SET PAID_DATE='1900-01-01 00:00:00.000'" + store);
    db().run_script("UPDATE Orders SET PAID='T'" + store);
    EXPECT_EQ(db().run("SELECT PAID_DATE FROM Orders" + store).get("PAID_DATE"), "2026-03-05 14:20:00");
}

TEST_F(Ledger, ANewPlanCoversNothingUntilItIsPaid) {
    // Both tables are empty before, so the vehicle and the business get the ID 1, like Ana. The
    // loop can then use the same condition for all three tables.
    db().run_script(
        "INSERT INTO Vehicles (OWNER_ID) VALUES (1); INSERT INTO Businesses (OWNER_ID) VALUES (1)");
    for (const std::string table : {"Users", "Vehicles", "Businesses"}) {
        // Makes one change and returns the switch and the expiry day joined together: T2026_04_01
        // means covered until then, and a bare F means off with no day left.
        const auto covered_after = [&](const std::string& change) {
            db().run("UPDATE " + table + " SET " + change + " WHERE ID=1");
            return db()
                .run("SELECT PLAN_ON||PLAN_COVERAGE_EXPIRES_YYYY_MM_DD AS X FROM " + table + " WHERE ID=1")
                .get("X");
        };
        covered_after("PLAN_NAME='Start'");
        EXPECT_EQ(covered_after("PLAN_ON='T', PLAN_COVERAGE_EXPIRES_YYYY_MM_DD='2026_04_01'"), "T2026_04_01");
        // Saving a form writes the old plan name again. Only a different name may end the
        // coverage, otherwise each save would cost the owner a plan he has paid for.
        EXPECT_EQ(covered_after("PLAN_NAME='Start'"), "T2026_04_01") << table << ": saved unchanged";
        EXPECT_EQ(covered_after("PLAN_NAME='Best'"), "F") << table;
    }
}

TEST_F(Ledger, ANameMeansThePlanOfItsOwnZoneAndType) {
    db().run(
        "INSERT INTO Plans (ID, KIND, GEOFENCE, BUSINESS_CODE, PLAN_NAME) VALUES "
        "(1, 'vehicle', 'North', '', 'Best'), "
        "(2, 'business', 'South', 'food', 'Best'), (3, 'business', '', 'health', 'Best'), "
        "(4, 'business', 'North', 'health', 'Best'), (5, 'business', 'North', '', 'Only 5~~PERC~~')");
    // A plan of the own zone and type comes first: North and health give 4, not 3. South has no
    // health plan, so the one without a zone is taken, and East with toys also ends there although
    // the type differs. Plan 1 is for vehicles and is never chosen for a business. 'Only 5%' has
    // to match the name stored with ~~PERC~~, and an unknown name gives 0.
    const struct {
        const char *zone, *type, *name, *plan;
    } cases[] = {{"North", "health", "Best", "4"},  {"South", "food", "Best", "2"},
                 {"South", "health", "Best", "3"},  {"East", "toys", "Best", "3"},
                 {"North", "toys", "Only 5%", "5"}, {"North", "toys", "None", "0"}};
    for (const auto& [zone, type, name, plan] : cases) {
        SCOPED_TRACE(std::string(zone) + " " + type + " " + name);
        db().run("INSERT INTO Businesses (GEOFENCE_REG, BUSINESS_TYPE_CODE1, PLAN_NAME) VALUES (?, ?, ?)",
                 {zone, type, name});
        // Reads the newest business, the one this case has inserted. The updates below reach the
        // older ones too, but their plans aren't looked at.
        const auto plan_id = [] {
            return db().run("SELECT PLAN_ID FROM Businesses ORDER BY ID DESC").get("PLAN_ID");
        };
        EXPECT_EQ(plan_id(), plan);
        db().run("UPDATE Businesses SET PLAN_NAME=''");
        EXPECT_EQ(plan_id(), "0");
        // The name is set again by an update, since the plan has to be found on this path as well
        // as on the insert.
        db().run("UPDATE Businesses SET PLAN_NAME=?", {name});
        EXPECT_EQ(plan_id(), plan);
    }
}

TEST_F(Ledger, TransfersHaveADailyLimit) {
    // The limit belongs to one area. The transfers name 'Free' as their GEOFENCE, so this row
    // applies to them and not the million from the fixture.
    db().run(
        "INSERT INTO Settings (AVAILABLE_AREA, MAX_AMOUNT_WALLET_TRANSFERS_PER_DAY) VALUES ('[Free]', 30)");
    // Each transfer moves 10 from Ana to Dario. The description is given because a transfer
    // described as a ticket doesn't count toward the limit.
    const auto transfer = [](const std::string& number, const std::string& what = "") {
        return event("Wallet Transfer", number, 1, "10", ", DRIVER_ID, GEOFENCE, WALLET_DESCRIPTION",
                     ", 2, 'Free', '" + what + "'");
    };
    EXPECT_EQ(refusal(transfer("1")), "");
    EXPECT_EQ(refusal(transfer("1")), "") << "the same transfer again";
    EXPECT_EQ(refusal(transfer("2")), "");
    EXPECT_EQ(refusal(transfer("3")), "") << "up to the limit";
    // Three transfers make exactly 30, which is still allowed, and the repeated first one isn't
    // counted again. The fourth would bring the day to 40.
    EXPECT_EQ(refusal(transfer("4")), "This is more than you may transfer in a day.");
    EXPECT_EQ(refusal(transfer("t1", "Ticket")), "") << "a seller pays it for a customer";
    // Four transfers have arrived: the three within the limit and the one for a ticket.
    EXPECT_EQ(balances().at(2), "40");
    // Midnight is enough to start a new day; the limit doesn't look back over 24 hours.
    server::set_clock("2026-03-06 00:00:00");
    EXPECT_EQ(refusal(transfer("5")), "") << "the next day";
}

TEST_F(Ledger, AGoalIsPaidForOnceInItsPeriod) {
    // Two invited friends within a period of 30 days earn a prize of 100. The test changes the
    // period and the prize later, while a period is running.
    db().run(
        "UPDATE Settings SET APP_REFERRAL_SYSTEM='T', REFERRALS_DRIVER_PERIOD_OF_TIME=30, "
        "REFERRALS_DRIVER_AMOUNT_REQUIRED=2, REFERRALS_DRIVER_PRIZE_AMOUNT=100");
    // Adds users who name the inviter, each with a random RID so that they don't collide.
    const auto invite = [](int by, int friends) {
        while (friends-- > 0)
            db().run("INSERT INTO Users (RID, REFERRED_BY) VALUES (hex(randomblob(8)), ?)",
                     {std::to_string(by)});
    };
    // Joins the first day of the period, the friends counted in it and all prizes ever paid to the
    // user, separated by spaces.
    const auto stand = [](const std::string& user) {
        return db()
            .run(
                "SELECT FIRST_DAY||' '||REACHED||' '||(SELECT COALESCE(group_concat(AMOUNT_TOTAL_PAID),'') "
                "FROM Orders WHERE ORDER_NUMBER LIKE 'PRIZE-%' AND PASSENGER_ID=USER_ID) AS X "
                "FROM Goals WHERE GOAL='referrals' AND USER_ID=?",
                {user})
            .get("X");
    };
    server::set_clock("2026-03-20 10:00:00");
    invite(1, 2);
    invite(2, 1);
    EXPECT_EQ(stand("1"), "2026-03-01 2 100");
    // With 15 days the period that holds 20 March begins on the 16th. The friends invited earlier
    // that day fall into it too, so Ana stands at 3 and Dario at 2. She was already paid for two
    // of hers and gets no second prize, while he reaches the goal now and gets the new amount of
    // 300.
    db().run("UPDATE Settings SET REFERRALS_DRIVER_PERIOD_OF_TIME=15, REFERRALS_DRIVER_PRIZE_AMOUNT=300");
    invite(1, 1);
    invite(2, 1);
    EXPECT_EQ(stand("1"), "2026-03-16 3 100") << "nobody is paid twice for the same friends";
    EXPECT_EQ(stand("2"), "2026-03-16 2 300");
    server::set_clock("2026-04-01 10:00:00");
    // No one was invited in between: the new date alone moves the user to a new period with a
    // count of 0. The earlier prize stays in the list.
    EXPECT_EQ(stand("1"), "2026-04-01 0 100");
    invite(1, 2);
    EXPECT_EQ(stand("1"), "2026-04-01 2 100,300");
}

TEST_F(Ledger, StoreOrderFollowsItsDelivery) {
    db().run_script(order("Cash", "F"));
    // The driver gets an approved vehicle with an active plan, and the rides below are assigned to
    // him with it.
    db().run_script(
        "INSERT INTO Plans (KIND, PLAN_NAME) VALUES ('vehicle', 'Free');"
        "INSERT INTO Vehicles (ID, DRIVER_ID, APPROVED, PLAN_NAME, PLAN_ON) VALUES (1, 2, 'T', 'Free', 'T')");
    const std::string store = db().run("SELECT ID FROM Orders WHERE KIND='STORE'").get("ID");
    const auto state = [&] {
        return db().run("SELECT ORDER_TYPE FROM Orders WHERE ID=?", {store}).get("ORDER_TYPE");
    };
    const auto set = [](const std::string& what, const std::string& id) {
        return refusal("UPDATE Orders SET " + what + " WHERE ID=" + id);
    };
    set("ORDER_TYPE='eCommerce Delivery Pending', OTP='111111'", store);
    // Asks for a driver to carry the store order and returns the new trip. It calls run() directly
    // because its row is needed, so a refusal arrives as an exception and is tested with
    // EXPECT_THROW. The OTP it sends, 333333, must not be used.
    const auto request = [&](const std::string& delivery_code) {
        db().run(
            "INSERT INTO Orders (KIND, ORDER_TYPE, OTP, OTP2, PASSENGER_ID, ORDER_ID_FOR_BUSINESS)"
            " VALUES ('TRIP', 'Ride Pending', '333333', ?, 3, ?)",
            {delivery_code, store});
        return db().run(
            "SELECT ID, OTP, OTP2, DELIVERY||DELIVERY_RESTAURANT AS D FROM Orders ORDER BY ID DESC LIMIT 1");
    };
    const server::Rows first = request("222222");
    // The trip takes over the 111111 of the store order in place of its own 333333, keeps the
    // delivery code it was sent and is marked as a delivery.
    EXPECT_EQ(first.get("OTP") + first.get("OTP2") + first.get("D"), "111111222222TT");
    set("ORDER_TYPE='Ride in Progress', DRIVER_ID=2, VEHICLE_ID=1", first.get("ID"));
    EXPECT_EQ(state(), "eCommerce Delivery in Progress");
    EXPECT_THROW(request("222222"), Database::Failure) << "a second driver";
    // While a driver is on his way the owner can't reject the order. When the driver cancels, it
    // waits for a delivery again.
    EXPECT_EQ(set("ORDER_TYPE='eCommerce Cancelled by Business'", store), "The order is already in work.");
    set("ORDER_TYPE='Ride Cancelled by Driver'", first.get("ID"));
    EXPECT_EQ(state(), "eCommerce Delivery Pending");
    const server::Rows next = request("444444");
    // The codes of the first trip stay valid for the next driver, so the 444444 sent here is
    // dropped in favour of 222222.
    EXPECT_EQ(next.get("OTP") + next.get("OTP2"), "111111222222") << "the customer knows these";
    // A new request replaces one that no driver has accepted, so a store order never has two trips
    // waiting. The check below sees that the older row is gone.
    const std::string second = request("555555").get("ID");
    EXPECT_TRUE(db().run("SELECT 1 FROM Orders WHERE ID=?", {next.get("ID")}).empty())
        << "nobody had taken it";
    set("ORDER_TYPE='Ride in Progress', DRIVER_ID=2, VEHICLE_ID=1", second);
    set("TRIP_ENDED_BY_DRIVER='T'", second);
    // The end of the trip completes the store order without any statement on the order itself.
    EXPECT_EQ(state(), "eCommerce Sale");
    EXPECT_THROW(request("222222"), Database::Failure) << "it is delivered";
    set("PAID='T'", second);
    // A trip that has ended and is paid becomes a finished 'Ride', and from then on it can't be
    // cancelled. The trip cancelled earlier can't be taken up again either.
    EXPECT_EQ(db().run("SELECT ORDER_TYPE FROM Orders WHERE ID=?", {second}).get("ORDER_TYPE"), "Ride");
    EXPECT_EQ(set("ORDER_TYPE='Ride Cancelled by Driver'", second), "The order is closed.");
    EXPECT_EQ(set("ORDER_TYPE='Ride in Progress'", first.get("ID")), "The order is closed.");
}

// Celia completes an order while its driver comes for it or has it. Then he gives up, and a second one brings
// what still waits.
TEST_F(Ledger, OnlyItsDriverEndsWhatHeBrings) {
    // The driver waits until ten minutes after the time of the clock. completes is only a marker:
    // the loop below compares each step with it and then runs the sale on the store order instead
    // of an update on the trip.
    const std::string waits = "DRIVER_WAITS_UNTIL='2026-03-05 14:30:00'",
                      starts = "TRIP_STARTED_BY_DRIVER='T'", completes = "",
                      refused = "This order has its driver. It is completed when he has delivered it.";
    // refusal is what Celia gets when she completes the order, and given_up is the state of the
    // order after the driver has cancelled. When his start is heard only after her completion, the
    // order goes back to waiting once he gives up. A started trip blocks her, but not when its
    // FECHO is a day old.
    const struct {
        const char* what;
        Steps steps;
        std::string refusal, given_up;
    } cases[] = {
        {"fetched before he is there", {completes, waits}, "", "eCommerce Sale"},
        {"given to him", {waits, completes}, refused, "eCommerce Delivery Pending"},
        {"on the road", {waits, starts, completes}, refused, "eCommerce Delivery Pending"},
        {"his phone is heard late", {completes, starts}, "", "eCommerce Delivery Pending"},
        {"never heard of again", {starts, "FECHO=datetime(FECHO,'-1 day')", completes}, "", "eCommerce Sale"},
    };
    db().run_script(
        "INSERT INTO Plans (KIND, PLAN_NAME) VALUES ('vehicle', 'Free');"
        "INSERT INTO Vehicles (ID, DRIVER_ID, APPROVED, PLAN_NAME, PLAN_ON) VALUES (1, 2, 'T', 'Free', 'T')");
    // From here on trip means this condition and hides the function of the same name. It picks the
    // newest trip, so after a second send() it points to the second driver's ride.
    const std::string store = " WHERE KIND='STORE'",
                      trip = " WHERE ID=(SELECT MAX(ID) FROM Orders WHERE KIND='TRIP')";
    const auto set = [](const std::string& what, const std::string& where) {
        return refusal("UPDATE Orders SET " + what + where);
    };
    const auto state = [&] { return db().run("SELECT ORDER_TYPE FROM Orders" + store).get("ORDER_TYPE"); };
    // Creates the delivery and assigns it at once. It runs again for the second driver, after the
    // first has cancelled.
    const auto send = [&] {
        db().run(
            "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, ORDER_ID_FOR_BUSINESS) "
            "SELECT 'TRIP', 'Ride Pending', 3, ID FROM Orders" +
            store);
        set("ORDER_TYPE='Ride in Progress', DRIVER_ID=2, VEHICLE_ID=1", trip);
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.what);
        // Removes the trips of the case before, so the driver is free again. His vehicle and plan
        // were inserted once before the loop and stay.
        begin();
        db().run_script(order("Wallet", "T"));
        send();
        for (const std::string& step : expected.steps)
            if (step == completes)
                EXPECT_EQ(refusal(sold), expected.refusal);
            else
                EXPECT_EQ(set(step, trip), "");
        EXPECT_EQ(set("ORDER_TYPE='Ride Cancelled by Driver'", trip), "");
        EXPECT_EQ(state(), expected.given_up);
        // Only an order that still waits gets a second driver. Once he has started, the owner
        // can't even set it back to pending, and the end of his trip completes it.
        if (state() != "eCommerce Sale") {
            send();
            set(starts, trip);
            EXPECT_EQ(set("ORDER_TYPE='eCommerce Sale Pending'", store), refused);
            set("TRIP_ENDED_BY_DRIVER='T'", trip);
        }
        EXPECT_EQ(state(), "eCommerce Sale");
        // All paths end with the same money, booked once even where the sale was completed twice:
        // Ana 100 - 40 = 60 and Celia 50 + 35 = 85. The delivery trips carry no amounts, so Dario
        // stays at 0.
        EXPECT_EQ(balances(), (std::map<int, std::string>{{1, "60"}, {2, "0"}, {3, "85"}}));
    }
}

}  // namespace

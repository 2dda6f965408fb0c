/*
 * Lets simulated drivers take rides and checks their movement, the payments and what survives a
 * restart. A test adds an order, asks for a driver as the passenger's phone does, and then calls
 * go_on() with a number of seconds, so that a whole ride takes no real time. The state is read
 * back from the database: vehicle 4 is the car, user 1 the passenger and user 7 the one who earns.
 * The last two tests leave drivers_ alone and use the background thread, which runs in real time.
 */
#include <chrono>
#include <cmath>
#include <thread>

#include "server/parked_drivers.h"
#include "server_world.h"

namespace {

// Hugo stands with his grey sedan 240 metres from Ana, in a server whose parked drivers take rides.
class Parked : public ServerWorld {
  protected:
    // The options are copied, changed and set as a whole, so the others keep their values. The
    // tests rely on 10 lying between a request 8 seconds old, which is left to others, and one a
    // minute old, which is taken.
    Parked() : ServerWorld(true) {
        server::Options options = server::options();
        options.parked_drivers_wait = 10;
        server::set_options(options);
    }

    // Ana asks for a ride to her work.
    std::string request(const Values& more = {}) {
        // Each order gets a number and code of its own. ask_for_driver() builds the code from the
        // same counter, so it always asks about the newest request.
        const std::string number = std::to_string(++requests_);
        Values order = {{"KIND", "TRIP"},
                        {"ORDER_TYPE", "Ride Pending"},
                        {"ORDER_NUMBER", "number" + number},
                        {"TEMPORARY_TRANSACTION_CODE", "code" + number},
                        {"PASSENGER_ID", "1"},
                        {"VEHICLE_TYPE", "Sedan"},
                        {"PAYMENT_METHOD", "Cash"},
                        {"AMOUNT_TOTAL_PAID", "100"},
                        {"AMOUNT_FOR_PROVIDER", "80"},
                        {"AMOUNT_FOR_PLATFORM", "20"},
                        {"LAT1", "20.6476"},
                        {"LON1", "-87.083"},
                        {"LAT2", "20.6398"},
                        {"LON2", "-87.0748"}};
        for (const auto& [column, value] : more) order[column] = value;
        return add("Orders", order);
    }
    std::string ask_for_driver() {
        return ask("/Verify_Driver_Ready.asp",
                   {{"Temporary_Transaction_Code", "code" + std::to_string(requests_)}});
    }
    // She has waited for a minute when her phone asks for the driver.
    std::string accepted_ride(const Values& more = {}) {
        const std::string trip = request(more);
        // Dating the order back saves the real wait. The question that follows makes the driver
        // accept, and its answer is the ID of his vehicle.
        sql("UPDATE Orders SET FECHO=datetime(NOW(),'-1 minute') WHERE ID=?", {trip});
        EXPECT_EQ(ask_for_driver(), "4");
        return trip;
    }
    // Hides the told() that other tests use for replies. The columns are pasted into the query, so
    // an expression works too, and a true condition comes back as "1".
    static std::string told(const std::string& trip, const std::string& columns) {
        return sql("SELECT " + columns + " FROM Orders WHERE ID=?", {trip});
    }
    static int meters_to(const std::string& lat, const std::string& lon) {
        return std::stoi(
            sql("SELECT METERS(CURRENT_LAT,CURRENT_LON,?,?) FROM Vehicles WHERE ID=4", {lat, lon}));
    }
    static std::string place() {
        return sql("SELECT CURRENT_LAT||' '||CURRENT_LON FROM Vehicles WHERE ID=4");
    }
    static bool is_free() { return !sql("SELECT 1 FROM Cars_Free WHERE ID=4").empty(); }
    static void book_in_wallet(const std::string& what, const std::string& amount) {
        add("Orders",
            {{"KIND", "WALLET"}, {"ORDER_TYPE", what}, {"PASSENGER_ID", "1"}, {"AMOUNT_TOTAL_PAID", amount}});
    }
    void drive_until(const std::string& trip, const std::string& condition) {
        // After 1000 simulated seconds it gives up, so a ride that never gets there fails in the
        // checks that follow instead of hanging.
        for (int second = 0; told(trip, condition) != "1" && second < 1000; second++) drivers_.go_on(1);
    }

    // Returns true from go_on() as long as somebody has a job. What it keeps in memory is lost
    // when a test assigns {} to it, which stands for a restart.
    server::ParkedDrivers drivers_;

  private:
    int requests_ = 0;
};

TEST_F(Parked, TheyBringThePassengerToTheDestination) {
    const std::string trip = accepted_ride();
    int seconds = 0, seconds_at_pickup = 0, longest_step = 0, quarter_turns = 0;
    for (; !is_free() && seconds < 1000; seconds++) {
        const std::string lat = sql("SELECT CURRENT_LAT FROM Vehicles WHERE ID=4"),
                          lon = sql("SELECT CURRENT_LON FROM Vehicles WHERE ID=4"),
                          angle = sql("SELECT CURRENT_ANGLE FROM Vehicles WHERE ID=4");
        const bool waits =
            told(trip, "TRIP_STARTED_BY_DRIVER") == "F" && meters_to("20.6476", "-87.083") < 80;
        seconds_at_pickup += waits;
        EXPECT_TRUE(drivers_.go_on(1));
        // The old place was read before the step, so this is the distance covered in one second.
        longest_step = std::max(longest_step, meters_to(lat, lon));
        const int turn = std::stoi(sql("SELECT CURRENT_ANGLE-? FROM Vehicles WHERE ID=4", {angle}));
        // Angles wrap at 360: from 350 to 10 the difference is -340, really a turn of 20 degrees,
        // and the upper bound leaves it out. From 90 to 180 it is 90 and counts.
        quarter_turns += std::abs(turn) % 360 > 45 && std::abs(turn) % 360 < 315;
    }
    EXPECT_FALSE(drivers_.go_on(1)) << "nobody has a job";
    EXPECT_GE(seconds, 60);
    EXPECT_LE(seconds, 120);
    EXPECT_GE(seconds_at_pickup, 10);
    EXPECT_LE(longest_step, 30) << "cars don't jump";
    EXPECT_GE(quarter_turns, 2);
    EXPECT_LE(quarter_turns, 12);
    EXPECT_LT(meters_to("20.6398", "-87.0748"), 80);
    EXPECT_EQ(told(trip, "ORDER_TYPE||PAID||TRIP_STARTED_BY_PASSENGER||TRIP_ENDED_BY_DRIVER"), "RideTTT");
    EXPECT_EQ(told(trip, "FECHO_STARTED_BY_DRIVER<>'' AND FECHO_ENDED_BY_DRIVER<>''"), "1");
}

TEST_F(Parked, EveryPaymentReachesTheLedger) {
    const Values card = {{"PAYMENT_METHOD", "Credit Card"},
                         {"CUSTOMER_TOKEN", "a11ce000000000000000000000000001"},
                         {"CARD_TOKEN", "c0ffee00000000000000000000000001"},
                         {"CREDIT_CARD_FEE", "8"}};
    Values refused_card = card, package = {{"DELIVERY", "T"}, {"PAYMENT_METHOD", "Wallet"}};
    refused_card["CARD_TOKEN"] = "unknown";
    // The wallet column is the passenger's balance before the ride; change and earned are what the
    // ride books for passenger and driver. With cash the driver holds all 100 but may keep 80, so
    // his wallet loses 20. When a card is refused the fee of 8 falls away and 92 is due: a balance
    // of 92 pays it, 91 doesn't, and then the driver takes 92 in cash and owes 12.
    struct Case {
        const char* what;
        const char* demo_payments;
        Values order;
        const char* in_wallet;
        const char *paid, *change, *earned;
    };
    const Case cases[] = {
        {"cash", "T", {}, "500", "Cash 100", "0", "-20"},
        {"wallet, a package", "T", package, "500", "Wallet 100", "-100", "80"},
        {"a card that nobody charges", "T", refused_card, "500", "Credit Card 100", "0", "80"},
        {"a card", "F", card, "500", "Credit Card 100", "0", "80"},
        {"a refused card", "F", refused_card, "92", "Wallet 92", "-92", "80"},
        {"a refused card and too little in the wallet", "F", refused_card, "91", "Cash 92", "0", "-12"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        sql("UPDATE Settings SET PAYMENTS_DEMO=?", {c.demo_payments});
        book_in_wallet("Wallet Admin Credit", "1000");
        // Brings the balance to exactly in_wallet, whatever earlier cases left. The credit has to
        // be booked first, so that the difference to take away is above zero.
        book_in_wallet("Wallet Admin Debit",
                       sql("SELECT WALLET_BALANCE-? FROM Wallets WHERE USER_ID=1", {c.in_wallet}));
        const std::string trip = accepted_ride(c.order);
        drive_until(trip, "ORDER_TYPE='Ride'");
        EXPECT_EQ(told(trip, "PAYMENT_METHOD||' '||AMOUNT_TOTAL_PAID"), c.paid);
        const auto booked = [&](const char* user) {
            return sql(
                "SELECT COALESCE(SUM(CENTS),0)/100 FROM Movements WHERE IN_WALLET='T' AND ORDER_ID=? AND "
                "USER_ID=?",
                {trip, user});
        };
        EXPECT_EQ(booked("1"), c.change);
        EXPECT_EQ(booked("7"), c.earned);
    }
    // Only the case "a card" may charge the gateway; the demo setting and the refused cards leave
    // no charge.
    EXPECT_EQ(sql("SELECT COUNT(*) FROM Gateway_Charges WHERE DESCRIPTION='Ride Payment'"), "1");
}

TEST_F(Parked, TheyGoOnAfterARestartAndStopWhenCancelled) {
    const std::string others = "SELECT group_concat(CURRENT_LAT||CURRENT_LON) FROM Vehicles WHERE ID<>4";
    const std::string before = sql(others), trip = accepted_ride();
    // These are 100 seconds of driving in pieces of 5, about as long as a whole ride, yet the car
    // is expected to have reached the pickup and still be there.
    for (int restarts = 0; restarts < 20; restarts++) {
        drivers_ = {};
        for (int second = 0; second < 5; second++) drivers_.go_on(1);
    }
    EXPECT_LT(meters_to("20.6476", "-87.083"), 80);
    drive_until(trip, "TRIP_STARTED_BY_DRIVER='T'");
    drivers_.go_on(20);
    drivers_ = {};
    const std::string there = place();
    // No time passes, so a fresh object must find the car where the database has it and not move
    // it, even in the middle of a trip.
    drivers_.go_on(0);
    EXPECT_EQ(place(), there);

    sql("UPDATE Orders SET ORDER_TYPE='Ride Cancelled by Customer' WHERE ID=?", {trip});
    EXPECT_FALSE(drivers_.go_on(1));
    EXPECT_EQ(place(), there);
    EXPECT_TRUE(is_free());
    EXPECT_EQ(told(trip, "PAID"), "F");
    EXPECT_EQ(sql(others), before) << "people with an account drive themselves";
}

TEST_F(Parked, TakeARequestWhosePhoneIsOffByNow) {
    const std::jthread thread = server::start_parked_drivers();
    const std::string trip = request();
    // Two seconds are missing to the wait of 10, so the question gets "0". Nobody asks again
    // afterwards, so the thread has to find the request by itself.
    sql("UPDATE Orders SET FECHO=datetime(NOW(),'-8 seconds') WHERE ID=?", {trip});
    EXPECT_EQ(ask_for_driver(), "0") << "he waits for others";
    while (told(trip, "VEHICLE_ID") != "4") std::this_thread::sleep_for(std::chrono::milliseconds(5));
}

TEST_F(Parked, TheirThreadWakesForAJob) {
    const std::jthread thread = server::start_parked_drivers();
    const std::string before = place();
    // The thread had nothing to do until now. As drivers_ isn't used here, only the thread can
    // move the car.
    accepted_ride();
    while (place() == before) std::this_thread::sleep_for(std::chrono::milliseconds(5));

    server::Options options = server::options();
    // With a wait of 0 no thread is started, and the returned object is empty.
    options.parked_drivers_wait = 0;
    server::set_options(options);
    EXPECT_FALSE(server::start_parked_drivers().joinable());
}

}  // namespace

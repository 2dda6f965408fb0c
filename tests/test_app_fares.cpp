// What a ride costs, from the first price that its passenger reads to the ledger.
#include <gtest/gtest.h>

#include <filesystem>

#include "app/platform/settings.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/text.h"
#include "screens/ride/fares.h"
#include "server/database.h"
#include "server/schema.h"

using namespace app;
using server::Database;

namespace {

// Gives each test a fresh SQLite file with a passenger (user 1) and a driver (user 2) who has an
// approved vehicle. Values in the app and rows in the database are set to agree, since the test
// reckons a fare in one and checks it in the other.
class Booking : public testing::Test {
  protected:
    Booking() {
        // A run that broke off may have left a file under the same process number, and its rows
        // would shift the IDs 1 and 2 that the test relies on.
        remove();
        server::open_platform(file_);
        run("INSERT INTO Users (FIRST_NAME) VALUES ('Ana'), ('Dario')");
        run("INSERT INTO Plans (KIND, PLAN_NAME) VALUES ('vehicle', 'Drive')");
        run("INSERT INTO Vehicles (DRIVER_ID, APPROVED, PLAN_NAME, PLAN_ON) VALUES (2, 'T', 'Drive', 'T')");
        // Levels 2 and 0 are the pair that the test also puts into _Payments_Round_Values_Level,
        // so that both sides round a fare alike.
        run("INSERT INTO Settings (AVAILABLE_AREA, PAYMENTS_ROUND_VALUES_LEVEL, PAYMENTS_DEMO) VALUES "
            "('', 2, 'T'), ('[Whole]', 0, 'T')");
        run("INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, AMOUNT_TOTAL_PAID) "
            "VALUES ('WALLET', 'Wallet Admin Credit', 1, 1000)");
        // With these a card's fee is 4% of the price plus 3: for 120.741 that is 4.82964 + 3 =
        // 7.82964.
        _Admin_Commission_Wallet_Recharge_Percentage = 0.04;
        _Admin_Commission_Wallet_Recharge_Value = 3;
        _Overwrite_All_Rates = false;
    }
    ~Booking() override { remove(); }

    static void run(const std::string& sql, const std::vector<std::string>& values = {}) {
        Database::local().run(sql, values);
    }
    static std::string trip(const std::string& what) {
        return Database::local().run("SELECT " + what + " AS X FROM Orders WHERE KIND='TRIP'").get("X");
    }

  private:
    void remove() {
        for (const char* ending : {"", "-wal", "-shm"}) std::filesystem::remove(file_ + ending);
    }
    std::string file_ = testing::TempDir() + "booking_" + std::to_string(getpid()) + ".db";
};

TEST_F(Booking, IsOfWhatThePassengerWasTold) {
    // Whole amounts are cut before the bonus as well as after it: 99.9 becomes 99, and 99 * 1.7 =
    // 168.3 is told as 168, where 99.9 * 1.7 would have given 169.
    const struct {
        double price;
        const char *method, *area;
        double bonus, told;
    } cases[] = {
        {120.741, "Visa|1234", "Cents", 0, 128.57},  // the card's fee of 7.8296 is told as 7.82
        {50, "Visa|1234", "Cents", 50, 82.5},       {48.5, "Visa|1234", "Whole", 30, 68},
        {120.741, "Visa|1234", "Whole", 0, 128},    {10.01, "Cash|", "Cents", 10, 11.01},
        {19.99, "Cash|", "Cents", 0, 19.99},        {99.9, "Cash|", "Whole", 70, 168},
        {143.5, "Wallet|", "Cents", 10, 157.85},    {143.5, "Wallet|", "Whole", 10, 157},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(std::string(c.method) + " " + c.area + " " + _Str(c.price) + " +" + _Str(c.bonus) + "%");
        // Movements go first: they are found through the trip's ID, which is lost once the order
        // is deleted.
        run("DELETE FROM Movements WHERE ORDER_ID IN (SELECT ID FROM Orders WHERE KIND='TRIP')");
        run("DELETE FROM Orders WHERE KIND='TRIP'");
        _Payments_Round_Values_Level = std::string(c.area) == "Cents" ? 2 : 0;
        Selected_Credit_Card = c.method;

        const Fare fare = fare_of({}, {.fixed_fare = c.price});
        EXPECT_EQ(with_bonus(fare.total, c.bonus), c.told);
        const std::string kind = _Pick_Value_C(c.method, 1, "|");
        run("INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, GEOFENCE, PAYMENT_METHOD, "
            "AMOUNT_TOTAL_PAID, "
            "CREDIT_CARD_FEE, AMOUNT_FOR_PROVIDER, AMOUNT_FOR_PLATFORM, AMOUNT_BONUS) "
            "VALUES ('TRIP', 'Ride Pending', 1, ?, ?, ?, ?, ?, ?, ?)",
            {c.area, kind == "Visa" ? "Credit Card" : kind, _Str(fare.total), _Str(fare.card_fee),
             _Str(fare.for_driver), _Str(fare.for_platform), _Str(c.bonus)});
        // Once the driver is set, the stored total has to include the bonus: 55 with 50% becomes
        // 82.5, and the percentage goes to 0 so that it cannot be added twice.
        run("UPDATE Orders SET ORDER_TYPE='Ride in Progress', DRIVER_ID=2, VEHICLE_ID=1 WHERE KIND='TRIP'");
        EXPECT_EQ(trip("AMOUNT_TOTAL_PAID"), _Str(c.told));
        EXPECT_EQ(trip("AMOUNT_BONUS"), "0") << "it is in the fare";
        EXPECT_EQ(trip("WHOLE_CENTS(AMOUNT_FOR_PROVIDER+AMOUNT_FOR_PLATFORM)"), _Str(_Cents(c.told)));

        Trip job;
        job.fare = {.total = _Val(trip("AMOUNT_TOTAL_PAID")), .card_fee = _Val(trip("CREDIT_CARD_FEE"))};
        const Fare accepted = accepted_fare(job, {"% per Transaction", 0.15});
        EXPECT_EQ(accepted.total, c.told);
        // The driver's phone has reckoned another fare.
        run("UPDATE Orders SET PLAN_NAME='Drive', CREDIT_CARD_FEE=0, AMOUNT_TOTAL_PAID=?, "
            "AMOUNT_FOR_PROVIDER=?, "
            "AMOUNT_FOR_PLATFORM=? WHERE KIND='TRIP'",
            {_Str(accepted.total + 0.01), _Str(accepted.for_driver), _Str(accepted.for_platform + 0.01)});
        // Ending the paid trip has to bring back the accepted amounts in place of the phone's,
        // which had a cent too much and no card fee.
        run("UPDATE Orders SET TRIP_ENDED_BY_DRIVER='T', PAID='T' WHERE KIND='TRIP'");
        EXPECT_EQ(trip("AMOUNT_TOTAL_PAID"), _Str(c.told));
        EXPECT_EQ(trip("CREDIT_CARD_FEE"), _Str(accepted.card_fee));
        // The ledger counts in cents and takes from the passenger, so 128.57 is booked as -12857.
        EXPECT_EQ(trip("(SELECT CENTS FROM Movements WHERE ORDER_ID=Orders.ID AND USER_ID=1)"),
                  _Str(-_Cents(c.told)));
        EXPECT_EQ(trip("AMOUNT_FOR_PROVIDER"), _Str(accepted.for_driver));
        EXPECT_EQ(trip("AMOUNT_FOR_PLATFORM"), _Str(accepted.for_platform));
    }
}

}  // namespace

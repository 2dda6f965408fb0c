/*
 * Plays drivers, passengers and friends against the server's trip pages and checks the text that
 * each of them gets back. A trip begins as a row in Orders; a driver finds it with search(), takes
 * it with accept() and then tells his position with report(), while the passenger polls with the
 * code of the request. The pages share nothing but the database, so the tests also change rows
 * directly to bring about a cancellation, an expired plan or a long wait. Threads are used where
 * several people want the same trip or the same car.
 */
#include <atomic>
#include <thread>

#include "app/values/encoding.h"
#include "server/functions.h"
#include "server_world.h"

namespace {

class Trips : public ServerWorld {
  protected:
    // The clock belongs to the whole server and not to this object: a test that stops it would
    // otherwise leave it stopped for the next one.
    ~Trips() override { server::set_clock(""); }

    struct Driver {
        std::string id, vehicle;
    };

    // Adds a user and a vehicle that he owns and drives, ready for jobs: approved, saved and with
    // its plan on. The values in more go to the vehicle, not to the user, and replace the usual
    // ones: {"DELIVERIES", "T"} makes a courier.
    Driver add_driver(const Values& more = {}) {
        std::string id = add("Users", {{"FIRST_NAME", "Driver"}, {"PHONE", "984 200 0001"}});
        Values vehicle = {{"OWNER_ID", id}, {"DRIVER_ID", id},   {"CARTYPE1", "Sedan"}, {"APPROVED", "T"},
                          {"SAVED", "T"},   {"DELIVERIES", "F"}, {"PLAN_NAME", "Free"}, {"PLAN_ON", "T"}};
        for (const auto& [column, value] : more) vehicle[column] = value;
        return {id, add("Vehicles", vehicle)};
    }
    // Adds a pending ride of passenger_ and returns its id. Each call counts requests_ up and so
    // gets a code of its own, code1 for the first. The values in more replace the usual ones or
    // add columns.
    std::string add_request(const Values& more = {}) {
        Values order = {{"KIND", "TRIP"},
                        {"ORDER_TYPE", "Ride Pending"},
                        {"TEMPORARY_TRANSACTION_CODE", "code" + std::to_string(++requests_)},
                        {"PASSENGER_ID", passenger_},
                        {"VEHICLE_TYPE", "Sedan"},
                        {"REQUEST_PRICE", "120.5"},
                        {"AMOUNT_TOTAL_PAID", "120.5"},
                        {"CREDIT_CARD", "Visa|1234"},
                        {"PAYMENT_METHOD", "Credit Card"},
                        {"OTP", "012345"},
                        {"TOTAL_DISTANCE_TRIP", "4200"},
                        {"LAT1", "20.6476"},
                        {"LON1", "-87.0830"}};
        for (const auto& [column, value] : more) order[column] = value;
        return add("Orders", order);
    }
    // The driver stands 0.001 degrees east of where add_request() puts the passenger, which is
    // about 104 metres at this latitude and well within MaxDistance. The values in more replace
    // parameters of the request, not columns.
    std::string search(const Driver& driver, const Values& more = {}) {
        Values values = {{"CurrentUserId", driver.id},
                         {"vehicleid", driver.vehicle},
                         {"current_lat", "20.6476"},
                         {"current_lon", "-87.0820"},
                         {"MaxDistance", "10000"},
                         {"MaxOld", "1000"},
                         {"DOW", "F"},
                         {"Vehicle_Type", app::_Enc_base64("Sedan")}};
        for (const auto& [name, value] : more) values[name] = value;
        return ask("/Search_Pending_Trips.asp", values);
    }
    std::string accept(const Driver& driver, const std::string& request) {
        return ask("/Accept_Pending_Trip.asp", {{"Job_Order_Id_for_Business", "0"},
                                                {"driver_id", driver.id},
                                                {"vehicle_id", driver.vehicle},
                                                {"Pending_Id", request}});
    }
    // The answer is the present ORDER_TYPE of the job, so a driver learns of a cancellation when
    // he tells his position. The latitude is a text to let a test send one that is no number.
    std::string report(const Driver& driver, const std::string& job, const std::string& lat = "20.65") {
        return ask("/Update_Driver_Location_Get_Order_Type.asp", {{"vehicle_id", driver.vehicle},
                                                                  {"Vehicle_lat", lat},
                                                                  {"Vehicle_lon", "-87.08"},
                                                                  {"Vehicle_ang", "90"},
                                                                  {"JobID", job}});
    }

    // These rows are added anew for each test, since each has its own fixture object. The plan
    // must have the name that add_driver() gives to its vehicles.
    std::string passenger_ = add("Users", {{"FIRST_NAME", "Ana"}, {"PHONE", "+52 984 100 0001"}});
    std::string plan_ = add("Plans", {{"KIND", "vehicle"}, {"PLAN_NAME", "Free"}});
    int requests_ = 0;
};

TEST_F(Trips, PassengerAndDriverMeet) {
    Driver near = add_driver(), other = add_driver();
    std::string geodata = app::_Enc_base64("Calle 1~~|~~20.6476");
    // The description holds a bar and a line break, which would tear apart an answer whose fields
    // are separated by bars. In the answer below both have become spaces, and the bar in the card
    // has become a tilde.
    std::string trip =
        add_request({{"GEODATA", geodata}, {"DELIVERY_DESCRIPTION", "a | b\nc"}, {"AMOUNT_BONUS", "20"}});
    Values poll = {{"Temporary_Transaction_Code", "code1"}};
    EXPECT_EQ(ask("/Verify_Driver_Ready.asp", poll), "0");

    EXPECT_EQ(search(near), "0|104|" + trip + "|120.5|4200|012345|Visa~1234|" + geodata +
                                "|20|F|F||a   b c|0|" + passenger_ + "|+52 984 100 0001|0|0|0|Credit Card");
    // A rejection may be sent twice, and it hides the trip from this vehicle alone: the other
    // driver still finds it.
    EXPECT_EQ(ask("/Reject_Pending_Trip.asp", {{"vehicle_id", near.vehicle}, {"Pending_Id", trip}}), "OK");
    EXPECT_EQ(ask("/Reject_Pending_Trip.asp", {{"vehicle_id", near.vehicle}, {"Pending_Id", trip}}), "OK");
    EXPECT_EQ(search(near), "");
    EXPECT_NE(search(other), "");

    EXPECT_EQ(ask("/Verify_Pending_Trip_Status.asp", {{"Pending_Id", trip}}), "AVAILABLE");
    EXPECT_EQ(accept(other, trip), "OK");
    EXPECT_EQ(accept(other, trip), "OK") << "the reply was lost and the driver asks again";
    EXPECT_EQ(accept(near, trip), "TAKEN_BY_ANOTHER");
    EXPECT_EQ(ask("/Verify_Pending_Trip_Status.asp", {{"Pending_Id", trip}}), "GONE");
    EXPECT_EQ(ask("/Verify_Driver_Ready.asp", poll), other.vehicle);

    EXPECT_EQ(report(other, trip), "Ride in Progress");
    EXPECT_EQ(report(near, trip), "") << "not this vehicle's job";
    Values follow = {{"Vehicle_Id", other.vehicle}, {"JobId", trip}};
    EXPECT_EQ(ask("/Verify_Driver_Location_Get_Order_Type.asp", follow), "20.65|-87.08|90|Ride in Progress");

    sql("UPDATE Orders SET ORDER_TYPE='Ride Cancelled by Customer' WHERE ID=?", {trip});
    EXPECT_EQ(report(other, trip), "Ride Cancelled by Customer");
    EXPECT_EQ(ask("/Verify_Driver_Ready.asp", poll), other.vehicle) << "the phone was asleep meanwhile";
    // A cancelled trip still tells its state, but the three fields of the position stay empty.
    EXPECT_EQ(ask("/Verify_Driver_Location_Get_Order_Type.asp", follow), "|||Ride Cancelled by Customer")
        << "where the driver goes now is for others";
    EXPECT_EQ(accept(near, trip), "GONE");
}

TEST_F(Trips, OneOfManyDriversWins) {
    std::vector<Driver> drivers;
    // Twelve free drivers ask for one trip at the same moment: one must get it, and the other
    // eleven must hear that somebody was faster, not that the trip is gone.
    for (int i = 0; i < 12; ++i) drivers.push_back(add_driver());
    for (int round = 0; round < 10; ++round) {
        std::string trip = add_request();
        std::atomic<int> winners = 0, losers = 0;
        std::vector<std::thread> threads;
        for (const Driver& driver : drivers)
            threads.emplace_back([&] {
                std::string reply = accept(driver, trip);
                winners += reply == "OK";
                losers += reply == "TAKEN_BY_ANOTHER";
            });
        for (std::thread& thread : threads) thread.join();
        EXPECT_EQ(winners, 1);
        EXPECT_EQ(losers, 11);
        const std::string winner = sql("SELECT DRIVER_ID FROM Orders WHERE ID=?", {trip});
        const std::string next = add_request();
        for (const Driver& driver : drivers)
            if (driver.id == winner) EXPECT_EQ(accept(driver, next), "GONE") << "one job at a time";
        // The winner's job has to end here, or he would still be busy when the next round counts
        // on twelve free drivers.
        sql("UPDATE Orders SET ORDER_TYPE='Ride' WHERE ID=?", {trip});
    }
}

TEST_F(Trips, ParkedDriversTakeWhatNobodyElseDoes) {
    const Values online = {{"CURRENT_STATE", "T"}, {"CURRENT_LAT", "20.648"}, {"CURRENT_LON", "-87.083"}};
    Driver parked = add_driver(online), dario = add_driver(online);
    // Dario is as near and as free as the other driver, but where the polls below expect a certain
    // vehicle, it is the other one's: this account isn't sent on a trip by the server.
    sql("UPDATE Users SET EMAIL='dario@demo.test' WHERE ID=?", {dario.id});
    // Makes a request look as old as the given seconds and polls for it. The code comes from
    // requests_, so the request must be the one added last; an add_request() among the arguments
    // has already run when the code is put together.
    const auto poll_after = [&](const std::string& request, int seconds) {
        sql("UPDATE Orders SET FECHO=datetime(NOW(),'-'||?||' seconds') WHERE ID=?",
            {std::to_string(seconds), request});
        return ask("/Verify_Driver_Ready.asp",
                   {{"Temporary_Transaction_Code", "code" + std::to_string(requests_)}});
    };
    EXPECT_EQ(poll_after(add_request(), 1000), "0") << "nobody has asked for it";

    server::Options options = server::options();
    // From now on a parked driver may be sent after 10 seconds: the poll at 5 seconds must still
    // answer 0, and the one at 30 may name a vehicle.
    options.parked_drivers_wait = 10;
    server::set_options(options);
    add("Settings", {{"PAYMENTS_ROUND_VALUES_LEVEL", "2"}});
    std::string trip = add_request({{"AMOUNT_BONUS", "10"}, {"AMOUNT_FOR_PROVIDER", "100"}});
    EXPECT_EQ(poll_after(trip, 5), "0");
    EXPECT_NE(search(dario), "");
    // The request from the beginning of the test is still pending and could be what the search has
    // found. With this trip alone left, it is certain which one Dario has before him; until he
    // rejects it, the parked driver isn't sent.
    sql("DELETE FROM Orders WHERE ID<>?", {trip});
    EXPECT_NE(search(dario), "") << "he sees it";
    EXPECT_EQ(poll_after(trip, 30), "0");
    ask("/Reject_Pending_Trip.asp", {{"vehicle_id", dario.vehicle}, {"Pending_Id", trip}});
    EXPECT_EQ(poll_after(trip, 30), parked.vehicle);
    // The bonus of 10 is a percentage: 10% of 120.5 is 12.05, which is added to what the passenger
    // pays, 132.55, and to what the provider gets, 112.05.
    EXPECT_EQ(sql("SELECT AMOUNT_TOTAL_PAID||' '||AMOUNT_FOR_PROVIDER FROM Orders WHERE ID=?", {trip}),
              "132.55 112.05");
    EXPECT_EQ(poll_after(add_request(), 30), "0") << "he is busy";
    sql("UPDATE Orders SET ORDER_TYPE='Ride Cancelled by Customer' WHERE ID=?", {trip});
    // The parked driver is free again, so each of these three is refused for its own reason:
    // another type of vehicle, a named driver, and a place about 106 km away. The plain request
    // after them shows that he could have been sent.
    EXPECT_EQ(poll_after(add_request({{"VEHICLE_TYPE", "Van"}}), 30), "0");
    EXPECT_EQ(poll_after(add_request({{"OWN_DRIVER_ID", dario.id}}), 30), "0");
    EXPECT_EQ(poll_after(add_request({{"LAT1", "21.6"}}), 30), "0");
    EXPECT_EQ(poll_after(add_request(), 30), parked.vehicle);

    sql("DELETE FROM Orders");
    EXPECT_EQ(ask("/Verify_Driver_Ready.asp", {{"Temporary_Transaction_Code", "code1"}}), "0");
    std::vector<std::string> codes;
    // Twelve passengers whose requests are all long past the wait poll at the same moment. The car
    // may be given to one of them, so choosing it and marking it as busy must not be separable.
    for (int i = 0; i < 12; ++i) {
        add_request({{"PASSENGER_ID", add("Users", {{"FIRST_NAME", "Passenger"}})},
                     {"FECHO", "2020-01-01 00:00:00"}});
        codes.push_back("code" + std::to_string(requests_));
    }
    std::atomic<int> served = 0;
    std::vector<std::thread> threads;
    for (const std::string& code : codes)
        threads.emplace_back([&] {
            served += ask("/Verify_Driver_Ready.asp", {{"Temporary_Transaction_Code", code}}) != "0";
        });
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(served, 1) << "one car for many passengers";
}

TEST_F(Trips, AVehicleThatIsNotReadyGetsNoJobs) {
    // Each of these alone must keep a vehicle from new jobs: no approval, no plan, or a plan whose
    // last day is past.
    const char* ends[] = {"APPROVED='F'", "PLAN_NAME=''", "PLAN_COVERAGE_EXPIRES_YYYY_MM_DD='2020_01_01'"};
    for (const std::string end : ends) {
        SCOPED_TRACE(end);
        const Driver driver = add_driver();
        const std::string trip = add_request(), end_it = "UPDATE Vehicles SET " + end + " WHERE ID=?";
        EXPECT_NE(search(driver), "");
        sql(end_it, {driver.vehicle});
        EXPECT_EQ(search(driver), "");
        // The driver saw the offer while his vehicle was ready, so accept() has to look at the
        // vehicle again and can't rely on the search.
        EXPECT_EQ(accept(driver, trip), "GONE") << "it had seen the offer before";
        sql("UPDATE Vehicles SET APPROVED='T', PLAN_NAME='Free', PLAN_COVERAGE_EXPIRES_YYYY_MM_DD=''");
        sql("UPDATE Vehicles SET PLAN_ON='T'");
        EXPECT_EQ(accept(driver, trip), "OK");
        // The trip is his by now. Asking for it again must still answer OK, though the same
        // vehicle would get no new one.
        sql(end_it, {driver.vehicle});
        EXPECT_EQ(accept(driver, trip), "OK") << "a trip under way goes on";
    }
}

TEST_F(Trips, NobodyTakesWhatNobodyWaitsForAnyMore) {
    const Driver driver = add_driver();
    const std::string trip = add_request();
    EXPECT_NE(search(driver), "");
    // Only the moment when somebody last waited is moved back; the request itself stays new. After
    // 16 minutes it counts as given up, both for the card on the driver's screen and for accept().
    sql("UPDATE Orders SET WAITED_FOR_AT=datetime(UTC(),'-16 minutes') WHERE ID=?", {trip});
    EXPECT_EQ(ask("/Verify_Pending_Trip_Status.asp", {{"Pending_Id", trip}}), "GONE") << "its card closes";
    EXPECT_EQ(accept(driver, trip), "GONE") << "it had seen the offer before";
}

TEST_F(Trips, OffersFitTheVehicle) {
    Driver driver = add_driver(), courier = add_driver({{"DELIVERIES", "T"}});
    const std::string store = add("Businesses", {{"CURRENT_STATE", "T"}}),
                      order = add("Orders", {{"KIND", "STORE"}, {"BUSINESS_ID", store}}),
                      own_order = add("Orders", {{"KIND", "STORE"}, {"PASSENGER_ID", courier.id}});
    // The values in order change the request, those in search change what the driver's phone
    // sends. The two flags tell whether the plain driver and the courier, who differ in
    // DELIVERIES, must see the offer. For example, a latitude of 20.80 is about 17 km away, beyond
    // the 10000 metres of the search, so neither sees it.
    struct Case {
        const char* what;
        Values order, search;
        bool offered, offered_to_courier;
    };
    const Case cases[] = {
        {"a plain ride", {}, {}, true, true},
        {"another type", {{"VEHICLE_TYPE", "Van"}}, {}, false, false},
        {"a package", {{"DELIVERY", "T"}}, {}, false, true},
        {"too far away", {{"LAT1", "20.80"}}, {}, false, false},
        {"no place", {{"LAT1", ""}}, {}, false, false},
        {"without price", {{"REQUEST_PRICE", "0"}}, {}, false, false},
        {"taken", {{"VEHICLE_ID", "77"}}, {}, false, false},
        {"the driver's own", {{"PASSENGER_ID", driver.id}}, {}, false, true},
        {"what he has ordered from a store", {{"ORDER_ID_FOR_BUSINESS", own_order}}, {}, false, false},
        {"the same for him alone",
         {{"ORDER_ID_FOR_BUSINESS", own_order}, {"OWN_DRIVER_ID", courier.id}},
         {{"DOW", "T"}},
         false,
         false},
        {"an old one that somebody waits for", {{"FECHO", "2020-01-01 10:00:00"}}, {}, true, true},
        {"one that nobody waits for", {{"WAITED_FOR_AT", "2020-01-01 10:00:00"}}, {}, false, false},
        {"the same of an open store",
         {{"WAITED_FOR_AT", "2020-01-01 10:00:00"}, {"ORDER_ID_FOR_BUSINESS", order}},
         {},
         false,
         true},
        {"for a named driver", {{"OWN_DRIVER_ID", driver.id}}, {}, false, false},
        {"for a named driver who looks for it",
         {{"OWN_DRIVER_ID", driver.id}, {"REQUEST_PRICE", "0"}},
         {{"DOW", "T"}},
         true,
         false},
        {"for anybody, to one who works for businesses", {}, {{"DOW", "T"}}, false, false},
        {"a vehicle of somebody else", {}, {{"CurrentUserId", passenger_}}, false, false},
    };
    for (const Case& c : cases) {
        std::string trip = add_request(c.order);
        EXPECT_EQ(!search(driver, c.search).empty(), c.offered) << c.what;
        EXPECT_EQ(!search(courier, c.search).empty(), c.offered_to_courier) << c.what;
        // Each request has to go before the next case, because a search that finds an older one
        // would also give an answer that isn't empty.
        sql("DELETE FROM Orders WHERE ID=?", {trip});
    }

    std::string reserved = add_request({{"OWN_DRIVER_ID", driver.id}});
    EXPECT_EQ(accept(courier, reserved), "GONE");
    EXPECT_EQ(accept(driver, reserved), "OK");
}

TEST_F(Trips, FriendsFollowOnlyWhatIsShared) {
    // The clock stands still, so that the ages below are exact: a position of ten minutes ago is
    // 600 seconds old, and a new one 0.
    server::set_clock("2026-03-05 14:20:00");
    Driver driver = add_driver();
    std::string trip = add_request();
    accept(driver, trip);
    report(driver, trip);
    const auto follow = [&](const char* who = "12") {
        return ask("/Verify_Driver_Location.asp", {{"Vehicle_Id", driver.vehicle}, {"My_Id", who}});
    };
    const auto age = [&] {
        return sql("SELECT POSITION_AGE FROM Shared_Rides WHERE FRIEND_ID=12 AND UNDER_WAY='T'");
    };
    EXPECT_EQ(follow(), "0|0|0");
    add("Trip_Shares", {{"TRIP_ID", trip}, {"SHARE_ID", "12"}, {"SHARER_ID", passenger_}});
    EXPECT_EQ(follow(), "20.65|-87.08|90");
    EXPECT_EQ(follow("13"), "0|0|0");
    sql("UPDATE Vehicles SET POSITION_AT=datetime(UTC(),'-10 minutes')");
    EXPECT_EQ(age(), "600");
    // The same place is reported again. The moment has to be renewed even though the coordinates
    // don't change, or a car at a red light would seem lost.
    report(driver, trip);
    EXPECT_EQ(age(), "0") << "who stands still tells it again";
    sql("UPDATE Vehicles SET CURRENT_LAT=''");
    EXPECT_EQ(follow(), "0|0|0");
    // This brings back the position that was emptied above, so that the zeros below can only come
    // from the end of the trip.
    report(driver, trip);
    sql("UPDATE Orders SET TRIP_ENDED_BY_DRIVER='T' WHERE ID=?", {trip});
    EXPECT_EQ(follow(), "0|0|0");

    std::string friend_id = add("Users", {{"PHONE", "984 100 0005"}}),
                stranger = add("Users", {{"PHONE", ""}});
    // The friend's number is written differently here, with a country code and brackets, but its
    // last ten digits are the same, 9841000005. The second contact has no number and must not
    // match the stranger, who has none either.
    add("Contacts", {{"USER_ID", passenger_}, {"MODE", "emergency"}, {"PHONE_NUMBER", "+52 (984) 1000005"}});
    add("Contacts", {{"USER_ID", passenger_}, {"MODE", "emergency"}, {"PHONE_NUMBER", ""}});
    auto look = [&](const std::string& who) {
        return ask("/Verify_User_Location.asp", {{"User_Id", passenger_}, {"My_Id", who}});
    };
    EXPECT_EQ(look(friend_id), "0|0|F");
    sql("UPDATE Users SET PANIC_ACTIVE='T' WHERE ID=?", {passenger_});
    EXPECT_EQ(look(friend_id), "0|0|T");
    sql("UPDATE Users SET CURRENT_LAT='20.6',CURRENT_LON='-87.1' WHERE ID=?", {passenger_});
    EXPECT_EQ(look(friend_id), "20.6|-87.1|T");
    EXPECT_EQ(look(stranger), "0|0|F");
}

TEST_F(Trips, VirtualPositionNeedsTheRight) {
    std::string tester =
        add("Users", {{"EMAIL", "admin@demo.test"}, {"CURRENT_LAT", "20.6"}, {"CURRENT_LON", "-87.1"}});
    auto position = [&](const std::string& name) {
        return ask("/__Get_Virtual_GPS2.asp", {{"adminuser", name}});
    };
    EXPECT_EQ(position("admin@demo.test"), "none");
    sql("UPDATE Users SET VGPS_PASSWORD='digest' WHERE ID=?", {tester});
    // The space in front and the capital letter don't matter. Before the column above was filled,
    // the same user got none, and an empty name gets none as well.
    EXPECT_EQ(position(" Admin@demo.test"), "20.6|-87.1");
    EXPECT_EQ(position(""), "none");
}

TEST_F(Trips, BadRequestsChangeNothing) {
    Driver driver = add_driver();
    std::string trip = add_request();
    const char* paths[] = {"Verify_Driver_Ready.asp",        "Search_Pending_Trips.asp",
                           "Verify_Pending_Trip_Status.asp", "Reject_Pending_Trip.asp",
                           "Accept_Pending_Trip.asp",        "Update_Driver_Location_Get_Order_Type.asp",
                           "Update_Driver_Location.asp",     "Verify_Driver_Location_Get_Order_Type.asp",
                           "Verify_Driver_Location.asp",     "Verify_User_Location.asp",
                           "__Get_Virtual_GPS2.asp"};
    for (const std::string path : paths) {
        Values values = {{"Db", "DodeRoz"},
                         {"Pwd", "guess"},
                         {"Pending_Id", trip},
                         {"vehicle_id", driver.vehicle},
                         {"driver_id", driver.id}};
        EXPECT_EQ(get("/" + path, values), "403 ERR") << path;
    }
    // The last two look like text, but the C library's strtod() reads both as numbers, nan and 20.
    // 91 is a number too, but no latitude goes beyond 90.
    for (const char* lat : {"", "north", "91", "1;DROP TABLE Users", "nan", "0x14"})
        EXPECT_EQ(report(driver, trip, lat), "400 ERR") << lat;
    EXPECT_EQ(search(driver, {{"current_lat", "x"}}), "400 ERR");
    EXPECT_EQ(accept({driver.id, "999"}, trip), "GONE");
    EXPECT_EQ(accept({passenger_, driver.vehicle}, trip), "GONE") << "not this driver's vehicle";
    EXPECT_EQ(accept(driver, "1 OR 1=1"), "GONE");
    // The state and the vehicle are read as one text: the 0 at the end means that no vehicle has
    // the trip, so none of the requests above has taken it. The empty latitude below shows the
    // same for the refused positions.
    EXPECT_EQ(sql("SELECT ORDER_TYPE||VEHICLE_ID FROM Orders WHERE ID=?", {trip}), "Ride Pending0");
    EXPECT_EQ(sql("SELECT CURRENT_LAT FROM Vehicles WHERE ID=?", {driver.vehicle}), "");
}

}  // namespace

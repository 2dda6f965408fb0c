// Drivers and passengers: offers, acceptance, positions. The app polls these: each is a statement or two.
#include <algorithm>
#include <charconv>

#include "server/codec.h"
#include "server/database.h"
#include "server/listener.h"
#include "server/parked_drivers.h"
#include "server/trips.h"
#include "server/web.h"

namespace server {

namespace {

bool is_number_between(const std::string& text, double least, double most) {
    const char* end = text.data() + text.size();
    double value = 0;
    const auto read = std::from_chars(text.data(), end, value);
    return read.ec == std::errc() && read.ptr == end && value >= least && value <= most;
}

std::string joined_row(const Rows& rows) {
    std::string line;
    for (const std::string& value : rows.rows.front()) {
        if (&value != &rows.rows.front().front()) line += '|';
        size_t start = line.size();
        line += value;
        std::replace_if(
            line.begin() + static_cast<std::ptrdiff_t>(start), line.end(),
            [](char c) { return c == '|' || c == '\r' || c == '\n'; }, ' ');
    }
    return line;
}

}  // namespace

// Many drivers may accept at once: the one statement that changes the row decides. A driver has one job at a
// time. Nobody is sent to a request that has ended while he looked at it.
bool give_to(const std::string& driver, const std::string& vehicle, const std::string& request) {
    Database& db = Database::local();
    db.run(
        "UPDATE Orders SET ORDER_TYPE='Ride in Progress',DRIVER_ID=v.DRIVER_ID,VEHICLE_ID=v.ID "
        "FROM Vehicles v WHERE Orders.ID=? AND EXISTS (SELECT 1 FROM Open_Requests WHERE ID=Orders.ID "
        "AND v.DRIVER_ID NOT IN (PASSENGER_ID,CUSTOMER_ID)) AND v.ID=? AND v.DRIVER_ID=? "
        "AND OWN_DRIVER_ID IN (0,v.DRIVER_ID) AND NOT EXISTS "
        "(SELECT 1 FROM Orders o WHERE o.DRIVER_ID=v.DRIVER_ID AND o.ORDER_TYPE='Ride in Progress')",
        {request, vehicle, driver});
    return db.changed() == 1;
}

namespace {

// A phone may ask only after its driver has cancelled again: it still hears who had accepted, and learns the
// rest as it follows the trip.
void verify_driver_ready(const Request& request, Response& response) {
    let_parked_driver_accept(parameter(request, "Temporary_Transaction_Code"));
    Rows trip = Database::local().run(
        "SELECT VEHICLE_ID FROM Orders WHERE TEMPORARY_TRANSACTION_CODE=? "
        "AND TEMPORARY_TRANSACTION_CODE<>'' AND KIND='TRIP'",
        {parameter(request, "Temporary_Transaction_Code")});
    answer_text(response, trip.empty() ? "0" : trip.get("VEHICLE_ID"));
}

// The oldest request that fits the vehicle. A vehicle that works for businesses (DOW) gets only what names
// its driver; every other vehicle gets what names nobody. How old it is doesn't matter ("MaxOld"): it lasts
// as long as somebody waits for it.
constexpr const char* offer_statement = R"(
SELECT AGE(o.FECHO)/60 AS AGE,
       METERS(?1,?2,o.LAT1,o.LON1) AS DISTANCE,
       o.ID, o.REQUEST_PRICE, o.TOTAL_DISTANCE_TRIP, o.OTP, replace(o.CREDIT_CARD,'|','~') AS CARD, o.GEODATA,
       o.AMOUNT_BONUS, o.DELIVERY, o.DELIVERY_RESTAURANT, o.DELIVERY_PHOTO_ID, o.DELIVERY_DESCRIPTION,
       o.ORDER_ID_FOR_BUSINESS, o.PASSENGER_ID, COALESCE(p.PHONE,'') AS PHONE, o.REQUEST_CARD_FEE,
       o.AMOUNT_PROVIDER_PLATFORM_USAGE_FEE, o.AMOUNT_PASSENGER_PLATFORM_USAGE_FEE, o.PAYMENT_METHOD
FROM Open_Requests o
JOIN Cars_Ready v ON v.ID=?3 AND v.DRIVER_ID=?4
LEFT JOIN Users p ON p.ID=o.PASSENGER_ID
WHERE v.DRIVER_ID NOT IN (o.PASSENGER_ID,o.CUSTOMER_ID)
  AND CASE ?5 WHEN 'T' THEN o.OWN_DRIVER_ID=v.DRIVER_ID
      ELSE o.OWN_DRIVER_ID=0 AND o.REQUEST_PRICE>0 AND o.VEHICLE_TYPE=?6 AND (o.DELIVERY='F' OR v.DELIVERIES='T')
           AND NOT OTHER_MONEY(v.CURRENCY,CURRENCY_OF(o.GEOFENCE)) END
  AND DISTANCE<=CAST(?7 AS REAL)
  AND NOT EXISTS (SELECT 1 FROM Rejections r WHERE r.ORDER_ID=o.ID AND r.VEHICLE_ID=v.ID)
ORDER BY o.FECHO,o.ID LIMIT 1)";

void search_pending_trips(const Request& request, Response& response) {
    std::string lat = parameter(request, "current_lat"), lon = parameter(request, "current_lon");
    if (!is_number_between(lat, -90, 90) || !is_number_between(lon, -180, 180))
        return answer_error(response, 400);
    Rows offer = Database::local().run(
        offer_statement,
        {lat, lon, parameter(request, "vehicleid"), parameter(request, "CurrentUserId"),
         parameter(request, "DOW"), base64_decode(parameter(request, "Vehicle_Type")).value_or(""),
         parameter(request, "MaxDistance")});
    if (!offer.empty()) leave_to_driver(offer.get("ID"));
    answer_text(response, offer.empty() ? "" : joined_row(offer));
}

void verify_pending_trip(const Request& request, Response& response) {
    Rows trip =
        Database::local().run("SELECT 1 FROM Open_Requests WHERE ID=?", {parameter(request, "Pending_Id")});
    answer_text(response, trip.empty() ? "GONE" : "AVAILABLE");
}

void reject_pending_trip(const Request& request, Response& response) {
    Database::local().run(
        "INSERT INTO Rejections (ORDER_ID,VEHICLE_ID) SELECT o.ID,v.ID FROM Orders o,Vehicles v "
        "WHERE o.ID=? AND o.KIND='TRIP' AND v.ID=? ON CONFLICT DO NOTHING",
        {parameter(request, "Pending_Id"), parameter(request, "vehicle_id")});
    driver_has_rejected(parameter(request, "Pending_Id"));  // the next search tells who else sees it
    answer_text(response, "OK");
}

void accept_pending_trip(const Request& request, Response& response) {
    std::string id = parameter(request, "Pending_Id");
    std::string driver = parameter(request, "driver_id"), vehicle = parameter(request, "vehicle_id");
    if (give_to(driver, vehicle, id)) return answer_text(response, "OK");

    Rows taken = Database::local().run(
        "SELECT DRIVER_ID,VEHICLE_ID FROM Orders WHERE ID=? AND KIND='TRIP' "
        "AND ORDER_TYPE='Ride in Progress'",
        {id});
    if (taken.empty()) return answer_text(response, "GONE");
    bool by_asker = taken.get("DRIVER_ID") == driver && taken.get("VEHICLE_ID") == vehicle;
    answer_text(response, by_asker ? "OK" : "TAKEN_BY_ANOTHER");
}

// False, after answering, when the request holds no position.
bool store_position(const Request& request, Response& response) {
    std::string lat = parameter(request, "Vehicle_lat"), lon = parameter(request, "Vehicle_lon");
    std::string angle = parameter(request, "Vehicle_ang"), vehicle = parameter(request, "vehicle_id");
    if (!is_number_between(lat, -90, 90) || !is_number_between(lon, -180, 180)) {
        answer_error(response, 400);
        return false;
    }
    if (!is_number_between(angle, -360, 360))
        angle = std::string("0");  // a device that stands still may know no heading
    Database& db = Database::local();
    db.transaction([&] {
        db.run("UPDATE Vehicles SET CURRENT_LAT=?,CURRENT_LON=?,CURRENT_ANGLE=? WHERE ID=?",
               {lat, lon, angle, vehicle});
        db.run(
            "UPDATE Users SET CURRENT_LAT=?,CURRENT_LON=?,POSITION_AT=UTC(),POSITION_METRES=0 "
            "WHERE ID=(SELECT DRIVER_ID FROM Vehicles WHERE ID=?)",
            {lat, lon, vehicle});
    });
    return true;
}

void update_driver_location(const Request& request, Response& response) {
    if (store_position(request, response)) answer_text(response, "OK");
}

void update_driver_location_get_order_type(const Request& request, Response& response) {
    if (!store_position(request, response)) return;
    Rows job =
        Database::local().run("SELECT ORDER_TYPE FROM Orders WHERE ID=? AND VEHICLE_ID=? AND KIND='TRIP'",
                              {parameter(request, "JobID"), parameter(request, "vehicle_id")});
    answer_text(response, job.get("ORDER_TYPE"));
}

void verify_driver_location_get_order_type(const Request& request, Response& response) {
    Rows car = Database::local().run(
        "SELECT CURRENT_LAT,CURRENT_LON,CURRENT_ANGLE,ORDER_TYPE FROM Trips WHERE ID=? AND VEHICLE_ID=?",
        {parameter(request, "JobId"), parameter(request, "Vehicle_Id")});
    answer_text(response, car.empty() ? "0|0|0|" : joined_row(car));
}

// For a friend who follows a ride: nobody else hears where its car is.
void verify_driver_location(const Request& request, Response& response) {
    Rows car = Database::local().run(
        "SELECT CURRENT_LAT,CURRENT_LON,CURRENT_ANGLE FROM Shared_Rides "
        "WHERE VEHICLE_ID=? AND FRIEND_ID=? AND UNDER_WAY='T' AND CURRENT_LAT<>'' LIMIT 1",
        {parameter(request, "Vehicle_Id"), parameter(request, "My_Id")});
    answer_text(response, car.empty() ? "0|0|0" : joined_row(car));
}

// For a friend of a person in danger: where that is, and "F" once the alert has ended.
void verify_user_location(const Request& request, Response& response) {
    Rows person =
        Database::local().run("SELECT CURRENT_LAT,CURRENT_LON,'T' FROM Alerts WHERE FRIEND_ID=? AND ID=?",
                              {parameter(request, "My_Id"), parameter(request, "User_Id")});
    if (person.empty()) return answer_text(response, "0|0|F");
    answer_text(response, person.get("CURRENT_LAT").empty() ? "0|0|T" : joined_row(person));
}

void get_virtual_gps(const Request& request, Response& response) {
    Rows position = Database::local().run(
        "SELECT CURRENT_LAT,CURRENT_LON FROM Users WHERE EMAIL=lower(trim(?)) AND EMAIL<>'' "
        "AND VGPS_PASSWORD<>'' AND CURRENT_LAT<>''",
        {parameter(request, "adminuser")});
    answer_text(response, position.empty() ? "none" : joined_row(position));
}

}  // namespace

void add_trip_routes(Listener& server) {
    add_protected(server, R"(/Search_Pending_Trips\.asp)", search_pending_trips);
    add_protected(server, R"(/Verify_Driver_Ready\.asp)", verify_driver_ready);
    add_protected(server, R"(/Update_Driver_Location_Get_Order_Type\.asp)",
                  update_driver_location_get_order_type);
    add_protected(server, R"(/Verify_Driver_Location_Get_Order_Type\.asp)",
                  verify_driver_location_get_order_type);
    add_protected(server, R"(/Update_Driver_Location\.asp)", update_driver_location);
    add_protected(server, R"(/Verify_Driver_Location\.asp)", verify_driver_location);
    add_protected(server, R"(/Verify_User_Location\.asp)", verify_user_location);
    add_protected(server, R"(/Verify_Pending_Trip_Status\.asp)", verify_pending_trip);
    add_protected(server, R"(/Accept_Pending_Trip\.asp)", accept_pending_trip);
    add_protected(server, R"(/Reject_Pending_Trip\.asp)", reject_pending_trip);
    add_protected(server, R"(/__Get_Virtual_GPS2\.asp)", get_virtual_gps);
}

}  // namespace server

/*
 * Turns the server's record of a trip into a `Ride`, and withdraws a pending request, telling its
 * caller whether that worked, came too late or failed.
 */
#include "app/people/ride.h"

#include "app/platform/query.h"
#include "app/values/globals.h"
#include "ride.sql.h"

namespace app {

static Response Resp_Cancel_Pending_Transaction{"Resp_Cancel_Pending_Transaction"};

// The server's hash is part of the key, so icons with the same id from two servers don't replace
// each other.
std::string VehicleType::icon_key() const {
    return "$T_vehicle_type_" + id + "_" + _Server_URL_Hash + "_.png";
}

// The store order is asked for first: a trip that has one is a store delivery, whatever DELIVERY
// says.
static Ride::Kind kind_of(const Record& trip) {
    if (trip["ORDER_ID_FOR_BUSINESS"][1].number() != 0) return Ride::Kind::store_delivery;
    return trip["DELIVERY"][1].text() == "T" ? Ride::Kind::package : Ride::Kind::ride;
}

Ride ride_of(const Record& trip) {
    const auto value = [&](const char* column) { return trip[column][1]; };
    Ride found{.kind = kind_of(trip),
               .store_order = value("ORDER_ID_FOR_BUSINESS").number(),
               .own_driver = value("OWN_DRIVER_ID").number(),
               .own_driver_name = value("OWN_DRIVER_NAME")};
    found.origin = {value("ADR1"), value("LAT1"), value("LON1"), value("ZON1"),
                    value("CIT1"), value("STA1"), value("COU1")};
    found.destination = {value("ADR2"), value("LAT2"), value("LON2"), value("ZON2"),
                         value("CIT2"), value("STA2"), value("COU2")};
    found.metres = value("TOTAL_DISTANCE_TRIP").number();
    found.vehicle.id = value("VEHICLE_TYPE_ID").text();
    found.vehicle.name = value("VEHICLE_TYPE").text();
    found.fare.total = value("AMOUNT_TOTAL_PAID").number();
    found.photo_id = value("DELIVERY_PHOTO_ID").text();
    found.description = value("DELIVERY_DESCRIPTION").text();
    found.code = value("TEMPORARY_TRANSACTION_CODE").text();
    found.pickup_code = value("OTP").text();
    found.delivery_code = value("OTP2").text();
    found.bonus = value("AMOUNT_BONUS").number();
    found.vehicle_id = value("VEHICLE_ID").text();
    found.started = value("TRIP_STARTED_BY_PASSENGER").text() == "T";
    return found;
}

// "Calle 5, Centro" gives "Calle 5"; without a comma `find` returns npos and the whole address
// stays.
std::string street_of(const Place& place) { return place.address.substr(0, place.address.find(',')); }

// One of the three functions is called. An answer without a record means cancelled, and the code
// is cleared; a record means that a vehicle has the ride, and its id is kept in `ride`; a failed
// request leaves `ride` as it was.
void cancel_request(std::function<void()> on_cancelled, std::function<void()> on_taken,
                    std::function<void()> on_failed) {
    const auto answered = [=] {
        const Response& answer = Resp_Cancel_Pending_Transaction;
        if (answer.failed()) return on_failed();
        if (answer.none()) {
            ride.code = "";
            return on_cancelled();
        }
        ride.vehicle_id = answer.DB_REC["VEHICLE_ID"][1].text();
        on_taken();
    };
    _DB_Retrieve_Light(_Server_URL, sql::cancel_request, {{"id", UserID}, {"TTC", ride.code}},
                       Resp_Cancel_Pending_Transaction, answered);
}

}  // namespace app

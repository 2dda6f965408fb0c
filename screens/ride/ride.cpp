/*
 * Builds a Ride from a row of the server and keeps track of the latest request on the device.
 * request_is_sent writes its code and time, unanswered_request reads them while they are recent
 * enough, and request_is_answered clears them. cancel_request clears them as well, then hands the
 * cancellation to the outbox.
 */
#include "screens/ride/ride.h"

#include "app/platform/geofences.h"
#include "app/platform/outbox.h"
#include "app/values/dates.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/storage.h"
#include "app/values/text.h"
#include "ride.sql.h"
#include "screens/ride/fares.h"

namespace app {

// The server's hash is part of the name, so that pictures of the same type from two servers don't
// replace each other.
std::string VehicleType::icon_key() const {
    return "$T_vehicle_type_" + id + "_" + _Server_URL_Hash + "_.png";
}

double Ride::cost() const { return with_bonus(fare.total, bonus); }

std::string area_of(const Ride& asked) { return work_zone(asked.origin.lat(), asked.origin.lon()); }

static Ride::Kind kind_of(const Row& trip) {
    // The order number is looked at first: a row with one is a store's delivery, whatever DELIVERY
    // says.
    if (trip["ORDER_ID_FOR_BUSINESS"].number() != 0) return Ride::Kind::store_delivery;
    return trip.is("DELIVERY") ? Ride::Kind::package : Ride::Kind::ride;
}

// Joins column and number: "ADR" with "1" reads ADR1. The parts stand in the order in which Place
// takes them.
Place place_of(const Row& order, const std::string& which) {
    const auto part = [&](const char* column) { return order[column + which]; };
    return {part("ADR"), part("LAT"), part("LON"), part("ZON"), part("CIT"), part("STA"), part("COU")};
}

// Fields that aren't set here keep their defaults, among them payment and method.
Ride ride_of(const Row& trip) {
    Ride found{.kind = kind_of(trip),
               .store_order = trip["ORDER_ID_FOR_BUSINESS"].number(),
               .store_name = trip["BUSINESS_NAME"],
               .customer_owes = trip["CUSTOMER_OWES"].number(),
               .own_driver = trip["OWN_DRIVER_ID"].number(),
               .own_driver_name = trip["OWN_DRIVER_NAME"]};
    found.origin = place_of(trip, "1");
    found.destination = place_of(trip, "2");
    found.metres = trip["TOTAL_DISTANCE_TRIP"].number();
    found.vehicle.id = trip["VEHICLE_TYPE_ID"];
    found.vehicle.name = trip["VEHICLE_TYPE"];
    found.vehicle.usage_charge = trip["AMOUNT_PASSENGER_PLATFORM_USAGE_FEE"].number();
    found.vehicle.usage_charge_driver = trip["AMOUNT_PROVIDER_PLATFORM_USAGE_FEE"].number();
    found.fare = {.total = trip["AMOUNT_TOTAL_PAID"].number(),
                  .card_fee = trip["CREDIT_CARD_FEE"].number(),
                  .for_driver = trip["AMOUNT_FOR_PROVIDER"].number(),
                  .for_platform = trip["AMOUNT_FOR_PLATFORM"].number()};
    found.photo_id = trip["DELIVERY_PHOTO_ID"];
    found.description = trip["DELIVERY_DESCRIPTION"];
    found.code = trip["TEMPORARY_TRANSACTION_CODE"];
    found.pickup_code = trip["OTP"];
    found.delivery_code = trip["OTP2"];
    found.bonus = trip["AMOUNT_BONUS"].number();
    found.vehicle_id = trip["VEHICLE_ID"];
    return found;
}

void cancel_request(const std::string& code) {
    // Comes first, so that a cancelled request no longer counts as waiting while its cancellation
    // is under way.
    request_is_answered(code);
    send_until_answered(nobody, sql::cancel_request, {{"id", UserID}, {"code", code}}, request_end);
}

// "code|seconds": when it was sent. A new one ends it.
constexpr const char* unanswered = "$D_Unanswered_Request";
static const KeptByUser kept_request{"Unanswered_Request"};

// The server takes none with a fare that is older.
std::string unanswered_request() {
    // That is 900 seconds: "abc|1000" gives "abc" at 1899 and "" from 1900 on.
    constexpr double longest_way = 15 * 60;  // seconds
    const std::string kept = _Read_From_Disk(unanswered);
    const bool can_arrive = clock_now() - _Val(_Pick_Value_C(kept, 2, "|")) < longest_way;
    return can_arrive ? _Pick_Value_C(kept, 1, "|") : "";
}

// Replaces what was kept, so there is one request at most.
void request_is_sent(const std::string& code) { keep_latest(unanswered, code + "|" + _Str(clock_now())); }

void request_is_answered(const std::string& code) {
    // The comparison keeps a late answer to an earlier request from clearing a newer one.
    if (unanswered_request() == code) keep_latest(unanswered, "");
}

}  // namespace app

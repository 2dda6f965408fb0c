#include "screens/ride/ride.h"

#include "app/platform/outbox.h"
#include "app/values/globals.h"
#include "ride.sql.h"
#include "screens/ride/fares.h"

namespace app {

std::string VehicleType::icon_key() const {
    return "$T_vehicle_type_" + id + "_" + _Server_URL_Hash + "_.png";
}

double Ride::cost() const { return with_bonus(fare.total, bonus); }

static Ride::Kind kind_of(const Record& trip) {
    if (trip["ORDER_ID_FOR_BUSINESS"][1].number() != 0) return Ride::Kind::store_delivery;
    return trip["DELIVERY"][1].text() == "T" ? Ride::Kind::package : Ride::Kind::ride;
}

Place place_of(const Record& order, const std::string& which) {
    const auto part = [&](const char* column) { return order[column + which][1]; };
    return {part("ADR"), part("LAT"), part("LON"), part("ZON"), part("CIT"), part("STA"), part("COU")};
}

Ride ride_of(const Record& trip) {
    const auto value = [&](const char* column) { return trip[column][1]; };
    Ride found{.kind = kind_of(trip),
               .store_order = value("ORDER_ID_FOR_BUSINESS").number(),
               .store_name = value("BUSINESS_NAME"),
               .customer_owes = value("CUSTOMER_OWES").number(),
               .own_driver = value("OWN_DRIVER_ID").number(),
               .own_driver_name = value("OWN_DRIVER_NAME")};
    found.origin = place_of(trip, "1");
    found.destination = place_of(trip, "2");
    found.metres = value("TOTAL_DISTANCE_TRIP").number();
    found.vehicle.id = value("VEHICLE_TYPE_ID").text();
    found.vehicle.name = value("VEHICLE_TYPE").text();
    found.vehicle.usage_charge = value("AMOUNT_PASSENGER_PLATFORM_USAGE_FEE").number();
    found.vehicle.usage_charge_driver = value("AMOUNT_PROVIDER_PLATFORM_USAGE_FEE").number();
    found.fare = {.total = value("AMOUNT_TOTAL_PAID").number(),
                  .card_fee = value("CREDIT_CARD_FEE").number(),
                  .for_driver = value("AMOUNT_FOR_PROVIDER").number(),
                  .for_platform = value("AMOUNT_FOR_PLATFORM").number()};
    found.photo_id = value("DELIVERY_PHOTO_ID").text();
    found.description = value("DELIVERY_DESCRIPTION").text();
    found.code = value("TEMPORARY_TRANSACTION_CODE").text();
    found.pickup_code = value("OTP").text();
    found.delivery_code = value("OTP2").text();
    found.bonus = value("AMOUNT_BONUS").number();
    found.vehicle_id = value("VEHICLE_ID").text();
    return found;
}

void cancel_request() {
    send_until_answered(nobody, sql::cancel_request, {{"id", UserID}, {"code", ride.code}}, request_end);
}

}  // namespace app

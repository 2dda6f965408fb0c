/*
 * Prices a ride from the rows that came with it: vehicle types, fixed fares and the nearest cars.
 * offered_vehicles makes a VehicleType of each type, and fare_of turns one of those into what the
 * passenger pays and how driver and platform share it; price stores that in the ride.
 * accepted_fare splits the same total again by a commission plan. The usage charges are copied
 * from the globals when a VehicleType is made, but payment method and commission are read when the
 * fare is worked out.
 */
#include "screens/ride/fares.h"

#include <algorithm>
#include <cstdio>

#include "app/platform/geofences.h"
#include "app/platform/settings.h"
#include "app/values/dates.h"
#include "app/values/dictionary.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/text.h"
#include "engine/clock.h"
#include "screens/ride/ride.h"
#include "screens/ride/trip.h"
#include "screens/wallet/cards.h"
#include "screens/wallet/payment_rules.h"

namespace app {

// ---- the time of day

static std::string clock_text(double hour, double minute) {
    return _Rset_Zero(hour, 2) + ":" + _Rset_Zero(minute, 2);
}

// "07:00 AM" on the 24-hour clock. Without "AM" it is an afternoon's hour.
static std::string clock_text(const std::string& time) {
    // "07:30 PM" gives the parts "07", "30" and "PM", counted from 1. 12 AM becomes hour 0, 12 PM
    // stays 12, and 07 PM becomes 19.
    const List parts = _String_to_Table(replace_plain(time, ":", " "), " ");
    double hour = _Val(parts[1]);
    if (_Right(parts[3], 2) == "AM")
        hour = hour == 12 ? 0 : hour;
    else if (hour != 12)
        hour += 12;
    return clock_text(hour, _Val(parts[2]));
}

double _Validate_Times(const std::string& start, const std::string& end, double factor,
                       const std::string& now) {
    if (start.empty() || end.empty()) return 1;
    const std::string time = clock_text(_Hour(now), _Minute(now));
    // Times are compared as texts, which needs two digits for hour and minute on both sides:
    // "07:00" <= "09:30". Seconds are left out, so a band that ends at "09:00 AM" still holds at
    // 09:00:59.
    return clock_text(start) <= time && time <= clock_text(end) ? factor : 1;
}

static std::string weekday(const std::string& now) {
    // 1970-01-01 was a Thursday, so the names begin there: four days later the remainder by 7 is
    // 4, MONDAY. The half day added below keeps a difference such as 3.9999 from falling back to
    // the day before.
    static const char* const names[] = {"THURSDAY", "FRIDAY",  "SATURDAY", "SUNDAY",
                                        "MONDAY",   "TUESDAY", "WEDNESDAY"};
    const double days = _Date_Diff("1970-01-01 00:00:00", _Left(now, 10) + " 00:00:00");
    return names[static_cast<int>(_Mod(_Int(days + 0.5), 7))];
}

// Each weekday has three bands. One that doesn't hold now counts as 1, so that a factor below 1 needs all
// three.
static double time_factor(const Row& type, const std::string& now) {
    double highest = 0;
    const std::string day = weekday(now);
    for (const char* band : {"0", "1", "2"})
        highest = std::max(highest,
                           _Validate_Times(type[day + "_START_TIME" + band], type[day + "_END_TIME" + band],
                                           type[day + "_MULTIPLIER" + band].number(), now));
    return highest;
}

// The server's moment, as the clocks here show it. The types came with it, and may be priced again much
// later.
static std::string time_here(const Ride& asked) {
    constexpr double day_seconds = 24 * 60 * 60;
    // Days become seconds since 1970. The milliseconds since the types came are then added as
    // seconds, so 90000 of them move the moment on by 90.
    const double asked_at = _Date_Diff("1970-01-01 00:00:00", Row(asked.types)["ASKED_AT"]) * day_seconds;
    return local_date_time(asked_at + (engine::lasting_ms() - asked.types_came_at) / 1000);
}

// ---- zones

static bool names(const std::string& bracket_list, const std::string& name) {
    // The brackets let only whole names match: "Van" isn't found in "[Minivan]".
    return bracket_list.find("[" + name + "]") != std::string::npos;
}

std::optional<double> fixed_fare(const Record& rates, const std::string& from, const std::string& to,
                                 const std::string& vehicle_type) {
    if (from.empty() || to.empty()) return {};
    for (const Row rate : rates) {
        if (rate["PICKUP"] != "F" || rate["DROPOFF"] != "F" || !rate.is("FIXED_RATE")) continue;
        const std::string starts = rate["ROUTE_STARTS"], ends = rate["ZONE_KEYWORDS"];
        const std::string vehicles = rate["FIXED_RATE_VEHICLES"];
        const bool is_for_type = names(vehicles, vehicle_type);
        const bool is_way_there = is_for_type && names(starts, from) && names(ends, to);
        const bool is_way_back = rate.is("BOTH_WAYS") && names(starts, to) && names(ends, from);
        if (!is_way_there && !is_way_back) continue;
        // SURCHARGE holds the whole fare here, which fare_of takes instead of the price of the
        // way. If it is empty, the search still ends, without trying later rates.
        const Value fare = rate["SURCHARGE"];
        if (fare.empty() || !(vehicles.empty() || is_for_type)) return {};
        return fare.number();
    }
    return {};
}

static std::string fare_zone(const Place& place) {
    return _Find_GeoFence_Fixed_Rates(place.lat(), place.lon(), false).name;
}

static std::optional<double> nearest(const Record& closest, const std::string& type) {
    for (const Row car : closest)
        if (car["VEHICLE_TYPE_ID"] == type) return car["MIN_MTS"].number();
    return {};
}

Array<VehicleType> offered_vehicles(const Ride& asked) {
    // Surcharges, zones and the moment are the same for every type, so they are looked up once,
    // before the loop.
    const double surcharges =
        _Find_GeoZone_Surcharge(asked.origin.lat(), asked.origin.lon(), "PickUp").rate +
        _Find_GeoZone_Surcharge(asked.destination.lat(), asked.destination.lon(), "DropOff").rate;
    const std::string from = fare_zone(asked.origin), to = fare_zone(asked.destination);
    Array<VehicleType> offered;
    const std::string now = time_here(asked);
    for (const Row type : asked.types) {
        // Fixed fares know a type by its name, the nearest cars by its ID.
        const std::string id = type["ID"], name = type["VTYPE"];
        offered.add({.id = id,
                     .name = name,
                     .price_per_km = type["PRICE_PER_KMS"].number(),
                     .base_fare = type["BASE_FARE"].number(),
                     .minimum_fare = type["MINIMUM_FARE"].number(),
                     .factor = time_factor(type, now),
                     .fixed_fare = fixed_fare(asked.fixed_fares, from, to, name),
                     .surcharges = surcharges,
                     .usage_charge = _Platform_Usage_Charge_User,
                     .usage_charge_driver = _Platform_Usage_Charge_Driver,
                     .seats = type["AVAILABLE_SEATS_PERSON_CAPACITY"].number(),
                     .nearest_metres = nearest(asked.closest, id)});
    }
    return offered;
}

// ---- amounts

static double price_of_way(const Ride& asked, const VehicleType& type) {
    // The minimum isn't raised by the factor: 5000 metres at 2 per km with a base of 3 and a
    // factor of 1.5 give 19.5, but a minimum of 25 wins.
    return std::max((asked.metres / 1000 * type.price_per_km + type.base_fare) * type.factor,
                    type.minimum_fare);
}

Fare fare_of(const Ride& asked, const VehicleType& type) {
    if (asked.own_driver != 0) return {};
    // A fixed fare replaces the price of the way together with its factor and minimum; surcharges
    // and the user's usage charge are added to either.
    const double shared =
        type.fixed_fare.value_or(price_of_way(asked, type)) + type.surcharges + type.usage_charge;
    const bool is_card = Selected_Credit_Card != "Wallet|" && Selected_Credit_Card != "Cash|";
    const double card_fee = is_card ? card_fee_for(shared) : 0;
    const double commission = _Overwrite_All_Rates ? _Rate_Commision : 0;
    Fare fare{.total = cut_to_price(shared + card_fee), .card_fee = cut_to_price(card_fee)};
    // With 20 shared, a card fee of 1, a commission of 0.1 and usage charges of 1 and 0.5, the
    // driver gets 18 - 1.5 = 16.5. The platform gets the rest of the total, 21 - 16.5 = 4.5, so
    // the card fee is in its share.
    fare.for_driver = cut_to_price(shared * (1 - commission) - type.usage_charge - type.usage_charge_driver);
    fare.for_platform = _Money(fare.total - fare.for_driver);
    return fare;
}

void price(Ride& asked) {
    asked.fare = fare_of(asked, asked.vehicle);
    asked.payment = payment_kind();
    asked.method = Selected_Credit_Card;
    asked.card_token = _Credit_Card_Token;
}

static double commission_on(double amount, const Commission& plan) {
    if (plan.type == "% per Transaction") return amount * plan.amount;
    return plan.type == "Fixed per Transaction" ? plan.amount : 0;
}

double with_bonus(double amount, double percent) {
    return percent == 0 ? amount : cut_to_price(amount * (1 + percent / 100));
}

engine::Color color_of_bonus(double percent) {
    // The limits belong to the lower step: 20 is still success, 50 still warning.
    if (percent > 50) return look::danger;
    return percent > 20 ? look::warning_text : look::success;
}

Fare accepted_fare(const Trip& job, const Commission& plan) {
    if (job.fare.total == 0) return {};
    Fare fare = job.fare;
    // The card fee isn't shared: a total of 21 with a fee of 1 leaves 20. A plan of 0.15 in %
    // takes 3 of it, and usage charges of 1.5 leave the driver 15.5.
    const double shared = fare.total - fare.card_fee;
    const double usage_charges = job.vehicle.usage_charge + job.vehicle.usage_charge_driver;
    fare.for_driver = cut_to_price(shared - commission_on(shared, plan) - usage_charges);
    fare.for_platform = _Money(fare.total - fare.for_driver);
    return fare;
}

// ---- words

static std::string two_decimals(double amount) {
    char text[40];
    std::snprintf(text, sizeof text, "%.2f", amount);
    return text;
}

std::string arrival_estimate(const VehicleType& type) {
    if (!type.nearest_metres) return "";
    constexpr double minutes_per_km = 7;
    // 1500 metres are told as "1.50" km and "10.50" minutes.
    const double km = *type.nearest_metres / 1000;
    return _Word("Vehicle available in {minutes} minutes.",
                 {{"minutes", two_decimals(km * minutes_per_km)}}) +
           "\n" + captioned(_Word("Distance in Kms:"), two_decimals(km));
}

std::string name_with_factor(const VehicleType& type) {
    return type.factor == 1 ? type.name : type.name + " (" + _Str(type.factor) + "X)";
}

}  // namespace app

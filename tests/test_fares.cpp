/*
 * Checks how fares are worked out, shared and shown: the day's factor bands, the fixed fares
 * between zones, the split of a total among card fee, driver and platform, and the texts a user
 * reads. Most tests run a table of cases through one function, with the working settings put in
 * globals before the call. Records are not built by hand: they are written as server answer text
 * and read by Response, so the column names and text format matter here too. Globals keep their
 * values after a case, so a new case must set every one it depends on.
 */
#include "screens/ride/fares.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <ctime>

#include "app/platform/settings.h"
#include "app/values/globals.h"
#include "engine/clock.h"
#include "screens/ride/trip.h"

using namespace app;

namespace {

TEST(Fares, ABandOfTheDayHoldsToTheMinuteWithBothItsEnds) {
    // Times are cut from the 12-hour form: 12:00 AM is 0:00 and 12:15 PM lies outside 12:00 AM to
    // 12:30 AM. A band that runs past midnight holds on neither side of it, and an empty end means
    // no band. Without a capital AM the hour counts as afternoon, so 06:00 to 07:00 holds at 18:30
    // while 18:00 to 19:00 does not.
    const struct {
        const char *start, *end;
        int hour, minute;
        bool holds;
    } cases[] = {
        {"07:00 AM", "10:00 PM", 7, 0, true},   {"07:00 AM", "10:00 PM", 22, 0, true},
        {"07:00 AM", "10:00 PM", 22, 1, false}, {"07:00 AM", "10:00 PM", 6, 59, false},
        {"12:00 AM", "12:30 AM", 0, 0, true},   {"12:00 AM", "12:30 AM", 12, 15, false},
        {"12:00 PM", "1:05 PM", 13, 5, true},   {"10:00 PM", "02:00 AM", 23, 0, false},
        {"10:00 PM", "02:00 AM", 1, 0, false},  {"06:00", "07:00", 18, 30, true},
        {"06:00 am", "07:00 am", 18, 30, true}, {"18:00", "19:00", 18, 30, false},
        {"", "11:59 PM", 12, 0, false},         {"12:00 AM", "", 12, 0, false},
    };
    for (const auto& [start, end, hour, minute, holds] : cases) {
        // The date and time take 19 characters, and the twentieth is the closing zero.
        char now[20];
        std::snprintf(now, sizeof now, "2026-03-05 %02d:%02d:00", hour, minute);
        // A band that doesn't hold gives 1, the factor that changes nothing, rather than 0.
        EXPECT_EQ(_Validate_Times(start, end, 1.5, now), holds ? 1.5 : 1)
            << start << " to " << end << " at " << hour << ":" << minute;
    }
}

// Types of vehicles with the bands of a day, the same on all days but for the highest factor. The server has
// answered them at noon on a Thursday.
Record types_with(std::vector<std::array<std::string, 3>> bands) {
    // Starts with a comma because the columns are appended behind the fixed ones of the record.
    std::string columns = ",ASKED_AT={\"2026-03-05 12:00:00\"}";
    int day = 0;
    for (const char* name : {"SUNDAY", "MONDAY", "TUESDAY", "WEDNESDAY", "THURSDAY", "FRIDAY", "SATURDAY"}) {
        for (size_t band = 0; band < 3; ++band) {
            // Bands that the caller leaves out are still sent, with empty times and an empty
            // factor, so the record has three for each day.
            const auto [start, end, factor] =
                band < bands.size() ? bands[band] : std::array<std::string, 3>{};
            // The word day gives each weekday its own factor: Sunday 2, Thursday 4 + 2 = 6, Friday
            // 7. The result then tells which day's columns were read.
            const std::string value = factor == "day" ? std::to_string(day + 2) : factor;
            const auto add = [&](const char* column, const std::string& text) {
                columns += std::string(",") + name + column + std::to_string(band) + "={\"" + text + "\"}";
            };
            add("_START_TIME", start);
            add("_END_TIME", end);
            add("_MULTIPLIER", value);
        }
        ++day;
    }
    Response types{"V"};
    // EXPECT is used because ASSERT returns without a value, which a function that returns a
    // Record can't do.
    EXPECT_TRUE(
        types.read_answer("V_DB_REC={RECORDCOUNT=1,ID={\"1\"},VTYPE={\"Sedan\"},PRICE_PER_KMS={\"9\"},"
                          "BASE_FARE={\"25\"},MINIMUM_FARE={\"45\"},"
                          "AVAILABLE_SEATS_PERSON_CAPACITY={\"4\"}" +
                          columns + "}"));
    return types.DB_REC;
}

TEST(Fares, TheHighestFactorOfTheThreeBandsHolds) {
    engine::clock_hold();
    const auto factor = [](const Record& types, double hours_later = 0) {
        Ride ride;
        ride.types = types;
        // Moving the arrival back stands for waiting: 13 hours after the server's Thursday noon it
        // is 1:00 on Friday. The clock is held so that no time slips in between this line and the
        // call.
        ride.types_came_at = engine::lasting_ms() - hours_later * 60 * 60 * 1000;
        // The single record's vehicle is expected at index 1, not 0.
        return offered_vehicles(ride)[1].factor;
    };
    // A factor below 1 shows whether the other bands count: with one such band the result is 1,
    // and only when all three hold can 0.8 or 0.9 win. An empty factor in a band that holds
    // doesn't count as 1, or the third check would give 1.
    const std::array<std::string, 3> all_day{"12:00 AM", "11:59 PM", "0.8"};
    EXPECT_EQ(factor(types_with({all_day})), 1) << "two bands don't hold: each counts as 1";
    EXPECT_EQ(factor(types_with({all_day, all_day, {"12:00 AM", "11:59 PM", "0.9"}})), 0.9);
    EXPECT_EQ(factor(types_with({{"12:00 AM", "11:59 PM", ""}, all_day, all_day})), 0.8);
    const Record by_day = types_with({{"12:00 AM", "11:59 PM", "day"}});
    EXPECT_EQ(factor(by_day), 6) << "Thursday, whatever the phone's clock shows";
    EXPECT_EQ(factor(by_day, 13), 7) << "the user has taken his time";

    const Record night = types_with({{"10:00 PM", "11:59 PM", "3"}, all_day, all_day});
    EXPECT_EQ(factor(night, 10.5), 3);
    // In POSIX notation WEST3 lies three hours behind UTC, so 22:30 becomes 19:30 and the night
    // band no longer holds. The highest is then its 1, above the two 0.8. tzset makes the C
    // library read the variable again.
    setenv("TZ", "WEST3", 1);
    tzset();
    EXPECT_EQ(factor(night, 10.5), 1) << "it is half past seven there";
    unsetenv("TZ");
    tzset();
}

TEST(Fares, AFixedFareHoldsForItsZonesAndVehicles) {
    struct Rate {
        const char *starts, *ends, *vehicles, *both_ways, *fare, *kind = "T";
    };
    // The rates differ in one trait each, so a case shows what that trait does. The kind T marks a
    // fixed fare; F makes the rate a surcharge, which is passed over even when it comes first.
    const Rate to_airport{"[Centre]", "[Airport]", "[Sedan]", "F", "450"},
        both_ways{"[Centre]", "[Airport]", "[Sedan]", "T", "400"},
        for_all_back{"[Centre]", "[Airport]", "", "T", "300"},
        free_of_charge{"[Centre]", "[Airport]", "[Sedan]", "F", "0"},
        without_fare{"[Centre]", "[Airport]", "[Sedan]", "F", ""},
        surcharge{"[Centre]", "[Airport]", "[Sedan]", "F", "20", "F"};
    // An empty optional means no fixed fare, which differs from a fare of 0. Names must match
    // whole: Air doesn't fit [Airport]. An empty vehicle list serves any vehicle on the way back
    // only, so a Van gets 300 from Airport to Centre and nothing the other way.
    const struct {
        std::vector<Rate> rates;
        const char *from, *to, *type;
        std::optional<double> fare;
    } cases[] = {
        {{to_airport}, "Centre", "Airport", "Sedan", 450},
        {{to_airport}, "Airport", "Centre", "Sedan", {}},
        {{to_airport}, "Centre", "Airport", "Van", {}},
        {{to_airport}, "Centre", "Air", "Sedan", {}},
        {{to_airport}, "", "Airport", "Sedan", {}},
        {{both_ways}, "Centre", "Airport", "Sedan", 400},
        {{both_ways}, "Airport", "Centre", "Sedan", 400},
        {{for_all_back}, "Airport", "Centre", "Van", 300},
        {{for_all_back}, "Centre", "Airport", "Van", {}},
        {{both_ways, for_all_back}, "Airport", "Centre", "Van", {}},  // the first that fits decides
        {{to_airport, both_ways}, "Centre", "Airport", "Sedan", 450},
        {{free_of_charge}, "Centre", "Airport", "Sedan", 0},
        {{without_fare}, "Centre", "Airport", "Sedan", {}},
        {{surcharge, both_ways}, "Centre", "Airport", "Sedan", 400},
        {{}, "Centre", "Airport", "Sedan", {}},
    };
    for (const auto& [rates, from, to, type, fare] : cases) {
        // The capture gives the binding a name of its own, since a structured binding can't be
        // captured directly before C++20. The member pointer picks which field of the rates fills
        // the column.
        const auto column = [&rates = rates](const char* name, const char* Rate::*value) {
            std::string text;
            // Even an empty value adds its two quotes, so the text is empty only before the first
            // rate and the commas stay right.
            for (const Rate& rate : rates)
                text += std::string(text.empty() ? "" : ",") + "\"" + rate.*value + "\"";
            return std::string(",") + name + "={" + text + "}";
        };
        std::string neither;
        // One F per rate, to match RECORDCOUNT; PICKUP and DROPOFF both use it.
        for (size_t i = 0; i < rates.size(); ++i) neither += i ? ",\"F\"" : "\"F\"";
        Response answer{"V"};
        ASSERT_TRUE(answer.read_answer(
            "V_DB_REC={RECORDCOUNT=" + std::to_string(rates.size()) + ",PICKUP={" + neither + "},DROPOFF={" +
            neither + "}" + column("ROUTE_STARTS", &Rate::starts) + column("ZONE_KEYWORDS", &Rate::ends) +
            column("FIXED_RATE_VEHICLES", &Rate::vehicles) + column("BOTH_WAYS", &Rate::both_ways) +
            column("SURCHARGE", &Rate::fare) + column("FIXED_RATE", &Rate::kind) + "}"));
        EXPECT_EQ(fixed_fare(answer.DB_REC, from, to, type), fare)
            << from << " to " << to << " by " << type << ", first rate "
            << (rates.empty() ? "" : rates[0].fare);
    }
}

TEST(Fares, AreCutAndSharedWithoutLosingACent) {
    struct Area {
        // Defaults shared by the cases: amounts cut to cents, no commission, a card fee of 4
        // percent plus 3, and 2 taken from the driver.
        double level = 2, commission = 0, card_part = 0.04, card_value = 3, charge_driver = 2;
    };
    const VehicleType sedan{.price_per_km = 9, .base_fare = 25, .minimum_fare = 45};
    const auto with = [&](auto change) {
        VehicleType type = sedan;
        change(type);
        return type;
    };
    // 95 and the usage charge of 5 make a round 100, so the card fee is easy to follow: 100 * 0.05
    // + 3 = 8, total 108. With 10 percent commission the driver gets 100 - 10 - 5 - 2 = 83 and the
    // platform the other 25.
    const VehicleType exactly_100 = with([](VehicleType& t) { t.fixed_fare = 95, t.usage_charge = 5; });
    // Ten kilometres cost 25 + 9 * 10 = 115. With factor 2, surcharges 15 and usage charge 5 it is
    // 115 * 2 + 20 = 250. Amounts are cut, not rounded: 54.997 becomes 54.99. But 19.99 * 100
    // falls just under 1999 in binary, so plain cutting would lose a cent.
    const struct {
        const char* what;
        double metres;
        VehicleType type;
        const char* method;
        Area area;
        double total, card_fee, for_driver, for_platform;
    } cases[] = {
        {"by the way", 10000, sedan, "Cash|", {}, 115, 0, 113, 2},
        {"at least the minimum", 0, sedan, "Wallet|", {}, 45, 0, 43, 2},
        {"cut to cents", 3333, sedan, "Cash|", {}, 54.99, 0, 52.99, 2},
        {"cut to whole units", 3333, sedan, "Cash|", {.level = 1}, 54, 0, 52, 2},
        {"19.99 stays 19.99",
         0,
         with([](VehicleType& t) { t.fixed_fare = 19.99; }),
         "Cash|",
         {.charge_driver = 0},
         19.99,
         0,
         19.99,
         0},
        {"the factor is for the way alone",
         10000,
         with([](VehicleType& t) { t.factor = 2, t.surcharges = 15, t.usage_charge = 5; }),
         "Cash|",
         {},
         250,
         0,
         243,
         7},
        {"the minimum has no factor",
         0,
         with([](VehicleType& t) { t.factor = 1.5; }),
         "Cash|",
         {},
         45,
         0,
         43,
         2},
        {"a fixed fare below the minimum",
         10000,
         with([](VehicleType& t) { t.fixed_fare = 30; }),
         "Cash|",
         {},
         30,
         0,
         28,
         2},
        {"a fixed fare of nothing",
         10000,
         with([](VehicleType& t) { t.fixed_fare = 0, t.surcharges = 20, t.usage_charge = 5; }),
         "Cash|",
         {},
         25,
         0,
         18,
         7},
        {"a card costs more",
         0,
         exactly_100,
         "Visa|1234",
         {.commission = 0.1, .card_part = 0.05},
         108,
         8,
         83,
         25},
        {"so does what is paid like one",
         0,
         exactly_100,
         "Mercado Pago|",
         {.card_part = 0.05},
         108,
         8,
         93,
         15},
        {"what cutting leaves is the platform's",
         0,
         with([](VehicleType& t) { t.fixed_fare = 101.8; }),
         "Cash|",
         {.level = 0, .commission = 0.5, .charge_driver = 0},
         101,
         0,
         50,
         51},
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.what);
        Selected_Credit_Card = expected.method;
        _Payments_Round_Values_Level = expected.area.level;
        _Overwrite_All_Rates = expected.area.commission != 0;
        // Without a commission in the case the rate is set to 0.3 with the override off, so a rate
        // applied regardless would show in the shares.
        _Rate_Commision = expected.area.commission != 0 ? expected.area.commission : 0.3;
        _Admin_Commission_Wallet_Recharge_Percentage = expected.area.card_part;
        _Admin_Commission_Wallet_Recharge_Value = expected.area.card_value;
        VehicleType type = expected.type;
        type.usage_charge_driver = expected.area.charge_driver;
        const Fare fare = fare_of({.metres = expected.metres}, type);
        EXPECT_DOUBLE_EQ(fare.total, expected.total);
        EXPECT_DOUBLE_EQ(fare.card_fee, expected.card_fee);
        EXPECT_DOUBLE_EQ(fare.for_driver, expected.for_driver);
        EXPECT_DOUBLE_EQ(fare.for_platform, expected.for_platform);
    }
    // A trip with its own driver costs nothing, though the same 10 kilometres came to 115 above.
    EXPECT_EQ(fare_of({.own_driver = 7, .metres = 10000}, sedan).total, 0);
}

TEST(Fares, AreWritten) {
    EXPECT_EQ(name_with_factor({.name = "Sedan", .factor = 1}), "Sedan");
    EXPECT_EQ(name_with_factor({.name = "Sedan", .factor = 1.5}), "Sedan (1.5X)");
    // No known distance gives no text, while a distance of 0 does, so the two must stay distinct.
    EXPECT_EQ(arrival_estimate({}), "");
    EXPECT_EQ(arrival_estimate({.nearest_metres = 1500}),
              "Vehicle available in 10.50 minutes.\nDistance in Kms: 1.50");
    EXPECT_NE(arrival_estimate({.nearest_metres = 0}), "") << "it stands at the door";
}

TEST(Fares, AnAcceptedJobIsSharedByThePlanOfItsVehicle) {
    _Admin_Commission_Wallet_Recharge_Percentage = 0.04;
    _Admin_Commission_Wallet_Recharge_Value = 3;
    const Commission percent{"% per Transaction", 0.15}, fixed{"Fixed per Transaction", 6};
    // The card fee comes off before the percentage: 165 - 7.15 = 157.85, less 15 percent and the
    // charges 5 and 2 leaves 127.1725, cut to 127.17; the platform gets 37.83. A monthly plan
    // takes nothing per job, so 100 leaves 93. The driver's share may fall below zero, 45 - 50 - 7
    // = -12, but a total of 0 is shared as zeros, without the charges.
    const struct {
        const char* what;
        Commission plan;
        double total, card_fee, for_driver, for_platform;
        double round_level = 2;
    } cases[] = {
        {"by card", percent, 165, 7.15, 127.17, 37.83},
        {"by card, with a fee that was cut", percent, 128.57, 7.82, 95.63, 32.94},
        {"in whole units", percent, 165, 7, 127, 38, 0},
        {"without a card", percent, 157.85, 0, 127.17, 30.68},
        {"fixed", fixed, 120, 0, 107, 13},
        {"by the month", {"Fixed per Month", 690}, 100, 0, 93, 7},
        {"the platform keeps more than all", {"Fixed per Transaction", 50}, 45, 0, -12, 57},
        {"a store's own delivery", percent, 0, 0, 0, 0},
    };
    for (const auto& c : cases) {
        _Payments_Round_Values_Level = c.round_level;
        Trip job;
        job.fare = {.total = c.total, .card_fee = c.card_fee};
        job.vehicle.usage_charge = 5;
        job.vehicle.usage_charge_driver = 2;
        const Fare fare = accepted_fare(job, c.plan);
        EXPECT_EQ(fare.total, c.total) << c.what << ": as it was told";
        EXPECT_EQ(fare.card_fee, c.card_fee) << c.what;
        // EXPECT_EQ compares doubles exactly, so a share with a stray last bit from a subtraction
        // fails here.
        EXPECT_EQ(fare.for_driver, c.for_driver) << c.what;
        EXPECT_EQ(fare.for_platform, c.for_platform) << c.what;
    }
}

}  // namespace

#pragma once
#include <map>
#include <set>
#include <sstream>
#include <string>
#include <utility>
#include <vector>

#include "server/database.h"
#include "server/schema.h"

// A city of any size, in which a few people are in the middle of everything (city.sql), and the values with
// which their phones send statements: what is measured in the large one is tested in a small one.

namespace city {

constexpr const char* now = "2026-03-05 14:20:00";

constexpr std::pair<const char*, const char*> people[] = {{"1001", "the busy owner"},
                                                          {"1002", "the busy driver"},
                                                          {"1003", "the busy customer"},
                                                          {"1025", "anybody"}};

// Opens a new database, fills it by the script (city.sql) and brings its rules back.
inline void make(const std::string& file, int orders, const std::string& script) {
    server::open_platform(file, true);
    server::Database& world = server::Database::local();
    world.run("PRAGMA cache_size=-1000000");
    for (const auto& row : world.run("SELECT name FROM sqlite_schema WHERE type='trigger'").rows)
        world.run("DROP TRIGGER " + row[0]);
    world.run("CREATE TEMP TABLE Size AS SELECT " + std::to_string(orders) + " AS ORDERS");
    world.run_script(script);
    server::open_platform(file, true);
}

using Values = std::map<std::string, std::string>;

inline void set(Values& values, const std::string& value, const char* names) {
    std::istringstream list(names);
    for (std::string name; list >> name;) values[name] = value;
}

// Which values the markers have, but those of a person and of one record. All others are 1.
inline const Values& common_values() {
    static constexpr std::pair<const char*, const char*> names_by_value[] = {
        {"Zona Caribe",
         "GeoF GeoReg zone This_Trip_GeoFence Current_Area_Found Available_Area Current_Profile_GeoFence "
         "Current_Business_GeoFence Current_Vehicle_GeoFence Current_Tickets_GeoFence "
         "_parameter__Current_Business_GeoFence _parameter__Current_Vehicle_GeoFence "
         "_parameter__Current_Profile_GeoFence"},
        {"20.6476", "lat Lat gLat CurrentLat LatInfo LatReg LATITUDE Initial_Address_Lat Ending_Address_Lat"},
        {"-87.083",
         "lon Lon gLon CurrentLon LonInfo LonReg LONGITUDE Initial_Address_Lon Ending_Address_Lon"},
        {"7", "last_row"},
        {"10", "Bonus"},
        {"10000", "radius Radius BSRM MaxDistance"},
        {"100", "cost taken APaid"},
        {"80", "AProv Apro AFProv"},
        {"20", "APlat AFPlat"},
        {"25", "AFtick rows"},
        {"0.1", "fee"},
        {"0", "age waited after ORDBUS DOW CreditFee CCFEE Winning_Sort_Even_ID"},
        {"3", "Boleto"},
        {"1004", "tid"},
        {"", "earlier Type category W2 W3 EShortCode plan_id"},
        {"pizza", "W1 search"},
        {"Cash", "PM method"},
        {"Sedan", "VTNAME CARTYPE1"},
        {"T", "demo"},
        {"F", "started now only_advertises only_business Delivery DeliveryType stop sos"},
        {"M",
         "_parameter__Make_Selected_Letter _parameter__Country_Selected_Letter "
         "_parameter__State_Selected_Letter"},
        {"user", "kind"},
        {"paid", "terms"},
        {"SOS Semanal", "plan"},
        {"Fixed per Week", "rule"},
        {"15", "price"},
        {"2099_01_01", "EXP"},
        {"digest", "pwd current"},
        {"ab", "firstname"},
        {"emergency", "mode"},
        {"shift", "shift"},
        {"under way", "stage"},
        {"GIFT-100", "pin"},
        {"Ride Cancelled by Customer", "state"},
        {now, "asked_at RegistrationDateTime"},
        {"20260305_14_20", "LastOnline_YYYYMMDD_HHMM"}};
    static const Values values = [] {
        Values all;
        for (const auto& [value, names] : names_by_value) set(all, value, names);
        return all;
    }();
    return values;
}

// All values with which somebody's phone may send a statement: for each kind of record that he has, and for a
// new one.
inline std::vector<Values> values_of(const std::string& person) {
    Values own = common_values();
    // His vehicle, his store and his raffle have his number.
    set(own, person,
        "UID uid Uid UserID usr PID did payer _parameter_UserID DID Own_Driver VID vid Bid BID bid business "
        "EID "
        "referral_code_used_during_registration");
    set(own, "|" + person + "|", "ids");
    set(own, "User" + person, "user_id");
    set(own, "Vehicle_Id_" + person + "_Passenger_Id_1004", "c_id");
    set(own, "user" + person + "@city.test", "email user p_or_e");
    set(own, "+52 984 " + std::to_string(2000000 + std::stoi(person)), "phone");
    set(own, "customer" + person, "User_ZelPay_Customer_Token CToken Cus_Token");
    set(own, "card" + person, "card_token Car_Token del_card");
    constexpr const char *ids = "id Id oid Oid JID JobID FID who sid Sid contact", *types = "type Oty from",
                         *codes = "code TTC ON rid r rowid alert number move Email new_card";
    set(own, "new", codes);
    std::vector<Values> all = {own};
    set(all[0], person, ids);
    set(all[0], "food", types);
    const server::Rows records = server::Database::local().run(
        "SELECT MAX(ID) AS ID,ORDER_TYPE,TRIP_STARTED_BY_DRIVER AS STARTED,TEMPORARY_TRANSACTION_CODE AS C "
        "FROM Orders WHERE PASSENGER_ID=?1 OR DRIVER_ID=?1 "
        "GROUP BY ORDER_TYPE,STARTED ORDER BY ORDER_TYPE,STARTED",
        {person});
    for (size_t row = 0; row < records.rows.size(); row++) {
        Values& values = all.emplace_back(own);
        set(values, records.get("ID", row), ids);
        set(values, records.get("ORDER_TYPE", row), types);
        if (const std::string code = records.get("C", row); !code.empty()) set(values, code, codes);
        set(values, records.get("STARTED", row), "started");
        if (row % 2) values["report"] = "3", values["now"] = "T";
    }
    return all;
}

// A statement as a phone sends it. `unknown` gets the markers that have no value here.
inline std::string with_values(std::string text, const Values& values,
                               std::set<std::string>* unknown = nullptr) {
    for (size_t at = text.find("@@"); at != text.npos; at = text.find("@@", at)) {
        const size_t end = text.find("@@", at + 2);
        const auto value = values.find(text.substr(at + 2, end - at - 2));
        const bool is_known = value != values.end();
        if (!is_known && unknown) unknown->insert(text.substr(at, end + 2 - at));
        const std::string written = is_known ? value->second : "1";
        text.replace(at, end + 2 - at, written);
        at += written.size();
    }
    return text;
}

}  // namespace city

/*
 * Turns a point into an address by asking the map service, and shares the result in two ways. The
 * caller's callback gets the Place of its own question, while the global `_Last_...` values are
 * emptied at the start and filled by the newest question alone. A failed request, a reply without
 * a result and a result without geometry or address all end in on_failed.
 */
#include "app/platform/geocoding.h"

#include "app/display/dialogs.h"
#include "app/platform/messaging.h"
#include "app/platform/query.h"
#include "app/values/build_settings.h"
#include "app/values/dictionary.h"
#include "app/values/globals.h"
#include "app/values/json.h"

namespace app {

static void keep_latest(const Place& found) {
    _Last_Address = found.address;
    _Last_Zone = found.zone;
    _Last_City = found.city;
    _Last_State = found.state;
    _Last_Country_Code = found.country;
}

static bool is_of_type(const Tree& component, const char* type) {
    // Matches exactly two types in this order: "locality", "political" passes, while a third type
    // or the reverse order doesn't. Trees count from 1.
    const Tree& types = component["types"];
    return types.count() == 2 && types[1].value().text() == type && types[2].value().text() == "political";
}

static Place read_place(const Tree& result) {
    Place found{.address = result["formatted_address"].value()};
    // Parts that don't occur leave their field empty; if a type occurs twice, the later part wins.
    for (const Tree& part : result["address_components"].items()) {
        if (is_of_type(part, "neighborhood")) found.zone = part["short_name"].value().text();
        if (is_of_type(part, "locality")) found.city = part["short_name"].value().text();
        if (is_of_type(part, "administrative_area_level_1")) found.state = part["long_name"].value().text();
        if (is_of_type(part, "country")) found.country = part["short_name"].value().text();
    }
    return found;
}

void tell_no_map_server() {
    _Msgbox(_Word("Network Error"),
            _Word("We couldn't reach our map server due to a network problem. Please check your internet "
                  "connection and try again."));
}

void _Map_Reverse_Geocoding3(const std::string& latitude, const std::string& longitude,
                             std::function<void(const Place&)> on_found, std::function<void()> on_failed,
                             double patience_seconds) {
    static double latest = 0;
    keep_latest({});
    if (!on_failed) on_failed = tell_no_map_server;
    // The callback shares ownership, so the response lives on after this function has returned.
    const auto answer = std::make_shared<Response>("Resp_Geocoding");
    // The number is taken when the callback is made. If question 1 is answered after question 2
    // was asked, its caller still gets the place, but 1 no longer equals `latest` and the globals
    // stay untouched.
    const auto received = [=, question = ++latest] {
        // An empty tree takes a failed request through the same check as a reply without results.
        const Tree reply = answer->failed() ? Tree() : _Json_to_Array(answer->text());
        const Tree& result = reply["results"][1];
        Place found = read_place(result);
        if (result["geometry"].missing() || found.address.empty()) return on_failed();
        found.latitude = latitude;
        found.longitude = longitude;
        if (question == latest) keep_latest(found);
        on_found(found);
    };
    _Plain_Request(service(build::geocoding_service) + "/maps/api/geocode/json",
                   {{"key", _Google_Cloud_Key}, {"latlng", latitude + "," + longitude}}, *answer, received,
                   patience_seconds);
}

}  // namespace app

/*
 * Keeps a table on the device of the requests that have had no answer, and looks for them among
 * the trips that the server tells. A code enters by begin_request and leaves by
 * request_is_settled. The search keeps itself going by a timer: it asks for the trips, settles and
 * tells those it finds, and ends once no kept row is young enough to arrive.
 */
#include "screens/ride/unanswered_requests.h"

#include <algorithm>
#include <cmath>

#include "app/display/news.h"
#include "app/display/timers.h"
#include "app/display/visit.h"
#include "app/values/dates.h"
#include "app/values/dictionary.h"
#include "app/values/numbers.h"
#include "app/values/of_user.h"
#include "app/values/storage.h"
#include "app/values/text.h"
#include "screens/ride/trips.h"

namespace app {
namespace {

// A row for each: its code, and when it was sent.
constexpr const char* kept_on_device = "$D_Unanswered_Requests";
const KeptByUser kept_requests{"Unanswered_Requests"};

// The server takes none with a fare that is older.
bool can_arrive(const List& request) {
    // 900 seconds, counted both ways: a request sent at 1000 still counts at 1899 but not at 1900.
    // Without the absolute value, one that was sent before the clock was set back would count for
    // too long.
    constexpr double longest_way = 15 * 60;  // seconds
    return std::abs(clock_now() - _Val(request[2])) < longest_way;
}

void tell_arrival(const std::string& code) {
    const Trip* const arrived = find_trip(code);
    if (!arrived) return;
    // Settled before it is told, so that the next look, four seconds later, doesn't tell it again.
    request_is_settled(code);
    if (!arrived->is_searching()) return;  // she has been told of its driver
    // Keeps the code, not the pointer: by the time of the tap the trips may have been renewed, or
    // this one may be over.
    const auto open = [code] {
        if (const Trip* const latest = find_trip(code)) open_trip(*latest);
    };
    tell_news({.about = code,
               .text = _Word("Requesting the trip.") + "\n" + arrived->destination.address,
               .lead = open,
               .goes_by_itself = true});
}

}  // namespace

void begin_request(const std::string& code) {
    Rows requests = read_rows(kept_on_device);
    requests.add({code, _Str(clock_now())});
    save_rows(kept_on_device, requests);
}

void request_is_settled(const std::string& code) {
    Rows others;
    // Each settling also clears out the rows that are too old, whichever code it was called for.
    for (const List& request : read_rows(kept_on_device))
        if (request[1] != code && can_arrive(request)) others.add(request);
    save_rows(kept_on_device, others);
}

bool is_request_unanswered(const std::string& code) {
    const Rows requests = read_rows(kept_on_device);
    return std::any_of(requests.begin(), requests.end(),
                       [&](const List& request) { return request[1] == code; });
}

void look_for_unanswered_requests() {
    constexpr double pause_ms = 4000;
    const Rows requests = read_rows(kept_on_device);
    // Rows that are too old end the search but stay in the file, so is_request_unanswered still
    // finds them until the next settling.
    if (std::none_of(requests.begin(), requests.end(), can_arrive)) return;
    const auto look_again = [] { _Timer_Create(anywhere, pause_ms, look_for_unanswered_requests); };
    const auto known = [=] {
        whatever_shows([&] {
            for (const List& request : requests) tell_arrival(request[1]);
        });
        look_again();
    };
    look_at_trips(known, look_again);
}

}  // namespace app

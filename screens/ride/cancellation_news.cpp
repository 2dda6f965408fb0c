#include "screens/ride/cancellation_news.h"

#include <set>
#include <utility>

#include "app/display/dialogs.h"
#include "app/display/timers.h"
#include "app/display/visit.h"
#include "app/platform/query.h"
#include "app/values/dictionary.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/of_user.h"
#include "app/values/storage.h"
#include "app/values/text.h"
#include "cancellation_news.sql.h"
#include "screens/ride/trip.h"

namespace app {
namespace {

Response Resp_Cancelled_Trips{"Resp_Cancelled_Trips"};

// The trips of which this user has read here, as "0|12|15|". Without it, its user is new here: what was
// cancelled before he came is no news.
constexpr const char* told_key = "$D_Told_Cancellations";
const KeptByUser kept_cancellations{"Told_Cancellations"};

LeftTrip left;                 // it has been cancelled, and its user doesn't know yet
double told_without_cost = 0;  // the last one of which he knows no more than that
std::set<std::string> unread;  // messages that wait for him
bool watches = false;
const OfUser left_of_user{left, told_without_cost, unread, watches};

// ---- in words

struct Cancelled {
    std::string id, address;
    bool has_driven, by_driver;
    bool is_for_store;
    bool is_brought;  // what the reader's store sends, by another driver or in another way
    bool pays;        // the reader
    double fee, earned, refunded;

    bool by_reader() const { return has_driven == by_driver; }
    std::string news() const { return news_of({by_reader(), by_driver, is_for_store}); }
    bool has_moved_money() const { return pays || earned > 0 || refunded > 0; }
};

Cancelled row_of(const Record& trips, double row) {
    const auto is = [&](const char* column, const std::string& text) {
        return trips[column][row].text() == text;
    };
    const auto amount = [&](const char* column) { return trips[column][row].number(); };
    return {.id = trips["ID"][row],
            .address = trips["ADDRESS"][row],
            .has_driven = is("HAS_DRIVEN", "T"),
            .by_driver = is("ORDER_TYPE", cancelled_by_driver),
            .is_for_store = is("IS_FOR_STORE", "T"),
            .is_brought = is("IS_BROUGHT", "T"),
            .pays = is("IS_OWN_FEE", "T") && amount("FEE") > 0,
            .fee = amount("FEE"),
            .earned = amount("EARNED"),
            .refunded = amount("REFUNDED")};
}

std::string cost_of(const Cancelled& trip) {
    std::string lines;
    const auto add = [&](const std::string& caption, double amount) {
        if (amount > 0) lines += "\n" + captioned(caption, _Currency_Format(amount));
    };
    if (trip.pays) add(_Word("Taken from your wallet"), trip.fee);
    if (trip.has_driven && !trip.pays)
        add(trip.is_for_store ? _Word("Paid by the store") : _Word("Paid by the passenger"), trip.fee);
    add(_Word("Added to your wallet"), trip.earned);
    add(_Word("Returned to your wallet"), trip.refunded);
    if (lines.empty()) return _Word("You were not charged.");
    const bool is_free = !trip.pays && (!trip.has_driven || trip.fee == 0);
    if (is_free) return lines.substr(1);
    return reason_of({trip.by_driver, trip.pays && trip.has_driven, trip.has_driven}) + "\n" + lines;
}

// ---- telling

bool flies_past(const LeftTrip& trip) { return trip.was_watching && !trip.has_lost_driver; }

// Without its cost, where the server has none to tell, or takes too long to do so.
void tell_news() {
    const LeftTrip now = std::exchange(left, {});
    if (now.news.empty()) return;
    told_without_cost = now.id;
    whatever_shows([&] { flies_past(now) ? _Flying_Box(now.news) : _Msgbox("", now.news); });
}

// An app that ends before that tells it again.
void tell_with_cost(const Cancelled& trip, const std::string& news, const std::string& cost) {
    const auto has_read = [id = trip.id, user = UserID] {
        if (UserID == user && unread.erase(id) != 0)
            keep_latest(told_key, _Read_From_Disk(told_key) + id + "|");
    };
    unread.insert(trip.id);
    tell_until_read(news, cost, has_read);
}

// Names the trip by its address: a user who does something else by now may have had several.
std::string which_of_his(const Cancelled& trip) { return trip.address + "\n\n"; }

void tell_left(const Cancelled& trip) {
    const LeftTrip now = std::exchange(left, {});
    if (flies_past(now) && !trip.has_moved_money()) return _Flying_Box(now.news + "\n" + cost_of(trip));
    tell_with_cost(trip, now.news, (now.was_watching ? "" : which_of_his(trip)) + cost_of(trip));
}

// Nothing is told of a cancellation that was free if its reader knows of it, because he has cancelled on
// another phone or was told before the cost was known. Nor to a store whose order has found another way.
void tell_later(const Cancelled& trip) {
    const bool is_known = trip.by_reader() || trip.is_brought || trip.id == _Str(told_without_cost);
    if (is_known && !trip.has_moved_money()) return;
    tell_with_cost(trip, trip.news(), which_of_his(trip) + cost_of(trip));
}

// The trip that this phone is on tells it by itself.
bool is_under_way_here(const std::string& id) {
    return id == _Str(trip.id) && (is_followed() || (trip.is_mine_to_drive() && _Driving_a_Vehicle));
}

void take_cancelled(const Record& trips) {
    const std::string told = "|" + _Read_From_Disk(told_key);
    const bool is_new_here = told == "|";
    std::string now_told = "|0|";
    for (double row = 1; row <= trips.RECORDCOUNT; ++row) {
        const Cancelled trip = row_of(trips, row);
        if (is_under_way_here(trip.id) || unread.contains(trip.id)) continue;
        const bool is_left = trip.id == _Str(left.id);
        const bool is_news = told.find("|" + trip.id + "|") == told.npos;
        if (is_left)
            is_news ? tell_left(trip) : void(left = {});
        else if (is_news && (!is_new_here || trip.id == _Str(told_without_cost)))
            tell_later(trip);
        if (!unread.contains(trip.id)) now_told += trip.id + "|";
    }
    if (now_told != told) keep_latest(told_key, now_told.substr(1));
}

void ask();

void ask_in(double ms) {
    static Timer next;
    _Timer_Cancel(next);
    whatever_shows([=] { next = _Timer_Create(ms, ask); });
}

// Again until the server has told.
void ask() {
    constexpr double until_told_ms = 30000, between_looks_ms = 60000;
    if (UserID == 0) return;
    const auto answered = [id = left.id] {
        if (Resp_Cancelled_Trips.failed()) return ask_in(until_told_ms);
        if (watches) ask_in(between_looks_ms);
        whatever_shows([] { take_cancelled(Resp_Cancelled_Trips.DB_REC); });
        if (left.id == id) tell_news();
    };
    _DB_Retrieve_Light(_Server_URL, sql::cancelled_trips, {{"UID", UserID}}, Resp_Cancelled_Trips, answered,
                       either_way);
}

}  // namespace

std::string news_of(const Canceller& who) {
    if (who.is_reader) return _Word("The trip has been cancelled.");
    if (who.is_for_store)
        return who.is_driver ? _Word("The driver has cancelled this delivery.")
                             : _Word("The store has cancelled this delivery.");
    return who.is_driver ? _Word("The Order has been cancelled by the driver")
                         : _Word("The Order has been cancelled by the passenger");
}

std::string reason_of(const CancellationFee& fee) {
    if (!fee.by_driver) return _Word("It was too late to cancel for free.");
    if (fee.driver_pays) return _Word("You had already accepted this trip.");
    return fee.to_driver ? _Word("You were waiting for the passenger.")
                         : _Word("The driver was waiting for you at the pickup.");
}

void tell_cancellation(const LeftTrip& trip) {
    constexpr double patience_ms = 2000;
    tell_news();  // of the one before
    left = trip;
    whatever_shows([] {
        _Timer_Create(patience_ms, [id = left.id] {
            if (left.id == id) tell_news();
        });
        ask();
    });
}

void look_for_cancellations() { whatever_shows(ask); }

void watch_cancellations() {
    if (!std::exchange(watches, true)) look_for_cancellations();
}

}  // namespace app

/*
 * Stores places as records of separated fields in files of the device: the two ends of a ride, the
 * user's favourites and the places chosen lately. Writing goes through joined() and reading
 * through read_place(), or favourite_place() for the records that carry a type, so the order of
 * fields has to agree on both sides. A favourite is also queued for the server under a key made of
 * its type and user. That same key later tells whether the saving is still due, and
 * Fav_Update_Completed() tells the user how it went.
 */
#include "screens/maps/kept_places.h"

#include "app/display/dialogs.h"
#include "app/platform/location.h"
#include "app/platform/outbox.h"
#include "app/values/at_start.h"
#include "app/values/dates.h"
#include "app/values/encoding.h"
#include "app/values/globals.h"
#include "app/values/of_user.h"
#include "app/values/storage.h"
#include "app/values/text.h"
#include "kept_places.sql.h"

namespace app {

static const KeptByUser kept_ends{"Current_Location", "Target_Location", "Fav_Location"};

static Place read_place(const std::string& record) {
    const auto field = [&](double n) { return _Pick_Value(record, n); };
    return {field(1), field(2), field(3), field(4), field(5), field(6), field(7)};
}

// A separator inside a field becomes a space, as it would shift all fields after it. Empty fields
// keep their place between two separators; the one after the last field is cut off.
static std::string joined(std::initializer_list<std::string> fields) {
    std::string record;
    for (const std::string& field : fields)
        record += replace_plain(field, field_separator, " ") + field_separator;
    return record.substr(0, record.size() - field_separator.size());
}

static std::string record_of(const Place& p) {
    return joined({p.address, p.latitude, p.longitude, p.zone, p.city, p.state, p.country});
}

Place kept_place(const std::string& file) { return read_place(_Read_From_Disk(file)); }
void keep_place(const std::string& file, const Place& place) { keep_latest(file, record_of(place)); }

// joined() has cleared the fields of separators, so those replaced here are the ones between the
// fields.
std::string geodata_of(const Place& from, const Place& to) {
    return _Enc_base64(
        replace_plain(record_of(from) + field_separator + record_of(to), field_separator, "~~|~~"));
}

bool origin_was_chosen() {
    const std::string address = kept_place(origin_file).address;
    return !address.empty() && address != no_address_yet;
}

// Until an origin is chosen, the device's position serves, with an empty address and no zone,
// city, state or country.
Place ride_origin() {
    if (origin_was_chosen()) return kept_place(origin_file);
    return {"", _Str(_Global_Lat), _Str(_Global_Lon)};
}

std::string short_address(const Place& place) {
    const std::string& address = place.address;
    const size_t street_end = address.find(',');
    // Without a second comma find() gives npos, and substr() then returns the whole address:
    // "Calle Mar 12, Centro" stays as it is.
    return street_end == address.npos ? address : address.substr(0, address.find(',', street_end + 1));
}

// ---- favourites: the type is their fourth field

static const char* file_of(Favourite which) {
    return which == Favourite::home ? "$D_Fav_Location1.txt" : "$D_Fav_Location2.txt";
}
// These words stand in the file, in the message to the server and in the key of the queue;
// server_lacks_favourite() spells them out again, so they have to change together.
static const char* type_of(Favourite which) { return which == Favourite::home ? "House" : "Work"; }

Place favourite_place(Favourite which) {
    const std::string record = _Read_From_Disk(file_of(which));
    const auto field = [&](double n) { return _Pick_Value(record, n); };
    // Skips field 4, the type. read_place() would take "House" for the zone and move the rest by
    // one.
    return {field(1), field(2), field(3), field(5), field(6), field(7), field(8)};
}

static constexpr const char* saved_favourite = "favourite place";

static std::string favourite_of(const std::string& user, const std::string& type) {
    return type + " of " + user;
}

bool server_lacks_favourite(double user) {
    return is_due(nobody, favourite_of(_Str(user), "House")) ||
           is_due(nobody, favourite_of(_Str(user), "Work"));
}

void save_favourite(Favourite which, const Place& p) {
    const std::string type = type_of(which);
    keep_latest(file_of(which),
                joined({p.address, p.latitude, p.longitude, type, p.zone, p.city, p.state, p.country}));
    (which == Favourite::home ? vHome : vWork) = true;
    send_until_answered(nobody, sql::save_favourite,
                        {{"ad", p.address},
                         {"lat", p.latitude},
                         {"lon", p.longitude},
                         {"usr", UserID},
                         {"et", type},
                         {"LZ", p.zone},
                         {"LC", p.city},
                         {"LS", p.state},
                         {"LCC", p.country}},
                        saved_favourite, favourite_of(_Str(UserID), type));
}

// One refusal may be gone a moment later. After the second, if its user is there to be told, he can mend the
// place: what he saves then doesn't wait behind the refused one.
static void Fav_Update_Completed(const DueState& state) {
    const std::string user = state["usr"];
    if (state.is_done() || state.refusals == 1 || _Val(user) != UserID) return;
    if (state.refusals == 0)
        return _Flying_Box(_Word("No connection: your place is saved as soon as there is one."));
    // The refused message goes first, so that is_due() can find nothing but a later saving of the
    // same favourite. If there is one, it is sent now and the user is spared the message.
    forget_due(state.id);
    is_due(nobody, favourite_of(user, state["et"]))
        ? deliver_what_is_due()
        : _Msgbox("", _Word("This place could not be saved. Please try again."));
}
static const AtStart hears_of_favourites{[] { on_due_state(saved_favourite, Fav_Update_Completed); }};

// ---- recent places, each with the moment it was chosen

constexpr int most_recent_places = 10;
static std::string recent_file(int n) { return "$D_Ad" + std::to_string(n) + ".txt"; }
static const KeptByUser kept_places{"Ad1", "Ad2", "Ad3", "Ad4", "Ad5", "Ad6", "Ad7", "Ad8", "Ad9"};

// File 1 holds the newest place, so counting up gives the order; numbers without a file are
// skipped.
Array<Place> recent_places() {
    Array<Place> places;
    for (int n = 1; n <= most_recent_places; ++n)
        if (_Exists(recent_file(n))) places.add(kept_place(recent_file(n)));
    return places;
}

void Add_To_History(const Place& place) {
    // Copies from the back, 9 to 10 down to 1 to 2, so that each file is copied before it is
    // overwritten; the tenth place drops out. Counting up would spread the first place over all of
    // them.
    for (int n = most_recent_places - 1; n >= 1; --n)
        if (_Exists(recent_file(n))) _Copy_File(recent_file(n), recent_file(n + 1));
    // The moment follows as an eighth field, which read_place() leaves unread.
    _Save_To_Disk(recent_file(1), record_of(place) + field_separator + _Left(_Date_Time24(), 16));
}

}  // namespace app

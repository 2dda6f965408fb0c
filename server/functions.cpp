/*
 * Gives a SQLite connection the functions that the server's statements call, for times, distances,
 * texts, group names, tickets, money and the settings of a zone. add_functions registers the
 * callbacks, which read their arguments and hand SQLite a result. The time comes from the system
 * or from a text that set_clock fixes for all threads, guarded by a mutex. Settings are remembered
 * per thread until data changes; add_functions empties that memory for the calling thread, so it
 * belongs on the thread that will use the connection.
 */
#include "server/functions.h"

#include <sqlite3.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <ctime>
#include <functional>
#include <limits>
#include <map>
#include <mutex>
#include <string_view>
#include <utility>
#include <vector>

#include "server/codec.h"

namespace server {

namespace {

// Guards stopped_clock, which any thread may read while set_clock changes it. An empty text means
// that the real time runs.
std::mutex clock_mutex;
std::string stopped_clock;

// A null reads as empty text. The text is asked for before its size, because asking may convert
// the value. The view holds only as long as SQLite keeps the value.
std::string_view text_of(sqlite3_value* value) {
    const auto* text = reinterpret_cast<const char*>(sqlite3_value_text(value));
    return text ? std::string_view(text, static_cast<size_t>(sqlite3_value_bytes(value)))
                : std::string_view();
}

void answer(sqlite3_context* context, std::string_view text) {
    // SQLITE_TRANSIENT makes SQLite copy the text at once; many callers pass a string that is gone
    // when they return.
    sqlite3_result_text(context, text.data(), static_cast<int>(text.size()), SQLITE_TRANSIENT);
}

void replace_all(std::string& text, std::string_view from, std::string_view to) {
    // The search goes on behind what was put in, so a replacement is not itself searched. `from`
    // must not be empty, or the loop would not end.
    for (size_t at = text.find(from); at != std::string::npos; at = text.find(from, at + to.size()))
        text.replace(at, from.size(), to);
}

void sql_now(sqlite3_context* context, int, sqlite3_value**) { answer(context, now()); }

time_t seconds_of(const std::string& local, int is_summer) {
    tm parts{};
    strptime(local.c_str(), "%Y-%m-%d %H:%M:%S", &parts);
    // -1 leaves it to mktime whether summer time holds on that date.
    parts.tm_isdst = is_summer;
    return std::mktime(&parts);
}

std::string text_of(const tm& parts) {
    char text[20];
    std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", &parts);
    return text;
}

std::string local_text(time_t second) {
    tm parts{};
    return text_of(*localtime_r(&second, &parts));
}

// The latest second up to `limit` at which clocks showed this: when summer ends they show an hour twice.
time_t second_of(const std::string& local, time_t limit) {
    const time_t any = seconds_of(local, -1);
    // Tried from the latest to the earliest. When clocks go back from 3:00 to 2:00, 2:30 comes
    // twice, 3600 seconds apart, and mktime may give either one. A candidate counts only if it
    // shows the same text again, so on other days the neighbours drop out. When none fits, as for
    // a time after the limit, mktime's answer stands.
    for (const time_t second : {any + 3600, any, any - 3600})
        if (second <= limit && local_text(second) == local) return second;
    return any;
}

time_t now_second() {
    const std::lock_guard lock(clock_mutex);
    return stopped_clock.empty() ? std::time(nullptr)
                                 : second_of(stopped_clock, std::numeric_limits<time_t>::max());
}

// Goes through now_second, so a stopped clock stops this time too.
void sql_utc(sqlite3_context* context, int, sqlite3_value**) {
    const time_t second = now_second();
    tm parts{};
    answer(context, text_of(*gmtime_r(&second, &parts)));
}

void sql_age(sqlite3_context* context, int, sqlite3_value** values) {
    const time_t now = now_second();
    // With now as the limit, a time from the doubled hour is not taken for its later showing while
    // that is still to come. A time in the future gives a negative age.
    sqlite3_result_int64(context, now - second_of(std::string(text_of(values[0])), now));
}

// The last ten digits, so that a number matches with or without its country code: "+1 (555)
// 010-0199" and "555-010-0199" both give 5550100199. Shorter numbers keep all their digits.
void sql_phone_key(sqlite3_context* context, int, sqlite3_value** values) {
    std::string digits;
    for (char c : text_of(values[0]))
        if (c >= '0' && c <= '9') digits += c;
    answer(context, digits.size() > 10 ? std::string_view(digits).substr(digits.size() - 10) : digits);
}

// The distance to a place without coordinates. It is greater than half the way round the Earth,
// about 20015087 m, so such a place sorts behind the real ones.
constexpr int nowhere = 99999999;

void sql_meters(sqlite3_context* context, int, sqlite3_value** values) {
    double radians[4];
    for (int i = 0; i < 4; i++) {
        if (text_of(values[i]).empty()) return sqlite3_result_int(context, nowhere);
        radians[i] = sqlite3_value_double(values[i]) * M_PI / 180;
    }
    // The haversine formula, with latitude and longitude of the first place, then of the second.
    // Rounding can lift part just above 1 for opposite points, where asin has no value; hence the
    // min.
    const double lat = std::sin((radians[2] - radians[0]) / 2), lon = std::sin((radians[3] - radians[1]) / 2);
    const double part = lat * lat + std::cos(radians[0]) * std::cos(radians[2]) * lon * lon;
    const double meters = 2 * 6371000 * std::asin(std::sqrt(std::min(1.0, part)));
    sqlite3_result_int64(context, std::isfinite(meters) ? std::llround(meters) : nowhere);
}

std::string plain_text(sqlite3_value* value) {
    static constexpr std::pair<std::string_view, std::string_view> markers[] = {
        {"~~SQuote~~", "'"}, {"~~DQuote~~", "\""}, {"~~Amp~~", "&"},    {"~~Slash~~", "/"},
        {"~~Colon~~", ":"},  {"~~HashTag~~", "#"}, {"~~CHR13~~", "\r"}, {"~~CHR10~~", "\n"},
        {"~~PERC~~", "%"},   {"~~Open~~", "("},    {"~~Close~~", ")"},  {"~~Question~~", "?"},
        {"~~a~~", "á"},      {"~~e~~", "é"},       {"~~i~~", "í"},      {"~~o~~", "ó"},
        {"~~u~~", "ú"},      {"~~n~~", "ñ"}};
    std::string text(text_of(value));
    // Most of the work is saved for texts without a marker: each marker costs a pass over the
    // whole text.
    if (text.find("~~") != std::string::npos)
        for (const auto& [marker, character] : markers) replace_all(text, marker, character);
    return text;
}

void sql_plain(sqlite3_context* context, int, sqlite3_value** values) {
    answer(context, plain_text(values[0]));
}

// A value that the form has left alone stays as it is: another phone may have changed it meanwhile.
void sql_edited(sqlite3_context* context, int, sqlite3_value** values) {
    // Handed back as a value and not as text, so a number or a null keeps its type.
    if (text_of(values[1]) == "~~Same~~") return sqlite3_result_value(context, values[0]);
    answer(context, plain_text(values[1]));
}

// Field n, counted from 1, of a base64 text whose fields are parted by "~~|~~". For
// "a~~|~~b~~|~~c" and 2, start moves to 6 and the next mark is at 7, which gives "b". Text that
// can't be decoded, or too few fields, gives "".
void sql_geo(sqlite3_context* context, int, sqlite3_value** values) {
    static constexpr std::string_view between = "~~|~~";
    const std::string fields = base64_decode(text_of(values[0])).value_or("");
    size_t start = 0;
    for (int n = sqlite3_value_int(values[1]); n > 1; n--) {
        start = fields.find(between, start);
        if (start == std::string::npos) return answer(context, "");
        start += between.size();
    }
    // Behind the last field find answers npos; the length is then larger than the rest, and substr
    // takes all of it.
    answer(context, std::string_view(fields).substr(start, fields.find(between, start) - start));
}

// "[A][B]"
std::vector<std::string> groups_in(std::string_view text) {
    std::vector<std::string> groups;
    for (size_t open = text.find('['); open != text.npos; open = text.find('[', open + 1)) {
        // A group that is not closed reaches to the end of the text: "[A][B" still gives A and B.
        const size_t close = std::min(text.find(']', open), text.size());
        groups.emplace_back(text.substr(open + 1, close - open - 1));
    }
    return groups;
}

// How a store's group of items is called after a change of all its groups. A name that has gone was renamed
// where as many stand between the same neighbours, and a new one in its place; else nobody knows, and it is
// still its own.
std::string renamed_group(const std::string& group, const std::vector<std::string>& before,
                          const std::vector<std::string>& after) {
    const auto has_gone = [&](const std::string& name) {
        return std::find(after.begin(), after.end(), name) == after.end();
    };
    const auto here = std::find(before.begin(), before.end(), group);
    if (group.empty() || here == before.end() || !has_gone(group)) return group;
    const auto stays = std::not_fn(has_gone);
    // first and last enclose the run of vanished names around the group, bounded by the nearest
    // names that remain. With A,B,C before, A,X,C after and the group B, the run is B alone, the
    // new run between A and C is X, and B becomes X.
    const auto first = std::find_if(std::make_reverse_iterator(here), before.rend(), stays).base();
    const auto last = std::find_if(here, before.end(), stays);
    const auto from =
        first == before.begin() ? after.begin() : std::find(after.begin(), after.end(), first[-1]) + 1;
    // The last match is taken, since a group may be renamed to its neighbour's name: A,B,C turned
    // into A,C,C must leave one place between A and the final C.
    const auto to =
        last == before.end() ? after.end() : std::find(after.rbegin(), after.rend(), *last).base() - 1;
    // If the neighbours have changed sides, the difference is negative and matches no run.
    if (to - from != last - first) return group;
    const std::string& name = from[here - first];
    // A name that occurs as often as before was only moved: after A,B,C,D became A,D,C, B does not
    // turn into D. In A,C,C there is one C more than before, so B does become C.
    const bool was_moved_here =
        std::count(after.begin(), after.end(), name) == std::count(before.begin(), before.end(), name);
    return was_moved_here ? group : name;
}

void sql_renamed_group(sqlite3_context* context, int, sqlite3_value** values) {
    answer(context, renamed_group(plain_text(values[0]), groups_in(plain_text(values[1])),
                                  groups_in(plain_text(values[2]))));
}

// The plain lower-case letter of a two-byte UTF-8 letter from À to ÿ, 0 when it has none.
char plain_letter(unsigned char second) {
    // Capitals and small letters lie 32 apart, so one table serves both: É ends in 0x89 and é in
    // 0xA9, both at place 9, an e. A zero marks signs such as æ or ÷.
    static constexpr char letters[] = "aaaaaa\0ceeeeiiii\0nooooo\0ouuuuy\0\0";
    return letters[(second - 0x80) % 32];
}

// Makes texts comparable without regard to case or accents: "CAFÉ" gives "cafe". Markers are
// resolved first, so an é written as one folds as well.
void sql_fold(sqlite3_context* context, int, sqlite3_value** values) {
    const std::string text = plain_text(values[0]);
    std::string folded;
    folded.reserve(text.size());
    for (size_t i = 0; i < text.size(); i++) {
        const bool accented = text[i] == '\xC3' && i + 1 < text.size() && (text[i + 1] & 0xC0) == 0x80;
        const char plain = accented ? plain_letter(static_cast<unsigned char>(text[i + 1])) : '\0';
        // The second byte is skipped only when a plain letter replaces both; otherwise the two
        // bytes are copied one after the other.
        if (plain) i++;
        const char c = plain ? plain : text[i];
        folded += c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c;
    }
    answer(context, folded);
}

void add_base54(std::string& text, unsigned number) {
    static constexpr char symbols[] = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqr";
    // The higher digits are written first by the recursion: 60 is 1 * 54 + 6 and gives "16".
    if (number >= 54) add_base54(text, number / 54);
    text += symbols[number % 54];
}

// The ticket numbers from 0 to the last one that are not among the sold ones ("7 12"), in base 54. There may
// be a million.
void sql_free_tickets(sqlite3_context* context, int, sqlite3_value** values) {
    // One place for each number from 0, so a last number of -1 gives an empty list. The clamp
    // bounds the memory that an argument can claim.
    std::vector<bool> is_sold(static_cast<size_t>(std::clamp(sqlite3_value_int(values[0]) + 1, 0, 1000000)));
    const std::string_view sold = text_of(values[1]);
    // from_chars stops behind a number and at++ steps over the one character that parts it from
    // the next. With 4 as the last number and "2" sold, the answer is "0 1 3 4".
    for (const char *at = sold.data(), *end = at + sold.size(); at < end; at++) {
        size_t number = 0;
        at = std::from_chars(at, end, number).ptr;
        if (number < is_sold.size()) is_sold[number] = true;
    }
    std::string free;
    for (unsigned number = 0; number < is_sold.size(); number++) {
        if (is_sold[number]) continue;
        if (!free.empty()) free += ' ';
        add_base54(free, number);
    }
    answer(context, free);
}

// Cents are cut, never rounded up. The inner rounding only removes the noise of binary numbers: 19.99 has
// 1999 cents.
sqlite3_int64 whole_cents(double amount) {
    // 19.99 * 100 is slightly below 1999 in binary and would be cut to 1998. Rounding to
    // millionths first gives 19990000, then 1999; 19.999 gives 1999.9 and is cut to 1999.
    const double cents = std::trunc(std::round(amount * 1e6) / 1e4);
    // Amounts too large for 64 bits, and those that are not a number, give 0; casting them would
    // be undefined.
    return std::fabs(cents) < 9e18 ? static_cast<sqlite3_int64>(cents) : 0;
}

void sql_whole_cents(sqlite3_context* context, int, sqlite3_value** values) {
    sqlite3_result_int64(context, whole_cents(sqlite3_value_double(values[0])));
}

// Settings that this thread's connection has read, until any data change. A statement may ask for each of a
// thousand rows.
struct SettingsRead {
    int own_changes = -1;
    unsigned version = 0;  // counts the changes of all connections
    std::map<std::string, std::string, std::less<>> values;

    // The data version tells of commits to the file by other connections, the count of changes of
    // what this connection has done itself, even in a transaction still open. If the count
    // differs, the version is not stored, which costs at most one more clearing at the next call.
    void forget_old(sqlite3* db) {
        unsigned now = 0;
        sqlite3_file_control(db, "main", SQLITE_FCNTL_DATA_VERSION, &now);
        const int changes = sqlite3_total_changes(db);
        if (std::exchange(own_changes, changes) != changes || std::exchange(version, now) != now)
            values.clear();
    }
};
thread_local SettingsRead settings_read;

// The column becomes part of the statement, since a name can't be bound; it must come from the
// code, never from a request. A row that lists the zone in brackets sorts before the general row,
// whose area is empty. No row gives "".
std::string read_setting(sqlite3* db, const std::string& column, std::string_view zone) {
    const std::string own_or_general =
        "SELECT " + column +
        " FROM Settings WHERE AVAILABLE_AREA='' OR instr(AVAILABLE_AREA,'['||?||']')>0 "
        "ORDER BY AVAILABLE_AREA='' LIMIT 1";
    sqlite3_stmt* command = nullptr;
    sqlite3_prepare_v2(db, own_or_general.c_str(), -1, &command, nullptr);
    sqlite3_bind_text(command, 1, zone.data(), static_cast<int>(zone.size()), SQLITE_TRANSIENT);
    std::string value;
    if (sqlite3_step(command) == SQLITE_ROW) value = text_of(sqlite3_column_value(command, 0));
    sqlite3_finalize(command);
    return value;
}

// Of the settings that hold in a zone: its own, or the general ones.
const std::string& setting(sqlite3_context* context, const std::string& column, sqlite3_value* zone) {
    // The answer refers into the remembered values and holds until the next clearing, so use it
    // before anything else asks for a setting. A setting that was not found is remembered too, as
    // "".
    sqlite3* const db = sqlite3_context_db_handle(context);
    settings_read.forget_old(db);
    const std::string key = column + " " + std::string(text_of(zone));
    const auto known = settings_read.values.find(key);
    if (known != settings_read.values.end()) return known->second;
    return settings_read.values[key] = read_setting(db, column, text_of(zone));
}

void sql_settings_of(sqlite3_context* context, int, sqlite3_value** values) {
    // Without settings for the zone no result is set, which SQLite takes as null.
    if (const std::string& id = setting(context, "ID", values[0]); !id.empty())
        sqlite3_result_int64(context, std::stoll(id));
}

void sql_currency_of(sqlite3_context* context, int, sqlite3_value** values) {
    answer(context, setting(context, "BASE_CURRENCY_INITIALS", values[0]));
}

// Whether two currencies are money of different countries. One that the staff hasn't named forbids nothing.
void sql_other_money(sqlite3_context* context, int, sqlite3_value** values) {
    const std::string_view one = text_of(values[0]), other = text_of(values[1]);
    sqlite3_result_int(context, !one.empty() && !other.empty() && one != other);
}

// An amount with a bonus in percent, cut to what its zone charges in. The phones tell it so before it is
// booked: with_bonus() in screens/ride/fares.h.
void sql_with_bonus(sqlite3_context* context, int, sqlite3_value** values) {
    const double percent = sqlite3_value_double(values[1]);
    // Without a bonus the amount goes back untouched, not even cut.
    if (percent == 0) return sqlite3_result_value(context, values[0]);
    const sqlite3_int64 cents = whole_cents(sqlite3_value_double(values[0]) * (1 + percent / 100));
    // 10.55 with 10 percent is 11.605, so 1160 cents: 11.6 where the level is "2", and 11
    // elsewhere, because the whole-number division drops the cents.
    const bool has_cents = setting(context, "PAYMENTS_ROUND_VALUES_LEVEL", values[2]) == "2";
    sqlite3_result_double(context, static_cast<double>(has_cents ? cents : cents / 100 * 100) / 100);
}

// Whether a plan that is on has not run out: its last day, as 2027_02_01, is not over. '' is no end.
void sql_in_force(sqlite3_context* context, int, sqlite3_value** values) {
    // With year first and fixed widths, dates compare correctly as text once both use "_". A plan
    // ending today still holds, as equal texts pass.
    std::string today = now().substr(0, 10);
    std::replace(today.begin(), today.end(), '-', '_');
    const std::string_view last_day = text_of(values[1]);
    sqlite3_result_int(context, text_of(values[0]) == "T" && (last_day.empty() || last_day >= today));
}

}  // namespace

void add_functions(sqlite3* db) {
    // A new connection starts its own counters, which might happen to equal the remembered ones
    // and keep old values alive.
    settings_read = {};
    // SQLITE_DETERMINISTIC lets SQLite reuse an answer for the same arguments. Functions that read
    // the clock or the Settings table must go without it, or a statement could work with an
    // outdated answer.
    const auto add = [db](const char* name, int count, int kind, auto function) {
        sqlite3_create_function(db, name, count, SQLITE_UTF8 | SQLITE_INNOCUOUS | kind, nullptr, function,
                                nullptr, nullptr);
    };
    add("NOW", 0, 0, sql_now);
    add("UTC", 0, 0, sql_utc);
    add("AGE", 1, 0, sql_age);
    add("PHONE_KEY", 1, SQLITE_DETERMINISTIC, sql_phone_key);
    add("METERS", 4, SQLITE_DETERMINISTIC, sql_meters);
    add("PLAIN", 1, SQLITE_DETERMINISTIC, sql_plain);
    add("EDITED", 2, SQLITE_DETERMINISTIC, sql_edited);
    add("RENAMED_GROUP", 3, SQLITE_DETERMINISTIC, sql_renamed_group);
    add("GEO", 2, SQLITE_DETERMINISTIC, sql_geo);
    add("FOLD", 1, SQLITE_DETERMINISTIC, sql_fold);
    add("FREE_TICKETS", 2, SQLITE_DETERMINISTIC, sql_free_tickets);
    add("IN_FORCE", 2, 0, sql_in_force);
    add("WHOLE_CENTS", 1, SQLITE_DETERMINISTIC, sql_whole_cents);
    add("SETTINGS_OF", 1, 0, sql_settings_of);
    add("CURRENCY_OF", 1, 0, sql_currency_of);
    add("OTHER_MONEY", 2, SQLITE_DETERMINISTIC, sql_other_money);
    add("WITH_BONUS", 3, 0, sql_with_bonus);
}

std::string now() {
    {
        const std::lock_guard lock(clock_mutex);
        if (!stopped_clock.empty()) return stopped_clock;
    }
    // Each thread keeps the text of the last second it was asked in, so many calls within one
    // second convert the time once. told starts at 0, which makes the first call fill the text.
    thread_local time_t told = 0;
    thread_local char text[20];
    const time_t second = std::time(nullptr);
    if (std::exchange(told, second) != second) std::strcpy(text, local_text(second).c_str());
    return text;
}

// An empty text lets the real time run again. Any other must look like "2027-02-01 08:30:00",
// since now() hands it out as it is and second_of reads it in that form.
void set_clock(const std::string& date_time) {
    const std::lock_guard lock(clock_mutex);
    stopped_clock = date_time;
}

}  // namespace server

/*
 * Reads date-time texts into Parts, calculates with them as moments without a time zone and writes
 * them back. Reading takes what it can and leaves the rest 0; moment() then decides whether the
 * day exists, and the functions that calculate give "" or 0 if it doesn't. The current time comes
 * from clock_now(), which adds pretended_seconds to a clock that set_clock() can replace.
 * Durations use clocks of their own, which the pretended time doesn't move.
 */
#include "app/values/dates.h"

#include <chrono>
#include <cmath>
#include <cstdio>
#include <ctime>
#include <optional>

#include "app/values/dictionary.h"
#include "app/values/numbers.h"
#include "app/values/text.h"
#include "engine/clock.h"

namespace app {

namespace {

using namespace std::chrono;
using Moment = sys_time<milliseconds>;

// Month and day 0 mean that no date was read; moment() refuses such parts.
struct Parts {
    int year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0, millisecond = 0;
};

// The defaults serve until set_clock() brings others.
struct Clock {
    std::function<double()> utc_seconds = [] {
        return duration<double>(system_clock::now().time_since_epoch()).count();
    };
    // The start is taken when the Clock is made. A steady clock doesn't jump when the system's
    // time is set.
    std::function<double()> running_ms = [start = steady_clock::now()] {
        return duration<double, std::milli>(steady_clock::now() - start).count();
    };
};

// Made at first use, so that initializers in other files may ask for the time before those of this
// file have run.
Clock& app_clock() {
    static Clock clock;
    return clock;
}
// The app's start is when the program's was, not when somebody first asks.
[[maybe_unused]] const Clock& started = app_clock();

// Three ints of up to 11 characters and two separators make 35, so any values fit.
std::string written(const char* form, int a, int b, int c) {
    char text[40];
    std::snprintf(text, sizeof text, form, a, b, c);
    return text;
}

std::string written_date(const Parts& p) { return written("%04d-%02d-%02d", p.year, p.month, p.day); }
std::string written_time(const Parts& p) { return written("%02d:%02d:%02d", p.hour, p.minute, p.second); }

Parts parts_at(double utc_seconds, std::tm* (*zone)(const std::time_t*, std::tm*)) {
    // Rounds down, not towards zero, so that times before 1970 stay in their own second: -0.5 is
    // 23:59:59 of the day before in UTC.
    const auto seconds = static_cast<std::time_t>(std::floor(utc_seconds));
    std::tm tm{};
    zone(&seconds, &tm);
    // tm counts years from 1900 and months from 0. Milliseconds stay 0.
    return {tm.tm_year + 1900, tm.tm_mon + 1, tm.tm_mday, tm.tm_hour, tm.tm_min, tm.tm_sec};
}

Parts now(std::tm* (*zone)(const std::time_t*, std::tm*)) { return parts_at(clock_now(), zone); }

std::string written_date_time(const Parts& p) { return written_date(p) + " " + written_time(p); }

// A date-time, a date or a time; what isn't there is 0.
Parts read(const std::string& t) {
    Parts p;
    int length = 0;
    // The length is set only once all three numbers of the date are read; it tells where the time
    // begins.
    if (std::sscanf(t.c_str(), "%4d-%2d-%2d%n", &p.year, &p.month, &p.day, &length) != 3) {
        // A time alone, such as "18:30:00", has by now put 18 into the year. That is undone, and
        // the text is read again from its start as a time.
        p = {};
        length = 0;
    }
    const std::string time = t.substr(length);
    // Seconds and milliseconds may be missing, so two numbers are enough. The blank after a date
    // is skipped by %2d.
    if (std::sscanf(time.c_str(), "%2d:%2d:%2d.%3d", &p.hour, &p.minute, &p.second, &p.millisecond) < 2)
        return p;
    const std::string half = _Ucase(_Right(time, 2));
    // The remainder turns 12 into 0 first: "12:15 AM" gives hour 0, "12:15 PM" gives 12 and "02:30
    // PM" gives 14.
    if (half == "AM" || half == "PM") p.hour = p.hour % 12 + (half == "PM" ? 12 : 0);
    return p;
}

// Only the date is checked. Hours, minutes and seconds are simply added, so hour 24 is midnight of
// the next day.
std::optional<Moment> moment(const Parts& p) {
    const year_month_day date{year(p.year), month(static_cast<unsigned>(p.month)),
                              day(static_cast<unsigned>(p.day))};
    if (!date.ok()) return {};
    return sys_days(date) + hours(p.hour) + minutes(p.minute) + seconds(p.second) +
           milliseconds(p.millisecond);
}

// Nothing when the result lies outside the years 0 to 9999.
std::optional<Parts> later(const Parts& p, double days_later) {
    const auto start = moment(p);
    // Put as a negation so that NaN is refused too. 4e6 days are more than the years 0 to 9999
    // span, and their 3.456e14 milliseconds fit easily into 64 bits.
    if (!start || !(std::abs(days_later) < 4e6)) return {};
    // Rounded because a fraction like 10 / 1440 isn't exact in binary: cutting it off could give
    // 599,999 milliseconds instead of 600,000.
    const Moment end = *start + milliseconds(std::llround(days_later * 86'400'000));
    // Floor finds the midnight before, also for dates before 1970, so that the time of day is
    // never negative.
    const auto midnight = floor<days>(end);
    const year_month_day date(midnight);
    const hh_mm_ss time(end - midnight);
    if (date.year() < year(0) || date.year() > year(9999)) return {};
    return Parts{int(date.year()),
                 static_cast<int>(unsigned(date.month())),
                 static_cast<int>(unsigned(date.day())),
                 static_cast<int>(time.hours().count()),
                 static_cast<int>(time.minutes().count()),
                 static_cast<int>(time.seconds().count()),
                 static_cast<int>(time.subseconds().count())};
}

}  // namespace

std::string _Date_Time() { return written_date_time(now(localtime_r)); }
std::string _Date_Time24() { return written_date_time(now(localtime_r)); }
std::string _Date_Time_UTC() { return written_date_time(now(gmtime_r)); }
std::string _Date_Time24_UTC() { return written_date_time(now(gmtime_r)); }
std::string _Date() { return written_date(now(localtime_r)); }
std::string _Time24() { return written_time(now(localtime_r)); }

double _Year(const std::string& t) { return read(t).year; }
double _Month(const std::string& t) { return read(t).month; }
double _Day(const std::string& t) { return read(t).day; }
double _Hour(const std::string& t) { return read(t).hour; }
double _Minute(const std::string& t) { return read(t).minute; }
double _Second(const std::string& t) { return read(t).second; }

// A month outside 1 to 12 gives "", as reading outside a list does.
std::string _Month_Name(double month) {
    return List{_Word("January"),   _Word("February"), _Word("March"),    _Word("April"),
                _Word("May"),       _Word("June"),     _Word("July"),     _Word("August"),
                _Word("September"), _Word("October"),  _Word("November"), _Word("December")}[month];
}

std::string _Date_Add_Days(const std::string& t, double days) {
    const auto p = later(read(t), days);
    if (!p) return "";
    // Waiting times end on parts of a second; without them a countdown from 10 minutes would begin at 09:59.
    const std::string text = written_date_time(*p);
    return p->millisecond == 0 ? text : text + "." + _Rset_Zero(p->millisecond, 3);
}

std::string _Date_Substract_Days(const std::string& t, double days) { return _Date_Add_Days(t, -days); }

// Each day counts as 24 hours, whatever summer time does: from "2024-02-28 12:00:00" to
// "2024-03-01 00:00:00" it is 1.5.
double _Date_Diff(const std::string& a, const std::string& b) {
    const auto from = moment(read(a)), to = moment(read(b));
    return from && to ? duration<double, days::period>(*to - *from).count() : 0;
}

// The widths in the form cut the row of digits into its parts. With fewer than six numbers
// everything is 0, which moment() refuses.
static Parts read_stamp(const std::string& stamp) {
    Parts p;
    const int read = std::sscanf(stamp.c_str(), "%4d%2d%2d%2d%2d%2d", &p.year, &p.month, &p.day, &p.hour,
                                 &p.minute, &p.second);
    return read == 6 ? p : Parts{};
}

static std::string written_stamp(const Parts& p) {
    return written("%04d%02d%02d", p.year, p.month, p.day) +
           written("%02d%02d%02d", p.hour, p.minute, p.second);
}

std::string _PostDate_Add_Days(const std::string& stamp, double days) {
    // A stamp has no place for parts of a second, and writing would cut them off. Rounded first,
    // 0.00001 days, which are 0.864 seconds, count as 1 second and not as 0.
    const double rounded_to_seconds = std::round(days * 86400) / 86400;
    const auto end = later(read_stamp(stamp), rounded_to_seconds);
    return end ? written_stamp(*end) : "";
}

std::string local_stamp(const std::string& utc_stamp) {
    const auto then = moment(read_stamp(utc_stamp));
    if (!then) return "";
    // moment() counts as if the parts were UTC, which is true of this stamp, so localtime_r can
    // apply the offset that held at that time.
    return written_stamp(parts_at(duration<double>(then->time_since_epoch()).count(), localtime_r));
}

std::string local_date_time(double utc_seconds) {
    return written_date_time(parts_at(utc_seconds, localtime_r));
}

double _Timer() { return app_clock().running_ms(); }
double _Global_Timer() { return clock_now() * 1000; }

static double pretended_seconds = 0;  // ahead of the real clock

double clock_now() { return app_clock().utc_seconds() + pretended_seconds; }

double lasting_now() {
    // Fixed at the first call. If the clock shows 1000 seconds and lasting_ms() 5000 then, start
    // is 995; ten seconds later the result is 1010, even if the clock was set meanwhile.
    static const double start = clock_now() - engine::lasting_ms() / 1000;
    return start + engine::lasting_ms() / 1000;
}

void pretend_date_time(const std::string& t) {
    const Parts p = read(t);
    // Cleared before clock_now() is read below, or an earlier pretence would be counted into the
    // new one.
    pretended_seconds = 0;
    // mktime would turn a 31 February into a day in March, so such dates have to stop here.
    if (!moment(p)) return;
    std::tm local{};
    local.tm_year = p.year - 1900;
    local.tm_mon = p.month - 1;
    local.tm_mday = p.day;
    local.tm_hour = p.hour;
    local.tm_min = p.minute;
    local.tm_sec = p.second;
    // Lets mktime find out whether summer time holds on that day.
    local.tm_isdst = -1;
    pretended_seconds = double(std::mktime(&local)) - clock_now();
}

// Readings of _Timer() from before and after this call can't be compared, as the new clock may
// count from another start. Pretended seconds stay in force.
void set_clock(std::function<double()> utc_seconds, std::function<double()> running_ms) {
    app_clock() = {std::move(utc_seconds), std::move(running_ms)};
}

}  // namespace app

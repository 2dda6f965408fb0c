#pragma once
#include <functional>
#include <string>

// Date-times are texts like "2024-02-29 18:30:00", without a time zone; dates and times are their halves.
// What is stored on the device stays readable. A text that is no date gives 0 or "".
namespace app {

std::string _Date_Time();
std::string _Date_Time24();
std::string _Date_Time_UTC();
std::string _Date_Time24_UTC();
std::string _Date();
std::string _Time24();

double _Year(const std::string& t);
double _Month(const std::string& t);
double _Day(const std::string& t);
// 0 to 23, for "02:30 PM" too.
double _Hour(const std::string& t);
double _Minute(const std::string& t);
double _Second(const std::string& t);
// In the user's language.
std::string _Month_Name(double month);

// Days may have fractions: 10 minutes are 10 / 1440.
std::string _Date_Add_Days(const std::string& t, double days);
std::string _Date_Substract_Days(const std::string& t, double days);
// b minus a in days.
double _Date_Diff(const std::string& a, const std::string& b);

// A moment in seconds since 1970, UTC, as the clocks here showed it: summer time goes by its day, not by
// today.
std::string local_date_time(double utc_seconds);

// For compact stamps like "20240229183000".
std::string _PostDate_Add_Days(const std::string& stamp, double days);
std::string local_stamp(const std::string& utc_stamp);

// Milliseconds since the app started: for durations.
double _Timer();
// A clock reading to seed the random generator with.
double _Global_Timer();

// Seconds since 1970, UTC, with fractions. Everything here reads the time through it.
double clock_now();
// The same, but it goes on evenly when the clock is set while the app runs: for how long ago something was.
double lasting_now();
// The clock goes on from this local date-time, for testers. What is no date-time brings the real one back.
void pretend_date_time(const std::string& t);
// Start-up puts the phone's clock here, tests one that they turn.
void set_clock(std::function<double()> utc_seconds, std::function<double()> running_ms);

}  // namespace app

/*
 * Checks reading, splitting, adding and comparing of dates kept as text, in both the dashed and
 * the compact form. The fixture replaces the app's clock with a number of seconds that a test
 * moves by hand, and sets the time zone, so results don't depend on the machine. Texts that are no
 * date must give an empty or zero result.
 */
#include "app/values/dates.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <ctime>

#include "app/values/numbers.h"
#include "app/values/text.h"

using namespace app;

namespace {

// A clock that stands at a moment until the test turns it, five hours west of Greenwich.
class Dates : public testing::Test {
  protected:
    // In a TZ text a positive offset lies west of Greenwich, so COT5 is UTC-5. Setting it before
    // each test also undoes the zone that another test has set.
    void SetUp() override {
        setenv("TZ", "COT5", 1);
        tzset();
        // The first function gives seconds since 1970, the second milliseconds since the start.
        // Both read seconds_ at each call, so adding to it moves them together.
        set_clock([this] { return seconds_; }, [this] { return (seconds_ - start_) * 1000; });
    }

    const double start_ = 1704079800.75;  // 2024-01-01 03:30:00.75 UTC
    double seconds_ = start_;
};

}  // namespace

TEST_F(Dates, ReadTheClock) {
    EXPECT_EQ(_Date_Time24(), "2023-12-31 22:30:00");
    EXPECT_EQ(_Date_Time(), _Date_Time24());
    EXPECT_EQ(_Date_Time_UTC(), "2024-01-01 03:30:00");
    EXPECT_EQ(_Date() + " " + _Time24(), _Date_Time24());
    // The result is positive when the second date is the later one; here UTC is five hours ahead.
    EXPECT_NEAR(_Date_Diff(_Date_Time(), _Date_Time_UTC()) * 24, 5, 1e-9);
    seconds_ += 2.5;
    EXPECT_EQ(_Timer(), 2500);
}

TEST_F(Dates, GoOnFromTheOneThatATesterWants) {
    pretend_date_time("2030-02-28 23:59:50");
    // The pretended clock keeps running: 23:59:50 and 10.25 seconds make midnight, and 2030 has no
    // 29 February.
    seconds_ += 10.25;
    EXPECT_EQ(_Date_Time(), "2030-03-01 00:00:00");
    EXPECT_EQ(_Date_Time_UTC(), "2030-03-01 05:00:00");
    for (const char* none : {"tomorrow", "2030-02-30", ""}) {
        pretend_date_time(none);
        // A text that is no date ends the pretence. The real clock has moved on meanwhile:
        // 22:30:00.75 and 10.25 seconds are 22:30:11.
        EXPECT_EQ(_Date_Time(), "2023-12-31 22:30:11") << none;
    }
}

TEST_F(Dates, TakeTextsApart) {
    const std::string t = "2024-02-29 18:05:09";
    EXPECT_EQ(_Year(t) * 10000 + _Month(t) * 100 + _Day(t), 20240229);
    EXPECT_EQ(_Hour(t) * 10000 + _Minute(t) * 100 + _Second(t), 180509);
    EXPECT_EQ(_Hour("18:05:09"), 18);
    EXPECT_EQ(_Hour("2024-02-29 02:30:00 PM"), 14);
    EXPECT_EQ(_Hour("12:30 AM"), 0);
    EXPECT_EQ(_Hour("12:30 pm"), 12);
    EXPECT_EQ(_Year(""), 0);
    EXPECT_EQ(_Month_Name(2), "February");
    EXPECT_EQ(_Month_Name(13), "");
}

TEST_F(Dates, CountDays) {
    EXPECT_EQ(_Date_Add_Days("2024-01-31 10:00:00", 1), "2024-02-01 10:00:00");
    EXPECT_EQ(_Date_Substract_Days("2024-03-01 00:00:00", 1), "2024-02-29 00:00:00");
    EXPECT_EQ(_Date_Add_Days("2023-12-31 18:00:00", 0.25), "2024-01-01 00:00:00");
    EXPECT_EQ(_Date_Diff("2024-02-28 12:00:00", "2024-03-01 00:00:00"), 1.5);
    EXPECT_EQ(_Date_Diff("2024-03-01 00:00:00", "2024-02-28 12:00:00"), -1.5);
    EXPECT_EQ(_Date_Add_Days("", 1), "");
    EXPECT_EQ(_Date_Add_Days("2024-13-01 00:00:00", 1), "");
    EXPECT_EQ(_Date_Add_Days("2024-01-01 00:00:00", 1e300), "");
}

TEST_F(Dates, ACountdownBeginsWithItsFullMinutes) {
    for (int minutes = 1; minutes <= 60; ++minutes) {
        // 0.000695 of a day is 1.0008 minutes. For 60 minutes that makes 60.048, a surplus of 2.88
        // seconds, within the 3.1 allowed below. Without the surplus a rounding error could show
        // one minute less at the start.
        const std::string stamp = _Date_Add_Days(_Date_Time(), 0.000695 * minutes);
        const double left = _Date_Diff(stamp, _Date_Time()) * 24 * 60;
        ASSERT_EQ(_Int(left), -minutes) << stamp;
        ASSERT_LT(_Abs(_Frac(left) * 60), 3.1);
    }
}

TEST_F(Dates, ShiftCompactStamps) {
    EXPECT_EQ(_PostDate_Add_Days("20240101003000", -0.25), "20231231183000");
    EXPECT_EQ(_PostDate_Add_Days("20240228235959", 1.0 / 86400), "20240229000000");
    // 5/24 has no exact binary form, so the sum must be rounded to the second; cutting it could
    // give 06:59:59.
    EXPECT_EQ(_PostDate_Add_Days("20240228120000", -5.0 / 24), "20240228070000");
    EXPECT_EQ(_PostDate_Add_Days("", 1), "");
}

TEST_F(Dates, AreLocalAsTheirOwnDayHadIt) {
    setenv("TZ", "PST8PDT,M3.2.0,M11.1.0", 1);
    tzset();
    // July is seven hours behind UTC and December eight. On 3 November 2024 the hour from 1 to 2
    // happens twice, so 08:30 and 09:30 UTC both read 01:30.
    const std::pair<const char*, const char*> cases[] = {
        {"20240715200000", "20240715130000"}, {"20241215200000", "20241215120000"},
        {"20241103083000", "20241103013000"}, {"20241103093000", "20241103013000"},
        {"20240101073059", "20231231233059"}, {"yesterday", ""}};
    for (const auto& [utc, local] : cases) EXPECT_EQ(local_stamp(utc), local) << utc;
    EXPECT_EQ(local_date_time(start_), "2023-12-31 19:30:00");
}

/*
 * Pins down the number functions with fixed inputs and results, from reading and cutting to money,
 * random draws, bases and distances. Two ways of reading are kept apart: `_Val` takes the number a
 * text begins with and falls back to 0, while `written_amount` gives nothing where a text is
 * doubtful. The random draws share one seeded sequence, so a test that relies on it sets the seed
 * first.
 */
#include "app/values/numbers.h"

#include <gtest/gtest.h>

#include <limits>
#include <set>

#include "app/values/text.h"

using namespace app;

// Reading stops at the first character that can't go on with a plain number: "1,234" gives 1,
// "1e5" gives 1 and "0x10" gives 0. A number must stand at the beginning, after blanks at most.
TEST(Numbers, ReadsTheNumberATextBeginsWith) {
    const struct {
        const char* text;
        double number;
    } cases[] = {
        {"", 0},
        {"abc", 0},
        {"08", 8},
        {" 12.5 kg", 12.5},
        {"1,234", 1},
        {"-3.25", -3.25},
        {"+7", 7},
        {"12.", 12},
        {".5", 0.5},
        {"1e5", 1},
        {"nan", 0},
        {"inf", 0},
        {"-inf", 0},
        {"-", 0},
        {"--1", 0},
        {"0x10", 0},
        {" 48213 of estimated: 90000", 48213},
    };
    for (const auto& c : cases) EXPECT_EQ(_Val(c.text), c.number) << c.text;
    EXPECT_EQ(_Val(2.5), 2.5);
    EXPECT_EQ(_Val(0), 0);
    // Four hundred nines are beyond the range of a double; the result is 0, as for infinity and
    // NaN, so no such value gets into a calculation.
    EXPECT_EQ(_Val(std::string(400, '9')), 0);
    EXPECT_EQ(_Val(std::numeric_limits<double>::quiet_NaN()), 0);
    EXPECT_EQ(_Val(std::numeric_limits<double>::infinity()), 0);
}

TEST(Numbers, CutsTowardZero) {
    EXPECT_EQ(_Int(2.7), 2);
    EXPECT_EQ(_Int(-2.5), -2);
    // Cutting -0.5 gives a negative zero in floating point, which must not be written as "-0".
    EXPECT_EQ(_Str(_Int(-0.5)), "0");
    EXPECT_EQ(_Frac(2.75), 0.75);
    // The result takes the sign of the divisor, as angles need it: -90 becomes 270. A divisor of 0
    // gives 0.
    EXPECT_EQ(_Mod(-90, 360), 270);
    EXPECT_EQ(_Mod(725, 360), 5);
    EXPECT_EQ(_Mod(5, 0), 0);
}

TEST(Numbers, MoneyIsCutButNeverLost) {
    // Goes through each cent up to 2,000.00, because division leaves many amounts a hair too
    // small: 19.99 * 100 is 1998.9999999999998, and plain cutting would lose a cent.
    for (int cents = 0; cents <= 200'000; ++cents) ASSERT_EQ(_Cents(cents / 100.0), cents);
    EXPECT_EQ(_Cents(19.99), 1999);
    // A real fraction of a cent is cut and not rounded, toward zero on both sides: 12.349 gives
    // 1234, -19.999 gives -1999.
    EXPECT_EQ(_Cents(12.349), 1234);
    EXPECT_EQ(_Cents(-19.999), -1999);
    EXPECT_EQ(_Cents(0.1 + 0.2), 30);
    EXPECT_EQ(_Cents(98765432109.87), 9876543210987);
    EXPECT_EQ(_Money(1.1 * 3), 3.3);
}

TEST(Numbers, ReadsAmountsAsPeopleWriteThem) {
    // With both signs present, the last one is the decimal sign. A comma alone is one if one or
    // two digits follow ("100,50"), but parts thousands before three ("1,000"), unless the number
    // starts with 0 ("0,250" is 0.25). A single dot before three digits stays a decimal sign:
    // "19.999" is cut to 19.99.
    const std::pair<const char*, double> cases[] = {{"100", 100},
                                                    {"19.999", 19.99},
                                                    {"100,50", 100.5},
                                                    {"1,000", 1000},
                                                    {"1,000.50", 1000.5},
                                                    {"1.000,50", 1000.5},
                                                    {"1,234,567", 1234567},
                                                    {"1 000,50", 1000.5},
                                                    {"1,000 ", 1000},
                                                    {"0,5", 0.5},
                                                    {"12,", 12},
                                                    {"", 0},
                                                    {"abc", 0},
                                                    {"-5", -5},
                                                    {"1,250 pesos", 1250},
                                                    {"12,50 MXN", 12.5},
                                                    {"MX$ 12.50 c/u", 12.5},
                                                    {"€12.-", 12},
                                                    {"$.50", 0.5},
                                                    {"0,250", 0.25},
                                                    {"1'250.00", 1250},
                                                    {"1.250.000", 1250000},
                                                    {"٣٤", 34},
                                                    {"۱٬۲۵۰٫۵۰ ریال", 1250.5},
                                                    {"１２．５", 12.5},
                                                    {"Coca-Cola 25", 25},
                                                    {"−5", -5}};
    for (const auto& [text, amount] : cases) EXPECT_EQ(typed_amount(text), amount) << text;
}

// A wrong guess would make somebody pay another amount.
TEST(Numbers, GuessesNoAmount) {
    // Letters that look like digits, letters stuck to the number, two numbers in one text and
    // groups of the wrong length give no amount at all. "12,50 MXN" can be read and "25MXN" can't.
    // The message reads the amount only when the check fails, that is, when there is one.
    for (const char* text :
         {"25o", "1,ooo", "o.25", "2S", "25MXN", "Bs.25", "٣٤ر", "2 x 10", "10-12", "12 50", "1,25,0",
          "1234,567", "20.38.43", "12/10/2026", "1.250 000", "1, 250", "10½"})
        EXPECT_FALSE(written_amount(text)) << text << ": " << *written_amount(text);
}

TEST(Numbers, WritesMoney) {
    // Amounts come as numbers or as texts that may already carry signs. Zeros at the end are
    // dropped (1234.50 becomes "$1,234.5"), less than a cent shows as "$0", and a minus stands
    // before the dollar sign.
    const struct {
        Value amount;
        const char* text;
    } cases[] = {
        {0, "$0"},
        {"1500", "$1,500"},
        {1234, "$1,234"},
        {1234.5, "$1,234.5"},
        {999, "$999"},
        {1234567.89, "$1,234,567.89"},
        {0.05, "$0.05"},
        {0.004, "$0"},
        {-1200, "-$1,200"},
        {"", "$0"},
        {100000, "$100,000"},
        {"$ 25", "$25"},
        {"-$1,234.50", "-$1,234.5"},
    };
    for (const auto& c : cases) EXPECT_EQ(_Currency_Format(c.amount), c.text);
    // The written form can be read back: without "$" and commas, "-$1,200" is -1200 again.
    EXPECT_EQ(_Val(_Replace(_Replace(_Currency_Format(-1200), "$", ""), ",", "")), -1200);
}

TEST(Numbers, TheSameSeedGivesTheSameSequence) {
    _RandomSeed(1);
    const double first = _Rnd(), second = _Rnd_Between(0, 360);
    // Levels and draws must look the same on every phone, so the numbers themselves are fixed.
    EXPECT_EQ(_Str(first), "0.64707913756141");
    EXPECT_EQ(second, 199);
    _RandomSeed(2);
    EXPECT_NE(_Rnd(), first);
    // Setting the seed again starts the sequence anew, so both draws repeat in their order.
    _RandomSeed(1);
    EXPECT_EQ(_Rnd(), first);
    EXPECT_EQ(_Rnd_Between(0, 360), second);
}

TEST(Numbers, RandomNumbersKeepTheirBounds) {
    _RandomSeed(7);
    std::set<double> drawn;
    for (int i = 0; i < 1000; ++i) {
        drawn.insert(_Rnd_Between(-1, 2));
        // Beginning with "0." rules out a 1, a bare 0 and a number written with an exponent.
        ASSERT_EQ(_Left(_Str(_Rnd()), 2), "0.");
    }
    // Both ends belong to the range: -1 and 2 are drawn as well as what lies between.
    EXPECT_EQ(drawn, (std::set<double>{-1, 0, 1, 2}));
    EXPECT_EQ(_Rnd_Between(1, 1), 1);
}

TEST(Numbers, CodesDoNotFollowTheSeed) {
    std::set<std::string> codes;
    for (int i = 0; i < 500; ++i) {
        // The seed is set to the same value before each code. Codes drawn from that sequence would
        // all be alike, and the set would hold one instead of 500.
        _RandomSeed(1);
        codes.insert(_RandomCod() + _RandomCod());
    }
    EXPECT_EQ(codes.size(), 500u);
    EXPECT_EQ(_RandomCod().find_first_not_of("0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ"), std::string::npos);
    EXPECT_EQ(_Random_Digits(6).size(), 6u);
    EXPECT_EQ(new_order_number().size(), 28u);
    EXPECT_EQ(_Random_Digits(600).find_first_not_of("0123456789"), std::string::npos);
}

TEST(Numbers, PadsWithZeros) {
    EXPECT_EQ(_Rset_Zero(7, 2), "07");
    EXPECT_EQ(_Rset_Zero("123", 6), "000123");
    EXPECT_EQ(_Rset_Zero(2025, 4), "2025");
    // The width is a minimum: a longer number keeps all its digits.
    EXPECT_EQ(_Rset_Zero(100, 2), "100");
}

TEST(Numbers, TicketCodesAreWrittenAsTheServerWritesThem) {
    EXPECT_EQ(_Convert_to_any_base(0, 54), "0");
    EXPECT_EQ(_Convert_to_any_base(53, 54), "r");
    // The digits run from 0-9 through A-Z to small letters. 576 is 10 * 54 + 36, and 10 is written
    // "A", 36 "a".
    EXPECT_EQ(_Convert_to_any_base(54 * 10 + 36, 54), "Aa");
    for (const double n : {0, 1, 53, 54, 99999, 1234567}) {
        EXPECT_EQ(_Convert_from_any_base(_Convert_to_any_base(n, 54), 54), n);
    }
    // "z" lies beyond the last digit of base 54, which is "r", so the text counts as 0.
    EXPECT_EQ(_Convert_from_any_base("z", 54), 0);
}

TEST(Numbers, MeasuresTheEarth) {
    EXPECT_EQ(_Geo_Distance(4.6, -74.1, 4.6, -74.1, "K"), 0);
    // One degree along the equator of a sphere with a radius of 6,371 km is 111.19 km; 180 of them
    // are half the way round.
    EXPECT_NEAR(_Geo_Distance(0, 0, 0, 1, "K"), 111.19, 0.01);
    EXPECT_NEAR(_Geo_Distance(0, 0, 0, 180, "K"), 20015, 1);
    EXPECT_NEAR(_Distance_Between_Two_Points(1, 1, 4, 5), 5, 1e-12);
    // Points are given as latitude and longitude, and the angle runs clockwise from north: 90 is
    // east, 180 south and 270 west.
    EXPECT_NEAR(_Deg(_Angle_Between_Two_Points(10, 20, 11, 20)), 0, 1e-9);
    EXPECT_NEAR(_Deg(_Angle_Between_Two_Points(0, 20, 0, 21)), 90, 1e-9);
    EXPECT_NEAR(_Deg(_Angle_Between_Two_Points(10, 20, 9, 20)), 180, 1e-9);
    EXPECT_NEAR(_Deg(_Angle_Between_Two_Points(0, 20, 0, 19)), 270, 1e-9);
    const auto [lat, lon] = _Center_Between_Two_Points(1, 2, 3, 6);
    EXPECT_EQ(lat, 2);
    EXPECT_EQ(lon, 4);
}

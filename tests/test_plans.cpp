/*
 * Checks what a plan costs on a given day, until when it lasts and how its price is shown to
 * someone choosing. A table of plans goes through terms_of, which is given the day as text and so
 * doesn't depend on today's date; a second, shorter table goes through amount_to_read.
 */
#include "screens/wallet/plans.h"

#include <gtest/gtest.h>

using namespace app;

namespace {

using Kind = PlanTerms::Kind;

TEST(Plans, CostAndLastAsTheirRuleSays) {
    const struct {
        const char* rule;
        double price, free_months;
        bool had_free_months;
        const char* day;
        Kind kind;
        // A month is charged for 30 minus the day of the month: on 28 February 2 days, 49 * 2 / 30
        // = 3.266, cut to 3.26. On the 30th and 31st nothing is left, so the full price buys the
        // whole next month.
        double charge;
        // Written with underscores, unlike day, and empty for an unbilled plan. A week from
        // 2026-12-28 ends on 2027_01_04.
        const char* expires;
        double months;
        // An empty text is found in any receipt, so such rows check nothing about it.
        const char* receipt;  // holds it
    } cases[] = {
        // Free months: from the 20th on the rest of the month comes on top.
        {"Fixed per Month", 49, 2, false, "2026-03-19", Kind::promotional, 0, "2026_05_01", 2, ""},
        {"Fixed per Month", 49, 2, false, "2026-03-20", Kind::promotional, 0, "2026_06_01", 3, ""},
        {"Fixed per Week", 49, 2, false, "2026-11-25", Kind::promotional, 0, "2027_02_01", 3, ""},
        {"Fixed per Day", 49, 24, false, "2026-12-01", Kind::promotional, 0, "2028_12_01", 24, ""},
        {"Fixed per Month", 300, 2, true, "2026-03-10", Kind::paid, 200, "2026_04_01", 0, "20 days charged"},
        // Months: the rest of one of 30 days, cut to cents; at its end a full one.
        {"Fixed per Month", 10, 0, false, "2026-03-01", Kind::paid, 9.66, "2026_04_01", 0, "Partial Plan"},
        {"Fixed per Month", 100, 0, false, "2026-12-29", Kind::paid, 3.33, "2027_01_01", 0, "1 days charged"},
        {"Fixed per Month", 49, 0, false, "2026-02-28", Kind::paid, 3.26, "2026_03_01", 0, "2 days charged"},
        {"Fixed per Month", 49, 0, false, "2026-11-30", Kind::paid, 49, "2027_01_01", 0, "Full month"},
        {"Fixed per Month", 49, 0, false, "2026-12-31", Kind::paid, 49, "2027_02_01", 0, "Full month"},
        {"Fixed per Week", 15.5, 0, false, "2026-12-28", Kind::paid, 15.5, "2027_01_04", 0, "Full week"},
        {"Fixed per Day", 4, 0, false, "2028-02-28", Kind::paid, 4, "2028_02_29", 0, "Full day"},
        {"Fixed per Day", 0, 0, false, "2026-04-30", Kind::paid, 0, "2026_05_01", 0, "Full day"},
        // All others cost nothing here, whatever they promise.
        {"", 49, 2, false, "2026-03-10", Kind::unbilled, 0, "", 0, ""},
        {"Fixed per Month|T", 49, 2, false, "2026-03-10", Kind::unbilled, 0, "", 0, ""},
    };
    for (const auto& plan : cases) {
        SCOPED_TRACE(std::string(plan.rule) + " on " + plan.day);
        const PlanTerms terms =
            terms_of({"SOS", plan.rule, plan.price, plan.free_months, false, plan.day}, plan.had_free_months);
        EXPECT_EQ(terms.kind, plan.kind);
        EXPECT_DOUBLE_EQ(terms.charge, plan.charge);
        EXPECT_EQ(terms.expires, plan.expires);
        EXPECT_EQ(terms.free_months, plan.months);
        EXPECT_NE(terms.receipt.find(plan.receipt), std::string::npos) << terms.receipt;
    }
    // Here the whole wording counts, odd spacing included: 30 - 29 leaves 1 day.
    const PlanTerms terms = terms_of({"SOS", "Fixed per Month", 49, 0, false, "2026-03-29"}, true);
    EXPECT_EQ(terms.receipt, "Partial Plan Payment, 1 days charged ,Business Plan:SOS");
}

TEST(Plans, TellWhatTheyCostForWhoComparesThem) {
    // Percentages are stored as fractions. 0.07 * 100 is slightly more than 7 in floating point,
    // so the amount must be rounded before it reads "7%".
    const struct {
        const char* rule;
        double price;
        const char* amount;
    } cases[] = {{"Fixed per Month", 390, "390"},
                 {"Fixed per Transaction", 6, "6"},
                 {"% per Transaction", 0.07, "7%"},
                 {"% per Transaction", 0.125, "12.5%"}};
    for (const auto& plan : cases)
        EXPECT_NE(amount_to_read({"SOS", plan.rule, plan.price}).find(plan.amount), std::string::npos)
            << plan.rule << " " << plan.price;
    // Without a rule or without a price there is nothing to read.
    EXPECT_EQ(amount_to_read({"SOS", "", 49}), "");
    EXPECT_EQ(amount_to_read({"SOS", "Fixed per Month", 0}), "");
}

}  // namespace

/*
 * Turns rows of plans into Plan values, works out what a plan costs and until when it lasts if it
 * is taken today, and sends the purchase down the road of pay(). A row goes through plan_of(), its
 * plan through terms_of(), and the same terms then go to check_plan_payment() and take_plan(). One
 * table of rules decides which plans are billed by period; a plan whose rule isn't in it comes out
 * unbilled. Apart from that path, a listener to bookings asks anew for the user's SOS cover and
 * plan.
 */
#include "screens/wallet/plans.h"

#include <algorithm>

#include "app/display/dialogs.h"
#include "app/display/timers.h"
#include "app/display/visit.h"
#include "app/platform/geofences.h"
#include "app/platform/settings.h"
#include "app/values/at_start.h"
#include "app/values/dates.h"
#include "app/values/dictionary.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/text.h"
#include "plans.sql.h"
#include "screens/wallet/payment_rules.h"
#include "screens/wallet/payments.h"
#include "screens/wallet/sos_plan.h"
#include "screens/wallet/wallet.h"

namespace app {
namespace {

std::string written(double year, double month, double day) {
    return _Rset_Zero(year, 4) + "_" + _Rset_Zero(month, 2) + "_" + _Rset_Zero(day, 2);
}

// Counts months from zero, so that dividing by 12 gives the years to add: one month on from
// 2026_12_15 makes 12, hence year 2026 + 1 and month 0 + 1, 2027_01_01.
std::string first_of_month(const std::string& day, double months_on) {
    const double months = _Month(day) - 1 + months_on;
    return written(_Year(day) + _Int(months / 12), _Mod(months, 12) + 1, 1);
}

std::string days_after(const std::string& day, double days) {
    const std::string end = _Date_Add_Days(day, days);
    return written(_Year(end), _Month(end), _Day(end));
}

// The plan's name comes last, so a text over the limit loses the end of the name first and keeps
// the period.
std::string receipt_of(const Plan& plan, const std::string& kind, const std::string& period) {
    constexpr double longest = 250;
    return _Left(_Word(kind) + ", " + period + " ," + _Word("Business Plan:") + plan.name, longest);
}

PlanTerms paid(double charge, const std::string& expires, const std::string& receipt) {
    return {PlanTerms::Kind::paid, _Money(charge), expires, 0, receipt};
}

PlanTerms full_period(const Plan& plan, const std::string& expires, const char* period) {
    return paid(plan.price, expires, receipt_of(plan, "Plan Payment", _Word(period)));
}

// Charges the days left after today in a month of 30 and ends on the first of the next month. A
// plan of 390 taken on the 10th costs 390 / 30 * 20 = 260.
PlanTerms month(const Plan& plan, const std::string& day) {
    constexpr double days_of_month = 30;
    // The 31st counts as the 30th; without the cap it would leave -1 day and a negative charge.
    const double days = days_of_month - std::min(_Day(day), days_of_month);
    // On the 30th and 31st no day is left to charge, so the whole next month is paid at once:
    // taken on 2026_01_31, the plan ends on 2026_03_01.
    if (days == 0) return full_period(plan, first_of_month(day, 2), "Full month charged");
    return paid(plan.price / days_of_month * days, first_of_month(day, 1),
                receipt_of(plan, "Partial Plan Payment", _Str(days) + " " + _Word("days charged")));
}

PlanTerms week(const Plan& plan, const std::string& day) {
    return full_period(plan, days_after(day, 7), "Full week charged");
}

PlanTerms one_day(const Plan& plan, const std::string& day) {
    return full_period(plan, days_after(day, 1), "Full day charged");
}

struct Rule {
    const char* name;
    PlanTerms (*terms)(const Plan&, const std::string& day);
};
// The names must equal the rule of a plan to the letter. is_paid_by_period() and terms_of() both
// read this table, so a rule added here gets its price shown and its terms worked out together.
constexpr Rule rules[] = {{"Fixed per Month", month}, {"Fixed per Week", week}, {"Fixed per Day", one_day}};

bool is_paid_by_period(const Plan& plan) {
    return std::any_of(std::begin(rules), std::end(rules),
                       [&plan](const Rule& rule) { return plan.rule == rule.name; });
}

// One free month taken on 2026_01_19 ends on 2026_02_01; taken a day later it becomes 2 months and
// ends on 2026_03_01. The raised number goes into the terms, so the user is told 2.
PlanTerms promotion(const Plan& plan, const std::string& day) {
    constexpr double late_in_month = 20;  // the rest of the month comes on top
    const double months = plan.free_months + (_Day(day) >= late_in_month ? 1 : 0);
    return {PlanTerms::Kind::promotional, 0, first_of_month(day, months), months, ""};
}

std::string amount_in_list(const Row& row) { return amount_to_read(plan_of(row)); }
std::string rule_in_list(const Row& row) {
    return amount_in_list(row).empty() ? "" : _Word(plan_of(row).rule);
}

void tell_later(double ms, const std::string& text) {
    _Timer_Create(anywhere, ms, [text] { _Flying_Box(text); });
}

void tell_plan(const PlanHolder& holder, const Plan& plan, const PlanTerms& terms) {
    std::string text = _Word("Plan") + " " + plan.name;
    if (!terms.expires.empty())
        text += "\n" + _Word("The plan will expire on {day}", {{"day", day_to_read(terms.expires)}});
    // Compares the text; == between two char pointers would compare addresses.
    const bool is_own = std::string_view(holder.kind) == "user";
    if (plan.has_sos && !is_own &&
        terms.kind != PlanTerms::Kind::promotional)  // it takes the own one's place
        text += "\n" + captioned(_Word("Plan SOS"), plan.name);
    if (terms.kind == PlanTerms::Kind::promotional)
        text += "\n\n" +
                captioned(_Word("Promotional Period:"),
                          _Word(terms.free_months == 1 ? "1 month" : "{amount} months",
                                {{"amount", _Str(terms.free_months)}})) +
                "\n" + price_to_read(plan);
    tell_later(holder.notice_ms, text);
    if (terms.kind == PlanTerms::Kind::paid)
        tell_later(holder.charge_ms, _Word("The plan has been charged to your wallet, top up your wallet to "
                                           "replenish any outstanding amounts."));
}

// A plan may cover its user with the SOS service, or no longer.
void renew_cover(double, const Row& booking) {
    // Bookings of other things are heard here too; PLAN_NAME marks those of plans. The user of the
    // booking is ignored: both questions are about UserID, who is signed in now and may be
    // somebody else.
    if (!booking.has("PLAN_NAME")) return;
    Get_Alerta_SOS_Status(UserID, _Current_Alert_SOS_Status, "label_hello_active_plan");
    Get_User_Plan_Information();
}
// Registered apart from take_plan(), so that the answer to a plan taken in an earlier run is heard
// as well.
const AtStart renews_cover{[] { on_booked(renew_cover); }};

// These words go to the server as `terms` of the booking, so a changed one has to change in its
// statement too.
const char* name_of(PlanTerms::Kind kind) {
    if (kind == PlanTerms::Kind::unbilled) return "unbilled";
    return kind == PlanTerms::Kind::paid ? "paid" : "promotional";
}

}  // namespace

// The list counts from 1: parts[1] is the year. An empty date never gets as far as the parts.
std::string day_to_read(const std::string& expires) {
    const List parts = _String_to_Table(expires, "_");
    return expires.empty() ? "" : parts[3] + "/" + parts[2] + "/" + parts[1];
}

std::string zone_of_plans() {
    const std::string here = work_zone();
    return is_money_of_wallet(here) ? here : _Current_UserPay_Geofence;
}

Picker list_of_plans(const char* name, const char* title, const Statement& rows) {
    const Picker plans = {
        .name = name,
        .title = title,
        .rows = rows,
        .lines = {{{"PLAN_NAME"}},
                  {{.name = "COMMISSION_TYPE", .share = 2, .made_of = rule_in_list},
                   {.name = "APP_COMMISSION", .align = engine::Align::right, .made_of = amount_in_list}},
                  {{"PLAN_DESCRIPTION1"}},
                  {{"PLAN_DESCRIPTION2"}}},
        .nothing = "There are no plans for your area yet.",
        .note =
            {"We have different type of business plans. Please select the one that fits better for you. If "
             "you want more information about our plans contact us.",
             "Plans based on percentage means that we take a small portion of every payement you receive.",
             "Plans based on a monthly payment means that we charge a fixed amount of money per month. No "
             "commisions."},
        .picture = "Backgrounds/Business_Plans.png"};
    return plans;
}

// The values stand in the order of Plan's fields; a field moved there has to move here. "Fixed per
// Month|T" gives the rule "Fixed per Month" and has_sos true.
Plan plan_of(const Row& row) {
    const std::string rule = row["COMMISSION_TYPE"];
    return {row["PLAN_NAME"],
            _Pick_Value_C(rule, 1, "|"),
            _Val(row["APP_COMMISSION"]),
            _Val(row["GRACE_PERIOD_MONTH"]),
            _Pick_Value_C(rule, 2, "|") == "T",
            row["TODAY"],
            row["PLAN_ID"]};
}

std::string price_to_read(const Plan& plan) {
    return is_paid_by_period(plan) ? captioned(_Word(plan.rule), _Currency_Format(plan.price)) : "";
}

// A share of 0.15 reads "15%". A rule unknown here gives "" even with a price, and rule_in_list()
// then hides the rule as well.
std::string amount_to_read(const Plan& plan) {
    if (plan.price == 0) return "";
    if (plan.rule == "% per Transaction") return _Str(_Money(plan.price * 100)) + "%";
    const bool is_money = is_paid_by_period(plan) || plan.rule == "Fixed per Transaction";
    return is_money ? _Currency_Format(plan.price) : "";
}

// Free months count only for rules of the table; a plan per transaction stays unbilled, with no
// charge and no end, whatever its free_months.
PlanTerms terms_of(const Plan& plan, bool had_free_months) {
    for (const Rule& rule : rules) {
        if (plan.rule != rule.name) continue;
        return plan.free_months != 0 && !had_free_months ? promotion(plan, plan.today)
                                                         : rule.terms(plan, plan.today);
    }
    return {};
}

// can_begin_payment() tells the user itself, so its refusal adds no message. Terms without a
// charge skip only the balance, since take_plan() sends them through pay() too.
void check_plan_payment(const PlanTerms& terms, std::function<void()> next, std::function<void()> refused) {
    if (!can_begin_payment("")) return refused();
    if (terms.kind != PlanTerms::Kind::paid) return next();
    // Copies the charge, because the terms are only a reference and may be gone when the balance
    // arrives.
    const auto known = [charge = terms.charge, next, refused] {
        // Compared in cents, so that a balance equal to the charge is enough despite the rounding
        // of doubles.
        if (_Cents(charge) <= _Cents(_Wallet_Current_Balance)) return next();
        refused();
        _Msgbox("", _Word("You don`t have enough balance in your wallet to get a new plan. Please recharge "
                          "your wallet and try again."));
    };
    const auto unknown = [refused] {
        refused();
        network_error();
    };
    _Get_Wallet_Balance("", known, unknown);
}

// PID is who pays, UID who or what gets the plan. The callback copies its arguments for a late
// answer, but of holder.kind only the pointer: the text must outlive the answer, as a literal
// does.
void take_plan(const PlanHolder& holder, const Plan& plan, const PlanTerms& terms,
               std::function<void(const PaymentEnd&)> on_end) {
    // No card_total is set, so no card is charged. `about` joins kind and id: while a plan for
    // vehicle 12 is on its way, no second one is paid for it, but one for vehicle 13 can be.
    pay({.booking = sql::take_plan,
         .values = {{"GeoF", holder.zone},
                    {"PID", UserID},
                    {"kind", holder.kind},
                    {"UID", holder.id},
                    {"terms", name_of(terms.kind)},
                    {"plan_id", plan.id},
                    {"plan", plan.name},
                    {"rule", plan.rule},
                    {"price", plan.price},
                    {"PD", terms.receipt},
                    {"Am", terms.charge},
                    {"EXP", terms.expires}},
         .about = std::string("plan of ") + holder.kind + " " + _Str(holder.id)},
        [=](const PaymentEnd& end) {
            on_end(end);
            // An end in_wallet is booked too but brings no plan, hence is_done() and not
            // is_booked().
            if (end.is_done() && !visit_is_over()) tell_plan(holder, plan, terms);
        });
}

}  // namespace app

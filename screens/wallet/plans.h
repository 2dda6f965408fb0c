#pragma once
#include <functional>
#include <string>

#include "app/platform/picker.h"
#include "screens/wallet/payments.h"

// Plans of users, vehicles and businesses: what taking one costs on a given day, how long it then lasts, and
// how it is taken.
namespace app {

struct Plan {
    std::string name;
    // "Fixed per Month", "Fixed per Week", "Fixed per Day"; all others cost nothing when they are taken.
    // "% per Transaction" and "Fixed per Transaction" take their part of each sale or trip.
    std::string rule;
    double price = 0;        // of one period or transaction; a share is a fraction
    double free_months = 0;  // before the first payment, for a user who has never had any
    bool has_sos = false;    // it covers its owner with the SOS service
    std::string today =
        {};  // the server's day: what a plan costs and how long it lasts depends on no phone's clock
    // Areas and types of business have plans of one name, with other terms. "": the server tells none.
    std::string id = {};
};
// Users and drivers are offered those of the place where they are. Where that has another money than their
// wallet, it is their own zone's.
std::string zone_of_plans();
// The list to pick one from, and what a row of it says. COMMISSION_TYPE may end in "|T" for the service.
Picker list_of_plans(const char* name, const char* title, const Statement& rows);
Plan plan_of(const Row& row);

struct PlanTerms {
    enum class Kind { unbilled, promotional, paid } kind = Kind::unbilled;
    double charge = 0;
    std::string expires;     // "2027_02_01"; "" for a plan without an end
    double free_months = 0;  // of a promotional one
    std::string receipt;     // what the payment is for
};
std::string day_to_read(const std::string& expires);  // "01/02/2027"
// "Fixed per Month: $390", which free months hide; "" for a plan that costs nothing by itself.
std::string price_to_read(const Plan&);
// What the rule of a plan asks for: "$390", "15%"; "" for a plan that costs nothing at all.
std::string amount_to_read(const Plan&);
// Of a plan that is taken today. Months have 30 days; the day itself counts as used.
PlanTerms terms_of(const Plan&, bool had_free_months);

// Goes on if the wallet can pay for it. Otherwise the user is told and `refused` is called: ask before
// anything is saved.
void check_plan_payment(const PlanTerms&, std::function<void()> next, std::function<void()> refused);

struct PlanHolder {
    const char* kind;  // of its plans: "user", "vehicle", "business" or "advertisement"
    double id = 0;
    std::string zone;      // where the payment belongs
    double notice_ms = 0;  // until the user is told of the plan,
    double charge_ms = 0;  // and of the charge
};
// On the road of all payments (see pay()). The former plan is in force until the server has booked the new
// one, by its own rules (Plan_Is_Taken in server/sql/rules.sql). Then the user is told of it on whatever
// screen he is.
void take_plan(const PlanHolder&, const Plan&, const PlanTerms&,
               std::function<void(const PaymentEnd&)> on_end);

}  // namespace app

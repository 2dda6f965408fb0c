/*
 * Lets a form's record change its plan in three steps: a pick shows the terms, check() asks
 * whether they can be paid before the record is saved, and taking() takes the plan afterwards.
 * show_terms() leaves the picked plan in plan_, and check() fixes its terms in terms_, so taking()
 * relies on both having run. Each step first asks is_another(), and an unchanged plan goes through
 * without payment.
 */
#include "screens/wallet/form_plan.h"

#include "app/display/visit.h"
#include "app/values/numbers.h"
#include "screens/wallet/payments.h"
#include "screens/wallet/plans.h"

namespace app {

static constexpr const char *id = "PLAN_ID", *name = "PLAN_NAME",
                            *expires = "PLAN_COVERAGE_EXPIRES_YYYY_MM_DD";

FormPlan::FormPlan(Form& form, Parts parts) : form_(form), parts_(std::move(parts)) {}

FormField FormPlan::field() {
    return {name, "Plan Name", FieldKind::choice,
            Choice{.list = parts_.plans,
                   .among = parts_.among,
                   .takes = {{name, name}, {id, id}},
                   .after = parts_.after,
                   .on_pick = [this](const Row& row) { show_terms(row); }}};
}

FormField FormPlan::id_field() { return {id, "", FieldKind::hidden}; }
FormField FormPlan::expiry_field() { return {expires, "Plan Expiration", FieldKind::fixed}; }

// Anything but "F", an empty value included, counts as having had them.
bool FormPlan::had_free_months() const { return form_.was("HAD_GRACE_PERIOD") != "F"; }

// Where the server tells no id, the name decides.
bool FormPlan::is_another() const {
    // A plan of the same name still counts as another if its id is 7 where the record had 4.
    const std::string picked = form_[id], had = form_.was(id);
    return form_[name] != form_.was(name) || (!picked.empty() && !had.empty() && picked != had);
}

// Shows what the picked plan costs and until when it lasts. If it begins with free months, it shows what it
// costs after them.
void FormPlan::show_terms(const Row& row) {
    // Back at the old plan, its former expiry is shown again. plan_ keeps the last other pick,
    // which does no harm as check() and taking() ask is_another() before they use it.
    if (!is_another()) return form_.set(expires, form_.was(expires));
    plan_ = plan_of(row);
    const PlanTerms terms = terms_of(plan_, had_free_months());
    const bool is_free_first = terms.kind == PlanTerms::Kind::promotional;
    const std::string charge = is_free_first      ? " · " + price_to_read(plan_)
                               : terms.charge > 0 ? " (" + _Currency_Format(terms.charge) + ")"
                                                  : "";
    form_.set(expires, day_to_read(terms.expires) + charge);
}

void FormPlan::check(std::function<void()> save) {
    if (!is_another()) return save();
    terms_ = terms_of(plan_, had_free_months());
    check_plan_payment(terms_, std::move(save), [this] { form_.go_on(); });
}

std::function<void()> FormPlan::taking() {
    if (!is_another()) return parts_.leave;
    PlanHolder holder = parts_.holder();
    const bool is_paid = terms_.kind == PlanTerms::Kind::paid,
               is_promotional = terms_.kind == PlanTerms::Kind::promotional;
    holder.notice_ms = is_paid ? parts_.paid_ms : is_promotional ? parts_.promotional_ms : parts_.unbilled_ms;
    holder.charge_ms = parts_.charged_ms;
    Attempt saving;
    saving.begin();
    const auto taken = [this, saving](const PaymentEnd& end) {
        // Everything else is saved: he goes on with another plan, or with the old one.
        if (saving.goes_on()) end.how == PaymentEnd::How::refused ? form_.go_on() : parts_.leave();
        if (!end.is_done()) tell_payment(end);
    };
    // Plan and terms are copied into the function, so that a later pick in the form can't change
    // what is being taken.
    return
        [=, plan = plan_, terms = terms_] { whatever_shows([&] { take_plan(holder, plan, terms, taken); }); };
}

}  // namespace app

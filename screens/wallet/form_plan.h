#pragma once
#include <functional>
#include <vector>

#include "app/platform/form.h"
#include "screens/wallet/plans.h"

// The plan of the record that a form shows. It is picked there and paid for once the form is saved; until
// then the former plan is in force.
//
//     static FormPlan plan(form, {.plans = &Vehicle_Plans, .among = of_zone, .holder = vehicle, .leave =
//     leave});
//     ... .fields = {plan.field(), FormPlan::id_field(), FormPlan::expiry_field()},
//         .before_save = [](auto save) { plan.check(save); },
//         .after_save = [] { return plan.taking(); }
//
// The record has PLAN_ID and PLAN_NAME as long as it is in force, PLAN_COVERAGE_EXPIRES_YYYY_MM_DD as people
// read it, and HAD_GRACE_PERIOD.
namespace app {

class FormPlan {
  public:
    struct Parts {
        const Picker* plans;
        std::function<Parameters()> among;   // the values of their statement
        std::function<PlanHolder()> holder;  // the one who takes it; after these times he is told:
        double promotional_ms = 1500, paid_ms = 1500, charged_ms = 12000, unbilled_ms = 500;
        std::function<void()> leave;
        const char* after = "";  // the choice that must be made before
    };
    FormPlan(Form&, Parts);
    FormPlan(const FormPlan&) = delete;

    FormField field();
    static FormField id_field();
    static FormField expiry_field();

    bool is_another() const;  // than the one in force, whose name it may have
    // Calls `save` if the wallet can pay for another plan. Otherwise the user is told, and nothing is saved.
    void check(std::function<void()> save);
    // Takes it as it was when the record was sent, and leaves; the user stays in the form if it is refused.
    // If he has left meanwhile, he has his plan all the same.
    std::function<void()> taking();

  private:
    bool had_free_months() const;
    void show_terms(const Row&);

    Form& form_;
    Parts parts_;
    Plan plan_;
    PlanTerms terms_;  // fixed when the user saves
};

}  // namespace app

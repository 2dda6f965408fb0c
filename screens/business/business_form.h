#pragma once
#include <functional>
#include <string>
#include <vector>

#include "app/platform/form.h"
#include "app/values/place.h"
#include "screens/wallet/form_plan.h"

// The editor of a business: what it is, where it is, its plan and its pictures. A store and a business that
// only advertises have one each, which tells what differs.
namespace app {

class BusinessForm {
  public:
    struct Parts {
        const char* name;                  // see Form
        const char *title_of_new, *title;  // in English
        const char *save_icon, *cancel_icon;
        const char* plans;                               // the kind of its plans
        Statement types;                                 // of businesses; gets the work zone
        std::vector<FormField> fields;                   // that follow those that both have
        Statement save;                                  // answers BUSINESS_NAME and PHONE
        std::function<void(Form&)> tidy = [](Form&) {};  // before that
        std::function<void(const Form&, const Row&)> on_saved = [](const Form&, const Row&) {};
    };
    explicit BusinessForm(Parts);
    BusinessForm(const BusinessForm&) = delete;  // it is known to its fields

    void create();
    void open();  // with the record that is edited

  private:
    std::vector<FormField> fields();
    Place place() const;
    std::string zone() const;
    PlanHolder holder() const;
    Parameters plans_offered();
    void forget_plan_of_another_zone();
    bool has_moved() const;
    bool has_left_all_zones() const;
    void check_money(const std::function<void()>& next);
    std::string slip_in_plan();
    void check(const std::function<void()>& save);

    Parts parts_;
    Picker types_;
    Form form_;
    FormPlan plan_;
    std::string zone_of_plans_;  // that were offered last
    bool is_place_reviewed_ = false;
};

}  // namespace app

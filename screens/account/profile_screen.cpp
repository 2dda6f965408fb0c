// The user's profile: plan, SOS code, name, address and place of residence.
#include "screens/account/profile_screen.h"

#include "app/platform/runtime.h"
#include "profile_screen.sql.h"
#include "screens/friends/panic.h"
#include "screens/wallet/form_plan.h"
#include "screens/wallet/plans.h"
#include "screens/wallet/sos_plan.h"

namespace app {
namespace profile_screen {

static Form form;

static void leave() { go_back(screens::account); }

// ---- places

static Parameters of_country() { return {{"_parameter__User_Current_Country", form["COUNTRY"]}}; }
static Parameters of_state() {
    return {{"_parameter__User_Current_Country", form["COUNTRY"]},
            {"_parameter__User_Current_State", form["STATE"]}};
}

static const Picker User_Countries = {
    .name = "User_Countries",
    .title = "Select Country",
    .rows = sql::countries,
    .lines = {{{"COUNTRY"}}},
    .nothing = "We don`t have records of any country starting with that letter. Please contact us to verify.",
    .note = {"Pick your country.",
             "If your country is not in the list try searching in another letter, for example to search for "
             "Dominican Republic you can try searching with the letter 'D'"},
    .picture = "Backgrounds/Flags.jpg",
    .letter_title = "Select the first letter of Country",
    .letter = "_parameter__Country_Selected_Letter"};

static const Picker User_States = {
    .name = "User_States",
    .title = "Select State",
    .rows = sql::states,
    .lines = {{{"STATE"}}},
    .nothing = "We don`t have records of any state starting with that letter. Please contact us to verify.",
    .note = {"Pick your state.",
             "If your state is not in the list try searching in another letter, for example to search for "
             "Dominican Republic you can try searching with the letter 'D'"},
    .picture = "Backgrounds/Flags.jpg",
    .letter_title = "Select the first letter of State",
    .letter = "_parameter__State_Selected_Letter"};

static const Picker User_Cities = {
    .name = "User_Cities",
    .title = "Select City",
    .rows = sql::cities,
    .lines = {{{"CITY"}}},
    .nothing = "We don`t have records of any city starting with that letter. Please contact us to verify.",
    .note = {"Pick your city.",
             "If your city is not in the list try searching in another letter, for example to search for "
             "Dominican Republic you can try searching with the letter 'D'"},
    .picture = "Backgrounds/Flags.jpg",
    .letter_title = "Select the first letter of City",
    .letter = "_parameter__City_Selected_Letter"};

// ---- the plan

static Parameters of_zone() {
    return {{"_parameter__Current_Profile_GeoFence", _Current_Profile_GeoFence},
            {"_parameter_UserID", UserID}};
}

static const Picker User_Plans = list_of_plans("User_Plans", "Select User Plan", sql::user_plans);

static PlanHolder user() { return {.kind = "user", .id = UserID, .zone = _Current_UserPay_Geofence}; }

static FormPlan plan(
    form, {.plans = &User_Plans, .among = of_zone, .holder = user, .promotional_ms = 500, .leave = leave});

// ---- the form

static std::string slip_in_code(const std::string& typed) {
    constexpr double shortest_code = 3;
    if (_Len(_Trim(typed)) >= shortest_code) return "";
    return _Word(
        "The Panic SOS code is mandatory and it must have at least three numbers. Please try "
        "again.");
}

// While an alert runs, raised by whatever phone, a note stands in place of the code.
static void show_code(bool alert_runs) {
    alert_runs |= sos_code_is_closed();
    form.show("PANIC_BUTTON_SECURITY_CODE", _SOS_System && !alert_runs);
    form.show("SOS_CODE_STAYS", _SOS_System && alert_runs);
}

static void Update_Completed(const Row& profile) {
    _User_Full_Name = profile["FULL_NAME"];
    if (!profile.is("PANIC_ACTIVE"))
        _Current_User_Panic_Button_Security_Code = profile["PANIC_BUTTON_SECURITY_CODE"];
    else if (form.is_changed("PANIC_BUTTON_SECURITY_CODE"))  // before the alert
        _Msgbox(anywhere, "", _Word(sos_code_stays));
}

static std::vector<FormField> fields() {
    const Choice country{.list = &User_Countries,
                         .takes = {{"COUNTRY", "COUNTRY"}, {"COUNTRY_CODE2", "COUNTRY2"}},
                         .clears = {"STATE", "CITY"}};
    const Choice state{.list = &User_States,
                       .among = of_country,
                       .takes = {{"STATE", "STATE"}},
                       .after = "COUNTRY",
                       .clears = {"CITY"}};
    const Choice city{.list = &User_Cities, .among = of_state, .takes = {{"CITY", "CITY"}}, .after = "STATE"};
    constexpr const char* needed = "Country, State and City are mandatory !";
    FormField plan_name = plan.field();
    plan_name.caption = "Plan";
    return {
        plan_name,
        FormPlan::id_field(),
        FormPlan::expiry_field(),
        {.column = "PANIC_BUTTON_SECURITY_CODE",
         .caption = "SOS code 911",
         .kind = FieldKind::number,
         .slip = slip_in_code},
        {.column = "SOS_CODE_STAYS",
         .caption = "SOS code 911",
         .kind = FieldKind::heading,
         .note = sos_code_stays},
        {"FIRST_NAME", "First Name", FieldKind::words},
        {"LAST_NAME", "Last Name"},
        {"ADDRESS", "My Address"},
        {"ADDRESS2", "Apt."},
        {.column = "COUNTRY",
         .caption = "Country",
         .kind = FieldKind::choice,
         .choice = country,
         .needed = needed},
        {.column = "STATE", .caption = "State", .kind = FieldKind::choice, .choice = state, .needed = needed},
        {.column = "CITY", .caption = "City", .kind = FieldKind::choice, .choice = city, .needed = needed},
        {"COUNTRY_CODE2", "", FieldKind::hidden}};
}

static void create() {
    form.create({.name = "User_Profile",
                 .title = "Profile",
                 .save_icon = "save_edit_profile",
                 .cancel_icon = "cancel_edit_profile",
                 .fields = fields(),
                 .read = sql::profile,
                 .save = sql::save_profile,
                 .leave = leave,
                 .on_read = [](const Row& profile) { show_code(profile.is("PANIC_ACTIVE")); },
                 .before_save = [](const auto& save) { plan.check(save); },
                 .on_saved = Update_Completed,
                 .after_save = [] { return plan.taking(); },
                 .read_error = "There was an error retrieving your profile data, please check your internet "
                               "connection and try again",
                 .save_error = "There was an error updating your profile data, please check your internet "
                               "connection and try again"});
    on_panic_change([] {
        if (panic_state() != PanicState::none) show_code(true);  // the end shows it at the next visit
    });
}

static void form30_Portrait_scene_beforeLoad() {
    _Current_Profile_GeoFence = zone_of_plans();
    show_code(false);
    form.open(UserID);
}

static const Screen screen{
    {.number = 30, .create = create, .before_load = form30_Portrait_scene_beforeLoad, .back = leave}};

}  // namespace profile_screen

void Load_Profile_Data() { _Goto(screens::profile); }

}  // namespace app

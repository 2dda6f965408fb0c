#include "screens/business/business_form.h"

#include "app/platform/runtime.h"
#include "app/platform/settings.h"
#include "business_form.sql.h"
#include "engine/letters.h"
#include "screens/business/business_map.h"
#include "screens/business/records.h"
#include "screens/wallet/form_plan.h"
#include "screens/wallet/payment_rules.h"
#include "screens/wallet/plans.h"
#include "screens/wallet/wallet.h"

namespace app {
namespace {

constexpr const char *type = "BUSINESS_TYPE_CODE1", *category = "BUSINESS_CATEGORY_CODE1",
                     *plan = "PLAN_NAME", *expiry = "PLAN_COVERAGE_EXPIRES_YYYY_MM_DD",
                     *latitude = "LATITUDE", *longitude = "LONGITUDE", *map_button = "MAP_NO_DB";

// ---- what is picked

const Picker Business_Types = {
    .name = "Business_Types",
    .title = "Select Business Type",
    .lines = {{{"BUSINESS_TYPE"}}},
    .nothing = "There are no types of businesses for your area yet.",
    .note =
        {"We have several business types. Please select the one that fits better for you. If you want more "
         "information about our business types contact us."},
    .picture = "Backgrounds/MyBusinesses.png"};

const Picker Business_Categories = {
    .name = "Business_Categories",
    .title = "Select Business Category",
    .rows = sql::business_categories,
    .lines = {{{"BUSINESS_CATEGORY"}}},
    .nothing = "There are no categories of this type yet.",
    .note =
        {"We have several business categories. Please select the one that fits better for you. If you want "
         "more information about our categories contact us."},
    .picture = "Backgrounds/MyBusinesses.png"};

const Picker Business_Plans = list_of_plans("Business_Plans", "Select Business Plan", sql::business_plans);

void tell_of_business(const Row& saved) {
    const std::string name = saved["BUSINESS_NAME"], phone = saved["PHONE"];
    tell_staff({.system = _W_New_Business_Added,
                .phone = _Whatsapp_New_Business,
                .name = _W_New_Business_Added_T,
                .what = "negocio",
                .details = " phone " + phone + " nombre " + name,
                .purpose = "Notify admin about Business Added or Updated",
                .email = _Email_New_Business,
                .values = {{"PHONE", phone}, {"NOMBRE", name}}});
    tell_of_approval(saved, name,
                     "We are checking your business. As soon as it is approved, customers can find it.");
}

}  // namespace

BusinessForm::BusinessForm(Parts parts)
    : parts_(std::move(parts)),
      plan_(form_, {.plans = &Business_Plans,
                    .among = [this] { return plans_offered(); },
                    .holder = [this] { return holder(); },
                    .paid_ms = 2000,
                    .charged_ms = 4000,
                    .leave = leave_saved,
                    .after = type}) {}

// ---- where it is, and what is offered there

// As everybody reads it, also where people write a decimal comma; "" for what is no such number.
static std::string coordinate(const std::string& typed, double most) {
    const std::string text = _Replace(_Trim(engine::plain_figures(typed)), ",", ".");
    const bool is_number = text.find_first_not_of(".0123456789", text.starts_with('-')) == text.npos &&
                           text.find('.') == text.rfind('.') && _Val(text) != 0;
    return is_number && _Abs(_Val(text)) <= most ? text : "";
}

static bool has_position(const Place& place) { return !place.latitude.empty() && !place.longitude.empty(); }

Place BusinessForm::place() const {
    return {.latitude = coordinate(form_[latitude], 90), .longitude = coordinate(form_[longitude], 180)};
}
std::string BusinessForm::zone() const { return work_zone(place().lat(), place().lon()); }

PlanHolder BusinessForm::holder() const {
    return {.kind = parts_.plans, .id = _Val(edited.id), .zone = zone()};
}

Parameters BusinessForm::plans_offered() {
    forget_plan_of_another_zone();
    zone_of_plans_ = zone();
    if (is_default_place(place()))
        _Msgbox("", _Word("To offer you a business plan, select the location of your business in the Map"));
    return {{"_parameter__Current_Business_GeoFence", zone_of_plans_},
            {"_parameter__Current_Business_Type", form_[type]},
            {"kind", parts_.plans}};
}

// The plan in force moves with the business. A slip in its position is told first, and costs no choice.
void BusinessForm::forget_plan_of_another_zone() {
    if (!plan_.is_another() || !has_position(place()) || zone() == zone_of_plans_) return;
    form_.set(plan, "");
    form_.set(expiry, "");
}

// ---- saving

// A business whose plan has run out rests, and its owner keeps its data right all the same.
std::string BusinessForm::slip_in_plan() {
    forget_plan_of_another_zone();  // the place may have been typed
    const bool may_rest = !edited.is_new && form_.was(plan).empty();
    return form_.is_empty(plan) && !may_rest
               ? _Word("You must select a business plan to create a new business!")
               : "";
}

static std::string slip_in_phone(const Form& form, const std::string& typed) {
    return typed == form.was("PHONE") || _Len(full_number(typed)) >= shortest_number
               ? ""
               : _Word("Phone Number must contain at least 10 digits.");
}

bool BusinessForm::has_moved() const { return form_.is_changed(latitude) || form_.is_changed(longitude); }

// A forgotten sign puts a store into the sea, where no plan is offered either.
bool BusinessForm::has_left_all_zones() const { return has_moved() && zone().empty(); }

// Where it sells in another money, its owner would earn wrong amounts.
void BusinessForm::check_money(const std::function<void()>& next) {
    if (!has_moved()) return next();
    const auto known = [this, next] {
        if (is_money_of_wallet(zone())) return next();
        form_.go_on();
        form_.complain(map_button, _Word("This wallet is kept in another currency."),
                       _Word("Business Location"));
    };
    const auto unknown = [this] {
        form_.go_on();
        network_error();
    };
    const auto ask_wallet = [=] { _Get_Wallet_Balance("", unless_left(known), unless_left(unknown)); };
    know_settings_of(zone(), unless_left(ask_wallet), unless_left(unknown));
}

void BusinessForm::check(const std::function<void()>& save) {
    const Place here = place();
    if ((edited.is_new && !is_place_reviewed_) || !has_position(here) || has_left_all_zones()) {
        form_.go_on();
        return form_.complain(map_button,
                              _Word("Please verify the position of your business touching the button MAP"),
                              _Word("Business Location"));
    }
    form_.correct(latitude, here.latitude);
    form_.correct(longitude, here.longitude);
    form_.correct("PHONE", full_number(form_["PHONE"]));
    parts_.tidy(form_);
    check_money([this, save] { plan_.check(save); });
}

// ---- the form

std::vector<FormField> BusinessForm::fields() {
    const Choice of_type{.list = &types_,
                         .name = "BUSINESS_TYPE",
                         .among =
                             [this] {
                                 return Parameters{{"_parameter__Current_Business_GeoFence", zone()}};
                             },
                         .takes = {{type, "BUSINESS_CODE"}},
                         .clears = {category, plan, expiry}};
    const Choice of_category{
        .list = &Business_Categories,
        .name = "BUSINESS_CATEGORY",
        .among =
            [this] {
                return Parameters{{"_parameter_Type_to_Search", form_[type]}};
            },
        .takes = {{category, "BUSINESS_CATEGORY_CODE"}},
        .obstacle =
            [this] {
                return form_.is_empty(type)
                           ? _Word("You must select a business`s type to select a business`s category!")
                           : "";
            }};
    const auto choose_place = [this] {
        is_place_reviewed_ = true;
        const Place before{.latitude = form_.was(latitude), .longitude = form_.was(longitude)};
        choose_business_place(has_position(place()) ? place() : before, [this](const Place& chosen) {
            form_.set(latitude, chosen.latitude);
            form_.set(longitude, chosen.longitude);
            forget_plan_of_another_zone();
        });
    };
    FormField plan_name = plan_.field();
    plan_name.slip = [this](const std::string&) { return slip_in_plan(); };
    std::vector<FormField> fields{
        {.column = "BUSINESS_NAME",
         .caption = "Business Name",
         .needed = "You must provide a business name to create a new business!"},
        {.column = "PHONE",
         .caption = "Phone",
         .kind = FieldKind::phone,
         .needed = "You must provide a phone number to create a new business!",
         .slip = [this](const std::string& typed) { return slip_in_phone(form_, typed); }},
        {.column = "ADDRESS",
         .caption = "Commercial address",
         .needed = "You must provide an address to create a new business!"},
        {"ADDRESS2", "Local or Office"},
        {.column = type,
         .caption = "Business`s Type",
         .kind = FieldKind::choice,
         .choice = of_type,
         .needed = "You must select a business type to create a new business!"},
        {.column = category,
         .caption = "Business`s Category",
         .kind = FieldKind::choice,
         .choice = of_category,
         .needed = "You must select a business category to create a new business!"},
        plan_name,
        FormPlan::id_field(),
        FormPlan::expiry_field(),
        {"PLACE", "Map Location", FieldKind::heading, {}, "Touch the Map button to set the coordinates"},
        {.column = map_button, .caption = "Map", .kind = FieldKind::action, .run = choose_place},
        {latitude, "Business`s Latitude"},
        {longitude, "Business`s Longitude"}};
    fields.insert(fields.end(), parts_.fields.begin(), parts_.fields.end());
    return fields;
}

void BusinessForm::create() {
    types_ = Business_Types;
    types_.rows = parts_.types;
    form_.create({.name = parts_.name,
                  .title = "Business",
                  .save_icon = parts_.save_icon,
                  .cancel_icon = parts_.cancel_icon,
                  .fields = fields(),
                  .read = sql::business,
                  .save = parts_.save,
                  .leave = leave_editor,
                  .cancel = [] { give_up(sql::discard_business); },
                  .before_save = [this](const auto& save) { check(save); },
                  .on_saved =
                      [this](const Row& saved) {
                          tell_of_business(saved);
                          parts_.on_saved(form_, saved);
                      },
                  .after_save = [this] { return plan_.taking(); }});
}

void BusinessForm::open() {
    is_place_reviewed_ = false;
    Display_Ad_Campaign();
    open_editor(form_, parts_.title_of_new, parts_.title);
}

}  // namespace app

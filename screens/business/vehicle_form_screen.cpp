// A vehicle as its owner describes it: what it is, what it may carry, its plan and the photos of its papers.
#include "app/platform/runtime.h"
#include "screens/business/records.h"
#include "screens/wallet/form_plan.h"
#include "screens/wallet/plans.h"
#include "vehicle_form_screen.sql.h"

namespace app::vehicle_form_screen {

// Builds the editor of one vehicle from a table of fields, pick lists and a plan chooser. form and
// plan work as a pair: plan supplies some of the fields, is asked before a save and again after
// it, while form holds what is typed. create hands form its fields, statements and hooks, and
// open_editor then opens it before each load of the screen. Which vehicle is meant is not kept
// here but read from the shared edited. The row of a finished save goes to tell_of_vehicle, which
// informs the staff and passes it on to the notice about approval.
static Form form;

// ---- what is picked

static const Picker Makes = {
    .name = "Makes",
    .title = "Select Manufacturer",
    .rows = sql::makes,
    .lines = {{{"MAKE"}}},
    .nothing = "We don`t have any manufacturers starting with this letter.",
    .note = {"Select the manufacturer of your vehicle. If it is not in the list, please contact us to add it "
             "to our database."},
    .picture = "Backgrounds/VehicleMakes.png",
    .letter_title = "Select the first letter of Manufacturer",
    .letter = "_parameter__Make_Selected_Letter"};

// The field CARTYPE1 takes VTYPE from the row picked here, and the list shows that same column. So
// sql::vehicle_types has to return it under this name, or both the line and the field lose their
// value.
static const Picker CarTypes = {
    .name = "CarTypes",
    .title = "Select Type of Vehicle",
    .rows = sql::vehicle_types,
    .lines = {{{"VTYPE"}}},
    .nothing = "There are no types of vehicles yet.",
    .note = {"Select the type of your vehicle.",
             "You can select any type of vehicle for business and package deliveries including bicycles and "
             "motorcycles.",
             "Otherwise you can select anything but bicycles to transport passengers."},
    .picture = "Backgrounds/VehicleMakes.png"};

static const Picker Vehicle_Plans =
    list_of_plans("Vehicle_Plans", "Select Business Plan", sql::vehicle_plans);

// Handed to plan as a function, so the zone can be looked up when the plans are listed. A value
// stored here would be fixed while the program's static objects are built, before there is a user.
static Parameters of_zone() { return {{"_parameter__Current_Vehicle_GeoFence", zone_of_plans()}}; }

static PlanHolder vehicle() {
    // Read from edited at the moment of the call. A PlanHolder that is kept while the editor moves
    // on to another record still names the earlier vehicle.
    return {.kind = "vehicle", .id = _Val(edited.id), .zone = _Current_UserPay_Geofence};
}

// Must stay below form: it is built on it, and the static objects of one file are initialised in
// the order they are written.
static FormPlan plan(form, {.plans = &Vehicle_Plans,
                            .among = of_zone,
                            .holder = vehicle,
                            .paid_ms = 6000,
                            .unbilled_ms = 1500,
                            .leave = leave_saved});

// ---- the form

static std::string slip_in_year(const std::string& typed) {
    // Only the check sees the trimmed text; the field itself is not changed here. An empty answer
    // means there is nothing to object to.
    const std::string year = _Trim(typed);
    // Takes 1900 to 2099, digits only. " 2019 " passes once trimmed, "1899" fails on its first two
    // digits, "20a9" on the letter and "19" on its length.
    const bool is_year = year.size() == 4 && (year.starts_with("19") || year.starts_with("20")) &&
                         year.find_first_not_of("0123456789") == year.npos;
    // A year that stands as it was is let through even if it breaks the rule, so an old record
    // holding "98" can still be saved for the sake of another field. The comparison uses the
    // untrimmed text: "98 " counts as changed and is refused.
    return is_year || typed == form.was("YEAR")
               ? ""
               : _Word("Please write the year with its four digits, like this: 2019");
}

// A car that is here already may rest without a plan, and its owner keeps its data right all the same.
static std::string slip_in_plan(const std::string& chosen) {
    // Both conditions are needed: without is_new, the owner of a vehicle whose plan is empty could
    // not correct its colour or add a photo.
    return chosen.empty() && edited.is_new ? _Word("You must select a business plan to create a new vehicle!")
                                           : "";
}

// Runs for new and edited vehicles alike, as nothing here looks at edited.is_new. The plate comes
// from the saved row and not from the form, so the messages name what was stored.
static void tell_of_vehicle(const Row& saved) {
    const std::string plate = saved["LICENSEPLATE"];
    // The plate goes out twice, once inside the readable details and once as the value PLACA. A
    // change to how it is written has to reach both.
    tell_staff({.system = _W_New_Vehicle_Added,
                .phone = _Whatsapp_New_Vehicle,
                .name = _W_New_Vehicle_Added_T,
                .what = "vehiculo",
                .details = " Plate Number " + plate,
                .purpose = "Notify admin about Vehicle Added or Updated",
                .email = _Email_New_Vehicle,
                .values = {{"PLACA", plate}}});
    tell_of_approval(
        saved, plate,
        "We are checking your vehicle and its papers. As soon as it is approved, you can take jobs with it.");
}

static std::vector<FormField> fields() {
    // A copy, so the slip set below belongs to this form alone. The field's other settings stay as
    // plan made them.
    FormField plan_name = plan.field();
    plan_name.slip = slip_in_plan;
    constexpr double wide = 302, tall = 762, page = 615;  // heights of pictures that are 480 wide
    // Fixes the width at 480, so each entry gives only its height: a photo of the vehicle with
    // wide becomes 480 by 302, a badge with tall 480 by 762.
    const auto photo = [](const char* name, const char* caption, const char* file, double height) {
        return RecordPhoto{name, caption, file, 480, height};
    };
    // In takes, the first name is the column of this form and the second that of the picked row.
    // They are alike for MAKE, but the car type further down fills CARTYPE1 from VTYPE.
    return {{.column = "MAKE",
             .caption = "Manufacturer",
             .kind = FieldKind::choice,
             .choice = {.list = &Makes, .takes = {{"MAKE", "MAKE"}}},
             .needed = "You must select a vehicle make to create a new vehicle!"},
            {.column = "MODEL",
             .caption = "Model",
             .needed = "You must provide a model to create a new vehicle!"},
            {.column = "YEAR",
             .caption = "Year",
             .kind = FieldKind::number,
             .needed = "You must provide a Year to create a new vehicle!",
             .slip = slip_in_year},
            {.column = "LICENSEPLATE",
             .caption = "License Plate",
             .needed = "You must provide a license plate to create a new vehicle!"},
            {.column = "COLOR",
             .caption = "Color",
             .needed = "You must provide a color to create a new vehicle!"},
            {"FLEET",
             "",
             FieldKind::heading,
             {},
             "If you have more than one driver control your fleet selecting a business plan for fleets."},
            plan_name,
            FormPlan::id_field(),
            FormPlan::expiry_field(),
            {.column = "CARTYPE1",
             .caption = "Car Type",
             .kind = FieldKind::choice,
             .choice = {.list = &CarTypes, .takes = {{"CARTYPE1", "VTYPE"}}},
             .needed = "You must select a car type to create a new vehicle!"},
            {"DELIVERIES", "Activate for parcel", FieldKind::mark},
            {.column = "VEHICLE",
             .caption = "Vehicle Photos",
             .kind = FieldKind::photos,
             .note = "Touch square to add - edit photo",
             .photos = {photo("VEHICLE_FRONTAL", "Frontal", "vehicle_1", wide),
                        photo("VEHICLE_TRASERA", "Back", "vehicle_2", wide)}},
            {.column = "CIRCULATION",
             .caption = "Circulation Card",
             .kind = FieldKind::photos,
             .photos = {photo("CIRCULATION_FRONTAL", "Front", "circulation_front", wide),
                        photo("CIRCULATION_TRASERA", "Back [document]", "circulation_back", wide)}},
            {.column = "CONCESION",
             .caption = "Permits or Concession",
             .kind = FieldKind::photos,
             .photos = {photo("CONCESION_FRONTAL", "Badge Front", "concesion_front", tall),
                        photo("CONCESION_TRASERA", "Badge Back", "concesion_back", tall)}},
            {.column = "LICENSE",
             .caption = "Driver`s License",
             .kind = FieldKind::photos,
             .photos = {photo("LICENSE1", "Front", "license_front", tall),
                        photo("LICENSE2", "Back [document]", "license_back", tall)}},
            {.column = "DOCUMENTS",
             .caption = "Documents",
             .kind = FieldKind::photos,
             .photos = {photo("ANTECEDENTES", "Criminal Record", "antecedentes_front", page),
                        photo("INSURANCE", "Vehicular Insurance", "insurance", page)}}};
}

static void create() {
    // before_save passes save on to plan.check instead of calling it, so whether and when the
    // saving goes ahead is decided there; a further check has to hand save on likewise. after_save
    // gives back the answer of plan.taking(). Cancelling goes through give_up with a statement of
    // its own, whereas leave does not name one.
    form.create({.name = "Vehicles",
                 .title = "Vehicle",
                 .save_icon = "save_edit_vehicle",
                 .cancel_icon = "cancel_edit_vehicle",
                 .fields = fields(),
                 .read = sql::vehicle,
                 .save = sql::save_vehicle,
                 .leave = leave_editor,
                 .cancel = [] { give_up(sql::discard_vehicle); },
                 .before_save = [](const auto& save) { plan.check(save); },
                 .on_saved = tell_of_vehicle,
                 .after_save = [] { return plan.taking(); }});
}

static void form38_Portrait_scene_beforeLoad() {
    Display_Ad_Campaign();
    // Gives both titles, for a new vehicle and for one that exists. create must have run before,
    // since the form has no fields or statements until then.
    open_editor(form, "Add Vehicle", "Edit Vehicle");
}

// The way back uses the same leave_editor as the form's own leave, so a change to how the editor
// is left has to be made in both places.
static const Screen screen{
    {.number = 38, .create = create, .before_load = form38_Portrait_scene_beforeLoad, .back = leave_editor}};

}  // namespace app::vehicle_form_screen

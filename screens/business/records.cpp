#include "screens/business/records.h"

#include <map>

#include "app/runtime.h"
#include "records.sql.h"

namespace app {
namespace {

Response Resp_Add_Record{"Resp_Add_Record"}, Resp_Cancel_Plan_Completed{"Resp_Cancel_Plan_Completed"};

// ---- the lists of what the owner has

const char* const approval_of_vehicle =
    "If you edit the vehicle details, the vehicle will need to be approved again.";
const char* const approval_of_business =
    "If you edit the business details, the business will need to be approved again.";

Picker vehicles(const char* title) {
    return {
        .name = "Vehicle_List",
        .title = title,
        .rows = sql::own_vehicles,
        .lines = {{{"CAR"}}, {{"PLAN_NAME", 2}, {"PLAN_EXPIRES", 1, engine::Align::right}}, {{"STATUS"}}},
        .nothing = "You have no added any vehicles yet",
        .note = {approval_of_vehicle, "If your vehicle has not been authorized, contact the administration."},
        .picture = "Backgrounds/MyVehicles.png"};
}

Picker businesses(const char* title, const Statement& rows = sql::own_businesses) {
    return {.name = "Business_List",
            .title = title,
            .rows = rows,
            .lines = {{{"BUSINESS_NAME"}},
                      {{"PLAN_NAME", 2}, {"PLAN_EXPIRES", 1, engine::Align::right}},
                      {{"STATUS"}}},
            .nothing = "You have no added any businesses yet",
            .note = {approval_of_business,
                     "If your business has not been authorized, contact the administration."},
            .picture = "Backgrounds/MyBusinesses.png"};
}

Picker businesses_for_items(const char* title, const char* next) {
    Picker picker = businesses(title);
    picker.note = {
        "When selecting the business you will see the list of products associated with that business.", next};
    return picker;
}

const Picker items = {.name = "Items_List",
                      .title = "Select Item",
                      .rows = sql::items_of_business,
                      .lines = {{{"TITLE"}}, {{"STATUS"}}},
                      .nothing = "You have no added any items yet",
                      .note = {"On the next screen you can activate or deactivate that product.",
                               "By selecting the product you can modify all its properties."},
                      .picture = "Backgrounds/MyStoreItems.png"};

Parameters of_owner() { return {{"UID", UserID}}; }

// ---- each kind

struct Kind {
    const char *number, *editor;  // of the server's statement that creates one; the screen
    Picker list;
};
const Kind& of(RecordKind kind) {
    static const std::map<RecordKind, Kind> kinds{
        {RecordKind::vehicle, {"82530", "38p", vehicles("Select Vehicle")}},
        {RecordKind::business, {"49564", "39p", businesses("Select Business")}},
        {RecordKind::advertisement,
         {"72917", "76p", businesses("Select Advertisement", sql::own_advertisements)}},
        {RecordKind::item, {"11701", "40p", items}}};
    return kinds.at(kind);
}

void edit(RecordKind kind, const EditedRecord& record) {
    edited = record;
    _Goto(of(kind).editor);
}

// ---- creating one

// Kept until there is an answer: the same key gives the same record, so a lost answer leaves none behind.
std::map<RecordKind, std::string> keys;

void create(RecordKind kind, const EditedRecord& record, Wait& wait_for_server) {
    std::string& key = keys[kind];
    if (key.empty()) key = _Random_Digits(15);
    const auto created = [kind, record, &wait_for_server] {
        keys.erase(kind);
        wait_for_server(false);
        if (visit_is_over()) return;
        EditedRecord made = record;
        made.id = Resp_Add_Record.DB_REC["NEWID"][1].text();
        made.is_new = true;
        edit(kind, made);
    };
    const auto failed = [&wait_for_server] {
        wait_for_server(false);
        _Msgbox("", _Word("There was an error trying to add a new record! Please check your internet "
                          "connection and try again."));
    };
    const bool is_item = kind == RecordKind::item;
    wait_for_server(true);
    run_script(of(kind).number,
               {{"r", key},
                {"did", is_item ? Value(record.business) : Value(UserID)},
                {"Lat", _Global_Lat},
                {"Lon", _Global_Lon},
                {"GeoReg", _Current_UserPay_Geofence}},
               Resp_Add_Record, created, failed);
}

void choose_business_for_item(const Picker& businesses, std::function<void(const EditedRecord&)> next) {
    pick_from(businesses, of_owner(), [next = std::move(next)](const Picked& row) {
        next({.business = row["ID"], .groups = row["BUSINESS_ITEM_GROUPS"]});
    });
}

// ---- cancelling a plan

struct PlanTexts {
    const char *current, *question, *none;
};

void cancel_plan(const Statement& cancel, const Picked& row, const std::string& name) {
    const auto answered = [name] {
        if (!Resp_Cancel_Plan_Completed.found()) return network_error();
        Get_Alerta_SOS_Status(UserID, _Current_Alert_SOS_Status);
        _Msgbox(name, _Word("The plan has been cancelled !"));
    };
    _DB_Retrieve_Light(_Server_URL, cancel, {{"id", row["ID"]}, {"UID", UserID}, {"plan", row["PLAN_NAME"]}},
                       Resp_Cancel_Plan_Completed, answered);
}

void ask_to_cancel(const Statement& cancel, const Picked& row, const std::string& name,
                   const PlanTexts& texts) {
    const std::string plan = row["PLAN_NAME"], expires = row["PLAN_EXPIRES"];
    if (plan.empty()) return _Msgbox("", _Word(texts.none));
    const std::string until = expires.empty() ? "" : " " + _Word("and it expires on") + " `" + expires + "`";
    _Msgbox("", _Word(texts.current) + " `" + plan + "`" + until + ".\n\n" + _Word(texts.question),
            _Word("Yes"), _Word("No"), "", [=](const MsgboxEvent& event) {
                if (event.index == 1) cancel_plan(cancel, row, name);
            });
}

}  // namespace

void add_record(RecordKind kind, Wait& wait_for_server) {
    if (kind == RecordKind::item)
        return choose_business_for_item(
            businesses_for_items("Business to add item", "Once selected you can add a new product."),
            [&wait_for_server](const EditedRecord& item) {
                create(RecordKind::item, item, wait_for_server);
            });
    if (kind != RecordKind::vehicle) return create(kind, {}, wait_for_server);
    if (_Current_UserPay_Geofence.empty())
        return _Msgbox(_Word("We haven't been able to obtain your work zone."),
                       _Word("Close your app and try again so we can get your data properly"));
    _Msgbox("", _Word("The new vehicle will be assign to the work zone") + ": " + _Current_UserPay_Geofence);
    create(kind, {}, wait_for_server);
}

void edit_record(RecordKind kind) {
    const auto open = [kind](const Picked& row) { edit(kind, {.id = row["ID"]}); };
    if (kind != RecordKind::item) return pick_from(of(kind).list, of_owner(), open);
    choose_business_for_item(
        businesses_for_items("Business to edit item",
                             "Once selected you can choose which products to modify."),
        [](const EditedRecord& item) {
            pick_from(items, {{"BID", item.business}, {"UID", UserID}}, [item](const Picked& row) {
                edit(RecordKind::item, {row["ID"], false, item.business, item.groups});
            });
        });
}

void cancel_plan_of(RecordKind kind) {
    const char* const title = "Select to Cancel Plan";
    if (kind == RecordKind::vehicle)
        return pick_from(vehicles(title), of_owner(), [](const Picked& row) {
            ask_to_cancel(
                sql::cancel_vehicle_plan, row, row["CAR"],
                {"Your current Vehicle Plan is", "Do you want to cancel your current Vehicle Plan ?",
                 "You do not have any Vehicle Plan at this moment."});
        });
    pick_from(businesses(title), of_owner(), [](const Picked& row) {
        ask_to_cancel(sql::cancel_business_plan, row, row["BUSINESS_NAME"],
                      {"Your current Business Plan is", "Do you want to cancel your current Business Plan ?",
                       "You do not have any Business Plan at this moment."});
    });
}

// ---- for the editors

void open_editor(Form& form, const char* title_of_new, const char* title) {
    form.set_title(_Word(edited.is_new ? title_of_new : title));
    form.open(edited.id);
}

void leave_editor() { _Goto("37p"); }

void give_up(const Statement& discard) {
    constexpr double nobody = 0;  // owes it: it is no money
    if (edited.is_new) send_until_answered(nobody, discard, {{"id", edited.id}, {"UID", UserID}});
    leave_editor();
}

void tell_staff(const StaffNotice& notice) {
    if (!notice.phone.empty())
        _Send_Whatsapp(notice.system, notice.phone, notice.name, notice.what, notice.details, "actualizado");
    if (!notice.email.empty()) _Send_Email(notice.purpose, notice.email, notice.values);
}

}  // namespace app

/*
 * Creates and finds the records of an owner, opens their editors and cancels their plans.
 * add_record() and edit_record() both end in edit(), which puts the record into the shared
 * `edited` and goes to the editor of its kind. The editor then relies on `edited`: open_editor()
 * takes id and title from it, and give_up() what to discard. An item needs its store first, whose
 * id and groups travel along in the EditedRecord. Texts for the owner gather in `notices` until
 * leave_saved() shows them.
 */
#include "screens/business/records.h"

#include <map>

#include "app/platform/runtime.h"
#include "numbered.sql.h"
#include "records.sql.h"
#include "screens/wallet/sos_plan.h"

namespace app {
namespace {

Response Resp_Add_Record{"Resp_Add_Record"}, Resp_Cancel_Plan_Completed{"Resp_Cancel_Plan_Completed"};

// ---- the lists of what the owner has

const PickerColumn state{.name = "STATUS", .shown_as = _Word};

// `name` is the column that heads each entry; plan and status have the same columns for vehicles
// and businesses.
std::vector<PickerLine> with_plan(const char* name) {
    return {{{name}}, {{"PLAN_NAME", 2}, {"PLAN_EXPIRES", 1, engine::Align::right}}, {state}};
}

Picker vehicles(const char* title) {
    return {.name = "Vehicle_List",
            .title = title,
            .rows = sql::own_vehicles,
            .lines = with_plan("CAR"),
            .nothing = "You have no added any vehicles yet",
            .note = {"If you edit the vehicle details, the vehicle will need to be approved again.",
                     "If your vehicle has not been authorized, contact the administration."},
            .picture = "Backgrounds/MyVehicles.png"};
}

Picker businesses(const char* title) {
    return {.name = "Business_List",
            .title = title,
            .rows = sql::own_businesses,
            .lines = with_plan("BUSINESS_NAME"),
            .nothing = "You have no added any businesses yet",
            .note = {"If you edit the business details, the business will need to be approved again.",
                     "If your business has not been authorized, contact the administration."},
            .picture = "Backgrounds/MyBusinesses.png"};
}

// The same list as businesses(), with only the note replaced: here the choice leads on to the
// items of the store.
Picker businesses_for_items(const char* title, const char* next) {
    Picker picker = businesses(title);
    picker.note = {
        "When selecting the business you will see the list of products associated with that business.", next};
    return picker;
}

const Picker items = {.name = "Items_List",
                      .title = "Select Item",
                      .rows = sql::items_of_business,
                      .lines = {{{"TITLE"}}, {state}},
                      .nothing = "You have no added any items yet",
                      .note = {"On the next screen you can activate or deactivate that product.",
                               "By selecting the product you can modify all its properties."},
                      .picture = "Backgrounds/MyStoreItems.png"};

// After one was edited: which of them are on offer, at a glance.
const Picker more_items = {
    .name = "Items_List2",
    .title = "Select Item",
    .rows = sql::items_of_business,
    .lines = {{{"ON_OFFER", 1}, {"TITLE", 9}}},
    .nothing = "You have no added any items yet",
    .note = {"F - Your item is inactive", "T - Your item is active", "Select the F or T to select the item"},
    .picture = "Backgrounds/MyStoreItems.png"};

// Of businesses also which: "F" for stores, "T" for those that only advertise, "" for both.
Parameters of_owner(const char* only_advertises = "") {
    return {{"UID", UserID}, {"only_advertises", only_advertises}};
}

// ---- each kind

struct Kind {
    NumberedStatement creation;
    const char* editor;  // the screen
};
// The table is built at the first call. at() throws for a kind that has no entry, so a new
// RecordKind needs a line here.
const Kind& of(RecordKind kind) {
    static const std::map<RecordKind, Kind> kinds{
        {RecordKind::vehicle, {sql::new_vehicle_82530, screens::vehicle_form}},
        {RecordKind::business, {sql::new_business_49564, screens::store_form}},
        {RecordKind::advertisement, {sql::new_advertiser_72917, screens::advertisement_form}},
        {RecordKind::item, {sql::new_item_11701, screens::item_form}}};
    return kinds.at(kind);
}

void edit(RecordKind kind, const EditedRecord& record) {
    // Set before the change of screen, because the editor reads its record from `edited`.
    edited = record;
    _Goto(of(kind).editor);
}

// ---- creating one

// Kept until there is an answer: the same key gives the same record, so a lost answer leaves none behind.
std::map<RecordKind, std::string> keys;
static const OfUser keys_of_user{keys};

// Asks the server for a new record and opens its editor when the id is there. The answer comes
// after this function has returned, so the callbacks hold a copy of the record, but only a
// reference to the Wait, which must live until then.
void create(RecordKind kind, const EditedRecord& record, Wait& wait_for_server) {
    std::string& key = keys[kind];
    // operator[] makes an empty entry for a kind that has none. After a request without an answer
    // the entry is still filled, and the next attempt sends the same digits.
    if (key.empty()) key = _Random_Digits(15);
    const auto failed = [&wait_for_server] {
        wait_for_server(false);
        _Msgbox("", _Word("There was an error trying to add a new record! Please check your internet "
                          "connection and try again."));
    };
    const auto created = [=, &wait_for_server] {
        // Any answer uses up the key, also one without a record. The next record of this kind gets
        // another key.
        keys.erase(kind);
        if (!Resp_Add_Record.found()) return failed();
        wait_for_server(false);
        // If the owner has gone elsewhere, the record exists but he is not pulled into its editor.
        if (visit_is_over()) return;
        // The captured record is constant inside this function, so the id goes into a copy. Store
        // and groups of an item are kept that way.
        EditedRecord made = record;
        made.id = Resp_Add_Record["NEWID"].text();
        made.is_new = true;
        edit(kind, made);
    };
    const bool is_item = kind == RecordKind::item;
    wait_for_server(true);
    // "did" is the id of the store for an item and that of the user for the other kinds.
    const Parameters values{{"r", key},
                            {"did", is_item ? Value(record.business) : Value(UserID)},
                            {"Lat", _Global_Lat},
                            {"Lon", _Global_Lon},
                            {"GeoReg", _Current_UserPay_Geofence},
                            {"only_business", _Delivery_Own_Driver_Vehicle ? "T" : "F"}};
    // `failed` stands for a request that got no answer and leaves the key in place. An answer goes
    // to `created`, which calls `failed` itself if there is no record in it.
    run_script(of(kind).creation, _DB_Data64(pairs_text(values)), Resp_Add_Record, created, failed);
}

// ---- items belong to a store, which is picked first

void choose_business_for_item(const Picker& businesses, std::function<void(const EditedRecord&)> next) {
    // "F" leaves out the businesses that only advertise. The row's id and groups are all that the
    // next step gets.
    pick_from(businesses, of_owner("F"), [next = std::move(next)](const Row& row) {
        next({.business = row["ID"], .groups = row["BUSINESS_ITEM_GROUPS"]});
    });
}

void choose_item(const Picker& items, const EditedRecord& store, std::function<void()> on_leave = {}) {
    // The rows are items, so store and groups are carried over from the step before. `false` marks
    // the item as one that exists, which give_up() will not delete.
    const auto edit_item = [store](const Row& row) {
        edit(RecordKind::item, {row["ID"], false, store.business, store.groups});
    };
    pick_from(items, {{"BID", store.business}, {"UID", UserID}}, edit_item, std::move(on_leave));
}

// ---- cancelling a plan

struct Cancelling {
    Statement cancel;
    const char *name, *current, *current_until, *then, *question,
        *none;                     // its column; what the owner is told
    const char* paid_orders = "";  // the column, where there can be any
};

// Declared ahead because the two functions call each other: a yes leads to cancel_plan(), and that
// asks again if the plan has changed.
void ask_to_cancel(const Cancelling&, const Row&, Wait&);

// Sends the name and id of the plan that the owner saw, along with the record. If he agreed to end
// plan A and the answer names plan B, he is asked about B with the new row, and a yes then sends
// B. An empty PLAN_NAME in the answer means that the plan is cancelled.
void cancel_plan(const Cancelling& of, const Row& seen, Wait& wait_for_server) {
    const auto answered = [=, &wait_for_server] {
        wait_for_server(false);
        isLoaded = false;
        if (Resp_Cancel_Plan_Completed.none()) return _Msgbox("", _Word(of.none));
        const Row now = Resp_Cancel_Plan_Completed.DB_REC;
        if (!now["PLAN_NAME"].empty()) return ask_to_cancel(of, now, wait_for_server);  // another by now
        Get_Alerta_SOS_Status(UserID, _Current_Alert_SOS_Status);
        _Msgbox(seen[of.name], _Word("The plan has been cancelled !"));
    };
    wait_for_server(true);
    _DB_Retrieve_Light(
        _Server_URL, of.cancel,
        {{"id", seen["ID"]}, {"UID", UserID}, {"plan", seen["PLAN_NAME"]}, {"plan_id", seen["PLAN_ID"]}},
        Resp_Cancel_Plan_Completed, answered);
}

// The consequences that begin as soon as he says yes.
std::string then(const Cancelling& of, const Row& seen) {
    // An active record with 3 paid orders gives the warning, an empty line, the caption with 3 and
    // another empty line. One that is not active and has no such orders gives an empty text, and
    // the question follows at once.
    std::string text;
    if (seen["STATUS"] == "Active") text = _Word(of.then) + "\n\n";
    // Vehicles name no column for paid orders; the empty name counts as "0" and the row is not
    // asked.
    const std::string orders = *of.paid_orders ? seen[of.paid_orders] : "0";
    if (orders == "0") return text;
    return text + captioned(_Word("Paid orders that you still have to complete"), orders) + "\n\n";
}

void ask_to_cancel(const Cancelling& of, const Row& seen, Wait& wait_for_server) {
    const std::string plan = seen["PLAN_NAME"], expires = seen["PLAN_EXPIRES"];
    if (plan.empty()) return _Msgbox("", _Word(of.none));
    // The sentence with a day is used only if the plan has one. The day is handed over in both
    // cases, but only current_until has a place for it.
    const std::string current =
        _Word(expires.empty() ? of.current : of.current_until, {{"plan", plan}, {"day", expires}});
    ask(current + "\n\n" + then(of, seen) + _Word(of.question),
        {.yes = _Word("Yes"),
         .on_yes = [=, &wait_for_server] { cancel_plan(of, seen, wait_for_server); },
         .no = _Word("No")});
}

}  // namespace

void add_record(RecordKind kind, Wait& wait_for_server) {
    // The store has to be known before an item is created, because create() sends its id in place
    // of the user's.
    if (kind == RecordKind::item)
        return choose_business_for_item(
            businesses_for_items("Business to add item", "Once selected you can add a new product."),
            [&wait_for_server](const EditedRecord& item) {
                create(RecordKind::item, item, wait_for_server);
            });
    // Only a vehicle depends on the work zone. The other kinds are created even when it is empty.
    if (kind != RecordKind::vehicle) return create(kind, {}, wait_for_server);
    if (_Current_UserPay_Geofence.empty())
        return _Msgbox(_Word("We haven't been able to obtain your work zone."),
                       _Word("Close your app and try again so we can get your data properly"));
    _Msgbox("",
            captioned(_Word("The new vehicle will be assign to the work zone"), _Current_UserPay_Geofence));
    create(kind, {}, wait_for_server);
}

void edit_record(RecordKind kind) {
    // Only the id is filled in. is_new stays false, so the editor takes the title for existing
    // records and giving up deletes nothing.
    const auto open = [kind](const Row& row) { edit(kind, {.id = row["ID"]}); };
    switch (kind) {
        case RecordKind::vehicle:
            return pick_from(vehicles("Select Vehicle"), of_owner(), open);
        case RecordKind::business:
            return pick_from(businesses("Select Business"), of_owner("F"), open);
        // Advertisements come from the same list as stores; "T" picks those that only advertise.
        case RecordKind::advertisement:
            return pick_from(businesses("Select Advertisement"), of_owner("T"), open);
        case RecordKind::item:
            return choose_business_for_item(
                businesses_for_items("Business to edit item",
                                     "Once selected you can choose which products to modify."),
                [](const EditedRecord& store) { choose_item(items, store); });
    }
}

// `edited` still holds the item that was just edited, and its `business` tells whose items to
// list. Leaving the list leads to the hub.
void edit_next_item() { choose_item(more_items, edited, leave_editor); }

void cancel_plan_of(RecordKind kind, Wait& wait_for_server) {
    static const Cancelling of_vehicle{sql::cancel_vehicle_plan,
                                       "CAR",
                                       "Your current Vehicle Plan is `{plan}`.",
                                       "Your current Vehicle Plan is `{plan}` and it expires on `{day}`.",
                                       "If you cancel it, this vehicle gets no more jobs.",
                                       "Do you want to cancel your current Vehicle Plan ?",
                                       "You do not have any Vehicle Plan at this moment."},
        of_business{sql::cancel_business_plan,
                    "BUSINESS_NAME",
                    "Your current Business Plan is `{plan}`.",
                    "Your current Business Plan is `{plan}` and it expires on `{day}`.",
                    "If you cancel it, customers stop finding your business at once.",
                    "Do you want to cancel your current Business Plan ?",
                    "You do not have any Business Plan at this moment.",
                    "PAID_ORDERS"};
    const bool is_vehicle = kind == RecordKind::vehicle;
    const char* const title = "Select to Cancel Plan";
    // No filter is given, so stores and mere advertisers are listed together. The handler may keep
    // a reference to the texts because both sets are static.
    pick_from(is_vehicle ? vehicles(title) : businesses(title), of_owner(),
              [&of = is_vehicle ? of_vehicle : of_business, &wait_for_server](const Row& row) {
                  ask_to_cancel(of, row, wait_for_server);
              });
}

// ---- for the editors

static std::vector<std::pair<std::string, std::string>> notices;  // their titles and texts
static const OfUser notices_of_user{notices};

void open_editor(Form& form, const char* title_of_new, const char* title) {
    // Drops what an earlier visit may have left, so that it is not told after this one.
    notices.clear();
    form.set_title(_Word(edited.is_new ? title_of_new : title));
    form.open(edited.id);
}

void leave_editor() {
    isLoaded = false;  // the owner looks for what he has changed where his customers find it
    _Goto(screens::business);
}

void tell_at_hub(const std::string& title, const std::string& text) { notices.emplace_back(title, text); }

void tell_of_approval(const Row& saved, const std::string& name, const char* then) {
    if (saved["APPROVED"] == "F") tell_at_hub(name, _Word(then));
}

void leave_saved() {
    leave_editor();
    // Shown after the change of screen, so the messages stand over the hub. exchange() empties the
    // list before the first of them appears, and none is told twice.
    for (const auto& [title, text] : std::exchange(notices, {})) _Msgbox(title, text);
}

void give_up(const Statement& discard) {
    // Only a record created for this visit is deleted; an existing one just stays as it was saved.
    // The owner goes to the hub without waiting for the answer.
    if (edited.is_new) send_until_answered(nobody, discard, {{"id", edited.id}, {"UID", UserID}});
    leave_editor();
}

void tell_staff(const StaffNotice& notice) {
    // Phone and e-mail are independent of each other: staff may get both messages, one or none.
    if (!notice.phone.empty())
        _Send_Whatsapp(notice.system, notice.phone, notice.name, notice.what, notice.details, "actualizado");
    if (!notice.email.empty()) _Send_Email(notice.purpose, notice.email, notice.values);
}

}  // namespace app

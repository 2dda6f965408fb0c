// Which of the user's own contacts a trip is shared with, or who delivers an order of his store.
#include <algorithm>

#include "app/platform/runtime.h"
#include "choose_contact_screen.sql.h"
#include "contacts_screen.sql.h"
#include "screens/friends/confirm_contact_screen.h"
#include "screens/friends/contact_form_screen.h"
#include "screens/ride/ride.h"

namespace app::choose_contact_screen {

// EmContacts fills the wheel; Resp_Match_Results tells who is behind the contact that was chosen.
static Response EmContacts{"EmContacts"}, Resp_Match_Results{"Resp_Match_Results"};
static Record contacts;  // in the order of the wheel
static const OfUser contacts_of_user{contacts};
static Object picker_EM;
static Wait wait_for_server;

static void button_cancel_share_onRelease() {
    _Goto(_Delivery_Contacts ? screens::store_orders : screens::trip);
}

// ---- who is behind a contact: the user of the app who has that number, or else the contact himself

static void stay(const std::string& why) {
    // Lifts the wait that go_on_with has set, so that the user can choose somebody else on the
    // same screen.
    wait_for_server(false);
    _Flying_Box(why);
}

// The order of the checks counts: a row can be read when there is one, and what is left at the end
// is exactly one user or, for a trip, none.
static void Match_Results_Obtained() {
    if (Resp_Match_Results.none()) return stay(_Word("No Matches Found"));
    const Row match = Resp_Match_Results.DB_REC;
    // How many users of the app the server finds for the contact: with 2 nobody can be picked,
    // with 1 that user is meant, with 0 the contact himself.
    const double users = _Val(match["USERS"]);
    if (users > 1)
        return stay(_Word("Too many records match your input. Please be more precise and try again."));
    const std::string contact = match["CONTACT_NAME"];
    if (_Delivery_Contacts && users == 0)
        return stay(_Word("To deliver your orders, your contact needs an account with this phone number."));
    if (_Delivery_Contacts && match.is("IS_CUSTOMER"))  // nobody gets a job that he has ordered
        return stay(_Word("This is your contact's own order. Please choose somebody else."));
    // Id, name and phone are those of the user's account here, while the last value keeps the name
    // from the contact list.
    if (users == 1) return confirm({_Val(match["ID"]), match["FULL_NAME"], match["PHONE"], true, contact});
    // Reached for a trip without a matching user. The id is now that of the contact, and `false`
    // makes the confirmation send him a code instead of relying on the app.
    confirm({_Val(match["CONTACT_ID"]), contact, match["PHONE_NUMBER"], false, contact});
}

// The wheel and the editor both end here, so a contact added a moment ago passes the same checks
// as one from the list.
static void go_on_with(const std::string& contact) {
    wait_for_server(true);
    _DB_Retrieve_Light(_Server_URL, sql::person_behind,
                       {{"contact", contact}, {"usr", UserID}, {"order", ride.store_order}},
                       Resp_Match_Results, unless_left(Match_Results_Obtained));
}

// The picker's value is one less than the number of the row: 0 stands for row 1. This holds as
// long as the wheel has one name for each row, in the order of `contacts`.
static void button_share_completed_onRelease() { go_on_with(Row(contacts, picker_EM.value() + 1)["ID"]); }

// A contact that is added here is chosen at once. Without any contacts, "Cancel" leaves this screen too: it
// would be empty.
static void button_share_add_new_contact_onRelease() {
    // Neither choice captures anything, so both become plain function pointers, which the
    // conditional needs to have one type. While the list is still loading `contacts` is empty too,
    // and "Cancel" then leaves as well.
    const auto leave =
        contacts.RECORDCOUNT > 0 ? [] { _Goto(screens::choose_contact); } : button_cancel_share_onRelease;
    edit_contact({}, {.on_saved = [](const Contact& saved) { go_on_with(saved.id); }, .on_cancel = leave});
}

// ---- the wheel

// Two contacts may have one name: then their numbers tell them apart.
static List names_of_contacts() {
    // One entry for each row, with none skipped or moved, because the chosen position is turned
    // back into a row.
    List names;
    const List full_names = contacts["FULL_NAME"].list();
    for (const Row contact : contacts) {
        const std::string name = contact["FULL_NAME"];
        // The name counts itself once, so a namesake makes it 2: two rows "Ana" are shown as "Ana,
        // 5550001" and "Ana, 5550002", a single one as "Ana".
        const bool has_namesake = std::count(full_names.begin(), full_names.end(), name) > 1;
        names.add(has_namesake ? name + ", " + contact["PHONE_NUMBER"] : name);
    }
    return names;
}

// The row where the wheel starts. If several are marked as primary the last one wins: with rows 2
// and 5 marked it is 5. Without a mark it is row 1.
static int last_primary_contact() {
    double last = 1;
    for (const Row contact : contacts)
        if (contact.is("PRIMARY_CONTACT")) last = contact.number();
    return int(last);
}

static void Populate_Picker_Em_List() {
    // The editor opens straight away. `contacts` is still empty from before_load, which is what
    // makes "Cancel" there lead out of this screen.
    if (EmContacts.none()) return button_share_add_new_contact_onRelease();
    // Has to come before the picker is made: both its starting row and its names are read from
    // `contacts`.
    contacts = EmContacts.DB_REC;
    picker_EM = _Create_Picker(true, "EM", look::center, 276, "Sample_Picker_2.png", look::inner_width,
                               "center", last_primary_contact(), names_of_contacts());
    wait_for_server(false);
}

// Hands itself to network_error as what to repeat after a failure, with the way of the cancel
// button for a user who gives up.
static void load_contacts() {
    _DB_Retrieve_Light(_Server_URL, sql::contacts, {{"usr", UserID}, {"mode", Contact::mode()}}, EmContacts,
                       unless_left(Populate_Picker_Em_List),
                       [] { network_error(load_contacts, {.on_left = button_cancel_share_onRelease}); });
}

// ---- the screen

static void create() {
    band_title("");
    page_intro("share_description", 60, "");
    const Object button_share_completed =
        button("share_completed", 424, "", button_share_completed_onRelease);
    button("share_add_new_contact", 488, "", button_share_add_new_contact_onRelease, ButtonRole::outlined);
    button("cancel_share", 552, _Word("Cancel"), button_cancel_share_onRelease, ButtonRole::plain);
    picture("secure_ride", look::center, 780, 320, 150, "Backgrounds/Secure_Ride.png");
    // The button has to exist before it can be put here, hence the end of create.
    wait_for_server = {button_share_completed, band_wait("wait_for_share")};
}

static void show_texts() {
    const bool delivers = _Delivery_Contacts;
    _Text("label_page_title", delivers ? _Word("Delivery Contacts") : _Word("Share Ride"));
    _Text("label_share_description", delivers
                                         ? _Word("Deliver your orders with one of your delivery contacts.")
                                         : _Word("Share your ride with one of your emergency contacts."));
    _Text("button_share_completed", delivers ? _Word("Deliver Order") : _Word("Share Ride"));
    _Text("button_share_add_new_contact",
          delivers ? _Word("Add new Delivery Contact") : _Word("Add new Emergency Contact"));
}

// Each visit starts without a wheel and without rows, since the mode may have changed since the
// last one. The wait is set before the request and lifted when the new wheel stands, so that the
// button doesn't read a row that isn't there.
static void form45_Portrait_scene_beforeLoad() {
    Display_Ad_Campaign();
    _Create_Floating_Tabbar(0);
    _Remove("picker_EM");
    contacts = {};
    show_texts();
    wait_for_server(true);
    load_contacts();
}

static const Screen screen{{.number = 45,
                            .create = create,
                            .before_load = form45_Portrait_scene_beforeLoad,
                            .back = button_cancel_share_onRelease}};

}  // namespace app::choose_contact_screen

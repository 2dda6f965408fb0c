// The contact editor: adds, changes or removes one emergency or delivery contact.
#include "screens/friends/contact_form_screen.h"

#include "app/platform/runtime.h"
#include "contact_form_screen.sql.h"
#include "engine/input.h"
#include "screens/friends/contacts_screen.h"
#include "screens/friends/phone_contacts_screen.h"

namespace app {
namespace contact_form_screen {

// EmContact answers the saving of a contact, Resp_EmContact its removal.
static Response EmContact{"EmContact"}, Resp_EmContact{"Resp_EmContact"};

static Object fields, textfield_full_name, textfield_phone_number, checkbox_primary;
static Object button_save_contact, button_remove_contact;
static Wait wait_for_server;

// What a visit edits. The request that adds a contact keeps its number until the editor is opened anew: one
// whose answer was lost adds nothing when it is repeated, also with other values.
namespace {
// An empty `request` means that the visit is only about to begin; one that is filled marks a visit
// that was interrupted to look into the phone's contacts.
struct Editing {
    Contact contact;
    ContactRoad road;
    std::string request;
};
}  // namespace
// `editing` belongs to the visit on the screen, `next` to the one that open() has asked for. Apart
// from each other, the present visit stays whole until before_load takes over the new one.
static Editing editing, next;
static const OfUser editing_of_user{editing, next};

// `next` has to be filled before the change of screen, because before_load takes it from there. A
// call that comes after the visit is over changes nothing.
static void open(const Editing& what) {
    if (visit_is_over()) return;
    next = what;
    _Goto(screens::contact_form);
}

// ---- where it leads to, which may be the editor again

static void button_4726288_onRelease() {
    // The copy keeps the function alive while it runs: it may lead to the editor again, and that
    // replaces `editing` together with the original.
    const auto on_cancel = editing.road.on_cancel;
    on_cancel ? on_cancel() : _Goto(screens::contacts);
}

static void Em_Contact_Added(const Contact& saved) {
    // Copied for the same reason as on_cancel.
    const auto on_saved = editing.road.on_saved;
    on_saved ? on_saved(saved) : _Goto(screens::contacts);
}

// ---- saving and removing

static Contact typed_contact() {
    return {editing.contact.id, _Trim(_Get_Text(textfield_full_name)),
            full_number(_Get_Text(textfield_phone_number)), _Get_Text(checkbox_primary).is_true()};
}

static void tell_number_is_taken() {
    _Msgbox(anywhere, "",
            _Delivery_Contacts
                ? _Word("That phone number is already associated with another delivery contact!")
                : _Word("That phone number is already associated with another emergency contact!"));
}

static void save(Contact contact) {
    wait_for_server(true);
    // Holds its own copy of the contact, so the fields may change while the server is asked;
    // `mutable` lets it fill in the id.
    const auto answered = [contact]() mutable {
        // Comes first, so that the fields are open again when the number is taken and has to be
        // corrected.
        wait_for_server(false);
        if (!EmContact.is("IS_SAVED")) return tell_number_is_taken();
        // The contact is saved, but the user has gone elsewhere: on_saved must not pull him away,
        // so just the list is brought up to date.
        if (visit_is_over()) return renew_contacts();
        // A new contact gets its id here. It has to be set before on_saved is called, which may go
        // on with that id, as the choice of a contact for a trip does.
        contact.id = EmContact["ID"];
        Em_Contact_Added(contact);
    };
    _DB_Retrieve_Light(_Server_URL, sql::save_contact,
                       {{"r", editing.request},
                        {"usr", UserID},
                        {"mode", Contact::mode()},
                        {"id", contact.id},
                        {"full_name", contact.name},
                        {"phone", contact.phone},
                        {"primary", contact.is_primary ? "T" : "F"}},
                       EmContact, answered);
}

static void button_save_contact_onRelease() {
    const Contact contact = typed_contact();
    // Counted after trimming: " Al " has 2 characters left and is refused.
    if (_Len(contact.name) < 3) return _Msgbox("", _Word("Full Name must contain at least 3 characters."));
    if (_Len(contact.phone) < shortest_number)
        return _Msgbox("", _Word("Phone Number must contain at least 10 digits."));
    save(contact);
}

static void button_remove_contact_onRelease() {
    wait_for_server(true);
    // Leads to the list and leaves on_saved and on_cancel alone. The wait isn't lifted here, as
    // before_load does that on the next visit.
    const auto answered = [] { visit_is_over() ? renew_contacts() : _Goto(screens::contacts); };
    _DB_Retrieve_Light(_Server_URL, sql::remove_contact, {{"usr", UserID}, {"id", editing.contact.id}},
                       Resp_EmContact, answered);
}

// ---- somebody from the phone's own contacts

static void find_in_phone() {
    Editing kept = editing;
    // Taken as typed, without trimming or completing, so that whoever comes back without a choice
    // finds the fields as he left them.
    kept.contact = {editing.contact.id, _Get_Text(textfield_full_name), _Get_Text(textfield_phone_number),
                    _Get_Text(checkbox_primary).is_true()};
    choose_phone_contact(
        [kept](const PhoneContact& person) mutable {
            // Name and number are replaced; the id and the primary mark stay, so choosing a person
            // for an existing contact changes that contact and adds none.
            kept.contact.name = person.name;
            kept.contact.phone = person.number;
            open(kept);
        },
        [kept] { open(kept); });
}

// ---- the screen

static void toggle_primary() { _Text(checkbox_primary, !_Get_Text(checkbox_primary).is_true()); }

static void create() {
    band_title("");
    // All that is locked while the server is asked.
    fields =
        engine::make_group({_scene_globalScene, 0, 0, look::width, look::height - look::tabbar_height, 0, 0});
    const Inside inside(fields);
    page_intro("contact_description", 64, "");
    textfield_full_name = captioned_entry("full_name", 240, _Word("Full Name"), engine::Typing::no_emoji);
    textfield_phone_number = captioned_entry("phone_number", 336, _Word("Phone Number"),
                                             engine::Typing::phone, _Word("Country Code + Phone Number"));
    link("find_in_phone", 390, _Word("Choose from your phone's contacts"), find_in_phone);
    checkbox_primary = _Create_Checkbox(true, "primary_contact", look::margin + 13, 440, false);
    text("primary_contact", look::margin + 40, 440, look::inner_width - 40, look::touch_size, "", look::body,
         look::ink);
    on_tap(_objItem("label_primary_contact"), toggle_primary);
    button_save_contact = button("save_contact", 504, "", button_save_contact_onRelease);
    button_remove_contact = button("remove_contact", 568, _Word("Remove Contact"),
                                   button_remove_contact_onRelease, ButtonRole::outlined);
    button_remove_contact.set_color(look::danger);
    button("4726288", 632, _Word("Cancel"), form0_Portrait_back_key_press, ButtonRole::plain);
    // This picture and the next share one place; show_mode leaves one of them visible.
    picture("emergency_contact", look::center, 760, 320, 150, "Backgrounds/EmergencyContacts.png");
    picture("delivery_contact", look::center, 760, 320, 150, "Other_Icons/Delivery_Icon.png");
    wait_for_server = {fields, band_wait("wait_for_contact")};
}

static void show_mode() {
    _Text("label_page_title", _Delivery_Contacts ? _Word("Delivery Contacts") : _Word("Emergency Contacts"));
    _Text("label_contact_description",
          _Delivery_Contacts ? _Word("Provide the full name and phone number of the person you want to be "
                                     "used to deliver your orders.")
                             : _Word("Provide the full name and phone number of the person you want to be "
                                     "notified in case of emergency."));
    _Text("label_primary_contact", _Delivery_Contacts ? _Word("Make as primary contact [delivery]")
                                                      : _Word("Make as primary contact"));
    _Visible("img_delivery_contact", _Delivery_Contacts);
    _Visible("img_emergency_contact", !_Delivery_Contacts);
}

// Fills the fields from `editing`, which before_load must have set by then. An empty id makes it
// the form for a new contact.
static void show_contact() {
    const Contact& contact = editing.contact;
    const bool is_new = contact.id.empty();
    _Text(textfield_full_name, contact.name);
    _Text(textfield_phone_number, contact.phone);
    _Text(checkbox_primary, contact.is_primary);
    _Text(button_save_contact, is_new ? add_contact_caption() : _Word("Save Contact"));
    _Visible(button_remove_contact, !is_new);
    // "Cancel" moves up into the place of the hidden "Remove Contact", 568, and back to 632 when
    // that is shown.
    _Y("button_4726288", is_new ? 568 : 632);
}

static void form28_Portrait_scene_beforeLoad() {
    // Takes what open() left and empties it, so that a later plain _Goto finds no contact and no
    // road and starts with an empty form.
    editing = std::exchange(next, {});
    const bool comes_back = !editing.request.empty();  // from the contacts of the phone
    if (!comes_back) {
        // Drawn once for each visit. On the way back from the phone's contacts the old number
        // stays, so a save repeated after that is still the same request.
        editing.request = _Random_Digits(15);
        Display_Ad_Campaign();
    }
    _Create_Floating_Tabbar(0);
    wait_for_server(false);
    show_mode();
    show_contact();
    // What follows reads the texts that show_contact has just set, so it can't come earlier. A
    // fresh visit doesn't need it.
    if (!comes_back) return;
    for (const Object& field : {textfield_full_name, textfield_phone_number})
        engine::put_back(field, field.text());
}

static const Screen screen{{.number = 28,
                            .create = create,
                            .before_load = form28_Portrait_scene_beforeLoad,
                            .back = button_4726288_onRelease}};

}  // namespace contact_form_screen

std::string add_contact_caption() {
    return _Delivery_Contacts ? _Word("Add Contact [delivery]") : _Word("Add Contact");
}

void edit_contact(const Contact& contact, const ContactRoad& road) {
    // The request is left empty, which is what marks a new visit.
    contact_form_screen::open({contact, road});
}

}  // namespace app

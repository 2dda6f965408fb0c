// The user's emergency contacts or, while `_Delivery_Contacts` holds, those who deliver for his businesses.
#include "app/runtime.h"
#include "form28_portrait.h"
#include "form29_portrait.sql.h"

namespace app::form29 {

static Response EmContacts{"EmContacts"};
static ServerList contacts;
// The mode that the list was last filled for, so that show_mode can notice a change.
static std::string mode_shown;

// Rows count from 1, as Populate_Em_List hands them out.
static Contact contact_of(double row) {
    const Record& record = contacts.record;
    return {record["ID"][row], record["FULL_NAME"][row], record["PHONE_NUMBER"][row],
            record["PRIMARY_CONTACT"][row].text() == "T"};
}

constexpr double row_height = 76;

static void table_emergency_contacts_onRowRender(const RowEvent& event) {
    // The row's number is what Populate_Em_List gave to _Insert_Row. The contact is read from the
    // record now and copied into the card's handler, which runs long after this function has
    // ended.
    const Contact contact = contact_of(event.data[1].number());
    const Inside row(event.row);
    const Inside inside(card("contact", look::center, row_height / 2, look::inner_width, row_height - 12,
                             [contact] { edit_contact(contact); }));
    // Measured within the card, which is 76 - 12 = 64 high, so its middle is 32. The name starts
    // at 56 with or without a crown, which keeps the names in one line, and its width is what the
    // phone number and a gap leave over.
    constexpr double middle = (row_height - 12) / 2, name_x = 56, phone_width = 140,
                     right = look::inner_width - 16;
    if (contact.is_primary) picture("Primary", 32, middle, 24, 24, "Other_Icons/Crown.png");
    text("Full_Name", name_x, middle, right - phone_width - look::gap - name_x, 48, contact.name,
         look::strong, look::ink);
    text("Telefono", right, middle, phone_width, 24, contact.phone, look::body, look::muted,
         engine::Align::right);
}

static void Populate_Em_List() {
    // Only the number of the record goes into a row. Its content is looked up when the row is
    // drawn, so `contacts.record` must still hold the same records then. An empty answer adds no
    // rows.
    for (double row = 1; row <= contacts.record.RECORDCOUNT; ++row)
        _Insert_Row(contacts.table, 0, row_height, true, row);
}

static void load() {
    // The mode is read at the moment of asking, so `_Delivery_Contacts` must be set before the
    // screen loads.
    contacts.fill(sql::contacts, {{"usr", UserID}, {"mode", Contact::mode()}}, EmContacts, Populate_Em_List);
}

static void back_to_profile() { _Goto("34p"); }

static void create() {
    band_head("back_from_contacts", "", back_to_profile);
    paragraph("contacts_description", 142, 72,
              _Word("You can select any contact in this list to update or delete it. If you want to add a "
                    "new contact, use the button below."));
    // The list runs from 188 to 40 above the middle of this button, so moving the button also
    // changes the height of the list.
    constexpr double add_y = look::height - look::tabbar_height - 48;
    contacts.create(
        {.name = "emergency_contacts", .load = load, .on_row = table_emergency_contacts_onRowRender}, 188,
        add_y - 40);
    button("add_contact", add_y, _Word("Add Contact"), [] { edit_contact(); });
    // The list has just been made anew, so what was shown before no longer counts.
    mode_shown = "";
}

// Contacts of the other mode are none of these.
static void show_mode() {
    // The exchange stores the new mode and hands back the old one for the comparison, so the list
    // is forgotten once per change and kept when the user returns in the same mode.
    if (std::exchange(mode_shown, Contact::mode()) != Contact::mode()) contacts.forget();
    _Text("label_page_title", _Delivery_Contacts ? _Word("Delivery Contacts") : _Word("Emergency Contacts"));
    contacts.nothing =
        _Delivery_Contacts
            ? _Word("Add your first delivery contact, you can do so by tapping the button below.")
            : _Word("Add your first emergency contact, you can do so by tapping the button below.");
}

static void form29_Portrait_scene_beforeLoad() {
    Selected_Tabbar = Previous_Sel_Tabbar = 0;
    _default_keyboard_slide_dy_(0);
    _Create_Floating_Tabbar(0);
    // Before the list is renewed, so that contacts of the other mode are gone and the text for an
    // empty list fits the mode.
    show_mode();
    contacts.renew();
}

// `back` and the control in the header share one handler, so both ways out lead to the same
// screen.
static const Screen screen{{.number = 29,
                            .create = create,
                            .before_load = form29_Portrait_scene_beforeLoad,
                            .back = back_to_profile}};

}  // namespace app::form29

// The user's emergency contacts or, while `_Delivery_Contacts` holds, those who deliver for his businesses.
#include "screens/friends/contacts_screen.h"

#include "app/platform/runtime.h"
#include "contacts_screen.sql.h"
#include "screens/friends/contact_form_screen.h"
#include "screens/friends/person_card.h"

namespace app {
namespace contacts_screen {

static Response EmContacts{"EmContacts"};
static ServerList contacts;
// The mode whose contacts the list holds. "" stands for none yet and differs from both modes.
static std::string mode_shown;
static const OfUser mode_of_user{mode_shown};

// Used for drawing a card and for opening it, so the editor gets what the user saw. The id it
// carries makes the editor change this contact and not add another.
static Contact contact_of(const Row& row) {
    return {row["ID"], row["FULL_NAME"], row["PHONE_NUMBER"], row.is("PRIMARY_CONTACT")};
}

static void table_emergency_contacts_onRowRender(const Row& row) {
    const Contact contact = contact_of(row);
    constexpr double crown_width = 36;
    // Each card gets the same crown_width, with a crown or without, so that the names line up.
    const Inside inside(person_card(contact.name, contact.phone, crown_width));
    if (contact.is_primary) picture("Primary", 28, person_card_height / 2, 24, 24, "Other_Icons/Crown.png");
}

static void table_emergency_contacts_onRowRelease(const Row& row) { edit_contact(contact_of(row)); }

// The mode is read at each call, so a reload after a switch asks for the contacts of the mode that
// holds then.
static void load() { contacts.fill(sql::contacts, {{"usr", UserID}, {"mode", Contact::mode()}}, EmContacts); }

static void back_to_profile() { _Goto(screens::account); }

static void create() {
    band_head("back_from_contacts", "");
    page_intro("contacts_description", 72,
               _Word("You can select any contact in this list to update or delete it. If you want to add a "
                     "new contact, use the button below."));
    // Counted up from the tab bar. The list's measure below is derived from it, so the button and
    // the list move together.
    constexpr double add_y = look::height - look::tabbar_height - 48;
    contacts.create({.name = "emergency_contacts",
                     .load = load,
                     .draw_row = table_emergency_contacts_onRowRender,
                     .open_row = table_emergency_contacts_onRowRelease,
                     .row_height = person_row_height,
                     .nothing_picture = "Backgrounds/No_Data.png"},
                    188, add_y - 40);
    // Without arguments the editor starts empty and leads back to this list.
    button("add_contact", add_y, "", [] { edit_contact(); });
    // The list is new, so no mode has been shown in it; the next show_mode will see a difference
    // and start from nothing.
    mode_shown = "";
}

// Contacts of the other mode are none of these.
static void show_mode() {
    // Stores the present mode and compares the one before. From "emergency" to "delivery" the old
    // rows are dropped; with the same mode they stay while the list loads again.
    if (std::exchange(mode_shown, Contact::mode()) != Contact::mode()) contacts.forget();
    _Text("label_page_title", _Delivery_Contacts ? _Word("Delivery Contacts") : _Word("Emergency Contacts"));
    _Text("button_add_contact", add_contact_caption());
    contacts.nothing =
        _Delivery_Contacts
            ? _Word("Add your first delivery contact, you can do so by tapping the button below.")
            : _Word("Add your first emergency contact, you can do so by tapping the button below.");
}

static void form29_Portrait_scene_beforeLoad() {
    _Create_Floating_Tabbar(0);
    // Has to come before renew(), which would otherwise load over rows of the other mode.
    show_mode();
    contacts.renew();
}

static const Screen screen{{.number = 29,
                            .create = create,
                            .before_load = form29_Portrait_scene_beforeLoad,
                            .back = back_to_profile}};

}  // namespace contacts_screen

void renew_contacts() {
    // There is no table until the screen has been created. Nothing is lost then, because
    // before_load renews the list when the user gets there.
    if (contacts_screen::contacts.table) contacts_screen::contacts.renew();
}

}  // namespace app

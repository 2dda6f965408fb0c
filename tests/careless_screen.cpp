// A screen whose author has remembered nothing: it locks no control, tells no failure, deletes no rows, gives
// no way back twice and forgets nobody. The defaults do it for him; test_journey_careless.cpp watches over
// them.
#include "app/platform/runtime.h"
#include "contact_form_screen.sql.h"
#include "contacts_screen.sql.h"

namespace {

using namespace app;

Response Careless_Contacts{"Careless_Contacts"}, Careless_Removal{"Careless_Removal"},
    Careless_Payment{"Careless_Payment"};
Object table;
Wait wait_for_server, wait_for_payment;

void list_contacts() {
    const Record& contacts = Careless_Contacts.DB_REC;
    for (double row = 1; row <= contacts.RECORDCOUNT; ++row)
        _Insert_Row(table, 0, 90, false, contacts["ID"][row], contacts["FULL_NAME"][row]);
}

void load() {
    _DB_Retrieve_Light(_Server_URL, sql::contacts, {{"usr", UserID}, {"mode", "emergency"}},
                       Careless_Contacts, list_contacts);
}

void remove(const Value& id) {
    wait_for_server(true);
    _DB_Retrieve_Light(_Server_URL, sql::remove_contact, {{"usr", UserID}, {"id", id}}, Careless_Removal, [] {
        wait_for_server(false);
        _Flying_Box("Contact deleted");
        load();
    });
}

void draw_contact(const RowEvent& event) {
    text("contact", look::margin, 45, 200, 30, event.data[2], look::body, look::ink);
    button("delete", 380, 45, 140, "Delete " + event.data[2].text(), [id = event.data[1]] { remove(id); });
}

void create() {
    band_head("back_from_careless", "Careless");
    wait_for_server = {Object(), wait_picture("wait_for_careless", look::center, 900)};
    const Object pay = button("pay", 960, "Pay", [] {
        wait_for_payment(true);
        _DB_Retrieve_Light(
            _Server_URL, {"*SELECT 'payment'"}, {}, Careless_Payment, [] { wait_for_payment(false); },
            either_way);
    });
    wait_for_payment = {pay, wait_picture("wait_for_payment", look::center, 900)};
    table = _Create_Table("careless", look::center, 500, look::width, 600, draw_contact);
}

void before_load() {
    list_contacts();  // what is known, until the server has answered
    load();
}

const Screen screen{
    {.number = 91, .create = create, .before_load = before_load, .back = [] { _Goto(screens::home); }}};

// ---- careless texts: one has no room, one stays English, one writes money in its own way

void create_texts() {
    text("notice", look::margin, 200, 120, 24, _Word("We can't reach our server right now."), look::body,
         look::ink);
    text("thanks", look::margin, 300, 300, 24, "Thank you for your visit", look::body, look::ink);
    text("price", look::margin, 400, 300, 24, _Str(12.5) + " $", look::body, look::ink);
}

const Screen texts_screen{{.number = 92, .create = create_texts, .back = [] { _Goto(screens::home); }}};

}  // namespace

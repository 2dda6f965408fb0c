// Two screens whose author has remembered nothing.
//
// The defaults do most of it for him, as test_journey_careless.cpp proves: he locks no control, frees others
// than he has locked, shows no waiting and doesn't end it, tells no failure, deletes no rows, doesn't care
// which of two answers comes last or whether their user has gone on, ends no timer, closes no popup, knows no
// way back, asks nobody who leaves a filled form, and clears neither records nor fields nor documents for the
// next user.
//
// What no default can know fails a test: a text that he keeps himself (test_rooms.cpp), an INSERT that adds a
// row for each time that it is sent (test_server_statements.cpp), a text that has no room, isn't translated
// (tools/words) or writes money in its own way.
#include "app/platform/runtime.h"
#include "contact_form_screen.sql.h"
#include "contacts_screen.sql.h"

namespace {

using namespace app;

Response Careless_Contacts{"Careless_Contacts"}, Careless_Removal{"Careless_Removal"},
    Careless_Payment{"Careless_Payment"}, Careless_Question{"Careless_Question"},
    Careless_Addition{"Careless_Addition"};
Object table, label_seconds;
double seconds = 0;
std::string last_deleted;  // test_rooms.cpp names it
Wait wait_for_server, wait_for_payment;

void list_contacts() {
    for (const Row contact : Careless_Contacts.DB_REC)
        _Insert_Row(table, 0, 90, false, contact["ID"], contact["FULL_NAME"]);
}

void load() {
    _DB_Retrieve_Light(_Server_URL, sql::contacts, {{"usr", UserID}, {"mode", "emergency"}},
                       Careless_Contacts, list_contacts);
}

void remove(const Value& id, const std::string& name) {
    wait_for_server(true);
    _DB_Retrieve_Light(_Server_URL, sql::remove_contact, {{"usr", UserID}, {"id", id}}, Careless_Removal,
                       [=] {
                           wait_for_server(false);
                           last_deleted = name;
                           _Flying_Box("Contact deleted");
                           load();
                       });
}

void draw_contact(const RowEvent& event) {
    text("contact", look::margin, 45, 200, 30, event.data[2], look::body, look::ink);
    button("delete", 380, 45, 140, "Delete " + event.data[2].text(),
           [id = event.data[1], name = event.data[2].text()] { remove(id, name); });
}

void ask() {
    _DB_Retrieve_Light(_Server_URL, sql::contacts, {{"usr", UserID}, {"mode", "question"}}, Careless_Question,
                       [] {
                           _Goto(screens::account);
                           _Msgbox("", "Answered");
                       });
}

void explain() {
    const Inside popup(cover(_scene_globalScene, look::ink));
    text("explanation", look::margin, look::center, look::inner_width, 40, "Explained " + last_deleted,
         look::body, look::white);
}

void count_seconds() {
    seconds = 0;
    _Timer_Create(
        1000, [] { _Text(label_seconds, "Seconds: " + _Str(++seconds)); }, 0);
}

void create() {
    band_head("back_from_careless", "Careless");
    label_seconds = text("seconds", look::margin, 150, 200, 30, "", look::body, look::ink);
    entry("careless_name", 820, "Name");
    entry("careless_note", 890, "Note");
    button("ask", 260, 150, 100, "Ask", ask);
    button("explain", 390, 150, 120, "Explain", explain);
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
    count_seconds();
    _Save_To_Disk("$D_Careless", _User_Full_Name);
}

const Screen screen{{.number = 991, .create = create, .before_load = before_load}};

// ---- careless texts: one has no room, one stays English, one writes money in its own way, one lacks its
// value

void add_contact() {
    _DB_Retrieve_Light(
        _Server_URL,
        {"*INSERT INTO Contacts (USER_ID,MODE,FULL_NAME) VALUES ('@@UID@@','emergency','@@name@@')"},
        {{"UID", UserID}, {"name", "Eva"}}, Careless_Addition, [] { _Flying_Box(_Word("Done")); });
}

void create_texts() {
    text("notice", look::margin, 200, 120, 24, _Word("We can't reach our server right now."), look::body,
         look::ink);
    text("thanks", look::margin, 300, 300, 24, "Thank you for your visit", look::body, look::ink);
    text("price", look::margin, 400, 300, 24, _Str(12.5) + " $", look::body, look::ink);
    text("change", look::margin, 450, 300, 24, _Word("Add {amount}"), look::body, look::ink);
    button("add", 500, _Word("Add"), add_contact);
    entry("own_words", 600, _Word("Name"));
}

const Screen texts_screen{{.number = 992, .create = create_texts}};

}  // namespace

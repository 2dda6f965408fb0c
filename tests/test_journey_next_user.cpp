// Two people use one phone, one after the other. What the first has begun on a bad network is no business of
// the next: he reads nothing of it, repeats nothing, and finds none of its values on his screens.
#include <gtest/gtest.h>

#include <functional>

#include "tests/phone.h"

using namespace tests;

namespace {

// One row of the parameter table. The test signs `user` in, holds back the answers to requests
// that contain `request`, runs `begin`, and later compares what the query `unchanged` yields with
// what it yielded at the start.
struct Errand {
    const char *name, *user, *request;  // whose answer comes after the sign-off
    // It ends with the touch that sends the request and waits for no outcome, because the answer
    // to that request is still held back.
    std::function<void(Phone&)> begin;
    const char* unchanged;  // what the next one's account holds before and after
};

void change_sos_code(Phone& phone) {
    phone.open_screen(screens::account);
    phone.scroll_to("Change SOS code");
    phone.touch("Change SOS code");
    phone.type("textfield_inputbox000_text", "7777");
    phone.touch("Update");
}

void close_account(Phone& phone) {
    phone.open_screen(screens::account);
    phone.scroll_to("Close Account");
    phone.touch("Close Account");
    phone.touch("Yes");
}

void drive_only_for_businesses(Phone& phone) {
    phone.open_screen(screens::business);
    phone.scroll_to("Drive only for Businesses");
    phone.touch("Drive only for Businesses");
    phone.touch("Yes");
}

void accept_order(Phone& phone) {
    phone.open_screen(screens::store_orders);
    phone.wait_for("Ana Rivero");
    phone.touch("Ana Rivero");
    phone.wait_for("Accept Order");
    phone.touch("Accept Order");
}

void close_store(Phone& phone) {
    phone.open_screen(screens::my_stores);
    phone.wait_for("Horno Azul");
    phone.touch("Horno Azul");
    phone.touch("button_business_options_close");
}

void add_vehicle(Phone& phone) {
    phone.open_screen(screens::business);
    phone.scroll_to("Add a Vehicle");
    phone.touch("Add a Vehicle");
    phone.wait_for("Zona Caribe");
    phone.touch("OK");
}

void edit_vehicle(Phone& phone) {
    // Kept as a name because the field is read, scrolled to and typed into.
    const std::string color = "textfield__auto_form_Vehicles_COLOR";
    phone.open_screen(screens::business);
    phone.scroll_to("My Vehicles");
    phone.touch("My Vehicles");
    phone.wait_for("Norte Carga UVA-303-C");
    phone.touch("Norte Carga UVA-303-C");
    // The form opens before its values are there. Typing begins when the old colour can be read,
    // so that the new one replaces it and is not itself overwritten by a late answer.
    phone.wait_until([&] { return !phone.text(color).empty(); }, "the vehicle");
    phone.scroll_to(color);
    phone.type(color, "Rojo");
    phone.touch("img_save_edit_vehicle");
}

void add_contact(Phone& phone) {
    phone.open_screen(screens::contact_form);
    phone.type("textfield_full_name", "Raúl Paz");
    phone.type("textfield_phone_number", "9841000044");
    phone.touch("Add Contact");
}

void change_password(Phone& phone) {
    phone.open_screen(screens::change_password);
    // Both fields get the same word, as a change of password needs its repetition to match.
    for (const char* field : {"textfield_pwd_change1", "textfield_pwd_change2"}) phone.type(field, "sesame");
    phone.touch("button_change_password");
}

void rename(Phone& phone) {
    phone.open_screen(screens::profile);
    phone.wait_for("Profile");
    phone.pass(1);
    phone.type("textfield__auto_form_User_Profile_FIRST_NAME", "Anabel");
    phone.touch("img_save_edit_profile");
}

void cancel_plan(Phone& phone) {
    phone.open_screen(screens::account);
    phone.scroll_to("Cancel SOS Plan");
    phone.touch("Cancel SOS Plan");
    phone.wait_for("Your current SOS plan is");
    phone.touch("Yes");
}

void remove_card(Phone& phone) {
    phone.open_screen(screens::wallet);
    phone.touch("img_remove_card_4");
    phone.touch("Remove");
}

void top_up(Phone& phone) {
    phone.open_screen(screens::pay);
    phone.type("textfield_amount_to_recharge", "100");
    phone.touch("button_proceed_with_recharge");
    phone.touch("Yes");
}

void order(Phone& phone) {
    // The fields of the file end with the byte FA. The literal is cut where the next field begins
    // with a hex digit, as in 20.6476, Agua or Costa: a hex escape takes in all hex digits that
    // follow it, so "\xFA20" in one piece would be a single escape out of range.
    phone.keep("$D_Current_Location.txt",
               "Avenida 28 Norte 239\xFA"
               "20.6476\xFA-87.083\xFA"
               "Agua Clara\xFAPlaya\xFA"
               "Costa\xFAMX");
    phone.open_screen("990p");
    phone.touch("fill cart");
    phone.open_screen(screens::checkout);
    // The order can be placed once the charges are known, and a total that starts with "$" is the
    // sign of that.
    phone.wait_until([&] { return phone.text("label_amount_total").starts_with("$"); }, "the charges");
    phone.touch("Place Order");
}

// The queries look at Eva, by her address or by her ID 5, although another user begins the errand.
// TopUp and Order wait for the same piece of SQL and differ in the screens that lead to it. A new
// row needs a name that is unique and made of letters, digits or underscores, since it becomes
// part of the test's name.
const Errand errands[] = {
    {"NewSosCode", "ana@demo.test", "SET PANIC_BUTTON_SECURITY_CODE", change_sos_code,
     "SELECT PANIC_BUTTON_SECURITY_CODE FROM Users WHERE EMAIL='eva@demo.test'"},
    {"ClosedAccount", "dario@demo.test", "UPDATE Users SET STATUS", close_account,
     "SELECT STATUS FROM Users WHERE EMAIL='eva@demo.test'"},
    {"WorkForBusinesses", "celia@demo.test", "ONLY_FOR_BUSINESS='T'", drive_only_for_businesses,
     "SELECT group_concat(ID || CURRENT_STATE) FROM Vehicles WHERE DRIVER_ID=5"},
    {"StoreOrder", "celia@demo.test", "UPDATE Orders SET ORDER_TYPE", accept_order,
     "SELECT COUNT(*) FROM Orders WHERE DRIVER_ID=5"},
    {"ClosedStore", "celia@demo.test", "SET CURRENT_STATE='F'", close_store,
     "SELECT COUNT(*) FROM Businesses WHERE OWNER_ID=5"},
    {"NewVehicle", "celia@demo.test", "rnd=82530", add_vehicle,
     "SELECT COUNT(*) FROM Vehicles WHERE OWNER_ID=5"},
    {"EditedVehicle", "celia@demo.test", "SAVED='T'", edit_vehicle,
     "SELECT group_concat(COLOR) FROM Vehicles WHERE OWNER_ID=5"},
    {"NewContact", "ana@demo.test", "INSERT INTO Contacts", add_contact,
     "SELECT COUNT(*) FROM Contacts WHERE USER_ID=5"},
    {"NewPassword", "ana@demo.test", "SET PASSWORD", change_password,
     "SELECT PASSWORD FROM Users WHERE EMAIL='eva@demo.test'"},
    {"NewName", "ana@demo.test", "EDITED(FIRST_NAME", rename,
     "SELECT FULL_NAME FROM Users WHERE EMAIL='eva@demo.test'"},
    {"CancelledPlan", "ana@demo.test", "SET PLAN_NAME=''", cancel_plan,
     "SELECT PLAN_NAME FROM Users WHERE EMAIL='eva@demo.test'"},
    {"RemovedCard", "ana@demo.test", "DELETE FROM Cards", remove_card,
     "SELECT COUNT(*) FROM Cards WHERE USER_ID=5"},
    {"TopUp", "ana@demo.test", "INSERT INTO Orders", top_up,
     "SELECT SUM(CENTS) FROM Movements WHERE USER_ID=5"},
    {"Order", "ana@demo.test", "INSERT INTO Orders", order,
     "SELECT COUNT(*) FROM Orders WHERE PASSENGER_ID=5"},
};
}  // namespace

// It holds no state: world and phone are made in the test body, so that one errand leaves nothing
// behind for the next.
class NextUser : public testing::TestWithParam<Errand> {};

TEST_P(NextUser, HearsNothingOfWhatTheLastOneHasBegun) {
    const Errand& errand = GetParam();
    World world;
    Phone phone(world);
    // Read before the first sign-in, so that a change made under the wrong account shows up at the
    // end.
    const std::string before = world.value(errand.unchanged);
    phone.sign_in(errand.user);
    // Set after the sign-in and before the errand, so that the hold is in place when the errand
    // sends its request.
    phone.hold_answers(errand.request);
    errand.begin(phone);
    phone.open_screen("990p");
    phone.touch("sign off");
    phone.sign_in("eva@demo.test");
    // The order matters here: the late answers reach the phone when Eva is already signed in. The
    // time that follows gives room for a repeated request or a late message box.
    phone.let_answers();
    phone.pass(60);
    EXPECT_FALSE(phone.shows("img__msgbox_background") || phone.shows("img__flying_box"));
    EXPECT_FALSE(phone.shows("button__msgbox_1"));
    // A late answer of the first user must not lead her to one of his screens either.
    EXPECT_EQ(phone.screen(), screens::home);
    EXPECT_EQ(world.value(errand.unchanged), before);
    EXPECT_EQ(phone.kept("$D_User_Login"), "eva@demo.test");
    phone.open_screen(screens::account);
    EXPECT_EQ(phone.text("label_hello_user"), "Eva Montes");
    phone.touch("Change SOS code");
    // The box is the one in which the SOS errand typed 7777, so a value left over from it would
    // show here.
    EXPECT_NE(phone.text("textfield_inputbox000_text"), "7777");
}

// The last argument turns a row into the end of its test name, as in
// Errands/NextUser.HearsNothingOfWhatTheLastOneHasBegun/TopUp.
INSTANTIATE_TEST_SUITE_P(Errands, NextUser, testing::ValuesIn(errands),
                         [](const auto& errand) { return std::string(errand.param.name); });

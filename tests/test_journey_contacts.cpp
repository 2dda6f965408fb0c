// Emergency and delivery contacts: added, changed and removed, typed or from the phone's own.
#include <gtest/gtest.h>

#include <cstdlib>

#include "tests/phone.h"

using namespace tests;

namespace {

// GoogleTest builds the fixture anew for each test, so each has its own world and phone. The world
// is declared before the phone because the phone is built on it and has to be destroyed first.
class Contacts : public testing::Test {
  protected:
    void open_list() {
        ana.sign_in("ana@demo.test");
        ana.open_screen(screens::contacts);
        ana.wait_for("Eva Montes");
    }
    // Fills in the form without sending it. The caller sends it with another touch of "Add
    // Contact", a label the list and the form share, so the wait for the form's screen has to come
    // before the typing.
    void begin_new(const std::string& name, const std::string& number) {
        ana.touch("Add Contact");
        ana.wait_for_screen(screens::contact_form);
        ana.type("textfield_full_name", name);
        ana.type("textfield_phone_number", number);
    }
    // Reads the table, not the screen: name, number and primary flag of user 1's contacts in the
    // order of their IDs, joined by ", ". With no rows group_concat gives NULL, which the tests
    // expect as an empty string.
    std::string saved(const std::string& mode = "emergency") {
        return world.value(
            "SELECT group_concat(FULL_NAME||' '||PHONE_NUMBER||' '||PRIMARY_CONTACT,', ') FROM "
            "(SELECT * FROM Contacts WHERE USER_ID=1 AND MODE='" +
            mode + "' ORDER BY ID)");
    }

    World world;
    Phone ana{world};
    const std::string eva = "Eva Montes 9841000005 T";
};

TEST_F(Contacts, AreAddedChangedAndRemoved) {
    open_list();
    // Without its blanks the name has 2 characters, with them 4, so the complaint shows that
    // blanks don't count. The number is too short as well, with 8 digits, but the name is
    // complained of first.
    begin_new(" Li ", "984 100-00");
    ana.picture("contact_new");
    ana.touch("Add Contact");
    ana.wait_for("Full Name must contain at least 3 characters.");
    ana.touch("OK");
    ana.type("textfield_full_name", " Raúl Ñandú ");
    ana.touch("Add Contact");
    ana.wait_for("Phone Number must contain at least 10 digits.");
    ana.touch("OK");
    // Written differently from the stored 9841000005, yet the same number once the signs and the
    // +52 are left out.
    ana.type("textfield_phone_number", "+52 (984) 100-0005");
    ana.touch("Add Contact");
    ana.wait_for("That phone number is already associated with another emergency contact!");
    ana.touch("OK");
    ana.type("textfield_phone_number", "984 100-0044");
    ana.touch("Make this the primary contact");
    // Two quick touches must leave one row, which the comparison with saved() below would show.
    ana.touch_twice("Add Contact");
    ana.wait_for("Raúl Ñandú");
    EXPECT_EQ(ana.screen(), screens::contacts);
    EXPECT_EQ(saved(), eva + ", Raúl Ñandú +529841000044 T");

    ana.touch("Raúl Ñandú");
    ana.wait_for_screen(screens::contact_form);
    ana.picture("contact_open");
    // Another country code before the same ten digits still counts as the same number.
    ana.type("textfield_phone_number", "+1 9841000005");
    ana.touch("Save Contact");
    ana.wait_for("That phone number is already associated with another emergency contact!");
    ana.touch("OK");
    // Nine digits in all, and accepted: the minimum of ten that stopped "984 100-00" doesn't hold
    // for this number with its own country code.
    ana.type("textfield_phone_number", "+34 600 1000");
    ana.touch("Save Contact");
    ana.wait_for("+346001000");
    ana.picture("contacts");
    EXPECT_EQ(saved(), eva + ", Raúl Ñandú +346001000 T");

    ana.touch("Raúl Ñandú");
    ana.wait_for_screen(screens::contact_form);
    ana.type("textfield_phone_number", "9841000005");  // of somebody else
    // Removal goes by the contact that was opened, not by what stands in the form: the number
    // typed is Eva's, and hers is the row that stays.
    ana.touch("Remove Contact");
    ana.wait_for_screen(screens::contacts);
    EXPECT_EQ(saved(), eva);
}

TEST_F(Contacts, AreSavedOnceHoweverOftenItIsTried) {
    open_list();
    begin_new("Raúl Paz", "9841000044");
    ana.lose_answers("INSERT INTO Contacts");
    ana.touch("Add Contact");
    ana.wait_for("Network Error");
    ana.touch("Cancel");
    EXPECT_EQ(ana.screen(), screens::contact_form) << "nobody knows whether it is done";
    ana.type("textfield_phone_number", "9841000055");
    // The first attempt may have stored its row although its answer was lost. This one must end
    // with a single row holding the new number, not with a second contact.
    ana.touch("Add Contact");
    ana.wait_for("+529841000055");
    EXPECT_EQ(saved(), eva + ", Raúl Paz +529841000055 F");

    ana.touch("Eva Montes");
    ana.wait_for_screen(screens::contact_form);
    // Here the request itself gets lost, so the row is still there after the error and "Try again"
    // has to do the deletion.
    ana.lose_requests("DELETE FROM Contacts");
    ana.touch("Remove Contact");
    ana.wait_for("Network Error");
    EXPECT_NE(saved().find(eva), std::string::npos);
    ana.touch("Try again");
    ana.wait_for_screen(screens::contacts);
    EXPECT_EQ(saved(), "Raúl Paz +529841000055 F");
}

TEST_F(Contacts, LeaveNothingBehindInTheEditor) {
    open_list();
    ana.touch("Eva Montes");
    ana.wait_for_screen(screens::contact_form);
    EXPECT_EQ(ana.text("textfield_phone_number"), "9841000005");
    ana.touch("Home");
    ana.wait_for_screen(screens::home);
    ana.open_screen(screens::contacts);
    ana.wait_for("Eva Montes");
    begin_new("Raúl Paz", "9841000044");
    EXPECT_FALSE(ana.sees("Remove Contact"));

    ana.hold_answers("INSERT INTO Contacts");
    ana.touch("Add Contact");
    ana.key("back");
    ana.wait_for("Eva Montes");
    // The list was drawn again while the answer was held. Renaming her in the database makes that
    // list out of date, so the new name has to come with a later reading.
    world.run("UPDATE Contacts SET FULL_NAME='Eva' WHERE USER_ID=1 AND FULL_NAME='Eva Montes'");
    ana.let_answers();
    ana.pass(2);
    EXPECT_TRUE(ana.sees("Raúl Paz") && ana.sees("Eva")) << "the list is as new as the answer";
    EXPECT_EQ(ana.screen(), screens::contacts);
}

TEST_F(Contacts, AreNotLostUnheardByWhoHasGoneOn) {
    const std::string add = "INSERT INTO Contacts";
    open_list();
    begin_new("Raúl Paz", "9841000044");
    world.let_in(Stranger::refusal, add);
    ana.hold_answers(add);
    ana.touch("Add Contact");
    ana.pass(1);
    ana.touch("Wallet");
    ana.let_answers();
    ana.wait_for("Network Error");
    EXPECT_EQ(saved(), eva);
    ana.touch("Try again");
    // He stays in the wallet, so no change of screen tells that the retry is done; the table is
    // watched instead.
    ana.wait_until([&] { return saved() == eva + ", Raúl Paz +529841000044 F"; }, "the contact");
    ana.pass(1);
    EXPECT_EQ(ana.screen(), screens::wallet);
}

TEST_F(Contacts, WhoDeliversIsNoneForEmergencies) {
    // open_list() waits for a contact that is gone after this, so the test signs in by itself.
    world.run("DELETE FROM Contacts WHERE USER_ID=1");
    ana.sign_in("ana@demo.test");
    ana.touch("Business");
    ana.wait_for_screen(screens::business);
    ana.touch("Delivery Contacts");
    ana.wait_for("Add your first delivery contact with the button below.");
    ana.picture("contacts_none");
    begin_new("Eva Montes", "9841000005");
    ana.picture("contact_delivers");
    ana.touch("Add Contact");
    ana.wait_for("+529841000005");
    EXPECT_EQ(saved("delivery"), "Eva Montes +529841000005 F");
    EXPECT_EQ(saved(), "");
}

TEST_F(Contacts, ComeFromThePhonesOwn) {
    phone_file(world.folder(), "people",
               R"({"contacts": [
                   {"name": "Zoe", "phoneNumbers": [{"type": "mobile", "number": "984 100 0046"}]},
                   {"name": "Raúl, Paz", "phoneNumbers": [{"type": "work", "number": "1"},
                                                          {"type": "mobile", "number": "(984) 100-0044"}]}]})");
    setenv("PHONE_CONTACTS", (world.folder() + "/people").c_str(), 1);
    setenv("PHONE_DENIED", "Contacts", 1);
    // The fixture's phone was built before the test began, so another one is built while the
    // variables are set. They are unset at once because they belong to the whole process and would
    // reach later tests.
    ana = Phone(world);
    unsetenv("PHONE_CONTACTS");
    unsetenv("PHONE_DENIED");
    open_list();
    ana.touch("Eva Montes");
    ana.wait_for_screen(screens::contact_form);
    ana.type("textfield_full_name", "Eva M.");
    ana.touch("Choose from your phone's contacts");
    ana.wait_for("Allow this application to read your contacts?");
    ana.touch("No");
    ana.wait_for_screen(screens::contact_form);
    EXPECT_EQ(ana.text("textfield_full_name"), "Eva M.") << "what was typed";

    ana.touch("Choose from your phone's contacts");
    ana.touch("Yes");
    ana.pass(1);
    // Typed without accent or capital, it has to find "Raúl, Paz" and leave out the other contact.
    ana.type("textfield_contact_to_search", "raul");
    ana.key("enter");
    ana.wait_for("Raúl, Paz");
    ana.picture("contact_from_phone");
    EXPECT_FALSE(ana.sees("Zoe") || ana.sees("Invite Contacts"));
    ana.touch("Raúl, Paz");
    ana.wait_for_screen(screens::contact_form);
    ana.touch("Home");
    ana.touch("No");  // he isn't given up unasked
    ana.touch("Save Contact");
    ana.wait_for_screen(screens::contacts);
    // The chosen person replaces the name and number of the contact being edited, and its primary
    // flag stays T. Of his two numbers the mobile one is taken, not the "1" listed first.
    EXPECT_EQ(saved(), "Raúl, Paz +529841000044 T") << "the one that was open";
}

}  // namespace

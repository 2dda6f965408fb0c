// The server refuses a change once and does it the next time, as after a deadlock: nobody hears that it is
// done before it is, nobody reads the words of a database, and everybody can try again.
#include <gtest/gtest.h>

#include "tests/phone.h"

using namespace tests;

namespace {

struct Change {
    const char* name;
    // The event of an SQLite trigger, put behind BEFORE. Naming a column limits the refusal to
    // statements that set it, so other writes to the same table still pass.
    std::string write;               // to the database, which refuses it once
    std::function<void()> make;      // ends with the touch that asks for it
    // The first entry is also what the refusal is recognised by: the test waits for it before
    // checking anything else.
    std::vector<std::string> again;  // what the user touches then
    // An expression, with its FROM where needed, that follows SELECT and must give 1 when the
    // change is stored and something else before.
    std::string is_done;             // in SQL
    std::string told = "";           // then, and not before
};

class RefusedChanges : public testing::Test {
  protected:
    // Runs the changes one after the other on the same phone and world, so a row may start from
    // the screen or the data that the row before it has left. Their order matters.
    void expect_second_tries(const std::vector<Change>& changes) {
        for (const Change& change : changes) {
            SCOPED_TRACE(change.name);
            const auto is_done = [&] { return world.value("SELECT " + change.is_done) == "1"; };
            // ABORT undoes the statement and hands the text to the server as the database's error.
            // The trigger refuses each such write until it is dropped.
            world.run("CREATE TRIGGER Refuses BEFORE " + change.write +
                      " BEGIN SELECT RAISE(ABORT,'Deadlock, victim 57'); END");
            change.make();
            phone.wait_for(change.again[0]);
            phone.picture(std::string("refused_") + change.name);
            // At the refusal neither the database's words may be on the screen nor the change be
            // stored.
            EXPECT_FALSE(phone.sees("Deadlock") || is_done());
            EXPECT_FALSE(!change.told.empty() && phone.sees(change.told));
            // Dropped before the second try, which must go through, and also because the next
            // change creates a trigger of the same name.
            world.run("DROP TRIGGER Refuses");
            // Nothing is typed again here, so the screen must have kept what the user entered.
            for (const std::string& control : change.again) phone.touch(control);
            phone.wait_until(is_done, "the change");
            phone.wait_for(change.told);
            // Closes a message of success if there is one, as it would cover the screen for the
            // next change.
            if (phone.sees("OK")) phone.touch("OK");
            phone.pass(1);
        }
    }
    // A row may lie below the visible part of a long list, so it is scrolled into view before the
    // touch.
    void choose(const std::string& row) {
        phone.scroll_to(row);
        phone.touch(row);
    }
    // Goes by way of home, so that the screen is entered anew even if the phone already shows it,
    // and waits for a text that proves it is filled.
    void open(const std::string& screen, const std::string& to_see) {
        phone.open_screen(screens::home);
        phone.open_screen(screen);
        phone.wait_for(to_see);
    }

    // Stands before the phone, which is built on it and goes first at the end.
    World world;
    Phone phone{world};
};

const std::vector<std::string> try_again = {"Try again"};

TEST_F(RefusedChanges, OfTheAccount) {
    const std::string eva = " FROM Users WHERE ID=5", profile = "textfield__auto_form_User_Profile_",
                      bank = "textfield__auto_form_Bank_Profile_";
    // Gives Eva the plan that the later rows change and cancel, and an address. This is stored
    // before she signs in, so the phone gets it with the login.
    world.run(
        "UPDATE Users SET PLAN_NAME='SOS Semanal', COUNTRY='México', STATE='Yucatán', CITY='Mérida' WHERE "
        "ID=5;"
        "UPDATE Users SET PLAN_ON='T' WHERE ID=5");
    phone.sign_in("eva@demo.test");
    expect_second_tries({
        {"profile",
         "UPDATE OF FIRST_NAME ON Users",
         [&] {
             open(screens::profile, "First Name");
             // The code typed here differs from the 777 of the later row, so that row can't find
             // its change already made.
             phone.type(profile + "PANIC_BUTTON_SECURITY_CODE", "555");
             phone.type(profile + "FIRST_NAME", "Evita");
             phone.touch("img_save_edit_profile");
         },
         {"OK", "img_save_edit_profile"},
         "FIRST_NAME='Evita'" + eva},
        {"bank",
         "UPDATE OF BANKNAME ON Users",
         [&] {
             open(screens::bank_account, "Bank Name");
             // Fills all four fields with the same word; the check looks at the bank's name, which
             // is the column the trigger guards.
             for (const char* column :
                  {"BANKACCOUNTHOLDERNAME", "BANKNAME", "ACCOUNTNUMBER", "BIC_SWIFT_CODE"})
                 phone.type(bank + column, "Faro");
             phone.touch("img_save_edit_bank_data");
         },
         {"OK", "img_save_edit_bank_data"},
         "BANKNAME='Faro'" + eva},
        {"password",
         "UPDATE OF PASSWORD ON Users",
         [&] {
             // The condition below compares with the stored password as it was while this list was
             // built, before any of the changes ran. It therefore holds as soon as a different
             // value is stored.
             open(screens::change_password, "Change Password");
             for (const char* field : {"textfield_pwd_change1", "textfield_pwd_change2"})
                 phone.type(field, "sesame");
             phone.touch("button_change_password");
         },
         {"OK", "button_change_password"},
         "PASSWORD<>'" + world.value("SELECT PASSWORD" + eva) + "'" + eva,
         "The password has been updated."},
        {"sos_code", "UPDATE OF PANIC_BUTTON_SECURITY_CODE ON Users",
         [&] {
             // The two rows after this one open nothing and go on from the account screen.
             open(screens::account, "SOS Plan: SOS Semanal");
             choose("Change SOS code");
             phone.type("textfield_inputbox000_text", "777");
             phone.touch("Update");
         },
         try_again, "PANIC_BUTTON_SECURITY_CODE='777'" + eva},
        {"sos_plan", "UPDATE OF PLAN_NAME ON Users",
         [&] {
             choose("Cancel SOS Plan");
             phone.wait_for("Do you want to cancel");
             phone.touch("Yes");
         },
         try_again, "PLAN_NAME=''" + eva, "Your plan has been cancelled."},
        {"closing_account", "UPDATE OF STATUS ON Users",
         [&] {
             // Stands last because it deactivates the account that the rows above work with.
             choose("Close Account");
             phone.touch("Yes, Proceed");
         },
         try_again, "STATUS='F'" + eva, "Your account has been deactivated"},
    });
}

TEST_F(RefusedChanges, OfWhatSomebodyKeeps) {
    phone.sign_in("ana@demo.test");
    const std::string contact = " FROM Contacts WHERE USER_ID=1 AND FULL_NAME='Raúl'";
    expect_second_tries({
        {"new_contact", "INSERT ON Contacts",
         [&] {
             // A bare count has to be exactly 1 to pass, so a contact stored twice by the two
             // tries would fail.
             open(screens::contacts, "Eva");
             phone.touch("Add Contact");
             phone.type("textfield_full_name", "Raúl");
             phone.type("textfield_phone_number", "9841000044");
             phone.touch("button_save_contact");
         },
         try_again, "COUNT(*)" + contact},
        {"gone_contact", "DELETE ON Contacts",
         [&] {
             // Removes the contact added by the row above, from the list on which that row ended.
             // COUNT(*)=0 gives 1 once it is gone.
             phone.touch("Raúl");
             phone.touch("Remove Contact");
         },
         try_again, "COUNT(*)=0" + contact},
        {"favourite", "INSERT ON Favourites",
         [&] {
             open(screens::home, "Horno Azul");
             phone.touch("Horno Azul");
             phone.wait_for("Pizza Margarita");
             phone.touch("img_like_2");
             // The button belongs to the item's own view, which needs a moment to open after the
             // touch.
             phone.wait_until([&] { return phone.shows("button_add_item_to_favorites"); }, "the item");
             phone.touch("button_add_item_to_favorites");
         },
         try_again, "COUNT(*) FROM Favourites WHERE USER_ID=1 AND ITEM_ID=2", "Added to your favorites."},
    });
}

TEST_F(RefusedChanges, OfAnOwner) {
    const std::string store = " FROM Businesses WHERE ID=1", vehicle = " FROM Vehicles WHERE ID=3";
    phone.sign_in("celia@demo.test");
    expect_second_tries({
        {"store", "UPDATE OF CURRENT_STATE ON Businesses",
         [&] {
             // The touch on the store's name opens its options, among which is the button that
             // closes it.
             open(screens::my_stores, "Horno Azul");
             phone.touch("Horno Azul");
             phone.touch("button_business_options_close");
         },
         try_again, "CURRENT_STATE='F'" + store},
        {"business_plan", "UPDATE OF PLAN_NAME ON Businesses",
         [&] {
             // Opens the screen from which the remaining rows start too.
             open(screens::business, "Drive your Vehicle");
             choose("Cancel Business Plan");
             phone.wait_for("Horno Azul");
             // The plan belongs to a store, so the list asks which one before it asks for a
             // confirmation.
             phone.touch("Horno Azul");
             phone.touch("Yes");
         },
         try_again, "PLAN_NAME=''" + store, "The plan has been cancelled."},
        {"vehicle_plan", "UPDATE OF PLAN_NAME ON Vehicles",
         [&] {
             // Works like the row above, but on a vehicle: the check reads vehicle 3.
             choose("Cancel Vehicle Plan");
             phone.wait_for("Norte Carga UVA-303-C");
             phone.touch("Norte Carga UVA-303-C");
             phone.touch("Yes");
         },
         try_again, "PLAN_NAME=''" + vehicle, "The plan has been cancelled."},
        {"new_vehicle",
         "INSERT ON Vehicles",
         [&] {
             // Here the second try goes the whole way again: OK closes the refusal, then the row
             // and the zone's OK are touched anew. The check wants exactly one unsaved vehicle, so
             // the refused try must not have left one of its own.
             choose("Add a Vehicle");
             phone.wait_for("Zona Caribe");
             phone.touch("OK");
         },
         {"OK", "Add a Vehicle", "OK"},
         "COUNT(*)=1 FROM Vehicles WHERE OWNER_ID=3 AND SAVED='F'"},
    });
}

}  // namespace

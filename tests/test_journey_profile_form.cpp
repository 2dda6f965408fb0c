// The user's own data: the profile with its places and plan, and the bank account.
#include <gtest/gtest.h>

#include <memory>

#include "tests/phone.h"

using namespace tests;

namespace {

// Drives a simulated phone through the profile and bank account forms and compares what the screen
// shows with what the rows in Users and Wallets hold. The fixture signs Ana in; a test then opens
// a form, changes fields or picks a plan, saves, and reads the row back through SQL. Requests and
// answers are lost or held by a piece of their text, such as the reading, saving and booking
// strings, so that failures hit one step of the exchange. Changes from another phone are played by
// writing to the database while the form is open. The plan tests follow the wallet, which starts
// at 2000, to prove that a plan is charged once.
const std::string part = "__auto_form_User_Profile_", first_name = "textfield" + part + "FIRST_NAME",
                  update = "button" + part + "UPDATE_DATA_NO_DB", plan = "button" + part + "PLAN_NAME",
                  country = "button" + part + "COUNTRY", state = "button" + part + "STATE",
                  city = "button" + part + "CITY", save_icon = "img_save_edit_profile",
                  reading = "HAD_GRACE_PERIOD, PANIC_ACTIVE", saving = "UPDATE Users SET PANIC",
                  booking = "INSERT INTO New_Plans";

// GoogleTest builds a new fixture for each test, so no test sees the rows, wallet or phone state
// that another one left.
class ProfileForm : public testing::Test {
  protected:
    ProfileForm() {
        ana = std::make_unique<Phone>(world);
        ana->sign_in("ana@demo.test");
    }
    // The fields are filled from an answer that comes after the screen opens, so opening alone
    // isn't enough. The last name serves as the sign because the tests here never change it, while
    // they do change the first name.
    void open() {
        ana->open_screen(screens::profile);
        ana->wait_until([&] { return ana->text("textfield" + part + "LAST_NAME") == "Rivero"; },
                        "the profile");
    }
    // Goes from the button to the letters and from there to the list. The place has to be waited
    // for because the list is requested only after the letter is touched. The button decides where
    // to start, not which list comes: the city button may bring up states.
    void choose(const std::string& button, const std::string& letter, const std::string& place) {
        ana->scroll_to(button);
        ana->touch(button);
        ana->touch(letter);
        ana->wait_for(place);
        ana->touch(place);
    }
    void choose_plan(const std::string& name) {
        ana->scroll_to(plan);
        ana->touch(plan);
        ana->wait_for(name);
        ana->touch(name);
    }
    // The columns go into the query as they are, so "A||B" joins several into one text and a
    // single comparison checks them together, as in "SOS InicioT" for PLAN_NAME and PLAN_ON.
    std::string user(const std::string& columns) {
        return world.value("SELECT " + columns + " FROM Users WHERE ID=1");
    }
    std::string wallet() { return world.value("SELECT WALLET_BALANCE FROM Wallets WHERE USER_ID=1"); }

    // The phone is built on this world, so the world is declared first: members are destroyed in
    // reverse order, and the phone goes before what it refers to.
    World world;
    std::unique_ptr<Phone> ana;
};

TEST_F(ProfileForm, SavesWhatWasTypedAndPicked) {
    open();
    ana->picture("profile");
    // Quotes, a percent sign, a colon, a question mark and accented letters could each break a
    // query or an encoding on the way. The name is compared in the database and again in the
    // reopened form, so both directions are covered.
    const std::string name = "Ana \"Anita\" O'Brien: 50% (ñandú) /?";
    ana->type(first_name, name);
    choose(country, "C", "Colombia");
    // A new country empties the state and the city, since the old ones don't belong to it; saving
    // is then refused until both are picked.
    EXPECT_EQ(ana->text(state), "Select ...");
    EXPECT_EQ(ana->text(city), "Select ...");
    ana->touch(save_icon);
    ana->wait_for("Country, state and city are mandatory.");
    ana->touch("OK");
    choose(city, "A", "Antioquia");  // the state comes first
    // The same button now lists cities, because the touch before has filled in the state.
    choose(city, "M", "Medellín");
    ana->picture("profile_places");
    ana->scroll_to(update);
    ana->touch_twice(update);
    ana->wait_for_screen(screens::account);
    EXPECT_EQ(user("FIRST_NAME"), name);
    // The code CO was never picked: it has to come along with the country's name.
    EXPECT_EQ(user("COUNTRY||COUNTRY_CODE2||STATE||CITY"), "ColombiaCOAntioquiaMedellín");
    EXPECT_EQ(user("PLAN_NAME||PLAN_ON"), "SOS InicioT") << "the plan stays as it was";
    open();
    EXPECT_EQ(ana->text(first_name), name);
}

TEST_F(ProfileForm, KeepsWhatWasTypedWhenASaveFails) {
    open();
    // Three characters but only two digits: the trailing space doesn't count towards the minimum.
    ana->type("textfield" + part + "PANIC_BUTTON_SECURITY_CODE", "12 ");
    ana->touch(save_icon);
    ana->wait_for("must have at least three digits");
    ana->touch("OK");
    // The spaces around the code are dropped on saving, which is why the row ends up with "123" in
    // the last check.
    ana->type("textfield" + part + "PANIC_BUTTON_SECURITY_CODE", " 123 ");
    ana->type(first_name, "Anita");
    ana->lose_requests(saving);
    ana->touch(save_icon);
    ana->wait_for("There was an error updating your profile data");
    ana->touch("OK");
    // The failed save leaves the typed name in the form and the old one in the row. The second
    // save then needs no typing and writes both fields.
    EXPECT_EQ(ana->text(first_name), "Anita");
    EXPECT_EQ(user("FIRST_NAME"), "Ana");
    ana->touch(save_icon);
    ana->wait_for_screen(screens::account);
    EXPECT_EQ(user("FIRST_NAME||PANIC_BUTTON_SECURITY_CODE"), "Anita123");
}

TEST_F(ProfileForm, ShowsNothingOfAnEarlierVisit) {
    // With the answer held back, the form is open but has no data, which is the state in which the
    // early save and the way back are tried.
    ana->hold_answers(reading);
    ana->open_screen(screens::profile);
    ana->pass(1);
    ana->touch(save_icon);  // nothing to save yet
    ana->key("back");
    ana->wait_for_screen(screens::account);
    world.run("UPDATE Users SET FIRST_NAME='Annabel' WHERE ID=1");
    ana->open_screen(screens::profile);
    ana->pass(1);
    // The held answers are let go while the second visit is on screen. The field has to show the
    // name as changed between the visits, and the row must still hold it, so the early touch on
    // save wrote nothing.
    ana->let_answers(reading, true);
    ana->pass(1);
    EXPECT_EQ(ana->text(first_name), "Annabel");
    EXPECT_EQ(user("FIRST_NAME"), "Annabel");

    // When the profile can't be read, the user lands on the account screen instead of staying in
    // an empty form.
    ana->lose_requests(reading);
    ana->open_screen(screens::profile);
    ana->wait_for("There was an error retrieving your profile data");
    EXPECT_EQ(ana->screen(), screens::account);
}

TEST_F(ProfileForm, PicksFromListsThatTellHowTheyAre) {
    open();
    ana->scroll_to(country);
    ana->touch(country);
    ana->picture("letters");
    ana->touch("Z");
    ana->wait_for("We have no country");
    ana->picture("countries_none");
    ana->key("back");
    EXPECT_TRUE(ana->shows("button__select_letter_E")) << "he tries another letter";
    // The first step back leaves the list for the letters, the second leaves the letters for the
    // form. The country stays as it was because nothing was picked.
    ana->key("back");
    EXPECT_EQ(ana->text(country), "México");

    ana->lose_requests("FROM Countries");
    ana->touch(country);
    ana->touch("E");
    ana->wait_for("We can't reach our server right now.");
    // Repeats the request for the same letter, so the user needn't go back and choose E again.
    ana->touch("Try again");
    ana->wait_for("España");
    ana->picture("countries");
    ana->key("back");
    ana->key("back");
    EXPECT_EQ(ana->text(country), "México");

    ana->hold_answers("FROM Countries");  // of a list that has been closed
    ana->touch(country);
    ana->touch("E");
    ana->key("back");
    ana->touch("A");
    // The answer for E belongs to the closed list. It must not put its countries into the list for
    // A, hence the check that España is absent.
    ana->let_answers("FROM Countries", true);
    ana->wait_for("Argentina");
    EXPECT_FALSE(ana->sees("España"));
}

// Whatever gets lost, a plan is paid once, and the old one is in force until then.
TEST_F(ProfileForm, TellsThePlanAsSoonAsTheServerAnswers) {
    // Nothing is touched after the screen opens, so the app has to get over the lost request by
    // itself before the label can show the plan.
    ana->lose_requests("Panic_Cover");
    ana->touch("Profile");
    ana->wait_for("SOS Plan: SOS Inicio");
}

TEST_F(ProfileForm, TakesAPlanOnce) {
    world.run(
        "INSERT INTO Plans (KIND, PLAN_NAME, COMMISSION_TYPE, APP_COMMISSION) "
        "VALUES ('user', 'SOS Day', 'Fixed per Day', 4)");
    open();
    choose_plan("SOS Semanal");
    ana->picture("profile_new_plan");
    // The weekly plan costs 15, so the wallet goes from 2000 to 1985; a double touch that booked
    // twice would leave 1970.
    ana->touch_twice(save_icon);
    ana->wait_for("The plan will expire on ");
    EXPECT_EQ(ana->screen(), screens::account);
    ana->picture("plan_taken");
    ana->wait_for("The plan has been charged to your wallet");
    EXPECT_EQ(wallet(), "1985");
    EXPECT_EQ(user("PLAN_NAME||PLAN_ON"), "SOS SemanalT");
    // The expected day is worked out with the database's own NOW(), so the check holds on whatever
    // day the test runs.
    EXPECT_EQ(user("PLAN_COVERAGE_EXPIRES_YYYY_MM_DD"),
              world.value("SELECT strftime('%Y_%m_%d', NOW(), '+7 days')"));

    open();  // nothing has changed
    ana->touch(save_icon);
    ana->wait_for_screen(screens::account);
    EXPECT_EQ(wallet(), "1985");

    open();
    choose_plan("SOS Day");
    // Both bookings are lost before they reach the server, so the old plan has to stay in force
    // while the payment is pending.
    ana->lose_requests(booking, 2);
    ana->touch(save_icon);
    ana->wait_for("Payment on its Way");
    EXPECT_EQ(user("PLAN_NAME||PLAN_ON"), "SOS SemanalT");
    ana->touch("OK");
    // Now the bookings arrive but their answers don't: the server changes the plan while the phone
    // can't know it and still has the payment open.
    ana->lose_answers(booking, 100);
    ana->wait_until([&] { return user("PLAN_NAME||PLAN_ON") == "SOS DayT"; }, "the new plan");

    world.run("UPDATE Users SET PLAN_NAME='SOS Mensual' WHERE ID=1");  // on another phone
    // The folder's name is read before the phone is destroyed, and the old phone is gone before
    // the new one starts on the same folder. That is how the unfinished booking outlives the
    // restart.
    const std::string folder = ana->folder();
    ana.reset();
    ana = std::make_unique<Phone>(world, PhoneOptions{.folder = folder});
    ana->wait_for("successfully");
    // 1985 less 4 for the day plan. Despite the repeated bookings it is charged once; a second
    // charge would give 1977, and a second booking would also replace the plan set above.
    EXPECT_EQ(wallet(), "1981");
    EXPECT_EQ(user("PLAN_NAME"), "SOS Mensual") << "what was taken once isn't taken again";
}

TEST_F(ProfileForm, TakesTheSamePlanAgainOnlyWhenItHasRunOut) {
    // Takes an SQLite date modifier such as "+7 days" or "-1 day". PLAN_ON is 'T' in either case,
    // so only the date tells whether the plan has run out.
    const auto has_week_until = [&](const std::string& days) {
        world.run(
            "UPDATE Users SET PLAN_NAME='SOS Semanal' WHERE ID=1; UPDATE Users SET PLAN_ON='T', "
            "PLAN_COVERAGE_EXPIRES_YYYY_MM_DD=strftime('%Y_%m_%d', NOW(), '" +
            days + "') WHERE ID=1");
    };
    open();
    choose_plan("SOS Semanal");
    has_week_until("+7 days");  // taken on another phone meanwhile
    ana->touch(save_icon);
    ana->wait_for("Payment not Completed");
    ana->touch("OK");
    EXPECT_EQ(wallet(), "2000");

    has_week_until("-1 day");
    open();
    // The flag still says the plan is on, but its date was yesterday, so the form offers the
    // choice anew and the same plan can be bought for another 15.
    EXPECT_EQ(ana->text(plan), "Select ...");
    choose_plan("SOS Semanal");
    ana->touch(save_icon);
    ana->wait_for("The plan will expire on ");
    EXPECT_EQ(wallet(), "1985");
    EXPECT_EQ(user("PLAN_NAME||PLAN_ON"), "SOS SemanalT");
}

TEST_F(ProfileForm, RefusesAPlanThatTheWalletCannotPay) {
    // Far above the 2000 in the wallet, so the plan can't be paid.
    world.run("UPDATE Plans SET APP_COMMISSION=60000.3 WHERE PLAN_NAME='SOS Mensual'");
    open();
    ana->type(first_name, "Anita");
    choose_plan("SOS Mensual");
    ana->touch(save_icon);
    ana->wait_for("You don't have enough balance in your wallet to get a new plan.");
    ana->touch("OK");
    // The refusal covers the whole save: the new first name isn't written either, though it stays
    // in the form.
    EXPECT_EQ(user("FIRST_NAME||PLAN_NAME||PLAN_ON"), "AnaSOS InicioT");
    EXPECT_EQ(ana->text(first_name), "Anita");
    // Picking the plan already in force buys nothing, so the save goes through and the wallet
    // keeps its 2000.
    choose_plan("SOS Inicio");
    ana->touch(save_icon);
    ana->wait_for_screen(screens::account);
    EXPECT_EQ(user("FIRST_NAME||PLAN_NAME||PLAN_ON"), "AnitaSOS InicioT");
    EXPECT_EQ(wallet(), "2000");
}

TEST_F(ProfileForm, GivesFreeMonthsOnce) {
    world.run(
        "UPDATE Users SET HAD_GRACE_PERIOD='F' WHERE ID=1; UPDATE Plans SET GRACE_PERIOD_MONTH=2 "
        "WHERE PLAN_NAME='SOS Mensual'");
    open();
    choose_plan("SOS Mensual");
    // The form was read while the free months were still open to her. The server has to decide by
    // the row as it is at the time of saving.
    world.run("UPDATE Users SET HAD_GRACE_PERIOD='T' WHERE ID=1");  // taken on another phone meanwhile
    ana->touch(save_icon);
    ana->wait_for("Payment not Completed");
    ana->touch("OK");
    EXPECT_EQ(user("PLAN_NAME||PLAN_ON"), "SOS InicioT");

    // The order alone brings the wallet to 2000 - 3000 = -1000. The free plan adds no charge, so
    // the balance is the same after the save, which uses the plan still picked in the form.
    world.run(
        "UPDATE Users SET HAD_GRACE_PERIOD='F' WHERE ID=1;"
        "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, AMOUNT_TOTAL_PAID) "
        "VALUES ('WALLET', 'Wallet Admin Debit', 1, 3000)");  // a user with a debt may have them, too
    ana->touch(save_icon);
    ana->wait_for("Promotional Period:");
    EXPECT_EQ(user("PLAN_NAME||PLAN_ON||HAD_GRACE_PERIOD"), "SOS MensualTT");
    EXPECT_EQ(wallet(), "-1000");
}

TEST_F(ProfileForm, KeepsTheBankAccount) {
    const std::string bank = "textfield__auto_form_Bank_Profile_";
    ana->open_screen(screens::bank_account);
    ana->pass(1);
    ana->picture("bank_empty");
    ana->type(bank + "BANKACCOUNTHOLDERNAME", "Ana Rivero");
    ana->key("enter");
    ana->touch("Update Data");
    ana->wait_for("CLABE are mandatory.");
    ana->touch("OK");
    ana->type(bank + "BANKNAME", "Banco \"Ñ\" & Hijos");
    ana->type(bank + "ACCOUNTNUMBER", " 0001 ");
    ana->type(bank + "BIC_SWIFT_CODE", "FARO");
    // The row may be written although the phone reports an error, so saving the same data again
    // has to work.
    ana->lose_answers("SET BANKACCOUNTHOLDERNAME");
    ana->key("enter");  // in the last field
    ana->wait_for("There was an error updating");
    ana->touch("OK");
    ana->touch("Update Data");
    ana->wait_for_screen(screens::account);
    // Unlike the security code, the account number keeps its outer spaces, and its leading zeros
    // survive because it is handled as text.
    EXPECT_EQ(user("BANKNAME||ACCOUNTNUMBER||BIC_SWIFT_CODE"), "Banco \"Ñ\" & Hijos 0001 FARO");
}

TEST(OtherBuild, HasNoPanicButtonAndKnowsBanksByTheirRoutingNumber) {
    World world;
    // An empty code would fail the three-digit rule of the usual form; here the save must pass
    // without it.
    world.run("UPDATE Users SET PANIC_BUTTON_SECURITY_CODE='' WHERE ID=1");
    Phone ana(world, {.is_other_build = true});
    ana.sign_in("ana@demo.test");
    ana.open_screen(screens::account);
    ana.wait_for("Track Active Orders");
    ana.picture("account_without_panic_button");
    EXPECT_FALSE(ana.sees("Panic Button"));
    EXPECT_TRUE(ana.sees("Shared Rides and Alerts"));

    ana.touch("Profile Data");
    ana.wait_until([&] { return ana.text("textfield__auto_form_User_Profile_FIRST_NAME") == "Ana"; },
                   "the profile");
    EXPECT_FALSE(ana.sees("SOS code 911"));
    ana.type("textfield__auto_form_User_Profile_FIRST_NAME", "Anita");
    ana.touch("img_save_edit_profile");
    ana.wait_for_screen(screens::account);
    EXPECT_EQ(world.value("SELECT FIRST_NAME FROM Users WHERE ID=1"), "Anita") << "it needs no SOS code";

    const std::string bank = "textfield__auto_form_Bank_Profile_";
    ana.touch("Bank Data");
    ana.wait_for("Routing");
    ana.picture("bank_with_routing_number");
    EXPECT_FALSE(ana.sees("CLABE"));
    for (const char* column : {"BANKACCOUNTHOLDERNAME", "ACCOUNTNUMBER", "BANKNAME", "BIC_SWIFT_CODE"})
        ana.type(bank + column, "1 2");
    ana.touch("Update Data");
    ana.wait_for_screen(screens::account);
    // BANKLOCATION was left empty and adds nothing to the joined text, so this build saves without
    // it. The next save fills it in and gives "1 2Cancún".
    EXPECT_EQ(world.value("SELECT BIC_SWIFT_CODE||BANKLOCATION FROM Users WHERE ID=1"), "1 2");
    ana.touch("Bank Data");
    ana.wait_for("Bank Location");
    ana.type(bank + "BANKLOCATION", "Cancún");
    ana.touch("Update Data");
    ana.wait_for_screen(screens::account);
    EXPECT_EQ(world.value("SELECT BIC_SWIFT_CODE||BANKLOCATION FROM Users WHERE ID=1"), "1 2Cancún");
}

}  // namespace

/*
 * Registers a new user through a simulated phone, from the welcome screen over the form and the
 * confirmation code to the home screen, and judges the outcome by the screens and by the rows in
 * the world's database. The usual path is fill_form, then button_sign_up, then the code read out
 * of Outbox, then Complete Registration. Each test has a World of its own, so settings, triggers
 * and accounts made in one don't reach another. The later tests disturb that path with lost or
 * held answers, a restart, or an account that turns up between two steps.
 */
#include <gtest/gtest.h>

#include <map>

#include "tests/phone.h"

using namespace tests;

namespace {

using Entries = std::map<std::string, std::string>;

// The entries are untidy on purpose: blanks around the names and the code, capitals in the
// address, punctuation in the number. The tests look for the tidied values, such as +529845550101
// for (984) 555-01.01.
const Entries lucia = {{"textfield_first_name", " Ana Lucia "},       {"textfield_last_name", "Núñez"},
                       {"textfield_email", " Lucia@Example.test "},   {"textfield_pwd", "sesame"},
                       {"textfield_phone_number", "(984) 555-01.01"}, {"textfield_referral_code", " ANA "}};

// Leaves the phone on the filled form without sending it, so a test can change a field or cut the
// network first. The map is walked in the order of its keys, so the email is typed first and the
// referral code last. The phone must be able to reach the welcome screen, or the wait at the start
// fails.
void fill_form(Phone& phone, const Entries& entries = lucia) {
    phone.wait_for_screen(screens::welcome);
    phone.touch("Register");
    for (const auto& [field, text] : entries) phone.type(field, text);
}

// The code in the newest message to the phone, as a person reads it.
std::string code_from_phone(World& world) {
    // The word with its blank is seven characters long, so instr + 7 points at the first character
    // of the code, and four are taken. If a body lacked the word, instr would give 0 and the
    // result would be four unrelated characters, not an empty text.
    return world.value(
        "SELECT substr(BODY,instr(BODY,'codigo ')+7,4) FROM Outbox WHERE CHANNEL='template' ORDER BY ID "
        "DESC");
}

// The text goes into the SELECT as it is, so it may be any SQL expression: a column, COUNT(*), or
// a comparison that comes back as 1 or 0. The row is sought by the tidied address, not by the one
// that was typed.
std::string lucias(World& world, const std::string& columns) {
    return world.value("SELECT " + columns + " FROM Users WHERE EMAIL='lucia@example.test'");
}

// The app shows this message; the user reads it and goes on.
void read_message(Phone& phone, const std::string& text) {
    phone.wait_for(text);
    phone.touch("OK");
    phone.pass(0.5);
}

// Has to run while the phone isn't started yet, as its callers do, so that the app meets the
// setting from the beginning.
void verify_no_phones(World& world) { world.run("UPDATE Settings SET ENABLE_PHONE_VERIFICATION='F'"); }

}  // namespace

TEST(Register, MakesTheVisitorAUserOnceThePhoneCodeIsRight) {
    World world;
    // Outlives the first phone, so that a second one can be started on what the first has stored.
    std::string folder;
    {
        Phone phone(world);
        fill_form(phone);
        phone.picture("sign_up");
        // A double touch must count as one: further down exactly one email with this code is
        // expected in Outbox.
        phone.touch_twice("button_sign_up");
        phone.wait_for_screen(screens::confirm_phone);
        phone.picture("complete_registration");
        const std::string code = code_from_phone(world);
        // The ten digits typed get the country code 52 in front. The message has the number
        // without a plus sign, while the Users row has it with one.
        EXPECT_EQ(world.value("SELECT TARGET FROM Outbox WHERE CHANNEL='template'"), "529845550101");
        EXPECT_EQ(world.value("SELECT COUNT(*) FROM Outbox WHERE CHANNEL='email' AND BODY LIKE '%CODE: " +
                              code + "%' AND TARGET='Lucia@Example.test'"),
                  "1");

        // Whatever code was drawn, this one is wrong: 1111 is typed unless that is the real code,
        // and then 2222.
        phone.type("textfield_sms_code", code == "1111" ? "2222" : "1111");
        phone.touch("Complete Registration");
        read_message(phone, "Phone verification code does not match");
        EXPECT_EQ(lucias(world, "COUNT(*)"), "0");

        phone.type("textfield_sms_code", code);
        // The phone's clock runs 40 days ahead from here on. The dates checked below are compared
        // with NOW() of the server, so a date taken from the phone would miss the 30 days of the
        // plan and the 300 seconds allowed for REGISTERED_AT.
        phone.set_clock_ahead(40 * 24);
        phone.touch_twice("Complete Registration");
        phone.wait_for_screen(screens::home);
        phone.wait_for("Welcome, Ana!");
        phone.picture("welcome_home");
        folder = phone.folder();
    }
    EXPECT_EQ(lucias(world, "FIRST_NAME||'/'||LAST_NAME||'/'||PHONE||'/'||GEOFENCE_REG"),
              "Ana Lucia/Núñez/+529845550101/Zona Caribe");
    EXPECT_EQ(lucias(world, "REFERRED_BY=(SELECT ID FROM Users WHERE EMAIL='ana@demo.test')"), "1");
    EXPECT_EQ(lucias(world, "REFERRAL_CODE"), "ana2") << "the first name's own code is taken";
    // Three values joined into one text: the plan SOS Inicio, T for switched on, and 1 because the
    // expiry equals the server's day plus 30.
    EXPECT_EQ(
        lucias(
            world,
            "PLAN_NAME||PLAN_ON||(PLAN_COVERAGE_EXPIRES_YYYY_MM_DD=strftime('%Y_%m_%d',NOW(),'+30 days'))"),
        "SOS InicioT1");
    EXPECT_EQ(lucias(world,
                     "abs(strftime('%s',NOW())-strftime('%s',REGISTERED_AT))<300 AND "
                     "abs(strftime('%s',NOW())-strftime('%s',LAST_ONLINE))<300"),
              "1");

    // The same folder without a sign-in: the new user must still be signed in after the app has
    // been started again.
    Phone again(world, {.folder = folder});
    again.wait_for_screen(screens::home);
}

TEST(Register, SendsTheCodeBySmsWhereWhatsappIsOff) {
    World world;
    world.run("UPDATE Settings SET ENABLE_WHATSAPP_VERIFICATION='F'");
    Phone phone(world, {.location = "none"});
    fill_form(phone);
    phone.touch("button_sign_up");
    phone.wait_for_screen(screens::confirm_phone);
    // The inner SELECT sorts the channels, so the joined text has a fixed order. Comparing all of
    // it also proves that there is one message of each kind and none by template.
    EXPECT_EQ(world.value("SELECT group_concat(CHANNEL) FROM (SELECT CHANNEL FROM Outbox ORDER BY CHANNEL)"),
              "email,sms");
    // In the SMS the code is the end of the text, so the last four characters are taken instead of
    // searching for a word as code_from_phone does.
    phone.type("textfield_sms_code", world.value("SELECT substr(BODY,-4) FROM Outbox WHERE CHANNEL='sms'"));
    phone.touch("Complete Registration");
    phone.wait_for_screen(screens::home);
    EXPECT_EQ(lucias(world, "GEOFENCE_REG"), "Zona Caribe") << "where the map stands without a receiver";
}

// Her number has ten digits with its country code, and her phone finds itself while she waits for the code.
TEST(Register, TakesPeopleOfAnotherCountry) {
    World world;
    Phone phone(world, {.location = "none"});
    fill_form(phone);
    // Typing replaces what fill_form had put there. The three digits of 501 and seven more make
    // the ten, and the number is stored as +5016100099, without a 52 in front.
    phone.type("textfield_phone_number", "+501 610 0099");
    phone.touch("button_sign_up");
    phone.wait_for_screen(screens::confirm_phone);
    // The position comes only after the form has been sent. Costa Sur in the row shows that the
    // later position counts, not the place where the map stood at first.
    phone.stand_at(20.405, -87.262);
    phone.pass(1);
    phone.type("textfield_sms_code", code_from_phone(world));
    phone.touch("Complete Registration");
    phone.wait_for_screen(screens::home);
    EXPECT_EQ(lucias(world, "PHONE||' '||GEOFENCE_REG"), "+5016100099 Costa Sur");
}

TEST(Register, TellsWhatToCorrect) {
    World world;
    Phone phone(world);
    fill_form(phone);
    // Each row spoils one field of a form that is otherwise right. Blanks at the ends don't count:
    // " A " is one character and " 12345 " is five. The last two rows are the same number with and
    // without its country code, and both must be recognised as taken.
    const struct {
        std::string field, text, message;
    } cases[] = {
        {"textfield_first_name", " A ", "The first name must have at least two characters"},
        {"textfield_last_name", "", "The last name must have at least two characters"},
        {"textfield_email", "lucia@example", "Please enter a valid email address"},
        {"textfield_pwd", " 12345 ", "The password must have at least six characters"},
        {"textfield_phone_number", "555-0101", "The phone number must have at least 10 digits"},
        {"textfield_email", "ANA@demo.test", "This email belongs to an existing account."},
        {"textfield_phone_number", "+52 984 100 0001", "This phone number belongs to an existing account."},
        {"textfield_phone_number", "9841000001", "This phone number belongs to an existing account."},
    };
    for (const auto& [field, text, message] : cases) {
        phone.type(field, text);
        phone.touch("button_sign_up");
        read_message(phone, message);
        EXPECT_TRUE(phone.can_use("button_sign_up")) << message;
        // Puts the right entry back, so that the next row is refused for its own field and not for
        // this one.
        phone.type(field, lucia.at(field));
    }
    EXPECT_EQ(phone.screen(), screens::sign_up);
    // A refused form must not cost a message: no code goes out for any of the rows.
    EXPECT_EQ(world.value("SELECT COUNT(*) FROM Outbox"), "0");
}

TEST(Register, AsksBeforeItForgetsTheForm) {
    World world;
    Phone phone(world);
    fill_form(phone);
    // Touches a control that would leave the form, answers No, and checks that both the screen and
    // an entry are still there.
    const auto keeps_it_after = [&](const std::string& control) {
        phone.touch(control);
        phone.touch("No");
        EXPECT_EQ(phone.screen(), screens::sign_up) << control;
        EXPECT_EQ(phone.text("textfield_last_name"), "Núñez") << control;
    };
    keeps_it_after("Already have an account? Log in now");
    keeps_it_after("button_cancel_sign_up");
    phone.touch("button_sign_up");
    phone.wait_for_screen(screens::confirm_phone);
    // Going back from the code leads to the form without a question, since nothing typed there is
    // lost by it.
    phone.touch("button_cancel_registration");
    keeps_it_after("button_cancel_sign_up");  // also what was typed at the visit before
    phone.touch("Already have an account? Log in now");
    phone.touch("Yes");
    EXPECT_EQ(phone.screen(), screens::sign_in);
}

TEST(Register, LeavesTheFormOpenToWhoHasNoNetworkYet) {
    World world;
    Phone phone(world);
    phone.wait_for_screen(screens::welcome);
    phone.cut_network(true);
    phone.touch("Register");
    phone.type("textfield_first_name", "Lucia");
    // Two steps back are needed after typing in a field. No question has to be answered in
    // between, though a first name has been typed.
    phone.key("back");
    phone.key("back");
    EXPECT_EQ(phone.screen(), screens::welcome);
}

TEST(Register, GoesOnThroughALostNetwork) {
    World world;
    Phone phone(world);
    fill_form(phone);
    phone.touch("button_sign_up");
    phone.wait_for_screen(screens::confirm_phone);
    phone.cut_network(true);
    phone.stand_at(20.6480, -87.0830);
    // The code is read from the database and not over the phone's network, so this works while the
    // network is cut.
    phone.type("textfield_sms_code", code_from_phone(world));
    phone.cut_network(false);
    phone.touch("Complete Registration");
    phone.wait_for_screen(screens::home);
}

TEST(Register, GoesOnByItselfWhereNoPhoneIsVerified) {
    World world;
    verify_no_phones(world);
    Phone phone(world);
    fill_form(phone);
    phone.touch("button_sign_up");
    // The screen of the code still appears, but only in passing: nothing is touched between it and
    // the home screen.
    phone.wait_for_screen(screens::confirm_phone);
    EXPECT_TRUE(phone.sees("No Phone Confirmation is needed."));
    EXPECT_FALSE(phone.shows("textfield_sms_code"));
    phone.picture("no_phone_confirmation");
    phone.wait_for_screen(screens::home);
    EXPECT_EQ(lucias(world, "COUNT(*)"), "1");
    EXPECT_EQ(world.value("SELECT COUNT(*) FROM Outbox"), "0");
}

TEST(Register, FindsTheInvitationCodeOfAnAccentedNameHoweverItIsTyped) {
    World world;
    verify_no_phones(world);
    const auto join = [&](const std::string& number, const std::string& invitation) {
        Entries angel = lucia;
        angel["textfield_first_name"] = "Ángel";
        angel["textfield_email"] = "angel" + number + "@example.test";
        angel["textfield_phone_number"] = "984555020" + number;
        angel["textfield_referral_code"] = invitation;
        Phone phone(world);
        fill_form(phone, angel);
        phone.touch("button_sign_up");
        phone.wait_for_screen(screens::home);
    };
    join("1", "");
    // The newest user at this moment is the first Ángel, whose ID the two later ones must carry as
    // REFERRED_BY.
    const std::string first = world.value("SELECT MAX(ID) FROM Users");
    join("2", "ángel");
    join("3", "Angel");
    // The codes lose the accent and the capital, and a taken one gets the next number behind it.
    EXPECT_EQ(world.column("SELECT REFERRAL_CODE FROM Users WHERE FIRST_NAME='Ángel' ORDER BY ID"),
              (std::vector<std::string>{"angel", "angel2", "angel3"}));
    EXPECT_EQ(world.value("SELECT COUNT(*) FROM Users WHERE REFERRED_BY=" + first), "2");
}

TEST(Register, CreatesOneUserHoweverOftenTheNetworkFails) {
    World world;
    Phone phone(world);
    fill_form(phone);
    const auto fails_at = [&](const std::string& button) {
        phone.touch(button);
        read_message(phone, "Network Error");
    };
    phone.cut_network(true);
    fails_at("button_sign_up");
    phone.cut_network(false);
    phone.touch("button_sign_up");
    phone.wait_for_screen(screens::confirm_phone);

    phone.type("textfield_sms_code", code_from_phone(world));
    phone.cut_network(true);
    fails_at("Complete Registration");
    phone.cut_network(false);
    // The condition becomes true once the row is there. So the request gets through and makes the
    // account, and what gets lost is the answer to it.
    world.lose_answers_when("SELECT COUNT(*) FROM Users WHERE EMAIL='lucia@example.test'");
    fails_at("Complete Registration");
    EXPECT_EQ(lucias(world, "COUNT(*)"), "1") << "only the answer was lost";
    world.lose_answers_when("");
    phone.touch("Complete Registration");
    phone.wait_for_screen(screens::home);
    // Counted by name and not by address, so that a second row would be noticed under any address.
    EXPECT_EQ(world.value("SELECT COUNT(*) FROM Users WHERE FIRST_NAME='Ana Lucia'"), "1");
}

// The account was made, but nobody has told its owner: he begins again, also with the app.
TEST(Register, LetsHimInWhoseAccountIsThereAlready) {
    World world;
    std::string folder;
    // Runs from the form to the last touch and calls meanwhile once the code screen is there, so a
    // test can change the world between the check of the form and the making of the account.
    const auto register_now = [&](Phone& phone, auto meanwhile) {
        phone.touch("button_sign_up");
        phone.wait_for_screen(screens::confirm_phone);
        meanwhile();
        phone.type("textfield_sms_code", code_from_phone(world));
        phone.touch("Complete Registration");
    };
    {
        Phone phone(world);
        fill_form(phone);
        register_now(phone, [&] {
            world.lose_answers_when("SELECT COUNT(*) FROM Users WHERE EMAIL='lucia@example.test'");
        });
        read_message(phone, "Network Error");
        world.lose_answers_when("");
        folder = phone.folder();
    }
    Phone phone(world, {.folder = folder});
    Entries mistyped = lucia;
    // An address that exists lets him in only with its own password. With another one he gets the
    // same refusal as a stranger; with the right one he reaches home without a code.
    mistyped["textfield_pwd"] = "another";
    fill_form(phone, mistyped);
    phone.touch("button_sign_up");
    read_message(phone, "This email belongs to an existing account.");
    phone.type("textfield_pwd", "sesame");
    phone.touch("button_sign_up");
    phone.wait_for_screen(screens::home);
    phone.wait_for("Welcome, Ana!");

    // His first try arrives while he is at the second.
    world.run("UPDATE Users SET EMAIL='later' WHERE EMAIL='lucia@example.test'; UPDATE Users SET PHONE=''");
    Phone other(world);
    fill_form(other);
    // The account was hidden under another address and without a phone number, so the form finds
    // nothing in its way. It gets its address back while the code is awaited, as if the first
    // request had only now arrived. The password is the same, so he is let in and no second row is
    // made.
    register_now(other,
                 [&] { world.run("UPDATE Users SET EMAIL='lucia@example.test' WHERE EMAIL='later'"); });
    other.wait_for_screen(screens::home);
    EXPECT_EQ(world.value("SELECT COUNT(*) FROM Users WHERE FIRST_NAME='Ana Lucia'"), "1");
}

TEST(Register, LeavesAnAccountAloneThatTookTheEmailMeanwhile) {
    World world;
    Phone phone(world);
    fill_form(phone);
    phone.touch("button_sign_up");
    phone.wait_for_screen(screens::confirm_phone);
    // The password differs from the one in the form. That makes this somebody else's account,
    // unlike in the test before, and it must be neither entered nor overwritten.
    world.run("INSERT INTO Users (RID,EMAIL,PASSWORD) VALUES ('other','lucia@example.test','theirs')");
    phone.type("textfield_sms_code", code_from_phone(world));
    phone.touch("Complete Registration");
    phone.wait_for("This email belongs to an existing account.");
    EXPECT_EQ(phone.screen(), screens::sign_up);
    EXPECT_EQ(lucias(world, "PASSWORD"), "theirs");
}

TEST(Register, TellsWhenTheNewAccountMayNotSignInYet) {
    World world;
    verify_no_phones(world);
    // Every new row is disabled at once, so the account is made but the sign-in that follows it is
    // refused. He ends on the sign-in screen with his address filled in.
    world.run(
        "CREATE TRIGGER Staff_Decides AFTER INSERT ON Users BEGIN UPDATE Users SET STATUS='F' WHERE "
        "ID=NEW.ID; END");
    Phone phone(world);
    fill_form(phone);
    phone.touch("button_sign_up");
    phone.wait_for("Account Disabled");
    EXPECT_EQ(phone.screen(), screens::sign_in);
    EXPECT_EQ(phone.text("textfield_email_address"), "lucia@example.test");
}

// He gives up while the server is slow, and somebody else signs in.
TEST(Register, EndsWithItsScreen) {
    // Three moments at which he leaves: while the referral code is looked up, while the account is
    // being made, and at once, with no answer held.
    for (const char* late : {"FROM Users WHERE REFERRAL_CODE=", "INSERT INTO Users", ""}) {
        SCOPED_TRACE(late);
        World world;
        verify_no_phones(world);
        Phone phone(world);
        fill_form(phone);
        if (*late) phone.hold_answers(late);
        phone.touch("button_sign_up");
        phone.wait_for_screen(screens::confirm_phone);
        // Time for the registration to run on by itself until it waits for the held answer.
        if (*late) phone.pass(5);
        phone.touch("button_cancel_registration");
        phone.touch("Already have an account? Log in now");
        phone.touch("Yes");
        phone.type("textfield_email_address", "eva@demo.test");
        phone.type("textfield_password", "demo1234");
        phone.touch("button_login");
        phone.wait_for_screen(screens::home);
        phone.let_answers();
        phone.pass(5);
        // Home is opened anew after the late answers have come, since they could have changed the
        // greeting or the user that the phone keeps.
        phone.open_screen(screens::home);
        EXPECT_FALSE(phone.sees("Welcome, "));
        EXPECT_EQ(phone.kept("$D_User_Login"), "eva@demo.test");
        EXPECT_EQ(world.value("SELECT COUNT(*) FROM Users WHERE FIRST_NAME=''"), "0");
        // Only a held INSERT has already done its work on the server, so only there the account
        // exists. The std::string makes this a comparison of the text and not of two pointers.
        EXPECT_EQ(lucias(world, "COUNT(*)"), late == std::string("INSERT INTO Users") ? "1" : "0");
    }
}

TEST(Register, SendsAnotherCodeToWhoGotNone) {
    World world;
    Phone phone(world);
    fill_form(phone);
    // The code goes out over two ways, the message and the email, and both have to be lost for him
    // to get none.
    phone.lose_requests("/Gateway/Message");
    phone.lose_requests("/Send_Email_Template");
    phone.touch("button_sign_up");
    phone.wait_for("Network Error");
    phone.touch("OK");
    EXPECT_EQ(phone.screen(), screens::sign_up);
    phone.touch("button_sign_up");
    phone.wait_for_screen(screens::confirm_phone);
    phone.touch("Send again");
    phone.wait_for("A new code is on its way. The earlier one is no longer valid.");
    phone.picture("send_code_again");
    phone.key("back");
    EXPECT_EQ(phone.screen(), screens::confirm_phone) << "the code was being typed already: that ends";
    phone.key("back");
    phone.wait_for_screen(screens::sign_up);
    EXPECT_EQ(phone.text("textfield_last_name"), "Núñez") << "what was typed is his";
    phone.touch("button_sign_up");
    phone.wait_for_screen(screens::confirm_phone);
    // Several codes may have been sent by now, and the newest message has the one that counts.
    phone.type("textfield_sms_code", code_from_phone(world));
    phone.touch("Complete Registration");
    phone.wait_for_screen(screens::home);
}

TEST(Register, TakesTheCodeInHandUntilAnotherIsOnItsWay) {
    World world;
    Phone phone(world);
    fill_form(phone);
    phone.touch("button_sign_up");
    phone.wait_for_screen(screens::confirm_phone);
    phone.lose_requests("/Gateway/Message");
    phone.lose_requests("/Send_Email_Template");
    phone.touch("Send again");
    phone.wait_for("Network Error");
    phone.touch("Cancel");
    // The second request didn't reach the server, so the newest message is still the first one and
    // its code must still be accepted.
    phone.type("textfield_sms_code", code_from_phone(world));
    phone.touch("Complete Registration");
    phone.wait_for_screen(screens::home);
}

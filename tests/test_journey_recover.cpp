/*
 * Drives a simulated phone against a test server through regaining a lost password and changing a
 * known one. Each test sets up a World first and then a Phone on it; what the user is told is
 * checked on the phone, what was stored or sent by SQL in the world. open_recovery has to come
 * before ask_for, whose field lies on the screen it reaches. A sent link travels from the outbox
 * through the admin page to recovery_page, which plays the browser, and the password found there
 * is typed on the phone. Failures come from cutting the network or taking the Outbox table away.
 */
#include <gtest/gtest.h>
#include <httplib.h>

#include "tests/phone.h"

using namespace tests;

namespace {

// Joins receiver and template of the message with the highest ID, so that one comparison checks
// both. The receiver is stored as bare digits with the country code.
const std::string last_message = "SELECT TARGET||' '||TEMPLATE FROM Outbox ORDER BY ID DESC LIMIT 1";

// The page behind the newest link among the sent messages, as a browser shows it; `press` uses its button.
std::string recovery_page(World& world, bool press = false) {
    httplib::Client browser(world.address());
    const std::string sent = browser.Get("/Admin")->body, before = "href=\"";
    // The search covers the attribute and the path, but only the six characters of the attribute
    // are skipped: a hit at 100 starts the link at 106, with its leading slash. The first hit is
    // taken, so this relies on the admin page listing the newest message first.
    const size_t start = sent.find(before + "/Recovery_Url/") + before.size();
    const std::string link = sent.substr(start, sent.find('"', start) - start);
    return (press ? browser.Post(link) : browser.Get(link))->body;
}

// Expects a phone on which nobody is signed in, because it starts by waiting for the welcome
// screen.
void open_recovery(Phone& phone) {
    phone.wait_for_screen(screens::welcome);
    phone.touch("button_goto_login");
    phone.touch("Forgot Your Password?");
    phone.wait_for_screen(screens::recover_account);
}

// The double touch could ask the server twice. Tests that count the messages afterwards expect
// one, so the second touch must have no effect.
void ask_for(Phone& phone, const std::string& number) {
    phone.type("textfield_recovery_phone_number", number);
    phone.touch_twice("button_recovery_of_password");
}

}  // namespace

TEST(Recovery, SendsALinkThatLetsTheUserInAgain) {
    World world;
    Phone phone(world, {.width = 360, .height = 640});
    open_recovery(phone);
    phone.picture("recovery");

    // This has seven digits, country code included, and is turned down for its length.
    ask_for(phone, "+52 984 10");
    phone.wait_for("The telephone number must consist of at least ten digits.");
    phone.touch("OK");
    // The first has ten digits and belongs to nobody. The second has no digit at all, yet gets the
    // same answer and not the one about length.
    for (const char* unknown : {"984 999 9999", "no phone at all"}) {
        ask_for(phone, unknown);
        phone.wait_for("not associated with any account");
        phone.touch("OK");
    }
    EXPECT_EQ(phone.screen(), screens::recover_account);
    // Three refused requests, each touched twice, must leave no message behind. The count also
    // makes sure that the messages checked below come from the request that follows.
    EXPECT_EQ(world.value("SELECT COUNT(*) FROM Outbox"), "0");

    ask_for(phone, "+52 984 100 0001");
    phone.wait_for_screen(screens::sign_in);
    phone.wait_for("on its way to your phone");
    phone.picture("recovery_sent");
    // The number typed with plus sign and spaces arrives as 529841000001.
    EXPECT_EQ(world.value(last_message), "529841000001 recover_password");
    EXPECT_EQ(
        world.value("SELECT COUNT(*) FROM Outbox WHERE instr(BODY,'Ana') AND instr(BODY,'Recovery_Url/?E=')"),
        "1");
    // Joining the IDs shows more than a count would: user 1 has an open recovery, and nobody else
    // got one by mistake.
    EXPECT_EQ(world.value("SELECT group_concat(ID) FROM Users WHERE RECOVERY_UNTIL>UTC()"), "1");

    // Opening the link must not use it up, since messaging programs may fetch a page for a preview
    // before the user does. Two plain views still offer the button.
    for (int preview = 0; preview < 2; preview++)
        EXPECT_NE(recovery_page(world).find("Get a temporary password"), std::string::npos);
    // Pressing the button is what makes the temporary password; the ten characters after the
    // marker are taken as that password. substr throws if its start lies past the end, so the
    // start is capped at the size of the page, and a page without a code fails at the login below
    // instead.
    const std::string page = recovery_page(world, true), before = "<p class=code>";
    const std::string password = page.substr(std::min(page.size(), page.find(before) + before.size()), 10);
    // Closes the message that the link is on its way, which has stayed open while the browser was
    // at work.
    phone.touch("OK");
    phone.type("textfield_email_address", "ana@demo.test");
    // The password from before the recovery must no longer work once the temporary one exists.
    phone.type("textfield_password", "demo1234");
    phone.touch("button_login");
    phone.wait_for("Login Failed");
    phone.touch("OK");
    // Only the password is typed again, so the address has to survive the failed login.
    phone.type("textfield_password", password);
    phone.touch("button_login");
    phone.wait_for_screen(screens::home);
    // The link works for one press. A second one must not hand out another password.
    EXPECT_NE(recovery_page(world, true).find("used already"), std::string::npos);
}

TEST(Recovery, FindsANumberAsItIsDialledFromAbroad) {
    World world;
    // Both numbers end in the same ten digits, 1701234567, so a search by those alone could find
    // user 3 as well as user 5. The country code has to decide.
    world.run("UPDATE Users SET PHONE='+1 170 123 4567' WHERE ID=3");
    world.run("UPDATE Users SET PHONE='+49 170 123 4567' WHERE ID=5");
    Phone phone(world);
    open_recovery(phone);
    // The leading 00 stands for the plus sign, so 00491701234567 must lead to 491701234567.
    ask_for(phone, "0049 170 1234567");
    phone.wait_for("on its way to your phone");
    EXPECT_EQ(world.value(last_message), "491701234567 recover_password");
}

TEST(Recovery, TellsWhyNothingWasSent) {
    World world;
    world.run("UPDATE Users SET STATUS='F' WHERE ID=5");
    Phone phone(world);
    open_recovery(phone);
    ask_for(phone, "9841000005");
    phone.wait_for("Account Disabled");
    phone.touch("OK");

    // The answer for a known number must not pass for that of the next one.
    ask_for(phone, "9841000007");
    phone.wait_for_screen(screens::add_email);
    // The back key doesn't leave this screen; the cancel button does, and the number typed before
    // is still there.
    phone.key("back");
    EXPECT_EQ(phone.screen(), screens::add_email);
    phone.touch("button_cancel_to_add_email");
    EXPECT_EQ(phone.text("textfield_recovery_phone_number"), "9841000007");
    phone.cut_network(true);
    ask_for(phone, "9841000001");
    phone.wait_for("Network Error");
    phone.touch("OK");
    EXPECT_EQ(phone.screen(), screens::recover_account);
    EXPECT_TRUE(phone.can_use("button_recovery_of_password"));
    // Neither the disabled account, the one without an address nor the request without a network
    // has sent anything. This has to be asked before the table is dropped below, as the query
    // would fail afterwards.
    EXPECT_EQ(world.value("SELECT COUNT(*) FROM Outbox"), "0");

    phone.cut_network(false);
    world.run("DROP TABLE Outbox");  // the gateway takes no message
    ask_for(phone, "9841000001");
    phone.wait_for("We couldn't send the message");
    phone.touch("OK");
    // After a failure the button must be released again, or the user could not make another
    // attempt without leaving the screen.
    EXPECT_TRUE(phone.can_use("button_recovery_of_password"));
    phone.key("back");
    EXPECT_EQ(phone.screen(), screens::sign_in);
}

TEST(Recovery, GivesAnAccountWithoutAnAddressItsFirstOne) {
    World world;
    Phone phone(world, {.width = 800, .height = 1280});
    open_recovery(phone);
    ask_for(phone, "984 100 0007");
    phone.wait_for_screen(screens::add_email);
    phone.picture("set_email");

    const auto give = [&](const char* address) {
        phone.type("textfield_email_address_to_associate", address);
        phone.touch_twice("button_associate_email_and_continue");
    };
    // Its domain has no dot, so it is refused as an address.
    give("hugo@demo");
    phone.wait_for("Please enter a valid email address");
    phone.touch("OK");
    give("ana@demo.test");
    phone.wait_for("already in use");
    phone.touch("OK");
    // Neither the malformed address nor the one that belongs to somebody else may have been
    // stored.
    EXPECT_EQ(world.value("SELECT EMAIL FROM Users WHERE ID=7"), "");
    phone.cut_network(true);
    give("hugo@demo.test");
    phone.wait_for("Network Error");
    phone.touch("OK");
    phone.cut_network(false);
    // Renamed and not dropped, because the same table has to take the message further down and
    // show that no other got in.
    world.run("ALTER TABLE Outbox RENAME TO Closed");  // the gateway takes no message
    // The message fails for this address, and a different one is given afterwards. The failed
    // attempt must not tie the account to the mistyped address.
    give("hugo@typo.test");
    phone.wait_for("We couldn't send the message");
    phone.touch("OK");
    world.run("ALTER TABLE Closed RENAME TO Outbox");

    give(" Hugo @Demo.test");
    phone.wait_for_screen(screens::sign_in);
    phone.wait_for("on its way to your phone");
    EXPECT_EQ(world.value("SELECT EMAIL FROM Users WHERE ID=7 AND RECOVERY_UNTIL>UTC()"), "hugo@demo.test");
    // Lists the whole outbox, so the failed attempts and the double touches must have left one
    // message in all.
    EXPECT_EQ(world.value("SELECT group_concat(TARGET||' '||TEMPLATE) FROM Outbox"),
              "529841000007 recover_password");
}

TEST(PasswordChange, HoldsForTheNextStartAndForSigningInByHand) {
    World world;
    // Declared outside the block because it outlives the phone. The block ends that phone before
    // another one opens the same folder.
    std::string folder;
    {
        Phone phone(world, {.width = 412, .height = 915});
        phone.sign_in("eva@demo.test");
        phone.open_screen(screens::change_password);
        phone.picture("change_password");
        const auto change = [&](const char* password, const char* again) {
            phone.type("textfield_pwd_change1", password);
            phone.type("textfield_pwd_change2", again);
            phone.touch_twice("button_change_password");
        };
        // Kept to show that none of the three failed attempts below changes what is stored.
        const std::string before = world.value("SELECT PASSWORD FROM Users WHERE ID=5");
        change("one", "other");
        phone.wait_for("Passwords do not match.");
        phone.touch("OK");
        change("short", " short ");
        // Waits for the button of the message box and not for a wording, so the test holds
        // whatever the message says.
        phone.wait_until([&] { return phone.shows("button__msgbox_1"); }, "the message");
        phone.touch("OK");
        phone.cut_network(true);
        change("sesame", "sesame");
        phone.wait_for("Network Error");
        phone.touch("OK");
        phone.cut_network(false);
        EXPECT_EQ(world.value("SELECT PASSWORD FROM Users WHERE ID=5"), before);

        // The error has left the typed text in the fields, but hidden. It is shown after the
        // touch, and sent from there without being typed again.
        EXPECT_FALSE(phone.sees("sesame"));
        phone.touch("button_make_pwds_visible");
        EXPECT_TRUE(phone.sees("sesame"));
        phone.touch_twice("button_change_password");
        phone.wait_for("The password has been updated.");
        phone.touch("OK");
        EXPECT_EQ(phone.screen(), screens::account);
        phone.open_screen(screens::change_password);
        EXPECT_EQ(phone.text("textfield_pwd_change1"), "");
        EXPECT_NE(world.value("SELECT PASSWORD FROM Users WHERE ID=5"), before);
        folder = phone.folder();
    }
    // Starts on the folder of the first phone and must reach home without a login, so the device
    // has to have kept what matches the new password.
    Phone again(world, {.folder = folder});
    again.wait_for_screen(screens::home);

    // This phone has a folder of its own, and its login without the new password must fail.
    Phone other(world);
    other.send_login("eva@demo.test");
    other.wait_for("Login Failed");
    other.touch("OK");
    other.type("textfield_password", "sesame");
    other.touch("button_login");
    other.wait_for_screen(screens::home);
}

TEST(PasswordChange, NeedsThePasswordThatSignedTheDeviceIn) {
    World world;
    Phone phone(world);
    phone.sign_in("eva@demo.test");
    // Changes the password behind the back of a device that is signed in. What the device
    // remembers no longer matches, so its request must be refused and the stored value left alone.
    world.run("UPDATE Users SET PASSWORD='changed elsewhere' WHERE ID=5");
    phone.open_screen(screens::change_password);
    phone.type("textfield_pwd_change1", "sesame");
    phone.type("textfield_pwd_change2", "sesame");
    phone.touch("button_change_password");
    phone.wait_for("changed on another device");
    EXPECT_EQ(world.value("SELECT PASSWORD FROM Users WHERE ID=5"), "changed elsewhere");
}

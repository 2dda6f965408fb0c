// Services that no single screen owns, as users live through them.
#include <gtest/gtest-spi.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <ctime>
#include <filesystem>

#include "app/values/encoding.h"
#include "server/functions.h"
#include "server/pictures.h"
#include "tests/phone.h"

using namespace tests;

namespace {

// Follows services across screens, restarts, lost networks and several phones: alerts above all,
// then zone prices, photos, wallet, campaigns and goals. A test prepares rows in a World, drives
// its phones by touches and passing seconds, and compares three things that may differ for a
// while: the screen, what the phone keeps, and what the server has. signed_in leaves a phone on
// screen 990p, whose controls start the services. uploaded and panic_state tell what has reached
// the server of user 1's alert, and UnheardAlert starts its tests with an alert that is still
// waiting on the phone.
std::vector<std::string> uploaded(World& world, const std::string& ending) {
    std::vector<std::string> names;
    for (const auto& file : std::filesystem::directory_iterator(world.folder() + "/users_image")) {
        const std::string name = file.path().filename();
        // Counts for user 1 alone. ends_with compares the very end of a name, so ".wav" leaves out
        // "x.wav2", and the two kinds of file can be counted apart.
        if (name.starts_with("SOS_AUDIO_1_") && name.ends_with(ending)) names.push_back(name);
    }
    // directory_iterator promises no order, and one test compares the whole list.
    std::sort(names.begin(), names.end());
    return names;
}

// Asks the server, not the phone. The two differ while an alert or its answer is on the way, and
// several tests check just that.
std::string panic_state(World& world) { return world.value("SELECT PANIC_ACTIVE FROM Users WHERE ID=1"); }

// Leaves the phone on 990p because the controls for alerts, gifts, photos and the rest are touched
// there. A test that goes to another screen has to open 990p again before it touches one of them.
Phone signed_in(World& world, const std::string& email) {
    Phone phone(world);
    phone.sign_in(email);
    phone.open_screen("990p");
    return phone;
}

}  // namespace

TEST(Panic, AlertFoundAtSignInIsRecordedThroughACutNetwork) {
    World world;
    // The alert is there before the phone signs in, so the app has to take it up without a touch.
    // Its old time has to be unchanged at the end: taking an alert up must not count as raising
    // it.
    world.run("UPDATE Users SET PANIC_ACTIVE='T', PANIC_BUTTON_DATE_TIME='2026-01-02 03:04:05' WHERE ID=1");
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.pass(20);
    EXPECT_EQ(uploaded(world, "_1.wav2").size(), 1u);

    // One recording has arrived after 20 seconds, and the number stays at one through 40 seconds
    // without network. After 120 more there are six, which includes those made during the cut.
    ana.cut_network(true);
    ana.pass(40);
    EXPECT_EQ(uploaded(world, ".wav2").size(), 1u);
    ana.cut_network(false);
    ana.pass(120);
    EXPECT_EQ(uploaded(world, ".wav2").size(), 6u) << "what was recorded meanwhile arrives too";
    EXPECT_EQ(uploaded(world, ".wav").size(), 6u);
    EXPECT_EQ(world.value("SELECT PANIC_BUTTON_DATE_TIME FROM Users WHERE ID=1"), "2026-01-02 03:04:05");

    ana.stand_at(20.65, -87.07);
    // Looks at once and again ten seconds later, so that a later report can't put her back where
    // she was before.
    for (const double seconds : {0, 10}) {
        ana.pass(seconds);
        EXPECT_EQ(world.value("SELECT CURRENT_LAT||' '||CURRENT_LON FROM Users WHERE ID=1"), "20.65 -87.07")
            << "a phone stays where it was put";
    }
    ana.cut_network(true);
    ana.stand_at(20.66, -87.06);
    ana.pass(60);
    ana.cut_network(false);
    ana.pass(10);
    EXPECT_EQ(world.value("SELECT CURRENT_LAT||' '||CURRENT_LON FROM Users WHERE ID=1"), "20.66 -87.06")
        << "where she stands arrives too";
}

TEST(Panic, RecordingsThatAnEndedAppHasLeftArriveUnderTheirNames) {
    World world;
    // The first phone is built only to learn its folder, and is gone at the end of the block. The
    // recordings are then laid into that folder before a second phone starts on it, as if an
    // earlier run had left them.
    std::string folder;
    {
        const Phone earlier(world);
        folder = earlier.folder();
    }
    phone_file(folder, "documents/SOS_AUDIO_1_7_2.wav2", "help");
    phone_file(folder, "documents/Due_File_SOS_AUDIO_1_7_1.wav2", "help");  // it was on its way
    Phone ana(world, {.folder = folder});
    // Nobody signs in, so the files have to go out without a user. Due_File_SOS_AUDIO_1_7_1.wav2
    // has to arrive without its first part, as SOS_AUDIO_1_7_1.wav2.
    ana.pass(30);
    EXPECT_EQ(uploaded(world, ".wav2"),
              (std::vector<std::string>{"SOS_AUDIO_1_7_1.wav2", "SOS_AUDIO_1_7_2.wav2"}));
}

TEST(Panic, EndsWithTheCodeOrByTheStaff) {
    World world;
    Phone ana = signed_in(world, "ana@demo.test");
    // Counts what has arrived since the test began. The numbers below therefore add up over all
    // its alerts: 1, 2, 4, 5 and 6.
    const auto recordings = [&] { return uploaded(world, ".wav2").size(); };
    // Opens 990p each time, since the parts of the test in between leave the phone on other
    // screens.
    const auto raise_alert = [&] {
        ana.open_screen("990p");
        ana.touch("sos");
        ana.touch("Yes");
    };
    ana.touch("sos");
    ana.touch("No");
    ana.pass(3);
    EXPECT_EQ(panic_state(world), "F");
    ana.cut_network(true);
    raise_alert();
    ana.pass(3);
    EXPECT_EQ(panic_state(world), "F");
    ana.cut_network(false);
    ana.wait_until([&] { return panic_state(world) == "T"; }, "the alert to go out");

    ana.open_screen(screens::home);
    const auto end_alert = [&](const std::string& code) {
        ana.touch("Your alert is running");
        ana.type("textfield_inputbox000_text", code);
        ana.touch("button_inputbox000_1");
    };
    // The code is typed without network, so the phone can't judge it yet and says that it is being
    // sent. The verdict comes once the network is back, and a wrong code leaves the alert on.
    ana.cut_network(true);
    end_alert("99");
    EXPECT_TRUE(ana.sees("Your SOS code is being sent"));
    ana.cut_network(false);
    ana.wait_for("That code is not right. Your alert goes on.");
    ana.pass(15);
    EXPECT_EQ(panic_state(world), "T");
    EXPECT_EQ(recordings(), 1u) << "and the second one has begun";
    end_alert("1234");
    EXPECT_TRUE(ana.sees("Your alert has ended."));
    EXPECT_FALSE(ana.sees("Your alert is running"));
    EXPECT_EQ(panic_state(world), "F");
    // The recording that had begun when the alert ended still arrives and makes two. A minute
    // later there is no third.
    ana.pass(60);
    EXPECT_EQ(recordings(), 2u) << "nothing is recorded after the alert";
    // After the end her position is her own affair again: the server must not learn the new one.
    ana.stand_at(20.61, -87.01);
    EXPECT_NE(world.value("SELECT CURRENT_LAT FROM Users WHERE ID=1"), "20.61");

    raise_alert();
    ana.pass(5);
    // The staff end the alert on the server and the phone isn't told. With no position to send, it
    // hears of the end by its recordings: the two from before and two of this alert make four.
    ana.lose_position();
    world.run("UPDATE Users SET PANIC_ACTIVE='F' WHERE ID=1");
    ana.pass(60);
    EXPECT_EQ(recordings(), 4u) << "the second recording finds the alert ended";

    raise_alert();
    ana.pass(5);
    // She signs off five seconds into a recording, with the network cut. What was recorded until
    // then has to wait on the phone and arrive later, as the fifth file.
    ana.cut_network(true);
    ana.touch("sign off");
    ana.pass(20);
    ana.cut_network(false);
    ana.pass(60);
    EXPECT_EQ(recordings(), 5u) << "what was heard arrives though its user has left";

    ana.sign_in("ana@demo.test");
    raise_alert();
    ana.pass(10.5);
    ana.touch("sign off");
    ana.pass(60);
    EXPECT_EQ(recordings(), 6u) << "and so does a file that was being closed";
}

// The first recording waits for the server to make a sound of it.
TEST(Panic, IsHeardToItsEndThoughItsUserSignsOff) {
    World world;
    Phone ana = signed_in(world, "ana@demo.test");
    // The conversion meets an error page twice, so the first recording is still unfinished when
    // she signs off. It and the one being made have to arrive both, hence two files.
    world.let_in(Stranger::error_page, "Execute_Audio_Converter", 2);
    ana.touch("sos");
    ana.touch("Yes");
    ana.pass(16.6);  // the second one has begun
    ana.touch("sign off");
    ana.pass(60);
    EXPECT_EQ(uploaded(world, ".wav2").size(), 2u);
}

// She hides the phone as soon as she has typed it.
TEST(Panic, TellsWhatHasBecomeOfTheCodeWhereverItsUserIs) {
    World world;
    Phone ana = signed_in(world, "ana@demo.test");
    ana.touch("sos");
    ana.touch("Yes");
    // Types the code and moves to the wallet before the verdict is let through. The message
    // therefore has to find her on a screen that had no part in the alert, and the last check
    // shows that it doesn't take her away from there.
    const auto type_code_and_go_on = [&](const std::string& code) {
        ana.open_screen(screens::home);
        ana.wait_for("Your alert is running");
        ana.hold_answers("Typed_Sos_Codes");
        ana.touch("Your alert is running");
        ana.type("textfield_inputbox000_text", code);
        ana.touch("button_inputbox000_1");
        ana.touch("Wallet");
        ana.let_answers();
    };
    type_code_and_go_on("99");
    ana.wait_for("That code is not right. Your alert goes on.");
    ana.picture("alert_goes_on");
    type_code_and_go_on("1234");
    ana.wait_for("Your alert has ended.");
    EXPECT_EQ(ana.screen(), screens::wallet);
}

// She stands in a garage, and counts on help.
TEST(Panic, TellsThatOthersHaveEndedIt) {
    const std::string ended = "Your alert has ended.", again = "Touch here if you still need help";
    World world;
    Phone ana = signed_in(world, "ana@demo.test");
    ana.touch("sos");
    ana.touch("Yes");
    ana.open_screen(screens::home);
    ana.wait_for("Your alert is running");
    // Ten minutes without a position leave the phone with nothing to send by which it could hear
    // of the end. It has to ask for the state itself, and to ask again when two of the answers are
    // lost.
    ana.silence_receiver();
    ana.pass(600);
    const auto staff_ends_it = [&] { world.run("UPDATE Users SET PANIC_ACTIVE='F' WHERE ID=1"); };
    staff_ends_it();
    ana.lose_answers("SELECT PANIC_ACTIVE", 2);
    ana.wait_for(ended);
    ana.picture("alert_ended_by_staff");
    EXPECT_FALSE(ana.sees("Your alert is running"));
    ana.open_screen(screens::contact_form);
    // Entries in a form bring a question before they are discarded. Help must not wait for that,
    // so touching the notice may not raise it.
    for (const char* field : {"textfield_full_name", "textfield_phone_number"}) ana.type(field, "12");
    ana.touch(again);
    EXPECT_FALSE(ana.sees("Do you want to discard what you have entered?"));
    ana.touch("Yes");
    ana.wait_until([&] { return panic_state(world) == "T"; }, "the second alert");
    EXPECT_FALSE(ana.sees(again));

    // The folder's name is taken before the phone is moved from. Moving it into an object that
    // lives for one block ends the app, the staff end the alert while no app runs, and a new phone
    // on the same folder then plays the restart.
    const std::string folder = ana.folder();
    { const Phone off = std::move(ana); }
    staff_ends_it();
    ana = Phone(world, {.folder = folder});
    ana.wait_for(ended);
    EXPECT_TRUE(ana.sees(again));
    // The notice only offers another alert. Ten seconds later none may have been raised, and
    // nothing of the old one may be kept that could be sent again.
    ana.pass(10);
    EXPECT_EQ(panic_state(world), "F");
    EXPECT_EQ(ana.kept("$D_SOS_Alert.dat"), "");
}

// From the driver's seat, by somebody who has never chosen a code.
TEST(Panic, RunsOnceHoweverOftenItsControlIsTouched) {
    const std::string question = "You are about to alert our call center to an emergency.",
                      runs = "Your alert is running";
    World world;
    world.run("UPDATE Users SET PANIC_BUTTON_SECURITY_CODE='' WHERE ID=2");
    const auto is_active = [&] { return world.value("SELECT PANIC_ACTIVE FROM Users WHERE ID=2") == "T"; };
    // Counts the rows in Raised_Alerts. PANIC_ACTIVE alone couldn't tell whether a second touch
    // had raised the same alert again.
    const auto alerts = [&] { return world.value("SELECT COUNT(*) FROM Raised_Alerts WHERE USER_ID=2"); };
    Phone dario(world);
    dario.sign_in("dario@demo.test");
    dario.open_screen(screens::driver_console);
    dario.wait_for("You can go online");
    const std::string refuses =
        "CREATE TRIGGER Refuses BEFORE UPDATE OF PANIC_ACTIVE ON Users BEGIN SELECT "
        "RAISE(ABORT,'deadlock'); END";
    // The trigger makes the server fail at each change of PANIC_ACTIVE although the network is
    // there. For ten minutes the phone has to say that the alert is being sent, and it has to
    // succeed by itself once the trigger is gone.
    world.run(refuses);
    dario.touch("img_sos2");
    EXPECT_TRUE(dario.sees(question));
    dario.touch("Yes");
    dario.pass(600);
    EXPECT_TRUE(dario.sees("Your alert is being sent")) << "as long as that lasts";
    dario.picture("sos_unheard");
    world.run("DROP TRIGGER Refuses");
    dario.wait_for(runs);
    EXPECT_FALSE(dario.sees("Your alert is being sent"));
    dario.picture("sos_runs");
    dario.pass(150);  // all recordings have been made

    // While the alert runs, its control tells so in place of asking whether to raise one. The back
    // key closes that message and leaves the alert alone, and the server has still heard of one
    // alert.
    dario.touch("img_sos2");
    EXPECT_TRUE(dario.sees(runs));
    EXPECT_FALSE(dario.sees(question));
    dario.picture("sos_again");
    dario.pass(5);
    dario.key("back");
    EXPECT_FALSE(dario.sees(runs));
    EXPECT_TRUE(is_active());
    EXPECT_EQ(alerts(), "1");

    world.run("UPDATE Users SET PANIC_ACTIVE='F' WHERE ID=2");  // by the staff, and he needs help again
    // The phone needs time to hear that the staff have ended the alert. After that the control has
    // to ask its question again, or he could not call for help a second time.
    dario.pass(150);
    dario.touch("img_sos2");
    dario.wait_for(question);
    dario.touch("Yes");
    dario.wait_until(is_active, "the second alert");

    dario.open_screen(screens::home);
    dario.touch(runs);
    // He has chosen no code, so the alert ends with a plain touch instead of a field to type in.
    dario.touch("End the alert");
    dario.wait_for("Your alert has ended.");
    EXPECT_FALSE(is_active());
}

TEST(Panic, EndsOnlyWithACodeThatWasChosenOnAnotherPhone) {
    World world;
    world.run("UPDATE Users SET PANIC_BUTTON_SECURITY_CODE='' WHERE ID=1");
    Phone ana = signed_in(world, "ana@demo.test");
    // The code is chosen on the server while this phone is cut off, so the phone knows of none and
    // offers to end the alert by a touch. Once it is connected, that touch isn't enough: she is
    // asked for the code, and 4711 ends the alert.
    ana.cut_network(true);
    ana.touch("sos");
    ana.touch("Yes");
    world.run("UPDATE Users SET PANIC_BUTTON_SECURITY_CODE='4711' WHERE ID=1");
    ana.open_screen(screens::home);
    ana.touch("Your alert is being sent");
    ana.touch("End the alert");
    ana.cut_network(false);
    ana.wait_for("Type your SOS code to tell everybody that you are safe.");
    ana.wait_until([&] { return panic_state(world) == "T"; }, "the alert");
    ana.type("textfield_inputbox000_text", "4711");
    ana.touch("button_inputbox000_1");
    ana.wait_for("Your alert has ended.");
    EXPECT_EQ(panic_state(world), "F");
}

// Somebody has taken it from her, and may have her tablet too.
TEST(Panic, GivesNothingToWhoeverHoldsThePhone) {
    const std::string stays = "Your SOS code can't be seen or changed while an alert is active.",
                      code_field = "textfield__auto_form_User_Profile_PANIC_BUTTON_SECURITY_CODE";
    World world;
    // Both phones are signed in before the alert, and the tablet has opened the profile while the
    // code could still be read. Its form is therefore out of date when it is saved.
    Phone ana = signed_in(world, "ana@demo.test"), tablet = signed_in(world, "ana@demo.test");
    tablet.open_screen(screens::profile);
    tablet.wait_until([&] { return tablet.text(code_field) == "1234"; }, "the profile before the alert");
    ana.touch("sos");
    ana.touch("Yes");
    ana.wait_for("Your alert is running");

    // The name and the code are saved together. The name is taken and the code refused, so the two
    // columns joined read "Anita1234" and not "Anita999".
    tablet.type(code_field, "999");
    tablet.type("textfield__auto_form_User_Profile_FIRST_NAME", "Anita");
    tablet.touch("img_save_edit_profile");
    tablet.wait_for(stays);
    tablet.touch("OK");
    EXPECT_EQ(world.value("SELECT FIRST_NAME||PANIC_BUTTON_SECURITY_CODE FROM Users WHERE ID=1"),
              "Anita1234");
    for (Phone* phone : {&ana, &tablet}) {
        phone->open_screen(screens::profile);
        phone->wait_for(stays);
        // The last name shows that the profile has arrived. Without this wait the field could be
        // missing merely because nothing was loaded yet.
        phone->wait_for("Rivero");
        phone->picture("profile_during_alert");
        EXPECT_FALSE(phone->shows(code_field));
        // Saving has to work without the hidden field, and must not empty the code: 1234 still
        // ends the alert further down.
        phone->touch("img_save_edit_profile");
        phone->wait_for_screen(screens::account);
        phone->scroll_to("Change SOS code");
        phone->touch("Change SOS code");
        phone->wait_for(stays);
        phone->touch("OK");
    }

    // Her friend goes on seeing her. A contact who is added meanwhile, on whatever phone, doesn't get the
    // code.
    world.run("UPDATE Contacts SET PHONE_NUMBER='9841000003' WHERE USER_ID=1 AND MODE='emergency'");
    // Gives each follower as id and code. The inner query sorts, so that the text can be compared
    // as a whole. "3: 5:1234" means that follower 3, who came during the alert, sees it with an
    // empty code, while 5 has had the code from before.
    const std::string followers =
        "SELECT group_concat(FRIEND_ID||':'||PANIC_BUTTON_SECURITY_CODE,' ') FROM "
        "(SELECT * FROM Alerts WHERE ID=1 ORDER BY FRIEND_ID)";
    EXPECT_EQ(world.value(followers), "3: 5:1234");
    // Now the contact bears her own number. That must not make her a follower of herself, who
    // could read the code on the phone that was taken.
    world.run("UPDATE Contacts SET PHONE_NUMBER=(SELECT PHONE FROM Users WHERE ID=1) WHERE USER_ID=1");
    EXPECT_EQ(world.value(followers), "5:1234");

    const auto type_code = [](Phone& phone, const std::string& code) {
        phone.open_screen(screens::home);
        phone.touch("Your alert is running");
        phone.type("textfield_inputbox000_text", code);
        phone.touch("button_inputbox000_1");
    };
    // Five entries, "222" among them twice, are answered as wrong. From then on even 1234 meets
    // the pause, so the answer no longer tells a right code from a wrong one.
    for (const char* code : {"111", "222", "222", "333", "444"}) {
        type_code(ana, code);
        ana.wait_for("That code is not right. Your alert goes on.");
        ana.pass(10);
    }
    for (const char* code : {"555", "1234"}) {
        type_code(ana, code);
        ana.wait_for("Too many wrong codes. Please try again in 15 min.");
        ana.picture("sos_code_pause");
        ana.pass(10);
    }
    EXPECT_EQ(panic_state(world), "T");
    // Sixteen minutes go by on the server's clock, one more than the pause of 15. The right code
    // then counts again.
    server::set_clock(world.value("SELECT datetime(NOW(),'+16 minutes')"));
    type_code(ana, "1234");
    ana.wait_for("Your alert has ended.");
    server::set_clock("");
    EXPECT_EQ(panic_state(world), "F");
}

// Whatever he does with it, her friends go on seeing where it is.
TEST(Panic, IsNotSilencedByWhoeverHoldsThePhone) {
    World world;
    Phone ana = signed_in(world, "ana@demo.test");
    ana.touch("sos");
    ana.touch("Yes");
    ana.wait_for("Your alert is running");
    double lat = 20.65;
    // Checks that the alert still reaches the server after whatever has been tried. Each call
    // moves the phone 0.0001 degrees north, so a position from an earlier call can't pass for a
    // new one.
    const auto goes_on = [&](const std::string& after) {
        lat += 0.0001;
        ana.stand_at(lat, -87.07);
        ana.pass(1);
        // to_string writes 20.6501 as "20.650100". Sending it through a SELECT brings it into the
        // form in which the database writes its own numbers, so that the texts can be equal.
        EXPECT_EQ(world.value("SELECT PANIC_ACTIVE||CURRENT_LAT FROM Users WHERE ID=1"),
                  "T" + world.value("SELECT " + std::to_string(lat)))
            << after;
    };
    const auto type_code = [&](const std::string& code) {
        ana.wait_for("Type your SOS code to tell everybody that you are safe.");
        ana.type("textfield_inputbox000_text", code);
        ana.touch("button_inputbox000_1");
    };
    const auto choose = [&](const std::string& row) {
        ana.open_screen(screens::account);
        ana.scroll_to(row);
        ana.touch(row);
    };
    // Each of these rows would end the reports or falsify the position, so during an alert each
    // asks for the code first.
    for (const std::string row : {"Sign Out", "Close Account", "Turn On Virtual GPS"}) {
        choose(row);
        ana.picture("alert_needs_code");
        type_code("99");
        // The row is chosen again before the first verdict is there. Cancelling the second
        // question must neither let him through nor swallow the answer to "99".
        choose(row);  // before the server has looked at it
        ana.touch("Cancel");
        ana.wait_for("That code is not right. Your alert goes on.");
        goes_on(row);
    }
    choose("Delete Temporary Files");
    ana.touch("Yes");
    ana.wait_for("please restart");
    goes_on("Delete Temporary Files");

    // His other phone gives her account another password.
    world.run("UPDATE Users SET PASSWORD='his' WHERE ID=1");
    // Ends the app and starts it again on the same folder, now with a stored password that is no
    // longer right. Nobody is signed in after that, yet the alert and the position have to go on.
    const std::string folder = ana.folder();
    { const Phone off = std::move(ana); }
    ana = Phone(world, {.folder = folder});
    ana.wait_for("Your stored login is no longer valid. Please enter your password again.");
    ana.touch("OK");
    goes_on("a start without login");
    { const Phone off = std::move(ana); }
    // The invalid login is told once. The second start goes straight to the welcome screen, and
    // the alert still goes on.
    ana = Phone(world, {.folder = folder});
    ana.wait_for_screen(screens::welcome);
    goes_on("another start without login");
    ana.touch("Login");
    ana.type("textfield_email_address", "eva@demo.test");
    ana.type("textfield_password", "demo1234");
    ana.touch("LOGIN");
    // Somebody else's login is stopped by the same question, and it is Ana's code that counts, not
    // one of Eva's.
    type_code("99");
    ana.wait_for("That code is not right. Your alert goes on.");
    goes_on("the login of somebody else");

    ana.type("textfield_email_address", "eva@demo.test");
    ana.type("textfield_password", "demo1234");
    ana.touch("LOGIN");
    type_code("1234");
    ana.wait_for("Your alert has ended.");
    EXPECT_EQ(panic_state(world), "F");
    // The right code ends the alert but doesn't finish the login that was stopped, so Eva's
    // address and password are typed once more.
    ana.type("textfield_email_address", "eva@demo.test");
    ana.type("textfield_password", "demo1234");
    ana.touch("LOGIN");
    ana.wait_for_screen(screens::home);
}

// Nobody stays signed in because of an alert that has no code, or has ended.
TEST(Panic, HoldsNobodyWithoutACode) {
    World world;
    Phone ana = signed_in(world, "ana@demo.test");
    // Waits for the welcome screen straight after the touch, so the helper fails if a question for
    // the code comes between.
    const auto sign_out = [&] {
        ana.open_screen(screens::account);
        ana.scroll_to("Sign Out");
        ana.touch("Sign Out");
        ana.wait_for_screen(screens::welcome);
    };
    ana.touch("sos");
    ana.touch("Yes");
    ana.wait_for("Your alert is running");
    world.run("UPDATE Users SET PANIC_ACTIVE='F' WHERE ID=1");
    ana.wait_for("Your alert has ended.");
    sign_out();

    // Without a code there is nothing to ask for. She can sign out although the alert is still
    // running, while after the first alert it was its end that set her free.
    world.run("UPDATE Users SET PANIC_BUTTON_SECURITY_CODE='' WHERE ID=1");
    ana.sign_in("ana@demo.test");
    ana.open_screen("990p");
    ana.touch("sos");
    ana.touch("Yes");
    ana.wait_for("Your alert is running");
    sign_out();
}

namespace {

// Ana needs help where there is no network.
class UnheardAlert : public testing::Test {
  protected:
    // The members are built before this runs, so ana is signed in and on 990p already. Each test
    // begins on the home screen with the network cut and the alert waiting on the phone.
    UnheardAlert() {
        world.run("UPDATE Users SET PANIC_BUTTON_SECURITY_CODE='1234' WHERE ID=1");
        raise_unheard();
    }
    // Needs the phone on 990p, where the control is, and leaves it at home without network. A test
    // that calls it again has to open 990p first.
    void raise_unheard() {
        ana.cut_network(true);
        ana.touch("sos");
        ana.touch("Yes");
        ana.open_screen(screens::home);
        EXPECT_TRUE(ana.sees("Your alert is being sent"));
    }
    void type_code(const std::string& code) {
        // Touches the picture of the notice and not its text, because the text changes between
        // "being sent" and "running" and both are met here.
        ana.touch("img_panic_notice");
        ana.type("textfield_inputbox000_text", code);
        ana.touch("button_inputbox000_1");
    }
    // Starts the app again on what it has kept. The cut belongs to the phone that is replaced: the
    // new one has network, so a waiting alert goes out without any further call.
    void start_again() {
        const std::string folder = ana.folder();
        ana = Phone(world, {.folder = folder});
        ana.wait_for_screen(screens::home);
    }
    // Makes the kept alert two hours old by changing its third field, which holds the seconds
    // since 1970 in base64. In "a|b|c|d" start is 4, the next bar is at 5, and so the one
    // character "c" is replaced. The app has to be started again before it reads the change.
    void raised_hours_ago() {
        std::string kept = ana.kept("$D_SOS_Alert.dat");
        const size_t start = kept.find('|', kept.find('|') + 1) + 1;
        const std::string before = std::to_string(std::time(nullptr) - 2 * 3600);
        ana.keep("$D_SOS_Alert.dat",
                 kept.replace(start, kept.find('|', start) - start, app::_Enc_base64(before)));
    }
    // Tells how long ago the alert was raised by the time the server has for it, whenever it heard
    // of it. Dividing by 60.0 keeps the fractions: 630 seconds are 10.5 minutes. std::stod throws
    // if the query gives no number.
    double minutes_old() {
        return std::stod(
            world.value("SELECT (strftime('%s',UTC())-strftime('%s',PANIC_BUTTON_DATE_TIME))"
                        "/60.0 FROM Users WHERE ID=1"));
    }

    // Has to stand before ana, who is built from it.
    World world;
    Phone ana = signed_in(world, "ana@demo.test");
};

TEST_F(UnheardAlert, GoesOutOnceTheNetworkIsBackAndTellsSinceWhen) {
    ana.pass(600);
    EXPECT_TRUE(ana.sees("Your alert is being sent"));
    ana.picture("alert_being_sent");
    // The server gets the alert but its answer is lost, so the server says "T" while the phone
    // still says "being sent". The age of ten minutes shows that the time of the touch was sent,
    // not that of the arrival.
    ana.lose_answers("Raised_Alerts");
    ana.cut_network(false);
    ana.wait_until([&] { return panic_state(world) == "T"; }, "the alert");
    EXPECT_TRUE(ana.sees("Your alert is being sent")) << "as far as the phone knows";
    EXPECT_NEAR(minutes_old(), 10, 1);
    ana.wait_for("Your alert is running");
}

TEST_F(UnheardAlert, GoesOnAfterARestartWithWhatWasHeard) {
    ana.pass(40);
    start_again();
    ana.wait_for("Your alert is running");
    EXPECT_EQ(panic_state(world), "T");
    // Forty seconds were recorded before the restart. The files of that run and of the new one
    // together have to come to at least three.
    ana.wait_until([&] { return uploaded(world, ".wav2").size() >= 3; }, "the recordings of both runs");
}

TEST_F(UnheardAlert, IsAskedAboutHoursLater) {
    // "No" comes first and has to be confirmed by the code: "99" brings the question back, she
    // says no again, and "1234" lets the alert go. Nothing of it is kept, so another is raised for
    // the second round. There "Yes" sends it at once, and the loop over the codes is left before
    // it types anything.
    for (const std::string answer : {"No", "Yes"}) {
        raised_hours_ago();
        start_again();
        ana.wait_for("Your last alert could not be sent. Do you still need help?");
        ana.picture("old_alert");
        EXPECT_EQ(panic_state(world), "F");
        ana.touch(answer);
        for (const std::string code : {"99", "1234"}) {
            if (answer == "Yes") break;
            ana.type("textfield_inputbox000_text", code);
            ana.touch("button_inputbox000_1");
            if (code == "1234") break;
            ana.wait_for("Your last alert could not be sent. Do you still need help?");
            ana.touch("No");
        }
        ana.pass(20);
        EXPECT_EQ(panic_state(world), answer == "Yes" ? "T" : "F");
        if (answer == "Yes") break;
        EXPECT_EQ(ana.kept("$D_SOS_Alert.dat"), "");
        ana.open_screen("990p");
        raise_unheard();
    }
    // Two hours are 120 minutes: the alert was sent with the time at which it was first raised.
    EXPECT_NEAR(minutes_old(), 120, 1);
    EXPECT_TRUE(ana.sees("Your alert is running"));
}

// Whatever the server has heard of it, and when.
TEST_F(UnheardAlert, NeverComesUpAfterItsEnd) {
    // Notes each time that PANIC_ACTIVE is set to "T", even if it is taken back at once. Reading
    // the state at the end would miss an alert that had flared up in between.
    world.run(
        "CREATE TABLE Seen (X); CREATE TRIGGER Sees AFTER UPDATE OF PANIC_ACTIVE ON Users "
        "WHEN NEW.PANIC_ACTIVE='T' BEGIN INSERT INTO Seen VALUES (1); END");
    type_code("1234");
    EXPECT_TRUE(ana.sees("Your SOS code is being sent"));
    ana.picture("alert_ending");
    // Alert and end are both still on the phone when the app starts again with network. Neither
    // the notice nor a row in Seen may come of them.
    start_again();
    ana.pass(60);
    EXPECT_FALSE(ana.shows("img_panic_notice"));
    EXPECT_EQ(world.value("SELECT COUNT(*) FROM Seen"), "0") << "nobody was alarmed";

    // The server has done it, though the phone doesn't know, and another phone of hers ends it.
    ana.open_screen("990p");
    raise_unheard();
    // With its answers lost, this phone would go on sending an alert that the server has. It is
    // cut off again before it can learn better, and the other phone ends the alert.
    ana.lose_answers("PANIC_BUTTON_DEVICE_INFO", 3);
    ana.cut_network(false);
    ana.wait_until([&] { return panic_state(world) == "T"; }, "the alert");
    ana.cut_network(true);
    Phone other(world);
    other.sign_in("ana@demo.test");
    other.touch("Your alert is running");
    other.type("textfield_inputbox000_text", "1234");
    other.touch("button_inputbox000_1");
    other.wait_for("Your alert has ended.");
    ana.cut_network(false);
    ana.wait_until([&] { return !ana.shows("img_panic_notice"); }, "the end on both phones");
    EXPECT_EQ(panic_state(world), "F");
    // One row is the alert that was really raised. A second would mean that the first phone had
    // raised it again after its end.
    EXPECT_EQ(world.value("SELECT COUNT(*) FROM Seen"), "1");
}

TEST_F(UnheardAlert, OutlivesASignOffAndAWrongCode) {
    // The wrong code is typed without network and she signs off at once. Neither may take back the
    // waiting alert, which has to go out without its user.
    type_code("99");
    ana.open_screen("990p");
    ana.touch("sign off");
    ana.cut_network(false);
    ana.wait_until([&] { return panic_state(world) == "T"; }, "the alert of who has left");

    // An end that arrives late doesn't end what another phone has raised since.
    ana.sign_in("ana@demo.test");
    ana.cut_network(true);
    type_code("1234");
    // Dates the running alert a minute ahead, as if raised anew after the code was typed. The end
    // that arrives now is meant for an older alert and must leave this one on.
    world.run("UPDATE Users SET PANIC_BUTTON_DATE_TIME=datetime(UTC(),'+1 minute') WHERE ID=1");
    ana.cut_network(false);
    ana.wait_for("Your alert is running");
    EXPECT_EQ(panic_state(world), "T");
}

// Nobody who has said that he is safe stays in danger because his clock was wrong.
TEST_F(UnheardAlert, EndsWhateverThePhonesClockSays) {
    ana.cut_network(false);
    ana.wait_for("Your alert is running");
    for (const double hours : {5, -9}) {
        // The running alert is dated an hour back for each round. A phone that is new to it then
        // types the code without network and has its clock moved, 5 hours ahead or 9 back, before
        // the code is sent. Judged by that clock, the end could seem older than the alert.
        world.run(
            "UPDATE Users SET PANIC_ACTIVE='T', PANIC_BUTTON_DATE_TIME=datetime(UTC(),'-1 hour') WHERE ID=1");
        Phone other(world);
        other.sign_in("ana@demo.test");
        other.wait_for("Your alert is running");
        other.cut_network(true);
        other.touch("img_panic_notice");
        other.type("textfield_inputbox000_text", "1234");
        other.touch("button_inputbox000_1");
        other.set_clock_ahead(hours);
        other.cut_network(false);
        other.wait_for("Your alert has ended.");
        EXPECT_EQ(panic_state(world), "F");
    }
}

}  // namespace

TEST(Zones, PriceARideAlsoAfterAStartWithoutNetwork) {
    World world;
    // Bay takes the outline of Muelle with 20.61 changed to 20.60, so the two zones overlap but
    // differ. Its surcharge of 7 has to turn up beside Muelle's 15.
    world.run(
        "INSERT INTO GeoFences (KIND,GEOFENCE,C,AREAKM2,MAIN_AREA) SELECT 'rate','Bay',"
        "replace(C,'20.61^','20.60^'),9,'F' FROM GeoFences WHERE GEOFENCE='Muelle';"
        "INSERT INTO geozones (ZONE_NAME,SURCHARGE,PICKUP,DROPOFF,FIXED_RATE) VALUES ('Bay',7,'T','F','F')");
    // The server is down when the app starts, so that nothing can be loaded. What failed then has
    // to be loaded after "Try again", or the rates would be missing from the answer.
    world.stop();
    Phone phone(world);
    phone.wait_for("Network Error");
    world.go_on();
    phone.touch("Try again");
    phone.wait_for_screen(screens::welcome);
    phone.open_screen("990p");
    phone.touch("zone rates");
    EXPECT_EQ(phone.text("label_answer"), "Muelle 15|Bay 7| 0|Aeropuerto 20|Centro");
}

TEST(Photos, AFramedPictureOfTheLibraryReachesTheServer) {
    World world;
    const std::string pictures = world.folder() + "/users_image";
    server::draw_demo_pictures(pictures);
    Phone ana(world, {.photos = pictures});
    ana.sign_in("ana@demo.test");
    ana.open_screen("990p");
    ana.touch("photo");
    // Passes only if the touch itself reports this failure: while the photos are shown, the
    // control beneath them must be out of reach.
    EXPECT_NONFATAL_FAILURE(ana.touch("balance"), "nothing to touch: balance");
    ana.touch("Cancel");
    EXPECT_EQ(ana.text("label_answer"), "no photo");
    ana.touch("photo");
    ana.touch("img__photo_3");
    // The framed picture is ready at once, while the upload runs on by itself and is waited for on
    // the server's disk.
    ana.touch("Done");
    EXPECT_EQ(ana.text("label_answer"), "photo is framed");
    ana.wait_until([&] { return std::filesystem::exists(pictures + "/photo__90.jpg"); }, "the upload");
}

TEST(Photos, OfAFullPhoneAreToldAndNeverSentEmpty) {
    World world;
    const std::string pictures = world.folder() + "/users_image", sent = pictures + "/photo__90.jpg";
    server::draw_demo_pictures(pictures);
    Phone ana(world, {.photos = pictures});
    ana.sign_in("ana@demo.test");
    ana.open_screen("990p");
    const auto choose = [&] {
        ana.touch("photo");
        ana.touch("img__photo_3");
    };
    const auto hear_of_it = [&] {
        EXPECT_TRUE(ana.sees("Your phone is full. Please make room on it and try again."));
        ana.picture("full_phone_photo");
        ana.touch("OK");
    };
    // The phone is full at two different moments: first when a photo is chosen, which ends the
    // choice, and then when the framed picture is to be written. The second time the frame stays
    // open, so "Done" can be touched again once there is room.
    ana.fill_up();
    choose();
    hear_of_it();
    EXPECT_EQ(ana.text("label_answer"), "no photo");
    ana.fill_up(false);
    choose();
    ana.fill_up();
    ana.touch("Done");
    hear_of_it();
    // Ten seconds would be enough for a wrong upload to show. An empty file must not reach the
    // server in place of the photo.
    ana.pass(10);
    EXPECT_FALSE(std::filesystem::exists(sent));
    ana.fill_up(false);
    ana.touch("Done");
    ana.fill_up();  // the framed one is there, and needs no room to be sent
    ana.wait_until([&] { return std::filesystem::exists(sent); }, "the upload");
    // The size shows that a real picture has arrived and not just its name.
    EXPECT_GT(std::filesystem::file_size(sent), 1000u);
}

TEST(Photos, OfStoresComeAgainOnceTheirCopiesWereDeleted) {
    World world;
    server::draw_demo_pictures(world.folder() + "/users_image");
    Phone ana = signed_in(world, "ana@demo.test");
    // Counts the copies of store icons in the phone's temporary folder. The comparison adds 1 for
    // a name that fits and 0 for others.
    const auto copies = [&] {
        size_t count = 0;
        for (const auto& file : std::filesystem::directory_iterator(ana.folder() + "/temporary"))
            count += file.path().filename().string().starts_with("store_icon__");
        return count;
    };
    EXPECT_GT(copies(), 0u);
    ana.touch("delete pictures");
    EXPECT_EQ(copies(), 0u);
    // The stores are loaded anew, and their pictures have to be fetched again although the app had
    // them before.
    ana.touch("new home");
    ana.pass(1);
    EXPECT_GT(copies(), 0u);
}

// Two cards whose numbers user 1 has already tried. The amounts differ, so that a list of bookings
// tells which of them has arrived.
static const char* two_gifts =
    "INSERT INTO Gift_Cards (PIN, AMOUNT, EXPIRES) VALUES ('GIFT-7', 12.34, '2030-01-01'), "
    "('GIFT-8', 1, '2030-01-01');"
    "INSERT INTO Gift_Code_Tries (USER_ID, PIN) VALUES (1, 'GIFT-7'), (1, 'GIFT-8')";

TEST(Wallet, BalancesAndMovements) {
    World world;
    world.run(two_gifts);
    Phone ana = signed_in(world, "ana@demo.test");
    ana.touch("balance");
    EXPECT_EQ(ana.text("label_answer"), "balance 2000");
    EXPECT_EQ(ana.text("label_balance"), "$2,000");
    // Without network the earlier 2000 must not be shown as if it were still certain.
    ana.cut_network(true);
    ana.touch("balance");
    EXPECT_EQ(ana.text("label_answer"), "balance unknown");
    EXPECT_EQ(ana.text("label_balance"), "...") << "what isn't known is no amount";
    ana.cut_network(false);

    // The same card is added twice and counts once: 2000 + 12.34 = 2012.34, where a second booking
    // would give 2024.68.
    ana.touch("gift");
    ana.touch("gift");
    ana.touch("balance");
    EXPECT_EQ(ana.text("label_answer"), "balance 2012.34") << "once for its number";
    ana.touch("wallet movements");
    EXPECT_TRUE(ana.text("label_answer").starts_with("12.34|Gift Pin Card Added|"));
    ana.touch("this month");
    EXPECT_TRUE(ana.text("label_answer").starts_with("12.34|Gift Pin Card Added|"));
    world.run("DELETE FROM Orders WHERE PASSENGER_ID=1 AND PAID='F'");
    ana.touch("unpaid orders");
    EXPECT_EQ(ana.text("label_answer"), "0");
    ana.touch("payment methods");
    ana.picture("services_payment_methods");
}

TEST(Wallet, WhatIsDueStaysSoUntilTheServerHasIt) {
    World world;
    world.run(two_gifts);
    // Lists all gift bookings as user and amount, so that a missing, a doubled and a wrongly
    // assigned one each change the text.
    const auto booked = [&] {
        return world.value(
            "SELECT group_concat(PASSENGER_ID||' '||AMOUNT_TOTAL_PAID) FROM "
            "(SELECT * FROM Orders WHERE ORDER_TYPE='Wallet Gift Card' ORDER BY ID)");
    };
    std::string folder;
    {
        Phone ana = signed_in(world, "ana@demo.test");
        folder = ana.folder();
        // Both gifts are added without network, the user signs off and the app ends. What is due
        // has to outlast all three.
        ana.cut_network(true);
        ana.touch("gift");
        ana.pass(20);
        ana.touch("another gift");
        ana.touch("sign off");
    }
    EXPECT_EQ(booked(), "");
    Phone again(world, {.folder = folder});
    // From the moment GIFT-7 is booked, the server's answers are lost. The booking is there, but
    // the phone can't know and has to count it as still due.
    world.lose_answers_when("SELECT COUNT(*) FROM Orders WHERE ORDER_NUMBER='GIFT-7'");
    again.wait_for_screen(screens::welcome);
    again.pass(1);
    // The two may be booked in either order, so lengths are compared: "1 12.34,1 1" and "1 1,1
    // 12.34" both have 11 characters, and a third booking would add more.
    EXPECT_EQ(booked().size(), std::string("1 12.34,1 1").size()) << "neither waits for the other";
    again.open_screen("990p");
    again.touch("due");
    EXPECT_EQ(again.text("label_answer"), "Ana owes") << "as far as the phone knows";
    // Answers get through again and the phone repeats what it thinks is due. The server has to
    // recognise it: the length stays the same, and the phone is rid of the debt.
    world.lose_answers_when("");
    again.pass(60);
    EXPECT_EQ(booked().size(), std::string("1 12.34,1 1").size()) << "and none was booked twice";
    again.touch("due");
    EXPECT_EQ(again.text("label_answer"), "nothing is due");
}

TEST(Wallet, ServicesAreIdleUntilItIsFilledAgain) {
    World world;
    world.run(
        "INSERT INTO Orders (KIND,ORDER_TYPE,PASSENGER_ID,AMOUNT_TOTAL_PAID) "
        "VALUES ('WALLET','Wallet Admin Debit',2,510.5)");
    Phone dario = signed_in(world, "dario@demo.test");
    dario.touch("services");
    // A balance of 500 less 510.5 is -10.5, and below zero the services rest. The credit of 50
    // lifts it to 39.5, and after the balance is asked for again they are active.
    EXPECT_EQ(dario.text("label_answer"), "idle at -10.5");
    world.run(
        "INSERT INTO Orders (KIND,ORDER_TYPE,PASSENGER_ID,AMOUNT_TOTAL_PAID) "
        "VALUES ('WALLET','Wallet Admin Credit',2,50)");
    dario.touch("balance");
    dario.touch("services");
    EXPECT_EQ(dario.text("label_answer"), "active");
    dario.touch("sos plan");
    EXPECT_TRUE(dario.text("label_answer").starts_with("SOS Plan: SOS Inicio")) << dario.text("label_answer");
}

TEST(Cart, KeepsNothingOnceEmptied) {
    World world;
    Phone ana = signed_in(world, "ana@demo.test");
    ana.touch("fill cart");
    EXPECT_NE(ana.kept("$D_Full_Cart"), "");
    ana.touch("empty cart");
    EXPECT_EQ(ana.kept("$D_Full_Cart"), "");
    // Emptying the cart must not sweep away the login that is kept beside it.
    EXPECT_FALSE(ana.kept("$D_User_Login").empty());
}

// A driver whose passenger pays a trip of 19.99 by card.
static Phone driver_with_trip(World& world) {
    const std::string trip =
        "INSERT INTO Orders "
        "(KIND,ORDER_TYPE,ORDER_NUMBER,PASSENGER_ID,DRIVER_ID,PLAN_NAME,PAYMENT_METHOD,AMOUNT_TOTAL_PAID,"
        "CUSTOMER_TOKEN,CARD_TOKEN) SELECT 'TRIP','Ride in Progress','T1',1,2,'Conductor 15%','Credit "
        "Card',19.99,CUSTOMER_TOKEN,";
    // Takes the tokens from a confirmed card of the gateway. Without such a card the SELECT gives
    // no row, and there would be no trip.
    world.run(trip + "CARD_TOKEN FROM Gateway_Cards WHERE CONFIRMED='T' LIMIT 1");
    Phone dario = signed_in(world, "dario@demo.test");
    // The id is known only after the insert. It is kept on the phone before "pay trip" is touched,
    // which has to know the trip.
    dario.keep("$D_test_trip", world.value("SELECT ID FROM Orders WHERE ORDER_NUMBER='T1'"));
    return dario;
}

TEST(Wallet, CardOfATripIsChargedThoughItsDriverSignsOff) {
    World world;
    Phone phone = driver_with_trip(world);
    // The payment is asked for without network and its driver signs off before it can go out. It
    // has to be made while Ana uses the same phone, and its result must not show on her screen.
    phone.cut_network(true);
    phone.touch("pay trip");
    phone.touch("sign off");
    phone.cut_network(false);
    phone.sign_in("ana@demo.test");
    phone.pass(7);
    // 19.99 is 1999 cents. group_concat would give "1999,1999" if the card had been charged twice.
    EXPECT_EQ(world.value("SELECT group_concat(CENTS) FROM Gateway_Charges WHERE ORDER_NUMBER='T1'"), "1999");
    phone.open_screen("990p");
    EXPECT_EQ(phone.text("label_answer"), "") << "that is not Ana's business";
}

TEST(Wallet, CardOfATripIsChargedOnceThroughALostAnswer) {
    World world;
    Phone dario = driver_with_trip(world);
    dario.cut_network(true);
    dario.touch("pay trip");
    // After seven seconds without an answer nothing may be shown, neither approval nor refusal.
    // The charge is completed when the network returns, and once only.
    dario.pass(7);
    EXPECT_EQ(dario.text("label_answer"), "") << "no answer is no refusal";
    dario.cut_network(false);
    dario.wait_for("approved");
    EXPECT_EQ(world.value("SELECT group_concat(CENTS) FROM Gateway_Charges WHERE ORDER_NUMBER='T1'"), "1999");
}

TEST(Campaigns, ShowAndGo) {
    World world;
    server::draw_demo_pictures(world.folder() + "/users_image");
    world.run("UPDATE Ad_Campaigns SET ACTIVE='T',TIMES=9");
    Phone ana = signed_in(world, "ana@demo.test");
    ana.pass(130);  // one may have shown at home already
    ana.open_screen("990p");
    ana.pass(1);
    EXPECT_TRUE(ana.shows("img__adpopup_picture"));
    ana.picture("services_campaign");
    ana.wait_until([&] { return !ana.shows("img__adpopup_block_background"); }, "the end of the campaign");
    // Pressed just after the campaign has gone by itself. The key still counts as meant for it and
    // must not leave the screen below.
    ana.key("back");
    EXPECT_EQ(ana.screen(), "990p") << "the key was meant for it";
    // Three seconds after one campaign the screen shows none, while after 120 more it does. That
    // pause is why the tests let 120 or 130 seconds pass before they look for another.
    ana.pass(3);
    ana.open_screen("990p");
    EXPECT_FALSE(ana.shows("img__adpopup_picture")) << "not one after the other";
    ana.pass(120);
    ana.open_screen("990p");
    ana.pass(1);
    EXPECT_TRUE(ana.shows("img__adpopup_picture"));
    ana.touch("img__adpopup_close");
    EXPECT_FALSE(ana.shows("img__adpopup_block_background"));
    ana.pass(120);
    ana.open_screen(screens::home);
    EXPECT_FALSE(ana.shows("img__adpopup_picture")) << "home stays free";
    ana.open_screen("990p");
    // Touched in the very moment in which the campaign appears, so it has to stay. The back key,
    // in contrast, closes it at once.
    ana.touch("img__adpopup_close");
    EXPECT_TRUE(ana.shows("img__adpopup_picture")) << "the finger was on its way to something else";
    ana.key("back");
    EXPECT_FALSE(ana.shows("img__adpopup_picture"));
    EXPECT_EQ(ana.screen(), "990p");

    // Set before Pablo signs in, so that his phone finds the alert running. The same wait of 130
    // seconds that brought Ana a campaign must bring him none.
    world.run("UPDATE Users SET PANIC_ACTIVE='T' WHERE EMAIL='pablo@demo.test'");
    Phone pablo = signed_in(world, "pablo@demo.test");
    pablo.pass(130);
    pablo.open_screen("990p");
    pablo.pass(1);
    EXPECT_FALSE(pablo.shows("img__adpopup_picture")) << "not while somebody needs help";
    Phone bruno = signed_in(world, "bruno@demo.test");
    bruno.pass(130);
    bruno.open_screen("990p");
    bruno.pass(1);
    EXPECT_FALSE(bruno.shows("img__adpopup_picture")) << "not while somebody waits for his driver";

    // Changed before Eva signs in. Her touch on the picture leads to the home screen with the
    // store on it, while the next instructions lead Celia to a page, from which the back key has
    // to find the way to a store.
    world.run("UPDATE Ad_Campaigns SET CLICK_INSTRUCTIONS='2.bakery.1'");
    Phone eva = signed_in(world, "eva@demo.test");
    eva.pass(130);
    eva.open_screen("990p");
    eva.pass(1);
    eva.touch("img__adpopup_picture");
    EXPECT_EQ(eva.screen(), screens::home);
    eva.wait_for("Horno Azul");
    eva.picture("services_campaign_leads");

    world.run("UPDATE Ad_Campaigns SET CLICK_INSTRUCTIONS='2.bakery.3'");
    Phone celia = signed_in(world, "celia@demo.test");
    celia.pass(130);
    celia.open_screen("990p");
    celia.pass(1);
    celia.touch("img__adpopup_picture");
    celia.wait_for_screen(screens::advertisement);  // the page of a business without items
    celia.picture("services_campaign_leads_to_page");
    celia.key("back");
    celia.wait_for("Botica Prado");

    world.run("UPDATE Ad_Campaigns SET SECONDS=0");  // each stays until it is closed
    Phone owner = signed_in(world, "celia@demo.test");
    owner.pass(130);
    owner.open_screen("990p");
    owner.pass(1);
    owner.touch("img__adpopup_close");
    // Starts a question that comes some time later. The campaign is open by then and would cover
    // it, so it has to give way without being touched.
    owner.touch("sos later");
    owner.pass(121);
    owner.open_screen("990p");
    EXPECT_TRUE(owner.shows("img__adpopup_picture"));
    owner.wait_for("Do you need help?");
    EXPECT_FALSE(owner.shows("img__adpopup_picture")) << "it makes room for a message";
}

TEST(Campaigns, ShowInTheFirstMomentOfTheirScreens) {
    World world;
    server::draw_demo_pictures(world.folder() + "/users_image");
    world.run("UPDATE Ad_Campaigns SET ACTIVE='T',TIMES=99");
    Phone ana = signed_in(world, "ana@demo.test");
    // Each screen is reached from home after 130 seconds, so the pause between two campaigns is
    // over. No time passes between opening and looking: a campaign that came a moment later would
    // fail here.
    for (const char* screen :
         {screens::rating, screens::games, screens::contact_form, screens::account, screens::favourites,
          screens::business, screens::my_stores, screens::choose_contact, screens::confirm_contact,
          screens::tracking, screens::past_tracking, screens::raffles, screens::events, screens::my_tickets,
          screens::winners, screens::invited_friends, screens::goals, screens::prizes,
          screens::phone_contacts}) {
        ana.open_screen(screens::home);
        ana.pass(130);
        ana.open_screen(screen);
        EXPECT_TRUE(ana.shows("img__adpopup_picture")) << screen;
    }

    // She signs off right after a campaign has faded. The layer that catches late touches has to
    // go too, or it would remain for the next user.
    ana.pass(130);
    ana.open_screen("990p");
    ana.wait_until([&] { return !ana.shows("img__adpopup_picture"); }, "it to fade away");
    ana.touch("sign off");
    ana.pass(10);
    EXPECT_FALSE(ana.shows("img__late_touch")) << "the next user can't go back";

    Phone celia = signed_in(world, "celia@demo.test");
    // These screens edit something that has to be chosen first, so they are reached by touches
    // through the lists and not opened directly.
    const struct {
        const char* screen;
        std::vector<std::string> way;
    } editors[] = {{screens::vehicle_form, {"My Vehicles", "UVA-303-C"}},
                   {screens::store_form, {"My Businesses", "Horno Azul"}},
                   {screens::item_form, {"My Store Items", "Horno Azul", "Concha de vainilla"}},
                   {screens::advertisement_form, {"My Advertisements", "Clases de pan con Celia"}}};
    for (const auto& editor : editors) {
        // Starts from the business screen each time, and the time passes there. The campaign then
        // has to wait for the editor and not come up on the way to it.
        celia.open_screen(screens::business);
        celia.pass(130);
        celia.scroll_to(editor.way.front());
        for (const std::string& step : editor.way) {
            celia.wait_for(step);
            celia.touch(step);
        }
        celia.wait_for_screen(editor.screen);
        EXPECT_TRUE(celia.shows("img__adpopup_picture")) << editor.screen;
        celia.pass(1);
        celia.picture("services_campaign_" + editor.way.front());
    }
}

TEST(Campaigns, GoWithTheTouchesThatWereMeantForThem) {
    World world;
    server::draw_demo_pictures(world.folder() + "/users_image");
    world.run("UPDATE Ad_Campaigns SET ACTIVE='T',TIMES=99");
    Phone ana = signed_in(world, "ana@demo.test");
    const auto open = [&] {
        ana.pass(130);
        ana.open_screen(screens::account);
        EXPECT_TRUE(ana.shows("img__adpopup_picture"));
    };
    // A drag that ends where it began is a touch at a point. It goes to whatever lies on top
    // there, which a touch by name couldn't show.
    const auto touch_home_tab = [&] { ana.drag(48, 1000, 48, 1000); };
    open();
    ana.wait_until([&] { return !ana.shows("img__adpopup_block_background"); }, "it to fade away");
    // Comes as soon as the campaign has faded and must do nothing, since the finger was still
    // aiming at it. A second later the same touch changes the screen.
    touch_home_tab();
    EXPECT_EQ(ana.screen(), screens::account);
    ana.pass(1);
    touch_home_tab();
    EXPECT_EQ(ana.screen(), screens::home);

    open();
    ana.pass(6.2);  // it begins to fade
    // Closing it by hand during the fade ends the guard as well, so the next touch works at once.
    ana.touch("img__adpopup_close");
    EXPECT_FALSE(ana.shows("img__adpopup_block_background"));
    touch_home_tab();
    EXPECT_EQ(ana.screen(), screens::home) << "she has closed it herself";
}

TEST(Campaigns, ShowToAGuestToo) {
    World world;
    server::draw_demo_pictures(world.folder() + "/users_image");
    world.run("UPDATE Ad_Campaigns SET ACTIVE='T'");
    Phone guest(world);
    guest.wait_for_screen(screens::welcome);
    guest.touch("Continue as Guest");
    guest.pass(1);
    guest.open_screen("990p");
    guest.pass(1);
    EXPECT_TRUE(guest.shows("img__adpopup_picture"));

    guest.touch("img__adpopup_close");
    // With its picture deleted, the campaign has to stay away the first time. A second later it
    // can show, because the picture has been fetched again meanwhile.
    guest.touch("delete pictures");
    guest.pass(130);
    guest.open_screen("990p");
    EXPECT_FALSE(guest.shows("img__adpopup_picture")) << "it would be empty";
    guest.pass(1);
    guest.open_screen("990p");
    EXPECT_TRUE(guest.shows("img__adpopup_picture"));
}

TEST(Receipt, ShowsOverAndInAScreen) {
    World world;
    Phone ana = signed_in(world, "ana@demo.test");
    ana.touch("receipt");
    EXPECT_TRUE(ana.sees("Horno Azul"));
    // Counts each line exactly once. A position printed twice fails just as one that is missing
    // does.
    const auto lines = ana.texts();
    for (const char* line : {"2 × Concha de vainilla", "$36", "Relleno", "Crema", "2 × Nuez", "$94", "$64"})
        EXPECT_EQ(std::count(lines.begin(), lines.end(), line), 1) << line;
    ana.picture("services_receipt");
    ana.touch("img_close_receipt");
    EXPECT_FALSE(ana.sees("Horno Azul"));
    // The same receipt is now part of the screen, without the window that was closed before.
    ana.touch("receipt below");
    ana.picture("services_receipt_below");
    EXPECT_TRUE(ana.sees("Horno Azul"));
}

TEST(Settings, OfAPlaceComeAfterALostNetworkToo) {
    World world;
    Phone ana = signed_in(world, "ana@demo.test");
    ana.cut_network(true);
    // Asked for without network and not asked again. The answer has to come by itself once the
    // network is back.
    ana.touch("southern settings");
    ana.pass(5);
    ana.cut_network(false);
    ana.wait_until([&] { return ana.text("label_answer") == "7"; }, "the settings of that place");
}

TEST(Vehicle, IsSuspendedWhileTheAppIsAway) {
    World world;
    Phone dario = signed_in(world, "dario@demo.test");
    const auto suspended = [&] { return world.value("SELECT SUSPENDED FROM Vehicles WHERE ID=1"); };
    // Leaving the app without a chosen vehicle must not suspend vehicle 1, though it is in the
    // database.
    dario.go_to_background(true);
    EXPECT_EQ(suspended(), "F") << "no vehicle was chosen";
    dario.go_to_background(false);

    world.run("UPDATE Vehicles SET CURRENT_STATE='T' WHERE ID=1");
    dario.touch("drive 1");
    dario.go_to_background(true);
    EXPECT_EQ(suspended(), "T");
    dario.go_to_background(false);
    EXPECT_EQ(suspended(), "F");
    EXPECT_EQ(dario.text("label_answer"), "");

    // The vehicle is switched off on the server while the app is away. On its return the app has
    // to notice and say so, instead of simply taking up the drive again.
    dario.go_to_background(true);
    world.run("UPDATE Vehicles SET CURRENT_STATE='F' WHERE ID=1");
    dario.go_to_background(false);
    EXPECT_EQ(dario.text("label_answer"), "vehicle is off");
}

// The last new user or the last trip that was needed pays for a goal, whether anybody looks or not.
TEST(Goals, ArePaidForWhenTheyAreReached) {
    World world;
    // Sets the goals low, two new users and one trip, and clears old referrals, prizes and trips
    // so that counting starts at nothing.
    world.run(
        "UPDATE Settings SET REFERRALS_DRIVER_AMOUNT_REQUIRED=2, REFERRALS_DRIVER_PRIZE_AMOUNT=100,"
        "TRIPS_DRIVER_AMOUNT_REQUIRED=1, TRIPS_DRIVER_PRIZE_AMOUNT=30;"
        "UPDATE Users SET REFERRED_BY=0; UPDATE Raffles SET REFERRAL_TICKETS=2 WHERE ID=1;"
        "DELETE FROM Orders WHERE ORDER_NUMBER LIKE 'PRIZE-%' OR KIND='TRIP'");
    // Joins all prizes of a user into one text, so that a prize paid twice would show as two
    // entries.
    const auto prizes = [&](const std::string& user) {
        return world.value(
            "SELECT group_concat(AMOUNT_TOTAL_PAID||' '||RECEIPT_BASE_VERSION) FROM Orders "
            "WHERE ORDER_NUMBER LIKE 'PRIZE-%' AND PASSENGER_ID=" +
            user);
    };
    const auto tickets = [&](const std::string& user) {
        return world.value("SELECT COUNT(*) FROM Tickets WHERE EVENT_ID=1 AND ORDER_ID=0 AND USER_ID=" +
                           user);
    };
    const auto invite = [&](const std::string& who) {
        world.run("INSERT INTO Users (RID, FIRST_NAME, REFERRED_BY, REGISTERED_AT) VALUES ('" + who + "', '" +
                  who + "', 1, '2001-01-01')");  // as his phone's clock had it
    };
    invite("Uma");
    // With one of two users invited there is no prize, which is an empty text, and "0" tickets:
    // together "0".
    EXPECT_EQ(prizes("1") + tickets("1"), "0");
    invite("Leo");
    // The third user is one more than the goal needs. The prize of 100 must still be paid once,
    // and the two tickets given once.
    invite("Ivo");
    EXPECT_EQ(prizes("1"), "100 Goal reached: Referrals");
    EXPECT_EQ(tickets("1"), "2");

    // Every draw is over before the driver's trip ends. He is paid his 30 but can't be given
    // tickets.
    world.run("UPDATE Raffles SET DRAW_AT=datetime(NOW(),'-1 hour')");
    world.run(
        "INSERT INTO Orders (KIND, ORDER_TYPE, DRIVER_ID, VEHICLE_ID) VALUES ('TRIP', 'Ride in Progress', 2, "
        "1); UPDATE Orders SET TRIP_ENDED_BY_DRIVER='T', FECHO_ENDED_BY_DRIVER=NOW() WHERE KIND='TRIP'");
    EXPECT_EQ(prizes("2"), "30 Goal reached: Trips Offered");
    EXPECT_EQ(tickets("2"), "0") << "no raffle is open";
}

TEST(MapPage, TellsTheAppEachPointThatTheUserChooses) {
    World world;
    Phone ana = signed_in(world, "ana@demo.test");
    ana.touch("map page");
    ana.wait_for("#20.630000,-87.080000,");
    // Moves the pin 100 points right and 100 up. The latitude is then no longer 20.630000 but
    // still begins with 20.63, so the new point is near the old one.
    ana.drag(240, 730, 340, 630);  // the pin
    ana.wait_until([&] { return !ana.sees("#20.630000,"); }, "the new point");
    EXPECT_TRUE(ana.sees("#20.63")) << ana.text("label_answer");
}

TEST(BackKey, LeavesAQuestionThatHasNoCancel) {
    World world;
    Phone ana = signed_in(world, "ana@demo.test");
    ana.touch("question");
    EXPECT_TRUE(ana.sees("Amount"));
    ana.key("back");  // ends the typing
    ana.key("back");
    EXPECT_EQ(ana.screen(), screens::home);
    EXPECT_FALSE(ana.sees("Amount"));
}

// Answers that come when their user has moved on.
#include <gtest/gtest.h>

#include <algorithm>

#include "tests/phone.h"

using namespace tests;

// Each row fills in a form, holds back the answers to requests that contain its question, presses
// the button and leaves with the back key. The answers arrive after that: the screen must stay the
// one the user went back to, and nothing may have been put in the Outbox.
TEST(LateAnswers, SendNothingForAUserWhoHasGivenUp) {
    struct Form {
        const char *name, *prepare;
        // Texts to touch in this order, beginning at the welcome screen.
        std::vector<std::string> way;
        std::vector<std::pair<const char*, const char*>> entries;
        // The question is a piece of a request's text and picks the answer that comes late, so
        // rows with the same form can stop at different steps.
        const char *button, *question;
    };
    const std::pair<const char*, const char*> phone_of_ana{"textfield_recovery_phone_number", "9841000001"};
    const Form forms[] = {
        {"sign-up",
         "",
         {"Register"},
         {{"textfield_first_name", "Lucia"},
          {"textfield_last_name", "Paz"},
          {"textfield_email", "lucia@example.test"},
          {"textfield_pwd", "sesame"},
          {"textfield_phone_number", "9845550101"}},
         "button_sign_up",
         "PHONE_KEY"},
        {"recovery",
         "",
         {"Login", "Forgot Your Password?"},
         {phone_of_ana},
         "button_recovery_of_password",
         "PHONE_KEY"},
        {"opened account",
         "",
         {"Login", "Forgot Your Password?"},
         {phone_of_ana},
         "button_recovery_of_password",
         "RECOVERY_UNTIL"},
        {"first address",
         "UPDATE Users SET EMAIL='' WHERE ID=1",
         {"Login", "Forgot Your Password?"},
         {phone_of_ana},
         "button_recovery_of_password",
         "SET EMAIL"},
    };
    for (const Form& form : forms) {
        SCOPED_TRACE(form.name);
        World world;
        world.run(form.prepare);
        Phone phone(world);
        phone.wait_for_screen(screens::welcome);
        for (const std::string& step : form.way) phone.touch(step);
        for (const auto& [field, text] : form.entries) phone.type(field, text);
        phone.hold_answers(form.question);
        phone.touch(form.button);
        // This request comes one screen later. The row's preparation has emptied the address of
        // user 1, so the recovery asks for one first, and cancelling leaves that screen while the
        // answer is still held.
        if (form.question == std::string("SET EMAIL")) {
            phone.wait_for_screen(screens::add_email);
            phone.type("textfield_email_address_to_associate", "ana@example.test");
            phone.touch("button_associate_email_and_continue");
            phone.touch("button_cancel_to_add_email");
        }
        phone.key("back");
        // Noted after going back and before the answers are let go, since this is what they must
        // not change.
        const std::string screen = phone.screen();
        phone.let_answers();
        phone.pass(5);
        EXPECT_EQ(phone.screen(), screen);
        EXPECT_EQ(world.value("SELECT COUNT(*) FROM Outbox"), "0");
        // In that row the held request itself names RECOVERY_UNTIL, so the server may have written
        // it already. The other rows must end before that step.
        if (form.name != std::string("opened account"))
            EXPECT_EQ(world.value("SELECT COUNT(*) FROM Users WHERE RECOVERY_UNTIL<>''"), "0");
    }
}

TEST(Lists, WaitForASlowAnswerInsteadOfAskingAgain) {
    World world;
    Phone celia(world);
    celia.sign_in("celia@demo.test");
    celia.open_screen(screens::my_stores);
    // The first visit fills the list, which the last check expects to outlive the failed second
    // load.
    celia.wait_for("Horno Azul");
    celia.touch("Home");
    celia.cut_network(true);
    celia.hold_answers();  // and it takes long to notice
    celia.open_screen(screens::my_stores);
    celia.pass(25);  // its timer looks for news meanwhile
    celia.let_answers();
    celia.wait_for("Please check your internet connection and try again");
    EXPECT_TRUE(celia.sees("Horno Azul"));
}

TEST(Lists, ShowOnlyWhatWasAskedForLast) {
    World world;
    Phone phone(world);
    phone.wait_for_screen(screens::welcome);
    phone.touch("Continue as Guest");
    phone.wait_for("Horno Azul");
    phone.hold_answers("FROM Stores");
    phone.touch("Comida");
    EXPECT_TRUE(phone.shows("img_wait_for_stores"));
    phone.key("back");
    EXPECT_TRUE(phone.sees("Horno Azul")) << "the list as it was left";
    // Now two lists are asked for, and the user has already left the first.
    phone.touch("Salud");
    phone.let_answers("", true);
    phone.wait_for("Botica Prado");
    EXPECT_FALSE(phone.sees("Horno Azul"));
    phone.key("back");
    phone.touch("Salud");
    const auto texts = phone.texts();
    // A second visit may not add the same rows to those kept from the first.
    EXPECT_EQ(std::count(texts.begin(), texts.end(), "Botica Prado"), 1);
}

/*
 * Plays signing in from the user's side: a World takes SQL that changes what the server knows, and
 * a Phone is driven against it by touches, typed text and keys. The checks read the screen, the
 * visible text and the values the phone has kept. Where a later start matters, the folder of one
 * Phone is handed to the next, since that folder carries the remembered login and the user's data.
 * The tests about several users compare short strings, joined from what the present user can find,
 * so that one comparison covers the place, the cart and the rest.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "tests/phone.h"

using namespace tests;

TEST(SignIn, LeadsHomeAndIsRememberedAtTheNextStart) {
    World world;
    // Declared outside the block because the first phone must be gone before the second one opens
    // the same folder.
    std::string folder;
    {
        Phone phone(world);
        phone.picture("start");
        phone.wait_for_screen(screens::welcome);
        phone.picture("welcome");
        phone.touch("Login");
        phone.picture("sign_in");
        phone.key("back");
        EXPECT_EQ(phone.screen(), screens::sign_in) << "the address was being typed already: that ends";
        phone.type("textfield_email_address", "  Ana@Demo.test ");
        phone.type("textfield_password", "demo1234");
        phone.touch("LOGIN");
        phone.wait_for_screen(screens::home);
        phone.picture("home");
        folder = phone.folder();
    }
    Phone again(world, {.folder = folder});
    // Nothing is touched or typed here: home has to be reached from the folder alone.
    again.wait_for_screen(screens::home);
}

TEST(SignIn, TellsWhatIsWrongAndLetsTheUserTryAgain) {
    World world;
    // Disabled before the attempts, so that the last row fails on the account's status although
    // its password is right.
    world.run("UPDATE Users SET STATUS='F' WHERE EMAIL='eva@demo.test'");
    Phone phone(world);
    phone.wait_for_screen(screens::welcome);
    phone.touch("Login");
    // The first two addresses fail on their form: one has no @, the other no dot after it. The
    // password " 12345 " has seven characters with its blanks but only five without. A wrong
    // password and an unknown address get the same answer, which therefore does not tell who has
    // an account.
    const struct {
        const char *email, *password, *answer;
    } attempts[] = {{"ana.demo.test", "demo1234", "Invalid Email Address"},
                    {"ana@demo", "demo1234", "Invalid Email Address"},
                    {"ana@demo.test", " 12345 ", "Invalid Password"},
                    {"ana@demo.test", "another", "Login Failed"},
                    {"nobody@demo.test", "demo1234", "Login Failed"},
                    {"eva@demo.test", "demo1234", "Account Disabled"}};
    for (const auto& attempt : attempts) {
        phone.type("textfield_email_address", attempt.email);
        phone.type("textfield_password", attempt.password);
        phone.touch("LOGIN");
        EXPECT_TRUE(phone.sees(attempt.answer)) << attempt.email;
        // Closes the message, so that the next round's answer cannot be mistaken for this one.
        phone.touch("OK");
    }
    // None of the six refused attempts may leave a password behind for the next start.
    EXPECT_EQ(phone.kept("$D_Pwd_Login"), "");

    phone.type("textfield_email_address", "A");  // the first demo account
    phone.cut_network(true);
    phone.touch("LOGIN");
    EXPECT_TRUE(phone.sees("Network Error"));
    phone.touch("OK");
    phone.cut_network(false);
    // Nothing is typed again: what the form held must survive the network error.
    phone.touch("LOGIN");
    phone.wait_for_screen(screens::home);
}

TEST(SignIn, KeepsThePasswordToItself) {
    World world;
    Phone phone(world);
    phone.wait_for_screen(screens::welcome);
    const struct {
        const char *way, *field, *eye;
    } forms[] = {{"Login", "textfield_password", "img_view_password1"},
                 {"Register", "textfield_pwd", "img_view_password2"}};
    // The second visit is the real test. It fails if the form still holds the password of the
    // first visit, or if the eye was left open, because the newly typed password would then be
    // readable before the eye is touched.
    for (const auto& [way, field, eye] : forms)
        for (int visit = 1; visit <= 2; ++visit) {
            SCOPED_TRACE(std::string(way) + ", visit " + std::to_string(visit));
            phone.touch(way);
            EXPECT_EQ(phone.text(field), "");
            phone.type(field, "demo1234");
            EXPECT_FALSE(phone.sees("demo1234"));
            phone.touch(eye);
            EXPECT_TRUE(phone.sees("demo1234"));
            phone.key("back");  // ends the typing
            phone.key("back");
            phone.wait_for_screen(screens::welcome);
        }
}

TEST(SignIn, NeedsNoFingerButTheKeys) {
    World world;
    Phone phone(world);
    phone.wait_for_screen(screens::welcome);
    phone.touch("Login");
    phone.type("textfield_email_address", "ana@demo");
    phone.type("textfield_password", "demo1234");
    phone.key("enter");
    EXPECT_TRUE(phone.sees("Invalid Email Address"));
    // While a message is open the back key closes only that; the form stays, and the next back key
    // ends the typing.
    phone.key("back");
    EXPECT_FALSE(phone.sees("Invalid Email Address"));
    phone.type("textfield_email_address", "ana@demo.test");
    phone.key("back");
    EXPECT_EQ(phone.screen(), screens::sign_in) << "only the typing has ended";
    // The typing has ended, so Tab has to bring it back to a field before Enter means anything.
    // The first Enter only moves on from the address, which is why the login button must still be
    // there; the second one sends the form.
    phone.key("tab");
    phone.key("enter");
    EXPECT_TRUE(phone.can_use("button_login")) << "Enter went on to the password";
    phone.key("enter");
    phone.wait_for_screen(screens::home);
}

TEST(SignIn, IsNoneWhenTheServerCouldNotLook) {
    World world;
    Phone phone(world);
    // Without this table the server fails in the middle of its answer although address and
    // password are right. The phone must treat that as a failed login and keep no password.
    world.run("ALTER TABLE Cards RENAME TO Moved");
    phone.send_login("ana@demo.test");
    phone.wait_for("Network Error");
    EXPECT_EQ(phone.kept("$D_Pwd_Login"), "");
    phone.touch("OK");
    world.run("ALTER TABLE Moved RENAME TO Cards");
    phone.touch("LOGIN");
    phone.wait_for_screen(screens::home);
}

TEST(SignIn, KeepsNobodyWhoseFavouritePlacesAreNotTold) {
    World world;
    // The calls must alternate, beginning with true: each renaming works only if the table bears
    // the name that the other one gave it.
    const auto refuse = [&](bool refused) {
        world.run(refused ? "ALTER TABLE Favourite_Places RENAME TO Moved"
                          : "ALTER TABLE Moved RENAME TO Favourite_Places");
    };
    // The answer tells three cases apart: "yes" for a known place, "no" for one known to be
    // missing, and "unknown" as long as the server has not told.
    const auto expect_places = [](Phone& phone, const std::string& known) {
        phone.open_screen("990p");
        phone.touch("favourite places");
        EXPECT_EQ(phone.text("label_answer"), known);
    };
    // Leaves the first user without a house but with other places, so the right answer later is
    // "home no, work yes".
    world.run(
        "DELETE FROM Favourite_Places WHERE USER_ID=1 AND ETYPE='House';"
        "UPDATE Favourite_Places SET ADDRESS='Calle 38' WHERE USER_ID=1");
    refuse(true);
    Phone phone(world);
    // The sign-in itself must succeed without a message; only the places stay unknown.
    phone.sign_in("ana@demo.test");
    EXPECT_FALSE(phone.sees("Network Error"));
    expect_places(phone, "home unknown, work unknown");
    // The first 40 seconds pass with the table still away, the next 40 with it back. Nothing is
    // touched between, so the phone has to ask again by itself.
    phone.pass(40);
    refuse(false);
    phone.pass(40);
    expect_places(phone, "home no, work yes");
    const std::string separator = "\xFA";
    // A place known to be missing is kept as an empty address, two zeros and its type. That entry
    // is what makes "no" differ from "unknown" at a later start.
    EXPECT_EQ(phone.kept("$D_Fav_Location1.txt"), separator + "0" + separator + "0" + separator + "House");
    EXPECT_EQ(phone.kept("$D_Fav_Location2.txt").find("Calle 38" + separator), 0u);

    refuse(true);
    // The table is away again, so the new phone can take its answers only from the folder. The
    // right side is built first, while the old phone still exists.
    phone = Phone(world, {.folder = phone.folder()});
    phone.wait_for_screen(screens::home);
    expect_places(phone, "home no, work yes");
    phone.touch("sign off");
    expect_places(phone, "home unknown, work unknown");
}

TEST(SignIn, AnotherUserHasAPlaceWithoutAReceiverToo) {
    World world;
    Phone phone(world, {.location = "none"});
    phone.sign_in("ana@demo.test");
    const std::string place = phone.kept("$D_Current_Location.txt");
    phone.open_screen(screens::welcome);
    phone.sign_in("dario@demo.test");
    EXPECT_EQ(phone.kept("$D_Current_Location.txt"), place);
    // Without this the comparison above would also hold for two empty places.
    EXPECT_NE(place, "");
}

TEST(SignIn, AnotherUserFindsNothingOfTheLast) {
    World world;
    Phone phone(world);
    phone.sign_in("ana@demo.test");
    // Joins one word for each thing found: "carttrueaddress" means that all three are there, an
    // empty string that none is.
    const auto left = [&] {
        return (phone.kept("$D_Full_Cart").empty() ? "" : "cart") + phone.kept("$D_Own_Driver_Vechicle") +
               (phone.sees("Calle 38") ? "address" : "");
    };
    phone.keep("$D_Own_Driver_Vechicle", "true");
    phone.keep("$D_Current_Location.txt", "Calle 38");
    phone.open_screen("990p");
    phone.touch("fill cart");
    phone.touch("favourite places");
    phone.open_screen(screens::welcome);
    // The same user comes back first and must find everything. This shows that the later loss
    // comes from the change of user and not from signing in as such.
    phone.sign_in("ana@demo.test");
    EXPECT_EQ(left(), "carttrueaddress");
    phone.open_screen(screens::welcome);
    // Hands all the favourite places to the second user. His entry must then begin with an
    // address, whereas a missing place would begin with the separator.
    world.run("UPDATE Favourite_Places SET USER_ID=(SELECT ID FROM Users WHERE EMAIL='dario@demo.test')");
    phone.sign_in("dario@demo.test");
    EXPECT_EQ(left(), "");
    EXPECT_NE(phone.kept("$D_Fav_Location1.txt")[0], '\xFA') << "his own places are there";
    phone.open_screen("990p");
    EXPECT_EQ(phone.text("label_answer"), "") << "a screen that was built for another user";
}

// The places, the cart, the search and the level of a game, as far as the phone shows them to its present
// user.
static std::string found_by_user(Phone& phone) {
    // Eight characters are just enough for "Calle 38", and they cut the longer text that stands
    // there when no place is chosen down to "Touch he".
    return phone.kept("$D_Current_Location.txt").substr(0, 8) + "|" + phone.kept("$D_Ad1.txt") + "|" +
           (phone.kept("$D_Full_Cart").empty() ? "" : "cart") + "|" + phone.kept("$D_Busqueda_1") + "|" +
           phone.kept("current_level");
}

// Writes the values that found_by_user reads, each different, so that a mismatch shows which one
// went astray. It ends on screen 990p, from where the caller has to move on.
static void leave_traces(Phone& phone) {
    phone.keep("$D_Current_Location.txt", "Calle 38");
    phone.keep("$D_Ad1.txt", "Calle 5");
    phone.keep("$D_Busqueda_1", "pizza");
    phone.keep("current_level", "9");
    phone.open_screen("990p");
    phone.touch("fill cart");
}
// The five parts are joined by four bars; without traces the last four parts are empty, while the
// place still shows its prompt.
static const std::string traces = "Calle 38|Calle 5|cart|pizza|9", no_traces = "Touch he||||";

TEST(SignIn, UserFindsWhatIsHisAgainAndNobodyElseDoes) {
    World world;
    Phone phone(world);
    phone.sign_in("ana@demo.test");
    leave_traces(phone);
    phone.open_screen(screens::account);
    phone.scroll_to("Sign Out");
    phone.touch("Sign Out");
    phone.wait_for_screen(screens::welcome);
    EXPECT_EQ(found_by_user(phone), no_traces) << "a guest";
    phone.sign_in("eva@demo.test");
    EXPECT_EQ(found_by_user(phone), no_traces);
    EXPECT_FALSE(phone.sees("View cart"));
    // Gives the second user a search of her own, which must not replace "pizza" when the first
    // user returns.
    phone.keep("$D_Busqueda_1", "cake");
    phone.open_screen(screens::welcome);
    phone.sign_in("ana@demo.test");
    EXPECT_EQ(found_by_user(phone), traces);
    EXPECT_TRUE(phone.sees("View cart"));
    EXPECT_TRUE(phone.sees("Calle 38"));
}

TEST(SignIn, LosesNothingToAKeyringThatRefuses) {
    World world;
    std::string folder;
    // Starts without the stored login, so the phone must come up at the welcome screen. The folder
    // has to be set before the first call, and no other phone should be using it, as the file is
    // removed before the new phone reads it.
    const auto start = [&] {
        std::filesystem::remove(folder + "/credentials");
        Phone phone(world, {.folder = folder});
        phone.wait_for_screen(screens::welcome);
        return phone;
    };
    {
        Phone phone(world);
        phone.sign_in("ana@demo.test");
        leave_traces(phone);
        phone.keep("$D_Own_Driver_Vechicle", "true");
        folder = phone.folder();
    }
    {
        Phone phone = start();
        // Nobody is signed in yet, so the data still lying in the folder must not show.
        EXPECT_EQ(found_by_user(phone), no_traces);
        phone.sign_in("ana@demo.test");
        EXPECT_EQ(found_by_user(phone) + phone.kept("$D_Own_Driver_Vechicle"), traces + "true");
    }
    Phone phone = start();
    phone.sign_in("eva@demo.test");
    EXPECT_EQ(found_by_user(phone) + phone.kept("$D_Own_Driver_Vechicle"), no_traces);
}

TEST(SignIn, OutlivesAStartOfAFullPhone) {
    World world;
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    world.run("UPDATE Users SET CREDIT_LIMIT='77' WHERE ID=1");  // another answer than the one that is kept
    // From here on the phone has no room, so the changed answer of the next start cannot replace
    // the kept one.
    ana.fill_up();
    ana.open_screen(screens::launch);
    ana.wait_for_screen(screens::home);
    // The failed writing must have left the folder good enough for another start to reach home
    // without a new login.
    Phone again(world, {.folder = ana.folder()});
    again.wait_for_screen(screens::home);
}

TEST(SignIn, TakesOverWhatAnEarlierVersionHasKept) {
    World world;
    std::string folder;
    {
        Phone phone(world);
        phone.sign_in("ana@demo.test");
        folder = phone.folder();
    }
    // It kept everything beside each other, and nothing told whose it was but the stored login.
    for (const auto& entry : std::filesystem::directory_iterator(folder + "/documents"))
        if (entry.is_directory()) std::filesystem::remove_all(entry);
    // Together with the loop above this takes away everything that is sorted by user, and the
    // stored login alone still names the owner.
    std::filesystem::remove(folder + "/documents/Last_User");
    phone_file(folder, "documents/Ad1.txt", "Calle 5");
    phone_file(folder, "documents/current_level", "9");
    Phone phone(world, {.folder = folder});
    phone.wait_for_screen(screens::home);
    // Only the two loose files come back, in the second and the fifth part; place, cart and search
    // were not among them.
    EXPECT_EQ(found_by_user(phone), "Touch he|Calle 5|||9");
    phone.open_screen(screens::welcome);
    phone.sign_in("eva@demo.test");
    // The loose files must have become the first user's own, or they would show up here.
    EXPECT_EQ(found_by_user(phone), no_traces);
}

TEST(SignIn, AStoredLoginThatNoLongerHoldsLeadsToTheFormWithItsReason) {
    World world;
    std::string folder;
    {
        Phone phone(world);
        phone.sign_in("ana@demo.test");
        folder = phone.folder();
    }
    world.run("UPDATE Users SET PASSWORD='changed elsewhere' WHERE EMAIL='ana@demo.test'");
    Phone again(world, {.folder = folder});
    // The start goes straight to the form instead of the welcome screen, with the address filled
    // in, so that only the password has to be typed.
    again.wait_for_screen(screens::sign_in);
    EXPECT_EQ(again.text("textfield_email_address"), "ana@demo.test");
    EXPECT_TRUE(again.sees("Login Failed"));
}

TEST(SignIn, OffersToTryAgainWhenTheStartFindsNoServer) {
    World world;
    std::string folder;
    {
        Phone phone(world);
        phone.sign_in("ana@demo.test");
        folder = phone.folder();
    }
    world.stop();
    Phone phone(world, {.folder = folder});
    phone.wait_for("Network Error");
    phone.picture("start_without_server");
    world.go_on();
    phone.touch("Try again");
    // The stored login must outlive the failed start, since nobody types it again.
    phone.wait_for_screen(screens::home);
}

// The coins that a user collects in the games, and the way to them.
#include <cstdint>

#include <gtest/gtest.h>

#include "server/pictures.h"
#include "tests/phone.h"

using namespace tests;

// "1,000,000" as the server has it
static std::string plain(std::string coins) {
    // The copy that came in by value is changed, not the caller's text: "2,500,000" becomes
    // "2500000", and a text without commas comes back as it was.
    std::erase(coins, ',');
    return coins;
}

// The answer with the balance is held back so that the time before it can be looked at: a game
// touched then opens a message instead of starting. Once the answer is let through, the total
// appears without another touch.
TEST(Coins, ShowUnderARainOfThemOnceTheServerHasToldThem) {
    World world;
    world.run("UPDATE Users SET COINS=2500000 WHERE ID=1");
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    // This has to come before the touch that leads to the games, or the balance could arrive
    // before the waiting is seen.
    ana.hold_answers("Get_Coins_Balance");
    ana.touch("Play and collect coins");
    ana.wait_for_screen(screens::games);
    ana.pass(1);
    ana.picture("coins_waiting");
    ana.touch("Dots");
    EXPECT_TRUE(ana.sees("Please wait while we load your coins."));
    ana.touch("OK");
    ana.let_answers("Get_Coins_Balance");
    ana.wait_for("2,500,000");
    ana.pass(48);
    ana.picture("coins_hub");
    // Those that fell past the money are gone a few seconds later.
    constexpr int fallen_long_ago = 35;
    int piled_up = 0;
    // Each picture that still shows adds 1 and a hidden one adds 0, so piled_up counts the coins
    // that have come to rest among slots 1 to 35.
    for (int slot = 1; slot <= fallen_long_ago; ++slot)
        piled_up += ana.shows("img_Coins_" + std::to_string(slot));
    EXPECT_GE(piled_up, 3);
}

// Whatever gets lost on the way, the server has the total in the end.
TEST(Coins, ReachTheServerThroughLostRequestsAndARestart) {
    World world;
    // It asks the database anew at each call, so the same name gives the total before and after a
    // change.
    const auto on_server = [&] { return world.value("SELECT COINS FROM Users WHERE ID=1"); };
    world.run("UPDATE Users SET COINS=1000000 WHERE ID=1");
    std::string folder, total;
    {
        // The inner block ends this phone before another one starts from its folder. What has to
        // outlive it, folder and first total, is copied out or checked inside.
        Phone ana(world);
        ana.sign_in("ana@demo.test");
        ana.open_screen(screens::slot_machine);
        ana.wait_for("1,000,000");
        ana.lose_answers("update_user_coins");
        ana.touch("Spin");
        ana.pass(4);
        // Since this differs from the starting total, the comparison with the server further down
        // can't succeed just because nothing has happened.
        const std::string first = ana.text("label_current_coins3");
        EXPECT_NE(first, "1,000,000");
        ana.pass(6);
        EXPECT_EQ(on_server(), plain(first)) << "it is told again";

        // From here on the result of the second spin is known to the phone alone. The server must
        // still have the first total after ten seconds, which proves that the restart below really
        // has something to deliver.
        ana.cut_network(true);
        ana.touch("Spin");
        ana.touch("img_4402032");  // he leaves while the reels run
        ana.wait_for_screen(screens::home);
        ana.pass(10);
        EXPECT_EQ(on_server(), plain(first));
        folder = ana.folder();
    }
    // The same folder makes it the same phone after a restart: it comes to the home screen without
    // signing in, and it still has the spin that the server hasn't heard of.
    Phone again(world, {.folder = folder});
    again.wait_for_screen(screens::home);
    again.open_screen(screens::slot_machine);
    again.pass(2);
    total = plain(again.text("label_current_coins3"));
    EXPECT_EQ(on_server(), total);
    EXPECT_NE(total, "1000000");

    // Coins that were won on another phone meanwhile stay.
    again.cut_network(true);
    // This spin too stays on the phone, and the database gets 77 behind its back. After the
    // restart the phone must take over the 77 and not send its own, older total on top of it.
    again.touch("Spin");
    again.pass(4);
    world.run("UPDATE Users SET COINS=77 WHERE ID=1");
    again = Phone(world, {.folder = folder});
    again.wait_for_screen(screens::home);
    again.open_screen(screens::games);
    again.wait_for("77");
    EXPECT_EQ(on_server(), "77");
}

// Half of a number is a number too. Half of a short one is nothing, which is also the answer for a user
// without coins.
TEST(Coins, SurviveHalfAnAnswer) {
    // Cut in the middle, the twelve digits would read 250000, a believable but wrong fortune. The
    // single digit would leave nothing at all. Both must be told from a whole answer.
    for (const char* fortune : {"250000000000", "7"}) {
        World world;
        world.run("UPDATE Users SET COINS=" + std::string(fortune) + " WHERE ID=1");
        Phone ana(world);
        ana.sign_in("ana@demo.test");
        world.let_in(Stranger::cut_answer, "Get_Coins_Balance");
        ana.open_screen(screens::games);
        // It waits for the label and not for the right number, so a wrong total fails in the
        // comparison below, where it can be read, and not as a wait without end.
        ana.wait_until([&] { return ana.shows("label_coins_balance"); }, "the coins");
        EXPECT_EQ(plain(ana.text("label_coins_balance")), fortune);
    }
}

// Two refusals are told apart here. With an unknown balance the casino doesn't open at all; with a
// known one of 5,000 it opens, and the bet is what gets refused.
TEST(Coins, AreNotPlayedWhileNobodyKnowsThem) {
    World world;
    world.run("UPDATE Users SET COINS=5000 WHERE ID=1");
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.lose_requests("Get_Coins_Balance");
    ana.open_screen(screens::games);
    ana.wait_for("Is your balance wrong? Touch here to reload it.");
    EXPECT_FALSE(ana.sees("5,000"));
    ana.touch("Casino");
    ana.touch("OK");
    EXPECT_EQ(ana.screen(), screens::games);
    // The hint is itself the button. The touch asks for the balance again, and the known total
    // then unlocks the casino.
    ana.touch("Is your balance wrong? Touch here to reload it.");
    ana.wait_for("5,000");
    ana.touch("Casino");
    ana.wait_for_screen(screens::slot_machine);
    ana.pass(1);
    ana.touch("Spin");
    EXPECT_TRUE(ana.sees("There is not enough balance to bet. Try another amount"));
}

// What a lost answer has locked opens by itself once the network is back.
TEST(Coins, AreAskedForAgainUntilTheyAreKnown) {
    World world;
    world.run("UPDATE Users SET COINS=500000 WHERE ID=1");
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.open_screen(screens::games);
    ana.wait_for("500,000");
    // The cut comes after the balance has been shown, so what the slot machine displays at once
    // can't come from the server.
    ana.cut_network(true);
    ana.touch("Casino");
    ana.wait_for_screen(screens::slot_machine);
    EXPECT_EQ(ana.text("label_current_coins3"), "500,000") << "known from the screen before";
    ana.pass(2);
    ana.touch("Spin");
    ana.touch("OK");
    ana.cut_network(false);
    // Nothing is touched during these six seconds: the phone has to ask for the balance by itself,
    // or the next spin is refused like the one before.
    ana.pass(6);
    ana.touch("Spin");
    EXPECT_FALSE(ana.can_use("button_slots_spin")) << "the reels run";
}

// Level 1 has two pins on the disc; four more are to find their place between them.
TEST(PinCircle, GoesOnAfterAnAdvertUntilTheLevelIsCleared) {
    World world;
    server::draw_demo_pictures(world.folder() + "/users_image");
    // Starting from 0 lets the loop below recognise the reward by the first total that isn't "0".
    world.run("UPDATE Users SET COINS=0 WHERE ID=1");
    world.run("UPDATE Ad_Campaigns SET ACTIVE='T',TIMES=1");
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.pass(2);
    ana.open_screen(screens::games);
    ana.pass(10);  // its advertisement has gone
    ana.touch("Dots");
    ana.wait_for_screen(screens::disc_menu);
    ana.pass(1);
    ana.picture("pins_menu");
    ana.touch("GO");
    ana.wait_for_screen(screens::disc_game);
    // Six seconds without a single pin use up the time of the level.
    ana.pass(6);
    EXPECT_TRUE(ana.sees("Try again")) << "the time is over";
    ana.picture("pins_over");

    ana.touch("Try again");
    ana.pass(3);
    ana.picture("pins_advert");
    ana.touch("img__adpopup_close");
    EXPECT_TRUE(ana.sees("You didn't watch the advertisement to its end."));
    ana.touch("OK");
    EXPECT_TRUE(ana.shows("img__ad_banner"));
    ana.picture("pins_banner");
    ana.touch("Try again");
    // This time the advert isn't closed early. After eleven seconds it has gone by itself and a
    // new attempt is running.
    ana.pass(11);
    EXPECT_FALSE(ana.sees("Try again"));

    int failures = 0;
    // At most 40 touches, and it ends early when the label leaves level "1" or the server has the
    // reward. A failed attempt costs another advert of eleven seconds before the next pin.
    for (int i = 0; i < 40 && ana.text("label_centro") == "1"; ++i) {
        if (ana.sees("Try again")) {
            ++failures;
            ana.touch("Try again");
            ana.pass(11);
        }
        ana.touch("img_sensor");
        ana.pass(0.7);
        ana.picture("pins_" + std::to_string(i));
        if (world.value("SELECT COINS FROM Users WHERE ID=1") != "0") break;
    }
    EXPECT_EQ(world.value("SELECT COINS FROM Users WHERE ID=1"), "40000") << failures << " failures";
    // The reward has been booked, but the next level is still about to start. Leaving now must
    // keep that start from pulling him out of the menu, and must not pay the 40,000 twice.
    ana.touch("img_cancel_game");  // before the next level has begun
    ana.wait_for("Level 2");
    ana.pass(4);
    EXPECT_EQ(ana.screen(), screens::disc_menu);
    EXPECT_TRUE(ana.sees("40,000"));
    EXPECT_EQ(world.value("SELECT COINS FROM Users WHERE ID=1"), "40000");
}

// The second level lets the disc fade out in its eighth second.
TEST(PinCircle, ShowsTheDiscAtTheEndOfALevelEvenIfItHasFaded) {
    World world;
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.open_screen(screens::disc_menu);
    ana.pass(1);
    ana.touch("GO");
    // The pauses decide where on the turning disc a pin lands, so changing one of them can make
    // pins meet and the level fail.
    ana.pass(0.4);
    for (int i = 0; i < 4; ++i) {
        ana.touch("img_sensor");
        ana.pass(0.5);
    }
    ana.wait_until([&] { return ana.text("label_centro") == "2"; }, "the next level");
    ana.pass(1);
    ana.touch("img_sensor");
    // The first pin of the disc stands for the whole of it here: when its picture is hidden, the
    // disc has faded.
    ana.wait_until([&] { return !ana.shows("img_bolita_inicial1"); }, "the disc to fade");
    ana.pass(0.12);  // a gap comes by
    ana.touch("img_sensor");
    ana.pass(0.4);
    EXPECT_FALSE(ana.sees("Try again"));
    EXPECT_TRUE(ana.shows("img_bolita_inicial1"));
}

// It spins until something is won, at most 40 times, and checks the sum after each round, so
// losing rounds are covered as well as the winning one.
TEST(Slots, PayWhatTheReelsBring) {
    World world;
    world.run("UPDATE Users SET COINS=1000000 WHERE ID=1");
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.open_screen(screens::slot_machine);
    ana.wait_for("1,000,000");
    ana.touch("Bet one");
    EXPECT_TRUE(ana.sees("20 k"));
    int64_t before = 1'000'000;
    bool has_won = false;
    for (int i = 0; i < 40 && !has_won; ++i) {
        ana.touch("Spin");
        EXPECT_FALSE(ana.can_use("button_slots_spin")) << "one spin at a time";
        ana.pass(0.6);
        ana.picture("slots_run");
        // An offer with "Yes" may lie over the button when the reels stop, so either sign ends the
        // wait.
        ana.wait_until([&] { return ana.can_use("button_slots_spin") || ana.sees("Yes"); },
                       "the end of the spin");
        // The label counts in thousands. From 1,000,000 a spin at 20,000 that pays "60" has to
        // leave 1,040,000, and one that pays "0" leaves 980,000.
        const int64_t won = std::stoll(ana.text("label_winner_paid")) * 1000;
        // The commas have to go first, because stoll stops at the first character that is no digit
        // and would read "1,040,000" as 1.
        const int64_t now = std::stoll(plain(ana.text("label_current_coins3")));
        EXPECT_EQ(now, before - 20'000 + won);
        before = now;
        has_won = won > 0;
        if (has_won) ana.picture("slots_won");
        if (ana.sees("Yes")) ana.touch("No");
    }
    EXPECT_TRUE(has_won);
    EXPECT_EQ(world.value("SELECT COINS FROM Users WHERE ID=1"), std::to_string(before));
    ana.touch("Lines");
    ana.pass(0.5);
    ana.picture("slots_lines");
    ana.pass(6);
}

TEST(Slots, PayForAnAdvertThatWasWatched) {
    World world;
    server::draw_demo_pictures(world.folder() + "/users_image");
    world.run("UPDATE Users SET COINS=1000000 WHERE ID=1");
    world.run("UPDATE Ad_Campaigns SET ACTIVE='T',TIMES=1");
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.pass(2);
    ana.open_screen(screens::slot_machine);
    ana.wait_for("1,000,000");
    const auto is_offered = [&] { return ana.sees("Yes"); };
    for (int i = 0; i < 60 && !is_offered(); ++i) {
        ana.touch("Spin");
        ana.wait_until([&] { return ana.can_use("button_slots_spin"); }, "the end of the spin");
    }
    // It ends the test here if 60 spins have brought no offer, since the touch of "Yes" below
    // would have no target.
    ASSERT_TRUE(is_offered());
    const auto total = [&] { return std::stoll(plain(ana.text("label_current_coins3"))); };
    const int64_t before = total();
    ana.picture("slots_offer");
    ana.touch("Yes");
    // The total is counted up in steps, hence "at least" 120,000 more and not an exact figure.
    ana.wait_until([&] { return total() >= before + 120'000; }, "the reward");
    EXPECT_TRUE(ana.shows("stars"));
    ana.picture("slots_banner");

    ana.pass(0.5);      // what the advert covered hears no late touch
    ana.touch("Spin");  // in the middle of the reward's count
    EXPECT_FALSE(ana.shows("stars"));
    ana.pass(4);
    // The spin has cut into the count of the reward. Whatever it brought, phone and server must
    // agree on the sum in the end, so none of the reward is lost.
    EXPECT_EQ(world.value("SELECT COINS FROM Users WHERE ID=1"), std::to_string(total()));
}

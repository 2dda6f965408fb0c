// The rules of the games, without their screens.
#include <gtest/gtest.h>

#include <cstdint>
#include <set>

#include "app/values/numbers.h"
#include "screens/games/disc_game.h"
#include "screens/games/slot_machine.h"

using namespace app;

namespace {

// A spin whose first line shows these symbols; all other cells hold symbols that never make a run.
SlotSpin spin_with(const std::array<int, slot_reels>& first_row, int bet = most_bet) {
    // The wanted symbol is the last of a reel's three cells; the other two swap 8 and 9 from reel
    // to reel, so that straight rows read 8 9 8 9 8.
    SlotSpin spin{.bet = bet};
    for (int reel = 0; reel < slot_reels; ++reel)
        spin.reels[size_t(reel)] = {reel % 2 ? 9 : 8, reel % 2 ? 8 : 9, first_row[size_t(reel)]};
    return spin;
}

int64_t paid_by_first_line(const SlotSpin& spin) {
    const auto wins = spin.wins();
    return !wins.empty() && wins[0].line == 1 ? wins[0].coins : 0;
}

// Launches a pin when the disc stands right for it, or after the time that is told.
void launch_after(PinGame& game, double ms) {
    for (double passed = 0; passed < ms; passed += 10) game.pass(10);
    game.launch();
    // Runs to the end of the flight and up to one step beyond it, so the pin has landed or hit
    // when this returns.
    for (double passed = 0; passed <= PinGame::flight_ms; passed += 10) game.pass(10);
}

// The moment in which a pin meets no other.
bool lands_free(const PinGame& game) {
    // Tries the launch on a copy, which leaves the rotation, pins and clock of the real game
    // untouched.
    PinGame ahead = game;
    launch_after(ahead, 0);
    return !ahead.has_collided() && ahead.state() != PinGame::State::over;
}

}  // namespace

TEST(SlotMachine, JudgesLinesByTheFirstSymbolThatFits) {
    // Symbol 11 stands in for others: 11 3 3 3 3 pays as much as five 3s, 600'000 for each coin of
    // the bet. A 12 breaks a run, and a run has to begin on the first reel, so 2 4 4 4 4 pays
    // nothing.
    const struct {
        std::array<int, slot_reels> symbols;
        int bet;
        int64_t coins;
    } cases[] = {
        {{3, 3, 3, 3, 3}, 1, 600'000},
        {{3, 3, 3, 3, 3}, 10, 6'000'000},
        {{5, 11, 5, 2, 5}, 10, 80'000},
        {{11, 3, 3, 3, 3}, 10, 6'000'000},
        {{11, 11, 7, 7, 2}, 10, 300'000},
        {{11, 11, 11, 7, 7}, 10, 750'000},
        {{11, 11, 11, 11, 7}, 10, 50'000'000},
        {{11, 11, 11, 11, 11}, 10, 100'000'000},
        {{12, 4, 4, 4, 4}, 10, 0},
        {{11, 12, 4, 4, 4}, 10, 0},
        {{2, 4, 4, 4, 4}, 10, 0},
        {{10, 10, 10, 1, 1}, 1, 2'000},
    };
    for (const auto& c : cases)
        EXPECT_EQ(paid_by_first_line(spin_with(c.symbols, c.bet)), c.coins)
            << c.symbols[0] << " " << c.symbols[1] << " " << c.symbols[2] << ", bet " << c.bet;

    // Twelves count even when they stand apart, three of them here, and are paid as a reward that
    // won() leaves out.
    SlotSpin presents = spin_with({12, 1, 12, 1, 12}, 1);
    EXPECT_EQ(presents.reward(), 120'000);
    for (auto& reel : presents.reels) reel = {12, 12, 12};
    EXPECT_EQ(presents.reward(), 600'000) << "fifteen count as five";
    EXPECT_EQ(presents.won(), 0);
}

TEST(PinCircle, HasLevelsThatCanBePlayed) {
    for (int number = 1; number <= last_level; ++number) {
        const PinLevel& level = pin_level(number);
        const size_t pins = level.angles.size();
        ASSERT_TRUE(pins >= 1 && pins <= 20 && level.goal >= 2 && level.goal <= 4) << number;
        for (size_t i = 0; i < pins; ++i) {
            const std::vector<int> before(level.angles.begin(), level.angles.begin() + long(i));
            ASSERT_FALSE(check_close(before, level.angles[i])) << number;
        }
        ASSERT_TRUE(pins > 5 || level.s_t_t > 0) << number;
        ASSERT_TRUE(pins > 10 || level.t_r >= 5) << number;
    }
    // A gap of 8 is too close and 9 is enough; 358 and 2 pass because the check does not count
    // across the full circle.
    EXPECT_TRUE(check_close({100}, 108) && !check_close({100}, 109) && !check_close({358}, 2));
}

TEST(PinCircle, EndsWithAClearedLevelOrAPinThatHitsAnother) {
    PinGame game(7);
    while (game.state() == PinGame::State::ready) lands_free(game) ? launch_after(game, 0) : game.pass(10);
    ASSERT_EQ(game.state(), PinGame::State::cleared);
    EXPECT_EQ(game.angles().size(), game.rules().angles.size() + size_t(game.rules().goal));
    const double rotation = game.rotation();
    game.pass(1000);
    game.launch();
    EXPECT_EQ(game.rotation(), rotation) << "nothing moves any more";

    PinGame hit(7);
    while (lands_free(hit)) hit.pass(10);
    launch_after(hit, 0);
    ASSERT_TRUE(hit.has_collided());
    // Read before go_on(), which adds 10 seconds and leaves the number of waiting pins as it is.
    const int seconds = hit.seconds_left(), waiting = hit.waiting();
    hit.go_on();
    EXPECT_EQ(hit.state(), PinGame::State::ready);
    EXPECT_EQ(hit.angles().size(), hit.rules().angles.size()) << "the pin that failed is gone";
    EXPECT_EQ(hit.waiting(), waiting);
    EXPECT_EQ(hit.seconds_left(), seconds + 10);
}

// Each pin that has landed counts where the disc pointed down, whichever way it has turned.
TEST(PinCircle, KeepsAnglesWithinACircleAndEndsWithItsTime) {
    // t_r counts seconds in the loop below; a level with 0 there would give the game no time to
    // run out.
    int level = 1;
    while (pin_level(level).s_t_t != 1000 || pin_level(level).t_r == 0) ++level;
    PinGame game(level);
    for (int ms = 0; ms < 1000 * pin_level(level).t_r + 10 && game.state() == PinGame::State::ready;
         ms += 10) {
        // Lands pins only at negative rotations, where an angle could fall below 0, and holds the
        // last pin back because landing it would clear the level before its time was over.
        if (game.rotation() < 0 && lands_free(game) && game.waiting() > 1) launch_after(game, 0);
        game.pass(10);
    }
    EXPECT_EQ(game.state(), PinGame::State::over);
    EXPECT_FALSE(game.has_collided());
    EXPECT_EQ(game.seconds_left(), 0);
    for (const int angle : game.angles()) EXPECT_TRUE(angle >= 0 && angle <= 360) << angle;
}

/*
 * Draws the symbols of a slot machine spin and works out what they pay, without showing anything.
 * spin_reels fills every reel at random, and from then on the result is fixed. symbol() reads the
 * three rows that stay in view; wins() follows the pay lines through them, won() adds these up,
 * and reward() counts the presents. Nothing is stored, so repeated calls on the same spin compute
 * the same amounts again.
 */
#include "screens/games/slot_machine.h"

#include <algorithm>

namespace app {

const std::array<PayLine, 30> pay_lines{
    {{1, 1, 1, 1, 1}, {2, 2, 2, 2, 2}, {3, 3, 3, 3, 3}, {1, 2, 3, 3, 3}, {1, 3, 2, 2, 2}, {2, 1, 3, 3, 3},
     {2, 3, 1, 1, 1}, {3, 2, 1, 1, 1}, {3, 1, 2, 2, 2}, {1, 2, 2, 2, 2}, {1, 3, 3, 3, 3}, {2, 1, 1, 1, 1},
     {2, 3, 3, 3, 3}, {3, 1, 1, 1, 1}, {3, 2, 2, 2, 2}, {1, 1, 2, 2, 2}, {1, 1, 3, 3, 3}, {2, 2, 1, 1, 1},
     {2, 2, 3, 3, 3}, {3, 3, 1, 1, 1}, {3, 3, 2, 2, 2}, {1, 1, 1, 2, 2}, {1, 1, 1, 3, 3}, {2, 2, 2, 1, 1},
     {2, 2, 2, 3, 3}, {3, 3, 3, 1, 1}, {3, 3, 3, 2, 2}, {1, 1, 1, 1, 2}, {1, 1, 1, 1, 3}, {2, 2, 2, 2, 1}}};

// For 3, 4 and 5 equal symbols at the highest bet. The symbols 1 to 10 pay.
constexpr int paying_symbols = 10;
// The column is the run less 3. Smaller bets get their tenths, and as all amounts are multiples of
// 10, that division leaves no remainder.
constexpr int64_t prizes[paying_symbols][3] = {
    {750'000, 50'000'000, 100'000'000}, {160'000, 2'500'000, 7'500'000}, {140'000, 2'000'000, 6'000'000},
    {120'000, 2'500'000, 5'000'000},    {80'000, 500'000, 2'000'000},    {70'000, 400'000, 1'500'000},
    {60'000, 300'000, 1'200'000},       {50'000, 250'000, 1'000'000},    {40'000, 200'000, 750'000},
    {20'000, 100'000, 500'000}};

int SlotSpin::symbol(int reel, int row) const {
    // Row 1 is the symbol that fell last: with 20 symbols, row 1 is index 19 and row 3 is index
    // 17.
    const std::vector<int>& fallen = reels[size_t(reel - 1)];
    return fallen[fallen.size() - size_t(row)];
}

// How many symbols from the first reel on are this one, or a wild.
static int run_of(const std::array<int, slot_reels>& symbols, int wanted) {
    // The run ends at the first symbol that differs: 4, 11, 4, 7, 4 gives 3 for symbol 4.
    const auto differs = [=](int symbol) { return symbol != wanted && symbol != slot_wild; };
    return int(std::find_if(symbols.begin(), symbols.end(), differs) - symbols.begin());
}

// The first symbol that fits has it: three wilds in front always count as symbol 1.
static int64_t prize_of(const std::array<int, slot_reels>& symbols) {
    // For 11, 11, 5, 5, 5 symbol 1 has a run of only 2, so symbol 5 gets it with 5 and pays
    // 2'000'000.
    for (int symbol = 1; symbol <= paying_symbols; ++symbol)
        if (const int run = run_of(symbols, symbol); run >= 3) return prizes[symbol - 1][run - 3];
    return 0;
}

std::vector<SlotWin> SlotSpin::wins() const {
    std::vector<SlotWin> wins;
    for (size_t line = 0; line < pay_lines.size(); ++line) {
        std::array<int, slot_reels> symbols;
        for (int reel = 1; reel <= slot_reels; ++reel)
            symbols[size_t(reel - 1)] = symbol(reel, pay_lines[line][size_t(reel - 1)]);
        // Multiplies before it divides, as bet / most_bet alone would be 0 below the highest bet:
        // 80'000 at bet 3 gives 24'000.
        if (const int64_t prize = prize_of(symbols)) wins.push_back({int(line + 1), prize * bet / most_bet});
    }
    return wins;
}

int64_t SlotSpin::won() const {
    int64_t coins = 0;
    for (const SlotWin& win : wins()) coins += win.coins;
    return coins;
}

int64_t SlotSpin::reward() const {
    constexpr int64_t rewards[] = {0, 0, 0, 1'200'000, 2'000'000, 6'000'000};
    int count = 0;
    for (int reel = 1; reel <= slot_reels; ++reel)
        for (int row = 1; row <= slot_rows; ++row) count += symbol(reel, row) == slot_reward;
    // More than five presents pay like five. Four of them at bet 3 bring 2'000'000 * 3 / 10 =
    // 600'000.
    return rewards[std::min(count, 5)] * bet / most_bet;
}

SlotSpin spin_reels(int bet, Chances& chances) {
    constexpr int first_run = 20, longer_each = 5;
    SlotSpin spin{.bet = bet};
    // 20 symbols for the first reel and 40 for the last, so that the reels come to rest one after
    // the other.
    for (int reel = 0; reel < slot_reels; ++reel)
        for (int i = 0; i < first_run + longer_each * reel; ++i)
            spin.reels[size_t(reel)].push_back(int(chances.between(1, slot_reward)));
    return spin;
}

}  // namespace app

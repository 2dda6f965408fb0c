#pragma once
#include <array>
#include <cstdint>
#include <vector>

#include "app/values/numbers.h"

// The slot machine without anything that shows: what a spin brings is known before the reels run.
namespace app {

constexpr int slot_reels = 5, slot_rows = 3, slot_wild = 11, slot_reward = 12, most_bet = 10;
constexpr int64_t coins_of_bet = 10'000;  // for each step of the bet

// The row that a line takes on each reel.
using PayLine = std::array<int, slot_reels>;
extern const std::array<PayLine, 30> pay_lines;

struct SlotWin {
    int line;  // from 1
    int64_t coins;
};

// Each spin keeps its own bet, reels and prizes.
struct SlotSpin {
    int bet = 1;  // 1 to most_bet
    // All symbols of a reel in the order in which they fall. The last three stay, in the rows 3, 2 and 1.
    std::array<std::vector<int>, slot_reels> reels;

    int symbol(int reel, int row) const;  // both from 1
    int64_t cost() const { return bet * coins_of_bet; }
    std::vector<SlotWin> wins() const;  // a line pays at most once
    int64_t won() const;                // by all lines
    int64_t reward() const;             // for an advert that is watched to its end; 0 without an offer
};
SlotSpin spin_reels(int bet, Chances&);

}  // namespace app

/*
 * Makes the levels of the disc game and plays by its rules, without drawing. The levels come out
 * of one seeded sequence, so a changed draw alters everything after it. A PinGame copies its
 * level's starting values; launch() starts a flight, and pass() turns the disc, runs the clocks
 * and lands the pin. A collision or the end of the time closes the game until go_on() reopens it.
 */
#include "screens/games/disc_game.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "app/platform/runtime.h"
#include "app/values/build_settings.h"

namespace app {

// ---- the levels: one sequence of chances makes them all, the same on every device

static PinLevel next_level(Chances& chances) {
    const auto between = [&](int a, int b) { return int(chances.between(a, b)); };
    const auto seconds = [&](int a, int b) { return 1000.0 * between(a, b); };
    PinLevel level;
    // Each pin rules out at most 17 whole degrees, its own and 8 on either side. 19 pins block at
    // most 323, so the twentieth still finds a place; with many more the loop below might never
    // end.
    const int pins = between(1, 20);
    while (int(level.angles.size()) < pins)
        if (const int angle = between(0, 360); !check_close(level.angles, angle))
            level.angles.push_back(angle);
    level.dr = between(1, 4);
    level.goal = between(2, 4);
    // The chance is drawn also where the pins alone decide: all that follows depends on it.
    if (chances.part() > 0.5 || pins <= 5) level.s_t_t = pins >= 3 ? seconds(3, 6) : seconds(1, 3);
    if (chances.part() > 0.4) level.z_t_t = seconds(3, 6);
    if (chances.part() > 0.4) level.a_t_t = seconds(6, 8);
    if (chances.part() > 0.5 || pins <= 10) level.t_r = pins >= 5 ? between(10, 20) : between(5, 10);
    level.L_L = between(30, 80);
    return level;
}

// The first call makes all 9999 levels, later ones just look them up. The reference stays valid as
// long as the program runs.
const PinLevel& pin_level(int level) {
    static const std::vector<PinLevel> levels = [] {
        Chances chances(1);
        std::vector<PinLevel> all(last_level);
        for (PinLevel& next : all) next = next_level(chances);
        return all;
    }();
    return levels[size_t(std::clamp(level, 1, last_level) - 1)];
}

bool check_close(const std::vector<int>& angles, int angle) {
    return std::any_of(angles.begin(), angles.end(), [&](int other) { return std::abs(other - angle) <= 8; });
}

static const KeptByUser kept_level{"current_level"};

int current_level() {
    const std::string kept = _Read_From_Disk("current_level");
    return int(std::clamp<double>(_Val(_dDen(kept, build::level_keys.first, build::level_keys.second)), 1,
                                  last_level));
}

void keep_level(int level) {
    const std::string text = _Str(std::clamp(level, 1, last_level));
    _Save_To_Disk("current_level", _dEnc(text, build::level_keys.first, build::level_keys.second));
}

// ---- a game

PinGame::PinGame(int level)
    : level_(std::clamp(level, 1, last_level)),
      angles_(rules().angles),
      waiting_(rules().goal),
      step_(rules().dr),
      until_turn_(rules().s_t_t),
      time_left_(1000.0 * rules().t_r),
      growing_{.pause = rules().z_t_t, .left = rules().z_t_t},
      fading_{.pause = rules().a_t_t, .left = rules().a_t_t} {}

int PinGame::seconds_left() const { return int(std::ceil(time_left_ / 1000)); }

void PinGame::Effect::pass(double ms) {
    if (pause == 0 || (left -= ms) > 0) return;
    is_on = !is_on;
    // Added, not assigned, so that lateness carries over: with 10 ms left and 16 passed, the
    // effect stays on for 994 ms more.
    left += is_on ? effect_ms : pause;
}

void PinGame::pass(double ms) {
    constexpr double step_ms = 20;
    if (state_ != State::ready && state_ != State::in_flight) return;
    rotation_ += step_ * ms / step_ms;
    if (rules().s_t_t != 0 && (until_turn_ -= ms) <= 0) {
        step_ = -step_;
        until_turn_ += rules().s_t_t;
    }
    growing_.pass(ms);
    fading_.pass(ms);
    if (state_ == State::in_flight && (flight_left_ -= ms) <= 0) land();
    // Asked again because land() may just have ended the game: a last pin that lands in time
    // clears the level before the clock is looked at.
    const bool is_playing = state_ == State::ready || state_ == State::in_flight;
    if (!is_playing || rules().t_r == 0) return;
    time_left_ = std::max(0.0, time_left_ - ms);
    if (time_left_ == 0) state_ = State::over;  // a pin in flight hasn't been launched
}

void PinGame::launch() {
    if (state_ != State::ready) return;
    state_ = State::in_flight;
    flight_left_ = flight_ms;
}

// It sticks where the disc points down at this moment.
void PinGame::land() {
    const int angle = int(_Mod(std::floor(rotation_), 360));
    has_collided_ = check_close(angles_, angle);
    // The pin that failed is added as well, so that the screen can draw it; go_on() takes it off.
    // It isn't subtracted from waiting_.
    angles_.push_back(angle);
    if (has_collided_) {
        state_ = State::over;
        return;
    }
    --waiting_;
    state_ = waiting_ == 0 ? State::cleared : State::ready;
}

void PinGame::go_on() {
    constexpr double more_ms = 10'000;
    if (state_ != State::over) return;
    if (has_collided_) angles_.pop_back();
    has_collided_ = false;
    time_left_ += more_ms;
    state_ = State::ready;
}

}  // namespace app

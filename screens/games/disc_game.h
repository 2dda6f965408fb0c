#pragma once
#include <string>
#include <vector>

// The game of the turning disc: its levels and its rules, without anything that shows.
namespace app {

struct PinLevel {
    std::vector<int> angles;  // of the pins that stand on the disc at the start
    double dr = 1;            // how far it turns in 20 ms, in degrees
    int goal = 2;             // pins to add
    // Milliseconds, 0 without: until it turns the other way, until it grows, until it fades out.
    double s_t_t = 0, z_t_t = 0, a_t_t = 0;
    int t_r = 0;     // seconds, 0 without a limit
    double L_L = 0;  // of a pin beyond the shortest
};
constexpr int last_level = 9999;
const PinLevel& pin_level(int level);

// The level that the user has reached. It lies on the device.
int current_level();
void keep_level(int level);

// One game. Time only passes in it when it is told so, and none does once it is over.
class PinGame {
  public:
    enum class State { ready, in_flight, cleared, over };
    static constexpr double flight_ms = 250, effect_ms = 1000;

    explicit PinGame(int level);

    void pass(double ms);
    void launch();  // the next pin flies, if it may
    // One more try: the pin that failed is to be launched again, and there are 10 more seconds.
    void go_on();

    State state() const { return state_; }
    int level() const { return level_; }
    const PinLevel& rules() const { return pin_level(level_); }
    const std::vector<int>& angles() const { return angles_; }  // of all pins on the disc
    bool has_collided() const { return has_collided_; }         // the last of them hit another
    int waiting() const { return waiting_; }                    // pins that are yet to land
    double rotation() const { return rotation_; }               // of the disc, clockwise
    int seconds_left() const;
    bool is_large() const { return growing_.is_on; }
    bool is_faded() const { return fading_.is_on; }

  private:
    // Comes after a pause, stays for a second and goes again.
    struct Effect {
        double pause = 0, left = 0;
        bool is_on = false;
        void pass(double ms);
    };
    void land();

    int level_;
    State state_ = State::ready;
    std::vector<int> angles_;
    bool has_collided_ = false;
    int waiting_;
    double rotation_ = 0, step_, until_turn_, time_left_, flight_left_ = 0;
    Effect growing_, fading_;
};

// By their plain difference: 2 and 358 are far from each other.
bool check_close(const std::vector<int>& angles, int angle);

}  // namespace app

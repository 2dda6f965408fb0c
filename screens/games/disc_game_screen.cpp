// The disc game: pins are launched into a turning disc and must not meet those that stick there.
#include <cstdint>
#include <optional>

#include "app/platform/runtime.h"
#include "screens/games/coins.h"
#include "screens/games/disc_game.h"

namespace app::disc_game_screen {

constexpr double disc_x = look::center, disc_y = 300, hub_radius = 40, pin_radius = 10, goal_radius = 20,
                 shortest_pin = 100, frame_ms = 16;

static std::optional<PinGame> game;
static Object disc;
// In the order of game->angles(): the pin at index i here is the drawing of angle i there.
static std::vector<Object> pins;  // all of each: line, head and number
// The state that the screen has drawn last. show_state() acts only when the game's differs, so
// whoever draws a change himself must also set this.
static PinGame::State shown_state = PinGame::State::ready;
static bool is_shown_large = false, is_shown_faded = false;
static double last_frame = 0;
static Timer next_level_timer = 0;

// ---- drawing

static Object dot(const std::string& name, double x, double y, double radius, const engine::Color& color) {
    const Object round = engine::make_shape({_scene_globalScene, x, y, 2 * radius, 2 * radius},
                                            {.fill = color, .radius = radius});
    return entered(true, "img_", name, round);
}

// Draws the first pin that has no picture yet. Angle 0 points down and 90 to the right, so with an
// L_L of 50 a pin at 90 has its head at x 150, y 0, and comes to point down once the disc has
// turned 90 degrees clockwise. That is why the game can store the rotation at landing as the pin's
// angle.
static void draw_pin() {
    const size_t i = pins.size(), fixed = game->rules().angles.size();
    const bool has_failed = game->has_collided() && i + 1 == game->angles().size();
    const engine::Color color = has_failed ? look::danger : i < fixed ? look::ink : look::success;
    const double angle = game->angles()[i], reach = shortest_pin + game->rules().L_L;
    const double x = _Sin(_Rad(angle)) * reach, y = _Cos(_Rad(angle)) * reach;
    const std::string number = _Str(i + 1);

    // A group of its own lets continue_game() take line, head and number away in one go.
    pins.push_back(engine::make_group({disc, 0, 0, 0, 0}));
    const Inside inside(pins.back());
    engine::make_line(_scene_globalScene, {0, 0}, {x, y}, has_failed ? look::danger : look::ink, 2);
    dot((i < fixed ? "bolita_inicial" : "bolita_adicional") + number, x, y, pin_radius, color);
    text("titulito" + number, x, y, 2 * pin_radius, 16, number, {"", true, 11}, look::white,
         engine::Align::center)
        .rotate(-angle);  // upright when its pin points down
}

static void draw_new_pins() {
    while (pins.size() < game->angles().size()) draw_pin();
    // The lines start at the centre, so the hub has to be lifted above them again.
    _To_Front("img_negro");
}

// The lowest one flies first.
static std::string goal_name(int number) { return "bolita_goal" + _Str(number); }
// Ball 1 stands at y 565, ball 2 at 630 and so on, so the highest number is the lowest and flies
// first. All are made anew, and the sensor is then lifted above them so that it still gets the
// touches.
static void draw_waiting_pins() {
    constexpr double top = 500, step = 65;
    _Remove("img_bolita_goal*");
    for (int number = 1; number <= game->waiting(); ++number)
        dot(goal_name(number), disc_x, top + step * number, goal_radius, look::success);
    _To_Front("img_sensor");
}

static void show_seconds() {
    _Text("label_counter", game->rules().t_r == 0 ? "" : _Str(game->seconds_left()));
}
static void show_score() { _Text("label_score3", coins_to_read(coins())); }

// ---- effects of the disc

static void let_grow() {
    // This runs in every frame; without the check a new transition would start each time.
    if (is_shown_large == game->is_large()) return;
    is_shown_large = game->is_large();
    const double scale = is_shown_large ? 1.5 : 1;
    _Transition(disc, "pin_circle", "scaleTo", {.time = 500, .x_scale = scale, .y_scale = scale});
}
static void let_fade() {
    if (is_shown_faded == game->is_faded()) return;
    is_shown_faded = game->is_faded();
    _Transition(disc, "pin_circle", is_shown_faded ? "fadeOut" : "fadeIn", {.time = 500});
}

static void remove_effects() {
    for (const char* effect : {"fast", "stars", "smoke"}) _Remove(effect);
}

// ---- a level

static void start_level(int level) {
    // The game comes first, because everything drawn below reads it. Transitions are cancelled
    // before their disc goes, and the pins, being parts of the disc, are only forgotten after it
    // is removed.
    game.emplace(level);
    shown_state = game->state();
    is_shown_large = is_shown_faded = false;
    _Transition_Cancel("pin_circle");
    remove_effects();
    disc.remove();
    pins.clear();
    disc = engine::make_group({_scene_globalScene, disc_x, disc_y, 0, 0});
    engine::keep_direction(disc);
    {
        const Inside inside(disc);
        dot("negro", 0, 0, hub_radius, look::ink);
    }
    _Text("label_centro", _Str(game->level()));
    // The label was made once in create(), so each new disc would cover it.
    _To_Front("label_centro");
    draw_new_pins();
    draw_waiting_pins();
    show_seconds();
    show_score();
    _Visible("button_retry", false);
    _Visible("button_home", false);
}

// The next level and its coins belong to the user at this moment, whatever he does next.
static void level_cleared() {
    // Clearing level 1 pays 2 * 20,000 = 40,000 coins. After level 9999 `next` is 10000, which
    // keep_level() and PinGame both bring back to 9999, so the last level is played again.
    constexpr int64_t coins_of_level = 20'000;
    const int next = game->level() + 1;
    keep_level(next);
    add_coins(next * coins_of_level);
    show_score();
    _Create_Emitter("stars", _Get_Parameters("stars"), disc_x, disc_y);
    // form61_leave() cancels this timer; level and coins are stored before it starts, so leaving
    // during the three seconds loses neither.
    next_level_timer = _Timer_Create(3000, [next] { start_level(next); });
}

static void do_game_over() {
    if (game->has_collided()) _Create_Emitter("smoke", _Get_Parameters("smoke"), disc_x, disc_y);
    // Brings back the ball that was launched in vain: its picture has flown off, but the game
    // still counts it as waiting. The buttons are lifted afterwards, since this call puts the
    // sensor in front.
    draw_waiting_pins();
    for (const char* choice : {"button_retry", "button_home"}) {
        _Visible(choice, true);
        _To_Front(choice);
    }
}

// A launch is drawn by img_sensor_ended_touch(), so only what ends a flight or a game is handled
// here. New pins are drawn before the states are told apart, because a pin may land in the very
// frame in which the time runs out.
static void show_state() {
    if (shown_state == game->state()) return;
    shown_state = game->state();
    if (shown_state == PinGame::State::in_flight) return;
    _Remove("fast");
    draw_new_pins();
    if (shown_state == PinGame::State::ready) return;
    _Transition_Cancel("pin_circle");
    // The cancelled fade may have stopped halfway and would leave the disc pale.
    _Alpha(disc, 1);
    if (shown_state == PinGame::State::cleared) return level_cleared();
    do_game_over();
}

static void timercode_rotate_everything_timer_listener() {
    constexpr double longest_frame_ms = 100;  // the app has been away for more
    // After three seconds away only 100 ms are played, so the disc doesn't leap and the time limit
    // isn't used up unseen.
    const double now = _Timer(), passed = std::min(now - std::exchange(last_frame, now), longest_frame_ms);
    if (!game) return;
    // The disc is turned to the new rotation before show_state() adds a landed pin, so the pin
    // appears pointing down, where it struck.
    game->pass(passed);
    disc.rotate(game->rotation());
    let_grow();
    let_fade();
    show_seconds();
    show_state();
}

static void img_sensor_ended_touch() {
    if (game->state() != PinGame::State::ready) return;
    // The number of waiting pins is also the name of the lowest ball; it falls only when the pin
    // lands.
    const std::string pin = "img_" + goal_name(game->waiting());
    game->launch();
    shown_state = game->state();
    _Create_Emitter("fast", _Get_Parameters("fast"), disc_x, _Get_Y(pin));
    // Lasts exactly as long as the game's own flight, so the ball reaches the hub when land()
    // decides.
    const Transition flight{
        .x = disc_x, .y = disc_y, .time = PinGame::flight_ms, .x_scale = 0.1, .y_scale = 0.1};
    _Transition("fast", "pin_circle", "moveTo", flight);
    _Transition(pin, "pin_circle", "moveTo scaleTo fadeOut", flight);
}

// ---- one more try

static void continue_game() {
    _Try_to_Display_Banner();
    game->go_on();
    shown_state = game->state();
    // After a collision go_on() has dropped the last angle, and its drawing must follow. When the
    // time had run out no angle was dropped, and the loop does nothing.
    while (pins.size() > game->angles().size()) {
        pins.back().remove();
        pins.pop_back();
    }
    _Remove("smoke");
    draw_waiting_pins();
    _Visible("button_retry", false);
    _Visible("button_home", false);
}
static void no_vio_ad() {
    _Try_to_Display_Banner();
    _Msgbox(_Word("Fallaste"), _Word("No viste el Ad, no ganaste nada"));
}
static void trata_de_nuevo_ad() {
    _Try_to_Display_Banner();
    _Msgbox(_Word("No hay Ad"), _Word("No tengo mas Ads que mostrarte por el momento, trata de nuevo !"));
}
// Of the three outcomes only continue_game() reopens the game; the other two show a message and
// leave the buttons for another try.
static void button_retry_onRelease() { _Admob_Rewarded(trata_de_nuevo_ad, continue_game, no_vio_ad); }

static void button_home_onRelease() { _Goto(screens::disc_menu, "slideRight", 250); }

// ---- the screen

static void create() {
    icon("cancel_game", look::margin + 24, 52, 50, "Other_Icons/cancel.png", button_home_onRelease);
    text("counter", look::width - look::margin, 52, 80, 40, "", look::title, look::ink, engine::Align::right);
    text("centro", disc_x, disc_y, 2 * hub_radius, 28, "", look::heading, look::white, engine::Align::center);
    const Object sensor = engine::make_group({_scene_globalScene, disc_x, 650, look::width, 380});
    on_tap(entered(true, "img_", "sensor", sensor), img_sensor_ended_touch);
    constexpr double choices_y = 880, half = (look::inner_width - 12) / 2;
    button("home", look::margin + half / 2, choices_y, half, _Word("Home"), button_home_onRelease,
           ButtonRole::outlined);
    button("retry", look::width - look::margin - half / 2, choices_y, half, _Word("Try again"),
           button_retry_onRelease);
    {
        const Inside inside(card("score", look::center, 968, look::inner_width, 88));
        picture("score_coin", 52, 44, 48, 48, "Casino_Slots/gold_coin.png");
        text("score3", look::inner_width - 24, 44, look::inner_width - 120, 40, "0", {"", true, 32},
             look::ink, engine::Align::right);
    }
    screen_timer(frame_ms, timercode_rotate_everything_timer_listener);
}

static void form61_Portrait_scene_beforeLoad() {
    // Without this the first frame would count the time since the last visit, up to the 100 ms
    // limit.
    last_frame = _Timer();
    start_level(current_level());
}

// With the game gone, a frame that still comes does nothing, and no level can start on a screen
// that was left.
static void form61_leave() {
    game.reset();
    _Timer_Cancel(next_level_timer);
    _Transition_Cancel("pin_circle");
    remove_effects();
}

static const Screen screen{{.number = 61,
                            .create = create,
                            .before_load = form61_Portrait_scene_beforeLoad,
                            .back = button_home_onRelease,
                            .leave = form61_leave}};

}  // namespace app::disc_game_screen

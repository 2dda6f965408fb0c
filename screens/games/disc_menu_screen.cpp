// The menu of the disc game: the level that the user has reached, and the way into it.
#include "app/platform/runtime.h"
#include "screens/games/coins.h"
#include "screens/games/disc_game.h"

namespace app::disc_menu_screen {

constexpr double disc_y = 330, score_y = 968;

static void show_level() { _Text("label_titulo_boton", _Word("Level") + " " + _Str(current_level())); }

// Runs twice on a visit: before_load calls it for the coins at hand, and ask_for_coins gets it as
// its callback to show them again.
static void show_balance() { _Text("label_score2", coins_to_read(coins())); }

// While coins_can_be_played() is false the tap does nothing here: the screen stays, with no
// message from this handler.
static void button_5152914_onRelease() {
    if (coins_can_be_played()) _Goto(screens::disc_game, "slideLeft", 250);
}

// Handed to ask() as on_yes. The level is kept first, since show_level reads it back through
// current_level().
static void do_reset() {
    keep_level(1);
    show_level();
}

// The same condition as for GO comes before the question, so the level cannot be reset from here
// while the coins cannot be played.
static void button_reset_level_onRelease() {
    if (!coins_can_be_played()) return;
    ask(_Word("Are you sure to reset to Level 1"),
        {.title = _Word("Reset Level"), .yes = _Word("Yes"), .on_yes = do_reset, .no = _Word("No")});
}

static void img_close_pin_circle_ended_touch() { _Goto(screens::home); }

static void create() {
    text("2072392", look::center, 136, look::inner_width, 44, _Word("Pin Circle"), {"", true, 36}, look::ink,
         engine::Align::center);
    icon("close_pin_circle", look::width - look::margin - 24, 52, 50, "Other_Icons/cancel.png",
         img_close_pin_circle_ended_touch);
    picture("pin_circle", look::center, disc_y, 240, 240, "Games/disc.png");
    // Made empty: show_level writes the level into it as "label_titulo_boton", the name given here
    // with "label_" before it.
    text("titulo_boton", look::center, 520, look::inner_width, 32, "", look::title, look::ink,
         engine::Align::center);
    button("5152914", 592, _Word("GO"), button_5152914_onRelease);
    button("reset_level", 660, _Word("Reset Level"), button_reset_level_onRelease, ButtonRole::outlined);
    // From here on the positions count within the card, so 44 is the middle of its height of 88.
    const Inside inside(card("score", look::center, score_y, look::inner_width, 88));
    picture("score_coin", 52, 44, 48, 48, "Casino_Slots/gold_coin.png");
    text("score2", look::inner_width - 24, 44, look::inner_width - 120, 40, "0", {"", true, 32}, look::ink,
         engine::Align::right);
}

static void form60_Portrait_scene_beforeLoad() {
    // Made anew on each visit and removed by .leave under the same name; the two names must stay
    // alike.
    _Create_Emitter("humo", _Get_Parameters("smoke"), look::center, disc_y);
    show_level();
    show_balance();
    ask_for_coins(show_balance);
}

static const Screen screen{{.number = 60,
                            .create = create,
                            .before_load = form60_Portrait_scene_beforeLoad,
                            .back = img_close_pin_circle_ended_touch,
                            .leave = [] { _Remove("humo"); }}};

}  // namespace app::disc_menu_screen

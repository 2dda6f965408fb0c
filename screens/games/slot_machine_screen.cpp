// The slot machine. A spin is booked whole before the reels run, and the screen only tells the story of it. A
// user who leaves in the middle has won all the same.
#include <cstdint>

#include "app/platform/runtime.h"
#include "engine/animation.h"
#include "screens/games/coins.h"
#include "screens/games/slot_machine.h"

namespace app::slot_machine_screen {

// Centres of the cells: the reels stand at x 66, 153, 240, 327 and 414, the rows at y 473, 543 and
// 613. Pictures start at above_window, 127 above row 1.
constexpr double reel_x = 66, reel_step = 87, row_y = 473, row_step = 70, above_window = 346;
constexpr double coin_y = 234, prize_y = 320, figures_y = 752, bets_y = 838, spin_y = 902, total_y = 978;

static Object reels, resting, lines;  // `resting` is what the last spin has left
static Chances chances(0);
// In steps from 1 to most_bet. "Bet one" goes round: 3 becomes 4, and 10 becomes 1 again.
static int bet_amount = 1;
static bool sound_slots = true;
static Sound reels_sound = 0, prize_sound = 0;
// One timer for each stage that may still be pending; whoever clears a stage cancels its timer
// first.
static Timer draw_prize_timer = 0, check_timer = 0, fade_timer = 0;

static double cell_x(int reel) { return reel_x + reel_step * (reel - 1); }
static double cell_y(int row) { return row_y + row_step * (row - 1); }

// ---- figures

static void show_total(int64_t total = coins()) {
    _Text("label_total_credits", thousands_to_read(total));
    _Text("label_current_coins3", coins_to_read(total));
}

static void show_bet(int steps) {
    bet_amount = steps;
    // A step is worth coins_of_bet, 10'000 coins, so 3 steps read "30 k". The two must change
    // together.
    _Text("label_bet_amount", _Str(steps * 10) + " k");
}

// The pattern reaches the four keys made by key(), whose names start with "slots_". A new key with
// such a name is locked during a spin too.
static void let_play(bool may) { _Enabled("button_slots_*", may); }

static void hide_prize() {
    // Without this, a count that is still running would go on writing into the label and call its
    // follow-up at the end.
    _Timer_Cancel(draw_prize_timer);
    _Remove("stars");
    _Text("label_winner_paid", "0");
    _Visible("img_gold_coin", false);
    _Visible("label_prize_amount", false);
}

// ---- lines over the reels

static void remove_all_slot_lines() {
    // Timer and fade go before the lines do. A timer left over from earlier lines would otherwise
    // remove those drawn next.
    _Timer_Cancel(fade_timer);
    _Transition_Cancel("slot_lines");
    _Remove("line_slot_line*");
}

static void Draw_Single_Line(int number) {
    const Inside inside(lines);
    // The added 0.2 keeps the random colours from getting too dark on the blue, and min holds them
    // at 1.
    const auto light = [] { return std::min(1.0, _Rnd() + 0.2); };
    const double red = light(), green = light(), blue = light();
    const double shift = 0.8 * number - 10;  // lines through the same cells stay apart
    const PayLine& rows = pay_lines[size_t(number - 1)];
    // Four pieces join the five reels, each from its own cell to that of the next reel. All names
    // start with "slot_line", which the patterns for fading and removing rely on.
    for (int reel = 1; reel < slot_reels; ++reel)
        _Create_Line(true, "slot_line_" + _Str(number) + " " + _Str(reel), cell_x(reel),
                     cell_y(rows[size_t(reel - 1)]) + shift, cell_x(reel + 1),
                     cell_y(rows[size_t(reel)]) + shift, red, green, blue, 0.7, 3);
}

static void delete_slot_lines() {
    _Transition("line_slot_line*", "slot_lines", "fadeOut", {.time = 1500});
    // As long as the fade, so the lines go once they can't be seen. The same variable held the
    // timer that led here, so one cancel covers both phases.
    fade_timer = _Timer_Create(1500, remove_all_slot_lines);
}

static void button_pay_lines_onRelease() {
    // Also takes away the lines of the last win and a pending fade, so a second press starts the
    // three seconds afresh.
    remove_all_slot_lines();
    for (int number = 1; number <= int(pay_lines.size()); ++number) Draw_Single_Line(number);
    fade_timer = _Timer_Create(3000, delete_slot_lines);
}

// ---- what a spin has brought

static void offer_reward(int64_t prize);

// Counts up to the prize. The coins are the user's already.
static void Draw_Prize(int64_t shown, int64_t prize, std::function<void()> then) {
    // Larger prizes take larger steps, or the count would last too long: 100'000'000 is reached in
    // 10 steps, where steps of 10'000 would need 10'000.
    const int64_t step = prize >= 100'000'000  ? 10'000'000
                         : prize >= 10'000'000 ? 1'000'000
                         : prize >= 1'000'000  ? 100'000
                                               : 10'000;
    // Lands exactly on the prize, which the test for equality below needs: 24'000 is shown as
    // 10'000, 20'000, 24'000.
    shown = std::min(shown + step, prize);
    _Text("label_prize_amount", thousands_to_read(shown));
    if (shown == prize) return then();
    // Takes copies of the values and of the follow-up, as this call has ended when the timer
    // fires. If hide_prize() cancels it, the follow-up never runs.
    draw_prize_timer = _Timer_Create(60, [=] { Draw_Prize(shown, prize, then); });
}

static std::string sound_of(int64_t prize) {
    return prize <= 100'000     ? "Kessaro_gentle-mal_62.mp3"
           : prize <= 500'000   ? "Kessaro_game-prize_56.mp3"
           : prize <= 1'000'000 ? "Kessaro_game-prize_39.mp3"
                                : "Kessaro_game-prize_78.mp3";
}

static void hear_prize(int64_t prize) {
    // The new sound is loaded and stored first, then the former one is released, so prize_sound
    // never keeps a handle that has been disposed of.
    _PreLoaded_Dispose(std::exchange(prize_sound, _PreLoaded_Sound_Short(sound_of(prize))));
    _PreLoaded_Play(prize_sound);
}

static void let_stars_fade() {
    _Transition("stars", "stars", "fadeOut", {.time = 1500, .on_complete = [] { _Remove("stars"); }});
}

static void show_prize(int64_t prize, std::function<void()> then) {
    // Stops an earlier count and removes its stars, so that two prizes never write to the same
    // label.
    hide_prize();
    _Create_Emitter("stars", _Get_Parameters("blue_galaxy.json"), look::center, coin_y);
    hear_prize(prize);
    // The coins must be booked before this point, since the total is read from coins() here.
    show_total();
    _Text("label_winner_paid", thousands_to_read(prize));
    _Visible("img_gold_coin", true);
    _Visible("label_prize_amount", true);
    // The stars and the follow-up wait for the end of the count, not for that of the sound.
    Draw_Prize(0, prize, [then = std::move(then)] {
        let_stars_fade();
        then();
    });
}

static void Check_Rewards(const SlotSpin& spin) {
    // The end of a spin: the keys locked in button_spin_onRelease come back only here, after the
    // prize has been counted up. Every path through Check_Winnings has to arrive here.
    let_play(true);
    if (const int64_t prize = spin.reward()) offer_reward(prize);
}

static void Check_Winnings(const SlotSpin& spin) {
    for (const SlotWin& win : spin.wins()) Draw_Single_Line(win.line);
    // The follow-up keeps its own copy of the spin, because it runs after this call has returned.
    // An advert is thus offered only once the win has been shown.
    if (spin.won() > 0) return show_prize(spin.won(), [spin] { Check_Rewards(spin); });
    Check_Rewards(spin);
}

// ---- three presents anywhere on the reels

static void continue_game2(int64_t prize) {
    _Try_to_Display_Banner();
    // Unlike the win of a spin, this prize is booked only now, after the advert. It comes before
    // show_prize(), which shows the new total.
    add_coins(prize);
    // Nothing is left to follow, as Check_Rewards has already given the keys back.
    show_prize(prize, [] {});
}
static void no_vio_ad2() {
    _Try_to_Display_Banner();
    _Msgbox(_Word("No lo viste completo"),
            _Word("Solo te puedo recompensar si lo ves en su totalidad, trata de nuevo !"));
}
static void trata_de_nuevo_ad2() {
    _Try_to_Display_Banner();
    _Msgbox(_Word("No hay Ad"), _Word("No tengo mas Ads que mostrarte por el momento, trata de nuevo !"));
}

static void offer_reward(int64_t prize) {
    // The prize is copied along through the question and the advert, both of which outlive this
    // call.
    const auto watch = [prize] {
        _Admob_Rewarded(
            trata_de_nuevo_ad2, [prize] { continue_game2(prize); }, no_vio_ad2);
    };
    ask(_Word(
            "You can receive a Reward or {amount} coins, if you watch a Reward Ad. Do you want to continue ?",
            {{"amount", coins_to_read(prize)}}),
        {.yes = _Word("Yes"), .on_yes = watch, .no = _Word("No")});
}

// ---- a spin

static Object layer(const Object& holder) {
    return engine::make_group({holder, 0, 0, look::width, look::height, 0, 0});
}

// So fast that the pictures of a reel follow each other like those on a strip.
constexpr double apart_ms = 50, reel_speed = row_step / apart_ms;

static void roll(const Object& picture, double distance, double delay, std::function<void()> then) {
    engine::animate(picture, "slots",
                    {.by = engine::Point{0, distance},
                     .ms = distance / reel_speed,
                     .delay = delay,
                     .steady = true,
                     .done = std::move(then)});
}

// Into its row, or through the window: row 0.
static void drop_picture(int reel, int place, int symbol, int row) {
    constexpr double through_window = 400;
    const std::string name = "slotimage_" + std::string(1, char('A' + reel - 1)) + _Str(place);
    // Only a wild that stays is animated; one that rushes through has the plain picture of its
    // number.
    const Object fallen = row > 0 && symbol == slot_wild
                              ? _Create_Animation(false, name, "$R_Casino_Slots/Wild_Animated.png",
                                                  cell_x(reel), above_window, 74, 60, 5, 16, 5000, 77)
                              : _Create_Rectangle(false, name, cell_x(reel), above_window, 74, 62,
                                                  "$R_Casino_Slots/" + _Str(symbol) + ".png");
    const double distance = row > 0 ? cell_y(row) - above_window : through_window;
    // The starts are 50 ms apart, which is one row. So the three that stay stop together: on the
    // first reel, place 18 starts at 850 ms for row 3 and place 20 at 950 ms for row 1, and both
    // arrive after about 1041 ms.
    roll(fallen, distance, (place - 1) * apart_ms, [fallen, row] {
        if (row == 0) fallen.remove();
    });
}

static void Run_Slot_Images(const SlotSpin& spin) {
    // Puts a new layer in place of the old one in one step. On the first spin the old layer holds
    // the picture from create().
    const Object last = std::exchange(resting, layer(reels));
    // Rolls out the last result as a whole, four rows down, at the speed of the new pictures, and
    // then removes it with all it holds.
    roll(last, 4 * row_step, 0, [last] { last.remove(); });
    const Inside inside(resting);
    for (int reel = 1; reel <= slot_reels; ++reel) {
        const std::vector<int>& symbols = spin.reels[size_t(reel - 1)];
        const int count = int(symbols.size());
        for (int place = 1; place <= count; ++place) {
            // Matches SlotSpin::symbol, so what is seen is what was paid. With 20 symbols, places
            // 18, 19 and 20 get rows 3, 2 and 1, while place 17 would be row 4 and passes through
            // as 0.
            const int row = count - place + 1;
            drop_picture(reel, place, symbols[size_t(place - 1)], row <= slot_rows ? row : 0);
        }
    }
}

static void button_spin_onRelease() {
    if (!coins_can_be_played()) return;
    // Drawn before the balance is checked, but a spin that can't be paid is dropped here and
    // nothing has been booked.
    const SlotSpin spin = spin_reels(bet_amount, chances);
    if (spin.cost() > coins())
        return _Msgbox("",
                       _Word("There is not enough balance to bet. Try with a another amountor play another "
                             "game to get more credits. You can also use our services to earn credits."));
    let_play(false);
    // Must come before the booking, after which coins() contains the win. With 100'000 coins and
    // bet 3, the label shows 70'000 while the reels run.
    show_total(coins() - spin.cost());
    // Cost and win in one booking, negative when the win is smaller: a win of 24'000 at a cost of
    // 30'000 books -6'000. Without a win the total shown above is already the final one.
    add_coins(spin.won() - spin.cost());
    hide_prize();
    remove_all_slot_lines();
    Run_Slot_Images(spin);
    if (sound_slots) _PreLoaded_Play(reels_sound);
    // Has to outlast the reels too. The last one starts its 40th picture at 1950 ms and rests at
    // about 2041 ms.
    constexpr double reels_ms = 2250;  // as long as their sound
    // The timer holds a copy of the spin. Cancelling it loses only the show, not the coins.
    check_timer = _Timer_Create(reels_ms, [spin] { Check_Winnings(spin); });
}

// ---- the other buttons

static void button_bet_one_onRelease() { show_bet(bet_amount % most_bet + 1); }
static void button_bet_max_onRelease() { show_bet(most_bet); }

static void hear_reels(bool on) {
    sound_slots = on;
    _Texture("img_sounds_slots", on ? "$R_Speaker.png" : "$R_Speaker_mute.png");
}

static void img_4402032_ended_touch() { _Goto(screens::home); }

// ---- the screen

static void figure(const std::string& name, int place, const std::string& caption) {
    constexpr double width = 138, step = width + 9;
    const double x = look::margin + width / 2 + step * place;
    // The panel is the holder of both texts below, so their positions count from its corner and
    // not from that of the screen.
    const Object panel = engine::make_shape({_scene_globalScene, x, figures_y, width, 64},
                                            {.fill = look::hex(0x06246F), .radius = look::button_radius});
    const Inside inside(panel);
    text(name + "_caption", width / 2, 16, width - 16, 18, caption, look::caption, look::muted_on_dark,
         engine::Align::center);
    text(name, width / 2, 42, width - 12, 26, "0", look::heading, look::white, engine::Align::center);
}

// On the blue ground: the one that goes on is white, the others are outlined.
static void key(const std::string& name, double x, double y, double width, const std::string& caption,
                bool goes_on, std::function<void()> on_release) {
    engine::ButtonLook look = button_look(ButtonRole::filled);
    look.box.fill = goes_on ? look::white : look::clear;
    look.box.border = look.box_pressed.border = look::white;
    look.box.border_width = look.box_pressed.border_width = 1;
    look.is_main = goes_on;
    look.color = goes_on ? look::brand : look::white;
    const engine::Place place{_scene_globalScene, x, y, width, look::button_height};
    // Entered under "button_" and its name, which is how let_play() finds it.
    entered(true, "button_", name,
            engine::make_button(place, caption, look, after_typing(std::move(on_release))));
}

static void create() {
    const Object machine = fixed_layer();
    engine::make_shape({machine, look::center, 543, 440, 240}, {.fill = look::brand_tint});
    // Made before the pictures of the machine and its frame, which thus lie over the reels, while
    // the layer for the lines comes last and lies above both.
    reels = layer(machine);
    resting = layer(reels);
    {
        const Inside inside(resting);
        // Something to look at before the first spin, which then rolls it out like any other
        // result.
        picture("background_slots", look::center, 543, 428, 214, "Casino_Slots/default_slots.png");
    }
    {
        const Inside inside(machine);
        picture("4121373", look::center, look::height / 2, look::width, look::height,
                "Casino_Slots/Slots.png");
        picture("slots_frame", look::center, 543, 460, 310, "Casino_Slots/Frame.png");
        picture("slots_stars", look::center, coin_y, 240, 100, "Casino_Slots/Stars.png");
    }
    lines = layer(machine);

    icon("sounds_slots", look::margin + 24, 52, 50, "Speaker.png", [] { hear_reels(!sound_slots); });
    icon("4402032", look::width - look::margin - 24, 52, 50, "Other_Icons/cancel.png",
         img_4402032_ended_touch);
    text("30lines", look::center, 52, 260, 28, _Word("30 Different Lines"), look::heading, look::white,
         engine::Align::center);
    picture("gold_coin", look::center, coin_y, 96, 96, "Casino_Slots/gold_coin.png");
    text("prize_amount", look::center, prize_y, look::inner_width, 56, "0", {"", true, 44}, look::white,
         engine::Align::center);

    figure("winner_paid", 0, _Word("Won"));
    figure("total_credits", 1, _Word("Coins"));
    figure("bet_amount", 2, _Word("Bet"));
    // The same measures as in figure(), so each key stands below a figure. A change there belongs
    // here as well.
    constexpr double width = 138, step = width + 9, first = look::margin + width / 2;
    key("slots_pay_lines", first, bets_y, width, _Word("Lines"), false, button_pay_lines_onRelease);
    key("slots_bet_one", first + step, bets_y, width, _Word("Bet one"), false, button_bet_one_onRelease);
    key("slots_bet_max", first + 2 * step, bets_y, width, _Word("Bet max"), false, button_bet_max_onRelease);
    key("slots_spin", look::center, spin_y, look::inner_width, _Word("Spin"), true, button_spin_onRelease);
    text("current_coins3", look::center, total_y, look::inner_width, 32, "", look::title, look::white,
         engine::Align::center);
}

static void form70_Portrait_scene_beforeLoad() {
    // A fresh seed for every visit, in place of the 0 from the start of the program.
    chances = Chances(_Timer());
    reels_sound = _PreLoaded_Sound_Short("Kessaro_slot-machi_21.mp3");
    show_bet(1);
    hear_reels(true);
    hide_prize();
    let_play(true);
    show_total();
    // The total above is what is known at once; it is shown again when the answer about the coins
    // is there.
    ask_for_coins([] { show_total(); });
}

static void form70_leave() {
    // Comes first: otherwise Check_Winnings would still run after the user has left, draw lines
    // and load a prize sound that nobody releases.
    _Timer_Cancel(check_timer);
    // Each handle becomes 0 as it is released. The reels' sound is loaded again at the next visit.
    for (Sound* sound : {&reels_sound, &prize_sound}) _PreLoaded_Dispose(std::exchange(*sound, 0));
    hide_prize();
    remove_all_slot_lines();
}

static const Screen screen{{.number = 70,
                            .create = create,
                            .before_load = form70_Portrait_scene_beforeLoad,
                            .back = img_4402032_ended_touch,
                            .leave = form70_leave,
                            .background = look::brand_pressed}};

}  // namespace app::slot_machine_screen

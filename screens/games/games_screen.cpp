// The way in to the games: what the user's coins are worth trying, under a rain of more of them.
#include "app/platform/runtime.h"
#include "screens/games/coins.h"

namespace app::games_screen {

constexpr int most_coins = 50;
// Coins start 50 above the screen and count as fallen 100 below it, so they come and go out of
// sight.
constexpr double card_y = 346, card_height = 148, tile_y = 544, rain_top = -50,
                 rain_bottom = look::height + 100, music_channel = 1, music_volume = 0.15;

static Object rain;
// The slot of the newest coin, 1 to most_coins; 0 before the first coin of a visit.
static int nCoin = 0;
static bool sound_active = true;
// 0 means that no music is loaded, which play_music checks before it plays.
static Sound Music_Background = 0;

// ---- the rain: each new coin takes the place of the one that fell fifty coins ago

static std::string coin_name(int slot) { return "Coins_" + _Str(slot); }

// Goes through the slots by name, as no coin objects are kept. The name given to _Create_Animation
// is found again with "img_" before it.
static void remove_fallen_coins() {
    for (int slot = 1; slot <= most_coins; ++slot)
        if (const std::string coin = "img_" + coin_name(slot); _Get_Y(coin) > rain_bottom) _Remove(coin);
}

static void timercode_generate_coins_timer_listener() {
    remove_fallen_coins();
    // Goes round from 1 to 50: 0 gives 1, 49 gives 50, and 50 gives 1 again. By then
    // remove_fallen_coins has been through the slots, so a coin that has dropped out of sight has
    // freed its name.
    nCoin = nCoin % most_coins + 1;
    const Inside inside(rain);
    constexpr int turns = 3;  // until it has landed; then it shows its face
    const Object coin =
        _Create_Animation(true, coin_name(nCoin), "$R_Coin.png", look::center + _Rnd_Between(-200, 200),
                          rain_top, 0, 0, 6, 2, 1000, 6, 1, 0, turns, "backward");
    _Image_Physics(coin, "dynamic", false, 0.3, 0, 0, 5, false, 1, 2);
}

// ---- the balance

static void show_balance() {
    // Also the callback of ask_for_coins. If the balance is still awaited when it runs, the number
    // stays hidden, and only the line to reload it shows, so that the user can try again.
    _Visible("label_wait_for_coins_balance", false);
    const bool is_known = !Waiting_for_coins_balance;
    if (is_known) _Text("label_coins_balance", coins_to_read(coins()));
    _Visible("label_b_title2", is_known);
    _Visible("label_coins_balance", is_known);
    _Visible("label_reload_coins_balance", true);
}

// Puts the card into its waiting state and asks again. The labels change before the request: were
// they changed after it, an answer given at once would be hidden again.
static void Try_Again_App_coins() {
    for (const char* part : {"label_b_title2", "label_coins_balance", "label_reload_coins_balance"})
        _Visible(part, false);
    _Visible("label_wait_for_coins_balance", true);
    ask_for_coins(show_balance);
}

// ---- ways out

static void go_to_game(const std::string& game) {
    // Both tiles come through here, so neither game opens while coins_can_be_played() is false.
    if (coins_can_be_played()) _Goto(game);
}

static void button_9096739_onRelease() { go_to_game(screens::disc_menu); }
static void button_3635862_onRelease() { go_to_game(screens::slot_machine); }
static void img_close_game_ended_touch() { _Goto(screens::home); }

static void form26_leave() {
    // The handle is set to 0 before the sound is disposed of, as the argument is evaluated first.
    // Should play_music be called back during or after that, it finds 0 and does not start the
    // music again.
    _PreLoaded_Dispose(std::exchange(Music_Background, 0));
    // The tag is the one under which before_load starts the blinking of the title.
    _Transition_Cancel("move_tit_game");
    _Remove("stars");
    // The pattern takes the coins of the rain by their common prefix, whatever their slots.
    _Remove("img_Coins_*");
}

// ---- sound

static void hear_music() {
    // Muting sets the volume to 0 and does not stop the channel, so the sound can come back
    // without loading or starting the music again.
    _PreLoaded_Volume(music_channel, sound_active ? music_volume : 0);
    _Texture("img_sound_mute", sound_active ? "$R_Speaker.png" : "$R_Speaker_mute.png");
}

static void img_sound_mute_ended_touch() {
    sound_active = !sound_active;
    hear_music();
}

// Hands itself on as the callback of the channel, so that the music can be started again from
// there. The volume is set after each start, which keeps a muted screen silent; with no music
// loaded, the speaker picture is still brought up to date.
static void play_music() {
    if (Music_Background) _PreLoaded_Play_In_Channel(Music_Background, music_channel, play_music);
    hear_music();
}

// ---- the screen

struct Game {
    // `button` names both the card and its button, and `label` names the text that shows
    // `promise`. Caption and promise stand here untranslated, since the table is constexpr;
    // create_tile passes them through _Word.
    const char *button, *caption, *picture, *label, *promise;
    double x;
    void (*play)();
};
constexpr double tile_width = (look::inner_width - 2 * look::gap) / 2, tile_height = 212;
constexpr Game games[] = {{"9096739", "Dots", "Games/pin_circle.png", "6528952", "Free Coins Here",
                           look::margin + tile_width / 2, button_9096739_onRelease},
                          {"3635862", "Casino", "Games/slots.png", "3797203", "Multiply Coins Here",
                           look::width - look::margin - tile_width / 2, button_3635862_onRelease}};

// The card and the button in it get the same `play`, so a tap on either opens the game. Positions
// count within the card, whose middle is tile_width / 2.
static void create_tile(const Game& game) {
    const Inside inside(card(game.button, game.x, tile_y, tile_width, tile_height, game.play));
    constexpr double middle = tile_width / 2;
    picture(game.button + std::string("_picture"), middle, 52, 72, 72, game.picture);
    text(game.label, middle, 112, tile_width - 16, 20, _Word(game.promise), look::caption, look::muted,
         engine::Align::center);
    button(game.button, middle, 164, tile_width - 32, _Word(game.caption), game.play, ButtonRole::tinted);
}

static void create() {
    // Must exist before the timer first fires, as each new coin is put into this group.
    rain = engine::make_group({_scene_globalScene, 0, 0, look::width, look::height, 0, 0});
    text("6662861", look::center, 52, 260, 28, _Word("Play to Earn"), look::heading, look::white,
         engine::Align::center);
    icon("sound_mute", look::margin + 24, 52, 50, "Speaker.png", img_sound_mute_ended_touch);
    icon("close_game", look::width - look::margin - 24, 52, 50, "Other_Icons/cancel.png",
         img_close_game_ended_touch);
    text("tit_game", look::center, 136, look::inner_width, 40, _Word("Seek your fortune"), {"", true, 32},
         look::white, engine::Align::center);
    paragraph(
        "8082891", 212, 72,
        _Word("Play games, collect tickets and win real money prizes. Up to $ 1000 USD every month. The "
              "more people joins the more money will giveaway."),
        look::muted_on_dark);
    {
        // Holds until the end of this block, so the tiles made after it are placed on the screen
        // again and not in the card.
        const Inside inside(card("coins", look::center, card_y, look::inner_width, card_height));
        constexpr double middle = look::inner_width / 2;
        text("b_title2", middle, 30, 200, 20, _Word("Coins"), look::caption, look::muted,
             engine::Align::center);
        text("coins_balance", middle, 66, look::inner_width - 32, 48, "0", {"", true, 40}, look::ink,
             engine::Align::center);
        // Lies over the same part of the card as the title, the balance and the reload line. They
        // must therefore show by turns, which show_balance and Try_Again_App_coins see to.
        text("wait_for_coins_balance", middle, card_height / 2, look::inner_width - 32, card_height - 24,
             _Word("Please wait while we recover your current coin balance... to avoid losing your coins, "
                   "please do not play on multiple devices simultaneously and wait for your balance to "
                   "recover before starting."),
             look::caption, look::danger, engine::Align::center);
        const Object reload = text("reload_coins_balance", middle, 120, look::inner_width - 32,
                                   look::touch_size, _Word("Balance incorrect ? Touch here to reload it."),
                                   look::caption, look::danger, engine::Align::center);
        on_tap(reload, Try_Again_App_coins);
    }
    for (const Game& game : games) create_tile(game);
    paragraph("9047961", 740, 48,
              _Word("Sign up for free and you'll find ways to connect and play with others here."),
              look::muted_on_dark);
    picture("icon_money", look::center, 943, 178, 177, "Backgrounds/Money_Play_To_Earn.png");
    // A static body stays where it is while the dynamic coins fall, so they can strike the picture
    // on their way down.
    _Image_Physics("img_icon_money", "static", false, 0.3, 0.2, 0, 0, false, 1, 2);
    // One coin for each call: with fifty slots, the name of the first coin is used again at the
    // fifty-first call.
    screen_timer(1000, timercode_generate_coins_timer_listener);
}

static void form26_Portrait_scene_beforeLoad() {
    Display_Ad_Campaign();
    // form26_leave has removed the coins of the last visit, so the slots start afresh.
    nCoin = 0;
    // Muting lasts for one visit: on the next one the sound is on again.
    sound_active = true;
    _Create_Emitter("stars", _Get_Parameters("blue_galaxy.json"), look::center, 132);
    // Loaded before play_music, which would start nothing with a handle of 0. form26_leave
    // disposes of it, so each visit loads its own.
    Music_Background = _PreLoaded_Sound_Long("Kessaro_gaming-arc_49.mp3");
    play_music();
    // A blink cancelled halfway may have left the title partly faded, so it starts from full
    // opacity.
    _Alpha("label_tit_game", 1);
    _Transition("label_tit_game", "move_tit_game", "blink");
    // Each visit begins with the waiting text and a fresh request, not with the number shown last
    // time.
    Try_Again_App_coins();
}

static const Screen screen{{.number = 26,
                            .create = create,
                            .before_load = form26_Portrait_scene_beforeLoad,
                            .back = img_close_game_ended_touch,
                            .leave = form26_leave,
                            .background = look::ink}};

}  // namespace app::games_screen

/*
 * Plays the draw of a given number, one ball for each digit. Each round builds a new drum, lets
 * the balls tumble, lifts one through the tube, fades the drum out and starts over, until all
 * digits are drawn and on_end is called. The steps start one another by timers and animation ends,
 * and share one state, so only one draw can run at a time.
 */
#include "screens/games/bingo_draw.h"

#include <array>

#include "app/platform/runtime.h"
#include "engine/animation.h"

namespace app {
namespace {

// The animations share this tag, so that end_draw can cancel them together.
constexpr const char* tag = "bingo_draw";
constexpr double drum_x = 240, drum_y = 339, tube_y = 185, drum_size = 260, ball_radius = 25, reach = 73;
constexpr double tumbling_ms = 5000, leg_ms = 750, fade_in_ms = 500, fade_out_ms = 3500,
                 digit_after_ms = 2000;

BingoDraw draw;
Object place, drum;
std::array<Object, 10> balls;
Chances chances(0);
size_t digits_drawn = 0;
int picked = -1;  // the ball that leaves the drum
Timer next_step = 0, digit_shown = 0;

Object part(const char* image, double y, double width, double height) {
    return engine::make_picture({drum, drum_x, y, width, height}, image_path(image));
}

engine::Point somewhere() {
    // Even in a corner of this square a ball stays inside the drum: 73 across and down is about
    // 103 from the middle, and 25 of radius makes 128, under the drum's 130.
    const double x = chances.between(-reach, reach), y = chances.between(-reach, reach);
    return {drum_x + x, drum_y + y};
}

void tumble(int ball) {
    // Each movement starts the next one, except for the picked ball, which would otherwise be
    // pulled off its way to the tube.
    if (ball == picked) return;
    const engine::Point to = somewhere();
    const double rotation = chances.between(0, 360), ms = chances.between(400, 950);
    engine::animate(balls[size_t(ball)], tag,
                    {.to = to, .rotation = rotation, .ms = ms, .done = [ball] { tumble(ball); }});
}

void build_drum();

void fade_drum() {
    // The digit appears 2000 ms into a fade of 3500, before the next drum is built. After the
    // second ball of "0412" the text is "04".
    digit_shown = _Timer_Create(digit_after_ms, [] { draw.on_digit(draw.number.substr(0, digits_drawn)); });
    engine::animate(drum, tag, {.alpha = 0, .ms = fade_out_ms, .done = build_drum});
}

// To the middle of the drum, then up through the tube.
void pick_ball() {
    // Relies on build_drum, which ends the draw when no digit is left.
    const char digit = draw.number[digits_drawn++];
    // A character that isn't a digit lifts ball 0, though the text still shows the character
    // itself.
    picked = digit >= '0' && digit <= '9' ? digit - '0' : 0;
    const Object ball = balls[size_t(picked)];
    const auto rise = [ball] {
        engine::animate(ball, tag, {.to = engine::Point{drum_x, tube_y}, .ms = leg_ms, .done = fade_drum});
    };
    // First sideways at its present height, so that it is under the tube before it rises.
    engine::animate(ball, tag, {.to = engine::Point{drum_x, ball.position().y}, .ms = leg_ms, .done = rise});
}

void build_drum() {
    drum.remove();
    // Checked after the old drum is gone, so the stage is empty when on_end runs.
    if (digits_drawn == draw.number.size()) return draw.on_end();
    drum = engine::make_group({place, 0, 0, look::width, 600, 0, 0});
    part("Bingo/Bingo_Back.png", drum_y, drum_size, drum_size);
    part("Bingo/Bingo_Base.png", drum_y + 89, drum_size, drum_size);
    engine::turn_steadily(part("Bingo/Bingo_Stir.png", drum_y, drum_size, drum_size), 25, 50);
    // Each digit gets a seed of its own: 120 gives 120, 121, 122 and so on, so the drums of one
    // draw don't all start alike.
    chances = Chances(draw.seed + double(digits_drawn));
    // Must be reset before the balls start, or the last picked one would lie still.
    picked = -1;
    for (int ball = 0; ball < int(balls.size()); ++ball) {
        const engine::Point at = somewhere();
        balls[size_t(ball)] = engine::make_picture({drum, at.x, at.y, 2 * ball_radius, 2 * ball_radius},
                                                   image_path("Bingo/Bingo" + _Str(ball) + ".png"));
        balls[size_t(ball)].rotate(chances.between(0, 360));
        tumble(ball);
    }
    // Tube and front are added after the balls to lie over them, and are nearly transparent so the
    // balls show through.
    part("Bingo/Bingo_TopTube.png", tube_y, 90, 85).set_alpha(0.4);
    part("Bingo/Bingo_Front.png", drum_y, drum_size, drum_size).set_alpha(0.1);
    drum.set_alpha(0);
    engine::animate(drum, tag, {.alpha = 1, .ms = fade_in_ms});
    // With 5000 ms of tumbling, two legs of 750 and a fade of 3500, each digit takes about 10
    // seconds.
    next_step = _Timer_Create(tumbling_ms, pick_ball);
}

}  // namespace

void play_draw(const engine::Object& holder, const BingoDraw& wanted) {
    // Ends a running draw before its data is replaced; its timers would otherwise act on the new
    // number.
    end_draw();
    draw = wanted;
    place = holder;
    digits_drawn = 0;
    build_drum();
}

void end_draw() {
    engine::cancel_animations(tag);
    _Timer_Cancel(next_step);
    _Timer_Cancel(digit_shown);
    drum.remove();
}

}  // namespace app

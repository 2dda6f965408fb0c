#pragma once
#include <functional>
#include <string>

#include "engine/object.h"

namespace app {

// Draws a number that is known already, digit by digit: ten balls tumble in a drum until one of them is
// taken out. The same draw looks the same each time.
struct BingoDraw {
    std::string number;
    double seed = 0;
    std::function<void(const std::string& drawn)> on_digit;  // the digits so far
    std::function<void()> on_end;
};
void play_draw(const engine::Object& holder, const BingoDraw&);
// Nothing of it shows or happens any more.
void end_draw();

}  // namespace app

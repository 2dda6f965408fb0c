#pragma once
#include <cstdint>
#include <functional>
#include <string>

// The coins that a user wins and spends in the games: one total, which the server keeps and is told whole.
namespace app {

// From each question for the balance until it is known. Nobody plays meanwhile: see coins_can_be_played().
inline bool Waiting_for_coins_balance = false;

// The total with all that was won and spent here, whether the server has heard of it or not.
int64_t coins();
// Below 0 they are spent. The total is kept on the device until the server has it, through lost requests and
// a restart of the app.
void add_coins(int64_t change);

// Asks the server for the total, after it has what it still lacks. `on_answer` hears of each attempt: while
// Waiting_for_coins_balance is still true, the next one follows by itself as long as the visit lasts.
void ask_for_coins(std::function<void()> on_answer);
// False, and the user is told, while the balance isn't known.
bool coins_can_be_played();

// "2,500,000"
std::string coins_to_read(int64_t coins);
// In thousands: "2,500 K"
std::string thousands_to_read(int64_t coins);

}  // namespace app

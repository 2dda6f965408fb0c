#pragma once
#include <string>

// A driver's time online with one vehicle. Whatever the server hears about a shift acts on that one alone: it
// may come late, after he has begun the next one, also on another phone.
namespace app {

void begin_shift();   // his phone tells the server with its next words
std::string shift();  // its code, also once it has ended; "": none since the app has started
void end_shift();     // the server hears of it however long that takes

}  // namespace app

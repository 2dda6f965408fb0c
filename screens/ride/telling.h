#pragma once
#include <string>

#include "screens/ride/trip_words.h"

// What a phone does when a trip has gone on. That depends on nothing but what its user has been told, how the
// trip stands now, and where he is.
namespace app {

struct Reader {
    bool sees_it = false;           // a screen of the trip shows
    bool is_charging = false;       // and it is the last one
    bool waits_for_server = false;  // for what he has touched there
    bool is_busy = false;           // nothing leads him away from what he does
    bool is_new = false;            // this phone has told him nothing yet
};

struct Telling {
    Step known;              // to him, from now on
    bool is_change = false;  // what he was told before is old

    enum class Screen { stays, follows, closes } screen = Screen::stays;  // the one that shows the trip

    // A card shows on any screen, for some seconds or until he has read it.
    enum class Way { in_passing, card, card_until_read, lead } way = Way::in_passing;
    std::string text = "";  // "": he needs no word of it
};
Telling telling_of(const Trip& now, Step known, const Reader&);

}  // namespace app

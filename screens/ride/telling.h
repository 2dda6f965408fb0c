#pragma once
#include <string>

#include "screens/ride/trip.h"

// What people are told of a trip, and what their phones do when it has gone on. The reader may be its
// passenger, the store that sends it, the customer who waits for it, or its driver.
namespace app {

// How far a trip has come, as far as anybody is told.
enum class Step { none, searching, coming, arrived, started, at_door, ended, over, cancelled };
// `before`: what he knows. A car that has arrived is there until it has clearly left. `at_door`: only for who
// waits there for what a store sends him.
Step step_of(const Trip&, Step before);
std::string words_of(const Trip&, Step);  // "" where he needs none
bool waits_for_reader(Step);              // the driver does
// Which trip it is, for who may look at another one: its driver, his plate and where it leads.
std::string lines_about(const Trip&);

// Where he is when his phone hears of it.
struct Reader {
    bool sees_it = false;           // a screen of the trip shows
    bool is_charging = false;       // and it is the last one
    bool is_away = false;           // his phone is in his pocket
    bool waits_for_server = false;  // for what he has touched there
    bool is_busy = false;           // nothing leads him away from what he does
    bool is_new = false;            // this phone has told him nothing yet
};

struct Telling {
    Step known;                                                     // to him, from now on
    bool is_change = false;                                         // what he was told before is old
    enum class View { stays, follows, closes } view = View::stays;  // the one that shows the trip
    // A card shows on any screen, for some seconds or until he has read it.
    enum class Way { in_passing, card, card_until_read, lead } way = Way::in_passing;
    std::string text = "";  // "": nothing is told
};
// It depends on nothing else.
Telling telling_of(const Trip& now, Step known, const Reader&);

// Of a trip whose payer finds another method than she knows: her card was refused. "" where nothing has
// changed.
std::string words_of_payment(const Trip& known, const Trip& now);
std::string words_of_method(const std::string& payment);

// Why somebody pays for a cancelled trip, also once it stands in his wallet.
struct CancellationFee {
    bool by_driver = false;    // he has cancelled it
    bool driver_pays = false;  // or its passenger
    bool to_driver = false;    // the reader is the driver
};
std::string reason_of(const CancellationFee&);

}  // namespace app

// Events: with a raffle, promotional, or those at which winners are announced, as `_Event_Type` says.
#include "app/platform/runtime.h"
#include "screens/games/raffles.h"
#include "screens/wallet/ticket_purchase.h"

namespace app::events_screen {

static RaffleList events;

// Any type other than 1 and 2, 0 included, gets the title of the winners' events.
static std::string title_of_kind() {
    return _Event_Type == 1   ? _Word("Events with Raffles")
           : _Event_Type == 2 ? _Word("Promotional Events")
                              : _Word("Events to announce winners");
}

static void create() {
    // The list keeps the address of Ultima_Seleccion_Evento and writes the chosen tab into it, so
    // it must be a variable that outlives the list.
    events.create("eventos", Ultima_Seleccion_Evento, [] { _Goto(screens::home); });
}

static void form52_Portrait_scene_beforeLoad() {
    Display_Ad_Campaign();
    // _Event_Type is read here and not set, so it must hold the wanted kind before this screen is
    // entered. The list filters its rows by it too.
    events.renew(
        title_of_kind(),
        _Event_Type == 1
            ? _Word("To buy tickets, select the event. The more tickets you buy the more chances to win.")
            : _Word("You dont need tickets for these events, just come and be a part of our community."));
}

static const Screen screen{
    {.number = 52, .create = create, .before_load = form52_Portrait_scene_beforeLoad, .back = [] {
         _Goto(screens::account);
     }}};

}  // namespace app::events_screen

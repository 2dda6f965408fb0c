// The raffles of the user's area: those whose tickets are on sale, and those that are over.
#include "app/platform/runtime.h"
#include "screens/games/raffles.h"
#include "screens/wallet/ticket_purchase.h"

namespace app::raffles_screen {

static RaffleList raffles;

static void img_back_sorteos_ended_touch() { _Goto(screens::home); }

static void create() { raffles.create("sorteos", Ultima_Seleccion_Sorteo, img_back_sorteos_ended_touch); }

static void form51_Portrait_scene_beforeLoad() {
    Display_Ad_Campaign();
    _Event_Type = 0;
    raffles.renew(_Word("Raffles"),
                  _Word("To buy tickets, select the raffle. The more tickets you buy the more "
                        "chances to win."));
}

static const Screen screen{{.number = 51,
                            .create = create,
                            .before_load = form51_Portrait_scene_beforeLoad,
                            .back = img_back_sorteos_ended_touch}};

}  // namespace app::raffles_screen

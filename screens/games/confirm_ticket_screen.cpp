// The last look at a ticket before it is paid.
#include "app/platform/runtime.h"
#include "screens/games/raffles.h"
#include "screens/wallet/ticket_purchase.h"

namespace app::confirm_ticket_screen {

// The flag must be set before the change of screen, since place_number() reads it there to show
// the same number again.
static void img_back_to_ticket_selection_ended_touch() {
    steps_back_to_ticket = true;
    _Goto(screens::choose_ticket);
}

// The pay screen is handed its order through these two globals, so both are set before it opens.
static void complete_purchase() {
    _Pay_For_Tickets = true;
    _Pay_For_Tickets_Amount = _Int(_Val(Sorteo_Precio));
    _Goto(screens::pay);
}

// The intro is created empty; form54_Portrait_scene_beforeLoad() writes the number into its label
// on each visit, as the user may come back with another ticket.
static void create() {
    band_head("back_to_ticket_selection", _Word("Confirm Purchase"));
    page_intro("tiquete_seleccionado", 40, "", look::title, look::brand);
    button("complete_purchase", 190, _Word("Complete your Purchase"), complete_purchase);
}

static void form54_Portrait_scene_beforeLoad() {
    _Text("label_tiquete_seleccionado", captioned(_Word("Ticket Number"), _Selected_Boleto_Number));
    _Remove("_group_raffle_to_pay");
    _Active_Display("raffle_to_pay", 0, 0, look::width, look::height);
    draw_raffle(chosen_raffle(), 242);
    _Active_Display("main");
    _Create_Floating_Tabbar(0);
}

static const Screen screen{{.number = 54,
                            .create = create,
                            .before_load = form54_Portrait_scene_beforeLoad,
                            .back = img_back_to_ticket_selection_ended_touch}};

}  // namespace app::confirm_ticket_screen

// The tickets with which the user may still win.
#include "app/platform/runtime.h"
#include "my_tickets_screen.sql.h"
#include "screens/games/raffles.h"

namespace app::my_tickets_screen {

static Response Resp_My_Tickets{"Resp_My_Tickets"};
static ServerList tickets;

static void table_my_active_tickets_onRowRender(const Row& ticket) {
    // TIPO_VENTA_LOTE comes first and is shown as it stands. Only when it is empty does the
    // payment method take its place, passed through _Word. has_won keeps its default of false, so
    // the card has its plain look.
    const std::string sale = ticket["TIPO_VENTA_LOTE"];
    TicketCard{.raffle = raffle_of(ticket),
               .number = ticket["BOLETO_BASE_10"],
               .note = sale.empty() ? _Word(ticket["PAYMENT_METHOD"]) : sale}
        .draw();
}

// The query gets the user's id and also the word for "Prize" in the user's language.
static void load() {
    tickets.fill(sql::active_tickets, {{"UID", UserID}, {"PMio", _Word("Prize")}}, Resp_My_Tickets);
}

static void back_to_profile() { _Goto(screens::account); }

static void create() {
    band_head("back_active_tickets", _Word("Your Active Tickets"));
    // Rows have one fixed height, that of a TicketCard, and no open_row is given. The list starts
    // `above` higher than page_top, which makes up for the free space at the top of the first
    // card.
    tickets.create({.name = "my_active_tickets",
                    .load = load,
                    .draw_row = table_my_active_tickets_onRowRender,
                    .row_height = TicketCard::height,
                    .nothing = _Word("You dont have any active tickets !"),
                    .nothing_picture = "No_Sorteos.png",
                    .waiting = band_wait("wait_for_active_tickets")},
                   page_top - TicketCard::above, look::height - look::tabbar_height);
}

static void form55_Portrait_scene_beforeLoad() {
    Display_Ad_Campaign();
    _Create_Floating_Tabbar(0);
    // Asked for on each visit, so that the list can follow what was bought or drawn in between.
    tickets.renew();
}

static const Screen screen{{.number = 55,
                            .create = create,
                            .before_load = form55_Portrait_scene_beforeLoad,
                            .back = back_to_profile}};

}  // namespace app::my_tickets_screen

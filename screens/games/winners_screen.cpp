// The numbers that have won: in one raffle or event, or in all of the area.
#include "app/platform/runtime.h"
#include "screens/games/raffles.h"
#include "winners_screen.sql.h"

namespace app::winners_screen {

static Response Resp_Winning_Tickets{"Resp_Winning_Tickets"};
static ServerList winners;

static void table_winning_tickets_onRowRender(const RowEvent& event) {
    // The fields come in the order in which add_winner passes them, counted from 1: raffle,
    // number, prize. The row keeps only the raffle's number, with which the raffle is looked up in
    // winners.record.
    TicketCard{.raffle = raffle_of({winners.record, event.data[1].number()}),
               .number = event.data[2],
               .note = event.data[3],
               .has_won = true}
        .draw();
}

static void add_winner(const Row& raffle, const std::string& number, const std::string& prize) {
    add_clear_row(winners.table, TicketCard::height, true, raffle.number(), number, prize);
}

struct Prize {
    const char *numbers, *prize;
};
// The order here is the order of the cards within a raffle.
constexpr Prize prizes[] = {{"WINNING_TICKET_NUMBERS_PREMIO_MAYOR", "PRIZE1"},
                            {"WINNING_TICKET_NUMBERS_PREMIO_SECUNDARIO", "PRIZE2"},
                            {"WINNING_TICKET_NUMBERS_PREMIO_TERCIARIO", "PRIZE3"}};

// One number with its prize, or else the numbers of each kind of prize.
static void add_winners_of(const Row& raffle) {
    // Trimmed first, so a column with nothing but spaces counts as empty.
    const std::string number = _Trim(raffle["WINNING_TICKET_NUMBER"]), only_prize = _Trim(raffle["PRIZE0"]);
    // Needs both number and prize; if one of them is missing, the three kinds are tried instead.
    if (!number.empty() && !only_prize.empty()) return add_winner(raffle, number, only_prize);
    for (const Prize& kind : prizes) {
        const std::string prize = _Trim(raffle[kind.prize]);
        // A kind without a prize is left out, even if it has numbers.
        if (prize.empty()) continue;
        for (const std::string& winner : _String_to_Table(raffle[kind.numbers], ",")) {
            // The list ends at the first blank entry: "12, 15, ,20" gives cards for 12 and 15
            // only. It also keeps an empty column from making a blank card.
            if (_Trim(winner).empty()) break;
            add_winner(raffle, _Trim(winner), prize);
        }
    }
}

static void Load_All_Winning_Tickets_Rows() {
    // A raffle may add several rows or none, so the rows of the table don't correspond to the
    // records one by one.
    for (const Row raffle : winners.record) add_winners_of(raffle);
}

static void load() {
    // Both the chosen raffle and the zone go along with every request, read at that moment.
    winners.fill(sql::winning_numbers,
                 {{"Winning_Sort_Even_ID", chosen_raffle().id}, {"Current_Tickets_GeoFence", raffle_zone()}},
                 Resp_Winning_Tickets, Load_All_Winning_Tickets_Rows);
}

// Type 0 is a raffle; any other type leads back to the events.
static void back_to_list() { _Goto(chosen_raffle().type == 0 ? screens::raffles : screens::events); }

static void create() {
    band_head("back_winning_tickets", _Word("Winning Tickets"), back_to_list);
    winners.create({.name = "winning_tickets",
                    .load = load,
                    .on_row = table_winning_tickets_onRowRender,
                    .nothing = _Word("There are no winning tickets !"),
                    .nothing_picture = "No_Sorteos.png",
                    .waiting = band_wait("wait_for_winning_tickets")},
                   page_top - TicketCard::above, look::height - look::tabbar_height);
}

static void form56_Portrait_scene_beforeLoad() {
    Display_Ad_Campaign();
    _Create_Floating_Tabbar(0);
    // At every visit, because another raffle may have been chosen since the last one.
    winners.forget();
    winners.renew();
}

static const Screen screen{
    {.number = 56, .create = create, .before_load = form56_Portrait_scene_beforeLoad, .back = [] {
         _Goto(screens::account);
     }}};

}  // namespace app::winners_screen

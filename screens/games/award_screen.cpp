// The award of a raffle or event: a link to where it is shown, or the draw of the winning number itself.
#include "app/platform/runtime.h"
#include "award_screen.sql.h"
#include "screens/games/bingo_draw.h"
#include "screens/games/raffles.h"

namespace app::award_screen {

static Response Resp_Get_Bingo_Status{"Resp_Get_Bingo_Status"},
    Resp_Get_Winning_Numbers{"Resp_Get_Winning_Numbers"};
static Object img_loading_award_event_info, table_prizes_list, stage;
static bool Table_Loaded = false;  // a prize of an event has been picked from the list
static std::string _Visit_Sorteo_URL;
static const OfUser page_of_user{_Visit_Sorteo_URL};

// The result is drawn at results_y under the drum and then rises to results_end_y, which makes
// room for the details from details_top on.
constexpr double results_y = 757, results_end_y = 204, details_top = 256;
constexpr const char *empty_result = "......", *results = "label_final_results";

// Type 0 is a raffle, any other type an event. An event can have many prizes and so goes through
// the list.
static bool is_raffle() { return chosen_raffle().type == 0; }

// ---- ways out

static void leave_award() { _Goto(is_raffle() ? screens::raffles : screens::events); }

// From a prize of an event back to the others.
static void img_back_award_ended_touch() {
    // The flag is taken back as it is read: the first touch returns from a prize to the list, the
    // next one leaves the screen.
    if (!std::exchange(Table_Loaded, false)) return leave_award();
    // Without stopping the draw and the movement, their callbacks would go on changing the result
    // and bring the details back over the list.
    end_draw();
    _Transition_Cancel("mover_resultado");
    _Remove("_group_award_details");
    _Visible(results, false);
    _Visible(table_prizes_list, true);
}

// The dots tell the platform's support where it has stopped.
static void fail(int reason) {
    // fail(3) puts three dots on either side of the title. Closing the message runs the back step,
    // so a failed prize of an event returns to its list.
    const std::string dots(size_t(reason), '.');
    _Msgbox(
        dots + " " + _Word("Award Event") + " " + dots,
        _Word("It has not been possible to retrieve the information for this award event, please try again "
              "later."),
        img_back_award_ended_touch);
}

// ---- what is shown

static void _Display_Info() {
    // The old group goes first, so that details don't pile up. Afterwards the display is set back
    // to main, or later drawing would land among the details.
    _Remove("_group_award_details");
    _Active_Display("award_details", 0, 0, look::width, look::height);
    draw_raffle(chosen_raffle(), details_top);
    _Active_Display("main");
}

static void show_link() {
    _Visit_Sorteo_URL = Resp_Get_Winning_Numbers["SORTEO_URL"];
    // Checked before the button appears, so it isn't offered without a link.
    if (_Visit_Sorteo_URL.empty()) return fail(3);
    _Visible("button_visit_url", true);
    // An event shows just the button; prize and details are for a raffle.
    if (!is_raffle()) return;
    _Text("label_premio_ganado", Resp_Get_Winning_Numbers["PREMIO"]);
    _Display_Info();
}

static void raise_result() {
    // The details wait for the end of the movement, as the result passes over their place on its
    // way up.
    _Transition(results, "mover_resultado", "moveTo",
                {.x = look::center, .y = results_end_y, .time = 1500, .on_complete = _Display_Info});
}

static void draw_number(const std::string& number, const std::string& prize) {
    _Text("label_premio_ganado", prize);
    // The drum needs at least one digit, so an empty number ends here.
    if (number.empty()) return fail(5);
    // An earlier draw may have left the result at its raised place.
    _XY(results, look::center, results_y);
    _Text(results, empty_result);
    _Visible(results, true);
    // The number alone decides the digits. The seed only drives how the balls move, and every
    // prize of the same event uses the same one.
    play_draw(stage, {.number = number,
                      .seed = _Val(chosen_raffle().id),
                      .on_digit = [](const std::string& drawn) { _Text(results, drawn); },
                      .on_end = raise_result});
}

// ---- the prizes of an event

struct PrizeKind {
    // First the captions of the heading and of a single prize, to be translated; then the names of
    // the answer's fields.
    const char *title, *name, *prize, *count, *numbers;
};
// A prize row stores its kind as an index into this table, so show_prizes and the touch on a row
// must use the same order.
constexpr PrizeKind kinds[] = {
    {"Main Prizes", "Main Prize", "PREMIO_MAYOR", "N_PREMIOS_MAYOR", "WINNING_TICKET_NUMBERS_PREMIO_MAYOR"},
    {"Secondary Prizes", "Secondary Prize", "PREMIO_SECUNDARIO", "N_PREMIOS_SECUNDARIO",
     "WINNING_TICKET_NUMBERS_PREMIO_SECUNDARIO"},
    {"Tertiary Prizes", "Tertiary Prize", "PREMIO_TERCIARIO", "N_PREMIOS_TERCIARIOS",
     "WINNING_TICKET_NUMBERS_PREMIO_TERCIARIO"}};

static void show_prizes() {
    constexpr double heading_height = 56, prize_height = 56;
    double count = 0;
    for (double kind = 0; kind < double(std::size(kinds)); ++kind) {
        const PrizeKind& prizes = kinds[size_t(kind)];
        const double of_kind = _Val(Resp_Get_Winning_Numbers[prizes.count]);
        // Counts of 1, 2 and 0 give a main heading with #1 and a secondary heading with #1 and #2.
        // The third kind gets no heading, and count ends at 3.
        if (of_kind > 0) add_clear_row(table_prizes_list, heading_height, true, _Word(prizes.title));
        for (double number = 1; number <= of_kind; ++number)
            add_clear_row(table_prizes_list, prize_height, false, _Word(prizes.name) + " #" + _Str(number),
                          kind, number);
        count += of_kind;
    }
    if (count == 0) return fail(4);
    _Visible(table_prizes_list, true);
}

static void table_prizes_list_onRowRender(const RowEvent& event) {
    // A heading row carries only its caption. A prize row also carries its kind and number, and
    // this difference tells them apart.
    if (event.data.count() == 1) {
        heading("prizes", 34, event.data[1]);
        return;
    }
    const Inside inside(card("prize", look::center, 26, look::inner_width, 48));
    text("prize", 20, 24, look::inner_width - 40, 24, event.data[1], look::strong, look::ink);
}

static void table_prizes_list_onRowRelease(const RowEvent& event) {
    if (event.data.count() == 1) return;
    const PrizeKind& kind = kinds[size_t(event.data[2].number())];
    // Set before draw_number, because a failure there goes through the back step, which needs it
    // to return to the list.
    Table_Loaded = true;
    _Visible(table_prizes_list, false);
    // The winning numbers of one kind are a list with commas, counted from 1. For "0412, 7730",
    // prize #2 takes the second piece, and the trim removes its leading space.
    draw_number(_Trim(_Pick_Value_C(Resp_Get_Winning_Numbers[kind.numbers], event.data[3].number(), ",")),
                Resp_Get_Winning_Numbers[kind.prize]);
}

// ---- the answers

static bool is_link_kind(const std::string& kind) {
    // These are values from the server, compared letter for letter, so they must not be translated
    // or tidied up. "Bingo Digital", by contrast, only has to occur somewhere in the kind.
    return kind == "Basado en los ultimos digitos de la loteria" ||
           kind == "Tombola en Vivo - ganador garantizado" || kind == "Regalos Gratuitos Promocionales";
}

static void Get_Winning_Numbers() {
    _Visible(img_loading_award_event_info, false);
    if (!Resp_Get_Winning_Numbers.found()) return fail(4);
    const std::string kind = Resp_Get_Winning_Numbers["TIPO_SORTEO"];
    if (is_link_kind(kind)) return show_link();
    if (kind.find("Bingo Digital") == std::string::npos) return fail(4);
    // An event first lets the user pick a prize; a raffle has one number and is drawn at once.
    if (!is_raffle()) return show_prizes();
    draw_number(Resp_Get_Winning_Numbers["WINNING_TICKET_NUMBER"], Resp_Get_Winning_Numbers["PREMIO"]);
}

static void Get_Bingo_Status() {
    const std::string status = Resp_Get_Bingo_Status;
    // Only a status that begins with T leads to the second request. The loading picture stays,
    // since Get_Winning_Numbers hides it.
    if (!Resp_Get_Bingo_Status.failed() && status.starts_with("T"))
        return _DB_Retrieve_Light(_Server_URL, sql::award, {{"id", chosen_raffle().id}},
                                  Resp_Get_Winning_Numbers, unless_left(Get_Winning_Numbers), either_way);
    _Visible(img_loading_award_event_info, false);
    // Reason 1 is the answer "ERR"; any other refusal or failure is reason 2.
    fail(status == "ERR" ? 1 : 2);
}

// ---- the screen

static void create() {
    band_head("back_award", _Word("Award Event"));
    img_loading_award_event_info = band_wait("loading_award_event_info");
    page_intro("premio_ganado", 56, "", look::title, look::ink);
    // As high as the group that build_drum puts into it. The drum's coordinates count from here,
    // so a drum at 339 stands at 419 on the screen.
    stage = engine::make_group({_scene_globalScene, 0, 80, look::width, 600, 0, 0});
    text("final_results", look::center, results_y, look::inner_width, 84, "", {"", true, 68}, look::danger,
         engine::Align::center);
    button("visit_url", 200, _Word("Visit URL Award Event"), [] { _OpenURL(_Visit_Sorteo_URL); });
    constexpr double top = page_top + 52, bottom = look::height - look::tabbar_height;
    table_prizes_list =
        _Create_Table("prizes_list", look::center, (top + bottom) / 2, look::width, bottom - top,
                      table_prizes_list_onRowRender, table_prizes_list_onRowRelease);
}

// A draw runs on timers and animations that don't end with the screen by themselves, and its
// callbacks write to this screen's labels.
static void form57_leave() {
    end_draw();
    _Transition_Cancel("mover_resultado");
}

static void form57_Portrait_scene_beforeLoad() {
    // Everything from an earlier award is cleared or hidden before the request, because its answer
    // decides which parts appear.
    Table_Loaded = false;
    _Remove("_group_award_details");
    _Text("label_premio_ganado", "");
    _Delete_All_Rows(table_prizes_list);
    for (const char* part : {results, "button_visit_url"}) _Visible(part, false);
    _Visible(table_prizes_list, false);
    _Visible(img_loading_award_event_info, true);
    _Create_Floating_Tabbar(0);
    _Plain_Request(
        "/Verify_Sor_Eve_Status.asp",
        {{"Db", _ASP_Db}, {"Pwd", _ASP_Pwd}, {"Id", chosen_raffle().id}, {"Rif_Type", is_raffle() ? 1 : 2}},
        Resp_Get_Bingo_Status, unless_left(Get_Bingo_Status));
}

static const Screen screen{{.number = 57,
                            .create = create,
                            .before_load = form57_Portrait_scene_beforeLoad,
                            .back = img_back_award_ended_touch,
                            .leave = form57_leave}};

}  // namespace app::award_screen

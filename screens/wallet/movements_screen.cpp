// Wallet movements: what came in and went out in a period, and what the wallet holds now.
#include "app/platform/runtime.h"
#include "screens/maps/place_maps.h"
#include "screens/wallet/earnings.h"
#include "screens/wallet/order_line.h"
#include "screens/wallet/sos_plan.h"
#include "screens/wallet/transaction_types.h"
#include "screens/wallet/wallet.h"

namespace app::movements_screen {

static ServerList movements;
static Object img_wait_for_my_wallet_to_complete, sheet;

constexpr double list_bottom = look::height - look::tabbar_height;
// It is also the index into `periods`, so it runs from 0 to 4.
static double _Tipo_Reporte = 0;               // the chosen period, as the reports are numbered
static std::string _Reporte_All_Debit_Credit;  // "", "C" or "D": all, credits or debits
static const OfUser filter_of_user{_Reporte_All_Debit_Credit};
static bool _Wait_for_Wallet = false;  // a period is being loaded: another one has to wait

// ---- loading: the balance, then the movements

static void add_movement(const std::string& record) {
    // A record is one text with its fields parted by "|". Field 1 is the amount, whose sign goes
    // into the choice of the type.
    const auto field = [&](double n) { return _Pick_Value_C(record, n, "|"); };
    const TransactionType type = transaction_type(field(2), _Val(field(1)) > 0);
    // Fields 7 and 8 are the price and his own share of it. An empty field 7 means no note, and so
    // does a price of which nothing was taken.
    const std::string note = field(7).empty() ? "" : earning_in_short(_Val(field(7)), _Val(field(8)));
    // The values after the `false` are what the row handlers read as event.data[1], [2] and so on:
    // title, order number, amount, date, icon, method, note. Whoever changes this order must
    // change line_of() and table_wallet_transactions_onRowRelease() with it.
    _Insert_Row(movements.table, 0, OrderLine::height, false, type.title, field(3), field(1), field(4),
                type.icon, field(6), note);
}

// Movements of 0 are left out under every kind. With "D" and an amount of -5 both comparisons are
// false, so they agree and the record is chosen; with "C" they differ.
static bool is_chosen(const std::string& record) {
    const double amount = _Val(_Pick_Value_C(record, 1, "|"));
    if (amount == 0) return false;
    return _Reporte_All_Debit_Credit.empty() || (_Reporte_All_Debit_Credit == "C") == (amount > 0);
}

// The service is asked by period alone, so credits and debits are sifted here, by the kind that is
// chosen when the answer comes. The list gets the whole answer, whether any row is left, and a
// function that adds the rows; that function holds its own copy of the chosen records.
static void Transactions_Received(const std::string& text) {
    _Wait_for_Wallet = false;
    List chosen;
    for (const std::string& record : _String_to_Table(text, "<br>"))
        if (is_chosen(record)) chosen.add(record);
    movements.show_rows_of(text, !chosen.empty(), [chosen] {
        for (const std::string& record : chosen) add_movement(record);
    });
}

// Like Transactions_Received(), it must clear the flag, or choose_period() would ignore every
// later touch.
static void no_answer() {
    _Wait_for_Wallet = false;
    movements.show_failure();
}

static const std::string shown_balance = "label_current_balance_wallet";

// Without a balance the movements aren't asked for, so the load ends here as failed. A load in
// passing leaves the balance that is already shown.
static void balance_unknown() {
    if (!movements.is_in_passing()) _Text(shown_balance, "...");
    no_answer();
}

// The second half of a load: it runs once the balance has come, shows it and asks for the
// movements.
static void Retrieve_Recent_Transactions() {
    _Text(shown_balance, _Currency_Format(_Wallet_Current_Balance));
    _Get_Wallet_Transactions(UserID, _Tipo_Reporte, movements.in_this_load(Transactions_Received),
                             movements.in_this_load(no_answer));
    movements.asked_by_service();
}

// The two requests run one after the other, and the answer to the first starts the second. Either
// one can fail, and both failures end in no_answer().
static void load() {
    _Get_Wallet_Balance("", movements.in_this_load(Retrieve_Recent_Transactions),
                        movements.in_this_load(balance_unknown));
    movements.asked_by_service();
}

// ---- choosing: what is chosen stays marked

constexpr double period_height = look::touch_size, period_width = 400, periods_top = page_top;
struct Period {
    const char *name, *text;
};
// The position of an entry is the report number that the service is asked for. Moving an entry or
// putting one in between changes what the buttons load.
constexpr Period periods[] = {
    {"mywallet_wallet_last_30_days", "Wallet Transactions last 30 days"},
    {"mywallet_all_last_30_days", "Transactions including Cash last 30 days"},
    {"mywallet_unpaid_orders", "Unpaid Cash Transactions"},
    {"mywallet_all_this_month", "Transactions summary this Month"},
    {"mywallet_wallet_previous_month", "Transactions summary previous Month"},
};
constexpr double periods_height = std::size(periods) * period_height;
static Object period_buttons[std::size(periods)];
// Report 0 has its middle half a row below periods_top, report 2 two and a half rows below.
static double middle_of_period(double report) { return periods_top + (report + 0.5) * period_height; }

struct Kind {
    const char *name, *value, *caption;
    engine::Color color;
};
// `value` is what is_chosen() and mark_choice() compare with _Reporte_All_Debit_Credit.
constexpr Kind kinds[] = {{"wallet_all", "", "All", look::ink},
                          {"wallet_credit", "C", "Credit", look::success},
                          {"wallet_debit", "D", "Debit", look::danger}};
// Three kinds have two gaps between them; a fourth would need a third gap here.
constexpr double kinds_width = 322, kind_height = look::touch_size,
                 kind_width = (kinds_width - 2 * look::gap) / std::size(kinds);
static Object kind_texts[std::size(kinds)];
// Goes from the left edge of the whole row to the middle of the first kind, then on by one width
// and one gap for each further kind. Kind 1 of the three comes out exactly at look::center.
static double middle_of_kind(size_t kind) {
    return look::center - kinds_width / 2 + kind_width / 2 + kind * (kind_width + look::gap);
}

// Brings the marks and colours in line with the two chosen values. The period's marks move up and
// down, the kind's mark moves sideways.
static void mark_choice() {
    for (const char* mark : {"img_chosen_period", "img_button_left_marker", "img_button_right_marker"})
        _Y(mark, middle_of_period(_Tipo_Reporte));
    for (size_t report = 0; report < std::size(periods); ++report)
        period_buttons[report].set_color(report == _Tipo_Reporte ? look::brand : look::ink);
    for (size_t kind = 0; kind < std::size(kinds); ++kind) {
        const bool is_chosen = kinds[kind].value == _Reporte_All_Debit_Credit;
        kind_texts[kind].set_color(is_chosen ? look::white : kinds[kind].color);
        if (is_chosen) _X("img_chosen_kind", middle_of_kind(kind));
    }
}

static void choose(double report, const std::string& kind) {
    // Rows of the same choice stay while they load anew.
    if (report != _Tipo_Reporte || kind != _Reporte_All_Debit_Credit) movements.forget();
    // Both values are set after the comparison above, which needs the old ones, and before
    // renew(), since load() and the sifting of its answer read them.
    _Tipo_Reporte = report;
    _Reporte_All_Debit_Credit = kind;
    mark_choice();
    movements.renew();
    img_wait_for_my_wallet_to_complete.show(true);  // also above rows that stay
}

static void choose_period(double report) {
    // The exchange sets the flag and tells what it was, so a second touch during a load ends here.
    // The flag is cleared when that load ends.
    if (std::exchange(_Wait_for_Wallet, true)) return;
    // A new period begins with all kinds again.
    choose(report, "");
}

// ---- rows

static OrderLine line_of(const RowEvent& event) {
    // Takes the columns as add_movement() has put them into the row.
    return {event.data[1], event.data[5], event.data[3].number(),
            event.data[4], event.data[6], event.data[7]};
}

static void table_wallet_transactions_onRowRender(const RowEvent& event) {
    line_of(event).draw();
    picture("movement_line", look::center, 79.5, look::inner_width, 1, "Logos/Div_Line.png");
}

static void table_wallet_transactions_onRowRelease(const RowEvent& event) {
    // The line goes along with the order number, so that the order's page has what the list knew.
    show_order(event.data[2].number(), line_of(event));
}

// ---- the screen

static void create_head() {
    header_band("header_band");
    band_back("back_from_movements");
    text("my_wallet_title", beside_back, 30, 296, 24, "", look::strong, look::muted_on_dark);
    text("current_balance_wallet", beside_back, 62, 296, 40, "...", look::title, look::white);
    img_wait_for_my_wallet_to_complete = band_wait("wait_for_my_wallet_to_complete");
}

// It goes to what is chosen.
static void mark(const std::string& name, double width, double height, const engine::BoxLook& look) {
    // Only a first place: mark_choice() later sets the height of the period's mark and the x of
    // the kind's.
    entered(true, "img_", name, engine::make_shape(place_for(look::center, height / 2, width, height), look));
}

static void create_periods() {
    // What is made from here until "main" is active again forms the group that lay_out() shows or
    // hides as a whole.
    _Active_Display("periods", 0, 0, look::width, periods_top + periods_height);
    card("periods", look::center, periods_top + periods_height / 2, look::inner_width, periods_height);
    mark("chosen_period", look::inner_width - 8, period_height - 8, {.fill = look::brand_tint, .radius = 10});
    picture("button_left_marker", look::margin + 20, 0, 24, 24, "Other_Icons/left_marker.png");
    picture("button_right_marker", look::width - look::margin - 20, 0, 24, 24,
            "Other_Icons/right_marker.png");
    // The choices that aren't taken are quieter than the money below.
    engine::ButtonLook quiet = button_look(ButtonRole::plain);
    quiet.font = look::body;
    for (size_t report = 0; report < std::size(periods); ++report)
        period_buttons[report] =
            entered(true, "button_", periods[report].name,
                    engine::make_button(
                        place_for(look::center, middle_of_period(report), period_width, period_height),
                        _Word(periods[report].text), quiet, [report] { choose_period(report); }));
    _Active_Display("main");
}

// The picture lies over its buttons and lets their touches through.
static void create_kinds() {
    // A group of its own, because lay_out() moves the kinds together with the sheet.
    _Active_Display("kinds", 0, 0, look::width, kind_height);
    // The order of making gives the layers: buttons without captions at the bottom, then the
    // picture, the mark, and the texts on top, where the chosen one turns white.
    for (size_t kind = 0; kind < std::size(kinds); ++kind)
        button(
            kinds[kind].name, middle_of_kind(kind), kind_height / 2, kind_width, "",
            [kind] { choose(_Tipo_Reporte, kinds[kind].value); }, ButtonRole::plain);
    constexpr double around_kinds = 2;  // clear, so that no size of the window cuts the outer lines
    picture("all_credit_debit", look::center, kind_height / 2, kinds_width + 2 * around_kinds, kind_height,
            "Other_Icons/All_Credit_Debit.png");
    mark("chosen_kind", kind_width, kind_height, {.fill = look::brand, .radius = look::card_radius});
    for (size_t kind = 0; kind < std::size(kinds); ++kind)
        kind_texts[kind] =
            text(kinds[kind].name, middle_of_kind(kind), kind_height / 2, kind_width - 12, 24,
                 _Word(kinds[kind].caption), look::strong, kinds[kind].color, engine::Align::center);
    _Active_Display("main");
}

static void create() {
    // The head comes first because the list below is given its wait picture, and the sheet comes
    // before the kinds because they lie on it.
    create_head();
    create_periods();
    sheet = map_sheet(periods_top);
    create_kinds();
    movements.create({.name = "wallet_transactions",
                      .load = load,
                      .on_row = table_wallet_transactions_onRowRender,
                      .on_release = table_wallet_transactions_onRowRelease,
                      .nothing = _Word("There are no movements to show."),
                      .waiting = img_wait_for_my_wallet_to_complete},
                     periods_top, list_bottom);
    constexpr double between_looks = 10000;
    screen_timer(between_looks, [] { movements.look_for_news(); });
}

// The summary has one period: its sheet begins higher up.
static void lay_out() {
    const bool is_summary = _special_movements;
    _Text("label_my_wallet_title", is_summary ? _Word("My Wallet") : _Word("Detailed Movements"));
    _Visible("_group_periods", !is_summary);
    // In the summary the sheet takes the place of the periods; otherwise it begins 16 below them.
    // The kinds follow 16 below its edge and the list 12 below the kinds. As the list's bottom
    // stays, the list is shorter in the detailed view.
    const double sheet_top = periods_top + (is_summary ? 0 : periods_height + 16), kinds_top = sheet_top + 16;
    _Y(sheet, sheet_top);
    _Y("_group_kinds", kinds_top);
    movements.resize(kinds_top + kind_height + 12, list_bottom);
}

static void form33_Portrait_scene_beforeLoad() {
    if (UserID != 0) Get_Alerta_SOS_Status(UserID, _Current_Alert_SOS_Status);
    lay_out();
    // Set here because choose() is called directly. choose_period() would do nothing if a load of
    // an earlier visit had left the flag set.
    _Wait_for_Wallet = true;
    // It has to be done here, as choose() keeps the rows when the choice is the same as before.
    if (another_led_here()) movements.forget();  // who comes back from an order finds his place
    choose(0, "");
    _Create_Floating_Tabbar(0);
}

static const Screen screen{{.number = 33, .create = create, .before_load = form33_Portrait_scene_beforeLoad}};

}  // namespace app::movements_screen

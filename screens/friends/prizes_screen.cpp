// The prizes that the user has won by reaching goals.
#include "app/platform/runtime.h"
#include "prizes_screen.sql.h"
#include "screens/orders/receipt.h"

namespace app::prizes_screen {

static Response Resp_Get_Lista_de_Premios{"Resp_Get_Lista_de_Premios"};
static ServerList prizes;

// The text keeps 16 free on either side of the card.
constexpr double text_width = look::inner_width - 32, head_height = 208;

// Measures with the width and font size that the receipt is drawn with. If one changes without the
// other, the text no longer fits its card.
static double text_height(const std::string& receipt) {
    return _Get_Text_Height(receipt, text_width, "", true, look::strong.size);
}

static void draw_head() {
    text("recent_prizes_earned", look::center, 12, look::inner_width, 32, _Word("Recent Prizes Earned"),
         look::heading, look::ink, engine::Align::center);
    picture("prizes_won", look::center, 116, 320, 150, "Prizes_Won.png");
}

// Both the row's height and its drawing take the text from here, so they can't differ.
static std::string receipt_of(const Row& prize) {
    return platform_receipt(_Trim(prize["RECEIPT_BASE_VERSION"]));
}

// The card is 64 higher than its text, and the row leaves 6 above and below the card. A text of 40
// gives a row of 116 with a card of 104, from 6 to 110.
static double height_of(const Row& prize) { return text_height(receipt_of(prize)) + 76; }

static void table_prizes_won_onRowRender(const Row& prize) {
    const std::string receipt = receipt_of(prize);
    const double amount = _Val(prize["AMOUNT_TOTAL_PAID"]), height = text_height(receipt) + 64;
    const Inside inside(card("prize", look::center, height / 2 + 6, look::inner_width, height));
    text("prize_date", 16, 26, 200, 24, prize["FECHO"], look::body, look::muted);
    // A prize without an amount shows just its date and receipt.
    if (amount != 0)
        text("prize_amount", look::inner_width - 16, 26, 180, 24, _Currency_Format(amount), look::strong,
             look::success, engine::Align::right);
    // Places are centres, so half the height is added to put the text's top at 46. A text of 40
    // ends at 86, with 18 left in its card.
    text("prize_receipt", 16, 46 + text_height(receipt) / 2, text_width, text_height(receipt), receipt,
         look::strong, look::ink);
}

static void add_prizes() {
    // The head is a row of the table, so it scrolls with the prizes. It goes in before them and is
    // drawn by on_row, not by draw_row.
    _Insert_Row(prizes.table, 0, head_height, false, "head");
    prizes.add_rows();
}

static void Get_Lista_de_Premios() {
    prizes.fill(sql::prizes_won, {{"UID", UserID}}, Resp_Get_Lista_de_Premios, add_prizes);
}

static void back_to_profile() { _Goto(screens::account); }

static void create() {
    band_head("back_from_prizes", _Word("Prizes won by you"));
    prizes.create({.name = "prizes_won",
                   .load = Get_Lista_de_Premios,
                   .draw_row = table_prizes_won_onRowRender,
                   .height_of = height_of,
                   .on_row = [](const RowEvent&) { draw_head(); },
                   .nothing = _Word("No Prizes Won Yet"),
                   .nothing_picture = "No_Prizes.png",
                   .waiting = band_wait("wait_to_get_prizes_won")},
                  page_top, look::height - look::tabbar_height - look::gap);
}

static void form62_Portrait_scene_beforeLoad() {
    Display_Ad_Campaign();
    _Create_Floating_Tabbar(0);
    prizes.forget();
    prizes.renew();
}

static const Screen screen{{.number = 62,
                            .create = create,
                            .before_load = form62_Portrait_scene_beforeLoad,
                            .back = back_to_profile}};

}  // namespace app::prizes_screen

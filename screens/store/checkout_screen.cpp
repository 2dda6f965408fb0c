// The checkout: where the cart goes, what it costs all told, and the button that orders it.
#include <optional>

#include "app/platform/runtime.h"
#include "app/values/at_start.h"
#include "checkout_screen.sql.h"
#include "screens/maps/choose_place_screen.h"
#include "screens/maps/kept_places.h"
#include "screens/store/cart.h"
#include "screens/store/store_item.h"
#include "screens/store/store_order.h"
#include "screens/wallet/cards.h"
#include "screens/wallet/payment_rules.h"
#include "screens/wallet/payments.h"
#include "screens/wallet/wallet.h"

namespace app::checkout_screen {

// Filled by ask_seller() for both of its uses. Create_eCommerce_Order() still reads the wallet's
// balance from it after the seller has been taken out.
static Response Resp_Get_Delivery_Methods_Available{"Resp_Get_Delivery_Methods_Available"};
static Object banner, choices;
// Both hold the same order button, each with a picture of its own, so ending one wait while the
// other lasts would give the button back too early.
static Wait wait_for_delivery_data, wait_for_order;

constexpr double banner_height = 116, banner_y = page_top + banner_height / 2,
                 address_y = page_top + banner_height + 104, choices_top = address_y + 46,
                 choices_height = 170, summary_y = choices_top + choices_height + 132, line_height = 31,
                 payment_y = summary_y + 166, order_y = look::height - 56;

// What the customer is about to order. What he has chosen here holds until he orders, whatever he changes
// elsewhere meanwhile: the address, the card, the cart.
static StoreOrder order;
// begin_order() compares it with the cart's business to see whether the choices of the last visit
// still count. Emptying it makes the next visit start afresh.
static std::string chosen_for;                   // the business; "" once the order goes out
// Empty means that he left it to the screen, and take_seller() then picks what the store offers.
static std::optional<Handover> chosen_handover;  // by himself
static double Tip_Value = 0;                     // percent
static const OfUser order_of_user{order, chosen_for, chosen_handover, Tip_Value};
// Has to be known before Sale_Is_Available() is called, which reads it without a check.
static std::optional<double> way;    // metres to the customer; nothing while nobody knows
static bool knows_seller = false;    // as he is now
static bool has_settings = false;    // those of the store's area
static bool calculos_ready = false;  // all charges are known
// Metres that stand for a way that doesn't exist, so that the radius decides on it as on any other
// distance.
constexpr double no_way = 500'000;

static bool Sale_Is_Available() { return *way <= _Business_Search_Radius_Mts; }
// The picture is the state: it shows from the touch on the button until the order ends or is
// refused.
static bool is_ordering() { return _Is_Visible(wait_for_order.picture); }

// ---- what is chosen

static void form17_beforeload();

static void tell_not_offered() { _Msgbox("", _Word("Delivery method not available")); }

// As far as the last visit knows.
static bool may_offer(Handover way) { return order.seller.id.empty() || order.seller.offers(way); }

// While the order is being sent, nothing in it changes.
static void choose_handover(Handover handover) {
    if (is_ordering()) return;
    // Before the store has answered, a choice is taken as it comes; take_seller() checks it later
    // and takes it back if need be.
    if (knows_seller && !order.seller.offers(handover)) return tell_not_offered();
    // Two values, since order.handover may also come from the store's default, while
    // chosen_handover holds what has to be refused aloud when it isn't offered.
    chosen_handover = order.handover = handover;
    form17_beforeload();
}

static void choose_tip(double percent) {
    if (is_ordering()) return;
    Tip_Value = percent;
    form17_beforeload();
}

// Runs at the start of a visit and after each choice, drawing the chips under the same names with
// the current choice marked.
static void show_choices() {
    const Inside inside(choices);
    constexpr double half = (look::inner_width - look::gap) / 2,
                     third = (look::inner_width - 2 * look::gap) / 3, left = look::margin, handover_y = 52,
                     tip_y = 138;
    const auto handover = [](int number, const char* caption, Handover value) {
        // A chip is placed by its middle: the first at left + half / 2, the second one width and
        // one gap further right.
        const Object box = chip("delivery_method" + std::to_string(number),
                                left + half / 2 + (number - 1) * (half + look::gap), handover_y, half,
                                _Word(caption), order.handover == value, [value] { choose_handover(value); });
        // What isn't offered is dimmed but still takes touches, so that choose_handover() can say
        // why it can't be had.
        _Alpha(box, may_offer(value) ? 1 : 0.4);
    };
    handover(1, "Delivery", Handover::delivery);
    handover(2, "Pickup", Handover::pickup);
    for (int i = 0; i < 3; ++i) {
        // The tips are 0, 5 and 10 percent; whole numbers, so comparing them with == is exact.
        const double percent = 5 * i;
        chip("tip_value" + std::to_string(i + 1), left + third / 2 + i * (third + look::gap), tip_y, third,
             _Str(percent) + " %", Tip_Value == percent, [percent] { choose_tip(percent); });
    }
}

// ---- what it costs

struct Line {
    const char *name, *caption;
};
// The name joins a caption to its amount: show_amount() finds the label by it. The total has to
// stay last, as create_summary() stresses the last line.
static const Line lines[] = {
    {"items", "Items Ordered:"},  {"subtotal", "Subtotal:"}, {"delivery", "Delivery:"},
    {"usage", "Platform Usage:"}, {"tip", "Tip:"},           {"card_fee", "Card fee:"},
    {"total", "Total:"}};

static void show_amount(const std::string& name, const std::string& amount) {
    _Text("label_amount_" + name, amount);
}

static std::string delivery_text(double charge) {
    // Kilometres with two digits, cut and not rounded: 12,345 metres give 1234.5, then 1234, then
    // 12.34.
    return _Currency_Format(charge) + " ( " + _Str(_Int(order.metres / 10) / 100) + " " + _Word("Kms") + " )";
}

static void show_charges() {
    const OrderCharges& charges = order.charges;
    show_amount("delivery", delivery_text(charges.delivery));
    show_amount("usage", _Currency_Format(charges.usage));
    show_amount("tip", _Currency_Format(charges.tip));
    show_amount("card_fee", _Currency_Format(charges.card_fee));
    show_amount("total", _Currency_Format(charges.total));
    // The button stays in place for an address out of reach; touching it then brings the reason
    // from can_be_ordered().
    _Text("button_proceed_to_pay",
          Sale_Is_Available() ? _Word("Place Order") : _Word("Not Available for your address"));
}

// Runs again with each choice, once the way and the settings are known.
static void form17_beforeload() {
    // The choices show even while the charges can't be worked out yet.
    show_choices();
    // The way and the settings are asked for side by side and may come in either order. Each
    // answer calls this method; the first one stops here and the second goes on.
    if (!way || !has_settings) return;
    // Out of reach, the charges are worked out for no distance at all, and the delivery line reads
    // 0 Kms.
    order.metres = Sale_Is_Available() ? *way : 0;
    order.charges = charges_of(order.seller, order.receipt.cost, order.metres, order.handover, Tip_Value);
    calculos_ready = true;
    show_charges();
    // While an order is being sent, take_seller() comes through here as well, and the button has
    // to stay locked then.
    if (!is_ordering()) wait_for_delivery_data(false);
}

static void _Business_App_Settings_Received() {
    has_settings = true;
    form17_beforeload();
}

static void back() { _Goto(screens::cart); }

// Runs when the customer turns down the network error. If an earlier answer gave him charges, he
// stays with them.
static void leave_unknown_charges() {
    if (!calculos_ready) back();  // there is nothing to look at
}

// Asks until somebody knows: the customer sees that his charges are still worked out, and can go back.
static void Get_Directions_for_Delivery() {
    const auto known = unless_left([](double metres) {
        way = metres;
        form17_beforeload();
    });
    const auto unknown = [known](NoRoute why) {
        constexpr double pause_ms = 2000;
        // That there is no route is an answer too, so the asking ends. For other reasons it starts
        // again after two seconds.
        if (why == NoRoute::none) return known(no_way);
        _Timer_Create(pause_ms, unless_left(Get_Directions_for_Delivery));
    };
    find_route(
        order.customer, order.seller.place, [known](const Route& route) { known(route.metres); }, unknown);
}

// ---- the business

// The server tells of it twice: when the customer comes, and when he orders.
static void ask_seller(std::function<void(const Seller&)> then, const std::function<void()>& again) {
    // Three ends: the store is found and `then` goes on with it; it isn't, and the customer is led
    // back to the cart; or the network failed, and `again` may be tried.
    const auto answered = [then = std::move(then)] {
        if (Resp_Get_Delivery_Methods_Available.found())
            return then(seller_of(Resp_Get_Delivery_Methods_Available.DB_REC));
        wait_for_order(false);
        isLoaded = false;  // home may still call it open
        _Msgbox("", _Word("This business is not available right now."), back);
    };
    const auto failed = [again] {
        // The wait has to end before a retry, since img_proceed_to_pay_ended_touch() returns at
        // once while an order is under way.
        wait_for_order(false);
        network_error(again, {.on_left = leave_unknown_charges});
    };
    _DB_Retrieve_Light(_Server_URL, sql::seller, {{"BID", cart_business().id}, {"UID", UserID}},
                       Resp_Get_Delivery_Methods_Available, unless_left(answered), unless_left(failed));
}

static void show_seller(const Seller& seller) {
    _Text("label_checkout_store", seller.name);
    _Text("label_checkout_store_address", short_address(seller.place));
}

// The store may not offer what the customer has chosen: then he is told, and gets the other way.
static void take_seller(const Seller& seller) {
    // Kept in a variable, since the choice is cleared on the next line but the message comes last,
    // over a screen that already shows the new way.
    const bool is_refused = chosen_handover && !seller.offers(*chosen_handover);
    if (is_refused) chosen_handover.reset();
    knows_seller = true;
    order.seller = seller;
    // Without a choice of his own he gets delivery where the store delivers, otherwise pickup.
    order.handover = chosen_handover.value_or(seller.delivers ? Handover::delivery : Handover::pickup);
    show_seller(seller);
    form17_beforeload();
    if (is_refused) tell_not_offered();
}

static void _Get_Delivery_Methods_Available(const Seller& seller) {
    take_seller(seller);
    // The route needs the seller's place and the settings that of his area, so both wait until the
    // seller is known.
    Get_Directions_for_Delivery();
    Get_App_Settings(seller.place.lat(), seller.place.lon(), _Business_App_Settings_Received);
}

static void load_seller() { ask_seller(_Get_Delivery_Methods_Available, load_seller); }

// ---- ordering

static void Goto_Main_Rest_Area() {
    reset_portal();
    _Goto(screens::home);
}

static void order_ended(const PaymentEnd& end) {
    wait_for_order(false);
    // `late` counts as on its way too: the customer is led home as after a finished payment and
    // doesn't get the order back for another try.
    const bool is_on_its_way = end.how == PaymentEnd::How::done || end.how == PaymentEnd::How::late;
    if (is_on_its_way) return tell_payment(end, Goto_Main_Rest_Area);
    // order_as_shown() had emptied it. With the id back, a new visit finds the same business and
    // keeps the handover and the tip.
    chosen_for = order.seller.id;  // as he had chosen it
    tell_payment(end);
}

// The customer may have gone on meanwhile, to where his cart still shows.
static void show_cart_anew() {
    // An order that is still running leads on by itself, so the checkout must not be loaded anew
    // under it.
    const bool is_waiting = _a == screens::checkout && is_ordering();  // order_ended() leads on
    // Going to the screen that is already open loads it again, and with it the changed cart.
    if (_a == screens::cart || (_a == screens::checkout && !is_waiting)) _Goto(_a);
}
// Signs up once when the app starts, so it also hears of orders that end while another screen is
// open.
static const AtStart hears_of_orders{[] { on_cart_ordered(show_cart_anew); }};

// Nobody pays a price that isn't true any more.
static void order_as_shown(const std::string& changes) {
    if (changes.empty()) {
        // From here on tell_unplaced_order() keeps silent, since the order really goes out. It has
        // to be emptied before the order is placed.
        chosen_for = "";
        return place_order(order, unless_left(order_ended));
    }
    wait_for_order(false);
    _Msgbox(_Word("Your cart has changed"), changes, back);
}

static void img_proceed_to_pay_ended_touch();

static void tell_no_answer() {
    wait_for_order(false);
    network_error(img_proceed_to_pay_ended_touch);
}

// Whether the order can be had as it shows; if not, the customer reads why.
static bool can_be_ordered() {
    // The checks stop at the first that fails, so the customer reads one reason at a time. Needs
    // the way to be known.
    if (!Sale_Is_Available()) {
        _Msgbox("", _Word("Your address is outside the scope of this business. This sale cannot be made."));
        return false;
    }
    if (!origin_was_chosen()) {
        _Msgbox(_Word("Current Address Required"),
                _Word("To select your current location, touch at the top to provide it."));
        return false;
    }
    return can_begin_payment(order_from(order.seller.id)) &&
           can_be_paid(PaidFor::store_order, order.charges.total);
}

static void Create_eCommerce_Order(const Seller& seller) {
    const auto refuse = [](const std::string& title, const std::string& text) {
        wait_for_order(false);
        _Msgbox(title, text);
    };
    // The second answer of the server, fetched after the touch. Each check below stops the order
    // and gives the button back; what passes them all goes on to the prices of the cart.
    if (!seller.is_open) {
        isLoaded = false;
        return refuse("",
                      _Word("This business is closed now, so it can't take your order. Your cart is kept."));
    }
    // Its plan, its ways to hand over and the fees of its area may have changed.
    const Handover shown = order.handover;
    // Kept before take_seller() works out the charges anew and overwrites them.
    const double shown_total = order.charges.total;
    // What showed counts as his choice, even if it was the default. If delivery showed and the
    // store now has pickup alone, take_seller() refuses it aloud instead of switching in silence.
    chosen_handover = shown;
    take_seller(seller);
    // No message here: both take_seller() and can_be_ordered() have already told the reason.
    if (order.handover != shown || !can_be_ordered()) return wait_for_order(false);
    // Compared in cents, so that a tiny difference between two sums of doubles isn't taken for a
    // new price. The screen already shows the new total, and another touch accepts it.
    if (_Cents(order.charges.total) != _Cents(shown_total))
        return refuse("", captioned(seller.name, _Word("the price is now {price}",
                                                       {{"price", _Currency_Format(order.charges.total)}})));
    const double balance = _Val(Resp_Get_Delivery_Methods_Available["WALLET_BALANCE"]);
    if (payment_kind() == "Wallet" && _Cents(order.charges.total) > _Cents(balance))
        return refuse(_Word("Insufficient Funds"), _Word("Your order has not been fulfilled. Please try to "
                                                         "select another payment method."));
    // The last step before the order goes out: order_as_shown() places it if the cart came back
    // unchanged.
    renew_cart(order_as_shown, tell_no_answer);
}

// News or the back key may lead him away while the store is asked: he believes that his order comes. Once it
// goes out, he is told how it ends wherever he is.
static void tell_unplaced_order() {
    // Both together mean the time between the touch and the sending: the wait is on, and
    // chosen_for is not yet emptied.
    if (is_ordering() && !chosen_for.empty())
        _Msgbox(anywhere, _Word("Your order has not been placed"), _Word("Please try again."));
}

static void img_proceed_to_pay_ended_touch() {
    // Without charges there is no total to agree to, and a second quick touch must not order
    // twice.
    if (!calculos_ready || is_ordering()) return;
    know_fees(wait_for_order, [] {
        // Checked here to spare a question to the server, and again once its answer has changed
        // the charges.
        if (!can_be_ordered()) return;
        wait_for_order(true);
        ask_seller(Create_eCommerce_Order, img_proceed_to_pay_ended_touch);
    });
}

// ---- the ways to what can be changed elsewhere

static void label_top_text_location_shopping_release() { choose_place(PlaceFor::order); }

static void button_change_credit_cart_for_shopping_onRelease() {
    // Coming back loads the screen anew with the new card. The business is still the same, so the
    // handover and the tip stay.
    choose_method([] { _Goto(screens::checkout); });
}

// ---- the screen

static void create_store() {
    // Made once; show_what_is_known() puts the picture of the business on it at each visit.
    banner = picture("checkout_banner", look::center, banner_y, look::inner_width, banner_height,
                     "Portal/banner.png", {}, look::card_radius);
    heading("checkout_store", page_top + banner_height + 24, "");
    text("checkout_store_address", look::margin, page_top + banner_height + 48, look::inner_width, 20, "",
         look::caption, look::muted);
}

static void create_address() {
    const Inside inside(card("checkout_address", look::center, address_y, look::inner_width, 60,
                             label_top_text_location_shopping_release));
    picture("checkout_pin", 30, 30, 28, 28, "Portal/pin.png");
    text("address_caption", 56, 19, 340, 18, _Word("Your address"), look::caption, look::muted);
    text("top_text_location_shopping", 56, 40, 340, 24, "", look::strong, look::ink);
}

static void create_summary() {
    // Seven lines of 31 and 24 for the edges give a card 241 high. A new line makes it grow around
    // its middle, so summary_y and payment_y have to follow.
    constexpr double height = std::size(lines) * line_height + 24, right = look::inner_width - 16;
    const Inside inside(card("checkout_summary", look::center, summary_y, look::inner_width, height));
    // The middle of the first line: 12 + 15.5 = 27.5, and the second stands at 58.5.
    double y = 12 + line_height / 2;
    for (const Line& line : lines) {
        const bool is_total = &line == std::end(lines) - 1;
        text(std::string("caption_") + line.name, 16, y, 190, 24, _Word(line.caption),
             is_total ? look::strong : look::body, is_total ? look::ink : look::muted);
        text(std::string("amount_") + line.name, right, y, 200, 24, "", is_total ? look::heading : look::body,
             look::ink, engine::Align::right);
        y += line_height;
    }
}

static void create_payment() {
    const Inside inside(card("checkout_payment", look::center, payment_y, look::inner_width, 68));
    constexpr double width = 108;
    picture("payment_logo_shopping", 46, 34, 60, 40, "");
    text("payment_last_four_digits_shopping", 92, 34, 180, 24, "", look::strong, look::ink);
    button("change_credit_cart_for_shopping", look::inner_width - 8 - width / 2, 34, width, _Word("Change"),
           button_change_credit_cart_for_shopping_onRelease, ButtonRole::tinted);
}

static void create_choices() {
    // The group outlives the chips in it: the captions below are drawn once, the chips again by
    // show_choices().
    choices = engine::make_group({_scene_globalScene, 0, choices_top, look::width, choices_height, 0, 0});
    const Inside inside(choices);
    text("select_delivery_method", look::margin, 14, look::inner_width, 20, _Word("Select Delivery Method"),
         look::caption, look::muted);
    text("select_tip", look::margin, 100, look::inner_width, 20, _Word("Select Tip"), look::caption,
         look::muted);
}

static void create() {
    band_head("back_to_shopping_cart", _Word("Checkout"));
    const Object loading = band_wait("wait_for_delivery_data");
    create_store();
    create_address();
    create_choices();
    create_summary();
    create_payment();
    const Object proceed =
        button("proceed_to_pay", order_y, _Word("Place Order"), img_proceed_to_pay_ended_touch);
    wait_for_delivery_data = {proceed, loading};
    wait_for_order = {proceed, wait_picture("wait_for_order_creation", look::center, order_y - 60, 48)};
}

static void begin_order(const std::vector<StoreItem>& items) {
    // Puts in the new business and compares with the old one in one step. The items must not be
    // empty. Coming back with the same business keeps the handover and the tip; another business,
    // or an order that went out, clears them.
    if (std::exchange(chosen_for, items.front().business) != items.front().business) {
        order = {};
        chosen_handover.reset();
        Tip_Value = 0;
    }
    // The lines, the address and the receipt are taken afresh at each visit, as the customer may
    // have changed them on other screens.
    order.lines = lines_to_order(items);
    order.customer = ride_origin();
    order.receipt = receipt_of(items);
    // A distance or charges worked out for the former address must not count for the new one, so
    // they are forgotten until the answers come.
    way.reset();
    knows_seller = has_settings = calculos_ready = false;
}

static void show_what_is_known() {
    // Until the store answers, the seller of the last visit shows, or at a first visit the name
    // kept with the cart.
    show_seller(order.seller.id.empty() ? Seller{.name = cart_business().name} : order.seller);
    const std::string business = cart_business().id;
    // The general picture goes on first, so that the banner of another business doesn't stay while
    // this one loads.
    _Texture(banner, "Portal/banner.png");
    show_remote_picture(banner, "business_main_banner__" + business + ".jpg", business_banner_key(business));
    const std::string address = short_address(order.customer);
    _Text("label_top_text_location_shopping", address.empty() ? _Word(no_address_yet) : address);
    show_amount("items", _Str(order.receipt.items));
    show_amount("subtotal", _Currency_Format(order.receipt.cost));
    // These five depend on the server's answers. The items and the subtotal above come from the
    // cart and are known already.
    for (const char* name : {"delivery", "usage", "tip", "card_fee", "total"})
        show_amount(name, _Word("Wait ..."));
    Display_Selected_Credit_Card_Shopping(Selected_Credit_Card, "img_payment_logo_shopping",
                                          "label_payment_last_four_digits_shopping");
    show_choices();
}

static void form17_Portrait_scene_beforeLoad() {
    // A wait left over from an earlier visit would make is_ordering() true and block the choices
    // and the button.
    wait_for_order(false);
    const std::vector<StoreItem> items = cart_items();
    // The cart screen in turn leads home when there is nothing in it.
    if (items.empty()) return back();
    begin_order(items);
    show_what_is_known();
    // Ends in form17_beforeload(), once the way and the settings are both known.
    wait_for_delivery_data(true);
    load_seller();
}

static const Screen screen{{.number = 17,
                            .create = create,
                            .before_load = form17_Portrait_scene_beforeLoad,
                            .back = back,
                            .leave = tell_unplaced_order}};

}  // namespace app::checkout_screen

// The trip is over. Its driver charges it: in cash, from the passenger's wallet or to the card. The passenger
// looks through what it costs. Both go on to the rating.
#include "app/display/news.h"
#include "app/platform/runtime.h"
#include "charge_screen.sql.h"
#include "screens/orders/both_places.h"
#include "screens/orders/rating_screen.h"
#include "screens/ride/ride.h"
#include "screens/ride/trips.h"
#include "screens/ride/who_pays.h"
#include "screens/wallet/wallet.h"

namespace app::charge_screen {

static Response Resp_TripData_Paid_Response{"Resp_TripData_Paid_Response"};
static Wait wait_for_charge;
static Object button_leave;

constexpr double places_top = page_top, receipt_top = places_top + places_height + 16,
                 button_y = look::height - 56;

// ---- the receipt

static std::string distance() { return _Str(_Int(trip.metres / 100) / 10) + " " + _Word("km"); }

static void show_method(double right, double y) {
    constexpr double logo_width = 36, logo_height = 24;
    picture("286328", right - logo_width / 2, y, logo_width, logo_height, "");
    text("906529402", right - logo_width - look::gap, y, 160, 24, "", look::strong, look::ink,
         engine::Align::right);
    Display_Selected_Credit_Card_Shopping(trip.method, "img_286328", "label_906529402");
}

// Lines from top to bottom, each begun by its caption.
class Receipt {
  public:
    void add(const std::string& caption, const std::string& value, const engine::Font& font = look::body) {
        begin_line(caption, font);
        text("valor_" + _Str(lines_), right, y(), 160, 26, value, font, look::ink, engine::Align::right);
    }
    void add_method() {
        begin_line(_Word("Payment Method:"), look::body);
        show_method(right, y());
    }
    // Right below his amount.
    void add_payer(const std::string& payer) {
        shift_ += 20;
        text("payer", right, y() + 7, right - left, 24, payer, look::strong, look::ink, engine::Align::right);
    }
    void add_rule() {
        const double rule_y = y() + line_height / 2 + 6;
        engine::make_line(card_, {left, rule_y}, {right, rule_y}, look::hairline, 1);
        shift_ += 12;
    }
    void end() { place_card(card_, receipt_top, y() + line_height / 2 + padding); }

  private:
    static constexpr double line_height = 42, padding = 12, left = 16, right = look::inner_width - left;

    double y() const { return padding + shift_ + (lines_ - 0.5) * line_height; }
    void begin_line(const std::string& caption, const engine::Font& font) {
        ++lines_;
        text("checkout_" + _Str(lines_), left, y(), 240, 26, caption, font,
             font.bold ? look::ink : look::muted);
    }

    Object card_ = open_card("receipt");
    Inside inside_{card_};
    double lines_ = 0, shift_ = 0;
};

static void show_passengers_receipt() {
    const double fee = trip.vehicle.usage_charge;
    Receipt receipt;
    receipt.add(_Word("Total Distance:"), distance());
    receipt.add_method();
    receipt.add(_Word("Trip Cost:"), _Currency_Format(trip.cost() - fee));
    receipt.add(_Word("Service fee Passenger:"), _Currency_Format(fee));
    receipt.add_rule();
    receipt.add(_Word("Total:"), _Currency_Format(trip.cost()), look::heading);
    receipt.end();
}

// With the name, because the person at the door may not be the one who has asked for the delivery.
static std::string payer() {
    const std::string payer = who_pays(trip).payer;
    if (payer.empty()) return "";
    return payer + " · " + (trip.store_name.empty() ? trip.passenger.name : trip.store_name);
}

static void show_drivers_receipt() {
    const Fare& fare = trip.fare;
    const double passenger_fee = trip.vehicle.usage_charge, driver_fee = trip.vehicle.usage_charge_driver;
    const double commission = trip.cost() - passenger_fee - driver_fee - fare.card_fee - fare.for_driver;
    Receipt receipt;
    receipt.add(_Word("Total Distance:"), distance());
    receipt.add_method();
    receipt.add(_Word("Total:"), _Currency_Format(trip.cost()), look::heading);
    receipt.add_payer(payer());
    receipt.add_rule();
    receipt.add(_Word("Service fee Passenger:"), _Currency_Format(passenger_fee));
    receipt.add(_Word("Service fee Driver:"), _Currency_Format(driver_fee));
    receipt.add(_Word("Service fee Credit Card:"), _Currency_Format(fare.card_fee));
    if (_Cents(commission) > 0) receipt.add(_Word("Commission:"), _Currency_Format(commission));
    receipt.add_rule();
    receipt.add(_Word("Payment for Driver:"), _Currency_Format(fare.for_driver), look::strong);
    receipt.end();
}

static double shown_cost = 0;
static std::string shown_method;
static bool was_paid = false;  // already when its driver came here: then it stays as long as he likes
static const OfUser shown_to_user{shown_cost, shown_method, was_paid};

static void show_receipt() {
    shown_cost = trip.cost();
    shown_method = trip.method;
    trip.is_mine_to_drive() ? show_drivers_receipt() : show_passengers_receipt();
}

// True for the passenger of a ride, not for the sender of a package.
static bool was_in_car() { return !trip.is_mine_to_drive() && trip.kind == Ride::Kind::ride; }

static void show_note(const std::string& note, const engine::Color& color = look::muted) {
    _Text("label_note", note);
    _Text_Color_RGB_Alpha("label_note", color.r, color.g, color.b, color.a);
}

// The driver still stands at the door of a store's customer.
static void show_dues() {
    if (trip.is_mine_to_drive())
        return show_note(who_pays(trip).at_door, trip.customer_owes == 0 ? look::ink : look::danger);
    show_note(was_in_car() ? _Word("Don`t forget your belongings") : "", look::danger);
}

// ---- the charge

static void go_on(const Trip& paid) {
    wait_for_charge(false);
    const auto rate_trip = [ended = Rated{paid.id, paid.origin.address, paid.destination.address, paid.stars,
                                          paid.review}] { rate(ended); };
    lead_on({.about = paid.code,
             .text = _Word("The payment has been completed successfully.") + "\n" + _Word("Rate this Trip"),
             .lead = rate_trip});
}

// The amounts show behind the message. From now on the driver can leave: he finds the trip again where he
// drives, and at the next start.
static void show_trip();

static void tell_no_answer(const std::function<void()>& again) {
    wait_for_charge(false);
    show_dues();
    button_leave.show(true);
    network_error(again, {.on_left = show_trip});
}

static void charge();

static void tell_refusal() {
    _Msgbox(_Word("Payment Rejected"), _Word("The card was refused.") + "\n" + who_pays(trip).fare);
}

// The wallet pays if it holds the fare. Otherwise the driver takes it in cash, and charges the trip again.
static void change_method(const std::string& method) {
    const auto changed = [] {
        show_receipt();
        if (trip.payment == "Credit Card" && !trip.is_paid) return change_method("Cash");
        if (trip.payment != "Credit Card") tell_refusal();
        if (trip.payment != "Cash") return charge();
        wait_for_charge(false);
        show_dues();
    };
    wait_for_charge(true);
    change_payment(method, changed, [method] { tell_no_answer([method] { change_method(method); }); });
}

// He has gone to see what somebody brings him.
static void lead_back_to(const Trip& unpaid) {
    const auto open = [unpaid] { open_trip(unpaid); };
    lead_on({.about = unpaid.code, .text = _Word("Charge this Trip"), .lead = open});
}

// The trip's own screen may have begun the charge, before its end.
static void Ride_Payment_Completed(const Trip& charged, CardPayment how) {
    whatever_shows([&] {
        if (how == CardPayment::approved) return go_on(charged);
        if (trip.id != charged.id) return lead_back_to(charged);
        how == CardPayment::unanswered ? tell_no_answer(charge) : change_method("Wallet");
    });
}

// This takes a while where answers are lost: the driver must not take cash for what the card pays.
static void charge_passengers_card() {
    show_note(_Word("The card is being charged. This goes on by itself, and only once."));
    _Pay_Credit_Card_Order(trip.id,
                           [charged = trip](CardPayment how) { Ride_Payment_Completed(charged, how); });
}

// The phone may still owe the server the fare with its bonus, if it was offline since the acceptance.
static void wait_for_fare() {
    constexpr double pause_ms = 1000;
    constexpr int most_looks = 15;
    static int looks = 0;
    deliver_what_is_due();
    if (++looks % most_looks == 0) return tell_no_answer(charge);
    _Timer_Create(pause_ms, charge);
}

static void TripData_Paid_Response_Completed() {
    const Row answer = Resp_TripData_Paid_Response.DB_REC;
    if (!answer.exists()) return _Goto(screens::driver_console);  // the staff has taken it away
    take_trip(answer);
    if (trip.id != answer["ID"].number()) return;  // he looks at another one by now
    if (trip.is_paid) return go_on(trip);
    if (answer["PLAN_NAME"].empty()) return wait_for_fare();
    if (trip.payment == "Credit Card") return charge_passengers_card();
    wait_for_charge(false);
    show_receipt();
    _Msgbox("", _Word("The fare has changed.") + "\n" + who_pays(trip).fare);
}

static void charge() {
    wait_for_charge(true);
    _DB_Retrieve_Light(_Server_URL, sql::settle, {{"id", trip.id}, {"UID", UserID}, {"taken", shown_cost}},
                       Resp_TripData_Paid_Response, TripData_Paid_Response_Completed,
                       [] { tell_no_answer(charge); });
}

// The answer to a charge may have been lost, or another phone of the driver has charged it. A refused card
// takes its fee out of what the passenger has before him.
static void show_trip() {
    if (_a != screens::charge || waits_for_server()) return;
    if (trip.is_mine_to_drive() && trip.is_paid && !was_paid && !msgbox_is_open()) return go_on(trip);
    if (trip.cost() != shown_cost || trip.method != shown_method) show_receipt();
}

static void button_charge_trip_onRelease() { trip.is_mine_to_drive() ? charge() : go_on(trip); }

// ---- the screen

static void create() {
    header_band("header_band");
    text("8047749", look::margin, look::header_height / 2, 300, 44, _Word("Checkout [trip]"), look::heading,
         look::white);
    create_places(places_top);
    text("note", look::center, button_y - 60, look::inner_width, 44, "", look::strong, look::muted,
         engine::Align::center);
    button_leave = button(
        "leave_charge", button_y - 120, _Word("Home"), [] { _Goto(screens::home); }, ButtonRole::plain);
    wait_for_charge = {button("charge_trip", button_y, "", button_charge_trip_onRelease),
                       band_wait("wait_for_change_for_this_trip")};
    follow_trip(show_trip);
}

static void form18_Portrait_scene_beforeLoad() {
    use_settings_of(area_of(trip));
    const bool is_driver = trip.is_mine_to_drive();
    wait_for_charge(false);
    button_leave.show(false);
    show_places(trip.origin.address, trip.destination.address);
    show_receipt();
    _Text("button_charge_trip", is_driver ? _Word("Charge this Trip") : _Word("Review this Trip"));
    show_dues();
    was_paid = trip.is_paid;
    look_at_trips();
}

// A trip without a fare is settled without a question.
static void active() {
    if (trip.cost() == 0) return button_charge_trip_onRelease();
    if (was_in_car() && !Panic_Activated) _Msgbox("", _Word("Don`t forget your belongings"));
}

static const Screen screen{
    {.number = 18, .create = create, .before_load = form18_Portrait_scene_beforeLoad, .active = active}};

}  // namespace app::charge_screen

// Jobs for a driver who is online: one is looked for every second, shown for five, and taken or left.
#include "screens/trip/offers.h"

#include "app/runtime.h"
#include "form32_portrait.sql.h"

namespace app::form32 {

static Response Job_Requested_Resp{"Job_Requested_Resp"};
static Response Verify_Pending_Job_Resp{"Verify_Pending_Job_Resp"};
static Response Pending_Trip_Rejected_Resp{"Pending_Trip_Rejected_Resp"};
static Response Pending_Trip_Accepted_Resp{"Pending_Trip_Accepted_Resp"};
static Response Resp_Get_Passenger_Id{"Resp_Get_Passenger_Id"};

constexpr double second_ms = 1000;

// ---- what the server offers

struct Offer {
    std::string id;
    double metres_to_pickup = 0, metres = 0;
    double cost = 0, bonus = 0;  // the bonus in percent, on top
    std::string payment;
    std::string pickup, destination;  // addresses
    bool is_delivery = false, is_for_business = false;
    std::string photo_id, description;  // of a package
    std::string store_order;            // that it brings, or "0"

    bool has_details() const { return !photo_id.empty() || !description.empty(); }
};
static Offer offer;

// 20 fields, joined by "|". What people write about a package may hold one more: the fields after it are
// counted from the end.
static Offer offer_in(const std::string& reply) {
    constexpr double description = 13, field_count = 20;
    const List fields = _String_to_Table(reply, "|");
    const double surplus = std::max(fields.count() - field_count, 0.0);
    const auto field = [&](double i) { return fields[i > description ? i + surplus : i]; };
    const List geodata = _String_to_Table(_Dec_base64(field(8)), "~~|~~");
    Offer found{.id = field(3),
                .metres_to_pickup = _Val(field(2)),
                .metres = _Val(field(5)),
                .cost = _Val(field(4)),
                .bonus = _Val(field(9)),
                .payment = field(20),
                .pickup = geodata[1],
                .destination = geodata[8],
                .is_delivery = field(10) == "T",
                .is_for_business = field(11) == "T",
                .photo_id = field(12),
                .description = field(description),
                .store_order = field(14)};
    for (double i = 1; i <= surplus; ++i) found.description += "|" + fields[description + i];
    return found;
}

// ---- looking for one

static Timer next_search;

static void search_in_a_second();

static void Job_Requested_Received() {
    const std::string reply = Job_Requested_Resp;
    if (Job_Requested_Resp.failed() || reply.empty() || reply.starts_with("ERR")) return search_in_a_second();
    offer = offer_in(reply);
    go_on_with(State::offered);
}

static void ask_for_job() {
    constexpr double patience_seconds = 5, oldest_minutes = 1000;
    _Plain_Request("/Search_Pending_Trips.asp",
                   {{"Db", _ASP_Db},
                    {"Pwd", _ASP_Pwd},
                    {"CurrentUserId", UserID},
                    {"current_lat", _Global_Lat},
                    {"current_lon", _Global_Lon},
                    {"vehicleid", Vehic_Id_Selected.value_or("")},
                    {"MaxDistance", _Driver_Dispatch_Radius_Mts},
                    {"MaxOld", oldest_minutes},
                    {"Vehicle_Type", _Enc_base64(_Current_Vehicle_Type)},
                    {"DOW", _Delivery_Own_Driver_Vehicle ? "T" : "F"}},
                   Job_Requested_Resp, in_this_state(Job_Requested_Received), patience_seconds);
}

static void search_in_a_second() { next_search = _Timer_Create(second_ms, in_this_state(ask_for_job)); }

void search(bool is_on) {
    _Timer_Cancel(next_search);
    if (is_on) search_in_a_second();
}

// ---- the offer on the screen

static Object offer_card, time_left;
static Timer next_tick;
static double Job_Time_Out_Counter = 0;  // seconds

constexpr double card_width = look::width - 2 * look::gap, card_height = 336, card_top = 44;
constexpr double hidden_y = -card_height, shown_y = card_top + card_height / 2;
constexpr double seconds_to_answer = 5, time_width = card_width - 48;

static std::string kilometres(double metres) { return _Str(_Int(metres / 100) / 10) + " " + _Word("Kms."); }

static std::string kind_of_pickup() {
    if (!offer.is_delivery) return _Word("Passenger Pickup from");
    return offer.is_for_business ? _Word("Business Pickup from") : _Word("Package Pickup from");
}

static engine::Color bonus_color(double percent) {
    if (percent > 50) return {1, 0, 0};
    return percent > 20 ? engine::Color{0.5, 0.5, 0} : engine::Color{0.14, 0.42, 0.07};
}

static std::string bonus_line() {
    if (offer.bonus == 0) return "";
    const double cost = _Int(_Money(offer.cost * (1 + offer.bonus / 100)) * 10) / 10;  // cut to tenths
    return _Word("Additional Incentive:") + " + " + _Str(offer.bonus) + "%\n" + _Word("Cost") + ": $ " +
           _Str(cost);
}

static void fill_card() {
    const bool has_price = offer.cost > 0;  // a store's own delivery has none
    const std::string prefix = "label_new_ride_notification_";
    _Text(prefix + "pickup_from_label", kind_of_pickup());
    _Text(prefix + "pickup_distance", kilometres(offer.metres_to_pickup));
    _Text(prefix + "pickup_initial_adr", offer.pickup);
    _Text(prefix + "destination", offer.destination);
    _Text(prefix + "cost_distance", _Word("Cost:") + " $ " + fare_text(offer.cost) + "  " +
                                        _Word("Distance:") + " " + _Str(offer.metres / 1000) + " " +
                                        _Word("Kms."));
    _Text(prefix + "tip", bonus_line());
    const auto [red, green, blue, alpha] = bonus_color(offer.bonus);
    _Text_Color_RGB_Alpha(prefix + "tip", red, green, blue, alpha);
    _Text(prefix + "pay_type_title", has_price ? _Word("Payment") : "");
    _Text(prefix + "pay_type", has_price ? _Word(offer.payment) : "");
    _Visible("img_new_ride_notification_more_info", offer.has_details());
}

static void show_time_left() {
    time_left.resize(time_width * (1 - Job_Time_Out_Counter / seconds_to_answer), time_left.size().height);
}

static void leave_offer() { go_on_with(State::online); }

static void Job_Verification_Received() {
    if (!(Verify_Pending_Job_Resp == "AVAILABLE")) leave_offer();
}

static void every_second() {
    ++Job_Time_Out_Counter;
    show_time_left();
    if (Job_Time_Out_Counter == seconds_to_answer) return leave_offer();
    _Plain_Request("/Verify_Pending_Trip_Status.asp",
                   {{"Db", _ASP_Db}, {"Pwd", _ASP_Pwd}, {"Pending_Id", offer.id}}, Verify_Pending_Job_Resp,
                   in_this_state(Job_Verification_Received));
}

static void slide(double y) {
    constexpr double slide_ms = 250;
    _Transition_Cancel("offer");
    _Transition(offer_card, "offer", "moveTo", {.x = look::center, .y = y, .time = slide_ms});
}

void show_offer(bool is_on) {
    _Timer_Cancel(next_tick);
    if (!is_on) return slide(hidden_y);
    Job_Time_Out_Counter = 0;
    fill_card();
    show_time_left();
    offer_card.to_front();
    slide(shown_y);
    next_tick = _Timer_Create(second_ms, in_this_state(every_second), 0);
}

// ---- the answer

static void button_new_ride_notification_reject_onRelease() {
    if (state() != State::offered) return;
    _Plain_Request(
        "/Reject_Pending_Trip.asp",
        {{"Db", _ASP_Db}, {"Pwd", _ASP_Pwd}, {"vehicle_id", *Vehic_Id_Selected}, {"Pending_Id", offer.id}},
        Pending_Trip_Rejected_Resp);
    leave_offer();
}

// The customer of a store hears that his order is on its way.
static void tell_customer() {
    const auto Get_Passenger_Id_Completed = [] {
        if (!Resp_Get_Passenger_Id.found()) return;
        _Send_Whatsapp(_W_Notification_Sound_Delivery_Completed, Resp_Get_Passenger_Id.DB_REC["PHONE"][1],
                       _W_Notification_Sound_Delivery_Completed_T, "esta en progreso");
    };
    if (trip.store_order != 0)
        _DB_Retrieve_Light(_Server_URL, sql::customer, {{"OID", trip.store_order}}, Resp_Get_Passenger_Id,
                           Get_Passenger_Id_Completed);
}

static void load_job() {
    const auto take_up = in_this_state([] {
        tell_customer();
        take_up_job();
    });
    load_trip(_Val(offer.id), take_up,
              in_this_state([] { _Timer_Create(second_ms, in_this_state(load_job)); }));
}

static void accept();

// Without an answer nobody knows who has the job, so the server is asked again. It tells the one who has it
// the same each time.
static void Pending_Trip_Accepted() {
    const Response& answer = Pending_Trip_Accepted_Resp;
    if (answer.failed()) return void(_Timer_Create(second_ms, in_this_state(accept)));
    if (answer == "OK") return load_job();
    const bool has_other = answer == "TAKEN_BY_ANOTHER";
    leave_offer();
    _Flying_Box(has_other ? _Word("This Ride is taken already !")
                          : _Word("This Ride is not available anymore !") + "\n" +
                                _Word("Restart your service to check the status of your vehicle."));
}

static void accept() {
    _Plain_Request("/Accept_Pending_Trip.asp",
                   {{"Job_Order_Id_for_Business", offer.store_order},
                    {"Db", _ASP_Db},
                    {"Pwd", _ASP_Pwd},
                    {"driver_id", UserID},
                    {"vehicle_id", *Vehic_Id_Selected},
                    {"Pending_Id", offer.id}},
                   Pending_Trip_Accepted_Resp, in_this_state(Pending_Trip_Accepted));
}

static void button_new_ride_notification_accept_onRelease() {
    if (state() != State::offered) return;
    go_on_with(State::accepting);
    accept();
}

// ---- the card

static Object answer_button(const std::string& name, double x, const std::string& caption,
                            const engine::Color& color, std::function<void()> on_release) {
    const Object made = button("new_ride_notification_" + name, x, card_height - 52, 152, caption,
                               std::move(on_release), ButtonRole::filled);
    static_cast<void>(color);
    return made;
}

static void create_place(const std::string& caption, const std::string& address, double y,
                         const engine::Color& dot) {
    constexpr double text_x = 44, text_width = card_width - text_x - 76;
    engine::make_shape({offer_card, 24, y, 12, 12}, {.fill = dot, .radius = 6});
    text("new_ride_notification_" + caption, text_x, y, text_width, 20, "", look::caption, look::muted);
    text("new_ride_notification_" + address, text_x, y + 32, text_width, 44, "", look::strong, look::ink);
}

void create_offer() {
    offer_card = card("new_ride_notification_rounded_back", look::center, hidden_y, card_width, card_height);
    offer_card.on_touch([](const Touch&) {});
    const Inside inside(offer_card);
    constexpr double middle = card_width / 2, right = card_width - 24;
    create_place("pickup_from_label", "pickup_initial_adr", 26, look::success);
    create_place("destination_label", "destination", 104, look::brand);
    _Text("label_new_ride_notification_destination_label", _Word("Destination"));
    text("new_ride_notification_pickup_distance", right, 26, 72, 20, "", look::caption, look::muted,
         engine::Align::right);
    text("new_ride_notification_cost_distance", middle, 186, card_width - 48, 28, "", look::heading,
         look::ink, engine::Align::center);
    text("new_ride_notification_tip", middle, 226, card_width - 48, 44, "", look::strong, look::ink,
         engine::Align::center);
    text("new_ride_notification_pay_type_title", middle, card_height - 64, 100, 20, "", look::caption,
         look::muted, engine::Align::center);
    text("new_ride_notification_pay_type", middle, card_height - 42, 100, 22, "", look::strong, look::ink,
         engine::Align::center);
    answer_button("accept", 24 + 76, _Word("ACCEPT"), look::success,
                  button_new_ride_notification_accept_onRelease);
    answer_button("reject", card_width - 24 - 76, _Word("REJECT"), look::danger,
                  button_new_ride_notification_reject_onRelease);
    time_left = engine::make_shape({offer_card, 24, card_height - 12, time_width, 4, 0, 0.5},
                                   {.fill = look::brand, .radius = 2});
}

}  // namespace app::form32

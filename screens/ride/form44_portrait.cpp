// Active rides: to go back into one of them, or to begin another. Who has none goes on at once.
#include "app/runtime.h"
#include "form44_portrait.sql.h"

namespace app::form44 {

static Response Resp_Active_Current_Rides{"Resp_Active_Current_Rides"};
static ServerList rides;
static Object button_initiate_new_ride;

static void img_back_to_home_ended_touch() { _Goto("4p"); }

static void button_initiate_new_ride_onRelease() {
    // 0 clears an id that resume may have left here, since both ways lead to "6p".
    _Forced_Rebuild_Order = 0;
    _Goto("6p");
}

static void resume(const std::string& id) {
    // The ride is opened only from this callback, so the id is captured by value. Both globals are
    // set before the screen changes.
    _Check_Internet_Connection(_Public_Host(), [id] {
        if (visit_is_over()) return;  // touched twice, or another ride was begun meanwhile
        _Forced_Rebuild_Order = _Val(id);
        _Forced_Rebuild_Restaurant_Order_Customer_Side = false;
        _Goto("6p");
    });
}

static std::string kind_of(double row) {
    const std::string store = rides.record["DELIVERY_RESTAURANT"][row],
                      package = rides.record["DELIVERY"][row];
    // The flags are compared as texts. Whatever fits neither of these two pairs falls to the last
    // line, so a ride with "T" for the store is a business delivery whatever the other flag says.
    if (store == "F" && package == "F") return _Word("Passenger Ride");
    if (store == "F" && package == "T") return _Word("Package Delivery");
    return _Word("Business Delivery");
}

// A row is as high as its addresses need: they may be long, and tell one ride from another.
constexpr double line = 20, address_x = 76, address_width = look::inner_width - address_x - 16;

static double height_of(const std::string& address) {
    // An empty or short address still takes one line, 20.
    return std::max(line, _Get_Text_Height(address, address_width, "", false, look::body.size));
}

static double row_height(double n) {
    constexpr double with_short_addresses = 200;
    // The 200 already hold two addresses of one line each, so those 40 come off before the real
    // heights are added: addresses of 20 and 60 give 200 - 40 + 80 = 240.
    return with_short_addresses - 2 * line + height_of(rides.record["ADR1"][n]) +
           height_of(rides.record["ADR2"][n]);
}

static void draw_place(const std::string& name, double top, const std::string& word,
                       const std::string& address) {
    // `top` is the upper edge, but text() takes the middle, hence half the height. The word stays
    // level with the first line of a long address.
    const double height = height_of(address);
    text(name + "_word", 16, top + line / 2, address_x - 20, line, word, look::strong, look::ink);
    text(name, address_x, top + height / 2, address_width, height, address, look::body, look::ink);
}

static void table_7784192_onRowRender(const RowEvent& event) {
    const Inside row(event.row);
    // The row's number, which add_rides passed to _Insert_Row as its last argument.
    const double n = event.data[1].number();
    const Record& ride = rides.record;
    const std::string id = ride["ID"][n], vehicle = ride["VEHICLE_DESC"][n];
    // The card is 12 lower than its row, which leaves a gap between cards. The destination begins
    // 6 below the end of the first address, which starts at 94: if that is 40 high, at 140.
    const double height = row_height(n) - 12, destination_top = 100 + height_of(ride["ADR1"][n]),
                 foot = height - 26;
    const Object box =
        card("ride_" + id, look::center, row_height(n) / 2, look::inner_width, height, [id] { resume(id); });
    const Inside inside(box);
    text("ride_kind", 16, 26, look::inner_width - 32, 24, kind_of(n) + " [" + ride["VEHICLE_TYPE"][n] + "]",
         look::strong, look::ink);
    text("ride_date", 16, 52, look::inner_width - 32, 20, ride["FECHO"][n], look::caption, look::muted);
    text("ride_vehicle", 16, 78, look::inner_width - 32, 20,
         vehicle.empty() ? _Word("Waiting for a driver") : vehicle, look::body,
         vehicle.empty() ? look::warning : look::ink);
    draw_place("ride_from", 94, _Word("From:"), ride["ADR1"][n]);
    draw_place("ride_to", destination_top, _Word("To:"), ride["ADR2"][n]);
    text("ride_payment", 16, foot, 260, 20,
         _Word("Payment Method:") + " " + replace_plain(ride["CREDIT_CARD"][n], "|", " "), look::caption,
         look::muted);
    text("ride_id", look::inner_width - 16, foot, 130, 20, _Word("Order Id:") + id, look::caption,
         look::muted, engine::Align::right);
}

static void add_rides() {
    // Rows count from 1. The height has to come from the same row_height that the card is drawn
    // with, or a card with long addresses would not fit its row.
    for (double row = 1; row <= rides.record.RECORDCOUNT; ++row)
        _Insert_Row(rides.table, 0, row_height(row), true, row);
}

// Who has no ride sees nothing of this screen pass by.
static void show_page(bool shown) {
    _Visible("label_page_title", shown);
    _Visible(button_initiate_new_ride, shown);
    shown ? _Create_Floating_Tabbar(0) : _Remove("_group_floating_tabbar");
}

static void Active_Current_Rides_Received() {
    // This check comes before show_page, so that the page is still hidden when the user is sent
    // on.
    if (Resp_Active_Current_Rides.none()) return button_initiate_new_ride_onRelease();
    show_page(true);
    rides.show_answer(Resp_Active_Current_Rides, add_rides);
}

static void load() {
    rides.ask(sql::active_rides, {{"UID", UserID}}, Resp_Active_Current_Rides, Active_Current_Rides_Received);
}

static void create() {
    page_head("back_to_home", _Word("Current Active Rides"), img_back_to_home_ended_touch);
    button_initiate_new_ride = button("initiate_new_ride", page_top + 32, _Word("Initiate a new Ride"),
                                      button_initiate_new_ride_onRelease);
    rides.create({.name = "7784192", .load = load, .on_row = table_7784192_onRowRender}, page_top + 72,
                 look::height - look::tabbar_height);
}

static void form44_Portrait_scene_beforeLoad() {
    deliver_what_is_due();  // a request that was deleted without connection is none of them
    // Stays hidden until Active_Current_Rides_Received has found rides; otherwise title and button
    // would flash up before a new ride begins.
    show_page(false);
    rides.forget();
    rides.renew();
}

static const Screen screen{{.number = 44,
                            .create = create,
                            .before_load = form44_Portrait_scene_beforeLoad,
                            .back = img_back_to_home_ended_touch}};

}  // namespace app::form44

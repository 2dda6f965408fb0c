// Shows the owner of a store the driver of one of his orders: his name, his vehicle, and how far he is.
#include "screens/business/delivery_driver_screen.h"

#include "app/platform/runtime.h"
#include "delivery_driver_screen.sql.h"
#include "screens/orders/order_state.h"
#include "screens/ride/trip.h"

namespace app {

// Asks the server for the delivery of one order and draws the answer as two cards, the delivery
// above its driver. show_driver_of() keeps the order and opens the screen;
// form80_Portrait_scene_beforeLoad() then makes an empty group and load() sends the request. The
// answer reaches _Get_Delivery_Drivers_Details(), which draws the cards, or tells the owner that
// there is no driver and leads back to the store's orders. Both cards build their lines with
// draw(), whose result decides how high a card becomes and so where the next thing goes.
static double delivered_order = 0;

// The order has to be stored before the screen opens, because load() sends delivered_order as
// "Oid".
void show_driver_of(double order) {
    delivered_order = order;
    _Goto(screens::delivery_driver);
}

namespace delivery_driver_screen {

static Response Resp_Get_Delivery_Drivers_Details{"Resp_Get_Delivery_Drivers_Details"};
static Object details, img_wait_for_driver;

static void img_back_to_order_ended_touch() { _Goto(screens::store_orders); }

// ---- lines on a card, from its top down: a caption, and what it says

constexpr double padding = 16, line_height = 34;

namespace {
// A text with `wraps` is measured and may take several lines; the others are given the height of
// one.
struct Line {
    std::string caption, text;
    bool wraps = false;
};
}  // namespace

// Things that aren't known yet, such as the end, get no line. `right` is where the texts end. Answers where
// the lines do.
static double draw(const std::vector<Line>& lines, double y, double right) {
    constexpr double text_x = 132, leading = 22;
    for (const Line& line : lines) {
        if (line.text.empty()) continue;
        const double width = right - text_x, middle = y + line_height / 2;
        // A wrapped text is never lower than one line. If it measures 44, its middle moves down by
        // (44 - 22) / 2 = 11, which keeps its first line level with the caption, and y advances by
        // 34 + 44 - 22 = 56 instead of 34.
        const double height =
            line.wraps ? std::max(leading, engine::measure_text(line.text, look::strong, width).height)
                       : leading;
        // Object names are built from the translated captions, so lines on the same card need
        // captions that differ.
        text("caption_" + line.caption, padding, middle, text_x - padding - 8, leading,
             captioned(line.caption, ""), look::body, look::muted);
        text("delivery_" + line.caption, text_x, middle + (height - leading) / 2, width, height, line.text,
             look::strong, look::ink);
        y += line_height + height - leading;
    }
    return y;
}

constexpr double right_edge = look::inner_width - padding;

// An empty answer means that neither side has cancelled; draw_delivery() then shows the state of
// the order instead.
static std::string cancellation(const std::string& type) {
    if (type == cancelled_by_driver) return _Word("The driver has cancelled this delivery.");
    return type == cancelled_by_customer ? _Word("You have cancelled this delivery.") : "";
}

// Opens the card, fills it, and places it last, since its height depends on which lines have a
// text and on how far the address wraps. Answers the y at which the next card begins, 16 below
// this one.
static double draw_delivery(const Row& delivery, double top) {
    const Object box = open_card("delivery");
    const Inside inside(box);
    const std::string cancelled = cancellation(delivery["TRIP_TYPE"]);
    text("delivery_state", padding, padding + 16, right_edge - padding, 32,
         cancelled.empty() ? _Word(order_state(delivery["ORDER_TYPE"]).name) : cancelled, look::heading,
         cancelled.empty() ? look::ink : look::danger);
    const double end = draw({{_Word("OTP:"), delivery["OTP"]},
                             {_Word("OTP2:"), delivery["OTP2"]},
                             {_Word("Destination"), delivery["ADR2"], true},
                             {_Word("Started:"), delivery["FECHO_STARTED_BY_DRIVER"]},
                             {_Word("Ended:"), delivery["FECHO_ENDED_BY_DRIVER"]}},
                            padding + 40, right_edge);
    constexpr double between = 16;
    return place_card(box, top, end + padding) + between;
}

// Draws in two steps because the pictures differ in width: the lines about the driver stop 8 short
// of his photo, those about the vehicle 8 short of the wider vehicle photo.
static void draw_driver(const Row& delivery, double top) {
    const Object box = open_card("delivery_driver");
    const Inside inside(box);
    constexpr double photo = 72, vehicle_width = 100, vehicle_height = 64;
    const std::string driver = delivery["DRIVER_ID"], vehicle = delivery["VEHICLE_ID"];
    text("driver_information", padding, padding + 16, 300, 32, _Word("Driver Information"), look::heading,
         look::ink);
    // The corner radius is half of the photo's side, 36 of 72, which makes it a circle.
    show_remote_picture(
        picture("driver_photo", right_edge - photo / 2, padding + photo / 2, photo, photo, "", {}, photo / 2),
        "profile__" + driver + ".jpg", "$T_Driver" + driver + ".jpg");
    const double vehicle_y = draw({{_Word("Name"), delivery["FIRST_NAME"] + " " + delivery["LAST_NAME"]},
                                   {_Word("Phone"), delivery["PHONE"]},
                                   {_Word("Email"), delivery["EMAIL"]}},
                                  padding + 44, right_edge - photo - 8);
    const double end =
        draw({{_Word("Car Type"), delivery["CARTYPE1"]},
              {_Word("Vehicle"), delivery["MAKE"] + " " + delivery["MODEL"] + " " + delivery["YEAR"]},
              {_Word("License Plate"), delivery["LICENSEPLATE"]},
              {_Word("Color"), delivery["COLOR"]}},
             vehicle_y, right_edge - vehicle_width - 8);
    // The photo is centred on the height that the vehicle's lines really take: with four single
    // lines, 4 * 34 = 136, its middle is 68 below vehicle_y.
    show_remote_picture(picture("vehicle_photo", right_edge - vehicle_width / 2, (vehicle_y + end) / 2,
                                vehicle_width, vehicle_height, "", {}, 8),
                        "vehicle_1__" + vehicle + ".jpg", "$T_Vehicle" + vehicle + ".jpg");
    place_card(box, top, end + padding);
}

// ---- the answer

static void load();

// Hides the wait sign before anything else, so that it is gone whether a driver was found or not.
static void _Get_Delivery_Drivers_Details() {
    img_wait_for_driver.show(false);
    if (!Resp_Get_Delivery_Drivers_Details.found())
        return _Msgbox("", _Word("There is no driver associated to this order"),
                       img_back_to_order_ended_touch);
    const Inside inside(details);
    const Row delivery = Resp_Get_Delivery_Drivers_Details.DB_REC;
    // The inner call runs first: it draws the delivery at 0, and its result is the top of the
    // driver's card.
    draw_driver(delivery, draw_delivery(delivery, 0));
}

// Declared ahead of the answer's handler, and named again inside its own failure handler, which
// gives it to network_error() together with the way back.
static void load() {
    img_wait_for_driver.show(true);
    _DB_Retrieve_Light(_Server_URL, sql::delivery, {{"Oid", delivered_order}, {"UID", UserID}},
                       Resp_Get_Delivery_Drivers_Details, unless_left(_Get_Delivery_Drivers_Details), [] {
                           // The answer's handler doesn't run on this path, so the sign has to be
                           // hidden here as well.
                           img_wait_for_driver.show(false);
                           network_error(load, {.on_left = img_back_to_order_ended_touch});
                       });
}

// ---- the screen

static void create() {
    band_head("back_to_order", _Word("Delivery"));
    img_wait_for_driver = band_wait("wait_for_driver_details");
}

// The cards are drawn anew for each answer, so the old group goes first; otherwise the last
// order's cards would still be there while the new one loads.
static void form80_Portrait_scene_beforeLoad() {
    details.remove();
    details =
        engine::make_group({_scene_globalScene, 0, page_top, look::width, look::height - page_top, 0, 0});
    load();
}

static const Screen screen{{.number = 80,
                            .create = create,
                            .before_load = form80_Portrait_scene_beforeLoad,
                            .back = img_back_to_order_ended_touch}};

}  // namespace delivery_driver_screen
}  // namespace app

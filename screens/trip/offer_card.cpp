#include "screens/trip/offer_card.h"

#include "app/platform/runtime.h"
#include "screens/maps/panel.h"
#include "screens/ride/fares.h"

namespace app::driver_console_screen {

static Object offer_card, time_left, details;
static Offer shown;

constexpr double slide_ms = 250;
constexpr double card_width = look::width - 2 * look::gap, card_height = 326, card_top = 20;
constexpr double hidden_y = -card_height, shown_y = card_top + card_height / 2;
constexpr double button_width = 152;

// ---- what is to be brought

bool is_reading_details() { return details.exists() && _a == screens::driver_console; }

void Close_More_Info() { details.remove(); }

static void add_photo(double top) {
    constexpr double width = look::inner_width, height = width * 600 / 480;
    const Object photo =
        picture("package", look::center, top + height / 2, width, height, "", {}, look::card_radius);
    show_remote_picture(photo, "Delivery_" + shown.photo_id + "_Image.jpg",
                        "$T_Current_Package_Delivery_Image_" + shown.photo_id);
}

// The photo follows the description, however long that is: both scroll.
static void img_new_ride_notification_more_info_ended_touch() {
    const bool has_photo = !shown.photo_id.empty();
    const bool is_from_store = shown.is_delivery && shown.is_for_business;
    const double top = has_photo ? 200 : 560, height = look::height - top - panel_head;
    const Panel panel = open_panel(
        top, is_from_store ? _Word("Business Delivery Details") : _Word("Package Delivery Details"),
        Close_More_Info);
    details = panel.all;
    const Inside page(engine::make_scroll({panel.sheet, 0, panel_head, look::width, height, 0, 0},
                                          /*vertical=*/true, /*horizontal=*/false, {}));
    const double text_height = engine::measure_text(shown.description, look::body, look::inner_width).height;
    text("package_description", look::margin, text_height / 2, look::inner_width, text_height,
         shown.description, look::body, look::ink);
    if (has_photo) return add_photo(text_height + 2 * look::gap);
    text("no_package_image", look::center, text_height + 48, look::inner_width, 24,
         _Word("No Image Available"), look::body, look::muted, engine::Align::center);
}

// ---- the offer

std::string kind_of_pickup(const Offer& offer) {
    if (!offer.is_delivery) return _Word("Passenger Pickup from");
    return offer.is_for_business ? _Word("Business Pickup from") : _Word("Package Pickup from");
}

static std::string kilometres(double metres) { return _Str(_Int(metres / 100) / 10) + " " + _Word("Kms."); }

static std::string bonus_line() {
    if (shown.bonus == 0) return "";
    const double cost = _Int(_Money(shown.cost * (1 + shown.bonus / 100)) * 10) / 10;  // cut to tenths
    return captioned(_Word("Additional Incentive:"), "+ " + _Str(shown.bonus) + "%") + "\n" +
           captioned(_Word("Cost"), _Currency_Format(cost));
}

static engine::Color bonus_color() {
    if (shown.bonus > 50) return {1, 0, 0};
    return shown.bonus > 20 ? engine::Color{0.5, 0.5, 0} : engine::Color{0.14, 0.42, 0.07};
}

static void fill_card() {
    const bool has_price = shown.cost > 0;  // what a store's own driver brings has none
    const auto tell = [](const std::string& part, const std::string& text) {
        _Text("label_new_ride_notification_" + part, text);
    };
    tell("pickup_from_label", kind_of_pickup(shown));
    tell("pickup_distance", kilometres(_Int(shown.metres_to_pickup / 100) * 100));
    tell("pickup_initial_adr", shown.pickup);
    tell("destination", shown.destination);
    const std::string cost = captioned(_Word("Cost:"), _Currency_Format(shown.cost)) + "  ";
    tell("cost_distance", (has_price ? cost : "") + captioned(_Word("Distance:"), kilometres(shown.metres)));
    tell("tip", bonus_line());
    tell("pay_type_title", has_price ? _Word("Payment") : "");
    tell("pay_type", has_price ? _Word(shown.payment) : "");
    const auto [red, green, blue, alpha] = bonus_color();
    _Text_Color_RGB_Alpha("label_new_ride_notification_tip", red, green, blue, alpha);
    _Visible("img_new_ride_notification_more_info", !shown.photo_id.empty() || !shown.description.empty());
}

static void let_bonus_blink(bool on) {
    const std::string tip = "label_new_ride_notification_tip";
    _Transition_Cancel("IncentiveBonus");
    _Alpha(tip, 1);
    if (on) _Transition(tip, "IncentiveBonus", "blink", {.time = 1000});
}

static void slide(double y) {
    _Transition(offer_card, "offer", "moveTo", {.x = look::center, .y = y, .time = slide_ms});
}

void show_offer_card(const Offer& offer) {
    shown = offer;
    fill_card();
    let_bonus_blink(shown.bonus > 0);
    time_left.set_scale(1, 1);
    offer_card.to_front();
    if (_a == screens::driver_console) _Remove("img__flying_box");  // nothing lies over an offer
    slide(shown_y);
}

void hide_offer_card() {
    Close_More_Info();
    let_bonus_blink(false);
    slide(hidden_y);
}

void show_time_left(double part) {
    _Transition(time_left, "time left", "scaleTo", {.time = slide_ms, .x_scale = part});
}

// ---- its parts

static void answer_button(const std::string& name, double x, const std::string& caption,
                          const engine::Color& color, std::function<void()> on_release) {
    engine::ButtonLook look = button_look(ButtonRole::tinted);
    look.color = look.color_pressed = look::white;
    look.box.fill = color;
    look.box_pressed.fill = {color.r * 0.8, color.g * 0.8, color.b * 0.8};
    const engine::Place place{offer_card, x, card_height - 52, button_width, look::button_height};
    entered(true, "button_", "new_ride_notification_" + name,
            engine::make_button(place, caption, look, after_typing(std::move(on_release))));
}

static void create_place(double y, const engine::Color& dot, const std::string& caption,
                         const std::string& address) {
    constexpr double left = 44, width = card_width - left - 76;
    engine::make_shape({offer_card, 24, y, 12, 12}, {.fill = dot, .radius = 6});
    text("new_ride_notification_" + caption, left, y, width, 20, _Word("Destination"), look::caption,
         look::muted);
    const engine::LabelLook below_caption{
        .font = look::strong, .color = look::ink, .align = engine::Align::left, .center_vertically = false};
    entered(true, "label_", "new_ride_notification_" + address,
            engine::make_label({offer_card, left, y + 14, width, 42, 0, 0}, "", below_caption));
}

static void create_texts() {
    constexpr double middle = card_width / 2, width = card_width - 48,
                     between = width - 2 * button_width - 16;
    constexpr auto center = engine::Align::center;
    const auto add = [](const std::string& name, double y, double width, double height,
                        const engine::Font& font, const engine::Color& color) {
        text("new_ride_notification_" + name, middle, y, width, height, "", font, color, center);
    };
    add("cost_distance", 168, width, 26, look::heading, look::ink);
    add("tip", 205, width, 40, look::strong, look::ink);
    add("pay_type_title", card_height - 64, between, 20, look::caption, look::muted);
    add("pay_type", card_height - 42, between, 22, look::strong, look::ink);
}

void create_offer_card(std::function<void()> on_accept, std::function<void()> on_reject) {
    constexpr double right = card_width - 24;
    offer_card = card("new_ride_notification_rounded_back", look::center, hidden_y, card_width, card_height,
                      block_touches);
    const Inside inside(offer_card);
    create_place(24, look::success, "pickup_from_label", "pickup_initial_adr");
    create_place(96, look::brand, "destination_label", "destination");
    text("new_ride_notification_pickup_distance", right, 24, 72, 20, "", look::caption, look::muted,
         engine::Align::right);
    icon("new_ride_notification_more_info", right - 22, 66, 44, "Other_Icons/Package_icon.png",
         img_new_ride_notification_more_info_ended_touch);
    create_texts();
    answer_button("accept", 24 + button_width / 2, _Word("ACCEPT"), look::success, std::move(on_accept));
    answer_button("reject", right - button_width / 2, _Word("REJECT"), look::danger, std::move(on_reject));
    time_left = engine::make_shape({offer_card, 24, card_height - 13, card_width - 48, 4, 0, 0.5},
                                   {.fill = look::brand, .radius = 2});
}

}  // namespace app::driver_console_screen

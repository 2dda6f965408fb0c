/*
 * Measures and draws the card of somebody who can be followed. Tracked picks by its kind: an alert
 * is laid out here, a ride is left to RideCard. Height and drawing start from the same row, so a
 * list can reserve the room first and draw later.
 */
#include "screens/friends/tracked.h"

#include "app/platform/runtime.h"
#include "screens/ride/ride_card.h"

namespace app {

// An alert tells what a friend needs: since when, who, how to call, and the code that ends it.
constexpr double inset = 16, inner = look::inner_width - 2 * inset, above_device = 152;

// At least 20, so an alert without device information still keeps a line for it.
static double device_height(const std::string& device) {
    return std::max(20.0, _Get_Text_Height(device, inner, "", false, look::caption.size));
}

// A device text of 20 gives 152 + 20 + 12 = 184. The fixed lines must end above above_device,
// where the text of variable height begins.
static double alert_height(const Row& alert) {
    return above_device + device_height(alert["PANIC_BUTTON_DEVICE_INFO"]) + 12;
}

static void draw_alert(const Row& alert, double top, TouchHandler on_tap) {
    const double height = alert_height(alert);
    const std::string device = alert["PANIC_BUTTON_DEVICE_INFO"];
    // Here top is the card's upper edge, while the card is placed by its centre.
    const Inside inside(card("alert_" + alert["ID"], look::center, top + height / 2, look::inner_width,
                             height, std::move(on_tap)));
    text("alert_date", inset, 26, inner, 24, alert["PANIC_BUTTON_DATE_TIME"], look::strong, look::brand);
    text("alert_kind", inset, 52, inner, 24, _Word("Panic Button"), look::strong, look::danger);
    text("alert_name", inset, 78, inner, 24, alert["FULL_NAME"], look::body, look::ink);
    text("alert_phone", inset, 104, inner, 24, alert["PHONE"], look::body, look::ink);
    const std::string word = _Word("Security Code:");
    // The translated word varies in width, so the code starts a gap after its measured end and
    // gets the rest of the line.
    const double code_x = inset + engine::measure_text(word, look::strong).width + look::gap;
    text("alert_code_word", inset, 132, code_x - inset, 24, word, look::strong, look::ink);
    text("alert_code", code_x, 132, look::inner_width - inset - code_x, 24,
         alert["PANIC_BUTTON_SECURITY_CODE"], look::strong, look::brand);
    text("alert_device", inset, above_device + device_height(device) / 2, inner, device_height(device),
         device, look::caption, look::muted);
}

static RideCard ride_card(const Row& ride) { return {ride, ride["FULL_NAME"]}; }

double Tracked::height() const { return kind == Kind::ride ? ride_card(row).height() : alert_height(row); }

void Tracked::draw(double top, TouchHandler on_tap) const {
    if (kind == Kind::alert) return draw_alert(row, top, std::move(on_tap));
    ride_card(row).draw(top, std::move(on_tap));
}

}  // namespace app

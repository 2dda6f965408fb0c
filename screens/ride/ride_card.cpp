/*
 * Draws one ride as a card and measures it beforehand. Both height() and draw() take the wrapped
 * addresses from height_of, so a list can place cards before it draws them. The offsets in draw()
 * and the constant in height() must change together, or the foot runs into the addresses.
 */
#include "screens/ride/ride_card.h"

#include <algorithm>

#include "app/display/displays.h"
#include "app/display/layout.h"
#include "app/display/properties.h"
#include "app/values/dictionary.h"
#include "app/values/text.h"
#include "app/values/web_text.h"

namespace app {

constexpr double line = 20, inset = 16, inner = look::inner_width - 2 * inset, address_x = 104,
                 address_width = look::inner_width - address_x - inset, head_height = 28;

// An empty address still takes one line, so the rows below keep their distance.
static double height_of(const std::string& address) {
    return std::max(line, _Get_Text_Height(address, address_width, "", false, look::body.size));
}

static void draw_place(const std::string& name, double top, const std::string& word,
                       const std::string& address) {
    const double height = height_of(address);
    text(name + "_word", inset, top + line / 2, address_x - inset - 8, line, word, look::strong, look::ink);
    text(name, address_x, top + height / 2, address_width, height, address, look::body, look::ink);
}

std::string RideCard::kind() const {
    // Tested first, so it wins where a row has both flags.
    if (ride_.is("DELIVERY_RESTAURANT")) return _Word("Business Delivery");
    return ride_.is("DELIVERY") ? _Word("Package Delivery") : _Word("Passenger Ride");
}

double RideCard::height() const {
    // Without a head and with two addresses of one line the card is 148 + 20 + 20 = 188 high.
    constexpr double all_else = 148;
    return (head_.empty() ? 0 : head_height) + all_else + height_of(ride_["ADR1"]) + height_of(ride_["ADR2"]);
}

Object RideCard::draw(double top, TouchHandler on_tap) const {
    // In that card the addresses start at 94 and 120 and end at 140. The foot has its middle at
    // 162, so its line begins 12 below them.
    const double high = height(), first = head_.empty() ? 0 : head_height, from = first + 94,
                 to = from + height_of(ride_["ADR1"]) + 6, foot = high - 26;
    const std::string vehicle = ride_["VEHICLE_DESC"];
    const Object box =
        card("ride_" + ride_["ID"], look::center, top + high / 2, look::inner_width, high, std::move(on_tap));
    // While `inside` lives, positions count from the card and no longer from the display.
    const Inside inside(box);
    if (!head_.empty()) text("ride_head", inset, 26, inner, 24, head_, look::strong, look::brand);
    text("ride_kind", inset, first + 26, inner, 24,
         kind() + " [" + _Convert_to_Latino(ride_["VEHICLE_TYPE"]) + "]", look::strong, look::ink);
    text("ride_date", inset, first + 52, inner, line, ride_["FECHO"], look::caption, look::muted);
    text("ride_vehicle", inset, first + 78, inner, line,
         vehicle.empty() ? _Word("Waiting for a driver") : vehicle, look::body,
         vehicle.empty() ? look::warning_text : look::ink);
    draw_place("ride_from", from, _Word("From:"), ride_["ADR1"]);
    draw_place("ride_to", to, _Word("To:"), ride_["ADR2"]);
    // Only the part before the bar goes through the dictionary; the second is shown as stored.
    text("ride_payment", inset, foot, 260, line,
         captioned(_Word("Payment Method:"), _Word(_Pick_Value_C(ride_["CREDIT_CARD"], 1, "|")) + " " +
                                                 _Pick_Value_C(ride_["CREDIT_CARD"], 2, "|")),
         look::caption, look::muted);
    text("ride_id", look::inner_width - inset, foot, 130, line, captioned(_Word("Order Id:"), ride_["ID"]),
         look::caption, look::muted, engine::Align::right);
    return box;
}

}  // namespace app

/*
 * Lays out the card at the top of a driver's map, and fills it for the job in hand. A JobCard is
 * written from top to bottom: each text is put at a running height, which then moves on, and end()
 * has to come last because only then is the height of the card known. Details of a package open in
 * a scrolling panel of their own, of which there is one at a time, kept in a static. The job in
 * hand is compared with what was drawn last, so it can be asked for often and is built anew only
 * after a change.
 */
#include "screens/trip/job_card.h"

#include <algorithm>

#include "app/display/news.h"
#include "app/platform/runtime.h"
#include "screens/maps/panel.h"
#include "screens/ride/trips.h"
#include "screens/ride/who_pays.h"

namespace app {

// ---- the card

JobCard::JobCard(const std::string& name)
    : card_(app::card(name, look::center, top, width, look::touch_size, block_touches)) {}

void JobCard::add(const Line& line) {
    if (line.text.empty()) return;
    const double room = right - left - line.room;
    const auto height_in = [&](const engine::Font& font, double width) {
        return engine::measure_text(line.text, font, width).height;
    };
    const auto all_lines = [&](const engine::Font& font) { return line.lines * height_in(font, 0); };
    // Measured at width 0 the text counts as unwrapped, and that height times the allowed lines is
    // the limit. If one line is 20 high and two are allowed, a text that wraps to 60 exceeds 40
    // and is set in look::strong instead.
    const engine::Font& font = height_in(line.font, room) > all_lines(line.font) ? look::strong : line.font;
    // The limit holds for the chosen font too, so a very long address cannot push the rest of the
    // card down without end.
    const double height = std::min(height_in(font, room), all_lines(font));
    text(line.name, left, y_ + height / 2, room, height, line.text, font, line.color);
    y_ += height + 2;
}

void JobCard::add_place(const engine::Color& dot, const Line& caption, const Line& address) {
    // Taken before add() moves y_ on. Half the height of one letter keeps the dot beside the first
    // line, even where the caption wraps.
    const double middle = y_ + engine::measure_text("X", caption.font).height / 2;
    engine::make_shape({card_, 24, middle, 12, 12}, {.fill = dot, .radius = 6});
    add(caption);
    add(address);
}

void JobCard::end() {
    // The card is placed by its middle, so a new height alone would shift its upper edge. With y_
    // at 150 the height is 160, and the middle goes to top + 80.
    const double height = y_ + 10;
    card_.resize(width, height);
    card_.move(look::center, top + height / 2);
    keep_free_of_news(card_);
}

// ---- what is to be brought

static Object details;

std::string kind_of_pickup(const Ride& job) {
    switch (job.kind) {
        case Ride::Kind::ride:
            return _Word("Passenger Pickup from");
        case Ride::Kind::package:
            return _Word("Package Pickup from");
        case Ride::Kind::store_delivery:
            return _Word("Business Pickup from");
    }
    return "";
}

bool has_package_details(const Ride& job) { return !job.photo_id.empty() || !job.description.empty(); }

// The panel object is itself the record of whether the details are open, so there is no flag to
// keep in step with it.
bool is_reading_details() { return details.exists(); }

void Close_More_Info() { details.remove(); }

static void add_photo(const std::string& id, double top) {
    // Room for the photo is set aside in the ratio 480 to 600 before it has arrived: a width of
    // 320 gives a height of 400.
    constexpr double width = look::inner_width, height = width * 600 / 480;
    const Object photo =
        picture("package", look::center, top + height / 2, width, height, "", {}, look::card_radius);
    show_remote_picture(photo, "Delivery_" + id + "_Image.jpg", "$T_Current_Package_Delivery_Image_" + id);
}

// The photo follows the description, however long that is: both scroll.
static void show_details(const Ride& job) {
    const bool has_photo = !job.photo_id.empty(), is_from_store = job.kind == Ride::Kind::store_delivery;
    // Without a photo there is little to show, so the panel begins lower and covers less of the
    // map. The scrolling part gets what is left under the panel's head.
    const double top = has_photo ? 200 : 560, height = look::height - top - panel_head;
    const Panel panel = open_panel(
        top, is_from_store ? _Word("Business Delivery Details") : _Word("Package Delivery Details"),
        Close_More_Info);
    details = panel.all;
    const Inside page(engine::make_scroll({panel.sheet, 0, panel_head, look::width, height, 0, 0},
                                          /*vertical=*/true, /*horizontal=*/false, {}));
    // Measured first, because the text is placed by its middle and the photo, or the line in its
    // stead, is placed from its lower end.
    const double text_height = engine::measure_text(job.description, look::body, look::inner_width).height;
    text("package_description", look::margin, text_height / 2, look::inner_width, text_height,
         job.description, look::body, look::ink);
    if (has_photo) return add_photo(job.photo_id, text_height + 2 * look::gap);
    text("no_package_image", look::center, text_height + 48, look::inner_width, 24,
         _Word("No Image Available"), look::body, look::muted, engine::Align::center);
}

void add_package_control(const std::string& name, double y, const Ride& job) {
    if (!has_package_details(job)) return;
    // The closure holds its own copy of the ride: the control may be touched long after this call,
    // when the caller's object has changed or gone.
    icon(name, JobCard::right - look::touch_size / 2, y, look::touch_size, "Other_Icons/Package_icon.png",
         [job] { show_details(job); });
}

// ---- the job in hand

std::string person_of_job() {
    // A store's delivery names the one who receives it, the other two kinds name the passenger of
    // the record. This reads the global job, unlike the functions above that are given one.
    switch (job.kind) {
        case Ride::Kind::ride:
            return captioned(_Word("Passenger"), job.passenger.name);
        case Ride::Kind::package:
            return captioned(_Word("Customer"), job.passenger.name);
        case Ride::Kind::store_delivery:
            return captioned(_Word("Customer"), job.customer.name);
    }
    return "";
}

static void draw_job(const JobMoney& money) {
    const bool is_fetched = job.is_started;
    const double room = has_package_details(job) ? package_control_room : 0;
    JobCard card("job_in_hand");
    card.add_place(
        is_fetched ? look::brand : look::success,
        {.name = "job_caption",
         .text = is_fetched ? _Word("Target Address") : kind_of_pickup(job),
         .font = look::body},
        {.name = "job_store", .text = is_fetched ? "" : job.store_name, .font = look::heading, .room = room});
    // Uses the height reached after the caption and the store, so the control begins level with
    // the address. Both the store and the address leave `room` at their right, and so do not run
    // under it.
    add_package_control("package_details", card.y() + look::touch_size / 2, job);
    card.add({.name = "job_address",
              .text = is_fetched ? job.destination.address : job.origin.address,
              .font = look::heading,
              .room = room,
              .lines = 3});
    if (is_fetched) card.add({.name = "job_person", .text = person_of_job(), .font = look::body});
    card.add_gap(6);
    const JobCard::Line fare{.name = "job_fare", .text = money.fare},
        at_door{.name = "job_at_door", .text = money.at_door};
    // Until the start the fare comes first, afterwards what is to be settled at the door, which is
    // then the next thing the driver has to do. An empty one takes no room.
    for (const JobCard::Line& line : {is_fetched ? at_door : fare, is_fetched ? fare : at_door})
        card.add(line);
    card.end();
}

void show_job_in_hand(Object layer) {
    static Object drawn_into;
    static std::string drawn;  // stays: each job has its own code
    const JobMoney money = who_pays(job);
    // All that decides on a new drawing is in this text: the job, whether it has started, and the
    // two lines of money. Whatever else on the card can change during a job has to be added here
    // to show up.
    const std::string shown = job.code + (job.is_started ? "T" : "F") + money.fare + money.at_door;
    // The layer counts as well: the same job has to be drawn again on another screen's layer,
    // which is still empty.
    if (drawn_into == layer && drawn == shown) return;
    drawn_into = layer;
    drawn = shown;
    const Inside inside(layer);
    draw_job(money);
}

}  // namespace app

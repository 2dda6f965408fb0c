// One vehicle of a fleet: what it is, who drives it, and how far it has come lately.
#include <algorithm>

#include "app/platform/runtime.h"
#include "engine/letters.h"
#include "fleet_vehicle_screen.sql.h"
#include "screens/business/fleet_vehicle.h"
#include "screens/wallet/plans.h"

namespace app::fleet_vehicle_screen {

// Shows one vehicle of a fleet as a list of three cards: the vehicle, its driver and its recent
// trips. A table of blocks says which column goes under which caption and how its value is
// written. Once the record has arrived, add_blocks() inserts a row for each block, and
// draw_block() later fills a row from the same record. Both work out heights with card_height(),
// so a row has exactly the room that its card takes.
static Response Resp_Get_Fleet_Car_Details{"Resp_Get_Fleet_Car_Details"};
static ServerList details;

// button_y is the middle of the button, 56 above the screen's bottom. The list ends 44 above that
// middle, so that its cards don't run under the button.
constexpr double button_y = look::height - 56, list_bottom = button_y - 44;

// ---- its values, as people read them

static std::string yes_or_no(const std::string& flag) {
    // Other values than "T" and "F", an empty one among them, are shown as they came.
    return flag == "T" ? _Word("Yes") : flag == "F" ? _Word("No") : flag;
}
static std::string active_or_not(const std::string& flag) {
    return flag == "T" ? _Word("Active") : flag == "F" ? _Word("Inactive") : flag;
}
static std::string money(const std::string& amount) { return _Currency_Format(amount); }
static std::string kilometres(const std::string& distance) { return distance + " " + _Word("km"); }
// An empty value here means that there hasn't been a ride, and is told in words instead of leaving
// a gap.
static std::string of_last_ride(const std::string& value) {
    return value.empty() ? _Word("No Rides") : value;
}
static std::string kind_of_ride(const std::string& type) { return of_last_ride(_Word(type)); }

// ---- its lines, in blocks

struct Line {
    // `column` is both the field to read from the record and the name of the text drawn for it.
    // Without `to_read` the value is shown as it came.
    const char *caption, *column;
    std::string (*to_read)(const std::string&) = nullptr;
};
struct Block {
    const char* title;
    std::vector<Line> lines;
};
// The order here is the order on the screen. "Reg" can stand in two blocks because its columns
// differ, VEH_REG and USER_REG. A column added here must also be one that the query answers.
static const Block blocks[] = {
    {"Vehicle Information",
     {{"Car Type", "CARTYPE1"},
      {"Vehicle Make", "MAKE"},
      {"Vehicle Model", "MODEL"},
      {"License Plate", "LICENSEPLATE", engine::in_capitals},
      {"Year", "YEAR"},
      {"Color", "COLOR"},
      {"Vehicle Plan", "PLAN_NAME"},
      {"Exp", "PLAN_COVERAGE_EXPIRES_YYYY_MM_DD", day_to_read},
      {"Deliveries", "DELIVERIES", yes_or_no},
      {"Reg", "VEH_REG"}}},
    {"Driver",
     {{"Full Name", "FULLNAME"},
      {"Email", "EMAIL"},
      {"Phone", "PHONE"},
      {"Driver Address", "ADDRESS", engine::in_capitals},
      {"Status", "USER_STATUS", active_or_not},
      {"Reg", "USER_REG"},
      {"Wallet Balance", "WALLET_BALANCE", money}}},
    {"Vehicle Recent Trips",
     {{"Total Rides Today", "RIDES_TODAY"},
      {"Total Rides Yesterday", "RIDES_YESTERDAY"},
      {"Total Rides Last Seven Days", "RIDES_LAST_SEVEN_DAYS"},
      {"Total Distance Billed Today", "KMS_TODAY", kilometres},
      {"Total Distance Billed Yesterday", "KMS_YESTERDAY", kilometres},
      {"Total Distance Billed Last Seven Days", "KMS_LAST_SEVEN_DAYS", kilometres},
      {"Last Ride date", "FECHO", of_last_ride},
      {"Order Type", "ORDER_TYPE", kind_of_ride},
      {"Source Address", "ADR1", of_last_ride},
      {"Target Address", "ADR2", of_last_ride}}},
};

// Reads the record at each call, so the record has to be there before a line is measured or drawn.
static std::string value_of(const Line& line) {
    const std::string value = Row(details.record)[line.column];
    return line.to_read ? line.to_read(value) : value;
}

// ---- each block on a card

constexpr double title_height = 48, padding = 16, above_lines = 8, caption_width = 180,
                 value_width = look::inner_width - 2 * padding - caption_width - 8;

// Long captions and values wrap: the next line begins below them.
static double height_of(const Line& line) {
    // The taller side decides: a caption 20 high beside a value 40 high gives 16 + 40 = 56. The
    // widths measured here must be the ones that draw_block() draws with, or a wrapped text
    // wouldn't fit its room.
    constexpr double between = 16;
    return between + std::max(engine::measure_text(_Word(line.caption), look::body, caption_width).height,
                              engine::measure_text(value_of(line), look::body, value_width).height);
}

// Counts the space above the lines twice, once for the top and once for the bottom: lines of 36
// and 56 make a card of 16 + 92 = 108.
static double card_height(const Block& block) {
    double height = 2 * above_lines;
    for (const Line& line : block.lines) height += height_of(line);
    return height;
}

// A row holds the title, the card and the gap below it. The block's index travels with the row as
// its value.
static void add_blocks() {
    for (size_t i = 0; i < std::size(blocks); ++i)
        _Insert_Row(details.table, 0, title_height + card_height(blocks[i]) + look::gap, false, double(i));
}

static void draw_block(const RowEvent& event) {
    // The index that add_blocks() gave to the row comes back here as data[1].
    const Block& block = blocks[size_t(event.data[1].number())];
    const double height = card_height(block);
    heading("block", 28, _Word(block.title));
    // The card is placed by its middle, so half its height is added to put its top right below the
    // title.
    const Inside inside(card("block", look::center, title_height + height / 2, look::inner_width, height));
    double y = above_lines;
    for (const Line& line : block.lines) {
        const double room = height_of(line);
        text(line.column + std::string("_caption"), padding, y + room / 2, caption_width, room,
             _Word(line.caption), look::body, look::muted);
        // Aligned right, the value is placed by its right edge, unlike the caption, which starts
        // at the left padding.
        text(line.column, look::inner_width - padding, y + room / 2, value_width, room, value_of(line),
             look::body, look::ink, engine::Align::right);
        y += room;
    }
}

// ---- the screen

static void load_details() {
    // add_blocks() is handed over rather than called here, because the heights it needs depend on
    // the values in the answer.
    details.fill(sql::fleet_vehicle_details, {{"vid", fleet_vehicle}, {"UID", UserID}},
                 Resp_Get_Fleet_Car_Details, add_blocks);
}

static void img_back_to_fleet_m_ended_touch() { _Goto(screens::fleet); }
static void button_map_position_fleet_onRelease() { _Goto(screens::fleet_map); }

static void create() {
    band_head("back_to_fleet_m", _Word("Car and Driver"));
    details.create({.name = "fleet_details",
                    .load = load_details,
                    .on_row = draw_block,
                    .nothing = _Word("This vehicle is no longer in your fleet.")},
                   look::header_height, list_bottom);
    button("map_position_fleet", button_y, _Word("Map Current Position"),
           button_map_position_fleet_onRelease);
}

// Forgets the last vehicle before asking anew, so that its details aren't taken for those of the
// one just selected.
static void form69_Portrait_scene_beforeLoad() {
    details.forget();
    details.renew();
}

static const Screen screen{{.number = 69,
                            .create = create,
                            .before_load = form69_Portrait_scene_beforeLoad,
                            .back = img_back_to_fleet_m_ended_touch}};

}  // namespace app::fleet_vehicle_screen

// The driver cancels a trip that has started: he confirms what it costs and gives one of the platform's
// reasons.
#include "screens/trip/driver_cancels.h"

#include "app/platform/runtime.h"
#include "screens/ride/trips.h"
#include "screens/trip/cancellation.h"
#include "screens/trip/trip_screen.h"

namespace app::trip_screen {

// Cancelling runs as a chain: the touch works out the terms, ask_to_cancel gets show_reasons as
// what follows, and the row that the driver then taps completes agreed_to and hands it to
// cancel_trip. agreed_to carries the terms from the touch to that tap. create_reasons must have
// run first, since it makes the cover, box and table that the others fill, size and show.
static Object reasons_cover, reasons_box, table_cancellation_reasons;

constexpr double box_width = look::inner_width, box_margin = 24, list_top = 132, highest_list = 560,
                 list_width = box_width - 2 * box_margin;

static Cancellation agreed_to;
static const OfUser cancellation_of_user{agreed_to};

void close_reasons() { reasons_cover.show(false); }

static void table_cancellation_reasons_onRowRelease(const RowEvent& event) {
    close_reasons();
    agreed_to.reason = event.data[1].text();
    cancel_trip(trip, agreed_to);
}

// ---- the reasons

static double height_of(const std::string& reason) {
    // Measures the reason as wrapped to the list's width and adds 36 for the space around it: a
    // text 24 high makes a row of 60. Row and text must both take their height from here, or the
    // text sits off the row's middle.
    return _Get_Text_Height(reason, list_width, "", true, look::strong.size) + 36;
}

static void table_cancellation_reasons_onRowRender(const RowEvent& event) {
    const std::string reason = event.data[1];
    const double height = height_of(reason);
    engine::make_shape({event.row, 0, 0, list_width, 1, 0, 0}, {.fill = look::hairline});
    text("reason", 0, height / 2, list_width, height, reason, look::strong, look::ink);
}

// The box is as high as its reasons need, as far as there is room.
static void fit_box(double reasons) {
    // Three rows of 60 give a list of 180 and a box of 132 + 180 + 24 = 336. Reasons 800 high stop
    // at a list of 560 and a box of 716.
    const double list = std::min(reasons, highest_list), height = list_top + list + box_margin;
    reasons_box.resize(box_width, height);
    reasons_box.move(look::center, look::height / 2);
    table_cancellation_reasons.resize(list_width, list);
    table_cancellation_reasons.move(box_width / 2, list_top + list / 2);
}

static void show_reasons() {
    _Delete_All_Rows(table_cancellation_reasons);
    // Stars part the reasons, line breaks count for nothing, and blank pieces are skipped: a star
    // before the first reason adds no empty row.
    const std::string reasons = _Replace(_Replace(_Driver_Cancellation_Reasons, "\r", ""), "\n", "");
    double height = 0;
    for (const std::string& piece : _String_to_Table(reasons, "*")) {
        const std::string reason = _Trim(piece);
        if (reason.empty()) continue;
        add_clear_row(table_cancellation_reasons, height_of(reason), false, reason);
        height += height_of(reason);
    }
    fit_box(height);
    reasons_cover.show(true);
    reasons_cover.to_front();
}

void create_reasons() {
    reasons_cover = cover(_scene_globalScene, look::veil);
    reasons_box = engine::make_shape({reasons_cover, look::center, look::height / 2, box_width, list_top},
                                     {.fill = look::card, .radius = 20, .shadow = true});
    const Inside inside(reasons_box);
    text("cancellation_reasons_title", box_margin, 44, list_width - 56, 32, _Word("Cancellation Reason"),
         look::heading, look::ink);
    icon("Close_Cancel_Reasons", box_width - box_margin - 20, 44, 40, "Other_Icons/cancel.png",
         [] { close_reasons(); });
    text("cancellation_desc", box_margin, 94, list_width, 48,
         _Word("Select a Cancellation Reason to complete the cancellation process."), look::body,
         look::muted);
    table_cancellation_reasons =
        _Create_Table("cancellation_reasons", box_width / 2, list_top, list_width, highest_list,
                      table_cancellation_reasons_onRowRender, table_cancellation_reasons_onRowRelease);
    close_reasons();
}

void img_cancel_trip3_ended_touch() {
    // The 0 stands where the passenger's screen passes the seconds left until the estimated
    // arrival.
    agreed_to = cancellation_terms(trip, 0);  // it has started
    ask_to_cancel(trip, agreed_to, show_reasons);
}

}  // namespace app::trip_screen

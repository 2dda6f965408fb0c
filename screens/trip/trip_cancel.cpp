// The driver cancels a trip that has started: he confirms what it costs and gives one of the platform's
// reasons.
#include "app/runtime.h"
#include "screens/trip/under_way.h"

namespace app::form19 {

static Object reasons_cover, table_cancellation_reasons;

// Each step takes 16 off both sides: the list is 32 narrower than the box, and the text of a
// reason 32 narrower than the list.
constexpr double box_width = look::inner_width, box_height = 640, list_width = box_width - 32,
                 reason_width = list_width - 32;

// Tells whether the list was open, so that a caller knows if there was something to close.
bool close_reasons() {
    const bool shows = reasons_cover.is_shown();
    reasons_cover.show(false);
    return shows;
}

// ---- cancelling

static void cancel_for(const std::string& reason) {
    // Locked before the request goes out. Only the failure callback unlocks here; a retry comes
    // back through this function with the same reason and locks again.
    wait_for_server(true);
    // The fee is a fraction, which the question shows times 100: 0.2 reads as 20%. The vehicle is
    // stopped only where the setting is exactly "T", the same test that decides on the warning in
    // the question.
    const Cancellation how{.reason = reason,
                           .fee = _Driver_Cancellation_Fee_Percentage,
                           .stops_vehicle = _Driver_Cancellation_Causes_Vehicle_Deactivation == "T"};
    cancel_trip(how, [reason] {
        wait_for_server(false);
        network_error([reason] { cancel_for(reason); }, {.can_wait = true});
    });
}

static void table_cancellation_reasons_onRowRelease(const RowEvent& event) {
    close_reasons();
    cancel_for(event.data[1]);
}

// ---- the reasons

static double reason_height(const std::string& reason) {
    // The 36 leaves 18 above and below the centred text. Filling and drawing both take the height
    // from here: if they differed, long reasons would overlap or be cut.
    return _Get_Text_Height(reason, reason_width, "", true, look::strong.size) + 36;
}

static void table_cancellation_reasons_onRowRender(const RowEvent& event) {
    const Inside row(event.row);
    const std::string reason = event.data[1];
    const double height = reason_height(reason);
    text("reason", list_width / 2, height / 2, reason_width, height, reason, look::strong, look::ink,
         engine::Align::center);
    engine::make_shape({event.row, list_width / 2, height - 1, list_width, 1}, {.fill = look::hairline});
}

static void show_reasons() {
    // The table is filled anew at each opening; without this the reasons would pile up.
    _Delete_All_Rows(table_cancellation_reasons);
    // Reasons are parted by "*", and line breaks are dropped first: "*Late\r\n* No show" gives an
    // empty piece, "Late" and " No show". The loop trims them and skips the empty one.
    const std::string reasons = _Replace(_Replace(_Driver_Cancellation_Reasons, "\r", ""), "\n", "");
    for (const std::string& piece : _String_to_Table(reasons, "*")) {
        const std::string reason = _Trim(piece);
        if (!reason.empty()) add_clear_row(table_cancellation_reasons, reason_height(reason), false, reason);
    }
    reasons_cover.show(true);
    reasons_cover.to_front();
}

void create_reasons() {
    reasons_cover = cover(_scene_globalScene, look::veil);
    const Inside over_all(reasons_cover);
    const Inside box(
        engine::make_shape({reasons_cover, look::center, look::height / 2, box_width, box_height},
                           {.fill = look::card, .radius = 20, .shadow = true}));
    constexpr double middle = box_width / 2;
    text("cancellation_reasons_title", 24, 44, box_width - 96, 32, _Word("Cancellation Reason"),
         look::heading, look::ink);
    icon("Close_Cancel_Reasons", box_width - 40, 44, 40, "Other_Icons/cancel.png", [] { close_reasons(); });
    text("cancellation_desc", 24, 96, box_width - 48, 48,
         _Word("Select a Cancellation Reason to complete the cancellation process."), look::body,
         look::muted);
    // The list fills what the heading leaves: 640 - 132 - 16 = 492 high, placed by its centre at
    // 132 + 246 = 378.
    constexpr double top = 132, height = box_height - top - 16;
    table_cancellation_reasons =
        _Create_Table("cancellation_reasons", middle, top + height / 2, list_width, height,
                      table_cancellation_reasons_onRowRender, table_cancellation_reasons_onRowRelease);
    reasons_cover.show(false);
}

// ---- the question

void img_cancel_trip3_ended_touch() {
    const std::string blank_line = "\n\n";
    std::string text = _Word(
                           "When you cancel an active order, you may incur charges to your account or even "
                           "suspend your account. Our team studies each case throughfully.") +
                       blank_line + _Word("You will be charged") + " " +
                       _Str(_Driver_Cancellation_Fee_Percentage * 100) + "% " +
                       _Word("of the fare for this trip.") + blank_line;
    if (_Driver_Cancellation_Causes_Vehicle_Deactivation == "T")
        text += _Word(
                    "Also, your vehicle will be temporarily disabled. You will need to contact customer "
                    "support to reactivate it.") +
                blank_line;
    const auto Cancel_Trip_Completed3 = [](const MsgboxEvent& event) {
        // 1 is the first button, "Yes". Nothing is cancelled yet: that takes a tap on a reason,
        // and closing the list leaves the trip as it was.
        if (event.index == 1) show_reasons();
    };
    _Msgbox(_Word("Cancel Trip"), text + _Word("Do you want to cancel this trip ?"), _Word("Yes"),
            _Word("No"), "", Cancel_Trip_Completed3);
}

}  // namespace app::form19

/*
 * Hands a message about a trip to the notices once the settings are known, with a query that gets
 * the trip's id and its stage in words.
 */
#include "screens/ride/trip_notices.h"

#include "app/platform/notices.h"
#include "trip_notices.sql.h"

namespace app {

static std::string in_words(TripStage stage) {
    switch (stage) {
        case TripStage::to_pickup:
            return "to pickup";
        case TripStage::under_way:
            return "under way";
        case TripStage::to_be_paid:
            return "to be paid";
        case TripStage::completed:
            return "completed";
    }
    return "";
}

void send_trip_notice(const NoticeEvent& event, const std::string& phone, const std::string& text,
                      double trip, TripStage stage) {
    // The event is captured by reference, so it must outlive the wait, as the header's constants
    // do.
    once_settings_are_known([=, &event] {
        send_notice({event.system, phone, event.name, text}, sql::trip_at_stage,
                    {{"id", trip}, {"stage", in_words(stage)}});
    });
}

}  // namespace app

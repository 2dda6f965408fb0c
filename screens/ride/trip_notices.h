#pragma once
#include <string>

#include "app/platform/settings.h"

// Messages to the phones of those who wait for a trip. Their money or their order depends on it: each is sent
// until it has arrived, as long as the trip stands there.
namespace app {

enum class TripStage { to_pickup, under_way, to_be_paid, completed };

// The two settings of an event.
struct NoticeEvent {
    const std::string &system, &name;
};
inline const NoticeEvent car_arrived{_W_Notification_Sound_Car_Arrived, _W_Notification_Sound_Car_Arrived_T},
    ride_completed{_W_Notification_Sound_Ride_Completed, _W_Notification_Sound_Ride_Completed_T},
    delivery_goes_on{_W_Notification_Sound_Delivery_Completed, _W_Notification_Sound_Delivery_Completed_T};

void send_trip_notice(const NoticeEvent&, const std::string& phone, const std::string& text, double trip,
                      TripStage);

}  // namespace app

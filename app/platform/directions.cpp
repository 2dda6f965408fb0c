#include "app/platform/directions.h"

#include <memory>

#include "app/platform/query.h"
#include "app/platform/settings.h"
#include "app/values/build_settings.h"
#include "app/values/json.h"

namespace app {

// Without its length nobody knows what a ride costs: then it is no route.
static Route read_route(const Tree& route) {
    const Tree &metres = route["distance"], &seconds = route["duration"];
    if (metres.missing() || seconds.missing()) return {};
    Route found{_Val(metres.value()), _Val(seconds.value()), {}};
    for (const Tree& point : route["geometry"]["coordinates"].items())
        found.points.emplace_back(_Val(point[2].value()), _Val(point[1].value()));  // longitude comes first
    return found;
}

void find_route(const Place& from, const Place& to, std::function<void(const Route&)> on_found,
                std::function<void(NoRoute)> on_none) {
    const auto answer = std::make_shared<Response>("Resp_Directions", answers::json);
    const std::string way = from.longitude + "," + from.latitude + ";" + to.longitude + "," + to.latitude;
    const auto answered = [=] {
        const Tree reply = answer->failed() ? Tree() : _Json_to_Array(answer->text());
        if (reply["code"].value().text() == "NoRoute") return on_none(NoRoute::none);
        const Route route = read_route(reply["routes"][1]);
        route.points.empty() ? on_none(NoRoute::not_reached) : on_found(route);
    };
    // That there is no way is an answer, which may come with the status of an error.
    _Plain_Request(service(build::directions_service) + "/v1/directions/driving/" + way,
                   {{"key", _LocationIQ_Key}, {"geometries", "geojson"}, {"overview", "full"}}, *answer,
                   answered, _default_network_timer_secs, Status::any);
}

}  // namespace app

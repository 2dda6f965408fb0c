#include "app/platform/directions.h"

#include <memory>

#include "app/platform/query.h"
#include "app/platform/settings.h"
#include "app/values/build_settings.h"
#include "app/values/json.h"

namespace app {

static Route read_route(const Tree& route) {
    Route found{_Val(route["distance"].value()), _Val(route["duration"].value()), {}};
    for (const Tree& point : route["geometry"]["coordinates"].items())
        found.points.emplace_back(_Val(point[2].value()), _Val(point[1].value()));  // longitude comes first
    return found;
}

void find_route(const Place& from, const Place& to, std::function<void(const Route&)> on_found,
                std::function<void(NoRoute)> on_none) {
    const auto answer = std::make_shared<Response>("Resp_Directions");
    const std::string way = from.longitude + "," + from.latitude + ";" + to.longitude + "," + to.latitude;
    _Plain_Request(service(build::directions_service) + "/v1/directions/driving/" + way,
                   {{"key", _LocationIQ_Key}, {"geometries", "geojson"}, {"overview", "full"}}, *answer, [=] {
                       const Tree reply = answer->failed() ? Tree() : _Json_to_Array(answer->text());
                       if (reply["code"].value().text() == "NoRoute") return on_none(NoRoute::none);
                       const Route route = read_route(reply["routes"][1]);
                       route.points.empty() ? on_none(NoRoute::not_reached) : on_found(route);
                   });
}

}  // namespace app

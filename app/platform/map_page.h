#pragma once
#include <functional>
#include <string>

#include "app/display/timers.h"
#include "app/values/place.h"
#include "engine/object.h"

namespace app {

// The server's map page, on which the user chooses a point.
class MapPage {
  public:
    using Listener = std::function<void(const Place& point)>;

    MapPage() = default;
    MapPage(const MapPage&) = delete;  // it is known to what it asks

    // In the active display, from its corner. The listener hears the first point, with which the map shows,
    // and each that the user chooses; the point has an address if the page knows one.
    void create(const std::string& name, double width, double height, Listener);
    // The phone stands still for a moment when its first page begins: after what slides in meanwhile. A page
    // that doesn't come can be tried again.
    void open(const std::string& latitude, const std::string& longitude, double after_ms = 0);
    void close();
    void give_up();  // unless the map shows: nobody can reach the server

  private:
    void load();
    void hear(const std::string& url);

    std::string name_, latitude_, longitude_;
    Listener on_point_;
    engine::Object area_, cover_, failure_, waiting_;
    std::string reported_;  // the page's address when it told its last point
    Timer timer_ = 0;       // until it begins, then until it is late
};

}  // namespace app

/*
 * Shows the server's map in a web view and passes on the points it reports. `open` covers the area
 * and sets a timer that leads to `load`, which creates the view and uses the same timer to wait
 * for it. The page speaks through changes of its address, and `hear` uncovers the map at the first
 * valid one. Until then `reported_` is empty, which is how `give_up` knows that the page hasn't
 * come.
 */
#include "app/platform/map_page.h"

#include "app/display/controls.h"
#include "app/display/displays.h"
#include "app/display/layout.h"
#include "app/display/properties.h"
#include "app/platform/settings.h"
#include "app/values/dictionary.h"
#include "app/values/encoding.h"
#include "app/values/globals.h"
#include "app/values/text.h"

namespace app {

// The cover lies over the page until that can be used. The page must show meanwhile: hidden ones don't draw
// themselves.
void MapPage::create(const std::string& name, double width, double height, Listener on_point) {
    name_ = name;
    on_point_ = std::move(on_point);
    const engine::Place whole = place_for(width / 2, height / 2, width, height);
    area_ = engine::make_group(whole);
    cover_ = engine::make_shape(whole, {.fill = look::page});
    cover_.on_touch([](const engine::Touch&) {});
    const Inside cover(cover_);
    waiting_ = wait_picture("map_loading", width / 2, height / 2);
    failure_ = engine::make_group({cover_, 0, 0, width, height, 0, 0});
    const Inside failure(failure_);
    picture("no_map", width / 2, height / 2 - 90, 150, 120, "Illustrations/Offline.png");
    paragraph("no_map", height / 2, 44, _Word("We can't reach our server right now."));
    button(
        "load_map_again", width / 2, height / 2 + 60, 200, _Word("Try again"),
        [this] { open(latitude_, longitude_); }, ButtonRole::outlined);
}

void MapPage::open(const std::string& latitude, const std::string& longitude, double after_ms) {
    // Ends an earlier attempt first, so opening again or trying again never leaves two timers
    // running.
    close();
    latitude_ = latitude;
    longitude_ = longitude;
    cover_.show(true);
    failure_.show(false);
    waiting_.show(true);
    timer_ = _Timer_Create(after_ms, [this] { load(); });
}

void MapPage::close() {
    _Timer_Cancel(timer_);
    // Forgotten, so that a page opened anew may report the same address as before and still be
    // heard.
    reported_ = "";
    _Remove("webview_" + name_);
}

void MapPage::give_up() {
    if (!reported_.empty()) return;
    waiting_.show(false);
    failure_.show(true);
}

void MapPage::load() {
    constexpr double patience_ms = 15000;
    // The timer that led here has run out, so its field is free for the wait. Only a report or
    // `close` cancels it.
    timer_ = _Timer_Create(patience_ms, [this] { give_up(); });
    const std::string lat = _Encode_URL(latitude_), lon = _Encode_URL(longitude_);
    const std::string url = _Server_URL + "/App_Map?Lat=" + lat + "&Lon=" + lon + "&GPS_Actual_Lat=" + lat +
                            "&GPS_Actual_Lon=" + lon + "&LocationIQ_Key=" + _Encode_URL(_LocationIQ_Key) +
                            "&Google_Cloud_Key=" + _Encode_URL(_Google_Cloud_Key);
    const Inside area(area_);
    const auto [width, height] = area_.size();
    _Create_Webview(true, name_, width / 2, height / 2, width, height, url,
                    [this](const std::string& address) { hear(address); });
}

static bool is_coordinate(const std::string& text) {
    return !text.empty() && text.find_first_not_of("-.0123456789") == text.npos;
}

// The page tells its point behind the "#" of its address: "latitude,longitude", and an address if it has one.
// Where on the server it lies is the server's affair; another server has no say.
void MapPage::hear(const std::string& url) {
    const size_t fragment = url.find('#');
    // The slash keeps out a server whose name merely begins like ours. An address already heard is
    // no new choice.
    if (!url.starts_with(_Server_URL + "/") || fragment == url.npos || url == reported_) return;
    reported_ = url;
    _Timer_Cancel(timer_);
    // Any report shows that the page works, so the cover goes even if no point can be read from
    // it.
    cover_.show(false);

    const std::string report = url.substr(fragment + 1);
    const std::string latitude = _Pick_Value_C(report, 1, ","), longitude = _Pick_Value_C(report, 2, ",");
    if (report.find('/') != report.npos || !is_coordinate(latitude) || !is_coordinate(longitude)) return;
    // In "20.5,-87.2,Main" the address begins at character 4 + 5 + 3 = 12, counted from 1. All the
    // rest is taken, as an address may hold commas itself.
    const std::string address = _Decode_URL(_Mid(report, _Len(latitude) + _Len(longitude) + 3, _Len(report)));
    on_point_({address == "*" ? "" : address, latitude, longitude});
}

}  // namespace app

/*
 * Keeps a map under the screens of a trip, with a car, the mark it is heading for and the way
 * there, and provides the controls and the status sheet that lie on it. create() comes first,
 * begin() clears the state at each visit, go_to() sets the target, and each position enters
 * through move_car(), which redraws and decides whether to ask for a way. The answer arrives later
 * in find_way(), where a number compared with way_request_ drops what belongs to an earlier
 * question. Distance and time left are computed from that way and the car's position.
 */
#include "screens/maps/drive_map.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "app/display/displays.h"
#include "app/display/news.h"
#include "app/display/objects.h"
#include "app/display/properties.h"
#include "app/display/screens.h"
#include "app/display/tabbar.h"
#include "app/platform/maps.h"
#include "app/platform/zoom.h"
#include "app/values/dates.h"
#include "app/values/dictionary.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/text.h"
#include "screens/maps/place_maps.h"

namespace app {

void DriveMap::create() {
    constexpr double car_size = 67;
    area_ = engine::make_group({_scene_globalScene, 0, 0, look::width, look::height, 0, 0});
    const Inside inside(area_);
    car_picture_ = picture("car_of_" + name_, look::center, middle_, car_size, car_size,
                           "Map_Icons/small_car_gps_icon.png");
}

constexpr double pulse_ms = 6000;

void DriveMap::add_pulse(const std::string& name) {
    constexpr double size = 180, opacity = 0.8;
    const Inside inside(area_);
    pulse_ = _Create_Animation(true, name, "Map_Icons/sonar.png", look::center, middle_, size, size, 7, 4,
                               pulse_ms, 28);
    pulse_.set_alpha(opacity);
    pulse_.show(false);
}

// The waves stop until there is news, so that a resting car costs nothing.
void DriveMap::show_pulse(bool shown) {
    pulse_.show(shown);
    pulse_.to_front();
    // Each call starts the six seconds anew: a car that moves 4 seconds after the last time keeps
    // its waves until second 10.
    _Timer_Cancel(end_of_pulse_);
    if (pulse_ && shown) end_of_pulse_ = _Timer_Create(pulse_ms, [this] { pulse_.show(false); });
}

void DriveMap::show_as(const std::string& image) { _Texture(car_picture_, image); }

void DriveMap::begin(const Place& around) {
    begin_zoom();
    around_ = around;
    mark_ = Mark::none;
    target_ = {};
    car_ = {};
    heading_ = 0;
    way_ = {};
    // Questions of the last visit may still be under way: with the number raised, their answers
    // and repeats end without effect.
    ++way_request_;
    needs_way_ = false;
    car_picture_.show(false);
    show_pulse(false);
    if (!north_is_up_) turn();
    if (around_.has_position()) draw();
}

void DriveMap::go_to(Mark mark, const Place& target) {
    mark_ = mark;
    target_ = target;
    way_ = {};
    look_for_way();
    draw();
}

// Receivers never agree with themselves to the degree: neither the car nor the map trembles with them.
static bool is_turn(double before, double heading) {
    constexpr double least = 5;
    // The remainder takes the short way round the circle: from 358 to 2 degrees it is 4, which is
    // no turn, and from 350 to 10 it is 20, which is one.
    return std::abs(std::remainder(heading - before, 360)) >= least;
}

// A position of 0, 0 counts as none. heading_ keeps its value until a turn counts, so small
// changes add up: from 0 by way of 3 to 6 degrees, the car turns at 6. Around a fixed place the
// car alone is shown anew; otherwise the whole map is drawn again.
void DriveMap::move_car(double lat, double lon, double heading) {
    if (lat == 0 && lon == 0) return;
    const bool moves = car_.go_on_to({lat, lon}), turns = is_turn(heading_, heading);
    if (turns) heading_ = heading;
    if (moves || turns) around_.has_position() ? show_car() : draw();
    // needs_way_ is set when the car had no position to ask from, or when a repeat fell due while
    // the map was hidden.
    if (needs_way_ || has_left_way()) look_for_way();
}

// ---- drawing

void DriveMap::show_car() const { _Show_Car(name_, "taxi_vehicle", car_, heading_); }

// There are three cases: around a place, with the car as an object on the map; following the car,
// with car_picture_ fixed at middle_; and around the target while the car has no position. With no
// position at all, nothing is drawn.
void DriveMap::draw() {
    const Place& still = around_.has_position() ? around_ : target_;
    const bool follows = !around_.has_position() && car_.has_begun();
    if (!follows && !still.has_position()) return;
    const Inside inside(area_);
    // The map is centred on middle_, so it needs twice the larger distance to an edge of the
    // screen. With a height of 800 and a middle of 300 that makes 1000, from -200 to 800; a map of
    // 800 would end at 700.
    _Create_Map2({.name = name_,
                  .x = look::center,
                  .y = middle_,
                  .width = look::width,
                  .height = 2 * std::max(middle_, look::height - middle_),
                  .latitude = follows ? car_.end().x : still.lat(),
                  .longitude = follows ? car_.end().y : still.lon(),
                  .level = _Map_Tiles_Level,
                  .digital_zoom = _Map_Digital_Zoom,
                  .rotation = north_is_up_ ? 0 : -heading_,
                  .glide = follows ? car_ : Glide(),
                  .on_ready = [this] { draw_marks(); }});
    show_pulse(follows);
    car_picture_.show(follows);
    // show_pulse() has just brought the waves to the front, so the car has to be raised after
    // them.
    car_picture_.to_front();
    car_picture_.rotate(north_is_up_ ? heading_ : 0);
}

void DriveMap::draw_marks() const {
    _Create_Map_Line(name_, "way", way_.points, {1, 0, 0, 0.5}, 5);
    if (mark_ == Mark::pickup)
        _Create_Map_Animation(name_, "pickup", "$R_Map_Icons/cross_animation_small.png", target_.lat(),
                              target_.lon(), 47, 48, 2, 1, 1500, 2);
    if (mark_ == Mark::destination)
        _Create_Map_Rectangle(name_, "green_target", target_.lat(), target_.lon(), 41, 120,
                              "$R_Map_Icons/green_target.png");
    if (around_.has_position() && car_.has_begun()) show_car();
}

void DriveMap::turn() {
    north_is_up_ = !north_is_up_;
    _Texture(compass_, north_is_up_ ? "Map_Icons/compass_north.png" : "Map_Icons/compass.png");
    draw();
}

Object DriveMap::compass(const std::string& name, int place) {
    compass_ = "img_" + name;
    return map_control(name, Side::right, place, "Map_Icons/compass_north.png", [this] { turn(); });
}

// ---- the way

// Where a way passes closest to the zero point: what is left of it from there, and how far away that is.
struct Closest {
    double left = 0, distance = 1e9;
};
// Adds up in `length` what lies between the current piece and the destination. For a way from (-1,
// 1) to (3, 1) the part is 12 / 16 = 0.75, so 3 of 4 units are left, at distance 1, and `left`
// ends as 0.75. The way must not be empty, as size() - 1 would wrap round; both callers of
// position_on_way() check for two points first.
static Closest closest_to_zero(const std::vector<engine::Point>& way) {
    Closest closest;
    double length = 0;
    for (size_t i = way.size() - 1; i > 0; --i) {  // from its end
        const engine::Point end = way[i], piece{way[i - 1].x - end.x, way[i - 1].y - end.y};
        const double size = std::hypot(piece.x, piece.y);
        // Where the perpendicular from zero meets the piece, as a part of it counted from `end`
        // and kept within it. A doubled point has no length and would give 0 / 0.
        const double part =
            size == 0 ? 0 : std::clamp(-(end.x * piece.x + end.y * piece.y) / (size * size), 0.0, 1.0);
        const double distance = std::hypot(end.x + part * piece.x, end.y + part * piece.y);
        if (distance < closest.distance) closest = {length + part * size, distance};
        length += size;
    }
    if (length > 0) closest.left /= length;
    return closest;
}

// Puts the points on a plane with the car at zero, x to the east and y to the north, both in
// degrees of latitude. At latitude 60 the cosine is 0.5, so 0.002 degrees of longitude count as
// 0.001, about 111 metres.
DriveMap::Position DriveMap::position_on_way() const {
    constexpr double metres_of_degree = 111195;
    const auto [lat, lon] = car_.end();
    const double width = std::cos(lat * M_PI / 180);  // of a degree of longitude, by one of latitude
    std::vector<engine::Point> around_car;
    for (const auto& [latitude, longitude] : way_.points)
        around_car.push_back({(longitude - lon) * width, latitude - lat});
    const Closest closest = closest_to_zero(around_car);
    return {closest.left, closest.distance * metres_of_degree};
}

// Where no street leads to the car, such as on a large car park, it has to move on before another question.
bool DriveMap::has_left_way() const {
    constexpr double least_metres = 150;
    const auto [lat, lon] = car_.end();
    return way_.points.size() > 1 && position_on_way().metres_beside > least_metres &&
           1000 * _Geo_Distance(lat, lon, asked_from_.x, asked_from_.y) > least_metres;
}

// The stretch beside the way counts at the average speed of the way. With 4000 metres in 600
// seconds, half of it left and the car 100 metres beside it, this gives 2100 metres and 315
// seconds.
std::optional<DriveMap::Rest> DriveMap::rest_of_way() const {
    if (way_.points.size() < 2) return {};
    const Position car = position_on_way();
    const double metres = way_.metres * car.left + car.metres_beside;
    return Rest{metres, way_.metres == 0 ? 0 : way_.seconds * metres / way_.metres};
}

// An old way stays on the map until the answer replaces it, unless go_to() has cleared it.
void DriveMap::look_for_way() {
    constexpr double first_pause_ms = 5000;
    needs_way_ = !car_.has_begun();  // the car's first position asks
    asked_from_ = car_.end();
    if (!needs_way_ && mark_ != Mark::none) find_way(++way_request_, first_pause_ms);
}

// `pause_ms` passes before the next question when nobody can tell.
void DriveMap::find_way(int request, double pause_ms) {
    constexpr double farthest_km = 300, longest_pause_ms = 80000;
    const auto [lat, lon] = car_.end();
    if (request != way_request_ || _Geo_Distance(lat, lon, target_.lat(), target_.lon()) > farthest_km)
        return;
    const auto show = [this, request](const Route& found) {
        if (request != way_request_) return;
        way_ = found;
        draw();
    };
    // The pauses grow from 5 to 10, 20 and 40 seconds and then stay at 80. A reason other than
    // not_reached ends the asking for this request.
    const double next_pause_ms = std::min(2 * pause_ms, longest_pause_ms);
    const auto ask_again = [this, request, next_pause_ms] {
        if (request != way_request_) return;
        needs_way_ = !area_.is_visible();  // the next visit asks, if the car still goes there
        if (!needs_way_) find_way(request, next_pause_ms);
    };
    const auto try_again = [pause_ms, ask_again](NoRoute why) {
        if (why == NoRoute::not_reached) _Timer_Create(pause_ms, ask_again);
    };
    find_route({.latitude = _Str(lat), .longitude = _Str(lon)}, target_, show, try_again);
}

// ---- controls

ControlPlace control_place(Side side, int place) {
    // The step is 52 + 12 = 64, so places 0, 1 and 2 lie at y 250, 314 and 378. The inset leads to
    // the centre of a control whose edge stands on the margin.
    constexpr double top = 250, step = control_size + 12, inset = look::margin + control_size / 2;
    return {side == Side::left ? inset : look::width - inset, top + step * place};
}

Object map_control(const std::string& name, Side side, int place, const std::string& image,
                   TouchHandler on_touch) {
    const auto [x, y] = control_place(side, place);
    const Object control = icon(name, x, y, control_size, image, std::move(on_touch));
    keep_free_of_news(control);
    return control;
}

Object create_trip_sheet(double top) {
    const Object sheet = map_sheet(top);
    text("trip_status", look::center, 0, look::inner_width, 28, "", look::heading, look::ink,
         engine::Align::center);
    text("trip_details", look::center, 0, look::inner_width, 40, "", look::body, look::muted,
         engine::Align::center);
    place_trip_status(top);
    return sheet;
}

bool is_news(double seen_at) {
    constexpr double seconds = 60;
    return lasting_now() - seen_at < seconds;
}

// The age is measured in lasting_now(), like seen_at, and then taken off the clock: 300 seconds at
// 14:10 give 14:05. For a car seen at 23:58 and looked at by 00:03 the dates differ, so day and
// month go before the time.
std::string with_time_of_position(const std::string& details, double seen_at) {
    if (seen_at == 0 || is_news(seen_at)) return details;
    const std::string now = _Date_Time24(), then = local_date_time(clock_now() - (lasting_now() - seen_at));
    const std::string time = _Mid(then, 12, 5), date = _Mid(then, 9, 2) + "/" + _Mid(then, 6, 2) + " ";
    const bool is_today = _Left(then, 10) == _Left(now, 10);
    return (details.empty() ? "" : details + " · ") +
           captioned(_Word("Last Position"), is_today ? time : date + time);
}

void place_trip_status(double top) {
    _Y("label_trip_status", top + 30);
    _Y("label_trip_details", top + 69);
}

static void show_trip_status(const std::string& status, const std::string& details,
                             const engine::Color& color) {
    // The colour is set at each call, because show_trip_silence() leaves the details in the danger
    // colour and the next ordinary status has to bring back the muted one.
    _Text("label_trip_status", status);
    _Text("label_trip_details", details);
    _Text_Color_RGB_Alpha("label_trip_details", color.r, color.g, color.b, color.a);
}

void show_trip_status(const std::string& status, const std::string& details) {
    show_trip_status(status, details, look::muted);
}

void show_trip_silence(const std::string& status) {
    show_trip_status(status, _Word("We can't reach our server right now."), look::danger);
}

}  // namespace app

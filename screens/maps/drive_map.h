#pragma once
#include <optional>
#include <string>

#include "app/display/layout.h"
#include "app/display/timers.h"
#include "app/platform/directions.h"
#include "app/platform/glide.h"
#include "app/values/place.h"

// The map that fills the screens of a trip, and the round controls that lie on it.
namespace app {

// Shows a car and its way to where it is going. Either it follows the car, which then stands in the middle,
// or it stays around a place, and the car moves on it. While nobody knows the car's position it shows where
// that is going.
class DriveMap {
  public:
    enum class Mark { none, pickup, destination };

    // `middle` is the y on the screen of what it is drawn around.
    DriveMap(std::string name, double middle) : name_(std::move(name)), middle_(middle) {}

    void create();                           // before all else that the screen has
    void show_as(const std::string& image);  // what it follows; a car unless told
    void begin(const Place& around = {});  // at each visit: nothing on it; without a place it follows the car
    void go_to(Mark, const Place&);        // marks where the car is going, and looks for the way there
    void move_car(double lat, double lon, double heading);
    void look_for_way();  // again; a car that takes another one gets it by itself
    void draw();          // again: the zoom has changed
    void turn();          // between north and the car's heading at the top

    struct Rest {
        double metres, seconds;
    };
    // From where the car is, also beside the way. Nothing while no way is known.
    std::optional<Rest> rest_of_way() const;

    // Waves that go out from the car for some seconds whenever it has moved, after create().
    void add_pulse(const std::string& name);
    // The control that turns it.
    Object compass(const std::string& name, int place);

  private:
    void show_car() const;
    void draw_marks() const;
    void show_pulse(bool shown);
    struct Position {
        double left = 0, metres_beside = 0;  // of the way, as a part of it; from there to the car
    };
    Position position_on_way() const;
    bool has_left_way() const;
    void find_way(int request, double pause_ms);

    std::string name_;
    double middle_;
    Object area_, car_picture_, pulse_;
    Timer end_of_pulse_ = 0;
    std::string compass_;  // the name of the control
    Place around_, target_;
    Mark mark_ = Mark::none;
    Glide car_;  // not begun: nobody knows yet where it is
    double heading_ = 0;
    bool north_is_up_ = true;
    Route way_;
    engine::Point asked_from_{};  // where the car was then
    int way_request_ = 0;         // the latest: answers to those before are out of date
    bool needs_way_ = false;
};

// The controls stand in two columns, in places from 0 at the top.
enum class Side { left, right };
struct ControlPlace {
    double x, y;
};
ControlPlace control_place(Side, int place);
Object map_control(const std::string& name, Side, int place, const std::string& image, TouchHandler);
constexpr double control_size = 52;

// The sheet at the foot, above the tab bar, which tells how things stand: "label_trip_status" is the strong
// line, "label_trip_details" the one below it.
Object create_trip_sheet(double top);
void show_trip_status(const std::string& status, const std::string& details);
void show_trip_silence(const std::string& status);  // in place of the details: the server can't be reached
// Whether a position tells where its car is by now. `seen_at` is a time of lasting_now(); 0: it was nowhere.
bool is_news(double seen_at);
// The details of a car, with the time at which it was where the map shows it once that is no news.
std::string with_time_of_position(const std::string& details, double seen_at);
// Moves both lines: to the top of the sheet, where they begin, or lower while nothing shows below them.
void place_trip_status(double top);

}  // namespace app

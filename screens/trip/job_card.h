#pragma once
#include <string>

#include "app/display/displays.h"
#include "app/display/layout.h"
#include "screens/ride/ride.h"

// The card at the top of a driver's map. He reads it at arm's length, in the sun and while he drives: where
// to go stands largest, and the card is as high as its texts.
namespace app {

class JobCard {
  public:
    struct Line {
        std::string name, text;  // without a text it takes no room
        engine::Font font = look::strong;
        engine::Color color = look::ink;
        double room = 0;  // that is left at its right
        int lines = 2;    // at most: a longer text is set smaller
    };

    explicit JobCard(const std::string& name);  // in the place of the one that had this name

    Object card() const { return card_; }  // what is made beside the lines has its place in it
    void add(const Line&);
    void add_place(const engine::Color& dot, const Line& caption, const Line& address);
    void add_gap(double height) { y_ += height; }
    double y() const { return y_; }  // where the next line begins

    void end();  // once all is on it

    static constexpr double width = look::inner_width, top = look::margin, edge = 20, left = 44,
                            right = width - edge;

  private:
    Object card_;
    Inside inside_{card_};
    double y_ = 8;
};

// What a driver fetches, and where from: "Package Pickup from".
std::string kind_of_pickup(const Ride& job);

// The control that opens what its sender tells of a package, at the right of a card. Nothing without any.
constexpr double package_control_room = 52;
bool has_package_details(const Ride& job);
void add_package_control(const std::string& name, double y, const Ride& job);
bool is_reading_details();
void Close_More_Info();

// The person whom the driver of `job` fetches, or for whom he fetches something.
std::string person_of_job();

// What he has in hand, from his "accept" to the end: the pickup, and once the trip has started its
// destination. Draws it into the layer anew where the server has told something else.
void show_job_in_hand(Object layer);

}  // namespace app

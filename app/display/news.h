#pragma once
#include <functional>
#include <string>

#include "app/display/registry.h"

// News of what goes on elsewhere: a driver who has come, a trip that was cancelled. A short message at the
// top of whatever screen shows, until its user touches or closes it. It takes no other touch, and makes way
// for the field in which he types and for what can't wait. The latest lies on top of the others.
namespace app {

struct News {
    std::string about;           // newer ones about the same take its place
    std::string text;            // its first line is the strongest
    std::function<void()> lead;  // where a touch leads; he is asked before he gives up a filled form
    bool only_asks = false;      // over the screen that shows: no form is given up
    std::function<void()> on_read = {};
    bool goes_by_itself = false;  // after some seconds: he finds it elsewhere, too
};
void tell_news(const News&);
void take_back_news(const std::string& about);  // it isn't true any more
void keep_free_of_news(Object);  // a car to look out for, an offer that runs out, stars to give, controls
// For what happens by itself and belongs on another screen: leads there at once, but never away from what the
// user is writing. Then he reads the news.
void lead_on(const News&);

}  // namespace app

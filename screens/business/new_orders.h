#pragma once
#include <functional>

// The orders that wait for their store to accept them. Their count stands at the "Business" tab, on whatever
// screen the owner is. A user without a store is looked up once.
namespace app {

void watch_new_orders();     // at every screen: begins with the first one of a user
void look_for_new_orders();  // at once: there may be fewer by now, or a first store
double new_orders();
void on_new_orders(std::function<void()> changed);  // there are more or fewer

}  // namespace app

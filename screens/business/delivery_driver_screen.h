#pragma once

namespace app {

// Shows the owner of a store who delivers one of his orders, and leads back to the orders.
void show_driver_of(double order);

}  // namespace app

#pragma once
#include "app/display/registry.h"

// The jobs that a driver is offered while he is online.
namespace app::driver_console_screen {

void create_offers(Object sos);
void search(bool is_on);      // once a second
void show_offer(bool is_on);  // the one that was found, until it is taken, left or five seconds old

}  // namespace app::driver_console_screen

#pragma once
#include "app/platform/hub_menu.h"

// What the rows of the account hub do on the spot. They lock the menu while they ask the server.
namespace app::account_screen {

extern HubMenu options;

void change_sos_code();
void cancel_sos_plan();
void Do_SignOff();
void deactivate_account();
void delete_temporary_files();

// For testers.
void set_test_date();
void switch_virtual_gps_on();
void switch_virtual_gps_off();
void choose_virtual_gps_user();

}  // namespace app::account_screen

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

}  // namespace app::account_screen

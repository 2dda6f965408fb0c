#pragma once

// The rows of the account hub that only testers have; what they lead to is in tester.h.
namespace app::account_screen {

void set_test_date();
void switch_virtual_gps_on();
void switch_virtual_gps_off();
void choose_virtual_gps_user();

}  // namespace app::account_screen

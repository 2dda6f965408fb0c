#pragma once

// Advertising over the screens. Each campaign of the user's zone shows as often as it says, in turns, and
// never one right after the other.
namespace app {

void Get_Ad_Campaigns();  // at sign-in
// Shows the next campaign over the screen that is being opened, when there is one and its picture has come.
// It goes by itself, with its close control, the back key or the next change of the screen.
void Display_Ad_Campaign();
bool leave_ad_campaign();  // for the back key; false when none shows

}  // namespace app

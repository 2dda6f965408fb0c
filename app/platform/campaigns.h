#pragma once
#include <functional>

// Advertising over the screens. Each campaign of the user's zone shows as often as it says, in turns, and
// never one right after the other. None comes over an alert or a message, to a driver at work, or while
// somebody says so.
namespace app {

void Get_Ad_Campaigns();                           // at sign-in
void no_ads_while(std::function<bool()> is_busy);  // the user, with something that no advert may come into
// Shows the next campaign over the screen that is being opened, when there is one and its picture has come.
// It goes by itself, with its close control, the back key or the next change of the screen.
void Display_Ad_Campaign();
bool leave_ad_campaign();  // for the back key; false when none shows

// Shows a campaign for the reward that a game promises. One of the three is called: there is none to show, it
// was watched to its end, or closed before.
void _Admob_Rewarded(std::function<void()> on_fail, std::function<void()> on_rewarded,
                     std::function<void()> on_not_watched);
// A small one below the head of a game, when there is one. It leads where its campaign does, and goes with
// the screen or with the next.
void _Try_to_Display_Banner();

}  // namespace app

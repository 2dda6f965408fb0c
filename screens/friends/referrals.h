#pragma once
#include <functional>
#include <string>

#include "app/values/of_user.h"

// The referral programme: goals, and what they bring.
namespace app {

// The raffle whose tickets a reached goal wins in that zone; 0 tickets for none. Without an answer nothing
// changes.
void _Get_Raffle_Referrals_Values(const std::string& geofence, std::function<void()> on_known = {});
inline double _App_Referral_Raffle_n_Tickets = 0;
inline std::string _App_Referral_Raffle_Title;
inline const OfUser prize_of_user{_App_Referral_Raffle_n_Tickets, _App_Referral_Raffle_Title};

// Fills the goals screen's labels. What brings a prize is paid for by the server when it happens.
void Check_Goals_and_Prizes();
// The same in passing, for the screen's timer: nobody waits for it, and silence changes nothing.
void look_for_reached_goals();

void Execute_Invite_Users();

}  // namespace app

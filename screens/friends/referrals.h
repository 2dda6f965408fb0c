#pragma once
#include <functional>
#include <string>

// The referral programme: goals, and what they bring.
namespace app {

// The raffle whose tickets a reached goal wins in that zone; 0 tickets for none.
void _Get_Raffle_Referrals_Values(const std::string& geofence);
inline double _App_Referral_Raffle_n_Tickets = 0;
inline std::string _App_Referral_Raffle_Title;

// Credits the goals that the user has reached, each once for its period, and fills the goals screen's labels.
void Check_Goals_and_Prizes();

void Execute_Invite_Users();

}  // namespace app

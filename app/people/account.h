#pragma once
#include <functional>
#include <string>

// What the signed-in user's account brings with it: plans, vehicles, work zone and referral programme.
namespace app {

// The SOS plan and its last day; "" for none.
inline std::string _Current_User_Plan, _Current_User_Plan_Expires;
// The SOS code that was saved last since the sign-in; "" for none.
inline std::string _Current_User_Panic_Button_Security_Code;

// Whether a plan in force covers the user with the SOS service: the own plan, or that of a vehicle or a
// business. The label gets the plan in words.
void Get_Alerta_SOS_Status(double user, bool& result, const std::string& label = "");
void Get_User_Plan_Information(std::function<void(bool is_known)> done = {});

// Tells the server that the user's vehicles are here again, and whether they take only jobs of businesses
// that name this driver (`_Delivery_Own_Driver_Vehicle`).
void Update_Vehicles_State();
// The same with another choice, which is not kept: `done` hears whether the server has it.
void Update_Vehicles_State(bool only_for_businesses, std::function<void(bool is_told)> done);

// A user without a work zone gets the one around the current position.
void _Verify_and_Update_GeoFence_Reg();

// ---- referral programme

// The raffle whose tickets a reached goal wins in that zone; 0 tickets for none.
void _Get_Raffle_Referrals_Values(const std::string& geofence);
inline double _App_Referral_Raffle_n_Tickets = 0;
inline std::string _App_Referral_Raffle_Title;

// Credits the goals that the user has reached, each once for its period, and fills the goals screen's labels.
void Check_Goals_and_Prizes();

void Execute_Invite_Users();

}  // namespace app

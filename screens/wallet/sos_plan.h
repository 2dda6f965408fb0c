#pragma once
#include <functional>
#include <string>

#include "app/values/of_user.h"

// The SOS service: the plan that covers the user with it.
namespace app {

// The SOS plan and its last day; "" for none.
inline std::string _Current_User_Plan_Id, _Current_User_Plan, _Current_User_Plan_Expires;
// The SOS code that was saved last since the sign-in; "" for none.
inline std::string _Current_User_Panic_Button_Security_Code;
inline const OfUser sos_plan_of_user{_Current_User_Plan_Id, _Current_User_Plan, _Current_User_Plan_Expires,
                                     _Current_User_Panic_Button_Security_Code};

// Whether a plan in force covers the user with the SOS service: the own plan, or that of a vehicle or a
// business. The label gets the plan in words.
void Get_Alerta_SOS_Status(double user, bool& result, const std::string& label = "");
void Get_User_Plan_Information(std::function<void(bool is_known)> done = {});

}  // namespace app

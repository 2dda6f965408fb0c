// Stands in for services that another change brings; it goes with that change.
#include "app/services.h"

#define TO_COME __attribute__((weak))
namespace app {
TO_COME void Update_Vehicles_State() {}
TO_COME void Get_Alerta_SOS_Status(double, bool&, const std::string&) {}
TO_COME void Check_Initial_Wallet_Ballance() {}
TO_COME void Get_Ad_Campaigns() {}
TO_COME void Get_User_Plan_Information() {}
TO_COME void _Get_Raffle_Referrals_Values(const std::string&) {}
TO_COME void _Verify_and_Update_GeoFence_Reg() {}
TO_COME void Activate_Panic_Button() {}
}  // namespace app
namespace app {
TO_COME void Deactivate_Panic_Button(const std::string&, std::function<void(bool)>) {}
TO_COME void Display_Ad_Campaign() {}
}  // namespace app

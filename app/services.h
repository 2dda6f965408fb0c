#pragma once
#include <functional>
#include <string>

#include "app/array.h"
#include "app/registry.h"

// Services that no single screen owns: the account, the wallet, campaigns, the panic alert, plans, the cart
// and a few views shown over other screens. All ask the server in the background; a failed request leaves
// what was known.
namespace app {

// ---- wallet

// Puts the balance into `result` and, when one is named, into a label; then calls the listener. After a
// failure the listener is not called: nobody decides on a balance that isn't known.
void _Get_Wallet_Balance(double user, double& result, const std::string& label = "",
                         std::function<void()> listener = {});
// Movements, newest first: "0" for none, otherwise records joined by "<br>" with fields joined by "|".
// Reports: 0 wallet and 1 all of the last 30 days, 2 unpaid orders, 3 all of this month, 4 wallet of the
// month before.
void _Get_Wallet_Transactions(double user, double report,
                              std::function<void(const std::string& movements)> listener);
void Check_Initial_Wallet_Ballance();
// Takes an administrative debit from the user's wallet, once for each order.
void _Create_Wallet_Admin_Debit(const std::string& description, const std::string& order_number,
                                const std::string& geofence, double user, double amount,
                                const std::string& detail, const std::string& detail2);
// Charges the job's card, then calls the function that `_Pay_Credit_Card_Order_Function` names with the
// outcome.
void _Pay_Credit_Card_Order(double job);
inline std::string _Pay_Credit_Card_Order_Function;
void Display_Selected_Credit_Card_Shopping(const std::string& method, const Target& image,
                                           const Target& label);

// ---- account

void Get_Alerta_SOS_Status(double user, bool& result, const std::string& label = "");
void Update_Vehicles_State();
void Get_User_Plan_Information();
void _Get_Raffle_Referrals_Values(const std::string& geofence);
void _Verify_and_Update_GeoFence_Reg();
void Check_Goals_and_Prizes();
void Execute_Invite_Users();

// ---- panic alert

void Activate_Panic_Button();
void Deactivate_Panic_Button(const std::string& code, std::function<void(bool is_over)> done);
void Manual_Panic_Activaction_Response_During_Ride(int index);  // the question's answer: 2 is "Yes"

// ---- advertising campaigns

void Get_Ad_Campaigns();
void Display_Ad_Campaign();

// ---- cart

void Delete_Shopping_Cart();

// ---- views over the current screen

inline std::string _Current_Receipt, _Current_Address;
void _Display_Customer_Receipt();

}  // namespace app

#pragma once
#include <functional>
#include <string>

#include "app/platform/messaging.h"

// Fares, limits, keys and rules that the server sets for each service area. Each load sets all of them again.
// What comes with messages (their keys, the mail account, the language of the server's texts) is in
// messaging.h.
namespace app {

// Those of one area hold at a time: of the area where the user is, or that a screen uses while it shows. So
// currency, fees and limits of a payment are all of the area that it is booked to, on the phone as on the
// server: of a ride where it begins, of an order that of its store, of the wallet its user's own.

// Asks the server for those that are to hold now. Where it has no record, the former ones go on.
void Get_App_Settings();
// The same for a point, which the screen uses from now on. `completion` runs once they hold: without a
// network those that the phone has of that area, or once they come. The screen shows that it waits. Who can't
// go on with old ones, as for a price, gives an `on_failed`, which runs instead; fresh ones aren't asked for.
void Get_App_Settings(double lat, double lon, std::function<void()> completion,
                      std::function<void()> on_failed = {});
// Asks for those of an area that will be needed, such as the one where the user's wallet is. `done` runs once
// it has an answer, at once if they are known: without a connection they may still be unknown, unless
// `on_failed` is given, which runs instead.
void know_settings_of(const std::string& area, std::function<void()> done = {},
                      std::function<void()> on_failed = {});
// For a screen that can begin with them as they are on the phone. It says so at every visit.
void use_settings_of(const std::string& area);
void use_settings_of_wallet();
// Fares and fees change. What came some minutes ago, by engine::lasting_ms(), is asked anew before anybody
// agrees to pay by it.
bool is_some_minutes_old(double came_at);
bool settings_are_old();         // those that are to hold now
std::string area_of_settings();  // whose they are
// Asks for them anew. One of the two runs, `done` also where the server has none and the former ones go on.
void renew_settings(std::function<void()> done, std::function<void()> on_failed);
// The same in silence, if they are old: every minute, and when the user comes back to the app.
void renew_old_settings();
// Has those hold that are to hold now: the values below are theirs. False while the phone doesn't know them.
// Ask before money is agreed on.
bool settings_hold();
// One of another area, by its column; "" while the phone doesn't know it.
std::string setting_of(const std::string& area, const char* column);
// When the server could not be reached for them, or for the zones. Only the start of the app waits, with a
// message. Later those that the phone has go on, and after a while it asks for both by itself.
void ask_for_settings_again(const std::string& title, std::function<void()> again);
// Runs it at once, or as soon as any record has been applied: for what the last run of the app has left.
void once_settings_are_known(std::function<void()> work);
// Chooses the card gateway's merchant, again whenever `_Current_UserPay_Geofence` changes.
void _Verify_ZelPay_Id();

inline bool App_Settings_Ready = false;  // a record has been applied
inline std::string _Currency_Test_Charge;

// ---- Identity, payment providers, test charges

inline bool _Prepaid_Credit_Card_Rides = false, _MercadoPago_Available = false, _Payments_Demo = false;
inline std::string _App_GPS_Users, _ZelPay_Merchant_Id, _ZelPay_Merchant_Id2, _ZelPay_Merchant_Id3,
    _ZelPay_Available_Area2, _ZelPay_Available_Area3, _Base_Currency_Initials;
inline double _Min_Test_Charge = 0, _Max_Test_Charge = 0;

// ---- Fees and commissions. Fractions are shares of 1

inline bool _Overwrite_All_Rates = false;
inline double _Platform_Usage_Charge_User = 0, _Platform_Usage_Charge_Driver = 0,
              _Platform_Usage_Charge_Business = 0, _Rate_Commision = 0, _Payments_Round_Values_Level = 0,
              _Admin_Commission_Wallet_Recharge_Percentage = 0, _Admin_Commission_Wallet_Recharge_Value = 0,
              _Admin_Commission_Ticket_Sale = 0, _Admin_Commission_Wallet_Transfer = 0;

// ---- Wallet and bank transfers

inline bool _Enable_Wallet_Transfers = false, _Enable_Wallet_GiftCards = false,
            _Wallet_Transfer_OTP_Verification = true;
inline std::string _Wallet_OTP_Destination = "Email";
inline double _Min_Amount_Wallet_Transfer = 1, _Max_Amount_Wallet_Transfer = 2,
              _Max_Amount_Wallet_Transfers_per_Day = 100, _Min_Wallet_Recharge = 0, _Max_Wallet_Recharge = 0,
              _Bank_Transference_Delay_Days = 0, _Bank_Transference_Min_Amount = 0,
              _Bank_Transference_Percentage_Charge = 0, _Bank_Transference_Amount_Charge = 0;

// ---- Accepted payment methods and their limits: store orders, rides (2), packages (3), requests without a
// type (4)

inline std::string _Payment_Options_Business, _Payment_Options_Ride, _Payment_Options_Delivery,
    _Payment_Options_Delivery4;
inline double _Max_Cash_Charge = 0, _Max_Cash_Charge2 = 0, _Max_Cash_Charge3 = 0, _Max_Cash_Charge4 = 0,
              _Max_Wallet_Charge = 0, _Max_Wallet_Charge2 = 0, _Max_Wallet_Charge3 = 0,
              _Max_Wallet_Charge4 = 0, _Max_CreditCard_Charge = 0, _Max_CreditCard_Charge2 = 0,
              _Max_CreditCard_Charge3 = 0, _Max_CreditCard_Charge4 = 0, _Min_Cash_Charge = 0,
              _Min_Cash_Charge2 = 0, _Min_Cash_Charge3 = 0, _Min_Cash_Charge4 = 0, _Min_Wallet_Charge = 0,
              _Min_Wallet_Charge2 = 0, _Min_Wallet_Charge3 = 0, _Min_Wallet_Charge4 = 0,
              _Min_CreditCard_Charge = 0, _Min_CreditCard_Charge2 = 0, _Min_CreditCard_Charge3 = 0,
              _Min_CreditCard_Charge4 = 0;

// ---- Verification and security codes

inline bool _Phone_Verification = false, _Whatsapp_Verification = false, _Ride_Security_Code = true,
            _eCommerce_Security_Code = true;

// ---- Delivery, dispatch and distances. Metres and minutes

inline std::string _Driver_Dispatch_Closest;  // "T": the closest driver is told; "F": all; else nobody
inline double _Basic_Charge_for_Delivery = 0, _Additional_Charge_for_Delivery_per_Km = 0,
              _Business_Search_Radius_Mts = 0, _Driver_Dispatch_Radius_Mts = 0, _Min_Distance = 0,
              _Driver_Standard_Waiting_Time = 0;

// ---- Cancelling: free minutes, then fractions of the fare

inline bool _Driver_Cancellation_Causes_Vehicle_Deactivation = false;
inline std::string _Driver_Cancellation_Reasons;
inline double _Max_Time_To_Cancel_Before_Arrival_No_Fee = 0, _Cancellation_Fee_Percentage_Before_Arrival = 0,
              _Max_Time_To_Cancel_After_Accepting_Ride_No_Fee = 0,
              _Cancellation_Fee_Percentage_After_Accepting_Ride = 0,
              _Cancellation_Fee_Percentage_for_Passenger_After_Accepting_Ride = 0,
              _Driver_Cancellation_Fee_Percentage = 0;

// ---- Outside services and e-mail

inline std::string _LocationIQ_Key, _Email_Name_From, _Email_Address_From, _Email_SMTP_Server,
    _Email_SMTP_Port, _Email_Account_From, _Email_Account_Password, _Email_New_Vehicle, _Email_New_Business,
    _Email_New_Item, _Whatsapp_New_Vehicle, _Whatsapp_New_Business, _Whatsapp_New_Item;

// ---- Referrals, goals, language and time

inline bool _App_Referral_System = false;
inline std::string _App_Referral_Template_System, _App_Referral_Template, _App_Referral_Invitation,
    _Huso_Horario;

// ---- Sender and template of each message

inline std::string _W_Notification_Sound_Registration, _W_Notification_Sound_Registration_T,
    _W_Notification_Sound_Referral_Prize, _W_Notification_Sound_Referral_Prize_T,
    _W_Notification_Sound_Bank_Transfer, _W_Notification_Sound_Bank_Transfer_T,
    _W_Notification_Sound_Recover_Password, _W_Notification_Sound_Recover_Password_T,
    _W_Notification_Sound_New_Ride, _W_Notification_Sound_New_Ride_T, _W_Notification_Sound_New_Delivery,
    _W_Notification_Sound_New_Delivery_T, _W_Notification_Sound_New_Business_Order,
    _W_Notification_Sound_New_Business_Order_T, _W_Notification_Sound_New_Chat_Message,
    _W_Notification_Sound_New_Chat_Message_T, _W_Notification_Sound_Car_Arrived,
    _W_Notification_Sound_Car_Arrived_T, _W_Notification_Sound_Ride_Completed,
    _W_Notification_Sound_Ride_Completed_T, _W_Notification_Sound_Delivery_Completed,
    _W_Notification_Sound_Delivery_Completed_T, _W_New_Vehicle_Added, _W_New_Vehicle_Added_T,
    _W_New_Business_Added, _W_New_Business_Added_T, _W_New_Item_Added, _W_New_Item_Added_T,
    _W_New_Ride_Shared_Url, _W_New_Ride_Shared_Url_T, _W_New_Ride_Shared_App, _W_New_Ride_Shared_App_T;

}  // namespace app

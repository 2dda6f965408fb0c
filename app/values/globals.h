#pragma once
#include <cstdlib>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "app/values/array.h"
#include "app/values/build_settings.h"
#include "app/values/of_user.h"
#include "app/values/value.h"

// The state that screens share, with its values at the start of the app. Flags that the server delivers are
// "T" and "F"; amounts are in the brand's currency. A one-shot flag is set before going to another screen,
// which acts on it and clears it. The settings of the server are in settings.h, the style defaults in
// style.h.
namespace app {

// ---- brand and platform

inline std::string _Server_URL_Hash;  // part of the names of cached pictures
inline std::string _Enc1 = build::chat_keys.first, _Enc2 = build::chat_keys.second;
inline double _Default_Lat = 0, _Default_Lon = 0;  // the brand's map centre
inline std::string default_country_code;
inline double phone_length = 0;
inline std::string __v;  // the app's version
inline double _New_Version_Number = std::atof(build::release);
inline std::string _New_Version_Message = build::release_note;
inline bool _Version_Checked = false;
inline bool _Simulator_Version = false;
inline std::string _Current_Web_Model = build::web_model;

// ---- the signed-in user; UserID 0 is a guest

inline double UserID = 0;
inline std::string _User_Email, _User_Phone, _User_Full_Name;
inline std::string _Referral_Code;
inline double _Credit_Limit = 0;
inline std::string _Current_UserPay_Geofence;  // the work zone of the user's registration
inline std::string _User_CCs;                  // the cards: one bracket record after the other
inline std::string _User_ZelPay_Customer_Token, _Credit_Card_Token;
inline std::string Selected_Credit_Card = "Cash|";  // kind, "|", last four digits
inline bool _Current_Alert_SOS_Status = true;
inline bool _Services_Activated = true;   // false: idle since the sign-in, with too high a debt
inline std::optional<bool> vHome, vWork;  // the user has such a favourite place; unset: nobody has signed in
inline const OfUser money_of_user{_Credit_Card_Token, Selected_Credit_Card, _Services_Activated};
inline const OfUser places_of_user{vHome, vWork};
inline bool _Registration_Just_Completed = false;
inline bool _User_Profile_Open_Automatic = false, _Go_To_Bank_Data = false;

// ---- position and maps

inline double _Global_Lat = 0, _Global_Lon = 0, _Global_Ang = 0;  // (0, 0): no position yet
inline std::string GPS_Type_Detected;                             // "Real GPS", "GPS Fail" or "Virtual GPS"
inline double _n_GPS_Received = 0;
inline bool _First_GPS_Position_Retrieved = false;
inline double nTimes_Wait_for_GPS = 0;
inline bool Settings_Ready = false;  // false: the next position loads zones and settings
inline bool _VirtualGPS_Set_ON = false;
inline std::string _VirtualGPS_Last_Lat = "-1", _VirtualGPS_Last_Lon = "-1", _VirtualGPS_Last_Ang = "-1";
inline std::string _VirtualGPS_Last_Lat2 = "-1", _VirtualGPS_Last_Lon2 = "-1";
inline std::string _Virtual_GPS_AdminUser;
inline double _Min_Distance_Detection = 80;                  // metres
inline double _Map_Tiles_Level = 17, _Map_Digital_Zoom = 1;  // of the maps of a drive
inline double _Default_Rendering_Tiles_X = 1, _Default_Rendering_Tiles_Y = 2;
// The latest address that was found for a position.
inline std::string _Last_Address, _Last_Zone, _Last_City, _Last_State, _Last_Country_Code, _Last_Country;
inline std::string _Current_Profile_GeoFence;  // the main area where the user registers or edits the profile

// ---- panic alert

inline bool _SOS_System = true, Panic_Activated = false;
inline double _SOS_Audio_Counter = 0;
inline std::string _SOS_DATE_Time;

// ---- rides, driving, delivery

inline bool _Driving_a_Vehicle = false;
inline std::optional<std::string> Vehic_Id_Selected;  // unset until the driver has chosen a vehicle
inline bool _Automatic_GoDrive = false;
inline double _Automatic_GoDrive_Last_Id_Vehicle = 0;
inline std::string Automatic_Business_Option;
inline double Selecting_Address_Mode = 0;  // 1: the address picker chooses an origin, 2: a destination
inline bool Selecting_Origin_Address_for_Ride = false, Selecting_Address_for_Shopping = false;
inline bool _Change_Origination_address = false;
inline bool App_Restart_Required = false;  // the address picker then refuses the current position
inline bool cancela_request_ride = false;
inline bool _Delivery_Contacts = false, _Delivery_Own_Driver_Vehicle = false;
inline const OfUser driving_of_user{_Driving_a_Vehicle, Vehic_Id_Selected, _Automatic_GoDrive,
                                    _Automatic_GoDrive_Last_Id_Vehicle, _Delivery_Own_Driver_Vehicle};
// One-shot: the where-to screen goes on with this trip, or with the delivery of this store order.
inline double _Forced_Rebuild_Order = 0;
inline bool _Forced_Rebuild_Restaurant_Order_Customer_Side = false;

// ---- store, cart, business

inline double _Nivel_ECommerce = 0;  // level of the home portal; 0 is the top
// What the portal shows: a type of business, and categories of it.
inline std::string _Business_Type, _Business_Main_Category, _Business_Secondary_Category;
inline bool isLoaded = false;          // false: the home portal is built anew at its next show
inline double Recent_Orders_Type = 0;  // the orders to follow: 1 for the user's own, 2 for his businesses'
inline bool _Automatic_Instructions_Click_Product = false;
inline std::string _Automatic_Instructions_Click_Product_Id;
inline double _Active_Vehicles = 0, _Active_Businesses = 0;
inline const OfUser records_of_user{_Active_Vehicles, _Active_Businesses};

// ---- navigation memory

inline std::string return_page, profile_source, _Contact_List_Return_Page;
inline std::string after_sign_in;  // the screen where something of a guest's waits for his account
inline bool _special_movements = false;
inline double _Banking_Form_Style = 0;
inline bool _Customer_Buying_a_ticket_Process = false, _Pay_For_Tickets = false;
inline double _Pay_For_Tickets_Amount = 0;
inline double Ultima_Seleccion_Sorteo = 1, Ultima_Seleccion_Evento = 1;
inline double Winning_Sort_Even = 0, Winning_Sort_Even_ID = 0;
inline bool _Maps_Downloading = false;

// ---- functions that are found by a name kept on the device or chosen at run time; never run as code

void register_function(const std::string& name, std::function<void(bool)> function);
bool run_function(const std::string& name, bool argument = true);  // false when there is none of that name

}  // namespace app

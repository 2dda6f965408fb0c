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
// "T" and "F"; amounts are in the brand's currency. The settings of the server are in settings.h, the style
// defaults in style.h. Those under "for the next screen" are known by name all over the app. Anything else
// that a task takes from screen to screen is a value of that task, such as `ride`.
namespace app {

// ---- brand and platform

inline std::string _Server_URL_Hash;               // part of the names of cached pictures
inline double _Default_Lat = 0, _Default_Lon = 0;  // the brand's map centre
inline std::string default_country_code;
inline double phone_length = 0;
inline std::string __v;  // the app's version
inline bool _Simulator_Version = false;
inline double _Banking_Form_Style = std::atof(build::banking_form_style);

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

// ---- position and maps

inline double _Global_Lat = 0, _Global_Lon = 0, _Global_Ang = 0;  // (0, 0): no position yet
inline std::string GPS_Type_Detected;                             // "Real GPS", "GPS Fail" or "Virtual GPS"
inline bool _First_GPS_Position_Retrieved = false;
inline double nTimes_Wait_for_GPS = 0;
inline bool Settings_Ready = false;  // false: the next position loads zones and settings
inline bool _VirtualGPS_Set_ON = false;
inline std::string _Virtual_GPS_AdminUser;
inline double _Map_Tiles_Level = 17, _Map_Digital_Zoom = 1;  // of the maps of a drive
inline double _Default_Rendering_Tiles_X = 1, _Default_Rendering_Tiles_Y = 2;
// The latest address that was found for a position.
inline std::string _Last_Address, _Last_Zone, _Last_City, _Last_State, _Last_Country_Code, _Last_Country;
inline std::string _Current_Profile_GeoFence;  // the main area where the user registers or edits the profile

// ---- panic alert

inline bool _SOS_System = build::has_sos_system, Panic_Activated = false;

// ---- rides, driving, delivery

inline std::optional<std::string> Vehic_Id_Selected;  // unset until the driver has chosen a vehicle
inline bool _Automatic_GoDrive = false;
inline double _Automatic_GoDrive_Last_Id_Vehicle = 0;
inline bool _Delivery_Own_Driver_Vehicle = false;
inline const OfUser driving_of_user{Vehic_Id_Selected, _Automatic_GoDrive, _Automatic_GoDrive_Last_Id_Vehicle,
                                    _Delivery_Own_Driver_Vehicle};

// ---- store, cart, business

inline double _Nivel_ECommerce = 0;  // level of the home portal; 0 is the top
// What the portal shows: a type of business, and categories of it.
inline std::string _Business_Type, _Business_Main_Category, _Business_Secondary_Category;
inline bool isLoaded = false;  // false: the home portal is built anew at its next show

// ---- for the next screen: set before going there, which acts on it. The flags are then cleared.

inline bool _Registration_Just_Completed = false;
inline std::string Automatic_Business_Option;
inline bool _Delivery_Contacts = false;  // the contacts are those who deliver, not those for emergencies
// The where-to screen goes on with this trip, or with the delivery of this store order.
inline double _Forced_Rebuild_Order = 0;
inline bool _Forced_Rebuild_Restaurant_Order_Customer_Side = false;
inline double Recent_Orders_Type = 0;  // the orders to follow: 1 for the user's own, 2 for his businesses'
inline bool _Automatic_Instructions_Click_Product = false;
inline std::string _Automatic_Instructions_Click_Product_Id;
inline std::string after_sign_in;  // the screen where something of a guest's waits for his account
inline bool _special_movements = false;
inline bool _Customer_Buying_a_ticket_Process = false, _Pay_For_Tickets = false;
inline double _Pay_For_Tickets_Amount = 0;
inline double Ultima_Seleccion_Sorteo = 1, Ultima_Seleccion_Evento = 1;
inline const OfUser next_steps_of_user{Automatic_Business_Option,
                                       _Delivery_Contacts,
                                       _Forced_Rebuild_Order,
                                       _Forced_Rebuild_Restaurant_Order_Customer_Side,
                                       Recent_Orders_Type,
                                       _Automatic_Instructions_Click_Product,
                                       _Automatic_Instructions_Click_Product_Id,
                                       _special_movements,
                                       _Customer_Buying_a_ticket_Process,
                                       _Pay_For_Tickets,
                                       _Pay_For_Tickets_Amount};

}  // namespace app

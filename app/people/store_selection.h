#pragma once
#include <optional>
#include <string>

#include "app/values/globals.h"

// The business and the item that a customer looks at: the home portal, the search and the favourites choose
// them; the item, cart, checkout and advertisement screens read them.
namespace app {

inline std::string _Store_Id, business_name, This_Business_OwnerPHONE, This_Business_OwnerID;
inline std::string
    This_Business_full_geodata;  // latitude, longitude, address, country, city, zone, state by "|"
inline std::string This_Business_Current_State;  // "F": closed
inline std::string This_Business_PlanName, This_Business_Commission_Plan;
inline double This_Business_App_Commission = 0;  // a fraction or an amount, as the commission plan says

inline std::string Item_Id_Selected, Item_Image_Number_Selected, item_Options_Selected;
inline double item_Price_Without_Tax_Selected = 0;
inline std::string item_Title_Selected, item_Description_Selected;  // as shown
inline std::string item_Title_Selected_Original,
    item_Description_Selected_Original;          // as the business wrote them
inline std::optional<std::string> Cart_Item_ID;  // the cart line that is shown; none: a new item

inline std::string _Item_Id_To_Add_To_Favorites;

// The home portal begins at its top again when it next shows.
inline void reset_portal() {
    _Nivel_ECommerce = 0;
    _Business_Type = _Business_Main_Category = _Business_Secondary_Category = "";
    isLoaded = false;
}

}  // namespace app

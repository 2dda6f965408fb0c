#include "screens/start/portal.h"

#include "app/location.h"
#include "app/runtime.h"
#include "app/settings.h"
#include "app/store_selection.h"
#include "portal.sql.h"

namespace app::portal {

Response Resp_Portal_Types{"Resp_Portal_Types"}, Resp_Portal_Categories{"Resp_Portal_Categories"},
    Resp_Portal_Businesses{"Resp_Portal_Businesses"}, Resp_Portal_Items{"Resp_Portal_Items"};

// Titles of the items as shown, then their descriptions: translated when the device has another language.
static List item_texts;

Address current_address() {
    const std::string kept = _Read_From_Disk("$D_Current_Location.txt");
    const std::string chosen = _Pick_Value(kept, 1);
    if (chosen.empty() || chosen == no_address_yet) return {_Word(no_address_yet), _Global_Lat, _Global_Lon};
    return {chosen, _Val(_Pick_Value(kept, 2)), _Val(_Pick_Value(kept, 3))};
}

static Parameters near(const Address& here, Parameters others) {
    others.insert(others.end(), {{"lat", here.lat}, {"lon", here.lon}});
    return others;
}

void load_businesses(const std::string& type, const std::string& category, std::function<void()> done) {
    const Address here = current_address();
    const Parameters radius = near(here, {{"radius", _Business_Search_Radius_Mts}, {"type", type}});
    const auto ask_businesses = [=] {
        Parameters parameters = radius;
        parameters.emplace_back("category", category);
        _DB_Retrieve_Light(_Server_URL, sql::portal_businesses, parameters, Resp_Portal_Businesses, done);
    };
    if (type.empty()) return ask_businesses();
    _DB_Retrieve_Light(_Server_URL, sql::portal_categories, radius, Resp_Portal_Categories, ask_businesses);
}

void load_top(std::function<void()> done) {
    const Parameters radius = near(current_address(), {{"radius", _Business_Search_Radius_Mts}});
    _DB_Retrieve_Light(_Server_URL, sql::portal_types, radius, Resp_Portal_Types,
                       [done = std::move(done)] { load_businesses("", "", done); });
}

static void translate_items(std::function<void()> done) {
    const Record& items = Resp_Portal_Items.DB_REC;
    item_texts = items["TITLE"].list();
    for (const std::string& description : items["DESCRIPTION"].list()) item_texts.add(description);
    _Translate_Google(item_texts, _Base_Language_Code, "", [done = std::move(done)](const List& texts) {
        item_texts = texts;
        done();
    });
}

void load_business(const std::string& business, std::function<void()> done) {
    const Parameters one = near(current_address(), {{"business", business}});
    _DB_Retrieve_Light(_Server_URL, sql::portal_business, one, Resp_Portal_Businesses, [=] {
        _DB_Retrieve_Light(_Server_URL, sql::portal_items, {{"business", business}, {"UID", UserID}},
                           Resp_Portal_Items, [=] { translate_items(done); });
    });
}

std::string item_title(double row) { return item_texts[row]; }
std::string item_description(double row) { return item_texts[Resp_Portal_Items.DB_REC.RECORDCOUNT + row]; }

void choose_business(const Record& businesses, double row) {
    const auto column = [&](const char* name) { return businesses[name][row]; };
    business_name = column("BUSINESS_NAME");
    This_Business_OwnerPHONE = column("PHONE");
    This_Business_OwnerID = column("OWNER_ID");
    This_Business_full_geodata = column("PLACE");
    This_Business_Current_State = column("CURRENT_STATE");
    This_Business_PlanName = column("PLAN_NAME");
    This_Business_Commission_Plan = column("COMMISSION_TYPE");
    This_Business_App_Commission = _Val(column("APP_COMMISSION"));
}

void choose_item(double row) {
    const Record& items = Resp_Portal_Items.DB_REC;
    Item_Id_Selected = items["ID"][row];
    Item_Image_Number_Selected = "1";
    item_Price_Without_Tax_Selected = _Val(items["PRICE_WITHOUT_TAX"][row]);
    item_Title_Selected_Original = items["TITLE"][row];
    item_Description_Selected_Original = items["DESCRIPTION"][row];
    item_Title_Selected = item_title(row);
    item_Description_Selected = item_description(row);
    item_Options_Selected = items["OPTIONS_FORMULATION"][row];
    Cart_Item_ID.reset();
    last_screen = "";
}

}  // namespace app::portal

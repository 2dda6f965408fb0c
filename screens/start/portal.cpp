/*
 * Loads the store portal level by level, each load as a chain: first the types, the categories or
 * one business, then the businesses or items that belong to it. The answers stay in four shared
 * responses, from which the screens read and the two choose functions copy a row into the globals
 * of the store screens. Each load begins by ending the one before it, because they all write to
 * the same responses.
 */
#include "screens/start/portal.h"

#include "app/runtime.h"
#include "portal.sql.h"

namespace app::portal {

Response Resp_Portal_Types{"Resp_Portal_Types"}, Resp_Portal_Categories{"Resp_Portal_Categories"},
    Resp_Portal_Businesses{"Resp_Portal_Businesses"}, Resp_Portal_Items{"Resp_Portal_Items"};

// Titles of the items as shown, then their descriptions: translated when the device has another language.
static List item_texts;

// The kept value holds the text, the latitude and the longitude, in that order. The placeholder
// for a missing address counts as none: then the device's position is used, under the translated
// placeholder.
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

// A load takes the place of one that still runs: what that one asked for must not mix with the new answers.
static int latest_load = 0;
// The request of the step that runs now. Each step of a chain replaces it, so a cancel reaches the
// second step as well as the first.
static engine::HttpId running_request = 0;

static void begin_load() {
    _Get_Url_Cancel(running_request);
    // Cancelling stops only the request to the server. A translation can still answer later, and
    // knows by this number that it is too late.
    ++latest_load;
}

static void ask(const Statement& statement, const Parameters& parameters, Response& response,
                std::function<void()> next) {
    _DB_Retrieve_Light(_Server_URL, statement, parameters, response, std::move(next));
    // Read directly after the request is made, before another one can put its own id there.
    running_request = _Get_Url_RequestID;
}

static void ask_businesses(const std::string& type, const std::string& category, std::function<void()> done) {
    const Parameters place = near(
        current_address(), {{"radius", _Business_Search_Radius_Mts}, {"type", type}, {"category", category}});
    ask(sql::portal_businesses, place, Resp_Portal_Businesses, std::move(done));
}

void load_top(std::function<void()> done) {
    begin_load();
    const Parameters place = near(current_address(), {{"radius", _Business_Search_Radius_Mts}});
    ask(sql::portal_types, place, Resp_Portal_Types, [done] { ask_businesses("", "", done); });
}

// The categories are asked for the whole type, and only the businesses are narrowed to the
// category: the user can still change to another one.
void load_businesses(const std::string& type, const std::string& category, std::function<void()> done) {
    begin_load();
    const Parameters place =
        near(current_address(), {{"radius", _Business_Search_Radius_Mts}, {"type", type}});
    ask(sql::portal_categories, place, Resp_Portal_Categories, [=] { ask_businesses(type, category, done); });
}

static void translate_items(std::function<void()> done) {
    const Record& items = Resp_Portal_Items.DB_REC;
    // Titles and descriptions go in one list, so that one translation serves both. Three items
    // give titles at 1 to 3 and descriptions at 4 to 6, on which item_title and item_description
    // rely.
    List texts = items["TITLE"].list();
    for (const std::string& description : items["DESCRIPTION"].list()) texts.add(description);
    // The texts are set before done is called, since the caller may show them right away. An
    // outdated translation ends here without calling done.
    _Translate_Google(texts, _Base_Language_Code, "", [done, load = latest_load](const List& translated) {
        if (load != latest_load) return;
        item_texts = translated;
        done();
    });
}

void load_business(const std::string& business, std::function<void()> done) {
    begin_load();
    const auto ask_items = [=] {
        ask(sql::portal_items, {{"business", business}, {"UID", UserID}}, Resp_Portal_Items,
            [=] { translate_items(done); });
    };
    ask(sql::portal_business, near(current_address(), {{"business", business}}), Resp_Portal_Businesses,
        ask_items);
}

std::string item_title(double row) { return item_texts[row]; }
// Rows count from 1: with three items, the description of the second is at 3 + 2 = 5.
std::string item_description(double row) { return item_texts[Resp_Portal_Items.DB_REC.RECORDCOUNT + row]; }

void choose_business(const Record& businesses, double row) {
    const auto column = [&](const char* name) { return businesses[name][row]; };
    _Store_Id = column("ID");
    business_name = column("BUSINESS_NAME");
    This_Business_OwnerPHONE = column("PHONE");
    This_Business_OwnerID = column("OWNER_ID");
    This_Business_full_geodata = column("PLACE");
    This_Business_Current_State = column("CURRENT_STATE");
    This_Business_PlanName = column("PLAN_NAME");
    This_Business_Commission_Plan = column("COMMISSION_TYPE");
    This_Business_App_Commission = _Val(column("APP_COMMISSION"));
}

// Takes each text twice: as the business wrote it, and as this device shows it. The latter comes
// from item_texts, so this must wait until load_business has called done.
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

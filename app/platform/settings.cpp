/*
 * Fetches the app's settings from the server, one record per area, and copies the record of the
 * area in use into global variables. A load runs from start() through one or two questions to
 * App_Settings_Received(), go_on_without_record() or App_Settings_Failed(), and its Load carries
 * the area and the callbacks along. Records are kept in `known`, and settings_hold() puts one into
 * force through apply(). The area in use is `used` if a screen has set it, otherwise the user's
 * work zone. A record that arrives for another area is kept but not applied.
 */
#include "app/platform/settings.h"

#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "app/display/dialogs.h"
#include "app/display/properties.h"
#include "app/display/screens.h"
#include "app/display/timers.h"
#include "app/display/visit.h"
#include "app/platform/geofences.h"
#include "app/platform/query.h"
#include "app/values/at_start.h"
#include "app/values/dictionary.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/storage.h"
#include "app/values/text.h"
#include "engine/clock.h"
#include "settings.sql.h"

namespace app {
namespace {

// The general and the area question both answer into this variable, so whatever must outlast the
// next answer has to go into `known`.
Response Resp_App_Settings{"Resp_App_Settings"};
std::string merchant_of_area;  // where the user's work zone has none of its own

// A column and where its value goes.
class Setting {
  public:
    // Only the address of the global is kept. Each constructor sets one of the three pointers, and
    // that pointer decides in take() how the column's value is read.
    Setting(const char* column, std::string& text, const char* preset = "")
        : column_(column), text_(&text), preset_(preset) {}
    Setting(const char* column, double& number, double preset = 0)
        : column_(column), number_(&number), preset_(preset) {}
    // `otherwise` is what any text but "T" and "F" means.
    Setting(const char* column, bool& flag, bool otherwise = false)
        : column_(column), flag_(&flag), preset_(otherwise) {}

    // Needed for payment_limits alone. In `settings` a preset has an effect only for flags, as the
    // meaning of values other than "T" and "F".
    void take_preset() const { take(preset_); }
    // False when the record lacks the column: the global keeps its value.
    bool read(const Row& record) const {
        if (!record.has(column_)) return false;
        take(record[column_]);
        return true;
    }

  private:
    void take(const Value& value) const {
        if (text_) *text_ = value.text();
        if (number_) *number_ = _Val(value);
        // With a preset of true, as for RIDE_SECURITY_CODE, "F" gives false, while "T", an empty
        // value or "x" give true. With the default preset of false, "T" alone gives true.
        if (flag_) *flag_ = value == "T" || (value != "F" && preset_.is_true());
    }
    // The pointer is kept without a copy of the text, which works because the tables pass string
    // literals.
    const char* column_;
    std::string* text_ = nullptr;
    double* number_ = nullptr;
    bool* flag_ = nullptr;
    Value preset_;
};

// The order of these entries doesn't matter: each column fills a global of its own, and one that
// is missing doesn't stop the others. A global whose column is missing keeps the value from the
// record applied before, unless apply() resets it first.
const Setting settings[] = {
    // Identity, payment providers, test charges
    {"USERS_VIRTUAL_GPS", _App_GPS_Users},
    {"PREPAID_CREDIT_CARD_RIDES", _Prepaid_Credit_Card_Rides},
    {"MERCADOPAGO_AVAILABLE", _MercadoPago_Available},
    {"ZELPAY_MERCHANT_ID", merchant_of_area},
    {"ZELPAY_MERCHANT_ID2", _ZelPay_Merchant_Id2},
    {"ZELPAY_MERCHANT_ID3", _ZelPay_Merchant_Id3},
    {"ZELPAY_AVAILABLE_AREA2", _ZelPay_Available_Area2},
    {"ZELPAY_AVAILABLE_AREA3", _ZelPay_Available_Area3},
    {"PAYMENTS_DEMO", _Payments_Demo},
    {"MIN_TEST_CHARGE", _Min_Test_Charge},
    {"MAX_TEST_CHARGE", _Max_Test_Charge},
    {"BASE_CURRENCY_INITIALS", _Base_Currency_Initials},
    // Fees and commissions
    {"PLATFORM_USAGE_CHARGE_USER", _Platform_Usage_Charge_User},
    {"PLATFORM_USAGE_CHARGE_DRIVER", _Platform_Usage_Charge_Driver},
    {"PLATFORM_USAGE_CHARGE_BUSINESS", _Platform_Usage_Charge_Business},
    {"RATE_COMMISION", _Rate_Commision},
    {"OVERWRITE_ALL_RATES", _Overwrite_All_Rates},
    {"PAYMENTS_ROUND_VALUES_LEVEL", _Payments_Round_Values_Level},
    {"ADMIN_COMMISSION_WALLET_RECHARGE_PERCENTAGE", _Admin_Commission_Wallet_Recharge_Percentage},
    {"ADMIN_COMMISSION_WALLET_RECHARGE_VALUE", _Admin_Commission_Wallet_Recharge_Value},
    {"ADMIN_COMMISSION_TICKET_SALE", _Admin_Commission_Ticket_Sale},
    {"ADMIN_COMMISSION_WALLET_TRANSFER", _Admin_Commission_Wallet_Transfer},
    // Wallet and bank transfers
    {"ENABLE_WALLET_TRANSFERS", _Enable_Wallet_Transfers, true},
    {"ENABLE_WALLET_GIFTCARDS", _Enable_Wallet_GiftCards, true},
    {"MIN_AMOUNT_WALLET_TRANSFER", _Min_Amount_Wallet_Transfer},
    {"MAX_AMOUNT_WALLET_TRANSFER", _Max_Amount_Wallet_Transfer},
    {"MAX_AMOUNT_WALLET_TRANSFERS_PER_DAY", _Max_Amount_Wallet_Transfers_per_Day},
    {"WALLET_TRANSFER_OTP_VERIFICATION", _Wallet_Transfer_OTP_Verification},
    {"WALLET_OTP_DESTINATION", _Wallet_OTP_Destination},
    {"MIN_WALLET_RECHARGE", _Min_Wallet_Recharge},
    {"MAX_WALLET_RECHARGE", _Max_Wallet_Recharge},
    {"BANK_TRANSFERENCE_DELAY_DAYS", _Bank_Transference_Delay_Days},
    {"BANK_TRANSFERENCE_MIN_AMOUNT", _Bank_Transference_Min_Amount},
    {"BANK_TRANSFERENCE_PERCENTAGE_CHARGE", _Bank_Transference_Percentage_Charge},
    {"BANK_TRANSFERENCE_AMOUNT_CHARGE", _Bank_Transference_Amount_Charge},
    // Verification and security codes
    {"ENABLE_PHONE_VERIFICATION", _Phone_Verification},
    {"ENABLE_WHATSAPP_VERIFICATION", _Whatsapp_Verification},
    {"RIDE_SECURITY_CODE", _Ride_Security_Code, true},
    {"ECOMMERCE_SECURITY_CODE", _eCommerce_Security_Code, true},
    // Delivery, dispatch and distances
    {"BASIC_CHARGE_FOR_DELIVERY", _Basic_Charge_for_Delivery},
    {"ADDITIONAL_CHARGE_FOR_DELIVERY_PER_KM", _Additional_Charge_for_Delivery_per_Km},
    {"BUSINESS_SEARCH_RADIUS_MTS", _Business_Search_Radius_Mts},
    {"DRIVER_DISPATCH_RADIUS_MTS", _Driver_Dispatch_Radius_Mts},
    {"DRIVER_DISPATCH_CLOSEST", _Driver_Dispatch_Closest},
    {"MIN_DISTANCE", _Min_Distance},
    {"DRIVER_STANDARD_WAITING_TIME", _Driver_Standard_Waiting_Time},
    // Cancelling
    {"MAX_TIME_TO_CANCEL_BEFORE_ARRIVAL_NO_FEE", _Max_Time_To_Cancel_Before_Arrival_No_Fee},
    {"CANCELLATION_FEE_PERCENTAGE_BEFORE_ARRIVAL", _Cancellation_Fee_Percentage_Before_Arrival},
    {"MAX_TIME_TO_CANCEL_AFTER_ACCEPTING_RIDE_NO_FEE", _Max_Time_To_Cancel_After_Accepting_Ride_No_Fee},
    {"CANCELLATION_FEE_PERCENTAGE_AFTER_ACCEPTING_RIDE", _Cancellation_Fee_Percentage_After_Accepting_Ride},
    {"CANCELLATION_FEE_PERCENTAGE_FOR_PASSENGER_AFTER_ACCEPTING_RIDE",
     _Cancellation_Fee_Percentage_for_Passenger_After_Accepting_Ride},
    {"DRIVER_CANCELLATION_FEE_PERCENTAGE", _Driver_Cancellation_Fee_Percentage},
    {"DRIVER_CANCELLATION_CAUSES_VEHICLE_DEACTIVATION", _Driver_Cancellation_Causes_Vehicle_Deactivation},
    {"DRIVER_CANCELLATION_REASONS", _Driver_Cancellation_Reasons},
    // Outside services and e-mail
    {"CLICKATELL_SMS_KEY", _Clickatell_SMS_Key},
    {"LOCATIONIQ_KEY", _LocationIQ_Key},
    {"GOOGLE_CLOUD_KEY", _Google_Cloud_Key},
    {"EMAIL_NAME_FROM", _Email_Name_From},
    {"EMAIL_ADDRESS_FROM", _Email_Address_From},
    {"EMAIL_SMTP_SERVER", _Email_SMTP_Server},
    {"EMAIL_SMTP_PORT", _Email_SMTP_Port},
    {"EMAIL_ACCOUNT_FROM", _Email_Account_From},
    {"EMAIL_ACCOUNT_PASSWORD", _Email_Account_Password},
    {"EMAIL_NEW_VEHICLE", _Email_New_Vehicle},
    {"EMAIL_NEW_BUSINESS", _Email_New_Business},
    {"EMAIL_NEW_ITEM", _Email_New_Item},
    {"WHATSAPP_NEW_VEHICLE", _Whatsapp_New_Vehicle},
    {"WHATSAPP_NEW_BUSINESS", _Whatsapp_New_Business},
    {"WHATSAPP_NEW_ITEM", _Whatsapp_New_Item},
    // Referrals, goals, language and time
    {"APP_REFERRAL_SYSTEM", _App_Referral_System},
    {"APP_REFERRAL_TEMPLATE_SYSTEM", _App_Referral_Template_System},
    {"APP_REFERRAL_TEMPLATE", _App_Referral_Template},
    {"APP_REFERRAL_INVITATION", _App_Referral_Invitation},
    {"BASE_LANGUAGE_CODE", _Base_Language_Code},
    {"HUSO_HORARIO", _Huso_Horario},
    // Sender and template of each message
    {"W_NOTIFICATION_SOUND_REGISTRATION", _W_Notification_Sound_Registration},
    {"W_NOTIFICATION_SOUND_REGISTRATION_T", _W_Notification_Sound_Registration_T},
    {"W_NOTIFICATION_SOUND_REFERRAL_PRIZE", _W_Notification_Sound_Referral_Prize},
    {"W_NOTIFICATION_SOUND_REFERRAL_PRIZE_T", _W_Notification_Sound_Referral_Prize_T},
    {"W_NOTIFICATION_SOUND_BANK_TRANSFER", _W_Notification_Sound_Bank_Transfer},
    {"W_NOTIFICATION_SOUND_BANK_TRANSFER_T", _W_Notification_Sound_Bank_Transfer_T},
    {"W_NOTIFICATION_SOUND_RECOVER_PASSWORD", _W_Notification_Sound_Recover_Password},
    {"W_NOTIFICATION_SOUND_RECOVER_PASSWORD_T", _W_Notification_Sound_Recover_Password_T},
    {"W_NOTIFICATION_SOUND_NEW_RIDE", _W_Notification_Sound_New_Ride},
    {"W_NOTIFICATION_SOUND_NEW_RIDE_T", _W_Notification_Sound_New_Ride_T},
    {"W_NOTIFICATION_SOUND_NEW_DELIVERY", _W_Notification_Sound_New_Delivery},
    {"W_NOTIFICATION_SOUND_NEW_DELIVERY_T", _W_Notification_Sound_New_Delivery_T},
    {"W_NOTIFICATION_SOUND_NEW_BUSINESS_ORDER", _W_Notification_Sound_New_Business_Order},
    {"W_NOTIFICATION_SOUND_NEW_BUSINESS_ORDER_T", _W_Notification_Sound_New_Business_Order_T},
    {"W_NOTIFICATION_SOUND_NEW_CHAT_MESSAGE", _W_Notification_Sound_New_Chat_Message},
    {"W_NOTIFICATION_SOUND_NEW_CHAT_MESSAGE_T", _W_Notification_Sound_New_Chat_Message_T},
    {"W_NOTIFICATION_SOUND_CAR_ARRIVED", _W_Notification_Sound_Car_Arrived},
    {"W_NOTIFICATION_SOUND_CAR_ARRIVED_T", _W_Notification_Sound_Car_Arrived_T},
    {"W_NOTIFICATION_SOUND_RIDE_COMPLETED", _W_Notification_Sound_Ride_Completed},
    {"W_NOTIFICATION_SOUND_RIDE_COMPLETED_T", _W_Notification_Sound_Ride_Completed_T},
    {"W_NOTIFICATION_SOUND_DELIVERY_COMPLETED", _W_Notification_Sound_Delivery_Completed},
    {"W_NOTIFICATION_SOUND_DELIVERY_COMPLETED_T", _W_Notification_Sound_Delivery_Completed_T},
    {"W_NEW_VEHICLE_ADDED", _W_New_Vehicle_Added},
    {"W_NEW_VEHICLE_ADDED_T", _W_New_Vehicle_Added_T},
    {"W_NEW_BUSINESS_ADDED", _W_New_Business_Added},
    {"W_NEW_BUSINESS_ADDED_T", _W_New_Business_Added_T},
    {"W_NEW_ITEM_ADDED", _W_New_Item_Added},
    {"W_NEW_ITEM_ADDED_T", _W_New_Item_Added_T},
    {"W_NEW_RIDE_SHARED_URL", _W_New_Ride_Shared_Url},
    {"W_NEW_RIDE_SHARED_URL_T", _W_New_Ride_Shared_Url_T},
    {"W_NEW_RIDE_SHARED_APP", _W_New_Ride_Shared_App},
    {"W_NEW_RIDE_SHARED_APP_T", _W_New_Ride_Shared_App_T},
};

// Read in this order: the first column that a record lacks ends the group, and the rest keeps its presets.
const Setting payment_limits[] = {
    {"PAYMENT_OPTIONS_RIDE", _Payment_Options_Ride, "Cash-Card-Wallet"},
    {"PAYMENT_OPTIONS_BUSINESS", _Payment_Options_Business, "Cash-Card-Wallet"},
    {"PAYMENT_OPTIONS_DELIVERY", _Payment_Options_Delivery, "Cash-Card-Wallet"},
    {"PAYMENT_OPTIONS_DELIVERY4", _Payment_Options_Delivery4, "Cash-Card-Wallet"},
    {"MAX_CASH_CHARGE", _Max_Cash_Charge, 600},
    {"MAX_WALLET_CHARGE", _Max_Wallet_Charge, 2500},
    {"MAX_CREDITCARD_CHARGE", _Max_CreditCard_Charge, 2500},
    {"MIN_CASH_CHARGE", _Min_Cash_Charge, 15},
    {"MIN_WALLET_CHARGE", _Min_Wallet_Charge, 25},
    {"MIN_CREDITCARD_CHARGE", _Min_CreditCard_Charge, 50},
    {"MAX_CASH_CHARGE2", _Max_Cash_Charge2, 600},
    {"MAX_WALLET_CHARGE2", _Max_Wallet_Charge2, 2500},
    {"MAX_CREDITCARD_CHARGE2", _Max_CreditCard_Charge2, 2500},
    {"MIN_CASH_CHARGE2", _Min_Cash_Charge2, 15},
    {"MIN_WALLET_CHARGE2", _Min_Wallet_Charge2, 25},
    {"MIN_CREDITCARD_CHARGE2", _Min_CreditCard_Charge2, 50},
    {"MAX_CASH_CHARGE3", _Max_Cash_Charge3, 600},
    {"MAX_WALLET_CHARGE3", _Max_Wallet_Charge3, 2500},
    {"MAX_CREDITCARD_CHARGE3", _Max_CreditCard_Charge3, 2500},
    {"MIN_CASH_CHARGE3", _Min_Cash_Charge3, 15},
    {"MIN_WALLET_CHARGE3", _Min_Wallet_Charge3, 25},
    {"MIN_CREDITCARD_CHARGE3", _Min_CreditCard_Charge3, 50},
    {"MAX_CASH_CHARGE4", _Max_Cash_Charge4, 600},
    {"MAX_WALLET_CHARGE4", _Max_Wallet_Charge4, 2500},
    {"MAX_CREDITCARD_CHARGE4", _Max_CreditCard_Charge4, 2500},
    {"MIN_CASH_CHARGE4", _Min_Cash_Charge4, 15},
    {"MIN_WALLET_CHARGE4", _Min_Wallet_Charge4, 25},
    {"MIN_CREDITCARD_CHARGE4", _Min_CreditCard_Charge4, 50},
};

// Takes two passes, so that the limits never mix with those of the area applied before. If a
// record ends its limits at MIN_CREDITCARD_CHARGE, the first set comes from the record, and sets 2
// to 4 are 600, 2500, 2500, 15, 25 and 50 each, even if the record does have MAX_CASH_CHARGE3.
void read_payment_limits(const Row& record) {
    for (const Setting& limit : payment_limits) limit.take_preset();
    for (const Setting& limit : payment_limits)
        if (!limit.read(record)) return;
}

// Fills the globals from one record and then works out those that depend on them. Called from
// settings_hold(), which makes sure that it runs once for each change of area or record.
void apply(const Row& record) {
    // These two are reset because read() leaves a global alone when the record lacks its column;
    // the value of the previous area would stay otherwise.
    _Prepaid_Credit_Card_Rides = false;
    _W_Notification_Sound_Recover_Password_T = "";
    for (const Setting& setting : settings) setting.read(record);
    read_payment_limits(record);
    // From here on the globals just read are used, so this has to come after the loop: the
    // currency and the e-mail parameters are derived from them and don't follow later changes by
    // themselves.
    _Currency_Test_Charge = _Base_Currency_Initials;
    // Covers both a record without the column and one where it is empty.
    if (_W_Notification_Sound_Recover_Password_T.empty())
        _W_Notification_Sound_Recover_Password_T = "reset_password";
    _Email_Parameters = {
        {"_Email_Name_From", _Email_Name_From},       {"_Email_Address_From", _Email_Address_From},
        {"_Email_SMTP_Server", _Email_SMTP_Server},   {"_Email_SMTP_Port", _Email_SMTP_Port},
        {"_Email_Account_From", _Email_Account_From}, {"_Email_Account_Password", _Email_Account_Password}};
    // Comes last because it chooses among the merchant ids and areas that the loop has just read.
    _Verify_ZelPay_Id();
}

// ---- which of them hold

constexpr double some_minutes_ms = 5 * 60 * 1000;

struct Known {  // as the server has told them last
    Row record;
    double came_at;  // by engine::lasting_ms()
};
std::map<std::string, Known> known;  // by area; "" has the general ones
// An empty text and no value differ here: "" means that a screen has chosen the general settings.
std::optional<std::string> used;     // by the screen that shows; none: those where its user is
// The area whose record the globals were last filled from. It has no value before the first
// apply() and after a newer record for that area has come in, which makes settings_hold() apply
// again.
std::optional<std::string> in_force;
std::vector<std::function<void()>> waiting_for_settings;

std::string area_to_hold() { return used ? *used : work_zone(); }

// An area that the phone has no record of counts as old, so callers need no separate check before
// they ask the server.
bool are_old(const std::string& area) {
    const auto found = known.find(area);
    return found == known.end() || is_some_minutes_old(found->second.came_at);
}

void show_area(const std::string& area) {
    _Text("label_App_Settings_Zone",
          _Word("App Settings for") + " [" + (area.empty() ? _Word("All [zones]") : area) + "]");
}

void take_record(const std::string& area, const Row& record) {
    known.insert_or_assign(area, Known{record, engine::lasting_ms()});
    // Without this, settings_hold() would find the area unchanged and leave the globals at the
    // values of the older record.
    if (in_force == area) in_force.reset();  // they have changed
}

// ---- loading

// What a load takes along from its question to its record.
struct Load {
    std::string area;
    // Starts the same request anew, with the callbacks it had; the functions that take no area
    // look up the area in use again.
    std::function<void()> again;
    // Whether it is set matters, not only what it does: with one, the load is about load.area in
    // particular; without one, any settings that already hold are enough to go on.
    std::function<void()> completion = {};  // of a screen that waits for them
    std::function<void()> on_failed = {};   // of one that can't go on with those that the phone has
};

// A screen that needs those of a certain place goes on with them, if the phone has some, or waits for them
// itself.
void App_Settings_Failed(const Load& load) {
    constexpr double pause_ms = 2000;
    if (load.on_failed) return load.on_failed();
    if (!load.completion || !App_Settings_Ready)
        return ask_for_settings_again(_Word("Network Error - Loading App Settings"), load.again);
    known.contains(load.area) ? load.completion() : void(_Timer_Create(pause_ms, unless_left(load.again)));
}

void tell_no_settings(const Load& load) {
    ask(_Word("No App Global Settings Available ! Please check your global admin settings and try again. "
              "Please contact customer support for more information."),
        {.yes = _Word("Retry Loading App Settings"),
         .on_yes = load.again,
         .no = App_Settings_Ready ? _Word("Cancel") : ""});
}

// The staff may be about to replace it: those that the phone has go on. An order needs the ones of its place.
void go_on_without_record(const Load& load) {
    // A waiting screen needs a record of this very area; settings that hold for some other area
    // don't count for it.
    const bool has_some = load.completion ? known.contains(load.area) : App_Settings_Ready;
    if (!has_some) return load.on_failed ? load.on_failed() : tell_no_settings(load);
    if (load.completion) load.completion();
}

void App_Settings_Received(const Load& load) {
    // A failed answer is sorted out before an empty one, as the two lead to different ways on:
    // failure may be retried unasked, a missing record is put to the user.
    if (Resp_App_Settings.failed()) return App_Settings_Failed(load);
    if (Resp_App_Settings.none()) return go_on_without_record(load);
    // Has to come before settings_hold(), which looks the record up in `known`.
    take_record(load.area, Resp_App_Settings.DB_REC);
    // False if the area in use is another one by now and has no record yet. The work that waits
    // then stays in its list, but the completion of this load runs all the same.
    const bool can_go_on = settings_hold();
    if (can_go_on)
        for (const auto& work : std::exchange(waiting_for_settings, {})) work();
    if (load.completion) load.completion();
    if (can_go_on && _a == screens::start_up) _Goto(screens::launch);
}

void ask_general_settings(const Load& load) {
    // The callbacks hold copies of the load, because the Load given to start() is a temporary that
    // is gone once its caller returns.
    _DB_Retrieve_Light(
        _Server_URL, sql::general_settings, {}, Resp_App_Settings, [load] { App_Settings_Received(load); },
        [load] { App_Settings_Failed(load); });
}

// An area without settings of its own has the general ones.
void ask_area_settings(const Load& load) {
    const auto received = [load] {
        Resp_App_Settings.none() ? ask_general_settings(load) : App_Settings_Received(load);
    };
    _DB_Retrieve_Light(_Server_URL, sql::area_settings, {{"Available_Area", load.area}}, Resp_App_Settings,
                       received, [load] { App_Settings_Failed(load); });
}

void start(const Load& load) {
    show_area(load.area);
    load.area.empty() ? ask_general_settings(load) : ask_area_settings(load);
}

// Ends the choice of area made by the screen before. The call of settings_hold() is more than a
// test: it brings the settings of the user's own zone back into the globals if they are known, and
// only otherwise is the server asked.
void hold_those_of_user() {
    used.reset();
    if (App_Settings_Ready && !settings_hold()) Get_App_Settings();
    constexpr double minute_ms = 60'000;
    // The timer only checks each minute; renew_old_settings() asks the server once the record is
    // over five minutes old.
    _Timer_Create(minute_ms, renew_old_settings, 0);  // people stay on a screen for hours
}
// As `used` is cleared before every show, a screen that needs the settings of a certain place has
// to choose it anew at each show.
const AtStart ends_use_with_its_screen{[] { before_every_show(hold_those_of_user); }};

}  // namespace

void Get_App_Settings() {
    // The load has no completion, so if it fails, ask_for_settings_again() decides whether the
    // user is told.
    start({area_to_hold(), [] { Get_App_Settings(); }});
}

void Get_App_Settings(double lat, double lon, std::function<void()> completion,
                      std::function<void()> on_failed) {
    if (visit_is_over()) return;  // the user has left what needed them
    const std::string area = work_zone(lat, lon);
    // Set before the load starts, so that App_Settings_Received() finds this area in use and
    // applies its record.
    used = area;
    // Only a caller with an on_failed is served from a record that is recent enough; without one
    // the server is asked each time. settings_hold() comes last since it changes the globals.
    if (on_failed && !are_old(area) && settings_hold()) return completion();
    start({area, [=] { Get_App_Settings(lat, lon, completion, on_failed); }, unless_left(completion),
           on_failed});
}

void renew_old_settings() {
    // The two callbacks do nothing, but they are set, and so a failed or empty answer passes
    // without any message.
    if (App_Settings_Ready && settings_are_old()) renew_settings([] {}, [] {});
}

// Makes a record available for setting_of() without choosing the area: `used` stays as it is. With
// a recent record, `done` runs before this returns. Without an on_failed, `done` also runs after a
// failure, so it can't take for granted that the record is there.
void know_settings_of(const std::string& area, std::function<void()> done, std::function<void()> on_failed) {
    if (!are_old(area)) return done ? done() : void();
    start({area, [=] { know_settings_of(area, done, on_failed); }, done ? done : [] {},
           on_failed ? on_failed : done});
}

void use_settings_of(const std::string& area) {
    if (visit_is_over()) return;
    used = area;
    // settings_hold() comes first so that an old record is already in force while a newer one is
    // asked for. The other way round, the globals would stay with the previous area until the
    // answer.
    if (settings_hold() && !are_old(area)) return;
    // The empty completion marks the load as one for this area: if it fails once settings have
    // held, a known area goes on quietly, and an unknown one is tried again after 2 seconds.
    start({area, [area] { use_settings_of(area); }, [] {}});
}

void use_settings_of_wallet() {
    // With UserID 0 the area in use stays as it was. An empty _Current_UserPay_Geofence chooses
    // the general settings.
    if (UserID != 0) use_settings_of(_Current_UserPay_Geofence);
}

// `came_at` has to be a reading of engine::lasting_ms() too. A record of exactly 300,000 ms is not
// old yet.
bool is_some_minutes_old(double came_at) { return engine::lasting_ms() - came_at > some_minutes_ms; }

bool settings_are_old() { return are_old(area_to_hold()); }

std::string area_of_settings() { return area_to_hold(); }

// Asks the server whatever the age of the record. If on_failed is empty, a failure is handled as
// App_Settings_Failed() does for other loads.
void renew_settings(std::function<void()> done, std::function<void()> on_failed) {
    start({area_to_hold(), [=] { renew_settings(done, on_failed); }, done, on_failed});
}

// Tells whether the area in use has a record, and puts that record into force if it isn't yet. If
// there is none, it returns false and leaves the globals and App_Settings_Ready as they were.
bool settings_hold() {
    const std::string area = area_to_hold();
    const auto found = known.find(area);
    if (found == known.end()) return false;
    // The exchange stores the new area and compares the old one. Going from "A" to "B", the first
    // call gets "A" back and applies the record of "B"; the next gets "B" and does nothing. An
    // in_force without a value differs from every area, "" included.
    if (std::exchange(in_force, area) != area) {
        apply(found->second.record);
        show_area(area);
    }
    // An assignment, not a comparison: from the first record that holds, the app counts as ready.
    return App_Settings_Ready = true;
}

std::string setting_of(const std::string& area, const char* column) {
    // Uses find(), since known[area] would add an empty entry that known.contains() then takes for
    // a record.
    const auto found = known.find(area);
    return found == known.end() ? "" : found->second.record[column].text();
}

void ask_for_settings_again(const std::string& title, std::function<void()> again) {
    static Timer next = 0;
    constexpr double pause_ms = 10000;
    // Only while the app has no settings at all and the visit goes on is the user asked to try
    // again. Otherwise `title` and `again` are not used, and Get_GeoFences runs after 10 seconds.
    if (!App_Settings_Ready && !visit_is_over())
        return network_error(std::move(again), {.title = title, .can_wait = false});
    work_for(nobody, [] {
        // One timer serves all failures: if loads fail at 0 and 4 seconds, the first timer is
        // dropped and the call comes at 14 seconds.
        _Timer_Cancel(next);
        next = _Timer_Create(pause_ms, Get_GeoFences);
    });
}

// The work runs at once if any settings have held, whichever area they are for; otherwise it waits
// for App_Settings_Received(), which runs the entries in the order they were added.
void once_settings_are_known(std::function<void()> work) {
    App_Settings_Ready ? work() : waiting_for_settings.push_back(std::move(work));
}

// Starts from the merchant of the area's record and lets the lists of zones override it; a zone
// found in both lists gets the third id, as that is checked last. The result depends on
// _Current_UserPay_Geofence at the time of the call.
void _Verify_ZelPay_Id() {
    _ZelPay_Merchant_Id = merchant_of_area;
    if (_Current_UserPay_Geofence.empty()) return;
    // The brackets make the search match whole names: zone "1" is looked for as "[1]", which is
    // not found in "[12][21]".
    const std::string zone = "[" + _Current_UserPay_Geofence + "]";
    if (_Instr(1, _ZelPay_Available_Area2, zone)) _ZelPay_Merchant_Id = _ZelPay_Merchant_Id2;
    if (_Instr(1, _ZelPay_Available_Area3, zone)) _ZelPay_Merchant_Id = _ZelPay_Merchant_Id3;
}

}  // namespace app

#include "screens/account/session.h"

#include <optional>
#include <tuple>

#include "app/display/dialogs.h"
#include "app/display/screens.h"
#include "app/display/tabbar.h"
#include "app/display/timers.h"
#include "app/display/visit.h"
#include "app/platform/campaigns.h"
#include "app/platform/location.h"
#include "app/platform/outbox.h"
#include "app/platform/query.h"
#include "app/platform/settings.h"
#include "app/values/dictionary.h"
#include "app/values/encoding.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/storage.h"
#include "app/values/text.h"
#include "engine/web.h"
#include "screens/account/profile_photo.h"
#include "screens/account/work_zone.h"
#include "screens/friends/panic.h"
#include "screens/friends/referrals.h"
#include "screens/maps/kept_places.h"
#include "screens/ride/ride.h"
#include "screens/ride/trips.h"
#include "screens/store/store_item.h"
#include "screens/trip/shift.h"
#include "screens/wallet/cards.h"
#include "screens/wallet/payments.h"
#include "screens/wallet/sos_plan.h"
#include "screens/wallet/wallet.h"
#include "session.sql.h"

namespace app {

static Response resp_login{"resp_login"};
static Response resp_set_vehicles_F_ride_pending_F{"resp_set_vehicles_F_ride_pending_F"};
static Response Initial_Fav_Locations{"Initial_Fav_Locations"};

std::string password_digest(const std::string& email, const std::string& password) {
    const std::string user = _Trim(_Lcase(email));
    return _Sha256(user + _Trim(password) + user);
}

bool stored_login(std::string& email, std::string& digest) {
    email = _Read_From_Disk("$D_User_Login");
    digest = _Read_From_Disk("$D_Pwd_Login");
    return !email.empty() && !digest.empty();
}

void store_login(const std::string& email, const std::string& digest) {
    _Save_To_Disk("$D_User_Login", email);
    _Save_To_Disk("$D_Pwd_Login", digest);
}

static void start_follow_ups(const Row& login) {
    know_settings_of(_Current_UserPay_Geofence);
    Update_Vehicles_State();
    Get_Alerta_SOS_Status(UserID, _Current_Alert_SOS_Status);
    Check_Initial_Wallet_Ballance();
    Get_Ad_Campaigns();
    Get_User_Plan_Information();
    _Get_Raffle_Referrals_Values(_Current_UserPay_Geofence);
    _Verify_and_Update_GeoFence_Reg();
    take_up_panic_alert(login.is("PANIC_BUTTON"), login["HAS_SOS_CODE"] != "F");
    look_at_trips();
}

// An empty row is a guest's.
static void take_user(const Row& login) {
    UserID = _Val(login["ID"]);
    user_has_changed();
    _Current_UserPay_Geofence = login["GEOFENCE_REG"];
    _User_Phone = login["PHONE"];
    _User_Email = login["EMAIL"];
    _User_Full_Name = login["FULL_NAME"];
    take_cards(login["CCS"]);
    _User_ZelPay_Customer_Token = login["ZELPAY_CUSTOMER_TOKEN"];
    _Credit_Limit = _Val(login["CREDIT_LIMIT"]);
    _Referral_Code = login["REFERRAL_CODE"];
    _Verify_ZelPay_Id();
    isLoaded = false;  // the home portal shows what this user likes
}

void sign_off() {
    end_shift();
    take_user({});
    forget_user();
    forget_screens();
    engine::forget_web_visits();  // the bank's page would greet the next one with this one's card
    keep_first_place();
    _Current_Alert_SOS_Status = false;
    Selected_Tabbar = -1;
    Settings_Ready = false;
}

// ---- favourite places

static std::string place_record(const Row& place) {
    std::string record = place["ADDRESS"];
    for (const char* name : {"LATITUDE", "LONGITUDE", "ETYPE", "ZONE", "CITY", "STATE", "COUNTRY_CODE"})
        record += field_separator + place[name].text();
    return record;
}

// A user with favourite places, but none of this kind, has a placeholder for it.
static std::string no_place(const std::string& kind) {
    return field_separator + "0" + field_separator + "0" + field_separator + kind;
}

static void Get_Fav_Rec_Locations(const Record& places) {
    _Delete_File("$D_Fav_Location1.txt");
    _Delete_File("$D_Fav_Location2.txt");
    vHome = vWork = false;
    if (places.RECORDCOUNT == 0) return;
    std::string home = no_place("House"), work = no_place("Work");
    for (const Row place : places) {
        const bool is_home = place["ETYPE"] == "House";
        (is_home ? home : work) = place_record(place);
        (is_home ? vHome : vWork) = true;
    }
    keep_latest("$D_Fav_Location1.txt", home);
    keep_latest("$D_Fav_Location2.txt", work);
}

static void ask_for_places(const Value& user, std::function<void()> then) {
    _DB_Retrieve_Light(_Server_URL, sql::favourite_places, {{"UID", user}}, Initial_Fav_Locations,
                       std::move(then), either_way);
}

static void ask_for_places_later() {
    constexpr double pause_ms = 30000;
    const auto received = [] {
        if (vHome) return;
        const Response& answer = Initial_Fav_Locations;
        answer.done() ? Get_Fav_Rec_Locations(answer.DB_REC) : ask_for_places_later();
    };
    _Timer_Create(anywhere, pause_ms, [received] {
        if (!vHome) ask_for_places(UserID, received);
    });
}

// Those that the phone has from the last time hold until the next start.
static void go_on_without_places() {
    if (!_Exists("$D_Fav_Location1.txt") && !_Exists("$D_Fav_Location2.txt")) return ask_for_places_later();
    vHome = !favourite_place(Favourite::home).address.empty();
    vWork = !favourite_place(Favourite::work).address.empty();
}

// ---- signing in. Nothing is stored and nobody is signed in before home's last question has ended: a user
// who leaves the screen before that doesn't want to.

namespace {
struct Login {
    std::string email, digest, answer;
    Row user;
};
}  // namespace

// The user whose documents lie on the phone.
constexpr const char* last_user_key = "$D_Last_User";

static bool is_of_somebody_else(const Login& login) {
    const std::string last_user = _Read_From_Disk(last_user_key);
    return !last_user.empty() && login.user["ID"] != last_user;
}

// A user with a trip in hand lands in it, however his phone or his last visit ended. A driver's job comes
// before his own ride: until he is back in it, his passenger sees the car stand still.
static std::string first_screen(const Row& login) {
    const std::string waiting = std::exchange(after_sign_in, "");
    if (_Val(login["JOB_IN_HAND"]) != 0) return screens::driver_console;
    _Forced_Rebuild_Order = _Val(login["RIDE_IN_HAND"]);
    if (_Forced_Rebuild_Order != 0) return screens::where_to;
    return waiting.empty() ? screens::home : waiting;
}

// For the one whose stored login has ended. What a guest has chosen since then is this user's own: he goes on
// with it.
static void sign_off_last_user() {
    const auto choice = std::make_tuple(after_sign_in, chosen_store, chosen_item);
    const bool goes_on = !after_sign_in.empty();
    sign_off();
    if (goes_on) std::tie(after_sign_in, chosen_store, chosen_item) = choice;
}

// `places` is a copy, because sign_off() clears all answers; none: the server couldn't tell them, or lacks
// what the user has changed.
static void enter(const Login& login, const std::optional<Record> places) {
    if (is_of_somebody_else(login)) sign_off_last_user();
    store_login(login.email, login.digest);
    _Save_To_Disk("$D_resp_login.dat", login.answer);
    take_user(login.user);
    keep_latest(last_user_key, UserID);
    take_over_documents();
    places ? Get_Fav_Rec_Locations(*places) : go_on_without_places();
    start_follow_ups(login.user);
    _DB_Retrieve_Light(
        _Server_URL, sql::vehicles_offline, {{"UID", UserID}}, resp_set_vehicles_F_ride_pending_F, [] {},
        either_way);
    load_profile_photo();
    _Goto(first_screen(login.user));
    ask_about_old_alert();
    deliver_what_is_due();  // and tell this user how it ended
    tell_missed_payments();
}

static void load_favourite_places(const Login& login, const SignInOutcome& outcome) {
    const bool are_newer_here = server_lacks_favourite(_Val(login.user["ID"]));
    const auto answered = [=] {
        if (outcome.accepted) outcome.accepted();
        const Response& answer = Initial_Fav_Locations;
        enter(login, answer.done() && !are_newer_here ? std::optional(answer.DB_REC) : std::nullopt);
    };
    ask_for_places(login.user["ID"], unless_left(answered));
}

static void verification_completed(const std::string& email, const std::string& digest,
                                   const SignInOutcome& outcome) {
    if (resp_login.failed()) return outcome.unreachable();  // also when the server could not look
    if (resp_login.none()) return outcome.unknown();
    if (resp_login["STATUS"] == "F") return outcome.disabled();
    const Login login{email, digest, resp_login.text(), resp_login.DB_REC};
    if (!is_of_somebody_else(login) || !alert_needs_code()) return load_favourite_places(login, outcome);
    _Goto(screens::sign_in);
    ask_to_end_alert();
}

void sign_in(const std::string& email, const std::string& digest, SignInOutcome outcome) {
    _DB_Retrieve_Light(
        _Server_URL, sql::login, {{"pwd", digest}, {"user", email}}, resp_login,
        [=] { verification_completed(email, digest, outcome); }, either_way);
}

void account_disabled() {
    _Msgbox(_Word("Account Disabled"),
            _Word("Your account is not active. Please contact customer support to obtain more information."));
}

}  // namespace app

// The account hub: who is signed in, and the menu that leads to all that belongs to the account.
#include "app/platform/runtime.h"
#include "screens/account/account_actions.h"
#include "screens/account/bank_account_screen.h"
#include "screens/account/profile_photo.h"
#include "screens/account/profile_screen.h"
#include "screens/account/session.h"
#include "screens/account/test_tools.h"
#include "screens/account/tester.h"
#include "screens/friends/referrals.h"
#include "screens/wallet/sos_plan.h"
#include "screens/wallet/ticket_purchase.h"

namespace app::account_screen {

// Shared with account_actions.cpp, whose actions lock and hide this menu. It has no rows until
// create() has run.
HubMenu options;

// These are empty until create_header() has run, so whatever writes the header must come after
// create().
static Object img_hello_profile_image, label_hello_user, label_hello_email, label_hello_phone,
    label_hello_active_plan;

// ---- what the rows do

static void show_emergency_contacts() {
    // Here and in the rows below, the choice is set before _Goto(), so that it holds by the time
    // the screen loads.
    _Delivery_Contacts = false;
    _Goto(screens::contacts);
}

static void track_active_orders() {
    Recent_Orders_Type = 1;
    _Goto(screens::active_orders);
}

static void show_raffles() {
    _Event_Type = 0;
    Ultima_Seleccion_Sorteo = 1;
    _Goto(screens::raffles);
}

// The type tells the screen which events to list: the menu passes 3 for the announcement of
// winners and 2 for promotions, while show_raffles() sets 0 for its own screen.
static void show_events(double type) {
    _Event_Type = type;
    Ultima_Seleccion_Evento = 1;
    _Goto(screens::events);
}

// A guest gets an account. Nothing that he has looked for stays, nor a login that the start could not use.
static void begin_with_account(const char* screen) {
    // Both strings are there for stored_login() to fill; here just its answer counts. A guest can
    // still have a stored login, and it is dropped before another account begins.
    std::string email, digest;
    if (stored_login(email, digest)) sign_off();
    Selected_Tabbar = -1;
    reset_portal();
    _Goto(screen);
}

// ---- the menu

static bool is_signed_in() { return UserID != 0; }
// The exact opposite of is_signed_in(), so the menu offers either the sections of a user or that
// of a guest. A UserID of 0 stands for nobody.
static bool is_guest() { return UserID == 0; }
static bool has_sos_service() { return is_signed_in() && _SOS_System; }
static bool has_goals() { return _App_Referral_System; }

// A function and not a fixed label, because the table is constant while the chosen user can change
// as the app runs.
static std::string caption_of_virtual_gps_user() {
    return "Set Admin User (" + _Virtual_GPS_AdminUser + ") V. GPS";
}

// Entries without a key open a section, so the order counts: a row moved past one of them lands
// under another heading. A row's own condition, such as has_goals, comes on top. The lambdas
// capture nothing, which lets them stand in a constant table; they also supply the argument where
// an action needs one, as show_events() does.
static constexpr MenuOption menu[] = {
    {.label = "My Account", .is_offered = is_signed_in},
    {"Profile_Data", "Profile Data", "profile_icon", Load_Profile_Data, Needs::real_position},
    {"Change_Password", "Change Password", "profile_icon", [] { _Goto(screens::change_password); }},
    {"emergency_contacts", "Emergency Contacts", "business_icon", show_emergency_contacts},
    {"BANK", "Bank Data", "profile_icon", Load_Bank_Data},
    {"Track_Active_Orders", "Track Active Orders", "business_icon", track_active_orders},
    {.label = "Panic Button", .is_offered = has_sos_service},
    {"Change_Sec_Code", "Change SOS code", "profile_icon", change_sos_code},
    {"Cancel_SOS_Plan", "Cancel SOS Plan", "profile_icon", cancel_sos_plan},
    {.label = "Tracking Rides - Users", .is_offered = is_signed_in},
    {"track_users", "Routes and Panic Alerts", "business_icon", [] { _Goto(screens::tracking); }},
    {"past_track_users", "Past Tracking", "business_icon", [] { _Goto(screens::past_tracking); }},
    {.label = "Referrals Program", .is_offered = is_signed_in},
    {"referrals", "Invite your friends and win prizes", "business_icon", Execute_Invite_Users},
    {"referrals2", "Friends registered in this period", "business_icon",
     [] { _Goto(screens::invited_friends); }},
    {"goals", "Check goals and prizes", "business_icon", [] { _Goto(screens::goals); }, Needs::nothing,
     has_goals},
    {"prizes", "Prizes won by you", "business_icon", [] { _Goto(screens::prizes); }, Needs::nothing,
     has_goals},
    {"events3", "Events to announce winners", "business_icon", [] { show_events(3); }, Needs::real_position},
    {.label = "Raffles and Events", .is_offered = is_signed_in},
    {"raffles", "Raffles List", "business_icon", show_raffles, Needs::real_position},
    {"events2", "Promotional Events", "business_icon", [] { show_events(2); }, Needs::real_position},
    {"tickets", "My Active Tickets", "business_icon", [] { _Goto(screens::my_tickets); }},
    {"SellTickets", "Sell Tickets and Win", "business_icon", [] { _Goto(screens::sell_ticket); }},
    {.label = "Login [signed in]", .is_offered = is_signed_in},
    {"signoff", "Sign off", "logout_icon", Do_SignOff, Needs::server},
    {"removeacct", "Unsubscribe", "logout_icon", deactivate_account},
    {"delete_cache", "Delete Temporary Files", "master_icon", delete_temporary_files, Needs::server},
    {.label = "Login [guest]", .is_offered = is_guest},
    {"signin", "Sign In", "login_icon", [] { begin_with_account(screens::sign_in); }, Needs::server},
    {"doreg", "Registration", "registration_icon", [] { begin_with_account(screens::sign_up); },
     Needs::server},
    {.is_offered = has_test_tools},
    {"set_test_date", "Set Test Date_Time", "master_icon", set_test_date},
    {"on_virtual_gps_lat_lon", "Set On Virtual GPS", "master_icon", switch_virtual_gps_on, Needs::nothing,
     is_tester},
    {"off_virtual_gps_lat_lon", "Set Off Virtual GPS", "master_icon", switch_virtual_gps_off},
    {.key = "set_adminuser_virtual_gps",
     .icon = "master_icon",
     .run = choose_virtual_gps_user,
     .is_offered = is_tester,
     .caption = caption_of_virtual_gps_user},
};

// ---- the header

static void show_photo() { _Texture(img_hello_profile_image, profile_photo()); }

// needs_account() is asked first, and when it says yes the touch ends there. show_photo() goes
// along as the callback, so the header changes once a photo has been chosen.
static void img_hello_profile_image_ended_touch() {
    if (!needs_account()) choose_profile_photo(show_photo);
}

// The plan's line is given by name, and the answer is written there when it comes. The name is
// that of the text "hello_active_plan" with "label_" before it, so both must be changed together.
static void load_plan() {
    Get_Alerta_SOS_Status(UserID, _Current_Alert_SOS_Status, "label_hello_active_plan");
}

// This text is also the mark that no plan has arrived yet: look_for_plan() compares the label with
// it. A real plan must never read the same.
static const std::string plan_not_known = "...";

// Called by the screen's timer. It asks again as long as the label still shows the mark, for
// instance after a lost connection, and stops asking once an answer has replaced it.
static void look_for_plan() {
    if (is_signed_in() && _Get_Text(label_hello_active_plan) == plan_not_known) load_plan();
}

// All four lines are set together, so that nothing of the previous user is left when the account
// changes.
static void show_header(const std::string& name, const std::string& contact, const std::string& code,
                        const std::string& plan) {
    _Text(label_hello_user, name);
    _Text(label_hello_email, contact);
    _Text(label_hello_phone, code);
    _Text(label_hello_active_plan, plan);
}

static void _Display_Header_Profile() {
    show_photo();
    _Visible("img_hello_change_image", is_signed_in());
    // A guest's header is complete here, without a request to the server.
    if (is_guest()) return show_header(_Word("Hello"), _Word("Guest"), _Word("User"), _Word("Plan SOS"));
    // show_photo() has already drawn what is at hand. Without a photo of the user, one is loaded
    // now and drawn when it arrives.
    if (!has_profile_photo()) load_profile_photo(show_photo);
    show_header(_User_Full_Name, _User_Email + " / " + _User_Phone,
                captioned(_Word("Code to invite friends"), _Referral_Code), plan_not_known);
    // Must come after show_header(), which would otherwise write the mark over an answer that is
    // already there.
    load_plan();
}

// ---- the screen

static void back_to_home() {
    Selected_Tabbar = 0;
    _Goto(screens::home);
}

// The menu begins below the card, so a change of the card's height moves the menu along.
constexpr double card_top = page_top, card_height = 112, menu_top = card_top + card_height + look::gap;

static void create_header() {
    // Positions are those of centres. The photo's is 16 + 37.5 = 53.5 from the card's left edge,
    // and the text begins another 37.5 + 16 further, at 107. Its width leaves 16 free at the right
    // edge.
    constexpr double photo_size = 75, photo_x = look::margin + 16 + photo_size / 2,
                     photo_y = card_top + card_height / 2, badge_size = 24,
                     text_x = photo_x + photo_size / 2 + 16,
                     text_width = look::width - look::margin - 16 - text_x;
    card("hello", look::center, photo_y, look::inner_width, card_height);
    img_hello_profile_image = picture("hello_profile_image", photo_x, photo_y, photo_size, photo_size, "",
                                      img_hello_profile_image_ended_touch, photo_size / 2);
    // The badge's centre is 28 right of and below the photo's, so it reaches 28 + 12 = 40, a
    // little past the photo's edge at 37.5.
    picture("hello_change_image", photo_x + 28, photo_y + 28, badge_size, badge_size,
            "Other_Icons/plus_icon.png");
    // Heights count from the top of the card. The texts start empty, because
    // _Display_Header_Profile() fills them at each load.
    const auto line = [](const char* name, double y, const engine::Font& font, const engine::Color& color) {
        return text(name, text_x, card_top + y, text_width, 20, "", font, color);
    };
    label_hello_user = line("hello_user", 24, look::strong, look::ink);
    label_hello_email = line("hello_email", 47, look::caption, look::muted);
    label_hello_phone = line("hello_phone", 68, look::caption, look::muted);
    label_hello_active_plan = line("hello_active_plan", 89, look::caption, look::brand);
}

static void create() {
    header_band("profile_band");
    text("profile_title", look::margin, 40, 340, 36, _Word("Profile"), look::heading, look::white);
    text("version_profile", look::margin, 70, 360, 20, _Word("version") + " " + __v + " " + _Server_URL,
         look::caption, look::muted_on_dark);
    options.create("profile_options", menu, menu_top, band_wait("wait_for_update_form"));
    create_header();
    constexpr double between_looks = 10000;
    screen_timer(between_looks, look_for_plan);
    paragraph("temp_recycle", look::height / 2, 120,
              _Word("Please wait while we recycle all temporary content. It will take a few seconds."));
}

// Brings the hub back to a known state, whatever the last visit left behind: a lock, or the menu
// hidden behind the notice of the deletion. The rows and the header are renewed here and not in
// create(), since the user may have signed in or out since the scene was built.
static void form34_Portrait_scene_beforeLoad() {
    constexpr double profile_tab = 5;
    _Customer_Buying_a_ticket_Process = false;
    _Visible("label_temp_recycle", false);
    options.wait_for_server(false);
    options.show(true);
    options.renew();
    _Display_Header_Profile();
    _Create_Floating_Tabbar(profile_tab);
    Display_Ad_Campaign();
    Get_App_Settings();
}

static void form34_Portrait_scene_active() {
    static bool has_asked = false;  // once in a run: a no is a no
    // exchange() gives the old value and sets the new one in a single step: the first time it
    // gives false and the question is put, later it gives true. The mark is set before the user
    // answers, so a quick return doesn't ask twice. The answer itself isn't needed here.
    if (!std::exchange(has_asked, true)) ask_for_contacts([](const std::string&) {});
}

// Nothing here refers to this object by name: constructing it is what ties number 34 to these
// functions.
static const Screen screen{{.number = 34,
                            .create = create,
                            .before_load = form34_Portrait_scene_beforeLoad,
                            .active = form34_Portrait_scene_active,
                            .back = back_to_home}};

}  // namespace app::account_screen

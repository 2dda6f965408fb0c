// The account actions of the hub: SOS code and plan, leaving the account, temporary files.
#include "screens/account/account_actions.h"

#include "account_actions.sql.h"
#include "app/platform/runtime.h"
#include "screens/account/session.h"
#include "screens/friends/panic.h"
#include "screens/wallet/sos_plan.h"
#include "sos_plan.sql.h"

namespace app::account_screen {

// The responses are static because the callbacks read them after the function that asked has
// returned.
static Response Resp_Alert_Runs{"Resp_Alert_Runs"};
static Response Resp_Cover{"Resp_Cover"};
static Response Resp_Sec_Code_Updated{"Resp_Sec_Code_Updated"};
static Response Resp_User_Cancel_Plan_Completed{"Resp_User_Cancel_Plan_Completed"};
static Response Resp_User_Status_Updated{"Resp_User_Status_Updated"};

// Reads or changes the account on the server. `done` runs only once that has happened.
static void ask_server(const Statement& statement, const Parameters& parameters, Response& response,
                       const std::function<void()>& done) {
    // The lock is taken here and released before `done` runs, so `done` may open a question or ask
    // the server again with a lock of its own.
    options.wait_for_server(true);
    _DB_Retrieve_Light(_Server_URL, statement, parameters, response, [done] {
        options.wait_for_server(false);
        done();
    });
}

// ---- SOS code

static void tell_that_code_stays() { _Msgbox("", _Word(sos_code_stays)); }

// An alert may have begun while the user was typing, so the answer to the update is checked once
// more. The phone's copy of the code changes only after the server has taken the new one.
static void Sec_Code_Updated(const std::string& code) {
    if (Resp_Sec_Code_Updated.is("PANIC_ACTIVE")) return tell_that_code_stays();
    _Current_User_Panic_Button_Security_Code = code;
}

// Spaces at the ends don't count: " 12 " has two characters left and is refused, while " 123" goes
// out as "123". The trimmed code is also what Sec_Code_Updated() stores, so phone and server keep
// the same text.
static void _Update_Sec_Code(const std::string& typed) {
    const std::string code = _Trim(typed);
    if (_Len(code) < 3)
        return _Msgbox("", _Word("The Panic Security Code is mandatory and it must have at least three "
                                 "numbers. Please try again."));
    ask_server(sql::new_sos_code, {{"UID", UserID}, {"new_code", code}}, Resp_Sec_Code_Updated,
               [code] { Sec_Code_Updated(code); });
}

// Runs when the server has told whether an alert is active. An active alert ends the change here,
// before the user has typed anything.
static void ask_for_new_code() {
    if (Resp_Alert_Runs.is("PANIC_ACTIVE")) return tell_that_code_stays();
    _Inputbox(_Word("Security Code [alarm]"), _Word("Update the Security Code"),
              {.yes = _Word("Update"),
               .on_yes = _Update_Sec_Code,
               .typed = _Current_User_Panic_Button_Security_Code,
               .typing = engine::Typing::number});
}

// The question shows the present code.
void change_sos_code() {
    // The test at hand comes first and can spare the request. The server is asked next, because an
    // alert may be known there and not on this phone.
    if (sos_code_is_closed()) return tell_that_code_stays();
    ask_server(sql::alert_runs, {{"UID", UserID}}, Resp_Alert_Runs, ask_for_new_code);
}

// ---- SOS plan

static void User_Cancel_Plan_Completed() {
    // An empty plan name is what ask_to_cancel_plan() takes for "no own plan", so all three values
    // are cleared together. The status is then asked for again, to renew the plan's line in the
    // header of the hub.
    _Current_User_Plan_Id = _Current_User_Plan = _Current_User_Plan_Expires = "";
    Get_Alerta_SOS_Status(UserID, _Current_Alert_SOS_Status, "label_hello_active_plan");
    _Msgbox("", _Word("You plan has been cancelled !"));
}

// That of a vehicle or a business takes the place of the own one.
static void tell_who_covers() {
    const Row cover = Resp_Cover.DB_REC;
    if (!Resp_Cover.found()) return _Msgbox("", _Word("You do not have any Plan SOS at this moment."));
    const std::string plan = cover["PLAN_NAME"], day = cover["EXPIRES"];
    // The sentence depends on the kind and on whether there is a last day. Any kind other than
    // "vehicle" is worded as a business plan, and an empty day picks the sentence without a date.
    const std::string text =
        cover["KIND"] == "vehicle"
            ? (day.empty() ? "Your current Vehicle Plan is `{plan}`."
                           : "Your current Vehicle Plan is `{plan}` and it expires on `{day}`.")
            : (day.empty() ? "Your current Business Plan is `{plan}`."
                           : "Your current Business Plan is `{plan}` and it expires on `{day}`.");
    _Msgbox(captioned(_Word("Plan SOS"), plan), _Word(text, {{"plan", plan}, {"day", day}}));
}

// Without a plan of the user's own there is nothing to cancel, so the server is asked who covers
// him instead, and tell_who_covers() just reports that.
static void ask_to_cancel_plan() {
    if (_Current_User_Plan.empty())
        return ask_server(sql::sos_cover, {{"UID", UserID}}, Resp_Cover, tell_who_covers);
    const std::string current =
        _Current_User_Plan_Expires.empty()
            ? captioned(_Word("Plan SOS"), _Current_User_Plan)
            : _Word("Your current Plan SOS is `{plan}` and it expires on `{day}`.",
                    {{"plan", _Current_User_Plan}, {"day", _Current_User_Plan_Expires}});
    // Name and id are copied when the question is put. The plan that gets cancelled is thus the
    // one named in the text, even if the globals are renewed while the dialog is open.
    const auto cancel = [id = _Current_User_Plan_Id, plan = _Current_User_Plan] {
        ask_server(sql::cancel_sos_plan, {{"UID", UserID}, {"plan", plan}, {"plan_id", id}},
                   Resp_User_Cancel_Plan_Completed, User_Cancel_Plan_Completed);
    };
    ask(current + "\n\n" + _Word("Do you want to cancel your current Plan SOS ?"),
        {.yes = _Word("Yes"), .on_yes = cancel, .no = _Word("No")});
}

// What the phone knows of the plan may be old, or nothing.
void cancel_sos_plan() {
    // The plan is fetched anew before the question. The lock ends before either branch, as the
    // question may lead to ask_server(), which takes it again. On failure network_error() is
    // handed this same function, to start from the beginning.
    options.wait_for_server(true);
    Get_User_Plan_Information([](bool is_known) {
        options.wait_for_server(false);
        is_known ? ask_to_cancel_plan() : network_error(cancel_sos_plan);
    });
}

// ---- leaving the account

static void leave() {
    // This asks nothing. The test for an alert lies with the callers: Do_SignOff() makes it right
    // before, deactivate_account() before its question.
    sign_off();
    _Goto(screens::welcome);
}

// While an alert still needs its code, this call ends with that request and the user stays signed
// in.
void Do_SignOff() {
    if (alert_needs_code()) return ask_to_end_alert();
    leave();
}

// "trip" and "order" have their own words; every other value is told as an active alert.
static std::string why_it_stays(const std::string& in_hand) {
    if (in_hand == "trip") return _Word("Your account can't be closed while a trip is under way.");
    if (in_hand == "order") return _Word("Your account can't be closed while an order is open.");
    return _Word("Your account can't be closed while an alert is active.");
}

// Wherever the user has gone meanwhile: there is no account any more.
static void User_Status_Updated() {
    // A row in the answer means that the server has refused, and its WHAT says what is in hand. No
    // row means that the account is closed.
    if (Resp_User_Status_Updated.found()) return _Msgbox("", why_it_stays(Resp_User_Status_Updated["WHAT"]));
    whatever_shows([] {
        forget_kept_documents();
        leave();
        _Msgbox("", _Word("Your account has been deactivated"));
    });
}

// The alert is tested on the phone before the question. The server still has the last word, as a
// trip or an order can also keep the account open.
void deactivate_account() {
    if (alert_needs_code()) return ask_to_end_alert();
    const auto deactivate = [] {
        ask_server(sql::deactivate_account, {{"UID", UserID}}, Resp_User_Status_Updated, User_Status_Updated);
    };
    ask(_Word("Do you want to deactivate and close your account"),
        {.yes = _Word("Yes, Proceed"), .on_yes = deactivate, .no = _Word("No, Cancel")});
}

// ---- temporary files

static void Deletion_Completed() {
    if (_a != screens::account) return;
    // Loading the hub anew undoes what Response_Delete_Temp_Received() has set: it hides the
    // notice, ends the lock and shows the menu. A later visit to the hub does the same, so nothing
    // is lost when this step is skipped.
    _Goto(screens::account);
    _Msgbox("", _Word("In order to continue using the App, please restart the App so we can load the new "
                      "settings."));
}

// The screens that show such files are built anew; zones and settings come again with the next position.
static void Response_Delete_Temp_Received() {
    // The menu is locked and hidden while the notice takes its place, and neither is restored
    // here: that is left to the next load of the hub. The scenes are removed before the files that
    // they show.
    constexpr double purge_ms = 2000;
    options.wait_for_server(true);
    options.show(false);
    _Visible("label_temp_recycle", true);
    reset_portal();
    for (const char* screen : {screens::home, screens::item, screens::cart, screens::checkout,
                               screens::movements, screens::favourites})
        remove_scene(screen);
    _Delete_All_Temporary_Files();
    _Save_To_Disk("$D_Conteo_Temp_Files", 0);
    Settings_Ready = false;
    // The timer starts after the deletion call has returned, so the notice stays for two more
    // seconds.
    _Timer_Create(purge_ms, Deletion_Completed);
}

void delete_temporary_files() {
    ask(_Word("Deleting temporary files will allow the app to load the updated version of some of the "
              "images that business owners might change or some of the images used in the app. It will "
              "not harm the system at all. It will take a few seconds, do you want to continue?"),
        {.title = _Word("Delete Temporary Files"),
         .yes = _Word("Yes"),
         .on_yes = Response_Delete_Temp_Received});
}

}  // namespace app::account_screen

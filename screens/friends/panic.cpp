#include "screens/friends/panic.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "app/display/device.h"
#include "app/display/dialogs.h"
#include "app/display/listeners.h"
#include "app/display/look.h"
#include "app/display/news.h"
#include "app/display/timers.h"
#include "app/display/visit.h"
#include "app/platform/due_files.h"
#include "app/platform/location.h"
#include "app/platform/needs_account.h"
#include "app/platform/query.h"
#include "app/values/dates.h"
#include "app/values/dictionary.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/of_user.h"
#include "app/values/storage.h"
#include "app/values/text.h"
#include "panic.sql.h"
#include "screens/ride/trips.h"
#include "screens/wallet/sos_plan.h"

namespace app {

static Response Resp_Panic_Activated{"Resp_Panic_Activated"};
static Response Resp_Panic_Deactivated{"Resp_Panic_Deactivated"};
static Response Resp_PanicLocation_Activated{"Resp_PanicLocation_Activated"};

// ---- the alert that this phone has raised, or found running at sign-in

namespace {

// "0" while the phone has never known where it is: the server then keeps what it has. A rough or old place is
// better than none, and goes with what is known of it.
struct PlaceOfUser {
    std::string latitude = "0", longitude = "0";
    double metres = 0;  // that it may be off
    double at = 0;      // when he was there, by lasting_now()
};

struct Alert {
    double user = 0;        // whose it is; 0: there is none
    std::string id;         // the server takes each up only once
    double raised_at = 0;   // by lasting_now(); 0: by another phone
    PlaceOfUser place;      // where that was
    bool is_known = false;  // to the server
    double ended_at = 0;    // when the user has typed this code; 0: not yet
    std::string code;
};

Alert alert;
Alert old_alert;  // of an earlier run, and too old to go out by itself: its user is asked first
Listeners alert_changed;
PanicState told = PanicState::none;
double without_login = 0;  // whose alert the last run has left, until somebody has signed in

bool follows_alert() { return alert.user != 0 && alert.user == (UserID != 0 ? UserID : without_login); }
bool is_unsettled() { return alert.user != 0 && (!alert.is_known || alert.ended_at != 0); }

// ---- what the server hasn't heard yet stays on the device, in its protected storage: there is a code in it.
// So does a running alert: its user hears of its end also after a restart.

constexpr const char* kept_alert = "$D_SOS_Alert.dat";

void keep_alert() {
    const Alert& kept = is_unsettled() || follows_alert() ? alert : old_alert;
    Rows rows;
    if (kept.user != 0)
        rows.add({_Str(kept.user), kept.id, _Str(kept.raised_at), kept.place.latitude, kept.place.longitude,
                  kept.is_known ? "T" : "F", _Str(kept.ended_at), kept.code, _Str(kept.place.at),
                  _Str(kept.place.metres)});
    save_rows(kept_alert, rows);
}

Alert read_alert() {
    const Rows rows = read_rows(kept_alert);
    if (rows.empty()) return {};
    const List row = rows[1];
    const PlaceOfUser place{row[4], row[5], _Val(row[10]), _Val(row[9])};
    return {_Val(row[1]), row[2], _Val(row[3]), place, row[6] == "T", _Val(row[7]), row[8]};
}

void alert_has_changed() {
    keep_alert();
    Panic_Activated = follows_alert();
    const PanicState before = std::exchange(told, panic_state());
    if (told != before) alert_changed.tell();
}

}  // namespace

PanicState panic_state() {
    if (!follows_alert()) return PanicState::none;
    if (alert.ended_at != 0) return PanicState::ending;
    return alert.is_known ? PanicState::running : PanicState::being_sent;
}

void on_panic_change(std::function<void()> changed) { alert_changed.add(std::move(changed)); }

PanicNotice panic_notice() {
    const PanicState state = panic_state();
    if (state != PanicState::ending)
        return {
            state == PanicState::running ? _Word("Your alert is running") : _Word("Your alert is being sent"),
            _Word("Touch here when you are safe")};
    if (alert.code.empty()) return {_Word("Your alert is ending")};
    return {_Word("Your SOS code is being sent"), _Word("Your alert ends once it has arrived")};
}

// ---- the SOS code. A user who has never chosen one isn't asked for it.

// As the server has told it last. A user may choose one at any time, also on another phone, and then keeps
// one.
static bool has_code = true;
static const OfUser code_of_user{has_code};

static bool needs_code() { return has_code || !_Current_User_Panic_Button_Security_Code.empty(); }

static void ask_for_code(std::function<void(const std::string&)> end = Deactivate_Panic_Button) {
    _Inputbox(_Word("End the alert"), _Word("Type your SOS code to tell everybody that you are safe."),
              {.yes = _Word("End the alert"), .on_yes = std::move(end), .typing = engine::Typing::number});
}

// Open while its user reads that the alert runs.
static struct {
    MessageId message = 0;
    bool needs_help = false;  // he has touched the panic control again
} alert_box;

// "OK" stands on top: whoever has touched the panic control again must not end his alert in a hurry.
static void show_alert(bool needs_help) {
    const auto leave = [] { alert_box = {}; };
    const auto end = [] {
        alert_box = {};
        needs_code() ? ask_for_code() : Deactivate_Panic_Button("");
    };
    ask(anywhere, panic_notice().title,
        {.yes = _Word("OK"),
         .on_yes = leave,
         .other = _Word("End the alert"),
         .on_other = end,
         .no = "",
         .on_left = leave});
    alert_box = {latest_message(), needs_help};
}

void ask_to_end_alert() { needs_code() ? ask_for_code() : show_alert(false); }

bool alert_needs_code() { return panic_state() != PanicState::none && needs_code(); }

bool sos_code_is_closed() {
    return panic_state() != PanicState::none || (old_alert.user != 0 && old_alert.user == UserID);
}

// ---- recording. One timer leads from step to step.

namespace {

constexpr double recordings = 6, recording_ms = 10000, closing_ms = 1000, pause_ms = 5000;

Recording _Voice_SOS_Handler = 0;
Timer next_step = 0;

void after(double ms, std::function<void()> step) {
    _Timer_Cancel(next_step);
    next_step = _Timer_Create(ms, std::move(step));
}

// Their names on the server too: user, alert, then number.
constexpr const char* recording_prefix = "SOS_AUDIO_";
const ToBeSent recordings_of_alert{recording_prefix};
std::string current_recording;  // stays: it is sent all the same
std::string _SOS_DATE_Time;     // stays: when the recordings of this alert have begun
double _SOS_Audio_Counter = 0;  // the one that runs; 0: none

// Those that an earlier run of the app has left. The names of others that are on their way only hold theirs.
void send_left_recordings() {
    for (const std::string& name : _String_to_Table(_Dir("$D_", recording_prefix), field_separator))
        if (name.starts_with(recording_prefix)) send_file_until_there("$D_" + name);
}

// The file is whole a moment later, whoever has the phone then.
void end_recording() {
    _Stop_Recording(_Voice_SOS_Handler);
    _Voice_SOS_Handler = 0;
    work_for(nobody, [] {
        _Timer_Create(closing_ms, [file = "$D_" + current_recording] { send_file_until_there(file); });
    });
}

void Stop_SOS_Audio() {
    end_recording();
    if (_SOS_Audio_Counter > 0) after(closing_ms + pause_ms, Record_SOS_Audio);
}

void start_recordings() {
    if (_Voice_SOS_Handler) end_recording();
    _SOS_DATE_Time.clear();
    for (const char c : _Date_Time24_UTC())
        if (c >= '0' && c <= '9') _SOS_DATE_Time += c;
    _SOS_Audio_Counter = 0;
    Record_SOS_Audio();
}

void stop_recordings() {
    _SOS_Audio_Counter = 0;
    if (_Voice_SOS_Handler) Stop_SOS_Audio();
}

}  // namespace

void Record_SOS_Audio() {
    if (!follows_alert()) return stop_recordings();
    if (++_SOS_Audio_Counter > recordings) {
        _SOS_Audio_Counter = 0;
        return;
    }
    current_recording =
        recording_prefix + _Str(alert.user) + "_" + _SOS_DATE_Time + "_" + _Str(_SOS_Audio_Counter) + ".wav2";
    _Voice_SOS_Handler = _Start_Recording("$D_" + current_recording);
    after(recording_ms, Stop_SOS_Audio);
    send_panic_position();
}

// ---- telling the server of the alert and of its end, until it has heard. Both may arrive late and more than
// once: the server knows each alert by its id.

namespace {

// Below the card of a trip, so that the driver and his car stay in view.
void tell_user(const std::string& news) { _Flying_Box(anywhere, news, {.to_y = 212}); }

Timer next_attempt = 0;
constexpr double patience_ms = 10000;  // then it is asked anew, while the earlier question may still arrive

void settle();
std::string new_id() { return _Str(UserID) + "_" + _Random_Digits(18); }
Alert alert_of_another_phone() { return {.user = UserID, .id = new_id(), .is_known = true}; }

void settle_in(double ms) {
    _Timer_Cancel(next_attempt);
    next_attempt = _Timer_Create(ms, settle);
}

void alert_is_over() {
    const bool was_followed = follows_alert();
    alert = {};
    alert_has_changed();
    if (was_followed) stop_recordings();
    const auto box = std::exchange(alert_box, {});
    close_message(box.message);
    if (box.needs_help) ask_for_alert();
}

constexpr const char* news_of_end = "end of the alert";

// By the staff, or from another phone: he may still count on help.
void others_have_ended_alert() {
    const std::string ended = _Word("Your alert has ended.");
    const bool is_safe = alert.ended_at != 0;  // he has said so
    if (follows_alert() && is_safe) tell_user(ended);
    if (follows_alert() && !is_safe)
        tell_news({.about = news_of_end,
                   .text = ended + "\n" + _Word("Touch here if you still need help"),
                   .lead = ask_for_alert,
                   .only_asks = true});
    alert_is_over();
}

double seconds_since(double then) { return std::max(0.0, std::floor(lasting_now() - then)); }

// An alert of which nobody has heard for an hour doesn't go out by itself any more once the app has ended, or
// a code was typed. It stays on the device until its user has said.
bool set_aside_if_old() {
    constexpr double an_hour = 3600;
    if (alert.is_known || alert.ended_at != 0 || seconds_since(alert.raised_at) <= an_hour) return false;
    old_alert = std::exchange(alert, {});
    alert_has_changed();
    return true;
}

PlaceOfUser place_now() {
    const auto known = whereabouts();
    if (!known) return {};
    return {_Str(known->lat), _Str(known->lon), known->metres, lasting_now() - known->age};
}

Parameters with_place(Parameters values, const PlaceOfUser& place) {
    values.insert(values.end(), {{"LatInfo", place.latitude},
                                 {"LonInfo", place.longitude},
                                 {"metres", place.metres},
                                 {"place_age", seconds_since(place.at)}});
    return values;
}

void send_alert() {
    const auto answered = [id = alert.id] {
        if (id != alert.id || alert.is_known) return;
        if (!Resp_Panic_Activated.found()) return settle_in(pause_ms);
        const bool has_ended = !Resp_Panic_Activated.is("PANIC_ACTIVE");
        if (has_ended && alert.ended_at == 0) return others_have_ended_alert();
        alert.is_known = true;
        has_code = Resp_Panic_Activated["HAS_CODE"] != "F";
        alert_has_changed();
        if (!follows_alert()) return;
        tell_user(_Word("Your alert is running"));
        send_panic_position();
    };
    const std::string device = _System_Info("manufacturer") + " " + _System_Info("model") + ", " +
                               _System_Info("platform") + " " + _System_Info("build");
    _DB_Retrieve_Light(_Server_URL, sql::raise_panic,
                       with_place({{"UID", alert.user},
                                   {"alert", alert.id},
                                   {"age", seconds_since(alert.raised_at)},
                                   {"device", device}},
                                  alert.place),
                       Resp_Panic_Activated, answered, either_way);
}

std::string why_it_goes_on(double pause_minutes) {
    if (pause_minutes <= 0) return _Word("That code is not right. Your alert goes on.");
    return _Word("Too many wrong codes. Please try again in {minutes} min.",
                 {{"minutes", _Str(pause_minutes)}});
}

// Of another phone of the same user, raised after he has typed the code for this one.
void follow_later_alert() {
    if (!follows_alert()) return alert_is_over();
    alert = alert_of_another_phone();
    alert_has_changed();
    tell_user(panic_notice().title);
}

void send_end() {
    const auto answered = [id = alert.id, ended_at = alert.ended_at] {
        if (id != alert.id || ended_at != alert.ended_at) return;
        const Response& end = Resp_Panic_Deactivated;
        if (!end.found()) return settle_in(pause_ms);
        const bool is_running = end.is("PANIC_ACTIVE"),
                   is_over = !is_running && (end.is("IS_RIGHT") || end.is("IS_KNOWN") || alert.is_known);
        if (end.is("IS_RIGHT") && is_running) return follow_later_alert();
        const bool was_typed = !alert.code.empty();
        if (follows_alert() && (is_over || was_typed))
            tell_user(is_over ? _Word("Your alert has ended.") : why_it_goes_on(_Val(end["PAUSE_MINUTES"])));
        if (is_over) return alert_is_over();
        if (follows_alert() && !was_typed)
            whatever_shows([] { ask_for_code(); });  // chosen on another phone meanwhile
        has_code = true;
        alert.ended_at = 0;
        alert.code.clear();
        if (set_aside_if_old()) return ask_about_old_alert();
        alert_has_changed();
        settle();
    };
    _DB_Retrieve_Light(_Server_URL, sql::end_panic,
                       {{"UID", alert.user},
                        {"alert", alert.id},
                        {"age", seconds_since(alert.ended_at)},
                        {"code", alert.code}},
                       Resp_Panic_Deactivated, answered, either_way);
}

// An alert that is to end is not raised any more: should the code be wrong, it goes out then.
void settle() {
    _Timer_Cancel(next_attempt);
    if (!is_unsettled()) return;
    work_for(nobody, [] {
        settle_in(patience_ms);
        alert.ended_at != 0 ? send_end() : send_alert();
    });
}

void raise(double since) {
    const bool is_recording = follows_alert() && _SOS_Audio_Counter > 0;
    old_alert = {};
    take_back_news(news_of_end);
    alert = {.user = UserID, .id = new_id(), .raised_at = since, .place = place_now()};
    alert_has_changed();
    tell_user(_Word("Your alert is being sent"));
    settle();
    if (!is_recording) start_recordings();
}

}  // namespace

void Activate_Panic_Button() {
    if (UserID == 0) return;
    if (panic_state() != PanicState::being_sent) return raise(lasting_now());
    settle();
    if (_SOS_Audio_Counter == 0) start_recordings();
}

void Manual_Panic_Activaction_Response_During_Ride() { Activate_Panic_Button(); }

// Raising the alert again may mean that things have got worse. So what is heard now is recorded and sent too,
// and the server tells whether the alert really runs.
static void show_that_alert_runs() {
    settle();
    _SOS_Audio_Counter == 0 ? start_recordings() : send_panic_position();
    show_alert(true);
}

void ask_for_alert() {
    if (needs_account()) return;
    const PanicState state = panic_state();
    if (state == PanicState::running || state == PanicState::being_sent) return show_that_alert_runs();
    ask(anywhere,
        _Word("You are about to alert our call center of an ongoing emergency. Do you want to continue ?"),
        {.yes = _Word("Yes"), .on_yes = Manual_Panic_Activaction_Response_During_Ride});
}

void Deactivate_Panic_Button(const std::string& code) {
    if (!follows_alert()) return;
    alert.ended_at = lasting_now();
    alert.code = code;
    alert_has_changed();
    settle();
}

// One at a time, and then the latest, until it has arrived: on a bad network a queue of old places would keep
// the new ones waiting. Before the server knows of the alert nobody looks for its user, and the alert itself
// goes first. Where nothing moves it goes out all the same: the answer tells if the alert still runs.
void send_panic_position() {
    constexpr double between_looks_ms = 30000;
    static double sent_at = 0;  // as _Timer(); 0: none is on its way
    static bool has_moved = false;
    static Timer next_time = 0;
    if (!follows_alert() || !alert.is_known) return;
    has_moved = sent_at != 0 && _Timer() - sent_at < patience_ms;
    if (has_moved) return;
    sent_at = _Timer();
    const auto answered = [sent = sent_at, id = alert.id] {
        const bool has_ended = Resp_PanicLocation_Activated["PANIC_ACTIVE"] == "F";
        if (alert.is_known && id == alert.id && has_ended) others_have_ended_alert();
        if (sent != sent_at) return;
        sent_at = 0;
        _Timer_Cancel(next_time);
        const bool is_known = Resp_PanicLocation_Activated.done();
        if (is_known && has_moved) return send_panic_position();
        next_time = _Timer_Create(is_known ? between_looks_ms : pause_ms, send_panic_position);
    };
    _DB_Retrieve_Light(_Server_URL, sql::panic_location, with_place({{"UID", alert.user}}, place_now()),
                       Resp_PanicLocation_Activated, answered, either_way);
}

// ---- whoever comes and goes

void go_on_with_panic_alert() {
    alert = read_alert();
    if (alert.user != 0) set_aside_if_old();
    without_login = alert.user;
    alert_has_changed();
    settle();
    send_panic_position();  // also where the receiver tells none: it may have ended meanwhile
    send_left_recordings();
}

// The answer may be older than an alert that this phone has raised itself: settle() then sends that again.
void take_up_panic_alert(bool is_running, bool code) {
    without_login = 0;
    has_code = code;
    if (follows_alert() && !is_running && alert.raised_at == 0) alert = {};
    if (follows_alert()) alert.is_known = is_running;
    if (!follows_alert() && is_running) alert = alert_of_another_phone();
    if (is_running) old_alert = {};
    alert_has_changed();
    settle();
    if (follows_alert() && _SOS_Audio_Counter == 0) start_recordings();
}

// Without an answer, or a code where he has one, he is asked again at the next start.
void ask_about_old_alert() {
    if (old_alert.user == 0 || old_alert.user != UserID) return;
    const auto end = [](const std::string& code) {
        alert = std::exchange(old_alert, {});
        Deactivate_Panic_Button(code);
    };
    ask(anywhere, _Word("Your last alert could not be sent. Do you still need help?"),
        {.yes = _Word("Yes"),
         .on_yes = [] { raise(old_alert.raised_at); },
         .no = _Word("No"),
         .on_no = [end] { needs_code() ? ask_for_code(end) : end(""); }});
}

// An alert that the server hasn't heard of yet is still sent after the sign-off.
static const OfUser alert_of_user{[] {
    if (!is_unsettled()) alert = {};
    without_login = 0;
    alert_box = {};
    alert_has_changed();
    stop_recordings();
}};

}  // namespace app

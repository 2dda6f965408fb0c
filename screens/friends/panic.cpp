#include "screens/friends/panic.h"

#include "app/display/device.h"
#include "app/display/listeners.h"
#include "app/display/timers.h"
#include "app/platform/query.h"
#include "app/platform/transfers.h"
#include "app/values/dates.h"
#include "app/values/globals.h"
#include "app/values/storage.h"
#include "app/values/text.h"
#include "panic.sql.h"

namespace app {

static Response Resp_Panic_Activated{"Resp_Panic_Activated"};
static Response Resp_Panic_Deactivated{"Resp_Panic_Deactivated"};
static Response Resp_PanicLocation_Activated{"Resp_PanicLocation_Activated"};
static Response Resp_SOS_Audio_Converted_to_Wav{"Resp_SOS_Audio_Converted_to_Wav"};

static double alert_user = 0;            // whose alert this phone follows
static bool server_knows_alert = false;  // until then it can't tell that the alert is over
static Listeners alert_changed;

void on_panic_change(std::function<void()> changed) { alert_changed.add(std::move(changed)); }

static void set_alert(bool runs) {
    const bool changes = Panic_Activated != runs;
    Panic_Activated = runs;
    if (changes) alert_changed.tell();
}

static bool follows_alert() { return Panic_Activated && UserID == alert_user; }

// ---- recording. One timer leads from step to step.

namespace {

constexpr double recordings = 6, recording_ms = 10000, closing_ms = 1000, pause_ms = 5000,
                 late_pause_ms = 60000;  // between attempts once nothing is recorded any more

Recording _Voice_SOS_Handler = 0;
Timer next_step = 0;
bool is_sending = false;

void after(double ms, std::function<void()> step) {
    _Timer_Cancel(next_step);
    next_step = _Timer_Create(ms, std::move(step));
}

// Their names on the server too: alert, then number.
const OfPhone recordings_of_phone{"SOS_AUDIO_"};  // until they have been sent
std::string recordings_of_user() { return "SOS_AUDIO_" + _Str(alert_user) + "_"; }
std::string current_recording() {
    return recordings_of_user() + _SOS_DATE_Time + "_" + _Str(_SOS_Audio_Counter) + ".wav2";
}

// The newest recording that is still to be sent; "" when there is none.
std::string next_to_send() {
    std::string newest;
    for (const std::string& name : _String_to_Table(_Dir("$D_", recordings_of_user()), field_separator))
        if (!_Voice_SOS_Handler || name != current_recording()) newest = name;
    return newest;
}

void send_recordings();

void pause() {
    if (_Voice_SOS_Handler) return;  // its end leads on
    if (_SOS_Audio_Counter > 0) return after(pause_ms, Record_SOS_Audio);
    if (!next_to_send().empty()) after(late_pause_ms, send_recordings);
}

void sent(const std::string& name) {
    _Delete_File("$D_" + name);
    _Convert_Audio(name, Resp_SOS_Audio_Converted_to_Wav, [] {
        is_sending = false;
        send_recordings();
    });
}

void send_recordings() {
    if (is_sending) return;  // it goes on to those that came meanwhile
    const std::string name = next_to_send();
    if (name.empty()) return pause();
    is_sending = true;
    _Upload_File("$D_" + name, [name](const Transfer& upload) {
        if (upload.done) return sent(name);
        if (!upload.failed) return;
        is_sending = false;
        pause();
    });
}

void end_recording() {
    _Stop_Recording(_Voice_SOS_Handler);
    _Voice_SOS_Handler = 0;
}

void Stop_SOS_Audio() {
    end_recording();
    after(closing_ms, send_recordings);
}

void start_recordings() {
    if (_Voice_SOS_Handler) end_recording();
    _SOS_DATE_Time.clear();
    for (const char c : _Date_Time24_UTC())
        if (c >= '0' && c <= '9') _SOS_DATE_Time += c;
    _SOS_Audio_Counter = 0;
    Record_SOS_Audio();
}

}  // namespace

void Record_SOS_Audio() {
    if (!follows_alert()) return forget_panic_alert();
    if (++_SOS_Audio_Counter > recordings) {
        _SOS_Audio_Counter = 0;
        return send_recordings();
    }
    _Voice_SOS_Handler = _Start_Recording("$D_" + current_recording());
    after(recording_ms, Stop_SOS_Audio);
    send_panic_position();  // who stands still is found too, and an alert that the staff has ended ends here
}

// ---- the alert

static void raise_alert() {
    const std::string device = _System_Info("manufacturer") + " " + _System_Info("model") + ", " +
                               _System_Info("platform") + " " + _System_Info("build");
    const auto answered = [] {
        if (!follows_alert()) return;
        server_knows_alert = Resp_Panic_Activated.done();
        if (server_knows_alert) return send_panic_position();
        _Timer_Create(pause_ms, [] {
            if (follows_alert() && !server_knows_alert) raise_alert();
        });
    };
    _DB_Retrieve_Light(_Server_URL, sql::raise_panic, {{"UID", UserID}, {"device", device}},
                       Resp_Panic_Activated, answered, either_way);
}

void Activate_Panic_Button() {
    if (UserID == 0) return;
    const bool is_recording = follows_alert() && _SOS_Audio_Counter > 0;
    alert_user = UserID;
    server_knows_alert = false;
    set_alert(true);
    raise_alert();
    if (!is_recording) start_recordings();
}

void Manual_Panic_Activaction_Response_During_Ride(const MsgboxEvent& event) {
    if (event.index == 2) Activate_Panic_Button();
}

void forget_panic_alert() {
    if (!Panic_Activated) return;
    set_alert(false);
    _SOS_Audio_Counter = 0;
    _Voice_SOS_Handler ? Stop_SOS_Audio() : send_recordings();
}

static const OfUser alert_of_user{forget_panic_alert};

void Deactivate_Panic_Button(const std::string& code, std::function<void(bool)> done,
                             std::function<void()> unreachable) {
    if (!unreachable) unreachable = [] { network_error(); };
    const auto answered = [done, unreachable] {
        if (!Resp_Panic_Deactivated.found()) return unreachable();
        const bool is_over = Resp_Panic_Deactivated.DB_REC["PANIC_ACTIVE"][1].text() == "F";
        if (is_over) forget_panic_alert();
        if (done) done(is_over);
    };
    _DB_Retrieve_Light(_Server_URL, sql::end_panic, {{"UID", UserID}, {"code", code}}, Resp_Panic_Deactivated,
                       answered, either_way);
}

void send_panic_position() {
    if (!follows_alert()) return forget_panic_alert();
    if (_Global_Lat == 0 && _Global_Lon == 0) return;
    const auto answered = [knew = server_knows_alert, alert = _SOS_DATE_Time] {
        const std::string active = Resp_PanicLocation_Activated.DB_REC["PANIC_ACTIVE"][1];
        if (knew && alert == _SOS_DATE_Time && active == "F") forget_panic_alert();
    };
    _DB_Retrieve_Light(_Server_URL, sql::panic_location,
                       {{"UID", UserID}, {"LatInfo", _Global_Lat}, {"LonInfo", _Global_Lon}},
                       Resp_PanicLocation_Activated, answered, either_way);
}

}  // namespace app

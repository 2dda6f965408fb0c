/*
 * Holds the requests in one list in the order they came, each mirrored in a file of its own.
 * send() starts a request and take_answer() sorts what comes back: a refusal or a silence sets a
 * timer that sends it again, while success takes it off the list, tells the listener of its kind
 * and lets the others go. deliver_what_is_due() walks the list and sends what can_be_sent()
 * allows. Whether a request waits or is under way is known in memory alone, so after a restart all
 * that the files hold is free to go.
 */
#include "app/platform/outbox.h"

#include <algorithm>
#include <cmath>
#include <list>
#include <map>
#include <set>
#include <utility>

#include "app/display/timers.h"
#include "app/display/visit.h"
#include "app/platform/due_files.h"
#include "app/platform/notices.h"
#include "app/values/console.h"
#include "app/values/numbers.h"
#include "app/values/of_user.h"
#include "app/values/storage.h"
#include "app/values/text.h"

namespace app {
namespace {

const ToBeSent outbox{"Outbox"};

DueId last_id = 0;

struct DueRequest {
    double user = 0;
    Statement statement() const { return {text, key1, key2}; }
    std::string text, key1, key2, kind, about;
    Parameters parameters;

    // Not kept on the device: one of an earlier run waits for nothing, and was told of nothing.
    DueId id = ++last_id;
    // may_be_done starts as true for those read from a file, since an earlier run may have sent
    // them; add_due() sets it to false for new ones.
    bool waits = false, is_on_its_way = false, is_late = false, may_be_done = true;
    int silences = 0, refusals = 0;  // without an answer, and one after the other
    Timer next_attempt = 0;
    Response answer{"Resp_Due_Request_" + std::to_string(id)};
};
using Due = std::list<DueRequest>;

// ---- the files: one for each request. A full phone can still delete one, so what was told as refused never
// comes again.

const std::string name_of_files = "Outbox_", file_of_all = "Outbox.dat";  // which older versions have left

std::string file_of(const DueRequest& request) { return "$D_" + name_of_files + std::to_string(request.id); }

// Six fixed fields, then a name and a value for each parameter. add_row() reads them by position,
// so both must change together, and files already on devices still have this form.
List row_of(const DueRequest& request) {
    List row{_Str(request.user), request.text, request.key1, request.key2, request.kind, request.about};
    for (const auto& [name, value] : request.parameters) {
        row.add(name);
        row.add(value);
    }
    return row;
}

void add_row(Due& requests, const List& row) {
    if (row[2].empty()) return;  // it is none of ours
    DueRequest& request = requests.emplace_back();
    request.user = _Val(row[1]);
    request.text = row[2];
    request.key1 = row[3];
    request.key2 = row[4];
    request.kind = row[5];
    request.about = row[6];
    // Ten fields hold two pairs, at 7 and 9. A last name without its value is dropped.
    for (double i = 7; i < row.count(); i += 2) request.parameters.emplace_back(row[i], row[i + 1]);
}

bool keep(const DueRequest& request) {
    Rows rows;
    rows.add(row_of(request));
    return save_rows(file_of(request), rows);
}

// What an older version has left in one file. Without room for all of it, it waits there for the next start.
void take_apart(Due& kept) {
    // These get numbers after those of the single files, as they are read last. If one can't be
    // written, the new files go again, or the next start would find the same requests twice.
    Due old;
    for (const List& row : read_rows("$D_" + file_of_all)) add_row(old, row);
    const bool is_kept = std::all_of(old.begin(), old.end(), keep);
    if (is_kept) {
        _Delete_File("$D_" + file_of_all);
        return kept.splice(kept.end(), old);
    }
    for (const DueRequest& request : old) _Delete_File(file_of(request));
}

Due read_files() {
    Due kept;
    // Sorted as numbers: as text, "Outbox_10" would come before "Outbox_9".
    std::set<DueId> numbers;  // in the order in which they were handed over
    for (const std::string& file : _String_to_Table(_Dir("$D_", name_of_files), field_separator))
        numbers.insert(DueId(_Val(file.substr(std::min(file.size(), name_of_files.size())))));
    for (const DueId number : numbers) {
        // A new request takes ++last_id, so for file 12 this sets 11 and the request gets 12
        // again, the number its file is named by. After the loop last_id is the highest number
        // found, and no new request writes over a kept file.
        last_id = number - 1;
        for (const List& row : read_rows("$D_" + name_of_files + std::to_string(number))) add_row(kept, row);
        last_id = number;
    }
    if (_Exists("$D_" + file_of_all)) take_apart(kept);
    return kept;
}

// Reads the files at the first call, before add_due() makes a number. read_files() must not call
// this itself: the list is still being made then.
Due& due() {
    static Due requests = read_files();
    return requests;
}

DueRequest& add_due(double user, const Statement& statement, const Parameters& parameters,
                    const std::string& kind, const std::string& about) {
    DueRequest& request = due().emplace_back();
    request.user = user;
    request.text = statement.text;
    request.key1 = statement.key1;
    request.key2 = statement.key2;
    request.kind = kind;
    request.about = about;
    request.parameters = parameters;
    request.may_be_done = false;
    return request;
}

Due::iterator find_due(DueId id) {
    return std::find_if(due().begin(), due().end(), [id](const DueRequest& r) { return r.id == id; });
}

// The file's name comes from the request, so the file goes before the list entry does.
void remove(Due::iterator request) {
    _Timer_Cancel(request->next_attempt);
    _Delete_File(file_of(*request));
    due().erase(request);
}

// ---- sending

std::map<std::string, std::function<void(const DueState&)>>& listeners() {
    static std::map<std::string, std::function<void(const DueState&)>> by_kind;
    return by_kind;
}

// What the listener hears is a copy: he may take the request back.
void tell(const DueRequest& request, DueState::How how) {
    const auto listener = listeners().find(request.kind);
    if (listener == listeners().end()) return;
    const Parameters parameters = request.parameters;
    const DueState state{
        how, request.id, request.user, parameters, request.answer, request.refusals, request.may_be_done};
    work_for(request.user, [&] { listener->second(state); });
}

// With 1000 and an hour: 1 s, 2 s, 4 s, up to 2048 s after eleven doublings, then the full hour.
// The limit of 30 keeps the power small however often it fails.
double doubled(double first_ms, int times, double longest_ms) {
    return std::min(first_ms * std::pow(2, std::min(times, 30)), longest_ms);
}

void send(DueRequest&);

void send_later(DueRequest& request, double pause_ms) {
    // The timer holds the number and not the request, which may be gone when it fires.
    request.next_attempt = _Timer_Create(pause_ms, [id = request.id] {
        if (const auto found = find_due(id); found != due().end() && !found->is_on_its_way) send(*found);
    });
}

void take_refusal(DueRequest& request) {
    constexpr double first_ms = 1000, longest_ms = 3600000;
    _Print_Console("The server refused: ", request.answer.DB_WARNINGERRORMESSAGE);
    // The timer is set before the listener hears of it, because he may call forget_due(), which
    // cancels it; after tell() the request may not exist. A count above zero also keeps
    // deliver_what_is_due() from sending it before its pause is over.
    send_later(request, doubled(first_ms, request.refusals++, longest_ms));
    tell(request, std::exchange(request.is_late, true) ? DueState::How::refused_again : DueState::How::late);
}

void take_silence(DueRequest& request) {
    constexpr double first_ms = 5000, longest_ms = 60000;
    // The server may have done the work and only its answer got lost. Unlike a refusal, a silence
    // leaves the request open to the next deliver_what_is_due(), so the pause of 5 to 60 s can be
    // cut short.
    request.may_be_done = true;
    request.refusals = 0;
    send_later(request, doubled(first_ms, request.silences++, longest_ms));
    if (!std::exchange(request.is_late, true)) tell(request, DueState::How::late);
}

// What follows from it is kept together with its end: an app that ends meanwhile asks again.
void take_answer(DueId id) {
    const KeptTogether what_follows;
    // It is still in the list: forget_due() leaves alone what is on its way.
    const auto sent = find_due(id);
    sent->is_on_its_way = false;
    if (sent->answer.DB_WARNINGERROR == true) return take_refusal(*sent);
    if (!sent->answer.done()) return take_silence(*sent);
    sent->refusals = 0;
    Due done;
    // Moved out before the listener hears, so that is_due() no longer counts it and the next one
    // about the same thing may go. Its answer lives on in `done` until the end of this function.
    done.splice(done.begin(), due(), sent);
    _Delete_File(file_of(done.front()));
    tell(done.front(), DueState::How::done);
    deliver_what_is_due();
}

void send(DueRequest& request) {
    _Timer_Cancel(request.next_attempt);
    // Set before the call: it keeps the request from being sent twice and from being taken back
    // under way.
    request.is_on_its_way = true;
    work_for(nobody, [&] {
        _DB_Retrieve_Light(
            _Server_URL, request.statement(), request.parameters, request.answer,
            [id = request.id] { take_answer(id); }, either_way);
    });
}

// An empty `about` ties a request to nothing, so such requests don't wait for each other.
bool is_same_thing(const DueRequest& request, double user, const std::string& about) {
    return !about.empty() && request.about == about && request.user == user;
}

// Goes through the list up to the request itself. An earlier one about the same thing holds it
// back even while that one pauses after a refusal, but not while it waits for send_due().
bool can_be_sent(const DueRequest& request) {
    if (request.waits || request.is_on_its_way || request.refusals > 0) return false;
    for (const DueRequest& earlier : due()) {
        if (earlier.id == request.id) return true;
        if (!earlier.waits && is_same_thing(earlier, request.user, request.about)) return false;
    }
    return true;
}

}  // namespace

Value DueState::operator[](const std::string& parameter) const {
    for (const auto& [name, value] : parameters)
        if (name == parameter) return value;
    return {};
}

void on_due_state(const std::string& kind, std::function<void(const DueState&)> listener) {
    listeners()[kind] = std::move(listener);
}

void deliver_what_is_due() {
    deliver_due_files();
    deliver_due_notices();
    for (DueRequest& request : due())
        if (can_be_sent(request)) send(request);
}

DueId keep_due(double user, const Statement& statement, const Parameters& parameters, const std::string& kind,
               const std::string& about) {
    DueRequest& request = add_due(user, statement, parameters, kind, about);
    // The file doesn't hold this flag, which is why the next start sends the request without
    // send_due().
    request.waits = true;
    if (keep(request)) return request.id;
    // Nothing was added since, so the last one is this one.
    due().pop_back();
    return 0;
}

void send_due(DueId id) {
    const auto request = find_due(id);
    // Also the way out for the 0 of a failed keep_due(): numbers begin at 1.
    if (request == due().end()) return;
    request->waits = false;
    deliver_what_is_due();
}

void forget_due(DueId id) {
    const auto request = find_due(id);
    if (request != due().end() && !request->is_on_its_way) remove(request);
}

DueId send_until_answered(double user, const Statement& statement, const Parameters& parameters,
                          const std::string& kind, const std::string& about) {
    const DueRequest& request = add_due(user, statement, parameters, kind, about);
    // Copied first, as the reference is good only while the request is in the list.
    const DueId id = request.id;
    keep(request);
    deliver_what_is_due();
    return id;
}

bool is_due(double user) {
    return std::any_of(due().begin(), due().end(),
                       [user](const DueRequest& request) { return request.user == user; });
}

bool is_due(double user, const std::string& about) {
    return std::any_of(due().begin(), due().end(),
                       [&](const DueRequest& request) { return is_same_thing(request, user, about); });
}

}  // namespace app

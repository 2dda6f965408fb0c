#include "app/platform/outbox.h"

#include <algorithm>
#include <deque>
#include <map>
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
constexpr const char* kept_on_device = "$D_Outbox.dat";

DueId last_id = 0;

struct DueRequest {
    double user = 0;
    std::string text, key1, key2;  // of the statement
    std::string kind;
    Parameters parameters;
    // Not kept on the device: one of an earlier run waits for nothing and was told of nothing.
    DueId id = ++last_id;
    bool waits = false, is_late = false;
};

Response Resp_Due_Request{"Resp_Due_Request"};
DueId on_its_way = 0;  // 0: none is
Timer next_attempt = 0;
constexpr double first_pause_ms = 5000, longest_pause_ms = 60000;
double pause_ms = first_pause_ms;

// ---- the file: a row for each request

List row_of(const DueRequest& request) {
    List row{_Str(request.user), request.text, request.key1, request.key2, request.kind};
    for (const auto& [name, value] : request.parameters) {
        row.add(name);
        row.add(value);
    }
    return row;
}

// Without a statement when the row is none of ours.
DueRequest request_of(const List& row) {
    DueRequest request{_Val(row[1]), row[2], row[3], row[4], row[5], {}};
    for (double i = 6; i < row.count(); i += 2) request.parameters.emplace_back(row[i], row[i + 1]);
    return request;
}

std::deque<DueRequest>& due() {
    static std::deque<DueRequest> requests = [] {
        std::deque<DueRequest> kept;
        for (const List& row : read_rows(kept_on_device))
            if (DueRequest request = request_of(row); !request.text.empty())
                kept.push_back(std::move(request));
        return kept;
    }();
    return requests;
}

bool keep() {
    Rows rows;
    for (const DueRequest& request : due()) rows.add(row_of(request));
    return save_rows(kept_on_device, rows);
}

DueRequest& add_due(double user, const Statement& statement, const Parameters& parameters,
                    const std::string& kind) {
    due().push_back({user, std::string(statement.text), std::string(statement.key1),
                     std::string(statement.key2), kind, parameters});
    return due().back();
}

// ---- sending, always the first one that doesn't wait

std::map<std::string, std::function<void(const DueNews&)>>& listeners() {
    static std::map<std::string, std::function<void(const DueNews&)>> by_kind;
    return by_kind;
}

void tell(const DueRequest& request, bool is_answered) {
    const auto listener = listeners().find(request.kind);
    if (listener == listeners().end()) return;
    whatever_shows([&] {
        listener->second({request.user, request.parameters, is_answered, Resp_Due_Request});
    });
}

auto find_due(DueId id) {
    return std::find_if(due().begin(), due().end(), [id](const DueRequest& r) { return r.id == id; });
}

auto next_due() {
    return std::find_if(due().begin(), due().end(), [](const DueRequest& r) { return !r.waits; });
}

void try_again_later(DueRequest& request) {
    next_attempt = _Timer_Create(pause_ms, deliver_what_is_due);
    pause_ms = std::min(2 * pause_ms, longest_pause_ms);
    if (std::exchange(request.is_late, true)) return;
    tell(DueRequest(request), false);
}

void take_answer() {
    const auto sent = find_due(std::exchange(on_its_way, 0));
    const bool refused = Resp_Due_Request.DB_WARNINGERROR == true;
    if (!Resp_Due_Request.done() && !refused) return try_again_later(*sent);
    if (refused) _Print_Console("The server refused: ", Resp_Due_Request.DB_WARNINGERRORMESSAGE);
    pause_ms = first_pause_ms;
    const DueRequest answered = *sent;
    due().erase(sent);
    keep();
    tell(answered, true);
    deliver_what_is_due();
}

}  // namespace

void on_due_news(const std::string& kind, std::function<void(const DueNews&)> listener) {
    listeners()[kind] = std::move(listener);
}

void deliver_what_is_due() {
    deliver_due_files();
    deliver_due_notices();
    const auto next = next_due();
    if (on_its_way || next == due().end()) return;
    on_its_way = next->id;
    _Timer_Cancel(next_attempt);
    _DB_Retrieve_Light(_Server_URL, {next->text, next->key1, next->key2}, next->parameters, Resp_Due_Request,
                       take_answer, either_way);
}

DueId keep_due(double user, const Statement& statement, const Parameters& parameters,
               const std::string& kind) {
    DueRequest& request = add_due(user, statement, parameters, kind);
    request.waits = true;
    if (keep()) return request.id;
    due().pop_back();
    return 0;
}

void send_due(DueId id) {
    const auto request = find_due(id);
    if (request == due().end()) return;
    request->waits = false;
    deliver_what_is_due();
}

void forget_due(DueId id) {
    const auto request = find_due(id);
    if (request == due().end() || !request->waits) return;
    due().erase(request);
    keep();
}

DueId send_until_answered(double user, const Statement& statement, const Parameters& parameters,
                          const std::string& kind) {
    const DueId id = add_due(user, statement, parameters, kind).id;
    keep();
    deliver_what_is_due();
    return id;
}

bool is_due(double user) {
    return std::any_of(due().begin(), due().end(),
                       [user](const DueRequest& request) { return request.user == user; });
}

}  // namespace app

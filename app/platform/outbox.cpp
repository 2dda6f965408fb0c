#include "app/platform/outbox.h"

#include <algorithm>
#include <deque>

#include "app/display/timers.h"
#include "app/display/visit.h"
#include "app/values/console.h"
#include "app/values/encoding.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/storage.h"
#include "app/values/text.h"

namespace app {
namespace {

constexpr const char* kept_on_device = "$D_Outbox.dat";

struct DueRequest {
    double user = 0;
    std::string text, key1, key2;  // of the statement
    Parameters parameters;
    std::function<void()> answered = {};  // not kept on the device
};

Response Resp_Due_Request{"Resp_Due_Request"};
bool is_sending = false;
Timer next_attempt = 0;
constexpr double first_pause_ms = 5000, longest_pause_ms = 60000;
double pause_ms = first_pause_ms;

// ---- the file: a line for each request, its fields in base64 and joined by "|"

std::string line_of(const DueRequest& request) {
    std::string line = _Enc_base64(_Str(request.user));
    const auto add = [&](const std::string& field) { line += "|" + _Enc_base64(field); };
    for (const std::string* part : {&request.text, &request.key1, &request.key2}) add(*part);
    for (const auto& [name, value] : request.parameters) {
        add(name);
        add(value);
    }
    return line;
}

// Without a statement when the line is none of ours.
DueRequest request_of(const std::string& line) {
    std::vector<std::string> fields;
    for (const std::string& field : _String_to_Table(line, "|")) fields.push_back(_Dec_base64(field));
    fields.resize(std::max<size_t>(fields.size(), 4));
    DueRequest request{_Val(fields[0]), fields[1], fields[2], fields[3], {}};
    for (size_t i = 4; i + 1 < fields.size(); i += 2)
        request.parameters.emplace_back(fields[i], fields[i + 1]);
    return request;
}

std::deque<DueRequest>& due() {
    static std::deque<DueRequest> requests = [] {
        std::deque<DueRequest> kept;
        for (const std::string& line : _String_to_Table(_Read_From_Disk(kept_on_device), "\n"))
            if (DueRequest request = request_of(line); !request.text.empty())
                kept.push_back(std::move(request));
        return kept;
    }();
    return requests;
}

// The whole file is replaced at once: a crash leaves the old or the new one.
void keep() {
    std::string lines;
    for (const DueRequest& request : due()) lines += (lines.empty() ? "" : "\n") + line_of(request);
    lines.empty() ? _Delete_File(kept_on_device) : _Save_To_Disk(kept_on_device, lines);
}

// ---- sending, always the first one

void take_answer() {
    is_sending = false;
    const bool refused = Resp_Due_Request.DB_WARNINGERROR == true;
    if (!Resp_Due_Request.done() && !refused) {
        next_attempt = _Timer_Create(pause_ms, deliver_what_is_due);
        pause_ms = std::min(2 * pause_ms, longest_pause_ms);
        return;
    }
    if (refused) _Print_Console("The server refused: ", Resp_Due_Request.DB_WARNINGERRORMESSAGE);
    pause_ms = first_pause_ms;
    const std::function<void()> answered = std::move(due().front().answered);
    due().pop_front();
    keep();
    if (answered) answered();
    deliver_what_is_due();
}

}  // namespace

void deliver_what_is_due() {
    if (is_sending || due().empty()) return;
    is_sending = true;
    _Timer_Cancel(next_attempt);
    const DueRequest& first = due().front();
    _DB_Retrieve_Light(_Server_URL, {first.text, first.key1, first.key2}, first.parameters, Resp_Due_Request,
                       take_answer);
}

void send_until_answered(double user, const Statement& statement, const Parameters& parameters,
                         std::function<void(const Response&)> on_answer) {
    DueRequest request{user, std::string(statement.text), std::string(statement.key1),
                       std::string(statement.key2), parameters};
    if (on_answer)
        request.answered = [on_answer, visit = VisitOf::request(), asker = UserID] {
            if (UserID == asker) visit.run(on_answer, Resp_Due_Request);
        };
    due().push_back(std::move(request));
    keep();
    deliver_what_is_due();
}

bool is_due(double user) {
    return std::any_of(due().begin(), due().end(),
                       [user](const DueRequest& request) { return request.user == user; });
}

}  // namespace app

/*
 * Turns statements and plain paths into HTTP requests and brings each reply back into a response
 * variable. A statement is decoded, its markers are filled and it goes out in base64; its reply is
 * decoded and cleaned before the response reads it. Both kinds of request pass through send(),
 * which notes who asks, fails the response when there is no good reply and runs the handler as
 * part of the visit that asked. The database name and password have to be set before the first
 * statement, and each request leaves its id in _Get_Url_RequestID.
 */
#include "app/platform/query.h"

#include <algorithm>
#include <cctype>
#include <map>

#include "app/display/dialogs.h"
#include "app/display/layout.h"
#include "app/display/rows.h"
#include "app/display/screens.h"
#include "app/display/visit.h"
#include "app/platform/refusals.h"
#include "app/values/build_settings.h"
#include "app/values/console.h"
#include "app/values/encoding.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/text.h"
#include "engine/clock.h"

namespace app {

std::string _Server_URL = build::server();
std::string _ASP_Db, _ASP_Pwd;
double _default_network_timer_secs = 30;
// It is 0 before the first request, and again after one that was not sent because the user has
// left.
engine::HttpId _Get_Url_RequestID = 0;
std::string _Get_Url_Console;

void _ASP_Set_DB_Pwd(const std::string& database, const std::string& password) {
    _ASP_Db = database;
    _ASP_Pwd = password;
}

// Counts for requests made from now on; the default argument of _Plain_Request reads it anew at
// each call.
void _default_network_timer_(double seconds) { _default_network_timer_secs = seconds; }

void _Get_Url_Cancel(engine::HttpId id) { engine::http_cancel(id); }

// A lost connection is looked at first, before the status. The whole-number division lets 200 to
// 299 pass: 204 / 100 is 2, while 304 gives 3 and reads "status 304".
std::string failure_of(const engine::HttpEvent& event, Status accepted) {
    if (event.failed) return event.error.empty() ? "no answer" : event.error;
    const bool is_accepted = accepted == Status::any || event.status / 100 == 2;
    return is_accepted ? "" : "status " + std::to_string(event.status);
}

namespace {

void fail(Response& response, const std::string& reason) {
    response.fail(reason);
    _Get_Url_Console = response.text();
}

// The visit that has asked into a response variable. An answer is outdated once a later visit of the same
// screen has asked again: it would put the record of the earlier visit into the form of the later one.
struct Asker {
    int screen = screen_in_use(), visit = visit_now();
};
// Each request overwrites the entry of its variable, so this holds the latest asker and no
// history.
std::map<std::string, Asker> latest_askers;  // by the variable's name

// If visit 7 of a screen has asked and visit 9 of it asks again, the answer for 7 is outdated. A
// second question within visit 7 outdates nothing, nor does another screen that uses the same
// variable.
bool is_outdated(const Response& response, const Asker& asker) {
    const Asker& latest = latest_askers[response.name()];
    return latest.screen == asker.screen && latest.visit > asker.visit;
}

// Calls `done` with the body of the reply, as part of the visit that asks now; with none, and a response that
// has failed, when there is no good reply or its user has signed off. A response variable that is gone by
// then wants no answer.
engine::HttpId send(engine::HttpRequest request, Response& response, Status accepted, bool only_reads,
                    std::function<void(Response&, const std::string* body)> done) {
    // The empty braces build a new Asker, whose defaults read the screen and the visit at this
    // moment. The map keeps one copy for comparison, the handler below the other.
    const Asker asker = latest_askers[response.name()] = {};
    // Everything is captured by value, since the event comes after this function has returned. The
    // response is held weakly, and UserID is copied to be compared with the one at the time of the
    // answer.
    auto on_event = [visit = VisitOf::request(), waiting = response.while_it_lives(), user = UserID, asker,
                     accepted, only_reads, done = std::move(done)](const engine::HttpEvent& event) {
        if (event.phase != engine::HttpEvent::Phase::ended) return;
        const auto response = waiting.lock();
        // Only a reading statement is dropped as outdated. One that changes something still
        // reports to its handler, whoever has asked since.
        if (!response || (only_reads && is_outdated(*response, asker))) return;
        // A request sent while UserID was 0, such as a login, is not cut off when UserID is set
        // before its answer is handled.
        const bool has_left = user != 0 && user != UserID;
        const std::string failure = has_left ? "its user has signed off" : failure_of(event, accepted);
        if (!failure.empty()) fail(*response, failure);
        begin_new_lists();
        // The body is a pointer into the event, so `done` has to use it before it returns.
        visit.run(done, *response, failure.empty() ? &event.body : nullptr);
    };
    if (user_has_left()) {  // the next one's name may stand in it
        // Nothing goes to the network, but the failure takes the path of a real reply, so the
        // response is marked and the handler hears of it.
        engine::post([on_event = std::move(on_event)] { on_event({.failed = true}); });
        return _Get_Url_RequestID = 0;
    }
    return _Get_Url_RequestID = engine::http_send(request, std::move(on_event));
}

// The value as part of a quoted text of the statement language.
void append_quoted(std::string& text, const std::string& value) {
    // A quote is doubled so that it doesn't end the text around it: O'Neil becomes O''Neil.
    for (const char c : value) {
        if (c == '\'') text += '\'';
        text += c;
    }
}

// The first of several equal names wins. The result points into `parameters` and is valid only as
// long as they are.
const Value* find(const Parameters& parameters, std::string_view name) {
    for (const auto& [key, value] : parameters)
        if (key == name) return &value;
    return nullptr;
}

// The unsigned type matters: isalnum is undefined for the negative values that a plain char may
// have. An empty text counts as a name.
bool is_name(std::string_view text) {
    return std::all_of(text.begin(), text.end(), [](unsigned char c) { return std::isalnum(c) || c == '_'; });
}

bool starts_with_scheme(const std::string& address) { return address.find("://") != std::string::npos; }

}  // namespace

// Works in one pass from left to right and never searches what it has inserted, so a value may
// itself contain @@ or quotes. With Email = a'b, the text x = @@Email@@ becomes x = 'a''b', and x
// = '@@Email@@' becomes the same, since the quotes are there already.
std::string fill_statement(std::string_view statement, const Parameters& parameters) {
    constexpr std::string_view mark = "@@";
    std::string filled;
    // Tells whether the copied part of the statement has an open quote. A doubled quote flips it
    // twice and so changes nothing.
    bool quoted = false;
    size_t at = 0;
    auto copy_until = [&](size_t end) {
        for (; at < end; ++at) {
            if (statement[at] == '\'') quoted = !quoted;
            filled += statement[at];
        }
    };
    for (;;) {
        const size_t start = statement.find(mark, at);
        // A mark without a partner ends the loop, and the rest is copied as it stands.
        const size_t end = start == statement.npos ? start : statement.find(mark, start + mark.size());
        if (end == statement.npos) break;
        copy_until(start);
        const std::string_view name = statement.substr(start + mark.size(), end - start - mark.size());
        const Value* value = find(parameters, name);
        if (!value) {
            if (is_name(name)) print_fault("a statement has no value for ", std::string(name));
            // In "@@ b @@Email@@" the first pair encloses " b ", which is no parameter. Copying
            // stops before the second mark, which then opens @@Email@@.
            copy_until(end);  // which may begin the next marker
            continue;
        }
        if (!quoted) filled += '\'';
        append_quoted(filled, *value);
        if (!quoted) filled += '\'';
        at = end + mark.size();
    }
    copy_until(statement.size());
    return filled;
}

namespace {

// A star in front says that the rest is readable as it is. Any other text goes through _dDen with
// its two keys and then through base64.
std::string plain_text(const Statement& statement) {
    if (!statement.text.empty() && statement.text[0] == '*') return std::string(statement.text.substr(1));
    return _Dec_base64(
        _dDen(std::string(statement.text), std::string(statement.key1), std::string(statement.key2)));
}

// The answer as the reader takes it: marks replaced, on one line, without what may precede its first name.
std::string answer_text(const std::string& decoded, const std::string& variable) {
    constexpr std::string_view quote = "~~^~~", name = "~~#v#~~";
    std::string text;
    text.reserve(decoded.size() + 64);
    const std::string_view rest(decoded);
    size_t at = 0;
    while (at < rest.size()) {
        const size_t next = rest.find_first_of("~\r\n", at);
        // Without a further mark `next` is npos; the count is then larger than the rest, and
        // append stops at the end of the text.
        text.append(rest, at, next - at);
        if (next == rest.npos) break;
        // Steps over the one character found. A line break that no branch below handles is thereby
        // dropped.
        at = next + 1;
        // The long marks have to be tried before the single tilde, which would otherwise be copied
        // as text.
        if (rest.compare(next, quote.size(), quote) == 0) {
            text += '"';
            at = next + quote.size();
        } else if (rest.compare(next, name.size(), name) == 0) {
            text += variable;
            at = next + name.size();
        } else if (rest[next] == '~') {
            text += '~';
        } else if (rest.compare(next, 3, "\r\n;") == 0 && !text.empty() && text.back() == ';') {
            at = next + 3;  // two semicolons never follow each other across a line break
        }
    }
    size_t first = 0;
    while (first < text.size() && first < 10 && static_cast<unsigned char>(text[first]) >= 123) ++first;
    // Up to nine leading bytes of 123 or more are removed, such as the three of a UTF-8 byte order
    // mark: 239, 187, 191. A run of ten or more stays.
    if (first > 0 && (first < 10 || text.size() < 10)) text.erase(0, first);
    return text;
}

// Looks at the first six characters, in either case. A statement that begins with anything else,
// even a blank, is treated as one that changes data.
bool only_reads(const std::string& statement) { return _Ucase(statement.substr(0, 6)) == "SELECT"; }

}  // namespace

void _DB_Retrieve_Light(const std::string& server, const Statement& statement, const Parameters& parameters,
                        Response& response, std::function<void()> on_done, std::function<void()> on_failed) {
    // Neither handler runs in this case, and the response stays as it was.
    if (_ASP_Pwd.empty() || _ASP_Db.empty()) {
        _Print_Console("_ASP_Db and/or _ASP_Pwd has not been set. ASP calls are not working.");
        return;
    }
    constexpr double largest_list = 32e6;  // 5,000 rows of a usual one have two million bytes
    const std::string text = plain_text(statement);
    engine::HttpRequest request;
    request.largest_answer = largest_list;
    request.url = server + "/test_data.asp?Pwd=" + _Enc_base64(_ASP_Pwd) + "&Db=" + _Enc_base64(_ASP_Db) +
                  "&DB64=" + _Enc_base64(fill_statement(text, parameters));
    request.timeout_seconds = _default_network_timer_secs;
    // The response comes as an argument from send(), which keeps it alive during the call, so no
    // reference to the caller's is stored.
    const auto answered = [=](Response& response, const std::string* body) {
        if (body) response.read_answer(answer_text(_Dec_base64(*body), response.name()));
        // Without a body send() has failed the response already, so done() is false and on_failed
        // is chosen.
        const auto& next = response.done() ? on_done : on_failed;
        if (next) next();
    };
    send(request, response, Status::any, only_reads(text), answered);  // a refusal may come as an error
}

void _DB_Retrieve_Light(const std::string& server, const Statement& statement, const Parameters& parameters,
                        Response& response, std::function<void()> on_done, EitherWay) {
    _DB_Retrieve_Light(server, statement, parameters, response, on_done, on_done);
}

namespace {

// What the base does for a request whose caller leaves the rest to it.
struct Errand {
    std::string server;
    Statement statement;
    Parameters parameters;
    // Weak, so that an errand waiting behind the network message doesn't keep the response alive;
    // run() does nothing once it is gone.
    std::weak_ptr<Response> response;
    std::function<void()> on_done;

    void run() const {
        const auto answer = response.lock();
        if (!answer) return;
        const Object control = engine::tapped();
        // The handlers below capture `holding` and `sign` without reading them: they exist to last
        // as long as the request does.
        const auto holding = control ? engine::hold(control) : nullptr;
        const auto sign = sign_of_waiting();
        const auto done = [holding, sign, next = on_done] {
            if (next) next();
        };
        _DB_Retrieve_Light(server, statement, parameters, *answer, done,
                           [holding, sign, errand = *this] { errand.offer_to_ask_again(); });
    }
    // Who has gone on to something else misses no answer, but he hears of a change that wasn't made.
    void offer_to_ask_again() const {
        // Comes before every return below, so that what waits is free even when no message is
        // shown. The list is kept to lock the same things again on a retry.
        const std::vector<Wait> waits = end_waiting();
        const bool is_question = only_reads(plain_text(statement));
        if (visit_is_over() && is_question) return;
        const auto answer = response.lock();
        const std::string reason = answer ? reason_to_read(*answer) : "";
        if (!reason.empty()) return _Msgbox(anywhere, "", reason);
        const auto again = [errand = *this, waits] {
            for (Wait wait : waits) wait(true);
            errand.run();
        };
        is_question ? network_error(again) : network_error(anywhere, again);
    }
};

}  // namespace

void _DB_Retrieve_Light(const std::string& server, const Statement& statement, const Parameters& parameters,
                        Response& response, std::function<void()> on_done) {
    Errand{server, statement, parameters, response.while_it_lives(), std::move(on_done)}.run();
}

engine::HttpId request_text(engine::HttpRequest request, Response& response, std::function<void()> handler,
                            Status accepted) {
    // The handler runs after a failure too; the response then holds the reason that send() has put
    // there.
    const auto answered = [handler](Response& response, const std::string* body) {
        if (body) response.take_reply(*body);
        if (handler) handler();
    };
    // The false keeps such a reply from being dropped as outdated, since a path doesn't show
    // whether it only reads.
    return send(std::move(request), response, accepted, false, answered);
}

void _Plain_Request(const std::string& path, const Parameters& parameters, Response& response,
                    std::function<void()> handler, double timeout_seconds, Status accepted) {
    engine::HttpRequest request;
    request.url = starts_with_scheme(path) ? path : _Server_URL + path;
    // Two parameters give ?a=1&b=2. Only values are encoded, so names must be fit for an address,
    // and a path that comes with parameters must not have a question mark of its own.
    char separator = '?';
    for (const auto& [name, value] : parameters) {
        request.url += separator + name + "=" + _Encode_URL(value);
        separator = '&';
    }
    request.timeout_seconds = timeout_seconds;
    request_text(std::move(request), response, std::move(handler), accepted);
}

// An empty address selects the platform server. The pointer is read at once and must not be null.
std::string service(const char* address) { return *address ? address : _Server_URL; }
std::string _Public_Host() { return service(build::public_host); }

void _Check_Internet_Connection(const std::string& host, int port, double ms, std::function<void()> next,
                                std::function<void()> otherwise) {
    std::string name = host;
    if (const size_t scheme = name.find("://"); scheme != name.npos) {
        port = name.compare(0, scheme, "https") == 0 ? 443 : 80;
        name.erase(0, scheme + 3);
    }
    // Cuts the path before the port is looked for, as a path may contain colons. Without a slash
    // find() gives npos, and the minimum keeps the whole name.
    name.resize(std::min(name.size(), name.find('/')));
    // A port written in the address wins over that of its scheme, which wins over the argument:
    // https with host:8443/a probes 8443, without the number 443.
    if (const size_t colon = name.rfind(':'); colon != name.npos) {
        port = static_cast<int>(_Val(name.substr(colon + 1)));
        name.resize(colon);
    }
    if (!otherwise) otherwise = [] { network_error(); };
    engine::http_probe(name, port, ms, [visit = VisitOf::request(), next, otherwise](bool answers) {
        // An empty `next` is skipped; `otherwise` has had its default above.
        if (const auto& then = answers ? next : otherwise) visit.run(then);
    });
}

void _Check_Internet_Connection(const std::string& host, std::function<void()> next,
                                std::function<void()> otherwise) {
    _Check_Internet_Connection(host, 80, 1000, std::move(next), std::move(otherwise));
}

}  // namespace app

#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "app/values/record.h"
#include "app/values/statement.h"
#include "engine/http.h"

namespace app {

// Named values. A value always arrives whole, whatever it holds.
using Parameters = std::vector<std::pair<std::string, Value>>;

extern std::string _Server_URL;  // scheme and host of the platform server, no slash at the end
extern std::string _ASP_Db, _ASP_Pwd;
extern double _default_network_timer_secs;  // time-out of every request
extern engine::HttpId _Get_Url_RequestID;   // the latest query or plain request
extern std::string _Get_Url_Console;        // the latest network error, for diagnostics

void _ASP_Set_DB_Pwd(const std::string& database, const std::string& password);
void _default_network_timer_(double seconds);
void _Get_Url_Cancel(engine::HttpId);

// Sends a statement with its parameters and answers in the response variable:
//
//   _DB_Retrieve_Light(_Server_URL, sql::user_by_email, {{"Email", email}}, Resp_Login, [] {
//       if (Resp_Login.none()) return show_unknown_user();
//       UserID = _Val(Resp_Login["ID"]);
//   });
//
// on_done runs once the server has done it, and only then. Until then the control whose touch has asked hears
// no second one, and a waiting picture shows after a moment where the screen has none. Without an answer that
// can be read, or where the server has refused this one time, what waits is free again (see Wait in layout.h)
// and the "Network Error" message offers to ask once more.
//
// Nothing of one user reaches the next, here and in all requests below: if the user signs off before the
// answer comes, the request has failed. Nor does a form show the record of another: once a later visit of a
// screen has asked anew, what the earlier one has read is dropped.
void _DB_Retrieve_Light(const std::string& server, const Statement&, const Parameters&, Response&,
                        std::function<void()> on_done);
// The same for callers that lock their controls and tell a failure themselves: `on_failed` runs instead of
// on_done, also after a refusal. Then reason_to_read() (refusals.h) may have one for the user.
void _DB_Retrieve_Light(const std::string& server, const Statement&, const Parameters&, Response&,
                        std::function<void()> on_done, std::function<void()> on_failed);
// The same again, for an on_done that asks the response how it went: it runs either way. After a failure the
// record is empty, and none() and done() are false.
struct EitherWay {};
constexpr EitherWay either_way;
void _DB_Retrieve_Light(const std::string& server, const Statement&, const Parameters&, Response&,
                        std::function<void()> on_done, EitherWay);

// Which replies are answers. Some servers answer with the status of an error. Where the text itself shows
// that it is an answer, take it with `any` status.
enum class Status { good, any };

// Asks an endpoint that answers plain text: path "/Get_Coins_Balance.asp", or a whole address for another
// server. Whatever is no good reply reads as "Network error:" and the reason.
void _Plain_Request(const std::string& path, const Parameters&, Response&, std::function<void()> handler = {},
                    double timeout_seconds = _default_network_timer_secs, Status = Status::good);

// Runs `next` if the host accepts a connection within `ms` milliseconds. Otherwise nothing but `otherwise`
// runs, by default the standard "Network Error" message. The host may be an address: its own port then holds.
void _Check_Internet_Connection(const std::string& host, int port, double ms, std::function<void()> next,
                                std::function<void()> otherwise = {});
// The same within a second.
void _Check_Internet_Connection(const std::string& host, std::function<void()> next,
                                std::function<void()> otherwise = {});
// The host to probe before an action; the platform server unless the build names another.
std::string _Public_Host();
// Where a service of others is found, by its address in build_settings.h; without one the platform server
// stands in.
std::string service(const char* address);

// The statement as the server gets it, every marker replaced.
std::string fill_statement(std::string_view statement, const Parameters&);

// Why a finished request brought no good reply; "" when it did.
std::string failure_of(const engine::HttpEvent&, Status = Status::good);

// Sends a request whose reply is plain text; what _Plain_Request and the outside services share.
engine::HttpId request_text(engine::HttpRequest, Response&, std::function<void()> handler,
                            Status = Status::good);

}  // namespace app

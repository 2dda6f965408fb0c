#include "server/web.h"

#include <microhttpd.h>

#include <algorithm>
#include <cctype>

#include "server/codec.h"
#include "server/listener.h"

namespace server {

namespace {

Options current_options;

}  // namespace

const Options& options() { return current_options; }
void set_options(const Options& options) { current_options = options; }

bool same_without_case(std::string_view a, std::string_view b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                      [](unsigned char x, unsigned char y) { return std::tolower(x) == std::tolower(y); });
}

std::string decoded(std::string text) {
    text.resize(MHD_http_unescape(text.data()));
    return text;
}

// Calls take(name, value) for each pair of a text such as "a=1&b=2%20C", the value as it was sent, until one
// is taken. None is kept meanwhile: a text of nothing but "&" would cost many times its own size.
template <class Take>
static bool take_pair(std::string_view pairs, Take take) {
    while (!pairs.empty()) {
        const std::string_view pair = pairs.substr(0, pairs.find('&'));
        const std::string_view name = pair.substr(0, pair.find('='));
        if (take(name, pair.substr(std::min(pair.size(), name.size() + 1)))) return true;
        pairs.remove_prefix(std::min(pairs.size(), pair.size() + 1));
    }
    return false;
}

static std::string_view query_of(const Request& request) {
    return std::string_view(request.target)
        .substr(std::min(request.target.size(), request.target.find('?') + 1));
}

std::vector<std::string> parameters(const Request& request, const std::string& name) {
    std::vector<std::string> values;
    take_pair(query_of(request), [&](std::string_view key, std::string_view value) {
        if (key == name) values.push_back(decoded(std::string(value)));
        return false;
    });
    return values;
}

std::string parameter(const Request& request, const std::string& name) {
    std::string found;
    const auto is_it = [&](std::string_view key, std::string_view value) {
        if (!same_without_case(key, name)) return false;
        found = value;
        return true;
    };
    if (!take_pair(query_of(request), is_it) && request.method == "POST" && take_pair(request.body, is_it))
        std::replace(found.begin(), found.end(), '+', ' ');
    return decoded(std::move(found));
}

bool is_access_key(const std::string& name, const std::string& password) {
    const std::vector<std::string>& names = current_options.access_names;
    return std::any_of(names.begin(), names.end(),
                       [&](const std::string& known) { return same_secret(name, known); }) &&
           same_secret(password, current_options.access_password);
}

bool has_access(const Request& request, Response& response) {
    if (is_access_key(parameter(request, "Db"), parameter(request, "Pwd"))) return true;
    answer_error(response, 403);
    return false;
}

void add_protected(Listener& server, const char* path, void (*answer)(const Request&, Response&)) {
    server.get(path, [answer](const Request& request, Response& response) {
        if (has_access(request, response)) answer(request, response);
    });
}

void Response::set_content(std::string content, const char* type) {
    body = std::move(content);
    headers.emplace_back("Content-Type", type);
}

void Response::set_redirect(std::string address) {
    status = 303;
    headers.emplace_back("Location", std::move(address));
}

void answer_text(Response& response, const std::string& text) {
    response.set_content(text, "text/plain; charset=utf-8");
}

void answer_error(Response& response, int status) {
    response.status = status;
    answer_text(response, "ERR");
}

void add_all_routes(Listener& server) {
    add_query_routes(server);
    add_trip_routes(server);
    add_card_routes(server);
    add_file_routes(server);
    add_message_routes(server);
    add_map_routes(server);
    add_recovery_routes(server);
    add_page_routes(server);
}

}  // namespace server

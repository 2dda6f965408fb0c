#include "server/web.h"

#include <httplib.h>

#include <algorithm>
#include <cctype>

#include "server/codec.h"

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

std::string parameter(const httplib::Request& request, const std::string& name) {
    std::string_view rest = request.target;
    rest.remove_prefix(std::min(rest.size(), rest.find('?')));
    while (!rest.empty()) {
        rest.remove_prefix(1);  // "?" or "&"
        const std::string_view pair = rest.substr(0, rest.find('&'));
        const std::string_view key = pair.substr(0, pair.find('='));
        if (same_without_case(key, name))
            return httplib::detail::decode_url(
                std::string(pair.substr(std::min(pair.size(), key.size() + 1))), false);
        rest.remove_prefix(pair.size());
    }
    const auto field = request.params.find(name);  // of a posted form
    return request.method == "POST" && field != request.params.end() ? field->second : "";
}

bool has_access(const httplib::Request& request, httplib::Response& response) {
    if (same_secret(parameter(request, "Db"), current_options.access_name) &&
        same_secret(parameter(request, "Pwd"), current_options.access_password))
        return true;
    answer_error(response, 403);
    return false;
}

void add_protected(httplib::Server& server, const char* path,
                   void (*answer)(const httplib::Request&, httplib::Response&)) {
    server.Get(path, [answer](const httplib::Request& request, httplib::Response& response) {
        if (has_access(request, response)) answer(request, response);
    });
}

void answer_text(httplib::Response& response, const std::string& text) {
    response.set_content(text, "text/plain; charset=utf-8");
}

void answer_error(httplib::Response& response, int status) {
    response.status = status;
    answer_text(response, "ERR");
}

void add_all_routes(httplib::Server& server) {
    // An error's reason may hold data: the caller only learns that there was one.
    server.set_exception_handler([](const httplib::Request&, httplib::Response& response,
                                    std::exception_ptr) { answer_error(response, 500); });
    add_query_routes(server);
    add_trip_routes(server);
    add_card_routes(server);
    add_file_routes(server);
    add_message_routes(server);
    add_map_routes(server);
    add_page_routes(server);
}

}  // namespace server

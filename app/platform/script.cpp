#include "app/platform/script.h"

#include "app/values/build_settings.h"
#include "app/values/text.h"

namespace app {

void run_script(const NumberedStatement& statement, const std::string& values, Response& response,
                std::function<void()> on_done, std::function<void()> on_failed) {
    engine::HttpRequest request;
    request.url = _Server_URL + "/Script?" + build::script_key + "&Q_R_VAR=" + response.name() +
                  "&Q_RS=" + std::string(statement.code) + "&rnd=" + std::string(statement.number) + "&" +
                  replace_plain(replace_plain(values, " ", "%20"), "|", "%7C");
    request.timeout_seconds = _default_network_timer_secs;
    request_text(std::move(request), response, [=, &response] {
        const bool is_answer = !response.failed() && response.read_answer(response.text());
        is_answer&& response.done() ? on_done() : on_failed();
    });
}

}  // namespace app

/*
 * Sends numbered statements to the script endpoint and reads the record in the reply. The text is
 * checked to be a record and put on one line before the response reads it, and then exactly one of
 * the two handlers runs.
 */
#include "app/platform/script.h"

#include "app/values/build_settings.h"
#include "app/values/text.h"

namespace app {

// The record comes over several lines, which belong to none of its values.
static std::string on_one_line(const std::string& reply) {
    // Has to come before the line breaks go: erasing them first would leave two semicolons in a
    // row.
    std::string text = replace_plain(reply, ";" + _CrLf + ";", ";");
    std::erase_if(text, [](char c) { return c == '\r' || c == '\n'; });
    return text;
}

// A reply without these two was cut off or comes from somebody else.
static bool is_record(const std::string& reply) {
    return _Instr(1, reply, "{FIELDCOUNT = 0, RECORDCOUNT = 0,") && _Instr(1, reply, "_DB_WARNINGERROR=");
}

void run_script(const NumberedStatement& statement, const std::string& values, Response& response,
                std::function<void()> on_done, std::function<void()> on_failed) {
    engine::HttpRequest request;
    // Only blanks and bars are encoded here; `values` must otherwise be ready for an address.
    request.url = _Server_URL + "/Script?" + build::script_key + "&Q_R_VAR=" + response.name() +
                  "&Q_RS=" + std::string(statement.code) + "&rnd=" + std::string(statement.number) + "&" +
                  replace_plain(replace_plain(values, " ", "%20"), "|", "%7C");
    request.timeout_seconds = _default_network_timer_secs;
    const auto answered = [=, &response] {
        const std::string reply = response.text();
        // An earlier failure keeps its own reason.
        if (!response.failed() && !is_record(reply))
            response.fail("the answer is none of the script endpoint");
        const bool is_read = !response.failed() && response.read_answer(on_one_line(reply));
        if (is_read && response.done()) return on_done();
        // Runs after a refusal as well. Both handlers are called unchecked and must not be empty.
        on_failed();
    };
    request_text(std::move(request), response, answered, Status::any);
}

}  // namespace app

#pragma once
#include <functional>
#include <string>

// Codes that prove that a phone number or a mailbox is the user's. The phone makes each from the system's
// random source and keeps it in memory alone; the screen that asks for it compares what is typed.
namespace app {

struct CodeReceiver {
    std::string name;
    std::string phone, email;  // an empty one gets no message
    bool by_template = false;  // the phone gets a template message in place of an SMS
};

// `on_end` hears once whether one of the messages is on its way.
void send_code(const std::string& code, const CodeReceiver&, std::function<void(bool is_sent)> on_end);

}  // namespace app

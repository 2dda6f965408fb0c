#pragma once
#include <string>

namespace server {

struct Message {
    std::string channel;  // template, sms, email or push
    std::string target;   // phone number, e-mail address or user
    std::string name;     // of the template
    std::string body;
};

// Nothing leaves this machine: what the platform would send is kept for /Admin and the tests.
void write_outbox(const Message&);

}  // namespace server

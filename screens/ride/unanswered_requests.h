#pragma once
#include <string>

// Requests for a driver of which their user doesn't know whether the server has them: it hasn't answered.
// Such a request may arrive late, also once the app has ended and begun again. She has asked for it, so she
// hears of it then, and goes on with its driver as with any other.
namespace app {

void begin_request(const std::string& code);       // from now on it has no answer
void request_is_settled(const std::string& code);  // it has one, or its user has given it up
bool is_request_unanswered(const std::string& code);
// At each sign-in: until they have arrived, or can't any more.
void look_for_unanswered_requests();

}  // namespace app

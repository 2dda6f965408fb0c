#pragma once
#include <functional>
#include <string>

#include "app/values/of_user.h"

// What the sign-up form leaves for the screen that completes the registration. It stays in memory: an account
// never gets the password of one form and the e-mail of another.
namespace app {

inline std::string registration_first, registration_last, registration_email, registration_phone,
    registration_pwd;
inline std::string referral_code_used_during_registration;
inline std::string codigo_telefono;  // the code sent to the phone; "" when none was sent
inline std::string code_in_hand;     // the one before, while nobody knows whether the latest is on its way
inline const OfUser registration_of_user{registration_first, registration_last,
                                         registration_email, registration_phone,
                                         registration_pwd,   referral_code_used_during_registration,
                                         codigo_telefono,    code_in_hand};

// For an e-mail that has an account. With this password it is the visitor's own, and the answer to his last
// try got lost: he is signed in as after any registration. Otherwise `taken` runs. When the screen can be
// used again, `go_on` does, and he is told why.
void enter_own_account(std::function<void()> taken, std::function<void()> go_on);
// Once he has his account.
void end_registration();

// Sends a new code to the phone, and by e-mail too. `done` hears whether one of them is on its way.
void send_phone_code(std::function<void(bool is_sent)> done);
bool is_phone_code(const std::string& typed);

}  // namespace app

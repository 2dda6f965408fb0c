#pragma once
#include <string>

// What the sign-up form leaves for the screen that completes the registration. Names, e-mail and phone wait
// on the device: "registration_first", "registration_last", "registration_email", "registration_phone".
namespace app {

inline std::string registration_pwd;  // in memory only
inline std::string referral_code_used_during_registration;
inline std::string codigo_telefono;  // the code sent to the phone; "" when none was sent

}  // namespace app

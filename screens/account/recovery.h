#pragma once
#include <functional>
#include <string>

#include "app/platform/query.h"

// Account recovery: what the screens share that let a user without a password in again.
namespace app {

// The account that its phone number found.
inline std::string _Id_to_Recovery, _First_Name_to_Recovery, _Email_Address_to_Recovery,
    _Phone_Number_to_Recovery;

// Opens the account for recovery by the statement and sends a link to its phone. The user is told how that
// went: on the sign-in screen that the message is on its way, or else on the screen that shows, after
// `not_sent` has run.
void send_recovery_link(const Statement& open_account, const Parameters& account,
                        std::function<void()> not_sent);

}  // namespace app

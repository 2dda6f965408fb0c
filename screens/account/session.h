#pragma once
#include <functional>
#include <string>

// Signing in: from the sign-in screen, from the login stored on the device, and after a registration.
namespace app {

// What stands for the password everywhere: on the server, on the device and in queries.
std::string password_digest(const std::string& email, const std::string& password);

struct SignInOutcome {
    std::function<void()> unknown;  // no account with this e-mail and password
    std::function<void()> disabled;
    std::function<void()> unreachable;    // nothing is known
    std::function<void()> accepted = {};  // right before the next screen opens
};
// Asks the server for the account. Once accepted, the user is known to every screen, the login is stored for
// the next start, and the home screen opens, or the one where something waits for him (needs_account.h).
// Until then nothing is stored, and leaving the screen that asked ends it without any outcome. Keep its
// control locked: another screen or one of the outcomes comes next.
void sign_in(const std::string& email, const std::string& digest, SignInOutcome);
void account_disabled();  // the message for it

// Nobody is signed in on this phone any more, now and at the next start, and nothing of the user is left for
// the next one. What is kept by him waits for himself, and what is still to be sent goes to the server all
// the same, but for chat messages: of_user.h tells all that stays. The caller leads on: to the welcome, the
// sign-in or the sign-up screen.
void sign_off();

// The login stored on the device; false when there is none.
bool stored_login(std::string& email, std::string& digest);
void store_login(const std::string& email, const std::string& digest);

}  // namespace app

#pragma once
#include <cstdlib>
#include <string>
#include <string_view>

// Everything that a build keeps for itself: addresses, passwords and keys. The values here serve development
// against the local server; a release replaces them by CMake,
// -DCMAKE_CXX_FLAGS='-DBUILD_DATABASE_PASSWORD="..."'. Keys stay the same for the whole life of a brand:
// texts enciphered with them are stored on its server.

#ifndef BUILD_VERSION
#define BUILD_VERSION ""
#endif
// Who has updated the app is told once what the release brings.
#ifndef BUILD_RELEASE
#define BUILD_RELEASE 64
#endif
#ifndef BUILD_RELEASE_NOTE
#define BUILD_RELEASE_NOTE "Mejoras en la visualizacion de transacciones."
#endif
#ifndef BUILD_QUORVIA_SERVER
#define BUILD_QUORVIA_SERVER "http://127.0.0.1:8750"
#endif
#ifndef BUILD_ZELT2_SERVER
#define BUILD_ZELT2_SERVER "http://zelt2.localhost:8750"
#endif
#ifndef BUILD_LUMA_SERVER
#define BUILD_LUMA_SERVER "http://luma.localhost:8750"
#endif
// The one of these three that the build talks to, which decides the brand: -DBUILD_SERVER=BUILD_ZELT2_SERVER.
// "": Quorvia's.
#ifndef BUILD_SERVER
#define BUILD_SERVER ""
#endif
#ifndef BUILD_DATABASE_PASSWORD
#define BUILD_DATABASE_PASSWORD "development"
#endif
#ifndef BUILD_SCRIPT_KEY
#define BUILD_SCRIPT_KEY "5E1D0C7A94B2483F86D1A7E39C40F52B"
#endif
#ifndef BUILD_SCRIPT_STATEMENT_KEYS
#define BUILD_SCRIPT_STATEMENT_KEYS \
    { "61830294751836402957183640295718364029", "40718E2953610847295036184729503618472" }
#endif
#ifndef BUILD_CHAT_KEYS
#define BUILD_CHAT_KEYS \
    { "48201957364820175936", "71930284651739204685k" }
#endif
#ifndef BUILD_CARD_KEYS
#define BUILD_CARD_KEYS \
    { "9F3A61C7D20B84E5A1739CF0264DB8E15C7", "B47E02D95A3CF16878E4D0B1932AC" }
#endif
#ifndef BUILD_RECOVERY_KEYS
#define BUILD_RECOVERY_KEYS \
    { "3D8E1F60B5C2974A0E6D9B13F7A5C8204E71BD", "A2F4091C7E5BD386640FE1C9D7B3528A" }
#endif
#ifndef BUILD_TICKET_KEYS
#define BUILD_TICKET_KEYS \
    { "5820473916620581739462057", "Q7M2X9KD4VZ81RTB6HWN3CPF" }
#endif
#ifndef BUILD_LEVEL_KEYS
#define BUILD_LEVEL_KEYS \
    { "29571038462957103846", "K4T8ZQ1M7VX3B9RD2HW6N" }
#endif
// "QUORVIA" for a build whose users all are testers.
#ifndef BUILD_WEB_MODEL
#define BUILD_WEB_MODEL ""
#endif
#ifndef BUILD_PUBLIC_HOST
#define BUILD_PUBLIC_HOST ""
#endif
// The services of others. Each has a provider of its own; "": the local server stands in for it.
#ifndef BUILD_DIRECTIONS_SERVICE
#define BUILD_DIRECTIONS_SERVICE ""
#endif
#ifndef BUILD_GEOCODING_SERVICE
#define BUILD_GEOCODING_SERVICE ""
#endif
#ifndef BUILD_TRANSLATION_SERVICE
#define BUILD_TRANSLATION_SERVICE ""
#endif
#ifndef BUILD_MESSAGE_GATEWAY
#define BUILD_MESSAGE_GATEWAY ""
#endif
#ifndef BUILD_DIRECT_DEBIT_SERVICE
#define BUILD_DIRECT_DEBIT_SERVICE ""
#endif

// On a desk, one letter in the e-mail field signs in as a person of the demo world: X and Y have names, A is
// the first of a numbered row, B the second ...
#ifndef BUILD_DEMO_ACCOUNTS
#define BUILD_DEMO_ACCOUNTS \
    { "dario@demo.test", "celia@demo.test", "demo1234", "ana", "@demo.test", "demo1234" }
#endif

namespace app::build {

// Logins, cards and keys go to these addresses. In clear text they may only reach the machine itself, where a
// development build has its server.
constexpr bool keeps_secrets(std::string_view address) {
    constexpr std::string_view clear = "http://";
    if (!address.starts_with(clear)) return address.empty() || address.starts_with("https://");
    address.remove_prefix(clear.size());
    const std::string_view host = address.substr(0, address.find_first_of(":/"));
    return host == "127.0.0.1" || host == "localhost" || host.ends_with(".localhost");
}
#define NEEDS_HTTPS(setting) static_assert(keeps_secrets(setting), #setting " has to begin with https://")
NEEDS_HTTPS(BUILD_QUORVIA_SERVER);
NEEDS_HTTPS(BUILD_ZELT2_SERVER);
NEEDS_HTTPS(BUILD_LUMA_SERVER);
NEEDS_HTTPS(BUILD_SERVER);
NEEDS_HTTPS(BUILD_DIRECTIONS_SERVICE);
NEEDS_HTTPS(BUILD_GEOCODING_SERVICE);
NEEDS_HTTPS(BUILD_TRANSLATION_SERVICE);
NEEDS_HTTPS(BUILD_MESSAGE_GATEWAY);
NEEDS_HTTPS(BUILD_DIRECT_DEBIT_SERVICE);
#undef NEEDS_HTTPS

struct DemoAccounts {
    const char *x, *y, *named_password;
    const char *prefix, *domain, *numbered_password;
};
inline constexpr DemoAccounts demo_accounts = BUILD_DEMO_ACCOUNTS;

struct KeyPair {
    const char* first;
    const char* second;
};

// What the user reads as the app's version. "": the one of the installed package, or on a desk none, and then
// the app behaves as in a simulator.
inline constexpr const char* version = BUILD_VERSION;

inline constexpr const char* zelt2_server = BUILD_ZELT2_SERVER;
inline constexpr const char* luma_server = BUILD_LUMA_SERVER;
inline constexpr const char* database_password = BUILD_DATABASE_PASSWORD;
inline constexpr const char* script_key = BUILD_SCRIPT_KEY;  // of the endpoint that creates records
// Of what is sent there. Only the build and the server use them; the app sends what is enciphered already.
inline constexpr KeyPair script_statement_keys = BUILD_SCRIPT_STATEMENT_KEYS;
inline constexpr const char* web_model = BUILD_WEB_MODEL;      // _Current_Web_Model
inline constexpr KeyPair chat_keys = BUILD_CHAT_KEYS;          // _Enc1 and _Enc2
inline constexpr KeyPair card_keys = BUILD_CARD_KEYS;          // card list and card fields
inline constexpr KeyPair recovery_keys = BUILD_RECOVERY_KEYS;  // user and e-mail in recovery links
inline constexpr KeyPair ticket_keys = BUILD_TICKET_KEYS;      // numbers of raffle tickets
inline constexpr KeyPair level_keys = BUILD_LEVEL_KEYS;        // level of the coin games
inline constexpr const char* public_host =
    BUILD_PUBLIC_HOST;  // probed before an action; "": the platform server
inline constexpr const char* directions_service = BUILD_DIRECTIONS_SERVICE;
inline constexpr const char* geocoding_service = BUILD_GEOCODING_SERVICE;  // the address of a point
inline constexpr const char* translation_service = BUILD_TRANSLATION_SERVICE;
inline constexpr const char* message_gateway = BUILD_MESSAGE_GATEWAY;  // to other phones
inline constexpr const char* direct_debit_service = BUILD_DIRECT_DEBIT_SERVICE;

// Addresses of servers are scheme and host, without a slash at the end. The environment may name another one
// for Quorvia, so that a test has a server of its own.
inline std::string quorvia_server() {
    const char* other = std::getenv("QUORVIA_SERVER");
    return other && *other ? other : BUILD_QUORVIA_SERVER;
}
inline std::string server() { return *BUILD_SERVER ? BUILD_SERVER : quorvia_server(); }

}  // namespace app::build

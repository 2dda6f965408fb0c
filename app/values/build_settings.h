#pragma once
#include <cstdlib>
#include <string>
#include <string_view>

#include "build_values.h"  // made from app/development.settings, or from the settings of a release

// What a build keeps for itself: addresses, passwords and keys. The settings say what each is.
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
NEEDS_HTTPS(BUILD_SERVER);
NEEDS_HTTPS(BUILD_QUORVIA_SERVER);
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
inline constexpr DemoAccounts demo_accounts{BUILD_DEMO_USER_X,         BUILD_DEMO_USER_Y,
                                            BUILD_DEMO_NAMED_PASSWORD, BUILD_DEMO_PREFIX,
                                            BUILD_DEMO_DOMAIN,         BUILD_DEMO_NUMBERED_PASSWORD};

struct KeyPair {
    const char* first;
    const char* second;
};

inline constexpr const char* version = BUILD_VERSION;
inline constexpr const char* release = BUILD_RELEASE;
inline constexpr const char* release_note = BUILD_RELEASE_NOTE;
inline constexpr const char* web_model = BUILD_WEB_MODEL;
inline constexpr bool has_sos_system = std::string_view(BUILD_SOS_SYSTEM) != "F";
inline constexpr const char* banking_form_style = BUILD_BANKING_FORM_STYLE;

inline constexpr const char* database_password = BUILD_DATABASE_PASSWORD;
inline constexpr const char* script_key = BUILD_SCRIPT_KEY;
// Only the build and the server use them: the app sends what is enciphered already.
inline constexpr KeyPair script_statement_keys{BUILD_SCRIPT_STATEMENT_KEY_1, BUILD_SCRIPT_STATEMENT_KEY_2};
inline constexpr KeyPair chat_keys{BUILD_CHAT_KEY_1, BUILD_CHAT_KEY_2};
inline constexpr KeyPair card_keys{BUILD_CARD_KEY_1, BUILD_CARD_KEY_2};
inline constexpr KeyPair recovery_keys{BUILD_RECOVERY_KEY_1, BUILD_RECOVERY_KEY_2};
inline constexpr KeyPair ticket_keys{BUILD_TICKET_KEY_1, BUILD_TICKET_KEY_2};
inline constexpr KeyPair level_keys{BUILD_LEVEL_KEY_1, BUILD_LEVEL_KEY_2};

// Of these, "" is the brand's own server.
inline constexpr const char* public_host = BUILD_PUBLIC_HOST;
inline constexpr const char* directions_service = BUILD_DIRECTIONS_SERVICE;
inline constexpr const char* geocoding_service = BUILD_GEOCODING_SERVICE;
inline constexpr const char* translation_service = BUILD_TRANSLATION_SERVICE;
inline constexpr const char* message_gateway = BUILD_MESSAGE_GATEWAY;
inline constexpr const char* direct_debit_service = BUILD_DIRECT_DEBIT_SERVICE;

// For development the environment may name another server for all of the platform, so that a test has one of
// its own. A release always speaks to its own.
inline std::string platform_server(const char* address) {
    constexpr bool is_release = *BUILD_BRAND;
    const char* other = is_release ? nullptr : std::getenv("QUORVIA_SERVER");
    return other && *other ? other : address;
}
inline std::string server() { return platform_server(BUILD_SERVER); }
inline std::string quorvia_server() { return platform_server(BUILD_QUORVIA_SERVER); }

}  // namespace app::build

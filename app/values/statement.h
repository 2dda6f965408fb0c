#pragma once
#include <string_view>

namespace app {

// A stored statement. The build makes one constant of each block in the screens' .sql files, in app::sql;
// include it as "checkout_screen.sql.h". A text that begins with "*" is a plain statement, for the rare one
// that the caller builds.
struct Statement {
    std::string_view text, key1 = {}, key2 = {};
};

// One that creates a record or reads the tickets for sale (server/sql/numbered.sql; include
// "numbered.sql.h"). Only the server can decipher it.
struct NumberedStatement {
    std::string_view number, code;
};

}  // namespace app

#pragma once
#include <map>
#include <string>
#include <string_view>

namespace server {

// The texts of server/sql/, by file name without ending.
extern const std::map<std::string, std::string_view> sql_files;

// Opens the platform's data in a file: creates the tables in a new one, and brings views and triggers up to
// date. A file whose tables come from another version of the server is set aside as "<file>.old" (".old2"
// ...), and so is the folder users_image beside it: no other server may be using them. With demo, an empty
// database gets the demo world. Database::local() then leads to this file on every thread.
void open_platform(const std::string& file, bool demo = false);

}  // namespace server

#pragma once
#include <map>
#include <string>
#include <string_view>
#include <vector>

struct MHD_Connection;

namespace server {

class Listener;

struct Request {
    std::string method;
    std::string target;                    // path and query as they were sent
    MHD_Connection* connection = nullptr;  // the library's, for get_header_value()
    std::string body;
    std::vector<std::string> matches;  // of the route's path: all of it, then its groups

    std::string get_header_value(const char* name) const;  // "" when missing
};

struct Response {
    int status = 200;
    std::string body;
    std::vector<std::pair<const char*, std::string>> headers;

    void set_content(std::string content, const char* type);
    void set_redirect(std::string address);
    void set_header(const char* name, std::string value) { headers.emplace_back(name, std::move(value)); }
};

struct Options {
    std::string data_folder;                     // database file and users_image/ live here
    std::string resources;                       // pages and pictures that ship with the server
    std::vector<std::string> statement_folders;  // their .sql files are the statements that the app may send
    int port = 8750;                             // loopback address only
    bool demo = false;                           // fill an empty database with the demo world
    double parked_drivers_wait = 0;              // seconds before one takes a request; 0: they take none
    // Development values; a real installation sets its own in the environment (see README.md).
    // The Db and Pwd keys that requests must carry. The app of each brand names another database; here all
    // of them are the same one.
    std::vector<std::string> access_names = {"DodeRoz", "Zelt2", "LumaTest"};
    std::string access_password = "development";
    std::string script_key = "5E1D0C7A94B2483F86D1A7E39C40F52B";   // of record creation
    std::pair<std::string, std::string> script_statement_keys = {  // of the statements sent there
        "61830294751836402957183640295718364029", "40718E2953610847295036184729503618472"};
    std::pair<std::string, std::string> recovery_keys = {  // of the links that let users in again
        "3D8E1F60B5C2974A0E6D9B13F7A5C8204E71BD", "A2F4091C7E5BD386640FE1C9D7B3528A"};
};

const Options& options();
void set_options(const Options&);  // before the server starts

// Every endpoint of the platform; an error inside one answers status 500 and "ERR".
void add_all_routes(Listener&);

// Each family of endpoints adds its routes here; add_all_routes calls them.
void add_query_routes(Listener&);     // /test_data.asp, /Script
void add_trip_routes(Listener&);      // drivers, offers, positions, virtual GPS
void add_card_routes(Listener&);      // card gateway, direct debit, bank pages
void add_file_routes(Listener&);      // users_image, uploads, receipts, audio converter
void add_message_routes(Listener&);   // e-mails, gateways, chat, coins, events
void add_map_routes(Listener&);       // tiles, directions, static maps, addresses, translation
void add_recovery_routes(Listener&);  // /Recovery_Url/
void add_page_routes(Listener&);      // /Admin and the short static pages

bool same_without_case(std::string_view a, std::string_view b);
std::string decoded(std::string text);  // percent-decoded, with "+" kept as it stands
// The decoded value of a name in the address or in a posted form, "" when missing. The letter case of the
// name does not matter. Only in a form "+" is a blank.
std::string parameter(const Request&, const std::string& name);
// All values of a name that comes more than once in the address, in their order.
std::vector<std::string> parameters(const Request&, const std::string& name);
bool is_access_key(const std::string& name, const std::string& password);
// False, after answering 403 and "ERR", when Db and Pwd are not the access key.
bool has_access(const Request&, Response&);
// Adds a GET endpoint that only answers requests with the access key. The path is a regular expression.
void add_protected(Listener&, const char* path, void (*answer)(const Request&, Response&));
void answer_text(Response&, const std::string& text);
void answer_error(Response&, int status);  // the text "ERR"

}  // namespace server

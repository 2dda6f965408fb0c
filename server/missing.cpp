#include "server/web.h"

// Families of endpoints that are still to come. The real ones take precedence when they are there.
namespace server {

__attribute__((weak)) void add_trip_routes(httplib::Server&) {}
__attribute__((weak)) void add_card_routes(httplib::Server&) {}
__attribute__((weak)) void add_file_routes(httplib::Server&) {}
__attribute__((weak)) void add_message_routes(httplib::Server&) {}
__attribute__((weak)) void add_map_routes(httplib::Server&) {}
__attribute__((weak)) void add_page_routes(httplib::Server&) {}

}  // namespace server

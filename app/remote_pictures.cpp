/*
 * Shows a picture of the server in an object: at once from the device if it is there, and again
 * when a fresh copy has come. Each key is downloaded once per run of the app, however many objects
 * want it.
 */
#include "app/remote_pictures.h"

#include <map>
#include <vector>

#include "app/globals.h"
#include "app/properties.h"
#include "app/storage.h"
#include "app/transfers.h"

namespace app {

// The server's hash keeps pictures of two servers apart under the same id.
static std::string cached_name(const std::string& kind, const std::string& id) {
    return "$T_" + kind + "_" + id + "_" + _Server_URL_Hash + "_.jpg";
}
std::string business_icon_key(const std::string& business) { return cached_name("store_icon__id", business); }
std::string business_banner_key(const std::string& business) {
    return cached_name("store_main_banner__id", business);
}
std::string item_icon_key(const std::string& item) { return cached_name("icon__id", item); }
std::string item_picture_key(const std::string& item) { return cached_name("large_item", item); }

// Which objects wait for a picture; one that has arrived, or failed, has none and is not asked for again.
static std::map<std::string, std::vector<Object>>& waiting() {
    static std::map<std::string, std::vector<Object>> objects;
    return objects;
}

void show_remote_picture(Object picture, const std::string& server_name, const std::string& key) {
    if (_Exists(key)) _Texture(picture, key);
    const auto known = waiting().find(key);
    if (known != waiting().end()) {
        // An empty list means that the download has ended, so the file shown above is all there
        // is.
        if (!known->second.empty()) known->second.push_back(picture);
        return;
    }
    // Entered before the download begins, as the handler may run at once and must find the list.
    waiting()[key] = {picture};
    _Download_File(server_name, key, [key](const Transfer& transfer) {
        if (!transfer.done && !transfer.failed) return;
        // Empties the list but leaves the key, which marks it as asked for. After a failure the
        // objects keep what they show.
        const auto objects = std::exchange(waiting()[key], {});
        if (transfer.done)
            for (const Object& object : objects) _Texture(object, key);
    });
}

}  // namespace app

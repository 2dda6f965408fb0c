/*
 * Shows pictures from the device's copies and fetches them from the server when needed. All state
 * is kept per key in `downloads`: while one transfer runs, further objects for the same key join
 * its waiting list, and its end gives all of them the picture.
 */
#include "app/platform/remote_pictures.h"

#include <map>
#include <optional>
#include <vector>

#include "app/display/properties.h"
#include "app/platform/transfers.h"
#include "app/values/globals.h"
#include "app/values/storage.h"
#include "engine/clock.h"

namespace app {

// Kind "icon__id" and id "7" give "$T_icon__id_7_", the hash and "_.jpg". A changed pattern would
// no longer find the copies already stored.
static std::string cached_name(const std::string& kind, const std::string& id) {
    return "$T_" + kind + "_" + id + "_" + _Server_URL_Hash + "_.jpg";
}
std::string business_icon_key(const std::string& business) { return cached_name("store_icon__id", business); }
std::string business_banner_key(const std::string& business) {
    return cached_name("store_main_banner__id", business);
}
std::string business_advertisement_key(const std::string& business) {
    return cached_name("business_advertisement", business);
}
std::string item_icon_key(const std::string& item) { return cached_name("icon__id", item); }
std::string item_picture_key(const std::string& item) { return cached_name("large_item", item); }

namespace {

struct Download {
    bool runs = false, failed = false;
    std::optional<double> asked;  // when
    std::vector<Object> waiting;
};
std::map<std::string, Download> downloads;

// One that the device has lost is asked for again; one that failed, too, but not each time that its row comes
// into view.
bool is_wanted(const Download& download, bool is_here) {
    constexpr double pause_ms = 60000;
    if (!download.asked) return true;
    // A failed download is tried again after 60 seconds at the earliest, a successful one only
    // when its file is gone.
    return download.failed ? engine::now_ms() - *download.asked > pause_ms : !is_here;
}

}  // namespace

// During a running download this starts no second one; the next showing after its end does.
void ask_again_for_picture(const std::string& key) { downloads[key].asked.reset(); }

void show_remote_picture(Object picture, const std::string& server_name, const std::string& key) {
    const bool is_here = has_picture(key);
    if (is_here) _Texture(picture, key);
    Download& download = downloads[key];
    if (download.runs) return download.waiting.push_back(picture);
    if (!is_wanted(download, is_here)) return;
    // Set before the transfer starts, so that its handler finds the object in the list.
    download = {true, false, engine::now_ms(), {picture}};
    _Download_File(server_name, key, [key](const Transfer& transfer) {
        // Reports of progress are passed over; only the end counts.
        if (!transfer.done && !transfer.failed) return;
        Download& download = downloads[key];
        download.runs = false;
        download.failed = transfer.failed;
        // Empties the list in the entry first, so that the next download starts without these
        // objects.
        const auto objects = std::exchange(download.waiting, {});
        if (transfer.done)
            for (const Object& object : objects) _Texture(object, key);
    });
}

}  // namespace app

// Offline maps: fetches the map pack of an area and installs it for all maps of the app.
#include "screens/maps/offline_maps_screen.h"

#include "app/platform/runtime.h"
#include "engine/controls.h"
#include "engine/zip.h"

namespace app::offline_maps_screen {

static Object label_nota_maps, label_status_map, progressbar_maps, label_wait_to_unzip;

// The pack under way: the user may choose another one meanwhile.
static struct { std::string area, address, file; } pack;

// Declared ahead because the calls form a circle: a download that fails offers try_again(), which
// starts the download again.
static void start_download();

static void try_again() {
    // The question may be answered late, when a new visit to the screen has already started a
    // download.
    if (!_Maps_Downloading) start_download();
}

static void leave() {
    if (_a == screens::offline_maps) _Goto(screens::business);
}

// The user may be anywhere in the app by now, and is told all the same.
static void fail(const std::string& title, const std::string& text) {
    // Lowered before the question is asked, as try_again() does nothing while the flag is up.
    _Maps_Downloading = false;
    _Text(label_wait_to_unzip, _Word("The maps were not installed."));
    ask(anywhere, text, {.title = title, .yes = _Word("Try again"), .on_yes = try_again, .on_left = leave});
}

static void deleting_temp() {
    _Delete_All_Temporary_Files();
    _Maps_Downloading = false;
    _Text(label_status_map, "100 %");
    _Text(progressbar_maps, 1);
    _Text(label_wait_to_unzip, "");
    whatever_shows([] {
        _Msgbox(pack.area, _Word("Your maps has been successfully installed"));
        leave();
    });
}

static void take_maps(const engine::Unzipped& unzipped) {
    if (user_has_left()) return;
    if (unzipped.error.empty()) return deleting_temp();
    // The pack goes before the user is asked, since a new try downloads it again under the same
    // name.
    _Delete_File("$T_" + pack.file);
    fail(pack.area, unzipped.is_device_full
                        ? phone_is_full()
                        : _Word("The downloaded maps could not be unpacked. Please try again."));
}

static void UnZipping(const std::string& file) {
    // The request is taken as the unpacking starts and carried along to its end, where take_maps()
    // runs through it.
    const auto on_end = [asked = VisitOf::request()](const engine::Unzipped& unzipped) {
        asked.run(take_maps, unzipped);
    };
    engine::unzip(disk_path("$T_" + file), disk_path("$T_Maps"), on_end);
}

static void _Downloading_Maps(const Transfer& transfer) {
    if (user_has_left()) return;  // the next one may have a pack of his own under way
    // A full phone is tested before the general failure, which would blame the network.
    if (transfer.is_phone_full) return fail(pack.area, phone_is_full());
    if (transfer.failed)
        return fail(_Word("Network Error"), _Word("We couldn't reach our server due to a network problem. "
                                                  "Please check your internet connection and try again."));
    if (transfer.estimated > 0) {
        // With 3 MB of 12 MB the part is 0.25: the label shows "25 %" and the bar, which runs from
        // 0 to 1, gets 0.25.
        const double part = transfer.bytes / transfer.estimated;
        _Text(label_status_map, _Str(_Int(part * 100)) + " %");
        _Text(progressbar_maps, part);
    } else if (transfer.bytes > 0) {
        // Without an estimate there is nothing to divide by, so the label counts what has arrived,
        // 512000 bytes as "500 KB", and the bar stays where it is.
        _Text(label_status_map, _Str(_Int(transfer.bytes / 1024)) + " KB");
    }
    if (!transfer.done) return;
    _Text(label_wait_to_unzip, _Word("Uncompressing File ..."));
    UnZipping(pack.file);
}

// Serves the first try and each later one, so it also resets what a failed try left in the labels
// and the bar.
static void start_download() {
    _Text(label_nota_maps, _Word("The maps for {area} are being downloaded. We recommend you to stay here "
                                 "until the process is completed.",
                                 {{"area", pack.area}}));
    _Text(label_status_map, "0 %");
    _Text(progressbar_maps, 0);
    _Text(label_wait_to_unzip, _Word("Please Wait ..."));
    // Raised before the transfer starts: raised afterwards, it could undo what an immediate
    // failure had set, and later visits would start no download.
    _Maps_Downloading = true;
    _Download_Address(pack.address, "$T_" + pack.file, _Downloading_Maps);
}

static void create() {
    band_title(_Word("Download Maps"));
    picture("download_maps", look::center, page_top + 48, 96, 96, "Map_Icons/offline_maps.png");
    label_nota_maps = paragraph("nota_maps", 290, 120, "");
    label_status_map = title("status_map", 410, "");
    constexpr double bar_width = 400, bar_height = 8;
    progressbar_maps = entered(true, "progressbar_", "maps",
                               engine::make_progress(place_for(look::center, 456, bar_width, bar_height), 0));
    label_wait_to_unzip = paragraph("wait_to_unzip", 504, 32, "");
}

static void form78_Portrait_scene_beforeLoad() {
    Selected_Tabbar = 0;
    _Create_Floating_Tabbar(0);
    // A running download still reads `pack` for its messages and for the file to unpack, so
    // another choice must not replace it now.
    if (_Maps_Downloading) return;
    // The file is named by what follows the last slash: "maps/north.zip" gives "north.zip".
    // Without a slash, npos + 1 is 0 and the whole text is taken.
    pack = {map_to_download_text, map_to_download, map_to_download.substr(map_to_download.rfind('/') + 1)};
    start_download();
}

static const Screen screen{{.number = 78, .create = create, .before_load = form78_Portrait_scene_beforeLoad}};

}  // namespace app::offline_maps_screen

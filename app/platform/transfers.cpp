#include "app/platform/transfers.h"

#include <filesystem>
#include <fstream>

#include "app/display/visit.h"
#include "app/values/encoding.h"
#include "app/values/numbers.h"
#include "app/values/storage.h"
#include "app/values/text.h"

namespace app {

namespace {

using Phase = engine::HttpEvent::Phase;

bool is_resource(const std::string& key) { return _Ucase(_Left(key, 3)) == "$R_"; }

Transfer step(const std::string& file, const engine::HttpEvent& event) {
    Transfer transfer;
    transfer.file = file;
    transfer.bytes = event.bytes;
    transfer.estimated = event.estimated;
    const std::string failure = event.phase == Phase::ended ? failure_of(event) : "";
    transfer.failed = !failure.empty();
    transfer.done = event.phase == Phase::ended && !transfer.failed;
    if (transfer.failed) transfer.text = "Network error:" + failure;
    return transfer;
}

// Sends the request; `describe` puts each step but a failure into words.
void send(const engine::HttpRequest& request, const std::string& file, TransferHandler handler,
          std::function<void(Transfer&, const engine::HttpEvent&)> describe) {
    engine::http_send(request, [file, handler = std::move(handler), describe = std::move(describe),
                                visit = VisitOf::request()](const engine::HttpEvent& event) {
        Transfer transfer = step(file, event);
        if (!transfer.failed) describe(transfer, event);
        transfer.text = file + field_separator + transfer.text;
        if (handler) visit.run(handler, transfer);
    });
}

std::string upload_text(const engine::HttpEvent& event) {
    if (event.phase == Phase::began) return "Upload started";
    if (event.phase == Phase::progress) return "Uploading... bytes transferred " + _Str(event.bytes);
    return "Upload ended... " + std::to_string(event.status);
}

std::string download_text(const engine::HttpEvent& event) {
    const bool known = event.estimated > 0;
    const std::string bytes = _Str(event.bytes), estimated = _Str(event.estimated);
    if (event.phase == Phase::ended) return "Download complete, total bytes transferred: " + bytes;
    if (event.phase == Phase::began)
        return known ? "Download starting, estimated size: " + estimated : "Download starting, size unknown";
    return "Download progress: " + bytes + (known ? " of estimated: " + estimated : "");
}

bool is_named_as_picture(const std::string& name) {
    const std::string ending = _Lcase(std::filesystem::path(name).extension().string());
    return ending == ".jpg" || ending == ".jpeg" || ending == ".png";
}

// Whatever the name says: people send what their phone has.
bool begins_as_picture(const std::string& start) {
    const auto has = [&](const char* mark, size_t at) { return start.find(mark) == at; };
    return has("\xFF\xD8", 0) || has("\x89PNG", 0) || has("GIF8", 0) || has("BM", 0) || has("WEBP", 8) ||
           has("ftyp", 4);
}

// Web servers answer a missing file with a page or a word, some of them with a good status.
bool is_wanted_file(const std::string& path, const std::string& name) {
    constexpr size_t head_of_page = 500;
    std::ifstream file(path, std::ios::binary);
    std::string start(head_of_page, '\0');
    file.read(start.data(), static_cast<std::streamsize>(start.size()));
    start.resize(static_cast<size_t>(file.gcount()));
    if (is_named_as_picture(name)) return begins_as_picture(start);
    const size_t first = start.find_first_not_of(" \t\r\n\xEF\xBB\xBF");
    if (first == start.npos || start[first] != '<') return !start.empty();
    start = _Lcase(start);
    return start.find("<html") == start.npos && start.find("<meta") == start.npos;
}

}  // namespace

void _Upload_File(const std::string& key, TransferHandler handler) {
    if (is_resource(key)) {
        if (handler)
            handler({.text = "Error: Can't upload files from the Resource folder !", .failed = true});
        return;
    }
    const std::string file = _Separate_Folder(key).second;
    engine::HttpRequest request;
    request.method = "PUT";
    request.url = _Server_URL + "/Upload_dedazozeve.php?Cmp_FolderUpload=users_image";
    request.headers = {{"filename", file}, {"Content-Type", "image/jpeg"}};
    request.body_file = disk_path(key);
    request.timeout_seconds = _default_network_timer_secs;
    send(request, file, std::move(handler),
         [](Transfer& transfer, const engine::HttpEvent& event) { transfer.text = upload_text(event); });
}

void _Download_Address(const std::string& url, const std::string& key, TransferHandler handler) {
    if (is_resource(key)) {
        if (handler) handler({.text = "Error: Can't write to the Resource folder !", .failed = true});
        return;
    }
    const std::string file = _Separate_Folder(key).second;
    const std::string target = disk_path(key), arrived = target + ".arrived";
    engine::HttpRequest request;
    request.url = url;
    request.save_to = arrived;
    request.timeout_seconds = _default_network_timer_secs;
    auto describe = [file, target, arrived](Transfer& transfer, const engine::HttpEvent& event) {
        transfer.text = download_text(event);
        if (!transfer.done) return;
        std::error_code error;
        if (is_wanted_file(arrived, file)) {
            std::filesystem::rename(arrived, target, error);
            if (!error) return;
        }
        std::filesystem::remove(arrived, error);
        transfer.done = false;
        transfer.failed = true;
        transfer.text = "Network error:the server has no such file";
    };
    send(request, file, std::move(handler), std::move(describe));
}

void _Download_File(const std::string& name, const std::string& key, TransferHandler handler) {
    // The number keeps caches on the way from answering.
    _Download_Address(_Server_URL + "/users_image/" + _Encode_URL(name) + "?rnd=" + _Random_Digits(9), key,
                      std::move(handler));
}

void _Convert_Audio(const std::string& recording, Response& response, std::function<void()> handler) {
    const size_t dot = std::min(recording.rfind('.'), recording.size());
    const std::string name = recording.substr(0, dot),
                      ending = recording.substr(std::min(dot + 1, recording.size()));
    _Plain_Request("/Execute_Audio_Converter.asp",
                   {{"Param0", "users_image"}, {"Param1", name + "*" + ending}, {"Param2", name + "*wav"}},
                   response, std::move(handler));
}

}  // namespace app

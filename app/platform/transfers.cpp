#include "app/platform/transfers.h"

#include <algorithm>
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

// Tells the steps of one transfer to who has asked for it.
class Report {
  public:
    Report(std::string file, TransferHandler handler)
        : file_(std::move(file)), handler_(std::move(handler)) {}

    void tell(const engine::HttpEvent& event, const std::string& text) const {
        Transfer transfer{.file = file_, .text = file_ + field_separator + text};
        transfer.done = event.phase == Phase::ended;
        transfer.bytes = event.bytes;
        transfer.estimated = event.estimated;
        if (handler_) visit_.run(handler_, transfer);
    }
    void fail(const std::string& reason) const {
        const std::string text = file_ + field_separator + "Network error:" + reason;
        if (handler_) visit_.run(handler_, Transfer{.file = file_, .text = text, .failed = true});
    }

  private:
    std::string file_;
    TransferHandler handler_;
    VisitOf visit_ = VisitOf::request();
};

// The number keeps caches on the way from answering.
std::string address_of(const std::string& name) {
    return _Server_URL + "/users_image/" + _Encode_URL(name) + "?rnd=" + _Random_Digits(9);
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

// Web servers answer a missing file with a page or a word, some of them with a good status.
bool is_wanted_file(const std::string& key, const std::string& name) {
    if (is_named_as_picture(name)) return has_picture(key);
    constexpr size_t head_of_page = 500;
    std::ifstream file(disk_path(key), std::ios::binary);
    std::string start(head_of_page, '\0');
    file.read(start.data(), static_cast<std::streamsize>(start.size()));
    start.resize(static_cast<size_t>(file.gcount()));
    const size_t first = start.find_first_not_of(" \t\r\n\xEF\xBB\xBF");
    if (first == start.npos || start[first] != '<') return !start.empty();
    start = _Lcase(start);
    return start.find("<html") == start.npos && start.find("<meta") == start.npos;
}

// Asks the server for the size of what has just been sent there.
void confirm(const std::string& file, const engine::HttpEvent& sent, const Report& report) {
    engine::HttpRequest request;
    request.method = "HEAD";
    request.url = address_of(file);
    request.headers = {{"Accept-Encoding", "identity"}};  // the size of the file, not of what is sent of it
    request.timeout_seconds = _default_network_timer_secs;
    engine::http_send(request, [sent, report](const engine::HttpEvent& event) {
        if (event.phase != Phase::ended) return;
        const std::string failure = failure_of(event);
        if (!failure.empty()) return report.fail(failure);
        if (event.estimated != sent.estimated) return report.fail("the server doesn't have the file");
        report.tell(sent, upload_text(sent));
    });
}

}  // namespace

// Whatever its name says: people send what their phone has.
bool is_whole_picture(std::string_view bytes) {
    constexpr size_t longest_trailer = 4096;  // cameras write notes of their own behind a picture
    const std::string_view end = bytes.substr(bytes.size() - std::min(bytes.size(), longest_trailer));
    const auto lies = [&](std::string_view mark, size_t at) { return bytes.find(mark) == at; };
    if (bytes.starts_with("\xFF\xD8")) return end.find("\xFF\xD9") != end.npos;
    if (bytes.starts_with("\x89PNG")) return end.find("IEND") != end.npos;
    return bytes.starts_with("GIF8") || bytes.starts_with("BM") || lies("WEBP", 8) || lies("ftyp", 4);
}

bool has_picture(const std::string& key) { return is_whole_picture(_Read_From_Disk(key)); }

void _Upload_File(const std::string& key, TransferHandler handler, const std::string& other_name) {
    if (is_resource(key)) {
        if (handler)
            handler({.text = "Error: Can't upload files from the Resource folder !", .failed = true});
        return;
    }
    const std::string file = other_name.empty() ? _Separate_Folder(key).second : other_name;
    engine::HttpRequest request;
    request.method = "PUT";
    request.url = _Server_URL + "/Upload_dedazozeve.php?Cmp_FolderUpload=users_image";
    request.headers = {{"filename", file}, {"Content-Type", "image/jpeg"}};
    request.body_file = disk_path(key);
    request.timeout_seconds = _default_network_timer_secs;
    const Report report(file, std::move(handler));
    engine::http_send(request, [file, report](const engine::HttpEvent& event) {
        if (event.phase != Phase::ended) return report.tell(event, upload_text(event));
        const std::string failure = failure_of(event);
        failure.empty() ? confirm(file, event, report) : report.fail(failure);
    });
}

void _Download_Address(const std::string& url, const std::string& key, TransferHandler handler) {
    if (is_resource(key)) {
        if (handler) handler({.text = "Error: Can't write to the Resource folder !", .failed = true});
        return;
    }
    const std::string file = _Separate_Folder(key).second, arrived = key + ".arrived";
    engine::HttpRequest request;
    request.url = url;
    request.save_to = disk_path(arrived);
    request.timeout_seconds = _default_network_timer_secs;
    const Report report(file, std::move(handler));
    engine::http_send(request, [file, key, arrived, report](const engine::HttpEvent& event) {
        if (event.phase != Phase::ended) return report.tell(event, download_text(event));
        const std::string failure = failure_of(event);
        if (!failure.empty()) return report.fail(failure);
        std::error_code error;
        if (is_wanted_file(arrived, file)) {
            std::filesystem::rename(disk_path(arrived), disk_path(key), error);
            if (!error) return report.tell(event, download_text(event));
        }
        _Delete_File(arrived);
        report.fail("the server has no such file");
    });
}

void _Download_File(const std::string& name, const std::string& key, TransferHandler handler) {
    _Download_Address(address_of(name), key, std::move(handler));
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

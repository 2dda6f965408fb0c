#include "app/platform/transfers.h"

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "app/display/timers.h"
#include "app/display/visit.h"
#include "app/values/encoding.h"
#include "app/values/numbers.h"
#include "app/values/storage.h"
#include "app/values/text.h"
#include "engine/photos.h"
#include "transfers.sql.h"

namespace app {

namespace {

using Phase = engine::HttpEvent::Phase;

bool is_resource(const std::string& key) { return _Ucase(_Left(key, 3)) == "$R_"; }

// Tells the steps of one transfer to its caller.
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
    void tell_end_of_upload(const engine::HttpEvent& sent) const {
        tell(sent, "Upload ended... " + std::to_string(sent.status));
    }
    void fail(const std::string& reason, bool is_useless = false) const {
        const std::string text = file_ + field_separator + "Network error:" + reason;
        const bool is_phone_full = reason == engine::device_is_full;
        const Transfer transfer{.file = file_,
                                .text = text,
                                .failed = true,
                                .is_useless = is_useless,
                                .is_phone_full = is_phone_full};
        if (handler_) visit_.run(handler_, transfer);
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
    return "Uploading... bytes transferred " + _Str(event.bytes);
}

std::string download_text(const engine::HttpEvent& event) {
    const bool known = event.estimated > 0;
    const std::string bytes = _Str(event.bytes), estimated = _Str(event.estimated);
    if (event.phase == Phase::ended) return "Download complete, total bytes transferred: " + bytes;
    if (event.phase == Phase::began)
        return known ? "Download starting, estimated size: " + estimated : "Download starting, size unknown";
    return "Download progress: " + bytes + (known ? " of estimated: " + estimated : "");
}

std::string ending_of(const std::string& name) {
    return _Lcase(std::filesystem::path(name).extension().string());
}

bool is_named_as_picture(const std::string& name) {
    const std::string ending = ending_of(name);
    return ending == ".jpg" || ending == ".jpeg" || ending == ".png";
}

double largest_file(const std::string& name) {
    constexpr double photo = 20e6, maps_of_a_city = 1e9, longest_sound = 64e6;
    if (is_named_as_picture(name)) return photo;
    return ending_of(name) == ".zip" ? maps_of_a_city : longest_sound;
}

bool is_page(const std::string& text) {
    const size_t first = text.find_first_not_of(" \t\r\n\xEF\xBB\xBF");
    return first != text.npos && text[first] == '<';
}

// No text has such a byte, and every sound soon has one.
bool is_sound(const std::string& start) { return start.find('\0') != start.npos; }

// Web servers answer a missing file with a page or a word, some of them with a good status.
bool is_wanted_file(const std::string& key, const std::string& name) {
    if (is_named_as_picture(name)) return has_picture(key);
    std::string start(500, '\0');
    std::ifstream file(disk_path(key), std::ios::binary);
    file.read(start.data(), static_cast<std::streamsize>(start.size()));
    start.resize(static_cast<size_t>(file.gcount()));
    return name.ends_with(".wav") ? is_sound(start) : !start.empty() && !is_page(start);
}

// ---- uploads

using OnAnswer = std::function<void(const engine::HttpEvent&)>;

// The files of a chat have a way of their own, which is spelt like this.
std::string way_of(const std::string& file) {
    return file.starts_with("notification_") ? "/upload_dedazozeve.php" : "/Upload_dedazozeve.php";
}

void put_file(const std::string& key, const std::string& file, const Report& report,
              const OnAnswer& answered) {
    engine::HttpRequest request;
    request.method = "PUT";
    request.url = _Server_URL + way_of(file) + "?Cmp_FolderUpload=users_image";
    request.headers = {{"filename", file}, {"Content-Type", "image/jpeg"}};
    request.body_file = disk_path(key);
    request.timeout_seconds = _default_network_timer_secs;
    engine::http_send(request, [=, visit = VisitOf::request()](const engine::HttpEvent& event) {
        if (event.phase != Phase::ended) return report.tell(event, upload_text(event));
        event.failed ? report.fail(failure_of(event)) : visit.run(answered, event);
    });
}

// Why the server hasn't taken a file, as far as it says. It may tell an error with a good status.
std::string refusal_in(const engine::HttpEvent& answer) {
    const std::string failure = failure_of(answer);
    return failure.empty() && !answers::no_error(answer.body) ? answer.body : failure;
}

// In whatever words. A page may be a hotel's.
bool says_that_it_took_it(const engine::HttpEvent& answer) {
    return refusal_in(answer).empty() && !is_page(answer.body);
}

// Of a file on the server: "0-99" is its beginning, "-64" its end. Some servers hand out all of it.
void ask_for_part(const std::string& name, const std::string& part, OnAnswer answered) {
    engine::HttpRequest request;
    request.url = address_of(name);
    request.headers = {{"Range", "bytes=" + part}, {"Accept-Encoding", "identity"}};
    request.largest_answer = largest_file(name);
    request.timeout_seconds = _default_network_timer_secs;
    engine::http_send(request,
                      [visit = VisitOf::request(), answered = std::move(answered)](const auto& event) {
                          if (event.phase == Phase::ended) visit.run(answered, event);
                      });
}

void fail_upload(const engine::HttpEvent& sent, const Report& report) {
    const std::string reason = refusal_in(sent);
    report.fail(reason.empty() ? "the server doesn't have the file" : reason);
}

// Everybody gets to see the pictures, so these are there once the server hands them out to their end. Where
// it keeps a file to itself, its word counts.
void confirm(const std::string& file, const std::string& end_of_file, const engine::HttpEvent& sent,
             const Report& report) {
    if (!is_named_as_picture(file) && says_that_it_took_it(sent)) return report.tell_end_of_upload(sent);
    ask_for_part(file, "-" + std::to_string(end_of_file.size()), [=](const engine::HttpEvent& part) {
        const bool is_there = failure_of(part).empty() && part.body.ends_with(end_of_file);
        is_there ? report.tell_end_of_upload(sent) : fail_upload(sent, report);
    });
}

// On its way to becoming a sound on the server. The converter may say anything, also by a page that could be
// a hotel's: then the sound itself tells.
struct RecordingUpload {
    std::string key, file;  // on the device, and its name on the server
    Report report;
    int times = 3;  // one that was taken so often and never became a sound can't be converted

    void send() const {
        put_file(key, file, report, [on = *this](const engine::HttpEvent& sent) { on.convert(sent); });
    }

  private:
    std::string name() const { return file.substr(0, file.rfind('.')); }

    void convert(const engine::HttpEvent& sent) const {
        static Response Resp_Audio_Converted_to_Wav{"Resp_Audio_Converted_to_Wav", answers::done};
        const auto answered = [on = *this, sent] {
            const bool is_done = says_that_it_took_it(sent) && Resp_Audio_Converted_to_Wav.done();
            is_done ? on.report.tell_end_of_upload(sent) : on.look_for_sound(sent);
        };
        const std::string source = name() + "*" + file.substr(file.rfind('.') + 1), sound = name() + "*wav";
        _Plain_Request("/Execute_Audio_Converter.asp",
                       {{"Param0", "users_image"}, {"Param1", source}, {"Param2", sound}},
                       Resp_Audio_Converted_to_Wav, answered);
    }

    void look_for_sound(const engine::HttpEvent& sent) const {
        ask_for_part(name() + ".wav", "0-99", [on = *this, sent](const engine::HttpEvent& part) {
            const bool is_there = failure_of(part).empty() && is_sound(part.body);
            if (is_there) return on.report.tell_end_of_upload(sent);
            if (part.failed || !refusal_in(sent).empty()) return fail_upload(sent, on.report);
            says_that_it_took_it(sent) ? on.go_on_without_sound(sent) : on.look_for_server(sent);
        });
    }

    // Only pages have answered: the server's own, if it can be reached.
    void look_for_server(const engine::HttpEvent& sent) const {
        static Response Resp_Server_Is_There{"Resp_Server_Is_There"};
        _DB_Retrieve_Light(
            _Server_URL, sql::server_is_there, {}, Resp_Server_Is_There,
            [on = *this, sent] { on.go_on_without_sound(sent); },
            [on = *this, sent] { fail_upload(sent, on.report); });
    }

    void go_on_without_sound(const engine::HttpEvent& sent) const {
        constexpr double pause_ms = 3000;
        if (times == 1) return report.tell_end_of_upload(sent);
        RecordingUpload again = *this;
        --again.times;
        _Timer_Create(pause_ms, [again] { again.send(); });
    }
};

bool is_refused(const std::string& key, const TransferHandler& handler, const std::string& reason) {
    if (is_resource(key) && handler) handler({.text = reason, .failed = true});
    return is_resource(key);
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

bool has_picture(const std::string& key) {
    return is_whole_picture(_Read_From_Disk(key)) && !engine::is_refused_picture(disk_path(key));
}

void _Upload_File(const std::string& key, TransferHandler handler, const std::string& other_name) {
    constexpr double end_length = 1000;
    if (is_refused(key, handler, "Error: Can't upload files from the Resource folder !")) return;
    const std::string file = other_name.empty() ? _Separate_Folder(key).second : other_name;
    const std::string end = _Right(_Read_From_Disk(key), end_length);  // another file may soon have its place
    const Report report(file, std::move(handler));
    put_file(key, file, report, [=](const engine::HttpEvent& sent) { confirm(file, end, sent, report); });
}

void _Upload_Recording(const std::string& key, TransferHandler handler, const std::string& other_name) {
    const std::string file = other_name.empty() ? _Separate_Folder(key).second : other_name;
    RecordingUpload{key, file, Report(file, std::move(handler))}.send();
}

void _Download_Address(const std::string& url, const std::string& key, TransferHandler handler) {
    if (is_refused(key, handler, "Error: Can't write to the Resource folder !")) return;
    const std::string file = _Separate_Folder(key).second, arrived = key + ".arrived";
    engine::HttpRequest request;
    request.url = url;
    request.save_to = disk_path(arrived);
    request.largest_answer = largest_file(file);
    request.timeout_seconds = _default_network_timer_secs;
    const Report report(file, std::move(handler));
    engine::http_send(request, [file, key, arrived, report](const engine::HttpEvent& event) {
        if (event.phase != Phase::ended) return report.tell(event, download_text(event));
        const std::string failure = failure_of(event);
        if (!failure.empty()) return report.fail(failure, event.too_large);
        std::error_code error;
        if (is_wanted_file(arrived, file)) {
            std::filesystem::rename(disk_path(arrived), disk_path(key), error);
            if (!error) return report.tell(event, download_text(event));
        }
        const bool is_useless = engine::is_refused_picture(disk_path(arrived));
        _Delete_File(arrived);
        report.fail("the server has no such file", is_useless);
    });
}

void _Download_File(const std::string& name, const std::string& key, TransferHandler handler) {
    _Download_Address(address_of(name), key, std::move(handler));
}

}  // namespace app

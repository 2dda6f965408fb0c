#include "app/platform/due_files.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <utility>
#include <vector>

#include "app/display/timers.h"
#include "app/display/visit.h"
#include "app/platform/transfers.h"
#include "app/values/of_user.h"
#include "app/values/storage.h"
#include "app/values/text.h"

namespace app {
namespace {

// Their names tell all that is to be known of them.
const std::string due_name = "Due_File_";
const ToBeSent due_files{due_name};
std::string key_of(const std::string& name) { return "$D_" + due_name + name; }
std::string shown_copy(const std::string& name) { return "$T_" + name; }

bool is_picture(const std::string& name) { return name.ends_with(".jpg"); }
bool is_recording(const std::string& name) { return name.ends_with(".wav2"); }

auto written(const std::string& name) {
    std::error_code ignored;
    return std::filesystem::last_write_time(disk_path(key_of(name)), ignored);
}

std::vector<std::function<void(const std::string&)>>& listeners() {
    static std::vector<std::function<void(const std::string&)>> entered;  // some before main() begins
    return entered;
}

std::string on_its_way;               // "": none is
std::map<std::string, int> failures;  // of those that are due
Timer next_attempt = 0;
constexpr double first_pause_ms = 5000, longest_pause_ms = 60000;
double pause_ms = first_pause_ms;

// The newest first: somebody waits for it. One that fails lets the others pass.
std::string next_due() {
    std::string next;
    const auto goes_before = [](const std::string& one, const std::string& other) {
        return std::pair(-failures[one], written(one)) > std::pair(-failures[other], written(other));
    };
    for (const std::string& file : _String_to_Table(_Dir("$D_", due_name), field_separator)) {
        if (!file.starts_with(due_name)) continue;
        const std::string name = file.substr(due_name.size());
        if (next.empty() || goes_before(name, next)) next = name;
    }
    return next;
}

void failed() {
    ++failures[std::exchange(on_its_way, "")];
    next_attempt = _Timer_Create(pause_ms, deliver_due_files);
    pause_ms = std::min(2 * pause_ms, longest_pause_ms);
}

void arrived(std::filesystem::file_time_type sent) {
    const std::string name = std::exchange(on_its_way, "");
    failures.erase(name);
    pause_ms = first_pause_ms;
    if (written(name) == sent) {  // no newer one has taken its place meanwhile
        // The one that the server had before may have come down since.
        _Exists(shown_copy(name)) ? move_to(key_of(name), shown_copy(name)) : _Delete_File(key_of(name));
        for (const auto& tell : listeners()) tell(name);
    }
    deliver_due_files();
}

}  // namespace

void send_file_until_there(const std::string& file) {
    const std::string name = _Separate_Folder(file).second;
    if (!move_to(file, key_of(name))) return;
    // On a full phone the former one must not show on.
    if (is_picture(name) && !_Copy_File(key_of(name), shown_copy(name))) _Delete_File(shown_copy(name));
    failures.erase(name);
    deliver_due_files();
}

std::string due_file(const std::string& name) { return _Exists(key_of(name)) ? key_of(name) : ""; }

void on_file_arrival(std::function<void(const std::string&)> listener) {
    listeners().push_back(std::move(listener));
}

void deliver_due_files() {
    if (!on_its_way.empty()) return;  // it goes on to those that came meanwhile
    const std::string name = next_due();
    if (name.empty()) return;
    _Timer_Cancel(next_attempt);
    on_its_way = name;
    const auto upload = is_recording(name) ? _Upload_Recording : _Upload_File;
    const auto hear = [sent = written(name)](const Transfer& step) {
        if (step.failed) failed();
        if (step.done) arrived(sent);
    };
    work_for(nobody, [&] { upload(key_of(name), hear, name); });
}

}  // namespace app

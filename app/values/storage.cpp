#include "app/values/storage.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <map>
#include <optional>
#include <vector>

#include "app/values/encoding.h"
#include "app/values/of_user.h"
#include "app/values/text.h"
#include "engine/files.h"

namespace app {

namespace fs = std::filesystem;

namespace {

class CredentialsInMemory : public CredentialStore {
  public:
    bool exists(const std::string& name) override { return values_.contains(name); }
    std::string read(const std::string& name) override { return exists(name) ? values_[name] : ""; }
    bool write(const std::string& name, const std::string& value) override {
        values_[name] = value;
        return true;
    }
    bool remove(const std::string& name) override { return values_.erase(name) > 0; }

  private:
    std::map<std::string, std::string> values_;
};

DeviceFolders device;
std::unique_ptr<CredentialStore> credentials = std::make_unique<CredentialsInMemory>();

struct Key {
    std::string prefix, name;

    explicit Key(const std::string& key) : prefix("$D_"), name(key) {
        if (_Left(key, 1) != "$" || _Mid(key, 3, 1) != "_") return;
        prefix = _Ucase(_Left(key, 3));
        name = key.substr(3);
    }

    bool is_credential() const {
        return prefix == "$D_" && (name == "User_Login" || name == "Pwd_Login" || name == "resp_login.dat" ||
                                   name == "SOS_Alert.dat");
    }
    bool is_read_only() const { return prefix == "$R_"; }

    const std::string& folder() const {
        static const std::string none;
        if (prefix == "$D_") return device.documents;
        if (prefix == "$T_") return device.temporary;
        return prefix == "$R_" ? device.resources : none;
    }

    // The parts between slashes are names, none of them "." or "..".
    bool names_a_file() const {
        if (is_credential() || folder().empty() || name.find('\0') != std::string::npos) return false;
        const List parts = _String_to_Table(name, "/");
        return !parts.empty() && std::none_of(parts.begin(), parts.end(), [](const std::string& part) {
            return part.empty() || part == "." || part == "..";
        });
    }

    fs::path path() const {
        if (!names_a_file()) return {};
        return fs::path(folder()) / (prefix == "$D_" ? folder_of_user(name) : "") / name;
    }
    fs::path writable_path() const { return is_read_only() ? fs::path() : path(); }
};

bool is_file(const fs::path& path) {
    std::error_code failed;
    return !path.empty() && fs::is_regular_file(path, failed);
}

std::string content_of(const fs::path& path) {
    if (!is_file(path)) return "";
    std::ifstream file(path, std::ios::binary);
    std::error_code failed;
    const auto size = fs::file_size(path, failed);
    std::string content(failed ? 0 : size, '\0');
    file.read(content.data(), static_cast<std::streamsize>(content.size()));
    content.resize(static_cast<size_t>(file.gcount()));
    return content;
}

// A line for each row, its texts in base64 and joined by "|".
std::string text_of(const Rows& rows) {
    std::string lines;
    for (const List& row : rows) {
        if (!lines.empty()) lines += "\n";
        for (double i = 1; i <= row.count(); ++i) lines += (i > 1 ? "|" : "") + _Enc_base64(row[i]);
    }
    return lines;
}

// ---- what is kept together: until it is whole, a file holds what was there before

constexpr const char* half_done = "$D_Half_Done";
std::optional<Rows> before;  // for each changed document its name, whether there was one, and what it held

void remember(const fs::path& path) {
    if (!before) return;
    const std::string name = path.lexically_relative(device.documents);
    const auto is_same = [&](const List& document) { return document[1] == name; };
    const bool is_document = !name.empty() && !name.starts_with("..");
    if (!is_document || std::any_of(before->begin(), before->end(), is_same)) return;
    before->add({name, is_file(path) ? "T" : "F", content_of(path)});
    engine::replace_file(Key(half_done).path(), text_of(*before));
}

void put_back(const Rows& documents) {
    for (const List& document : documents) {
        const fs::path path = fs::path(device.documents) / document[1];
        std::error_code ignored;
        document[2] == "T" ? engine::replace_file(path, document[3]) : fs::remove(path, ignored);
    }
}

// Work that ends the app each time must not do so at every start: after some of them it stays half done.
void put_back_what_is_half_done() {
    constexpr const char* starts = "$D_Starts_Half_Done";  // one after the other, a letter for each
    constexpr double most_starts = 3;
    if (!_Exists(half_done)) return void(_Delete_File(starts));
    if (_File_Size(starts) < most_starts && _Append_To_Disk(starts, "x")) put_back(read_rows(half_done));
    _Delete_File(half_done);
}

// What keep_latest() found no room for, by its path. No file lies there.
std::map<fs::path, std::string> without_room;

bool write(const fs::path& path, const std::string& content) {
    remember(path);
    if (path.empty() || !engine::replace_file(path, content)) return false;
    without_room.erase(path);
    return true;
}

bool remove_file(const fs::path& path) {
    remember(path);
    std::error_code failed;
    return without_room.erase(path) > 0 || (is_file(path) && fs::remove(path, failed));
}

std::vector<std::string> files_in(const std::string& folder) {
    std::vector<std::string> names;
    std::error_code failed;
    for (fs::directory_iterator entry(folder, failed), end; !failed && entry != end; entry.increment(failed))
        if (is_file(entry->path())) names.push_back(entry->path().filename().string());
    for (const auto& [path, content] : without_room)
        if (path.parent_path() == folder) names.push_back(path.filename().string());
    std::sort(names.begin(), names.end());
    return names;
}

}  // namespace

std::string _Read_From_Disk(const std::string& key_text) {
    const Key key(key_text);
    if (key.is_credential()) return credentials->read(key.name);
    if (const auto held = without_room.find(key.path()); held != without_room.end()) return held->second;
    return content_of(key.path());
}

bool _Save_To_Disk(const std::string& key_text, const Value& value) {
    const Key key(key_text);
    return key.is_credential() ? credentials->write(key.name, value) : write(key.writable_path(), value);
}

void keep_latest(const std::string& key_text, const Value& value) {
    if (_Save_To_Disk(key_text, value)) return;
    _Delete_File(key_text);  // which may just make the room
    const fs::path path = Key(key_text).writable_path();
    if (!path.empty() && !write(path, value)) without_room[path] = value.text();
}

bool _Append_To_Disk(const std::string& key_text, const std::string& text) {
    const Key key(key_text);
    if (key.is_credential()) return credentials->write(key.name, credentials->read(key.name) + text);
    const fs::path path = key.writable_path();
    remember(path);
    return without_room.contains(path) ? write(path, without_room[path] + text)
                                       : !path.empty() && engine::append_to_file(path, text);
}

bool _Copy_File(const std::string& from, const std::string& to) {
    return _Exists(from) && _Save_To_Disk(to, _Read_From_Disk(from));
}

bool _Delete_File(const std::string& key_text) {
    const Key key(key_text);
    return key.is_credential() ? credentials->remove(key.name) : remove_file(key.writable_path());
}

bool move_to(const std::string& from, const std::string& to) {
    const fs::path source = Key(from).writable_path(), target = Key(to).writable_path();
    if (!is_file(source) || target.empty()) return _Copy_File(from, to) && _Delete_File(from);
    return source == target || engine::move_file(source, target);
}

Rows read_rows(const std::string& key) {
    Rows rows;
    for (const std::string& line : _String_to_Table(_Read_From_Disk(key), "\n")) {
        List row;
        for (const std::string& text : _String_to_Table(line, "|")) row.add(_Dec_base64(text));
        rows.add(std::move(row));
    }
    return rows;
}

bool save_rows(const std::string& key, const Rows& rows) {
    if (rows.empty()) return !_Exists(key) || _Delete_File(key);
    return _Save_To_Disk(key, text_of(rows));
}

KeptTogether::KeptTogether() : is_outer_(!before) {
    if (is_outer_) before.emplace();
}
KeptTogether::~KeptTogether() {
    if (!is_outer_) return;
    before.reset();
    _Delete_File(half_done);
}

bool _Exists(const std::string& key_text) {
    const Key key(key_text);
    return key.is_credential() ? credentials->exists(key.name)
                               : without_room.contains(key.path()) || is_file(key.path());
}

std::string resource_or(const std::string& own, const std::string& common) {
    return _Exists("$R_" + own) ? own : common;
}

double _File_Size(const std::string& key_text) {
    const Key key(key_text);
    if (key.is_credential() || without_room.contains(key.path())) return _Len(_Read_From_Disk(key_text));
    std::error_code failed;
    const auto size = is_file(key.path()) ? fs::file_size(key.path(), failed) : 0;
    return failed ? 0 : static_cast<double>(size);
}

std::string _Dir(const std::string& prefix, const std::string& filter) {
    std::string list;
    if (filter.empty()) return list;
    for (const std::string& name : files_in(Key(prefix).folder())) {
        if (name.find(filter) == std::string::npos || name.ends_with(engine::unfinished)) continue;
        list += (list.empty() ? "" : field_separator) + name;
    }
    return list;
}

void _Delete_All_Temporary_Files(int days) {
    const auto newest = fs::file_time_type::clock::now() - std::chrono::days(days);
    for (const std::string& name : files_in(device.temporary)) {
        const fs::path file = fs::path(device.temporary) / name;
        std::error_code unknown;
        if (days == 0 || fs::last_write_time(file, unknown) < newest) remove_file(file);
    }
}

void forget_documents(const List& kept) {
    for (const std::string& name : files_in(device.documents)) {
        const auto begins_name = [&](const std::string& start) { return name.starts_with(start); };
        if (std::none_of(kept.begin(), kept.end(), begins_name))
            remove_file(fs::path(device.documents) / name);
    }
    for (const char* secret : {"User_Login", "Pwd_Login", "resp_login.dat"}) credentials->remove(secret);
}

void delete_folder(const std::string& name) {
    if (name.empty()) return;
    const fs::path folder = fs::path(device.documents) / name;
    std::error_code ignored;
    fs::remove_all(folder, ignored);
    std::erase_if(without_room, [&](const auto& held) { return held.first.parent_path() == folder; });
}

std::pair<std::string, std::string> _Separate_Folder(const std::string& key_text) {
    const Key key(key_text);
    if (!key.names_a_file()) return {};
    return {key.folder(), key.name};
}

std::string disk_path(const std::string& key_text) { return Key(key_text).path().string(); }

void _Set_Device_Folders(const DeviceFolders& folders) {
    device = folders;
    std::error_code ignored;
    for (const std::string& folder : {folders.documents, folders.temporary})
        if (!folder.empty()) fs::create_directories(folder, ignored);
    put_back_what_is_half_done();
}

void set_credential_store(std::unique_ptr<CredentialStore> store) { credentials = std::move(store); }

}  // namespace app

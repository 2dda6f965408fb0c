#include "engine/zip.h"

#include <sys/stat.h>
#include <zip.h>
#include <QtCore/QThreadPool>
#include <algorithm>
#include <array>
#include <filesystem>
#include <fstream>

#include "engine/clock.h"

namespace engine {
namespace {

namespace fs = std::filesystem;
using Archive = std::unique_ptr<zip_t, decltype(&zip_discard)>;
using Entry = std::unique_ptr<zip_file_t, decltype(&zip_fclose)>;

bool is_link(zip_t* archive, zip_uint64_t index) {
    zip_uint8_t system = 0;
    zip_uint32_t attributes = 0;
    zip_file_get_external_attributes(archive, index, 0, &system, &attributes);
    return system == ZIP_OPSYS_UNIX && S_ISLNK(attributes >> 16);
}

bool leaves_folder(const std::string& name) {
    std::string path = name;
    std::replace(path.begin(), path.end(), '\\', '/');
    const bool has_drive = path.size() > 1 && path[1] == ':';
    const fs::path parts(path);
    return path.empty() || has_drive || parts.is_absolute() ||
           std::find(parts.begin(), parts.end(), "..") != parts.end();
}

bool extract(zip_t* archive, zip_uint64_t index, const fs::path& target) {
    const Entry entry(zip_fopen_index(archive, index, 0), zip_fclose);
    if (!entry) return false;
    std::error_code ignored;
    fs::create_directories(target.parent_path(), ignored);
    std::ofstream out(target, std::ios::binary);
    std::array<char, 65536> part;
    zip_int64_t count = 0;
    while ((count = zip_fread(entry.get(), part.data(), part.size())) > 0) out.write(part.data(), count);
    out.close();
    return count == 0 && out.good();  // the end of an entry also checks its sum
}

bool move_file(const fs::path& from, const fs::path& to) {
    std::error_code error;
    fs::create_directories(to.parent_path(), error);
    fs::rename(from, to, error);
    return !error;
}

Unzipped unpack(const std::string& file, const fs::path& folder) {
    const Archive archive(zip_open(file.c_str(), ZIP_RDONLY, nullptr), zip_discard);
    if (!archive) return {"The archive cannot be read", {}};
    const auto count = zip_uint64_t(zip_get_num_entries(archive.get(), 0));
    std::vector<std::string> names;
    for (zip_uint64_t i = 0; i < count; ++i) {
        const char* name = zip_get_name(archive.get(), i, 0);
        if (!name || leaves_folder(name) || is_link(archive.get(), i)) return {"The archive is not safe", {}};
        names.emplace_back(name);
    }
    // What the folder holds is replaced only once the whole archive has proved sound.
    const fs::path whole = folder / ".unpacked";
    std::error_code ignored;
    fs::remove_all(whole, ignored);  // the app may have been ended amid the last archive
    Unzipped result;
    for (zip_uint64_t i = 0; i < count && result.error.empty(); ++i) {
        if (names[i].back() == '/') continue;  // a folder comes with its files
        result.entries.push_back(names[i]);
        if (!extract(archive.get(), i, whole / names[i])) result = {"The archive is damaged", {}};
    }
    for (const std::string& name : result.entries) {
        if (!move_file(whole / name, folder / name)) result.error = "The files cannot be written";
    }
    fs::remove_all(whole, ignored);
    return result;
}

}  // namespace

void unzip(const std::string& archive, const std::string& folder, std::function<void(const Unzipped&)> done) {
    QThreadPool::globalInstance()->start([=] {
        const Unzipped result = unpack(archive, folder);
        post([=] { done(result); });
    });
}

}  // namespace engine

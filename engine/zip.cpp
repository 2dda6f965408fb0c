/*
 * Unpacks a zip archive on a pool thread and hands the outcome back through post(). One open
 * handle is walked twice. The first walk reads the entries' headers and refuses the archive for a
 * link, a path out of the folder or too large a sum, before anything is written. The second
 * extracts into a scratch folder, whose files move to their final place once all of them have come
 * out whole. Both walks must go up from entry 0 without a gap, because the handle keeps the
 * position.
 */
#include "engine/zip.h"

#include <sys/stat.h>
#include <unzip.h>
#include <QtCore/QThreadPool>
#include <algorithm>
#include <array>
#include <cstdint>
#include <filesystem>

#include "engine/clock.h"
#include "engine/files.h"

namespace engine {
namespace {

namespace fs = std::filesystem;
using Archive = std::unique_ptr<void, decltype(&unzClose)>;

// Entries come in their order only.
bool go_to(unzFile archive, uint64_t index) {
    // An index above 0 just means "one further", so a caller that skipped a number would read the
    // wrong entry.
    return (index == 0 ? unzGoToFirstFile(archive) : unzGoToNextFile(archive)) == UNZ_OK;
}

struct Entry {
    std::string name;
    uint64_t size = 0;
    bool is_link = false;
};

Entry entry(unzFile archive) {
    constexpr uLong made_on_unix = 3;
    unz_file_info64 info{};
    // The first call gives the length of the name, the second fills a string of that length.
    unzGetCurrentFileInfo64(archive, &info, nullptr, 0, nullptr, 0, nullptr, 0);
    std::string name(info.size_filename, '\0');
    unzGetCurrentFileInfo64(archive, nullptr, name.data(), info.size_filename, nullptr, 0, nullptr, 0);
    // The high byte of the version names the system that made the entry. On Unix the upper 16 bits
    // of the attributes are the file mode: 0xA1FF0000 gives 0xA1FF, a link.
    return {name, info.uncompressed_size,
            info.version >> 8 == made_on_unix && S_ISLNK(info.external_fa >> 16)};
}

// Backslashes count as separators, so `a\..\b` is refused like `a/../b`, while `a..b` passes.
// Empty names are refused too, which unpack() relies on when it looks at the last character.
bool leaves_folder(const std::string& name) {
    std::string path = name;
    std::replace(path.begin(), path.end(), '\\', '/');
    const bool has_drive = path.size() > 1 && path[1] == ':';
    const fs::path parts(path);
    return path.empty() || has_drive || parts.is_absolute() ||
           std::find(parts.begin(), parts.end(), "..") != parts.end();
}

// A small archive can say that it holds terabytes. The map pack of a large city has a tenth of this.
constexpr uint64_t most = 1'000'000'000;

// If the free space can't be read, `available` is the largest number there is, and the limit is
// `most`.
uint64_t room_beside(const fs::path& archive) {
    std::error_code ignored;
    return std::min<uint64_t>(most, fs::space(archive, ignored).available);
}

const Unzipped damaged{"The archive is damaged"}, without_room{"The device is full", true};

// Without an error when the file is there.
Unzipped extract(unzFile archive, const fs::path& target) {
    if (unzOpenCurrentFile(archive) != UNZ_OK) return damaged;
    NewFile out(target);
    std::array<char, 65536> part;
    int count = 0;
    while ((count = unzReadCurrentFile(archive, part.data(), part.size())) > 0)
        out.write({part.data(), size_t(count)});
    // The position must be read before the entry is closed. Closing reports a wrong checksum, and
    // a count below 0 means that reading failed.
    const bool is_whole = unztell64(archive) == entry(archive).size;
    const bool is_sound = unzCloseCurrentFile(archive) == UNZ_OK && count == 0 && is_whole;
    return !is_sound ? damaged : out.keep() ? Unzipped() : without_room;
}

Unzipped unpack(const std::string& file, const fs::path& folder) {
    const Archive archive(unzOpen64(file.c_str()), unzClose);
    unz_global_info64 all{};
    if (!archive || unzGetGlobalInfo64(archive.get(), &all) != UNZ_OK) return {"The archive cannot be read"};
    std::vector<std::string> names;
    const uint64_t all_room = room_beside(file);
    uint64_t room = all_room;
    for (uint64_t i = 0; i < all.number_entry; ++i) {
        if (!go_to(archive.get(), i)) return {"The archive cannot be read"};
        const Entry found = entry(archive.get());
        if (found.is_link || leaves_folder(found.name)) return {"The archive is not safe"};
        // Less room than `most` means that the device sets the limit. With 600 MB free, entries of
        // 400 and 300 MB fail at the second, as 200 MB are left: the device is full. With 5 GB
        // free the limit is `most`, and the archive is to blame.
        if (found.size > room) return all_room < most ? without_room : Unzipped{"The archive is too large"};
        room -= found.size;
        names.push_back(found.name);
    }
    // The contents of the folder are replaced only once the whole archive has proved sound.
    const fs::path whole = folder / ".unpacked";
    std::error_code ignored;
    fs::remove_all(whole, ignored);  // the app may have been ended amid the last archive
    Unzipped result;
    for (uint64_t i = 0; i < names.size() && result.error.empty(); ++i) {
        // The step comes before the test for a folder, so that skipped entries move the handle on
        // as well.
        const bool is_there = go_to(archive.get(), i);
        if (names[i].back() == '/') continue;  // a folder comes with its files
        const Unzipped entry = is_there ? extract(archive.get(), whole / names[i]) : damaged;
        // An error replaces the whole result, names included, so the loop below then has nothing
        // to move.
        entry.error.empty() ? result.entries.push_back(names[i]) : void(result = entry);
    }
    for (const std::string& name : result.entries) {
        if (!move_file(whole / name, folder / name)) result.error = "The files cannot be written";
    }
    fs::remove_all(whole, ignored);
    return result;
}

}  // namespace

void unzip(const std::string& archive, const std::string& folder, std::function<void(const Unzipped&)> done) {
    // The strings and `done` are copied, since the caller's may be gone when the thread gets to
    // them.
    QThreadPool::globalInstance()->start([=] {
        const Unzipped result = unpack(archive, folder);
        post([=] { done(result); });
    });
}

}  // namespace engine

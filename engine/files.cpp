/*
 * Writes go to a file beside the target, which takes the target's name by a rename only once each
 * step has succeeded. One flag gathers the failures of opening, writing, syncing and closing, so
 * callers need to look only at the answer of keep(). Appending works on the file itself and cuts
 * it back to its old size on failure.
 */
#include "engine/files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <utility>

namespace engine {

namespace fs = std::filesystem;

// write() may take only a part: of 100 bytes with 60 written, the next round offers the last 40.
// An interrupted call is repeated; a count of 0 ends the loop as a failure.
static bool write_all(int file, std::string_view bytes) {
    while (!bytes.empty()) {
        const ssize_t count = ::write(file, bytes.data(), bytes.size());
        if (count < 0 && errno == EINTR) continue;
        if (count <= 0) return false;
        bytes.remove_prefix(size_t(count));
    }
    return true;
}

NewFile::NewFile(std::string path, Readers readers, const std::string& mark)
    : path_(std::move(path)), unfinished_(path_ + mark + std::string(unfinished)), readers_(readers) {
    std::error_code ignored;
    fs::create_directories(fs::path(path_).parent_path(), ignored);
    const mode_t rights = readers == Readers::owner ? 0600 : 0666;
    file_ = ::open(unfinished_.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, rights);
    is_whole_ = file_ >= 0;
    // The rights given to open() count only for a file it creates; a leftover of the same name
    // would keep its old ones.
    if (readers == Readers::owner && is_whole_) is_whole_ = ::fchmod(file_, rights) == 0;
}

NewFile::~NewFile() {
    if (file_ < 0) return;
    close();
    ::unlink(unfinished_.c_str());
}

// After one failure the later parts are skipped, so a gap in the middle can't be kept.
void NewFile::write(std::string_view part) { is_whole_ = is_whole_ && write_all(file_, part); }

void NewFile::close() {
    // The handle is given up even when closing fails, so the destructor never closes it twice.
    if (::close(std::exchange(file_, -1)) != 0) is_whole_ = false;
}

bool NewFile::keep() {
    if (file_ < 0) return false;
    // Secrets are few, and a phone whose battery dies now must not sign its user out.
    if (readers_ == Readers::owner && is_whole_) is_whole_ = ::fsync(file_) == 0;
    close();
    if (is_whole_ && std::rename(unfinished_.c_str(), path_.c_str()) == 0) return true;
    ::unlink(unfinished_.c_str());
    return false;
}

bool replace_file(const std::string& path, std::string_view content, Readers readers) {
    NewFile file(path, readers);
    file.write(content);
    return file.keep();
}

bool append_to_file(const std::string& path, std::string_view text) {
    std::error_code missing;
    const auto size = fs::file_size(path, missing);
    if (missing) return replace_file(path, text);
    const int file = ::open(path.c_str(), O_WRONLY | O_APPEND | O_CLOEXEC);
    if (file < 0) return false;
    const bool is_written = write_all(file, text), is_closed = ::close(file) == 0;
    if (is_written && is_closed) return true;
    std::error_code ignored;
    // If 20 of 50 bytes reached a file of 100, this takes it back to 100.
    fs::resize_file(path, size, ignored);
    return false;
}

bool copy_file(const std::string& from, const std::string& to) {
    std::ifstream source(from, std::ios::binary);
    if (!source) return false;
    const std::string content{std::istreambuf_iterator<char>(source), {}};
    return !source.bad() && replace_file(to, content);
}

bool move_file(const std::string& from, const std::string& to) {
    std::error_code error;
    fs::create_directories(fs::path(to).parent_path(), error);
    fs::rename(from, to, error);
    // A rename can't cross file systems. Only then is the content copied, and the source goes once
    // the copy stands.
    if (error != std::errc::cross_device_link) return !error;
    if (!copy_file(from, to)) return false;
    fs::remove(from, error);
    return true;
}

}  // namespace engine

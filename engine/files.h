#pragma once
#include <string>
#include <string_view>

namespace engine {

// The one way to write files. What a file held stays until the new content is whole on the device: neither a
// full device nor an app that ends midway loses anything. Missing folders are made. Each call answers whether
// it is done.
enum class Readers { anybody, owner };
bool replace_file(const std::string& path, std::string_view content, Readers = Readers::anybody);
bool append_to_file(const std::string& path, std::string_view text);
bool copy_file(const std::string& from, const std::string& to);
bool move_file(const std::string& from, const std::string& to);  // needs no room

// The same for a content that comes in parts.
class NewFile {
  public:
    // Where several are written for one path at a time, each has a mark of its own.
    explicit NewFile(std::string path, Readers = Readers::anybody, const std::string& mark = "");
    ~NewFile();  // without keep() there is no new file
    NewFile(const NewFile&) = delete;

    void write(std::string_view part);
    int handle() const { return file_; }  // for a library that writes by itself
    bool keep();                          // false when any part is missing

  private:
    void close();

    std::string path_, unfinished_;
    Readers readers_;
    int file_ = -1;
    bool is_whole_ = false;
};

inline constexpr std::string_view unfinished = ".unfinished";  // ends the name of a file until then

}  // namespace engine

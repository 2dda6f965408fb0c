// Pictures, recordings and receipts: everything that the app uploads or downloads by name.
#include <algorithm>
#include <cctype>
#include <filesystem>
#include <fstream>

#include "server/codec.h"
#include "server/database.h"
#include "server/disk.h"
#include "server/html.h"
#include "server/listener.h"
#include "server/web.h"

namespace server {

namespace fs = std::filesystem;

namespace {

constexpr std::string_view unfinished = ".upload-";

fs::path images_folder() { return fs::path(options().data_folder) / "users_image"; }

// Letters, digits, "_", "-" and one dot inside: a name that can't lead out of its folder.
bool is_bare_name(std::string_view name) {
    if (name.size() < 3 || name.size() > 200 || name.front() == '.' || name.back() == '.') return false;
    if (std::count(name.begin(), name.end(), '.') != 1) return false;
    return std::all_of(name.begin(), name.end(), [](unsigned char c) {
        return c < 128 && (std::isalnum(c) || c == '_' || c == '-' || c == '.');
    });
}

// Where a file of that name is, or will be. The app writes some names in another letter case than it reads.
fs::path place_of(const std::string& name) {
    fs::path exact = images_folder() / name;
    std::error_code ignored;
    if (fs::exists(exact, ignored)) return exact;
    for (const auto& entry : fs::directory_iterator(images_folder(), ignored))
        if (same_without_case(entry.path().filename().string(), name)) return entry.path();
    return exact;
}

// A file that becomes visible under its name only when all of it has been written.
class NewFile {
  public:
    NewFile()
        : path_(images_folder() / (std::string(unfinished) + random_token())),
          stream_(path_, std::ios::binary) {}
    ~NewFile() {
        std::error_code ignored;
        fs::remove(path_, ignored);
    }
    NewFile(const NewFile&) = delete;
    NewFile& operator=(const NewFile&) = delete;

    void write(const std::string& bytes) {
        stream_.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    }
    bool close() {
        stream_.close();
        return !stream_.fail();
    }
    bool keep_as(const std::string& name) {
        std::error_code failure;
        fs::rename(path_, place_of(name), failure);
        return !failure;
    }

  private:
    fs::path path_;
    std::ofstream stream_;
};

// "Receipt_<code>.txt" gives the code, every other name "".
std::string receipt_code(const std::string& name) {
    constexpr std::string_view start = "Receipt_", end = ".txt";
    if (!name.starts_with(start) || !name.ends_with(end)) return "";
    return name.substr(start.size(), name.size() - start.size() - end.size());
}

// A receipt file holds two wordings: the customer's language, then the one that it was translated from.
void keep_receipt(const std::string& code, const std::string& receipt) {
    constexpr std::string_view cut = "~~~~~~~~~~|~~~~~~~~~~";
    size_t at = receipt.find(cut);
    std::string text = receipt.substr(0, at);
    std::string base = at == std::string::npos ? text : receipt.substr(at + cut.size());
    Database::local().run(
        "INSERT INTO Receipts (CODE,TEXT_VERSION,BASE_VERSION) VALUES (?,?,?) ON CONFLICT (CODE) "
        "DO UPDATE SET TEXT_VERSION=excluded.TEXT_VERSION,BASE_VERSION=excluded.BASE_VERSION",
        {code, text, base});
}

void upload(const Request& request, Response& response) {
    std::string name = request.get_header_value("filename");
    if (parameter(request, "Cmp_FolderUpload") != "users_image" || !is_bare_name(name))
        return answer_error(response, 400);
    NewFile file;
    file.write(request.body);
    if (!file.close()) return answer_error(response, 507);
    std::string code = receipt_code(name);
    if (!code.empty()) keep_receipt(code, request.body);
    if (!file.keep_as(name)) return answer_error(response, 500);
    answer_text(response, "OK");
}

const char* content_type(const std::string& name) {
    std::string ending = fs::path(name).extension().string();
    if (same_without_case(ending, ".jpg")) return "image/jpeg";
    if (same_without_case(ending, ".png")) return "image/png";
    if (same_without_case(ending, ".mp3")) return "audio/mpeg";
    if (same_without_case(ending, ".wav")) return "audio/wav";
    return "application/octet-stream";
}

void download(const Request& request, Response& response) {
    std::string name = request.matches[1];
    auto content = is_bare_name(name) ? read_file(place_of(name)) : std::nullopt;
    if (!content)
        return answer_page(response, "Not found", "<main class=narrow><h1>Not found</h1></main>", 404);
    response.set_header("Cache-Control", "no-store");
    response.set_header("X-Content-Type-Options", "nosniff");
    response.set_content(std::move(*content), content_type(name));
}

// Recordings arrive as sound in RIFF form, whatever their ending says; players go by the ending ".wav".
bool is_wave(const std::string& sound) {
    return sound.size() >= 44 && sound.starts_with("RIFF") && sound.compare(8, 4, "WAVE") == 0;
}

void convert_recording(const Request& request, Response& response) {
    std::string source = parameter(request, "Param1"), target = parameter(request, "Param2");
    std::replace(source.begin(), source.end(), '*', '.');
    std::replace(target.begin(), target.end(), '*', '.');
    bool acceptable = parameter(request, "Param0") == "users_image" && is_bare_name(source) &&
                      is_bare_name(target) && target.ends_with(".wav") &&
                      fs::path(source).stem() == fs::path(target).stem();
    if (!acceptable) return answer_error(response, 400);
    auto sound = read_file(place_of(source));
    if (!sound) return answer_error(response, 404);
    if (!is_wave(*sound)) return answer_error(response, 415);
    NewFile copy;
    copy.write(*sound);
    if (!copy.close() || !copy.keep_as(target)) return answer_error(response, 500);
    answer_text(response, "OK");
}

// An order copies its receipt when it is created; this catches up when the receipt came later.
void complete_receipt(const Request& request, Response& response) {
    Database::local().run(
        "UPDATE Orders SET RECEIPT_TEXT_VERSION=r.TEXT_VERSION,RECEIPT_BASE_VERSION=r.BASE_VERSION "
        "FROM Receipts r WHERE r.CODE=? AND TEMPORARY_TRANSACTION_CODE=r.CODE AND RECEIPT_TEXT_VERSION=''",
        {parameter(request, "temp_code")});
    answer_text(response, "OK");
}

void prepare_folder() {
    fs::create_directories(images_folder());
    for (const auto& entry : fs::directory_iterator(images_folder()))  // left by a server that was killed
        if (entry.path().filename().string().starts_with(unfinished)) fs::remove(entry.path());
}

}  // namespace

void add_file_routes(Listener& server) {
    prepare_folder();
    server.put(R"(/[Uu][Pp][Ll][Oo][Aa][Dd]_[Dd][Ee][Dd][Aa][Zz][Oo][Zz][Ee][Vv][Ee]\.[Pp][Hh][Pp])", upload);
    server.get(R"(/users_image/(.+))", download);
    server.get(R"(/Execute_Audio_Converter\.asp)", convert_recording);
    server.get("/DecBase64", complete_receipt);
}

}  // namespace server

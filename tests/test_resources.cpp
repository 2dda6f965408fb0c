#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <regex>

namespace fs = std::filesystem;

namespace {

const fs::path build_folder = fs::read_symlink("/proc/self/exe").parent_path().parent_path();
// The compiler may have been given this file's path from the build folder on.
const fs::path project = fs::weakly_canonical(build_folder / __FILE__).parent_path().parent_path();

std::string text_of(const fs::path& file) {
    std::ifstream stream(file);
    return {std::istreambuf_iterator<char>(stream), {}};
}

}  // namespace

// A misspelt name would show as an empty picture or stay silent, and nobody would be told.
TEST(Resources, EveryPictureAndSoundThatTheCodeNamesIsThere) {
    const std::regex name(R"re("(?:\$R_([\w][^"]*)|([A-Z]\w*/[^"]+))(\.(?:png|jpg|mp3))")re");
    int files = 0;
    for (const char* room : {"app", "screens"}) {
        if (!fs::exists(project / room)) continue;
        for (const auto& entry : fs::recursive_directory_iterator(project / room)) {
            if (entry.path().extension() != ".cpp" && entry.path().extension() != ".h") continue;
            ++files;
            const std::string text = text_of(entry.path());
            for (std::sregex_iterator found(text.begin(), text.end(), name), end; found != end; ++found) {
                const std::string file = (*found)[1].str() + (*found)[2].str() + (*found)[3].str();
                EXPECT_TRUE(fs::exists(build_folder / "resources" / file))
                    << entry.path().string() << " names \"" << file << "\", which resources/ doesn't make";
            }
        }
    }
    EXPECT_GT(files, 0) << "no code found below " << project;
}

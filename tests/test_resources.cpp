#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <regex>

#include "build_paths.h"

namespace fs = std::filesystem;

namespace {

std::string text_of(const fs::path& file) {
    std::ifstream stream(file);
    return {std::istreambuf_iterator<char>(stream), {}};
}

}  // namespace

// The app shows another icon where one is missing, so nobody would see it.
TEST(Resources, EveryKindOfStoreHasItsIcon) {
    for (const char* kind : {"food", "health", "shops"})
        EXPECT_TRUE(fs::exists(fs::path(RESOURCES_FOLDER) / "Portal" / (std::string(kind) + ".png"))) << kind;
}

// A misspelt name would show as an empty picture or stay silent, and nobody would be told.
TEST(Resources, EveryPictureAndSoundThatTheCodeNamesIsThere) {
    const std::regex name(R"re("(?:\$R_([\w][^"]*)|([A-Z]\w*/[^"]+))(\.(?:png|jpg|mp3))")re");
    for (const char* room : {SOURCE_FOLDER "/app", SOURCE_FOLDER "/screens"}) {
        for (const auto& entry : fs::recursive_directory_iterator(room)) {
            if (entry.path().extension() != ".cpp" && entry.path().extension() != ".h") continue;
            const std::string text = text_of(entry.path());
            for (std::sregex_iterator found(text.begin(), text.end(), name), end; found != end; ++found) {
                const std::string file = (*found)[1].str() + (*found)[2].str() + (*found)[3].str();
                EXPECT_TRUE(fs::exists(fs::path(RESOURCES_FOLDER) / file))
                    << entry.path().string() << " names \"" << file << "\", which resources/ doesn't make";
            }
        }
    }
}

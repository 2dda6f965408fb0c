// The rooms of the code: each uses only what lies below it.
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <regex>

namespace {

namespace fs = std::filesystem;

// From the bottom to the top. What lies in no room of app/ joins them all.
const std::vector<std::string> rooms = {"engine",           "app/Dictionaries", "app/values",
                                        "app/display",      "app/platform",     "screens/maps",
                                        "screens/wallet",   "screens/store",    "screens/ride",
                                        "screens/orders",   "screens/friends",  "screens/chat",
                                        "screens/trip",     "screens/games",    "screens/account",
                                        "screens/business", "screens/home",     "app"};

size_t room_of(const std::string& path) {
    size_t room = rooms.size();
    for (size_t i = 0; i < rooms.size(); ++i)
        if (path.starts_with(rooms[i] + "/") &&
            (room == rooms.size() || rooms[i].size() > rooms[room].size()))
            room = i;
    return room;
}

}  // namespace

TEST(Rooms, UseOnlyWhatLiesBelowThem) {
    const std::regex include(R"re(^#include ["<]([^">]+)[">])re");
    const fs::path source = SOURCE_FOLDER;
    int files = 0;
    for (const char* top : {"engine", "app", "screens"})
        for (const auto& entry : fs::recursive_directory_iterator(source / top)) {
            const std::string file = fs::relative(entry.path(), source).string();
            const auto ending = entry.path().extension();
            if (ending != ".cpp" && ending != ".h") continue;
            ++files;
            std::ifstream text(entry.path());
            std::smatch match;
            for (std::string line; std::getline(text, line);) {
                if (!std::regex_search(line, match, include)) continue;
                const std::string used = match[1];
                const size_t room = room_of(used);
                EXPECT_TRUE(room == rooms.size() || room <= room_of(file)) << file << " uses " << used;
                const bool is_qt = used.starts_with("Qt") || used.starts_with("Q");
                EXPECT_TRUE(!is_qt || (file.starts_with("engine/") &&
                                       (ending == ".cpp" || file.starts_with("engine/inside/"))))
                    << file << " shows " << used;
            }
        }
    EXPECT_GT(files, 100);
}

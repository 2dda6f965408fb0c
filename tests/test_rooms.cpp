// What holds in all of the code: each room uses only what lies below it, and money has one format.
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <functional>
#include <map>
#include <regex>
#include <set>

#include "build_paths.h"

namespace {

namespace fs = std::filesystem;

// From the bottom to the top. What lies in no room of app/ joins them all.
const std::vector<std::string> rooms = {"engine",           "app/Dictionaries", "app/values",
                                        "app/display",      "app/platform",     "screens/maps",
                                        "screens/wallet",   "screens/store",    "screens/ride",
                                        "screens/orders",   "screens/friends",  "screens/chat",
                                        "screens/trip",     "screens/games",    "screens/account",
                                        "screens/business", "screens/home",     "app"};

// Gives the index of the room with the longest matching folder name, or rooms.size() if none
// matches. "app/values/record.h" matches both "app/values" (2) and "app" (17), and the longer name
// wins, so it gets 2. A file directly in app/ gets 17, and "gtest/gtest.h" gets 18.
size_t room_of(const std::string& path) {
    size_t room = rooms.size();
    for (size_t i = 0; i < rooms.size(); ++i)
        if (path.starts_with(rooms[i] + "/") &&
            (room == rooms.size() || rooms[i].size() > rooms[room].size()))
            room = i;
    return room;
}

// Calls look_at for each line of the .cpp and .h files below the given folders, with the path
// relative to the source folder. The default folders leave out tests, because the patterns in this
// file would match the very lines that define them.
void for_each_line(const std::function<void(const std::string& file, const std::string& line)>& look_at,
                   const std::vector<const char*>& tops = {"engine", "app", "screens"}) {
    const fs::path source = SOURCE_FOLDER;
    int files = 0;
    for (const char* top : tops)
        for (const auto& entry : fs::recursive_directory_iterator(source / top)) {
            const std::string file = fs::relative(entry.path(), source).string();
            if (!file.ends_with(".cpp") && !file.ends_with(".h")) continue;
            ++files;
            std::ifstream text(entry.path());
            for (std::string line; std::getline(text, line);) look_at(file, line);
        }
    // Without this a rule would pass when the walk found hardly any files to look at.
    EXPECT_GT(files, 100);
}

}  // namespace

TEST(Rules, RoomsUseOnlyWhatLiesBelowThem) {
    const std::regex include(R"re(^#include ["<]([^">]+)[">])re");
    for_each_line([&](const std::string& file, const std::string& line) {
        std::smatch match;
        if (!std::regex_search(line, match, include)) return;
        const std::string used = match[1];
        const size_t room = room_of(used);
        // A header outside all rooms passes, and so does one from the file's own room.
        // screens/store (7) may use app/values (2) but not screens/ride (8). A file that lies in
        // no room counts as 18 and may use them all.
        EXPECT_TRUE(room == rooms.size() || room <= room_of(file)) << file << " uses " << used;
        const bool is_qt = used.starts_with("Qt") || used.starts_with("Q");
        // Qt may appear in the .cpp files of engine/ and in headers below engine/inside/. A Qt
        // include in another header of engine/ would reach the rooms that include it.
        EXPECT_TRUE(!is_qt || (file.starts_with("engine/") &&
                               (file.ends_with(".cpp") || file.starts_with("engine/inside/"))))
            << file << " shows " << used;
        const bool is_private = used.find("/private/") != used.npos || used.starts_with("qpa/");
        EXPECT_TRUE(!is_private || file == "engine/inside/qt_private.h") << file << " uses " << used;
    });
}

// On this machine another header may bring them along, and on one with a newer compiler not.
TEST(Rules, FilesIncludeTheStandardHeadersThatOthersBringByChance) {
    // Maps each header to the names that call for it. The algorithms count only with std:: in
    // front and a parenthesis behind, so a method called find doesn't ask for <algorithm>.
    const std::map<std::string, std::regex> names = {
        {"algorithm",
         std::regex(R"(\bstd::(\w+_of|find_if|find|search|clamp|(stable_)?sort|count(_if)?|copy_if|)"
                    R"(transform|reverse|replace|remove(_if)?|unique|(min|max)_element|)"
                    R"((upper|lower)_bound)\()")},
        {"cstdint", std::regex(R"(\bu?int(8|16|32|64)_t\b)")}};
    // The second pattern cuts comments and quoted strings out of a line, so that a name mentioned
    // there isn't taken for a use. A // within a string goes with the string, because the match
    // begins at its opening quote.
    const std::regex include(R"(^#include <(\w+)>)"), text(R"(//.*|"([^"\\]|\\.)*")");
    std::map<std::string, std::set<std::string>> included, used;
    for_each_line(
        [&](const std::string& file, const std::string& line) {
            std::smatch match;
            if (std::regex_search(line, match, include)) included[file].insert(match[1]);
            const std::string code = std::regex_replace(line, text, "");
            for (const auto& [header, name] : names)
                if (std::regex_search(code, name)) used[file].insert(header);
        },
        {"engine", "app", "screens", "server", "tests", "bench", "tools"});
    // The comparison waits until all files are read, since a .cpp may come before the header that
    // includes for it.
    for (const auto& [file, headers] : used)
        for (const std::string& header : headers) {
            // "engine/files.cpp" may rely on what "engine/files.h" includes, but on no other
            // header.
            const std::string own = file.substr(0, file.rfind('.')) + ".h";
            EXPECT_TRUE(included[file].contains(header) || included[own].contains(header))
                << file << " needs <" << header << ">";
        }
}

// The next user of the phone would read the words of the last one.
static std::set<std::string> texts_that_outlive_their_user(const std::string& file) {
    // Matches a declaration that starts its line, or a static one indented by four spaces, whose
    // type is a text, a record or a standard container of them. Other indented lines, such as
    // plain locals and members, don't match, nor does a line that starts with const. From
    // "std::string a, b;" it takes both names. An initial value may not contain a parenthesis or
    // semicolon, and "// stays: " after the semicolon exempts the line.
    const std::regex kept(
        R"(^(?:    static |static |inline )?)"
        R"((?:std::\w+<[^(]*(?:string|Place|Record|Value)\b[^(]*>|std::string|Record|List|Value|Place|Array<\w+>) )"
        R"((\w+(?:, \w+)*)(?: = [^;(]*)?;(?!.*// stays: ))"),
        name(R"(\w+)");
    const auto add_names = [&](const std::string& text, std::set<std::string>& names) {
        for (std::sregex_iterator at(text.begin(), text.end(), name), end; at != end; ++at)
            names.insert(at->str());
    };
    std::set<std::string> texts, forgotten;
    bool is_forgotten = false;
    std::ifstream source(SOURCE_FOLDER "/" + file);
    for (std::string line; std::getline(source, line);) {
        // Collects the words from a line with " OfUser " up to the first one that ends in "};".
        // The names are added before that end is checked, so an OfUser written on a single line
        // counts too.
        is_forgotten |= line.find(" OfUser ") != line.npos;
        if (is_forgotten) add_names(line, forgotten);
        if (line.ends_with("};")) is_forgotten = false;
        std::smatch match;
        if (std::regex_search(line, match, kept)) add_names(match[1], texts);
    }
    // Subtracted only at the end, so the OfUser may stand above or below the variables it names.
    std::erase_if(texts, [&](const std::string& each) { return forgotten.count(each) > 0; });
    return texts;
}

TEST(Rules, TextsThatScreensKeepGoWithTheirUser) {
    std::set<std::string> files;
    for_each_line([&](const std::string& file, const std::string&) { files.insert(file); });
    for (const std::string& file : files)
        for (const std::string& text :
             file.starts_with("screens/") ? texts_that_outlive_their_user(file) : std::set<std::string>())
            ADD_FAILURE() << file << ": " << text
                          << " outlives its user. Name it in an OfUser (app/values/of_user.h), or say in its "
                             "line why it may: \"// stays: ...\"";
    // Tries the search itself on a sample: it must report last_deleted and nothing else. Otherwise
    // a pattern that no longer matched would let every screen pass.
    EXPECT_EQ(texts_that_outlive_their_user("tests/careless_screen.cpp"),
              std::set<std::string>{"last_deleted"});
}

TEST(Rules, FilesAreWrittenInOnePlace) {
    // The whole line is searched, so these words count even in a comment. fs::copy also catches
    // longer names such as fs::copy_file.
    const std::regex writer(R"re(ofstream|QSaveFile|QFile::copy|fopen\(|fs::copy|filesystem::copy)re");
    for_each_line([&](const std::string& file, const std::string& line) {
        EXPECT_FALSE(std::regex_search(line, writer))
            << file << " may lose what it writes on a full device, use engine/files.h:\n"
            << line;
    });
}

// Another thread that reads it at the same time can crash.
TEST(Rules, EnvironmentIsWrittenOnlyAtTheStart) {
    const std::regex writer(R"re(\b(q?putenv|q?unsetenv|setenv)\()re");
    for_each_line([&](const std::string& file, const std::string& line) {
        EXPECT_TRUE(file == "engine/window.cpp" || !std::regex_search(line, writer))
            << file << " writes into the environment, see start() in engine/window.cpp:\n"
            << line;
    });
}

TEST(Rules, MoneyIsWrittenByOneFunction) {
    // Finds a dollar sign at the edge of a string that is joined with +, as in "$" + total or
    // total + " $".
    const std::regex sign_beside_amount(R"re(\$ ?"\)*\s*\+|\+\s*" ?\$)re");
    for_each_line([&](const std::string& file, const std::string& line) {
        // Exempts just the line where this function's definition begins, not the lines after it.
        const bool is_kept = line.starts_with("std::string amount_in_receipt(");
        EXPECT_TRUE(is_kept || !std::regex_search(line, sign_beside_amount))
            << file << " writes money by itself, use _Currency_Format:\n"
            << line;
    });
}

TEST(Rules, ScreensThatMoveAWalletGoByItsZone) {
    // Both sets are filled before they are compared, so the order of the two calls within a file
    // doesn't matter here.
    std::set<std::string> movers, careful;
    for_each_line([&](const std::string& file, const std::string& line) {
        if (!file.ends_with("_screen.cpp")) return;
        if (line.find(R"("GeoF", _Current_UserPay_Geofence)") != line.npos) movers.insert(file);
        if (line.find("use_settings_of_wallet()") != line.npos) careful.insert(file);
    });
    // If the text searched for above were ever reworded in the screens, movers would become empty
    // and the loop below would check nothing.
    EXPECT_GT(movers.size(), 3u);
    for (const std::string& file : movers)
        EXPECT_TRUE(careful.contains(file))
            << file << " takes currency, fees and limits of where its user is: say use_settings_of_wallet() "
            << "at the beginning of each visit";
}

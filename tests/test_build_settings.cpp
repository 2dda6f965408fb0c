/*
 * Checks which server addresses may carry secrets, and then runs the settings script of the build
 * with CMake on made-up brands. Each Release test gets a folder of its own; complaint() writes the
 * settings there, runs the script and returns its output, and the header that the script writes
 * beside them can be read line by line. Faulty settings are derived from one complete set, so what
 * is wrong with them is known exactly.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <iterator>

#include "app/values/build_settings.h"
#include "build_paths.h"

using namespace app;

namespace {

TEST(BuildSettings, ReachNobodyElseInClearText) {
    for (const char* address : {"", "https://api.quorvia.test", "http://127.0.0.1:8750", "http://localhost",
                                "http://zelt2.localhost:8750"})
        EXPECT_TRUE(build::keeps_secrets(address)) << address;
    // Near misses: a name that only begins with the loopback address, one with .localhost in its
    // path, capitals in the scheme, and no scheme at all. Finding a familiar piece of text in the
    // address is therefore not enough.
    for (const char* address : {"http://api.quorvia.test", "http://127.0.0.1.quorvia.test",
                                "HTTP://localhost", "http://quorvia.test/.localhost", "api.quorvia.test"})
        EXPECT_FALSE(build::keeps_secrets(address)) << address;
}

class Release : public testing::Test {
  protected:
    void SetUp() override {
        folder = (std::filesystem::temp_directory_path() / "release_XXXXXX").string();
        ASSERT_TRUE(mkdtemp(folder.data()));
    }
    void TearDown() override { std::filesystem::remove_all(folder); }

    // What the build says of these settings: nothing when it takes them.
    std::string complaint(const std::string& settings) const {
        std::ofstream(folder + "/brand.settings") << settings;
        // 2>&1 joins the error stream, where CMake writes its errors; popen() reads only standard
        // output.
        const std::string command = "cmake -DSETTINGS=" + folder +
                                    "/brand.settings -DSETTINGS_HEADER=" + header() +
                                    " -P " SOURCE_FOLDER "/tools/settings.cmake 2>&1";
        FILE* program = popen(command.c_str(), "r");
        std::string text;
        // c stays an int, since a char could not tell EOF from a byte of 0xFF.
        for (int c = fgetc(program); c != EOF; c = fgetc(program)) text += static_cast<char>(c);
        pclose(program);
        return text;
    }
    std::string header() const { return folder + "/values.h"; }

    std::string folder;
};

std::string text_of(const std::string& file) {
    std::ifstream stream(file);
    return {std::istreambuf_iterator<char>(stream), {}};
}

// The password holds what CMake or C would otherwise interpret: a semicolon, quotes, ${}, a
// backslash and #.
constexpr char complete[] = R"(
BRAND = zelt2
PACKAGE = com.example.zelt2
VERSION = 157
SERVER = https://api.zelt2.test
QUORVIA_SERVER = https://api.quorvia.test
DIRECTIONS_SERVICE = https://ways.test
GEOCODING_SERVICE = https://places.test
TRANSLATION_SERVICE = https://words.test
MESSAGE_GATEWAY = https://messages.test
DIRECT_DEBIT_SERVICE = https://debit.test
DATABASE_PASSWORD = a;b "c" = ${d} \e[ #f
SCRIPT_KEY = 1
SCRIPT_STATEMENT_KEY_1 = 2
SCRIPT_STATEMENT_KEY_2 = 3
CHAT_KEY_1 = 4
CHAT_KEY_2 = 5
CARD_KEY_1 = 6
CARD_KEY_2 = 7
RECOVERY_KEY_1 = 8
RECOVERY_KEY_2 = 9
TICKET_KEY_1 = 10
TICKET_KEY_2 = 11
LEVEL_KEY_1 = 12
LEVEL_KEY_2 = 13
)";

TEST_F(Release, HasItsOwnValuesToTheLetter) {
    EXPECT_EQ(complaint(complete), "");
    const std::string values = text_of(header());
    for (const char* line :
         {R"(#define BUILD_DATABASE_PASSWORD "a;b \"c\" = ${d} \\e[ #f")",
          R"(#define BUILD_SERVER "https://api.zelt2.test")", R"(#define BUILD_RELEASE "64")",
          R"(#define BUILD_DEMO_USER_X "")", R"(#define BUILD_DEMO_NAMED_PASSWORD "")"})
        EXPECT_NE(values.find(line), std::string::npos) << line << "\n" << values;
}

TEST_F(Release, NamesAllThatItLacksAtOnce) {
    std::string settings = complete;
    const auto change = [&](const std::string& from, const std::string& to) {
        // Changes the first match only. If `from` is absent, replace() throws, so a change that
        // fits nothing cannot pass unnoticed.
        settings.replace(settings.find(from), from.size(), to);
    };
    change("VERSION = 157", "VERSION =");
    change("SERVER = https://api.zelt2", "SERVER = http://api.zelt2");
    change("TICKET_KEY_1 = 10", std::string("TICKET_KEY_1 = ") + build::ticket_keys.first);
    // One lost letter gives two complaints: the known name is missing and the new one is no
    // setting.
    change("CARD_KEY_1", "CARD_KY_1");
    change("PACKAGE = com.example.zelt2", "PACKAGE = ../zelt2");
    const std::string said = complaint(settings);
    // The space before SERVER keeps a complaint about QUORVIA_SERVER from matching.
    for (const char* fault : {"PACKAGE has to be like", "VERSION is missing",
                              " SERVER has to begin with https://", "CARD_KEY_1 is missing",
                              "CARD_KY_1 is no setting", "TICKET_KEY_1 is still the value for development"})
        EXPECT_NE(said.find(fault), std::string::npos) << fault << "\n" << said;
    EXPECT_EQ(said.find("LEVEL_KEY"), std::string::npos);
}

}  // namespace

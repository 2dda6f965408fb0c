/*
 * Drives the file functions through keys such as $D_x, whose prefix picks one of three device
 * folders and whose rest names a file in it. The fixture builds a fresh tree under one temporary
 * folder for each test, and a further call of start_app() plays a new start of the app. To play an
 * app that dies, a test forks, lets the child change files and leave by _exit, and then looks at
 * what the next start makes of them. Results are read back through the same functions, or through
 * std::filesystem where the disk itself has to be seen.
 */
#include "app/values/storage.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "app/values/text.h"
#include "tests/full_device.h"

using namespace app;
namespace fs = std::filesystem;

namespace {

class Storage : public testing::Test {
  protected:
    // Clears first, because a run that died before TearDown can have left files under a process id
    // that is used again.
    void SetUp() override {
        fs::remove_all(top_);
        fs::create_directories(top_ / "resources/Icons");
        std::ofstream(top_ / "resources/Icons/a.png") << "picture";
        std::ofstream(top_ / "outside") << "secret";
        start_app();
    }
    void start_app() { _Set_Device_Folders({top_ / "documents", top_ / "temporary", top_ / "resources"}); }
    void TearDown() override { fs::remove_all(top_); }

    // Made before any fork, so a child works in its parent's folders although getpid() differs
    // there.
    const fs::path top_ = fs::temp_directory_path() / ("storage_" + std::to_string(getpid()));
};

}  // namespace

TEST_F(Storage, KeepsWhatIsSaved) {
    EXPECT_EQ(_Read_From_Disk("$D_Never_Written"), "");
    EXPECT_FALSE(_Exists("$D_Never_Written"));
    EXPECT_EQ(_File_Size("$D_Never_Written"), 0);

    EXPECT_TRUE(_Save_To_Disk("$D_x", 12));
    EXPECT_EQ(_Read_From_Disk("x"), "12");
    EXPECT_EQ(_Read_From_Disk("$d_x"), "12");
    // The length is given because a plain C string would end at the zero byte, right after the a.
    const std::string bytes("a\0\r\n\xFA", 5);
    EXPECT_TRUE(_Save_To_Disk("x", bytes));
    EXPECT_EQ(_Read_From_Disk("x"), bytes);
    EXPECT_EQ(_File_Size("x"), 5);

    _Append_To_Disk("$T_log", "a");
    _Append_To_Disk("$T_log", "b");
    EXPECT_EQ(_Read_From_Disk("$T_log"), "ab");
    EXPECT_TRUE(_Delete_File("$T_log"));
    EXPECT_FALSE(_Exists("$T_log"));
}

TEST_F(Storage, CopiesFromResourcesButNeverChangesThem) {
    EXPECT_TRUE(_Copy_File("$R_Icons/a.png", "photo.png"));
    EXPECT_EQ(_Read_From_Disk("$D_photo.png"), "picture");
    EXPECT_FALSE(_Copy_File("$T_missing", "photo.png"));
    EXPECT_FALSE(_Copy_File("photo.png", "$R_b.png"));
    EXPECT_FALSE(_Save_To_Disk("$R_Icons/a.png", "x"));
    EXPECT_FALSE(_Append_To_Disk("$R_Icons/a.png", "x"));
    EXPECT_FALSE(_Delete_File("$R_Icons/a.png"));
    EXPECT_EQ(_Read_From_Disk("$R_Icons/a.png"), "picture");
    EXPECT_EQ(_Read_From_Disk("$D_photo.png"), "picture");
}

TEST_F(Storage, NoKeyLeavesItsFolder) {
    // Joined to its folder without a check, $D_a/../../outside would come to the file outside. The
    // last four keys have no file name to offer.
    const std::vector<std::string> keys = {(top_ / "outside"),
                                           "../outside",
                                           "$T_../outside",
                                           "$D_a/../../outside",
                                           "$X_outside",
                                           "",
                                           "$D_",
                                           "$D_.",
                                           "$D_a/"};
    for (const std::string& key : keys) {
        EXPECT_EQ(_Read_From_Disk(key), "") << key;
        EXPECT_FALSE(_Save_To_Disk(key, "x")) << key;
        EXPECT_FALSE(_Delete_File(key)) << key;
        EXPECT_EQ(disk_path(key), "") << key;
    }
    EXPECT_EQ(fs::file_size(top_ / "outside"), 6u);
}

TEST_F(Storage, AFailedWriteLeavesWhatWasThere) {
    _Save_To_Disk("$D_folder/file", "x");
    // The first save has made folder a directory, so no file can take its name.
    EXPECT_FALSE(_Save_To_Disk("$D_folder", "x"));
    EXPECT_EQ(_Read_From_Disk("$D_folder/file"), "x");
    EXPECT_EQ(_Dir("$D_", "folder"), "");  // nothing half-written is left beside it
}

TEST_F(Storage, KeepsAllOrNothingOfWhatBelongsTogether) {
    // Covers several kinds of change: two writes to one key, an append, a deletion and a file in a
    // new folder. To undo the two writes, old has to come back, not new.
    const auto work = [] {
        _Save_To_Disk("$D_changed", "new");
        _Save_To_Disk("$D_changed", "newest");
        _Append_To_Disk("$D_longer", " and more");
        _Delete_File("$D_gone");
        _Save_To_Disk("$D_folder/added", "x");
    };
    const auto all = [] {
        std::string texts;
        for (const char* key : {"$D_changed", "$D_longer", "$D_gone", "$D_folder/added"})
            texts += _Read_From_Disk(key) + (_Exists(key) ? "; " : "none; ");
        return texts;
    };
    for (const char* key : {"$D_changed", "$D_longer", "$D_gone"}) _Save_To_Disk(key, "old");
    const std::string before = all();
    const pid_t app = fork();
    if (app == 0) {
        // _exit runs no destructors, so what_follows never reaches its end, as when the system
        // kills the app.
        const KeptTogether what_follows;
        work();
        _exit(0);  // in the middle
    }
    waitpid(app, nullptr, 0);
    // The child's changes are on the disk by now; it is the next start that takes them back.
    EXPECT_NE(all(), before);
    start_app();
    EXPECT_EQ(all(), before);
    {
        // Both end after the work, the inner one first, and the start that follows must take
        // nothing back.
        const KeptTogether what_follows;
        const KeptTogether a_part_of_it;
        work();
    }
    start_app();
    EXPECT_EQ(all(), "newest; old and more; none; x; ");
    EXPECT_EQ(_Dir("$D_", "H"), "") << "nothing else is left";
}

// As where an answer is one that the app can't bear.
TEST_F(Storage, GivesUpWorkThatEndsTheAppAtEachStart) {
    // Each round lets a child delete the request and die before the deletion is settled, then
    // starts the app again. After the first three deaths the start brings the request back; after
    // the fourth it stays deleted, which ends the loop at 4. The bound of 9 stops a loop that
    // would not end by itself.
    const auto count_ends = [&] {
        int ends = 0;
        for (start_app(); _Exists("$D_request") && ends < 9; start_app(), ++ends) {
            const pid_t app = fork();
            if (app == 0) {
                const KeptTogether what_follows;
                _Delete_File("$D_request");
                _exit(0);
            }
            waitpid(app, nullptr, 0);
        }
        return ends;
    };
    // The second round would count fewer than 4 if deaths of the first were still remembered.
    for (int time : {1, 2}) {
        _Save_To_Disk("$D_request", "x");
        EXPECT_EQ(count_ends(), 4) << "time " << time;
        start_app();  // all is well again
    }
    EXPECT_EQ(_Dir("$D_", "e"), "") << "nothing is left";
}

TEST_F(Storage, ReadsNoOlderContentWhereTheLatestHasNoRoom) {
    _Save_To_Disk("$D_place", "old");
    fill_device(true);
    EXPECT_FALSE(_Save_To_Disk("$D_place", "new"));
    EXPECT_EQ(_Read_From_Disk("$D_place"), "old");
    // Without room for the new content the old file goes, and the latest is served from memory
    // while the app runs.
    keep_latest("$D_place", "new");
    keep_latest("$D_other", "x");
    EXPECT_EQ(_Read_From_Disk("$D_place"), "new");
    EXPECT_TRUE(_Exists("$D_place"));
    EXPECT_EQ(_File_Size("$D_place"), 3);
    EXPECT_FALSE(fs::exists(top_ / "documents/place")) << "nor after the app has ended";
    // Both names hold an e, so the listing shows that place was spared and other was dropped.
    forget_documents({"pl"});
    EXPECT_EQ(_Dir("$D_", "e"), "place");
    fill_device(false);

    EXPECT_TRUE(_Save_To_Disk("$D_place", "newer"));
    EXPECT_EQ(_Read_From_Disk("$D_place"), "newer");
    keep_latest("$D_place", "newest");
    EXPECT_TRUE(fs::exists(top_ / "documents/place"));
}

TEST_F(Storage, ListsFilesByAPartOfTheirName) {
    for (const char* name : {"7_Respuestas.item", "7_Preguntas.item", "8_Preguntas.item", "7_sub/x"})
        _Save_To_Disk(name, "x");
    // Sorted by name, whatever the order of saving; 7_sub/x is missing because it lies in a
    // subfolder.
    EXPECT_EQ(_Dir("$D_", "7_"), "7_Preguntas.item" + _Chr(250) + "7_Respuestas.item");
    EXPECT_EQ(_Dir("$D_", "9_"), "");
    EXPECT_EQ(_Dir("$D_", ""), "");
}

TEST_F(Storage, PurgeLeavesSubFolders) {
    _Save_To_Disk("$T_pack.zip", "x");
    _Save_To_Disk("$T_Maps/1.png", "x");
    _Save_To_Disk("$D_x", "x");
    _Delete_All_Temporary_Files();
    EXPECT_FALSE(_Exists("$T_pack.zip"));
    EXPECT_TRUE(_Exists("$T_Maps/1.png"));
    EXPECT_TRUE(_Exists("$D_x"));
}

TEST_F(Storage, SeparatesFolderAndName) {
    EXPECT_EQ(_Separate_Folder("photo.jpg"),
              std::make_pair((top_ / "documents").string(), std::string("photo.jpg")));
    EXPECT_EQ(_Separate_Folder("$t_a.png"),
              std::make_pair((top_ / "temporary").string(), std::string("a.png")));
    EXPECT_EQ(disk_path("$t_a.png"), (top_ / "temporary/a.png").string());
}

TEST_F(Storage, TheLoginNeverLiesInAFile) {
    for (const char* key : {"$D_User_Login", "$D_Pwd_Login", "$D_resp_login.dat"}) {
        EXPECT_TRUE(_Save_To_Disk(key, "secret"));
        // Cuts off the three characters of $D_, since the name without a prefix must lead to the
        // same content.
        EXPECT_EQ(_Read_From_Disk(_Mid(key, 4, 99)), "secret");
        EXPECT_TRUE(_Exists(key));
        EXPECT_EQ(_File_Size(key), 6);
        EXPECT_EQ(disk_path(key), "");
    }
    EXPECT_TRUE(fs::is_empty(top_ / "documents"));
    EXPECT_TRUE(_Delete_File("User_Login"));
    EXPECT_FALSE(_Exists("$D_User_Login"));
}

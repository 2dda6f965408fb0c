/*
 * Runs uploads and downloads against a small HTTP server and checks the steps they report. The
 * server's routes read status, answer, file and page when a request comes in, so a test changes
 * the server's behaviour by assigning to these members. A test passes keep_steps() to a transfer
 * and then calls last_step(), which pumps until the newest step is done or failed. After an upload
 * the file is asked for again, which is why the upload route sets what the download route hands
 * out next.
 */
#include "app/platform/transfers.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <vector>

#include "app/values/encoding.h"
#include "app/values/storage.h"
#include "app/values/text.h"
#include "engine/clock.h"
#include "tests/small_server.h"

using namespace app;

namespace {

class Transfers : public testing::Test {
  protected:
    void SetUp() override {
        // Clears what an earlier process with the same number may have left.
        std::filesystem::remove_all(folder);
        _Set_Device_Folders({folder + "/documents/", folder + "/temporary/", folder + "/resources/"});
        server.routes.Get(R"(/users_image/.*)",
                          [this](const httplib::Request& request, httplib::Response& response) {
                              asked = request.path;
                              response.status = status;
                              response.set_content(file, "application/octet-stream");
                          });
        server.routes.Put("/Upload_dedazozeve.php",
                          [this](const httplib::Request& request, httplib::Response& response) {
                              uploaded = request.get_param_value("Cmp_FolderUpload") + "/" +
                                         request.get_header_value("filename") + "=" + request.body;
                              response.status = status;
                              response.set_content(answer, "text/html");
                              ++uploads;
                              // The next download gets either the uploaded bytes, which confirm
                              // the upload, or a page that doesn't.
                              file = keeps_uploads ? request.body : page;
                          });
        server.open();
    }
    void TearDown() override {
        // The cut is no member of the fixture and would outlast it: the last case of
        // WhatIsNoFileReplacesNothing leaves the network cut.
        engine::http_cut_network(false);
        std::filesystem::remove_all(folder);
    }

    TransferHandler keep_steps() {
        // The steps are cleared while the argument is evaluated, so before the transfer begins;
        // steps of an earlier transfer can't be taken for new ones.
        steps.clear();
        return [this](const Transfer& transfer) { steps.push_back(transfer); };
    }
    Transfer last_step() {
        EXPECT_TRUE(pump_until([&] { return !steps.empty() && (steps.back().done || steps.back().failed); }));
        // If the wait ends without any step, the expectation above has failed already, and an
        // empty Transfer avoids calling back() on an empty vector.
        return steps.empty() ? Transfer() : steps.back();
    }

    // The process number keeps test processes that run side by side out of each other's files.
    const std::string folder = testing::TempDir() + "transfers_" + std::to_string(getpid());
    // The first and last two bytes are the start and end marks of a JPEG. With 2000 bytes between
    // them it has 2004, the size that the download test expects.
    const std::string picture = "\xFF\xD8" + std::string(2000, 'x') + "\xFF\xD9";
    // The line break in front and the mixed case make sure that a page is recognised by more than
    // its very first bytes, and the padding makes it about as long as the picture.
    std::string page = "\r\n<!doctype html><HTML>" + std::string(2000, ' ');
    std::vector<Transfer> steps;
    std::string asked, uploaded, answer = "Stored", file = picture;
    int status = 200, uploads = 0;
    bool keeps_uploads = true;
    // Declared last, it is destroyed first, while the members that its routes use still exist.
    SmallServer server;
};

TEST_F(Transfers, AnUploadTellsItsPhasesAndEndsOnceTheServerHasTheFile) {
    _Save_To_Disk("photo.jpg", "bytes");
    _Upload_File("photo.jpg", keep_steps());
    EXPECT_EQ(last_step().text, "photo.jpg" + field_separator + "Upload ended... 200");
    EXPECT_EQ(uploaded, "users_image/photo.jpg=bytes");
    // The upload route doesn't set this path, so the file was fetched after it had been sent.
    EXPECT_EQ(asked, "/users_image/photo.jpg");
    EXPECT_EQ(steps.front().text, "photo.jpg" + field_separator + "Upload started");

    keeps_uploads = false;  // a hotel's network answers everything with its sign-in page
    _Upload_File("photo.jpg", keep_steps());
    EXPECT_TRUE(last_step().failed);
    // No step on the way may claim success either, since a caller could act on the first one that
    // does.
    EXPECT_FALSE(std::any_of(steps.begin(), steps.end(), [](const Transfer& step) { return step.done; }));

    status = 500;
    // The same file as before: a key without a prefix lies in the $D_ folder. The reported name
    // comes without the prefix.
    _Upload_File("$D_photo.jpg", keep_steps());
    EXPECT_TRUE(last_step().failed);
    EXPECT_EQ(last_step().text, "photo.jpg" + field_separator + "Network error:status 500");

    _Upload_File("$T_missing.jpg", keep_steps());
    EXPECT_TRUE(last_step().failed);
}

// Nobody charges a card for an order whose receipt isn't there.
TEST_F(Transfers, AnUploadThatTheServerCallsAnErrorIsNone) {
    _Save_To_Disk("Receipt_7.txt", "2 pizzas");
    status = 200;
    // The word "error" counts in either case, and behind a line break and markup too.
    for (const char* error : {"error: no space left", "\r\n<p>ERROR 57</p>"}) {
        answer = error;
        keeps_uploads = false;
        _Upload_File("Receipt_7.txt", keep_steps());
        EXPECT_TRUE(last_step().failed) << error;
        keeps_uploads = true;  // whatever it says, the file is there
        _Upload_File("Receipt_7.txt", keep_steps());
        EXPECT_TRUE(last_step().done) << error;
    }
}

// Its word counts where it hands out no files, as of receipts.
TEST_F(Transfers, AnErrorIsNoEndOfAnUploadWhateverItsStatus) {
    _Save_To_Disk("$D_receipt.txt", "Pizza");
    keeps_uploads = false;
    for (const bool is_taken : {true, false}) {
        // In both rounds the download route hands out the page, so the wording of the answer alone
        // decides.
        answer = is_taken ? "1 file stored" : "Error: the disk is full";
        _Upload_File("$D_receipt.txt", keep_steps());
        EXPECT_EQ(last_step().done, is_taken) << answer;
    }
}

TEST_F(Transfers, ADownloadArrivesWholeUnderItsKey) {
    // The blank and the é have to be escaped on the way, and the server has to see the name
    // unchanged.
    _Download_File("Profile__7 é.jpg", "$T_me.jpg", keep_steps());
    EXPECT_EQ(last_step().text,
              "me.jpg" + field_separator + "Download complete, total bytes transferred: 2004");
    EXPECT_EQ(asked, "/users_image/Profile__7 é.jpg");
    EXPECT_EQ(_Read_From_Disk("$T_me.jpg"), picture);
    EXPECT_EQ(steps.front().text, "me.jpg" + field_separator + "Download starting, estimated size: 2004");
}

TEST_F(Transfers, WhatIsNoFileReplacesNothing) {
    // Each case spoils one thing about a server that otherwise works. Half a picture is 1000 of
    // 2004 bytes: it has the start mark but lacks the end mark.
    const struct {
        const char* name;
        std::function<void()> happens;
    } cases[] = {
        {"error status", [&] { status = 404; }},
        {"error page", [&] { file = page; }},
        {"half a picture", [&] { file.resize(1000); }},
        {"no picture", [&] { file = "No such file" + std::string(2000, ' '); }},
        {"no network", [] { engine::http_cut_network(true); }},
    };
    for (const auto& [name, happens] : cases) {
        // The good state has to be restored before happens() runs, as a case changes only its own
        // part and would otherwise inherit the one before.
        status = 200;
        file = picture;
        _Save_To_Disk("old.jpg", "the old one");
        happens();
        // One key has a file already, which must survive, and the other has none, which must stay
        // so.
        for (const char* key : {"old.jpg", "new.jpg"}) {
            _Download_File("a.jpg", key, keep_steps());
            EXPECT_TRUE(last_step().failed) << name;
            EXPECT_NE(last_step().text.find("Network error:"), std::string::npos) << name;
        }
        EXPECT_EQ(_Read_From_Disk("old.jpg"), "the old one") << name;
        // The listing shows that nothing else remains in the folder, not even part of a download.
        EXPECT_EQ(_Dir("$D_", "."), "old.jpg") << name;
    }
}

TEST_F(Transfers, SmallPicturesArriveUnderAnyPicturesName) {
    // Each pair holds how a picture format begins and ends; an empty end means that nothing is
    // expected there. With 60 bytes between them the files are far shorter than the other pictures
    // here.
    const std::pair<std::string, std::string> pictures[] = {{"\xFF\xD8\xFF", "\xFF\xD9"},
                                                            {"\x89PNG\r\n", "IEND\xAE\x42"},
                                                            {"GIF89a", ""},
                                                            {"RIFF\1\1\1\1WEBP", ""},
                                                            {"\1\1\1\1ftypheic", ""}};
    for (const auto& [start, end] : pictures) {
        file = start + std::string(60, 'x') + end;
        // The names say JPEG and PNG whatever the content is, so the content has to decide.
        _Download_File("a.jpg", "$T_small.png", keep_steps());
        EXPECT_TRUE(last_step().done) << start;
        EXPECT_EQ(_Read_From_Disk("$T_small.png"), file);
    }
}

// Both spellings of the prefix, $r_ and $R_, are refused, and the refusal reaches the caller
// through the same handler as other steps.
TEST_F(Transfers, TheResourceFolderIsLeftAlone) {
    _Upload_File("$r_icon.png", keep_steps());
    EXPECT_EQ(last_step().text, "Error: Can't upload files from the Resource folder !");
    _Download_File("a.jpg", "$R_icon.png", keep_steps());
    EXPECT_EQ(last_step().text, "Error: Can't write to the Resource folder !");
}

// A converter's plain word of success, or a sound handed out afterwards, settles a recording after
// one upload. Where neither comes but queries are answered, it is sent three times and then counts
// as arrived. A sign-in page that answers the query as well makes it fail after the first upload.
TEST_F(Transfers, ARecordingIsSentUntilThereIsASoundOfItOrNoneCanBe) {
    // The length is given because the text holds two zero bytes, at which a plain C string would
    // end.
    const std::string sound("RIFF\0\0", 6), hotel = "<html>Welcome</html>";
    const struct {
        const char* name;
        std::string takes, converts, hands_out;
        int uploads;
        bool arrives;
        bool is_server = true;  // and no hotel: it answers queries, too
    } cases[] = {
        {"words", "1 file stored", "1 file converted", "", 1, true},
        {"markup", "<p>Stored</p>", "<p>Converted</p>", sound, 1, true},
        {"a sound that can't be made", "Stored", "<p>Unknown format</p>", "No such file", 3, true},
        {"a converter that fails", "Stored", "Error: unknown format", "No such file", 3, true},
        {"nothing but pages", "<p>Stored</p>", "<p>Unknown format</p>", "<p>No such file</p>", 3, true},
        {"a hotel", hotel, hotel, hotel, 1, false, false},
    };
    bool is_server = true;
    server.routes.Get("/test_data.asp", [&](const httplib::Request&, httplib::Response& response) {
        // The real server answers a query with an encoded record count; the hotel sends its page
        // here too.
        response.set_content(is_server ? _Enc_base64("~~#v#~~_DB_REC={RECORDCOUNT=1}") : hotel, "text/html");
    });
    _ASP_Set_DB_Pwd("DodeRoz", "secret");
    std::string asked_to_convert, converter;
    server.routes.Get(
        "/Execute_Audio_Converter.asp", [&](const httplib::Request& request, httplib::Response& response) {
            asked_to_convert = request.get_param_value("Param0") + " " + request.get_param_value("Param1") +
                               " " + request.get_param_value("Param2");
            response.set_content(converter, "text/html");
        });
    keeps_uploads = false;
    // With the clock held, the time between two tries passes only through clock_advance, and the
    // test needn't wait for it.
    engine::clock_hold();
    _Save_To_Disk("SOS_7_1.wav2", "help");
    for (const auto& each : cases) {
        answer = each.takes;
        converter = each.converts;
        // As uploads aren't kept, this is what the download route hands out after each of them.
        page = each.hands_out;
        is_server = each.is_server;
        uploads = 0;
        _Upload_Recording("SOS_7_1.wav2", keep_steps());
        for (int i = 0; i < each.uploads; ++i) {
            // The requests have to finish before the clock moves; only then is the next try due. A
            // case that expects three uploads goes through this three times.
            EXPECT_TRUE(pump_until([] { return engine::http_pending() == 0; }));
            engine::clock_advance(5000);
        }
        EXPECT_EQ(last_step().done, each.arrives) << each.name;
        EXPECT_EQ(uploads, each.uploads) << each.name;
        // The converter gets the folder, the source and the target, with "*" in place of the dot
        // in both file names.
        EXPECT_EQ(asked_to_convert, "users_image SOS_7_1*wav2 SOS_7_1*wav") << each.name;
    }
}

}  // namespace

// Pictures and sounds that others send, and answers without end: small to make, and each once took gigabytes
// or stopped the phone for seconds.
#include <gtest/gtest.h>
#include <sys/resource.h>

#include <cstdint>
#include <filesystem>
#include <optional>

#include "app/platform/map_tiles.h"
#include "app/platform/transfers.h"
#include "app/values/storage.h"
#include "engine/http.h"
#include "engine/make.h"
#include "engine/photos.h"
#include "engine/sound.h"
#include "tests/small_server.h"

using namespace app;

namespace {

using namespace std::string_literals;

// Writes the lowest bytes of the value, low byte first as bitmaps want them, or high byte first
// for JPEG and sound heads: number(62, 4) gives 3E 00 00 00, number(24, 4, true) gives 00 00 00
// 18. Ask for four bytes at most, as a longer shift of 32 bits is undefined.
std::string number(uint32_t value, int bytes, bool high_first = false) {
    std::string text;
    for (int i = 0; i < bytes; ++i) text += char(value >> 8 * (high_first ? bytes - 1 - i : i));
    return text;
}

// The length counts its own two bytes but not the mark, so the table of 65 bytes below is written
// as 67. It has 16 bits, which leaves room for 65533 bytes of contents.
std::string jpeg_part(char mark, const std::string& contents) {
    return "\xFF"s + mark + number(uint32_t(contents.size() + 2), 2, true) + contents;
}

// Grey, in layers that bring nothing new, or without any.
std::string jpeg(uint32_t width, uint32_t height, int layers) {
    // No layers make a baseline file with one scan; one or more make a progressive one.
    const bool is_layered = layers > 0;
    const std::string one_code = "\1"s + std::string(15, '\0');
    std::string file = "\xFF\xD8" + jpeg_part('\xDB', '\0' + std::string(64, '\1'));
    // Height comes before width here, the other way round than in a bitmap. The s after the
    // literal keeps its last zero byte, which a plain literal would lose.
    file += jpeg_part(is_layered ? '\xC2' : '\xC0',
                      "\x08" + number(height, 2, true) + number(width, 2, true) + "\1\1\x11\0"s);
    file += jpeg_part('\xC4', '\0' + one_code + '\0') +
            jpeg_part('\xC4', '\x10' + one_code + (is_layered ? '\xE0' : '\0'));
    // The first scan counts as a layer, so the loop starts at 1. No scan carries data and each
    // takes ten bytes: 3000 layers are some 30 kilobytes, yet a decoder would go over the whole
    // picture for each of them.
    file += jpeg_part('\xDA', is_layered ? "\1\1\0\0\0\0"s : "\1\1\0\0\x3F\0"s);
    for (int i = 1; i < layers; ++i) file += jpeg_part('\xDA', "\1\1\0\1\x3F\0"s);
    return file + "\xFF\xD9";
}

// The 62 is where the pixels begin, and also the length of all that is written here, so pixels can
// simply be appended. Rows are padded to four bytes: a strip one pixel wide and 200000 high needs
// 800000 of them.
std::string bitmap(uint32_t width, uint32_t height) {  // black and white, without its pixels
    return "BM" + std::string(8, 0) + number(62, 4) + number(40, 4) + number(width, 4) + number(height, 4) +
           number(1, 2) + number(1, 2) + std::string(16, 0) + number(2, 4) + std::string(12, 0);
}

// Linux tells the peak in kilobytes. It never falls, so memory that was taken and given back
// between two calls still shows in their difference.
double largest_megabytes() {
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    return double(usage.ru_maxrss) / 1024;
}

class OfOthers : public testing::Test {
  protected:
    void SetUp() override {
        setenv("PHONE_SOUND", "off", 1);
        pump_until([] { return true; });
        _Set_Device_Folders({folder + "/documents/", folder + "/temporary/", folder + "/resources/"});
    }
    // The folder is named after the process alone, so tests that run in one process would
    // otherwise find each other's files.
    void TearDown() override { std::filesystem::remove_all(folder); }

    // Showing is part of the measurement: what the engine takes while the picture is on the stage
    // raises the peak too.
    void show(double width, double height) {
        engine::Object shown = engine::make_picture({engine::stage(), 0, 0, width, height, 0, 0}, file);
        engine::pump(20);
        shown.remove();
    }

    // Must stay above file, which is built from it: members are initialised in the order of their
    // declaration.
    const std::string folder = testing::TempDir() + "of_others_" + std::to_string(getpid());
    // Both name the same file. The app's functions take the key, the engine's take the path.
    const std::string key = "$T_file", file = folder + "/temporary/file";
};

TEST_F(OfOthers, PicturesAreRefusedBeforeTheyTakeMemoryOrTime) {
    // Pixels alone don't decide. A plain photo of 200 million passes and one of 400 million
    // doesn't, while with layers 20 million pass and 49 million are refused, even with a single
    // layer. 4 million in 3000 layers are refused as well.
    const struct {
        const char* name;
        std::string bytes;
        bool is_refused;
    } pictures[] = {
        {"a good camera's photo", jpeg(16320, 12240, 0), false},
        {"one in layers", jpeg(5000, 4000, 10), false},
        {"too many pixels", jpeg(20000, 20000, 0), true},
        {"too many to hold", jpeg(7000, 7000, 1), true},
        {"too many layers", jpeg(2000, 2000, 3000), true},
        {"a bitmap", bitmap(16000, 16000), true},
        {"a strip", bitmap(1, 200000) + std::string(800000, '\0'), false},
    };
    const double before = largest_megabytes();
    for (const auto& [name, bytes, is_refused] : pictures) {
        _Save_To_Disk(key, bytes);
        EXPECT_EQ(engine::is_refused_picture(file), is_refused) << name;
        // A refused picture has no size either, so whoever asks only for the size gets a width of
        // 0.
        EXPECT_EQ(engine::picture_size(file).width == 0, is_refused) << name;
        show(100, 100);
    }
    // Shows the file that the loop saved last, so the strip has to stay at the end of the list.
    show(480, 480 * 200000);  // the strip, as wide as the screen
#ifndef __SANITIZE_ADDRESS__
    // The address sanitizer takes much memory of its own, which would drown the measurement.
    EXPECT_LT(largest_megabytes() - before, 200);
#endif
}

// One of ten kilobytes unfolds to eight megabytes, and a picture can have hundreds.
TEST_F(OfOthers, PackedTextsOfAPictureAreNotRead) {
    const std::string packed_scale_of_2 =
        "\0\0\0\x13zTXtscale\0\0\x78\1\1\1\0\xFE\xFF\x32\0\x33\0\x33\xF9\xB6\x5C\xE2"s;
    _Save_To_Disk(key, "\x89PNG\r\n\x1A\n\0\0\0\rIHDR\0\0\0\x08\0\0\0\x08\1\0\0\0\0\xEC\x74\x83\x26"s +
                           packed_scale_of_2 + "\0\0\0\0IDAT"s);
    // The head says 8 by 8. The packed text stands before the pixels and bears the name of a
    // scale, so a width that is still 8 shows that it changed nothing.
    EXPECT_EQ(engine::picture_size(file).width, 8);
}

TEST_F(OfOthers, SoundsHaveALongestLength) {
    const std::string head = ".snd" + number(24, 4, true) + "\xFF\xFF\xFF\xFF" + number(1, 4, true) +
                             number(8000, 4, true) + number(1, 4, true);
    // One byte is one sample, at 8000 a second: 2,400,000 are five minutes and pass, 33,000,000
    // are almost 69 minutes and don't. The head leaves the length open, so the size of the file
    // decides.
    const std::pair<uintmax_t, bool> lengths[] = {{5 * 60 * 8000, true}, {33'000'000, false}};
    for (const auto& [samples, is_sound] : lengths) {
        _Save_To_Disk(key, head);
        // Growing the file fills it with zeros, without holding millions of samples in this
        // process.
        std::filesystem::resize_file(file, head.size() + samples);
        const auto sound = engine::sound_load(file);
        EXPECT_EQ(sound != 0, is_sound) << samples;
        engine::sound_free(sound);
    }
}

// ---- where they come in

class Answers : public OfOthers {
  protected:
    void SetUp() override {
        OfOthers::SetUp();
        server.routes.Get("/endless.*", [](const httplib::Request& request, httplib::Response& response) {
            response.status = request.has_param("missing") ? 404 : 200;
            // Never says that it is done, so the answer ends only when the other side hangs up.
            const auto go_on = [](size_t, httplib::DataSink& sink) {
                static const std::string some(100'000, 'x');
                return sink.write(some.data(), some.size());
            };
            response.set_chunked_content_provider("text/html", go_on);
        });
        // The promised length doesn't fit into 32 bits. No byte of it follows, so only the head
        // can give it away.
        server.routes.Get("/long", [](const httplib::Request&, httplib::Response& response) {
            response.set_content_provider(5'000'000'000, "a/b", [](size_t, size_t, httplib::DataSink&) {
                return false;  // all that comes is how much there will be
            });
        });
        server.routes.Get("/list", [](const httplib::Request&, httplib::Response& response) {
            response.set_content(std::string(5'000'000, 'x'), "text/plain");
        });
        // Serves pictures to downloads and map tiles alike: 140 bytes that claim 400 million
        // pixels.
        server.routes.Get(R"(/(users_image|Maps)/.*)",
                          [](const httplib::Request&, httplib::Response& response) {
                              response.set_content(jpeg(20000, 20000, 0), "image/jpeg");
                          });
        server.open();
    }
    // Sends the request and pumps until it has ended; earlier events are passed over. If no end
    // comes, the expectation fails and an empty event is returned, so that the caller can go on.
    engine::HttpEvent ask(engine::HttpRequest request) {
        request.url = _Server_URL + request.url;
        std::optional<engine::HttpEvent> end;
        engine::http_send(request, [&](const engine::HttpEvent& event) {
            if (event.phase == engine::HttpEvent::Phase::ended) end = event;
        });
        EXPECT_TRUE(pump_until([&] { return end.has_value(); })) << request.url;
        return end.value_or(engine::HttpEvent{});
    }
    SmallServer server;
};

TEST_F(Answers, HaveALargestSizeThatWhoExpectsMoreWidens) {
    _Save_To_Disk(key, "old");
    const struct {
        const char* name;
        engine::HttpRequest request;
        bool is_too_large;
    } cases[] = {
        {"a text", {.url = "/endless"}, true},
        {"an error", {.url = "/endless?missing=1"}, true},
        {"the answer to an upload", {.method = "GET", .url = "/endless", .body = "x"}, true},
        {"a file", {.url = "/endless", .save_to = file}, true},
        {"a missing file", {.url = "/endless?missing=1", .save_to = file}, true},
        {"a told length", {.url = "/long"}, true},
        {"a long list", {.url = "/list"}, true},
        {"an expected one", {.url = "/list", .largest_answer = 6e6}, false},
    };
    const double before = largest_megabytes();
    for (const auto& [name, request, is_too_large] : cases) {
        const engine::HttpEvent end = ask(request);
        EXPECT_EQ(end.too_large, is_too_large) << name;
        EXPECT_EQ(end.failed, is_too_large) << name;
    }
    // Two of the cases save to this very file, and what was there before must outlive their
    // failure.
    EXPECT_EQ(_Read_From_Disk(key), "old");
    EXPECT_LT(largest_megabytes() - before, 200);
}

TEST_F(Answers, APictureThatCannotBeShownReplacesNone) {
    const std::string old = jpeg(8, 8, 1);
    _Save_To_Disk("$T_icon.jpg", old);
    std::optional<Transfer> end;
    // The callback also tells of progress, so only the last word is kept.
    _Download_File("icon.jpg", "$T_icon.jpg", [&](const Transfer& transfer) {
        if (transfer.done || transfer.failed) end = transfer;
    });
    ASSERT_TRUE(pump_until([&] { return end.has_value(); }));
    EXPECT_TRUE(end->failed && end->is_useless);
    EXPECT_EQ(_Read_From_Disk("$T_icon.jpg"), old);

    std::optional<TileAnswer> answer;
    on_tile_answer([&](const MapTile&, TileAnswer told) { answer = told; });
    fetch_tile({14, 1, 1});
    ASSERT_TRUE(pump_until([&] { return answer.has_value(); }));
    EXPECT_EQ(*answer, TileAnswer::failed);
    // The handler refers to a local variable and must be gone before the test returns.
    on_tile_answer({});
}

}  // namespace

/*
 * Exercises the engine's access to the device: addresses, secrets, files, positions, archives,
 * sound, pictures, contacts and letters. Environment variables such as PHONE_LOCATION and
 * PHONE_CAMERA stand in for hardware, and tests that set them put them back or leave them at an
 * off value where later tests need it. Work that finishes later reports through callbacks, which a
 * test awaits with wait_until or brings on by advancing a held clock. Many cases check that a
 * failure leaves the earlier file or secret as it was.
 */
#include <zip.h>

#include <optional>

#include "app/platform/contacts.h"
#include "app/values/json.h"
#include "engine/clock.h"
#include "engine/contacts.h"
#include "engine/credentials.h"
#include "engine/files.h"
#include "engine/letters.h"
#include "engine/location.h"
#include "engine/photos.h"
#include "engine/sound.h"
#include "engine/system.h"
#include "engine/zip.h"
#include "tests/devices.h"
#include "tests/full_device.h"

namespace {

using namespace std::string_literals;

TEST_F(Devices, OpensOnlyAddressesThatTheDeviceHandlesSafely) {
    std::string opened;
    // The opener takes the place of the system's, so nothing really opens, and "opened" records
    // what would have been.
    engine::set_opener([&](const std::string& address) {
        opened = address;
        return true;
    });
    EXPECT_TRUE(engine::open_address("https://maps.example/?api=1&query=1.5,2"));
    EXPECT_EQ(opened, "https://maps.example/?api=1&query=1.5,2");
    // Spaces, brackets and hyphens are dropped, while the plus and the digits stay.
    EXPECT_TRUE(engine::dial("+52 (984) 123-4567"));
    EXPECT_EQ(opened, "tel:+529841234567");
    for (const char* address : {"file:///etc/passwd", "javascript:alert(1)", "/etc/passwd", ""}) {
        EXPECT_FALSE(engine::open_address(address)) << address;
    }
    EXPECT_FALSE(engine::dial("no number"));
    // Still the earlier number: the refused addresses and the text without digits never reached
    // the opener.
    EXPECT_EQ(opened, "tel:+529841234567");
    // The opener holds a reference to a local string, so it has to go before the test returns.
    engine::set_opener(nullptr);
}

TEST_F(Devices, ADeskCanLookLikeAnotherDevice) {
    EXPECT_FALSE(engine::system_info("platform").empty());
    EXPECT_FALSE(engine::system_info("model").empty());
    setenv("PHONE_MODEL", "iPad", 1);
    setenv("PHONE_DENIED", "Camera,Location", 1);
    EXPECT_EQ(engine::system_info("model"), "iPad");
    // Both permissions were denied by the variable. Granting one takes it off the list and leaves
    // the other.
    engine::grant_permissions({"Camera"});
    EXPECT_EQ(engine::denied_permissions(), std::vector<std::string>{"Location"});
    unsetenv("PHONE_MODEL");
    unsetenv("PHONE_DENIED");
    EXPECT_TRUE(engine::denied_permissions().empty());
}

TEST_F(Devices, KeepsSecretsEncipheredAndPrivate) {
    // The s suffix keeps the zero byte and what follows it; a plain C string would end there. The
    // length goes well beyond a short password.
    const std::string secret = "login \xFA\0 answer"s + std::string(5000, 's');
    engine::open_credentials(folder);
    // A missing secret is an empty optional, which differs from a secret saved as empty text, as
    // Pwd_Login shows below.
    EXPECT_FALSE(engine::read_credential("User_Login"));
    EXPECT_TRUE(engine::save_credential("User_Login", secret));
    EXPECT_TRUE(engine::save_credential("Pwd_Login", ""));

    // Opening the same folder again shows that the secrets come back from the files.
    engine::open_credentials(folder);
    EXPECT_EQ(engine::read_credential("User_Login"), secret);
    EXPECT_EQ(engine::read_credential("Pwd_Login"), "");
    for (const auto& file : fs::directory_iterator(folder)) {
        EXPECT_EQ(file.status().permissions(), fs::perms::owner_read | fs::perms::owner_write) << file;
        EXPECT_EQ(read_file(file).find("login"), std::string::npos) << file;
        // Names count as secret too, so neither they nor the values may be readable in a file.
        EXPECT_EQ(read_file(file).find("User_Login"), std::string::npos) << file;
    }

    engine::delete_credential("User_Login");
    engine::open_credentials(folder);
    EXPECT_FALSE(engine::read_credential("User_Login"));

    // A damaged store reads as if it held nothing, and must still accept new secrets instead of
    // locking the user out for good.
    write_file(folder / "credentials", "damaged");
    engine::open_credentials(folder);
    EXPECT_FALSE(engine::read_credential("Pwd_Login"));
    EXPECT_TRUE(engine::save_credential("Pwd_Login", "new"));
}

// A small file is written only when it is closed: that is where a full device shows.
TEST_F(Devices, AFullDeviceLosesNothing) {
    const std::string file = folder / "file", other = folder / "other";
    const auto has_old = [&] { return read_file(file) == "old"; };
    write_file(other, "other");
    write_file(file, "old");
    engine::open_credentials(folder / "secrets");
    ASSERT_TRUE(engine::save_credential("User_Login", "ana"));

    fill_device(true);
    // Saving the value that is already stored succeeds even on a full device, while a different
    // value needs room and fails.
    EXPECT_TRUE(engine::save_credential("User_Login", "ana")) << "it is there";
    EXPECT_FALSE(engine::save_credential("User_Login", "eva"));
    EXPECT_FALSE(engine::replace_file(file, "new"));
    EXPECT_FALSE(engine::append_to_file(file, " and new"));
    EXPECT_FALSE(engine::copy_photo(other, file));
    EXPECT_FALSE(engine::save_picture(file));
    // The recording aims at the file that holds "old". The failure is reported on stopping, and
    // the old content must still be there.
    EXPECT_FALSE(engine::recording_stop(engine::recording_start(file)));
    EXPECT_TRUE(has_old());
    EXPECT_TRUE(engine::move_file(other, folder / "moved")) << "this needs no room";
    fill_device(false);

    // The three are "file", "moved" and "secrets". A temporary file left by one of the failed
    // writes would make it four.
    EXPECT_EQ(std::distance(fs::directory_iterator(folder), {}), 3) << "no half file is left";
    engine::open_credentials(folder / "secrets");
    EXPECT_EQ(engine::read_credential("User_Login"), "ana");
}

TEST_F(Devices, SecretsOutliveARefusalOfTheKeyring) {
    const auto minutes_later = [] { engine::clock_advance(60'000); };
    engine::clock_hold();
    const fs::path ring = folder / "ring", phone = folder / "phone";
    fs::create_directories(ring);
    // A plain file where a folder would be needed: no key can be created at "locked/key", whatever
    // rights the user has.
    write_file(folder / "locked", "no folder");
    const std::string unlocked = ring / "key", refuses = folder / "locked/key", none = "off";
    // Setting the variable and reopening acts like a new start of the app with that keyring. The
    // phone folder stays the same throughout.
    const auto start = [&](const std::string& keyring) {
        setenv("PHONE_KEYRING", keyring.c_str(), 1);
        engine::open_credentials(phone);
    };
    start(refuses);
    EXPECT_FALSE(engine::save_credential("User_Login", "ana")) << "no key lies beside the secrets";
    start(unlocked);
    EXPECT_TRUE(engine::save_credential("User_Login", "ana"));
    for (const std::string& keyring : {refuses, none}) {
        start(keyring);
        EXPECT_FALSE(engine::read_credential("User_Login")) << keyring;
        // The failed read counts as a refusal, so time must pass before the keyring is asked
        // again. The save then meets a second refusal, which starts the wait anew.
        minutes_later();
        EXPECT_FALSE(engine::save_credential("Pwd_Login", "new")) << keyring;
        setenv("PHONE_KEYRING", unlocked.c_str(), 1);
        // The keyring would answer now, but the refusal is still fresh and it isn't asked. A
        // minute later it is, and the old secret is found unharmed.
        EXPECT_FALSE(engine::read_credential("User_Login")) << "who has just refused is left in peace";
        minutes_later();
        EXPECT_EQ(engine::read_credential("User_Login"), "ana") << keyring;
    }
    start(none);
    engine::delete_credential("User_Login");  // a login is forgotten in any case
    EXPECT_FALSE(engine::save_credential("User_Login", "eva"));
    // With the key back, the secret would be readable if the deletion had merely been put off or
    // dropped.
    start(unlocked);
    EXPECT_FALSE(engine::read_credential("User_Login"));
    setenv("PHONE_KEYRING", "off", 1);
}

TEST_F(Devices, ReportsPositionsFromWhatADeveloperSets) {
    std::vector<engine::LocationEvent> events;
    const auto start = [&](const std::string& setting) {
        // Clearing comes before the new start, so events of the former setting can't satisfy the
        // next wait.
        events.clear();
        setenv("PHONE_LOCATION", setting.c_str(), 1);
        engine::location_start([&](const engine::LocationEvent& event) { events.push_back(event); });
    };
    start("20.647554,-87.082966");
    ASSERT_TRUE(wait_until([&] { return !events.empty(); }));
    EXPECT_DOUBLE_EQ(events.front().latitude, 20.647554);
    EXPECT_DOUBLE_EQ(events.front().longitude, -87.082966);

    // Positions come as degrees followed by minutes: 2038.8532 is 20 + 38.8532 / 60 = 20.647553,
    // and W makes the longitude negative. The field 084.4 is the heading. The two digits after *
    // are a checksum and must be changed along with a sentence.
    write_file(folder / "track.nmea",
               "$GPRMC,120000.00,A,2038.8532,N,08704.9780,W,10.0,084.4,230326,,*15\r\n"
               "$GPRMC,120000.50,A,2039.8532,N,08704.9780,W,10.0,090.0,230326,,*10\r\n");
    start(folder / "track.nmea");
    ASSERT_TRUE(wait_until([&] { return events.size() >= 2; }));
    EXPECT_NEAR(events.front().latitude, 20.647553, 1e-6);
    EXPECT_NEAR(events.front().longitude, -87.082967, 1e-6);
    EXPECT_NEAR(events.front().heading, 84.4, 1e-5);

    start("none");
    engine::pump(50);
    EXPECT_TRUE(events.empty());
    // "none" silences the device but not the listener, which still receives what is pushed by
    // hand, errors included.
    engine::push_location({.error = "No signal"});
    EXPECT_EQ(events.size(), 1U);
    engine::location_stop();
    engine::push_location({1, 2, 0, ""});
    // After the stop the listener is gone, so the count stays at one.
    EXPECT_EQ(events.size(), 1U);
}

using Entries = std::vector<std::pair<std::string, std::string>>;

// Packs names with their content; a name that begins with "@" is a link.
void pack(const fs::path& file, const Entries& entries) {
    zip_t* archive = zip_open(file.c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
    for (const auto& [name, content] : entries) {
        // With 0 as the last argument the archive only borrows the bytes. They are read at
        // zip_close, so the entries must stay alive until then.
        zip_source_t* source = zip_source_buffer(archive, content.data(), content.size(), 0);
        const auto index = zip_uint64_t(zip_file_add(archive, name.c_str(), source, 0));
        if (name[0] != '@') continue;
        // The upper 16 bits of the attributes hold the Unix mode, and 0120777 marks a symbolic
        // link. The entry's content is then the link's target.
        zip_file_set_external_attributes(archive, index, 0, ZIP_OPSYS_UNIX, 0120777U << 16);
    }
    zip_close(archive);
}

TEST_F(Devices, UnpacksWholeArchivesOnlyIntoItsFolder) {
    const fs::path archive = folder / "a.zip", target = folder / "in";
    fs::create_directories(target);
    write_file(target / "1.png", "old");
    fs::create_directories(target / ".unpacked/17");  // left by an app that was ended meanwhile
    write_file(target / ".unpacked/17/9.png", "part");
    // Unpacking answers through a callback, so this waits for it. If none comes, the expectation
    // fails and an empty result is returned.
    const auto unpack = [&] {
        std::optional<engine::Unzipped> answer;
        engine::unzip(archive, target, [&](const engine::Unzipped& result) { answer = result; });
        EXPECT_TRUE(wait_until([&] { return answer.has_value(); }));
        return answer.value_or(engine::Unzipped{});
    };
    pack(archive, {{"1.png", "new"}, {"16/2.png", "tile"}});
    EXPECT_EQ(unpack().entries, (std::vector<std::string>{"1.png", "16/2.png"}));
    EXPECT_EQ(read_file(target / "1.png"), "new");
    EXPECT_EQ(read_file(target / "16/2.png"), "tile");

    // Both the folder used while unpacking and the leftovers of the earlier, interrupted run must
    // be gone.
    EXPECT_FALSE(fs::exists(target / ".unpacked"));

    for (const char* name : {"../out", "a/../../out", "/tmp/out", "..\\out", "c:\\out", "@link"}) {
        // The harmless 1.png stands before the bad name. It must not replace the old one either,
        // since an archive is taken whole or not at all.
        pack(archive, {{"1.png", "bad"}, {name, "/etc/passwd"}});
        EXPECT_FALSE(unpack().error.empty()) << name;
    }
    EXPECT_FALSE(fs::exists(folder / "out"));

    // Nothing is unpacked of an archive that says it holds too much.
    pack(archive, {{"1.png", "bad"}, {"3.png", "bad"}, {"4.png", "bad"}});
    std::string large = read_file(archive);
    const auto say_size = [&](const std::string& name, const std::string& bytes) {
        constexpr size_t size_of_entry = 22;  // stands that far before its name in the archive's list
        // In the archive's list an entry's unpacked size begins at byte 24 and its name at byte
        // 46, hence 22. The list stands at the end of the file, so rfind finds the name there and
        // not in front of the content.
        large.replace(large.rfind(name) - size_of_entry, bytes.size(), bytes);
        write_file(archive, large);
    };
    // Sizes are stored with the lowest byte first, so this says 4,294,967,280 bytes.
    say_size("3.png", "\xF0\xFF\xFF\xFF"s);
    EXPECT_EQ(unpack().error, "The archive is too large");
    // Each entry now claims 0x18000000 bytes, which is 384 MiB, and the three together 1152 MiB.
    // The limit must hold for the sum.
    for (const char* name : {"1.png", "3.png", "4.png"}) say_size(name, "\0\0\0\x18"s);
    EXPECT_EQ(unpack().error, "The archive is too large") << "all together";

    pack(archive, {{"1.png", "bad"}, {"3.png", "0123456789"}});
    std::string damaged = read_file(archive);
    // Ten different characters don't shrink, so they lie in the archive as they are and can be
    // found. One changed byte no longer matches the stored checksum.
    damaged[damaged.find("0123456789")] = 'x';
    write_file(archive, damaged);
    EXPECT_FALSE(unpack().error.empty());
    EXPECT_EQ(read_file(target / "1.png"), "new");
    // What remains is 1.png and the folder 16; neither the entry before the damage nor a working
    // folder is left behind.
    EXPECT_EQ(std::distance(fs::directory_iterator(target), fs::directory_iterator()), 2);
}

// Everything here runs on the held clock: a minute of sound takes no time.
class Sounds : public Devices {
  protected:
    void SetUp() override {
        // The base must prepare its folder first, since recordings are written there.
        Devices::SetUp();
        engine::clock_hold();
    }
    // The recording lasts exactly as long as the clock is advanced, so ms is also the expected
    // length. It is stopped before loading because the file is complete only then.
    engine::SoundId record(const std::string& name, double ms) {
        const auto recording = engine::recording_start(folder / name);
        engine::clock_advance(ms);
        EXPECT_TRUE(engine::recording_stop(recording));
        return engine::sound_load(folder / name);
    }
};

TEST_F(Sounds, ARecordingIsCompleteWhenItStops) {
    EXPECT_NEAR(engine::sound_length(record("note.aac", 2500)), 2500, 1);
    // A header of 44 bytes and 32 bytes per millisecond make 80,044; the tolerance is one
    // millisecond of sound.
    EXPECT_NEAR(double(fs::file_size(folder / "note.aac")), 44 + 2500 * 32, 32);
    EXPECT_FALSE(engine::recording_stop(12345));

    // A second at 8000 samples of 16 bits, in a form that is no WAV: its size, kind, rate and channels.
    const std::string other_form{".snd\0\0\0\x18\0\0\x3E\x80\0\0\0\x03\0\0\x1F\x40\0\0\0\x01", 24};
    write_file(folder / "voice", other_form + std::string(16000, 'a'));
    setenv("PHONE_MICROPHONE", (folder / "voice").c_str(), 1);
    // A file set as microphone is taken whole: 16,000 bytes at 8000 samples of two bytes are one
    // second, although the recording ran for 100 ms.
    EXPECT_NEAR(engine::sound_length(record("copy.wav2", 100)), 1000, 1);
    EXPECT_EQ(read_file(folder / "copy.wav2").substr(0, 4), "RIFF");
    setenv("PHONE_MICROPHONE", "none", 1);
}

TEST_F(Sounds, TheEndOfASoundAlwaysComes) {
    const auto sound = record("long", 60'000);
    int ended = 0;
    const auto count = [&] { ++ended; };
    // Channel 0 asks for a free one, and the answer says which it was.
    const int channel = engine::sound_play(sound, 0, count);
    engine::clock_advance(59'990);
    EXPECT_TRUE(engine::is_sound_playing(channel));
    EXPECT_EQ(ended, 0);
    engine::clock_advance(20);
    EXPECT_EQ(ended, 1);
    EXPECT_FALSE(engine::is_sound_playing(channel));

    engine::sound_play(0, 3, count);  // nothing to play ends at once, but not within the call
    EXPECT_EQ(ended, 1);
    // Advancing by nothing still runs what is already due, so the callback comes now.
    engine::clock_advance(0);
    EXPECT_EQ(ended, 2);

    engine::sound_play(sound, 3, count);
    // The jump leaves 1000 ms of the minute, and the end must move with it.
    engine::sound_seek(3, 59'000);
    engine::clock_advance(1010);
    EXPECT_EQ(ended, 3);

    engine::sound_play(sound, 3, count);
    engine::sound_stop(3);
    EXPECT_EQ(ended, 4) << "whoever stops it goes on from there";
    // The channel is already silent, so a second stop must not report another end.
    engine::sound_stop(3);
    engine::sound_play(sound, 4, count);
    // Freeing silences the channel without calling back. The long advance then shows that no late
    // end arrives either.
    engine::sound_free(sound);
    EXPECT_FALSE(engine::is_sound_playing(4));
    engine::clock_advance(100'000);
    EXPECT_EQ(ended, 4);
}

// Screens load their music at every visit and never free it.
TEST_F(Sounds, TakeNoMoreRoomWhenLoadedAgain) {
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "the sanitizer keeps what is freed";
#endif
    const auto pages = [] {
        long all = 0, resident = 0;
        std::ifstream("/proc/self/statm") >> all >> resident;
        // Resident memory counted in pages, the second number in statm.
        return resident;
    };
    const auto first = record("music", 60'000);  // 2 MB
    const long before = pages();
    engine::SoundId last = 0;
    for (int visit = 0; visit < 100; ++visit) last = engine::sound_load(folder / "music");
    // A minute takes about 1.9 MB, so a hundred separate copies would need about 190 MB and go far
    // past the limit.
    EXPECT_LT(pages() - before, 10'000) << "40 MB";
    // Freeing one id must not take the samples away from another that was loaded from the same
    // file.
    engine::sound_free(first);
    EXPECT_NEAR(engine::sound_length(last), 60'000, 1);
}

TEST_F(Sounds, ReservedChannelsAreNeverTaken) {
    const auto sound = record("beep", 500);
    engine::reserve_sound_channels(2);
    // Channels 1 and 2 are reserved, so the search for a free one begins at 3. They can still be
    // named explicitly.
    EXPECT_EQ(engine::sound_play(sound), 3);
    EXPECT_EQ(engine::sound_play(sound), 4);
    engine::reserve_sound_channels(0);
    EXPECT_EQ(engine::sound_play(sound), 1);
    engine::clock_advance(1000);
    // The earlier sounds have ended, so the lowest channel is free again.
    EXPECT_EQ(engine::sound_play(sound), 1);
}

TEST_F(Sounds, AVolumeIsThatOfOneSound) {
    const auto music = record("music", 5000), note = record("note", 500);
    const auto volume_of_next = [&] {
        // Starts a sound on the same channel and reads the volume it begins with; 1 means that
        // nothing was inherited.
        engine::sound_play(note, 1);
        return engine::sound_volume(1);
    };
    const std::pair<const char*, std::function<void()>> ends[] = {
        {"stopped", [] { engine::sound_stop(1); }},
        {"over", [] { engine::clock_advance(6000); }},
        {"replaced", [] {}},
        {"over before it was muted",
         [] {
             engine::sound_stop(1);
             // Muting a silent channel is kept for a sound that starts at that same moment. Once
             // 10 ms have passed it is forgotten, so the next sound is heard.
             engine::set_sound_volume(1, 0);
             engine::clock_advance(10);
         }},
    };
    for (const auto& [how, end] : ends) {
        engine::sound_play(music, 1);
        engine::set_sound_volume(1, 0);
        EXPECT_EQ(engine::sound_volume(1), 0);
        end();
        EXPECT_EQ(volume_of_next(), 1) << how;
    }
    engine::sound_stop(1);
    engine::set_sound_volume(1, 0);  // to be heard once it has gone to its place
    // No time has passed since the muting, so here the new sound does take it over.
    EXPECT_EQ(volume_of_next(), 0);
}

TEST_F(Sounds, KnowsASoundByItsContent) {
    // Two frames at 128 kbit/s and 44.1 kHz behind a tag.
    const std::string frame = "\xFF\xFB\x90\x40" + std::string(413, '\0');
    // The tag's last byte, 0x14, says that 20 bytes follow before the first frame. The name claims
    // WAV, so the content has to decide.
    write_file(folder / "two.wav", "ID3\x04\0\0\0\0\0\x14"s + std::string(20, '\0') + frame + frame);
    // A frame holds 1152 samples, so two last 2 * 1152 / 44.1 = 52.2 ms.
    EXPECT_NEAR(engine::sound_length(engine::sound_load(folder / "two.wav")), 2 * 1152 / 44.1, 2);
    write_file(folder / "page.mp3", "<html>Not found</html>");
    EXPECT_EQ(engine::sound_load(folder / "page.mp3"), 0U);
    EXPECT_EQ(engine::sound_load(folder / "none.mp3"), 0U);
}

TEST_F(Devices, ShrinksAndCutsPictures) {
    const std::string file = folder / "photo.png";
    ASSERT_TRUE(engine::save_picture(file));  // the empty screen: 480 x 1040
    // Both limits exceed the picture, which must not be enlarged to meet them.
    EXPECT_TRUE(engine::shrink_picture(file, 1000, 2000, 0.8));
    EXPECT_EQ(engine::picture_size(file).height, 1040);
    // The width is the tighter limit: 480 to 240 is one half, so the height becomes 520.
    EXPECT_TRUE(engine::shrink_picture(file, 240, 1000));
    EXPECT_EQ(engine::picture_size(file).width, 240);
    EXPECT_EQ(engine::picture_size(file).height, 520);
    // The shrunk picture is written as JPEG, whose files begin with these two bytes, even though
    // its name still ends in .png.
    EXPECT_EQ(read_file(file).substr(0, 2), "\xFF\xD8");

    // The cut begins 10 to the left of the picture and must still succeed, with the requested
    // width of 300.
    EXPECT_TRUE(engine::cut_picture(file, {-10, 20, 100, 50}, {300, 150}, folder / "cut.jpg"));
    EXPECT_EQ(engine::picture_size(folder / "cut.jpg").width, 300);

    write_file(folder / "page.jpg", "<html>");
    EXPECT_EQ(engine::picture_size(folder / "page.jpg").width, 0);
    EXPECT_FALSE(engine::shrink_picture(folder / "page.jpg", 10, 10));
    // A file that is no picture is refused and left untouched.
    EXPECT_EQ(read_file(folder / "page.jpg"), "<html>");

    EXPECT_FALSE(engine::has_camera());
    EXPECT_FALSE(engine::take_photo(folder / "shot.jpg"));
    setenv("PHONE_CAMERA", folder.c_str(), 1);
    EXPECT_TRUE(engine::take_photo(folder / "shot.jpg"));
    EXPECT_GT(engine::picture_size(folder / "shot.jpg").width, 0);
    unsetenv("PHONE_CAMERA");
}

TEST_F(Devices, ReadsContactsFromACardOrJsonFile) {
    EXPECT_EQ(engine::contacts().size(), 19) << "a desk without a file";
    const std::string json =
        R"({"contacts": [{"name": "Raúl, Paz", "phoneNumbers": [{"type": "mobile", "number": "+52 984"}]}]})";
    // The line break falls between the two bytes of "ú" (C3 and BA), so lines must be joined
    // before the letters are decoded. "Ana" is folded over two lines, and her number has a group
    // name in front of TEL. CELL must come out as "mobile", as in the JSON file.
    const std::string cards =
        "BEGIN:VCARD\r\nVERSION:2.1\r\nFN;CHARSET=UTF-8;ENCODING=QUOTED-PRINTABLE:Ra=C3=\r\n=BAl, Paz\r\n"
        "TEL;CELL:+52 984\r\nTEL;WORK:1\r\nEND:VCARD\r\nBEGIN:VCARD\r\nFN:An\r\n a\r\n"
        "item1.TEL;type=HOME:2\r\nEND:VCARD\r\n";
    setenv("PHONE_CONTACTS", (folder / "people").c_str(), 1);
    for (const std::string& file : {json, cards}) {
        write_file(folder / "people", file);
        const auto people = engine::contacts();
        ASSERT_FALSE(people.empty());
        EXPECT_EQ(people[0].name, "Raúl, Paz");
        EXPECT_EQ(people[0].numbers.at(0).type, "mobile");
        EXPECT_EQ(people[0].numbers.at(0).number, "+52 984");
    }
    app::Tree answer;
    app::fetch_contacts([&](const app::Tree& contacts) { answer = contacts; });
    engine::clock_advance(0);
    EXPECT_EQ(answer["status"].value(), "success");
    // Lists in a Tree count from 1, so this is the first person's first number. The vectors below
    // count from 0, where at(1) is Ana.
    EXPECT_EQ(answer["contacts"][1]["phoneNumbers"][1]["number"].value(), "+52 984");
    const std::string text = app::_Json_Prettify(answer);
    // The order of the fields matters to whoever reads the text, so name must precede
    // phoneNumbers, and type must precede number.
    EXPECT_LT(text.find("\"name\": \"Ra"), text.find("\"phoneNumbers\""));
    EXPECT_LT(text.find("\"type\": \"mobile\""), text.find("\"number\": \"+52 984\""));
    EXPECT_EQ(engine::contacts().at(1).name, "Ana");
    EXPECT_EQ(engine::contacts().at(1).numbers.at(0).type, "home");
    unsetenv("PHONE_CONTACTS");
}

TEST_F(Devices, FindsNamesInEveryAlphabetHoweverTheyAreTyped) {
    const std::pair<const char*, const char*> names[] = {
        {"Raúl ÑANDÚ", "raul nandu"}, {"МАРІЯ", "марія"}, {"Άννα", "αννα"}, {"रवि", "रवि"}, {"علي", "علي"}};
    // Both sides are reduced, so a search must treat the stored name and the typed text the same
    // way.
    for (const auto& [name, typed] : names)
        EXPECT_EQ(engine::plain_letters(name), engine::plain_letters(typed)) << name;
    // These differ in their vowel sign alone. Dropping such signs like accents would make
    // different names equal.
    EXPECT_NE(engine::plain_letters("रवि"), engine::plain_letters("रवा"));
}

TEST_F(Devices, WritesNamesInCapitalAndSmallLetters) {
    // Arabic has no capitals and digits have no case, so that row must come through unchanged both
    // ways.
    const std::pair<const char*, const char*> names[] = {
        {"JOSÉ NÚÑEZ", "josé núñez"}, {"AYŞE WAŁĘSA", "ayşe wałęsa"}, {"МАРІЯ", "марія"}, {"علي 3", "علي 3"}};
    for (const auto& [capitals, small] : names) {
        EXPECT_EQ(engine::in_capitals(small), capitals);
        EXPECT_EQ(engine::in_small_letters(capitals), small);
    }
}

}  // namespace

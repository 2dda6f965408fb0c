#pragma once
#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <string>

#include "engine/make.h"
#include "engine/window.h"
#include "tests/patience.h"

// What the tests of the engine's devices share: a phone without a sound card, a microphone or a keyring, and
// a fresh folder for each test.

namespace fs = std::filesystem;

struct BarePhone : testing::Environment {
    void SetUp() override {
        setenv("QT_QPA_PLATFORM", "offscreen", 1);
        setenv("PHONE_SOUND", "off", 1);
        setenv("PHONE_MICROPHONE", "none", 1);
        setenv("PHONE_KEYRING", "off", 1);
        engine::start({.title = "Devices"});
        engine::measure_text("", {}, 1);  // waits for the fonts: their thread reads what tests set below
    }
};
inline const auto* bare_phone = testing::AddGlobalTestEnvironment(new BarePhone);

class Devices : public testing::Test {
  protected:
    void SetUp() override { fs::create_directories(folder); }
    void TearDown() override { fs::remove_all(folder); }
    fs::path folder = fs::temp_directory_path() / ("devices-" + std::to_string(getpid()));
};

inline std::string read_file(const fs::path& path) {
    std::ifstream in(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(in), {}};
}

inline void write_file(const fs::path& path, const std::string& bytes) {
    std::ofstream(path, std::ios::binary) << bytes;
}

#pragma once
#include <string>

namespace app {

// One program serves one brand. The package names the folder that the app has on the phone.
struct Program {
    std::string brand = "quorvia", package = "test.quorvia";
};

// Starts the phone: window, folders, language, brand and shared state, then the start-up screen. Nothing here
// waits for the network.
void start(int argc, char** argv, const Program& = {});

}  // namespace app

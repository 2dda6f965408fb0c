#pragma once

namespace app {

// Starts the phone: window, folders, language, brand and shared state, then the start-up screen. Nothing here
// waits for the network.
void start(int argc, char** argv);

}  // namespace app

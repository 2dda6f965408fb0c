// The app up to its first drawn screen. Prints a line then.
#include <cstdio>
#include <cstdlib>

#include "app/startup.h"
#include "engine/window.h"

int main(int argc, char** argv) {
    app::start(argc, argv);
    while (engine::frames_drawn() == 0) engine::pump(0);
    std::puts("drawn");
    std::fflush(stdout);
    std::_Exit(0);
}

#include <cstdlib>

#include "app/startup.h"
#include "engine/window.h"

int main(int argc, char** argv) {
    app::start(argc, argv);
    // Without a display the phone is watched through a picture of what it shows.
    if (const char* picture = std::getenv("PHONE_PICTURE")) engine::keep_picture(picture);
    engine::run();
}

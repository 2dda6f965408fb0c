#include <fcntl.h>

#include <cstdlib>

#include "app/startup.h"
#include "engine/window.h"

int main(int argc, char** argv) {
    // The local server runs as long as this program keeps open what ./run gave it. A browser that is opened
    // from here may stay for days: it gets none of that.
    for (int file = 3; file < 10; ++file) fcntl(file, F_SETFD, FD_CLOEXEC);
    app::start(argc, argv, {BRAND, PACKAGE});
    // Without a display the phone is watched through a picture of what it shows.
    if (const char* picture = std::getenv("PHONE_PICTURE")) engine::keep_picture(picture);
    engine::run();
}

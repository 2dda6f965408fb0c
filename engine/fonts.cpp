#include <QtCore/QtGlobal>

#include "engine/inside/node.h"

// On a desktop, reading the configuration of all fonts takes longer than the rest of the start.
#if defined(Q_OS_LINUX) && !defined(Q_OS_ANDROID)
#include <fontconfig/fontconfig.h>

#include <future>

namespace engine {

static std::future<void> reading;

void read_fonts_beside() {
    reading = std::async(std::launch::async, [] { FcInit(); });
}
void wait_for_fonts() {
    if (reading.valid()) reading.get();
}

}  // namespace engine
#else
namespace engine {
void read_fonts_beside() {}
void wait_for_fonts() {}
}  // namespace engine
#endif

#include <QtCore/QtGlobal>

#include "engine/inside/node.h"

// On a desktop, reading the configuration of all fonts takes longer than the rest of the start.
#if defined(Q_OS_LINUX) && !defined(Q_OS_ANDROID)
#include <fontconfig/fontconfig.h>

#include <future>

namespace engine {

static std::future<void> reading;

// FcInit() also reads the configurations that this machine could have, but hasn't chosen.
static void read_fonts() {
    FcConfig* chosen = FcConfigCreate();
    const bool sound = FcConfigParseAndLoad(chosen, nullptr, FcTrue) && FcConfigSetCurrent(chosen);
    FcConfigDestroy(chosen);
    if (!sound) FcInit();
}

void read_fonts_beside() { reading = std::async(std::launch::async, read_fonts); }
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

#include "app/startup.h"
#include "engine/window.h"

int main(int argc, char** argv) {
    app::start(argc, argv);
    return engine::run();
}

/*
 * Keeps callbacks with the workplace in which they were added, drops those whose view has gone,
 * then hands the rest to run_at().
 */
#include "app/display/listeners.h"

#include "app/display/visit.h"

namespace app {

void Listeners::add(std::function<void()> listener) { all_.push_back({std::move(listener), workplace()}); }

void Listeners::tell() {
    std::erase_if(all_, [](const Listener& listener) { return listener.is_gone(); });
    const auto now = all_;  // one of them may enter another
    for (const Listener& listener : now) run_at(listener.place, listener.run);
}

}  // namespace app

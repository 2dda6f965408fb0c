#pragma once
#include <functional>
#include <string>
#include <vector>

#include "app/display/screens.h"

namespace app {

// Those who want to hear of something: any number, told in the order of entering. One that a screen enters
// when it is built works on that screen, and goes with it.
class Listeners {
  public:
    void add(std::function<void()> listener);
    void tell();

  private:
    struct Listener {
        std::function<void()> run;
        Workplace place;
        bool is_gone() const { return place.view.id() != 0 && !place.view; }
    };
    std::vector<Listener> all_;
};

}  // namespace app

#pragma once
#include <functional>
#include <memory>
#include <utility>

#include "app/display/screens.h"

namespace app {

// A visit begins with each screen change. What the running code shows belongs to a visit: code that a touch
// started to the one on the screen, the completion of a request to the one in which the request was sent. A
// late completion may store data and change its own screen, which the user may come back to: names, creators
// and the active display are those of the screen that asked. The services that switch screens or show
// messages do nothing for it.

// Counts the screen changes. The navigation service adds one at each, before the new screen's own code runs.
class VisitCounter {
  public:
    operator int() const { return count_; }
    // The code that switches the screen goes on in the new visit. What it asks there goes with that one.
    VisitCounter& operator++();

  private:
    int count_ = 0;
};
extern VisitCounter _visit;

// The visit of the running code. What a visit has locked or covered, an earlier one doesn't set free.
int visit_now();

// True while a completion runs whose user has moved on. Navigation and dialogs ask this first; so does what
// would go on for him, such as a message to his phone.
bool visit_is_over();

// Runs `work` as if the user had just touched something: what it shows, shows on any screen. Requests and
// timers that it starts are free of the old visit too, and those that repeat go on after the one that shows.
void whatever_shows(const std::function<void()>& work);
bool outlasts_visits();  // the running code is such work

// Runs `work` on a screen, which need not show, as part of the running visit.
void run_at(const Workplace&, const std::function<void()>& work);

// For all that calls back later: remembers a visit and its screen, and runs the callback as part of them.
class VisitOf {
  public:
    // The visit of the completion that is running, also where that goes on to another screen; code that a
    // touch started binds its callbacks to none.
    VisitOf();
    // The visit of the running code in any case: for requests, whose answers may come late. They still answer
    // the tap that has asked (see engine::tapped()).
    static VisitOf request();

    template <typename Work, typename... Arguments>
    void run(Work&& work, Arguments&&... arguments) const {
        const Running running(visit_, place_, outlasts_);
        engine::go_on_with_tap(tap_,
                               [&] { std::forward<Work>(work)(std::forward<Arguments>(arguments)...); });
    }

  private:
    VisitOf(std::shared_ptr<int> visit, Object tap) : visit_(std::move(visit)), tap_(tap), outlasts_(false) {}
    struct Running {
        Running(const std::shared_ptr<int>& visit, const Workplace& place, bool outlasts_visits);
        ~Running();
        std::shared_ptr<int> visit_before;
        Workplace place_before;
        int changes_before;
        bool outlasted_before;
    };
    friend void whatever_shows(const std::function<void()>& work);
    friend void run_at(const Workplace& place, const std::function<void()>& work);
    std::shared_ptr<int> visit_;
    Workplace place_ = workplace();
    Object tap_;
    bool outlasts_ = outlasts_visits();
};

}  // namespace app

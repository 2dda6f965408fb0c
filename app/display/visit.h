#pragma once
#include <functional>
#include <memory>
#include <utility>

namespace app {

// A visit begins with each screen change. What the running code shows belongs to a visit: code that a touch
// started to the one on the screen, the completion of a request to the one in which the request was sent. A
// late completion may store data, but the services that switch screens or show messages do nothing for it.

// Counts the screen changes. The navigation service adds one at each, before the new screen's own code runs.
class VisitCounter {
  public:
    operator int() const { return count_; }
    VisitCounter& operator++();  // the completion that switches the screen goes on in the new visit

  private:
    int count_ = 0;
};
extern VisitCounter _visit;

// True while a completion runs whose user has moved on. Navigation and dialogs ask this first.
bool visit_is_over();

// Runs `work` as if the user had just touched something: what it shows, shows on any screen. Requests and
// timers that it starts are free of the old visit too.
void whatever_shows(const std::function<void()>& work);

// For all that calls back later: remembers a visit, and runs the callback as part of it.
class VisitOf {
  public:
    // The visit of the completion that is running, also where that goes on to another screen; code that a
    // touch started binds its callbacks to none.
    VisitOf();
    // The visit of the running code in any case: for requests, whose answers may come late.
    static VisitOf request();

    template <typename Work, typename... Arguments>
    void run(Work&& work, Arguments&&... arguments) const {
        const Running running(visit_);
        std::forward<Work>(work)(std::forward<Arguments>(arguments)...);
    }

  private:
    explicit VisitOf(std::shared_ptr<int> visit) : visit_(std::move(visit)) {}
    struct Running {
        explicit Running(const std::shared_ptr<int>& visit);
        ~Running();
        std::shared_ptr<int> before;
    };
    std::shared_ptr<int> visit_;
};

}  // namespace app

#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <utility>

#include "app/display/screens.h"

// For whom and where the running code works. Each completion, timer and message runs as part of what has
// begun it, and these say whether that still counts:
//
// - A visit begins with each screen change. A late completion may store data and change its own screen, which
//   the user may come back to: names, creators and the active display are those of the screen that asked. The
//   services that switch screens or show messages do nothing for it.
// - What a user has begun is his. Once he has signed off it says nothing, leads nowhere, asks the server for
//   nothing more, and its timers end.
namespace app {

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

// True while code runs whose user has moved on or signed off. Navigation and dialogs ask this first; so does
// what would go on for him, such as a message to his phone.
bool visit_is_over();
bool user_has_left();

// A callback that does nothing once its user has moved on:
//
//     _DB_Retrieve_Light(_Server_URL, sql::item, {{"id", id}}, Resp_Item, unless_left(show_item));
template <class Work>
auto unless_left(Work work) {
    return [work = std::move(work)](const auto&... answer) {
        if (!visit_is_over()) work(answer...);
    };
}

// What is told or started `anywhere` doesn't end with its visit: _Msgbox(anywhere, "", why) shows on whatever
// screen its user is by now. See dialogs.h and timers.h.
struct Anywhere {
    explicit constexpr Anywhere(int) {}  // "{}" means something else
};
constexpr Anywhere anywhere{0};

// One try at something that takes a while: a transfer, a search, a form that is open. It lasts until the next
// one begins or it is ended, and no longer than the visit and the user who have begun it. Copies are the same
// one.
//
//     static Attempt transfer;
//     transfer.begin();
//     read_balance(transfer.unless_over(ask_to_confirm));
class Attempt {
  public:
    void begin();
    void begin(Anywhere);  // one that goes on while its user does something else
    void end();
    bool goes_on() const;

    // Of the one that goes on now: a callback that does nothing once that is over.
    template <class Work>
    auto unless_over(Work work) const {
        return [attempt = *this, work = std::move(work)](const auto&... answer) {
            if (attempt.goes_on()) work(answer...);
        };
    }

  private:
    struct Begun {
        std::optional<int> visit;  // none: any
        double user;
        bool is_over = false;
    };
    std::shared_ptr<Begun> begun_;
};

// Runs `work` as if the user had just touched something: what it shows, shows on any screen. Requests and
// timers that it starts are free of the old visit too, and those that repeat go on after the one that shows.
// It doesn't run once the user has signed off: the screens are the next one's.
void whatever_shows(const std::function<void()>& work);
bool outlasts_visits();  // the running code is such work

// The same for one user: what it tells reaches him alone. For `nobody` it goes on whoever is signed in, such
// as a receiver, or what somebody still owes the server, and names its user itself.
constexpr double nobody = 0;
void work_for(double user, const std::function<void()>& work);

// For the sign-in and the sign-off: the running code goes on for who is there now.
void user_has_changed();

// Runs `work` on a screen, which need not show, as part of the running visit.
void run_at(const Workplace&, const std::function<void()>& work);

// For all that calls back later: remembers a visit, its screen and its user, and runs the callback as part of
// them.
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
        const Running running(visit_, place_, outlasts_, user_);
        engine::go_on_with_tap(tap_,
                               [&] { std::forward<Work>(work)(std::forward<Arguments>(arguments)...); });
    }
    bool user_has_left() const;

  private:
    VisitOf(std::shared_ptr<int> visit, Object tap) : visit_(std::move(visit)), tap_(tap), outlasts_(false) {}
    struct Running {
        Running(const std::shared_ptr<int>& visit, const Workplace& place, bool outlasts_visits,
                std::optional<double> user);
        ~Running();
        std::shared_ptr<int> visit_before;
        Workplace place_before;
        int changes_before, users_before;
        bool outlasted_before;
        std::optional<double> user_before;
    };
    static double user_now();
    friend void whatever_shows(const std::function<void()>& work);
    friend void work_for(double user, const std::function<void()>& work);
    friend void run_at(const Workplace& place, const std::function<void()>& work);
    std::shared_ptr<int> visit_;
    Workplace place_ = workplace();
    Object tap_;
    bool outlasts_ = outlasts_visits();
    double user_ = user_now();
};

}  // namespace app

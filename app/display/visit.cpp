/*
 * Keeps track of the visit, screen and user that the running code belongs to. VisitOf::Running
 * swaps these in for the length of one callback and its destructor puts them back, so nested
 * callbacks work. A screen change or a change of user in between alters what is put back.
 */
#include "app/display/visit.h"

#include "app/values/globals.h"

namespace app {

namespace {
std::shared_ptr<int> running_visit;  // shared with the timers that the code has started; none: any visit
bool outlasting = false;
std::optional<double> running_user;  // none: whoever has just touched something; 0: nobody
int changes_of_user = 0;

// Work for nobody never counts as gone.
bool is_gone(double user) { return user != 0 && user != UserID; }
}  // namespace

VisitCounter _visit;

VisitCounter& VisitCounter::operator++() {
    // Compared before count_ grows. Code of visit 4 moves on to 5 with the counter, while a late
    // completion of visit 3 stays at 3 and remains over.
    if (running_visit && *running_visit == count_) ++*running_visit;
    outlasting = false;
    ++count_;
    return *this;
}

int visit_now() { return running_visit ? *running_visit : int{_visit}; }

bool visit_is_over() { return user_has_left() || visit_now() != _visit; }

bool user_has_left() { return running_user && is_gone(*running_user); }

void Attempt::begin() {
    begin(anywhere);
    begun_->visit = visit_now();
}

void Attempt::begin(Anywhere) {
    // Callbacks of the former try share its Begun, so marking that stops them; the new try gets
    // its own.
    end();
    begun_ = std::make_shared<Begun>(Begun{.user = UserID});
}

void Attempt::end() {
    if (begun_) begun_->is_over = true;
}

bool Attempt::goes_on() const {
    return begun_ && !begun_->is_over && begun_->visit.value_or(_visit) == _visit && begun_->user == UserID;
}

bool outlasts_visits() { return outlasting; }

void whatever_shows(const std::function<void()>& work) {
    if (user_has_left()) return;
    const VisitOf::Running running(nullptr, shown_screen(), true, running_user);
    work();
}

// Unlike whatever_shows, this runs the work even if that user has signed off.
void work_for(double user, const std::function<void()>& work) {
    const VisitOf::Running running(nullptr, shown_screen(), true, user);
    work();
}

void user_has_changed() {
    running_user.reset();
    ++changes_of_user;
}

void run_at(const Workplace& place, const std::function<void()>& work) {
    const VisitOf::Running running(running_visit, place, outlasting, running_user);
    work();
}

double VisitOf::user_now() { return running_user.value_or(UserID); }

VisitOf::VisitOf() : visit_(running_visit) {}

// A number of its own, so a later screen change doesn't move the request along.
VisitOf VisitOf::request() { return VisitOf(std::make_shared<int>(visit_now()), engine::tapped()); }

bool VisitOf::user_has_left() const { return is_gone(user_); }

// The visit is copied, so a screen change in one run of a repeating timer leaves the number for
// its next run alone. The copy is made before the exchange, as run_at passes running_visit itself.
VisitOf::Running::Running(const std::shared_ptr<int>& visit, const Workplace& place, bool outlasts_visits,
                          std::optional<double> user)
    : visit_before(std::exchange(running_visit, visit ? std::make_shared<int>(*visit) : nullptr)),
      place_before(workplace()),
      changes_before(_visit),
      users_before(changes_of_user),
      outlasted_before(std::exchange(outlasting, outlasts_visits)),
      user_before(std::exchange(running_user, user)) {
    work_at(place);
}

// Where the callback has led to another screen, code works there from now on, and for another user where he
// has changed.
VisitOf::Running::~Running() {
    running_visit = visit_before;
    outlasting = outlasted_before;
    running_user = users_before == changes_of_user ? user_before : std::nullopt;
    if (changes_before == _visit) work_at(place_before);
}

}  // namespace app

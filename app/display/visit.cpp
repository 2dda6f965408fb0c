#include "app/display/visit.h"

namespace app {

namespace {
std::shared_ptr<int> running_visit;  // shared with the timers that the code has started; none: any visit
bool outlasting = false;
}  // namespace

VisitCounter _visit;

VisitCounter& VisitCounter::operator++() {
    if (running_visit && *running_visit == count_) ++*running_visit;
    outlasting = false;
    ++count_;
    return *this;
}

int visit_now() { return running_visit ? *running_visit : int{_visit}; }

bool visit_is_over() { return visit_now() != _visit; }

bool outlasts_visits() { return outlasting; }

void whatever_shows(const std::function<void()>& work) {
    const VisitOf::Running running(nullptr, shown_screen(), true);
    work();
}

void run_at(const Workplace& place, const std::function<void()>& work) {
    const VisitOf::Running running(running_visit, place, outlasting);
    work();
}

VisitOf::VisitOf() : visit_(running_visit) {}

VisitOf VisitOf::request() { return VisitOf(std::make_shared<int>(visit_now()), engine::tapped()); }

VisitOf::Running::Running(const std::shared_ptr<int>& visit, const Workplace& place, bool outlasts_visits)
    : visit_before(std::exchange(running_visit, visit ? std::make_shared<int>(*visit) : nullptr)),
      place_before(workplace()),
      changes_before(_visit),
      outlasted_before(std::exchange(outlasting, outlasts_visits)) {
    work_at(place);
}

// Where the callback has led to another screen, code works there from now on.
VisitOf::Running::~Running() {
    running_visit = visit_before;
    outlasting = outlasted_before;
    if (changes_before == _visit) work_at(place_before);
}

}  // namespace app

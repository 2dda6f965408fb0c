/*
 * Holds which visit the running work belongs to, next to the counter _visit, so that work can
 * learn that its visit is over.
 */
#include "app/visit.h"

namespace app {

namespace {
constexpr int any_visit = -1;
int running_visit = any_visit;
}  // namespace

VisitCounter _visit;

VisitCounter& VisitCounter::operator++() {
    // Work of the current visit that moves the counter goes along: with both at 4, both become 5,
    // and visit_is_over stays false.
    if (running_visit == count_) ++running_visit;
    ++count_;
    return *this;
}

bool visit_is_over() { return running_visit != any_visit && running_visit != _visit; }

void whatever_shows(const std::function<void()>& work) {
    struct Free {
        int before = std::exchange(running_visit, any_visit);
        ~Free() { running_visit = before; }
    } const free;
    work();
}

VisitOf::VisitOf() : visit_(running_visit) {}

VisitOf VisitOf::request() { return VisitOf(running_visit == any_visit ? int{_visit} : running_visit); }

VisitOf::Running::Running(int visit) : before(std::exchange(running_visit, visit)) {}
VisitOf::Running::~Running() { running_visit = before; }

}  // namespace app

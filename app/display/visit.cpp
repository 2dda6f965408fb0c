#include "app/display/visit.h"

namespace app {

namespace {
std::shared_ptr<int> running_visit;  // shared with the timers that the code has started; none: any visit
}  // namespace

VisitCounter _visit;

VisitCounter& VisitCounter::operator++() {
    if (running_visit && *running_visit == count_) ++*running_visit;
    ++count_;
    return *this;
}

bool visit_is_over() { return running_visit && *running_visit != _visit; }

void whatever_shows(const std::function<void()>& work) {
    struct Free {
        std::shared_ptr<int> before = std::exchange(running_visit, nullptr);
        ~Free() { running_visit = before; }
    } const free;
    work();
}

VisitOf::VisitOf() : visit_(running_visit) {}

VisitOf VisitOf::request() {
    return VisitOf(std::make_shared<int>(running_visit ? *running_visit : int{_visit}));
}

VisitOf::Running::Running(const std::shared_ptr<int>& visit)
    : before(std::exchange(running_visit, visit ? std::make_shared<int>(*visit) : nullptr)) {}
VisitOf::Running::~Running() { running_visit = before; }

}  // namespace app

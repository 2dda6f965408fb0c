#pragma once

namespace app {

// Who wants to hear of something enters beside the function that hears it, before the app begins:
//
//     static const AtStart hears_of_ends{[] { on_due_state(end_of_trip, take_end); }};
//
// Within a function it runs once, at the first call.
class AtStart {
  public:
    explicit AtStart(void (*enter)()) { enter(); }
};

}  // namespace app

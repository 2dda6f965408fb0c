/*
 * Collects the messages tied to a ride's current step, emptying the list before it closes them.
 */
#include "screens/ride/step.h"

#include <utility>
#include <vector>

#include "app/display/dialogs.h"

namespace app {

static std::vector<MessageId> about_step;

void goes_with_step() { about_step.push_back(latest_message()); }

void end_step() {
    for (const MessageId message : std::exchange(about_step, {})) close_message(message);
}

}  // namespace app

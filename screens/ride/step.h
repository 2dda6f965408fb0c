#pragma once

namespace app {

// A ride goes on, also while its user is being asked something: a driver takes it, it starts, it ends,
// somebody cancels it. What was said or asked about the step before goes then. All else, such as whether he
// needs help, stays until he has answered.
void goes_with_step();  // the message that was given just now
void end_step();

}  // namespace app

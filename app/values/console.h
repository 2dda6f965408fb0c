#pragma once
#include <initializer_list>

#include "app/values/value.h"

namespace app {

void print_line(std::initializer_list<Value> parts);

// Writes texts and numbers, one after the other, as one line for developers; what is missing shows as "nil".
// No password, key, card number or address with a query string belongs here.
template <class... Part>
void _Print_Console(const Part&... parts) {
    print_line({Value(parts)...});
}

// The same for a mistake in the app's own code. The phone goes on; a test's phone fails.
template <class... Part>
void print_fault(const Part&... parts) {
    _Print_Console("FAULT: ", parts...);
}

}  // namespace app

/*
 * Joins the parts without separators and flushes, so that the line doesn't wait in a buffer.
 */
#include "app/values/console.h"

#include <cstdio>

namespace app {

void print_line(std::initializer_list<Value> parts) {
    std::string line;
    for (const Value& part : parts) line += part.missing() ? "nil" : part.text();
    std::puts(line.c_str());
    std::fflush(stdout);
}

}  // namespace app

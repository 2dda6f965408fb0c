#pragma once
#include <functional>
#include <string>

#include "app/platform/query.h"

namespace app {

// Runs a statement that only the server has, by its number: those that create records, which answer the new
// id as NEWID, and the one that tells which tickets are for sale. A repeated creation, with the same random
// key 'r', answers the same record again.
void run_script(const std::string& number, const Parameters&, Response&, std::function<void()> on_done,
                std::function<void()> on_failed);

}  // namespace app

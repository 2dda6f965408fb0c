#pragma once
#include <functional>
#include <string>

#include "app/platform/query.h"

namespace app {

// Runs a statement of the script endpoint: those that create records, which answer the new id as NEWID, and
// the one that tells which tickets are for sale. A repeated creation, with the same random key 'r', answers
// the same record again. `values` are the statement's, as _DB_Data64() or _DB_Data() writes their
// pairs_text().
void run_script(const NumberedStatement&, const std::string& values, Response&, std::function<void()> on_done,
                std::function<void()> on_failed);

}  // namespace app

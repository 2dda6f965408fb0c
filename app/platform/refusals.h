#pragma once
#include <string>

#include "app/values/record.h"

namespace app {

// Why the server has refused, in the user's language: "The wallet balance is too low." Then it would refuse
// again. "" for all else, such as words of its database, which are for nobody and may be different next time.
std::string reason_to_read(const Response&);

}  // namespace app

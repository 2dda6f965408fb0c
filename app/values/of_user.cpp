#include "app/values/of_user.h"

#include <vector>

#include "app/values/array.h"
#include "app/values/record.h"
#include "app/values/storage.h"

namespace app {

// Entered before main() begins, in any order.
static std::vector<std::function<void()>>& all() {
    static std::vector<std::function<void()>> entered;
    return entered;
}

static List& kept() {
    static List entered;
    return entered;
}

OfUser::OfUser(std::function<void()> forget) { all().push_back(std::move(forget)); }
OfPhone::OfPhone(std::string documents) { kept().add(std::move(documents)); }

void forget_user() {
    for (const auto& forget : all()) forget();
    Response::clear_all();
    forget_documents(kept());
    _Delete_All_Temporary_Files();
}

}  // namespace app

#include "app/values/of_user.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "app/values/array.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/record.h"
#include "app/values/storage.h"
#include "app/values/text.h"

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

static List& kept_by_user() {
    static List entered;
    return entered;
}

OfUser::OfUser(std::function<void()> forget) { all().push_back(std::move(forget)); }
OfPhone::OfPhone(std::string documents) { kept().add(std::move(documents)); }
KeptByUser::KeptByUser(std::initializer_list<std::string> documents) {
    for (const std::string& start : documents) kept_by_user().add(start);
}

// ---- what is kept by each user

static std::optional<double> absent_user;

DocumentsOf::DocumentsOf(double user) : before_(std::exchange(absent_user, user)) {}
DocumentsOf::~DocumentsOf() { absent_user = before_; }

static std::string own_folder() {
    const double user = absent_user.value_or(UserID);
    return user == 0 ? "" : "User_" + _Str(user);
}

std::string folder_of_user(const std::string& document) {
    const auto begins_name = [&](const std::string& start) { return document.starts_with(start); };
    return std::any_of(kept_by_user().begin(), kept_by_user().end(), begins_name) ? own_folder() : "";
}

static void take_over(const std::string& name) {
    const bool has_own = _Exists(name);
    std::string content;
    {
        const DocumentsOf nobody(0);
        content = _Read_From_Disk(name);
    }
    if (!has_own && !_Save_To_Disk(name, content)) return;
    const DocumentsOf nobody(0);
    _Delete_File(name);
}

void take_over_documents() {
    if (own_folder().empty()) return;
    for (const std::string& start : kept_by_user())
        for (const std::string& name : _String_to_Table(_Dir("$D_", start), field_separator))
            if (name.starts_with(start)) take_over(name);
}

void forget_kept_documents() { delete_folder(own_folder()); }

void forget_user() {
    for (const auto& forget : all()) forget();
    Response::clear_all();
    forget_documents(kept());
    _Delete_All_Temporary_Files();
}

}  // namespace app

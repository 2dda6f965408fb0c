#include "screens/games/coins.h"

#include <algorithm>
#include <charconv>
#include <optional>
#include <utility>
#include <vector>

#include "app/display/dialogs.h"
#include "app/display/timers.h"
#include "app/display/visit.h"
#include "app/platform/query.h"
#include "app/values/build_settings.h"
#include "app/values/dictionary.h"
#include "app/values/encoding.h"
#include "app/values/globals.h"
#include "app/values/storage.h"
#include "app/values/text.h"

namespace app {
namespace {

constexpr int64_t most_coins = 999'999'999'999'999'999;  // what the server stores has 18 digits
constexpr double next_attempt_ms = 5000;

// A decimal number: coins have no parts, but some servers write them.
std::optional<int64_t> whole_number(const std::string& text) {
    int64_t number = 0;
    const char* const end = text.data() + text.size();
    const auto [rest, error] = std::from_chars(text.data(), end, number);
    const bool is_decimal =
        rest == end ||
        (*rest == '.' && std::all_of(rest + 1, end, [](char c) { return c >= '0' && c <= '9'; }));
    return error == std::errc() && is_decimal ? std::optional(number) : std::nullopt;
}

// The answer may be empty for a user without coins.
bool is_balance(const std::string& answer) { return answer.empty() || whole_number(answer).has_value(); }

Response __Resp_Get_Coins_Balance{"__Resp_Get_Coins_Balance", is_balance};
Response __Resp_Update_User_Coins{"__Resp_Update_User_Coins", answers::done};

struct Question {
    VisitOf visit;
    std::function<void()> on_answer;
};

// The total of one user. The server has one of `told`: the last that it has confirmed, then what it was told
// since without a word from it.
struct Purse {
    double user = -1;
    int64_t total = 0;
    std::vector<int64_t> told;
    std::optional<int64_t> heard;  // the last answer, while it may still be half of one
    // Whether the server has heard the last total, nobody has told; he may have played on another phone.
    bool is_unsure = false;
    std::vector<Question> questions;

    bool lacks_nothing() const { return told.size() == 1 && told[0] == total; }
    bool may_be(int64_t balance) const { return std::ranges::find(told, balance) != told.end(); }
};

bool is_asking = false;  // one request at a time, so that none overtakes another
Timer next_attempt = 0;

// ---- what the server may lack lies on the device

const ToBeSent won_coins{"Coins_"};
std::string key_of(const Purse& purse) { return "$D_Coins_" + _Str(purse.user); }

void keep(const Purse& purse) {
    if (purse.lacks_nothing()) {
        _Delete_File(key_of(purse));
        return;
    }
    std::string totals;
    for (const int64_t total : purse.told) totals += std::to_string(total) + " ";
    _Save_To_Disk(key_of(purse), _dEnc(totals + std::to_string(purse.total), build::level_keys.first,
                                       build::level_keys.second));
}

Purse kept_purse(double user) {
    Purse purse{.user = user};
    const std::string totals =
        _dDen(_Read_From_Disk(key_of(purse)), build::level_keys.first, build::level_keys.second);
    for (const std::string& total : _String_to_Table(totals, " "))
        if (const auto number = whole_number(total)) purse.told.push_back(*number);
    if (purse.told.size() < 2) return {.user = user};
    purse.total = purse.told.back();
    purse.told.pop_back();
    purse.is_unsure = true;
    return purse;
}

Purse& purse() {
    static Purse purse;
    if (purse.user != UserID) purse = kept_purse(UserID);
    return purse;
}

// ---- one queue for all that the server is told and asked

void go_on();

Parameters who() { return {{"Db", _ASP_Db}, {"Pwd", _ASP_Pwd}, {"User_Id", UserID}}; }

// A screen that still waits for the balance stays among those that ask.
void answer_questions() {
    for (const Question& question : std::exchange(purse().questions, {}))
        question.visit.run([&] {
            question.on_answer();
            if (Waiting_for_coins_balance && !visit_is_over()) purse().questions.push_back(question);
        });
}

void try_again_later() {
    answer_questions();
    next_attempt = _Timer_Create(next_attempt_ms, go_on);
}

// A page may be the server's word for "done", or a stranger's: then the next balance tells.
void __User_Coins_Updated(double user, int64_t sent) {
    is_asking = false;
    if (user != UserID) return go_on();
    purse().is_unsure = __Resp_Update_User_Coins.failed();
    if (purse().is_unsure) return try_again_later();
    purse().told = {sent};
    keep(purse());
    go_on();
}

void tell_total() {
    Purse& mine = purse();
    if (mine.told.empty() || mine.told.back() != mine.total) mine.told.push_back(mine.total);
    keep(mine);
    Parameters parameters = who();
    parameters.emplace_back("Coins", std::to_string(mine.total));
    _Plain_Request("/update_user_coins.asp", parameters, __Resp_Update_User_Coins,
                   [user = UserID, sent = mine.total] { __User_Coins_Updated(user, sent); });
}

// Coins that were won meanwhile still count, unless the user has played elsewhere since.
void take_balance(int64_t balance) {
    Purse& mine = purse();
    if (!mine.is_unsure || !mine.may_be(balance)) mine.total = balance;
    mine.is_unsure = false;
    mine.told = {balance};
    mine.heard.reset();
    keep(mine);
    Waiting_for_coins_balance = false;
}

// A bad network cuts answers or empties them, and half a number is one, too: a fortune would be gone. What
// the phone didn't expect counts when two answers agree.
bool is_certain(int64_t balance) {
    Purse& mine = purse();
    return mine.may_be(balance) || std::exchange(mine.heard, balance) == balance;
}

void __Coins_Balance_Received(double user, int64_t total_before) {
    is_asking = false;
    const bool is_overtaken = user != UserID || total_before != purse().total;
    if (is_overtaken) return go_on();
    if (__Resp_Get_Coins_Balance.failed()) return try_again_later();
    const int64_t balance = whole_number(__Resp_Get_Coins_Balance.text()).value_or(0);
    if (!is_certain(balance)) return go_on();
    take_balance(balance);
    answer_questions();
    go_on();
}

void ask_balance() {
    _Plain_Request("/Get_Coins_Balance.asp", who(), __Resp_Get_Coins_Balance,
                   [user = UserID, total = purse().total] { __Coins_Balance_Received(user, total); });
}

// None of it belongs to a visit, because the winner may have left the game. The purse is that of whoever is
// there.
void go_on() {
    if (is_asking) return;
    const Purse& mine = purse();
    const bool is_due = !mine.told.empty() && !mine.lacks_nothing();
    if (!is_due && mine.questions.empty()) return;
    is_asking = true;
    _Timer_Cancel(next_attempt);
    work_for(nobody, is_due && !mine.is_unsure ? tell_total : ask_balance);
}

std::string grouped(const std::string& digits) {
    std::string text;
    for (size_t i = 0; i < digits.size(); ++i) {
        if (i > 0 && digits[i - 1] != '-' && (digits.size() - i) % 3 == 0) text += ',';
        text += digits[i];
    }
    return text;
}

}  // namespace

int64_t coins() { return purse().total; }

void add_coins(int64_t change) {
    Purse& mine = purse();
    mine.total = std::clamp<int64_t>(mine.total + change, 0, most_coins);
    keep(mine);
    go_on();
}

void ask_for_coins(std::function<void()> on_answer) {
    Waiting_for_coins_balance = true;
    purse().questions.push_back({VisitOf::request(), std::move(on_answer)});
    go_on();
}

bool coins_can_be_played() {
    if (Waiting_for_coins_balance)
        _Msgbox("", _Word("Please wait for the system to retrieve your current coins balance."));
    return !Waiting_for_coins_balance;
}

std::string coins_to_read(int64_t coins) { return grouped(std::to_string(coins)); }
std::string thousands_to_read(int64_t coins) { return coins_to_read(coins / 1000) + " K"; }

}  // namespace app

#include "app/platform/notices.h"

#include <algorithm>
#include <deque>
#include <utility>

#include "app/display/timers.h"
#include "app/display/visit.h"
#include "app/platform/messaging.h"
#include "app/values/dates.h"
#include "app/values/numbers.h"
#include "app/values/of_user.h"
#include "app/values/storage.h"
#include "app/values/text.h"

namespace app {
namespace {

const ToBeSent notices{"Notices"};
constexpr const char* kept_on_device = "$D_Notices.dat";

struct DueNotice {
    std::string message;           // for the gateway
    std::string text, key1, key2;  // of the statement that tells whether it is news
    double written = 0;            // by the phone's clock, in seconds
    Parameters parameters;
    bool is_fresh = false;  // not kept on the device: nothing has happened since it was written
};

Response Resp_Notice{"Resp_Notice"}, Resp_Is_News{"Resp_Is_News"};
size_t tried = 0;  // of those that are due, since the last pause
bool is_under_way = false;
Timer next_attempt = 0;
constexpr double first_pause_ms = 5000, longest_pause_ms = 60000;
double pause_ms = first_pause_ms;

// ---- the file: a row for each notice

List row_of(const DueNotice& notice) {
    List row{notice.message, notice.text, notice.key1, notice.key2, _Str(notice.written)};
    for (const auto& [name, value] : notice.parameters) {
        row.add(name);
        row.add(value);
    }
    return row;
}

DueNotice notice_of(const List& row) {
    DueNotice notice{row[1], row[2], row[3], row[4], _Val(row[5]), {}};
    for (double i = 6; i < row.count(); i += 2) notice.parameters.emplace_back(row[i], row[i + 1]);
    return notice;
}

std::deque<DueNotice>& due() {
    static std::deque<DueNotice> notices = [] {
        std::deque<DueNotice> kept;
        for (const List& row : read_rows(kept_on_device)) kept.push_back(notice_of(row));
        return kept;
    }();
    return notices;
}

void keep() {
    Rows rows;
    for (const DueNotice& notice : due()) rows.add(row_of(notice));
    save_rows(kept_on_device, rows);  // on a full phone they are sent all the same, as long as the app runs
}

// ---- one at a time, in their order. The gateway may refuse one for good, such as to a number that nobody
// has: it holds up no other.

void try_next();

void settle() {
    due().erase(due().begin() + static_cast<std::ptrdiff_t>(tried));
    keep();
    pause_ms = first_pause_ms;
    try_next();
}

void try_again_later() {
    tried = 0;
    for (DueNotice& notice : due()) notice.is_fresh = false;  // those behind it wait, too
    next_attempt = _Timer_Create(pause_ms, deliver_due_notices);
    pause_ms = std::min(2 * pause_ms, longest_pause_ms);
}

// The gateway may answer with a page, and so may a hotel: one counts when the server has answered just
// before.
bool is_taken() { return !Resp_Notice.failed() && (answers::no_page(Resp_Notice) || !due()[tried].is_fresh); }

void send() {
    send_to_gateway(due()[tried].message, "", Resp_Notice, [] {
        is_under_way = false;
        if (is_taken()) return settle();
        ++tried;
        try_next();
    });
}

void ask_whether_news() {
    constexpr double a_day = 24 * 60 * 60;
    const DueNotice& notice = due()[tried];
    if (clock_now() - notice.written > a_day) {  // its number may belong to nobody
        is_under_way = false;
        return settle();
    }
    const auto answered = [] {
        if (Resp_Is_News.found()) return send();
        is_under_way = false;
        Resp_Is_News.none() ? settle() : try_again_later();
    };
    _DB_Retrieve_Light(_Server_URL, {notice.text, notice.key1, notice.key2}, notice.parameters, Resp_Is_News,
                       answered, either_way);
}

void try_next() {
    if (due().empty()) return void(tried = 0);
    if (tried >= due().size()) return try_again_later();
    is_under_way = true;
    work_for(nobody, due()[tried].is_fresh ? send : ask_whether_news);
}

}  // namespace

void deliver_due_notices() {
    if (is_under_way) return;
    _Timer_Cancel(next_attempt);
    try_next();
}

void send_notice(const Notice& notice, const Statement& news, const Parameters& parameters) {
    if (notice.phone.empty()) return;
    due().push_back({template_message(notice.system, notice.phone, notice.name,
                                      {notice.text1, notice.text2, notice.text3}),
                     std::string(news.text), std::string(news.key1), std::string(news.key2), clock_now(),
                     parameters, true});
    keep();
    deliver_due_notices();
}

}  // namespace app

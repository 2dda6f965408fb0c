#include "app/platform/notices.h"

#include <algorithm>
#include <deque>
#include <utility>

#include "app/display/timers.h"
#include "app/display/visit.h"
#include "app/platform/messaging.h"
#include "app/values/numbers.h"
#include "app/values/of_user.h"
#include "app/values/storage.h"

namespace app {
namespace {

const OfPhone notices_of_phone{"Notices"};
constexpr const char* kept_on_device = "$D_Notices.dat";

struct DueNotice {
    std::string message, text, key1,
        key2;  // for the gateway, and the statement that tells whether it is news
    Parameters parameters;
    bool is_fresh = false;  // not kept on the device: nothing has happened since it was written
};

Response Resp_Notice{"Resp_Notice"}, Resp_Is_News{"Resp_Is_News"};
bool is_under_way = false;
Timer next_attempt = 0;
constexpr double first_pause_ms = 5000, longest_pause_ms = 60000;
double pause_ms = first_pause_ms;

// ---- the file: a row for each notice

List row_of(const DueNotice& notice) {
    List row{notice.message, notice.text, notice.key1, notice.key2};
    for (const auto& [name, value] : notice.parameters) {
        row.add(name);
        row.add(value);
    }
    return row;
}

DueNotice notice_of(const List& row) {
    DueNotice notice{row[1], row[2], row[3], row[4], {}};
    for (double i = 5; i < row.count(); i += 2) notice.parameters.emplace_back(row[i], row[i + 1]);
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

// ---- one at a time, in their order

void settle_first() {
    due().pop_front();
    keep();
    pause_ms = first_pause_ms;
    deliver_due_notices();
}

void try_again_later() {
    for (DueNotice& notice : due()) notice.is_fresh = false;  // those behind it wait, too
    next_attempt = _Timer_Create(pause_ms, deliver_due_notices);
    pause_ms = std::min(2 * pause_ms, longest_pause_ms);
}

// The gateway may answer with a page, and so may a hotel: one counts when the server has answered just
// before.
bool is_taken() {
    return !Resp_Notice.failed() && (answers::no_page(Resp_Notice) || !due().front().is_fresh);
}

void send_first() {
    send_to_gateway(due().front().message, "", Resp_Notice, [] {
        is_under_way = false;
        is_taken() ? settle_first() : try_again_later();
    });
}

void ask_about_first() {
    const DueNotice& notice = due().front();
    const auto answered = [] {
        if (Resp_Is_News.found()) return send_first();
        is_under_way = false;
        const bool is_old = Resp_Is_News.none() || Resp_Is_News.DB_WARNINGERROR == true;
        is_old ? settle_first() : try_again_later();
    };
    _DB_Retrieve_Light(_Server_URL, {notice.text, notice.key1, notice.key2}, notice.parameters, Resp_Is_News,
                       answered, either_way);
}

}  // namespace

void deliver_due_notices() {
    if (is_under_way || due().empty()) return;
    is_under_way = true;
    _Timer_Cancel(next_attempt);
    whatever_shows(due().front().is_fresh ? send_first : ask_about_first);
}

void send_notice(const Notice& notice, const Statement& news, const Parameters& parameters) {
    due().push_back({template_message(notice.system, notice.phone, notice.name,
                                      {notice.text1, notice.text2, notice.text3}),
                     std::string(news.text), std::string(news.key1), std::string(news.key2), parameters,
                     true});
    keep();
    deliver_due_notices();
}

}  // namespace app

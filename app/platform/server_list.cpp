/*
 * Keeps a scrolling list in step with answers of the server. A load asks its questions, and each
 * answer waits until the list is untouched; then it replaces the record and the rows if it brings
 * something new, and the scroll position is restored. Rows hold just the number of their record,
 * so `record` and the table have to change together. A failed load marks the list stale, and a
 * timer tries again while it is visible. Every load gets a new number in load_, by which work of
 * an earlier one is known.
 */
#include "app/platform/server_list.h"

#include <algorithm>

#include "app/display/dialogs.h"
#include "app/display/layout.h"
#include "app/display/screens.h"
#include "app/display/style.h"
#include "app/display/timers.h"
#include "app/display/visit.h"
#include "app/values/dictionary.h"
#include "engine/table.h"

namespace app {

// The byte 0xFA occurs in no valid UTF-8 text, so no ordinary value equals this mark.
static const std::string message_row = "\xFAmessage";  // marks the row that stands where there are none

void ServerList::create(Parts parts, double top, double bottom) {
    parts_ = std::move(parts);
    nothing = parts_.nothing;
    has_rows_ = false;
    // In an area of its own: a list that is brought to the front covers no bar of its screen.
    area_ = engine::make_group({_scene_globalScene, 0, top, look::width, bottom - top, 0, 0});
    const Inside area(area_);
    table = _Create_Table(
        parts_.name, look::center, (bottom - top) / 2, look::width, bottom - top,
        [this](const RowEvent& event) { draw(event); }, on_release());
    keep_rows(table);
    waiting_ = parts_.waiting ? parts_.waiting
                              : wait_picture("wait_for_" + parts_.name, look::center, (bottom - top) / 2);
    begin_rows();
    constexpr double between_looks = 10000;
    // The timer's function uses this object, which therefore has to live until end() cancels the
    // timer.
    looking_ = screen_timer(between_looks, [this] { look_for_server(); });
}

// open_row takes the place of on_release when both are given, and a touch on a row without a
// record then does nothing.
RowHandler ServerList::on_release() const {
    if (!parts_.open_row) return parts_.on_release;
    return [this](const RowEvent& event) {
        if (const auto row = row_of(event.data)) parts_.open_row(*row);
    };
}

// The area is placed by its top, the table by its centre within the area: from 100 to 500 the
// height is 400 and the centre lies at 200. create() follows the same rule.
void ServerList::resize(double top, double bottom) {
    area_.move(0, top);
    area_.resize(look::width, bottom - top);
    table.resize(look::width, bottom - top);
    table.move(look::center, (bottom - top) / 2);
}

void ServerList::show(bool shown) { area_.show(shown); }

// ---- loading

void ServerList::drop_questions() {
    for (const engine::HttpId question : questions_) _Get_Url_Cancel(question);
    questions_.clear();
    // Cancelling alone doesn't mark what has been prepared for the old load; the new number does.
    ++load_;
}

void ServerList::end() {
    drop_questions();
    _Timer_Cancel(looking_);
}

void ServerList::load() {
    drop_questions();
    // Cleared before the questions go out, since their answers may set it again.
    is_stale_ = false;
    parts_.load();
}

void ServerList::renew() {
    is_in_passing_ = false;
    waiting_.show(!has_rows_);
    load();
    // load_ is captured after load() has raised it; taken earlier, it would never match and the
    // long wait would not be told.
    if (!has_rows_)
        tell_long_wait(waiting_, [this, load = load_] { return load == load_ && waiting_.is_visible(); });
}

// Asks without a waiting picture, and a failure stays silent. Gives false, and asks nothing, while
// a question is under way or the waiting picture shows.
bool ServerList::look_for_news() {
    const bool is_asking = std::any_of(questions_.begin(), questions_.end(), engine::http_is_under_way);
    if (is_asking || waiting_.is_visible()) return false;
    is_in_passing_ = true;
    load();
    return true;
}

void ServerList::forget() {
    record = {};
    shown_ = "";
    has_rows_ = false;
    begin_rows();
}

void ServerList::ask(const Statement& statement, const Parameters& parameters, Response& response,
                     std::function<void()> next) {
    const auto answered = [this, &response, next = std::move(next)] {
        // Adds to the mark and never clears it, so one failed question among several leaves the
        // load stale.
        is_stale_ |= response.failed();
        next();
    };
    _DB_Retrieve_Light(_Server_URL, statement, parameters, response, in_this_load(answered), either_way);
    // Has to follow the request directly, as the next one sent from anywhere replaces this id.
    questions_.push_back(_Get_Url_RequestID);
}

void ServerList::fill(const Statement& statement, const Parameters& parameters, Response& response,
                      std::function<void()> add_rows) {
    ask(statement, parameters, response,
        [this, &response, add_rows = std::move(add_rows)] { show_answer(response, add_rows); });
}

// A question under way is waited for: the list is stale when that has failed.
void ServerList::look_for_server() {
    if (!is_stale_ || !area_.is_visible()) return;
    shown_ = "";  // what was missed may not be in the last answer
    look_for_news();
}

// ---- rows

// The page shows through the rows, and the shadows of cards.
static void add_clear(const std::function<void()>& add_rows) {
    if (!add_rows) return;
    // The row colour is shared by all lists, so it is put back once these rows are added.
    const engine::Color others = std::exchange(style_now.row_color, look::clear);
    add_rows();
    style_now.row_color = others;
}

void ServerList::begin_rows() {
    _Delete_All_Rows(table);
    add_clear(parts_.add_head);
}

// One that holds nothing but a number stands for that row of the answer.
std::optional<Row> ServerList::row_of(const Array<Value>& values) const {
    const double number = values[1].number();
    // With three records the numbers 1 to 3 give a row; 0, 4 or a row of several values, such as
    // the message, give none.
    if (values.count() != 1 || number < 1 || number > record.RECORDCOUNT) return {};
    return Row(record, number);
}

void ServerList::add_row(const Row& row) {
    const double height = parts_.height_of ? parts_.height_of(row) : parts_.row_height;
    // The row keeps only its number, and draw() fetches the record by it later.
    _Insert_Row(table, 0, height, !parts_.open_row, row.number());
}

void ServerList::add_rows() {
    for (const Row row : record) add_row(row);
}

static std::string joined(const Array<Value>& values) {
    std::string text;
    // The break after each value keeps "ab", "c" apart from "a", "bc".
    for (const Value& value : values) text += value.text() + '\n';
    return text;
}

// Gives each table row a name that survives a reload: its ID, or else its values. The index in
// names_ is that of the row in the table.
void ServerList::name_rows() {
    names_.clear();
    for (const Array<Value>& values : rows_in(table)) {
        const auto row = row_of(values);
        names_.push_back(row && row->has("ID") ? (*row)["ID"].text() : joined(values));
    }
}

// From the first row in view on. A list at its top stays there, and shows what is new.
std::vector<ServerList::Spot> ServerList::spots() const {
    const double y = engine::scroll_position(table).y;
    std::vector<Spot> spots;
    if (y <= 0) return spots;
    // Notes how far each row lies from the top of the view: a row at 300 in a list scrolled to 320
    // gets -20. If it later stands at 380, return_to() scrolls to 400, and it appears unmoved.
    for (int row = std::max(0, engine::row_at(table, y)); row < int(names_.size()); ++row)
        spots.push_back({names_[size_t(row)], engine::row_top(table, row) - y});
    return spots;
}

// Uses the first noted row that still exists, so a deleted one hands over to the next. If none is
// left, the position stays as put_rows() has set it.
void ServerList::return_to(const std::vector<Spot>& spots) {
    for (const Spot& spot : spots) {
        const auto found = std::find(names_.begin(), names_.end(), spot.name);
        if (found == names_.end()) continue;
        return engine::scroll_to(table, {0, engine::row_top(table, int(found - names_.begin())) - spot.y});
    }
}

void ServerList::put_rows(const std::function<void()>& add_rows) {
    waiting_.show(false);
    // Has to be read before begin_rows(), which deletes the rows that it measures; return_to() in
    // turn needs the new names.
    const std::vector<Spot> before = spots();
    const engine::Point left_at = engine::scroll_position(table);
    begin_rows();
    add_clear(add_rows);
    add_clear(parts_.add_foot);
    name_rows();
    engine::scroll_to(table, left_at);
    return_to(before);
}

void ServerList::show_rows(bool has_rows, const std::function<void()>& add_rows) {
    has_rows_ = has_rows;
    put_rows(has_rows ? add_rows : [this] { add_message(false); });
}

void ServerList::show_failure() {
    is_stale_ = true;
    waiting_.show(false);
    // The rows stay as they are, and the stale mark makes the timer ask again.
    if (is_in_passing_) return;
    shown_ = "";
    // Rows already there are worth more than a message in their place, so only a passing note
    // appears.
    if (has_rows_) return tell_no_connection();
    put_rows([this] { add_message(true); });
}

void ServerList::once_untouched(std::function<void()> work) {
    const auto in_its_visit = [work = std::move(work), visit = VisitOf()] { visit.run(work); };
    engine::once_untouched(area_, in_this_load(in_its_visit));
}

void ServerList::show_rows_of(const std::string& answer, bool has_rows, std::function<void()> add_rows) {
    once_untouched([this, answer, has_rows, add_rows = std::move(add_rows)] {
        // Checked when the list is free and not when the answer came, as another may have been
        // shown in between.
        if (!is_news(answer)) return;
        shown_ = answer;
        show_rows(has_rows, add_rows);
    });
}

// The response is read only once the list is untouched, so it has to live until then.
void ServerList::show_answer(const Response& response, std::function<void()> add_rows) {
    once_untouched([this, &response, add_rows = std::move(add_rows)] { take_answer(response, add_rows); });
}

void ServerList::take_answer(const Response& response, const std::function<void()>& own_rows) {
    if (response.failed()) return show_failure();
    if (!is_news(response.text())) return;
    // Replaced before the rows are added, since add_rows() walks through it.
    record = response.DB_REC;
    shown_ = response.text();
    show_rows(
        response.found(), own_rows ? own_rows : [this] { add_rows(); });
}

void ServerList::add_message(bool is_offline) {
    const std::string text = is_offline ? _Word("We can't reach our server right now.") : nothing;
    // The offline row is higher to make room for the button that draw() puts at 232.
    _Insert_Row(table, 0, is_offline ? 272 : 200, true, message_row, text, is_offline);
}

void ServerList::draw(const RowEvent& event) {
    // A row of the record without a draw_row goes on to on_row, like the rows that the caller has
    // added himself.
    if (const auto row = row_of(event.data); row && parts_.draw_row) return parts_.draw_row(*row);
    if (event.data[1].text() != message_row) return parts_.on_row(event);
    const bool is_offline = event.data[3].is_true();
    const std::string image = is_offline ? "Illustrations/Offline.png" : parts_.nothing_picture;
    if (!image.empty()) picture("list_message", look::center, 80, 150, 120, image);
    // The text moves down from 32 to 164 when a picture stands above it.
    paragraph("list_message", image.empty() ? 32 : 164, 44, event.data[2]);
    if (is_offline)
        button(
            "try_again", look::center, 232, 200, _Word("Try again"), [this] { renew(); },
            ButtonRole::outlined);
}

void tell_no_connection() {
    // Also replaces the shared default text, translated anew at each call.
    _default_message_connection_error_ = _Word("Please check your internet connection and try again");
    _Flying_Box(_default_message_connection_error_);
}

}  // namespace app

#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "app/display/displays.h"
#include "app/display/timers.h"
#include "app/platform/query.h"

namespace app {

// A list that the server fills. While it loads, the rows that show stay where they are; without any, a
// waiting picture turns. The row under a finger stays there until that has lifted, and new rows above those
// in view don't move them. Of several loads only the latest has a say. An empty list says why. Without a
// connection it offers to try again, or keeps the rows that it has; it also tries by itself until the server
// is back.
//
//     static ServerList orders;
//     static void load_orders() { orders.fill(sql::orders, {{"UID", UserID}}, Resp_Orders); }
//
//     orders.create({.name = "orders", .load = load_orders, .draw_row = draw_order, .row_height = 96,
//                    .nothing = _Word("You have no orders yet.")}, top, look::height);       // in create()
//     orders.renew();                                                                   // at each visit
class ServerList {
  public:
    struct Parts {
        std::string name;            // of its table: "table_" and this
        std::function<void()> load;  // asks for what the list shows: with ask(), and fill() or show()
        // The rows of the answer. A tap on one opens it, unless what is drawn there takes its own taps.
        std::function<void(const Row&)> draw_row = {}, open_row = {};
        double row_height = 0;                             // of each, or
        std::function<double(const Row&)> height_of = {};  // where they differ
        RowHandler on_row = {}, on_release = {};           // of rows that the screen adds itself
        std::string nothing = {};                          // says why there are no rows
        // "" where the screen has one of its own
        std::string nothing_picture = "Illustrations/Nothing_Found.png";
        std::function<void()> add_head = {};  // rows above those of the server, there while it is asked
        std::function<void()> add_foot = {};  // rows below them
        Object waiting = {};                  // the screen's own waiting picture, in place of the list's
    };
    ServerList() = default;
    ServerList(const ServerList&) = delete;  // it is known to what it asks

    // Over the whole width, from `top` to `bottom`. Nothing is asked before renew().
    void create(Parts, double top, double bottom);
    void resize(double top, double bottom);
    void show(bool shown);

    void renew();  // loads again
    // The same in passing, for a screen's timer: rows that are still right stay under the finger, and nobody
    // is told that there was no answer. False: the last load is still under way, and goes on.
    bool look_for_news();
    // What is loaded next has nothing to do with these rows, as when something else is searched for, or one
    // of them was removed: they go at once.
    void forget();
    void end();  // for a list that goes before its screen does: nothing that was asked has a say any more

    // The last question of a load: its answer becomes `record` and fills the list. `add_rows` is for a list
    // that shows more than the rows of the answer.
    void fill(const Statement&, const Parameters&, Response&, std::function<void()> add_rows = {});
    // A question before that one; `next` runs however it ends.
    void ask(const Statement&, const Parameters&, Response&, std::function<void()> next);
    // What else comes before the rows: `work` runs, with what it is called with, only while no other load has
    // begun. show_answer() then does what fill() does with its answer.
    template <class Work>
    auto in_this_load(Work work) {
        return [this, load = load_, work = std::move(work)](const auto&... arguments) {
            if (load == load_) work(arguments...);
        };
    }
    void show_answer(const Response&, std::function<void()> add_rows = {});
    void add_rows();           // those of the answer
    void add_row(const Row&);  // one of them, among others that the screen adds
    // For services that ask by themselves: the request just sent ends when another load begins, and the load
    // ends with rows, if there are any, or with none because there was no answer.
    void asked_by_service() { questions_.push_back(_Get_Url_RequestID); }
    void show_rows(bool has_rows, const std::function<void()>& add_rows);
    // The same for rows that all come from this text: they change only when it has, and never under a finger.
    void show_rows_of(const std::string& answer, bool has_rows, std::function<void()> add_rows);
    void show_failure();

    Object table;
    Record record;        // what the list shows, also while its response variable waits or has failed
    std::string nothing;  // as its parts say, until the screen knows better
    bool is_stale() const { return is_stale_; }            // the latest load has missed something
    bool is_in_passing() const { return is_in_passing_; }  // it looks for news: silence changes nothing

  private:
    void load();
    RowHandler on_release() const;
    std::optional<Row> row_of(const Array<Value>& values) const;
    void draw(const RowEvent&);
    void take_answer(const Response&, const std::function<void()>& add_rows);
    void once_untouched(std::function<void()> work);
    bool is_news(const std::string& answer) const { return !is_in_passing_ || answer != shown_; }
    struct Spot {
        std::string name;  // of a row
        double y;          // where it stands in the view
    };
    void begin_rows();
    std::vector<Spot> spots() const;
    void return_to(const std::vector<Spot>&);
    void name_rows();
    void put_rows(const std::function<void()>& add_rows);
    void add_message(bool is_offline);
    void drop_questions();
    void look_for_server();

    Parts parts_;
    Object area_, waiting_;
    std::vector<engine::HttpId> questions_;
    Timer looking_ = 0;
    int load_ = 0;
    std::string shown_;               // the answer that the rows are from
    std::vector<std::string> names_;  // of the rows: what each stands for, whatever comes before it
    bool is_stale_ = false, has_rows_ = false, is_in_passing_ = false;
};

// Tells in passing that there is no connection, where something is there to go on with.
inline std::string _default_message_connection_error_;
void tell_no_connection();

}  // namespace app

#pragma once
#include <functional>

#include "app/display/dialogs.h"
#include "app/display/timers.h"
#include "app/values/record.h"

namespace app {

// Asks the same again and again, with the patience of one question and not of the network: one that hangs is
// asked anew after a few seconds, while its answer still counts. After ten questions without an answer the
// user is told, over the screen that asks; the message goes by itself with the next answer, and the asking
// goes on beneath it. Who has cancelled it hears of no silence until then.
//
//     static Poll poll{{.ask = ask, .silence = {.on_cancel = delete_request}}};
//     static void ask() { _Plain_Request(path, values, Resp, poll.answer(Resp, take_answer)); }
//
//     poll.begin();  // until poll.end(), also in take_answer
class Poll {
  public:
    struct Parts {
        std::function<void()> ask;  // one question; its handler comes from answer()
        double pause_ms = 1000;     // from an answer to the next question
        std::function<bool()> tells_silence = [] { return true; };  // where and when the user wants to know
        NetworkError silence = {};
        // In place of the message: tells it on the screen, from the second question without an answer on.
        std::function<void()> on_silence = {};
    };
    explicit Poll(Parts parts) : parts_(std::move(parts)) {}
    Poll(const Poll&) = delete;

    void begin();
    void go_on();  // the same, after a pause: its first answer is there already
    void end();    // what was asked has no say any more
    void set_pause(double ms) { parts_.pause_ms = ms; }
    // Runs `take` for an answer, unless a later question has had one already.
    std::function<void()> answer(const Response&, std::function<void()> take);

  private:
    void ask();
    void ask_in(double ms);
    void miss_one();
    void end_silence();

    Parts parts_;
    bool has_ended_ = true;  // the last question, well or not
    int asked_ = 0, answered_ = 0, missed_ = 0;
    Timer next_ = 0;
    MessageId told_ = 0;
};

}  // namespace app

/*
 * Asks a question again and again and notices when answers stay away. begin() asks at once,
 * go_on() after a pause, and end() stops the timer and voids open questions. ask() numbers each
 * question before parts_.ask() runs, and answer() captures the number current at its call, so that
 * late answers older than the last one taken are dropped.
 */
#include "app/platform/poll.h"

#include "app/display/visit.h"

namespace app {

constexpr double patience_ms = 4000;
constexpr int long_silence = 10;  // questions

void Poll::begin() {
    go_on();
    ask();
}

void Poll::go_on() {
    end();
    has_ended_ = true;
    ask_in(parts_.pause_ms);
}

void Poll::end() {
    // With 5 asked this is 6: answer 5 is dropped, while the next question, number 6, is heard.
    answered_ = asked_ + 1;  // nothing that was asked is newer
    _Timer_Cancel(next_);
    end_silence();
}

void Poll::ask_in(double ms) {
    _Timer_Cancel(next_);
    next_ = _Timer_Create(ms, [this] { ask(); });
}

void Poll::ask() {
    // The last question has had neither an answer nor a failure by now, which counts as a miss.
    if (!has_ended_) miss_one();
    has_ended_ = false;
    ++asked_;
    ask_in(patience_ms);
    parts_.ask();
}

std::function<void()> Poll::answer(const Response& response, std::function<void()> take) {
    return [this, &response, number = asked_, take = std::move(take)] {
        if (number < answered_) return;
        if (number == asked_) has_ended_ = true;
        if (response.failed()) {
            if (number != asked_) return;  // the next one is under way
            miss_one();
            return ask_in(parts_.pause_ms);
        }
        answered_ = number;
        end_silence();
        ask_in(parts_.pause_ms);
        take();
    };
}

void Poll::miss_one() {
    ++missed_;
    // The caller's own handler runs from the second miss in a row; without one, a single message
    // appears from the tenth.
    if (parts_.on_silence) return missed_ > 1 ? parts_.on_silence() : void();
    if (missed_ < long_silence || told_ || !parts_.tells_silence()) return;
    const auto wait_on = [this] { missed_ = told_ = 0; };
    NetworkError silence = parts_.silence;
    if (silence.on_cancel) silence.on_left = wait_on;  // the back key gives nothing up
    network_error(wait_on, silence);
    told_ = latest_message();
}

void Poll::end_silence() {
    missed_ = 0;
    if (const MessageId told = std::exchange(told_, 0)) close_message(told);
}

}  // namespace app

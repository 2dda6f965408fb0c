/*
 * Records a voice note while a control is held, uploads recordings, and draws the bars that play
 * notes. The state sits in two objects, `microphone` and `player`, so one recording and one
 * playing note at most exist at a time. A held control's touches drive `microphone`, and the
 * outcome goes to the caller as a file name or "". A bar hands its touches and slider moves to
 * `player`, which writes the place, time and icon back to the bar it knows for that file. Places
 * are kept by file, so a bar that is drawn again shows where its note was left, until
 * silence_voice_notes().
 */
#include "screens/chat/voice_notes.h"

#include <algorithm>
#include <map>
#include <utility>

#include "app/display/controls.h"
#include "app/display/device.h"
#include "app/display/dialogs.h"
#include "app/display/displays.h"
#include "app/display/layout.h"
#include "app/display/properties.h"
#include "app/display/timers.h"
#include "app/platform/transfers.h"
#include "app/values/dates.h"
#include "app/values/dictionary.h"
#include "app/values/numbers.h"
#include "app/values/storage.h"
#include "app/values/text.h"

namespace app {

// ---- recording

namespace {

struct Microphone {  // a phone has one
    std::string file;
    Recording recording = 0;
    Timer longest = 0;
    double begun = 0;

    void begin(const std::string& into, std::function<void()> on_longest) {
        drop();  // a second finger begins anew
        file = into;
        recording = _Start_Recording(file);
        begun = _Timer();
        longest = _Timer_Create(longest_voice_note_ms, std::move(on_longest));
    }
    // False when nothing was being recorded.
    bool end() {
        if (!recording) return false;
        _Timer_Cancel(longest);
        // Zero marks that nothing is being recorded, so of the time limit and the lifted finger
        // only the first to come gets true here. `file` stays set, as callers still need the name
        // to hand on or delete it.
        _Stop_Recording(std::exchange(recording, 0));
        return true;
    }
    void drop() {
        if (end()) _Delete_File(file);
    }
    bool holds_a_word() const {
        constexpr double shortest_ms = 500;
        return _Timer() - begun >= shortest_ms;
    }
} microphone;

}  // namespace

void record_while_held(Object control, HeldRecording held) {
    control.on_touch([held = std::move(held)](const engine::Touch& touch) {
        using Phase = engine::Touch::Phase;
        // Shared by the timer and the lifted finger. After the time limit has ended a note,
        // lifting the finger finds nothing to end, so `end` isn't called twice.
        const auto keep = [end = held.end] {
            if (microphone.end()) end(microphone.file);
        };
        if (touch.phase == Phase::began) return microphone.begin(held.begin(), keep);
        if (touch.phase == Phase::ended && touch.inside && microphone.holds_a_word()) return keep();
        // Left over here are a lift outside the control, a lift before 500 ms and a cancelled
        // touch: these drop the note. Other phases, such as a moving finger, leave the recording
        // running.
        const bool is_over = touch.phase == Phase::ended || touch.phase == Phase::cancelled;
        if (!is_over || !microphone.end()) return;
        _Delete_File(microphone.file);
        held.end("");
    });
}

void drop_recording() { microphone.drop(); }

void upload_recording(const std::string& file, std::function<void()> on_done,
                      std::function<void()> on_failed) {
    _Upload_Recording(file, [=](const Transfer& upload) {
        if (upload.failed) on_failed();
        if (upload.done) on_done();
    });
}

std::string unplayable_voice_note() { return _Word("This voice message can't be played."); }

double sound_length_of(const std::string& file) {
    // The sound is loaded only to be measured, and released at once.
    const Sound sound = _PreLoaded_Sound_Short(file);
    const double length = _Get_PreLoaded_Duration(sound);
    _PreLoaded_Dispose(sound);
    return length;
}

// ---- playing

namespace {

constexpr double channel = 1;  // kept free for voice notes
constexpr double all = 100;    // of a slider

struct Note {
    std::string file;
    double length = 0;  // milliseconds
};

struct Bar {
    Object control, slider, time;
};

// Whole seconds, with the rest cut off: 65400 ms gives 65 seconds, shown as "01:05".
std::string clock_text(double ms) {
    const double seconds = _Int(ms / 1000);
    return _Rset_Zero(_Int(seconds / 60), 2) + ":" + _Rset_Zero(_Mod(seconds, 60), 2);
}

// An empty now_.file means that none plays. play() sets now_, sound_ and beat_, and end_playing()
// clears or cancels them together, so each way of stopping has to go through it.
class Player {
  public:
    void show(const Note& note, const Bar& bar) {
        bars_[note.file] = bar;
        show_place(note);
    }
    void touch(const Note& note) {
        // Asked before pause(), which clears now_: otherwise a touch on the playing note would
        // start it again.
        const bool was_this = is_playing(note);
        pause();
        if (!was_this) play(note);
    }
    void move_to(const Note& note, double place) {
        if (!is_playing(note)) {
            // Moving the slider of a silent note stops the one that plays and sets that back to
            // its beginning. The moved note only gets its new place; it doesn't start.
            if (const Note other = now_; pause()) go_to(other, 0);
            return go_to(note, place);
        }
        // The place is the time since started_, so a jump shifts that: going to 3000 when the
        // timer says 10000 makes it 7000, and one second later the place is 4000.
        started_ = _Timer() - place;
        show_place(note);
        mute_for_a_moment();
        _PreLoaded_Seek(channel, place);
    }
    // It stays where it is. False when none plays.
    bool pause() {
        if (now_.file.empty()) return false;
        const Note paused = now_;
        // Read while the note still counts as playing. Once end_playing() has run, place_of()
        // would give the older place in places_.
        const double place = place_of(paused);
        end_playing();
        go_to(paused, place);
        return true;
    }
    void forget() {
        // Comes before the clearing, because pausing stores a place and draws on the bar again.
        pause();
        places_.clear();
        bars_.clear();
    }

  private:
    bool is_playing(const Note& note) const { return !now_.file.empty() && now_.file == note.file; }
    double place_of(const Note& note) {
        // The timer can run a little past the end before the sound reports it, hence the limit. A
        // note that was never moved or played has no entry yet and starts at 0.
        return is_playing(note) ? std::min(_Timer() - started_, note.length) : places_[note.file];
    }
    void go_to(const Note& note, double place) {
        places_[note.file] = place;
        show_place(note);
    }

    void play(const Note& note) {
        constexpr double step_ms = 500;
        const double from = places_[note.file];
        sound_ = _PreLoaded_Sound_Short(note.file);
        if (!sound_) return _Msgbox("", unplayable_voice_note());
        now_ = note;
        started_ = _Timer() - from;
        _Reserve_Channels(channel);
        if (from > 0) mute_for_a_moment();
        // This runs at the end of the sound. If the note was stopped before, another sound plays by then, or
        // none.
        _PreLoaded_Play_In_Channel(sound_, channel, [this, sound = sound_] {
            if (sound != sound_) return;
            // Copied because end_playing() empties now_. The place is set afterwards, so that the
            // bar shows the play icon and the full length again.
            const Note played = now_;
            end_playing();
            go_to(played, 0);
        });
        if (from > 0) _PreLoaded_Seek(channel, from);
        beat_ = _Timer_Create(
            step_ms, [this] { show_place(now_); }, 0);
        show_place(note);
    }
    void end_playing() {
        now_ = {};
        _Timer_Cancel(beat_);
        _Timer_Cancel(loud_again_);
        // sound_ is 0 before the channel stops, so if stopping runs the callback from play(), that
        // finds another sound and leaves the place alone.
        const Sound ended = std::exchange(sound_, 0);
        _PreLoaded_Stop(channel);
        _PreLoaded_Dispose(ended);
    }
    // A jump within a sound can be heard as a crack.
    void mute_for_a_moment() {
        constexpr double moment_ms = 1000;
        _PreLoaded_Volume(channel, 0);
        // With two jumps in quick succession, the first one's timer would otherwise bring the
        // sound back too early after the second.
        _Timer_Cancel(loud_again_);
        loud_again_ = _Timer_Create(moment_ms, [] { _PreLoaded_Volume(channel, 1); });
    }

    // A note at its beginning tells how long it is, any other how far it has come.
    void show_place(const Note& note) {
        const Bar& bar = bars_[note.file];
        const double place = place_of(note);
        // 5000 of 20000 ms puts the slider at 25. A length of 0 would divide by zero, so the
        // slider then stays at the left.
        bar.slider.set_value(note.length > 0 ? place / note.length * all : 0);
        bar.time.set_text(clock_text(place > 0 || is_playing(note) ? place : note.length));
        _Texture(bar.control, is_playing(note) ? "_chat_pause_audio_icon.png" : "_chat_play_audio_icon.png");
    }

    Note now_;  // the one that plays
    Sound sound_ = 0;
    double started_ = 0;  // when its beginning was heard, or would have been
    Timer beat_ = 0, loud_again_ = 0;
    std::map<std::string, double> places_;
    std::map<std::string, Bar> bars_;
};
Player player;

}  // namespace

void draw_voice_bar(double left, double top, const std::string& file, double length_ms, bool is_here) {
    const Object whole = engine::make_group(
        place_for(left + voice_bar_width / 2, top + voice_bar_height / 2, voice_bar_width, voice_bar_height));
    engine::keep_direction(whole);  // a recording runs rightwards in every language
    const Inside inside(whole);
    constexpr double icon_size = 44, slider_left = icon_size + 16,
                     slider_width = voice_bar_width - slider_left - 8;
    const Note note{file, length_ms};
    const std::string name = _Separate_Folder(file).second;
    constexpr double icon_x = icon_size / 2, middle = voice_bar_height / 2;
    Bar bar;
    bar.time = text(name, slider_left, middle + 16, slider_width, 18, clock_text(length_ms), look::caption,
                    look::muted);
    // A note that isn't here gets no control or slider and never reaches `player`; its time text
    // stays at the full length.
    if (!is_here) {
        picture("wait_" + name, icon_x, middle, icon_size, icon_size, "_chat_audio_wait.png");
        return;
    }
    bar.control = picture(name, icon_x, middle, icon_size, icon_size, "_chat_play_audio_icon.png",
                          [note] { player.touch(note); });
    bar.slider = _Create_Slider(
        true, name, "horizontal", slider_left + slider_width / 2, middle - 8, slider_width, 30, 0,
        [note](const Touch& touch) { player.move_to(note, touch.target.value() / all * note.length); });
    // Last, since it needs all three parts of the bar. It replaces an earlier bar of the same
    // file, so a note that is playing goes on in the new one.
    player.show(note, bar);
}

void silence_voice_notes() { player.forget(); }
void pause_voice_note() { player.pause(); }

}  // namespace app

#pragma once
#include <functional>
#include <string>

#include "app/display/registry.h"

// Spoken messages: recorded while a control is held down, sent, and played. Files are named by device keys.
namespace app {

struct HeldRecording {
    std::function<std::string()> begin;  // the finger comes down: answers the file to record into
    // The finger was lifted or the note is as long as one can be, and the file is complete. "" if the note
    // was dropped: by sliding away from the control, or by only tapping it.
    std::function<void(const std::string& file)> end;
};
constexpr double longest_voice_note_ms = 5 * 60'000;  // what every phone can play
// `control` hears no other touches then. It must stay where it is as long as the finger does.
void record_while_held(Object control, HeldRecording);
// Before such a control is taken away: it hears no finger any more, and nobody would end what it has begun.
void drop_recording();

// Takes a recording to the server, which then has it beside it as ".wav", too.
void upload_recording(const std::string& file, std::function<void()> on_done,
                      std::function<void()> on_failed);

std::string unplayable_voice_note();              // what its listener is told
double sound_length_of(const std::string& file);  // milliseconds; 0 when it holds no sound

// What plays a note: the control that starts and pauses it, where it stands, and the time. One plays at a
// time; each goes on from where it was left. One that isn't here yet only tells how long it is.
constexpr double voice_bar_width = 256, voice_bar_height = 52;
void draw_voice_bar(double left, double top, const std::string& file, double length_ms, bool is_here = true);

void silence_voice_notes();  // and forgets where they were
void pause_voice_note();     // the one that plays, if there is one

}  // namespace app

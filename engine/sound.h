#pragma once
#include <cstdint>
#include <functional>
#include <string>

namespace engine {

using SoundId = uint64_t;  // 0 is no sound; every function below ignores an id that is gone

SoundId sound_load(const std::string& file);  // 0 when the file holds no sound; its name does not matter
void sound_free(SoundId);                     // also stops it, without a word
double sound_length(SoundId);                 // milliseconds

// Plays a sound on a channel counted from 1, in place of what plays there, or on a free one (0). Answers the
// channel. `on_end` is called once: when the sound has played to its end, with a sound card or without one,
// or within the call that stops it. PHONE_SOUND=off keeps a desk quiet.
int sound_play(SoundId, int channel = 0, std::function<void()> on_end = {});
void sound_stop(int channel);
void sound_seek(int channel, double ms);
// 0 to 1, for the sound that plays there, or the one that the same handler starts there next. All others are
// heard in full: a muted game silences no voice note.
void set_sound_volume(int channel, double volume);
double sound_volume(int channel);
bool is_sound_playing(int channel);
void reserve_sound_channels(int count);  // 1 to `count` are never taken as free ones

using RecordingId = uint64_t;

// Records the microphone into a WAV file, whatever its name. Without a microphone the recording is silent, or
// the sound of the file named by PHONE_MICROPHONE.
RecordingId recording_start(const std::string& file);
bool recording_stop(RecordingId);  // the file is complete and closed; false when it could not be written

}  // namespace engine

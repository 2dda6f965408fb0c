/*
 * Plays sounds on numbered channels, timed by the engine's clock, while OpenAL only makes them
 * audible. Loading gives a handle, and handles of equal bytes share one Sound with its OpenAL
 * buffer. Playing stops the channel, gives the buffer to the channel's source if there is a card,
 * and starts a timer for the length; that timer or a stop calls `on_end`. A channel counts as
 * playing while its `end` is not 0. Entries of `channels` are never erased, so references to them
 * stay valid while callbacks start other sounds.
 */
#include "engine/sound.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <QtCore/QFile>
#include <algorithm>
#include <map>

#include "engine/clock.h"
#include "engine/inside/desk.h"
#include "engine/inside/file_bytes.h"
#include "engine/inside/sound_file.h"

namespace engine {
namespace {

struct Sound {
    std::unique_ptr<QFile> source;
    QByteArray file;
    double length = 0;
    ALuint samples = 0;  // made when it is first heard
};

// The engine's clock says how far a sound is; the card, if there is one, only makes it heard.
struct Channel {
    SoundId sound = 0;
    TimerId end = 0;
    std::function<void()> on_end;
    double volume = 1;
    // Made at the first audible play and kept for the later sounds of this channel.
    ALuint source = 0;
};

std::map<SoundId, std::shared_ptr<Sound>> sounds;
std::map<int, Channel> channels;
SoundId last_id = 0;
int reserved = 0;

// The sound card mixes in a thread of its own, which sleeps while nothing plays.
class Card {
  public:
    Card() {
        device_ = alcOpenDevice(nullptr);
        // OpenAL can open a device that leads nowhere; it is closed here and counts as no card.
        if (device_ && is_silent()) alcCloseDevice(std::exchange(device_, nullptr));
        if (!device_) return;
        context_ = alcCreateContext(device_, nullptr);
        alcMakeContextCurrent(context_);
    }
    ~Card() {
        if (!device_) return;
        alcMakeContextCurrent(nullptr);
        alcDestroyContext(context_);
        alcCloseDevice(device_);
    }
    Card(const Card&) = delete;

    bool is_there() const { return device_ != nullptr; }

    // The waiting pause is cancelled first, or it would cut into the sound that is about to start.
    void wake() {
        timer_cancel(std::exchange(rest_, 0));
        call("alcDeviceResumeSOFT");
    }
    // Each call starts the second anew, so short gaps between sounds don't pause the device.
    void rest_soon() {
        timer_cancel(rest_);
        rest_ = timer_start(1000, [this] { call("alcDevicePauseSOFT"); });
    }

  private:
    bool is_silent() const {
        return QByteArray(alcGetString(device_, ALC_ALL_DEVICES_SPECIFIER)) == "No Output";
    }
    // Pause and resume belong to an OpenAL extension and have the same signature. Without the
    // extension the device simply keeps running.
    void call(const char* name) {
        const auto function = reinterpret_cast<LPALCDEVICEPAUSESOFT>(alcGetProcAddress(device_, name));
        if (function) function(device_);
    }

    ALCdevice* device_ = nullptr;
    ALCcontext* context_ = nullptr;
    TimerId rest_ = 0;
};

// nullptr without a sound card.
Card* card() {
    if (desk_setting("SOUND") == "off") return nullptr;
    static Card instance;
    return instance.is_there() ? &instance : nullptr;
}

// Decodes on the first call and keeps the buffer for later ones. A sound of more than two channels
// gives 0, no buffer: it stays unheard but still takes its time on the clock.
ALuint samples_of(Sound& sound) {
    if (sound.samples != 0) return sound.samples;
    SoundFile file(sound.file);
    if (file.channels() > 2) return 0;
    const QByteArray samples = file.read_all();
    alGenBuffers(1, &sound.samples);
    alBufferData(sound.samples, file.channels() == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16,
                 samples.constData(), ALsizei(samples.size()), file.rate());
    return sound.samples;
}

// Screens load their music at every visit: all handles of one recording share it. Nothing for no sound.
std::shared_ptr<Sound> sound_of(std::unique_ptr<QFile> source) {
    const QByteArray file = bytes_of(*source);
    for (const auto& [id, sound] : sounds)
        if (sound->file == file) return sound;
    const double length = SoundFile(file).length();
    return length > 0 ? std::make_shared<Sound>(Sound{std::move(source), file, length}) : nullptr;
}

void make_heard(Channel& channel, Sound& sound) {
    if (!card()) return;
    if (channel.source == 0) alGenSources(1, &channel.source);
    alSourcei(channel.source, AL_BUFFER, ALint(samples_of(sound)));
    alSourcef(channel.source, AL_GAIN, float(channel.volume));
    card()->wake();
    alSourcePlay(channel.source);
}

// Taking the buffer off the source matters as much as the stop: OpenAL refuses to delete a buffer
// that a source still holds.
void silence(Channel& channel) {
    if (channel.source == 0) return;
    alSourceStop(channel.source);
    alSourcei(channel.source, AL_BUFFER, 0);
}

void rest_when_all_is_quiet() {
    const bool plays =
        std::any_of(channels.begin(), channels.end(), [](const auto& c) { return c.second.end != 0; });
    if (!plays && card()) card()->rest_soon();
}

void halt(Channel& channel) {
    // Only a playing sound takes its volume with it. On an idle channel the value may have been
    // set for the sound that sound_play() is just starting, which comes through here first.
    if (channel.end != 0) channel.volume = 1;
    timer_cancel(std::exchange(channel.end, 0));
    silence(channel);
    rest_when_all_is_quiet();
}

// With 2 reserved and channel 3 playing, this answers 4.
int free_channel() {
    int number = reserved + 1;
    while (is_sound_playing(number)) ++number;
    return number;
}

void end_after(int number, double ms) {
    // A channel has one end at a time: a seek replaces the timer that the start had set.
    timer_cancel(channels[number].end);
    channels[number].end = timer_start(ms, [number] {
        Channel& channel = channels[number];
        channel.end = 0;
        channel.volume = 1;
        rest_when_all_is_quiet();
        // The channel is already idle and `on_end` is moved out before the call, so the handler
        // can start the next sound on the same channel without losing its new callback. That start
        // also cancels the rest asked for above.
        if (const auto on_end = std::exchange(channel.on_end, nullptr)) on_end();
    });
}

}  // namespace

SoundId sound_load(const std::string& path) {
    auto file = std::make_unique<QFile>(QString::fromStdString(path));
    if (path.empty() || !file->open(QIODevice::ReadOnly)) return 0;
    const auto sound = sound_of(std::move(file));
    if (!sound) return 0;
    sounds[++last_id] = sound;
    return last_id;
}

void sound_free(SoundId id) {
    const auto found = sounds.find(id);
    if (found == sounds.end()) return;
    // Channels whose sound has ended are halted too, as their source still holds the buffer.
    // Dropping `on_end` here is what keeps the handler from being called.
    for (auto& [number, channel] : channels) {
        if (channel.sound != id) continue;
        halt(channel);
        channel.on_end = nullptr;
        channel.sound = 0;
    }
    Sound& sound = *found->second;
    // The buffer goes with the last handle; a count above 1 means that another id still uses it.
    if (found->second.use_count() == 1 && sound.samples != 0) alDeleteBuffers(1, &sound.samples);
    sounds.erase(found);
}

double sound_length(SoundId id) {
    const auto found = sounds.find(id);
    return found == sounds.end() ? 0 : found->second->length;
}

int sound_play(SoundId id, int number, std::function<void()> on_end) {
    const bool takes_free_one = number <= 0;
    if (takes_free_one) number = free_channel();
    // Calls the `on_end` of the sound that played here, before the new one is stored below.
    sound_stop(number);
    Channel& channel = channels[number];
    // A free channel was not chosen by the caller, so a volume left waiting on it is not meant for
    // this sound.
    if (takes_free_one) channel.volume = 1;
    channel.sound = id;
    channel.on_end = std::move(on_end);
    const auto found = sounds.find(id);
    if (found != sounds.end()) make_heard(channel, *found->second);
    // An unknown id has length 0: nothing is heard, but `on_end` still comes, by way of a timer of
    // 0 ms.
    end_after(number, sound_length(id));
    return number;
}

void sound_stop(int number) {
    const auto found = channels.find(number);
    if (found == channels.end()) return;
    halt(found->second);
    if (const auto on_end = std::exchange(found->second.on_end, nullptr)) on_end();
}

void sound_seek(int number, double ms) {
    if (!is_sound_playing(number)) return;
    const Channel& channel = channels[number];
    const double length = sound_length(channel.sound);
    const double position = std::clamp(ms, 0.0, length);
    if (channel.source != 0) alSourcef(channel.source, AL_SEC_OFFSET, float(position / 1000));
    // In a sound of 3000 ms, a seek to 1000 sets the source to 1.0 second and the end to 2000 ms
    // from now.
    end_after(number, length - position);
}

void set_sound_volume(int number, double volume) {
    Channel& channel = channels[number];
    channel.volume = std::clamp(volume, 0.0, 1.0);
    if (channel.source != 0) alSourcef(channel.source, AL_GAIN, float(channel.volume));
    if (channel.end != 0) return;
    // On an idle channel the volume waits for a sound that starts before this timer fires; if none
    // has, it goes back to 1.
    timer_start(0, [number] {
        if (!is_sound_playing(number)) channels[number].volume = 1;
    });
}

double sound_volume(int number) {
    const auto found = channels.find(number);
    return found == channels.end() ? 1 : found->second.volume;
}

bool is_sound_playing(int number) {
    const auto found = channels.find(number);
    return found != channels.end() && found->second.end != 0;
}

void reserve_sound_channels(int count) { reserved = std::max(count, 0); }

}  // namespace engine

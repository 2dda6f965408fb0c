#include "engine/sound.h"

#include <QtCore/QBuffer>
#include <QtCore/QCoreApplication>
#include <QtCore/QFile>
#include <QtCore/QSaveFile>
#include <QtMultimedia/QAudioDevice>
#include <QtMultimedia/QAudioOutput>
#include <QtMultimedia/QAudioSource>
#include <QtMultimedia/QMediaDevices>
#include <QtMultimedia/QMediaPlayer>
#include <algorithm>
#include <map>

#include "engine/clock.h"
#include "engine/inside/desk.h"
#include "engine/inside/sound_file.h"

namespace engine {
namespace {

struct Sound {
    QByteArray file;
    double length = 0;
};

// The engine's clock says how far a sound is; the player, if there is one, only makes it heard.
struct Channel {
    SoundId sound = 0;
    TimerId end = 0;
    std::function<void()> on_end;
    double volume = 1;
    QMediaPlayer* player = nullptr;
};

std::map<SoundId, Sound> sounds;
std::map<int, Channel> channels;
SoundId last_id = 0;
int reserved = 0;

QByteArray read_file(const std::string& path) {
    QFile file(QString::fromStdString(path));
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

// nullptr without a sound card.
QMediaPlayer* make_player() {
    if (desk_setting("SOUND") == "off") return nullptr;
    // The other back end of Qt needs plug-ins that a fresh machine has not got.
    if (!qEnvironmentVariableIsSet("QT_MEDIA_BACKEND")) qputenv("QT_MEDIA_BACKEND", "ffmpeg");
    if (QMediaDevices::defaultAudioOutput().isNull()) return nullptr;
    auto* player = new QMediaPlayer(QCoreApplication::instance());
    player->setAudioOutput(new QAudioOutput(player));
    return player;
}

void make_heard(Channel& channel, const QByteArray& file) {
    if (!channel.player) channel.player = make_player();
    if (!channel.player) return;
    auto* source = new QBuffer(channel.player);
    source->setData(file);
    source->open(QIODevice::ReadOnly);
    QIODevice* old = const_cast<QIODevice*>(channel.player->sourceDevice());
    channel.player->setSourceDevice(source);
    delete old;
    channel.player->audioOutput()->setVolume(float(channel.volume));
    channel.player->play();
}

int free_channel() {
    int number = reserved + 1;
    while (is_sound_playing(number)) ++number;
    return number;
}

void end_after(int number, double ms) {
    timer_cancel(channels[number].end);
    channels[number].end = timer_start(ms, [number] {
        Channel& channel = channels[number];
        channel.end = 0;
        if (const auto on_end = std::exchange(channel.on_end, nullptr)) on_end();
    });
}

}  // namespace

SoundId sound_load(const std::string& path) {
    const QByteArray file = read_file(path);
    const double length = sound_length_ms(file);
    if (length <= 0) return 0;
    sounds[++last_id] = {file, length};
    return last_id;
}

void sound_free(SoundId id) {
    for (const auto& [number, channel] : channels) {
        if (channel.sound == id) sound_stop(number);
    }
    sounds.erase(id);
}

double sound_length(SoundId id) {
    const auto found = sounds.find(id);
    return found == sounds.end() ? 0 : found->second.length;
}

int sound_play(SoundId id, int number, std::function<void()> on_end) {
    const bool takes_free_one = number <= 0;
    if (takes_free_one) number = free_channel();
    sound_stop(number);
    Channel& channel = channels[number];
    if (takes_free_one) channel.volume = 1;
    channel.sound = id;
    channel.on_end = std::move(on_end);
    const auto found = sounds.find(id);
    if (found != sounds.end()) make_heard(channel, found->second.file);
    end_after(number, sound_length(id));
    return number;
}

void sound_stop(int number) {
    const auto found = channels.find(number);
    if (found == channels.end()) return;
    Channel& channel = found->second;
    timer_cancel(std::exchange(channel.end, 0));
    channel.on_end = nullptr;
    if (channel.player) channel.player->stop();
}

void sound_seek(int number, double ms) {
    if (!is_sound_playing(number)) return;
    const Channel& channel = channels[number];
    const double length = sound_length(channel.sound);
    const double position = std::clamp(ms, 0.0, length);
    if (channel.player) channel.player->setPosition(qint64(position));
    end_after(number, length - position);
}

void set_sound_volume(int number, double volume) {
    Channel& channel = channels[number];
    channel.volume = std::clamp(volume, 0.0, 1.0);
    if (channel.player) channel.player->audioOutput()->setVolume(float(channel.volume));
}

bool is_sound_playing(int number) {
    const auto found = channels.find(number);
    return found != channels.end() && found->second.end != 0;
}

void reserve_sound_channels(int count) { reserved = std::max(count, 0); }

namespace {

struct Recording {
    QString file;
    double begun = 0;
    QAudioFormat format;
    QBuffer samples;
    std::unique_ptr<QAudioSource> microphone;
};
std::map<RecordingId, std::unique_ptr<Recording>> recordings;

QAudioFormat voice_format() {
    QAudioFormat format;
    format.setSampleRate(16000);
    format.setChannelCount(1);
    format.setSampleFormat(QAudioFormat::Int16);
    return format;
}

void open_microphone(Recording& recording) {
    if (!desk_setting("MICROPHONE").empty()) return;
    const QAudioDevice device = QMediaDevices::defaultAudioInput();
    if (device.isNull()) return;
    if (!device.isFormatSupported(recording.format)) {
        recording.format = device.preferredFormat();
        recording.format.setSampleFormat(QAudioFormat::Int16);
    }
    recording.microphone = std::make_unique<QAudioSource>(device, recording.format);
    recording.samples.open(QIODevice::WriteOnly);
    recording.microphone->start(&recording.samples);
}

QByteArray finish(Recording& recording) {
    const QAudioFormat& format = recording.format;
    if (recording.microphone) recording.microphone->stop();
    QByteArray samples = recording.samples.data();
    if (samples.isEmpty()) {
        const QByteArray set = read_file(desk_setting("MICROPHONE"));
        if (sound_length_ms(set) > 0) return set;
        samples.fill(0, format.bytesForDuration(qint64((now_ms() - recording.begun) * 1000)));
    }
    return make_wav(samples, format.sampleRate(), format.channelCount());
}

}  // namespace

RecordingId recording_start(const std::string& file) {
    auto recording = std::make_unique<Recording>();
    recording->file = QString::fromStdString(file);
    recording->format = voice_format();
    recording->begun = now_ms();
    open_microphone(*recording);
    recordings[++last_id] = std::move(recording);
    return last_id;
}

bool recording_stop(RecordingId id) {
    const auto found = recordings.find(id);
    if (found == recordings.end()) return false;
    const auto recording = std::move(found->second);
    recordings.erase(found);
    const QByteArray wav = finish(*recording);
    QSaveFile file(recording->file);
    return file.open(QIODevice::WriteOnly) && file.write(wav) == wav.size() && file.commit();
}

}  // namespace engine

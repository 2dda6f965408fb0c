/*
 * Records from the OpenAL capture device into a 16-bit mono WAV file. A start notes the target and
 * the time, and opens the microphone unless a sound file is set in its place. A stop takes the
 * entry out of `recordings` and then picks what to write: the set sound, the captured samples, or
 * silence as long as the recording ran.
 */
#include <AL/al.h>
#include <AL/alc.h>
#include <QtCore/QFile>
#include <QtCore/QTimer>
#include <map>

#include "engine/clock.h"
#include "engine/inside/desk.h"
#include "engine/inside/sound_file.h"
#include "engine/sound.h"

namespace engine {
namespace {

constexpr int rate = 16000;  // enough for a voice
constexpr int sample_size = 2;
constexpr int collect_every_ms = 200;

class Microphone {
  public:
    Microphone() {
        // The buffer holds 10 seconds, 160000 samples, and the timer takes out about 3200 at a
        // time, so a busy event loop loses nothing for some seconds.
        device_ = alcCaptureOpenDevice(nullptr, rate, AL_FORMAT_MONO16, 10 * rate);
        if (!device_) return;
        alcCaptureStart(device_);
        QObject::connect(&timer_, &QTimer::timeout, [this] { collect(); });
        timer_.start(collect_every_ms);
    }
    ~Microphone() {
        if (device_) alcCaptureCloseDevice(device_);
    }
    Microphone(const Microphone&) = delete;

    QByteArray stop() {
        if (!device_) return {};
        alcCaptureStop(device_);
        // Fetches what came after the last tick, up to 200 ms of sound.
        collect();
        return samples_;
    }

  private:
    void collect() {
        ALCint count = 0;
        alcGetIntegerv(device_, ALC_CAPTURE_SAMPLES, 1, &count);
        const qsizetype heard = samples_.size();
        // The device counts samples, not bytes: 3200 of them add 6400 bytes.
        samples_.resize(heard + count * sample_size);
        alcCaptureSamples(device_, samples_.data() + heard, count);
    }

    ALCdevice* device_ = nullptr;
    QTimer timer_;
    QByteArray samples_;
};

struct Recording {
    QString file;
    double begun = 0;
    std::unique_ptr<Microphone> microphone;
};
std::map<RecordingId, Recording> recordings;

bool write_set_sound(const QString& target) {
    QFile set(QString::fromStdString(desk_setting("MICROPHONE")));
    if (!set.exists() || !set.open(QIODevice::ReadOnly)) return false;
    SoundFile sound(set.readAll());
    return sound.length() > 0 && write_wav(target, sound.read_all(), sound.rate(), sound.channels());
}

}  // namespace

RecordingId recording_start(const std::string& file) {
    static RecordingId last_id = 0;
    Recording& recording = recordings[++last_id];
    recording.file = QString::fromStdString(file);
    recording.begun = now_ms();
    if (desk_setting("MICROPHONE").empty()) recording.microphone = std::make_unique<Microphone>();
    return last_id;
}

bool recording_stop(RecordingId id) {
    const auto found = recordings.find(id);
    if (found == recordings.end()) return false;
    const Recording recording = std::move(found->second);
    // The entry goes before anything is written, so a second stop with this id answers false.
    recordings.erase(found);
    if (write_set_sound(recording.file)) return true;
    QByteArray samples = recording.microphone ? recording.microphone->stop() : QByteArray();
    // After 1500 ms this is 24000 samples, 48000 bytes. Rounding to whole samples comes before the
    // doubling, so none is cut in half.
    if (samples.isEmpty()) samples.fill(0, int((now_ms() - recording.begun) * rate / 1000) * sample_size);
    return write_wav(recording.file, samples, rate, 1);
}

}  // namespace engine

#pragma once
// For the engine's own sources only: sound files of any kind, known by their content.
#include <sndfile.h>
#include <QtCore/QByteArray>
#include <QtCore/QString>
#include <memory>

namespace engine {

// Five minutes at their finest, and the music of a game at its usual: a small file can hold days of silence.
constexpr double most_samples = 32e6;

// Reads a sound that lies in memory, as 16 bits a sample. One with more samples is none.
class SoundFile {
  public:
    explicit SoundFile(const QByteArray& bytes);
    SoundFile(const SoundFile&) = delete;

    double length() const;  // milliseconds; 0 when the bytes are no sound
    int rate() const { return info_.samplerate; }
    int channels() const { return info_.channels; }
    QByteArray read_all();

  private:
    static SF_VIRTUAL_IO memory();

    QByteArray bytes_;
    sf_count_t at_ = 0;
    SF_INFO info_{};
    std::unique_ptr<SNDFILE, decltype(&sf_close)> file_{nullptr, sf_close};
};

bool write_wav(const QString& path, const QByteArray& samples, int rate, int channels);

}  // namespace engine

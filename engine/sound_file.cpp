/*
 * Decodes sound files held in memory and writes WAV files, both through libsndfile. The
 * constructor opens the bytes by way of callbacks that act on the object itself, and read_all()
 * then gives 16-bit samples. Bytes that can't be used leave no open file, a length of 0 and no
 * samples.
 */
#include "engine/inside/sound_file.h"

#include <algorithm>
#include <cstring>

#include "engine/files.h"

namespace engine {

// The callbacks get the SoundFile as a bare pointer, so it must stay at its address while `file_`
// is open.
SF_VIRTUAL_IO SoundFile::memory() {
    static constexpr auto of = [](void* sound) { return static_cast<SoundFile*>(sound); };
    SF_VIRTUAL_IO io{};
    io.get_filelen = [](void* sound) { return sf_count_t(of(sound)->bytes_.size()); };
    io.tell = [](void* sound) { return of(sound)->at_; };
    io.seek = [](sf_count_t offset, int whence, void* sound) {
        const sf_count_t size = of(sound)->bytes_.size();
        const sf_count_t from = whence == SEEK_SET ? 0 : whence == SEEK_CUR ? of(sound)->at_ : size;
        // Keeps `at_` between 0 and the size, which the read below relies on. With 1000 bytes, 44
        // before the end gives 956, and 10 past it gives 1000.
        return of(sound)->at_ = std::clamp<sf_count_t>(from + offset, 0, size);
    };
    io.read = [](void* to, sf_count_t count, void* sound) {
        const sf_count_t some = std::min<sf_count_t>(count, of(sound)->bytes_.size() - of(sound)->at_);
        std::memcpy(to, of(sound)->bytes_.constData() + of(sound)->at_, size_t(some));
        of(sound)->at_ += some;
        return some;
    };
    return io;
}

SoundFile::SoundFile(const QByteArray& bytes) : bytes_(bytes) {
    SF_VIRTUAL_IO io = memory();
    file_.reset(sf_open_virtual(&io, SFM_READ, &info_, this));
    // Multiplied as doubles, since a header can claim numbers that would overflow an integer.
    const double samples = double(info_.frames) * info_.channels;
    if (samples <= 0 || samples > most_samples) file_.reset();
    if (!file_) info_ = {};
}

double SoundFile::length() const {
    return info_.samplerate > 0 ? double(info_.frames) * 1000 / info_.samplerate : 0;
}

// Reads on from where the decoder stands, so a second call on the same object finds nothing left.
QByteArray SoundFile::read_all() {
    if (!file_) return {};
    // Compressed sounds come as fractions, which would be cut to silence.
    sf_command(file_.get(), SFC_SET_SCALE_FLOAT_INT_READ, nullptr, SF_TRUE);
    const auto frame = qsizetype(sizeof(short)) * info_.channels;
    QByteArray samples(qsizetype(info_.frames) * frame, Qt::Uninitialized);
    const auto read = sf_readf_short(file_.get(), reinterpret_cast<short*>(samples.data()), info_.frames);
    // A stereo frame has 4 bytes: if 1000 frames are announced and 600 come, 4000 bytes shrink to
    // 2400.
    samples.truncate(qsizetype(read) * frame);  // a damaged file has less than it says
    return samples;
}

bool write_wav(const QString& path, const QByteArray& samples, int rate, int channels) {
    SF_INFO info{};
    info.samplerate = rate;
    info.channels = channels;
    info.format = SF_FORMAT_WAV | SF_FORMAT_PCM_16;
    NewFile target(path.toStdString());
    SNDFILE* file = sf_open_fd(target.handle(), SFM_WRITE, &info, SF_FALSE);
    if (!file) return false;
    // Raw bytes go in unconverted, so `samples` must already hold 16-bit little-endian values in
    // whole frames.
    const bool is_written = sf_write_raw(file, samples.constData(), samples.size()) == samples.size();
    // Closing comes first because it completes the file, also after a failed write; keep() is
    // reached only when both went well.
    return sf_close(file) == 0 && is_written && target.keep();
}

}  // namespace engine

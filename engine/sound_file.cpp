#include <QtCore/QDataStream>
#include <QtCore/QtEndian>
#include <algorithm>

#include "engine/inside/sound_file.h"

namespace engine {
namespace {

double wav_length(const QByteArray& file) {
    quint32 bytes_per_second = 0;
    for (qsizetype at = 12; at + 8 <= file.size();) {
        const QByteArray name = file.mid(at, 4);
        const auto size = qFromLittleEndian<quint32>(file.constData() + at + 4);
        at += 8;
        if (name == "fmt " && at + 12 <= file.size()) {
            bytes_per_second = qFromLittleEndian<quint32>(file.constData() + at + 8);
        }
        if (name == "data" && bytes_per_second > 0) {
            return double(std::min<qsizetype>(size, file.size() - at)) * 1000 / bytes_per_second;
        }
        at += qsizetype(size) + size % 2;
    }
    return 0;
}

struct Mp3Frame {
    int bytes = 0;  // 0: no frame begins here
    double ms = 0;
};

Mp3Frame mp3_frame(const uchar* head) {
    static constexpr int rates[] = {44100, 48000, 32000};
    // Kilobits a second of MPEG 1 by layer, then of MPEG 2 by layer 1 and the other two.
    static constexpr int kilobits[][15] = {
        {0, 32, 64, 96, 128, 160, 192, 224, 256, 288, 320, 352, 384, 416, 448},
        {0, 32, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320, 384},
        {0, 32, 40, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320},
        {0, 32, 48, 56, 64, 80, 96, 112, 128, 144, 160, 176, 192, 224, 256},
        {0, 8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160}};
    const int version = head[1] >> 3 & 3, layer = 4 - (head[1] >> 1 & 3);
    const int bits = head[2] >> 4, rate_index = head[2] >> 2 & 3, padding = head[2] >> 1 & 1;
    if (head[0] != 0xFF || head[1] < 0xE0 || version == 1 || layer == 4) return {};
    if (bits == 0 || bits == 15 || rate_index == 3) return {};
    const bool is_first = version == 3;
    const int rate = rates[rate_index] / (is_first ? 1 : version == 2 ? 2 : 4);
    const int bit_rate = kilobits[is_first ? layer - 1 : layer == 1 ? 3 : 4][bits] * 1000;
    const int samples = layer == 1 ? 384 : layer == 3 && !is_first ? 576 : 1152;
    const int slot = layer == 1 ? 4 : 1;
    return {(samples / 8 / slot * bit_rate / rate + padding) * slot, samples * 1000.0 / rate};
}

double mp3_length(const QByteArray& file) {
    const auto* bytes = reinterpret_cast<const uchar*>(file.constData());
    qsizetype at = 0;
    if (file.startsWith("ID3") && file.size() > 10) {
        at = 10 + (bytes[6] << 21 | bytes[7] << 14 | bytes[8] << 7 | bytes[9]);
        while (at < file.size() && bytes[at] == 0) ++at;
    }
    double ms = 0;
    while (at + 4 <= file.size()) {
        const Mp3Frame frame = mp3_frame(bytes + at);
        if (frame.bytes == 0) break;
        ms += frame.ms;
        at += frame.bytes;
    }
    return ms;
}

}  // namespace

double sound_length_ms(const QByteArray& file) {
    return file.startsWith("RIFF") && file.mid(8, 4) == "WAVE" ? wav_length(file) : mp3_length(file);
}

QByteArray make_wav(const QByteArray& samples, int rate, int channels) {
    QByteArray file;
    QDataStream out(&file, QIODevice::WriteOnly);
    out.setByteOrder(QDataStream::LittleEndian);
    out.writeRawData("RIFF", 4);
    out << quint32(36 + samples.size());
    out.writeRawData("WAVEfmt ", 8);
    out << quint32(16) << quint16(1) << quint16(channels) << quint32(rate) << quint32(rate * channels * 2)
        << quint16(channels * 2) << quint16(16);
    out.writeRawData("data", 4);
    out << quint32(samples.size());
    return file + samples;
}

}  // namespace engine

#pragma once
// For the engine's own sources only: what the bytes of a sound file tell.
#include <QtCore/QByteArray>

namespace engine {

double sound_length_ms(const QByteArray& file);                          // 0 when it is neither WAV nor MP3
QByteArray make_wav(const QByteArray& samples, int rate, int channels);  // 16 bits a sample

}  // namespace engine

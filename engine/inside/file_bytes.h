#pragma once
// For the engine's own sources only.
#include <QtCore/QByteArray>
#include <QtCore/QFile>

namespace engine {

// All of a file, as long as that stays. Those of a large one are read when somebody looks at them: music has
// megabytes.
inline QByteArray bytes_of(QFile& file) {
    constexpr qint64 large = 64 << 10;
    if (!file.isOpen() && !file.open(QIODevice::ReadOnly | QIODevice::Unbuffered)) return {};
    const uchar* mapped = file.size() < large ? nullptr : file.map(0, file.size());
    return mapped ? QByteArray::fromRawData(reinterpret_cast<const char*>(mapped), file.size())
                  : file.readAll();
}

}  // namespace engine

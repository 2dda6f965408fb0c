#pragma once
// For the engine's own sources only.
#include <QtCore/QByteArray>
#include <QtCore/QFile>

namespace engine {

// All of a file, as long as that stays. They are read when somebody looks at them: music has megabytes.
inline QByteArray bytes_of(QFile& file) {
    if (!file.isOpen() && !file.open(QIODevice::ReadOnly)) return {};
    const auto* mapped = reinterpret_cast<const char*>(file.map(0, file.size()));
    return mapped ? QByteArray::fromRawData(mapped, file.size()) : file.readAll();
}

}  // namespace engine

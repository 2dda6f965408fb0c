#pragma once
// For the engine's own sources only.
class QQmlEngine;

namespace engine {
QQmlEngine& qml();
}

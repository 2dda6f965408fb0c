#pragma once
// For the engine's own sources only: all of Qt's private headers that they use. These may change with every
// release of Qt, so a new one is tried with what stands here.
#include <QtQuick/private/qquickflickable_p.h>
#include <QtQuick/private/qquickrectangle_p.h>
#include <QtQuick/private/qquicktext_p.h>
#include <QtQuick/private/qquicktextedit_p.h>
#include <QtQuick/private/qquicktextinput_p.h>
#include <qpa/qwindowsysteminterface.h>

namespace engine {

// A list or a page that scrolls. A touch stops it where it still runs on, and counts all the same: newer
// releases of Qt would swallow it.
class Scroller : public QQuickFlickable {
  public:
    using QQuickFlickable::QQuickFlickable;

#if QT_VERSION >= QT_VERSION_CHECK(6, 5, 0)
  protected:
    bool childMouseEventFilter(QQuickItem* child, QEvent* event) override {
        if (event->type() == QEvent::MouseButtonPress || event->type() == QEvent::TouchBegin) cancelFlick();
        return QQuickFlickable::childMouseEventFilter(child, event);
    }
#endif
};

}  // namespace engine

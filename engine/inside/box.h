#pragma once
// For the engine's own sources only.
#include "engine/inside/qt_private.h"

namespace engine {

// A rectangle, which may have round corners and a border.
class Box : public QQuickRectangle {
  public:
    using QQuickRectangle::QQuickRectangle;

  protected:
    QSGNode* updatePaintNode(QSGNode*, UpdatePaintNodeData*) override;

  private:
    bool is_drawn_by_qt_ = true;
};

// A soft shadow around a box, which it follows.
void add_shadow(QQuickItem* box);

}  // namespace engine

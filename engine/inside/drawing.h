#pragma once
// For the engine's own sources only: an item painted by hand, for what no other kind draws.
#include <QtGui/QPainter>
#include <QtGui/QPainterPath>
#include <QtQuick/QQuickPaintedItem>

#include "engine/inside/node.h"

namespace engine {

class Drawing : public Touchable<QQuickPaintedItem> {
  public:
    using Paint = std::function<void(QPainter&)>;  // in the item's own units

    explicit Drawing(Paint paint) : paint_(std::move(paint)) {
        setAntialiasing(true);
        const auto sharpen = [this] { setTextureSize((size() * window_scale()).toSize()); };
        connect(this, &QQuickItem::widthChanged, this, sharpen);
        connect(this, &QQuickItem::heightChanged, this, sharpen);
        connect(stage_item(), &QQuickItem::scaleChanged, this, sharpen);
    }
    void paint(QPainter* painter) override { paint_(*painter); }

  private:
    Paint paint_;
};

}  // namespace engine

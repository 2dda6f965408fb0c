/*
 * Draws boxes with fill, border and round corners, and the soft shadows behind them. Whenever the
 * scene graph asks for a node, the box chooses between Qt's rectangle, a plain rectangle node and
 * a node that paints with QPainter, by the renderer and by its own look. A shadow is a child item
 * that follows the size of its box and stretches one shared picture, through the same painting
 * node under the software renderer and a nine-patch node elsewhere.
 */
#include "engine/inside/box.h"

#include <QtGui/QPainter>
#include <QtQuick/QQuickWindow>
#include <QtQuick/QSGNinePatchNode>
#include <QtQuick/QSGRectangleNode>
#include <QtQuick/QSGRenderNode>
#include <QtQuick/QSGRendererInterface>

#include <algorithm>
#include <cmath>

#include "engine/inside/node.h"
#include "engine/inside/pictures.h"

namespace engine {
namespace {

bool is_drawn_by_software(const QQuickWindow* window) {
    return window->rendererInterface()->graphicsApi() == QSGRendererInterface::Software;
}

// Rounds the edges, not the size, so that neighbours still meet: 0 to 10.4 and 10.4 to 20.8 become
// 0 to 10 and 10 to 21.
QRect whole_pixels(const QRectF& area) {
    const QPoint from(int(std::lround(area.left())), int(std::lround(area.top())));
    const QPoint to(int(std::lround(area.right())), int(std::lround(area.bottom())));
    return {from, QSize(to.x() - from.x(), to.y() - from.y())};
}

// The software renderer puts boxes and shadows together from parts, with gaps between them where a unit isn't
// a whole number of pixels, and takes plain ones for larger than it draws them. This node draws them at once,
// and on whole pixels.
class PaintedNode : public QSGRenderNode {
  public:
    // `pixels` is the area in the window, `scale` the pixels of a unit.
    using Paint = std::function<void(QPainter&, const QRect& pixels, double scale)>;

    explicit PaintedNode(QQuickWindow* window) : window_(window) {}

    void show(const QRectF& area, Paint paint) {
        area_ = area;
        paint_ = std::move(paint);
        markDirty(DirtyGeometry | DirtyMaterial);
    }
    QRectF rect() const override { return area_; }
    RenderingFlags flags() const override { return BoundedRectRendering; }
    void render(const RenderState* state) override {
        const QRegion* visible = state->clipRegion();
        auto* painter = static_cast<QPainter*>(
            window_->rendererInterface()->getResource(window_, QSGRendererInterface::PainterResource));
        if (!painter || !visible || visible->isEmpty()) return;
        painter->setClipRegion(*visible);
        const QTransform place = matrix()->toTransform();
        // The types are ordered, and those up to TxScale neither rotate nor shear. Such an area is
        // mapped to window pixels first; others are painted in their own units under the
        // transform, with a scale of 1.
        const bool is_upright = place.type() <= QTransform::TxScale;
        painter->setTransform(is_upright ? QTransform() : place);
        painter->setOpacity(inheritedOpacity());
        painter->setRenderHint(QPainter::Antialiasing);
        if (is_upright) return paint_(*painter, whole_pixels(place.mapRect(area_)), std::abs(place.m11()));
        paint_(*painter, whole_pixels(area_), 1);
    }

  private:
    QQuickWindow* window_;
    QRectF area_;
    Paint paint_;
};

struct BoxPaint {
    QColor fill, border;
    double radius, border_width;

    void operator()(QPainter& painter, const QRect& pixels, double scale) const {
        const double width = border_width > 0 ? std::max(1.0, std::round(border_width * scale)) : 0;
        // A pen is centred on its path, so the path runs half a border further in: with a border
        // of 2, an area from 0 to 20 gets a path from 1 to 19.
        const QRectF middle_of_border = QRectF(pixels).adjusted(width / 2, width / 2, -width / 2, -width / 2);
        const double most = std::min(middle_of_border.width(), middle_of_border.height()) / 2;
        // The radius is that of the outer edge: 8 units at scale 2 with a border of 2 pixels give
        // 15 here. The inner max keeps the upper limit of clamp from falling below the lower one
        // in a box smaller than its border.
        const double corner = std::clamp(radius * scale - width / 2, 0.0, std::max(0.0, most));
        painter.setPen(width > 0 ? QPen(border, width) : QPen(Qt::NoPen));
        painter.setBrush(fill);
        painter.drawRoundedRect(middle_of_border, corner, corner);
    }
};

}  // namespace

QSGNode* Box::updatePaintNode(QSGNode* old, UpdatePaintNodeData* data) {
    const double border_width = border()->isValid() ? border()->width() : 0;
    const QRectF area = drawn_area(boundingRect());
    const bool is_thin = area != boundingRect(), by_software = is_drawn_by_software(window());
    const bool is_plain = radius() <= 0 && border_width <= 0 && units_are_pixels();
    const bool by_qt = is_plain || (!by_software && !is_thin);
    // The casts below rely on `old` having been made in the same way, so a node from the other
    // side of this choice is deleted and made anew.
    if (std::exchange(is_drawn_by_qt_, by_qt) != by_qt) {
        delete old;
        old = nullptr;
    }
    if (by_qt) return QQuickRectangle::updatePaintNode(old, data);
    if (!by_software) {
        auto* line = old ? static_cast<QSGRectangleNode*>(old) : window()->createRectangleNode();
        line->setRect(area);
        line->setColor(color());
        return line;
    }
    auto* painted = old ? static_cast<PaintedNode*>(old) : new PaintedNode(window());
    painted->show(area, BoxPaint{color(), border()->color(), radius(), border_width});
    return painted;
}

// ---- shadows

namespace {

constexpr int margin = 24, side = margin * 2 + 8;  // pixels of the picture that is stretched around boxes

QImage draw_shadow() {
    QImage image(side, side, QImage::Format_ARGB32_Premultiplied);
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x) {
            // How far the pixel lies outside the middle, 0 for columns 24 to 31 and 24 at both
            // outermost ones.
            const double dx = std::max({margin - x, x - (side - 1 - margin), 0});
            const double dy = std::max({margin - y, y - (side - 1 - margin), 0});
            const double far = std::min(1.0, std::hypot(dx, dy) / margin);
            // Falls from 1 to 0 and is level at both ends, so no edge shows; halfway out it is
            // 0.5, an alpha of 13 of the 26.
            const double soft = (1 - far) * (1 - far) * (1 + 2 * far);
            image.setPixelColor(x, y, QColor(16, 24, 40, int(soft * 26)));
        }
    return image;
}

const QImage& shadow() {
    static const QImage picture = draw_shadow();
    return picture;
}

void paint_shadow(QPainter& painter, const QRect& pixels, double scale) {
    stretch(painter, pixels, int(std::lround(margin * scale)), shadow(), margin);
}

class ShadowItem : public QQuickItem {
  public:
    explicit ShadowItem(QQuickItem* box) : QQuickItem(box) {
        setFlag(ItemHasContents);
        // A child with a negative z is drawn behind its parent.
        setZ(-2);
        const auto follow = [this, box] {
            // The shadow sticks out 16 on each side and sits 4 lower: a box of 100 by 50 gets one
            // of 132 by 82 at -16, -12.
            constexpr double spread = margin - 8, down = 4;
            setPosition(QPointF(-spread, -spread + down));
            setSize(box->size() + QSizeF(2 * spread, 2 * spread));
            update();
        };
        follow();
        connect(box, &QQuickItem::widthChanged, this, follow);
        connect(box, &QQuickItem::heightChanged, this, follow);
    }

  protected:
    QSGNode* updatePaintNode(QSGNode* old, UpdatePaintNodeData*) override {
        return is_drawn_by_software(window()) ? painted(static_cast<PaintedNode*>(old))
                                              : stretched(static_cast<QSGNinePatchNode*>(old));
    }

  private:
    QSGNode* painted(PaintedNode* node) {
        if (!node) node = new PaintedNode(window());
        node->show(boundingRect(), paint_shadow);
        return node;
    }
    QSGNode* stretched(QSGNinePatchNode* node) {
        if (!node) {
            node = window()->createNinePatchNode();
            node->setTexture(window()->createTextureFromImage(shadow()));
        }
        node->setBounds(boundingRect());
        node->setPadding(margin, margin, margin, margin);
        node->setDevicePixelRatio(1);
        // A nine-patch node takes over changed bounds and padding only with this call.
        node->update();
        return node;
    }
};

}  // namespace

// The box is the parent of the item and deletes it.
void add_shadow(QQuickItem* box) { new ShadowItem(box); }

}  // namespace engine

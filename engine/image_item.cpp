#include "engine/inside/image_item.h"

#include <QtQuick/QQuickWindow>
#include <QtQuick/QSGImageNode>
#include <QtQuick/QSGNinePatchNode>

namespace engine {

void ImageItem::show_image(const QImage& image) {
    image_ = image;
    part_ = QRectF(image.rect());
    changed_ = true;
    setFlag(ItemHasContents, !image.isNull());
    update();
}

void ImageItem::show_part(const QRectF& pixels) {
    part_ = pixels;
    update();
}

void ImageItem::geometryChange(const QRectF& now, const QRectF& before) {
    QQuickItem::geometryChange(now, before);
    update();
}

QSGNode* ImageItem::updatePaintNode(QSGNode* old, UpdatePaintNodeData*) {
    auto* node = static_cast<QSGImageNode*>(old);
    if (image_.isNull()) {
        delete node;
        return nullptr;
    }
    if (!node) {
        node = window()->createImageNode();
        node->setOwnsTexture(true);
        node->setFiltering(QSGTexture::Linear);
        changed_ = true;
    }
    if (changed_)
        node->setTexture(window()->createTextureFromImage(image_, QQuickWindow::TextureCanUseAtlas));
    changed_ = false;
    node->setSourceRect(part_);
    node->setRect(boundingRect());
    return node;
}

// ---- shadows

namespace {

constexpr int margin = 24, side = margin * 2 + 8;  // pixels of the picture that is stretched around boxes

QImage draw_shadow() {
    QImage image(side, side, QImage::Format_ARGB32_Premultiplied);
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x) {
            const double dx = std::max({margin - x, x - (side - 1 - margin), 0});
            const double dy = std::max({margin - y, y - (side - 1 - margin), 0});
            const double far = std::min(1.0, std::hypot(dx, dy) / margin);
            const double soft = (1 - far) * (1 - far) * (1 + 2 * far);
            image.setPixelColor(x, y, QColor(16, 24, 40, int(soft * 26)));
        }
    return image;
}

class ShadowItem : public QQuickItem {
  public:
    explicit ShadowItem(QQuickItem* box) : QQuickItem(box) {
        setFlag(ItemHasContents);
        setZ(-2);
        const auto follow = [this, box] {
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
        static const QImage picture = draw_shadow();
        auto* node = static_cast<QSGNinePatchNode*>(old);
        if (!node) {
            node = window()->createNinePatchNode();
            node->setTexture(window()->createTextureFromImage(picture));
        }
        node->setBounds(boundingRect());
        node->setPadding(margin, margin, margin, margin);
        node->setDevicePixelRatio(1);
        node->update();
        return node;
    }
};

}  // namespace

void add_shadow(QQuickItem* box) { new ShadowItem(box); }

}  // namespace engine

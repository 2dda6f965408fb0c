/*
 * Keeps an image and the part of it to show, and builds the scene graph node from them when Qt
 * Quick next paints the item.
 */
#include "engine/inside/image_item.h"

#include <QtQuick/QQuickWindow>
#include <QtQuick/QSGImageNode>

#include "engine/inside/node.h"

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
        // Without this, deleting the node above would leave its texture behind.
        node->setOwnsTexture(true);
        node->setFiltering(QSGTexture::Linear);
        changed_ = true;
    }
    // Only a new image or a new node needs a texture. Another part or size just sets the two
    // rectangles below.
    if (changed_)
        node->setTexture(window()->createTextureFromImage(image_, QQuickWindow::TextureCanUseAtlas));
    changed_ = false;
    node->setSourceRect(part_);
    node->setRect(drawn_area(boundingRect()));
    return node;
}

}  // namespace engine

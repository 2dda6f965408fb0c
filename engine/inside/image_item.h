#pragma once
// For the engine's own sources only.
#include <QtGui/QImage>
#include <QtQuick/QQuickItem>

namespace engine {

// Shows an image, or a part of one, over the whole item.
class ImageItem : public QQuickItem {
  public:
    explicit ImageItem(QQuickItem* parent = nullptr) : QQuickItem(parent) {}

    void show_image(const QImage&);
    void show_part(const QRectF& pixels);  // of the image; the rest stays ready

  protected:
    QSGNode* updatePaintNode(QSGNode*, UpdatePaintNodeData*) override;
    void geometryChange(const QRectF& now, const QRectF& before) override;

  private:
    QImage image_;
    QRectF part_;
    bool changed_ = false;
};

}  // namespace engine

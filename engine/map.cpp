#include "engine/map.h"

#include <QtGui/QPainter>
#include <QtQuick/QSGImageNode>

#include "engine/inside/node.h"
#include "engine/inside/pictures.h"

namespace engine {
namespace {

// One picture for the graphics processor, whatever it is put together from: turned, it has no seams.
class SheetItem : public QQuickItem {
  public:
    SheetItem(QQuickItem* parent, const MapSheet& sheet)
        : QQuickItem(parent),
          ground_(qt(sheet.ground)),
          image_(sheet.width, sheet.height, QImage::Format_RGB32),
          bare_(image_.rect()) {
        setFlag(ItemHasContents);
        setZ(-1);  // under all markers, also those sent to the back
        setSize(QSizeF(sheet.width, sheet.height));
        setTransformOriginPoint(QPointF(-sheet.left, -sheet.top));
        setScale(sheet.zoom);
        setRotation(sheet.rotation);
        all().push_back(this);
    }
    ~SheetItem() override { std::erase(all(), this); }

    void lay(const std::vector<MapPiece>& pieces) {
        if (!take_over(pieces)) draw(pieces);
        changed_ = true;
        update();
    }

  protected:
    QSGNode* updatePaintNode(QSGNode* old, UpdatePaintNodeData*) override {
        auto* node = static_cast<QSGImageNode*>(old);
        if (node && !changed_) return node;
        show_ground();
        if (!node) {
            node = window()->createImageNode();
            node->setOwnsTexture(true);
            node->setFiltering(QSGTexture::Linear);
        }
        node->setTexture(window()->createTextureFromImage(image_, QQuickWindow::TextureIsOpaque));
        node->setRect(boundingRect());
        changed_ = false;
        return node;
    }

  private:
    static std::vector<SheetItem*>& all() {
        static std::vector<SheetItem*> sheets;
        return sheets;
    }
    // A map drawn anew, as at each return to its screen, often shows what the one before shows.
    bool take_over(const std::vector<MapPiece>& pieces) {
        std::vector<MapPiece> wanted = pieces_;
        wanted.insert(wanted.end(), pieces.begin(), pieces.end());
        const auto same = std::ranges::find_if(all(), [&](const SheetItem* other) {
            return other != this && other->image_.size() == image_.size() && other->ground_ == ground_ &&
                   other->pieces_ == wanted;
        });
        if (same == all().end()) return false;
        pieces_ = std::move(wanted);
        image_ = (*same)->image_;
        bare_ = (*same)->bare_;
        return true;
    }
    void draw(const std::vector<MapPiece>& pieces) {
        QPainter painter(&image_);
        painter.setCompositionMode(QPainter::CompositionMode_Source);
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
        for (const MapPiece& piece : pieces) {
            const QImage picture = read_picture(piece.file);
            if (picture.isNull())
                continue;  // a damaged file: the ground shows, and no other sheet takes it over
            const double side = picture.width();
            const QRectF place(piece.x, piece.y, piece.side, piece.side);
            painter.drawImage(
                place, picture,
                QRectF(piece.part_x * side, piece.part_y * side, piece.part * side, piece.part * side));
            bare_ -= place.toRect();
            pieces_.push_back(piece);
        }
    }
    // A sheet has millions of pixels: none is written twice.
    void show_ground() {
        if (bare_.isEmpty()) return;
        QPainter painter(&image_);
        for (const QRect& part : std::exchange(bare_, {})) painter.fillRect(part, ground_);
    }

    QColor ground_;
    QImage image_;
    QRegion bare_;                  // where nothing lies yet
    std::vector<MapPiece> pieces_;  // that lie on it
    bool changed_ = true;
};

class MapNode : public Node {
  public:
    MapNode(Touchable<QQuickItem>* frame, const Place& place, const MapSheet& sheet)
        : Node(frame, Kind::map), content_(new QQuickItem(frame)), sheet_(new SheetItem(content_, sheet)) {
        frame->belong_to(*this);
        frame->setClip(true);
        content_->setVisible(false);
        sheet_->setPosition(QPointF(place.anchor_x * place.width, place.anchor_y * place.height) +
                            QPointF(sheet.left, sheet.top));
    }
    QQuickItem* content() const override { return content_; }
    void turn_back() override { turn_back_wholly(); }
    SheetItem& sheet() { return *sheet_; }

  private:
    QQuickItem* content_;
    SheetItem* sheet_;
};

}  // namespace

Object make_map(const Place& place, const MapSheet& sheet) {
    auto* frame = new Touchable<QQuickItem>;
    frame->setSize(QSizeF(place.width, place.height));
    return enter(std::make_unique<MapNode>(frame, place, sheet), place);
}

void lay_on_map(Object map, const std::vector<MapPiece>& pieces) {
    auto* n = node_as<MapNode>(map);
    if (n && !pieces.empty()) n->sheet().lay(pieces);
}

void unveil_map(Object map) {
    if (auto* n = node_as<MapNode>(map)) n->content()->setVisible(true);
}

void stack_over(Object map, Object below) {
    const Node *n = node(map), *other = node(below);
    if (n && other && n->item->parentItem() == other->item->parentItem()) n->item->stackAfter(other->item);
}

}  // namespace engine

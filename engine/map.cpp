#include "engine/map.h"

#include <QtGui/QPainter>
#include <QtQuick/QSGImageNode>

#include <algorithm>
#include <array>
#include <cmath>
#include <ranges>

#include "engine/clock.h"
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
          density_(sheet.density),
          pixels_(sheet.width * density_, sheet.height * density_) {
        setFlag(ItemHasContents);
        setZ(-1);  // under all markers, also those sent to the back
        setSize(QSizeF(sheet.width, sheet.height));
        setTransformOriginPoint(QPointF(-sheet.left, -sheet.top));
        setScale(sheet.zoom);
        setRotation(sheet.rotation);
        begin();
        all().push_back(this);
    }
    ~SheetItem() override {
        std::erase(all(), this);
        spare() = shows_any() ? std::move(image_) : QImage();
    }

    void lay(const std::vector<MapPiece>& pieces) {
        if (is_forgotten_)
            pieces_.insert(pieces_.end(), pieces.begin(), pieces.end());
        else
            put_on(pieces);
        update();
    }

  protected:
    QSGNode* updatePaintNode(QSGNode* old, UpdatePaintNodeData*) override {
        auto* node = static_cast<QSGImageNode*>(old);
        if (is_forgotten_ && !isVisible()) {
            delete node;
            return nullptr;
        }
        if (is_forgotten_) remember();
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
    void itemChange(ItemChange change, const ItemChangeData& data) override {
        QQuickItem::itemChange(change, data);
        if (change != ItemVisibleHasChanged) return;
        data.boolValue ? update() : post(forget_hidden);  // later: it may be about to go
    }

  private:
    static std::vector<SheetItem*>& all() {
        static std::vector<SheetItem*> sheets;
        return sheets;
    }
    static bool shows_any() { return std::ranges::any_of(all(), &SheetItem::isVisible); }
    // What the map before was drawn in, while one that moves on shows: fresh memory costs more than the
    // drawing.
    static QImage& spare() {
        static QImage image;
        return image;
    }
    void begin() {
        const bool fits = spare().size() == pixels_ && spare().isDetached();
        image_ = fits ? std::exchange(spare(), {}) : QImage(pixels_, QImage::Format_RGB32);
        bare_ = image_.rect();
    }
    // On a dense screen each has eight megabytes. The latest are kept for the return to their screens, the
    // others are drawn again.
    static void forget_hidden() {
        constexpr qsizetype room = 12 << 20;
        qsizetype bytes = 0;
        if (!shows_any()) spare() = {};
        for (SheetItem* sheet : std::views::reverse(all())) {
            const bool has_gone = !sheet->window(), is_new = sheet->changed_;
            if (has_gone || is_new || sheet->isVisible() || sheet->is_forgotten_) continue;
            bytes += sheet->image_.sizeInBytes();
            if (bytes > room) sheet->forget();
        }
    }
    void forget() {
        is_forgotten_ = true;
        image_ = {};
        update();
    }
    void remember() {
        is_forgotten_ = false;
        begin();
        put_on(std::exchange(pieces_, {}));
    }
    void put_on(const std::vector<MapPiece>& pieces) {
        if (!take_over(pieces)) draw(pieces);
        changed_ = true;
    }
    // A map drawn anew, as at each return to its screen, often shows what the one before shows.
    bool take_over(const std::vector<MapPiece>& pieces) {
        std::vector<MapPiece> wanted = pieces_;
        wanted.insert(wanted.end(), pieces.begin(), pieces.end());
        const auto same = std::ranges::find_if(all(), [&](const SheetItem* other) {
            return other != this && other->image_.size() == pixels_ && other->ground_ == ground_ &&
                   other->pieces_ == wanted;
        });
        if (same == all().end()) return false;
        pieces_ = std::move(wanted);
        image_ = (*same)->image_;
        bare_ = (*same)->bare_;
        return true;
    }
    void draw(const std::vector<MapPiece>& pieces) {
        for (const MapPiece& piece : pieces) {
            const QImage picture = read_picture(piece.file);
            if (picture.isNull())
                continue;  // a damaged file: the ground shows, and no other sheet takes it over
            const int side = int(std::round(piece.side * density_));
            const QRect place(int(std::round(piece.x * density_)), int(std::round(piece.y * density_)), side,
                              side);
            const bool fits = piece.part == 1 && picture.size() == place.size();
            if (fits && picture.format() == QImage::Format_Indexed8)
                copy(picture, place);
            else
                stretch(picture, piece, place);
            bare_ -= place;
            pieces_.push_back(piece);
        }
    }
    void stretch(const QImage& picture, const MapPiece& piece, const QRect& place) {
        const double side = picture.width();
        QPainter painter(&image_);
        painter.setCompositionMode(QPainter::CompositionMode_Source);
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
        painter.drawImage(
            QRectF(place), picture,
            QRectF(piece.part_x * side, piece.part_y * side, piece.part * side, piece.part * side));
    }
    // Nearly all pictures have a palette and the size of their place. A painter shares even these out among
    // threads, for which a map would wait longer than for its pixels.
    void copy(const QImage& picture, const QRect& place) {
        std::array<QRgb, 256> colors{};  // a damaged picture may name some that its palette lacks
        std::ranges::copy(picture.colorTable(), colors.begin());
        const QRect seen = place & image_.rect();
        for (int y = seen.top(); y <= seen.bottom(); ++y) {
            const uchar* from = picture.constScanLine(y - place.top()) + seen.left() - place.left();
            auto* to = reinterpret_cast<QRgb*>(image_.scanLine(y)) + seen.left();
            std::transform(from, from + seen.width(), to, [&](uchar index) { return colors[index]; });
        }
    }
    // A sheet has millions of pixels: none is written twice.
    void show_ground() {
        if (bare_.isEmpty()) return;
        QPainter painter(&image_);
        for (const QRect& part : std::exchange(bare_, {})) painter.fillRect(part, ground_);
    }

    QColor ground_;
    int density_;
    QSize pixels_;
    QImage image_;
    QRegion bare_;                  // where nothing lies yet
    std::vector<MapPiece> pieces_;  // that lie on it
    bool changed_ = true, is_forgotten_ = false;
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

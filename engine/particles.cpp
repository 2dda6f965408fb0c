/*
 * Lets small pictures fly out from around a point, changing size and colour and fading as they
 * age. While the item is visible and not yet over, a timer calls step(), which moves the
 * particles, drops the old ones, adds new ones and asks for a repaint. updatePaintNode() then
 * brings ParticlePictures, the scene graph side, in line with `alive_`, one node for each
 * particle. follow_visibility() alone starts the timer, so it must run whenever its condition may
 * have changed.
 */
#include "engine/particles.h"

#include <QtGui/QPainter>
#include <QtQuick/QSGImageNode>

#include <array>
#include <random>

#include "engine/clock.h"
#include "engine/inside/node.h"
#include "engine/inside/pictures.h"

namespace engine {
namespace {

// A step takes two frames. Movement is reckoned from the time measured, so this sets how smooth it
// looks, not how fast it is.
constexpr double step_ms = 2 * frame_ms;

struct Particle {
    // Counted from the middle of the item, in units and units per second; age and life are in
    // milliseconds.
    double x, y, across, down;  // place and speed
    double age, life;
};

// Keeps the picture's transparency and replaces its colours: only its shape remains, filled with
// `color`.
QImage tinted(const QImage& picture, const QColor& color) {
    QImage out = picture.convertToFormat(QImage::Format_ARGB32_Premultiplied);
    QPainter painter(&out);
    painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
    painter.fillRect(out.rect(), color);
    return out;
}

QImage dot() {
    constexpr int side = 64;
    QImage out(side, side, QImage::Format_ARGB32_Premultiplied);
    out.fill(Qt::transparent);
    QPainter painter(&out);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(Qt::white);
    painter.drawEllipse(out.rect());
    return out;
}

constexpr size_t tint_count = 8;  // between the colour at birth and the last one
using Tints = std::array<QImage, tint_count>;

// What is drawn: a small picture for each particle, so that the cost doesn't grow with the way they fly.
class ParticlePictures : public QSGTransformNode {
  public:
    ParticlePictures(QQuickWindow& window, const Tints& tints, const QPointF& middle) : window_(window) {
        QMatrix4x4 from_middle;
        // Particles count their places from the middle, so the whole node is moved there once.
        from_middle.translate(float(middle.x()), float(middle.y()));
        setMatrix(from_middle);
        for (size_t i = 0; i < tint_count; ++i)
            tints_[i].reset(window.createTextureFromImage(tints[i], QQuickWindow::TextureCanUseAtlas));
    }
    ~ParticlePictures() override { resize(0); }  // before what they show

    // Nodes belong to no particular particle: when one dies, those behind it move up a node. That
    // is why show() sets opacity, texture and place each time. Deleting a node also takes it out
    // of its parent, which ends the first loop.
    void resize(int count) {
        while (childCount() > count) delete lastChild();
        while (childCount() < count) add();
    }
    // `picture` must come from add(): the casts rely on an opacity node with one image node in it.
    void show(QSGNode* picture, const QRectF& place, double opacity, size_t tint) {
        static_cast<QSGOpacityNode*>(picture)->setOpacity(opacity);
        auto* image = static_cast<QSGImageNode*>(picture->firstChild());
        image->setTexture(tints_[tint].get());
        image->setRect(place);
    }

  private:
    void add() {
        QSGImageNode* image = window_.createImageNode();
        image->setTexture(tints_[0].get());  // before it is entered: it is looked at then
        // Set once for all tints: they are made from one picture and have the same size.
        image->setSourceRect(QRectF(QPointF(), tints_[0]->textureSize()));
        image->setFiltering(QSGTexture::Linear);
        auto* picture = new QSGOpacityNode;
        picture->appendChildNode(image);
        appendChildNode(picture);
    }

    QQuickWindow& window_;
    std::array<std::unique_ptr<QSGTexture>, tint_count> tints_;
};

class ParticleItem : public Touchable<QQuickItem> {
  public:
    explicit ParticleItem(const ParticleLook& look) : look_(look) {
        setFlag(ItemHasContents);
        const QImage picture = look.picture.empty() ? QImage() : read_picture(look.picture);
        // No file, or one that can't be read, gives a white dot. The width becomes 64 and the
        // height follows, but each particle is drawn in a square.
        const QImage small = (picture.isNull() ? dot() : picture).scaledToWidth(64, Qt::SmoothTransformation);
        for (size_t i = 0; i < tint_count; ++i)
            tints_[i] = tinted(small, mixed(double(i) / double(tint_count - 1)));
    }
    // The timer's function holds `this` and must not run after the item is gone.
    ~ParticleItem() override { timer_cancel(timer_); }

    void follow_visibility() {
        const bool runs = isVisible() && !over();
        // A `timer_` other than 0 means that it runs, so repeated calls neither start a second
        // timer nor cancel twice.
        if (runs == (timer_ != 0)) return;
        if (runs) {
            // Time spent hidden doesn't count: the particles go on from where they stopped.
            last_ = now_ms();
            timer_ = frame_timer_start(
                step_ms, [this] { step(); }, 0);
            return;
        }
        timer_cancel(timer_);
        timer_ = 0;
    }

  protected:
    void itemChange(ItemChange change, const ItemChangeData& data) override {
        Touchable::itemChange(change, data);
        if (change == ItemVisibleHasChanged) follow_visibility();
    }
    QSGNode* updatePaintNode(QSGNode* old, UpdatePaintNodeData*) override {
        auto* pictures = static_cast<ParticlePictures*>(old);
        if (!pictures) pictures = new ParticlePictures(*window(), tints_, boundingRect().center());
        // From here on there are as many nodes as particles, so `picture` is never null inside the
        // loop.
        pictures->resize(int(alive_.size()));
        QSGNode* picture = pictures->firstChild();
        for (const Particle& p : alive_) {
            // Below 1, since step() drops particles that have reached their life; the tint's index
            // therefore stays in the array. At half its life a particle of size 10 with end size
            // 20 measures 15, has tint 3 and keeps three quarters of the look's opacity.
            const double part = p.age / p.life;
            const double size = look_.size + (look_.end_size - look_.size) * part;
            const QRectF place(p.x - size / 2, p.y - size / 2, size, size);
            pictures->show(picture, place, look_.opacity * (1 - part * part),
                           size_t(part * double(tint_count - 1)));
            picture = picture->nextSibling();
        }
        return pictures;
    }

  private:
    // The alpha of both colours is left out: how far a particle shows through comes from the
    // look's opacity.
    QColor mixed(double part) const {
        const auto between = [part](double from, double to) { return from + (to - from) * part; };
        const Color &a = look_.color, &b = look_.end_color;
        return qt(Color{between(a.r, b.r), between(a.g, b.g), between(a.b, b.b), 1});
    }
    double random(double from, double to) { return from + (to - from) * chance_(dice_); }
    // A duration of 0 or less never runs out. Otherwise `passed_` only grows, so a burst that is
    // over doesn't begin again when it is shown again.
    bool emits() const { return look_.duration <= 0 || passed_ < look_.duration; }
    bool over() const { return !emits() && alive_.empty(); }

    void add() {
        // The root spreads the births evenly over the disc. With area 10, a draw of 0.25 gives a
        // distance of 5, and the disc within 5 has just a quarter of the surface; without the root
        // they would crowd in the middle.
        const double turn = random(0, 2 * M_PI), off = look_.area * std::sqrt(random(0, 1));
        // Angle 0 points right and 90 down, as y grows downwards.
        const double way = (look_.angle + random(-look_.spread, look_.spread)) * M_PI / 180;
        const double speed = look_.speed + random(-look_.speed_spread, look_.speed_spread);
        const double life = look_.life + random(-look_.life_spread, look_.life_spread);
        // A life of at least 1 ms keeps the division by it in updatePaintNode() sound, however
        // wide the spread.
        alive_.push_back({off * std::cos(turn), off * std::sin(turn), speed * std::cos(way),
                          speed * std::sin(way), 0, std::max(1.0, life)});
    }
    void step() {
        // After a stall at most 100 ms count, so that particles don't leap and no crowd is born at
        // once.
        const double ms = std::min(100.0, now_ms() - last_), seconds = ms / 1000;
        last_ = now_ms();
        passed_ += ms;
        for (Particle& p : alive_) {
            p.age += ms;
            p.down += look_.gravity * seconds;
            p.x += p.across * seconds;
            p.y += p.down * seconds;
        }
        std::erase_if(alive_, [](const Particle& p) { return p.age >= p.life; });
        // Carries the fraction over: at a rate of 50, a step of 30 ms adds 1.5, so one is born and
        // the half waits for the next step. Births that find `count` reached are lost, not saved
        // up.
        due_ += emits() ? look_.rate * seconds : 0;
        for (; due_ >= 1; --due_)
            if (int(alive_.size()) < look_.count) add();
        update();
        // Stops the timer from within its own call, after update() has asked for the repaint that
        // clears the last particles away.
        if (over()) follow_visibility();
    }

    ParticleLook look_;
    Tints tints_;
    std::vector<Particle> alive_;
    std::mt19937 dice_{std::random_device{}()};
    std::uniform_real_distribution<double> chance_{0, 1};
    TimerId timer_ = 0;
    double last_ = 0, passed_ = 0, due_ = 0;
};

class ParticleNode : public Node {
  public:
    explicit ParticleNode(ParticleItem* item) : Node(item, Kind::particles) { item->belong_to(*this); }
};

}  // namespace

Object make_particles(Object parent, Point at, const ParticleLook& look) {
    // Area 20 and size 10 give a square of 50. Particles may fly beyond it, since the item doesn't
    // clip.
    const double side = 2 * look.area + look.size;  // where they begin
    auto* item = new ParticleItem(look);
    const Object particles = enter(std::make_unique<ParticleNode>(item), {parent, at.x, at.y, side, side});
    // A new item can count as visible from the start, and then no change is reported that would
    // start the timer. Without a parent enter() has hidden it, and nothing starts.
    item->follow_visibility();
    return particles;
}

}  // namespace engine

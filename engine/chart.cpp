/*
 * Draws a pie or ring of slices and finds the slice under a point. Painting and finding share the
 * same total, middle and radius, and both go clockwise from the top, so what is hit is what is
 * seen. Lifting a slice only stores its index and asks for a new picture.
 */
#include "engine/chart.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "engine/inside/drawing.h"

namespace engine {
namespace {

constexpr double lift = 6;  // room around the ring for a slice that stands out

class PieNode : public Node {
  public:
    PieNode(std::vector<Slice> slices, double hole)
        : Node(new Drawing([this](QPainter& painter) { paint(painter); }), Kind::shape),
          slices_(std::move(slices)),
          hole_(hole) {
        static_cast<Drawing*>(item)->belong_to(*this);
        // Negative values count as nothing; otherwise the angles would run backwards.
        for (Slice& slice : slices_) slice.value = std::max(0.0, slice.value);
        total_ = std::accumulate(slices_.begin(), slices_.end(), 0.0,
                                 [](double sum, const Slice& slice) { return sum + slice.value; });
    }

    // Measures the point as a part of a full turn from the top, then takes off slice after slice
    // until the rest is negative. With values 1 and 3, a point straight to the right is at 0.25,
    // which the first slice uses up exactly, so it belongs to the second.
    int at(const QPointF& point) const {
        const QPointF from_middle = point - middle();
        const double far = std::hypot(from_middle.x(), from_middle.y());
        if (total_ <= 0 || far > radius() + lift || far < radius() * hole_) return -1;
        double turn = std::atan2(from_middle.x(), -from_middle.y()) / (2 * M_PI);
        if (turn < 0) turn += 1;
        for (size_t i = 0; i < slices_.size(); ++i) {
            turn -= slices_[i].value / total_;
            if (turn < 0) return int(i);
        }
        return -1;
    }
    void raise(int slice) {
        lifted_ = slice;
        static_cast<Drawing*>(item)->update();
    }

  private:
    QPointF middle() const { return {item->width() / 2, item->height() / 2}; }
    double radius() const { return std::max(1.0, std::min(item->width(), item->height()) / 2 - lift); }

    void paint(QPainter& painter) const {
        painter.setRenderHint(QPainter::Antialiasing);
        // A single slice gets no white outline, which would show as a seam across a full ring.
        const bool several = std::ranges::count_if(slices_, [](const Slice& s) { return s.value > 0; }) > 1;
        painter.setPen(several ? QPen(Qt::white, 2) : QPen(Qt::NoPen));
        // Qt counts degrees counterclockwise from the right, so 90 is the top and clockwise spans
        // are negative.
        double begin = 90;
        for (size_t i = 0; total_ > 0 && i < slices_.size(); ++i) {
            const double span = slices_[i].value / total_ * 360;
            const double r = radius() + (int(i) == lifted_ ? lift : 0);
            painter.setBrush(qt(slices_[i].color));
            painter.drawPath(ring_part(r, begin, span));
            begin -= span;
        }
    }
    QPainterPath ring_part(double r, double begin, double span) const {
        // Uses radius() and not `r`: a lifted slice grows outwards while its inner edge stays in
        // line.
        const double inner = radius() * hole_;
        const QRectF outside(middle() - QPointF(r, r), QSizeF(2 * r, 2 * r));
        const QRectF inside(middle() - QPointF(inner, inner), QSizeF(2 * inner, 2 * inner));
        QPainterPath path;
        path.arcMoveTo(outside, begin);
        path.arcTo(outside, begin, -span);
        path.arcTo(inside, begin - span, span);
        path.closeSubpath();
        return path;
    }

    std::vector<Slice> slices_;
    double hole_, total_ = 0;
    int lifted_ = -1;
};

}  // namespace

Object make_pie(const Place& place, const std::vector<Slice>& slices, double hole) {
    return enter(std::make_unique<PieNode>(slices, std::clamp(hole, 0.0, 0.95)), place);
}

int slice_at(Object pie, Point on_screen) {
    const auto* n = node_as<PieNode>(pie);
    return n ? n->at(n->item->mapFromItem(stage_item(), QPointF(on_screen.x, on_screen.y))) : -1;
}

void lift_slice(Object pie, int slice) {
    if (auto* n = node_as<PieNode>(pie)) n->raise(slice);
}

}  // namespace engine

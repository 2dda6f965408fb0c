/*
 * Lets Box2D move objects of the stage. add_body puts an object into the one shared world and
 * starts a frame timer; each step first carries changes made by other code into the bodies, then
 * advances the world and writes moving bodies back to their objects. The centre and angle kept in
 * Placed tell the two directions apart: an object that differs from them was moved by other code.
 * The timer ends once a step leaves nothing moving.
 */
#include "engine/physics.h"

#include <box2d/box2d.h>

#include <QtGui/QImage>

#include <algorithm>
#include <list>

#include "engine/clock.h"
#include "engine/inside/node.h"
#include "engine/inside/pictures.h"

namespace engine {
namespace {

constexpr double units_a_metre = 30;
constexpr double way_out = 400;  // so far outside the content area a body is given up

struct Placed {
    Object object;
    b2Body* body;
    QPointF centre;  // on the stage, as the world last saw it
    double degrees;
};
struct World {
    // Gravity is positive because y grows downwards on the stage, so no sign changes between units
    // and metres.
    b2World box{b2Vec2(0, 9.8f)};
    std::list<Placed> placed;
    TimerId timer = 0;
    double last = 0;
};
World& world() {
    static auto* one = new World;
    return *one;
}

b2Vec2 metres(const QPointF& units) {
    return {float(units.x() / units_a_metre), float(units.y() / units_a_metre)};
}
double radians(double degrees) { return degrees * M_PI / 180; }

QPointF centre_of(const Node& n) {
    return stage_item()->mapFromItem(n.item, QPointF(n.item->width() / 2, n.item->height() / 2));
}

// The opaque part of a picture, as its upper and then its lower edge, around the middle of the object.
std::vector<b2Vec2> outline(const QImage& picture, const QSizeF& size, double step) {
    std::vector<b2Vec2> above, below;
    // At least two, as columns - 1 is a divisor below. A width of 100 with a step of 10 gives 10
    // columns, placed from -50 to 50.
    const int columns = std::max(2, int(size.width() / std::max(1.0, step)));
    const auto place = [&](int column, int y) {
        return metres({(double(column) / (columns - 1) - 0.5) * size.width(),
                       (double(y) / picture.height() - 0.5) * size.height()});
    };
    for (int column = 0; column < columns; ++column) {
        const int x = column * (picture.width() - 1) / (columns - 1);
        const auto opaque = [&](int y) { return qAlpha(picture.pixel(x, y)) > 127; };
        int top = 0, bottom = picture.height() - 1;
        while (top <= bottom && !opaque(top)) ++top;
        while (bottom > top && !opaque(bottom)) --bottom;
        // Without at least two rows from top to bottom a column is left out, and the edge runs
        // straight across the gap.
        if (bottom <= top) continue;
        above.push_back(place(column, top));
        below.push_back(place(column, bottom));
    }
    // Upper edge to the right, lower edge back to the left: a ring. Chain edges are solid only on
    // the right of their direction, which is outwards here; reversed, bodies would fall in.
    above.insert(above.end(), below.rbegin(), below.rend());
    return above;
}

void add_shape(b2Body& body, b2FixtureDef fixture, const Node& n, const Body& wish) {
    // The object's scale is built into the shape, so scaling it later takes another add_body.
    const double width = n.item->width() * n.scale_x, height = n.item->height() * n.scale_y;
    // A chain has no mass, so only a body that stays put is traced.
    const bool traced = !wish.moves && wish.outline_step > 0 && !n.picture().empty();
    const QImage picture = traced ? read_picture(n.picture()).mirrored(n.is_turned, false) : QImage();
    const auto points =
        picture.isNull() ? std::vector<b2Vec2>() : outline(picture, {width, height}, wish.outline_step);
    b2CircleShape circle;
    b2PolygonShape polygon;
    b2ChainShape chain;
    fixture.shape = &polygon;
    if (wish.round) {
        circle.m_radius = float(std::min(width, height) / 2 / units_a_metre);
        fixture.shape = &circle;
    } else if (points.size() > 3) {
        // Each usable column gave two points, so there are at least two columns. With fewer, or an
        // unreadable picture, the rectangle is used.
        chain.CreateLoop(points.data(), int(points.size()));
        fixture.shape = &chain;
    } else {
        polygon.SetAsBox(float(std::max(1.0, width) / 2 / units_a_metre),
                         float(std::max(1.0, height) / 2 / units_a_metre));
    }
    body.CreateFixture(&fixture);
}

// An object that was moved by other code takes its body along; bodies of objects that are gone go too.
void follow_objects() {
    World& w = world();
    for (auto placed = w.placed.begin(); placed != w.placed.end();) {
        const Node* n = node(placed->object);
        if (!n) {
            w.box.DestroyBody(placed->body);
            placed = w.placed.erase(placed);
            continue;
        }
        const QPointF centre = centre_of(*n);
        const double degrees = n->item->rotation();
        if ((centre - placed->centre).manhattanLength() > 0.01 ||
            std::abs(degrees - placed->degrees) > 0.01) {
            placed->body->SetTransform(metres(centre), float(radians(degrees)));
            // It may have been given up outside or be asleep; put elsewhere, it has to take part
            // again.
            placed->body->SetEnabled(true);
            placed->body->SetAwake(true);
            placed->centre = centre;
            placed->degrees = degrees;
        }
        ++placed;
    }
}

void show(Placed& placed) {
    const b2Vec2 at = placed.body->GetPosition();
    const QPointF centre(at.x * units_a_metre, at.y * units_a_metre);
    // Only the difference is applied, so position() need not be the centre.
    const QPointF way = centre - placed.centre;
    const Point from = placed.object.position();
    placed.object.move(from.x + way.x(), from.y + way.y());
    placed.object.rotate(placed.body->GetAngle() * 180 / M_PI);
    const Node* n = node(placed.object);
    // Measured again, not copied from the body: rounding in the move would otherwise look to
    // follow_objects like a move by other code.
    placed.centre = centre_of(*n);
    placed.degrees = n->item->rotation();
    // Disabled, it no longer counts in moves(); else it could fall for ever and keep the timer
    // running.
    if (!stage_item()->boundingRect().adjusted(-way_out, -way_out, way_out, way_out).contains(centre))
        placed.body->SetEnabled(false);
}

bool moves(const b2Body& body) {
    return body.GetType() == b2_dynamicBody && body.IsEnabled() && body.IsAwake();
}

void step() {
    World& w = world();
    follow_objects();
    // 16 ms make a step of 0.016 seconds, but a pause of 2 seconds only 0.05, so bodies don't leap
    // through each other. The lower limit keeps the step above zero.
    const double seconds = std::clamp((now_ms() - w.last) / 1000, 0.001, 0.05);
    w.last = now_ms();
    w.box.Step(float(seconds), 8, 3);
    bool any = false;
    for (Placed& placed : w.placed) {
        if (!moves(*placed.body)) continue;
        any = true;
        show(placed);
    }
    if (any) return;
    timer_cancel(w.timer);
    w.timer = 0;
}

}  // namespace

void add_body(Object object, const Body& wish) {
    const Node* n = node(object);
    if (!n) return;
    remove_body(object);
    World& w = world();
    const QPointF centre = centre_of(*n);
    b2BodyDef place;
    place.type = wish.moves ? b2_dynamicBody : b2_staticBody;
    place.position = metres(centre);
    place.angle = float(radians(n->item->rotation()));
    place.linearDamping = float(wish.damping);
    place.angularDamping = float(wish.turn_damping);
    place.fixedRotation = wish.upright;
    place.gravityScale = float(wish.gravity);
    b2Body* body = w.box.CreateBody(&place);
    b2FixtureDef fixture;
    fixture.isSensor = wish.sensor;
    fixture.density = float(wish.density);
    fixture.friction = float(wish.friction);
    fixture.restitution = float(wish.bounce);
    add_shape(*body, fixture, *n, wish);
    w.placed.push_back({object, body, centre, n->item->rotation()});
    // A running timer takes the new body along. Otherwise the clock is set anew, so that the time
    // at rest doesn't count in the first step.
    if (w.timer) return;
    w.last = now_ms();
    w.timer = frame_timer_start(frame_ms, step, 0);
}

void remove_body(Object object) {
    World& w = world();
    const auto placed =
        std::find_if(w.placed.begin(), w.placed.end(), [&](const Placed& p) { return p.object == object; });
    if (placed == w.placed.end()) return;
    // The timer is left alone: if nothing else moves, the next step ends it.
    w.box.DestroyBody(placed->body);
    w.placed.erase(placed);
}

}  // namespace engine

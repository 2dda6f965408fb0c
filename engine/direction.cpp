#include "engine/inside/direction.h"

#include <QtCore/QRegularExpression>

#include <algorithm>

#include "engine/inside/node.h"

namespace engine {
namespace {

class Mirror : public QQuickTransform {
  public:
    explicit Mirror(QQuickItem* item) : QQuickTransform(item), item_(item) {
        appendToItem(item);
        // Qt draws an item that only grows with the transform that it had.
        connect(item, &QQuickItem::widthChanged, this, [this] { update(); });
    }
    void applyTo(QMatrix4x4* matrix) const override {
        matrix->translate(float(item_->width()), 0);
        matrix->scale(-1, 1);
    }

  private:
    QQuickItem* item_;
};

bool is_leftward(QChar c) { return c.direction() == QChar::DirR || c.direction() == QChar::DirAL; }

}  // namespace

void mirror(QQuickItem* item) { new Mirror(item); }

Align across(Align align) {
    return align == Align::left ? Align::right : align == Align::right ? Align::left : align;
}

// Names, addresses and numbers, each in one piece: from its first letter or digit to its last one, with what
// belongs to them ("-$50", "15%", "Start (31/01)"). A point in the middle of the line parts two of them.
static const QRegularExpression& rightwards() {
    static const QString aside = R"(\([^()\p{Arabic}\p{Hebrew}\n]*\))";
    static const QString foreign = "(?:" + aside + R"(|[^()·\p{Arabic}\p{Hebrew}\n])*)";
    static const QString number = R"((?:[-#]|\+ ?)?(?:[$€£] ?)?\d)";
    static const QRegularExpression parts("((?:" + number + foreign + "?)?\\p{Latin}(?:" + foreign +
                                          "(?:[\\p{Latin}\\d%]|" + aside + "))?|" + number +
                                          R"((?:[\d.,:/ -]*\d)?%?))");
    return parts;
}

QString for_reading(const QString& text) {
    const bool is_caption = text.endsWith(':');  // whose colon stands at its left, also behind a foreign word
    if (!is_stage_mirrored() || (!is_caption && std::none_of(text.begin(), text.end(), is_leftward)))
        return text;
    static const QRegularExpression comma(R"((?<=\p{Arabic}),(?= )|,(?= \p{Arabic}))");
    constexpr const char* runs_leftwards = "\u200F";
    return runs_leftwards + QString(text).replace(comma, "،").replace(rightwards(), "\u2066\\1\u2069");
}

void Node::turn_back_wholly() {
    mirror(item);
    is_turned = true;
}

void keep_direction(Object group) {
    Node* n = node(group);
    if (n && n->is_mirrored && !n->is_turned) n->turn_back_wholly();
}

Align where_it_begins(const std::string& text) {
    return qt(text).isRightToLeft() == is_stage_mirrored() ? Align::left : Align::right;
}

}  // namespace engine

#include "engine/inside/direction.h"

#include <QtCore/QRegularExpression>

#include "engine/inside/node.h"

namespace engine {
namespace {

class Mirror : public QQuickTransform {
  public:
    explicit Mirror(QQuickItem* item) : QQuickTransform(item), item_(item) { appendToItem(item); }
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

QString for_reading(const QString& text) {
    if (!is_stage_mirrored() || std::none_of(text.begin(), text.end(), is_leftward)) return text;
    static const QString foreign = R"([^\p{Arabic}\p{Hebrew}\n]*)", number = R"([-+]?(?:[$€£] ?)?\d)";
    static const QRegularExpression rightwards("((?:" + number + foreign + "?)?\\p{Latin}(?:" + foreign +
                                               "[\\p{Latin}\\d])?" +  // names, addresses
                                               "|" + number + R"((?:[\d.,:/ -]*\d)?%?))");
    constexpr const char* runs_leftwards = "\u200F";
    return runs_leftwards + QString(text).replace(rightwards, "\u2066\\1\u2069");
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

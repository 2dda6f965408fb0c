#pragma once
// For the engine's own sources only: languages that run from right to left.
//
// Their stage is mirrored as a whole: places, motions and touches count from its right edge, and nobody above
// the engine knows. What has letters or a picture turns back in its place (`Node::turn_back`).
#include <QtQuick/QQuickItem>

#include "engine/object.h"

namespace engine {

bool is_stage_mirrored();
void mirror(QQuickItem*);  // about its own middle, whatever size it gets

// Lines go on beginning at the side where the screen begins.
template <class Text>
void turn_letters_back(Text* text) {
    mirror(text);
    const auto align = text->hAlign();
    if (align == Text::AlignLeft) text->setHAlign(Text::AlignRight);
    if (align == Text::AlignRight) text->setHAlign(Text::AlignLeft);
}
Align across(Align);  // left and right change places

// A text as it is drawn. On a mirrored stage a sentence runs leftwards though it begins with a foreign name,
// and amounts, telephone numbers and dates in it stay in one piece.
QString for_reading(const QString& text);

}  // namespace engine

#pragma once
// For the engine's own sources only: the way that typing takes through a form.
#include "engine/object.h"

class QQuickItem;

namespace engine {

QQuickItem* keyboard_item();   // what hears the keys while the phone's window is in use
void typing_may_have_ended();  // tells it, if so; the window itself notices only while it is in use

// In reading order, among the fields that the user could tap; those that a list has scrolled away count.
Object field_after(Object field);  // none after the last one of its form

void type_in_next_field(bool backwards);  // Tab: begins anew after the last one
void finish_field();  // Enter: goes on to the next field, and after the last one does what the form is for

void answer_popup();  // Enter while nobody types: presses the main button of what lies over the screen

}  // namespace engine

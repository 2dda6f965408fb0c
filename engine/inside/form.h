#pragma once
// For the engine's own sources only: the way that typing takes through a form.
#include "engine/object.h"

class QQuickItem;

namespace engine {

QQuickItem* keyboard_item();   // what hears the keys while the phone's window is in use
void typing_began();           // in a field: where the keys had led before doesn't matter any more
void typing_may_have_ended();  // tells it, if so; the window itself notices only while it is in use

// In reading order, among the fields that the user could tap; those that a list has scrolled away count.
Object field_after(Object field);  // none after the last one of its form

// Tab: leads to the controls that keys reach, too, begins anew after the last one, and goes on after a
// message.
void go_to_next_stop(bool backwards);
void finish_field();  // Enter: goes on to the next field, and after the last one does what the form is for

// Enter while nobody types: what Tab has led to. It answers no message: many haven't read it yet.
void press_framed_control();

}  // namespace engine

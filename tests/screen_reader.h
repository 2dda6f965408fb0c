#pragma once
#include <string>
#include <vector>

#include "engine/object.h"

// What somebody sees on the phone's screen, and can touch.
namespace screen_reader {

using engine::Object;

bool shows(Object);       // on the screen, and nothing hides it
bool is_covered(Object);  // below a dialog, a popup or a screen that waits: not to be touched
// They, or what holds the second one, are neighbours; or the first is of a dialog, which lies over all
// screens.
bool lies_over(Object, Object);
engine::Point middle(Object);     // of what shows of it
std::vector<Object> readable();   // all that has a text, as one reads: line by line from the left
Object find(const std::string&);  // by its name or by the text that shows on it; nothing when out of reach
bool has_web_page();              // also a hidden one: screens show a page once it has told its address
bool is_list(Object);             // it scrolls
bool is_list_at_its_end(Object);  // the one that holds the object

}  // namespace screen_reader

#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/object.h"

namespace app {

using engine::Object;

// An object itself, or its registered name. A name that begins or ends with "*", or both, stands for every
// object whose name ends with, begins with or contains the rest.
class Target {
  public:
    Target(Object object) : object_(object) {}
    Target(const char* name) : name_(name) {}
    Target(std::string name) : name_(std::move(name)) {}

    std::vector<Object> all() const;  // those that still exist
    Object first() const;
    void each(const std::function<void(Object)>& work) const;

  private:
    Object object_;
    std::string name_;
};

// The registry of named objects. Several objects may share a name: a label's box and its text, or objects of
// different screens. A name means those of the screen in use and of the dialogs; where these have none, those
// of other screens. What is registered without a name shares none.
void register_object(const std::string& name, Object, int screen);
void remember_name(const std::string& name, Object);  // for name_of() alone
std::string name_of(Object);
// What was registered last under the name.
Object _objItem(const std::string& name);
// Objects of one screen alone, by a name or pattern.
std::vector<Object> objects_of(int screen, const std::string& name);

constexpr int every_screen = -1;  // dialogs and pickers of the services

}  // namespace app

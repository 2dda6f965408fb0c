#pragma once
#include <string>

#include "app/array.h"
#include "app/value.h"

namespace app {

// What bracket lists and JSON texts hold: a value, or items counted from 1, or fields with names.
// What isn't there reads as an empty tree, so tree["routes"][1]["distance"] needs no checks on the way.
class Tree {
  public:
    Tree() = default;
    template <class Leaf>
    requires std::convertible_to<Leaf, Value> Tree(Leaf value) : value_(std::move(value)) {}

    // Nothing is here: no value, no list and no fields.
    bool missing() const { return value_.missing() && !holds_items_; }
    double count() const { return items_.count(); }
    const Tree& operator[](double index) const { return items_[index]; }
    const Tree& operator[](const std::string& name) const;

    const Value& value() const { return value_; }
    operator const std::string&() const { return value_.text(); }

    // Items in their order; for fields, names() has the name of each.
    const Array<Tree>& items() const { return items_; }
    const List& names() const { return names_; }

    // An empty list or empty fields, and what goes into them. The reference holds until the next one is
    // added.
    static Tree list();
    Tree& add(Tree item);
    Tree& add(const std::string& name, Tree item);

  private:
    Value value_;
    bool holds_items_ = false;
    Array<Tree> items_;
    List names_;
};

}  // namespace app

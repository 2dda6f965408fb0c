#pragma once
#include <concepts>
#include <string>

#include "app/values/array.h"
#include "app/values/value.h"

namespace app {

// What bracket lists and JSON texts hold: a value, or items counted from 1, or fields with names.
// What isn't there reads as an empty tree, so tree["routes"][1]["distance"] needs no checks on the way.
class Tree {
  public:
    Tree() = default;
    template <std::convertible_to<Value> Leaf>
    Tree(Leaf value) : value_(std::move(value)) {}
    static Tree list() { return Tree(Kind::list); }
    static Tree fields() { return Tree(Kind::fields); }

    // Nothing is here: no value, no list and no fields.
    bool missing() const { return kind_ == Kind::value && value_.missing(); }
    bool is_list() const { return kind_ == Kind::list; }
    bool is_fields() const { return kind_ == Kind::fields; }

    double count() const { return items_.count(); }
    const Tree& operator[](double index) const { return items_[index]; }
    const Tree& operator[](const std::string& name) const;

    const Value& value() const { return value_; }
    operator const std::string&() const { return value_.text(); }

    // Items in their order; of fields, names() has the name of each.
    const Array<Tree>& items() const { return items_; }
    const List& names() const { return names_; }

    // Adds an item to a list, or a field to fields. The reference holds until the next one is added.
    Tree& add(Tree item);
    Tree& add(const std::string& name, Tree field);

  private:
    enum class Kind : char { value, list, fields };

    explicit Tree(Kind kind) : kind_(kind) {}

    Kind kind_ = Kind::value;
    Value value_;
    Array<Tree> items_;
    List names_;
};

}  // namespace app

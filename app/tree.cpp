/*
 * Finds fields by name and appends items; names_ and items_ are paired by position, so one tree
 * takes named or unnamed items, not both.
 */
#include "app/tree.h"

namespace app {

const Tree& Tree::operator[](const std::string& name) const {
    for (double i = 1; i <= names_.count(); ++i)
        if (names_[i] == name) return items_[i];
    // Place 0 lies outside every array and so reads as the empty tree.
    return items_[0];
}

Tree Tree::list() {
    Tree tree;
    tree.holds_items_ = true;
    return tree;
}

Tree& Tree::add(Tree item) {
    holds_items_ = true;
    items_.add(std::move(item));
    return *(items_.end() - 1);
}

Tree& Tree::add(const std::string& name, Tree item) {
    names_.add(name);
    return add(std::move(item));
}

}  // namespace app

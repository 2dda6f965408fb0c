#include "app/values/tree.h"

namespace app {

const Tree& Tree::operator[](const std::string& name) const {
    for (double i = 1; i <= names_.count(); ++i)
        if (names_[i] == name) return items_[i];
    return items_[0];
}

Tree& Tree::add(Tree item) {
    items_.add(std::move(item));
    return *(items_.end() - 1);
}

Tree& Tree::add(const std::string& name, Tree field) {
    names_.add(name);
    return add(std::move(field));
}

}  // namespace app

#pragma once
#include <initializer_list>
#include <string>
#include <utility>
#include <vector>

namespace app {

// Items counted from 1, as every list of the app is. Reading outside it gives an empty item, never an error.
template <class Item>
class Array {
  public:
    Array() = default;
    Array(std::initializer_list<Item> items) : items_(items) {}
    explicit Array(std::vector<Item> items) : items_(std::move(items)) {}

    double count() const { return static_cast<double>(items_.size()); }
    bool empty() const { return items_.empty(); }
    bool has(double index) const { return index >= 1 && index < count() + 1; }

    typename std::vector<Item>::const_reference operator[](double index) const {
        static const Item nothing{};
        return has(index) ? items_[position(index)] : nothing;
    }

    void add(Item item) { items_.push_back(std::move(item)); }
    // Puts the item at that place; missing places before it are filled with empty items.
    void set(double index, Item item) {
        if (!(index >= 1)) return;
        if (!has(index)) items_.resize(position(index) + 1);
        items_[position(index)] = std::move(item);
    }
    void remove(double index) {
        if (has(index)) items_.erase(items_.begin() + position(index));
    }
    void clear() { items_.clear(); }

    auto begin() const { return items_.begin(); }
    auto end() const { return items_.end(); }
    auto begin() { return items_.begin(); }
    auto end() { return items_.end(); }

    friend bool operator==(const Array&, const Array&) = default;

  private:
    static long position(double index) { return static_cast<long>(index) - 1; }

    std::vector<Item> items_;
};

using List = Array<std::string>;

// Exchanges two items in place.
template <class Item>
void _Swap(Array<Item>& array, double i, double j) {
    if (!array.has(i) || !array.has(j)) return;
    std::swap(array.begin()[static_cast<long>(i) - 1], array.begin()[static_cast<long>(j) - 1]);
}

}  // namespace app

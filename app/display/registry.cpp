#include "app/display/registry.h"

#include <cstdint>
#include <map>
#include <set>
#include <unordered_map>

#include "app/display/screens.h"
#include "app/display/visit.h"

namespace app {
namespace {

struct Entry {
    Object object;
    int screen;
};
std::map<std::string, std::vector<Entry>> by_name;
std::set<std::string> backwards;  // every name reversed: finds endings as quickly as beginnings
std::unordered_map<uint64_t, std::string> name_of_object;
size_t swept_size = 256;

std::string reversed(const std::string& text) { return {text.rbegin(), text.rend()}; }

void drop_gone(std::vector<Entry>& entries) {
    std::erase_if(entries, [](const Entry& e) { return !e.object; });
}

// Names of removed objects go when the registry has doubled.
void sweep() {
    if (name_of_object.size() < swept_size) return;
    for (auto name = by_name.begin(); name != by_name.end();) {
        drop_gone(name->second);
        if (name->second.empty()) backwards.erase(reversed(name->first));
        name = name->second.empty() ? by_name.erase(name) : std::next(name);
    }
    std::erase_if(name_of_object, [](const auto& entry) { return !Object(entry.first); });
    swept_size = std::max<size_t>(256, name_of_object.size() * 2);
}

template <class Work>
void each_name(const std::string& pattern, Work work) {
    const bool any_start = pattern.starts_with('*'), any_end = pattern.size() > 1 && pattern.ends_with('*');
    const std::string part = pattern.substr(any_start, pattern.size() - any_start - any_end);
    if (!any_start && !any_end) return work(part);
    if (any_start && any_end) {
        for (const auto& [name, entries] : by_name)
            if (name.find(part) != std::string::npos) work(name);
    } else if (any_end) {
        for (auto n = by_name.lower_bound(part); n != by_name.end() && n->first.starts_with(part); ++n)
            work(n->first);
    } else {
        const std::string ending = reversed(part);
        for (auto n = backwards.lower_bound(ending); n != backwards.end() && n->starts_with(ending); ++n)
            work(reversed(*n));
    }
}

template <class Wanted>
std::vector<Object> matches(const std::string& pattern, Wanted wanted) {
    std::vector<Object> found;
    each_name(pattern, [&](const std::string& name) {
        const auto entries = by_name.find(name);
        if (entries == by_name.end()) return;
        for (const Entry& e : entries->second)
            if (e.object && wanted(e)) found.push_back(e.object);
    });
    return found;
}

}  // namespace

void register_object(const std::string& name, Object object, int screen) {
    if (name.empty() || !object) return;
    auto& entries = by_name[name];
    if (entries.empty()) backwards.insert(reversed(name));
    drop_gone(entries);
    entries.push_back({object, screen});
    remember_name(name, object);
}

void remember_name(const std::string& name, Object object) {
    name_of_object[object.id()] = name;
    sweep();
}

std::string name_of(Object object) {
    const auto found = name_of_object.find(object.id());
    return found == name_of_object.end() ? std::string() : found->second;
}

std::vector<Object> Target::all() const {
    if (name_.empty()) return object_ ? std::vector{object_} : std::vector<Object>{};
    const auto here = matches(
        name_, [](const Entry& e) { return e.screen == every_screen || e.screen == screen_in_use(); });
    if (!here.empty()) return here;
    // A late answer doesn't mean the screen that the user has gone to.
    const bool is_late = visit_is_over();
    const int shown = shown_screen().screen;
    return matches(name_, [=](const Entry& e) { return !is_late || e.screen != shown; });
}

Object Target::first() const {
    const auto found = all();
    return found.empty() ? Object() : found.front();
}

void Target::each(const std::function<void(Object)>& work) const {
    for (const Object& object : all()) work(object);
}

Object _objItem(const std::string& name) {
    const auto found = Target(name).all();
    return found.empty() ? Object() : found.back();
}

std::vector<Object> objects_of(int screen, const std::string& name) {
    return matches(name, [=](const Entry& e) { return e.screen == screen; });
}

}  // namespace app

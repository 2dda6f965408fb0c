#include "app/values/json.h"

#include <nlohmann/json.hpp>
#include <vector>

#include "app/values/storage.h"

namespace app {

namespace {

using nlohmann::json;

// Builds the tree while the text is read. Refuses texts nested so deep that walking the tree could exhaust
// the stack: they come from outside.
class TreeBuilder : public nlohmann::json_sax<json> {
  public:
    Tree result;

    bool null() override { return put(Tree()); }
    bool boolean(bool value) override { return put(value); }
    bool number_integer(number_integer_t value) override { return put(Value::whole(std::to_string(value))); }
    bool number_unsigned(number_unsigned_t value) override {
        return put(Value::whole(std::to_string(value)));
    }
    bool number_float(number_float_t value, const string_t&) override { return put(value); }
    bool string(string_t& value) override { return put(value); }
    bool binary(binary_t&) override { return false; }
    bool start_object(std::size_t) override { return open(Tree::fields()); }
    bool start_array(std::size_t) override { return open(Tree::list()); }
    bool end_object() override { return close(); }
    bool end_array() override { return close(); }
    bool key(string_t& name) override {
        name_ = name;
        return true;
    }
    bool parse_error(std::size_t, const std::string&, const json::exception&) override { return false; }

  private:
    Tree& place(Tree tree) {
        if (open_.empty()) return result = std::move(tree);
        Tree& parent = *open_.back();
        return parent.is_fields() ? parent.add(name_, std::move(tree)) : parent.add(std::move(tree));
    }
    bool put(Tree tree) {
        place(std::move(tree));
        return true;
    }
    bool open(Tree tree) {
        const size_t deepest = 200;
        open_.push_back(&place(std::move(tree)));
        return open_.size() <= deepest;
    }
    bool close() {
        open_.pop_back();
        return true;
    }

    std::vector<Tree*> open_;
    std::string name_;
};

std::string quoted(const std::string& text) {
    return json(text).dump(-1, ' ', false, json::error_handler_t::replace);
}

std::string written_value(const Value& value) {
    if (value.missing()) return "null";
    return value.is_text() ? quoted(value) : value.text();
}

std::string written(const Tree& tree, const std::string& line_start) {
    if (!tree.is_list() && !tree.is_fields()) return written_value(tree.value());
    const char* brackets = tree.is_fields() ? "{}" : "[]";
    if (tree.count() == 0) return brackets;
    const std::string inner_start = line_start + "    ";
    std::string text(1, brackets[0]);
    for (double i = 1; i <= tree.count(); ++i) {
        text += (i > 1 ? "," : "") + inner_start;
        if (tree.is_fields()) text += quoted(tree.names()[i]) + ": ";
        text += written(tree[i], inner_start);
    }
    return text + line_start + brackets[1];
}

}  // namespace

Tree _Json_to_Array(const std::string& text) {
    TreeBuilder builder;
    return json::sax_parse(text, &builder) ? std::move(builder.result) : Tree();
}

std::string _Json_Prettify(const Tree& json) {
    if (!json.value().is_text()) return written(json, "\n");
    const Tree tree = _Json_to_Array(json);
    return tree.missing() ? json.value().text() : written(tree, "\n");
}

Tree _Get_Parameters(const std::string& name) {
    return _Json_to_Array(_Read_From_Disk("$R_Particles/" + name + (name.ends_with(".json") ? "" : ".json")));
}

}  // namespace app

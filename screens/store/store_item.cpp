/*
 * Turns the option text of an item into groups that a customer can choose from, then checks and
 * prices the choice. option_groups cuts the text into groups; for each, group_of reads the title,
 * lets take_rule find the limits and option_of the prices, and choose_default sets the first
 * choice. From then on the counts in the options are the only state of the choice: touch and add
 * change them, complaint holds them against the limits, and Calculate_New_Price adds them up.
 * item_groups is a separate helper that brings a store's list of groups into brackets.
 */
#include "screens/store/store_item.h"

#include <algorithm>
#include <cctype>
#include <utility>

#include "app/values/dictionary.h"
#include "app/values/numbers.h"
#include "app/values/text.h"
#include "app/values/web_text.h"

namespace app {
namespace {

using Replacements = std::initializer_list<std::pair<const char*, const char*>>;

std::string replaced(std::string text, Replacements all) {
    // Each pair works on the result of the one before, so the order of a list matters.
    for (const auto& [from, to] : all) text = replace_plain(text, from, to);
    return text;
}

// ---- the rule of a group

// Businesses write it in English or Spanish, in many ways. Its capital letters are ASCII ones only.
std::string in_plain_english(const std::string& written) {
    // The accented words stand here twice because upper-casing leaves "ó" and "á" small. The
    // phrases that carry meaning become small letters, which sets them apart from the capitals
    // around them: "Entre 1 y 3" is "between 1 Y 3" after this step.
    std::string rule = _Trim(replaced(_Ucase(_Convert_to_Latino(written)), {{"OPCIóN", ""},
                                                                            {"OPCIÓN", ""},
                                                                            {"REQUIRED", ""},
                                                                            {"MANDATORY", ""},
                                                                            {"REQUERIDO", ""},
                                                                            {"OBLIGATORIO", ""},
                                                                            {"MáXIMO", "up to"},
                                                                            {"MÁXIMO", "up to"},
                                                                            {"MAXIMO", "up to"},
                                                                            {"HASTA", "up to"},
                                                                            {"UP TO", "up to"},
                                                                            {"ENTRE", "between"},
                                                                            {"DESDE", "between"},
                                                                            {"BETWEEN", "between"}}));
    // A rule that said no more than "Required" is empty by now and means one choice.
    if (rule.empty()) return "Choose 1";
    // Longer forms come before the shorter ones they contain. With "SELECCIONA" first,
    // "SELECCIONAR" would end up as "ChooseR".
    for (const char* verb : {"SELECCIONAR", "SELECCIONE", "SELECCIONA", "ESCOJER", "ESCOGER", "ESCOJE",
                             "ESCOJA", "ESCOGE", "ELIGE", "ELIJE", "ELIJA", "ELEJIR", "ELEGIR", "CHOOSE"})
        rule = replace_plain(rule, verb, "Choose");
    // Plurals go first for the same reason: "OPCION" would leave "ES" of "OPCIONES".
    rule = replaced(rule, {{"OPTIONS", ""},
                           {"OPTION", ""},
                           {"OPCIONES", ""},
                           {"OPCION", ""},
                           {" Y ", " and "},
                           {" AND ", " and "}});
    // Words taken out leave several blanks in a row, which may need more than one pass.
    // with_figure compares whole rules, so a double blank would make it miss "Choose UNO".
    for (int i = 0; i < 5; ++i) rule = replace_plain(rule, "  ", " ");
    rule = _Trim(rule);
    // "Hasta 3" and "2" say the same as "Elige hasta 3" and "Elige 2".
    const bool lacks_verb = rule.starts_with("up to") || rule.starts_with("between") ||
                            (!rule.empty() && std::isdigit(static_cast<unsigned char>(rule.front())));
    return lacks_verb ? "Choose " + rule : rule;
}

// "Elige uno" can't mean anything but 1; "uno o dos" can, and nobody is to guess.
std::string with_figure(const std::string& rule) {
    constexpr std::pair<const char*, const char*> words[] = {{"UN", "1"},   {"UNO", "1"},  {"UNA", "1"},
                                                             {"ONE", "1"},  {"DOS", "2"},  {"TWO", "2"},
                                                             {"TRES", "3"}, {"THREE", "3"}};
    // The whole rule has to match, so "UN" is not found within "UNO", and a rule with more words
    // after the number stays as it is.
    for (const std::string start : {"Choose up to", "Choose"})
        for (const auto& [word, figure] : words)
            if (rule == start + " " + word) return start + " " + figure;
    return rule;
}

// More than a number may follow: "Choose up to 3 SAUCES".
std::string in_own_language(const std::string& rule) {
    const auto after = [&](const std::string& words) {
        return rule.starts_with(words + " ") ? rule.substr(words.size() + 1) : "";
    };
    // A range or a limit fills `number` too, since all three begin with "Choose ". That is why
    // `number` is looked at last.
    const std::string range = after("Choose between"), limit = after("Choose up to"),
                      number = after("Choose"), until = " and ";
    if (const size_t end = range.find(until); end != range.npos)
        return _Word("Choose between {least} and {most}",
                     {{"least", range.substr(0, end)}, {"most", range.substr(end + until.size())}});
    if (!limit.empty()) return _Word("Choose up to {most}", {{"most", limit}});
    // A rule that doesn't begin with "Choose" is shown as it stands.
    return number.empty() ? rule : _Word("Choose {most}", {{"most", number}});
}

// The limits are read from the English form, not from group.rule, which is in the user's language.
// "Hasta 3" gives at_most 3 and an optional group, "Entre 1 y 3" gives least 1 and most 3, and
// "Elige 2" sets both to 2. Everything but "up to" counts as mandatory.
void take_rule(OptionGroup& group, const std::string& written) {
    const std::string rule = with_figure(in_plain_english(written)), up_to = "Choose up to",
                      between = "Choose between";
    group.rule = in_own_language(rule);
    group.is_mandatory = !rule.starts_with(up_to);
    if (!group.is_mandatory) {
        group.at_most = _Val(_Trim(rule.substr(up_to.size())));
    } else if (rule.starts_with(between)) {
        const std::string numbers = rule.substr(between.size());
        // Without both ends the limits stay 0, and complaint() then accepts any choice.
        if (_Instr(1, numbers, " and ") == 0) return;
        group.least = _Val(_Trim(_Pick_Value_C(numbers, 1, " and ")));
        group.most = _Val(_Trim(_Pick_Value_C(numbers, 2, " and ")));
    } else if (const double blank = _Instr(1, rule, " "); blank > 0) {
        group.least = group.most = _Val(_Trim(_Mid(rule, blank, _Len(rule))));
    }
}

// ---- an option

// What an option costs whose price can't be read for sure.
double digits_in(const std::string& written) {
    // Has to come to some number where written_price gives none. "25o" counts as 25.
    std::string text = _Trim(written);
    const size_t comma = text.rfind(','), after = text.size() - comma - 1;
    // One or two characters after the last comma make it a decimal comma: "1.250,50" becomes
    // 1250.50, while "1,250" becomes 1250. The test for npos is needed because `after` is the
    // length of the text when there is no comma, so "25" would pass for decimals.
    const bool is_decimal = comma != text.npos && (after == 1 || after == 2);
    text = is_decimal ? replace_plain(replace_plain(text, ".", ""), ",", ".") : replace_plain(text, ",", "");
    // Drops a currency sign that stands apart, as in "$ 25o".
    if (const double blank = _Instr(1, text, " "); blank > 0) text = _Mid(text, blank + 1, _Len(text));
    std::erase_if(text, [](unsigned char c) { return !std::isdigit(c) && c != '.'; });
    return _Val(text);
}

ItemOption option_of(const std::string& written) {
    // The first plus parts name and price: "~Small +40" keeps "~Small " as its name, marks
    // included, since is_default() and is_counted() read them from there. Without a plus the whole
    // text is the name and the price stays 0.
    const size_t plus = written.find('+');
    ItemOption option{written.substr(0, plus)};
    option.shown = _Decode_Markup_Html(option.own_name());
    if (plus == written.npos) return option;
    const std::string price = written.substr(plus + 1);
    option.price = written_price(price).value_or(digits_in(price));
    return option;
}

void choose_default(OptionGroup& group) {
    // A group with an upper limit only may stay empty, so nothing is chosen for the customer in
    // advance.
    if (group.at_most != 0) return;
    const auto is_default = [](const ItemOption& option) { return option.is_default() && option.has_name(); };
    // The search runs from the end, so of several marked options the last one with a name is
    // chosen, and just that one.
    const auto marked = std::find_if(group.options.rbegin(), group.options.rend(), is_default);
    if (marked != group.options.rend()) marked->count = 1;
}

OptionGroup group_of(const std::string& written) {
    const List fields = _String_to_Table(written, "|");
    OptionGroup group;
    group.title = group.shown_title = _Trim(fields[1]);
    take_rule(group, fields[2]);
    // Fields count from 1: title, rule, then the options. An option without a name stays in the
    // list too. choose_default has to follow, as it needs both the limits and the options.
    for (double i = 3; i <= fields.count(); ++i) group.options.push_back(option_of(fields[i]));
    choose_default(group);
    return group;
}

}  // namespace

// "1.250" is 1250 in many countries.
static bool has_too_many_cents(const std::string& written) {
    // True for a single point with more than two digits after it. "12.50" passes, and so do
    // "1.250,50" and "1.250.000", where a second separator shows what the point means.
    const size_t point = written.find('.');
    return point != written.npos && written.find_first_of(".,", point + 1) == written.npos &&
           std::count_if(written.begin() + std::ptrdiff_t(point), written.end(),
                         [](unsigned char c) { return std::isdigit(c); }) > 2;
}

std::optional<double> written_price(const std::string& written) {
    const std::optional<double> amount = written_amount(written);
    // A negative amount counts as unreadable too. Callers must bring their own fallback: option_of
    // takes digits_in, price_of takes _Val.
    return amount && *amount >= 0 && !has_too_many_cents(written) ? amount : std::nullopt;
}

double price_of(const std::string& stored) { return written_price(stored).value_or(_Val(stored)); }

// Groups are joined by the field separator then.
static std::string without_brackets(const std::string& options) {
    // Each group may stand on a line of its own.
    std::string text = replaced(options, {{"\r", " "}, {"\n", " "}});
    while (_Instr(1, text, "] ") > 0) text = replace_plain(text, "] ", "]");
    while (_Instr(1, text, " [") > 0) text = replace_plain(text, " [", "[");
    // Line breaks and blanks between groups are gone by now, so neighbours touch as "][". That
    // pair must become the separator before the single brackets are removed, or the border between
    // two groups would be lost.
    return replaced(replace_plain(text, "][", field_separator), {{"[", ""}, {"]", ""}});
}

std::vector<OptionGroup> option_groups(const std::string& options) {
    std::vector<OptionGroup> groups;
    // Blank pieces are passed over, so a text without groups answers an empty list.
    for (const std::string& group : _String_to_Table(without_brackets(options), field_separator))
        if (!_Trim(group).empty()) groups.push_back(group_of(group));
    return groups;
}

// ---- choosing

std::string ItemOption::own_name() const { return _Trim(name.substr(marks().size())); }

double OptionGroup::chosen() const {
    double count = 0;
    // Sums how often, not how many: one counted option taken three times weighs 3 against the
    // limits.
    for (const ItemOption& option : options) count += option.count;
    return count;
}

// Counted options are left to add(). The limits are not checked here, so a customer may go past
// them for a while and hears of it from complaint().
void OptionGroup::touch(size_t option) {
    if (option >= options.size() || options[option].is_counted()) return;
    // In a group that takes one the answer is 1 even if the option was on already, so a second
    // touch can't leave the group empty. It is worked out before the loop below clears the counts.
    const double count = takes_one() || options[option].count == 0 ? 1 : 0;
    if (takes_one())
        for (ItemOption& other : options) other.count = 0;
    options[option].count = count;
}

void OptionGroup::add(size_t option, double by) {
    if (option >= options.size()) return;
    // A negative `by` takes some away, and the count stops at 0 or 99 instead of failing.
    options[option].count = std::clamp(options[option].count + by, 0.0, 99.0);
}

std::string OptionGroup::complaint() const {
    const double count = chosen();
    if (at_most == 0 && most == 0) return "";  // a rule that nobody can read forbids nothing
    // An optional group has an upper limit only, so choosing nothing is right there. Otherwise
    // both ends count as allowed: with 1 to 3, a sum of 1 or 3 passes.
    if (at_most != 0 ? count <= at_most : count >= least && count <= most) return "";
    const bool has_none = count == 0, is_one = least == 1 && most == 1;
    // Picks the sentence by kind of rule, the optional one first, since least and most say nothing
    // about it. Each sentence is kept whole because _Word gets it in one piece, with the values
    // put in by name.
    const auto text = [&] {
        if (at_most != 0)
            return "The Option \"{option}\"\nrequires up to {most} options but you selected {chosen}\nPlease "
                   "verify and try again";
        if (least != most)
            return has_none ? "The Option \"{option}\"\nrequires between {least} and {most} options, but you "
                              "have not selected any.\nPlease verify and try again"
                            : "The Option \"{option}\"\nrequires between {least} and {most} options but you "
                              "selected {chosen}\nPlease verify and try again";
        if (is_one)
            return has_none ? "The Option \"{option}\"\nrequires {most} option, but you have not selected "
                              "any.\nPlease verify and try again"
                            : "The Option \"{option}\"\nrequires {most} option but you selected "
                              "{chosen}\nPlease verify and try again";
        return has_none ? "The Option \"{option}\"\nrequires {most} options, but you have not selected "
                          "any.\nPlease verify and try again"
                        : "The Option \"{option}\"\nrequires {most} options but you selected "
                          "{chosen}\nPlease verify and try again";
    };
    return _Word(text(), {{"option", shown_title},
                          {"least", _Str(least)},
                          {"most", _Str(at_most != 0 ? at_most : most)},
                          {"chosen", _Str(count)}});
}

// The price of a single piece: item.amount is not in it. At 100, with "Large +40" chosen once and
// "Olives +12" twice, it is 164. Options that are not chosen have a count of 0 and add nothing.
double Calculate_New_Price(const StoreItem& item) {
    double price = item.price;
    for (const OptionGroup& group : item.groups)
        for (const ItemOption& option : group.options) price += option.price * option.count;
    return price;
}

// The groups are read up to the first gap between two of them, so none may be left.
static std::string without_gaps(const std::string& groups) {
    std::string text;
    for (const std::string& group : _String_to_Table(groups, "]")) {
        // Each piece has lost its "]" in the split and may begin with what stood between two
        // groups. "[Starters], [Salads]" gives "[Starters" and ", [Salads", which are joined as
        // "[Starters][Salads]". A piece with nothing but blanks and commas is dropped.
        const size_t start = group.find_first_not_of(" ,\t\r\n");
        if (start != group.npos) text += group.substr(start) + "]";
    }
    return text;
}

std::string item_groups(const std::string& typed) {
    // A single "[" is enough for the text to count as written in brackets, and commas within a
    // name are then kept.
    if (typed.find('[') != typed.npos) return without_gaps(typed);
    std::string groups;
    // A stray "]" parts names like a comma, since it would otherwise close a group too early.
    // "Starters, Salads" and the same names on two lines both give "[Starters][Salads]"; the empty
    // name between "\r" and "\n" is skipped below.
    const std::string list = replaced(typed, {{"\r", ","}, {"\n", ","}, {"]", ","}});
    for (const std::string& group : _String_to_Table(list, ","))
        if (const std::string name = _Trim(group); !name.empty()) groups += "[" + name + "]";
    return groups;
}

}  // namespace app

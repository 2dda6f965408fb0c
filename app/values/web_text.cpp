#include "app/values/web_text.h"

#include <algorithm>
#include <map>
#include <vector>

#include "app/values/text.h"

namespace app {

namespace {

struct Replacement {
    std::string find, repl;
};
using Replacements = std::vector<Replacement>;

// Characters and their markers. A stored format: the markers are exactly these.
const Replacements web_markers = {
    {"'", "~~SQuote~~"},  {"\"", "~~DQuote~~"},  {"&", "~~Amp~~"},    {"/", "~~Slash~~"}, {":", "~~Colon~~"},
    {"#", "~~HashTag~~"}, {"\r", "~~CHR13~~"},   {"\n", "~~CHR10~~"}, {"%", "~~PERC~~"},  {"(", "~~Open~~"},
    {")", "~~Close~~"},   {"?", "~~Question~~"}, {"á", "~~a~~"},      {"é", "~~e~~"},     {"í", "~~i~~"},
    {"ó", "~~o~~"},       {"ú", "~~u~~"},        {"ñ", "~~n~~"},
};

const Replacements broken_letters = {
    // A letter encoded twice: its first byte, C3 or C2, has become two.
    {"\xC3\x83\xC2\xAD\xC2\xAD", "í"},
    {"\xC3\x83\xC2", "\xC3"},
    {"\xC3\x82\xC2", "\xC2"},
    // The same with its second byte as a character reference.
    {"\xC3\x83&iexcl;", "á"},
    {"\xC3\x83&copy;", "é"},
    // What mend_halves leaves of a doubled second byte.
    {"íí", "í"},
    {"&iexcl;", "á"},
    {"&copy;", "é"},
    // Letters written with their accent behind them.
    {"a`", "á"},
    {"e`", "é"},
    {"i`", "í"},
    {"o`", "ó"},
    {"u`", "ú"},
    {"n~", "ñ"},
    {"A`", "Á"},
    {"E`", "É"},
    {"I`", "Í"},
    {"O`", "Ó"},
    {"U`", "Ú"},
    {"N~", "Ñ"},
};

const Replacements accented_letters = {
    // encoded twice
    {"\xC3\x83\xC2\xA1", "a"},
    {"\xC3\x83\xC2\xA9", "e"},
    {"\xC3\x83\xC2\xAD", "i"},
    {"\xC3\x83\xC2\xB3", "o"},
    {"\xC3\x83\xC2\xBA", "u"},
    {"\xC3\x82\xC2\xBF", ""},
    {"\xC3\x83\xC2\xB1", "ñ"},
    {"\xC3\xA2\xE2\x82\xAC\xE2\x84\xA2", "'"},
    {"ñ", "n"},
    {"Ñ", "N"},
    {"á", "a"},
    {"é", "e"},
    {"í", "i"},
    {"ó", "o"},
    {"ú", "u"},
};

const Replacements typographic_references = {
    {"&minus;", "-"},  {"&#8722;", "-"},  {"&lowast;", "*"},   {"&#8727;", "*"},   {"&sdot;", "."},
    {"&#8901;", "."},  {"&ndash;", "-"},  {"&#8211;", "-"},    {"&mdash;", "-"},   {"&#8212;", "-"},
    {"&lsquo;", "'"},  {"&#8216;", "'"},  {"&rsquo;", "'"},    {"&#8217;", "'"},   {"&sbquo;", ","},
    {"&#8218;", ","},  {"&ldquo;", "\""}, {"&#8220;", "\""},   {"&rdquo;", "\""},  {"&#8221;", "\""},
    {"&bdquo;", ",,"}, {"&#8222;", ",,"}, {"&hellip;", "..."}, {"&#8230;", "..."}, {"&permil;", "%"},
    {"&#8240;", "%"},  {"&prim;", "'"},   {"&#8242;", "'"},    {"&Prime;", "\""},  {"&#8243;", "\""},
    {"&lsaquo;", "<"}, {"&#8249;", "<"},  {"&rsaquo;", ">"},   {"&#8250;", ">"},   {"&oline;", "_"},
    {"&#8254;", "_"},  {"&quot;", "`"},
};

// One after the other, each on the result of the one before.
std::string replace_all(std::string text, const Replacements& replacements) {
    for (const auto& [find, repl] : replacements) text = replace_plain(text, find, repl);
    return text;
}

// Accented letters are a byte C3 and a second one. A second byte that stands alone gets its C3 back; a first
// one that stands alone goes.
std::string mend_halves(const std::string& text) {
    const auto is_second = [](char c) { return (c & 0xC0) == 0x80; };
    std::string mended;
    int missing = 0;  // bytes that the character at hand still needs
    for (size_t i = 0; i < text.size(); ++i) {
        const auto byte = static_cast<unsigned char>(text[i]);
        if (is_second(text[i])) {
            if (missing == 0) mended += '\xC3';
            missing = std::max(missing - 1, 0);
        } else {
            missing = byte < 0xC0 ? 0 : byte < 0xE0 ? 1 : byte < 0xF0 ? 2 : 3;
            const bool is_alone = i + 1 == text.size() || !is_second(text[i + 1]);
            if (is_alone && (byte == 0xC2 || byte == 0xC3)) continue;
        }
        mended += text[i];
    }
    return mended;
}

std::string utf8_letter(int code) {
    if (code < 128) return _Chr(code);
    return _Chr(192 + code / 64) + _Chr(128 + code % 64);
}

std::string decimal_reference(int code) { return "&#" + std::to_string(code) + ";"; }

std::string without_accents(std::string text) {
    text = replace_all(std::move(text), accented_letters);
    // The names of the letters 192 to 255; those without one are left alone.
    static const char* const names[] = {
        "Agrave", "Aacute", "Acirc",  "Atilde", "Auml",   "Aring",  "AElig",  "Ccedil", "Egrave", "Eacute",
        "Ecirc",  "Euml",   "Igrave", "Iacute", "Icirc",  "Iuml",   "ETH",    "Ntilde", "Ograve", "Oacute",
        "Ocirc",  "Otilde", "Ouml",   "",       "Oslash", "Ugrave", "Uacute", "Ucirc",  "Uuml",   "Yacute",
        "",       "szlig",  "agrave", "aacute", "acirc",  "atilde", "auml",   "aring",  "aelig",  "ccedil",
        "egrave", "eacute", "ecirc",  "euml",   "igrave", "iacute", "icirc",  "iuml",   "",       "ntilde",
        "ograve", "oacute", "ocirc",  "otilde", "ouml",   "",       "oslash", "ugrave", "uacute", "ucirc",
        "uuml",   "yacute", "thorn",  "yuml"};
    static_assert(std::size(names) == 64);
    static const std::map<std::string, std::string> not_their_first_letter = {
        {"AElig", "AE"}, {"aelig", "ae"}, {"ETH", "D"}, {"szlig", "B"}, {"thorn", "b"}};
    for (int code = 192; code < 256; ++code) {
        const std::string name = names[code - 192];
        if (name.empty()) continue;
        const auto special = not_their_first_letter.find(name);
        const std::string letter =
            special == not_their_first_letter.end() ? name.substr(0, 1) : special->second;
        text = replace_all(std::move(text), {{"&" + name + ";", letter}, {decimal_reference(code), letter}});
    }
    return text;
}

}  // namespace

std::string _auto_form_web_data(const std::string& text) { return replace_all(text, web_markers); }

std::string _auto_form_from_web_data(const std::string& data) {
    if (data.find("~~") == std::string::npos) return data;
    std::string text = data;
    for (const auto& [character, marker] : web_markers) text = replace_plain(text, marker, character);
    return text;
}

std::string _Convert_to_Latino(const std::string& text) {
    return replace_all(mend_halves(text), broken_letters);
}

std::string _Decode_Markup_Html(const std::string& markup, bool plain_letters) {
    std::string text = plain_letters ? without_accents(markup) : markup;
    if (text.find('&') == std::string::npos) return text;
    for (int code = 32; code < 256; ++code) {
        const std::string number = std::to_string(code), letter = utf8_letter(code);
        text = replace_all(std::move(text), {{"&#" + number + ";", letter}, {"&#0" + number + ";", letter}});
    }
    return replace_all(std::move(text), typographic_references);
}

}  // namespace app

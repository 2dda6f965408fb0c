#pragma once
#include <string>

// Texts that come from web data or go into it.
namespace app {

// The form in which values stand in the platform's data: quotes, slashes, line breaks, small accented letters
// and some other characters as markers such as "~~SQuote~~"; and back.
std::string _auto_form_web_data(const std::string& text);
std::string _auto_form_from_web_data(const std::string& text);

// Within receipts, comments and addresses. Records leave it as it is.
inline const std::string line_end = "~~ENTER~~";

// Repairs letters that were encoded twice or lost one of their two bytes, and reads "a`" and "n~" as "á" and
// "ñ". Right letters stay.
std::string _Convert_to_Latino(const std::string& text);

// Character references become characters: decimal ones up to 255 and typographic ones. "&quot;" becomes a
// backquote; "&amp;", "&lt;", "&gt;" and "&nbsp;" stay. With plain_letters, letters lose their accents.
std::string _Decode_Markup_Html(const std::string& text, bool plain_letters = false);

}  // namespace app

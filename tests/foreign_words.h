#pragma once
#include <string>

// Journeys are written in English and can be walked in any language: `JOURNEY_LANGUAGE=de ./test -R Cart`,
// with PHONE_PICTURES for pictures of all that users meet on the way. Each text of that language then stands
// between invisible signs that lead back to the English one. Some journeys that take texts apart fail; their
// pictures are made all the same.
namespace foreign_words {

void mark();  // once the app has started
std::string in_english(std::string text);
std::string without_signs(std::string text);  // as it is read

}  // namespace foreign_words

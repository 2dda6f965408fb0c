#pragma once
#include <string>

// Each text of the app stands between invisible signs on the phone of the journeys. So it is told from what
// people have written, and leads back to English: journeys are written in English and can be walked in any
// language, `JOURNEY_LANGUAGE=de ./test -R Cart`, with PHONE_PICTURES for pictures of all that users meet on
// the way. Some that take texts apart fail there; their pictures are made all the same. A phone that a test
// itself has given another language is read as it stands.
namespace foreign_words {

void mark();  // once the app has started
std::string in_english(std::string text);
std::string without_signs(std::string text);  // as it is read
bool has_signs(const std::string& text);      // the app's own words are in it

}  // namespace foreign_words

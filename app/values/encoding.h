#pragma once
#include <string>

// Base64, percent-encoding, digests and the cipher, all in one pass over the text. They need nothing else of
// the app, so build helpers can use them too.
namespace app {

// One line, padded with "=".
std::string _Enc_base64(const std::string& t);
// Skips what isn't base64 and never fails: texts that a server sent by mistake give some bytes.
std::string _Dec_base64(const std::string& t);
// A pair for a query string, ready to follow "?" or "&": the text as base64, or as it stands.
std::string _DB_Data64(const std::string& t);
std::string _DB_Data(const std::string& t);

// All but letters, digits and "-_.~" become "%" and two hexadecimal digits.
std::string _Encode_URL(const std::string& t);
std::string _Decode_URL(const std::string& t);

// 64 hexadecimal digits in lower case.
std::string _Sha256(const std::string& t);

// A text enciphered under a pair of keys, as decimal digits. The same text and keys always give the same
// digits, so a stored one can be found again. Each also says whether it was changed: what wasn't written with
// this pair deciphers to "".
std::string _dEnc(const std::string& t, const std::string& k1, const std::string& k2);
std::string _dDen(const std::string& c, const std::string& k1, const std::string& k2);
// A statement under the same cipher, as the script endpoint takes it: blocks of 32 hexadecimal digits, in
// capitals.
std::string script_code(const std::string& statement, const std::string& k1, const std::string& k2);

}  // namespace app

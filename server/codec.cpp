/*
 * Wraps libsodium for hashing, base64, random values and the comparison of secrets, and splits
 * texts of {name:value} pairs. The functions share no state and can be called in any order.
 * Digests and tokens both pass through one helper, so they come out as lower-case hexadecimal.
 */
#include "server/codec.h"

#include <sodium.h>

#include <array>

namespace server {

namespace {

std::string hex(const unsigned char* bytes, size_t count) {
    std::string text(count * 2 + 1, '\0');  // the library ends its texts with a zero
    sodium_bin2hex(text.data(), text.size(), bytes, count);
    text.pop_back();
    return text;
}

const unsigned char* raw(std::string_view bytes) {
    return reinterpret_cast<const unsigned char*>(bytes.data());
}

}  // namespace

std::optional<std::string> base64_decode(std::string_view text) {
    // The variant used below refuses padding, so up to two "=" are cut off first.
    for (int i = 0; i < 2 && text.ends_with('='); ++i) text.remove_suffix(1);
    // Three bytes for every four characters, plus room for a remainder: 6 characters reserve 6
    // bytes and fill 4.
    std::string bytes(text.size() / 4 * 3 + 3, '\0');
    size_t length = 0;
    if (sodium_base642bin(reinterpret_cast<unsigned char*>(bytes.data()), bytes.size(), text.data(),
                          text.size(), nullptr, &length, nullptr,
                          sodium_base64_VARIANT_ORIGINAL_NO_PADDING) != 0)
        return std::nullopt;
    bytes.resize(length);
    return bytes;
}

std::map<std::string, std::string> pairs_of(const std::string& text) {
    std::map<std::string, std::string> pairs;
    for (size_t start = text.find('{'); start != std::string::npos; start = text.find('{', start + 1)) {
        size_t end = text.find('}', start), colon = text.find(':', start);
        if (end == std::string::npos) break;
        // A missing colon is npos, the largest value, so that pair is skipped. The first colon
        // divides: {a:b:c} gives "b:c" for a. A repeated name keeps its last value.
        if (colon < end)
            pairs[text.substr(start + 1, colon - start - 1)] = text.substr(colon + 1, end - colon - 1);
        start = end;
    }
    return pairs;
}

std::string sha256(std::string_view bytes) {
    std::array<unsigned char, crypto_hash_sha256_BYTES> digest;
    crypto_hash_sha256(digest.data(), raw(bytes), bytes.size());
    return hex(digest.data(), digest.size());
}

std::string random_digits(int count) {
    std::string digits;
    for (int i = 0; i < count; ++i) digits += static_cast<char>('0' + randombytes_uniform(10));
    return digits;
}

std::string random_token() {
    std::array<unsigned char, 16> bytes;
    randombytes_buf(bytes.data(), bytes.size());
    return hex(bytes.data(), bytes.size());
}

bool same_secret(std::string_view a, std::string_view b) {
    // sodium_memcmp takes one length for both, so the sizes must agree first.
    return a.size() == b.size() && sodium_memcmp(a.data(), b.data(), a.size()) == 0;
}

}  // namespace server

#include "app/values/encoding.h"

#include <sodium.h>

#include <algorithm>
#include <cstdint>

namespace app {

namespace {

using Bytes = std::string;

const unsigned char* data(const std::string& t) { return reinterpret_cast<const unsigned char*>(t.data()); }
unsigned char* data(std::string& t) { return reinterpret_cast<unsigned char*>(t.data()); }

bool is_letter_or_digit(char c) {
    return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
}

const char hex[] = "0123456789ABCDEF";

int hex_value(char c) {
    if (c >= '0' && c <= '9') return c - '0';
    if (c >= 'a' && c <= 'f') return c - 'a' + 10;
    if (c >= 'A' && c <= 'F') return c - 'A' + 10;
    return -1;
}

// Bytes as decimal digits: each 7 bytes are one number of 17 digits. The rest takes as many digits as its
// length needs, all different, so the number of digits tells the number of bytes.
const size_t group_bytes = 7, group_digits = 17;
const size_t digits_for_bytes[] = {0, 3, 5, 8, 10, 13, 15, 17};

std::string to_digits(const Bytes& bytes) {
    std::string digits;
    digits.reserve(bytes.size() / group_bytes * group_digits + group_digits);
    for (size_t at = 0; at < bytes.size(); at += group_bytes) {
        const size_t length = std::min(group_bytes, bytes.size() - at);
        uint64_t number = 0;
        for (size_t i = 0; i < length; ++i) number = number << 8 | data(bytes)[at + i];
        char group[group_digits];
        const size_t width = digits_for_bytes[length];
        for (size_t i = width; i-- > 0; number /= 10) group[i] = static_cast<char>('0' + number % 10);
        digits.append(group, width);
    }
    return digits;
}

// "" when the digits weren't written by to_digits.
Bytes from_digits(const std::string& digits) {
    Bytes bytes;
    bytes.reserve(digits.size() / group_digits * group_bytes + group_bytes);
    for (size_t at = 0; at < digits.size(); at += group_digits) {
        const size_t width = std::min(group_digits, digits.size() - at);
        const auto* found = std::find(std::begin(digits_for_bytes), std::end(digits_for_bytes), width);
        if (found == std::end(digits_for_bytes)) return "";
        uint64_t number = 0;
        for (size_t i = 0; i < width; ++i) {
            const char digit = digits[at + i];
            if (digit < '0' || digit > '9') return "";
            number = number * 10 + static_cast<uint64_t>(digit - '0');
        }
        const size_t length = static_cast<size_t>(found - std::begin(digits_for_bytes));
        if (number >> (8 * length)) return "";
        for (size_t i = length; i-- > 0;) bytes += static_cast<char>(number >> (8 * i));
    }
    return bytes;
}

// One key for the box and one for drawing its nonce, both from the two key texts.
struct CipherKeys {
    unsigned char box[crypto_secretbox_KEYBYTES];
    unsigned char nonce[crypto_generichash_KEYBYTES];

    CipherKeys(const std::string& k1, const std::string& k2) {
        const std::string both = std::to_string(k1.size()) + ":" + k1 + k2;
        unsigned char material[sizeof box + sizeof nonce];
        crypto_generichash(material, sizeof material, data(both), both.size(), nullptr, 0);
        std::copy_n(material, sizeof box, box);
        std::copy_n(material + sizeof box, sizeof nonce, nonce);
    }
};

// The nonce, the proof that nothing has changed, and the text.
Bytes seal(const std::string& t, const CipherKeys& keys) {
    Bytes sealed(crypto_secretbox_NONCEBYTES + crypto_secretbox_MACBYTES + t.size(), '\0');
    unsigned char* nonce = data(sealed);
    crypto_generichash(nonce, crypto_secretbox_NONCEBYTES, data(t), t.size(), keys.nonce, sizeof keys.nonce);
    crypto_secretbox_easy(nonce + crypto_secretbox_NONCEBYTES, data(t), t.size(), nonce, keys.box);
    return sealed;
}

}  // namespace

std::string _Enc_base64(const std::string& t) {
    constexpr int form = sodium_base64_VARIANT_ORIGINAL;
    std::string text(sodium_base64_encoded_len(t.size(), form), '\0');
    sodium_bin2base64(text.data(), text.size(), data(t), t.size(), form);
    text.pop_back();  // the library ends its texts with a zero
    return text;
}

std::string _Dec_base64(const std::string& t) {
    std::string symbols = t;
    std::erase_if(symbols, [](char c) { return !is_letter_or_digit(c) && c != '+' && c != '/'; });
    const size_t length = symbols.size() * 3 / 4;
    symbols.resize((symbols.size() + 3) / 4 * 4, 'A');  // the library refuses an incomplete last group
    std::string bytes(symbols.size() / 4 * 3, '\0');
    sodium_base642bin(data(bytes), bytes.size(), symbols.data(), symbols.size(), nullptr, nullptr, nullptr,
                      sodium_base64_VARIANT_ORIGINAL);
    bytes.resize(length);
    return bytes;
}

std::string _DB_Data64(const std::string& t) { return "__Combo_Data64=" + _Enc_base64(t); }
std::string _DB_Data(const std::string& t) { return "__Combo_Data=" + t; }

std::string _Encode_URL(const std::string& t) {
    std::string url;
    for (const char c : t) {
        const auto byte = static_cast<unsigned char>(c);
        const bool plain = is_letter_or_digit(c) || c == '-' || c == '_' || c == '.' || c == '~';
        if (plain)
            url += c;
        else
            url.append({'%', hex[byte >> 4], hex[byte & 15]});
    }
    return url;
}

std::string _Decode_URL(const std::string& t) {
    std::string text;
    for (size_t i = 0; i < t.size(); ++i) {
        const bool escape =
            t[i] == '%' && i + 2 < t.size() && hex_value(t[i + 1]) >= 0 && hex_value(t[i + 2]) >= 0;
        text += escape ? static_cast<char>(hex_value(t[i + 1]) << 4 | hex_value(t[i + 2])) : t[i];
        if (escape) i += 2;
    }
    return text;
}

std::string _Sha256(const std::string& t) {
    unsigned char digest[crypto_hash_sha256_BYTES];
    crypto_hash_sha256(digest, data(t), t.size());
    char hex[2 * sizeof digest + 1];
    return sodium_bin2hex(hex, sizeof hex, digest, sizeof digest);
}

std::string _dEnc(const std::string& t, const std::string& k1, const std::string& k2) {
    return to_digits(seal(t, {k1, k2}));
}

std::string _dDen(const std::string& c, const std::string& k1, const std::string& k2) {
    const Bytes sealed = from_digits(c);
    const size_t overhead = crypto_secretbox_NONCEBYTES + crypto_secretbox_MACBYTES;
    if (sealed.size() < overhead) return "";
    std::string text(sealed.size() - overhead, '\0');
    const unsigned char* nonce = data(sealed);
    const int refused = crypto_secretbox_open_easy(data(text), nonce + crypto_secretbox_NONCEBYTES,
                                                   sealed.size() - crypto_secretbox_NONCEBYTES, nonce,
                                                   CipherKeys(k1, k2).box);
    return refused ? "" : text;
}

std::string script_code(const std::string& statement, const std::string& k1, const std::string& k2) {
    constexpr size_t block = 16, overhead = crypto_secretbox_NONCEBYTES + crypto_secretbox_MACBYTES;
    const size_t blocks = (overhead + statement.size() + block - 1) / block;
    std::string padded = statement, digits;
    padded.resize(blocks * block - overhead, ' ');
    for (const char c : seal(padded, {k1, k2})) {
        const auto byte = static_cast<unsigned char>(c);
        digits.append({hex[byte >> 4], hex[byte & 15]});
    }
    return digits;
}

}  // namespace app

/*
 * Checks the forms in which values are written for transport and storage: Base64, URL escapes,
 * SHA-256, a cipher with a pair of keys, and JSON. Where a form can be read back, tests go both
 * ways, with every_byte to include zero, quotes and bytes that are no valid UTF-8. Broken input is
 * skipped, kept as it is, or answered with an empty or missing result, depending on the form.
 */
#include "app/values/encoding.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "app/values/json.h"
#include "app/values/numbers.h"
#include "app/values/storage.h"

using namespace app;

namespace {

std::string every_byte() {
    std::string bytes;
    for (int i = 0; i < 256; ++i) bytes += static_cast<char>(i);
    return bytes;
}

}  // namespace

TEST(Encoding, Base64) {
    const struct {
        const char *text, *base64;
    } cases[] = {{"", ""},        {"f", "Zg=="},          {"fo", "Zm8="},
                 {"foo", "Zm9v"}, {"foobar", "Zm9vYmFy"}, {"é¿", "w6nCvw=="}};
    for (const auto& c : cases) {
        EXPECT_EQ(_Enc_base64(c.text), c.base64);
        EXPECT_EQ(_Dec_base64(c.base64), c.text);
    }
    const std::string bytes = every_byte();
    // Lengths 0 to 256 go through each of the three remainders of a division by three, and so
    // through no, two and one padding signs.
    for (size_t length = 0; length <= bytes.size(); ++length)
        ASSERT_EQ(_Dec_base64(_Enc_base64(bytes.substr(0, length))), bytes.substr(0, length));
    EXPECT_EQ(_DB_Data64("foo"), "__Combo_Data64=Zm9v");
}

TEST(Encoding, Base64SkipsWhatIsNoBase64) {
    EXPECT_EQ(_Dec_base64("Zm9v\r\nYm Fy"), "foobar");
    EXPECT_EQ(_Dec_base64("Z-m9vYmFy\xFF"), "foobar");
    // The Y left over carries six bits, too few for a byte, and is dropped; Zm8 below has 18 bits,
    // enough for two bytes without its padding.
    EXPECT_EQ(_Dec_base64("Zm9vY"), "foo");
    EXPECT_EQ(_Dec_base64("Zm8"), "fo");
}

TEST(Encoding, Url) {
    EXPECT_EQ(_Encode_URL("a-Z_0.~:|é /"), "a-Z_0.~%3A%7C%C3%A9%20%2F");
    EXPECT_EQ(_Decode_URL(_Encode_URL(every_byte())), every_byte());
    // An escape without two hexadecimal digits stays as text, small digits are accepted, and a
    // plus sign is not turned into a space.
    EXPECT_EQ(_Decode_URL("100%, %4 %zz %c3%A9+%"), "100%, %4 %zz é+%");
}

TEST(Encoding, Sha256) {
    EXPECT_EQ(_Sha256(""), "e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855");
    EXPECT_EQ(_Sha256("abc"), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
}

TEST(Cipher, GivesEveryTextBackFromDigits) {
    std::string text;
    // The text grows by one byte a round, so each length from empty upwards is tried with a
    // different ending.
    for (const char byte : every_byte() + "|'\"é") {
        const std::string digits = _dEnc(text, "123", "45E");
        ASSERT_EQ(digits.find_first_not_of("0123456789"), std::string::npos);
        ASSERT_EQ(_dDen(digits, "123", "45E"), text);
        text += byte;
    }
}

TEST(Cipher, GivesTheScriptEndpointWholeBlocks) {
    for (const std::string text : {"", "SELECT 1", "SELECT 12", "INSERT INTO Vehicles (RID) VALUES ('é')"}) {
        const std::string code = script_code(text, "123", "45E");
        // 32 hexadecimal digits stand for 16 bytes, so a text that does not fill its last block
        // has to be padded.
        EXPECT_EQ(code.size() % 32, 0U) << text;
        EXPECT_EQ(code.find_first_not_of("0123456789ABCDEF"), std::string::npos) << text;
    }
}

TEST(Cipher, TheSameTextAndKeysGiveTheSameDigits) {
    const std::string digits = _dEnc("card", "1", "23");
    EXPECT_EQ(_dEnc("card", "1", "23"), digits);
    // Stored on servers and read by later versions of the app: these digits may never change.
    EXPECT_EQ(digits,
              "6935081811185158551045420951790077349072261284897493709688209110702861602253894086408025895101"
              "7162252833166");
    // Both pairs join to "123", so this shows that the border between the keys counts too.
    EXPECT_NE(_dEnc("card", "12", "3"), digits);
    EXPECT_NE(_dEnc("cars", "1", "23").substr(0, 20), digits.substr(0, 20));
}

TEST(Cipher, WhatWasNotWrittenWithThePairIsEmpty) {
    const std::string digits = _dEnc("secret", "1", "2");
    EXPECT_EQ(_dDen(digits, "1", "3"), "");
    for (size_t i = 0; i < digits.size(); ++i) {
        std::string changed = digits;
        // Changes one digit at a time, 9 to 0 and any other to the next, so a single wrong digit
        // anywhere must empty the result.
        changed[i] = changed[i] == '9' ? '0' : static_cast<char>(changed[i] + 1);
        ASSERT_EQ(_dDen(changed, "1", "2"), "");
    }
    for (const char* text : {"", "0", "12", "no digits", "99999999999999999999999999999999999"})
        EXPECT_EQ(_dDen(text, "1", "2"), "");
    EXPECT_EQ(_dDen(digits.substr(1), "1", "2"), "");
    EXPECT_EQ(_dDen(std::string(500, '9'), "1", "2"), "");
}

TEST(Json, ReadsObjectsAndLists) {
    const Tree answer = _Json_to_Array(
        R"({"routes":[{"distance":1520.5,"legs":[]},{"distance":7}],"ok":true,"id":12345678901234567890,"none":null})");
    // Lists count from 1. A step past the end gives a missing value that can be asked further,
    // while an empty list is not missing; null is.
    EXPECT_EQ(_Val(answer["routes"][1]["distance"].value()), 1520.5);
    EXPECT_EQ(answer["routes"][2]["distance"].value(), "7");
    EXPECT_EQ(answer["routes"].count(), 2);
    EXPECT_TRUE(answer["ok"].value().is_true());
    EXPECT_EQ(answer["id"].value(), "12345678901234567890");
    EXPECT_TRUE(answer["none"].missing());
    EXPECT_TRUE(answer["routes"][3]["legs"][1].missing());
    EXPECT_FALSE(answer["routes"][1]["legs"].missing());
}

TEST(Json, WhatIsNotJsonIsMissing) {
    for (const char* text : {"", "Network error", "{\"a\":1", "[1,]", "<html>", "\"\xFF\""})
        EXPECT_TRUE(_Json_to_Array(text).missing()) << text;
    EXPECT_TRUE(_Json_to_Array(std::string(1'000'000, '[')).missing());
    // Well-formed, but nested 5000 deep: depth alone is enough to be refused.
    EXPECT_TRUE(_Json_to_Array(std::string(5000, '[') + std::string(5000, ']')).missing());
}

TEST(Json, PrettifiesInTheOrderOfTheFields) {
    const char* pretty =
        "{\n"
        "    \"name\": \"Ann \\\"é\\\"\",\n"
        "    \"addresses\": [],\n"
        "    \"phoneNumbers\": [\n"
        "        {\n"
        "            \"type\": \"mobile\",\n"
        "            \"number\": 12345678901234567890\n"
        "        }\n"
        "    ],\n"
        "    \"none\": null\n"
        "}";
    EXPECT_EQ(
        _Json_Prettify(
            R"({"name":"Ann \"é\"","addresses":[],"phoneNumbers":[{"type":"mobile","number":12345678901234567890}],"none":null})"),
        pretty);
    EXPECT_EQ(_Json_Prettify("no json"), "no json");
    Tree contact = Tree::fields();
    contact.add("name", "Bob");
    EXPECT_EQ(_Json_Prettify(contact), "{\n    \"name\": \"Bob\"\n}");
}

TEST(Json, ReadsTheParametersOfAnEffect) {
    // The program lies one folder below the build folder, hence parent_path twice: once for the
    // file, once for its folder.
    const auto build_folder = std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path();
    _Set_Device_Folders({"", "", build_folder / "resources"});
    for (const char* name : {"smoke", "stars", "fast", "blue_galaxy.json"})
        EXPECT_FALSE(_Get_Parameters(name)["picture"].missing()) << name;
    EXPECT_TRUE(_Get_Parameters("unknown").missing());
}

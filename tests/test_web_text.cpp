/*
 * Checks four conversions of text: form values to marked text and back, the repair of Spanish
 * letters that a wrong encoding has damaged, HTML character references, and the console's line.
 * Repairs have to leave correct text alone, and a form value has to survive the way there and
 * back.
 */
#include "app/values/web_text.h"

#include <gtest/gtest.h>

#include "app/values/console.h"
#include "app/values/encoding.h"

using namespace app;

TEST(WebText, FormValuesComeBack) {
    // ñ is written as a mark while Á and the blank pass unchanged.
    EXPECT_EQ(_auto_form_web_data("ñ'Á\r\n50% (a/b)?"),
              "~~n~~~~SQuote~~Á~~CHR13~~~~CHR10~~50~~PERC~~ ~~Open~~a~~Slash~~b~~Close~~~~Question~~");
    const std::string text = "'\"&/:#\r\n%()?áéíóúñ ÁÉÍÓÚÑ {a,b} ü €";
    EXPECT_EQ(_auto_form_from_web_data(_auto_form_web_data(text)), text);
}

TEST(WebText, RepairsLettersThatWereEncodedTwice) {
    const std::string text = "áéíóúñÁÉÍÓÚÑü¿canción?";
    EXPECT_EQ(_Convert_to_Latino(text), text);
    EXPECT_EQ(_Convert_to_Latino("canci\xC3\x83\xC2\xB3n"), "canción");
    std::string twice;
    for (const char c : text) {
        // Where char is signed, a byte from 128 up is negative and would pass the comparison below
        // as plain ASCII.
        const auto byte = static_cast<unsigned char>(c);
        if (byte < 128)
            twice += c;
        else
            twice += {static_cast<char>(0xC0 | byte >> 6), static_cast<char>(0x80 | (byte & 63))};
    }
    EXPECT_EQ(_Convert_to_Latino(twice), text);
    EXPECT_EQ(_Convert_to_Latino("a`n~ &copy;"), "áñ é");
}

TEST(WebText, RepairsLettersThatLostAByte) {
    // Each letter lost its first byte, C3; B3 alone is what remains of ó. The literal is split
    // after B1 because the "a" behind it would be read as another hexadecimal digit.
    EXPECT_EQ(_Convert_to_Latino("canci\xB3n, ni\xB1"
                                 "a, Per\xBA, A\x91O"),
              "canción, niña, Perú, AÑO");
    // Here the second byte became a reference: &copy; is A9, and C3 A9 is é. A doubled AD gives
    // one í, and a lone C2 at the end is dropped.
    EXPECT_EQ(_Convert_to_Latino("Caf\xC3&copy; m\xC3&iexcl;s aqu\xAD\xAD \xC2"), "Café más aquí ");
    // The sign ³ is C2 B3 and so holds the same B3 as a broken ó; whole characters must not be
    // taken for damaged ones.
    EXPECT_EQ(_Convert_to_Latino("5 € · 大 🚗 30 m³"), "5 € · 大 🚗 30 m³");
}

TEST(WebText, DecodesCharacterReferences) {
    const struct {
        const char *markup, *text;
    } cases[] = {
        {"&#39;&quot;a&quot;&amp;", "'`a`&amp;"},
        {"&lt;&gt;&nbsp;&eacute;", "&lt;&gt;&nbsp;&eacute;"},
        {"&#233;&#0191;&#039;", "é¿'"},
        {"&ldquo;a&#8230;&rdquo; &mdash; &#8240;", "\"a...\" - %"},
        {"&#38;hellip;", "..."},
        {"&#38;#65;", "A"},
        {"no references", "no references"},
    };
    for (const auto& c : cases) EXPECT_EQ(_Decode_Markup_Html(c.markup), c.text) << c.markup;
    // With the flag set, letters are reduced to ASCII ones of a similar look, such as B for ß.
    EXPECT_EQ(_Decode_Markup_Html("&eacute;&#209;&AElig;&szlig;&thorn;áñÑ&yuml;", true), "eNAEBbanNy");
    // The repair of twice encoded letters comes before the reduction, and the opening question
    // mark is left out.
    EXPECT_EQ(_Decode_Markup_Html("ma\xC3\x83\xC2\xB1"
                                  "ana \xC3\x82\xC2\xBFs\xC3\x83\xC2\xAD?",
                                  true),
              "manana si?");
}

TEST(Console, WritesOneLine) {
    testing::internal::CaptureStdout();
    // The parts are joined without blanks between them, and a missing Value prints as nil.
    _Print_Console("current scene ", Value(), 4, "p ", 0.5);
    _Print_Console();
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "current scene nil4p 0.5\n\n");
}

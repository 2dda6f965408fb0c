/*
 * Checks how texts are translated, filled with values and joined for the chosen language.
 * load_dictionary fills the shared _Dictionary, and _Word, image_path, runs_leftwards and
 * captioned answer from what was loaded last. Since that state outlives a test, each test that
 * loads another language or writes an entry goes back to "en" before it ends. The last test asks
 * Fontconfig whether the installed fonts can draw the translations.
 */
#include "app/values/dictionary.h"

#include <fontconfig/fontconfig.h>
#include <gtest/gtest.h>

#include <set>
#include <string>
#include <vector>

#include "app/display/objects.h"
#include "app/values/storage.h"

using namespace app;

TEST(Dictionary, TranslatesExactTextsAndNamesOfPictures) {
    load_dictionary("es");
    EXPECT_EQ(_Word("Home"), "Inicio");
    // A key has to match to the letter: another case, a trailing space, an unknown text or an
    // empty one comes back as it went in.
    for (const char* text : {"home", "Home ", "Horno Azul", ""}) EXPECT_EQ(_Word(text), text);

    _Set_Device_Folders({"/documents", "/temporary", "/resources"});
    _Dictionary["Logos/Ad.png"] = "Logos/Anuncio.png";
    EXPECT_EQ(image_path("Logos/Ad.png"), "/resources/Logos/Anuncio.png") << "a picture with words in it";
    EXPECT_EQ(image_path("Logos/Cash.png"), "/resources/Logos/Cash.png");
    load_dictionary("en");
    EXPECT_EQ(_Word("Home"), "Home");
}

// languages.inc is a list of LANGUAGE(code) lines; the macro turns each code into a string, so a
// language added there joins the loops below.
static constexpr const char* languages[] = {
#define LANGUAGE(code) #code,
#include "languages.inc"
#undef LANGUAGE
};

TEST(Dictionary, BelongsToAWholeCode) {
    // The first pair is spelt out because the type of the list is deduced from it. "arn" begins
    // like "ar" but is a code of its own, so the text stays English.
    for (const auto& [code, home] : {std::pair{"pt-BR", "Início"}, {"pt_PT", "Início"}, {"arn", "Home"}}) {
        load_dictionary(code);
        EXPECT_EQ(_Word("Home"), home) << code;
    }
    load_dictionary("en");
}

TEST(Dictionary, PutsValuesWhereTheLanguageWantsThem) {
    const std::string text = "Add {amount} of {name}";
    // The value put in for {amount} looks like a placeholder itself and stays as it is, because
    // inserted values are not searched again.
    EXPECT_EQ(_Word(text, {{"amount", "{name}"}, {"name", "Ana"}}), "Add {name} of Ana");
    // A translation may reorder the placeholders or repeat one; a brace that is not closed is
    // copied as plain text.
    _Dictionary[text] = "{name}: {amount} ({amount}) {odd";
    EXPECT_EQ(_Word(text, {{"amount", "2"}, {"name", "Ana"}}), "Ana: 2 (2) {odd");
    load_dictionary("en");
}

TEST(Dictionary, KeepsTheDirectionOfASentenceWithAForeignName) {
    const auto sentence = [](const char* name) { return _Word("{name} needs help.", {{"name", name}}); };
    EXPECT_EQ(sentence("Ana"), "Ana needs help.");
    EXPECT_EQ(sentence("فاطمة"), "\u200Eفاطمة needs help.");
    load_dictionary("ar");
    EXPECT_FALSE(sentence("فاطمة").starts_with("\u200E"));
    load_dictionary("en");
}

TEST(Dictionary, KnowsFromItsLettersWhereALanguageBegins) {
    std::string leftwards;
    for (const char* language : languages) {
        load_dictionary(language);
        if (runs_leftwards()) leftwards += language;
    }
    EXPECT_EQ(leftwards, "ARFAIW");
    load_dictionary("he");
    EXPECT_TRUE(runs_leftwards()) << "as phones call Hebrew";
    load_dictionary("en");
}

TEST(Dictionary, TellsMeaningsApartWithoutShowingThem) {
    load_dictionary("fr");
    // The keys are copied first, because the loads further down change the map that this loop
    // walks.
    std::vector<std::string> texts;
    for (const auto& [text, translated] : _Dictionary) {
        const size_t meaning = text.rfind(" [");
        // The test for npos comes first: npos + 2 wraps round to 1 and would look at an unrelated
        // letter.
        if (meaning != text.npos && std::islower(text[meaning + 2]) && text.ends_with("]"))
            texts.push_back(text);
    }
    EXPECT_FALSE(texts.empty());
    for (const std::string& text : texts) {
        for (const char* language : {"en", "sv"}) {
            load_dictionary(language);
            EXPECT_FALSE(_Word(text).ends_with("]")) << language << ": " << text;
        }
        for (const char* language : languages) {
            load_dictionary(language);
            EXPECT_NE(_Word(text), text) << language;
        }
    }
    load_dictionary("en");
}

TEST(Dictionary, JoinsCaptionAndValueAsTheLanguageDoes) {
    const struct {
        const char *language, *caption, *joined;
    } cases[] = {{"en", "Passenger", "Passenger: Ana"},      {"en", "Total:", "Total: Ana"},
                 {"fr", "Passenger", "Passager\u00a0: Ana"}, {"fr", "Total:", "Total\u00a0: Ana"},
                 {"zh", "Passenger", "乘客：Ana"},           {"ja", "Total:", "合計：Ana"}};
    for (const auto& [language, caption, joined] : cases) {
        load_dictionary(language);
        // A colon that the caption already has is not doubled, and it takes the form of the
        // language, such as the wide one without a space in Chinese.
        EXPECT_EQ(captioned(_Word(caption), "Ana"), joined) << language;
    }
    load_dictionary("en");
}

// What the fonts that the app is installed with can write.
static FcCharSet* letters_of_fonts() {
    FcCharSet* letters = FcCharSetCreate();
    FcObjectSet* wanted = FcObjectSetBuild(FC_FAMILY, FC_CHARSET, nullptr);
    FcPattern* any = FcPatternCreate();
    const FcFontSet* fonts = FcFontList(nullptr, any, wanted);
    for (int i = 0; i < fonts->nfont; ++i) {
        FcChar8* family = nullptr;
        FcCharSet* own = nullptr;
        FcPatternGetString(fonts->fonts[i], FC_FAMILY, 0, &family);
        FcPatternGetCharSet(fonts->fonts[i], FC_CHARSET, 0, &own);
        const std::string name = family ? reinterpret_cast<const char*>(family) : "";
        if (own && (name.starts_with("Inter") || name.starts_with("Noto")))
            FcCharSetMerge(letters, own, nullptr);
    }
    return letters;
}

TEST(Dictionary, HasNoLetterThatCannotBeDrawn) {
    const FcCharSet* letters = letters_of_fonts();
    for (const char* language : languages) {
        load_dictionary(language);
        std::set<std::string> missing;
        for (const auto& [english, translated] : _Dictionary) {
            FcChar32 letter = 0;
            const auto* at = reinterpret_cast<const FcChar8*>(translated.data());
            for (int left = int(translated.size()), size; left > 0; at += size, left -= size) {
                size = FcUtf8ToUcs4(at, &letter, left);
                // size is the number of bytes the letter took; zero or less means broken UTF-8,
                // with which the loop would not move on.
                ASSERT_GT(size, 0) << language << ": " << translated;
                if (letter >= ' ' && !FcCharSetHasChar(letters, letter)) missing.insert(translated);
            }
        }
        EXPECT_EQ(missing, std::set<std::string>()) << language;
    }
    load_dictionary("en");
}

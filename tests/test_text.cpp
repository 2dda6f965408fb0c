/*
 * Checks the string helpers, the bracket-list reader and writer and the Value type against literal
 * results. Positions count from one and lengths count bytes. A position, count or name that fits
 * nothing gives an empty text or zero instead of an error, so that calls can be nested without
 * checks in between. The tests share no state.
 */
#include "app/values/text.h"

#include <gtest/gtest.h>

#include <limits>

#include "app/values/numbers.h"

using namespace app;

TEST(Text, PositionsAndCountsAreBounded) {
    EXPECT_EQ(_Left("abc", 2), "ab");
    EXPECT_EQ(_Left("abc", 9), "abc");
    EXPECT_EQ(_Left("abc", -1), "");
    EXPECT_EQ(_Right("abc", 2), "bc");
    EXPECT_EQ(_Right("abc", 9), "abc");
    EXPECT_EQ(_Right("abc", 0), "");
    EXPECT_EQ(_Mid("abcd", 2, 2), "bc");
    EXPECT_EQ(_Mid("abcd", 3, 9), "cd");
    EXPECT_EQ(_Mid("abc", 5, 1), "");
    // The empty result of _Mid past the end passes through _Asc as 0.
    EXPECT_EQ(_Asc(_Mid("abc", 5, 1)), 0);
    // NaN fails all ordered comparisons, so it needs a case of its own beside the negative count;
    // it takes no characters.
    EXPECT_EQ(_Left("abc", std::numeric_limits<double>::quiet_NaN()), "");
}

TEST(Text, CountsBytes) {
    // In UTF-8 this one letter is two bytes, and _Len counts the bytes.
    EXPECT_EQ(_Len("ñ"), 2);
    EXPECT_EQ(_Len(""), 0);
    // Only the letters a to z change case. The bytes of ó stay as they are, which also keeps them
    // a valid letter.
    EXPECT_EQ(_Ucase("opción"), "OPCIóN");
    EXPECT_EQ(_Lcase("ÁB"), "Áb");
    EXPECT_EQ(_Chr(195) + _Chr(169), "é");
    EXPECT_EQ(_Len(_Chr(0)), 1);
    // A byte above 127 has to come back unsigned; read as a signed char, 250 would be -6.
    EXPECT_EQ(_Asc(_Chr(250)), 250);
}

TEST(Text, Searches) {
    EXPECT_EQ(_Instr(1, "Network error:", "Error"), 0);
    // The bars around the number keep 7 from matching inside 17 or 71. The first bar of the match
    // is the fifth byte.
    EXPECT_EQ(_Instr(1, "|12||7|", "|7|"), 5);
    EXPECT_EQ(_Instr(2, "aba", "a"), 3);
    EXPECT_EQ(_Instr(9, "aba", "a"), 0);
    EXPECT_EQ(_InstrRev(5, "a/b/c", "/"), 4);
    EXPECT_EQ(_InstrRev(3, "a/b/c", "/"), 2);
    // The match would cover bytes 3 to 5. Searching back from 4 doesn't find it, because a match
    // has to end at or before the start position.
    EXPECT_EQ(_InstrRev(4, "xxabc", "abc"), 0);
    EXPECT_EQ(_InstrRev(1, "a", "abc"), 0);
    const std::string word = "word";
    // Takes the last word of a text. Without a blank _InstrRev gives 0, so _Right is asked for 4 -
    // 0 = 4 bytes, the whole word.
    EXPECT_EQ(_Right(word, _Len(word) - _InstrRev(_Len(word), word, " ")), "word");
}

TEST(Text, TrimCutsOnlyBlanks) {
    EXPECT_EQ(_Trim("  a b  "), "a b");
    EXPECT_EQ(_Trim(" a\n"), "a\n");
    EXPECT_EQ(_Trim("   "), "");
}

// A "%" before a punctuation mark stands for that mark, in the search text and in the replacement
// alike: "%%20" puts in "%20", and "%] " looks for "] ". A "%" alone is an ordinary character. An
// empty search text changes nothing.
TEST(Text, ReplaceFollowsItsEscapeRule) {
    const struct {
        const char *text, *find, *repl, *result;
    } cases[] = {
        {"1.234.5", ".", "", "12345"},
        {"$1,200", "$", "", "1,200"},
        {"Plan 10%", "%", "~~[Perc]~~", "Plan 10~~[Perc]~~"},
        {"Plan 10%", "%%", "~~[Perc]~~", "Plan 10~~[Perc]~~"},
        {"a b", " ", "%%20", "a%20b"},
        {"a|b", "|", "%%7C", "a%7Cb"},
        {"x]  [y", "%] ", "%]", "x] [y"},
        {"a-b", "-", "!", "a!b"},
        {"a!b", "!", "%-", "a-b"},
        {"[1][2]", "%[", "(", "(1](2]"},
        {"aaa", "aa", "a", "aa"},    // no overlap, and what was put in is not searched
        {"Abc", "a", "x", "Abc"},    // exact
        {"50%a", "%a", "x", "50x"},  // "%" before any other character is itself
        {"abc", "", "x", "abc"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(_Replace(c.text, c.find, c.repl), c.result) << c.text << " / " << c.find;
}

// Rounding hides the errors of binary fractions: 4.35 * 100 is a little below 435 and still prints
// as "435". Whole numbers keep all their digits and get no exponent, minus zero loses its sign,
// and what is no finite number prints as "0".
TEST(Text, NumbersArePlain) {
    const struct {
        double number;
        const char* text;
    } cases[] = {
        {12, "12"},
        {-3, "-3"},
        {0.5, "0.5"},
        {-0.0, "0"},
        {0.1 + 0.2, "0.3"},
        {4.35 * 100, "435"},
        {1.0 / 3, "0.33333333333333"},
        {-1234.5678, "-1234.5678"},
        {0.00001234, "0.00001234"},
        {1e20, "100000000000000000000"},
        {20231231183000, "20231231183000"},
        {525512345678901, "525512345678901"},  // phone numbers have up to 15 digits
        {std::numeric_limits<double>::quiet_NaN(), "0"},
        {std::numeric_limits<double>::infinity(), "0"},
    };
    for (const auto& c : cases) EXPECT_EQ(_Str(c.number), c.text);
    EXPECT_EQ(_Hex(32), "20");
    EXPECT_EQ(_Hex(254), "FE");
}

TEST(Text, PicksAndSplitsFields) {
    EXPECT_EQ(_Pick_Value_C("12 30 PM", 3, " "), "PM");
    EXPECT_EQ(_Pick_Value_C("one", 2, " "), "");
    // Byte 250 is the separator that _Pick_Value uses without being told.
    EXPECT_EQ(_Pick_Value("a" + _Chr(250) + "b", 2), "b");
    EXPECT_EQ(_Pick_Value("", 1), "");
    // An empty text has no fields at all, while a separator at the end of a text opens one more,
    // empty field.
    EXPECT_EQ(_String_to_Table("", "|").count(), 0);
    EXPECT_EQ(_String_to_Table("a|", "|"), (List{"a", ""}));
    EXPECT_EQ(_String_to_Table("a||c", "|"), (List{"a", "", "c"}));

    List statements{"old"};
    EXPECT_EQ(_Explode("s1^s2^s3", "^", statements), 3);
    // The former content is gone: s1 stands at 1 and s3 at 3. Reading index 4, past the end, adds
    // an empty text.
    EXPECT_EQ(statements[1] + statements[3] + statements[4], "s1s3");
    _Swap(statements, 1, 3);
    // An index outside the list leaves the list as it was.
    _Swap(statements, 1, 9);
    EXPECT_EQ(statements, (List{"s3", "s2", "s1"}));
}

TEST(Text, ListsHoldFlagsToo) {
    const Array<bool> chosen{false, true};
    for (const auto& [index, flag] : {std::pair{1, false}, {2, true}, {3, false}})
        EXPECT_EQ(chosen[index], flag) << index;
}

TEST(Text, FindsACodeByItsName) {
    const std::string names = "Received,In Process,Ready,On the way,eCommerce Sale,Rejected";
    // Names and codes are matched by their place: the name is the fifth of its list, so the fifth
    // code is the answer.
    EXPECT_EQ(_Decrypt("eCommerce Sale", names, "1,2,3,4,5,6"), "5");
    EXPECT_EQ(_Decrypt("Lost", names, "1,2,3,4,5,6"), "");
}

TEST(Text, BracketListsReadBackAsWritten) {
    // Replacing the bar by "][" turns a|b into [a][b] once the outer brackets are added.
    const Tree two = _Brackets_to_Array("[" + _Replace("a|b", "|", "][") + "]");
    ASSERT_EQ(two.count(), 2);
    EXPECT_EQ(two[1].value(), "a");
    EXPECT_EQ(two[2].value(), "b");

    const Tree people = _Brackets_to_Array("[[1][Ann]], [[2][Bob]]");
    ASSERT_EQ(people.count(), 2);
    EXPECT_EQ(people[2].count(), 2);
    EXPECT_EQ(people[2][2].value(), "Bob");
    // A missing branch can be indexed further and ends in an empty value.
    EXPECT_EQ(people[3][2].value(), "");

    const Tree numbers = _Brackets_to_Array("[1.5][2]", true);
    EXPECT_EQ(_Val(numbers[1].value()) + _Val(numbers[2].value()), 3.5);

    for (const char* list : {"", "[a][b]", "[[1][Ann]][[2][Bob]]", "[]", "[a][]", "[[[x]][y]]"})
        EXPECT_EQ(_Array_to_Brackets(_Brackets_to_Array(list)), list);
    EXPECT_EQ(_Array_to_Brackets(List{"a", "b"}), "[a][b]");
}

TEST(Text, BrokenBracketListsAreRead) {
    EXPECT_EQ(_Brackets_to_Array("").count(), 0);
    // The stray closing brackets count for nothing, and the item that is never closed is still
    // read.
    EXPECT_EQ(_Brackets_to_Array("]][a").count(), 1);
    EXPECT_EQ(_Brackets_to_Array("[[a][b]")[1][2].value(), "b");
    // Here the depth grows with the input, so a reader that called itself for each level could run
    // out of stack.
    EXPECT_EQ(_Brackets_to_Array(std::string(1'000'000, '[')).count(), 1);
}

TEST(Value, PassesForATextAndForANumber) {
    const Value name = "Ann", price = "12.50", count = 3, flag = true, nothing;
    std::string text = name;
    text += price;
    text = "a" + name + std::string("b") + count;
    EXPECT_EQ(text, "aAnnb3");
    EXPECT_EQ(_Left(name, 1), "A");
    EXPECT_EQ(_Val(price), 12.5);
    EXPECT_EQ(_Val(nothing), 0);
    EXPECT_TRUE(nothing.missing());
    EXPECT_TRUE(name == "Ann" && name != "Bob" && count == std::string("3"));
    EXPECT_TRUE(flag.is_true() && Value("true").is_true() && Value("1").is_true());
    // A text that isn't empty is not true for that reason alone, as "Ann" shows.
    EXPECT_FALSE(Value(false).is_true() || Value("0").is_true() || nothing.is_true() || name.is_true());
}

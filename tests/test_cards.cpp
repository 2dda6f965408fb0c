/*
 * Writes a card as a bracketed record, reads it back beside cards stored in other shapes, and
 * follows what the chosen method becomes as cards are forgotten.
 */
#include "screens/wallet/cards.h"

#include <gtest/gtest.h>

#include "app/values/globals.h"

using namespace app;

TEST(Cards, AreReadAsTheyAreStored) {
    UserID = 1;
    // Brackets and bars in the name are dropped, as they would break up the record.
    const std::string visa = card_record({"1", " Ana [Rivero]| ", "4242", "30", "12", false, 12.7, "c0ffee"});
    EXPECT_EQ(visa, "[[1][ANA RIVERO][4242][30][12][000][F][12.7 c0ffee]]");
    _User_CCs =
        visa +
        "[[Visa][ANA RIVERO][xxxxxxxxxxxx0005][2099][12][000][T][50 debit]][[7][B][1][2][3][000][T][3 x]]";
    const Array<Card> cards = saved_cards();
    ASSERT_EQ(cards.count(), 3);
    EXPECT_EQ(cards[1].method(), "Visa|4242");
    EXPECT_EQ(cards[1].record, visa);
    EXPECT_FALSE(cards[1].is_valid);
    EXPECT_EQ(cards[1].test_charge, 12.7);
    EXPECT_EQ(cards[1].token, "c0ffee");
    EXPECT_EQ(cards[2].method(), "Visa|0005");
    EXPECT_TRUE(cards[2].is_valid);
    EXPECT_EQ(cards[3].brand, "7") << "unknown ones keep their name";

    select_method(cards[2]);
    // Forgetting a card that is not chosen leaves the choice alone; forgetting the chosen one
    // falls back to cash and empties the token.
    forget_card(cards[1]);
    EXPECT_EQ(Selected_Credit_Card, "Visa|0005");
    forget_card(cards[2]);
    EXPECT_EQ(Selected_Credit_Card + _Credit_Card_Token, "Cash|");
    EXPECT_EQ(saved_cards().count(), 1);
    UserID = 0;
    EXPECT_TRUE(saved_cards().empty());
}

// What businesses write as options, and what customers choose of them.
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>

#include "app/values/dictionary.h"
#include "app/values/numbers.h"
#include "app/values/storage.h"
#include "app/values/text.h"
#include "screens/store/cart.h"

using namespace app;
namespace fs = std::filesystem;

TEST(StoreItem, ReadsTheRulesThatBusinessesWrite) {
    struct Row {
        const char *written, *shown;
        double at_most, least, most;
    };
    // A limit of up to n goes to at_most and leaves least and most at 0; an exact number or a
    // range goes to least and most, so entre 1 y 3 gives 0, 1, 3. No rule at all means exactly 1.
    // Words that yield no clear number, as in uno o dos, give 0 in all three. The garbled mÃ¡ximo
    // is máximo whose UTF-8 bytes were read one by one.
    const Row rows[] = {
        {"", "Choose 1", 0, 1, 1},
        {" obligatorio ", "Choose 1", 0, 1, 1},
        {"Elige hasta 3 opciones", "Choose up to 3", 3, 0, 0},
        {"Selecciona entre 1 y 3", "Choose between 1 and 3", 0, 1, 3},
        {"Choose 2", "Choose 2", 0, 2, 2},
        {"Escoge máximo 4", "Choose up to 4", 4, 0, 0},
        {"ELIGE MÁXIMO 4", "Choose up to 4", 4, 0, 0},
        {"Escoge mÃ¡ximo 4", "Choose up to 4", 4, 0, 0},
        {"Elige 1 opción", "Choose 1", 0, 1, 1},
        {"Hasta 2", "Choose up to 2", 2, 0, 0},
        {"2", "Choose 2", 0, 2, 2},
        {"Elige uno", "Choose 1", 0, 1, 1},
        {"Selecciona una opción", "Choose 1", 0, 1, 1},
        {"Hasta dos", "Choose up to 2", 2, 0, 0},
        {"Elige uno o dos", "Choose UNO O DOS", 0, 0, 0},
        {"Opciones", "", 0, 0, 0},
    };
    for (const Row& row : rows) {
        SCOPED_TRACE(row.written);
        const OptionGroup group = option_groups("[Size|" + std::string(row.written) + "|Small]").front();
        EXPECT_EQ(group.rule, row.shown);
        EXPECT_EQ(group.at_most, row.at_most);
        EXPECT_EQ(group.least, row.least);
        EXPECT_EQ(group.most, row.most);
    }
}

// Whatever a business adds in its own words.
TEST(StoreItem, TellsItsRulesInTheLanguageOfTheCustomer) {
    // The language outlasts this test, so the last line sets it back to en for those that follow.
    // EXPECT_EQ goes on after a mismatch, so that line is still reached.
    load_dictionary("es");
    const std::pair<const char*, const char*> rows[] = {
        {"Choose up to 3 sauces", "Elige hasta 3 SAUCES"},
        {"Between 1 and 2 toppings", "Elige entre 1 y 2 TOPPINGS"},
        {"Choose 1 size", "Elige 1 SIZE"},
        {"Choose 2", "Elige 2"}};
    for (const auto& [written, shown] : rows)
        EXPECT_EQ(option_groups("[A|" + std::string(written) + "|B]").front().rule, shown) << written;
    load_dictionary("en");
}

TEST(StoreItem, ReadsThePricesThatBusinessesWrite) {
    // What follows a comma or point decides its meaning: 12,5 is 12.5 but 1,250 is 1250, and where
    // both occur the last one is the decimal sign. A number after $ beats an earlier one, so 2
    // ricos $20 costs 20. A minus is dropped, and text without digits costs 0.
    const std::pair<const char*, double> rows[] = {
        {"12.50", 12.5},      {" 12,50 ", 12.5},  {"12,5", 12.5},  {"$ 10", 10},
        {"1.250,00", 1250},   {"1,250.00", 1250}, {"1,250", 1250}, {"$ 1 250", 1250},
        {"1 250,50", 1250.5}, {"free", 0},        {"", 0},         {"40 pesos", 40},
        {"12,50 MXN", 12.5},  {"٣٤", 34},         {"-10", 10},     {"20c/u", 20},
        {"2 ricos $20", 20}};
    for (const auto& [written, price] : rows)
        EXPECT_EQ(option_groups("[A||Cheese+" + std::string(written) + "]").front().options.front().price,
                  price)
            << written;
}

// They are kept as they were typed.
TEST(StoreItem, ReadsKeptPricesAsTheirEditorDoes) {
    // A lone point is a decimal point here, so 1.250 is 1.25 while 1,250 is 1250. The first number
    // wins, so 30 (2 x 50) is 30.
    const std::pair<const char*, double> rows[] = {
        {"12.5", 12.5},      {"1,250", 1250}, {"1,250 pesos", 1250},
        {"12,50 MXN", 12.5}, {"٣٤", 34},      {"25o", 25},
        {"30 (2 x 50)", 30}, {"1.250", 1.25}, {"", 0}};
    for (const auto& [kept, price] : rows) EXPECT_EQ(price_of(kept), price) << kept;
}

TEST(StoreItem, KnowsTheMarksOfItsOptions) {
    // A leading ~ marks a default and a leading * an option that can be counted, in either order
    // and with blanks between; behind the name, as in Bacon ~, the sign is plain text. Olives and
    // Ham are both defaults, yet Choose 1 has room for one. The nameless last two, ~+7 and the
    // empty one, keep their places, so an index matches the place in the text.
    const OptionGroup group =
        option_groups("[Extras | Choose 1 | ~*Olives +5|*Cheese|\n * ~ Ham |Bacon ~|~+7|]").front();
    EXPECT_EQ(group.options[0].shown, "Olives");
    EXPECT_TRUE(group.options[0].is_counted());
    EXPECT_EQ(group.options[1].count, 0);
    EXPECT_EQ(group.options[2].shown, "Ham");
    EXPECT_TRUE(group.options[2].is_counted());
    EXPECT_EQ(group.options[2].count, 1) << "the last default that has a name";
    EXPECT_EQ(group.options[3].shown, "Bacon ~");
    EXPECT_FALSE(group.options[4].has_name() || group.options[5].has_name());
}

TEST(StoreItem, TellsWhatIsWrongWithAChoice) {
    // Returns what stands between the first and the last line break, so of three lines the middle
    // one. Cheese carries a * and can therefore be added 3 times.
    const auto complaint = [](const std::string& rule, double count) {
        OptionGroup group = option_groups("[Extras|" + rule + "|*Cheese|Bacon]").front();
        group.add(0, count);
        const std::string text = group.complaint();
        return text.empty() ? "" : text.substr(text.find('\n') + 1, text.rfind('\n') - text.find('\n') - 1);
    };
    EXPECT_EQ(complaint("Choose up to 2", 0), "");
    EXPECT_EQ(complaint("Choose up to 2", 3), "requires up to 2 options but you selected 3");
    EXPECT_EQ(complaint("Al gusto", 0) + complaint("Al gusto", 2), "") << "nobody knows what it asks for";
    EXPECT_EQ(complaint("Choose 1", 0), "requires 1 option, but you have not selected any.");
    EXPECT_EQ(complaint("Choose 1", 2), "requires 1 option but you selected 2");
    EXPECT_EQ(complaint("Choose 2", 0), "requires 2 options, but you have not selected any.");
    EXPECT_EQ(complaint("Choose 2", 1), "requires 2 options but you selected 1");
    EXPECT_EQ(complaint("Choose 2", 2), "");
    EXPECT_EQ(complaint("Choose between 1 and 2", 0),
              "requires between 1 and 2 options, but you have not selected any.");
    EXPECT_EQ(complaint("Choose between 1 and 2", 3), "requires between 1 and 2 options but you selected 3");
}

TEST(StoreItem, ChoosesAsTheControlsOfItsGroupsDo) {
    // Large is preset although it costs 40, as its group asks for one choice; Olives in the
    // optional group is not.
    std::vector<OptionGroup> groups =
        option_groups("[Size|Choose 1|~Small|~Large +40] [Extras|Choose up to 3|~Olives +12|*Cheese +5]");
    ASSERT_EQ(groups.size(), 2u);
    EXPECT_EQ(groups[0].options[1].count, 1) << "the last default";
    EXPECT_EQ(groups[1].chosen(), 0) << "nothing that costs comes by itself";
    EXPECT_EQ(groups[1].options[0].shown, "Olives");
    groups[0].touch(0);
    groups[0].touch(0);
    EXPECT_EQ(groups[0].options[0].count, 1) << "one of many stays chosen";
    EXPECT_EQ(groups[0].chosen(), 1);
    groups[1].touch(0);
    groups[1].touch(0);
    groups[1].touch(0);
    // Cheese stops at 99, and the limit of 3 does not hold it back: going over a rule is told by
    // complaint(), not prevented here.
    for (int i = 0; i < 100; ++i) groups[1].add(1, 1);
    EXPECT_EQ(groups[1].chosen(), 100) << "1 and at most 99";
    StoreItem item;
    item.price = 10;
    item.groups = groups;
    // Small is free and Large is no longer chosen, so this comes to 517.
    EXPECT_EQ(Calculate_New_Price(item), 10 + 12 + 99 * 5);
}

// ---- the cart

class Cart : public testing::Test {
  protected:
    // Documents and temporary files share one folder, so a single look at it shows whatever the
    // cart leaves behind.
    void SetUp() override {
        fs::create_directories(folder);
        _Set_Device_Folders({folder, folder, ""});
    }
    void TearDown() override { fs::remove_all(folder); }
    // A folder with something in it lies where the next cart would be written.
    void fill_device(bool is_full) {
        // A directory that is not empty can't be opened for writing or replaced by renaming a file
        // to it, so the write fails without a disk that is really full.
        const fs::path written = folder / "Full_Cart.unfinished";
        is_full ? fs::create_directories(written / "full") : fs::remove_all(written);
    }
    fs::path folder = fs::path(testing::TempDir()) / ("cart-" + std::to_string(getpid()));
};

// Hard to keep as text: its title has brackets, which also enclose groups, one group has no
// options, and another has 55 at a price of 1 each.
static StoreItem pizza() {
    StoreItem item{"5", "1", "Horno Azul", "Pizza [large]", "", "Pizza", "", 19.9, "", {}, 3, ""};
    std::string many = "[Toppings|Choose up to 60";
    for (int i = 1; i <= 55; ++i) many += "|Topping " + std::to_string(i) + " +1";
    item.options = "[Size|Choose 1|~Small|Large +40][Nothing|Choose up to 1]" + many + "]";
    item.groups = option_groups(item.options);
    return item;
}

TEST_F(Cart, KeepsALineAsItWasChosen) {
    StoreItem item = pizza();
    item.groups[2].touch(50);  // a group has more than 50 options
    item.groups[0].shown_title = "Size [cm]";
    ASSERT_TRUE(Save_Item_to_Cart(item));
    StoreItem kept = cart_items().front();
    EXPECT_EQ(kept.title, item.title);
    EXPECT_EQ(kept.business_name, "Horno Azul");
    ASSERT_EQ(kept.groups.size(), 3u);
    EXPECT_EQ(kept.groups[0].shown_title, "Size [cm]");
    EXPECT_EQ(kept.groups[0].options[0].count, 1);
    EXPECT_TRUE(kept.groups[1].options.empty());
    ASSERT_EQ(kept.groups[2].options.size(), 55u);
    EXPECT_EQ(kept.groups[2].options[50].count, 1);
    EXPECT_EQ(kept.groups[2].options[50].shown, "Topping 51");
    EXPECT_EQ(kept.groups[2].at_most, 60);
    // This is 19.9 and 1 for Topping 51; the amount of 3 is not multiplied in.
    EXPECT_EQ(Calculate_New_Price(kept), 20.9);

    // kept carries the line that the cart gave it, so saving replaces that line: 5 items, not 3 +
    // 5.
    kept.amount = 5;
    Save_Item_to_Cart(kept);
    EXPECT_EQ(items_in_cart(), 5) << "a changed line is no new one";
    remove_from_cart({kept.line});
    EXPECT_EQ(cart_business().id, "");
    EXPECT_TRUE(fs::is_empty(folder)) << "nothing of it is left";
}

static std::string choice_in_cart() {
    std::string choice;
    for (const StoreItem& item : cart_items())
        choice += _Str(item.amount) + " " + summary_of(item)[1] + item.line;
    return choice;
}

TEST_F(Cart, IsNeverAMixtureHoweverTheAppEnds) {
    ASSERT_TRUE(Save_Item_to_Cart(pizza()));
    const StoreItem three_small = cart_items().front();
    const std::string before = choice_in_cart();
    // The copy keeps its line, so the two versions overwrite each other in the same place.
    StoreItem one_large = three_small;
    one_large.amount = 1;
    one_large.groups[0].touch(1);
    ASSERT_TRUE(Save_Item_to_Cart(one_large));
    const std::string after = choice_in_cart();
    ASSERT_NE(before, after);
    for (int ends = 0; ends < 30; ++ends) {
        // The child saves without end until SIGKILL, which can't be caught, so nothing gets to
        // tidy up. The wait grows from 1000 to 2073 microseconds over the 30 rounds, so the end
        // can fall at different points of a save.
        const pid_t app = fork();
        while (app == 0) Save_Item_to_Cart(three_small), Save_Item_to_Cart(one_large);
        usleep(1000 + ends * 37);
        kill(app, SIGKILL);
        waitpid(app, nullptr, 0);
        const std::string now = choice_in_cart();
        ASSERT_TRUE(now == before || now == after) << now;
    }
}

TEST_F(Cart, StaysAsItWasWhenTheDeviceIsFull) {
    Save_Item_to_Cart(pizza());
    // Two lines, so that taking one out still leaves a cart to be written, which must fail too.
    Save_Item_to_Cart(pizza());
    const std::string before = choice_in_cart();
    fill_device(true);
    StoreItem item = cart_items().front();
    item.amount = 9;
    EXPECT_FALSE(Save_Item_to_Cart(item));
    // An item of another business would replace the whole cart; the old one must outlive the
    // failure.
    item.business = "2";
    EXPECT_FALSE(Save_Item_to_Cart(item));
    EXPECT_FALSE(remove_from_cart({item.line}));
    EXPECT_EQ(choice_in_cart(), before);
}

TEST_F(Cart, HoldsTheItemsOfOneBusiness) {
    StoreItem item = pizza();
    for (const char* title : {"A", "B", "C"}) {
        item.title = title;
        Save_Item_to_Cart(item);
    }
    const auto titles = [] {
        std::string all;
        for (const StoreItem& kept : cart_items()) all += kept.title;
        return all;
    };
    remove_from_cart({cart_items()[1].line});
    EXPECT_EQ(titles(), "AC");
    item.business = "2";
    item.title = "D";
    Save_Item_to_Cart(item);
    EXPECT_EQ(titles(), "D");
    EXPECT_EQ(cart_business().id, "2");
}

TEST_F(Cart, LosesOnlyWhatWasOrdered) {
    // Changes the cart between writing the order and taking out what was ordered, and returns how
    // many items are left. Emptying the cart first gives each case the same start: one line of 3.
    const auto order_while = [](const std::function<void(StoreItem&)>& change) {
        Delete_Shopping_Cart();
        Save_Item_to_Cart(pizza());
        const std::string order = lines_to_order(cart_items());
        StoreItem item = cart_items().front();
        change(item);
        Save_Item_to_Cart(item);
        EXPECT_TRUE(take_out_ordered(order));
        return items_in_cart();
    };
    const double ordered = pizza().amount;
    EXPECT_EQ(order_while([](StoreItem&) {}), 0);
    // Of 5 in the cart the 3 ordered go and 2 stay; with the amount cut to 1 nothing is left, not
    // -2.
    EXPECT_EQ(order_while([](StoreItem& item) { item.amount += 2; }), 2);
    EXPECT_EQ(order_while([](StoreItem& item) { item.amount = 1; }), 0);
    // The line no longer holds the ordered choice, so its 3 items stay. In the next case an empty
    // line adds a second one, which stays when the ordered one goes. A change of the shown wording
    // alone is no other choice.
    EXPECT_EQ(order_while([](StoreItem& item) { item.groups[0].touch(1); }), ordered) << "another choice";
    EXPECT_EQ(order_while([](StoreItem& item) { item.line = ""; }), ordered) << "another line";
    EXPECT_EQ(order_while([](StoreItem& item) { item.groups[0].options[0].shown = "Chico"; }), 0)
        << "another language";
}

TEST_F(Cart, WritesTheReceiptInBothWordings) {
    StoreItem item{"5", "1", "", "Pizza", "", "Pizza blanca", "", 19.9, "", {}, 3, ""};
    StoreItem other{"6", "1", "", "Bread", "", "Pan", "", 10, "", {}, 1, ""};
    other.groups = option_groups("[Tamaño|Choose 1|~Chico|Grande][Extras|Choose up to 3|*Queso +2.5]");
    other.groups[0].shown_title = "Size";
    other.groups[0].options[0].shown = "Small";
    other.groups[1].add(0, 2);
    const CartReceipt receipt = receipt_of({item, other});
    // Bread costs 10 and two Queso at 2.5, so 15; the total is 3 * 19.9 + 15 = 74.7.
    EXPECT_EQ(receipt.text,
              "Pizza\r# 3\r$ 19.9\r\rBread\r# 1\r$ 15\r*****:\r   Size\r      Small(#=1)\r   Extras\r"
              "      Queso(#=2)\r\r\rTotal Items:4\rTotal Cost:74.7");
    // The 52 bytes end just before the ñ, which takes two bytes in UTF-8. base has the owner's
    // words, such as Pan and Chico, where text has the shown ones.
    EXPECT_EQ(receipt.base.substr(0, 52), "Pizza blanca\r# 3\r$ 19.9\r\rPan\r# 1\r$ 15\r*****:\r   Tama");
    EXPECT_NE(receipt.base.find("      Chico(#=1)"), std::string::npos);
    EXPECT_EQ(summary_of(other), (List{"Size: ( Small ) ", "Extras: ( Queso#=2 ) "}));
}

TEST(StoreItem, TakesTheGroupsOfAStoreAsTheirOwnerTypesThem) {
    // Without brackets, commas and line breaks part the names, and empty ones are dropped. With
    // brackets a comma inside belongs to the name, empty and repeated groups stay, and a missing
    // last bracket is added.
    const std::pair<const char*, const char*> rows[] = {
        {"", ""},
        {" \n ", ""},
        {"Pan", "[Pan]"},
        {" Pan ,  Pizzas y bebidas,,,Café, ", "[Pan][Pizzas y bebidas][Café]"},
        {"Pan\nPizzas\r\nCafé\r\rTé\n", "[Pan][Pizzas][Café][Té]"},
        {"[Pan, dulce][][Pan, dulce]", "[Pan, dulce][][Pan, dulce]"},
        {" [Pan]\n[Pizzas], [Café", "[Pan][Pizzas][Café]"},
    };
    for (const auto& [typed, groups] : rows) EXPECT_EQ(item_groups(typed), groups) << typed;
}

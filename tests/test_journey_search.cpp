// The search for stores and products near the user's address.
#include <algorithm>

#include <gtest/gtest.h>

#include "tests/phone.h"

using namespace tests;

namespace {

// Searches for stores and products as a guest, and checks what is found, what is remembered and
// what shows while answers are late or lost. open brings a phone from the welcome screen to the
// search, and search types a term there and gives the app a second to answer, so open has to come
// first. The checks compare the visible texts with the demo data in world, and what the phone
// keeps under its $D_Busqueda names. Each test builds its phone itself, after any change it makes
// to that data.
class Search : public testing::Test {
  protected:
    static void open(Phone& phone) {
        phone.wait_for_screen(screens::welcome);
        phone.touch("Continue as Guest");
        phone.wait_for_screen(screens::home);
        phone.touch("img_search");
        phone.wait_for_screen(screens::search);
        phone.pass(1);
    }
    static void search(Phone& phone, const std::string& text) {
        phone.type("textfield_search_item_or_store", text);
        phone.key("enter");
        phone.pass(1);
    }
    // Counts the texts that equal the whole string, so a longer text with the word in it doesn't
    // count. It shows that a term stands in the list once, which sees can't tell.
    static int times(Phone& phone, const std::string& text) {
        const std::vector<std::string> all = phone.texts();
        return int(std::count(all.begin(), all.end(), text));
    }

    World world;
};

TEST_F(Search, LeadsFromAWordToTheStoreAndToTheItem) {
    Phone phone(world);
    open(phone);
    EXPECT_TRUE(phone.sees("Popular Searches") && phone.sees("pan dulce"));
    EXPECT_FALSE(phone.sees("Your Most Recent Searches"));
    phone.picture("search_first");
    phone.touch("pizza");
    phone.wait_for("Pizza Margarita");
    EXPECT_EQ(phone.text("textfield_search_item_or_store"), "pizza");
    EXPECT_TRUE(phone.sees("Businesses") && phone.sees("Products") && phone.sees("$118"));
    phone.picture("search_results");
    phone.touch("Horno Azul");
    phone.wait_for_screen(screens::home);
    phone.wait_for("Concha de vainilla");

    phone.open_screen(screens::search);
    phone.pass(1);
    search(phone, "Del MAR");
    phone.touch("Pizza del mar");
    phone.wait_for_screen(screens::item);
    // The touched popular word is logged like a typed one, and "Del MAR" is logged in small
    // letters.
    EXPECT_EQ(world.value("SELECT group_concat(SEARCH_PHRASE) FROM Search_Log WHERE length(RID)=15"),
              "pizza,del mar");
}

TEST_F(Search, FindsWhatHoldsEveryWord) {
    // Item 53 bears the word "piña" but has STATUS 'F'. Store 50 shares plan and geofence with
    // store 1, yet lies at latitude 21.6, about one degree or 111 km north of the places used
    // elsewhere in these tests. The terms "piña" and "horno" must find neither.
    world.run(
        "INSERT INTO Store_Items (ID,BUSINESS_ID,TITLE,SAVED) VALUES (50,1,'100% integral','T'),"
        "(51,1,'Sal d''Ana','T'),(52,1,'Por_kilo','T'),(53,1,'Piña vieja','T');"
        "UPDATE Store_Items SET STATUS='F' WHERE ID=53;"
        "INSERT INTO Businesses "
        "(ID,BUSINESS_NAME,LATITUDE,LONGITUDE,PLAN_NAME,PLAN_ON,APPROVED,GEOFENCE_REG) "
        "SELECT 50,'Horno Lejano','21.6','-87.0',PLAN_NAME,'T','T',GEOFENCE_REG FROM Businesses WHERE ID=1");
    Phone phone(world);
    open(phone);
    // "CAFE" has to find "Café", so neither capitals nor accents count. "%" and "_" are wildcards
    // in an SQL LIKE and a quote ends an SQL string, so "0%", "r_k" and "d'a" show that such signs
    // are taken as plain letters.
    const std::pair<const char*, std::vector<std::string>> cases[] = {
        {"CAFE", {"Café de olla"}},
        {"camarón  de la PIZZA", {"Pizza del mar"}},
        {"a a pan a a masa", {"Baguette"}},
        {"pizza mar pulpo nothing", {"Pizza del mar"}},
        {"0%", {"100% integral"}},
        {"r_k", {"Por_kilo"}},
        {"d'a", {"Sal d'Ana"}},
        {"farmacia", {"Botica Prado"}},
        {"horno", {"Horno Azul"}},
        {"piña", {}},
    };
    for (const auto& [term, found] : cases) {
        search(phone, term);
        for (const std::string& name : found) EXPECT_TRUE(phone.sees(name)) << term;
        EXPECT_EQ(phone.sees("No Results Found"), found.empty()) << term;
        // A sample of names that none of the terms may bring up.
        for (const char* other : {"Horno Lejano", "Focaccia de romero", "Curitas"})
            EXPECT_FALSE(phone.sees(other)) << term;
    }
    phone.picture("search_nothing");
}

TEST_F(Search, OffersAgainWhatWasSearched) {
    Phone phone(world);
    open(phone);
    // "PIÑA " is kept as "piña", without its blank and capitals, so the first and third terms are
    // the same. The phone keeps all three entries, and the list on the screen leaves the
    // repetition out.
    for (const char* term : {"PIÑA ", "pizza", "piña"}) search(phone, term);
    EXPECT_EQ(
        phone.kept("$D_Busqueda_1") + "," + phone.kept("$D_Busqueda_2") + "," + phone.kept("$D_Busqueda_3"),
        "piña,pizza,piña");
    phone.key("back");
    phone.wait_for("Popular Searches");
    EXPECT_TRUE(phone.sees("Your Most Recent Searches"));
    EXPECT_EQ(times(phone, "piña"), 1);
    EXPECT_EQ(times(phone, "pizza"), 1);
    phone.picture("search_again");
    phone.touch("piña");
    phone.wait_for("No Results Found");
    // The same control goes back one step at a time: from the results to the popular searches, and
    // from there home.
    phone.touch("img_cancel_search");
    phone.wait_for("Popular Searches");
    phone.touch("img_cancel_search");
    phone.wait_for_screen(screens::home);
}

TEST_F(Search, TellsWhatToTypeWhenThereIsNoWord) {
    Phone phone(world);
    open(phone);
    // One letter is too few, and "De la" holds no word worth searching. Both empty the field and
    // bring a hint in place of results.
    for (const auto& [term, hint] : {std::pair{"ñ", "Please type at least two letters."},
                                     std::pair{"De la", "Please type the name of a store or a product."}}) {
        search(phone, term);
        EXPECT_TRUE(phone.sees(hint) && phone.sees("Popular Searches")) << term;
        EXPECT_EQ(phone.text("textfield_search_item_or_store"), "");
        phone.picture("search_hint");
    }
    EXPECT_EQ(phone.kept("$D_Busqueda_1"), "de la");
    // "de la" was kept although it found nothing. A search with a result comes next, so that the
    // list of recent searches shows and can be seen to leave it out.
    search(phone, "baguette");
    EXPECT_TRUE(phone.sees("Baguette"));
    phone.key("back");
    phone.wait_for("Your Most Recent Searches");
    EXPECT_FALSE(phone.sees("de la")) << "it finds nothing";
}

TEST_F(Search, ShowsOnlyWhatTheLatestTermFinds) {
    Phone phone(world);
    open(phone);
    // Both searches are waiting when the answers are let through. The hits for "pizza" must not
    // show under the later term, not even two seconds on.
    phone.hold_answers("Store_Items");
    search(phone, "pizza");
    phone.picture("search_waits");
    search(phone, "limonada");
    phone.let_answers("", true);
    phone.wait_for("Limonada");
    phone.pass(2);
    EXPECT_FALSE(phone.sees("Pizza Margarita"));

    // The search itself is lost here. Old hits must not stay under the new term, and "Try again"
    // has to repeat it without any typing.
    phone.lose_requests("DESCRIPTION) AS WORDS", 1);
    search(phone, "baguette");
    phone.wait_for("We can't reach our server right now.");
    EXPECT_FALSE(phone.sees("Limonada") || phone.sees("Baguette"));
    phone.picture("search_offline");
    phone.touch("Try again");
    phone.wait_for("Baguette");

    phone.hold_answers("Store_Items");
    phone.type("textfield_search_item_or_store", "pizza");
    // The newest term is kept first. One search for "pizza" moves "baguette" to the second place;
    // two would leave "pizza" there as well.
    phone.touch_twice("button_search");
    EXPECT_EQ(phone.kept("$D_Busqueda_2"), "baguette") << "one search";
    // The search is given up while its answer is held, so the answer must not replace the popular
    // searches when it comes.
    phone.touch("img_cancel_search");
    phone.let_answers();
    phone.wait_for("Popular Searches");
    phone.pass(2);
    EXPECT_FALSE(phone.sees("Pizza Margarita"));
}

TEST_F(Search, WaitsForNoPictureAndNoTranslation) {
    world.run("UPDATE Store_Items SET TITLE='Gracias' WHERE ID=1");
    Phone phone(world);
    open(phone);
    // With the translation held and the pictures lost, the title can show only if the results wait
    // for neither. Once let through, the translation takes its place.
    phone.hold_answers("translate");
    phone.lose_requests("users_image", 100);
    search(phone, "gracias");
    phone.wait_for("Gracias");
    phone.let_answers();
    phone.wait_for("Thank you");
}

}  // namespace

// Servers keep what forms have sent as it came: with markers in place of letters and signs. People read,
// find and change the texts all the same.
#include <algorithm>

#include <gtest/gtest.h>

#include "tests/other_voice.h"
#include "tests/phone.h"

using namespace tests;

namespace {

// Runs the ordinary world with its texts rewritten: the constructor passes columns of three tables
// through with_markers before a phone starts. The tests then expect plain letters on the screen,
// and rows that stay as they were when a form is saved without a change.
class Markers : public testing::Test {
  protected:
    Markers() {
        mark("Businesses", {"BUSINESS_NAME", "ADDRESS", "BUSINESS_ITEM_GROUPS", "PLAN_NAME"});
        mark("Store_Items", {"TITLE", "DESCRIPTION", "BUSINESS_ITEM_GROUP", "OPTIONS_FORMULATION"});
        // Plans get the same treatment as the PLAN_NAME of the stores, so that the two names still
        // match.
        mark("Plans", {"PLAN_NAME"});
        world.run("UPDATE Businesses SET PLAN_ON='T'");  // another name would be another plan
    }

    void mark(const std::string& table, const std::vector<std::string>& columns) {
        // The distinct texts are read before the first update of a column, so a text just
        // rewritten is not taken up again. One update reaches all rows that share the text.
        for (const std::string& column : columns)
            for (const std::string& text : world.column("SELECT DISTINCT " + column + " FROM " + table))
                world.run("UPDATE " + table + " SET " + column + "='" + with_markers(text) + "' WHERE " +
                          column + "='" + text + "'");
    }

    World world;
};

TEST_F(Markers, CustomersMeetNone) {
    // Proves that the markers are in the database; without them the rest would pass for nothing.
    ASSERT_EQ(world.value("SELECT BUSINESS_ITEM_GROUP||' '||TITLE FROM Store_Items WHERE ID=8"),
              "Pizzas y bebidas Caf~~e~~ de olla");
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.wait_for("Horno Azul");
    ana.touch("Horno Azul");
    ana.wait_for("Concha de vainilla");
    const std::vector<std::string> texts = ana.texts();
    const auto place = [&](const char* text) { return std::find(texts.begin(), texts.end(), text); };
    // A missing heading would be found at the end of the list and fail here. That the item itself
    // is there has been waited for above.
    EXPECT_LT(place("Panadería"), place("Concha de vainilla"));
    ana.scroll_to("Café de olla");
    ana.picture("markers_store");

    ana.open_screen(screens::search);
    ana.pass(1);
    // Typed without the accent that the heading Panadería shows.
    ana.type("textfield_search_item_or_store", "panaderia azucar");
    ana.key("enter");
    ana.wait_for("Concha de vainilla");
}

TEST_F(Markers, OwnersChangeOnlyWhatTheyTouch) {
    // Values that a form could tidy up without being asked: a comma for the decimal point, a space
    // before a number or inside the phone number, line ends as markers. Saving must not write a
    // neater form of them.
    world.run(
        "UPDATE Store_Items SET OPTIONS_FORMULATION='[Pan|Choose 1| ~ Integral|Blanco]~~CHR13~~~~CHR10~~',"
        "PRICE_WITHOUT_TAX='38,00' WHERE ID=3;"
        "UPDATE Businesses SET BUSINESS_ITEM_GROUPS=BUSINESS_ITEM_GROUPS||'~~CHR13~~~~CHR10~~', "
        "LATITUDE=' 20,6455',PHONE='984 100 0003' WHERE ID=1");
    const auto item = [&] {
        return world.value(
            "SELECT TITLE||DESCRIPTION||BUSINESS_ITEM_GROUP||OPTIONS_FORMULATION||"
            "PRICE_WITHOUT_TAX||POSITION||STATUS FROM Store_Items WHERE ID=3");
    };
    const auto store = [&] {
        return world.value(
            "SELECT BUSINESS_NAME||PHONE||ADDRESS||ADDRESS2||LATITUDE||LONGITUDE||PLAN_NAME||"
            "BUSINESS_ITEM_GROUPS||APPROVED FROM Businesses WHERE ID=1");
    };
    // Both rows as single strings, taken before the phone starts, so that a change in one of these
    // columns shows up in one comparison.
    const std::string item_before = item(), store_before = store();
    Phone celia(world);
    celia.sign_in("celia@demo.test");
    const auto choose = [&](const std::string& row, const std::string& record) {
        celia.open_screen(screens::business);
        celia.scroll_to(row);
        celia.touch(row);
        celia.wait_for(record);
        celia.touch(record);
    };
    choose("My Store Items", "Horno Azul");
    celia.wait_for("Baguette");
    celia.touch("Baguette");
    const std::string title = "textfield__auto_form_Store_Items_TITLE";
    // The form fills itself from an answer, so saving has to wait until the title is there.
    celia.wait_until([&] { return celia.text(title) == "Baguette"; }, "the item");
    celia.touch("img_save_edit_item");
    celia.wait_for("Select Item");
    EXPECT_EQ(item(), item_before);

    choose("My Businesses", "Horno Azul");
    const std::string name = "textfield__auto_form_Businesses_BUSINESS_NAME";
    celia.wait_until([&] { return celia.text(name) == "Horno Azul"; }, "the store");
    celia.touch("img_save_edit_business");
    celia.wait_for_screen(screens::business);
    EXPECT_EQ(store(), store_before);

    // Comes last because it empties PLAN_NAME, which is part of what store() compares.
    choose("Cancel Business Plan", "Horno Azul");
    celia.wait_for("Your current business plan is \"Tienda 12%\".");
    celia.touch("Yes");
    celia.wait_for("The plan has been cancelled.");
    EXPECT_EQ(world.value("SELECT PLAN_NAME FROM Businesses WHERE ID=1"), "");
}

}  // namespace

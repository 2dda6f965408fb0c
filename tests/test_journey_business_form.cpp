// An owner opens a store and advertises, until customers find him.
#include <gtest/gtest.h>

#include "tests/phone.h"

using namespace tests;

namespace {

// Pieces of SQL by which lose_answers and hold_answers know the request that they are to disturb:
// one for the saving of a form, one for the payment of a plan.
const std::string save = "SAVED='T'", payment = "INSERT INTO New_Plans";

// One world with Celia signed in. The helpers build the names of controls from part, which open
// sets, so a test has to open a form before it types, picks or describes, and again when it
// changes from store to advertisement.
class BusinessForm : public testing::Test {
  protected:
    BusinessForm() : celia(world) { celia.sign_in("celia@demo.test"); }

    void open(const std::string& option, const std::string& form, const std::string& record = "") {
        celia.open_screen(screens::business);
        celia.scroll_to(option);
        celia.touch(option);
        if (!record.empty()) celia.wait_for(record);
        if (!record.empty()) celia.touch(record);
        // For Businesses this gives __auto_form_Businesses_, and the field of the name is then
        // textfield__auto_form_Businesses_BUSINESS_NAME.
        part = "__auto_form_" + form + "_";
        celia.wait_until([&] { return celia.can_use("textfield" + part + "BUSINESS_NAME"); }, "the form");
        celia.pass(1);
    }
    void add_store() { open("Add a Business", "Businesses"); }
    void add_advertisement() { open("Advertise your Business", "Businesses_Advertisement"); }

    void type(const std::string& column, const std::string& text) {
        const std::string field =
            (column == "BUSINESS_ITEM_GROUPS" ? "textbox" : "textfield") + part + column;
        celia.scroll_to(field);
        celia.type(field, text);
    }
    std::string typed(const std::string& column) { return celia.text("textfield" + part + column); }
    std::string chosen(const std::string& column) { return celia.text("button" + part + column); }
    void touch(const std::string& control) {
        celia.scroll_to(control);
        celia.touch(control);
    }
    void pick(const std::string& column, const std::string& row) {
        touch("button" + part + column);
        celia.wait_for(row);
        celia.touch(row);
    }
    // The order matters: a category is refused before the type is known, and another type clears
    // category and plan, so the plan comes last. The quotes in the address have to reach the
    // database unchanged.
    void describe(const std::string& name, const std::string& plan) {
        type("BUSINESS_NAME", name);
        type("PHONE", "984 100 0003");
        type("ADDRESS", "Calle \"Sol\" 5");
        pick("BUSINESS_TYPE_CODE1", "Comida");
        pick("BUSINESS_CATEGORY_CODE1", "Mariscos");
        pick("PLAN_NAME", plan);
    }
    void open_map() {
        touch("button" + part + "MAP_NO_DB");
        // The web view may already be there while its page still loads, so both conditions have to
        // hold before a test drags or accepts.
        celia.wait_until(
            [&] { return celia.shows("webview_business_map") && !celia.shows("img_map_loading"); },
            "the map page");
    }
    // Joins the wanted columns of all the businesses of that name. A second row would add a comma
    // and its own values, so a comparison also proves that there is just one; no row gives an
    // empty text.
    std::string business(const std::string& columns, const std::string& name) {
        return world.value("SELECT group_concat(" + columns + ") FROM Businesses WHERE BUSINESS_NAME='" +
                           name + "'");
    }

    World world;
    Phone celia;
    std::string part;
};

}  // namespace

TEST_F(BusinessForm, OpensAStoreThatACustomerFindsAMinuteLater) {
    // With a fixed price and no free months the plan has to be paid at once, which the payment
    // further down relies on.
    world.run(
        "UPDATE Plans SET COMMISSION_TYPE='Fixed per Week', GRACE_PERIOD_MONTH=0 WHERE PLAN_NAME='Tienda "
        "Mensual'");
    add_store();
    celia.picture("business_new");
    touch("button" + part + "UPDATE_DATA_NO_DB");
    celia.wait_for("You must provide a business name to create a new business!");
    celia.touch("OK");
    celia.wait_for("Business Name");
    celia.key("back");
    EXPECT_EQ(celia.screen(), screens::store_form) << "the typing ends that had begun in the first field";
    touch("button" + part + "BUSINESS_CATEGORY_CODE1");
    celia.wait_for("Please select the type of your business before its category.");
    celia.touch("OK");
    describe("Marea Alta", "Tienda Mensual");
    EXPECT_EQ(chosen("BUSINESS_TYPE_CODE1"), "Comida") << "people read the name of the code";
    celia.picture("business_filled");
    touch("checkbox" + part + "PICKUP");
    celia.picture("business_position");
    // A line break and a comma both separate groups: this is stored as
    // [Ceviches][Tostadas][Bebidas].
    type("BUSINESS_ITEM_GROUPS", "Ceviches\nTostadas, Bebidas");
    celia.picture("business_groups");
    celia.touch("img_save_edit_business");
    celia.wait_for("Please check the position of your business with the button MAP");
    celia.touch("OK");

    open_map();
    // The text of the map tells its point. The drag is done when that text changes, and accepting
    // then writes the new point into the fields.
    const std::string first = celia.text("webview_business_map");
    celia.drag(240, 560, 300, 500);
    celia.wait_until([&] { return celia.text("webview_business_map") != first; }, "another point");
    celia.picture("business_map");
    celia.touch("img_Accept_Map");
    EXPECT_NE(typed("LATITUDE"), "20.6476");

    // The answer to the save is lost, so the app can't know whether it was done. The form has to
    // stay open with what was typed, ready for another try.
    celia.lose_answers(save);
    celia.touch("img_save_edit_business");
    celia.wait_for("There was an error trying to update the information!");
    celia.touch("OK");
    EXPECT_EQ(typed("BUSINESS_NAME"), "Marea Alta");
    // Three chances to do it twice: the payment gets no answer, the save is kept waiting, and the
    // button is touched again meanwhile. One order of 390 must come out of it.
    celia.lose_answers(payment);
    celia.hold_answers(save);
    celia.touch_twice("img_save_edit_business");
    celia.pass(1);
    celia.picture("business_is_saved");
    celia.let_answers();
    celia.wait_for("We are checking your business.");
    EXPECT_EQ(celia.screen(), screens::business);
    celia.touch("OK");
    celia.wait_for("Payment on its Way");
    celia.touch("OK");
    celia.wait_for("successfully");
    // Read from the left: the phone with its country code, the codes food and seafood instead of
    // the names, the groups, pickup T, delivery F, address, plan, PLAN_ON T and APPROVED F.
    EXPECT_EQ(
        business(
            "PHONE||BUSINESS_TYPE_CODE1||BUSINESS_CATEGORY_CODE1||BUSINESS_ITEM_GROUPS||PICKUP||DELIVERY||"
            "ADDRESS||PLAN_NAME||PLAN_ON||APPROVED",
            "Marea Alta"),
        "+529841000003foodseafood[Ceviches][Tostadas][Bebidas]TFCalle \"Sol\" 5Tienda MensualTF");
    EXPECT_EQ(world.column("SELECT AMOUNT_TOTAL_PAID FROM Orders WHERE PLAN_NAME='Tienda Mensual'"),
              std::vector<std::string>{"390"})
        << "paid once";
    EXPECT_EQ(world.column("SELECT 1 FROM Outbox WHERE BODY LIKE '%Marea Alta%'").size(), 2u)
        << "the platform's staff hears of it";

    world.run("UPDATE Businesses SET APPROVED='T' WHERE BUSINESS_NAME='Marea Alta'");
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.touch("img_search");
    ana.wait_for_screen(screens::search);
    ana.type("textfield_search_item_or_store", "marea");
    ana.key("enter");
    ana.wait_for("Marea Alta");
    ana.touch("Marea Alta");
    ana.wait_for_screen(screens::home);
    ana.picture("business_found");
}

TEST_F(BusinessForm, KeepsPlanAndApprovalOfAStoreThatStaysTheSame) {
    const auto edit = [&] { open("My Businesses", "Businesses", "Horno Azul"); };
    const std::string orders = world.value("SELECT COUNT(*) FROM Orders");
    edit();
    EXPECT_EQ(chosen("BUSINESS_CATEGORY_CODE1"), "Panadería y pizza");
    celia.picture("business_edited");
    type("PHONE", "984 555");
    celia.touch("img_save_edit_business");
    celia.wait_for("Phone Number must contain at least 10 digits.");
    celia.touch("OK");
    type("PHONE", "984 555 5555");
    celia.touch("img_save_edit_business");
    celia.wait_for_screen(screens::business);
    // Both letters stay T and no order is added, since a new phone number changes neither the kind
    // of store nor its plan.
    EXPECT_EQ(business("PHONE||APPROVED||PLAN_ON||BUSINESS_ITEM_GROUPS", "Horno Azul"),
              "+529845555555TT[Panadería][Pizzas y bebidas]");
    EXPECT_EQ(world.value("SELECT COUNT(*) FROM Orders"), orders);

    edit();
    pick("BUSINESS_TYPE_CODE1", "Salud");
    EXPECT_EQ(chosen("BUSINESS_CATEGORY_CODE1") + chosen("PLAN_NAME"), "Select ...Select ...");
    celia.touch("img_save_edit_business");
    celia.wait_for("You must select a business category to create a new business!");
    celia.touch("OK");
    pick("BUSINESS_CATEGORY_CODE1", "Óptica");
    pick("PLAN_NAME", "Tienda 12%");
    celia.touch("img_save_edit_business");
    celia.wait_for_screen(screens::business);
    // F for the approval, T for the plan: the change of kind sends the store back to the staff but
    // doesn't switch its plan off.
    EXPECT_EQ(business("BUSINESS_CATEGORY_CODE1||APPROVED||PLAN_ON", "Horno Azul"), "opticsFT")
        << "the staff looks at another kind of store again";
    celia.wait_for("We are checking your business.");
    celia.touch("OK");
    world.run("UPDATE Businesses SET APPROVED='F' WHERE ID=2");
    celia.open_screen(screens::business);
    celia.pass(2);
    celia.touch("Run your Business");
    celia.pass(2);
    EXPECT_FALSE(celia.sees("No Active Businesses")) << "she has orders in hand";

    edit();
    // The store gets another owner while the form is open. The save must not go through for Celia,
    // who sees the error.
    world.run("UPDATE Businesses SET OWNER_ID=1 WHERE ID=1");
    celia.touch("img_save_edit_business");
    celia.wait_for("There was an error trying to update the information!");
}

// The plan has run out: nothing is sold, but whoever looks for the business has to reach it.
TEST_F(BusinessForm, CorrectsABusinessThatRestsWithoutAPlan) {
    // The subquery finds the owner through the store, so that all her businesses run out, the
    // advertisement below included.
    world.run(
        "UPDATE Businesses SET PLAN_COVERAGE_EXPIRES_YYYY_MM_DD='2020_01_31' WHERE OWNER_ID="
        "(SELECT OWNER_ID FROM Businesses WHERE BUSINESS_NAME='Horno Azul')");
    const struct {
        const char *option, *form, *name, *icon;
    } editors[] = {{"My Businesses", "Businesses", "Horno Azul", "img_save_edit_business"},
                   {"My Advertisements", "Businesses_Advertisement", "Clases de pan con Celia",
                    "img_save_edit_business2"}};
    for (const auto& [option, form, name, icon] : editors) {
        SCOPED_TRACE(form);
        open(option, form, name);
        EXPECT_EQ(chosen("PLAN_NAME"), "Select ...");
        type("PHONE", "984 555 5555");
        celia.touch(icon);
        celia.wait_for_screen(screens::business);
        EXPECT_EQ(business("PHONE", name), "+529845555555");
    }
}

TEST_F(BusinessForm, RenamesAGroupAlsoWhereItsItemsAreSold) {
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.touch("Horno Azul");
    ana.wait_for("Panadería");
    const auto rename = [&](const std::string& groups) {
        open("My Businesses", "Businesses", "Horno Azul");
        type("BUSINESS_ITEM_GROUPS", groups);
        celia.lose_answers(save);  // it is done once, and a second save changes nothing more
        celia.touch("img_save_edit_business");
        celia.wait_for("There was an error trying to update the information!");
        celia.touch("OK");
        celia.touch("img_save_edit_business");
        celia.wait_for_screen(screens::business);
        celia.pass(1);
    };
    const auto groups = [&] {
        return world.value(
            "SELECT group_concat(G) FROM (SELECT BUSINESS_ITEM_GROUP||' '||COUNT(*) AS G FROM Store_Items "
            "WHERE BUSINESS_ID=1 GROUP BY BUSINESS_ITEM_GROUP)");
    };
    const std::string before = groups();
    rename("[Pan del día][Pizzas y bebidas][Postres]");
    // Keeps everything from the first blank on, which follows the one-word name Panadería. Just
    // that name may change: the counts and the other group stay, and Postres, without items,
    // doesn't appear.
    EXPECT_EQ(groups(), "Pan del día" + before.substr(before.find(' ')));
    ana.touch("Concha de vainilla");
    ana.wait_for_screen(screens::item);
    ana.key("back");
    ana.key("back");
    ana.touch("Horno Azul");
    ana.wait_for("Pan del día");
    EXPECT_FALSE(ana.sees("Panadería"));

    // A group is dropped here, not renamed. Its items keep it, and the owner is told which name is
    // left over.
    rename("[Pizzas y bebidas]");
    celia.wait_for("These groups are no longer in your list, but still have items: Pan del día");
    celia.picture("business_left_groups");
}

TEST_F(BusinessForm, OffersThePlansOfThePlaceThatItShows) {
    world.run(
        "INSERT INTO Plans (KIND,GEOFENCE,PLAN_NAME,COMMISSION_TYPE) VALUES ('advertisement','Costa Sur','Ad "
        "South','')");
    add_advertisement();
    EXPECT_TRUE(celia.sees("Advertise your Business"));
    celia.picture("advertisement_new");
    pick("BUSINESS_TYPE_CODE1", "Comida");
    type("LATITUDE", "12.559161");
    touch("button" + part + "PLAN_NAME");
    celia.wait_for("To see the plans for your business, select its location on the map.");
    celia.picture("business_nowhere");
    celia.touch("OK");
    celia.key("back");
    type("LATITUDE", "20.40");
    type("LONGITUDE", "-87.30");
    describe("Playa Sur", "Ad South");
    // The plan was picked for the southern point. Moving the business afterwards has to drop it,
    // so the save asks for a plan again.
    type("LONGITUDE", "-87.08");
    type("LATITUDE", "20.64");
    celia.touch("img_save_edit_business2");
    celia.wait_for("You must select a business plan to create a new business!");
    celia.touch("OK");

    // Without a network the map page can't load. Accepting it must leave the two typed numbers
    // alone, here read as one text, 20.64 followed by -87.08.
    celia.cut_network(true);
    touch("button" + part + "MAP_NO_DB");
    celia.picture("business_map_waits");
    celia.touch("img_Accept_Map");
    EXPECT_EQ(typed("LATITUDE") + typed("LONGITUDE"), "20.64-87.08") << "the page has told no point";
    celia.cut_network(false);
    open_map();
    celia.key("back");
    EXPECT_EQ(celia.screen(), screens::advertisement_form) << "only the map closes";
    EXPECT_FALSE(celia.shows("webview_business_map"));

    touch("button" + part + "PLAN_NAME");
    celia.wait_for("Anuncio Mensual");
    EXPECT_FALSE(celia.sees("Ad South"));
    celia.picture("advertisement_plans");
    celia.touch("Anuncio Mensual");
    celia.scroll_to("Advertisement for the Business");
    celia.picture("advertisement_filled");
    celia.touch("img_save_edit_business2");
    celia.wait_for_screen(screens::business);
    celia.wait_for("Promotional Period:");
    // T marks an advertisement, then come the latitude, the plan, T for PLAN_ON, T for
    // HAD_GRACE_PERIOD and the area that belongs to the point.
    EXPECT_EQ(business("ONLY_ADVERTISEMENT||LATITUDE||PLAN_NAME||PLAN_ON||HAD_GRACE_PERIOD||GEOFENCE_REG",
                       "Playa Sur"),
              "T20.64Anuncio MensualTTZona Caribe");
}

TEST_F(BusinessForm, KeepsAStoreWhereCustomersFindIt) {
    const auto save_at = [&](const std::string& typed) {
        type("LATITUDE", typed);
        celia.touch("img_save_edit_business");
    };
    open("My Businesses", "Businesses", "Horno Azul");
    // Nothing, words, a lost decimal point, degrees and minutes, two points, a hyphen inside, a
    // number beyond 90 degrees south, and a proper latitude on the wrong side of the equator. All
    // get the same message, and the form stays open for the next.
    for (const char* nowhere :
         {"", "Calle Laurel", "206455", "20°38'", "20.38.43", "20-38", "-90.1", "-20.64"}) {
        SCOPED_TRACE(nowhere);
        save_at(nowhere);
        celia.wait_for("Business Location");
        celia.touch("OK");
    }
    // A decimal comma is accepted, but a point is stored.
    save_at("20,6400");
    celia.wait_for_screen(screens::business);
    EXPECT_EQ(business("LATITUDE", "Horno Azul"), "20.6400");
}

// Each way out of a new business, and whether it leaves one: nothing else is ever deleted.
TEST_F(BusinessForm, DeletesOnlyWhatIsGivenUp) {
    // Stands for a store that the same owner, number 3, has begun elsewhere. It is counted in
    // before and must outlive all that follows.
    world.run("INSERT INTO Businesses (OWNER_ID, BUSINESS_NAME) VALUES (3, 'on another phone')");
    const std::string before = world.value("SELECT COUNT(*) FROM Businesses");
    // Back comes last because it leaves its row behind: the count in before is taken once, and a
    // later round would be off by one.
    for (const std::string way : {"CANCELA_UPDATE_NO_DB", "img_cancel_edit_business2", "back"}) {
        SCOPED_TRACE(way);
        add_advertisement();
        if (way == "back")
            celia.key("back");
        else if (way == "CANCELA_UPDATE_NO_DB")
            touch("button" + part + way);
        else
            celia.touch(way);
        celia.wait_for_screen(screens::business);
        celia.pass(1);
        EXPECT_EQ(world.value("SELECT COUNT(*)-" + before + " FROM Businesses"), way == "back" ? "1" : "0");
    }

    // He was told that it is not saved, and gives it up.
    add_advertisement();
    describe("Lost", "Anuncio Mensual");
    open_map();
    celia.touch("img_Accept_Map");
    // The save may have reached the database although its answer is lost. Giving up now asks for a
    // Yes and must also remove a row that is already saved.
    celia.lose_answers(save);
    celia.touch("img_save_edit_business2");
    celia.wait_for("There was an error trying to update the information!");
    celia.touch("OK");
    celia.touch("img_cancel_edit_business2");
    celia.touch("Yes");
    celia.wait_for_screen(screens::business);
    celia.pass(1);
    EXPECT_EQ(business("ID", "Lost"), "");
}

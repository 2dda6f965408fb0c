// From a store's item to a cart that holds what the customer wants, at the price that is true.
#include <gtest/gtest.h>

#include "server/pictures.h"
#include "tests/phone.h"

using namespace tests;

// Leads a customer from a store's list over an item's page to the cart, and checks that options,
// amounts and prices agree on the way. open_item expects the list of stores on the screen, and
// customer gives a phone that already has a login and an address. SQL in the middle of a test
// plays the store that changes its menu or closes, which the phone learns when it next asks the
// server. The cart is kept on the phone, so it survives a new Phone on the same folder.
static const char *chosen_address =
                      "Calle Laurel 291, Agua Clara\xFA"
                      "20.6455\xFA"
                      "-87.0795",
                  *address_file = "$D_Current_Location.txt";

// Waits before it touches, because stores and items come from the server, and scrolls because the
// item may lie below the screen's edge.
static void open_item(Phone& phone, const std::string& item) {
    phone.wait_for("Horno Azul");
    phone.touch("Horno Azul");
    phone.wait_for("Concha de vainilla");
    phone.scroll_to(item);
    phone.touch(item);
    phone.wait_for_screen(screens::item);
}

static Phone customer(World& world, PhoneOptions options = {}) {
    Phone ana(world, options);
    ana.sign_in("ana@demo.test");
    // Without an address the Add button would lead to the choice of one. The text is place,
    // latitude and longitude with the byte FA in between. Its literal is split after each \xFA,
    // because a hex escape would otherwise swallow the digits that follow.
    ana.keep(address_file, chosen_address);
    return ana;
}

static std::string price(Phone& phone) { return phone.text("label_price_to_add"); }

TEST(Cart, TakesAnItemAsItWasChosenAndLetsItBeChanged) {
    World world;
    server::draw_demo_pictures(world.folder() + "/users_image");
    Phone ana = customer(world);
    open_item(ana, "Pizza Margarita");
    EXPECT_EQ(price(ana), "$118");
    EXPECT_FALSE(ana.shows("img_shopping_cart_remove"));
    ana.pass(1);
    ana.picture("item");
    ana.touch("Grande");
    ana.touch("Doble queso");
    // The pizza costs 118, the large size adds 40 and the double cheese 20, which makes 178. Two
    // of them are 356.
    EXPECT_EQ(price(ana), "$178");
    ana.touch_twice("Aceitunas");
    ana.touch("radio_Resp_2_1");
    EXPECT_EQ(price(ana), "$178") << "two touches change nothing, and one of many stays chosen";
    ana.touch("img_add_one_more");
    EXPECT_EQ(price(ana), "$356");
    EXPECT_EQ(ana.text("label_amount_to_add"), "Add 2");
    ana.picture("item_chosen");
    ana.touch("button_add_item");
    EXPECT_EQ(ana.screen(), screens::cart);
    EXPECT_EQ(ana.text("label_PriceItems2"), "$356");
    ana.picture("cart");
    // The cart shows the chosen options of an item in turns, so each wait brings up the next one.
    ana.pass(2.5);
    EXPECT_TRUE(ana.sees("( Grande )"));
    ana.pass(2.5);
    EXPECT_TRUE(ana.sees("( Doble queso )"));
    ana.picture("cart_summary");

    ana.touch("Pizza Margarita");
    EXPECT_EQ(price(ana), "$356");
    ana.touch("img_remove_one");
    ana.key("back");
    // The page works on a copy of the cart's entry: going from two to one counts only once the
    // button is touched.
    EXPECT_EQ(ana.text("label_PriceItems2"), "$356") << "left without adding";
    ana.touch("Pizza Margarita");
    ana.touch("img_remove_one");
    ana.touch("button_add_item");
    EXPECT_EQ(ana.text("label_PriceItems2"), "$178");

    ana.touch("button_add_more_items");
    EXPECT_EQ(ana.screen(), screens::home);
    ana.scroll_to("Limonada");
    ana.touch("Limonada");
    ana.key("back");
    EXPECT_EQ(ana.screen(), screens::home) << "back to where it came from";
    ana.touch("Limonada");
    ana.touch("button_add_item");
    EXPECT_EQ(ana.text("label_nItems"), "2");
    ana.picture("cart_two");

    // Starts the app again on the same files: the login and both items have to be there without
    // any help.
    ana = Phone(world, {.folder = ana.folder()});
    ana.wait_for("Horno Azul");
    ana.touch("button_basket");
    for (const char* item : {"Limonada", "Pizza Margarita"}) {
        // Checked before each removal, so the second round also proves that the cart stays open
        // while one item is left.
        EXPECT_EQ(ana.screen(), screens::cart);
        ana.touch(item);
        ana.touch("img_shopping_cart_remove");
    }
    EXPECT_EQ(ana.screen(), screens::home) << "an empty cart never stays";
    EXPECT_FALSE(ana.shows("button_basket"));
}

// A guest chooses a size, touches "Add", and comes back to the item as Eva.
static void sign_in_to_add_large_one(Phone& phone) {
    phone.touch("Grande");
    phone.touch("button_add_item");
    phone.touch("Continue");
    phone.wait_for_screen(screens::sign_in);
    phone.type("textfield_email_address", "eva@demo.test");
    phone.type("textfield_password", "demo1234");
    phone.touch("LOGIN");
    phone.wait_for_screen(screens::item);
}

// Meets the reasons one after another: no login, no address, too few options, no room on the
// phone, a closed store, a lost request. Each time the page has to stay, with what was chosen,
// until the reason is gone.
TEST(Cart, TellsWhyAnItemIsNotAdded) {
    World world;
    Phone phone(world);
    phone.wait_for_screen(screens::welcome);
    phone.touch("Continue as Guest");
    open_item(phone, "Pizza Margarita");
    phone.touch("button_add_item");
    EXPECT_TRUE(phone.sees("You need to sign in to continue"));
    phone.touch("Cancel");
    EXPECT_EQ(phone.screen(), screens::item);
    sign_in_to_add_large_one(phone);
    EXPECT_EQ(price(phone), "$158") << "it waited for its customer";
    phone.key("back");
    phone.wait_for_screen(screens::home);

    phone = Phone(world);
    phone.sign_in("ana@demo.test");
    open_item(phone, "Pizza Margarita");
    phone.touch("Grande");
    phone.touch("button_add_item");
    EXPECT_TRUE(phone.sees("Current Address Required"));
    phone.touch("Continue");
    phone.wait_for_screen(screens::choose_place);
    // Writes the address as if it had been chosen, so that the screen for it can simply be
    // cancelled.
    phone.keep(address_file, chosen_address);
    phone.touch("button_cancel_select_address");
    EXPECT_EQ(phone.screen(), screens::item);
    EXPECT_EQ(price(phone), "$158") << "what was chosen before stays";
    phone.key("back");
    // Changed while the item's page is closed; opening it again below brings the new rule, which
    // wants two options.
    world.run("UPDATE Store_Items SET OPTIONS_FORMULATION='[Base|Elige 2 opciones|Salsa|Crema]' WHERE ID=5");
    phone.key("back");
    open_item(phone, "Pizza Margarita");
    phone.touch("Salsa");
    phone.touch("button_add_item");
    EXPECT_TRUE(phone.sees("requires 2 options but you selected 1"));
    phone.picture("item_rule");
    phone.touch("OK");
    phone.touch("Crema");
    phone.fill_up();
    phone.touch("button_add_item");
    EXPECT_TRUE(phone.sees("Your phone is full"));
    phone.picture("item_no_room");
    phone.fill_up(false);
    phone.touch("OK");
    EXPECT_EQ(phone.screen(), screens::item);

    world.run("UPDATE Businesses SET CURRENT_STATE='F' WHERE ID=1");
    phone.key("back");
    phone.key("back");
    open_item(phone, "Baguette");
    phone.hold_answers("CURRENT_STATE");
    phone.touch("button_add_item");
    phone.picture("item_asks_store");
    phone.let_answers();
    phone.wait_for("This business is closed");
    phone.touch("OK");
    // The refusal came from the server after the touch, so this makes sure that nothing was put
    // into the cart before the answer.
    EXPECT_EQ(phone.kept("$D_Full_Cart"), "");

    // It opens while its customer is on the page.
    world.run("UPDATE Businesses SET CURRENT_STATE='T' WHERE ID=1");
    // The question about the store's state is lost this time. Trying again has to finish the
    // adding, without another touch on the button.
    phone.lose_requests("CURRENT_STATE");
    phone.touch("button_add_item");
    phone.wait_for("Network Error");
    phone.touch("Try again");
    phone.wait_for_screen(screens::cart);
}

// The phone still has the documents of the one whose login has ended. They go, and the guest's choice stays.
TEST(Cart, KeepsAGuestsChoiceOnAPhoneThatSomebodyElseHasUsed) {
    World world;
    std::string folder;
    {
        Phone ana = customer(world);
        folder = ana.folder();
    }
    // Ends the login that is kept in the folder, so the phone starts at the sign-in screen while
    // Ana's documents are still there.
    world.run("UPDATE Users SET PASSWORD='changed elsewhere' WHERE EMAIL='ana@demo.test'");
    Phone phone(world, {.folder = folder});
    phone.wait_for_screen(screens::sign_in);
    phone.touch("OK");
    phone.touch("button_cancel_login");
    phone.touch("Continue as Guest");
    open_item(phone, "Pizza Margarita");
    sign_in_to_add_large_one(phone);
    EXPECT_EQ(price(phone), "$158");
}

TEST(Cart, AsksBeforeAnotherBusinessReplacesIt) {
    World world;
    // Opens all the stores, so that a closed one can't be the reason why the second item isn't
    // added.
    world.run("UPDATE Businesses SET CURRENT_STATE='T'");
    Phone ana = customer(world);
    open_item(ana, "Baguette");
    ana.touch("button_add_item");
    ana.key("back");
    ana.key("back");
    ana.touch("Botica Prado");
    ana.wait_for("Curitas");
    ana.touch("Curitas");
    ana.touch("button_add_item");
    EXPECT_TRUE(ana.sees("Horno Azul"));
    ana.picture("cart_replace");
    ana.touch("Cancel");
    EXPECT_EQ(ana.screen(), screens::item);
    ana.touch("button_add_item");
    ana.touch("Start a new cart");
    EXPECT_EQ(ana.screen(), screens::cart);
    EXPECT_TRUE(ana.sees("Botica Prado"));
    // Just the plasters are left; the bread of the first store is gone from the sum.
    EXPECT_EQ(ana.text("label_PriceItems2"), "$25");
}

// The translation comes after the customer has chosen, or when another item shows.
TEST(Cart, KeepsTheChoiceWhenTheTranslationComesLate) {
    World world;
    world.run(
        "UPDATE Store_Items SET OPTIONS_FORMULATION='[Hola|Elige hasta 3|*Gracias +5|Ya llegué +7]' WHERE "
        "ID=1");
    Phone ana = customer(world);
    ana.touch("Horno Azul");
    ana.wait_for("Concha de vainilla");
    ana.hold_answers("translate");
    ana.touch("Concha de vainilla");
    ana.touch("img_Resp_1_1_1");
    ana.touch("img_Resp_1_1_1");
    ana.touch("img_Resp_1_1_0");
    ana.touch("Ya llegué");
    // Two touches on plus and one on minus leave one Gracias for 5, and Ya llegué adds 7. With the
    // item's own 32 that makes 44.
    EXPECT_EQ(price(ana), "$44");
    ana.let_answers("translate");
    ana.wait_for("Thank you");
    ana.picture("item_translated");
    EXPECT_EQ(price(ana), "$44");
    EXPECT_EQ(ana.text("label_Resp_1_1_a"), "1");
    // Takes off the option that was chosen under its Spanish name, so the choice has to belong to
    // the option and not to its text. The cart then lists the other one alone.
    ana.touch("I have arrived");
    ana.touch("button_add_item");
    ana.pass(2.5);
    EXPECT_TRUE(ana.sees("Hello: ( Thank you )"));
}

TEST(Cart, TakesOverWhatTheStoreHasChanged) {
    World world;
    Phone ana = customer(world);
    open_item(ana, "Pizza Margarita");
    ana.touch("Doble queso");
    ana.touch("button_add_item");
    for (const char* item : {"Baguette", "Limonada"}) {
        ana.touch("button_add_more_items");
        ana.scroll_to(item);
        ana.touch(item);
        ana.touch("button_add_item");
    }
    // Pizza with cheese 138, baguette 38 and lemonade 26.
    EXPECT_EQ(ana.text("label_PriceItems2"), "$202");
    ana.key("back");
    world.run(
        "UPDATE Store_Items SET OPTIONS_FORMULATION=replace(OPTIONS_FORMULATION,'queso +20','queso +25') "
        "WHERE ID=5;"
        "UPDATE Store_Items SET STATUS='F' WHERE TITLE='Baguette'");
    // Without a connection the cart can't learn of the changes, so it opens with the prices it has
    // and reports nothing.
    ana.cut_network(true);
    ana.touch("button_basket");
    ana.pass(5);
    EXPECT_EQ(ana.text("label_PriceItems2"), "$202");
    ana.key("back");
    ana.cut_network(false);
    ana.touch("button_basket");
    ana.wait_for("Your cart has changed");
    EXPECT_TRUE(ana.sees("Pizza Margarita: the price is now $143"));
    EXPECT_TRUE(ana.sees("Baguette: not available any more"));
    ana.picture("cart_changed");
    ana.touch("OK");
    // The pizza now costs 143 and the baguette has left the cart: 143 and 26 make 169.
    EXPECT_EQ(ana.text("label_PriceItems2"), "$169");
    ana.pass(2.5);
    EXPECT_TRUE(ana.sees("( Mediana )"));

    // The double cheese no longer exists. The pizza isn't sold without it unasked but leaves the
    // cart, and the lemonade's 26 remain.
    world.run("UPDATE Store_Items SET OPTIONS_FORMULATION='[Tamaño|Choose 1|~Mediana]' WHERE ID=5");
    ana.key("back");
    ana.touch("button_basket");
    ana.wait_for("Pizza Margarita: not available with these options any more");
    ana.touch("OK");
    EXPECT_EQ(ana.text("label_PriceItems2"), "$26");
}

TEST(Cart, ShowsLongTextsAndManyOptionsOnASmallPhone) {
    World world;
    // The recursive query counts from 1 to 55 and builds as many options, from Extra 1 for 1 to
    // Extra 55 for 55, behind a title, a description and a size that are all too long for one
    // line.
    world.run(
        "UPDATE Store_Items SET PRICE_WITHOUT_TAX='12345.5',"
        "TITLE='Pizza familiar de la casa con todo lo que hay en la cocina y borde relleno de queso',"
        "DESCRIPTION='Tomate, mozzarella y albahaca, con masa de fermentación lenta, aceite de oliva y sal "
        "de mar, '"
        "||'horneada en leña y servida con una ensalada de la huerta' WHERE ID=5;"
        "WITH RECURSIVE N(I) AS (SELECT 1 UNION ALL SELECT I+1 FROM N WHERE I<55)"
        "UPDATE Store_Items SET OPTIONS_FORMULATION='[Tamaño|Choose 1|~Mediana|Grande para compartir entre "
        "toda la '"
        "||'familia y los amigos que vienen +1040.50|*Otra porción de lo mismo, por si alguien tiene hambre "
        "+100]"
        "[Extras|Choose up to 3'||(SELECT group_concat('|Extra '||I||' +'||I,'') FROM N)||']' WHERE ID=5");
    Phone ana = customer(world, {.width = 360, .height = 640});
    open_item(ana, "Pizza familiar");
    ana.picture("item_long");
    ana.scroll_to("Extra 55");
    ana.touch("Extra 55");
    ana.picture("item_long_end");
    // 12345.5 and the 55 of the last option, with a comma for the thousands and no zero added
    // after the 5.
    EXPECT_EQ(price(ana), "$12,400.5");
    ana.touch("button_add_item");
    ana.picture("cart_long");
    ana.pass(5);
    EXPECT_TRUE(ana.sees("Extras: ( Extra 55 )"));
    // The line with the options leads back to the item's page, just as its title does.
    ana.touch("Extras: ( Extra 55 )");
    ana.picture("item_long_again");
}

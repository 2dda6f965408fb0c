// A store's owner writes what it sells, and its customers find, choose and buy just that.
#include <gtest/gtest.h>

#include <fstream>

#include "tests/phone.h"

using namespace tests;

namespace {

// The phone finds a field by its kind, this shared part and its column. part has to come first,
// since the names after it are built from it. cancel and give_up are two separate ways out of the
// form, and saving tells lose_answers which request is meant.
const std::string part = "__auto_form_Store_Items_", title = "textfield" + part + "TITLE",
                  price = "textfield" + part + "PRICE_WITHOUT_TAX",
                  description = "textbox" + part + "DESCRIPTION",
                  options = "textbox" + part + "OPTIONS_FORMULATION",
                  group = "button" + part + "BUSINESS_ITEM_GROUP",
                  update = "button" + part + "UPDATE_DATA_NO_DB",
                  cancel = "button" + part + "CANCELA_UPDATE_NO_DB", give_up = "img_cancel_edit_item",
                  saving = "SET TITLE=";

// Each test starts with celia signed in, in a world of its own. The helpers go through the hub, as
// she would, while the checks mostly read the server's tables.
class ItemForm : public testing::Test {
  protected:
    ItemForm() : celia(world) { celia.sign_in("celia@demo.test"); }

    // Opens the hub first, so it can be called from whatever screen the last step ended on.
    void choose_store(const std::string& row, const std::string& store) {
        celia.open_screen(screens::business);
        celia.scroll_to(row);
        celia.touch(row);
        celia.wait_for(store);
        celia.touch(store);
    }
    void wait_for_form() {
        celia.wait_for_screen(screens::item_form);
        // The screen appears before its fields take input, so the title is what shows that the
        // form is ready.
        celia.wait_until([&] { return celia.can_use(title); }, "the form");
    }
    void add(const std::string& store = "Horno Azul") {
        choose_store("Add a Store Item", store);
        wait_for_form();
    }
    void edit(const std::string& item) {
        choose_store("My Store Items", "Horno Azul");
        celia.wait_for(item);
        celia.touch(item);
        wait_for_form();
        // A form that can be used need not hold the item yet. Without this wait a test might write
        // into it before the item's own values have arrived.
        celia.wait_until([&] { return celia.text(title) == item; }, "the item");
    }
    void write(const std::string& field, const std::string& text) {
        celia.scroll_to(field);
        celia.type(field, text);
    }
    // Lists the titles of the items that tests add, which get IDs above 15. One without a title
    // reads "new", and no match gives an empty text. The condition is pasted in as SQL, so "1"
    // lets every such item through.
    std::string items(const std::string& where) {
        return world.value(
            "SELECT group_concat(CASE TITLE WHEN '' THEN 'new' ELSE TITLE END) FROM Store_Items "
            "WHERE ID>15 AND " +
            where);
    }

    // Must be declared before the phone, which is built from it in the constructor.
    World world;
    Phone celia;
};

}  // namespace

TEST_F(ItemForm, SellsWhatItsOwnerWrites) {
    add();
    celia.picture("item_new");
    // Quotes, an apostrophe and a percent sign all mean something in SQL or in the texts around
    // it; the title has to reach the table and the customer unchanged.
    write(title, "Torta \"O'Hara\" 50%");
    celia.touch(group);
    celia.wait_for("Pizzas y bebidas");
    celia.picture("item_groups");
    celia.touch("Pizzas y bebidas");
    write(price, "112,50 MXN");
    write(description, "De piña & coco");
    write(options, "[Tamaño | Elige 1 | ~Chica | Grande +40]\n[Extras|Hasta 2|Nuez +12,5|Coco +5]");
    celia.picture("item_filled");
    celia.scroll_to(update);
    celia.picture("item_photos");
    // Touched twice, and yet the check below expects a single title: the second touch must not
    // make a second item.
    celia.touch_twice(update);
    celia.wait_for_screen(screens::business);
    EXPECT_EQ(items("BUSINESS_ID=1 AND STATUS='T' AND SAVED='T' AND PRICE_WITHOUT_TAX='112,50 MXN' AND "
                    "OPTIONS_FORMULATION LIKE '[Tamaño | Elige 1 | ~Chica |%'"),
              "Torta \"O'Hara\" 50%");
    EXPECT_EQ(world.column("SELECT 1 FROM Outbox WHERE BODY LIKE '%Torta%'").size(), 2u)
        << "the platform's staff hears of it";

    Phone ana(world);
    ana.sign_in("ana@demo.test");
    // Address, latitude and longitude, parted by the byte FA. The literal is cut after it because
    // a hex escape swallows every hex digit that follows: in one piece, the 20 of the latitude
    // would become part of the escape.
    ana.keep("$D_Current_Location.txt",
             "Calle Laurel 291, Agua Clara\xFA"
             "20.6455\xFA"
             "-87.0795");
    ana.wait_for("Horno Azul");
    ana.touch("Horno Azul");
    ana.wait_for("Concha de vainilla");
    ana.scroll_to("Torta \"O'Hara\" 50%");
    ana.picture("item_in_store");
    ana.touch("Torta \"O'Hara\" 50%");
    ana.wait_for_screen(screens::item);
    EXPECT_EQ(ana.text("label_price_to_add"), "$112.5");
    EXPECT_TRUE(ana.sees("Chica"));
    ana.touch("Grande");
    ana.touch("Nuez");
    // 112.50 for the item, 40 for "Grande" and 12.50 for "Nuez" make 165. The comma in "112,50"
    // and in "+12,5" has to be read as a decimal point.
    EXPECT_EQ(ana.text("label_price_to_add"), "$165");
    ana.picture("item_for_customer");
    ana.touch("button_add_item");
    ana.wait_for_screen(screens::cart);
    EXPECT_TRUE(ana.sees("Torta \"O'Hara\" 50%"));
    EXPECT_EQ(ana.text("label_PriceItems2"), "$165");
}

TEST_F(ItemForm, LeavesAloneWhatAnotherPhoneHasChanged) {
    edit("Baguette");
    // Comes after the form was loaded, so the phone still holds the old price and status. Saving
    // may send just what celia altered, or it would undo this change.
    world.run("UPDATE Store_Items SET PRICE_WITHOUT_TAX='45', STATUS='F' WHERE ID=3");
    write(description, "Crujiente");
    // The first save reaches the server without the phone learning of it. The second must still
    // send the new description alone, so price 45 and status F survive both.
    celia.lose_answers(saving);
    celia.touch("img_save_edit_item");
    celia.wait_for("There was an error trying to update the information!");
    celia.touch("OK");
    write(description, "Recién hecha");
    celia.touch("img_save_edit_item");
    celia.wait_for("Select Item");
    EXPECT_EQ(world.value("SELECT TITLE||PRICE_WITHOUT_TAX||STATUS||DESCRIPTION FROM Store_Items WHERE ID=3"),
              "Baguette45FRecién hecha");
}

TEST_F(ItemForm, GoesOnWithTheNextItem) {
    edit("Baguette");
    celia.scroll_to("checkbox" + part + "STATUS");
    celia.touch("checkbox" + part + "STATUS");
    celia.touch("img_save_edit_item");
    celia.wait_for("F - Your item is inactive");
    // After an edit the list of items lies over the form, so the screen is still the form's and
    // celia can pick the next item at once.
    EXPECT_EQ(celia.screen(), screens::item_form);
    EXPECT_EQ(world.value("SELECT STATUS FROM Store_Items WHERE ID=3"), "F");
    celia.picture("item_next");
    celia.touch("Focaccia de romero");
    // The form still holds the item before it until the new one arrives; writing sooner could
    // change the wrong one.
    celia.wait_until([&] { return celia.text(title) == "Focaccia de romero"; }, "the next item");
    write(title, "Focaccia");
    celia.scroll_to(update);
    celia.touch(update);
    celia.wait_for("Select Item");
    EXPECT_EQ(world.value("SELECT group_concat(TITLE) FROM Store_Items WHERE ID IN (2,3)"),
              "Focaccia,Baguette");
    celia.key("back");
    celia.wait_for_screen(screens::business);
}

TEST_F(ItemForm, AsksForWhatNoItemGoesWithout) {
    add("Botica Prado");
    // The form names one lack at a time, first the title, then the price, then the description,
    // and stays open with what was written. So the steps below have to fill the fields in that
    // order.
    const auto expect_refusal = [&](const std::string& text) {
        celia.touch("img_save_edit_item");
        celia.wait_for(text);
        celia.touch("OK");
    };
    expect_refusal("You must provide a title to create a new item!");
    write(title, "Gel");
    // Nothing, zero, less than zero and a word without a number are all taken as no price at all.
    for (const char* none : {"", "0.00", "-5", "free"}) {
        write(price, none);
        expect_refusal("You must set a price for this new item!");
    }
    // These hold a number but leave doubt about it: "1.250" could be 1250 or 1.25. The form quotes
    // the text back instead of choosing.
    for (const char* slip : {"25o", "1.250", "10 x 2"}) {
        write(price, slip);
        expect_refusal("\"" + std::string(slip) + "\": Please write the price like this: 1250 or 12.50");
    }
    write(price, "0.5");
    expect_refusal("You must provide a short description to create a new item!");
    write(description, "Frío");
    // The rule asks for three of two choices, and the item is saved nonetheless.
    write(options, "[Tamaño|Elige 3|Chico|Grande]");  // free text
    EXPECT_EQ(items("SAVED='T'"), "");
    celia.touch("img_save_edit_item");
    celia.wait_for_screen(screens::business);
    EXPECT_EQ(items("PRICE_WITHOUT_TAX='0.5' AND SAVED='T'"), "Gel");

    world.run("UPDATE Businesses SET BUSINESS_ITEM_GROUPS='' WHERE ID=2");
    add("Botica Prado");
    celia.touch(group);
    celia.wait_for("There are no item groups to select from. Edit your business and add some groups.");
    celia.picture("item_no_groups");
}

TEST_F(ItemForm, ListsTheGroupsOfItsStoreAsTheyStand) {
    // The doubled apostrophe is SQL for a single one. Of the six groups, the repeated "Zumos"
    // stays twice, the empty one is left out, the picture shows no text, and the path that climbs
    // out with ".." is listed as plain words.
    world.run(
        "UPDATE Businesses SET BUSINESS_ITEM_GROUPS='[Zumos][Ana''s][Zumos][][$R_Backgrounds/MyVehicles.png]"
        "[$R_../secret.png]' WHERE ID=1");
    add();
    celia.touch(group);
    celia.wait_for("Ana's");
    std::string listed;
    // Joined in brackets, so that one search checks the texts, their order and that nothing stands
    // between them.
    for (const std::string& text : celia.texts()) listed += "[" + text + "]";
    EXPECT_NE(listed.find("[Zumos][Ana's][Zumos][$R_../secret.png]"), std::string::npos) << listed;
    celia.picture("item_groups_odd");
    celia.touch("Ana's");
    EXPECT_EQ(celia.text(group), "Ana's");
}

// Nothing but the new item that is given up is ever deleted.
TEST_F(ItemForm, HasFourWaysOut) {
    // An item of the same store that this phone did not add; it has to outlast every way out.
    world.run("INSERT INTO Store_Items (BUSINESS_ID, TITLE) VALUES (1, 'on another phone')");
    struct Row {
        std::string way, left_of_new, leads_to;
    };
    // "back" must stay last: the new item it leaves behind would otherwise turn up in the checks
    // of the rows after it.
    const Row rows[] = {
        {cancel, "", "Select Item"}, {give_up, "", "Businesses"}, {"back", "new", "Businesses"}};
    // "back" is a key and not something on the screen, and the cancel button has to be scrolled
    // to.
    const auto leave_by = [&](const std::string& way) {
        if (way == "back") return celia.key("back");
        if (way == cancel) celia.scroll_to(way);
        celia.touch(way);
    };
    for (const Row& row : rows) {
        SCOPED_TRACE(row.way);
        // Finding "Baguette" again in the next round also shows that "Not this" was never saved.
        edit("Baguette");
        write(title, "Not this");
        celia.key("back");  // ends the typing
        leave_by(row.way);
        celia.touch("Yes");  // "Not this" is lost
        celia.wait_for(row.leads_to);
        // The form's own cancel button leads to the list of items, which has to be closed too
        // before the hub is reached.
        if (row.way == cancel) celia.touch("img__auto_form_cancel_button_");
        celia.wait_for_screen(screens::business);
        add();
        leave_by(row.way);
        celia.wait_for_screen(screens::business);
        celia.pass(1);
        EXPECT_EQ(items("1"), row.left_of_new.empty() ? "on another phone" : "on another phone,new");
    }
    EXPECT_EQ(world.value("SELECT COUNT(*) FROM Store_Items WHERE ID<=12 AND TITLE<>'Not this'"), "12");
    // Clears away the untitled item that "back" has left, so the last check sees just what
    // follows.
    world.run("DELETE FROM Store_Items WHERE TITLE=''");

    // He was told that it is not saved, and gives it up.
    add();
    write(title, "Lost");
    write(price, "5");
    write(description, "Lost");
    // The server has saved the item although the phone says otherwise. Giving it up must therefore
    // delete it there as well, and not just close the form.
    celia.lose_answers(saving);
    celia.touch("img_save_edit_item");
    celia.wait_for("There was an error trying to update the information!");
    celia.touch("OK");
    EXPECT_EQ(celia.text(title), "Lost");
    celia.touch(give_up);
    celia.touch("Yes");
    celia.wait_for_screen(screens::business);
    celia.pass(1);
    EXPECT_EQ(items("1"), "on another phone");
}

TEST_F(ItemForm, SendsAPhotoUntilTheServerHasIt) {
    const std::string photo = "img" + part + "ITEM_SMALL", name = "Store_Item_icon__3.jpg";
    // Reads the file as raw bytes; a file that isn't there gives an empty text.
    const auto on_server = [&] {
        std::ifstream file(world.folder() + "/users_image/" + name, std::ios::binary);
        return std::string(std::istreambuf_iterator<char>(file), {});
    };
    const std::string old = on_server();
    edit("Baguette");
    celia.scroll_to(photo);
    // The first attempt is lost, so the waiting sign has to stay and the server still has the old
    // photo. Nothing is touched afterwards: the phone has to send it again by itself.
    celia.lose_requests("Upload_dedazozeve");
    celia.touch(photo);
    celia.touch("Done");
    celia.pass(1);
    celia.picture("item_photo_on_its_way");
    EXPECT_TRUE(celia.shows(photo + "_wait"));
    EXPECT_TRUE(on_server() == old);
    celia.wait_until([&] { return !celia.shows(photo + "_wait"); }, "the photo to arrive");
    celia.picture("item_photo");
    EXPECT_FALSE(on_server() == old);
    EXPECT_TRUE(celia.kept("$T_" + name) == on_server());

    // Puts the old photo back, so that a change can come only from the second upload. The unnamed
    // stream closes at the end of this statement, which completes the file.
    std::ofstream(world.folder() + "/users_image/" + name, std::ios::binary) << old;
    celia.cut_network(true);
    celia.touch(photo);
    celia.touch("Done");
    // A new phone on the old one's folder stands for a restart. The photo that the cut network
    // held up has to be found there and sent without another touch.
    celia = Phone(world, {.folder = celia.folder()});
    celia.wait_until([&] { return on_server() != old; }, "the photo after a restart");
}

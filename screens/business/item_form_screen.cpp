// What a store sells, as its owner describes it: what it is, what it costs, and the options to choose from.
#include "app/platform/runtime.h"
#include "engine/letters.h"
#include "item_form_screen.sql.h"
#include "screens/business/records.h"
#include "screens/store/store_item.h"

namespace app::item_form_screen {

// Lets the owner of a store describe one thing it sells, in a form with texts, a group to choose,
// a price and photos. fields() says what the form asks for and which checks it makes, and create()
// connects it to its queries and to the ways out. Which item is edited, whether it is new and
// which groups its store has come from the shared `edited`, so open_editor() opens the form on
// that item. After a save the staff are told, and the user goes on according to whether the item
// was new.
static Form form;

static const Picker Business_Groups = {.name = "Business_Groups",
                                       .title = "Select Business Group",
                                       .rows = sql::item_groups,
                                       .lines = {{{"BUSINESS_GROUP"}}},
                                       .nothing = "There are no item groups to select from.",
                                       .note = {"Select the group where you want to set this Item.",
                                                "You can create as many groups you need per business."},
                                       .picture = "Backgrounds/Business_Plans.png"};

// Limits the list to the groups of the store whose item is being edited.
static Parameters of_store() { return {{"_parameter_Business_Groups_Query", edited.groups}}; }

// An empty answer means that nothing stands in the way of choosing a group. Otherwise the text
// tells the owner where groups are made, and that the item can be saved without one.
static std::string no_groups() {
    if (!edited.groups.empty()) return "";
    return _Word(
        "There are no item groups to select from. Edit your business and add some groups. You can "
        "save this product and edit it later to include it in a group.");
}

// ---- saving

static std::string slip_in_price(const std::string& typed) {
    // Digits are looked for after plain_figures(), so the check works on its result and not on the
    // characters as typed.
    const bool has_digits = engine::plain_figures(typed).find_first_of("0123456789") != std::string::npos;
    // An amount that can't be read counts as 1 here, so that it passes on to the check of how it
    // is written and gets the more helpful message. A readable 0 stops here, as does a text
    // without digits.
    if (!has_digits || written_amount(typed).value_or(1) <= 0)
        return _Word("You must set a price for this new item!");
    if (written_price(typed)) return "";
    // Quotes what was typed, so that the owner sees which text the advice is about.
    return captioned("\"" + typed + "\"", _Word("Please write the price like this: 1250 or 12.50"));
}

// Runs with the saved row after a new item and after a changed one alike; the messages are the
// same for both.
static void tell_of_item(const Row& saved) {
    const std::string title = saved["TITLE"];
    tell_staff({.system = _W_New_Item_Added,
                .phone = _Whatsapp_New_Item,
                .name = _W_New_Item_Added_T,
                .what = "producto",
                .details = "nombre producto " + title,
                .purpose = "Notify admin about business Item Added or Updated",
                .email = _Email_New_Item,
                .values = {{"NOMBRE", title}}});
}

// ---- the ways out
//
//                      a new item           one that was there
//   save               to the hub           to the store's items
//   "Cancel"           deleted, to the hub  to the store's items
//   control at the top deleted, to the hub  to the hub
//   back key           to the hub           to the hub

static void Item_After_Update_Form() { edited.is_new ? leave_editor() : edit_next_item(); }
// Doesn't look at edited.is_new: the control at the top makes this same call for a new item and
// for one that was there.
static void img_cancel_edit_item_ended_touch() { give_up(sql::discard_item); }
// For a new item "Cancel" does the same as the control at the top; for an older one it leads to
// the store's items instead of the hub.
static void Cancel_Update_Item() { edited.is_new ? img_cancel_edit_item_ended_touch() : edit_next_item(); }

// ---- the form

static std::vector<FormField> fields() {
    // `takes` copies BUSINESS_GROUP from the chosen row into the item's BUSINESS_ITEM_GROUP.
    // `among` and `obstacle` are functions, not values, because `edited` changes after the form
    // has been created.
    return {
        {.column = "TITLE", .caption = "Title", .needed = "You must provide a title to create a new item!"},
        {"BUSINESS_ITEM_GROUP",
         "Business Item Group",
         FieldKind::choice,
         {.list = &Business_Groups,
          .among = of_store,
          .takes = {{"BUSINESS_ITEM_GROUP", "BUSINESS_GROUP"}},
          .obstacle = no_groups}},
        {"STATUS", "Status [on sale]", FieldKind::mark},
        {"POSITION", "Position"},
        {.column = "PRICE_WITHOUT_TAX", .caption = "Price Without Tax", .slip = slip_in_price},
        {.column = "DESCRIPTION",
         .caption = "Description",
         .kind = FieldKind::lines,
         .needed = "You must provide a short description to create a new item!"},
        {.column = "OPTIONS_FORMULATION",
         .caption = "Options Formulation",
         .kind = FieldKind::lines,
         .note = "[Size|Choose 1|~Small|Large +40] [Extras|Choose up to 3|Olives +12|Cheese +20]"},
        {.column = "ITEM",
         .caption = "Photos",
         .kind = FieldKind::photos,
         .photos = {{"ITEM_LARGE", "Large Item Photo", "Store_Item_1", 480, 280},
                    {"ITEM_SMALL", "Small Item Photo", "Store_Item_icon", 125, 125}}}};
}

static void create() {
    // `leave`, `cancel` and `close` are separate ways out, since they don't treat a new item
    // alike. `after_save` answers the function that leads on instead of calling it.
    form.create({.name = "Store_Items",
                 .title = "Edit Store Item",
                 .save_icon = "save_edit_item",
                 .cancel_icon = "cancel_edit_item",
                 .fields = fields(),
                 .read = sql::item,
                 .save = sql::save_item,
                 .leave = leave_editor,
                 .cancel = Cancel_Update_Item,
                 .close = img_cancel_edit_item_ended_touch,
                 .on_saved = tell_of_item,
                 .after_save = [] { return Item_After_Update_Form; }});
}

// Passes both titles, one for adding and one for editing, because the same form serves both.
static void form40_Portrait_scene_beforeLoad() {
    Display_Ad_Campaign();
    open_editor(form, "Add a Store Item", "Edit Store Item");
}

// The back key uses leave_editor and not the discarding way out, so a new item isn't deleted by
// it.
static const Screen screen{
    {.number = 40, .create = create, .before_load = form40_Portrait_scene_beforeLoad, .back = leave_editor}};

}  // namespace app::item_form_screen

// A store as its owner describes it: where and what it is, how its orders are handed over, the groups of its
// items.
#include "app/platform/runtime.h"
#include "screens/business/business_form.h"
#include "screens/business/records.h"
#include "screens/store/store_item.h"
#include "store_form_screen.sql.h"

namespace app::store_form_screen {

// Describes a store's editor as data: a table of fields, the SQL to save them and two hooks go
// into one BusinessForm, which the screen creates once and opens before each load. This column
// name ties the parts together: the field, the tidy hook and the notice after a save all look the
// groups up by it.
static constexpr const char* groups = "BUSINESS_ITEM_GROUPS";

// Stands above form, which reads it while static objects are initialised from top to bottom. In
// the entries without member names the order counts: the empty braces hold the place of an unset
// member, so that the text after them lands in the right one.
static const std::vector<FormField> fields{
    {"PICKUP", "Pick-up Order", FieldKind::mark},
    {"DELIVERY", "Delivery by Platform", FieldKind::mark},
    {"DELIVERY_BY_OWN_BUSINESS", "Delivery by Business", FieldKind::mark},
    {groups,
     "Business Item Groups",
     FieldKind::lines,
     {},
     "Add the Submenus. Separated using []. Example: [Entradas][Ensaladas][Pastas]"},
    {.column = "BUSINESS",
     .caption = "Business Photos",
     .kind = FieldKind::photos,
     .note = "Touch square to add - edit photo",
     .photos = {{"BUSINESS_LARGE", "Large Business Photo", "business_main_banner", 480, 280},
                {"BUSINESS_SMALL", "Business Logo", "business_icon", 100, 100}}},
    {.column = "DOCUMENTS",
     .caption = "Photos of Docs Business",
     .kind = FieldKind::photos,
     .photos = {{"BUSINESS_FISCAL", "Tax Registry", "business_situacion_fiscal", 480, 615}}}};

// Their customers find them where they were: only the owner knows where they belong.
static void tell_left_groups(const Form& business, const Row& saved) {
    const std::string left = saved["LEFT_GROUPS"];
    // Both must hold: the saved row names left groups, and this edit touched the list. A save that
    // changes only a photo thus brings no notice about groups.
    if (left.empty() || !business.is_changed(groups)) return;
    tell_at_hub(saved["BUSINESS_NAME"],
                captioned(_Word("These groups are no longer in your list, but still have items"), left));
}

static BusinessForm form({
    .name = "Businesses",
    .title_of_new = "Add Business",
    .title = "Edit Business",
    .save_icon = "save_edit_business",
    .cancel_icon = "cancel_edit_business",
    .plans = "business",
    .types = sql::business_types,
    .fields = fields,
    .save = sql::save_business,
    .tidy = [](Form& business) { business.correct(groups, item_groups(business[groups])); },
    .on_saved = tell_left_groups,
});

static const Screen screen{{.number = 39,
                            .create = [] { form.create(); },
                            .before_load = [] { form.open(); },
                            .back = leave_editor}};

}  // namespace app::store_form_screen

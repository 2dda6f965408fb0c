// A business that only advertises, as its owner describes it.
#include "advertisement_form_screen.sql.h"
#include "app/platform/runtime.h"
#include "screens/business/business_form.h"
#include "screens/business/records.h"

namespace app::advertisement_form_screen {

static const std::vector<FormField> fields{
    {.column = "BUSINESS",
     .caption = "Business Icon",
     .kind = FieldKind::photos,
     .note = "Touch square to add - edit photo",
     .photos = {{"BUSINESS_SMALL", "Business Logo", "business_icon", 100, 100}}},
    {.column = "ADVERTISEMENT",
     .caption = "Advertisement for the Business",
     .kind = FieldKind::photos,
     .photos = {{"BUSINESS_ADVERTISEMENT", "Advertisement", "business_advertisement", 480, 615}}}};

static BusinessForm form({
    .name = "Businesses_Advertisement",
    .title_of_new = "Advertise your Business",
    .title = "Advertisement",
    .save_icon = "save_edit_business2",
    .cancel_icon = "cancel_edit_business2",
    .plans = "advertisement",
    .types = sql::advertisement_types,
    .fields = fields,
    .save = sql::save_advertisement,
});

static const Screen screen{{.number = 76,
                            .create = [] { form.create(); },
                            .before_load = [] { form.open(); },
                            .back = leave_editor}};

}  // namespace app::advertisement_form_screen

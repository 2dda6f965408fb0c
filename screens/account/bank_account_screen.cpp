// The user's bank account, which the wallet pays into. A page of the account hub.
#include "screens/account/bank_account_screen.h"

#include "app/platform/runtime.h"
#include "bank_account_screen.sql.h"

namespace app {
namespace bank_account_screen {

// One form serves the screen: create() sets it up, and each load opens it for the present user.
static Form form;

static void leave() { go_back(screens::account); }

// An empty result means that the field is in order. Blanks alone count as nothing typed, and all
// mandatory fields share this one message.
static std::string slip_in_needed(const std::string& typed) {
    if (!_Trim(typed).empty()) return "";
    return _Word(
        "Account Owner, Bank Name, Account Number, CLABE are mandatory. Please verify and try again");
}

// Each country has its own: an account is known by its CLABE, or by the bank's place and routing number.
static std::vector<FormField> fields() {
    // Makes a mandatory field by giving it the check above. The bank's location is built without
    // it and may stay empty.
    const auto needed = [](const char* column, const char* caption, FieldKind kind = FieldKind::text) {
        return FormField{.column = column, .caption = caption, .kind = kind, .slip = slip_in_needed};
    };
    const FormField owner = needed("BANKACCOUNTHOLDERNAME", "Account Owner", FieldKind::words),
                    bank = needed("BANKNAME", "Bank Name"),
                    account = needed("ACCOUNTNUMBER", "Account Number");
    // CLABE and routing number share the column BIC_SWIFT_CODE; the style decides the caption and
    // whether a location is asked for.
    if (_Banking_Form_Style == 0) return {owner, bank, account, needed("BIC_SWIFT_CODE", "CLABE")};
    return {owner, account, {"BANKLOCATION", "Bank Location"}, bank, needed("BIC_SWIFT_CODE", "Routing")};
}

static void create() {
    // Fields and save statement both follow _Banking_Form_Style and must agree, since the second
    // style has a location to store. Both are chosen when the scene is created, so a later change
    // of style needs a new scene.
    form.create({.name = "Bank_Profile",
                 .title = "Bank Data",
                 .save_icon = "save_edit_bank_data",
                 .cancel_icon = "cancel_edit_bank_data",
                 .fields = fields(),
                 .read = sql::bank_data,
                 .save = _Banking_Form_Style == 0 ? sql::save_bank_data : sql::save_located_bank_data,
                 .leave = leave,
                 .read_error = "There was an error retrieving your profile data, please check your internet "
                               "connection and try again",
                 .save_error = "There was an error updating your profile data, please check your internet "
                               "connection and try again"});
}

// The data is read at each load and not in create(), so that another user who signs in doesn't see
// the last one's account.
static const Screen screen{
    {.number = 130, .create = create, .before_load = [] { form.open(UserID); }, .back = leave}};

}  // namespace bank_account_screen

void Load_Bank_Data() { _Goto(screens::bank_account); }

}  // namespace app

// A seller finds the customer for whom he buys a ticket.
#include "app/platform/runtime.h"
#include "screens/wallet/ticket_purchase.h"
#include "sell_ticket_screen.sql.h"

namespace app::sell_ticket_screen {

static Response Resp_Get_Phone_or_Email_Results{"Resp_Get_Phone_or_Email_Results"};
static Object textfield_phone_or_email;
// Covers the button and the waiting picture together. It is filled in create(), which has to run
// before the first call.
static Wait wait_for_customer;

// Runs only on Yes. The buyer's ID and name are stored by then, so the raffles screen finds all
// three values set.
static void _Get_Phone_Email_Confirmation() {
    _Customer_Buying_a_ticket_Process = true;
    _Goto(screens::raffles);
}

static void confirm(const std::string& name) {
    ask(_Word("The customer name is: {name}.", {{"name", name}}) + "\n\n" +
            _Word(
                "You are going to be redirected to the list of raffles so you can select the ticket you are "
                "going to sell") +
            "\n\n" + _Word("Please confirm to continue."),
        {.yes = _Word("Yes"), .on_yes = _Get_Phone_Email_Confirmation, .no = _Word("No")});
}

static void _Get_Phone_or_Email_Results() {
    // Ends the waiting before any of the returns below, since after each of them the seller stays
    // here and needs the button again.
    wait_for_customer(false);
    if (Resp_Get_Phone_or_Email_Results.none())
        return _Msgbox("", _Word("We couldn`t locate that customer, please try again."));
    const Row customer = Resp_Get_Phone_or_Email_Results.DB_REC;
    // The ID arrives as text, so _Val turns it into a number for the comparison with UserID.
    if (_Val(customer["ID"]) == UserID) return _Msgbox("", _Word("You can`t sell tickets to yourself."));
    // Stored before the question is asked. After a No they stay set, but
    // _Customer_Buying_a_ticket_Process is still false.
    _Customer_Buying_a_ticket_ID = customer["ID"];
    _Customer_Buying_a_ticket_Full_Name = customer["FULL_NAME"];
    confirm(_Customer_Buying_a_ticket_Full_Name);
}

static void verify_customer() {
    constexpr double least = 8;
    const std::string who = _Get_Text(textfield_phone_or_email);
    // Counts characters of whatever kind: seven are refused here without asking the server, eight
    // go through.
    if (_Len(who) < least)
        return _Msgbox("", _Word("Phone Number or Email address must contain at least 8 digits."));
    const auto failed = [] {
        wait_for_customer(false);
        // A retry runs the whole check again and reads the field anew, so a text corrected in the
        // meantime counts.
        network_error(verify_customer);
    };
    wait_for_customer(true);
    _DB_Retrieve_Light(_Server_URL, sql::customer_by_email_or_phone, {{"p_or_e", who}},
                       Resp_Get_Phone_or_Email_Results, unless_left(_Get_Phone_or_Email_Results),
                       unless_left(failed));
}

static void create() {
    band_title(_Word("Sell Tickets"));
    page_intro(
        "sell_tickets", 72,
        _Word("Provide the Email address or phone number of the person you are going to sell the ticket to "
              "verify its identity."));
    textfield_phone_or_email = captioned_entry("phone_or_email", 248, _Word("Email or Phone Number"),
                                               engine::Typing::any, _Word("Email or Phone"));
    const Object verify = button("verify_customer", 316, _Word("Verify Customer"), verify_customer);
    wait_for_customer = {verify, band_wait("wait_for_customer")};
    picture("sell_tickets", look::center, 470, 200, 200, "No_Sorteos.png");
}

static void form79_Portrait_scene_beforeLoad() {
    // Coming back to this screen ends a sale that was confirmed earlier; only a new Yes starts one
    // again.
    _Customer_Buying_a_ticket_Process = false;
    wait_for_customer(false);
    _Text(textfield_phone_or_email, "");
    _Create_Floating_Tabbar(0);
}

static const Screen screen{
    {.number = 79, .create = create, .before_load = form79_Portrait_scene_beforeLoad, .active = [] {
         _Focus_Keyboard(textfield_phone_or_email);
     }}};

}  // namespace app::sell_ticket_screen

// Transfers: sends money from the wallet to another user, after a one-time code, or to the own bank account.
#include "app/platform/runtime.h"
#include "app/platform/sent_code.h"
#include "app/values/at_start.h"
#include "engine/clock.h"
#include "screens/wallet/payments.h"
#include "screens/wallet/wallet.h"
#include "transfer_screen.sql.h"

namespace app::transfer_screen {

static Response Resp_Verify_Email_Target{"Resp_Verify_Email_Target"};
static Response Resp_Verify_Bank_Data{"Resp_Verify_Bank_Data"};
static Response Resp_Whatsapp_Transfer_Bank{"Resp_Whatsapp_Transfer_Bank"},
    Resp_Email_Bank_Transfer{"Resp_Email_Bank_Transfer"};

static Object textfield_pin_gift_code, textfield_email_target, button_add_funds3,
    textfield_amount_to_transfer, button_transfer_funds, label_transfer_to_bank2,
    img_wait_for_transfer_update;
static Object code_box, textfield_transfer_code;
static Wait wait_for_transfer, wait_for_code_server;

// The transfer under way, fixed when the user is asked to confirm it.
static double amount, fee;
static double _Target_UserID;
static std::string _Target_Email;
static const OfUser recipient_of_user{_Target_Email};

// ---- what both kinds of transfer share

static void show_busy(bool busy) {
    wait_for_transfer(busy);
    _Enabled(button_transfer_funds, !busy);
}

static void stop_with(const std::string& title, const std::string& text) {
    show_busy(false);
    _Msgbox(title, text);
}

static void stop_without_answer() {
    show_busy(false);
    network_error();
}

// Answers to one that the user has left pay nothing, and unlock nothing that a later one has locked.
static Attempt transfer;

static void begin_transfer() {
    transfer.begin();
    show_busy(true);
}

static void read_balance(std::function<void()> next) {
    _Get_Wallet_Balance("label_current_ride_cash_balance", transfer.unless_over(std::move(next)),
                        transfer.unless_over(stop_without_answer));
}

static bool balance_is_short() { return _Cents(amount + fee) > _Cents(_Wallet_Current_Balance); }

// `go_on` looks whether the fee is still the one that was told: the question may have been open for hours.
static void ask_to_confirm(const std::string& question, std::function<void()> go_on) {
    ask(question, {.title = _Word("Confirm Transfer Fee"),
                   .yes = _Word("Yes"),
                   .on_yes =
                       [go_on] {
                           know_fees(show_busy, [go_on] {
                               show_busy(true);
                               go_on();
                           });
                       },
                   .no = _Word("No"),
                   .on_left = [] { show_busy(false); }});
}

// What was typed stays from visit to visit until the transfer is made or on its way, also if its user has
// left by then. If he has typed something else meanwhile, that stays.
static auto once_sent(std::initializer_list<Object> typed, void (*tell)(const PaymentEnd&)) {
    std::vector<std::pair<Object, std::string>> sent;
    for (const Object& field : typed) sent.emplace_back(field, field.text());
    return [sent, tell](const PaymentEnd& end) {
        for (const auto& [field, text] : sent)
            if (end.how != PaymentEnd::How::refused && field.text() == text) _Text(field, "");
        if (!visit_is_over()) tell(end);
    };
}

// ---- to another user: the booking

static void Transfer_to_User_Completed(const PaymentEnd& end) {
    // Once it is paid, or will be, the next transfer begins with a new visit.
    if (end.how == PaymentEnd::How::refused) show_busy(false);
    _Visible(img_wait_for_transfer_update, false);
    if (!end.is_done()) return tell_payment(end);
    tell_payment({.text = _Word("That amount has been successfully transfer to the recipient address.")});
}

static std::string this_transfer_to_user() {
    return "transfer of " + _Str(amount) + " to " + _Str(_Target_UserID);
}

static void book_transfer() {
    show_busy(true);
    pay({.booking = sql::transfer_to_user,
         .values = {{"GeoF", _Current_UserPay_Geofence},
                    {"uid", UserID},
                    {"tid", _Target_UserID},
                    {"tcam", amount},
                    {"fee", fee}},
         .about = this_transfer_to_user()},
        once_sent({textfield_pin_gift_code, textfield_email_target}, Transfer_to_User_Completed));
}

// ---- to another user: the one-time code

// Of the transfer under way. A few wrong tries end it, and so does its time.
struct TransferCode {
    std::string code;
    int tries = 5;
    double ends_at = 0;  // by engine::lasting_ms()

    bool is_right(const std::string& typed) {
        const bool is_valid = !code.empty() && tries-- > 0 && engine::lasting_ms() < ends_at;
        return is_valid && typed == code;
    }
};
static TransferCode transfer_code;
static TransferCode code_in_hand;  // the one before, while nobody knows whether the latest is on its way
static const OfUser code_of_user{transfer_code, code_in_hand};

static void close_code_box() {
    transfer_code = code_in_hand = {};
    _Text(textfield_transfer_code, "");
    _Visible(code_box, false);
    _Remove_Blocking_Background();
}

static void leave_code_box() {
    transfer.end();
    close_code_box();
    show_busy(false);
}

static void open_code_box() {
    _Text("label_transfer_code_sent",
          _Word("To send {amount} to {user}, enter the code that you have just received by {way}.",
                {{"amount", _Currency_Format(amount)},
                 {"user", _Target_Email},
                 {"way", _Word(_Wallet_OTP_Destination)}}));
    _Text(textfield_transfer_code, "");
    _Display_Blocking_Background(img_wait_for_transfer_update);
    _Visible(code_box, true);
    _To_Front(code_box);
    _Focus_Keyboard(textfield_transfer_code);
}

static void Wallet_Code_Sent(bool is_sent) {
    wait_for_code_server(false);
    const bool is_open = _Is_Visible(code_box);
    if (!is_sent) return is_open ? network_error() : stop_without_answer();
    code_in_hand = {};
    if (!is_open) return open_code_box();
    _Text(textfield_transfer_code, "");
    _Focus_Keyboard(textfield_transfer_code);
    _Flying_Box(_Word("A new code is on its way. The earlier one is no longer valid."));
}

static void send_new_code() {
    constexpr double ten_minutes_ms = 600'000;
    wait_for_code_server(true);
    if (code_in_hand.code.empty()) code_in_hand = transfer_code;
    transfer_code = {.code = _Random_Digits(6), .ends_at = engine::lasting_ms() + ten_minutes_ms};
    const auto goes_by = [](const char* way) { return _Instr(1, _Wallet_OTP_Destination, way) > 0; };
    const std::string phone = goes_by("SMS") ? _User_Phone : "";
    send_code(transfer_code.code,
              {.name = _User_Full_Name,
               .phone = phone,
               .email = goes_by("Email") || phone.empty() ? _User_Email : ""},
              transfer.unless_over(Wallet_Code_Sent));
}

static void button_check_transfer_code_onRelease() {
    const std::string typed = _Trim(_Get_Text(textfield_transfer_code));
    if (!transfer_code.is_right(typed) && !code_in_hand.is_right(typed))
        return _Msgbox("", _Word("This code is wrong or no longer valid. Please check it, or have a new one "
                                 "sent."));
    close_code_box();
    book_transfer();
}

// ---- to another user: the checks

static void refuse_own_account() {
    stop_with(_Word("Invalid destination username"),
              _Word("You cannot send money to yourself. Please check and try again."));
}

static void Verify_Email_Target() {
    if (Resp_Verify_Email_Target.failed()) return stop_without_answer();
    if (Resp_Verify_Email_Target.none())
        return stop_with("", _Word("The recipient's username does not exist. Please check and try again."));
    _Target_UserID = _Val(Resp_Verify_Email_Target["ID"]);
    if (_Target_UserID == UserID) return refuse_own_account();
    if (amount < _Min_Amount_Wallet_Transfer)
        return stop_with(
            "", _Word("The minimum transfer between wallets is {amount}. Please check and try again.",
                      {{"amount", _Currency_Format(_Min_Amount_Wallet_Transfer)}}));
    if (amount > _Max_Amount_Wallet_Transfer)
        return stop_with(
            "", _Word("The maximum transfer between wallets is {amount}. Please check and try again.",
                      {{"amount", _Currency_Format(_Max_Amount_Wallet_Transfer)}}));
    if (balance_is_short())
        return stop_with(_Word("Insufficient Funds"),
                         _Word("There is not enough available balance to complete this transfer. Please "
                               "check and try again."));
    const double sent_today = _Val(Resp_Verify_Email_Target["SENT_TODAY"]);
    if (_Cents(amount + sent_today) > _Cents(_Max_Amount_Wallet_Transfers_per_Day))
        return stop_with("", _Word("The maximum amount of transfers allowed per day is {amount}. This "
                                   "transfer is not allowed, please check and try again.",
                                   {{"amount", _Currency_Format(_Max_Amount_Wallet_Transfers_per_Day)}}));
    if (!can_begin_payment(this_transfer_to_user())) return show_busy(false);
    _Wallet_Transfer_OTP_Verification ? send_new_code() : book_transfer();
}

static void _Wallet_Transfer_Step2b() {
    _Target_UserID = 0;
    if (_Target_Email == _Lcase(_Trim(_User_Email))) return refuse_own_account();
    _DB_Retrieve_Light(_Server_URL, sql::recipient, {{"email", _Target_Email}, {"uid", UserID}},
                       Resp_Verify_Email_Target, transfer.unless_over(Verify_Email_Target), either_way);
}

static void _Wallet_Transfer_Step2a();

static void Receive_Transfer_to_User_Response() {
    fee == _Money(_Admin_Commission_Wallet_Transfer) ? _Wallet_Transfer_Step2b() : _Wallet_Transfer_Step2a();
}

static void _Wallet_Transfer_Step2a() {
    amount = amount_in(textfield_pin_gift_code);
    fee = _Money(_Admin_Commission_Wallet_Transfer);
    if (amount <= 0) return stop_with("", _Word("The amount must be greater than zero !"));
    _Target_Email = _Lcase(_Trim(_Get_Text(textfield_email_target)));
    _Text(textfield_email_target, _Target_Email);
    if (_Target_Email.empty())
        return stop_with("", _Word("The username of the user who will receive the transfer is missing"));
    ask_to_confirm(_Word("To proceed with this transfer you will be charged {amount}. Do you wish to proceed "
                         "with this transfer?",
                         {{"amount", _Currency_Format(amount + fee)}}),
                   Receive_Transfer_to_User_Response);
}

static void button_add_funds3_onRelease() {
    know_fees(show_busy, [] {
        if (!can_begin_payment("")) return;
        begin_transfer();
        read_balance(_Wallet_Transfer_Step2a);
    });
}

// ---- to the bank

// Phone and e-mail hear of it once the withdrawal is booked, however late that is, also after a restart.
static void tell_owner(double, const Row& payout) {
    if (!payout.has("SENT_TO_BANK")) return;
    const std::string sent = payout["SENT_TO_BANK"];
    _Send_Whatsapp(_W_Notification_Sound_Bank_Transfer, payout["PHONE"],
                   _W_Notification_Sound_Bank_Transfer_T, "Transferencia a Banco",
                   std::string("La transferencia por valor de") + " " + _Currency_Format(sent),
                   " fue enviada exitosamente", "", "", Resp_Whatsapp_Transfer_Bank);
    _Plain_Request("/Send_Email_Template",
                   {{"Email_Purpose", "Transferencia_a_Banco"},
                    {"Customer_Email", payout["EMAIL"]},
                    {"Param_Name1", "CODE"},
                    {"Param_Value1", sent}},
                   Resp_Email_Bank_Transfer);
}
static const AtStart hears_of_payouts{[] { on_booked(tell_owner); }};

static std::string days_to_complete() {
    return _Word("The transfer will be completed in {days} days.",
                 {{"days", _Str(_Bank_Transference_Delay_Days)}});
}

static void Bank_Transfer_Step2(const PaymentEnd& end) {
    show_busy(false);
    if (!end.is_done()) return tell_payment(end);
    tell_payment({.title = _Word("Transfer to Bank"),
                  .text = _Word("The transfer of {amount} was sent successfully.",
                                {{"amount", _Currency_Format(amount)}}) +
                          " " + days_to_complete()});
}

static std::string this_transfer_to_bank() { return "transfer of " + _Str(amount) + " to the bank"; }

static double fee_of_bank() {
    return amount * _Bank_Transference_Percentage_Charge + _Bank_Transference_Amount_Charge;
}

static void _Wallet_Transfer_Funds_Step2();

static void Receive_Transfer_Response() {
    if (fee != fee_of_bank()) return _Wallet_Transfer_Funds_Step2();
    pay({.booking = sql::transfer_to_bank,
         .values = {{"GeoF", _Current_UserPay_Geofence},
                    {"uid", UserID},
                    {"r", new_order_number()},
                    {"tcam", amount},
                    {"fee", _Money(fee)}},
         .about = this_transfer_to_bank()},
        once_sent({textfield_amount_to_transfer}, Bank_Transfer_Step2));
}

static void _Wallet_Transfer_Funds_Step2() {
    amount = amount_in(textfield_amount_to_transfer);
    fee = fee_of_bank();
    if (!can_begin_payment(this_transfer_to_bank())) return show_busy(false);
    if (balance_is_short())
        return stop_with(_Word("Not Enough Balance"),
                         _Word("You do not have enough balance to continue with this transfer. The amount of "
                               "the transfer including its cost is {amount}",
                               {{"amount", _Currency_Format(amount + fee)}}));
    if (amount <= 0 || amount < _Bank_Transference_Min_Amount)
        return stop_with(_Word("Too small transfer"),
                         _Word("The minimum transference must at least {amount}",
                               {{"amount", _Currency_Format(_Bank_Transference_Min_Amount)}}));
    ask_to_confirm(days_to_complete() + " " +
                       _Word("To proceed with this transfer you will be charged {amount}. Do you wish to "
                             "proceed with this transfer? [fee]",
                             {{"amount", _Currency_Format(fee)}}),
                   Receive_Transfer_Response);
}

static void Get_Response_Bank_Data() {
    go_for(screens::bank_account, [] { _Goto(screens::transfer); });
}

static bool bank_data_is_complete() {
    for (const char* column : {"BANKACCOUNTHOLDERNAME", "BANKNAME", "ACCOUNTNUMBER", "BIC_SWIFT_CODE"})
        if (_Trim(Resp_Verify_Bank_Data[column]).empty()) return false;
    return true;
}

static void _Wallet_Transfer_Funds_Step1A() {
    if (Resp_Verify_Bank_Data.failed()) return stop_without_answer();
    if (Resp_Verify_Bank_Data.found() && _Val(Resp_Verify_Bank_Data["OWNED"]) == 0)
        return stop_with("", _Word("Transfers are only available for business and vehicles owners, for more "
                                   "information contact us."));
    if (Resp_Verify_Bank_Data.found() && bank_data_is_complete())
        return read_balance(_Wallet_Transfer_Funds_Step2);
    show_busy(false);
    ask(_Word("The Bank Account data is missing. Please verify that data and try again."),
        {.yes = _Word("Verify Data"), .on_yes = Get_Response_Bank_Data});
}

static void button_transfer_funds_onRelease() {
    know_fees(show_busy, [] {
        if (!can_begin_payment("")) return;
        begin_transfer();
        _DB_Retrieve_Light(_Server_URL, sql::payout_account, {{"UID", UserID}}, Resp_Verify_Bank_Data,
                           transfer.unless_over(_Wallet_Transfer_Funds_Step1A), either_way);
    });
}

// ---- the screen

static void img_back_to_wallet_from_transfers_ended_touch() { _Goto(screens::wallet); }

static void back() {
    _Is_Visible(code_box) ? leave_code_box() : img_back_to_wallet_from_transfers_ended_touch();
}

static void create_code_box() {
    _Active_Display("transfer_code", 0, 0, look::width, look::height);
    code_box = _scene_globalScene;
    // As wide as all other questions.
    constexpr double top = 120, height = 404, width = 392, inner = width - 48;
    using engine::Align;
    card("transfer_code", look::center, top + height / 2, width, height);
    text("transfer_code", look::center, top + 40, inner, 28, _Word("Enter your Code"), look::heading,
         look::ink, Align::center);
    text("transfer_code_sent", look::center, top + 96, inner, 72, "", look::body, look::muted, Align::center);
    textfield_transfer_code = entry("transfer_code", look::center, top + 172, inner, engine::Typing::number);
    engine::set_hint(textfield_transfer_code, _Word("Code"));
    button("check_transfer_code", look::center, top + 240, inner, _Word("Continue"),
           button_check_transfer_code_onRelease);
    link("send_new_transfer_code", top + 302, _Word("Send a new code"), send_new_code);
    link("cancel_transfer_code", top + 354, _Word("Cancel"), leave_code_box);
    _Active_Display("main");
}

static void create() {
    band_head("back_to_wallet_from_transfers", _Word("Transferences"),
              img_back_to_wallet_from_transfers_ended_touch);
    img_wait_for_transfer_update = band_wait("wait_for_transfer_update");

    constexpr double height = look::height - look::header_height;
    _Active_Display("scroll_transfers", 0, look::header_height, look::width, height, true, false, look::width,
                    height);
    text("transfer_to_user", look::margin, page_top - look::header_height + 10, look::inner_width, 24,
         _Word("Amount to transfer to another user."), look::strong, look::ink);
    textfield_pin_gift_code =
        captioned_entry("pin_gift_code", 92, _Word("Amount to transfer"), engine::Typing::number);
    textfield_email_target =
        captioned_entry("email_target", 180, _Word("Recipient's email"), engine::Typing::email);
    button_add_funds3 = button("add_funds3", 248, _Word("Transfer to another user"),
                               button_add_funds3_onRelease, ButtonRole::form_end);

    text("transfer_to_bank", look::margin, 336, look::inner_width, 24, _Word("Transfer to your Bank Account"),
         look::strong, look::ink);
    textfield_amount_to_transfer = captioned_entry(
        "amount_to_transfer", 400, _Word("Amount to transfer to bank"), engine::Typing::number);
    button_transfer_funds = button("transfer_funds", 468, _Word("Transfer to Bank"),
                                   button_transfer_funds_onRelease, ButtonRole::form_end);
    label_transfer_to_bank2 =
        text("transfer_to_bank2", look::margin, 584, look::inner_width, 144, "", look::body, look::muted);
    _Active_Display("main");
    create_code_box();
    wait_for_transfer = {button_add_funds3, img_wait_for_transfer_update};
    wait_for_code_server = {code_box, img_wait_for_transfer_update};
}

static std::string bank_transfer_notice() {
    if (!App_Settings_Ready) return "";
    return _Word("Transfers take up to {days} days to complete.",
                 {{"days", _Str(_Bank_Transference_Delay_Days)}}) +
           "\n\n" +
           _Word("The minimum amount to transfer is {amount}.",
                 {{"amount", _Currency_Format(_Bank_Transference_Min_Amount)}}) +
           "\n\n" +
           _Word("The cost per transfer is {part}% plus a fixed value of {amount}",
                 {{"part", _Str(_Bank_Transference_Percentage_Charge * 100)},
                  {"amount", _Currency_Format(_Bank_Transference_Amount_Charge)}});
}

static void form75_Portrait_scene_beforeLoad() {
    use_settings_of_wallet();
    close_code_box();
    show_busy(false);
    _Text(label_transfer_to_bank2, bank_transfer_notice());
}

static const Screen screen{
    {.number = 75, .create = create, .before_load = form75_Portrait_scene_beforeLoad, .back = back}};

}  // namespace app::transfer_screen

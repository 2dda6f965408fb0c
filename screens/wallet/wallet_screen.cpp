// The wallet: its balance, where its money goes, and the methods with which the user pays. Another screen may
// have him choose one of them here.
#include "app/platform/runtime.h"
#include "screens/wallet/card_proof.h"
#include "screens/wallet/cards.h"
#include "screens/wallet/direct_debit_screen.h"
#include "screens/wallet/payments.h"
#include "screens/wallet/sos_plan.h"
#include "screens/wallet/wallet.h"
#include "wallet_screen.sql.h"

namespace app {
namespace wallet_screen {

// The queries below leave their answers in these, one for each kind of request. A handler reads
// its own when it is called, so sending the same query again replaces what it would read.
static Response Resp_Card_List{"Resp_Card_List"};
static Response Resp_Get_Card_Token_to_deactivate{"Resp_Get_Card_Token_to_deactivate"};
static Response Resp_Cards_Removed_Forever{"Resp_Cards_Removed_Forever"};
static Response Resp_Get_Pay_Customer_Data{"Resp_Get_Pay_Customer_Data"};
static Response Resp_User_Information_Retrieved{"Resp_User_Information_Retrieved"};
static Response Resp_Customer_Created{"Resp_Customer_Created"};
static Response Resp_User_Information_Updated{"Resp_User_Information_Updated"};

static Object img_back_to_map_complete, label_main_wallet_title, label_due_payment, table_credit_cards;
// Both the sign of waiting and the lock: is_busy() looks at whether its picture shows. create()
// gives it that picture in the header band, and create_balance_card() the Add Funds button as its
// control.
static Wait wait_for_card_update;
// Made paused in create(). show_due_payments() lets it run while a payment is due and pauses it
// again afterwards.
static Timer look_at_due_payments = 0;
// Counted from 1. A row carries its card's place here as its third value; Cash, Wallet and Mercado
// Pago carry 0, for which the handlers count on a Card with an empty record.
static Array<Card> Credit_Cards_Available;
static std::string shown_cards;  // `_User_CCs` as the table has them
static const OfUser cards_of_user{Credit_Cards_Available, shown_cards};
// True while a payment method is being added, which tells that wait from the one for a removal or
// a validation: a second tap on the link is answered with a message in the first case and ignored
// in the others.
static bool Wait_Adding_Card = false;

// ---- one card is worked on at a time

static bool is_busy() { return _Is_Visible(wait_for_card_update.picture); }

// A late answer leaves the next visit as it is: that one may wait for something else.
static void show_busy(bool busy) {
    if (visit_is_over()) return;
    wait_for_card_update(busy);
    _Enabled(table_credit_cards, !busy);
    // Cleared here, so that whatever ends the wait, be it a message, a lost answer or the way to
    // the next screen, lets the user begin adding again.
    if (!busy) Wait_Adding_Card = false;
}

// Ends the wait before the message shows, so the table can be used again once it is closed.
static void stop_with(const std::string& text) {
    show_busy(false);
    _Msgbox("", text);
}

static void stop_unknown_payer() {
    stop_with(
        _Word("Your user profile must be verified. Please contact our customer service department to "
              "proceed with this verification."));
}

// For a request that got no answer: ends the wait and hands `again` to the network message. What
// is passed as `again` starts with show_busy(true), because the wait is over by then.
static void stop_without_answer(std::function<void()> again) {
    show_busy(false);
    network_error(std::move(again));
}

// ---- the payment methods

static void Populate_Credit_Cards() {
    constexpr double row_height = 80;
    const auto add = [](const std::string& method, const std::string& last4, double card) {
        // The row's values arrive in the row handlers as event.data[1], [2] and [3].
        add_clear_row(table_credit_cards, row_height, false, method, last4, card);
    };
    _Delete_All_Rows(table_credit_cards);
    // Noted together with the cards drawn, so load_cards() can tell by one comparison whether the
    // table is out of date.
    shown_cards = _User_CCs;
    Credit_Cards_Available = saved_cards();
    // With Mercado Pago available and two cards, the third values of the rows are 0, 0, 0, 1, 2.
    add("Cash", "", 0);
    add("Wallet", "", 0);
    if (_MercadoPago_Available) add("Mercado Pago", "", 0);
    for (double i = 1; i <= Credit_Cards_Available.count(); ++i)
        add(Credit_Cards_Available[i].brand, Credit_Cards_Available[i].last4, i);
    const bool has_tabbar = !is_awaited();
    // An empty row as high as the floating tab bar and some gaps, so that the last method can be
    // scrolled clear of it. Its name is "", by which both row handlers know to leave it alone. A
    // picker has no tab bar and needs no such row.
    if (has_tabbar) add_clear_row(table_credit_cards, look::tabbar_height + 3 * look::gap, false, "");
}

static void Remove_Card(const Card&);

static void table_credit_cards_onRowRender(const RowEvent& event) {
    const std::string name = event.data[1], last4 = event.data[2];
    if (name.empty()) return;
    // A copy, which the remove icon's handler keeps: the array may be filled anew while the row
    // still shows.
    const Card card = Credit_Cards_Available[_Val(event.data[3])];
    const bool is_card = !card.record.empty();
    const std::string id = _Str(event.index);

    const Inside box(app::card("method_" + id, look::center, 40, look::inner_width, 72));
    // A brand without a logo of its own gets the general card picture.
    picture("method_logo_" + id, 46, 36, 60, 40, resource_or("Logos/" + name + ".png", "Logos/Card.png"));
    const std::string caption = is_card                  ? "...." + last4
                                : name == "Mercado Pago" ? _Word("Configure") + " " + name
                                                         : _Word(name);
    text("method_name_" + id, 92, 36, 220, 32, caption, look::strong, look::ink);
    constexpr double use_x = look::inner_width - 32, remove_x = use_x - 52, icon_size = 28;
    // Brand and last digits can be the same on two cards, so the token has to match too. For Cash
    // the comparison is with "Cash|" and the token of the empty Card.
    const bool is_chosen = Selected_Credit_Card == name + "|" + last4 && _Credit_Card_Token == card.token;
    // A card that isn't validated yet gets no mark to choose it by, and a tap on it starts its
    // validation instead. Mercado Pago shows "Configure" and gets a mark only once it is the
    // chosen method.
    const bool is_usable = is_card ? card.is_valid : name != "Mercado Pago";
    if (is_chosen || is_usable)
        choice_mark((is_chosen ? "chosen_method_" : "use_method_") + id, use_x, 36, is_chosen);
    if (is_card)
        icon("remove_card_" + id, remove_x, 36, icon_size, "Other_Icons/Remove_Icon.png",
             [card] { Remove_Card(card); });
}

static void tell_it_is_gone() {
    // The text is made before select_method() replaces the selection it names.
    _Flying_Box(method_to_read(Selected_Credit_Card) + "\n" +
                _Word("This card is no longer among your payment methods. Please choose another one."));
    select_method("Cash");
}

// The platform knows best: a card may have been stored, validated or removed although its answer was lost, or
// on another phone.
static void load_cards() {
    if (UserID == 0) return;
    // `before` is the list as it was when the question was sent. If a card has been added or
    // removed on this phone since then, the answer is older than what the phone has and isn't
    // taken.
    const auto received = [before = _User_CCs] {
        // While a card is worked on, the answer is dropped: redrawing the table or changing the
        // selection now would interfere with that work. The next look for news asks again.
        if (!Resp_Card_List.found() || is_busy()) return;
        if (_User_CCs == before) take_cards(Resp_Card_List["CCS"]);  // or what has changed is newer
        if (selected_card_is_gone()) tell_it_is_gone();
        // This runs every ten seconds, so the table is redrawn only where the list differs from
        // the one it shows.
        if (_User_CCs != shown_cards) Populate_Credit_Cards();
    };
    _DB_Retrieve_Light(_Server_URL, sql::card_list, {{"uid", UserID}}, Resp_Card_List, unless_left(received),
                       either_way);
}

// ---- the balance

static const std::string shown_balance = "label_current_ride_cash_balance";

// Names the label, so it shows "..." until the balance is known, and tells the user if no answer
// comes. look_for_news() names no label, and the old amount stays in place until a new one is
// there.
static void load_balance() { _Get_Wallet_Balance(shown_balance, {}, tell_no_connection); }

// Sales, prizes and trips change the wallet while its user looks at it. Silence changes nothing that shows.
static void look_for_news() {
    load_cards();
    const auto known = [] { _Text(shown_balance, _Currency_Format(_Wallet_Current_Balance)); };
    // The empty function is there on purpose: leaving it out would bring in the default, which may
    // tell the user of a network error he hasn't asked about.
    if (UserID != 0) _Get_Wallet_Balance("", known, [] {});
}

static void show_due_payments() {
    // Whether the line was showing is read before it is changed. It is the only memory of the last
    // look, and the step from due to not due is found by it.
    const bool was_due = _Is_Visible(label_due_payment), due = is_due(UserID);
    _Visible(label_due_payment, due);
    due ? _Timer_Resume(look_at_due_payments) : _Timer_Pause(look_at_due_payments);
    // While something is due, each look tries to deliver it, every two seconds by the timer.
    if (due) return deliver_what_is_due();  // at once, because the user waits for it here
    // Past this point the line has just disappeared: the payment is no longer due, so balance and
    // cards are loaded once. At the next call was_due is false and nothing is loaded.
    if (!was_due) return;
    load_balance();
    load_cards();
}

// ---- choosing one

static void validate_card(const Card& card) {
    show_busy(true);
    prove_card(card, [](bool is_proved) {
        // After a proof the phone's own list is drawn. Without one the server is asked, because
        // the card may have been validated there even so.
        is_proved ? Populate_Credit_Cards() : load_cards();
        show_busy(false);
        // Shows a payment that is due after the proof, and starts the timer that follows it.
        show_due_payments();
    });
}

static void table_credit_cards_onRowRelease(const RowEvent& event) {
    const std::string name = event.data[1];
    if (is_busy() || name.empty()) return;
    const Card card = Credit_Cards_Available[_Val(event.data[3])];
    const bool is_card = !card.record.empty();
    // A card must be proved before it can be chosen. The user stays here meanwhile and taps the
    // row again afterwards to select it.
    if (is_card && !card.is_valid) return validate_card(card);
    is_card ? select_method(card) : select_method(name);
    _Reload_Rows(table_credit_cards);
    // Returns to the screen that waits for a payment method. If none waits, the wallet stays open
    // with the mark on its new row.
    go_back("");
}

// ---- what the platform knows of the user as a payer

static void ask_for_customer(std::function<void(const Row& customer)> next, std::function<void()> again) {
    // Not tied to the visit, since removing a card goes through here too and should be finished
    // when the user has left. Adding checks for itself in Get_Pay_Customer_Data().
    const auto received = [=] {
        // Both are taken out before the response is cleared, as nothing can be read from it
        // afterwards.
        const bool failed = Resp_Get_Pay_Customer_Data.failed();
        const Row customer = Resp_Get_Pay_Customer_Data.DB_REC;
        Resp_Get_Pay_Customer_Data.clear();  // it holds credentials
        // No answer may be tried again. An answer without a record would be the same next time, so
        // the user is sent to customer service.
        if (failed) return stop_without_answer(again);
        if (!customer.exists()) return stop_unknown_payer();
        next(customer);
    };
    _DB_Retrieve_Light(_Server_URL, sql::gateway_customer,
                       {{"User_ZelPay_Customer_Token", _User_ZelPay_Customer_Token}},
                       Resp_Get_Pay_Customer_Data, received, either_way);
}

// ---- removing a card: the bank's mandate ends first, because nobody could find it without its card

static void remove_for_good(const Card& card);

static void Card_Removed_Forever_from_User(const Card& card) {
    // A lost answer goes back to the first step, which looks up the mandate again, and not
    // straight to the deletion.
    if (!Resp_Cards_Removed_Forever.done()) return stop_without_answer([card] { remove_for_good(card); });
    // Comes before the redraw, because Populate_Credit_Cards() reads the saved cards.
    forget_card(card);
    Populate_Credit_Cards();
    show_busy(false);
}

// Sends the record as this phone has it and also its validated form: the card may be stored as
// valid on the server while the phone hasn't heard of it.
static void remove_from_list(const Card& card) {
    _DB_Retrieve_Light(
        _Server_URL, sql::remove_card,
        {{"del_card", enciphered_card(card.record)},
         {"valid_card", enciphered_card(valid_record(card))},
         {"card_token", card.token},
         {"uid", UserID}},
        Resp_Cards_Removed_Forever, [card] { Card_Removed_Forever_from_User(card); }, either_way);
}

static void Cancel_token_procedure(const Card& card, bool is_cancelled) {
    if (is_cancelled) return remove_from_list(card);
    show_busy(false);
    // The card stays in the list, so the user can still end its mandate later. Trying again starts
    // from the lookup.
    ask(_Word("Your bank has not confirmed yet that it ends the direct debit of this card, so the card is "
              "still here."),
        {.yes = _Word("Try again"), .on_yes = [card] { remove_for_good(card); }});
}

// Ending a mandate needs the customer's record, which is fetched for this and not kept. If it
// can't be had, the whole removal is offered again.
static void end_mandate(const Card& card, const std::string& debit_token) {
    const auto cancel = [=](const Row& customer) {
        cancel_direct_debit(customer, debit_token,
                            [card](bool is_cancelled) { Cancel_token_procedure(card, is_cancelled); });
    };
    ask_for_customer(cancel, [card] { remove_for_good(card); });
}

static void Get_Card_Token_to_deactivate(const Card& card) {
    const Response& answer = Resp_Get_Card_Token_to_deactivate;
    if (answer.failed()) return stop_without_answer([card] { remove_for_good(card); });
    // Comes before anything is ended: a mandate cancelled now would leave the ride without its
    // payment.
    if (answer["PAYS_RIDE"].number() != 0)
        return stop_with(
            _Word("A ride that is under way is paid with this card. You can remove it "
                  "afterwards."));
    // A card without direct debit has no mandate to end and is deleted at once. With one, the way
    // is end_mandate(), ask_for_customer(), cancel_direct_debit(), Cancel_token_procedure() and
    // only then remove_from_list().
    if (!pays_by_direct_debit(answer["PAYMENT_METHOD"])) return remove_from_list(card);
    end_mandate(card, answer["X"]);
}

// First step of a removal and the one that the retries return to. It asks whether the card pays a
// ride and how it is debited.
static void remove_for_good(const Card& card) {
    show_busy(true);
    _DB_Retrieve_Light(
        _Server_URL, sql::card_mandate, {{"card_token", card.token}, {"uid", UserID}},
        Resp_Get_Card_Token_to_deactivate, [card] { Get_Card_Token_to_deactivate(card); }, either_way);
}

static void Remove_Card(const Card& card) {
    if (is_busy()) return;
    ask(_Word("Are you sure you want to remove this card"),
        {.yes = _Word("Remove"), .on_yes = [card] { remove_for_good(card); }});
}

// ---- adding a payment method. It ends when the user leaves the screen

static void begin_adding();

static void Get_Pay_Customer_Data(const Row& customer) {
    // ask_for_customer() also answers after the user has left, and he must not be taken to the
    // screen for cards then.
    if (visit_is_over()) return;
    if (customer.is("BLOCKED"))
        return stop_with(
            _Word("Your account has been temporarily blocked. Please contact our customer service "
                  "department to proceed with this verification."));
    // For direct debit the card is added from here, and the wait lasts until add_debit_card()
    // reports back. Other cards have a screen of their own.
    if (pays_by_direct_debit(customer["PAYMENT_METHOD"]))
        return add_debit_card(customer, [] { show_busy(false); });
    // Before leaving, because show_busy() does nothing once the visit is over.
    show_busy(false);
    _Goto(screens::add_card);
}

static void User_Information_Update_Completed2(const std::string& customer_token) {
    // The phone keeps the token only after the server has confirmed it. If that answer is lost,
    // begin_adding() finds the token still empty and creates the customer again, which the next
    // handler accepts as already there.
    if (!Resp_User_Information_Updated.done()) return stop_without_answer(begin_adding);
    _User_ZelPay_Customer_Token = customer_token;
    ask_for_customer(Get_Pay_Customer_Data, begin_adding);
}

static void Customer_Creation_Completed2() {
    if (Resp_Customer_Created.failed()) return stop_without_answer(begin_adding);
    const Tree reply = _Json_to_Array(Resp_Customer_Created.text());
    const std::string response = reply["response"], token = reply["id"];
    // "Already on system" counts as success as long as the reply brings an id: an earlier try may
    // have got that far.
    const bool is_customer = response == "OK" || response == "error:customer_type_and_id_already_on_system";
    if (!is_customer || token.empty()) return stop_unknown_payer();
    _DB_Retrieve_Light(
        _Server_URL, sql::keep_customer_token, {{"UID", UserID}, {"CToken", token}},
        Resp_User_Information_Updated, [token] { User_Information_Update_Completed2(token); }, either_way);
}

static void ask_for_complete_profile() {
    show_busy(false);
    // Once the profile screen is done, the user comes back to the wallet, where he can start
    // adding again.
    const auto open_profile = [] { go_for(screens::profile, [] { _Goto(screens::wallet); }); };
    ask(_Word("To add credit cards to your profile, you must fill in your personal information. Do you "
              "want to go to that section right now?"),
        {.title = _Word("Update Profile Data"),
         .yes = _Word("Yes"),
         .on_yes = open_profile,
         .no = _Word("No")});
}

static void User_Partial_Information_Retrieved_Completed() {
    if (!Resp_User_Information_Retrieved.found()) return stop_without_answer(begin_adding);
    const auto column = [](const char* name) { return _Trim(Resp_User_Information_Retrieved[name]); };
    const std::string name = _Trim(column("FIRST_NAME") + " " + column("LAST_NAME")),
                      address = column("ADDRESS"), city = column("CITY"), state = column("STATE"),
                      country = column("COUNTRY_CODE2"), phone = column("PHONE");
    // The least that is asked for, counted after trimming. "Jo" without a last name has 2
    // characters and is refused, "Jo Li" has 5 and passes. Email and country aren't checked; an
    // empty country is sent as "MX".
    if (_Len(name) < 3 || _Len(address) < 3 || _Len(city) < 2 || _Len(state) < 2 || _Len(phone) < 5)
        return ask_for_complete_profile();
    // The values go without names, so their order is part of the request.
    signed_request("/Create_Customer_Token",
                   {_ZelPay_Merchant_Id, name, address, city, state, country.empty() ? "MX" : country, phone,
                    column("EMAIL"), "Rider", column("ID")},
                   Resp_Customer_Created, unless_left(Customer_Creation_Completed2));
}

// Only reads the profile. The customer is created in the handler, once the profile proves complete
// enough.
static void Try_to_Create_ZelPAY_Customer_Token() {
    _DB_Retrieve_Light(_Server_URL, sql::payer_data, {{"email", _User_Email}},
                       Resp_User_Information_Retrieved,
                       unless_left(User_Partial_Information_Retrieved_Completed), either_way);
}

// Start of adding, and where its retries return. Without a customer token the way is profile, new
// customer, storing the token, then ask_for_customer(); with one it goes there directly.
static void begin_adding() {
    show_busy(true);
    Wait_Adding_Card = true;
    if (_User_ZelPay_Customer_Token.empty()) return Try_to_Create_ZelPAY_Customer_Token();
    ask_for_customer(Get_Pay_Customer_Data, begin_adding);
}

static void label_add_credit_card_method_release() {
    if (needs_account()) return;
    if (Wait_Adding_Card)
        return _Msgbox("", _Word("Please wait, we are currently completing adding the credit card to the "
                                 "system, please try again in a few seconds."));
    if (!is_busy()) begin_adding();
}

// ---- the other ways on

static void button_add_funds_onRelease() {
    if (needs_account()) return;
    // Set before the pay screen opens, so that a value left from buying tickets doesn't come
    // along.
    _Pay_For_Tickets = false;
    _Goto(screens::pay);
}

static void img_set_auto_refill_ended_touch() {
    if (needs_account()) return;
    if (!_Enable_Wallet_Transfers)
        return _Msgbox("", _Word("Transfers are not enabled at this time, for more information contact us."));
    _Goto(screens::transfer);
}

static void img_get_movements_ended_touch() {
    if (needs_account()) return;
    // Cleared again whenever the wallet is shown.
    _special_movements = true;
    _Goto(screens::movements);
}

static void img_add_pin_gift_code_ended_touch() {
    if (needs_account()) return;
    if (!_Enable_Wallet_GiftCards)
        return _Msgbox("", _Word("Promotional Pins or Gift Cards are not enabled at this time, for more "
                                 "information contact us."));
    _Goto(screens::gift_code);
}

// With an open question, this leads back to the screen that waits for a payment method. If none does, only
// the question closes.
static void img_back_to_map_complete_ended_touch() {
    const bool is_asked = _Is_Visible("img_inputbox000_background");
    if (is_asked) {
        // Removes whatever belongs to the question, by the part its names share, and ends a wait
        // that may lie behind it.
        _Remove("*inputbox000*");
        show_busy(false);
    }
    go_back(is_asked ? "" : screens::home);
}

// ---- the screen

static void create_balance_card() {
    const Inside box(card("wallet_balance", look::center, 196, look::inner_width, 168));
    constexpr double right = look::inner_width - 2 * look::gap;
    picture("wallet_icon_background", 46, 40, 60, 40, "Logos/Wallet.png");
    text("wallet_title", 92, 40, 110, 32, _Word("Balance"), look::strong, look::muted);
    // shown_balance is this name with "label_" in front; the two have to be changed together.
    text("current_ride_cash_balance", right, 40, 210, 48, "...", {"", true, 32}, look::ink,
         engine::Align::right);
    label_due_payment = text("due_payment", right, 77, right - 16, 34,
                             _Word("A payment is still on its way. It is not in this balance yet."),
                             look::caption, look::warning_text, engine::Align::right);
    // Hidden from the start, because show_due_payments() takes its visibility as the state of the
    // last look.
    _Visible(label_due_payment, false);
    wait_for_card_update.control = button("add_funds", look::inner_width / 2, 126, right - 16,
                                          _Word("Add Funds"), button_add_funds_onRelease);
}

static void create_action(int place, const std::string& name, const std::string& image,
                          const std::string& caption, TouchHandler on_tap) {
    // Three cards and two gaps fill the inner width. With a margin of 20, an inner width of 440
    // and a gap of 10, for example, each is 140 wide and their centres lie at 90, 240 and 390.
    constexpr double width = (look::inner_width - 2 * look::gap) / 3, height = 96;
    const double x = look::margin + width / 2 + place * (width + look::gap);
    const Inside box(card(name, x, 344, width, height, std::move(on_tap)));
    picture(name + "_icon", width / 2, 36, 44, 44, image);
    text(name, width / 2, 76, width - 12, 24, caption, look::body, look::ink, engine::Align::center);
}

static void create() {
    header_band("main_wallet_background");
    img_back_to_map_complete = band_back("back_to_map_complete");
    label_main_wallet_title = text("main_wallet_title", look::margin, look::header_height / 2, 300, 44,
                                   _Word("My Wallet"), look::heading, look::white);
    wait_for_card_update.picture = band_wait("wait_for_card_update");
    create_balance_card();
    create_action(0, "set_auto_refill", "Other_Icons/AutoRefill.png", _Word("Transfer"),
                  img_set_auto_refill_ended_touch);
    create_action(1, "get_movements", "Other_Icons/Movements.png", _Word("Movements"),
                  img_get_movements_ended_touch);
    create_action(2, "add_pin_gift_code", "Other_Icons/Gift.png", _Word("Gift Code"),
                  img_add_pin_gift_code_ended_touch);
    link("add_credit_card_method", 422, _Word("Add Payment Method"), label_add_credit_card_method_release);
    on_tap(text("validate_credit_card", look::center, 456, look::inner_width, 28,
                _Word("To validate a card select it from the list"), look::caption, look::danger,
                engine::Align::center),
           label_add_credit_card_method_release);
    constexpr double table_top = 476;
    // Placed by its centre: on a screen 1000 high it would be 524 high around 738, and so reach
    // from 476 to the lower edge.
    table_credit_cards = _Create_Table("credit_cards", look::center, (table_top + look::height) / 2,
                                       look::width, look::height - table_top, table_credit_cards_onRowRender,
                                       table_credit_cards_onRowRelease);
    constexpr double between_looks_ms = 2000, between_news_ms = 10000;
    look_at_due_payments = screen_timer(between_looks_ms, show_due_payments, false);
    screen_timer(between_news_ms, look_for_news);
}

// The screen has two uses. When another screen waits for a method, it has a way back and no tab
// bar; as a tab of its own it has the bar, and the title moves to the margin.
static void show_mode() {
    const bool is_picker = is_awaited();
    _Visible(img_back_to_map_complete, is_picker);
    _X(label_main_wallet_title, is_picker ? beside_back : look::margin);
    if (is_picker) return _Remove("*_floating_tabbar*");
    constexpr double wallet_tab = 4;
    _Create_Floating_Tabbar(wallet_tab);
}

static void form9_Portrait_scene_beforeLoad() {
    use_settings_of_wallet();
    _special_movements = false;
    // A visit that was left while busy could not end its own wait, since show_busy() ignores
    // visits that are over. This clears what it left.
    show_busy(false);
    // Draws at once what the phone knows; load_cards() corrects it when the server answers.
    Populate_Credit_Cards();
    show_mode();
    if (!is_awaited()) Display_Ad_Campaign();  // or he is paying for something
    // Without a user there is nothing to ask the server for, so the rest is skipped.
    if (UserID == 0) return _Text(shown_balance, _Currency_Format(0));
    Get_Alerta_SOS_Status(UserID, _Current_Alert_SOS_Status);
    load_balance();
    load_cards();
    show_due_payments();
    finish_debit_card(Populate_Credit_Cards);
}

static const Screen screen{{.number = 9,
                            .create = create,
                            .before_load = form9_Portrait_scene_beforeLoad,
                            .back = img_back_to_map_complete_ended_touch}};

}  // namespace wallet_screen

void choose_method(std::function<void()> then) { go_for(screens::wallet, std::move(then)); }

// The screen is opened first: its before_load ends any wait, and would also end the one that
// begin_adding() starts if the order were reversed.
void add_card(std::function<void()> then) {
    choose_method(std::move(then));
    wallet_screen::begin_adding();
}

}  // namespace app

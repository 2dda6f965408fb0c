// Payment: fills the wallet from a card, or pays one ticket of a raffle or event.
#include "app/platform/runtime.h"
#include "app/values/build_settings.h"
#include "pay_screen.sql.h"
#include "screens/wallet/cards.h"
#include "screens/wallet/payment_rules.h"
#include "screens/wallet/payments.h"
#include "screens/wallet/ticket_purchase.h"
#include "screens/wallet/wallet.h"

namespace app::pay_screen {

// One answer object for the sale check in _Verify_Expiration(), which reads its first record as
// soon as the request is answered.
static Response Resp_Get_Boletos_Expiration{"Resp_Get_Boletos_Expiration"};

static Object img_back_to_select_payment_types, wallet_block, ticket_block;
static Object textfield_amount_to_recharge, label_amount_to_pay_tickets;
static Object img_current_selected_card, label_current_last_four_digits, button_proceed_with_recharge;
static Object table_activated_credit_cards;
static Array<Card> Credit_Cards_Available;  // as the table has them: the user's list may change behind it
// Its picture doubles as the flag that is_busy() reads, so there is no separate variable to keep
// in step with what the user sees.
static Wait wait_for_payment;

// What the screen was opened for. A seller pays a customer's ticket, always from the own wallet.
static bool is_for_ticket = false, is_for_customer = false;

static std::string _Credit_Card_Type, _Credit_Card_Last4;  // of the card that was chosen last
static const OfUser cards_of_user{Credit_Cards_Available, _Credit_Card_Type, _Credit_Card_Last4};
// The amount is the whole charge, and the fee is the part of it that the platform takes: with a
// charge of 103.50 and a fee of 3.50, 100 are paid or topped up.
static double _Credit_Card_Amount = 0, _Credit_Card_Fee = 0;
// Set once a payment is done or on its way. It decides whether leaving leads to the tickets or
// back to the choice of a number.
static bool _Payment_Finalized = false;
// False until a request for the balance has succeeded, and again while a new one runs.
// pay_from_wallet() compares nothing with the balance before it is true.
static bool knows_balance = false;

// ---- busy, and on to the next screen

static bool is_busy() { return _Is_Visible(wait_for_payment.picture); }

// A typed amount has its caption above the field; a fixed one has it on the same line, so the
// caption moves down to the height of the label.
constexpr double amount_caption_y = 232, fixed_amount_y = 260;

// The text field is the one source of the amount, also while it is hidden. A ticket's price must
// therefore be written into it, as show_mode() and _Verify_Expiration() do.
static double amount_to_pay() { return amount_in(textfield_amount_to_recharge); }

// An amount that can't be typed, or not now, stands beside its caption.
static void show_amount(bool is_fixed) {
    // The label is a copy taken at this moment: whoever changes the field has to come through here
    // afterwards, or the old amount stays on show.
    _Text(label_amount_to_pay_tickets, _Currency_Format(amount_to_pay()));
    _Visible(label_amount_to_pay_tickets, is_fixed);
    _Visible(textfield_amount_to_recharge, !is_fixed);
    _Y("label_amount_caption", is_fixed ? fixed_amount_y : amount_caption_y);
}

// Also handed to know_fees(), which switches it on and off around its request. While busy the
// amount can't be typed, so what is shown stays what is being paid; a ticket's price stays fixed
// afterwards, too.
static void be_busy(bool busy) {
    wait_for_payment(busy);
    _Enabled(img_back_to_select_payment_types, !busy);
    show_amount(busy || is_for_ticket);
}

// Serves the picture in the band, the screen's own way back and the end of several messages. It
// does nothing while the screen is busy, so code that passes it on must call be_busy(false) first.
static void img_back_to_select_payment_types_ended_touch() {
    if (is_busy()) return;
    if (!is_for_ticket) return _Goto(screens::wallet);
    // The next opening takes its purpose from this global: left true, a top-up would open as the
    // payment of this ticket.
    _Pay_For_Tickets = false;
    // Nothing was bought, for instance because the ticket was sold to somebody else, so the user
    // can pick another number.
    if (!_Payment_Finalized) return _Goto(screens::choose_ticket);
    _Goto(is_for_customer ? screens::account : screens::my_tickets);
}

// ---- without a card: the wallet adds and validates one, and leads back here

static void get_card() {
    // The typed amount is taken along because loading the screen empties the field for a top-up.
    // For the same reason it is put back after _Goto() and not before. The button that leads here
    // shows for top-ups only.
    const auto go_on = [amount = _Get_Text(textfield_amount_to_recharge)] {
        _Goto(screens::pay);
        _Text(textfield_amount_to_recharge, amount);
    };
    // The same question decides the button's caption: no card at all means adding one, otherwise
    // there are cards but none is validated.
    saved_cards().empty() ? add_card(go_on) : choose_method(go_on);
}

// ---- the payment methods

constexpr double method_x = look::margin + 76;  // of its name, beside its logo

// Call it after each change of Selected_Credit_Card: the logo, the digits and the marks in the
// rows are all drawn from it.
static void show_method() {
    Display_Selected_Credit_Card_Shopping(Selected_Credit_Card, img_current_selected_card,
                                          label_current_last_four_digits);
    _Reload_Rows(table_activated_credit_cards);  // which mark it
}

// Brand and digits are kept beside the selection because a top-up is booked with them. Choosing
// the wallet later leaves them as they are.
static void choose_card(const Card& card) {
    select_method(card);
    _Credit_Card_Type = card.brand;
    _Credit_Card_Last4 = card.last4;
    show_method();
}

static void choose_wallet() {
    select_method("Wallet");
    show_method();
}

static std::string wallet_name() { return _Word("{brand}'s Wallet", {{"brand", brand().title}}); }

// Rows carry the position of their card in Credit_Cards_Available, counted from 1, and 0 for the
// wallet. Cards that aren't validated get no row but still count: if the first of two isn't valid,
// the only card row carries 2.
static void Populate_Credit_Cards2() {
    _Delete_All_Rows(table_activated_credit_cards);
    const auto add_row = [](const std::string& kind, const std::string& last4, double position) {
        add_clear_row(table_activated_credit_cards, 80, false, kind, last4, position);
    };
    if (is_for_ticket) add_row("Wallet", "", 0);
    // Copied before the card rows are added, because a tap on a row looks up its position in this
    // copy.
    Credit_Cards_Available = saved_cards();
    double chosen = 0;
    for (double i = 1; i <= Credit_Cards_Available.count(); ++i) {
        const Card card = Credit_Cards_Available[i];
        if (!card.is_valid) continue;
        add_row(card.brand, card.last4, i);
        if (chosen == 0) chosen = i;
    }
    // The first validated card is chosen, and for a ticket the wallet right after it. So a ticket
    // starts with the wallet, while a top-up, which the wallet can't pay, starts with a card.
    if (chosen) choose_card(Credit_Cards_Available[chosen]);
    if (is_for_ticket) choose_wallet();
    // A ticket can be paid without any card. A top-up without a validated one loses the button for
    // paying and gets the one that leads to the cards instead.
    const bool can_pay = chosen || is_for_ticket;
    if (!can_pay) _Text(label_current_last_four_digits, _Word("No Card"));
    _X(label_current_last_four_digits, can_pay ? method_x : look::margin);
    _Visible("label_no_validated_card", !can_pay);
    _Text("button_get_card",
          Credit_Cards_Available.empty() ? _Word("Add Payment Method") : _Word("Validate Credit Card"));
    _Visible("button_get_card", !can_pay);
    _Visible(img_current_selected_card, can_pay);
    _Visible(button_proceed_with_recharge, can_pay);
}

// The row holds what Populate_Credit_Cards2() gave it: kind, last digits and position. Empty
// digits mark the wallet, whose key is "Wallet|" just as a card's is its brand, a bar and its
// digits.
static void table_activated_credit_cards_onRowRender(const RowEvent& event) {
    const std::string kind = event.data[1], last4 = event.data[2];
    const Inside inside(card("payment_method", look::center, 40, look::inner_width, 72));
    picture("payment_logo", 46, 36, 60, 40, resource_or("Logos/" + kind + ".png", "Logos/Card.png"));
    text("payment_name", 92, 36, 270, 40, last4.empty() ? wallet_name() : "...." + last4, look::strong,
         look::ink);
    choice_mark("payment_use", look::inner_width - 32, 36, Selected_Credit_Card == kind + "|" + last4);
}

static void table_activated_credit_cards_onRowRelease(const RowEvent& event) {
    // A payment that has begun goes on with the method it was begun with, so the choice is closed
    // until it ends.
    if (is_busy()) return;
    const double position = event.data[3].number();
    // Position 0 is the wallet's row; others count from 1 in the copied list.
    position ? choose_card(Credit_Cards_Available[position]) : choose_wallet();
}

// ---- the balance

static void load_balance(std::function<void()> on_known, std::function<void()> on_unknown) {
    // Forgotten before asking, so that a request that fails leaves the balance unknown and not
    // outdated.
    knows_balance = false;
    // Wraps a continuation so that the flag is set before it runs. pay_from_wallet() relies on
    // this order: it calls itself from there and must find the balance known.
    const auto then = [](bool known, std::function<void()> next) {
        return [known, next = std::move(next)] {
            knows_balance = known;
            next();
        };
    };
    _Get_Wallet_Balance("label_current_balance", then(true, std::move(on_known)),
                        then(false, std::move(on_unknown)));
}

static void show_balance() {
    load_balance([] {}, [] {});
}

// Run by the screen's timer. It asks again only after a failure, and keeps out while a payment or
// its own request for the balance is running.
static void look_for_balance() {
    if (!knows_balance && !is_busy()) show_balance();
}

// ---- paying. What is paid is fixed at the tap; from there on the screen is busy.

static void Recharge_Payment_Completed(const PaymentEnd& end) {
    // If the user has left, pay() sees to it that he is told elsewhere, so nothing is lost by
    // returning here.
    if (visit_is_over()) return;
    // Has to come before the message: its end leads to the way back, which does nothing on a busy
    // screen.
    be_busy(false);
    show_balance();
    // The user stays here after a refusal and can try again or choose another method. Each other
    // end leads on when its message is closed.
    if (end.how == PaymentEnd::How::refused) return tell_payment(end);
    // One that is still on its way shows among the tickets, too, as soon as it has arrived.
    _Payment_Finalized = end.how != PaymentEnd::How::in_wallet;
    tell_payment(end, img_back_to_select_payment_types_ended_touch);
}

static Parameters with(Parameters values, const Parameters& more) {
    values.insert(values.end(), more.begin(), more.end());
    return values;
}

// Names the payment while it is due. can_begin_payment() and pay() look for this very text to hold
// back a second payment of the same ticket, so all places must build it here.
static std::string this_ticket() { return "ticket " + Sorteo_Id + "/" + _Selected_Boleto_Number; }

// Shared by the three ways to book a ticket. The number goes as text into the description and
// BENC, but as a number into Boleto, just as _Verify_Expiration() asks for it.
static Parameters ticket_values() {
    const std::string kind = _Event_Type == 0 ? "Sorteo [" : "Evento [";
    return {
        {"GeoF", Sorteo_Zone},
        {"uid", UserID},
        {"AFtick", _Pay_For_Tickets_Amount},
        {"TDsc", kind + Sorteo_Title + "] Boleto [" + _Selected_Boleto_Number + "] Id [" + Sorteo_Id + "]"},
        {"BENC", _dEnc(_Selected_Boleto_Number, build::ticket_keys.first, build::ticket_keys.second)},
        {"Boleto", _Val(_Selected_Boleto_Number)},
        {"ETYPE", _Event_Type},
        {"EID", Sorteo_Id}};
}

// The platform charges no card while payments are a demo, and books them only where it has one itself.
static void _Complete_Recharge() {
    be_busy(true);
    // Read once, so that the booking and the charge can't disagree if the settings change in
    // between.
    const bool is_demo = _Payments_Demo;
    // "F" tells the booking that a real charge is needed; pay() turns it into "T" once the card
    // gateway has approved. The fee goes along separately though the amount already contains it.
    const Parameters card{{"tcam", _Money(_Credit_Card_Amount)},
                          {"CreditFee", _Money(_Credit_Card_Fee)},
                          {"UCC", Selected_Credit_Card},
                          {"demo", is_demo ? "T" : "F"}};
    const Parameters top_up{{"GeoF", _Current_UserPay_Geofence},
                            {"uid", UserID},
                            {"tc", _Credit_Card_Type},
                            {"tc4", _Credit_Card_Last4}};
    // A total of 0 makes pay() send the booking without charging a card. Otherwise the card is
    // charged first and the booking follows its approval.
    pay({.booking = is_for_ticket ? sql::ticket_by_card : sql::top_up,
         .values = with(is_for_ticket ? ticket_values() : top_up, card),
         .about = is_for_ticket ? this_ticket() : "top-up of " + _Str(_Money(_Credit_Card_Amount)),
         .card_total = is_demo ? 0 : _Credit_Card_Amount,
         .description = "Wallet Recharge"},
        Recharge_Payment_Completed);
}

// Reached through _Verify_Expiration(), so the screen is busy already. Without a card total
// nothing is charged: the booking itself takes the price from the wallet.
static void _Complete_Recharge_Wallet() {
    if (!is_for_customer)
        return pay({.booking = sql::ticket_by_wallet, .values = ticket_values(), .about = this_ticket()},
                   Recharge_Payment_Completed);
    // What the seller's sale earns, as a share of the price: 50 at a rate of 0.1 gives 5.
    const double commission = _Money(_Pay_For_Tickets_Amount * _Admin_Commission_Ticket_Sale);
    const Parameters customer{{"tid", _Customer_Buying_a_ticket_ID}, {"Cmp_Amount", commission}};
    pay({.booking = sql::ticket_by_seller, .values = with(ticket_values(), customer), .about = this_ticket()},
        Recharge_Payment_Completed);
}

// For a ticket that can't be had any more. Closing the message leads back to the choice of
// numbers, since no payment was finalized.
static void stop_with(const std::string& title, const std::string& text) {
    be_busy(false);
    _Msgbox(title, text, img_back_to_select_payment_types_ended_touch);
}

// The question to the server failed before a payment was begun, so the user stays here and may tap
// again.
static void stop_without_answer() {
    if (visit_is_over()) return;
    be_busy(false);
    network_error();
}

// Before money moves: is the ticket still on sale?
static void _Verify_Expiration(std::function<void()> buy) {
    // Stays busy from here through the payment that buy() starts; the ways out that don't buy
    // switch it off themselves.
    be_busy(true);
    const auto received = [buy] {
        const Row sale = Resp_Get_Boletos_Expiration.DB_REC;
        // N rises towards the event and sales close TIEMPO_CIERRE_MINS before it. With 30 there,
        // -45 is still on sale, while -30 and -20 are too late.
        if (_Val(sale["N"]) >= -_Val(sale["TIEMPO_CIERRE_MINS"]))
            return stop_with(_Word("This Raffle Expired"),
                             _Word("There are no more sales available for this event, the award event will "
                                   "start soon."));
        if (_Val(sale["SOLD"]) > 0)
            return stop_with("", _Word("This ticket is already sold. Please choose another number."));
        const double price = _Int(_Val(sale["PRECIO_BOLETO"]));
        // Stores the new price and compares the one before it. If it went from 50 to 60, nothing
        // is paid now: the user reads the new price, and his next tap finds 60 equal to 60 and
        // buys.
        if (std::exchange(_Pay_For_Tickets_Amount, price) == price) return buy();
        // The field comes first, because be_busy() copies it into the label that is on show.
        _Text(textfield_amount_to_recharge, _Str(price));
        be_busy(false);
        _Msgbox("", captioned(Sorteo_Title,
                              _Word("the price is now {price}", {{"price", _Currency_Format(price)}})));
    };
    _DB_Retrieve_Light(_Server_URL, sql::ticket_sale,
                       {{"BID", Sorteo_Id}, {"Boleto", _Val(_Selected_Boleto_Number)}},
                       Resp_Get_Boletos_Expiration, received, stop_without_answer);
}

// ---- the button

static void pay_from_wallet(double price) {
    // Asks for the balance once and then starts over. It can't go round in circles: the second
    // call comes only after success, and a failure ends in stop_without_answer().
    if (!knows_balance) {
        be_busy(true);
        const auto known = [price] {
            be_busy(false);
            pay_from_wallet(price);
        };
        return load_balance(unless_left(known), stop_without_answer);
    }
    // Compared in whole cents, so that tiny differences between doubles don't refuse a price that
    // equals the balance. For a price of 20.00 a balance of 20.00 is enough and 19.99 is not.
    if (_Cents(price) > _Cents(_Wallet_Current_Balance))
        return _Msgbox(_Word("Purchase Cancelled"),
                       _Word("You do not have enough balance to continue with this purchase!"));
    _Verify_Expiration(_Complete_Recharge_Wallet);
}

// What the question names is charged.
static double charge_for(double amount) { return _Money(amount + card_fee_for(amount)); }

// Declared ahead because the question and its answer call each other when the fee has changed.
static void ask_for_fee(double amount);

// The question may have been open for hours.
static void agree_to_fee(double amount) {
    // know_fees() may have renewed the settings just before. If 103.50 was agreed to and the
    // charge is now 104, the question comes again with the new sum. Equal inputs give the same
    // double, so the plain comparison holds.
    if (charge_for(amount) != _Credit_Card_Amount) return ask_for_fee(amount);
    is_for_ticket ? _Verify_Expiration(_Complete_Recharge) : _Complete_Recharge();
}

static void ask_for_fee(double amount) {
    // The sum is brought to cents first and the fee is what remains, so that amount and fee add up
    // to the charge. For 100 at a rate of 0.03 plus 0.50 that makes 103.50 and 3.50.
    _Credit_Card_Amount = charge_for(amount);
    _Credit_Card_Fee = _Money(_Credit_Card_Amount - amount);
    const std::string question =
        _Word(is_for_ticket ? "There are some fees associated with this purchase. To pay {amount}, you will "
                              "be charged {charge}. Do you want to continue ?"
                            : "There are some fees associated with this recharge. To top up {amount}, you "
                              "will be charged {charge}. Do you want to continue ?",
              {{"amount", _Currency_Format(amount)}, {"charge", _Currency_Format(_Credit_Card_Amount)}});
    // "Yes" goes through know_fees() again, with the amount the question was asked for. "No"
    // changes nothing: the screen isn't busy and no payment has begun.
    ask(question, {.title = is_for_ticket ? _Word("Ticket Purchase") : _Word("Recharge"),
                   .yes = _Word("Yes"),
                   .on_yes = [amount] { know_fees(be_busy, [amount] { agree_to_fee(amount); }); },
                   .no = _Word("No")});
}

static void refuse_recharge(const std::string& why, double limit) {
    _Msgbox(_Word("Recharge Not Allowed"), _Word(why, {{"amount", _Currency_Format(limit)}}));
}

// Checks what can be told without the server's sale data, then takes the path of the chosen
// method. can_begin_payment() tells its own reason, so a plain return is enough there.
static void go_on_with_fees() {
    const double amount = amount_to_pay();
    if (amount <= 0) return _Msgbox("", _Word("The amount must be greater than zero !"));
    if (!can_begin_payment(is_for_ticket ? this_ticket() : "")) return;
    // The limits hold for the amount that reaches the wallet, without the fee, and both bounds are
    // allowed themselves. A ticket's price isn't measured by them.
    if (!is_for_ticket && amount > _Max_Wallet_Recharge)
        return refuse_recharge(
            "This recharge is not allowed. The maximum amount for a single recharge is {amount}.",
            _Max_Wallet_Recharge);
    if (!is_for_ticket && amount < _Min_Wallet_Recharge)
        return refuse_recharge(
            "This recharge is not allowed. The minimum amount for a single recharge is {amount}.",
            _Min_Wallet_Recharge);
    // The wallet's key ends with the bar because it has no digits. Paying from it costs no fee, so
    // no question is asked.
    const bool is_from_wallet = is_for_ticket && Selected_Credit_Card == "Wallet|";
    is_from_wallet ? pay_from_wallet(amount) : ask_for_fee(amount);
}

// Limits and fee come from the settings, so these are renewed first if they are old. A second tap
// while the screen is busy is dropped.
static void button_proceed_with_recharge_onRelease() {
    if (!is_busy()) know_fees(be_busy, go_on_with_fees);
}

// ---- the screen

static void create_wallet_block() {
    // Lies in the same place as the ticket block; show_mode() shows one of the two.
    wallet_block = card("wallet_block", look::center, 156, look::inner_width, 88);
    const Inside inside(wallet_block);
    picture("wallet_logo", 46, 44, 60, 40, "Logos/Wallet.png");
    text("wallet_name", 92, 44, 190, 48, wallet_name(), look::strong, look::ink);
    const double right = look::inner_width - 16;
    text("current_balance_caption", right, 28, 130, 20, _Word("Current Balance"), look::caption, look::muted,
         engine::Align::right);
    text("current_balance", right, 56, 130, 32, "", look::heading, look::ink, engine::Align::right);
}

static void create_ticket_block() {
    ticket_block = card("ticket_block", look::center, 156, look::inner_width, 88);
    const Inside inside(ticket_block);
    constexpr double middle = look::inner_width / 2, width = look::inner_width - 32;
    text("tit_sorteo_evento_payment", middle, 32, width, 40, "", look::heading, look::ink,
         engine::Align::center);
    text("ticket_price_event_sorteo", middle, 64, width, 24, "", look::body, look::muted,
         engine::Align::center);
}

// Builds the parts once for both purposes; texts left empty are filled by show_mode(),
// Populate_Credit_Cards2() or the balance. What is named "amount_caption" here is addressed as
// "label_amount_caption" elsewhere, and "get_card" as "button_get_card".
static void create() {
    img_back_to_select_payment_types = band_head("back_to_select_payment_types", _Word("Add Funds"));
    create_wallet_block();
    create_ticket_block();
    constexpr double amount_width = 172, caption_width = look::inner_width - amount_width - look::gap;
    text("amount_caption", look::margin, amount_caption_y, caption_width, 24, "", look::strong, look::ink);
    textfield_amount_to_recharge = entry("amount_to_recharge", 276, "", engine::Typing::amount);
    label_amount_to_pay_tickets = text("amount_to_pay_tickets", look::width - look::margin, fixed_amount_y,
                                       amount_width, 40, "", look::title, look::ink, engine::Align::right);
    img_current_selected_card = picture("current_selected_card", look::margin + 30, 344, 60, 40, "");
    label_current_last_four_digits =
        text("current_last_four_digits", method_x, 344, 140, 40, "", look::strong, look::ink);
    button_proceed_with_recharge =
        button("proceed_with_recharge", 352, 344, 208, "", button_proceed_with_recharge_onRelease);
    text("nota_payment", look::margin, 408, look::inner_width, 48, "", look::caption, look::muted);
    text("cards_heading", look::margin, 460, look::inner_width, 32, "", look::heading, look::ink);
    text("cards_note", look::margin, 488, look::inner_width, 24,
         _Word("This list only shows validated credit cards"), look::caption, look::danger);
    // Overlaps the note above it, which is why show_mode() hides the note when there is a customer
    // and leaves this text empty when there is none.
    text("customer_buying_ticket", look::margin, 496, look::inner_width, 32, "", look::strong, look::ink);
    paragraph("no_validated_card", 552, 72,
              _Word("You have no validated card yet. Add one in your wallet and validate it there."));
    // The table reaches from here to the bottom of the screen, and is placed by its centre: on a
    // height of 808 that would be 658, with 300 for the rows.
    constexpr double top = 508;
    table_activated_credit_cards = _Create_Table(
        "activated_credit_cards", look::center, (top + look::height) / 2, look::width, look::height - top,
        table_activated_credit_cards_onRowRender, table_activated_credit_cards_onRowRelease);
    // Lies over the table, as does the paragraph before it. Both show only when no method can pay,
    // and then the table has no rows.
    button("get_card", 628, "", get_card);
    wait_for_payment = {button_proceed_with_recharge, band_wait("wait_for_transaction_to_complete")};
    constexpr double between_looks = 10000;
    screen_timer(between_looks, look_for_balance);
}

// Needs is_for_ticket and is_for_customer to be set, and must run before be_busy(), which copies
// the field filled here into the label.
static void show_mode() {
    _Visible(wallet_block, !is_for_ticket);
    _Visible(ticket_block, is_for_ticket);
    _Text("label_page_title", is_for_ticket ? _Word("Ticket Purchase") : _Word("Add Funds"));
    _Text("label_tit_sorteo_evento_payment", Sorteo_Title);
    _Text("label_ticket_price_event_sorteo", captioned(_Word("Ticket Number"), _Selected_Boleto_Number));
    _Text("label_amount_caption", is_for_ticket ? _Word("Amount to Pay") : _Word("Amount to Recharge"));
    _Text(textfield_amount_to_recharge, is_for_ticket ? _Str(_Pay_For_Tickets_Amount) : "");
    _Text(button_proceed_with_recharge, is_for_ticket ? _Word("Pay") : _Word("Recharge"));
    _Text("label_nota_payment",
          is_for_ticket ? _Word("Once your ticket has been paid, you can find your tickets in your profile "
                                "screen, `My Active Tickets`")
                        : _Word("Purchased funds do not expire, are not transferable, and can be used for "
                                "trips and in-app purchases."));
    _Text("label_cards_heading",
          is_for_customer ? _Word("Buying a ticket for") : _Word("Select Credit Card"));
    _Text("label_customer_buying_ticket", is_for_customer ? _Customer_Buying_a_ticket_Full_Name : "");
    _Visible("label_cards_note", !is_for_customer);
    // With the list hidden, the wallet that Populate_Credit_Cards2() has chosen can't be changed.
    // This is what keeps a seller paying from his own wallet.
    _Visible(table_activated_credit_cards, !is_for_customer);
}

static std::string method_before;
static const OfUser method_of_user{method_before};

// The method that is chosen here stays chosen for rides and orders until the app ends: the user is told when
// he leaves.
static void tell_new_method() {
    // Compares with the method at loading. The news can come without a tap on a row, since loading
    // chooses a method by itself.
    if (UserID == 0 || Selected_Credit_Card == method_before) return;
    const std::string news =
        _Word("For now, you pay for your rides and orders with {method}. You can change that each time.",
              {{"method", method_to_read(Selected_Credit_Card)}});
    // From below: the wallet has the new balance at its top.
    constexpr double below = look::height + 60, above_tabs = look::height - look::tabbar_height - 64;
    _Flying_Box(anywhere, news, {.from_y = below, .to_y = above_tabs, .exit = "Down"});
}

static void form10_Portrait_scene_beforeLoad() {
    // Must be remembered before Populate_Credit_Cards2() chooses another one, or tell_new_method()
    // would find no difference.
    method_before = Selected_Credit_Card;
    is_for_ticket = _Pay_For_Tickets;
    // Fees, limits and commission are those of the raffle's zone for a ticket, and those of the
    // wallet for a top-up.
    is_for_ticket ? use_settings_of(Sorteo_Zone) : use_settings_of_wallet();
    is_for_customer = is_for_ticket && _Customer_Buying_a_ticket_Process;
    // Cleared before the list is filled, so that no card of an earlier visit is booked;
    // choose_card() sets them anew.
    _Credit_Card_Type = _Credit_Card_Last4 = "";
    _Credit_Card_Amount = _Credit_Card_Fee = 0;
    _Payment_Finalized = false;
    show_mode();
    Populate_Credit_Cards2();
    // After show_mode(), because it also shows the amount, as a label or as a field.
    be_busy(false);
    _Text("label_current_balance", "...");
    show_balance();
}

static const Screen screen{{.number = 10,
                            .create = create,
                            .before_load = form10_Portrait_scene_beforeLoad,
                            .back = img_back_to_select_payment_types_ended_touch,
                            .leave = tell_new_method}};

}  // namespace app::pay_screen

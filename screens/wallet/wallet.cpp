#include "screens/wallet/wallet.h"

#include <algorithm>

#include "app/display/dialogs.h"
#include "app/display/properties.h"
#include "app/display/screens.h"
#include "app/display/timers.h"
#include "app/platform/gateway.h"
#include "app/platform/outbox.h"
#include "app/platform/query.h"
#include "app/platform/settings.h"
#include "app/values/at_start.h"
#include "app/values/dictionary.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/storage.h"
#include "app/values/text.h"
#include "wallet.sql.h"

namespace app {

static Response Resp_Wallet_Balance{"Resp_Wallet_Balance"};
static Response Resp_Wallet_Transactions{"Resp_Wallet_Transactions"};
static Response Resp_Trip_Card{"Resp_Trip_Card"};
static Response Resp_Trip_Card_Payment{"Resp_Trip_Card_Payment"};

// ---- balance and movements

static bool owes_too_much() { return _Wallet_Debt > std::max(0.0, _Credit_Limit); }

void _Get_Wallet_Balance(const std::string& label, std::function<void()> on_known,
                         std::function<void()> on_unknown) {
    if (!on_unknown && on_known) on_unknown = [] { network_error(); };
    const auto received = [label, on_known, on_unknown, asker = UserID] {
        if (UserID != asker) return;
        const bool known = !Resp_Wallet_Balance.failed();
        double& balance = _Wallet_Current_Balance;
        balance = known ? _Val(Resp_Wallet_Balance["WALLET_BALANCE"]) : std::min(balance, 0.0);
        if (known) _Wallet_Debt = _Val(Resp_Wallet_Balance["DEBT"]);
        if (known) _Wallet_Currency = Resp_Wallet_Balance["CURRENCY"];
        if (known && !owes_too_much()) _Services_Activated = true;  // after a top-up he can work at once
        if (!label.empty()) _Text(label, known ? _Currency_Format(balance) : "...");
        if (const auto& next = known ? on_known : on_unknown) next();
    };
    _DB_Retrieve_Light(_Server_URL, sql::wallet_balance, {{"UID", UserID}}, Resp_Wallet_Balance, received,
                       either_way);
}

static std::string movements_text(const Record& movements) {
    std::string text;
    for (const Row movement : movements) {
        if (!text.empty()) text += "<br>";
        for (const char* name : {"AMOUNT", "MTYPE", "ORDER_ID", "FECHO"}) text += movement[name] + "|";
        for (const char* name : {"PAYMENT_METHOD", "PRICE", "EARNED"}) text += "|" + movement[name];
    }
    return text.empty() ? "0" : text;
}

void _Get_Wallet_Transactions(double user, double report, std::function<void(const std::string&)> listener,
                              std::function<void()> on_unknown) {
    constexpr double unpaid_orders = 2;
    if (!on_unknown) on_unknown = [] { network_error(); };
    const auto received = [listener, on_unknown] {
        if (Resp_Wallet_Transactions.failed()) return on_unknown();
        if (listener) listener(movements_text(Resp_Wallet_Transactions.DB_REC));
    };
    if (report == unpaid_orders)
        return _DB_Retrieve_Light(_Server_URL, sql::unpaid_orders, {{"UID", user}}, Resp_Wallet_Transactions,
                                  received, either_way);
    _DB_Retrieve_Light(_Server_URL, sql::wallet_movements, {{"UID", user}, {"report", report}},
                       Resp_Wallet_Transactions, received, either_way);
}

void Check_Initial_Wallet_Ballance() {
    const auto checked = [] { _Services_Activated = !owes_too_much(); };
    _Get_Wallet_Balance("", checked, checked);
}

void tell_idle(double debt) {
    constexpr double box_width = 400, font_size = 16;
    _Flying_Box(_Word("All vehicles and businesses are idle until you replenish your wallet balance. Your "
                      "wallet currently reflects a negative balance of - ({amount})",
                      {{"amount", _Currency_Format(debt)}}),
                box_width, font_size);
}

void tell_debt(const std::string& what_is_refused, double debt, double credit_limit) {
    const std::string amounts = captioned(_Word("You owe"), _Currency_Format(debt)) + "\n" +
                                captioned(_Word("Credit limit"), _Currency_Format(credit_limit));
    const auto top_up = [] {
        _Pay_For_Tickets = false;
        _Goto(screens::pay);
    };
    ask(what_is_refused + "\n\n" + amounts,
        {.title = _Word("Warning"), .yes = _Word("Add Funds"), .on_yes = top_up});
}

// ---- card charge of a job

namespace {

std::string card_of(double job) { return "card of trip " + _Str(job); }

struct TripCharge {
    double job = 0, driver = 0;
    CardCharge card = {};
    int charges = 0, questions = 0;  // without an answer

    void start() const;
    void charge() const;
    void take(ChargeReply) const;
    void end(CardPayment) const;
    void again() const;
};
double job_being_charged = 0;
std::function<void(CardPayment)> on_charged;  // the latest who has asked
const OfUser asker_of_user{on_charged};

void TripCharge::end(CardPayment how) const {
    if (job != job_being_charged) return;  // it was cancelled, and the next one is being charged
    job_being_charged = 0;
    if (const auto told = std::exchange(on_charged, nullptr)) work_for(driver, [&] { told(how); });
}

void TripCharge::again() const {
    constexpr double pause_ms = 5000;
    constexpr int most_questions = 6;
    TripCharge next = *this;
    if (++next.questions == most_questions) return end(CardPayment::unanswered);
    _Timer_Create(pause_ms, [next] { next.start(); });
}

// Whether it was charged is asked first, also after a charge whose answer was lost.
void TripCharge::start() const {
    if (job != job_being_charged) return;
    const auto received = [trip = *this] {
        constexpr int most_charges = 3;
        if (Resp_Trip_Card.failed()) return trip.again();
        if (Resp_Trip_Card.none()) return trip.end(CardPayment::refused);
        if (Resp_Trip_Card.is("PAID")) return trip.end(CardPayment::approved);
        if (Resp_Trip_Card.is("IS_CHARGED")) return trip.take(ChargeReply::approved);
        if (Resp_Trip_Card["PLAN_NAME"].empty()) return trip.again();  // its fare is still on the way
        trip.charges < most_charges ? trip.charge() : trip.end(CardPayment::refused);
    };
    _DB_Retrieve_Light(_Server_URL, sql::trip_card, {{"JobID", job}, {"UID", driver}}, Resp_Trip_Card,
                       received, either_way);
}

void TripCharge::charge() const {
    TripCharge next{job, driver, card, charges + 1};
    next.card.customer_token = Resp_Trip_Card["CUSTOMER_TOKEN"];
    next.card.card_token = Resp_Trip_Card["CARD_TOKEN"];
    next.card.amount = _Val(Resp_Trip_Card["AMOUNT_TOTAL_PAID"]);
    next.card.order_number = Resp_Trip_Card["ORDER_NUMBER"];
    next.card.description = "Ride Payment";
    charge_card(next.card, Resp_Trip_Card_Payment, [next](ChargeReply reply) { next.take(reply); });
}

void TripCharge::take(ChargeReply reply) const {
    if (reply == ChargeReply::none) return again();
    if (reply != ChargeReply::approved) return end(CardPayment::refused);
    send_until_answered(nobody, sql::trip_is_paid, {{"JobID", job}, {"UID", driver}}, "paid trip",
                        card_of(job));
}

// The driver waits for the server to know of it, but not for one that can't enter it now: charged is charged.
void hear_of_paid_trip(const DueState& state) {
    const TripCharge trip{state["JobID"].number(), state["UID"].number()};
    if (trip.job == job_being_charged) trip.end(CardPayment::approved);
}
const AtStart hears_of_paid_trips{[] { on_due_state("paid trip", hear_of_paid_trip); }};

}  // namespace

void _Pay_Credit_Card_Order(double job, std::function<void(CardPayment)> on_end) {
    if (!settings_hold()) {  // in whose money?
        Get_App_Settings();
        return on_end(CardPayment::unanswered);
    }
    on_charged = std::move(on_end);
    if (job == job_being_charged) return;
    job_being_charged = job;
    const TripCharge trip{job, UserID};
    if (is_due(nobody, card_of(job))) return trip.end(CardPayment::approved);
    work_for(nobody, [&] { trip.start(); });
}

// ---- payment method

std::string method_to_read(const std::string& method) {
    const std::string kind = _Pick_Value_C(method, 1, "|"), digits = _Pick_Value_C(method, 2, "|");
    return digits.empty() ? _Word(kind) : kind + " ...." + digits;
}

void Display_Selected_Credit_Card_Shopping(const std::string& method, const Target& image,
                                           const Target& label) {
    const std::string kind = _Pick_Value_C(method, 1, "|"), digits = _Pick_Value_C(method, 2, "|");
    _Texture(image, resource_or("Logos/" + kind + ".png", "Logos/Card.png"));
    _Text(label, digits.empty() ? _Word(kind) : "...." + digits);
}

}  // namespace app

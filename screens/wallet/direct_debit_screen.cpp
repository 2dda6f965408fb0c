// Direct debit: the bank's own pages take a card, while the app watches the payment that proves it.
#include "screens/wallet/direct_debit_screen.h"

#include <set>

#include "app/platform/runtime.h"
#include "direct_debit_screen.sql.h"
#include "screens/wallet/cards.h"
#include "screens/wallet/payments.h"

namespace app {
namespace direct_debit_screen {

static Response resp_get_liga{"resp_get_liga"};
static Response resp_Cancel_token_procedure{"resp_Cancel_token_procedure", answers::any};
static Response Resp_Verify_Card_Approved{"Resp_Verify_Card_Approved"};
static Response Resp_Get_All_Payment_Matches{"Resp_Get_All_Payment_Matches"};
static Response Resp_Delete_Denied_Transaction{"Resp_Delete_Denied_Transaction"};
static Response Resp_Approved_Transaction_Added{"Resp_Approved_Transaction_Added"};

static Object label_santander_url, label_mensaje_3ds, img_94602703;
static Timer timercode_verify_card_approved = 0;

static std::string _Get_Payment_Approved_URL, _Get_Payment_Approved_URL_ID;
static std::string _Current_Santander_Sha256;  // of the latest request to the service
static const OfUser debit_of_user{_Get_Payment_Approved_URL, _Get_Payment_Approved_URL_ID,
                                  _Current_Santander_Sha256};

// The user's links that may still be paid, each with its day. One may be paid twice, so each is kept until it
// is over, also when the app ends or the user signs off. Enciphered, because anybody who has one can pay.
static const ToBeSent payment_links{"Payment_Link"};
static std::string kept_links() { return "$D_Payment_Link" + _Str(UserID); }
static List open_links() {
    return _String_to_Table(
        _dDen(_Read_From_Disk(kept_links()), build::card_keys.first, build::card_keys.second), "|");
}
static bool keep_links(const List& links) {
    std::string all;
    for (const std::string& link : links) all += (all.empty() ? "" : "|") + link;
    if (all.empty()) return _Delete_File(kept_links());
    return _Save_To_Disk(kept_links(), _dEnc(all, build::card_keys.first, build::card_keys.second));
}
static bool keep_link(const std::string& id, const std::string& day) {
    List links = open_links();
    links.add(id + field_separator + day);
    return keep_links(links);
}
static void forget_link(const std::string& id) {
    List others;
    for (const std::string& link : open_links())
        if (_Pick_Value(link, 1) != id) others.add(link);
    keep_links(others);
}
// After its day a link can't be paid any more, though the bank may decide later. Both days are the server's.
static void forget_if_over(const std::string& id, const std::string& today) {
    for (const std::string& link : open_links())
        if (_Pick_Value(link, 1) == id && _Date_Diff(_Pick_Value(link, 2), today) > 1) forget_link(id);
}

// ---- the direct-debit service

static std::string json_text(const std::string& text) {
    return "\"" + replace_plain(replace_plain(text, "\\", "\\\\"), "\"", "\\\"") + "\"";
}

static std::string json_line(const Parameters& pairs) {
    std::string line;
    for (const auto& [key, value] : pairs)
        line += (line.empty() ? "{" : ",") + json_text(key) + ": " + json_text(value);
    return line + "}";
}

static void ask_service(const std::string& path, const Row& customer, const Parameters& order,
                        Response& response, std::function<void()> on_answer) {
    const std::string credentials = customer["API_KEY"];
    Parameters body;
    double field = 0;
    for (const char* name : {"User", "Password", "IntegrationID", "BusinessID"})
        body.emplace_back(name, _Pick_Value_C(credentials, ++field, ","));
    body.insert(body.end(), order.begin(), order.end());

    engine::HttpRequest request;
    request.method = "POST";
    request.url = service(build::direct_debit_service) + "/Tarvelmoni/Service/" + path;
    request.headers = {{"Content-Type", "application/json; charset=utf-8"}};
    request.body = json_line(body);
    request.timeout_seconds = _default_network_timer_secs;
    _Current_Santander_Sha256 = _Sha256(request.body);
    request_text(std::move(request), response, std::move(on_answer));
}

// ---- a card from an approved payment

struct PaymentRecord {
    std::string link, id, response, reference, token, last4, brand;

    bool is_denied() const { return response == "denied"; }
    // The banks have a word for a refusal, and none for an approval. What the platform's other payments call
    // a refusal is none either, and a card that has no digits is no card.
    bool is_approved() const {
        const auto says = [&](const char* word) { return _Instr(1, response, word) > 0; };
        return !response.empty() && !last4.empty() && !says("denied") && !says("error") && !says("failed");
    }
};

static std::string brand_of(const std::string& type) {
    const double slash = _InstrRev(_Len(type), type, "/");
    const std::string name = slash == 0 ? "visa" : _Trim(_Lcase(_Mid(type, slash + 1, _Len(type))));
    if (_Instr(1, "visa mastercard amex discover", name) == 0 || name.empty()) return "Visa";
    const std::string known =
        _Decrypt(name, "visa,mastercard,amex,discover", "Visa,MasterCard,Amex,Discover");
    return known.empty() ? name : known;
}

// The stored text is JSON with other quotation marks. What can't be read has no response.
static PaymentRecord read_payment(const std::string& link, const Row& row) {
    const std::string text = replace_plain(replace_plain(row["DESCRIPTION"], "`", "\""), "*DQUOT*", "\"");
    const Tree payment = _Json_to_Array(replace_plain(text, "*", ""));
    const std::string& token = payment["number_tkn"];
    return {link,
            row["ID"],
            _Lcase(_Trim(payment["response"])),
            payment["reference"],
            token.empty() ? "Null" : token,
            payment["cc_number"],
            brand_of(payment["cc_type"])};
}

// How a look at the payments can end.
struct Outcome {
    std::function<void()> decided;     // the card is there, or the user was told why it isn't
    std::function<void()> waiting;     // for a payment
    std::function<void()> unanswered;  // it may be paid
};

static bool is_storing = false;  // between the approval and its booking, which then lasts by itself
static std::set<std::string> booked_payments;  // two looks may find the same one
static const OfUser payments_of_user{booked_payments};

static void New_Santander_Card_Added_to_User(const PaymentEnd& end, const std::string& card,
                                             const Outcome& outcome) {
    if (end.how == PaymentEnd::How::refused) return tell_payment(end, outcome.unanswered);  // no room for it
    if (!end.is_done()) return tell_payment(end, outcome.decided);
    _User_CCs = replace_plain(_User_CCs, card, "") + card;  // the wallet may have read it already
    outcome.decided();
}

static std::string payment_of(const std::string& id) { return "debit " + id; }

static void book_card(const PaymentRecord& payment, const std::string& card_token, const Outcome& outcome) {
    booked_payments.insert(payment.id);
    constexpr double verification_amount = 50;
    const double charge =
        _Val(_Str(_Rnd_Between(_Min_Test_Charge, _Max_Test_Charge - 1)) + "." + _Str(_Rnd_Between(0, 99)));
    const std::string card = card_record({.brand = payment.brand,
                                          .holder = _User_Full_Name,
                                          .number = "xxxxxxxxxxxx" + payment.last4,
                                          .year = "2099",
                                          .month = "12",
                                          .is_valid = true,
                                          .test_charge = charge,
                                          .token = card_token});
    pay({.booking = sql::store_debit_card,
         .values = {{"GeoF", _Current_UserPay_Geofence},
                    {"new_card", enciphered_card(card)},
                    {"uid", UserID},
                    {"tc", payment.brand + " " + payment.last4},
                    {"tcam", verification_amount},
                    {"UCC", payment.brand + "|" + payment.last4},
                    {"id", payment.id}},
         .about = payment_of(payment.id),
         .is_charged = true},
        [=](const PaymentEnd& end) { New_Santander_Card_Added_to_User(end, card, outcome); });
    if (!is_due(UserID, payment_of(payment.id)))
        booked_payments.erase(payment.id);  // the next look tries again
}

// A late answer begins no payment. This one is the user's own money, which he gets wherever he is by now. If
// he has signed off, a look after his next sign-in finds it.
static void Approved_Transaction_Added(const PaymentRecord& payment, const std::string& card_token,
                                       const Outcome& outcome) {
    is_storing = false;
    if (!Resp_Approved_Transaction_Added.found()) return outcome.unanswered();  // the next look tries again
    whatever_shows([&] { book_card(payment, card_token, outcome); });
}

static void store_card_of(const PaymentRecord& payment, const Outcome& outcome) {
    is_storing = true;
    _Visible(img_94602703, false);
    const std::string card_token = _Sha256(payment.id + "," + payment.last4);
    _DB_Retrieve_Light(
        _Server_URL, sql::keep_enrolment,
        {{"number_tkn", payment.token},
         {"cc_number", payment.last4},
         {"Current_Santander_Sha256", _Current_Santander_Sha256},
         {"Current_Santander_Reference", payment.reference},
         {"id_url", payment.link},
         {"id", payment.id},
         {"Zel_Card_Token", card_token},
         {"uid", UserID}},
        Resp_Approved_Transaction_Added, [=] { Approved_Transaction_Added(payment, card_token, outcome); },
        either_way);
}

static void tell_answer(const std::string& answer, const std::string& records = "...") {
    _Text(label_santander_url, _Get_Payment_Approved_URL_ID + "\n" + answer + "\n" + records);
}

static void Get_All_Payment_Matches(const std::string& link, const Outcome& outcome) {
    const Response& payments = Resp_Get_All_Payment_Matches;
    const bool has_none = payments["ID"].empty();
    if (has_none && payments.found()) forget_if_over(link, payments["TODAY"]);
    if (is_storing || payments.failed()) return outcome.unanswered();
    const std::string answer = Resp_Verify_Card_Approved.text();
    if (has_none) {
        tell_answer(answer, "Recs=0");
        return outcome.waiting();
    }
    for (const Row row : payments.DB_REC) {
        const PaymentRecord payment = read_payment(link, row);
        tell_answer(answer, "Resp=" + payment.response);
        if (booked_payments.contains(payment.id)) continue;
        if (payment.is_approved()) return store_card_of(payment, outcome);
        if (payment.is_denied())
            _DB_Retrieve_Light(
                _Server_URL, sql::delete_denied_payment, {{"id", payment.id}}, Resp_Delete_Denied_Transaction,
                [] {}, either_way);
    }
    outcome.waiting();
}

static void look_at_payments(const std::string& link, const Outcome& outcome) {
    _DB_Retrieve_Light(
        _Server_URL, sql::link_payments, {{"URL_Id", link}}, Resp_Get_All_Payment_Matches,
        [=] { Get_All_Payment_Matches(link, outcome); }, either_way);
}

// ---- the screen

static void img_94602703_ended_touch() {
    _Timer_Pause(timercode_verify_card_approved);
    _Remove("webview_add_credit_card");
    _Goto(screens::wallet);
}

static void show_new_card() {
    if (_a == screens::direct_debit) img_94602703_ended_touch();
}

static void go_on_waiting() {
    if (visit_is_over()) return;
    _Visible(img_94602703, true);
    _Timer_Resume(timercode_verify_card_approved);
}

static void Verify_Card_Approved_Completed() {
    const std::string answer = Resp_Verify_Card_Approved.text();
    tell_answer(answer);
    if (answer == "0") return go_on_waiting();
    look_at_payments(_Get_Payment_Approved_URL_ID, {show_new_card, go_on_waiting, go_on_waiting});
}

static void timercode_verify_card_approved_timer_listener() {
    _Timer_Pause(timercode_verify_card_approved);
    _Plain_Request(build::quorvia_server() + "/service/entregapagoligatoken/CheckPost.asp",
                   {{"URL_Id", _Get_Payment_Approved_URL_ID}}, Resp_Verify_Card_Approved,
                   unless_left(Verify_Card_Approved_Completed));  // the wallet looks after the link
}

static void monitoring_webview(const std::string& address) {
    const std::pair<const char*, const char*> steps[] = {
        {"executePayment", "Please wait dont close this window ..."},
        {"Auth3dsecure", "Authorizacion 3D ..."},
        {"AReqMessage", "Requesting response ..."},
        {"CRes", "Analyzing response ..."}};
    for (const auto& [word, state] : steps)
        if (_Instr(1, address, word) > 0) return _Text(label_mensaje_3ds, _Word(state));
    _Text(label_mensaje_3ds, _Word(steps[0].second));
}

constexpr double pages_top = 186;

static void create() {
    header_band("debit_band");
    img_94602703 = band_back("94602703", img_94602703_ended_touch);
    band_wait("wait_for_payment").show(true);  // it is paid on the bank's pages, and this one waits for that
    label_santander_url = text("santander_url", look::center, look::header_height / 2, 290, 60, "...",
                               look::caption, look::muted_on_dark, engine::Align::center);
    page_intro("add_card_3ds", 32, _Word("Add Card"), look::heading, look::ink);
    label_mensaje_3ds = text("mensaje_3ds", look::center, 158, look::inner_width, 28, "...", look::body,
                             look::danger, engine::Align::center);
    constexpr double between_looks_ms = 1500;
    timercode_verify_card_approved =
        screen_timer(between_looks_ms, timercode_verify_card_approved_timer_listener);
}

static void form64_Portrait_scene_beforeLoad() {
    use_settings_of_wallet();
    tell_answer("...");
    _Text(label_mensaje_3ds, _Word("Please wait ..."));
    go_on_waiting();
    _Create_Webview(true, "add_credit_card", look::center, (pages_top + look::height) / 2, look::width,
                    look::height - pages_top, _Get_Payment_Approved_URL, monitoring_webview);
}

// The back key does nothing here: a slip of the finger would end a payment at the bank.
static const Screen screen{{.number = 64, .create = create, .before_load = form64_Portrait_scene_beforeLoad}};

// ---- the way in

// The bank's pages ask for a card: they come enciphered, or from the machine that runs the service itself.
static bool is_safe(const std::string& url) {
    return url.starts_with("https://") || url.starts_with(service(build::direct_debit_service) + "/");
}

static Attempt adding;  // a card is stored all the same, but leads nobody back who has gone on

static void Obtain_Santander_Liga(const std::string& today, const std::function<void()>& on_refused) {
    const Tree reply = _Json_to_Array(resp_get_liga.text());
    const std::string url = reply["url"];
    if (reply["code"].value().text() != "success" || !is_safe(url)) {
        on_refused();
        return _Msgbox("", _Word("We are having some connection problems with our credit card system; please "
                                 "try again later or contact our customer service department to verify this "
                                 "situation."));
    }
    _Get_Payment_Approved_URL = url;
    _Get_Payment_Approved_URL_ID = _Mid(url, _InstrRev(_Len(url), url, "/") + 1, _Len(url));
    if (keep_link(_Get_Payment_Approved_URL_ID, today)) return _Goto(screens::direct_debit);
    on_refused();
    _Msgbox("", phone_is_full());  // nobody would find what he pays there
}

static std::string new_reference() { return _Random_Digits(15); }

// Nobody pays once more because he hasn't heard of his last payment: its card shows in place of another one.
static void settle_links(const List& links, double next, const std::function<void()>& on_settled,
                         const std::function<void()>& on_refused) {
    if (next > links.count()) return on_settled();
    const auto show_card = adding.unless_over([on_refused] {
        on_refused();
        _Goto(screens::wallet);
    });
    const auto stop = adding.unless_over([on_refused] {
        on_refused();
        network_error();
    });
    look_at_payments(_Pick_Value(links[next], 1),
                     {show_card, [=] { settle_links(links, next + 1, on_settled, on_refused); }, stop});
}

static void ask_for_link(const Row& customer, const std::function<void()>& on_refused) {
    const std::string today = customer["TODAY"];
    ask_service("GenerarLigaDomiciliacionIndi", customer,
                {{"PaymentTypes", "41"},
                 {"Id", "0000000001"},
                 {"Description", "Pago de verificacion para agregar tarjeta al sistema."},
                 {"Amount", "5000"},
                 {"Reference", new_reference()},
                 {"ExpirationDate", today}},
                resp_get_liga, adding.unless_over([=] { Obtain_Santander_Liga(today, on_refused); }));
}

}  // namespace direct_debit_screen

bool pays_by_direct_debit(const std::string& payment_method) {
    return _Lcase(_Left(payment_method, 9)) == "santander";
}

void add_debit_card(const Row& customer, std::function<void()> on_refused) {
    using namespace direct_debit_screen;
    for (const std::string& id : booked_payments)
        if (!can_begin_payment(payment_of(id))) return on_refused();
    adding.begin();
    settle_links(
        open_links(), 1, [=] { ask_for_link(customer, on_refused); }, on_refused);
}

void finish_debit_card(std::function<void()> on_added) {
    using namespace direct_debit_screen;
    if (is_storing) return;
    const auto go_on = [on_added] {
        on_added();
        finish_debit_card(on_added);  // one card is made at a time
    };
    for (const std::string& link : open_links())
        look_at_payments(_Pick_Value(link, 1), {go_on, [] {}, [] {}});
}

void cancel_direct_debit(const Row& customer, const std::string& debit_token,
                         std::function<void(bool)> on_end) {
    using namespace direct_debit_screen;
    const auto answered = [=] {
        if (resp_Cancel_token_procedure.failed()) return on_end(false);
        // The service may confirm in any words, also with a page: the server has answered just before, so it
        // is no hotel's. A code of another kind is the one that it refuses with. Where that comes again, it
        // has no such mandate any more: the answer that ended it got lost.
        static std::string refused;
        const std::string code = _Json_to_Array(resp_Cancel_token_procedure.text())["code"];
        const bool is_ended = code.empty() || code == "success";
        on_end(is_ended || std::exchange(refused, debit_token) == debit_token);
    };
    ask_service("CancelarDomiciliacionIndi", customer,
                {{"Token", debit_token}, {"Tkn_reference", new_reference()}}, resp_Cancel_token_procedure,
                answered);
}

}  // namespace app

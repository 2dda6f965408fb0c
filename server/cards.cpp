// A stand-in for the outside card gateway and the bank's direct debit. It keeps no card number and no CVC.
#include "server/cards.h"

#include <cstdlib>

#include "server/codec.h"
#include "server/database.h"
#include "server/functions.h"
#include "server/html.h"
#include "server/json.h"
#include "server/listener.h"
#include "server/messages.h"
#include "server/web.h"

namespace server {

namespace {

using Json = nlohmann::json;
using Fields = std::vector<std::string>;

// Text taken from a request may hold bytes that are no valid UTF-8. The default dump throws on
// them; with replace they become the replacement character.
void answer_json(Response& response, const Json& json) {
    response.set_content(json.dump(-1, ' ', false, Json::error_handler_t::replace), "application/json");
}

// A refusal is ordinary JSON whose "response" starts with "error: ", such as "error:
// Unknown_Card". Status 400 is kept for requests that signed_fields can't read.
void refuse(Response& response, const std::string& reason) {
    answer_json(response, {{"response", "error: " + reason}});
}

// The fields of a signed request, or nothing when it is damaged.
std::optional<Fields> signed_fields(const Request& request, size_t count) {
    std::string data = parameter(request, "Data"), digest = parameter(request, "Hash256");
    // sha256 writes lower-case digits, so a digest in capitals must be lowered before the
    // comparison. The cast is needed because tolower is undefined for negative char values.
    for (char& c : digest) c = static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
    if (digest != sha256(data)) return std::nullopt;
    // Starting with one empty field keeps empty values in their places: "a||b" gives "a", "" and
    // "b". Text that is no base64 leaves one empty field, which the count below refuses.
    Fields fields(1);
    for (char c : base64_decode(data).value_or("")) {
        if (c == '|')
            fields.emplace_back();
        else
            fields.back() += c;
    }
    // The exact count lets callers index without further checks: with 11 fields, which take ten
    // bars, f[10] exists.
    return fields.size() == count ? std::optional(fields) : std::nullopt;
}

// Both lengths are inclusive. Signs, blanks and points are refused, so the text can go into a
// record or a comparison as it is.
bool is_digits(const std::string& text, size_t least, size_t most) {
    return text.size() >= least && text.size() <= most &&
           text.find_first_not_of("0123456789") == std::string::npos;
}

std::optional<double> amount_of(const std::string& text) {
    char* end = nullptr;
    double amount = std::strtod(text.c_str(), &end);
    // strtod also takes signs, exponents, hexadecimal and "inf", which the character test keeps
    // out. The end test refuses "1.2.3", where strtod stops at the second point, and "." alone. An
    // empty text would pass both, so it is tested first.
    bool plain = !text.empty() && text.find_first_not_of("0123456789.") == std::string::npos && *end == '\0';
    return plain ? std::optional(amount) : std::nullopt;
}

// Gives a user one lasting token. A repeated call answers the same token with an error text in
// "response", so the caller can go on with "id" either way.
void create_customer_token(const Request& request, Response& response) {
    auto fields = signed_fields(request, 10);
    if (!fields) return answer_error(response, 400);
    const std::string &email = (*fields)[7], &user = (*fields)[9];
    Database& db = Database::local();
    if (db.run("SELECT 1 FROM Users WHERE ID=? AND EMAIL=lower(trim(?))", {user, email}).empty())
        return refuse(response, "Unknown_Customer");
    // Four values in the order User, Password, IntegrationID, BusinessID. direct_debit_customer
    // joins the same four with commas and compares the whole text, so order and separator must
    // stay alike in both places.
    std::string credentials =
        random_digits(8) + "," + random_token() + "," + random_digits(6) + "," + random_digits(6);
    db.run(
        "INSERT INTO Gateway_Customers (CUSTOMER_TOKEN,USER_ID,BLOCKED,PAYMENT_METHOD,API_KEY) "
        "VALUES (?,?,'F','card',?) ON CONFLICT DO NOTHING",
        {random_token(), user, credentials});
    // Must be read before the next query, because each run sets the count back to 0. It is 0 when
    // the conflict clause skipped the row.
    bool is_new = db.changed() == 1;
    // Read back from the table: after a conflict the random token offered above was not stored,
    // and the earlier one counts.
    Rows customer = db.run("SELECT CUSTOMER_TOKEN FROM Gateway_Customers WHERE USER_ID=?", {user});
    answer_json(response, {{"response", is_new ? "OK" : "error:customer_type_and_id_already_on_system"},
                           {"id", customer.get("CUSTOMER_TOKEN")}});
}

// Marks a test charge, so that a repeated request for it is known. The key lives as long as the server: what
// lies in the database tells nothing about the card's number.
std::string mark_of(const std::string& number, const std::string& amount) {
    // Made once, at the first call. After a restart the same number and amount give another mark,
    // so a repetition is then taken for a new card.
    static const std::string key = random_token();
    // The blank keeps number and amount apart. Without it, a number of 15 digits with amount
    // "12.50" would run together just like the same number with a 1 added and amount "2.50".
    return sha256(key + number + " " + amount);
}

// Comparing as text works because both sides have the form yyyy-mm with leading zeros; callers
// check the lengths first. A card still counts in its last month: "2030-05" is not less than
// "2030-05".
bool has_expired(const std::string& year, const std::string& month) {
    return year + "-" + month < now().substr(0, 7);
}

// Stores a card together with the amount of its test charge. charge_card takes the card once
// CONFIRMED is 'T', which confirm_card sets when the user names that amount.
void create_card_token(const Request& request, Response& response) {
    auto fields = signed_fields(request, 11);
    if (!fields) return answer_error(response, 400);
    const Fields& f = *fields;
    const std::string &customer = f[1], &user = f[3], &number = f[4], &month = f[5], &year = f[6],
                      &cvc = f[7];
    auto amount = amount_of(f[9]);
    Database& db = Database::local();
    Rows owner = db.run(
        "SELECT u.EMAIL FROM Gateway_Customers g JOIN Users u ON u.ID=g.USER_ID WHERE g.CUSTOMER_TOKEN=? "
        "AND g.USER_ID=? AND g.BLOCKED='F'",
        {customer, user});
    // The order matters: the digits of year and month are checked before has_expired compares
    // them, and amount is tested before it is read. Whatever fails, the answer is the same
    // "failed".
    bool good = !owner.empty() && is_digits(number, 15, 16) && is_digits(month, 2, 2) &&
                is_digits(year, 4, 4) && is_digits(cvc, 3, 4) && !has_expired(year, month) && amount &&
                *amount > 0;
    if (!good) return answer_json(response, {{"response", "failed"}});

    // The number has at least 15 digits here, so taking the last four can't run out of range.
    // Beyond those four, it is stored only inside the mark.
    std::string token = random_token(), mark = mark_of(number, f[9]),
                last4 = number.substr(number.size() - 4);
    // Looking for an earlier card and adding a new one share a transaction, so two equal requests
    // at the same time give one card and one message.
    db.transaction([&] {
        Rows earlier = db.run(
            "SELECT CARD_TOKEN FROM Gateway_Cards WHERE CUSTOMER_TOKEN=? AND REQUEST_HASH=? "
            "AND REMOVED='F'",
            {customer, mark});
        // The caller gets the first card's token again, and the early return skips both the insert
        // and a second bank statement.
        if (!earlier.empty()) return (void)(token = earlier.get("CARD_TOKEN"));  // its answer was lost
        db.run(
            "INSERT INTO Gateway_Cards (CARD_TOKEN,CUSTOMER_TOKEN,LAST4,TEST_AMOUNT,PAYMENT_METHOD,"
            "REQUEST_HASH) VALUES (?,?,?,?,'card',?)",
            {token, customer, last4, f[9], mark});
        // What the cardholder would now read at the bank.
        write_outbox({"email", owner.get("EMAIL"), "Bank statement",
                      "Card ending " + last4 + "\nCharged: " + f[9] + " " + f[10]});
    });
    answer_json(response, {{"id", token}});
}

// False when the trip isn't the payer's, isn't open, or has another total or way to pay.
bool is_payable(Database& db, const std::string& order_number, const std::string& user,
                const std::string& cents) {
    // Values are bound as text, and SQLite never finds a text equal to a number, hence the CAST.
    // Whole cents also avoid comparing fractions: the caller's total must match to the cent.
    const Rows trip = db.run(
        "SELECT 1 FROM Orders WHERE KIND='TRIP' AND ORDER_NUMBER=? AND PASSENGER_ID=? "
        "AND ORDER_TYPE='Ride in Progress' AND PAID='F' AND PAYMENT_METHOD NOT IN ('Cash','Wallet') "
        "AND WHOLE_CENTS(AMOUNT_TOTAL_PAID)=CAST(? AS INTEGER)",
        {order_number, user, cents});
    return !trip.empty();
}

// Why a card can't be charged, "" when it was. Only charges are kept: a refused payment can be tried again.
std::string charge_card(Database& db, const Fields& f) {
    // The positions are those of a signed payment request. charge_trip_to_card fills the same ones
    // by hand, so a change here must be made there too. Callers hold a transaction around this
    // function, so that no other charge comes between the look for an earlier one and the insert.
    const std::string &customer = f[1], &card = f[2], &currency = f[3], &cents = f[4], &number = f[8],
                      &what = f[10];
    Rows owner = db.run("SELECT USER_ID,BLOCKED FROM Gateway_Customers WHERE CUSTOMER_TOKEN=?", {customer});
    if (owner.empty()) return "Unknown_Customer";
    // Looked up before the checks on blocking, card and trip: a charge that went through is
    // approved again on repetition, even if the customer was blocked or the trip was paid since.
    Rows earlier =
        db.run("SELECT CUSTOMER_TOKEN,CARD_TOKEN,CENTS FROM Gateway_Charges WHERE ORDER_NUMBER=?", {number});
    if (!earlier.empty()) {
        // The fields must stand in the order of the SELECT. The comparison is one of texts, so
        // cents must be written in one way, without leading zeros.
        bool repeated = earlier.rows.front() == Fields{customer, card, cents};
        return repeated ? "" : "Order_Number_in_Use";
    }
    if (owner.get("BLOCKED") == "T") return "Customer_is_Blocked.";
    // The card must belong to this very customer; another customer's card gets the same answer as
    // one that doesn't exist.
    const Rows known = db.run(
        "SELECT 1 FROM Gateway_Cards WHERE CARD_TOKEN=? AND CUSTOMER_TOKEN=? AND CONFIRMED='T' "
        "AND REMOVED='F'",
        {card, customer});
    if (known.empty()) return "Unknown_Card";
    if (what == "Ride Payment" && !is_payable(db, number, owner.get("USER_ID"), cents))
        return "Trip_not_Payable";
    db.run(
        "INSERT INTO Gateway_Charges (ORDER_NUMBER,CUSTOMER_TOKEN,CARD_TOKEN,CENTS,CURRENCY,DESCRIPTION,"
        "REPLY,FECHO) VALUES (?,?,?,?,?,?,'approved',NOW())",
        {number, customer, card, cents, currency, what});
    return "";
}

// The cheap checks come before the transaction, so a malformed request never waits for the write
// lock.
void process_card_payment(const Request& request, Response& response) {
    auto fields = signed_fields(request, 11);
    if (!fields) return answer_error(response, 400);
    const std::string &cents = (*fields)[4], &order_number = (*fields)[8];
    // Refusing a leading zero rules out "0" as well as "0500", which charge_card would not
    // recognize as a repetition of "500". Twelve digits fit easily into SQLite's 64-bit integers.
    if (!is_digits(cents, 1, 12) || cents.front() == '0') return refuse(response, "Wrong_Amount");
    // Charges are told apart by order number. With an empty one, separate payments would look like
    // repetitions of each other or be refused as already in use.
    if (order_number.empty()) return refuse(response, "No_Order_Number");
    Database& db = Database::local();
    std::string reason;
    db.transaction([&] { reason = charge_card(db, *fields); });
    if (!reason.empty()) return refuse(response, reason);
    answer_json(response, {{"response", "approved"}});
}

// An unconfirmed card whose TRIES has reached 5 no longer matches in confirm_card, even with the
// right amount.
constexpr int most_tries = 5;

// A demo card was never charged: its amount went out by e-mail.
bool confirm_demo_card(Database& db, const std::string& email, double amount) {
    // Looks through the latest 20 such messages, newest first, so an older code still counts while
    // it is among them.
    Rows sent = db.run(
        "SELECT BODY FROM Outbox WHERE CHANNEL='email' AND TARGET=? "
        "AND TEMPLATE='Demo Credit Card Validation' ORDER BY ID DESC LIMIT 20",
        {email});
    // The number starts after the six characters of "CODE: ". Exact equality works because atof
    // and strtod read alike: "12.5" and "12.50" give the same double.
    for (const auto& mail : sent.rows)
        if (mail.front().starts_with("CODE: ") && std::atof(mail.front().c_str() + 6) == amount) return true;
    return false;
}

// The app doesn't say which card it means: any card of the user that was charged this amount is confirmed. A
// wrong amount uses up a try of every card that still waits.
bool confirm_card(Database& db, const std::string& email, const std::string& amount) {
    // 'F' sorts before 'T', so a waiting card is preferred, the oldest first. A confirmed card
    // still matches, so repeating the right amount gives "OK" and costs no try. The margin of
    // 0.001 absorbs rounding but is far below one cent.
    Rows card = db.run(
        "SELECT c.CARD_TOKEN FROM Gateway_Cards c JOIN Gateway_Customers g USING (CUSTOMER_TOKEN) "
        "JOIN Users u ON u.ID=g.USER_ID WHERE u.EMAIL=? AND c.REMOVED='F' "
        "AND ABS(c.TEST_AMOUNT-CAST(? AS REAL))<0.001 "
        "AND (c.CONFIRMED='T' OR c.TRIES<CAST(? AS INTEGER)) ORDER BY c.CONFIRMED,c.rowid LIMIT 1",
        {email, amount, std::to_string(most_tries)});
    if (!card.empty()) {
        // Harmless when the card was confirmed before. The charge below is numbered 'card ' plus
        // the token, so on a repetition it meets the first one and is skipped.
        db.run("UPDATE Gateway_Cards SET CONFIRMED='T' WHERE CARD_TOKEN=?", {card.get("CARD_TOKEN")});
        // The user gets the test charge back into the wallet, once.
        db.run(
            "INSERT INTO Gateway_Charges (ORDER_NUMBER,CUSTOMER_TOKEN,CARD_TOKEN,CENTS,DESCRIPTION,REPLY) "
            "SELECT 'card '||CARD_TOKEN,CUSTOMER_TOKEN,CARD_TOKEN,WHOLE_CENTS(TEST_AMOUNT),'Card Validation',"
            "'approved' FROM Gateway_Cards WHERE CARD_TOKEN=? ON CONFLICT DO NOTHING",
            {card.get("CARD_TOKEN")});
        return true;
    }
    // Confirmed cards keep their count. For an unknown e-mail the inner query is empty and nothing
    // changes.
    db.run(
        "UPDATE Gateway_Cards SET TRIES=TRIES+1 WHERE CONFIRMED='F' AND CUSTOMER_TOKEN IN "
        "(SELECT CUSTOMER_TOKEN FROM Gateway_Customers g JOIN Users u ON u.ID=g.USER_ID WHERE u.EMAIL=?)",
        {email});
    return false;
}

void authenticate_card(const Request& request, Response& response) {
    std::string email = parameter(request, "vEmail"), code = parameter(request, "vCodigo");
    // The first "__64__" is turned into "@"; 6 is its length.
    if (size_t at = email.find("__64__"); at != std::string::npos) email.replace(at, 6, "@");
    auto amount = amount_of(code);
    if (email.empty() || !amount || *amount <= 0) return answer_text(response, "NO");
    Database& db = Database::local();
    // The settings are those of the area where the user registered. An unknown user gives no row,
    // so get returns "" and demo is false.
    bool demo = db.run(
                      "SELECT PAYMENTS_DEMO FROM Settings JOIN Users u ON u.EMAIL=? WHERE Settings.ID="
                      "SETTINGS_OF(u.GEOFENCE_REG)",
                      {email})
                    .get("PAYMENTS_DEMO") == "T";
    bool confirmed = false;
    db.transaction([&] {
        // A match among the demo messages ends the search, so no card is changed and no try is
        // used. Otherwise the real cards are tried with the text itself, which the query converts.
        confirmed = (demo && confirm_demo_card(db, email, *amount)) || confirm_card(db, email, code);
    });
    answer_text(response, confirmed ? "OK" : "NO");
}

// ---- Direct debit. A link is a Link_Payments row that no list shows (USED is T) until the bank has decided;
// each decision adds a row of its own, so that a refused payment can be tried again on the same link.

std::string member(const Json& json, const char* name) {
    // A missing member and one that is no string both give "": a Reference sent as the number 5 is
    // treated as absent.
    auto found = json.find(name);
    return found != json.end() && found->is_string() ? found->get<std::string>() : "";
}

// The customer whose four credentials the request holds, "" when there is none. A blocked one may only
// cancel.
std::string direct_debit_customer(const Json& order, bool cancels = false) {
    if (!order.is_object()) return "";
    // A member that is missing leaves its place between the commas empty, so the joined text can't
    // match a full set of credentials.
    std::string credentials = member(order, "User") + "," + member(order, "Password") + "," +
                              member(order, "IntegrationID") + "," + member(order, "BusinessID");
    // Without cancels the parameter repeats 'F', so blocked customers are left out; with it, 'T'
    // lets them in. No row gives "".
    return Database::local()
        .run(
            "SELECT CUSTOMER_TOKEN FROM Gateway_Customers WHERE API_KEY=? AND API_KEY<>'' AND BLOCKED IN "
            "('F',?)",
            {credentials, cancels ? "T" : "F"})
        .get("CUSTOMER_TOKEN");
}

// Stored payment records hold backquotes for quotation marks.
std::string record_text(const Json& record) {
    // {"response":"open"} is stored as {`response`:`open`}. No value may hold a backquote of its
    // own, since record_of would turn it into a quotation mark and break the JSON.
    std::string text = record.dump(-1, ' ', true, Json::error_handler_t::replace);
    for (char& c : text)
        if (c == '"') c = '`';
    return text;
}

// Undoes record_text, on its own copy of the text. Callers test is_object(), because a link
// without an open row gives an empty text.
Json record_of(std::string text) {
    for (char& c : text)
        if (c == '`') c = '"';
    return read_json(text);
}

void create_payment_link(const Request& request, Response& response) {
    Json order = read_json(request.body);
    std::string reference = order.is_object() ? member(order, "Reference") : "";
    std::string customer = direct_debit_customer(order);
    // Being digits alone, the reference can't bring a backquote into the record.
    if (customer.empty() || !is_digits(reference, 1, 32)) return answer_json(response, {{"code", "error"}});
    std::string link = random_token();
    // No card is known at this point: the four digits are random and serve as the card's ending on
    // the payment page. The "open" written here is what open_link searches for.
    Json record = {{"response", "open"},
                   {"reference", reference},
                   {"number_tkn", random_token()},
                   {"cc_number", random_digits(4)},
                   {"cc_type", "DEBITO/VISA"}};
    Database::local().run(
        "INSERT INTO Link_Payments (URL_ID,CUSTOMER_TOKEN,DESCRIPTION,USED) VALUES (?,?,?,'T')",
        {link, customer, record_text(record)});
    // The address ends in 32 lower-case hexadecimal digits, which is what the routes under /Bank
    // accept.
    answer_json(response,
                {{"code", "success"},
                 {"url", "http://" + request.get_header_value("Host") + "/Bank/executePayment/" + link}});
}

// A cancelled enrolment can't be charged any more.
void cancel_enrolment(const Request& request, Response& response) {
    Json order = read_json(request.body);
    std::string customer = direct_debit_customer(order, true);
    if (customer.empty()) return answer_json(response, {{"code", "error"}});
    std::string token = member(order, "Token");
    // A request without Token gives "", and the last condition keeps that from matching the cards
    // that have no debit token. For a card taken back to 'F', charge_card answers Unknown_Card.
    // The reply is "success" even when no card matched.
    Database::local().run(
        "UPDATE Gateway_Cards SET CONFIRMED='F' WHERE CUSTOMER_TOKEN=? AND DEBIT_TOKEN=? AND DEBIT_TOKEN<>''",
        {customer, token});
    answer_json(response, {{"code", "success"}});
}

// "1" means that the bank has decided, whether it approved or denied; the outcome itself is in the
// record.
void check_payment_link(const Request& request, Response& response) {
    Rows paid = Database::local().run("SELECT 1 FROM Link_Payments WHERE URL_ID=? AND USED='F' LIMIT 1",
                                      {parameter(request, "URL_Id")});
    answer_text(response, paid.empty() ? "0" : "1");
}

// The common end of a SELECT, an INSERT and a DELETE, with the link as its one parameter. The
// backquotes make instr look for the whole value `open`, not for these letters inside another one.
constexpr const char* open_link =
    "FROM Link_Payments WHERE URL_ID=? AND USED='T' AND instr(DESCRIPTION,'`open`')>0";

Json record_of_link(const std::string& link) {
    return record_of(
        Database::local().run(std::string("SELECT DESCRIPTION ") + open_link, {link}).get("DESCRIPTION"));
}

// Text and controls go into the page as HTML, so callers must escape whatever isn't fixed text.
void answer_bank_page(Response& response, const std::string& text, const std::string& controls) {
    answer_page(
        response, "Bank",
        "<main class=narrow><section><h1>Your bank</h1><p>" + text + "</p>" + controls + "</section></main>");
}

// Also the answer for a link that never existed: record_of_link gives no object in either case.
void answer_closed_link(Response& response) {
    answer_bank_page(response, "This payment link is closed. You can return to the app.", "");
}

// The link comes from a route that admits hexadecimal digits alone, so it needs no escaping here.
std::string next_page(const std::string& page, const std::string& link, const std::string& label) {
    return "<a class=\"button filled\" href=\"/Bank/" + page + "/" + link + "\">" + label + "</a>";
}

// First of three pages: executePayment, Auth3dsecure, AReqMessage. They only read, so they can be
// reloaded or left at will; the form on the last one posts to decide_payment.
void show_payment(const Request& request, Response& response) {
    std::string link = request.matches[1];
    Json record = record_of_link(link);
    if (!record.is_object()) return answer_closed_link(response);
    answer_bank_page(response,
                     "Verification payment of <b>$50.00</b> with your card ending <b>" +
                         escape_html(member(record, "cc_number")) + "</b>.",
                     next_page("Auth3dsecure", link, "Continue"));
}

void show_authentication(const Request& request, Response& response) {
    std::string link = request.matches[1];
    // Checked anew on each page, as the link may have been approved in another window meanwhile.
    if (!record_of_link(link).is_object()) return answer_closed_link(response);
    answer_bank_page(response, "We must make sure that it is you who pays.",
                     next_page("AReqMessage", link, "Identify me"));
}

void show_decision(const Request& request, Response& response) {
    std::string link = request.matches[1];
    if (!record_of_link(link).is_object()) return answer_closed_link(response);
    answer_bank_page(response, "Do you approve this payment of <b>$50.00</b>?",
                     "<form method=post action=\"/Bank/CRes/" + link +
                         "\"><button class=filled name=answer value=approve>Approve</button> "
                         "<button class=danger name=answer value=deny>Deny</button></form>");
}

void decide_payment(const Request& request, Response& response) {
    std::string link = request.matches[1], decision = parameter(request, "answer");
    if (decision != "approve" && decision != "deny") return answer_error(response, 400);
    bool approved = decision == "approve", decided = false;
    Database& db = Database::local();
    db.transaction([&] {
        // Read inside the transaction: of two approvals at the same time, the second finds no open
        // row, leaves decided false and gets the page for a closed link.
        Json record = record_of_link(link);
        if (!record.is_object()) return;
        // Approval turns the open row into a charge of 5000 cents, the $50.00 shown on the pages.
        if (approved) {
            // As the test charge of a card, these 50 go to the user's wallet.
            db.run(std::string(
                       "INSERT INTO Gateway_Charges (ORDER_NUMBER,CUSTOMER_TOKEN,CENTS,DESCRIPTION,"
                       "REPLY) SELECT 'link '||URL_ID,CUSTOMER_TOKEN,5000,'Card Validation','approved' ") +
                       open_link,
                   {link});
            // Must follow the INSERT, which reads the customer from this row. A denial skips it,
            // so the link stays open and "Try again" works.
            db.run(std::string("DELETE ") + open_link, {link});
        }
        // The record was read before the row was deleted, so it still holds the reference and the
        // other values for the new row.
        record["response"] = approved ? "approved" : "denied";
        // USED 'F' makes the decision visible to check_payment_link. Two denials and an approval
        // leave three such rows for one link.
        db.run("INSERT INTO Link_Payments (URL_ID,DESCRIPTION,USED) VALUES (?,?,'F')",
               {link, record_text(record)});
        decided = true;
    });
    if (!decided) return answer_closed_link(response);
    if (approved)
        return answer_bank_page(response, "<b class=good>Payment approved.</b> The app goes on by itself.",
                                "");
    answer_bank_page(response, "<b class=bad>Payment denied.</b>",
                     next_page("executePayment", link, "Try again"));
}

}  // namespace

// Builds the fields of a payment request from the stored trip and takes the same path as
// process_card_payment. Calling it again after a success returns true without a second charge, as
// long as card and total are unchanged.
bool charge_trip_to_card(const std::string& trip) {
    Database& db = Database::local();
    const Rows order = db.run(
        "SELECT CUSTOMER_TOKEN,CARD_TOKEN,WHOLE_CENTS(AMOUNT_TOTAL_PAID) AS CENTS,ORDER_NUMBER,"
        "CURRENCY_OF(GEOFENCE) AS CURRENCY FROM Orders WHERE ID=? AND ORDER_NUMBER<>''",
        {trip});
    if (order.empty()) return false;
    // Eleven fields, so that index 10 exists; those not set stay empty and charge_card doesn't
    // read them.
    Fields fields(11);
    fields[1] = order.get("CUSTOMER_TOKEN");
    fields[2] = order.get("CARD_TOKEN");
    fields[3] = order.get("CURRENCY");
    fields[4] = order.get("CENTS");
    fields[8] = order.get("ORDER_NUMBER");
    // Must be exactly this text: it makes charge_card check with is_payable that the trip is open
    // and unpaid.
    fields[10] = "Ride Payment";
    std::string reason;
    // Inside a caller's transaction this joins it, and the charge then stands or falls with the
    // caller's other changes.
    db.transaction([&] { reason = charge_card(db, fields); });
    return reason.empty();
}

void add_card_routes(Listener& server) {
    server.get("/Create_Customer_Token", create_customer_token);
    server.get("/Create_Card_Token", create_card_token);
    server.get("/Process_Card_Payment", process_card_payment);
    server.get("/Autenticate_Card_From_App", authenticate_card);

    server.post("/Tarvelmoni/Service/GenerarLigaDomiciliacionIndi", create_payment_link);
    server.post("/Tarvelmoni/Service/CancelarDomiciliacionIndi", cancel_enrolment);
    // Paths are regular expressions, so the point is escaped to match just a point.
    server.get(R"(/service/entregapagoligatoken/CheckPost\.asp)", check_payment_link);
    server.get("/Bank/executePayment/([0-9a-f]+)", show_payment);
    server.get("/Bank/Auth3dsecure/([0-9a-f]+)", show_authentication);
    server.get("/Bank/AReqMessage/([0-9a-f]+)", show_decision);
    server.get("/Bank/CRes/([0-9a-f]+)", show_decision);  // for a user who comes back to this address
    server.post("/Bank/CRes/([0-9a-f]+)", decide_payment);
}

}  // namespace server

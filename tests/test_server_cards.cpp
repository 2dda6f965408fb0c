/*
 * Plays the app against a test server and checks how cards are registered, confirmed, charged and
 * debited through a bank link. The fixture starts each test with the user Ana and her customer
 * token, and its helpers send signed requests whose replies the tests compare. A card goes through
 * create_card and confirm before pay can charge it. Much of what matters isn't in the reply, so
 * the tests also read and change the tables with sql(), for instance to count charges or to block
 * a customer.
 */
#include <nlohmann/json.hpp>

#include "app/values/encoding.h"
#include "server/codec.h"
#include "server_world.h"

namespace {

using Json = nlohmann::json;
using Fields = std::vector<std::string>;

class Cards : public ServerWorld {
  protected:
    // The members initialised at the end of the class come before this body, so Ana and her
    // customer token are created before this row is added.
    Cards() { add("Settings", {{"AVAILABLE_AREA", ""}, {"PAYMENTS_DEMO", "F"}}); }

    // Joins the fields with "|", encodes them as Base64 and sends them with the SHA-256 of the
    // encoded text, not of the plain one. Any damage goes into the hash alone, so the server gets
    // intact data with a signature that doesn't fit.
    std::string sign(const std::string& path, const Fields& fields, const std::string& damage = "") {
        std::string text;
        for (size_t i = 0; i < fields.size(); ++i) text += (i ? "|" : "") + fields[i];
        std::string data = app::_Enc_base64(text);
        return get(path, {{"Hash256", server::sha256(data + damage)}, {"Data", data}});
    }
    // The joined text carries no field names, so the position of each value is all that tells it
    // apart. Keep the order when changing the list; the same holds for create_card and pay.
    std::string create_customer(const std::string& user, const std::string& email) {
        return sign("/Create_Customer_Token",
                    {"m", "Ana Rivero", "Calle 1", "Playa", "QR", "MX", "984", email, "Rider", user});
    }
    // The amount is that of the test charge, which confirm has to name later. Number and year have
    // valid defaults, so a test can spoil one of them alone.
    std::string create_card(const std::string& customer, const std::string& user, const std::string& amount,
                            const std::string& number = "4111111111111111",
                            const std::string& year = "2099") {
        return sign("/Create_Card_Token",
                    {"m", customer, "Rider", user, number, "12", year, "123", "ANA", amount, "MXN"});
    }
    // The address is written with __64__ in place of @, whose character code is 64. No card token
    // is sent: the address and the amount have to identify the card.
    std::string confirm(const std::string& amount, const std::string& email = "ana__64__demo.test") {
        return get("/Autenticate_Card_From_App", {{"vEmail", email}, {"vCodigo", amount}});
    }
    // Takes whole cents, while orders and wallets hold units: "1999" pays an order of 19.99. The
    // order number is what lets the server recognise a repeated payment.
    std::string pay(const std::string& card, const std::string& cents, const std::string& order,
                    const std::string& what = "Wallet Recharge") {
        return sign("/Process_Card_Payment",
                    {"m", customer_, card, "MXN", cents, "000", "", "000", order, "F", what});
    }
    std::string add_confirmed_card() {
        std::string card = Json::parse(create_card(customer_, ana_, "12.7"))["id"];
        confirm("12.7");
        return card;
    }

    // Books a card's money as the app does, with a number of its own, and returns Ana's balance.
    std::string to_wallet(const std::string& amount) {
        add("Orders", {{"KIND", "WALLET"},
                       {"ORDER_TYPE", "Wallet Recharge"},
                       {"ORDER_NUMBER", "to wallet"},
                       {"PASSENGER_ID", ana_},
                       {"AMOUNT_TOTAL_PAID", amount}});
        return sql("SELECT WALLET_BALANCE FROM Wallets WHERE USER_ID=?", {ana_});
    }

    // Must stay above customer_, whose initial value uses it; members are initialised in the order
    // of their declaration.
    std::string ana_ = add("Users", {{"FIRST_NAME", "Ana"}, {"EMAIL", "ana@demo.test"}});
    std::string customer_ = Json::parse(create_customer(ana_, "ana@demo.test"))["id"];
};

const std::string approved = R"({"response":"approved"})";

TEST_F(Cards, OneCustomerForEachUser) {
    // The fixture has registered Ana already. The error comes with her existing token, so an app
    // that lost the first reply can still go on.
    Json again = Json::parse(create_customer(ana_, "ana@demo.test"));
    EXPECT_EQ(again["response"], "error:customer_type_and_id_already_on_system");
    EXPECT_EQ(again["id"], customer_);
    // BLOCKED and PAYMENT_METHOD joined: "F" and "card".
    EXPECT_EQ(
        sql("SELECT BLOCKED||PAYMENT_METHOD FROM Gateway_Customers WHERE CUSTOMER_TOKEN=?", {customer_}),
        "Fcard");
    // The address has to belong to the user: Ana's id with another address is refused just like an
    // id that doesn't exist.
    EXPECT_EQ(create_customer(ana_, "eva@demo.test"), R"({"response":"error: Unknown_Customer"})");
    EXPECT_EQ(create_customer("99", ""), R"({"response":"error: Unknown_Customer"})");
}

TEST_F(Cards, AreConfirmedByTheirTestAmount) {
    std::string reply = create_card(customer_, ana_, "12.5");
    std::string card = Json::parse(reply)["id"];
    EXPECT_EQ(reply.find_first_of(" []"), std::string::npos);
    EXPECT_EQ(pay(card, "100", "N0"), R"({"response":"error: Unknown_Card"})") << "not confirmed yet";
    EXPECT_EQ(confirm("12.4"), "NO");
    // Amounts are compared as numbers, so 12.50 confirms a charge of 12.5, while 12.4 does not.
    EXPECT_EQ(confirm("12.50"), "OK");
    EXPECT_EQ(confirm("12.5"), "OK") << "the reply was lost";
    // The balance is 12.5 and not 25, although two confirmations were answered with OK.
    EXPECT_EQ(to_wallet("12.5"), "12.5") << "the test charge comes back";
    EXPECT_EQ(pay(card, "10800", "N1"), approved);
    EXPECT_EQ(sql("SELECT LAST4 FROM Gateway_Cards"), "1111");
    // The beginning of the card number must not turn up in any of these columns; only its last
    // four digits are kept.
    EXPECT_EQ(
        sql("SELECT COUNT(*) FROM Gateway_Cards WHERE CARD_TOKEN||REFERENCE||REQUEST_HASH LIKE '%411111%'"),
        "0");

    // The same card number with another test amount makes a second card. The same request sent
    // again returns the first reply, token included, so the count stays at 2.
    std::string second = create_card(customer_, ana_, "13.1");
    EXPECT_EQ(create_card(customer_, ana_, "13.1"), second) << "the reply was lost: no second test charge";
    EXPECT_EQ(sql("SELECT COUNT(*) FROM Gateway_Cards"), "2");
    // Five wrong amounts use up the tries, after which even the right one is refused.
    for (int i = 0; i < 5; ++i) EXPECT_EQ(confirm("10"), "NO");
    EXPECT_EQ(confirm("13.1"), "NO") << "after five wrong amounts";
}

TEST_F(Cards, ARemovedCardPaysNothingAndComesBackOnlyAsANewOne) {
    const std::string card = add_confirmed_card();
    sql("UPDATE Gateway_Cards SET REMOVED='T'");
    EXPECT_EQ(pay(card, "100", "N1"), R"({"response":"error: Unknown_Card"})");
    EXPECT_EQ(confirm("12.7"), "NO");
    // Here the database itself refuses the row, so an order can't name a removed card even when it
    // is written without the payment request.
    EXPECT_THROW(add("Orders", {{"KIND", "TRIP"}, {"ORDER_TYPE", "Ride Pending"}, {"CARD_TOKEN", card}}),
                 server::Database::Failure);
    // The request is the same as the one that made the removed card, yet it must not bring the old
    // token back as a repeated request otherwise would.
    EXPECT_NE(Json::parse(create_card(customer_, ana_, "12.7"))["id"], card);
}

TEST_F(Cards, DemoCardsAreConfirmedByEmail) {
    sql("UPDATE Settings SET PAYMENTS_DEMO='T'");
    // No card is created in this test. The amount becomes valid only through the email sent below,
    // which carries it as Param_Value1.
    EXPECT_EQ(confirm("12.7"), "NO");
    std::string pairs =
        "{_Email_Account_Password:secret}{Email_Purpose:Demo Credit Card Validation}"
        "{Customer_Email:ana@demo.test}{Param_Name1:CODE}{Param_Value1:12.7}";
    EXPECT_EQ(get("/Send_Email_Template", {{"__Combo_Data64", app::_Enc_base64(pairs)}}), "OK");
    EXPECT_EQ(confirm("12.6"), "NO");
    EXPECT_EQ(confirm("12.70"), "OK");
    // The code is tied to the address it was sent to.
    EXPECT_EQ(confirm("12.7", "eva__64__demo.test"), "NO");
}

TEST_F(Cards, BadCardsAreRefused) {
    const std::string failed = R"({"response":"failed"})";
    EXPECT_EQ(create_card(customer_, ana_, "12", "4111"), failed);
    // Still sixteen characters long, so it is the letter that gets it refused and not the length.
    EXPECT_EQ(create_card(customer_, ana_, "12", "411111111111111x"), failed);
    EXPECT_EQ(create_card(customer_, ana_, "12", "4111111111111111", "2022"), failed) << "expired";
    EXPECT_EQ(create_card(customer_, ana_, "0"), failed);
    EXPECT_EQ(create_card(customer_, "99", "12"), failed) << "somebody else's customer token";
    EXPECT_EQ(create_card("unknown", ana_, "12"), failed);
    // The signature fits, but there are two fields instead of eleven. The next request is the
    // reverse, with all eleven fields and a wrong signature. Both get 400, while a well-formed
    // request for a bad card gets "failed".
    std::string data = app::_Enc_base64("m|a");
    EXPECT_EQ(get("/Create_Card_Token", {{"Hash256", server::sha256(data)}, {"Data", data}}), "400 ERR");
    EXPECT_EQ(
        sign("/Create_Card_Token",
             {"m", customer_, "Rider", ana_, "4111111111111111", "12", "2099", "123", "ANA", "12", "MXN"},
             "damage"),
        "400 ERR");
    EXPECT_EQ(sql("SELECT COUNT(*) FROM Gateway_Cards"), "0");
}

TEST_F(Cards, ARepeatedPaymentIsChargedOnce) {
    std::string card = add_confirmed_card();
    EXPECT_EQ(pay(card, "10800", "N1"), approved);
    // Same order number and same amount: the reply is approved again, but no second charge is
    // written. With another amount, as below, the number counts as taken.
    EXPECT_EQ(pay(card, "10800", "N1"), approved);
    EXPECT_EQ(sql("SELECT COUNT(*)||'x'||SUM(CENTS) FROM Gateway_Charges WHERE ORDER_NUMBER='N1'"),
              "1x10800");
    EXPECT_EQ(pay(card, "5", "N1"), R"({"response":"error: Order_Number_in_Use"})");
    // A row without a charge is enough to occupy the order number, so a payment that arrives after
    // the order was given up can't go through.
    sql("INSERT INTO Gateway_Charges (ORDER_NUMBER,DESCRIPTION) VALUES ('N4','Given up')");
    EXPECT_EQ(pay(card, "500", "N4"), R"({"response":"error: Order_Number_in_Use"})") << "it comes too late";
    // Only a positive whole number written in digits is an amount; a fraction or an exponent is
    // refused, not rounded or converted.
    for (const char* cents : {"", "0", "-5", "10.5", "1e3"})
        EXPECT_EQ(pay(card, cents, "N2"), R"({"response":"error: Wrong_Amount"})") << cents;
    sql("UPDATE Gateway_Customers SET BLOCKED='T'");
    EXPECT_EQ(pay(card, "500", "N3"), R"({"response":"error: Customer_is_Blocked."})");
    sql("UPDATE Gateway_Customers SET BLOCKED='F'");
    EXPECT_EQ(pay(card, "500", "N3"), approved) << "a refusal doesn't use up the order number";
}

TEST_F(Cards, ARideIsPaidOnlyWithItsTotal) {
    std::string card = add_confirmed_card();
    std::string trip = add("Orders", {{"KIND", "TRIP"},
                                      {"ORDER_TYPE", "Ride in Progress"},
                                      {"ORDER_NUMBER", "T1"},
                                      {"PASSENGER_ID", ana_},
                                      {"PAYMENT_METHOD", "Credit Card"},
                                      {"AMOUNT_TOTAL_PAID", "19.99"}});
    auto paid = [&] { return sql("SELECT PAID FROM Orders WHERE ID=?", {trip}); };
    // 19.99 has to arrive as exactly 1999 cents; one cent less is refused and leaves PAID at "F".
    EXPECT_EQ(pay(card, "1998", "T1", "Ride Payment"), R"({"response":"error: Trip_not_Payable"})");
    EXPECT_EQ(paid(), "F");
    sql("UPDATE Orders SET PAYMENT_METHOD='Wallet'");
    EXPECT_EQ(pay(card, "1999", "T1", "Ride Payment"), R"({"response":"error: Trip_not_Payable"})")
        << "the passenger has changed to the wallet meanwhile";
    sql("UPDATE Orders SET PAYMENT_METHOD='Credit Card'");
    EXPECT_EQ(pay(card, "1999", "T1", "Ride Payment"), approved);
    EXPECT_EQ(paid(), "T");
    // The trip is paid by now, yet the repeated request still gets the first answer instead of
    // "Trip_not_Payable", and the count below stays at 1.
    EXPECT_EQ(pay(card, "1999", "T1", "Ride Payment"), approved);
    EXPECT_EQ(sql("SELECT COUNT(*) FROM Gateway_Charges WHERE ORDER_NUMBER='T1'"), "1");
}

TEST_F(Cards, DirectDebitGoesThroughTheBank) {
    std::string credentials = sql("SELECT API_KEY FROM Gateway_Customers");
    Json order = {{"Reference", "123456789012345"}, {"Amount", "5000"}};
    size_t start = 0;
    // API_KEY holds these four values in this order, separated by commas. After the last one find
    // gives npos, so the length reaches beyond the text and substr takes all that is left.
    for (const char* name : {"User", "Password", "IntegrationID", "BusinessID"}) {
        size_t end = credentials.find(',', start);
        order[name] = credentials.substr(start, end - start);
        start = end + 1;
    }
    auto post = [&](const std::string& action, const Json& json) {
        return told(
            client().Post("/Tarvelmoni/Service/" + action, json.dump(), "application/json; charset=utf-8"));
    };
    Json link = Json::parse(post("GenerarLigaDomiciliacionIndi", order));
    ASSERT_EQ(link["code"], "success");
    // The id is what follows the last slash of the link; the bank's pages, the poll and the
    // decision all go by it.
    std::string url = link["url"], id = url.substr(url.rfind('/') + 1);
    EXPECT_EQ(url, "http://127.0.0.1:" + std::to_string(port()) + "/Bank/executePayment/" + id);

    // Tells whether an answer from the bank is waiting: "0" before a decision, "1" after it, and
    // "0" again once its row is deleted.
    auto poll = [&] { return get("/service/entregapagoligatoken/CheckPost.asp", {{"URL_Id", id}}); };
    auto decide = [&](const std::string& answer) {
        return told(
            client().Post("/Bank/CRes/" + id, "answer=" + answer, "application/x-www-form-urlencoded"));
    };
    EXPECT_EQ(poll(), "0");
    // Each page has to lead to the next: executePayment, Auth3dsecure, AReqMessage and at last
    // CRes, which takes the decision.
    EXPECT_NE(get("/Bank/executePayment/" + id).find("/Bank/Auth3dsecure/" + id), std::string::npos);
    EXPECT_NE(get("/Bank/Auth3dsecure/" + id).find("/Bank/AReqMessage/" + id), std::string::npos);
    EXPECT_NE(get("/Bank/AReqMessage/" + id).find("/Bank/CRes/" + id), std::string::npos);
    // An unknown answer decides nothing, and a denial leaves the link open for another try.
    EXPECT_EQ(decide("perhaps"), "400 ERR");
    EXPECT_NE(decide("deny").find("Try again"), std::string::npos);
    EXPECT_EQ(poll(), "1");

    // DESCRIPTION holds JSON with backticks in place of its double quotes, so they are changed
    // back before parsing. The order by falling ID puts the latest answer first.
    auto newest = [&] {
        std::string text =
            sql("SELECT replace(DESCRIPTION,'`','\"') FROM Link_Payments WHERE USED='F' ORDER BY ID DESC");
        return Json::parse(text);
    };
    EXPECT_EQ(newest()["response"], "denied");
    sql("DELETE FROM Link_Payments WHERE URL_ID=? AND USED='F'", {id});  // as the app does
    EXPECT_EQ(poll(), "0");
    decide("approve");
    EXPECT_EQ(newest()["response"], "approved");
    // The link was made for 5000 cents, which is 50 in the wallet.
    EXPECT_EQ(to_wallet("50"), "50");
    EXPECT_EQ(newest()["reference"], "123456789012345");
    EXPECT_EQ(std::string(newest()["cc_number"]).size(), 4U);
    EXPECT_NE(decide("approve").find("closed"), std::string::npos);
    EXPECT_EQ(sql("SELECT COUNT(*) FROM Link_Payments"), "1") << "one approval a link";

    // Written straight into the table as a confirmed card with a debit token, so that the
    // cancellation below has something to end. Afterwards the card pays nothing, although it was
    // confirmed.
    add("Gateway_Cards",
        {{"CARD_TOKEN", "t"}, {"CUSTOMER_TOKEN", customer_}, {"DEBIT_TOKEN", "d"}, {"CONFIRMED", "T"}});
    order["Token"] = "d";
    EXPECT_EQ(post("CancelarDomiciliacionIndi", order), R"({"code":"success"})");
    EXPECT_EQ(pay("t", "100", "N9"), R"({"response":"error: Unknown_Card"})");
    order["Password"] = "guess";
    EXPECT_EQ(post("CancelarDomiciliacionIndi", order), R"({"code":"error"})");
    EXPECT_EQ(post("GenerarLigaDomiciliacionIndi", order), R"({"code":"error"})");
    // The body is valid JSON, but a string and not an object, so looking up fields in it must end
    // in an error reply.
    EXPECT_EQ(post("GenerarLigaDomiciliacionIndi", "text"), R"({"code":"error"})");
}

}  // namespace

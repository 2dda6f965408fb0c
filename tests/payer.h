// Ana, who pays in every way that there is.
#pragma once

#include <gtest/gtest.h>
#include <httplib.h>

#include <string>

#include "tests/phone.h"

namespace tests {

// Cards are charged.
struct RealPayments : World {
    RealPayments() { run("UPDATE Settings SET PAYMENTS_DEMO='F'"); }
};

// Enough for all that a test pays, and a bank account to send it to, which only owners have.
inline void make_rich(World& world) {
    world.run(
        "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, AMOUNT_TOTAL_PAID, PAID) VALUES "
        "('WALLET', 'Wallet Admin Credit', 1, 5000, 'T');"
        "UPDATE Vehicles SET OWNER_ID=1 WHERE ID=1;"
        "UPDATE Users SET (BANKACCOUNTHOLDERNAME, BANKNAME, ACCOUNTNUMBER, BIC_SWIFT_CODE, BANKLOCATION) ="
        " (SELECT BANKACCOUNTHOLDERNAME, BANKNAME, ACCOUNTNUMBER, BIC_SWIFT_CODE, BANKLOCATION"
        "  FROM Users WHERE ID=3) WHERE ID=1");
}

// Her Visa 0005 with the token "debut", for which 3.7 was charged: as the app stores it.
inline constexpr const char* new_card =
    "502276653559885581373813615946530804541188250027140547795206175330183804534247818566824387280694"
    "204120045901322295013641975144836886126236876339766935725134359579019463960793296556326047111288"
    "889823005557135263339072991";

// The same, added while payments were a demo.
inline constexpr const char* new_demo_card =
    "0139211918232693804218794218612536431720737583414985961898543435356928999721318875185644759070"
    "6207760442350779912040787215496117228738637060770465269015118686002961045974639133394899213745"
    "19997410134254050462872437477";

inline void add_new_card(World& world, const std::string& demo) {
    world.run("UPDATE Settings SET PAYMENTS_DEMO='" + demo + "'");
    world.run(std::string("INSERT INTO Cards (USER_ID, POSITION, CARD) VALUES (1, 1, '") +
              (demo == "T" ? new_demo_card : new_card) + "')");
    if (demo == "F")
        world.run(
            "INSERT INTO Gateway_Cards (CARD_TOKEN, CUSTOMER_TOKEN, LAST4, TEST_AMOUNT, PAYMENT_METHOD)"
            " VALUES ('debut', 'a11ce000000000000000000000000001', '0005', 3.7, 'card')");
    else
        world.run(
            "INSERT INTO Outbox (CHANNEL, TARGET, TEMPLATE, BODY) VALUES"
            " ('email', 'ana@demo.test', 'Demo Credit Card Validation', 'CODE: 3.7')");
}

// On the pages of the link that was opened last: "approve" or "deny".
inline void decide_at_bank(World& world, const std::string& answer) {
    const std::string link = world.value("SELECT URL_ID FROM Link_Payments ORDER BY ID DESC LIMIT 1");
    httplib::Client bank(world.address());
    const auto reply = bank.Post(("/Bank/CRes/" + link).c_str(), httplib::Params{{"answer", answer}});
    ASSERT_TRUE(reply && reply->status == 200);
}

}  // namespace tests

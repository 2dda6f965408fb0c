// Money: whatever is lost on the way, everything is paid once and the user is told the truth.
#include <gtest/gtest.h>

#include <map>
#include <memory>
#include <optional>

#include "server/functions.h"
#include "tests/payer.h"
#include "tests/phone.h"

using namespace tests;

namespace {

// Each request by a text that only it holds.
const std::string ticket_check = "FROM Raffles", gift_check = "FROM Open_Gift_Cards",
                  charge = "/Process_Card_Payment", booking = "INSERT INTO Orders",
                  plan = "INSERT INTO New_Plans", receipt = "/Upload_dedazozeve.php";

// One way to move money. Further ones are one more row each.
struct Payment {
    // Becomes the end of the test's name, so it must be unique and made of letters, digits and
    // underscores.
    const char* name;
    const char* demo;                   // "F": cards are charged
    std::vector<std::string> requests;  // in their order; what comes before the charge or booking only asks
    void (*pay)(Phone& ana);            // from the tests' own screen to the touch that pays
    int ana, eva, card;  // what it moves: cents in two wallets, and those charged to Ana's card
    int celia = 0;       // the usage fee of her store
    // The text that tells the user of success after something went wrong on the way.
    const char* done = "successfully";
    // The text when the answer came through whole. It differs for the plan, which shows its new
    // name at once but reports success in words after a loss.
    const char* done_at_once = done;
};
// GoogleTest finds this by its name and prints the row's name instead of its bytes.
void PrintTo(const Payment& payment, std::ostream* out) { *out << payment.name; }

// The wallet gets 9999 cents while the card is charged 10698, so 699 come on top.
void top_up(Phone& ana) {
    ana.open_screen(screens::wallet);
    ana.touch("Add Funds");
    ana.type("textfield_amount_to_recharge", "99.99");
    ana.touch("button_proceed_with_recharge");
    ana.touch("Yes");
}

// By card the ticket costs 2900 cents, against 2500 from the wallet.
void buy_ticket_by_card(Phone& ana) {
    ana.touch("buy ticket");
    ana.touch("....4242");
    ana.touch("button_proceed_with_recharge");
    ana.touch("Yes");
}

void buy_ticket(Phone& ana) {
    ana.touch("buy ticket");
    ana.touch("button_proceed_with_recharge");
}

// The seller pays 2500 cents from the wallet and earns a commission. At the rate of 0.033 set by
// the fixture that is 82.5 cents, and the table expects 82.
void sell_ticket(Phone& ana) {
    ana.touch("sell ticket");
    ana.touch("button_proceed_with_recharge");
}

void redeem_gift_code(Phone& ana) {
    ana.open_screen(screens::gift_code);
    ana.type("textfield_pin_gift_code", "GIFT-7");
    ana.touch("button_add_funds22");
}

// Eva gets 1000 cents and Ana pays 1100.
void send_to_user(Phone& ana) {
    ana.open_screen(screens::transfer);
    ana.type("textfield_pin_gift_code", "10");
    ana.type("textfield_email_target", "eva@demo.test");
    ana.touch("button_add_funds3");
    ana.touch("Yes");
}

// For the 100 typed here the wallet gives 10600 cents.
void send_to_bank(Phone& ana) {
    ana.open_screen(screens::transfer);
    ana.type("textfield_amount_to_transfer", "100");
    ana.touch("button_transfer_funds");
    ana.touch("Yes");
}

void take_plan(Phone& ana) {
    ana.open_screen(screens::profile);
    // Her name shows that the profile has been loaded, before its plan is changed and the form
    // saved.
    ana.wait_for("Rivero");
    ana.touch("button__auto_form_User_Profile_PLAN_NAME");
    ana.wait_for("SOS Semanal");
    ana.touch("SOS Semanal");
    ana.touch("img_save_edit_profile");
}

// Chooses the way to pay in the wallet first, then gives the phone a place to deliver to, fills
// the cart on the tests' own screen and checks out.
void order(Phone& ana, const std::string& method) {
    ana.open_screen(screens::wallet);
    ana.touch(method);
    std::string address = "Calle 1";
    // Seven fields parted by the byte FA: the street, latitude, longitude, three empty ones and
    // the country. The empty ones keep MX in its place.
    for (const char* part : {"20.6476", "-87.083", "", "", "", "MX"}) address += "\xFA" + std::string(part);
    ana.keep("$D_Current_Location.txt", address);
    ana.open_screen("990p");
    ana.touch("fill cart");
    ana.open_screen(screens::checkout);
    // The total begins with a dollar sign once the charges are known; the order is not placed
    // before that.
    ana.wait_until([&] { return ana.text("label_amount_total").starts_with("$"); }, "the charges");
    // An impatient double touch, which must still make one order.
    ana.touch_twice("Place Order");
}
void order_in_cash(Phone& ana) { order(ana, "Cash"); }
void order_by_wallet(Phone& ana) { order(ana, "Wallet"); }
void order_by_card(Phone& ana) { order(ana, "....4242"); }

// After the function come the cents for Ana's wallet, Eva's wallet and the card, then Celia's fee
// and the texts. OrderByCard thus charges 24740 to the card, leaves both wallets alone and takes
// 708 from Celia. The rows for the demo have no charge among their requests and expect 0 on the
// card.
const Payment payments[] = {
    {"TopUp", "F", {charge, booking}, top_up, 9999, 0, 10698},
    {"TopUpAsDemo", "T", {booking}, top_up, 9999, 0, 0},
    {"TicketByCard", "F", {ticket_check, charge, booking}, buy_ticket_by_card, 0, 0, 2900},
    {"TicketByCardAsDemo", "T", {ticket_check, booking}, buy_ticket_by_card, 0, 0, 0},
    {"TicketByWallet", "F", {ticket_check, booking}, buy_ticket, -2500, 0, 0},
    {"TicketForCustomer", "F", {ticket_check, booking}, sell_ticket, -2500 + 82, 0, 0},
    {"GiftCode", "F", {gift_check, booking}, redeem_gift_code, 1250, 0, 0},
    {"TransferToUser", "F", {booking}, send_to_user, -1100, 1000, 0},
    {"TransferToBank", "F", {booking}, send_to_bank, -10600, 0, 0},
    {"Plan", "F", {plan}, take_plan, -1500, 0, 0, 0, "successfully", "SOS Plan: SOS Semanal"},
    {"OrderInCash", "F", {receipt, booking}, order_in_cash, 0, 0, 0, -708, "has been placed"},
    {"OrderByWallet", "F", {receipt, booking}, order_by_wallet, -23500, 0, 0, -708, "has been placed"},
    {"OrderByCard", "F", {receipt, charge, booking}, order_by_card, 0, 0, 24740, -708, "has been placed"},
    {"OrderByCardAsDemo", "T", {receipt, booking}, order_by_card, 0, 0, 0, -708, "has been placed"},
};

// What goes wrong with one of its requests.
struct Break {
    const char* what;
    bool arrives;  // the server does it, and only the answer gets lost
    // How many matching requests or answers are lost before one gets through. 1 is a hiccup, 7
    // outlasts some tries, and 100 keeps everything away until the app has been started again.
    int times;
    bool ends_app;  // and starts it again
    // When set, a stranger meddles with the request instead of a plain loss.
    std::optional<Stranger> stranger = {};
    // A slow answer and a repeated request still leave the app with a whole answer, so it should
    // report success at once. An empty optional equals neither value, so plain losses count as
    // harm.
    bool harms() const { return stranger != Stranger::trickle && stranger != Stranger::repeat; }
};
using Breaks = std::vector<Break>;
const Breaks losses = {
    {"the request gets lost", false, 1, false},
    {"its answer gets lost", true, 1, false},
    {"there is no connection for minutes", false, 7, false},
    {"the app ends before it", false, 100, true},
    {"the app ends after it", true, 100, true},
};
const Breaks strangers = {
    {"nobody answers", false, 1, false, Stranger::silence},
    {"half an answer comes", true, 1, false, Stranger::half_answer},
    {"the answer comes in drops", true, 1, false, Stranger::trickle},
    {"the server is asked twice", true, 1, false, Stranger::repeat},
};

// A snapshot of what has moved so far. The world is kept from one break to the next, so the tests
// compare two snapshots and not totals.
struct Sums {
    int ana = 0, eva = 0, celia = 0, card = 0, orders = 0, orders_without_receipt = 0;
    explicit Sums(World& world) {
        const auto cents = [&](const char* sql) { return std::stoi(world.value(sql)); };
        ana = cents("SELECT SUM(CENTS) FROM Movements WHERE USER_ID=1 AND IN_WALLET='T'");
        eva = cents("SELECT SUM(CENTS) FROM Movements WHERE USER_ID=5 AND IN_WALLET='T'");
        celia = cents("SELECT SUM(CENTS) FROM Movements WHERE USER_ID=3 AND IN_WALLET='T'");
        orders = cents("SELECT COUNT(*) FROM Orders WHERE KIND='STORE'");
        orders_without_receipt =
            cents("SELECT COUNT(*) FROM Orders WHERE KIND='STORE' AND RECEIPT_TEXT_VERSION=''");
        // There may be no charges yet, and SUM over no rows is NULL, which stoi could not read;
        // COALESCE makes it 0.
        card = cents("SELECT COALESCE(SUM(CENTS),0) FROM Gateway_Charges");
    }
};

class Money : public testing::TestWithParam<Payment> {
  protected:
    Money() {
        // Runs before the phone signs in, so the app meets these settings from its first request.
        world.run(
            "UPDATE Settings SET ADMIN_COMMISSION_TICKET_SALE=0.033, WALLET_TRANSFER_OTP_VERIFICATION='F',"
            " PAYMENTS_DEMO='" +
            std::string(GetParam().demo) + "'");
        make_rich(world);
        ana = std::make_unique<Phone>(world);
        ana->sign_in("ana@demo.test");
    }

    void start_again() {
        // Read while the old phone still exists. Then the old one goes before the new one opens
        // the same folder, where it finds what the app had kept; it comes up at home without
        // signing in again.
        const std::string folder = ana->folder();
        ana.reset();
        ana = std::make_unique<Phone>(world, PhoneOptions{.folder = folder});
        ana->wait_for_screen(screens::home);
    }

    // Sets up the break first, then pays, so that the first matching request already meets it.
    void pay(const std::string& request, const Break& broken) {
        ana->open_screen("990p");
        // Nobody answers in one of the breaks, so the app is made to lose patience after 2 instead
        // of 30. The value is set on each call because the phone is used again for the next break.
        ana->give_up_after(broken.stranger == Stranger::silence ? 2 : 30);
        if (broken.stranger)
            world.let_in(*broken.stranger, request, broken.times);
        else
            broken.arrives ? ana->lose_answers(request, broken.times)
                           : ana->lose_requests(request, broken.times);
        GetParam().pay(*ana);
        if (broken.ends_app) {
            world.throw_out_strangers();
            return start_again();
        }
        // Time for the app to try again until the losses are used up or it gives up.
        if (broken.times > 1) ana->pass(300);
    }

    // Reads on until it is told.
    void wait_to_read(const std::string& text) {
        // The interim message would cover the final one, so it is closed whenever it turns up
        // while waiting.
        const auto is_told = [&] {
            if (ana->sees("on its Way")) ana->touch("OK");
            return ana->sees(text);
        };
        ana->wait_until(is_told, "\"" + text + "\"");
    }

    void break_every_request(const Breaks&);

    World world;
    std::unique_ptr<Phone> ana;
};

// Pays once for each pair of request and break, and works out from the pair what must have
// happened: paid in full, given up or never begun. The sums before and after have to agree with
// that.
void Money::break_every_request(const Breaks& breaks) {
    const Payment& payment = GetParam();
    for (const std::string& request : payment.requests) {
        for (const Break& broken : breaks) {
            SCOPED_TRACE(request + ": " + broken.what);
            // Takes back what the last round used up, since ticket 7, the gift code and the plan
            // can otherwise not be had a second time.
            world.run(
                "DELETE FROM Tickets WHERE BOLETO_BASE_10=7;"
                "DELETE FROM Gift_Cards WHERE PIN='GIFT-7';"
                "UPDATE Users SET PLAN_NAME='SOS Inicio' WHERE ID=1;"
                "INSERT INTO Gift_Cards (PIN, AMOUNT, EXPIRES) VALUES ('GIFT-7', 12.5, '2030-01-01')");
            const Sums before(world);
            pay(request, broken);

            // Up to these requests nothing has been moved, so losing one that only asks must leave
            // all sums as they were.
            const bool only_asks = request != charge && request != booking && request != plan;
            // A charge that never arrives is tried again. Lost once, it still goes through; lost 7
            // or 100 times, it is given up.
            const bool is_given_up = request == charge && !broken.arrives && broken.times > 1;
            // For a top-up, a charge lost once is paid, and so is a booking lost 100 times,
            // because the restarted app carries on. A lost ticket check is not paid, but one whose
            // answer comes in drops is.
            const bool is_paid = !broken.harms() || (!only_asks && !is_given_up);
            if (is_paid) {
                wait_to_read(broken.harms() ? payment.done : payment.done_at_once);
            } else if (is_given_up) {
                const bool is_order = payment.celia != 0;  // which the next start finds without its charge
                wait_to_read(is_order && broken.ends_app ? "Nothing was ordered or charged."
                                                         : "Your payment could not be processed.");
                // The newest row at the gateway must be the mark of giving up.
                EXPECT_EQ(world.value("SELECT DESCRIPTION FROM Gateway_Charges ORDER BY rowid DESC"),
                          "Given up")
                    << "so that no charge can come later";
            } else if (!broken.ends_app) {
                // A restarted app has nothing to tell here, as it had only asked; otherwise the
                // user reads that the network failed.
                wait_to_read("Network Error");
            }
            world.throw_out_strangers();
            ana->pass(130);  // whatever is still on its way arrives
            const Sums now(world);
            EXPECT_EQ(now.ana - before.ana, is_paid ? payment.ana : 0);
            EXPECT_EQ(now.eva - before.eva, is_paid ? payment.eva : 0);
            EXPECT_EQ(now.celia - before.celia, is_paid ? payment.celia : 0);
            EXPECT_EQ(now.orders - before.orders, is_paid && payment.celia != 0 ? 1 : 0);
            // When the upload of the receipt fails, no order may be booked without it.
            EXPECT_EQ(now.orders_without_receipt, before.orders_without_receipt);
            EXPECT_EQ(now.card - before.card, is_paid ? payment.card : 0);
            // The next round builds on this one's screen and data, so after a failure it would
            // only report consequences.
            if (HasFailure()) return;
            // When the app ended while it was only asking, no message is open to be closed.
            if (!only_asks || !broken.ends_app) ana->key("back");  // closes the message
        }
    }
}

}  // namespace

TEST_P(Money, IsPaidOnceWhateverGetsLost) { break_every_request(losses); }
TEST_P(Money, IsPaidOnceWhoeverAnswers) { break_every_request(strangers); }

// The names come out as Every/Money.IsPaidOnceWhateverGetsLost/TopUp, so a single payment can be
// run by itself.
INSTANTIATE_TEST_SUITE_P(Every, Money, testing::ValuesIn(payments),
                         [](const auto& row) { return std::string(row.param.name); });

// What the gateway approves is paid, also where nobody but the gateway has a list of its charges.
TEST(CardPayment, IsBookedOnTheWordOfTheGateway) {
    World world;
    // The view is put back with the same columns but without rows, and the two triggers are gone,
    // so the database can no longer compare a booking with the charges.
    world.run(
        "UPDATE Settings SET PAYMENTS_DEMO='F';"
        "DROP TRIGGER New_Order_Is_Allowed; DROP TRIGGER Charge_Is_Booked; DROP VIEW Open_Charges;"
        "CREATE VIEW Open_Charges AS SELECT '' AS ORDER_NUMBER, 0 AS PAYER, 0 AS CENTS, '' AS FOR_NUMBER "
        "WHERE 0");
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    for (const auto pay : {top_up, buy_ticket_by_card, order_by_card}) {
        ana.open_screen("990p");
        pay(ana);
        ana.wait_until([&] { return ana.sees("successfully") || ana.sees("has been placed"); }, "its end");
        ana.touch("OK");
    }
    // Newest first, so the reverse of the order of paying. Fees are left out because an order of
    // goods may add such rows of its own.
    EXPECT_EQ(world.column("SELECT ORDER_TYPE FROM Orders WHERE PASSENGER_ID=1 AND KIND<>'FEE' "
                           "ORDER BY ID DESC LIMIT 3"),
              (std::vector<std::string>{"eCommerce Sale Pending", "Ticket Purchase", "Wallet Recharge"}));
}

TEST(GiftCode, FillsTheWalletOnce) {
    World world;
    world.run("INSERT INTO Gift_Cards (PIN, AMOUNT, EXPIRES) VALUES ('GIFT-7', 12.5, '2030-01-01')");
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.open_screen(screens::gift_code);
    ana.type("textfield_pin_gift_code", "NONE");
    ana.touch("Add");
    ana.wait_for("This gift code does not exist, has expired or has already been used.");
    ana.touch("OK");
    ana.type("textfield_pin_gift_code", "GIFT-7");
    ana.picture("gift_code");
    // With a full storage the code must be refused before it is spent, or the second try below
    // could not succeed.
    ana.fill_up();
    ana.touch("button_add_funds22");
    ana.wait_for("Your phone's storage is full.");
    ana.touch("OK");
    ana.fill_up(false);
    // The server books the code but the phone does not hear of it, so it has to ask again and be
    // told the worth of the card.
    ana.lose_answers("INSERT INTO Orders");
    ana.touch("button_add_funds22");
    ana.wait_for("Payment on its Way");
    ana.picture("gift_code_late");
    ana.touch("OK");
    ana.wait_for("This gift card was worth $12.5.");
    ana.picture("gift_code_at_last");
    // Two bookings would make 2500.
    EXPECT_EQ(world.value("SELECT SUM(CENTS) FROM Movements WHERE USER_ID=1 AND MTYPE='Gift Pin Card Added'"),
              "1250");
}

// Nor on another phone, nor by a code that exists.
TEST(GiftCode, IsNotFoundByTrying) {
    World world;
    world.run("INSERT INTO Gift_Cards (PIN, AMOUNT, EXPIRES) VALUES ('GIFT-7', 12.5, '2030-01-01')");
    const auto enter = [](Phone& phone, const std::string& code) {
        phone.type("textfield_pin_gift_code", code);
        phone.touch("Add");
    };
    // Both phones sign in as Ana, so the test can tell a pause of the user from a pause of one
    // phone.
    Phone ana(world), second(world);
    for (Phone* phone : {&ana, &second}) {
        phone->sign_in("ana@demo.test");
        phone->open_screen(screens::gift_code);
    }
    // Five entries are answered as wrong, GIFT-2 twice among them; the sixth, below, meets the
    // pause.
    for (const char* code : {"GIFT-1", "GIFT-2", "GIFT-2", "GIFT-3", "GIFT-4"}) {
        enter(ana, code);
        ana.wait_for("This gift code does not exist, has expired or has already been used.");
        ana.touch("OK");
    }
    enter(ana, "GIFT-5");
    ana.wait_for("Too many wrong codes. Please try again in 60 min.");
    ana.picture("gift_code_pause");
    // This code exists, but during the pause it gets the same refusal, which gives nothing away.
    enter(second, "GIFT-7");
    second.wait_for("Too many wrong codes.");
    second.touch("OK");

    // One minute past the 60 that the message announced.
    server::set_clock(world.value("SELECT datetime(NOW(),'+61 minutes')"));
    enter(second, "GIFT-7");
    second.wait_for("$12.5");
    // The clock does not belong to this World, so it is put back before other tests run.
    server::set_clock("");
    EXPECT_EQ(world.value("SELECT USED_BY FROM Gift_Cards WHERE PIN='GIFT-7'"), "1");
}

// The phone dies at each step of what follows once somebody has answered.
static void end_at_each_change(World& world, const std::string& answer, void (*pay)(Phone& ana),
                               const std::string& done, const std::string& notice) {
    // Round n lets the app die at its n-th change after the answer, starts it again from the same
    // folder and expects the same end. The first round that runs through without dying is the
    // last; a failure also stops the loop.
    bool has_ended = true;
    for (int change = 1; has_ended && !testing::Test::HasFailure(); ++change) {
        SCOPED_TRACE("it ends at change " + std::to_string(change) + " after " + answer);
        // Emptied so that each round can expect exactly one notice.
        world.run("DELETE FROM Outbox");
        Phone ana(world);
        ana.sign_in("ana@demo.test");
        // The answer is held until the payment has been sent, so the changes are counted from its
        // arrival and not from the touches before.
        ana.hold_answers(answer);
        pay(ana);
        ana.end_at_change(change);
        try {
            ana.let_answers();
            ana.pass(5);
            ana.end_at_change(0);
            has_ended = false;
            // Rounds 1 to 3 at least must have been cut short, or the test would have tried too
            // little.
            EXPECT_GT(change, 3);
        } catch (const std::exception&) {
            ana = Phone(world, {.folder = ana.folder()});
        }
        ana.wait_for(done);
        ana.touch("OK");
        ana.pass(10);
        // The message may come back after a restart, but not once it has been closed with OK.
        EXPECT_FALSE(ana.sees(done)) << "she has read it";
        ana.open_screen(screens::home);
        EXPECT_FALSE(ana.sees("View cart")) << "she has ordered it";
        EXPECT_EQ(world.value("SELECT COUNT(*) FROM Outbox WHERE BODY LIKE '%" + notice + "%'"), "1");
    }
}

TEST(Payment, IsFollowedUpOnceWhereverTheAppEnds) {
    World world;
    world.run("UPDATE Settings SET PAYMENTS_DEMO='F'");
    make_rich(world);
    const std::string placed = "Your order has been placed.", store = "Horno Azul";
    // The store's name is looked for in the Outbox: one notice to it per order, however often the
    // app was started.
    end_at_each_change(world, booking, order_in_cash, placed, store);
    end_at_each_change(world, charge, order_by_card, placed, store);
    end_at_each_change(world, booking, send_to_bank, "successfully", "fue enviada exitosamente");
}

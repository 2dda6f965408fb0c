// Money among refusals: the server may say of any request that it could not do it this time, or fail at it
// for hours. Ten minutes later, after a restart and with a server that works, what cards were charged, what
// wallets hold, what is booked and what was told last agree. Each journey has its booking refused. To have
// every request of every journey refused, failed at and left without an answer:
//   EVERY_REFUSAL=yes ./test -R Refusals --timeout 7200
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <memory>

#include "tests/payer.h"
#include "tests/phone.h"

using namespace tests;

namespace {

// Somebody who reads what the phone tells, does what it proposes, and gives up after a while.
class User {
  public:
    // Signing in is part of the construction, so each journey finds a phone that is ready for use.
    User(World& world, const std::string& email) : world(world), phone(std::make_unique<Phone>(world)) {
        phone->sign_in(email);
    }

    // Thrown by wait_until to leave a journey from any depth. go catches it, so it isn't a failure
    // in itself; is_done tells success from giving up.
    struct End {};         // of a journey, in success or in vain
    // Stays true once set, until begin clears it for the next journey. It decides which books are
    // expected.
    bool is_done = false;  // as he was told
    std::function<bool()> shows_end = [] { return false; };
    // The messages read so far, printed when a check fails to show what the user was led to
    // believe.
    std::string has_read;

    void touch(const std::string& what) {
        wait_until([&] { return can_touch(what); });
        phone->touch(what);
    }
    void type(const std::string& field, const std::string& text) {
        wait_until([&] { return can_touch(field); });
        phone->type(field, text);
    }
    // Looks at is_done before the condition, so a user who has been told of success takes no
    // further step, even if he could. Otherwise he reads on for a second between looks and gives
    // up when the condition still fails after 20 of them.
    void wait_until(const std::function<bool()>& is_so) {
        constexpr int patience = 20;
        for (int second = 0; is_done || !is_so(); ++second) {
            if (is_done || second == patience) throw End();
            read_on(1);
        }
    }
    // Without a message; he may see it later.
    void sees_the_end_by(const std::function<bool()>& is_so) { shows_end = is_so; }
    // Reading a message takes the place of letting time pass in that step, so the phone's clock
    // may move less than the seconds given. The end is looked for after each step and remembered,
    // as the screen that shows it may be gone by the next.
    void read_on(int seconds, int between_looks = 1) {
        for (; seconds > 0; seconds -= between_looks) {
            if (!reads_message()) phone->pass(between_looks);
            is_done |= shows_end();
        }
    }
    bool can_go_home() {
        // "Yes", what was typed may be lost.
        const char* const ways[] = {"Yes", "Home", "Rate this Trip", "img_94602703"};
        // At most nine moves, so a screen that can't be left makes the result false and not an
        // endless loop.
        for (int touches = 0; touches < 9 && phone->screen() != screens::home; ++touches) {
            // Looked for before moving on, because the screen that proves success, such as the
            // rating after a ride, is about to be left.
            is_done |= shows_end();
            // Takes the first way in the list that can be touched now, so its order is a ranking.
            // While a message is open only the caption of its button counts. With no way at all
            // the back key is tried.
            const auto way = std::find_if(std::begin(ways), std::end(ways),
                                          [&](const char* each) { return can_touch(each); });
            way == std::end(ways) ? phone->key("back") : phone->touch(*way);
            phone->pass(1);
        }
        return phone->screen() == screens::home;
    }
    void start_again() {
        // The folder is read while the old phone exists, and that phone is destroyed before the
        // new one is built. Assigning the new one directly would for a moment have two phones on
        // the same folder.
        const std::string folder = phone->folder();
        phone.reset();
        phone = std::make_unique<Phone>(world, PhoneOptions{.folder = folder});
        has_read += "\n-- the app starts again";
    }

    World& world;
    std::unique_ptr<Phone> phone;

  private:
    bool has_message() { return phone->shows("img__msgbox_background"); }
    // An open message covers the screen, so nothing but its button can be touched. Otherwise the
    // argument may be the name of a usable control or a text that is shown exactly so.
    bool can_touch(const std::string& what) {
        if (has_message()) return phone->text("button__msgbox_1") == what;
        const std::vector<std::string> texts = phone->texts();
        return phone->can_use(what) || std::count(texts.begin(), texts.end(), what) > 0;
    }
    bool reads_message() {
        // Returning false makes read_on let time pass, after which the button may be ready.
        if (!has_message() || !phone->can_use("button__msgbox_1")) return false;  // it may yet open
        // Texts up to this length are taken for captions and left out of the report.
        constexpr size_t longest_caption = 30;
        for (const std::string& text : phone->texts())
            if (text.size() > longest_caption) has_read += "\n" + text;
        // These words of success are looked for before the touch below, which may close the
        // message that holds them.
        for (const char* news : {"successfully", "has been placed", "Credit Card Validation"})
            is_done |= phone->sees(news);
        phone->touch("button__msgbox_1");
        return true;
    }
};

// ---- the journeys: from any screen to the touch that pays

void top_up(User& ana) {
    ana.touch("Wallet");
    ana.touch("Add Funds");
    // The books expect 9999 cents in the wallet and 10698 on the card, so the card bears 699 cents
    // on top.
    ana.type("textfield_amount_to_recharge", "99.99");
    ana.touch("Recharge");
    ana.touch("Yes");
}

// Success is the rating screen, not a message. The condition asks through the user and not through
// a phone, so it still works after start_again has replaced the phone.
void charge_ride(User& dario) {
    dario.phone->open_screen(screens::driver_console);
    dario.touch("Charge this Trip");
    dario.sees_the_end_by([&] { return dario.phone->screen() == screens::rating; });
}

void order(User& ana, const char* method) {
    ana.touch("Wallet");
    ana.touch(method);
    std::string address = "Calle 1";
    // Gives seven fields parted by the byte FA, the fourth to sixth of them empty. The byte stands
    // in a literal of its own because a hex escape swallows all hex digits that follow, and the
    // next part may begin with some.
    for (const char* part : {"20.6476", "-87.083", "", "", "", "MX"}) address += "\xFA" + std::string(part);
    // The address has to be on the phone before the checkout opens, so that the order has a place
    // to go.
    ana.phone->keep("$D_Current_Location.txt", address);
    ana.phone->open_screen("990p");
    ana.touch("fill cart");
    ana.phone->open_screen(screens::checkout);
    ana.touch("Place Order");
}
void order_in_cash(User& ana) { order(ana, "Cash"); }
void order_by_wallet(User& ana) { order(ana, "Wallet"); }
void order_by_card(User& ana) { order(ana, "....4242"); }

void send_to_user(User& ana) {
    ana.touch("Wallet");
    ana.touch("Transfer");
    // Despite its name the field takes the amount here: 10 arrives as 1000 cents in wallet 5,
    // while wallet 1 loses 1100.
    ana.type("textfield_pin_gift_code", "10");
    ana.type("textfield_email_target", "eva@demo.test");
    ana.touch("Transfer to another user");
    ana.touch("Yes");
    // The code is queried before type does its own waiting, as arguments are evaluated before the
    // call. Without this wait the query could run before the new text message exists and find none
    // or an older one.
    ana.wait_until([&] { return ana.phone->can_use("textfield_transfer_code"); });
    ana.type("textfield_transfer_code",
             ana.world.value("SELECT substr(BODY,-6) FROM Outbox WHERE CHANNEL='sms' ORDER BY ID DESC"));
    ana.touch("Continue");
}

void send_to_bank(User& ana) {
    ana.touch("Wallet");
    ana.touch("Transfer");
    ana.type("textfield_amount_to_transfer", "100");
    // The books show 10600 cents leaving the wallet for the 100 typed above, so 600 come on top.
    ana.touch("Transfer to Bank");
    ana.touch("Yes");
}

void redeem_gift_code(User& ana) {
    ana.touch("Wallet");
    ana.touch("Gift Code");
    // begin puts this code back with a value of 12.5 for each attempt, which the books show as
    // 1250 cents.
    ana.type("textfield_pin_gift_code", "GIFT-7");
    ana.touch("Add");
}

void take_plan(User& ana) {
    ana.phone->open_screen(screens::profile);
    ana.touch("button__auto_form_User_Profile_PLAN_NAME");
    ana.touch("SOS Semanal");
    ana.touch("img_save_edit_profile");
    // The plan's name on the screen is the sign of success. begin sets another plan first, so it
    // can't be left over from an earlier attempt.
    ana.sees_the_end_by([&] { return ana.phone->sees("Plan SOS Semanal"); });
}

void buy_ticket(User& ana, const char* method) {
    ana.phone->open_screen("990p");
    ana.touch("buy ticket");
    ana.touch(method);
    ana.touch("Pay");
}
void buy_ticket_by_wallet(User& ana) { buy_ticket(ana, "Quorvia's Wallet"); }
void buy_ticket_by_card(User& ana) {
    buy_ticket(ana, "....4242");
    ana.touch("Yes");
}

void add_debit_card(User& ana) {
    ana.touch("Wallet");
    ana.touch("Add Payment Method");
    // The bank's decision is made in the world and not on the phone, so the phone must have
    // reached the debit screen before it.
    ana.wait_until([&] { return ana.phone->screen() == screens::direct_debit; });
    decide_at_bank(ana.world, "approve");
    ana.sees_the_end_by([&] { return ana.phone->shows("img_remove_card_5"); });
}

void add_card(User& ana) {
    ana.touch("Wallet");
    ana.touch("Add Payment Method");
    ana.type("textfield_card_number", "5105105105105100");
    ana.type("textfield_cvc", "739");
    ana.type("textfield_holder_name", "Ana Rivero");
    ana.type("textfield_year", "30");
    ana.type("textfield_month", "07");
    ana.touch("button_save_card");
}

void prove_card(User& ana) {
    ana.touch("Wallet");
    ana.touch("....0005");
    // Names the amount of the test charge: 3.7 agrees with the 370 cents expected as charged and
    // put into the wallet.
    ana.type("textfield_inputbox000_text", "3.7");
    ana.touch("OK");
    ana.sees_the_end_by([&] { return ana.phone->shows("img_use_method_5"); });
}

// ---- what comes before them

void pay_by_direct_debit(World& world) {
    world.run(
        "UPDATE Gateway_Customers SET PAYMENT_METHOD='Santander MX', API_KEY='u,p,1,2' WHERE USER_ID=1");
}
// Wraps the helper to fit the signature of prepare, which takes nothing but the world.
void charge_new_card(World& world) { add_new_card(world, "F"); }

// Dario stands at its end, and Ana hasn't paid yet.
void end_ride(World& world, const std::string& method, const std::string& card, const std::string& fee) {
    // Picks the order just inserted by its highest ID, so nothing else may add an order between
    // these statements.
    const std::string newest = " WHERE ID=(SELECT MAX(ID) FROM Orders)";
    // The row is selected from a confirmed card to get its tokens; without such a card nothing is
    // inserted. With a fee of 9 the passenger pays 109, of which 80 go to the driver and 29 to the
    // platform. The order is first pending and is then moved on to a ride that the driver has
    // ended.
    world.run(
        "INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, PASSENGER_ID, VEHICLE_TYPE, PAYMENT_METHOD, "
        "CREDIT_CARD, "
        "AMOUNT_TOTAL_PAID, AMOUNT_FOR_PROVIDER, AMOUNT_FOR_PLATFORM, CREDIT_CARD_FEE, PLAN_NAME, "
        "CUSTOMER_TOKEN, CARD_TOKEN) "
        "SELECT 'TRIP', 'Ride Pending', 'T'||(SELECT MAX(ID) FROM Orders), 1, 'Sedan', '" +
        method + "', '" + card + "', 100+" + fee + ", 80, 20+" + fee + ", " + fee +
        ", 'Conductor 15%', CUSTOMER_TOKEN, CARD_TOKEN FROM Gateway_Cards WHERE CONFIRMED='T' LIMIT 1;"
        "UPDATE Orders SET ORDER_TYPE='Ride in Progress', DRIVER_ID=2, VEHICLE_ID=1" +
        newest +
        ";"
        "UPDATE Orders SET TRIP_STARTED_BY_DRIVER='T', TRIP_STARTED_BY_PASSENGER='T', "
        "TRIP_ENDED_BY_DRIVER='T'" +
        newest);
}
void end_ride_by_card(World& world) { end_ride(world, "Credit Card", "Visa|4242", "9"); }
void end_ride_by_wallet(World& world) { end_ride(world, "Wallet", "Wallet|", "0"); }
// The driver keeps the 100 in cash, so the platform's 20 come out of his wallet: the books expect
// -2000 there.
void end_ride_in_cash(World& world) { end_ride(world, "Cash", "Cash|", "0"); }

struct Journey {
    const char *name, *books;  // what it comes to
    void (*go)(User&);
    const char* booking;  // the request that does it; "" where another journey goes the same way
    // Does nothing unless a row names a function. Lambdas without captures turn into plain
    // function pointers, as go and prepare need.
    void (*prepare)(World&) = [](World&) {};
    // Empty means that no row has been added. A ride by card has all three outcomes: in progress,
    // paid by card with 10900 charged, or paid from the passenger's wallet with 10000, without the
    // fee.
    const char *untouched = "", *instead = "";  // what else the books may say: before it, and in place of it
};
// They share a world, and the phone of one user.
struct Payer {
    const char *name, *email;
    std::vector<Journey> journeys;
};
// GoogleTest finds this by the type of its argument and prints the name instead of the bytes of
// the struct.
void PrintTo(const Payer& payer, std::ostream* out) { *out << payer.name; }

const Payer payers[] = {
    {"Driver",
     "dario@demo.test",
     {{"ride by card", "Ride Credit Card, wallet 2: 8000, charged: 10900", charge_ride, "-- trip_is_paid:",
       end_ride_by_card, "Ride in Progress Credit Card", "Ride Wallet, wallet 1: -10000, wallet 2: 8000"},
      {"ride by wallet", "Ride Wallet, wallet 1: -10000, wallet 2: 8000", charge_ride,
       "-- settle:", end_ride_by_wallet, "Ride in Progress Wallet"},
      {"ride in cash", "Ride Cash, wallet 2: -2000", charge_ride, "", end_ride_in_cash,
       "Ride in Progress Cash"}}},
    {"Card",
     "ana@demo.test",
     {{"top-up", "Wallet Recharge Credit Card, Wallet Admin Debit Wallet, wallet 1: 9999, charged: 10698",
       top_up, "-- top_up:"},
      {"order by card",
       "eCommerce Sale Pending Credit Card, Wallet Admin Debit Wallet, wallet 3: -708, charged: 24740",
       order_by_card, "-- place_order:"},
      {"ticket by card", "Ticket Purchase Credit Card, charged: 2900, ticket", buy_ticket_by_card, ""}}},
    {"Wallet",
     "ana@demo.test",
     {{"transfer to a user",
       "Wallet Admin Debit Wallet, Wallet Transfer Wallet, wallet 1: -1100, wallet 5: 1000", send_to_user,
       "-- transfer_to_user:"},
      {"transfer to the bank", "Wallet Admin Debit Wallet, Wallet Withdraw Wallet, wallet 1: -10600",
       send_to_bank, ""},
      {"gift code", "Wallet Gift Card Wallet, wallet 1: 1250", redeem_gift_code, "-- redeem_gift_card:"},
      {"plan", "Payment for Business Plan Wallet, wallet 1: -1500", take_plan, "-- take_plan:"},
      {"ticket by wallet", "Wallet Debit - Purchase Ticket Wallet, wallet 1: -2500, ticket",
       buy_ticket_by_wallet, ""},
      {"order by wallet",
       "eCommerce Sale Pending Wallet, Wallet Admin Debit Wallet, wallet 1: -23500, wallet 3: -708",
       order_by_wallet, "-- place_order:"},
      {"order in cash", "eCommerce Sale Pending Cash, Wallet Admin Debit Wallet, wallet 3: -708",
       order_in_cash, ""}}},
    {"NewCard",
     "ana@demo.test",
     {{"new card", "test charge, card", add_card, "-- add_card:"},
      {"proof of a card", "Wallet Recharge Credit Card, wallet 1: 370, charged: 370, test charge, card",
       prove_card, "-- confirm_card:", charge_new_card, "test charge, card"},
      {"direct debit", "Wallet Recharge Credit Card, wallet 1: 5000, charged: 5000, test charge, card",
       add_debit_card, "-- store_debit_card:", pay_by_direct_debit}}}};

struct Failure {
    const char* name;
    Stranger stranger;
    int times, minutes;  // after which the server works again
};
// What needs no card is given up after three, and then tried again.
const Failure in_short{"is refused four times", Stranger::refusal, 4, 1};
// More requests than a journey is expected to make, so the failure lasts until try_while ends it.
constexpr int always = 9999;
const Failure in_full[] = {{"is refused once", Stranger::refusal, 1, 10},
                           {"is refused", Stranger::refusal, always, 10},
                           {"fails", Stranger::error_page, always, 10},
                           {"has no answer", Stranger::silence, 5, 10}};

class Refusals : public testing::TestWithParam<Payer> {
  protected:
    // Cleans up after the journey before, notes where the books stand, and then prepares the next
    // one. prepare comes last so that what it adds counts as new: a ride in progress or an
    // unproved card is what untouched names for those journeys.
    void begin(const Journey& journey) {
        user.is_done = false;
        user.shows_end = [] { return false; };
        user.has_read = "";
        make_rich(world);
        // Before holds the highest numbers so far, and books counts what lies above them. Charges
        // may be empty and fall back to 0. The other tables need at least one row, since a
        // comparison with NULL is not true and would hide everything new.
        world.run(
            "DELETE FROM Tickets WHERE BOLETO_BASE_10=7;"
            "DELETE FROM Gift_Cards WHERE PIN='GIFT-7';"
            "INSERT INTO Gift_Cards (PIN, AMOUNT, EXPIRES) VALUES ('GIFT-7', 12.5, '2030-01-01');"
            "UPDATE Users SET PLAN_NAME='SOS Inicio' WHERE ID=1;"
            "DELETE FROM Cards WHERE USER_ID=1 AND ID<>(SELECT MIN(ID) FROM Cards WHERE USER_ID=1);"
            "DELETE FROM Gateway_Cards WHERE LAST4<>'4242';"
            "DELETE FROM Gateway_Charges WHERE ORDER_NUMBER='card debut';"
            "DELETE FROM Orders WHERE ORDER_TYPE='Ride in Progress' AND DRIVER_ID=2;"
            "DROP TABLE IF EXISTS Before;"
            "CREATE TABLE Before AS SELECT (SELECT MAX(ID) FROM Orders) AS ORDERS,"
            " (SELECT COALESCE(MAX(rowid),0) FROM Gateway_Charges) AS CHARGES,"
            " (SELECT MAX(rowid) FROM Gateway_Cards) AS TESTS, (SELECT MAX(ID) FROM Cards) AS CARDS,"
            " (SELECT MAX(rowid) FROM Tickets) AS TICKETS");
        journey.prepare(world);
    }
    // What has come into them since then.
    std::string books() {
        // Builds one line from the new rows, in the order in which the journeys spell their
        // expected books: orders, wallets, charges, test charges, cards, tickets. Wallet movements
        // are summed for each user, so an amount booked and taken back shows as 0, while a double
        // booking shows as twice the amount.
        return world.value(
            "SELECT group_concat(LINE, ', ') FROM ("
            "SELECT ORDER_TYPE||' '||PAYMENT_METHOD AS LINE FROM Orders, Before WHERE ID>ORDERS "
            "UNION ALL SELECT 'wallet '||USER_ID||': '||SUM(CENTS) FROM Movements, Before "
            "WHERE ORDER_ID>ORDERS AND IN_WALLET='T' GROUP BY USER_ID "
            "UNION ALL SELECT 'charged: '||CENTS FROM Gateway_Charges c, Before "
            "WHERE c.rowid>CHARGES AND CENTS>0 "
            "UNION ALL SELECT 'test charge' FROM Gateway_Cards c, Before WHERE c.rowid>TESTS "
            "UNION ALL SELECT 'card' FROM Cards, Before WHERE ID>CARDS "
            "UNION ALL SELECT 'ticket' FROM Tickets t, Before WHERE t.rowid>TICKETS)");
    }
    void go(void (*journey)(User&)) {
        try {
            journey(user);
            // Can't come true, so it ends by End alone: at once when success has been told, or
            // when patience runs out.
            user.wait_until([] { return false; });  // he hears how it ended
        } catch (const User::End&) {
        }
    }
    void expect_books(const Journey& journey) {
        const std::string now = books();
        // The other way of paying is accepted only if the user was told of success; otherwise the
        // books have to be untouched.
        if (user.is_done && now == journey.instead) return;
        EXPECT_EQ(now, user.is_done ? journey.books : journey.untouched) << user.has_read;
    }

    // Plays a bad day: the journey, a second attempt if nothing was told, a wait, and a restart
    // with a working server. The books must then fit what the user knows. If he still knows of no
    // success he tries once more, which must succeed and be booked once.
    void try_while(const std::string& request, const Failure& failure, const Journey& journey) {
        SCOPED_TRACE(std::string(journey.name) + ", " + request + " " + failure.name);
        begin(journey);
        // Without an answer the phone would wait out its whole limit for each request, so the
        // limit is cut for that case.
        user.phone->give_up_after(failure.stranger == Stranger::silence ? 1 : 30);
        // Comes after begin, so the preparation meets a working server.
        world.let_in(failure.stranger, request, failure.times);
        go(journey.go);
        EXPECT_TRUE(user.can_go_home()) << user.has_read;
        if (!user.is_done) go(journey.go);
        // Ten minutes are passed in 60 looks of ten seconds, one minute in six.
        user.read_on(failure.minutes * 60, 10);
        EXPECT_TRUE(user.can_go_home()) << user.has_read;

        world.throw_out_strangers();
        // Whatever was still open has to be picked up from the folder, as nothing else survives
        // the restart.
        user.start_again();
        // Visits the wallet and reads on until told of success or out of patience, which gives
        // late news a chance before the books are compared. The driver's journey does without it.
        if (journey.go != charge_ride) go([](User& ana) { ana.touch("Wallet"); });
        expect_books(journey);
        if (user.is_done) return;
        // The last attempt must start from a known screen, so home is opened directly if the user
        // can't find his way there.
        if (!user.can_go_home()) user.phone->open_screen(screens::home);
        go(journey.go);
        EXPECT_TRUE(user.is_done) << user.has_read;
        expect_books(journey);
    }
    void try_while_any_request_fails(const Journey& journey) {
        begin(journey);
        // The list is fetched and dropped here, so that the loop below gets the requests of this
        // journey and not those of its preparation.
        world.requests();
        go(journey.go);
        expect_books(journey);
        for (const std::string& request : world.requests()) {
            const auto is_of = [&](const char* folder) { return request.starts_with(folder); };
            // Pictures, maps and the bank's own pages are left out; each request that remains is
            // tried with all the failures in in_full.
            if (is_of("/users_image/") || is_of("/Maps/") || is_of("/Bank/")) continue;
            for (const Failure& failure : in_full) try_while(request, failure, journey);
        }
    }

    // Declared before the user, who is built on it and must be destroyed first.
    RealPayments world;
    User user{world, GetParam().email};
};

TEST_P(Refusals, LeaveMoneyAsItWasTold) {
    // Asks whether the variable exists and not what it says, so even an empty value turns the long
    // run on.
    const bool is_in_full = std::getenv("EVERY_REFUSAL");
    for (const Journey& journey : GetParam().journeys) {
        if (is_in_full) try_while_any_request_fails(journey);
        // An empty booking skips the journey in the short run; the long run includes it.
        if (!is_in_full && *journey.booking) try_while(journey.booking, in_short, journey);
    }
}
// The names become part of the test names, where GoogleTest takes letters, digits and underscores,
// hence NewCard without a space.
INSTANTIATE_TEST_SUITE_P(Every, Refusals, testing::ValuesIn(payers),
                         [](const auto& row) { return std::string(row.param.name); });

}  // namespace

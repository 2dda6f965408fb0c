// Transfers from the wallet: to another user, after a one-time code, and to the own bank account.
#include <gtest/gtest.h>

#include "tests/phone.h"

using namespace tests;

namespace {

// In cents, and what it has changed by since this began.
class Wallet {
  public:
    // before_ is filled by now(), which reads world_ and user_. It therefore has to stay declared
    // after them, whatever the order in this list.
    Wallet(World& world, const std::string& user) : world_(world), user_(user), before_(now()) {}
    long change() const { return now() - before_; }

  private:
    // A user without movements has no sum. COALESCE makes it 0, since std::stol would throw on a
    // text without a number.
    long now() const {
        return std::stol(world_.value(
            "SELECT COALESCE(SUM(CENTS),0) FROM Movements WHERE IN_WALLET='T' AND USER_ID=" + user_));
    }
    World& world_;
    std::string user_;
    long before_;
};

// A code goes out by SMS and by e-mail.
const std::string codes = " FROM Outbox WHERE CHANNEL='sms'";
// The code is the last six characters of the message, and the newest message wins. Read it only
// once the phone shows that the code was sent, or an older one is returned.
std::string latest_code(World& world) {
    return world.value("SELECT substr(BODY,-6)" + codes + " ORDER BY ID DESC LIMIT 1");
}
// Counting one channel counts each code once, although it goes out by two.
std::string codes_sent(World& world) { return world.value("SELECT COUNT(*)" + codes); }

// This ends with the touch. What follows, a question or a refusal, is left to the caller to wait
// for.
void ask_to_send(Phone& phone, const std::string& amount, const std::string& to) {
    phone.type("textfield_pin_gift_code", amount);
    phone.type("textfield_email_target", to);
    phone.touch("button_add_funds3");
}

void enter_code(Phone& phone, const std::string& code) {
    phone.type("textfield_transfer_code", code);
    phone.touch("Continue");
}

void ask_for_payout(Phone& phone, const std::string& amount) {
    phone.type("textfield_amount_to_transfer", amount);
    phone.touch("button_transfer_funds");
}

// The first message belongs to a transfer that ends while its form waits for it. The second is for
// a payment that ends later, wherever the user is by then.
constexpr const char* sent_to_user = "Your transfer has been sent successfully.";
constexpr const char* told_later = "The payment has been completed successfully.";

}  // namespace

TEST(TransferToUser, TakesAmountAndCommissionAfterTheCode) {
    World world;
    const Wallet anas(world, "1"), evas(world, "5");
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.open_screen(screens::transfer);
    ana.picture("transfers");
    // Blanks and capitals around and in the address must not hide the recipient. The field shows
    // it cleaned once the code is asked for.
    ask_to_send(ana, "100.50", " Eva@Demo.TEST ");
    ana.wait_for("Confirm Transfer");
    // The commission of $1 is added to $100.50. The full stop and the blank after it make sure
    // that the number ends there.
    EXPECT_TRUE(ana.sees("$101.5 in total. "));
    ana.picture("transfer_confirm");
    ana.touch("Yes");
    ana.wait_for("Enter your Code");
    EXPECT_EQ(ana.text("textfield_email_target"), "eva@demo.test");
    ana.picture("transfer_code");

    const std::string first_code = latest_code(world);
    // Two digits cannot be equal to a code of six, so this is wrong whatever code was sent.
    enter_code(ana, "12");
    ana.wait_for("This code is wrong or no longer valid. Please check it, or have a new one sent.");
    ana.touch("OK");
    ana.touch("Send a new code");
    ana.wait_for("A new code is on its way. The earlier one is no longer valid.");
    // Two codes drawn one after the other may happen to be equal. Then the first would be
    // accepted, so the check is left out.
    if (first_code != latest_code(world)) {
        enter_code(ana, first_code);
        ana.wait_for("This code is wrong or no longer valid. Please check it, or have a new one sent.");
        ana.touch("OK");
    }
    // The question, the codes and the wrong tries have cost nothing so far.
    EXPECT_EQ(anas.change(), 0);

    ana.type("textfield_transfer_code", latest_code(world));
    // The enter key has to do what "Continue" does in the other tests.
    ana.key("enter");
    ana.wait_for(sent_to_user);
    ana.picture("transfer_done");
    // She pays 10050 cents and a commission of 100, and the recipient gets the 10050.
    EXPECT_EQ(anas.change(), -10150);
    EXPECT_EQ(evas.change(), 10050);
    ana.touch("OK");
    // Both forms are locked once the transfer is done, so that a further touch can't send the
    // money again.
    EXPECT_FALSE(ana.can_use("button_add_funds3"));
    EXPECT_FALSE(ana.can_use("button_transfer_funds"));
    ana.key("back");
    EXPECT_EQ(ana.screen(), screens::wallet) << "nothing is lost";
}

TEST(TransferToUser, TakesACodeForAFewTriesAndMinutes) {
    World world;
    const Wallet evas(world, "5");
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.open_screen(screens::transfer);
    ask_to_send(ana, "10", "eva@demo.test");
    ana.wait_for("Confirm Transfer");
    ana.touch("Yes");
    ana.wait_for("Enter your Code");
    const auto refuse = [&](const std::string& code) {
        enter_code(ana, code);
        ana.wait_for("This code is wrong or no longer valid.");
        ana.touch("OK");
    };
    // Five wrong tries use the code up: the right one is refused after them as well.
    for (int tries = 0; tries < 5; ++tries) refuse("12");
    refuse(latest_code(world));

    ana.touch("Send a new code");
    ana.wait_for("A new code is on its way.");
    // A code is refused after 601 seconds and, further down, accepted after 500. This one is
    // refused for its age alone, as nothing wrong was entered since it was sent.
    ana.pass(601);
    refuse(latest_code(world));
    EXPECT_EQ(evas.change(), 0);

    ana.touch("Send a new code");
    ana.wait_for("A new code is on its way.");
    ana.pass(500);
    enter_code(ana, latest_code(world));
    ana.wait_for(sent_to_user);
    // Only the last of the entries has paid, and the recipient gets the whole $10.
    EXPECT_EQ(evas.change(), 1000);
}

// Without network no other code comes: the one in hand stays valid. One whose answer got lost does come.
TEST(TransferToUser, TakesTheCodeInHandUntilAnotherIsOnItsWay) {
    World world;
    // The setting names SMS alone as the way for a code, and the requests that get lost below are
    // those to the message gateway.
    world.run("UPDATE Settings SET WALLET_OTP_DESTINATION='SMS'");
    const Wallet evas(world, "5");
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    const auto ask_for_code = [&] {
        ana.open_screen(screens::transfer);
        ask_to_send(ana, "10", "eva@demo.test");
        ana.wait_for("Confirm Transfer");
        ana.touch("Yes");
        ana.wait_for("Enter your Code");
    };
    // The error closes with "OK" and the form for the code stays, so that a code can be entered
    // straight afterwards.
    const auto ask_in_vain = [&] {
        ana.touch("Send a new code");
        ana.wait_for("Network Error");
        ana.touch("OK");
    };
    ask_for_code();
    const std::string in_hand = latest_code(world);
    // Two requests get lost before they reach the server, one for each attempt below. No new code
    // exists then, so the old one has to stay valid.
    ana.lose_requests("/Gateway/Message", 2);
    ask_in_vain();
    ask_in_vain();
    enter_code(ana, in_hand);
    ana.wait_for(sent_to_user);
    EXPECT_EQ(evas.change(), 1000);
    ana.touch("OK");

    ask_for_code();
    // Here the request arrives and only its answer is lost. The phone tells of an error, yet a new
    // code has gone out, and that is the one to be taken.
    ana.lose_answers("/Gateway/Message");
    ask_in_vain();
    enter_code(ana, latest_code(world));
    ana.wait_for(sent_to_user);
    EXPECT_EQ(evas.change(), 2000);
}

TEST(TransferToUser, WaitsForItsUserInSilence) {
    World world;
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.open_screen(screens::transfer);
    ana.type("textfield_pin_gift_code", "20");
    ana.type("textfield_email_target", "eva@demo.test");
    ana.key("enter");
    ana.wait_for("Confirm Transfer");
    // The phone is looked at after every second, as a notice that comes and goes would be missed
    // by one look at the end of the fifteen.
    const auto is_silent = [&] {
        for (int second = 0; second < 15; ++second) {
            ana.pass(1);
            if (ana.sees("Connecting to our Servers")) return false;
        }
        return true;
    };
    EXPECT_TRUE(is_silent()) << "he reads a question";
    ana.touch("Yes");
    ana.wait_for("Enter your Code");
    EXPECT_TRUE(is_silent()) << "he looks for his code";
    enter_code(ana, latest_code(world));
    ana.wait_for(sent_to_user);
    ana.touch("OK");
    EXPECT_TRUE(is_silent()) << "it is done";
}

TEST(TransferToUser, ForgetsWhatItsUserDiscards) {
    World world;
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.open_screen(screens::transfer);
    ana.type("textfield_pin_gift_code", "20");
    ana.type("textfield_email_target", "eva@demo.test");
    ana.key("back");  // ends the typing
    ana.key("back");
    // Leaving a filled form raises a question first, and this confirms that the entries may go.
    ana.touch("Yes");
    EXPECT_EQ(ana.screen(), screens::wallet);
    ana.open_screen(screens::transfer);
    // Joined, the two texts are empty only if both fields are.
    EXPECT_EQ(ana.text("textfield_pin_gift_code") + ana.text("textfield_email_target"), "");
}

// She goes to add money, and comes back. What she has typed for the bank waits, too.
TEST(TransferToUser, KeepsWhatWasTypedUntilItIsSent) {
    World world;
    // Without the check by a code, "Yes" leads directly to the transfer.
    world.run("UPDATE Settings SET WALLET_TRANSFER_OTP_VERIFICATION='F'");
    Phone phone(world);
    phone.sign_in("ana@demo.test");
    // The whole balance is a transfer that must fail, as the commission comes on top of it.
    const std::string all = world.value("SELECT WALLET_BALANCE FROM Wallets WHERE USER_ID=1");
    // The three fields are joined by single blanks, so an empty field still leaves its blank: two
    // blanks alone mean that all three are empty.
    const auto typed = [&] {
        return phone.text("textfield_pin_gift_code") + " " + phone.text("textfield_email_target") + " " +
               phone.text("textfield_amount_to_transfer");
    };
    phone.open_screen(screens::transfer);
    phone.type("textfield_pin_gift_code", all);
    phone.type("textfield_email_target", "eva@demo.test");
    phone.key("enter");
    phone.wait_for("Confirm Transfer");
    phone.touch("Yes");
    phone.wait_for("There is not enough available balance");
    phone.touch("OK");
    phone.key("back");
    EXPECT_EQ(phone.screen(), screens::wallet);
    phone.touch("Transfer");
    // The refused transfer was not sent, so its amount and its recipient are still there after the
    // way to the wallet and back.
    EXPECT_EQ(typed(), all + " eva@demo.test ");

    phone.type("textfield_amount_to_transfer", "70");
    phone.type("textfield_pin_gift_code", "10");
    // The answer to the transfer is held so that she can leave the screen before it arrives.
    phone.hold_answers("'Wallet Transfer'");
    phone.touch("button_add_funds3");
    phone.wait_for("Confirm Transfer");
    phone.touch("Yes");
    phone.pass(1);
    phone.open_screen(screens::wallet);
    phone.let_answers();
    phone.wait_for(told_later);  // it is sent, though she has left
    phone.touch("OK");
    phone.open_screen(screens::transfer);
    // Only the two fields of the transfer that was sent are cleared. The 70 for the bank belong to
    // the other form and remain.
    EXPECT_EQ(typed(), "  70");

    phone.open_screen("990p");
    phone.touch("sign off");
    phone.sign_in("celia@demo.test");
    phone.open_screen(screens::transfer);
    // What one user has typed must not show up for the next on the same phone, not even the 70
    // that were never sent.
    EXPECT_EQ(typed(), "  ");
}

TEST(TransferToUser, RefusesBeforeACodeGoesOut) {
    World world;
    const Wallet evas(world, "5");
    Phone ana(world, {.width = 360, .height = 640});
    ana.sign_in("ana@demo.test");
    ana.open_screen(screens::transfer);
    struct Case {
        std::string amount, to, told;
        // False where the phone refuses the entries by itself, before it asks for a confirmation.
        bool is_confirmed = true;
    };
    const auto refuse = [&](const Case& c) {
        SCOPED_TRACE(c.amount + " to " + c.to);
        ask_to_send(ana, c.amount, c.to);
        if (c.is_confirmed) {
            ana.wait_for("Confirm Transfer");
            ana.touch("Yes");
        }
        ana.wait_for(c.told);
        ana.touch("OK");
        // After every refusal the form must be free again, which the next case relies on as well.
        EXPECT_TRUE(ana.can_use("button_add_funds3"));
    };
    refuse({"", "", "The amount must be greater than zero.", false});
    refuse({"-5", "eva@demo.test", "The amount must be greater than zero.", false});
    refuse({"5", "  ", "Please enter the email address of the recipient", false});
    // The capitals don't make it another account: the address is hers.
    refuse({"5", "ANA@demo.test", "You cannot send money to yourself. Please check and try again."});
    world.run("UPDATE Users SET STATUS='F' WHERE ID=4");  // he has closed his account
    // An unknown address and a closed account get the same answer.
    for (const char* nobody : {"nobody@demo.test", "bruno@demo.test"})
        refuse({"5", nobody, "There is no account with this email address. Please check and try again."});
    // One cent below the lower limit. The next case lies one cent above the upper one.
    refuse(
        {"0.99", "eva@demo.test", "The minimum transfer between wallets is $1. Please check and try again."});
    refuse({"5000.01", "eva@demo.test",
            "The maximum transfer between wallets is $5,000. Please check and try again."});
    // The wallet holds the amount, but not the commission too.
    const std::string all = world.value("SELECT WALLET_BALANCE FROM Wallets WHERE USER_ID=1");
    refuse({all, "eva@demo.test",
            "There is not enough available balance to complete this transfer. Please check and try again."});
    // What was sent from another phone since this one has looked counts too.
    world.run(
        "INSERT INTO Orders (KIND,ORDER_TYPE,PASSENGER_ID,AMOUNT_TOTAL_PAID) VALUES "
        "('WALLET','Wallet Admin Credit',1,9990);"
        "INSERT INTO Orders (KIND,ORDER_TYPE,PASSENGER_ID,DRIVER_ID,AMOUNT_TOTAL_PAID,WALLET_DESCRIPTION) "
        "VALUES ('WALLET','Wallet Transfer',1,2,9990,'Ticket')");
    // Of the $10,000 a day, $9,990 are used by the transfer just inserted, so $10.01 come to
    // $10,000.01. The credit inserted before it keeps the balance up, so that the limit is the
    // reason for the refusal and not a lack of money.
    refuse(
        {"10.01", "eva@demo.test", "You can transfer up to $10,000 a day. This transfer would exceed that."});
    // Each of the cases above has ended before a code was sent.
    EXPECT_EQ(codes_sent(world), "0");

    // This amount brings the day to exactly $10,000, which is still allowed.
    ask_to_send(ana, "10", "eva@demo.test");
    ana.wait_for("Confirm Transfer");
    ana.touch("Yes");
    ana.wait_for("Enter your Code");
    ana.picture("transfer_code_small");
    ana.key("back");  // ends the typing
    ana.key("back");  // leaves the code, not the screen
    EXPECT_FALSE(ana.sees("Enter your Code"));
    EXPECT_TRUE(ana.can_use("button_add_funds3"));
    // A code was sent but not entered, so leaving the form has moved no money.
    EXPECT_EQ(evas.change(), 0);
}

// Whatever gets lost, the user is told the truth. If he then does what he is told, he has paid once.
TEST(TransferToUser, PaysOnceWhateverGetsLost) {
    World world;
    world.run("UPDATE Settings SET WALLET_OTP_DESTINATION='SMS'");
    const Wallet anas(world, "1"), evas(world, "5");
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    int transfers = 0;
    // Plays a user who only follows what the screen says, until a message tells that the transfer
    // is done. It reacts to whatever comes, so the same steps serve for each request that may get
    // lost.
    const auto send_ten = [&] {
        ask_to_send(ana, "10", "eva@demo.test");
        for (;;) {
            ana.wait_until(
                [&] {
                    for (const char* told : {"Network Error", "Confirm Transfer", "Enter your Code",
                                             "Payment on its Way", sent_to_user})
                        if (ana.sees(told)) return true;
                    return false;
                },
                "an answer");
            // The error is looked for first, because it can stand over the form for the code,
            // whose text would be found as well.
            if (ana.sees("Network Error")) {
                ana.touch("OK");
                // If the form for the code is still there, the transfer goes on from it. Only
                // without it does the user begin again.
                if (!ana.sees("Enter your Code")) ask_to_send(ana, "10", "eva@demo.test");
            } else if (ana.sees("Confirm Transfer")) {
                ana.touch("Yes");
                // Otherwise the next round could find the same question again and answer it twice.
                ana.wait_until([&] { return !ana.sees("Confirm Transfer"); }, "the question to close");
            } else if (ana.sees("Payment on its Way")) {
                // The phone goes on by itself from here. To send again now would be a second
                // transfer, so the user just waits for the end.
                ana.touch("OK");
                ana.wait_for(told_later);
                return ana.touch("OK");
            } else if (ana.sees(sent_to_user)) {
                return ana.touch("OK");
            } else if (ana.can_use("button_check_transfer_code")) {
                enter_code(ana, latest_code(world));
            }
        }
    };
    // One request from each step of the transfer, in turn: the look at the wallet, the sum sent
    // that day, the message with the code, and the booking.
    for (const std::string request :
         {"FROM Wallets", "AS SENT_TODAY", "/Gateway/Message", "'Wallet Transfer'"}) {
        // A lost request has not reached the server, while after a lost answer the work is done
        // without the phone knowing. The second is where a careless repetition would pay twice.
        for (const bool is_done : {false, true}) {
            SCOPED_TRACE(request + (is_done ? ": lost answer" : ": lost request"));
            ana.open_screen(screens::transfer);
            is_done ? ana.lose_answers(request) : ana.lose_requests(request);
            send_ten();
            ++transfers;
            // Each transfer costs 1100 cents, of which 100 are the commission. The totals grow
            // over all eight rounds, so a payment that was doubled late would still be seen in the
            // next round.
            EXPECT_EQ(anas.change(), -1100 * transfers);
            EXPECT_EQ(evas.change(), 1000 * transfers);
            // Leaving the screen ends the transfer just made, so that the next round starts with a
            // form that can be used.
            ana.open_screen(screens::gift_code);
        }
    }
}

// She relies on money that was promised to be sent: that it wasn't, she hears when she is back.
TEST(TransferToUser, TellsItsRefusalToWhoWasAway) {
    World world;
    world.run("UPDATE Settings SET WALLET_TRANSFER_OTP_VERIFICATION='F'");
    const Wallet evas(world, "5");
    Phone phone(world);
    phone.sign_in("ana@demo.test");
    phone.open_screen(screens::transfer);
    // Neither of the first two attempts reaches the server. The phone then promises the payment
    // while nothing is booked.
    phone.lose_requests("'Wallet Transfer'", 2);
    ask_to_send(phone, "10", "eva@demo.test");
    phone.wait_for("Confirm Transfer");
    phone.touch("Yes");
    phone.wait_for("Payment on its Way");
    phone.touch("OK");
    phone.open_screen("990p");
    phone.touch("sign off");
    // The wallet is emptied while she is signed off, so the promised transfer can only be refused
    // when it is tried again.
    world.run(
        "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, AMOUNT_TOTAL_PAID)"
        " SELECT 'WALLET', 'Wallet Admin Debit', 1, WALLET_BALANCE FROM Wallets WHERE USER_ID=1");
    phone.sign_in("dario@demo.test");
    // Long enough for a repetition while Dario is signed in. Its result must not be shown to him.
    phone.pass(60);
    EXPECT_FALSE(phone.sees("balance")) << "that is not Dario's business";
    phone.open_screen("990p");
    phone.touch("sign off");
    phone.sign_in("ana@demo.test");
    phone.wait_for("The wallet balance is too low.");
    phone.touch("OK");
    // Once she has closed the message, it must not come back.
    phone.pass(300);
    EXPECT_FALSE(phone.sees("balance is too low")) << "she knows";
    EXPECT_EQ(evas.change(), 0);
}

TEST(TransferToUser, EndsWhenItIsLeft) {
    World world;
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.open_screen(screens::transfer);
    // The first transfer is left hanging on this answer, while she goes to another screen and
    // returns to a free form.
    ana.hold_answers("AS SENT_TODAY");
    ask_to_send(ana, "10", "eva@demo.test");
    ana.wait_for("Confirm Transfer");
    ana.touch("Yes");
    ana.open_screen(screens::gift_code);
    ana.open_screen(screens::transfer);
    EXPECT_TRUE(ana.can_use("button_add_funds3"));
    // The second transfer waits at an earlier step than the first, so the two late answers can be
    // let in one by one.
    ana.hold_answers("FROM Wallets");
    ask_to_send(ana, "20", "eva@demo.test");
    // The answer to the transfer she had left arrives while the second is waiting. It must neither
    // send a code nor free the form.
    ana.let_answers("AS SENT_TODAY");
    ana.pass(1);
    EXPECT_FALSE(ana.can_use("button_add_funds3"));  // the second one still waits
    EXPECT_EQ(codes_sent(world), "0");
    ana.let_answers("FROM Wallets");
    ana.wait_for("Confirm Transfer");
    // The total belongs to the second transfer: $20 and the commission of $1. The first would have
    // come to $11.
    EXPECT_TRUE(ana.sees("$21 in total. "));

    ana.open_screen(screens::home);
    EXPECT_FALSE(ana.sees("Confirm Transfer")) << "its form is empty by now";
}

TEST(TransferToBank, PaysAmountAndFeeOutOnce) {
    World world;
    const Wallet celias(world, "3");
    Phone celia(world);
    celia.sign_in("celia@demo.test");
    celia.open_screen(screens::transfer);
    EXPECT_EQ(
        celia.text("label_transfer_to_bank2"),
        "Transfers to your bank take up to 2 days.\n\nThe minimum amount for a bank transfer is $50.\n\nThe "
        "fee for a bank transfer is 1% plus $5.");
    // One cent below the minimum that the label has just told.
    ask_for_payout(celia, "49.99");
    celia.wait_for("The minimum transfer must be at least $50");
    celia.touch("OK");
    ask_for_payout(celia, "1000");
    // 1% of $1,000 is $10, and with the fixed $5 the total is $1,015.
    celia.wait_for("You do not have enough balance for this transfer. With its fee, it comes to $1,015.");
    celia.touch("OK");

    ask_for_payout(celia, "123.45");
    celia.wait_for("Confirm Transfer");
    // 1% of $123.45 is $1.2345, with $5 that makes $6.2345, and it is rounded to $6.23.
    EXPECT_TRUE(celia.sees("$6.23. "));
    celia.touch("Yes");
    celia.wait_for(
        "The transfer of $123.45 was sent successfully. The transfer will be completed in 2 days.");
    celia.picture("bank_done");
    celia.touch("OK");
    // 12345 cents and the fee of 623 leave the wallet together.
    EXPECT_EQ(celias.change(), -12968);
    EXPECT_EQ(world.value("SELECT AMOUNT||' '||FEE FROM Bank_Payouts"), "123.45 6.23");
    // The inner query sorts by channel so that the e-mail comes before the template message in the
    // joined text, whichever was sent first.
    const std::string notices =
        "SELECT group_concat(CHANNEL||' '||TARGET,', ') FROM (SELECT * FROM Outbox WHERE TEMPLATE IN "
        "('bank_transfer','Transferencia_a_Banco') ORDER BY CHANNEL)";
    // A comma appears only when two rows are joined, so this waits until both notices have gone
    // out.
    celia.wait_until([&] { return world.value(notices).find(',') != std::string::npos; }, "both notices");
    EXPECT_EQ(world.value(notices), "email celia@demo.test, template 529841000003");

    // The answer to the booking never comes, and the app is started again.
    ask_for_payout(celia, "100");
    celia.wait_for("Confirm Transfer");
    // Two answers get lost, so the payout is booked on the server while the phone can only say
    // that it is on its way.
    celia.lose_answers("'Wallet Withdraw'", 2);
    celia.touch("Yes");
    celia.wait_for("Payment on its Way");
    celia.touch("OK");
    ask_for_payout(celia, "100");  // out of impatience
    // As long as the phone doesn't know how the first payout ended, it takes no second one. That
    // one could be the same payment again.
    celia.wait_for("An earlier payment is still on its way to our server. Please try again in a moment.");
    // Read before the phone is moved from, as the next one has to start with the same folder.
    const std::string folder = celia.folder();
    { const Phone ended = std::move(celia); }
    // What is unsettled was kept in the folder, so the restarted app finds it and tells its end
    // without being asked.
    Phone again(world, {.folder = folder});
    again.wait_for(told_later);
    // The second payout takes $100 and a fee of $1 plus $5, 10600 cents, and it is taken once in
    // spite of the lost answers and the second request.
    EXPECT_EQ(celias.change(), -12968 - 10600);
    EXPECT_EQ(world.value("SELECT COUNT(*) FROM Bank_Payouts"), "2");
    again.wait_until([&] { return world.value("SELECT COUNT(*) FROM (" + notices + ")") == "1"; }, "notices");
    again.wait_until(
        [&] { return world.value("SELECT COUNT(*) FROM Outbox WHERE TEMPLATE='bank_transfer'") == "2"; },
        "the second notice");
}

// Whoever has the phone by then.
TEST(TransferToBank, TellsItsOwnerAlsoWhenHeHasSignedOff) {
    World world;
    Phone phone(world);
    phone.sign_in("celia@demo.test");
    phone.open_screen(screens::transfer);
    ask_for_payout(phone, "100");
    phone.wait_for("Confirm Transfer");
    // With both answers lost, the payout is booked but still open on the phone when she signs off.
    phone.lose_answers("'Wallet Withdraw'", 2);
    phone.touch("Yes");
    phone.wait_for("Payment on its Way");
    phone.touch("OK");
    phone.open_screen("990p");
    phone.touch("sign off");
    // The next user signs in before the notices are sent. They must still go to the address and
    // the number of the one who was paid out.
    phone.sign_in("eva@demo.test");
    phone.pass(60);
    EXPECT_EQ(world.value("SELECT group_concat(TARGET) FROM (SELECT * FROM Outbox WHERE TEMPLATE IN "
                          "('bank_transfer','Transferencia_a_Banco') ORDER BY CHANNEL)"),
              "celia@demo.test,529841000003");
}

TEST(TransferToBank, TellsNoSuccessThatTheServerRefused) {
    World world;
    const Wallet celias(world, "3");
    Phone celia(world);
    celia.sign_in("celia@demo.test");
    celia.open_screen(screens::transfer);
    // With its fee of 1% plus $5 this comes to $914, which the wallet still holds when the
    // question is asked.
    ask_for_payout(celia, "900");
    celia.wait_for("Confirm Transfer");
    // Meanwhile the money goes elsewhere.
    world.run(
        "INSERT INTO Orders (KIND,ORDER_TYPE,PASSENGER_ID,AMOUNT_TOTAL_PAID) VALUES "
        "('WALLET','Wallet Admin Debit',3,90)");
    celia.touch("Yes");
    celia.wait_for("The wallet balance is too low.");
    celia.picture("bank_refused");
    celia.touch("OK");
    celia.pass(30);
    // The 9000 cents are the debit alone: the refused payout has taken neither its amount nor its
    // fee.
    EXPECT_EQ(celias.change(), -9000);
    EXPECT_EQ(world.value("SELECT COUNT(*) FROM Bank_Payouts"), "0");
    EXPECT_EQ(world.value("SELECT COUNT(*) FROM Outbox WHERE TEMPLATE='bank_transfer'"), "0");

    // A name made of blanks counts as missing.
    world.run("UPDATE Users SET BANKNAME='  ' WHERE ID=3");
    ask_for_payout(celia, "100");
    celia.wait_for("Your bank account details are missing. Please fill them in and try again.");
    celia.touch("Verify Data");
    celia.wait_for_screen(screens::bank_account);
    celia.pass(1);
    celia.type("textfield__auto_form_Bank_Profile_BANKNAME", "Banco del Mar");
    celia.touch("img_save_edit_bank_data");
    celia.wait_for_screen(screens::transfer);
    // After the way to the bank details and back, the amount is still in its field.
    EXPECT_EQ(celia.text("textfield_amount_to_transfer"), "100");
    EXPECT_EQ(world.value("SELECT BANKNAME FROM Users WHERE ID=3"), "Banco del Mar");
    // Without an approved vehicle and without a business she no longer belongs to those who may
    // have money paid out, although her bank details are complete.
    world.run("UPDATE Vehicles SET APPROVED='F'; DELETE FROM Businesses");
    ask_for_payout(celia, "100");
    celia.wait_for(
        "Bank transfers are only available to owners of businesses and vehicles. Contact us for more "
        "information.");
}

TEST(GiftCode, IsTakenAsTypedOrElseAsUsuallyWritten) {
    World world;
    // This code is stored with small letters and a blank at its end, so it is found only if it is
    // first tried exactly as typed.
    world.run("INSERT INTO Gift_Cards (PIN, AMOUNT, EXPIRES) VALUES ('Club 7 ', 30, '2030-01-01')");
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.open_screen(screens::gift_code);
    // Nothing has been typed yet. This must not count as a try, as the list at the end shows.
    ana.touch("button_add_funds22");
    ana.wait_for("Enter your gift code");
    ana.touch("OK");
    const struct {
        // The first is found only without its blanks and in capitals, as GIFT-100. The second
        // matches as it stands. The third matches in neither form.
        const char *typed, *told;
    } codes[] = {{" gift -100 ", "This gift card was worth $100."},
                 {"Club 7 ", "This gift card was worth $30."},
                 {"club 8", "This gift code does not exist"}};
    for (const auto& code : codes) {
        ana.open_screen(screens::gift_code);
        ana.type("textfield_pin_gift_code", code.typed);
        ana.touch("button_add_funds22");
        ana.wait_for(code.told);
        ana.touch("OK");
    }
    // A try is recorded under one form only: the stored code where one was found, else the usual
    // form, so "club 8" appears as CLUB8. Trying two forms must not use up two tries.
    EXPECT_EQ(world.value("SELECT group_concat(PIN) FROM (SELECT PIN FROM Gift_Code_Tries ORDER BY rowid)"),
              "GIFT-100,Club 7 ,CLUB8")
        << "each counts once";
}

constexpr const char* told_of_gift = "This gift card was worth $100.";

// The user who has used a gift code is never told that it was used already.
TEST(GiftCode, IsStillOnItsWayAfterALostAnswer) {
    World world;
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    const auto add = [&] {
        ana.open_screen(screens::gift_code);
        ana.type("textfield_pin_gift_code", "GIFT-100");
        ana.touch("button_add_funds22");
    };
    // The wallet asks again when it opens, and so does the next code.
    ana.lose_answers("'Wallet Gift Card'", 3);
    // The server books the gift now, but the phone doesn't learn of it. The other two losses are
    // used up by the opening of the next screen and by the second entry.
    add();
    ana.wait_for("Payment on its Way");
    ana.touch("OK");
    ana.open_screen(screens::transfer);
    // The same code once more. The phone has to hold it back while the first is unsettled, or the
    // server would call it used.
    add();
    ana.wait_for("An earlier payment is still on its way to our server. Please try again in a moment.");
    ana.touch("OK");
    // At last an answer gets through, and it tells what the card was worth.
    ana.wait_for(told_of_gift);
}

// The app may end while the message shows, as where it lies in the background.
TEST(GiftCode, TellsHowItHasEndedUntilThatIsRead) {
    for (const bool is_late : {false, true}) {
        SCOPED_TRACE(is_late ? "told later" : "told at once");
        World world;
        // Declared outside the block, as it has to outlive the phone that is ended there.
        std::string folder;
        {
            Phone ana(world);
            ana.sign_in("ana@demo.test");
            ana.open_screen(screens::gift_code);
            ana.type("textfield_pin_gift_code", "GIFT-100");
            // With the answer lost, the message comes from the later settlement and not from the
            // form. Both ways have to keep it until it is read.
            if (is_late) ana.lose_answers("'Wallet Gift Card'");
            ana.touch("button_add_funds22");
            if (is_late) ana.wait_for("Payment on its Way");
            if (is_late) ana.touch("OK");
            ana.wait_for(told_of_gift);
            // The block ends with the message still on the screen, so the app is gone before
            // anybody has touched "OK".
            folder = ana.folder();
        }
        // The app starts twice from the same folder. The first time it shows the message again and
        // "OK" is touched, the second time it must be silent.
        for (const bool is_unread : {true, false}) {
            Phone ana(world, {.folder = folder});
            ana.wait_for_screen(screens::home);
            ana.pass(2);
            EXPECT_EQ(ana.sees(told_of_gift), is_unread);
            if (is_unread) ana.touch("OK");
        }
    }
}

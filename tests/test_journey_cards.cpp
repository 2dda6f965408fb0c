// Adding a card: whatever is lost on the way, there is one card and one test charge.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "app/values/encoding.h"
#include "tests/payer.h"
#include "tests/phone.h"

using namespace tests;

namespace {

// Plays the adding of a card on a simulated phone, each test in a world of its own. Tests open the
// form, then lose, hold or cut the traffic, or end the app, at the step they are about. Messages
// tell what the phone believes, while new_cards and test_charges tell what the server's tables
// really hold. A loss has to be set before the touch that sends its request. A second phone opened
// on the first one's folder stands for the app started again.
const std::string number = "5105105105105100", cvc = "739";

Phone at_add_card(World& world) {
    Phone ana(world);
    ana.sign_in("ana@demo.test");
    ana.open_screen(screens::add_card);
    return ana;
}

// The holder's name has brackets, accents and a space at its end on purpose: the first test
// expects the card to show it in capitals, without the brackets but with the accents and the
// space.
void fill_in(Phone& phone) {
    phone.type("textfield_card_number", number);
    phone.type("textfield_cvc", cvc);
    phone.type("textfield_holder_name", "Ana [María] Rivero Ñ ");
    phone.type("textfield_year", "30");
    phone.type("textfield_month", "07");
}

// Takes off the one card that user 1 has from the start, so 0 means that nothing new is stored.
// The value comes as text, hence the comparisons with strings.
std::string new_cards(World& world) { return world.value("SELECT COUNT(*)-1 FROM Cards WHERE USER_ID=1"); }
std::string test_charges(World& world) {
    return world.value("SELECT COUNT(*) FROM Outbox WHERE TEMPLATE='Bank statement'");
}

// Whether a file of this folder holds the text, plain or as a part of something in base64.
bool is_kept(const std::string& folder, const std::string& text) {
    std::vector<std::string> forms{text};
    // Base64 turns three bytes into four characters, so a text is coded in three ways, depending
    // on where in a group it begins. The spaces stand for whatever comes before it.
    for (size_t shift = 0; shift < 3; ++shift) {
        const std::string coded = app::_Enc_base64(std::string(shift, ' ') + text);
        // Cuts off the first and the last group, which may depend on the text's neighbours.
        // Sixteen digits after one space are 17 bytes and 24 characters; the 16 that remain code
        // the digits 3 to 14. The text needs more than six bytes, since six make just two groups
        // and leave an empty form, which is found in any file.
        forms.push_back(coded.substr(4, coded.size() - 8));
    }
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        if (!entry.is_regular_file()) continue;
        std::ifstream file(entry.path());
        const std::string content(std::istreambuf_iterator<char>(file), {});
        for (const std::string& form : forms)
            if (content.find(form) != std::string::npos) return true;
    }
    return false;
}

}  // namespace

TEST(AddCard, TakesTheTypingAndLeavesNoTraceOfIt) {
    RealPayments world;
    Phone ana = at_add_card(world);
    ana.picture("card_empty");
    ana.touch("button_save_card");
    ana.picture("card_wrong");
    EXPECT_EQ(test_charges(world), "0");

    struct Typed {
        const char *number, *kept, *shown;
    };
    // Eleven digits still show four blanks. Of fourteen typed with spaces, the spaces go and
    // digits 13 and 14 show. Nineteen are cut to sixteen. The number beginning with 378 is cut to
    // fifteen and shows digits 12 to 15.
    for (const Typed& typed : {Typed{"41111111111", "41111111111", "____"},
                               {"4111 1111 1111 12", "41111111111112", "12"},
                               {"4111111111114242999", "4111111111114242", "4242"},
                               {"378282246310005999", "378282246310005", "0005"}}) {
        ana.type("textfield_card_number", typed.number);
        EXPECT_EQ(ana.text("textfield_card_number"), typed.kept);
        EXPECT_EQ(ana.text("label_number_hidden"), typed.shown);
    }

    fill_in(ana);
    ana.picture("card_filled");
    EXPECT_EQ(ana.text("label_name_on_card"), "ANA MARÍA RIVERO Ñ ");
    EXPECT_EQ(ana.text("label_date_on_card"), "07/30");
    // Without this hold the answer could come before the picture and the back key, which have to
    // meet the form while it waits.
    ana.hold_answers("Create_Card_Token");
    ana.touch("button_save_card");
    ana.picture("card_waiting");
    ana.key("back");
    EXPECT_EQ(ana.screen(), screens::add_card) << "its charge is on the way";
    ana.let_answers("Create_Card_Token");
    ana.wait_for("Credit Card Validation");
    ana.picture("card_stored");
    EXPECT_EQ(ana.text("textfield_card_number") + ana.text("textfield_cvc"), "");
    EXPECT_EQ(new_cards(world), "1");
    EXPECT_EQ(test_charges(world), "1");
    // Without this check, the ones below would also pass with a search that finds nothing at all.
    EXPECT_TRUE(is_kept(world.folder(), "ana@demo.test")) << "what is kept is found";
    for (const std::string& folder : {ana.folder(), world.folder()}) {
        EXPECT_FALSE(is_kept(folder, number));
        EXPECT_FALSE(is_kept(folder, number.substr(0, 12)));
    }

    ana.touch("OK");
    ana.open_screen(screens::add_card);
    fill_in(ana);
    ana.touch("button_save_card");
    ana.wait_for("Duplicate Card");
    EXPECT_EQ(test_charges(world), "1");
}

TEST(AddCard, IsChargedAndStoredOnceWhateverIsLost) {
    // Either the request itself is lost or, with only_answer, just the reply to work the server
    // has already done. Where told is left out, the phone gets to the validation without a message
    // in between.
    struct Loss {
        const char* name;
        const char* request;
        bool only_answer;
        const char* told = "";
    };
    for (const Loss& loss : {Loss{"charge", "Create_Card_Token", false, "The Card Was Not Added"},
                             {"answer to the charge", "Create_Card_Token", true},
                             {"storing", "INSERT INTO Cards", false, "Card on its Way"},
                             {"answer to the storing", "INSERT INTO Cards", true, "Card on its Way"}}) {
        SCOPED_TRACE(loss.name);
        RealPayments world;
        Phone ana = at_add_card(world);
        fill_in(ana);
        loss.only_answer ? ana.lose_answers(loss.request) : ana.lose_requests(loss.request);
        ana.touch("button_save_card");
        if (*loss.told) {
            ana.wait_for(loss.told);
            ana.picture(std::string("card_lost_") + loss.name);
            ana.touch("OK");
        }
        // Only here has nothing reached the gateway, so the user has to save again, this time with
        // another holder's name. In the other cases the phone finishes without him.
        if (loss.name == std::string("charge")) {
            EXPECT_EQ(ana.text("textfield_card_number"), number) << "it can be tried again";
            ana.type("textfield_holder_name", "Ana Rivero");
            ana.touch("button_save_card");
        }
        ana.wait_for("Credit Card Validation");
        EXPECT_EQ(new_cards(world), "1");
        EXPECT_EQ(test_charges(world), "1");
    }
}

// A gateway may make a card and a charge of each request.
TEST(AddCard, IsNotChargedAgainWhileNobodyKnows) {
    RealPayments world;
    Phone ana = at_add_card(world);
    fill_in(ana);
    ana.lose_answers("Create_Card_Token");
    ana.lose_requests("SELECT c.CARD_TOKEN", 3);
    ana.touch("button_save_card");
    ana.wait_for("Our server didn't answer.");
    ana.touch("OK");
    // Takes away what the gateway could recognise a repeated request by. If the phone now asked
    // for the charge again, a second card and a second charge would show in the counts.
    world.run("UPDATE Gateway_Cards SET REQUEST_HASH='' WHERE LAST4='5100'");
    ana.open_screen(screens::wallet);
    ana.open_screen(screens::add_card);
    fill_in(ana);
    ana.touch("button_save_card");
    ana.wait_for("Our server didn't answer.");
    ana.touch("OK");
    ana.wait_for("Credit Card Validation");
    // The two texts are joined, not added: 11 means one card and one charge.
    EXPECT_EQ(new_cards(world) + test_charges(world), "11");
    ana.touch("OK");
    EXPECT_EQ(ana.screen(), screens::wallet);
}

TEST(AddCard, IsStoredAfterARestartWithoutAConnection) {
    RealPayments world;
    std::string folder;
    {
        Phone ana = at_add_card(world);
        fill_in(ana);
        // Enough losses that no try of the first phone gets through; the 0 after the block depends
        // on it.
        ana.lose_requests("INSERT INTO Cards", 9);
        ana.touch("button_save_card");
        ana.wait_for("Card on its Way");
        ana.touch("OK");
        ana.open_screen(screens::pay);
        ana.type("textfield_amount_to_recharge", "100");
        ana.touch("Recharge");
        ana.wait_for("This recharge has a fee");  // no payment waits for it
        folder = ana.folder();
    }
    EXPECT_EQ(new_cards(world), "0");
    // Nobody signs in or types here, so the login and the unfinished card both come from the
    // folder.
    Phone again(world, {.folder = folder});
    again.wait_for("Credit Card Validation");
    EXPECT_EQ(new_cards(world), "1");
}

TEST(AddCard, JoinsTheListThoughItsUserHasLeft) {
    RealPayments world;
    Phone ana = at_add_card(world);
    fill_in(ana);
    ana.lose_answers("Create_Card_Token");
    ana.lose_requests("SELECT c.CARD_TOKEN");
    ana.touch("button_save_card");
    ana.wait_for("Our server didn't answer.");
    ana.touch("OK");
    ana.key("back");
    ana.touch("Yes");
    ana.wait_for("Credit Card Validation");
    ana.touch("OK");
    EXPECT_TRUE(ana.sees("....5100"));
    EXPECT_EQ(new_cards(world), "1");
}

TEST(AddCard, IsToldOnceToWhoHasLeftBeforeItsAnswerCame) {
    RealPayments world;
    Phone ana = at_add_card(world);
    fill_in(ana);
    ana.hold_answers("Create_Card_Token");
    ana.touch("button_save_card");
    ana.open_screen(screens::home);
    ana.wait_for("Credit Card Validation");
    ana.touch("OK");
    // The message came while this answer was still held. Now the answer arrives as well, and the
    // five seconds give it time to open a second message box, which must not happen.
    ana.let_answers();
    ana.pass(5);
    EXPECT_FALSE(ana.shows("img__msgbox_background"));
    EXPECT_EQ(new_cards(world) + test_charges(world), "11");
}

// The news of the first one come while she fills in another.
TEST(AddCard, LeavesTheNextOneAlone) {
    RealPayments world;
    Phone ana = at_add_card(world);
    fill_in(ana);
    ana.lose_requests("INSERT INTO Cards");
    ana.touch("button_save_card");
    ana.wait_for("Card on its Way");
    // Cut before the OK, or the next try could store the first card before the other number is
    // typed.
    ana.cut_network(true);
    ana.touch("OK");
    ana.open_screen(screens::add_card);
    ana.type("textfield_card_number", "4111111111111111");
    ana.cut_network(false);
    ana.wait_for("Credit Card Validation");
    ana.touch("OK");
    EXPECT_EQ(ana.screen(), screens::add_card);
    // A stored card empties its form, as the first test shows. This form belongs to another card
    // and has to keep its number.
    EXPECT_EQ(ana.text("textfield_card_number"), "4111111111111111");
    EXPECT_EQ(new_cards(world), "1");
}

TEST(AddCard, IsChargedOnlyIfThePhoneCanKeepIt) {
    RealPayments world;
    std::string folder;
    {
        Phone ana = at_add_card(world);
        folder = ana.folder();
        ana.fill_up();
        fill_in(ana);
        ana.touch("button_save_card");
        // The phone must be able to write the attempt down before it asks for a charge. If it
        // can't, no request for one goes out.
        ana.wait_for("Your phone's storage is full.");
        ana.touch("OK");
        EXPECT_EQ(test_charges(world), "0");

        ana.fill_up(false);
        ana.hold_answers("Create_Card_Token");
        ana.touch("button_save_card");
        ana.pass(1);
        EXPECT_EQ(test_charges(world), "1");
    }  // the app ends before it hears that
    // Knows of the attempt just from what the first phone wrote down, and has to find the card it
    // paid for instead of charging again.
    Phone again(world, {.folder = folder});
    again.wait_for("Credit Card Validation");
    EXPECT_EQ(new_cards(world), "1");
    EXPECT_EQ(test_charges(world), "1");
}

// One phone has no answer yet, when the user sees his card on the other one and goes on with it there.
TEST(AddCard, StaysAsAnotherPhoneHasLeftIt) {
    for (const bool removes : {true, false}) {
        SCOPED_TRACE(removes ? "removed" : "validated");
        RealPayments world;
        Phone ana = at_add_card(world), other(world);
        fill_in(ana);
        // The card is stored, but this phone doesn't know it and, once the network is cut, can't
        // ask.
        ana.lose_answers("INSERT INTO Cards");
        ana.touch("button_save_card");
        ana.wait_for("Card on its Way");
        ana.cut_network(true);
        ana.touch("OK");

        other.sign_in("ana@demo.test");
        other.touch("Wallet");
        if (removes) {
            other.touch("img_remove_card_5");
            other.touch("Remove");
            other.wait_until([&] { return new_cards(world) == "0"; }, "its end");
        } else {
            other.touch("....5100");
            // The validation wants the amount of the test charge, so the test reads it from the
            // gateway's table.
            other.type("textfield_inputbox000_text",
                       world.value("SELECT TEST_AMOUNT FROM Gateway_Cards WHERE LAST4='5100'"));
            other.touch("OK");
            other.wait_until([&] { return other.shows("img_use_method_5"); }, "both cards are valid");
        }
        ana.cut_network(false);
        // Time enough for the first phone to try again. Repeating its INSERT blindly would bring
        // back a removed card, or list a valid one twice, the second time as number 6.
        ana.pass(70);
        EXPECT_EQ(new_cards(world), removes ? "0" : "1");
        EXPECT_FALSE(ana.sees("Credit Card Validation")) << "there is nothing left to do";
        EXPECT_EQ(ana.sees("....5100"), !removes);
        EXPECT_EQ(ana.shows("img_use_method_5"), !removes);
        EXPECT_FALSE(ana.shows("img_remove_card_6"));
    }
}

TEST(AddCard, TellsWhatTheGatewayOrTheServerRefuses) {
    RealPayments world;
    Phone ana = at_add_card(world);
    fill_in(ana);
    ana.type("textfield_year", "24");  // has expired
    ana.touch("button_save_card");
    ana.wait_for("The Card Was Not Added");
    ana.touch("OK");

    // Unlike a lost request, this one reaches the server and is aborted by the trigger. The charge
    // has been made by then, so the phone has to go on trying to store the card.
    world.run("CREATE TRIGGER No_Cards BEFORE INSERT ON Cards BEGIN SELECT RAISE(ABORT,'no'); END");
    ana.type("textfield_year", "30");
    ana.touch("button_save_card");
    ana.wait_for("Card on its Way");
    ana.picture("card_refused");
    ana.touch("OK");
    EXPECT_EQ(new_cards(world), "0");

    world.run("DROP TRIGGER No_Cards");
    ana.wait_for("Credit Card Validation");
    EXPECT_EQ(new_cards(world), "1");
    EXPECT_EQ(test_charges(world), "1") << "it stays charged, whoever refuses it";
}

// The plain World is the demo: it makes no test charge, and the code comes in an email with a
// template of its own.
TEST(AddCard, SendsItsCodeByEmailInTheDemo) {
    World world;
    Phone ana = at_add_card(world);
    fill_in(ana);
    ana.touch("button_save_card");
    ana.wait_for("Payments in DEMO MODE");
    EXPECT_EQ(new_cards(world), "1");
    EXPECT_EQ(test_charges(world), "0");
    EXPECT_EQ(world.value("SELECT COUNT(*) FROM Outbox WHERE TEMPLATE='Demo Credit Card Validation'"), "1");
}

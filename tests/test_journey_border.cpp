// Money on both sides of a border. The south has its own currency, fees, fares and plans, and charges cards;
// at home payments are a demo. Whatever is shown, charged and booked is one amount.
#include <gtest/gtest.h>

#include <optional>

#include "tests/phone.h"

using namespace tests;

namespace {

constexpr const char *port = "20.405,-87.262", *at_home = "20.6476,-87.083";  // in the south, and Ana's

// Each test has its own world and up to two phones, a passenger's and Omar's. A whole ride is
// go_online, sign_in, choose_ride, a touch on Confirm and then drive; the helpers rely on the
// screens that the ones before them leave open.
class Border : public testing::Test {
  protected:
    // With every vehicle off, the one that go_online takes is the only one to get an offer. Users
    // 1 and 13 are Ana and Nora, and their Work Address is the spot where drive ends the trip.
    Border() {
        world.run(
            "UPDATE Vehicles SET CURRENT_STATE='F';"  // Omar alone drives
            "INSERT OR REPLACE INTO Favourite_Places (USER_ID, ETYPE, ADDRESS, LATITUDE, LONGITUDE, CITY, "
            "COUNTRY_CODE) SELECT ID, 'Work', 'Avenida 28 Norte 110', '20.4101', '-87.258', 'Puerto Sur', "
            "'BZ' "
            "FROM Users WHERE ID IN (1, 13)");
    }

    // Replaces the phone of an earlier call, so a reference that was returned before is no longer
    // valid after a second one.
    Phone& sign_in(const char* at = port, const char* email = "ana@demo.test") {
        passenger.emplace(world, PhoneOptions{.location = at});
        passenger->sign_in(email);
        return *passenger;
    }
    // Begins at the home screen and stops right after Proceed, without waiting for a screen: some
    // tests expect the request to go on, others a message that refuses the method.
    void choose_ride(const std::string& method) {
        passenger->touch("Ride");
        passenger->wait_for_screen(screens::where_to);
        passenger->touch("Work Address");
        passenger->wait_for_screen(screens::choose_vehicle);
        if (method != "Cash") {
            passenger->touch("Change");
            passenger->touch(method);
            passenger->wait_for_screen(screens::choose_vehicle);
        }
        passenger->touch("Sedan");
        passenger->wait_for_screen(screens::confirm_ride);
        passenger->pass(2);
        passenger->touch("Proceed");
    }
    void go_online(const char* at = port) {
        omar.emplace(world, PhoneOptions{.location = at});
        omar->sign_in("omar@demo.test");
        omar->touch("Business");
        omar->touch("Drive your Vehicle");
        omar->wait_for("You can go online");
        omar->touch("img_go_button");
        omar->wait_for("Select a Vehicle.");
        omar->pass(0.3);
        omar->touch("BZ-808");
        omar->wait_for("You are online");
    }
    // Waits until the world has booked the plan of the trip, not only for the screens, so that
    // what a test reads or changes in the order afterwards is there.
    void accept() {
        omar->wait_until([&] { return omar->can_use("button_new_ride_notification_accept"); }, "an offer");
        omar->pass(0.3);
        omar->touch("ACCEPT");
        omar->wait_until([&] { return trip("PLAN_NAME") != ""; }, "the fare");
        passenger->wait_for_screen(screens::driver_coming);
    }
    // Omar has to stand where the passenger is to start, and at the destination before End Trip
    // appears. The code that he types is read from the passenger's screen, so both phones must be
    // in the trip. It ends at the rating, when the trip has been charged.
    void drive() {
        accept();
        omar->stand_at(20.405, -87.262);
        omar->pass(2);
        omar->touch("Start Trip");
        omar->type("textfield_inputbox000_text", passenger->text("label_seccode"));
        omar->touch("OK");
        omar->wait_for_screen(screens::trip);
        omar->pass(5);
        omar->stand_at(20.4101, -87.258);
        omar->wait_for("End Trip");
        omar->touch("End Trip");
        omar->wait_for_screen(screens::charge);
        omar->picture("border_charge");
        omar->touch("Charge this Trip");
        omar->wait_for_screen(screens::rating);
    }

    // To the north, in the editor.
    static void move_store_of(Phone& rosa) {
        // Only types the new place. The caller touches the button that saves, as each test expects
        // something else of it.
        rosa.open_screen(screens::business);
        rosa.scroll_to("My Businesses");
        rosa.touch("My Businesses");
        rosa.wait_for("Cocina Rosa");
        rosa.touch("Cocina Rosa");
        for (const auto& [column, value] : {std::pair{"LATITUDE", "20.6455"}, {"LONGITUDE", "-87.0795"}}) {
            const std::string field = std::string("textfield__auto_form_Businesses_") + column;
            rosa.scroll_to(field);
            rosa.type(field, value);
        }
    }

    // Ana's, of Rosa's kitchen.
    void choose_dish_by_card() {
        Phone& ana = sign_in();
        // The fields of the address are parted by the byte FA. The literal is cut after some of
        // them because a hex escape swallows every hex digit that follows: the 2 of 20.405, the C
        // of Costa and the B of BZ would all become part of it.
        ana.keep("$D_Current_Location.txt",
                 "Avenida Las Palmas 528\xFA"
                 "20.405\xFA-87.262\xFA"
                 "San Telmo\xFAPuerto Sur\xFA"
                 "Costa Sur\xFA"
                 "BZ");
        ana.touch("Cocina Rosa");
        ana.touch("Ceviche de caracol");
        ana.wait_for_screen(screens::item);
        ana.touch("Add 1");
        ana.wait_for_screen(screens::cart);
        ana.open_screen(screens::checkout);
        // The total begins with a dollar sign once the charges are known. It is asked for again
        // after the change of card, since the way of paying can change the total.
        const auto shows_charges = [&] { return ana.text("label_amount_total").starts_with("$"); };
        ana.wait_until(shows_charges, "the charges");
        ana.picture("border_order");
        ana.touch("Change");
        ana.touch("....4242");
        ana.wait_until(shows_charges, "the charges");
    }

    // Stops after the Yes: the money may arrive in the wallet or go back to the card, and the
    // caller waits for the one it expects. The 7 above the 100 are charged but not credited.
    void top_up() {
        passenger->open_screen(screens::wallet);
        passenger->touch("Add Funds");
        passenger->type("textfield_amount_to_recharge", "100");
        passenger->touch("button_proceed_with_recharge");
        passenger->wait_for("To top up $100, you will be charged $107.");
        passenger->touch("Yes");
    }
    // The card is listed by its last four digits, so tests touch it as ....5100.
    void type_card() {
        passenger->type("textfield_card_number", "5105105105105100");
        passenger->type("textfield_cvc", "739");
        passenger->type("textfield_holder_name", "Ana Rivero");
        passenger->type("textfield_year", "30");
        passenger->type("textfield_month", "07");
    }
    // Ends at the screen for paying, with nothing paid yet, so that a test can still choose a card
    // or change the price.
    void open_ticket(const std::string& raffle) {
        passenger->open_screen(screens::raffles);
        passenger->touch(raffle);
        passenger->wait_for_screen(screens::choose_ticket);
        passenger->pass(1);
        passenger->touch("Complete Purchase");
        passenger->wait_for_screen(screens::confirm_ticket);
        passenger->touch("Complete Purchase");
        passenger->wait_for_screen(screens::pay);
        passenger->pass(1);
    }

    // The text goes into the query as it is, so it can be an expression as well as a column, such
    // as PAYMENT_METHOD||VEHICLE_ID. It always means the latest trip.
    std::string trip(const std::string& what) {
        return world.value("SELECT " + what + " FROM Orders WHERE KIND='TRIP' ORDER BY ID DESC LIMIT 1");
    }
    // The latest charge as amount and currency, such as $7.92 BZD, or an empty text if no card was
    // ever charged. Only amounts above zero count, and of two at the same time the later row wins.
    std::string charged() {
        return world.value(
            "SELECT printf('$%g ',CENTS/100.0)||CURRENCY FROM Gateway_Charges WHERE CENTS>0 ORDER BY FECHO "
            "DESC, rowid DESC");
    }
    // What the latest order has moved in somebody's wallet.
    std::string moved(int user) {
        // The sign is kept and needless zeros are dropped: 450 cents become 4.5 and -290 become
        // -2.9.
        return world.value("SELECT printf('%g',CENTS/100.0) FROM Movements WHERE IN_WALLET='T' AND USER_ID=" +
                           std::to_string(user) + " ORDER BY ID DESC");
    }

    World world;
    std::optional<Phone> passenger, omar;
};

}  // namespace

TEST_F(Border, ARideCostsWhatItsPlaceAsks) {
    // Of a fare of 7 the driver keeps 7 - 1 - 1.5 = 4.5, whether wallet or card paid; the 0.92 on
    // top of a card's fare isn't his. With cash he already holds the 7, so his wallet gives the
    // fifth and the fees: 1.4 + 1.5 = 2.9. The cases share one world and depend on their order:
    // the last one finds the charge of the card before it, as cash adds none.
    const struct {
        const char *email, *method, *fare, *charged, *for_driver;
        bool has_one_commission = false;
    } cases[] = {
        {"nora@demo.test", "Wallet", "$7", "", "4.5"},  // his plan takes one, and fees one and a half
        {"ana@demo.test", "....4242", "$7.92", "$7.92 BZD", "4.5"},
        {"ana@demo.test", "Cash", "$7", "$7.92 BZD", "-2.9", true}};  // a fifth, and the fees
    for (const auto& c : cases) {
        SCOPED_TRACE(std::string(c.email) + " " + c.method);
        // Nothing sets this back, so the case that needs it has to be the last.
        if (c.has_one_commission) world.run("UPDATE Settings SET OVERWRITE_ALL_RATES='T'");
        go_online();
        sign_in(port, c.email);
        choose_ride(c.method);
        EXPECT_EQ(passenger->text("label_fare"), c.fare);
        passenger->wait_for_screen(screens::send_request);
        passenger->touch("Confirm");
        drive();
        // What was booked must be what the screen showed, with a card's surcharge included.
        EXPECT_EQ(trip("printf('$%g',AMOUNT_TOTAL_PAID)"), c.fare);
        EXPECT_EQ(charged(), c.charged);
        EXPECT_EQ(moved(14), c.for_driver);
        EXPECT_EQ(trip("GEOFENCE||PAID"), "Costa SurT");
    }
}

// A wallet is money of its user's own zone. It pays nothing where prices are in another one.
TEST_F(Border, AWalletStaysWhatItIs) {
    // Turns every area around: now the south is the demo and cards are charged at home. Ana stands
    // in the south, so the charge in MXN further down shows that a top-up follows the zone of the
    // wallet and not the place of the phone.
    world.run("UPDATE Settings SET PAYMENTS_DEMO=IIF(PAYMENTS_DEMO='T','F','T')");
    Phone& ana = sign_in();
    choose_ride("Wallet");
    ana.wait_for("This wallet is kept in another currency.");
    ana.picture("border_wallet");
    ana.touch("OK");

    top_up();
    ana.wait_for("The payment has been completed successfully.");
    EXPECT_EQ(charged(), "$107 MXN");
    // She had 2000. The card paid 107, and 100 of them were credited.
    EXPECT_EQ(world.value("SELECT WALLET_BALANCE FROM Wallets WHERE USER_ID=1"), "2100");
}

TEST_F(Border, WhatACardHasPaidAbroadGoesBackToIt) {
    choose_dish_by_card();
    Phone& ana = *passenger;
    // Read before the order is placed, while the checkout still shows it; the charge, the movement
    // and the refund are all compared with this text.
    const std::string total = ana.text("label_amount_total");
    ana.touch("Place Order");
    ana.wait_for("Your order has been placed.");
    ana.touch("OK");
    EXPECT_EQ(charged(), total + " BZD");
    // Cancels in the world itself, without a phone of the store. The wallet must stay at 2000, or
    // she would get the money twice or in the wrong currency.
    world.run("UPDATE Orders SET ORDER_TYPE='eCommerce Cancelled by Business' WHERE BUSINESS_ID=4");
    EXPECT_EQ(world.value("SELECT WALLET_BALANCE FROM Wallets WHERE USER_ID=1"), "2000");
    ana.open_screen(screens::movements);
    ana.touch("All transactions and cash, last 30 days");
    ana.touch("-" + total);
    ana.wait_for("Returned to your card: " + total);
    ana.picture("border_refund");
}

TEST_F(Border, ACardGetsBackWhatAStoreCanNoLongerTake) {
    choose_dish_by_card();
    Phone& ana = *passenger;
    // Holding the answer makes a gap between the payment and the order, and the store closes in
    // it. The three seconds give the request time to leave before that.
    ana.hold_answers("/Process_Card_Payment");
    ana.touch("Place Order");
    ana.pass(3);
    world.run("UPDATE Businesses SET CURRENT_STATE='F' WHERE ID=4");
    ana.let_answers("/Process_Card_Payment");
    ana.wait_for("Returned to your card");
    ana.picture("border_store_gone");
    EXPECT_EQ(world.value("SELECT WALLET_BALANCE FROM Wallets WHERE USER_ID=1"), "2000");
}

TEST_F(Border, NobodyOwesAFeeInTheMoneyOfAnotherPlace) {
    go_online("20.4165,-87.2505");  // some minutes away
    Phone& ana = sign_in();
    choose_ride("Cash");
    ana.wait_for_screen(screens::send_request);
    ana.touch("Confirm");
    accept();
    // Puts the driver one minute away. The cancellation must still be free, and her wallet must
    // keep its 2000.
    world.run("UPDATE Orders SET DRIVER_ARRIVES_AT=datetime(UTC(),'60 seconds') WHERE KIND='TRIP'");
    ana.pass(10);
    ana.touch("img_cancel_trip");
    ana.wait_for("You can cancel this trip without any cancellation fee.");
    ana.touch("Yes");
    ana.wait_until([&] { return trip("ORDER_TYPE") == "Ride Cancelled by Customer"; }, "the end");
    EXPECT_EQ(world.value("SELECT WALLET_BALANCE FROM Wallets WHERE USER_ID=1"), "2000");
}

// Ana's wallet is in MXN and Nora's in BZD. The refusal comes only after the code from the message
// has been typed, so the test has to go all the way there.
TEST_F(Border, NoWalletGetsTheMoneyOfAnother) {
    Phone& ana = sign_in(at_home);
    ana.open_screen(screens::transfer);
    ana.type("textfield_pin_gift_code", "100");
    ana.type("textfield_email_target", "nora@demo.test");
    ana.touch("button_add_funds3");
    ana.touch("Yes");
    // The code is the last six characters of the newest text message.
    ana.type("textfield_transfer_code",
             world.value("SELECT substr(BODY,-6) FROM Outbox WHERE CHANNEL='sms' ORDER BY ID DESC"));
    ana.touch("Continue");
    ana.wait_for("This wallet is kept in another currency.");
    ana.picture("border_transfer");
}

// Ana's payments at home are a demo. A card that she adds here would be worth nothing, if it were one as
// well.
TEST_F(Border, ACardThatIsAddedWhereCardsAreChargedIsReal) {
    Phone& ana = sign_in();
    ana.open_screen(screens::add_card);
    type_card();
    ana.touch("button_save_card");
    ana.wait_for("we charged it a small amount");
    // She is in the south, but the small amount is taken in the currency of her own wallet,
    // because
    EXPECT_NE(world.value("SELECT BODY FROM Outbox WHERE TEMPLATE='Bank statement'").find("MXN"),
              std::string::npos)
        << "it comes back to her wallet";
}

// Her phone sleeps in her pocket on the way.
TEST_F(Border, ItsRulesHoldOnceSheLooksAgain) {
    Phone& ana = sign_in(at_home);
    // The order matters: she moves while the app is in the background, so it can learn of the new
    // place only when it comes back. A fare of $7 is the one of the south.
    ana.go_to_background(true);
    ana.pass(1800);
    ana.stand_at(20.405, -87.262);
    ana.go_to_background(false);
    choose_ride("Cash");
    EXPECT_EQ(ana.text("label_fare"), "$7");
}

// A ticket is sold in the money of its place, at the price that it has when it is paid.
TEST_F(Border, ATicketCostsWhatItsPlaceAsks) {
    Phone& ana = sign_in();
    open_ticket("Cena en el puerto");
    ana.touch("Pay");
    ana.wait_for("This wallet is kept in another currency.");
    ana.touch("OK");
    ana.touch("....4242");
    // The price changes while the screen for paying is open. The first Yes must therefore charge
    // nothing and tell the new price; only the second try pays, 4 for the ticket and 4.74 from the
    // card.
    world.run("UPDATE Raffles SET PRECIO_BOLETO=4 WHERE ID=10");
    ana.touch("Pay");
    ana.touch("Yes");
    ana.wait_for("the price is now $4");
    ana.picture("border_ticket");
    ana.touch("OK");
    ana.touch("Pay");
    ana.wait_for("To pay $4, you will be charged $4.74.");
    ana.touch("Yes");
    ana.wait_for("The payment has been completed successfully.");
    EXPECT_EQ(charged(), "$4.74 BZD");
}

// He is online and has come close to the border, or crossed it with his phone asleep.
TEST_F(Border, ADriverTakesNoRideInAnotherMoney) {
    // The destination is moved to the north, so that the whole ride of the passenger belongs
    // there. Omar waits less than six kilometres away, but on the other side.
    world.run("UPDATE Favourite_Places SET LATITUDE='20.6398', LONGITUDE='-87.0748' WHERE ETYPE='Work'");
    go_online("20.499,-87.201");
    sign_in("20.551,-87.199");
    choose_ride("Wallet");
    passenger->wait_for_screen(screens::send_request);
    passenger->touch("Confirm");
    omar->pass(10);
    EXPECT_FALSE(omar->can_use("button_new_ride_notification_accept"));
    // Gives him the ride in the database, past his phone. The vehicle stays 0, so the rule holds
    // there too and not only in what the phones offer.
    world.run("UPDATE Orders SET DRIVER_ID=14, VEHICLE_ID=8 WHERE ORDER_TYPE='Ride Pending'");
    EXPECT_EQ(trip("VEHICLE_ID"), "0");
}

TEST_F(Border, AStoreDoesNotMoveOverIt) {
    Phone rosa(world, {.location = port});
    rosa.sign_in("rosa@demo.test");
    move_store_of(rosa);
    // Without the settings the phone can't compare the currencies. It must report the error and
    // not save unchecked; the second try gets its answer and is refused for the right reason.
    rosa.lose_requests("FROM Settings");
    rosa.touch("img_save_edit_business");
    rosa.wait_for("Network Error");
    rosa.touch("OK");
    rosa.touch("img_save_edit_business");
    rosa.wait_for("This wallet is kept in another currency.");
    rosa.picture("border_store_moves");
    rosa.touch("OK");
    // After a refusal the editor must be usable again, and the store still be where it was.
    EXPECT_TRUE(rosa.can_use("img_save_edit_business"));
    EXPECT_EQ(world.value("SELECT LATITUDE FROM Businesses WHERE ID=4"), "20.4065");
}

// The staff names the money of an area long after its people have begun to use their wallets, and writes it
// anew while their phones are on.
TEST_F(Border, AMoneyKeepsItsWorthUnderAnotherName) {
    // Changes each area but the south, whose currency keeps its name throughout.
    const auto name_of_north = [&](const std::string& name) {
        world.run("UPDATE Settings SET BASE_CURRENCY_INITIALS='" + name +
                  "' WHERE AVAILABLE_AREA<>'[Costa Sur]'");
    };
    const auto wallets = [&] {
        return world.column("SELECT CURRENCY FROM Wallets WHERE USER_ID IN (1,13) ORDER BY 1");
    };
    // Builds wallets from before the currency had a name: both the setting and the balances are
    // emptied, then only the setting is filled. The wallets must show the new name without anyone
    // touching the balances.
    name_of_north("");
    world.run("UPDATE Balances SET CURRENCY='' WHERE CURRENCY='MXN'");
    name_of_north("MXN");
    EXPECT_EQ(wallets(), (std::vector<std::string>{"BZD", "MXN"}));

    Phone& ana = sign_in(at_home);
    // Renamed while Ana is signed in. The time that passes lets her phone learn of it before she
    // pays by wallet.
    name_of_north("Mex$");
    ana.pass(400);
    choose_ride("Wallet");
    ana.wait_for_screen(screens::send_request);
    ana.touch("Confirm");
    ana.wait_for_screen(screens::find_driver);
    // The counterpart of the driver who gets no ride over the border: here the vehicle stays
    // assigned, since a new name is not another currency.
    world.run("UPDATE Orders SET DRIVER_ID=2, VEHICLE_ID=1 WHERE ORDER_TYPE='Ride Pending'");
    EXPECT_EQ(trip("PAYMENT_METHOD||VEHICLE_ID"), "Wallet1") << "and its driver earns the same";
    EXPECT_EQ(wallets(), (std::vector<std::string>{"BZD", "Mex$"}));
}

TEST_F(Border, AMoneyWithoutANameForbidsNothing) {
    // With no name there is nothing to compare, so the same move that is refused above is saved at
    // once.
    world.run("UPDATE Settings SET BASE_CURRENCY_INITIALS='' WHERE AVAILABLE_AREA<>'[Costa Sur]'");
    Phone rosa(world, {.location = port});
    rosa.sign_in("rosa@demo.test");
    move_store_of(rosa);
    rosa.touch("img_save_edit_business");
    rosa.wait_for_screen(screens::business);
    EXPECT_EQ(world.value("SELECT LATITUDE FROM Businesses WHERE ID=4"), "20.6455");

    // Fills Nora's wallet, so that the ride can't fail for want of money and only the currency is
    // tested.
    world.run(
        "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, AMOUNT_TOTAL_PAID) "
        "VALUES ('WALLET', 'Wallet Admin Credit', 13, 500)");
    sign_in(at_home, "nora@demo.test");
    choose_ride("Wallet");
    passenger->wait_for_screen(screens::send_request);
    passenger->touch("Confirm");
    passenger->wait_for_screen(screens::find_driver);
    EXPECT_EQ(trip("PAYMENT_METHOD"), "Wallet");
}

// She has never used her wallet, and her other phone has just got her another zone.
TEST_F(Border, ATopUpOfTheOldMoneyGoesBackToItsCard) {
    world.run("UPDATE Settings SET PAYMENTS_DEMO='F'");
    Phone& ana = sign_in(at_home);
    // Done after she has signed in, so her phone still goes by the old zone. It charges in MXN,
    // but the wallet is now one in BZD and can't take it: the card gets it back and the balance
    // stays at 0.
    world.run("DELETE FROM Balances WHERE USER_ID=1; UPDATE Users SET GEOFENCE_REG='Costa Sur' WHERE ID=1");
    top_up();
    ana.wait_for("Returned to your card");
    EXPECT_EQ(charged(), "$107 MXN");
    EXPECT_EQ(world.value("SELECT WALLET_BALANCE||CURRENCY FROM Wallets WHERE USER_ID=1"), "0.0BZD");
}

// The staff gives an area another name, and its people get one anew where they are.
TEST_F(Border, AFullWalletKeepsItsMoney) {
    // At the port Ana keeps even the outdated name, since her wallet holds money of the north and
    // must not pass to the southern zone. At home she gets the new name of the same area.
    world.run("UPDATE GeoFences SET GEOFENCE='Caribe' WHERE GEOFENCE='Zona Caribe'");
    const std::string zone_of_ana = "SELECT GEOFENCE_REG FROM Users WHERE ID=1";
    for (const char* place : {port, at_home}) {
        sign_in(place).pass(3);
        EXPECT_EQ(world.value(zone_of_ana), place == port ? "Zona Caribe" : "Caribe");
    }

    // Nora's area is renamed together with its settings, which find it by name. She gets the new
    // name and her wallet stays in BZD.
    world.run(
        "UPDATE GeoFences SET GEOFENCE='Puerto' WHERE GEOFENCE='Costa Sur';"
        "UPDATE Settings SET AVAILABLE_AREA='[Puerto]' WHERE AVAILABLE_AREA='[Costa Sur]'");
    sign_in(port, "nora@demo.test").pass(3);
    EXPECT_EQ(world.value("SELECT GEOFENCE_REG||CURRENCY FROM Users JOIN Wallets ON USER_ID=ID WHERE ID=13"),
              "PuertoBZD");
}

TEST_F(Border, ADemoCardPaysNothingWhereCardsAreCharged) {
    const std::string why = "remove it and add it again.";
    Phone& ana = sign_in(at_home);
    ana.open_screen(screens::add_card);
    type_card();
    ana.touch("button_save_card");
    ana.wait_for("Payments in DEMO MODE");
    ana.touch("OK");
    ana.wait_for_screen(screens::wallet);
    ana.touch("....5100");
    const std::string mail =
        world.value("SELECT BODY FROM Outbox WHERE TEMPLATE='Demo Credit Card Validation'");
    // The code is taken from the first digit of the mail to its end.
    ana.type("textfield_inputbox000_text", mail.substr(mail.find_first_of("0123456789")));
    ana.touch("OK");
    ana.pass(2);

    // Only now does she cross the border, with a card that was checked as a demo. Both ways of
    // paying, for a ride and for a ticket, must refuse it.
    ana.stand_at(20.405, -87.262);
    ana.pass(2);
    ana.open_screen(screens::home);
    choose_ride("....5100");
    ana.wait_for(why);
    ana.picture("border_demo_card");
    ana.touch("OK");

    open_ticket("Cena en el puerto");
    ana.touch("....5100");
    ana.touch("Pay");
    ana.touch("Yes");
    ana.wait_for(why);
    // Neither try may have reached the card, so there is no charge at all.
    EXPECT_EQ(charged(), "");
}

// One without an area is good in all of them.
TEST_F(Border, AGiftCodeIsWorthItsOwnMoney) {
    Phone& nora = sign_in(port, "nora@demo.test");
    nora.open_screen(screens::gift_code);
    nora.type("textfield_pin_gift_code", "GIFT-100");
    nora.touch("Add");
    nora.wait_for("This wallet is kept in another currency.");
    nora.touch("OK");
    world.run("INSERT INTO Gift_Cards (PIN, AMOUNT, EXPIRES) VALUES ('GIFT-ALL', 5, '2099-01-01')");
    // The balance adds up over the two codes, 160 and then 5 more, so their order matters. The
    // refused code before them must have added nothing.
    for (const auto& [code, balance] : {std::pair{"GIFT-10S", "160"}, {"GIFT-ALL", "165"}}) {
        nora.open_screen(screens::gift_code);
        nora.type("textfield_pin_gift_code", code);
        nora.touch("Add");
        nora.wait_for("successfully");
        nora.touch("OK");
        EXPECT_EQ(world.value("SELECT WALLET_BALANCE FROM Wallets WHERE USER_ID=13"), balance);
    }
}

// A screen that only the tests' phone has: it calls services that screens will call, and shows what they
// answer.
#include "app/platform/runtime.h"
#include "gift_code_screen.sql.h"
#include "screens/account/session.h"
#include "screens/friends/panic.h"
#include "screens/home/home_screen.h"
#include "screens/orders/receipt.h"
#include "screens/store/cart.h"
#include "screens/store/store_item.h"
#include "screens/trip/suspension.h"
#include "screens/wallet/cards.h"
#include "screens/wallet/order_line.h"
#include "screens/wallet/sos_plan.h"
#include "screens/wallet/ticket_purchase.h"
#include "screens/wallet/wallet.h"

namespace {

using namespace app;

// The label made as "answer" in create() goes by "label_answer" here. Each service reports there,
// so a test reads one place whatever it has touched.
void show(const std::string& text) { _Text("label_answer", text); }

void ask_balance() {
    // The service gets the label's name as well as two callbacks. The balance is read inside the
    // first, when the answer has come.
    _Get_Wallet_Balance(
        "label_balance", [] { show("balance " + _Str(_Wallet_Current_Balance)); },
        [] { show("balance unknown"); });
}

void ask_movements(double report) { _Get_Wallet_Transactions(UserID, report, show); }

void show_receipt(double top) {
    // The sums agree with each other: 2 at 18 and 1 at 28 make the 64 for 3 items, and with 25 for
    // delivery and 5 as a tip the total below is 94. Change one and the others have to follow.
    const std::string cart =
        "Concha de vainilla\r# 2\r$ 18\r*****:\r   Relleno\r      Crema(#=1)\r   Extras\r      Nuez(#=2)\r\r"
        "Café de olla\r# 1\r$ 28\r\r\rTotal Items:3\rTotal Cost:64\r\r";
    // Set before the call below, which is given only a position and takes the text from this
    // global. Lines end in "~~ENTER~~" here but in "\r" within the cart.
    _Current_Receipt =
        "Horno Azul~~ENTER~~   Panadería-Café~~ENTER~~Business Address:~~ENTER~~   5a Avenida 120, Centro, "
        "Playa del Carmen~~ENTER~~Target Address:~~ENTER~~   Calle 38 Norte 12~~ENTER~~" +
        cart +
        "~~ENTER~~ Delivery: $ 25~~ENTER~~ Tip: $ 5~~ENTER~~ Total: $ 94~~ENTER~~~~ENTER~~*****:~~ENTER~~"
        "OTP1:~~ENTER~~      123456~~ENTER~~~~ENTER~~*****:~~ENTER~~Order_ID:~~ENTER~~      17";
    _Display_Customer_Receipt(top);
}

void show_payment_methods() {
    double y = 560;
    for (const char* method :
         {"Cash|", "Wallet|", "Mercado Pago|", "Visa|1234", "MasterCard|9876", "Amex|0005", "Other|4444"}) {
        const Object logo = picture(method, 60, y, 60, 40, "");
        const Object digits = text(method, 110, y, 200, 30, "", look::body, look::ink);
        Display_Selected_Credit_Card_Shopping(method, logo, digits);
        y += 52;
    }
}

void load_settings_of_the_south() {
    // The charge is read in the callback, once the settings of that place have been loaded; read
    // at once, it could still be that of the place before.
    Get_App_Settings(20.40, -87.30, [] { show(_Str(_Basic_Charge_for_Delivery)); });
}

// Its heading stays over the rows that scroll below it.
void show_list() {
    // Builds one row. Its text goes into the checkbox's name, so each box can be found on its own,
    // while the sensors of all rows share one name.
    const auto render = [](const RowEvent& event) {
        text("row", look::margin, 30, 300, 30, event.data[1], look::body, look::ink);
        _Create_Checkbox(false, "row_" + event.data[1].text(), 400, 30, false);
        // Almost invisible, but not quite: a test can find out whether something so faint still
        // takes a touch.
        _Alpha(
            _Create_Rectangle(false, "row_sensor", 300, 30, 44, 44, "", {}, {}, [] { show("row sensed"); }),
            0.01);
    };
    const Object table = _Create_Table("rows", look::center, 680, look::width, 640, render);
    // The heading of 200 and twenty rows of 60 make 1400, more than twice the table's height of
    // 640, so the last rows can be reached only by scrolling.
    _Insert_Row(table, 0, 200, true, "Heading");
    for (int i = 1; i <= 20; ++i) _Insert_Row(table, 0, 60, false, "Row " + std::to_string(i));
}

// With a page of its own over the screen, and an entry of the same text as one of that screen's buttons.
void open_popup() {
    // The background comes first, then the page, then the entry on it. The entry's action takes
    // all three away again before it answers, so that the answer below isn't covered.
    _Display_Blocking_Background();
    _Create_Rectangle(true, "page", look::center, look::height / 2, look::width, look::height,
                      "Sample_Picker_2.png");
    _Create_Label(true, "entry", look::center, 700, 200, 40, "balance", {}, {}, [] {
        // The prefix comes from the kind of object: the rectangle "page" is removed as "img_page",
        // the label "entry" as "label_entry".
        for (const char* part : {"img_page", "label_entry"}) _Remove(part);
        _Remove_Blocking_Background();
        show("chosen");
    });
}

void choose_photo() {
    // Runs when the choice is over. The file name is the one given to pick_photo() below; both
    // have to agree, or the tool would open another picture.
    const auto frame = [](bool chosen) {
        if (!chosen) return show("no photo");
        _Resize_Picture_Tool("Photo", "", 480, 280, "users_image", "$D_photo.jpg", "$T_photo__90.jpg", "",
                             [] { show("photo is framed"); });
    };
    pick_photo("$D_photo.jpg", frame);
}

void drive(const std::string& vehicle) {
    // The same vehicle is kept twice, as text and as a number, and both are set before the service
    // runs.
    Vehic_Id_Selected = vehicle;
    _Automatic_GoDrive_Last_Id_Vehicle = _Val(vehicle);
    on_vehicle_off([] { show("vehicle is off"); });
}

void pay_trip(double job) {
    _Pay_Credit_Card_Order(job, [](CardPayment how) {
        // An unanswered payment has a word of its own, as it may have gone through and must not be
        // taken for a denied one.
        show(how == CardPayment::approved  ? "approved"
             : how == CardPayment::refused ? "denied"
                                           : "unanswered");
    });
}

// As the ticket screens leave it.
void pay_ticket(bool for_customer) {
    // The pay screen gets its order through these globals, so all are set before the _Goto at the
    // end. Buying and selling differ in one flag only; the customer's details are filled in for
    // both.
    _Event_Type = 0;
    Sorteo_Id = "1";
    // A test puts the title there beforehand, with the order "keep" under this key.
    Sorteo_Title = _Read_From_Disk("$D_test_raffle");
    Sorteo_Zone = "Zona Caribe";
    Sorteo_nBoletos = 3;
    _Selected_Boleto_Number = "007";
    _Pay_For_Tickets = true;
    _Pay_For_Tickets_Amount = 25;
    _Customer_Buying_a_ticket_Process = for_customer;
    _Customer_Buying_a_ticket_ID = "5";
    _Customer_Buying_a_ticket_Full_Name = "Eva Montes";
    _Goto(screens::pay);
}

void redeem_until_answered(const std::string& pin) {
    // The pin goes in twice, under the two names that the statement's values have for it.
    send_until_answered(UserID, sql::redeem_gift_card,
                        {{"ON", pin}, {"GeoF", "Zona Caribe"}, {"uid", UserID}, {"pin", pin}});
}

// What the item screen puts into the cart, of Horno Azul.
void fill_cart() {
    // Emptied first, so that a second touch gives the same cart and not a doubled one.
    Delete_Shopping_Cart();
    StoreItem pizza{"5", "1", "Horno Azul", "Pizza Margarita", "", "Pizza Margarita", "", 118};
    pizza.options =
        "[Tamaño|Choose 1|~Mediana|Grande +40][Extras|Choose up to 3|Aceitunas +12|Champiñones +15|Doble "
        "queso "
        "+20]";
    pizza.groups = option_groups(pizza.options);
    // The groups follow the order of the text: 1 is "Extras", and its choice 0 is "Aceitunas +12",
    // on top of the pizza's 118.
    pizza.groups[1].touch(0);
    Save_Item_to_Cart(pizza);
    StoreItem lemonade{"7", "1", "Horno Azul", "Limonada", "", "Limonada", "", 26};
    // Two at 26 make 52, which tells an amount that is multiplied from one that is only shown.
    lemonade.amount = 2;
    Save_Item_to_Cart(lemonade);
}

void open_map_page() {
    _Create_Webview(true, "map", 240, 750, 480, 500, _Server_URL + "/App_Map?Lat=20.63&Lon=-87.08",
                    [](const std::string& address) { show(address); });
}

void ask_amount() { _Inputbox("Amount", "", {.yes = "Send", .no = ""}); }

void leave_item() {
    _Goto(screens::home);
    _To_Front(table_services);
    _Reload_Rows(table_services);
    Set_Basket_Visible();
}

void ask_for_alert() {
    ask("Do you need help?",
        {.yes = "Yes", .on_yes = Manual_Panic_Activaction_Response_During_Ride, .no = "No"});
}

void show_zone_rates() {
    // One piece of the answer, such as "name 12|". The bar keeps neighbouring results apart.
    const auto surcharge = [](double lat, double lon, const char* kind) {
        const Surcharge found = _Find_GeoZone_Surcharge(lat, lon, kind);
        return found.name + " " + _Str(found.rate) + "|";
    };
    // The first and third ask for the same point with another kind. The first and second differ by
    // 0.01 degrees of latitude, about 1.1 km, with the same kind.
    show(surcharge(20.615, -87.075, "PickUp") + surcharge(20.605, -87.075, "PickUp") +
         surcharge(20.615, -87.075, "DropOff") + surcharge(20.67, -87.11, "DropOff") +
         _Find_GeoFence_Fixed_Rates(20.63, -87.08, false, "F").name);
}

void show_favourite_places() {
    // Three states: an empty optional is "unknown", which is not the same as a place known to be
    // missing.
    const auto known = [](std::optional<bool> place) { return place ? (*place ? "yes" : "no") : "unknown"; };
    show(std::string("home ") + known(vHome) + ", work " + known(vWork));
}

void go_on_at_business(const std::string& option) {
    // Set before the change of screen, so that the business screen finds it when it opens.
    Automatic_Business_Option = option;
    _Goto(screens::business);
}

void create() {
    // A caption is both what the button shows and what a test asks for to touch it. The order here
    // decides the places, so a new entry in the middle moves all that follow.
    const std::pair<const char*, std::function<void()>> services[] = {
        {"add a vehicle", [] { go_on_at_business("*new_vehicle*"); }},
        {"choose a vehicle", [] { go_on_at_business("*my_vehicles*"); }},
        {"balance", ask_balance},
        {"way to pay", [] { choose_method([] { _Goto("990p"); }); }},
        {"wallet movements", [] { ask_movements(0); }},
        {"unpaid orders", [] { ask_movements(2); }},
        {"this month", [] { ask_movements(3); }},
        {"my wallet",
         [] {
             _special_movements = true;
             _Goto(screens::movements);
         }},
        {"gift", [] { redeem_until_answered("GIFT-7"); }},
        {"another gift", [] { redeem_until_answered("GIFT-8"); }},
        {"due", [] { show(is_due(1) ? "Ana owes" : "nothing is due"); }},
        {"receipt", [] { show_receipt(0); }},
        {"receipt below", [] { show_receipt(500); }},
        {"payment methods", show_payment_methods},
        {"sos plan", [] { Get_Alerta_SOS_Status(UserID, _Current_Alert_SOS_Status, "label_answer"); }},
        {"services",
         [] { show(_Services_Activated ? "active" : "idle at " + _Str(_Wallet_Current_Balance)); }},
        {"empty cart", Delete_Shopping_Cart},
        {"map page", open_map_page},
        {"question", ask_amount},
        {"leave item", leave_item},
        {"chosen store", [] { show(chosen_store.id + " " + chosen_store.name); }},
        {"favourite places", show_favourite_places},
        {"dice",
         [] {
             // Seeds anew at each touch, so the number depends on the timer alone and not on
             // earlier draws.
             _RandomSeed(_Timer());
             show(_Str(_Rnd_Between(1, 1e9)));
         }},
        {"raffle events",  // no row of a menu leads to them yet
         [] {
             _Event_Type = 1;
             _Goto(screens::events);
         }},
        {"leave trip",
         [] {
             isLoaded = false;
             _Business_Type = _Business_Main_Category = _Business_Secondary_Category = "";
             _Goto(screens::home);
         }},
        {"new home",
         [] {
             // The scene is taken away first, so that going home doesn't return to the one already
             // built.
             remove_scene(screens::home);
             _Goto(screens::home);
         }},
        {"last user",
         [] {
             // Bars between the eight values keep each in its place, even when some are empty
             // after signing off.
             show(_Str(UserID) + "|" + _User_Full_Name + "|" + _User_Phone + "|" + _Current_UserPay_Geofence +
                  "|" + _User_CCs + "|" + _Current_User_Plan + "|" + _Str(_Wallet_Current_Balance) + "|" +
                  _Str(_Automatic_GoDrive_Last_Id_Vehicle));
         }},
        {"blink",
         [] {
             show("still here");
             _Transition("label_answer", "blinking", "blink", {.time = 1000});
         }},
        {"notice", [] { _Flying_Box("It stays for three seconds and a half"); }},
        {"row colour", [] { show(_Str(style_now.row_color.Alpha)); }},
        {"delete pictures", [] { _Delete_All_Temporary_Files(); }},
        {"sign off",
         [] {
             sign_off();
             _Goto(screens::welcome);
         }},
        {"photo", choose_photo},
        {"southern settings", load_settings_of_the_south},
        {"list", show_list},
        {"popup", open_popup},
        {"drive 1", [] { drive("1"); }},
        {"pay trip", [] { pay_trip(_Val(_Read_From_Disk("$D_test_trip"))); }},
        {"follow order", [] { follow_delivery(_Val(_Read_From_Disk("$D_test_trip"))); }},
        {"show order", [] { show_order(_Val(_Read_From_Disk("$D_test_trip"))); }},
        {"fill cart", fill_cart},
        {"buy ticket", [] { pay_ticket(false); }},
        {"sell ticket", [] { pay_ticket(true); }},
        {"sos", ask_for_alert},
        {"sos later", [] { whatever_shows([] { _Timer_Create(130000, ask_for_alert); }); }},
        {"zone rates", show_zone_rates},
    };
    int i = 0;
    for (const auto& [caption, action] : services) {
        // The column is taken before i goes up in the second part, so the order of the two
        // matters. Entry 7 gets column 2 and row 1, at 240 across and 96 down.
        const int column = i % 5, row = i++ / 5;
        button(caption, 56 + column * 92, 40 + row * 56, 88, caption, action, ButtonRole::outlined);
    }
    const Object sensor =
        _Create_Rectangle(true, "sensor", look::center, 980, 200, 60, "", {}, {}, [] { show("sensed"); });
    // As faint as the sensors in the rows of the list, but on the screen itself.
    _Alpha(sensor, 0.01);
    // "balance" is also a button's caption. The two are told apart by name: the service writes to
    // "label_balance".
    text("balance", 24, 350, 432, 30, "", look::heading, look::ink);
    text("answer", 24, 400, 432, 60, "", look::caption, look::ink);
    text("referrals_required", 24, 450, 100, 20, "", look::caption, look::ink);
    text("referrals_period", 130, 450, 200, 20, "", look::caption, look::ink);
    text("current_referrals", 340, 450, 100, 20, "", look::caption, look::ink);
}

void before_load() { Display_Ad_Campaign(); }

// Nothing else uses this object; creating it is what makes the screen known to the app. Its number
// has to match the "990p" by which "way to pay" comes back.
const Screen screen{
    {.number = 990, .create = create, .before_load = before_load, .back = [] { _Goto(screens::home); }}};

}  // namespace

// Chooses the number of one ticket: dialled, typed, or any that is still for sale.
#include <algorithm>
#include <utility>

#include "app/platform/runtime.h"
#include "engine/controls.h"
#include "numbered.sql.h"
#include "screens/games/raffles.h"
#include "screens/wallet/ticket_purchase.h"

namespace app::choose_ticket_screen {

// The answer stays here until expiration_confirmed() has compared its times; only then does its
// list of numbers become Inventario_Boletos.
static Response Resp_Inventario_Boletos{"Resp_Inventario_Boletos"};
// Tells an inventory that hasn't come yet from one that came empty: Inventario_Boletos is "" in
// both cases, and has_tickets() answers them differently.
static bool Loaded_Inventario_Boletos = false;
static std::string Inventario_Boletos;  // in base 54, each number between two blanks; "" when none is left
static const OfUser tickets_of_user{Inventario_Boletos};

constexpr int most_wheels = 4;  // longer numbers are typed
constexpr int rounds = 9;       // of its ten digits on each wheel: 9 stands above 0, however far it is turned
static Object wheels[most_wheels], textfield_boleto;
static Wait wait_for_inventory;

static int digits() { return int(Sorteo_nBoletos); }
static bool is_dialled() { return digits() <= most_wheels; }

// ---- the number

static std::string shown_number() {
    // A wheel has 90 places, so its value runs beyond 9: place 47 reads as 7.
    if (!is_dialled()) return _Trim(_Get_Text(textfield_boleto));
    std::string number;
    for (int i = 0; i < digits(); ++i) number += _Str(_Mod(wheels[i].value(), 10));
    return number;
}

// On the wheels each digit goes to the middle round, 9 / 2 * 10 = 40, so a 7 stands at place 47
// with figures to turn to on both sides. `number` needs a character for every wheel in use,
// because substr() throws past the end; the callers pass numbers that went through _Rset_Zero().
static void show_number(const std::string& number) {
    if (!is_dialled()) return _Text(textfield_boleto, number);
    constexpr int middle = rounds / 2 * 10;
    for (int i = 0; i < digits(); ++i) wheels[i].set_value(middle + _Val(number.substr(size_t(i), 1)));
}

// Nothing but digits: no ticket has the number 1.5.
static void keep_digits() {
    // With four digits allowed, "12a345" becomes "12345" and then "1234". The field is written
    // only when something was dropped, so a good entry isn't touched while the user types.
    const std::string typed = _Get_Text(textfield_boleto);
    std::string number = typed;
    std::erase_if(number, [](char c) { return c < '0' || c > '9'; });
    number = _Left(number, digits());
    if (number != typed) _Text(textfield_boleto, number);
}

// ---- the numbers for sale

static void go_home() { _Goto(screens::home); }

// Declared ahead because no_inventory() hands it on as the callback of the error, while
// load_inventory() itself names no_inventory().
static void load_inventory();

static void no_inventory() {
    wait_for_inventory(false);
    network_error(load_inventory);
}

// Turns the answer "7 1a" into " 7 1a ": the first number brings the leading blank and each one
// adds a blank behind it. buy() relies on this to find whole numbers only, and Ticket_Selection()
// to count them, which is why empty pieces are skipped. The flag is set for an empty list, too, so
// that the user hears that all are sold and not that it is still loading.
static void Inventario_Boletos_Ready(const std::string& numbers) {
    Loaded_Inventario_Boletos = true;
    Inventario_Boletos = "";
    for (const std::string& number : _String_to_Table(numbers, " "))
        if (!number.empty()) Inventario_Boletos += (Inventario_Boletos.empty() ? " " : "") + number + " ";
    if (!Inventario_Boletos.empty()) return;
    _Msgbox("", _Word("There are no more available tickets, we invite you to purchase another raffle"),
            go_home);
}

static void expiration_confirmed() {
    wait_for_inventory(false);
    const Response& sale = Resp_Inventario_Boletos;
    // With 30 in TIEMPO_CIERRE_MINS, an N of -31 leaves the sale open and -30 ends it. An ended
    // sale leaves Loaded_Inventario_Boletos false, so a later press of a button asks the server
    // again instead of selling.
    const bool is_over = _Val(sale["N"]) >= -_Val(sale["TIEMPO_CIERRE_MINS"]);
    if (!is_over) return Inventario_Boletos_Ready(sale["BOLETOS"]);
    _Msgbox(_Word("This Raffle Expired"),
            _Word("There are no more sales available for this event, the award event will start soon."),
            go_home);
}

// Switches the wait on, and both ways out switch it off first. has_tickets() reads that as the
// sign whether a request is still running, so a new way out must do the same.
static void load_inventory() {
    wait_for_inventory(true);
    run_script(_Event_Type == 0 ? sql::tickets_41368 : sql::tickets_36545,
               _DB_Data(pairs_text({{"BID", _Val(Sorteo_Id)}})), Resp_Inventario_Boletos,
               unless_left(expiration_confirmed), unless_left(no_inventory));
}

// Both buttons pass through here. While nothing is loaded the list is empty, because
// form53_Portrait_scene_beforeLoad() resets the two together, so the last line returns false then
// as well. A request that ended without a list is started again, but one that is still running
// isn't doubled.
static bool has_tickets() {
    if (!Loaded_Inventario_Boletos) {
        _Msgbox("", _Word("We are still loading our inventory, could you please try again in a few seconds"));
        if (!_Is_Visible(wait_for_inventory.picture)) load_inventory();  // it had been given up
    } else if (Inventario_Boletos.empty()) {
        _Msgbox("", _Word("There are no more available tickets, we invite you to purchase another raffle"));
    }
    return !Inventario_Boletos.empty();
}

// ---- the buttons

// Each has the same chance.
static void Ticket_Selection() {
    if (!has_tickets()) return;
    // There is one blank more than there are numbers: " 7 1a " has 3 blanks and 2 numbers. The
    // list is trimmed before the pick, otherwise the first place would be the empty text before
    // the leading blank.
    const double count = double(std::count(Inventario_Boletos.begin(), Inventario_Boletos.end(), ' ')) - 1;
    const std::string number = _Pick_Value_C(_Trim(Inventario_Boletos), _Rnd_Between(1, count), " ");
    show_number(_Rset_Zero(_Str(_Convert_from_any_base(number, 54)), Sorteo_nBoletos));
}

static void buy() {
    if (!has_tickets()) return;
    // Set before the search, so it holds the last number tried even if that one is gone. The
    // confirm screen shows it, and place_number() brings it back when the user returns from there.
    _Selected_Boleto_Number = _Rset_Zero(shown_number(), Sorteo_nBoletos);
    _Base_54_Selected_Boleto_Number = _Convert_to_any_base(_Val(_Selected_Boleto_Number), 54);
    // The blanks around it keep "1a" from being found inside "21a".
    if (Inventario_Boletos.find(" " + _Base_54_Selected_Boleto_Number + " ") != std::string::npos)
        return _Goto(screens::confirm_ticket);
    // The other choice only shows a new number; the user still has to press the purchase button,
    // which checks it again.
    ask(_Word("That ticket is not available anymore, we invite you to pick another one or let us get you any "
              "available ticket."),
        {.yes = _Word("Try again"),
         .other = _Word("Give me any available ticket"),
         .on_other = Ticket_Selection,
         .no = ""});
}

// ---- a seller buys for somebody else

static void _Get_Selling_Ticket_Confirmation() {
    // Dropped before leaving, or the next visit to this screen would ask about the same customer
    // again.
    _Customer_Buying_a_ticket_Process = false;
    _Goto(screens::account);
}

static void confirm_customer() {
    ask(_Word("You are buying a ticket for your customer: {name}. Do you want to proceed ?",
              {{"name", _Customer_Buying_a_ticket_Full_Name}}),
        {.yes = _Word("Proceed"), .on_no = _Get_Selling_Ticket_Confirmation});
}

// ---- the screen

constexpr double number_top = 178, wheel_width = 92, wheel_height = 132, wheels_height = wheel_height + 16,
                 number_y = number_top + wheels_height / 2, buying_height = 166;

// All four wheels are made at x 0, whatever the raffle needs; place_number() shows and centres the
// ones in use on each visit.
static void create_wheels() {
    std::vector<std::string> figures;
    for (int i = 0; i < rounds * 10; ++i) figures.push_back(_Str(_Mod(i, 10)));
    engine::ControlLook look;
    look.track = look::brand_tint;
    look.font = look::title;
    card("wheels", look::center, number_y, look::inner_width, wheels_height);
    const Inside number(fixed_layer());
    for (int i = 0; i < most_wheels; ++i)
        wheels[i] =
            entered(true, "picker_", "boletos" + _Str(i + 1),
                    engine::make_wheel(place_for(0, number_y, wheel_width, wheel_height), figures, 0, look));
}

// The purchase group and the raffle below it hang from this line: 178 + 148 = 326 with wheels,
// higher or lower with the text field.
static double number_bottom() { return number_top + (is_dialled() ? wheels_height : look::button_height); }

static void place_number() {
    constexpr double step = wheel_width + look::gap;
    for (int i = 0; i < most_wheels; ++i) {
        wheels[i].show(is_dialled() && i < digits());
        // Centres the wheels in use: three stand at -1, 0 and 1 steps from the middle, two at -0.5
        // and 0.5. The division by 2.0 keeps those halves.
        wheels[i].move(look::center + (i - (digits() - 1) / 2.0) * step, number_y);
    }
    _Visible("img_wheels", is_dialled());
    _Visible(textfield_boleto, !is_dialled());
    _Text("label_choose_ticket",
          is_dialled()
              ? _Word("If you prefer to choose your ticket, delete the number from the box and write "
                      "the one you want. [wheels]")
              : _Word("If you prefer to choose your ticket, delete the number from the box and write "
                      "the one you want."));
    _Y("_group_buying", number_bottom());
    // Reading the flag also clears it, so only the return from the confirm screen restores the
    // number and any other visit starts from zeros.
    const bool steps_back = std::exchange(steps_back_to_ticket, false);
    show_number(steps_back ? _Selected_Boleto_Number : _Rset_Zero("0", Sorteo_nBoletos));
}

static void create() {
    band_head("back_key_tickets", _Word("Buying Tickets"));
    button("any_ticket", page_top + look::button_height / 2, _Word("Get me any available ticket"),
           Ticket_Selection, ButtonRole::outlined);
    create_wheels();
    textfield_boleto = entry("boleto", look::center, number_top + look::button_height / 2, 240,
                             engine::Typing::number, keep_digits);
    // What is made up to _Active_Display("main") belongs to this group, so place_number() can
    // shift the text and the button together by setting one y.
    _Active_Display("buying", 0, 0, look::width, buying_height);
    paragraph("choose_ticket", 44, 56, "");
    const Object buying = button("buy_ticket", 116, _Word("Complete your Purchase"), buy);
    _Active_Display("main");
    wait_for_inventory = {buying, band_wait("wait_for_expired_event")};
}

// The inventory is forgotten before the new request, so that numbers of an earlier raffle can't be
// bought in this one. The raffle is removed and drawn anew because another may have been chosen
// since, and its place depends on whether the number is dialled or typed.
static void form53_Portrait_scene_beforeLoad() {
    Display_Ad_Campaign();
    Loaded_Inventario_Boletos = false;
    Inventario_Boletos = "";
    place_number();
    _Remove("_group_raffle_to_buy");
    _Active_Display("raffle_to_buy", 0, 0, look::width, look::height);
    draw_raffle(chosen_raffle(), number_bottom() + buying_height);
    _Active_Display("main");
    _Create_Floating_Tabbar(0);
    load_inventory();
    if (_Customer_Buying_a_ticket_Process) confirm_customer();
}

static const Screen screen{
    {.number = 53, .create = create, .before_load = form53_Portrait_scene_beforeLoad, .back = go_home}};

}  // namespace app::choose_ticket_screen

// The address picker: chooses where a ride starts or ends, or where an order arrives. The place is one of the
// user's own, the position, a point on the server's map page, or one that was chosen there before.
#include "screens/maps/choose_place_screen.h"

#include "app/platform/runtime.h"
#include "screens/maps/kept_places.h"

namespace app {
namespace choose_place_screen {

// The two cancel buttons lie on the same spot, and `show_view` shows one of them: the first leaves
// the screen, the second goes back one view.
static Object img_kind_of_place, label_question, button_cancel_select_address, button_cancel_edit_address;
static Object list_view, label_recent_title, label_no_recent_place;
static Object table_favorite_locations, table_recent_locations;
static Object _group_TheMap, label_address_selected, button_add_location;
static Object _group_AdConfirmation_Area, textbox_Address_Confirmation, label_address_hint;
static Wait wait_for_position, wait_for_address;
static MapPage map_page;

// ---- who asks for a place, and where each way out leads

struct Errand {
    // An untranslated key: `show_list` passes it through `_Word` when it is shown.
    const char* question;
    engine::Color color;  // green where a way begins, blue where it ends
    std::string file, after_choice, after_close;
};

static Errand errand_of(PlaceFor what) {
    // Rides, orders and the user's own address share `origin_file`, so a delivery address chosen
    // here also becomes the next ride's origin. `user` leaves the switch for the return below,
    // which answers for a value outside the enum too.
    switch (what) {
        case PlaceFor::ride_origin:
            return {"Where from?", look::success, origin_file, screens::where_to, screens::home};
        case PlaceFor::destination:
            return {"Where to?", look::brand, destination_file, screens::load_prices, screens::where_to};
        case PlaceFor::order:
            return {"Where do we deliver?", look::brand, origin_file, _a, _a};
        case PlaceFor::user:
            break;
    }
    return {"Where are you?", look::success, origin_file, screens::home, screens::home};
}
// Holds until `choose_place` sets another. If the screen is opened without that call, it asks for
// the user's own address.
static Errand errand = errand_of(PlaceFor::user);

static void choose(const Place& place) {
    // Stored before leaving, so that the next screen can already read the new place.
    keep_place(errand.file, place);
    _Goto(errand.after_choice);
}

static void button_cancel_select_address_onRelease() { _Goto(errand.after_close); }

// ---- the address of a point

static Place position() { return {"", _Str(_Global_Lat), _Str(_Global_Lon)}; }

// Of several questions only the latest has a say, and none once its view has been left.
static Attempt question;

static void ask_address(const Place& point, std::function<void(const Place&)> on_found,
                        std::function<void()> on_failed) {
    constexpr double patience_seconds = 10;
    // Tells the user first, then lets the caller tidy up its own view. Callers need no message of
    // their own for an unreachable server.
    const auto failed = [=] {
        tell_no_map_server();
        on_failed();
    };
    // Begins before the two callbacks are wrapped, so that they belong to this question and an
    // answer to an older one is dropped.
    question.begin();
    _Map_Reverse_Geocoding3(point.latitude, point.longitude, question.unless_over(on_found),
                            question.unless_over(failed), patience_seconds);
}

// ---- the three views: the list, the map, and the address to be confirmed

static void show_question(const std::string& question, const engine::Color& color) {
    // `question` is the parameter here, a text, and hides the Attempt of the same name.
    _Text(label_question, question);
    img_kind_of_place.set_color(color);
}

static void show_view(Object view) {
    // An answer still on its way must not act on a view that has been left. Since the ended
    // question will not call its failure handler either, the position's wait picture is switched
    // off here by hand.
    question.end();
    wait_for_position(false);
    _Hide_Keyboard();
    for (const Object& each : {list_view, _group_TheMap, _group_AdConfirmation_Area}) each.show(each == view);
    const bool is_map = view == _group_TheMap;
    _Visible(button_cancel_edit_address, view != list_view);
    _Visible(button_cancel_select_address, view == list_view);
    // Leaving the map closes its page. For the map itself, `Display_Map` opens the page after this
    // call.
    if (!is_map) map_page.close();
}

constexpr double slide_ms = 250;

static void slide_in(Object view) {
    constexpr double from_below = 120;
    // The view is made visible first, then put 120 below its final place, from where it rises to
    // the header's lower edge in a quarter of a second.
    show_view(view);
    view.move(0, look::header_height + from_below);
    _Transition(view, "address_view", "moveTo", {.y = look::header_height, .time = slide_ms});
}

static void Set_Fav_Locations();

static void show_list() {
    show_question(_Word(errand.question), errand.color);
    // Rebuilt on every return to the list, because an address may just have been saved for one of
    // the user's own places.
    Set_Fav_Locations();
    show_view(list_view);
}

// ---- the map

static Place on_map;                     // the point chosen there, and what is known of it
// Empty while a point is chosen for the errand. `button_confirm_address_onRelease` tells the two
// uses apart by this.
static std::optional<Favourite> edited;  // which of the user's own places it becomes
static const OfUser place_of_user{on_map, edited};

// The name is at once the row's value, the key of its translation and part of its picture's file
// name. Changing it affects all three.
static const char* name_of(Favourite which) { return which == Favourite::home ? "Home Place" : "Work Place"; }

static Favourite favourite_named(const std::string& name) {
    // Any other name counts as work, so callers must first rule out the rows for the current
    // location and the map.
    return name == name_of(Favourite::home) ? Favourite::home : Favourite::work;
}

static void show_address(const std::string& text, const engine::Color& color) {
    // Each way of opening the map comes through here, which also ends a wait left over from a
    // question that was cut off.
    wait_for_address(false);
    _Text(label_address_selected, text);
    label_address_selected.set_color(color);
}

static void Reverse_Ready(const Place& found) {
    on_map = found;
    show_address(found.address, look::ink);
}

static void show_unknown_address() {
    show_address(_Word("We can't tell the address of this point. You can write it yourself."), look::muted);
    map_page.give_up();
}

// `address` is what the map page says, which the user has seen there.
static void set_point(const std::string& latitude, const std::string& longitude, const std::string& address) {
    // The braces build a whole Place before `on_map` is assigned. That matters when latitude and
    // longitude are strings of `on_map` itself, as on the way back from the confirmation without
    // an address.
    on_map = {address, latitude, longitude};
    show_address("", look::ink);
    wait_for_address(true);
    const auto found = [address](Place place) {
        // The page's address wins over the server's, while the rest of the server's answer is
        // kept.
        if (!address.empty()) place.address = address;
        Reverse_Ready(place);
    };
    // If the server fails, an address from the map page is still good enough. The user is asked to
    // write one just when the page gave none either.
    ask_address(on_map, found,
                [] { on_map.address.empty() ? show_unknown_address() : Reverse_Ready(on_map); });
}

static void take_point(const Place& point) {
    // In degrees, about one metre of latitude. With `on_map` at 10.0, a report of 10.000004 is the
    // same point, while 10.00002 is a new one and is looked up. The same point without an address
    // is looked up again too.
    constexpr double same_point = 0.00001;
    const bool is_same = std::abs(point.lat() - on_map.lat()) < same_point &&
                         std::abs(point.lon() - on_map.lon()) < same_point;
    if (is_same && !on_map.address.empty()) return;  // a favourite keeps the address that its user gave it
    set_point(point.latitude, point.longitude, point.address);
}

static void Display_Map(const Place& start) {
    // Comes first because `show_view` inside it ends the running question. After `set_point` it
    // would cut off the very lookup that was just begun.
    slide_in(_group_TheMap);
    on_map = start;
    map_page.open(start.latitude, start.longitude, slide_ms + 50);
    // A start with an address is shown as it is, without asking the server; one without is looked
    // up.
    start.address.empty() ? set_point(start.latitude, start.longitude, "") : Reverse_Ready(start);
}

// As it is stored: on one line, without apostrophes.
static std::string typed_address() {
    std::string address = _Get_Text(textbox_Address_Confirmation);
    // "\r\n" goes first, or each such line end would become two spaces. "Calle 5\r\nO'Higgins"
    // turns into "Calle 5 O`Higgins". Trimming comes last, so a text of nothing but line ends
    // becomes empty and is refused on confirmation.
    for (const char* line_end : {"\r\n", "\r", "\n"}) address = replace_plain(address, line_end, " ");
    return _Trim(replace_plain(address, "'", "`"));
}

static void show_hint(const std::string& text, const engine::Color& color) {
    _Text(label_address_hint, text);
    label_address_hint.set_color(color);
}

static void button_add_location_onRelease() {
    _Text(textbox_Address_Confirmation, on_map.address);
    show_hint(_Word("Add what helps to find the place, such as a house number."), look::muted);
    slide_in(_group_AdConfirmation_Area);
    // The keyboard opens by itself just when there is no address to start from. This must follow
    // `slide_in`, because `show_view` hides the keyboard.
    if (on_map.address.empty()) _Focus_Keyboard(textbox_Address_Confirmation);
}

// One step back. What was written stays with its point.
static void button_cancel_edit_address_onRelease() {
    if (_group_TheMap.is_shown()) return show_list();
    // With the written text as its address, `Display_Map` shows it again instead of asking the
    // server. An emptied box leaves the former address in place.
    if (const std::string written = typed_address(); !written.empty()) on_map.address = written;
    Display_Map(on_map);
}

// ---- the user's own places

static void Edit_Address(Favourite which) {
    if (needs_account()) return;
    // Set before the map opens, so that confirming saves to this place. It stays set after a
    // cancel; the other way to the map resets it.
    edited = which;
    show_question(_Word(name_of(which)), look::muted);
    const Place now = favourite_place(which);
    // A place without an address starts at the phone's position.
    Display_Map(now.address.empty() ? position() : now);
}

// ---- the address is confirmed

static void button_confirm_address_onRelease() {
    // Taken over before the check, so an empty box also empties the address of the point.
    on_map.address = typed_address();
    if (on_map.address.empty()) {
        show_hint(_Word("Please write the address."), look::danger);
        return _Focus_Keyboard(textbox_Address_Confirmation);
    }
    // A point for the errand enters the history and leaves the screen. A favourite is saved and
    // leads back to the list, where the user can then choose it.
    if (!edited) {
        Add_To_History(on_map);
        return choose(on_map);
    }
    save_favourite(*edited, on_map);
    show_list();
}

// ---- the lists: a card for each place, as high as its address needs

constexpr double words_x = 72, control_x = look::inner_width - 32, words_width = control_x - 24 - words_x;

// A row's height, with the gap above its card. A text 40 high makes a row of 100. In the card the
// address begins 36 from the top and ends 8 from the bottom, so it fits as long as `look::gap` is
// at most 16.
static double height_of(const std::string& address) {
    if (address.empty()) return 72;
    return _Get_Text_Height(address, words_width, "", false, look::body.size) + 60;
}

static void add_row(Object table, const std::string& name, const std::string& address) {
    // Measured with the same function that `draw_row` uses, so that card and row agree. Name and
    // address come back as the event's first and second values.
    add_clear_row(table, height_of(address), false, name, address);
}

static Object draw_row(const std::string& name, const std::string& icon, const std::string& title,
                       const std::string& address) {
    const double height = height_of(address) - look::gap;
    const Object box = card(name, look::center, look::gap + height / 2, look::inner_width, height);
    const Inside inside(box);
    picture(name + "_icon", 36, height / 2, 40, 40, "Map_Icons/" + icon + ".png");
    // Without an address the title stands in the middle of the card; otherwise it takes the line
    // above the address.
    address.empty()
        ? text(name + "_title", words_x, height / 2, words_width, height - 16, title, look::strong, look::ink)
        : text(name + "_title", words_x, 24, words_width, 24, title, look::strong, look::ink);
    text(name + "_address", words_x, (height + 28) / 2, words_width, height - 44, address, look::body,
         look::muted);
    return box;
}

static void draw_arrow(Object box, const std::string& name) {
    // Enters the finished card again, so that the arrow's position counts from the card and not
    // from the row.
    const Inside inside(box);
    picture(name + "_arrow", control_x, box.size().height / 2, 24, 24, "Map_Icons/Arrow_Icon.png");
}

// From `top` to `bottom` of the list's view.
static void place_table(Object table, double top, double bottom) {
    // Tables are placed by their centre: from 100 to 300 gives a height of 200 and a centre at
    // 200.
    table.resize(look::width, bottom - top);
    table.move(look::center, (top + bottom) / 2);
}

constexpr double view_height = look::height - look::header_height, title_height = 40,
                 list_top = look::gap + title_height;

// Like the names of the favourites, these are row values, translation keys and parts of picture
// file names at once.
static const std::string current_location = "Set current location", location_on_map = "Set location on map";

static void Set_Fav_Locations() {
    double height = 0;
    const auto add = [&](const std::string& name, const std::string& address) {
        add_row(table_favorite_locations, name, address);
        height += height_of(address);
    };
    _Delete_All_Rows(table_favorite_locations);
    // Two passes: places with an address come first, then those still to be filled in. If work has
    // an address and home has none, the order is work, home, current location, map.
    for (const bool has_address : {true, false})
        for (const Favourite which : {Favourite::home, Favourite::work}) {
            // A place without a value gets no row at all, which differs from a known place whose
            // address is empty.
            const bool is_known = (which == Favourite::home ? vHome : vWork).has_value();
            const std::string address = favourite_place(which).address;
            if (is_known && address.empty() != has_address) add(name_of(which), address);
        }
    add(current_location, "");
    add(location_on_map, "");

    // The favourites take at most six tenths of the view, so that long addresses can't push the
    // recent places off the screen.
    constexpr double most = view_height * 0.6;
    const double bottom = list_top + std::min(height, most) + 2 * look::gap;  // of the last shadow
    place_table(table_favorite_locations, list_top, bottom);
    // Everything below follows the height just found: the title's centre 20 under `bottom`, the
    // recent table 40 under it, down to the end of the view.
    _Y(label_recent_title, bottom + title_height / 2);
    _Y(label_no_recent_place, bottom + title_height + 40);
    place_table(table_recent_locations, bottom + title_height, view_height);
}

static void table_favorite_locations_onRowRender(const RowEvent& event) {
    const std::string name = event.data[1];
    const Object box = draw_row(name, name + "_icon", _Word(name), event.data[2]);
    // The two action rows end in an arrow; the user's own places get a button for editing, which
    // works apart from a touch on the row.
    if (name == current_location || name == location_on_map) return draw_arrow(box, name);
    const Favourite which = favourite_named(name);
    const Inside inside(box);
    icon(name + "_edit", control_x, box.size().height / 2, 24, "Map_Icons/Edit_Icon.png",
         [which] { Edit_Address(which); });
}

static void choose_current_location() {
    if (needs_real_position()) return;
    wait_for_position(true);
    // On success `choose` leaves the screen, and the next `show_list` removes the wait picture. On
    // failure the list stays, so it has to be removed here.
    ask_address(position(), choose, [] { wait_for_position(false); });
}

static void table_favorite_locations_onRowRelease(const RowEvent& event) {
    if (needs_account()) return;
    const std::string name = event.data[1];
    if (name == current_location) return choose_current_location();
    if (name == location_on_map) {
        // Forgets a favourite whose editing was cancelled. Otherwise the confirmed address would
        // be saved there and not chosen for the errand.
        edited.reset();
        return Display_Map(position());
    }
    const Favourite which = favourite_named(name);
    const Place place = favourite_place(which);
    // Without an address there is nothing to choose yet, so the touch opens the editor.
    place.address.empty() ? Edit_Address(which) : choose(place);
}

static void Set_Recent_Locations() {
    _Delete_All_Rows(table_recent_locations);
    const Array<Place> places = recent_places();
    for (const Place& place : places) {
        // The title is the zone, or the city if there is no zone. If both are empty, the address
        // itself is split into title and rest.
        const std::string &address = place.address, &area = place.zone.empty() ? place.city : place.zone;
        const std::string street = _Pick_Value_C(address, 1, ",");
        // "Main St 5, Springfield" has the street "Main St 5" with 9 characters. The comma is the
        // 10th, so the rest is read from the 11th and trimmed to "Springfield".
        area.empty()
            ? add_row(table_recent_locations, street, _Trim(_Mid(address, _Len(street) + 2, _Len(address))))
            : add_row(table_recent_locations, area, address);
    }
    _Visible(label_no_recent_place, places.count() == 0);
}

static void table_recent_locations_onRowRender(const RowEvent& event) {
    constexpr int colours = 5;
    const std::string name = "recent_" + _Str(event.index),
                      icon = "location_" + std::to_string(1 + (int(event.index) - 1) % colours);
    draw_arrow(draw_row(name, icon, event.data[1], event.data[2]), name);
}

static void table_recent_locations_onRowRelease(const RowEvent& event) {
    // The rows were added one for each place in this same order, so the row's index finds its
    // place.
    choose(recent_places()[event.index]);
}

// ---- the screen

static Object make_view(const std::string& name) {
    // The three views cover the same area under the header, which is why `show_view` hides the
    // other two.
    const engine::Place whole{_scene_globalScene, 0, look::header_height, look::width, view_height, 0, 0};
    return entered(true, "_group_", name, engine::make_group(whole));
}

static void create_head() {
    constexpr double y = look::header_height / 2, dot = 18, question_x = look::margin + dot + 12,
                     cross_x = look::width - look::margin - look::touch_size / 2;
    header_band("select_address_band");
    img_kind_of_place = entered(
        true, "img_", "kind_of_place",
        engine::make_shape(place_for(look::margin + dot / 2, y, dot, dot),
                           {.border = look::white, .border_width = 2, .radius = dot / 2}));  // seen on dark
    label_question = text("question", question_x, y, cross_x - look::touch_size / 2 - look::gap - question_x,
                          44, "", look::heading, look::white);
    button_cancel_select_address =
        close_button("cancel_select_address", button_cancel_select_address_onRelease);
    button_cancel_edit_address = close_button("cancel_edit_address", button_cancel_edit_address_onRelease);
    // Both at the same place, so that the cross doesn't jump when the view changes.
    for (const Object& cross : {button_cancel_select_address, button_cancel_edit_address})
        cross.move(cross_x, y);
}

static void create_list() {
    list_view = make_view("TheList");
    const Inside inside(list_view);
    heading("favorite_title", list_top - title_height / 2, _Word("Favorite Locations"));
    // Made without height: `Set_Fav_Locations` gives both tables and the labels between them their
    // places once the rows are known.
    table_favorite_locations =
        _Create_Table("favorite_locations", look::center, 0, look::width, 0,
                      table_favorite_locations_onRowRender, table_favorite_locations_onRowRelease);
    label_recent_title = heading("recent_title", 0, _Word("Recent Locations"));
    table_recent_locations =
        _Create_Table("recent_locations", look::center, 0, look::width, 0, table_recent_locations_onRowRender,
                      table_recent_locations_onRowRelease);
    label_no_recent_place =
        paragraph("no_recent_place", 0, 48, _Word("The places that you choose on the map will be here."));
    wait_for_position = {list_view, wait_picture("wait_for_position", look::center, 200)};
}

static void Create_Map_Area() {
    // The map leaves a strip of 184 at the bottom for the address and the button.
    constexpr double sheet_height = 184, map_height = view_height - sheet_height;
    _group_TheMap = make_view("TheMap");
    const Inside inside(_group_TheMap);
    map_page.create("961868", look::width, map_height, take_point);
    label_address_selected = text("address_selected", look::margin, map_height + 52, look::inner_width, 72,
                                  "", look::body, look::ink);
    button_add_location = button("add_location", view_height - look::margin - look::button_height / 2,
                                 _Word("ADD LOCATION"), button_add_location_onRelease);
    // The wait picture stands at the height of the address, which `set_point` empties before it
    // starts the wait.
    wait_for_address = {button_add_location,
                        wait_picture("wait_for_address", look::center, map_height + 52, 44)};
}

static void Create_Address_Confirmation_Area() {
    // The box reaches from 64 to 184, its centre at 124, below the hint that ends at 54. The
    // button's centre follows at 232.
    constexpr double box_height = 120, box_y = 64 + box_height / 2;
    _group_AdConfirmation_Area = make_view("AdConfirmation_Area");
    const Inside inside(_group_AdConfirmation_Area);
    label_address_hint =
        text("address_hint", look::margin, 32, look::inner_width, 44, "", look::body, look::muted);
    textbox_Address_Confirmation =
        entered(true, "textbox_", "Address_Confirmation",
                engine::make_text_box(place_for(look::center, box_y, look::inner_width, box_height), "",
                                      entry_look()));
    button("confirm_address", box_y + box_height / 2 + 48, _Word("CONFIRM ADDRESS"),
           button_confirm_address_onRelease);
}

static void create() {
    // All views must exist before the screen loads, because `show_view` touches each of them
    // whichever is shown.
    create_head();
    create_list();
    Create_Map_Area();
    Create_Address_Confirmation_Area();
}

static void form5_Portrait_scene_beforeLoad() {
    _Forced_Rebuild_Restaurant_Order_Customer_Side = false;
    // The history is read anew at each load, which is enough: a point added to it leaves the
    // screen at once. `show_list` then makes the list the first view, whatever was open before.
    Set_Recent_Locations();
    show_list();
}

static void back() {
    // Does what the visible cross does: leaves from the list, and goes one view back from the map
    // or the confirmation.
    list_view.is_shown() ? button_cancel_select_address_onRelease() : button_cancel_edit_address_onRelease();
}

static const Screen screen{
    {.number = 5, .create = create, .before_load = form5_Portrait_scene_beforeLoad, .back = back}};

}  // namespace choose_place_screen

void choose_place(PlaceFor what) {
    // Set before the screen opens, as its load already shows the errand's question and colour.
    choose_place_screen::errand = choose_place_screen::errand_of(what);
    _Goto(screens::choose_place);
}

}  // namespace app

/*
 * Turns server rows into Raffle values, draws them as cards or tickets, and runs the two-tab list
 * that the raffle and event screens share. RaffleList::create wires the callbacks of the list and
 * must come before renew; the tab lives in a variable of the caller, and the kind in the global
 * _Event_Type. A tap on a row or on a winners' button copies the raffle into the Sorteo_ globals
 * with choose_raffle before changing screen, and chosen_raffle reads it back from there. The
 * height functions must agree with what the drawing functions put down, or rows overlap.
 */
#include "screens/games/raffles.h"

#include "app/platform/runtime.h"
#include "raffles.sql.h"
#include "screens/wallet/ticket_purchase.h"

namespace app {

// ---- one raffle

Raffle raffle_of(const Row& row) {
    // Type and digits become numbers here, while the price stays text until draw_raffle formats
    // it.
    return {.id = row["ID"],
            .title = row["TITLE"],
            .description = _Replace(row["DESCR"], "&iexcl;", "!"),
            .draws_at = row["FECHA_YYYY_MM_DD_HH_MM"],
            .price = row["PRECIO_BOLETO"],
            .area = row["GEOFENCE"],
            .type = _Val(row["EVENT_TYPE"]),
            .digits = _Val(row["NBOLETOS"])};
}

void choose_raffle(const Raffle& raffle) {
    _Event_Type = raffle.type;
    Sorteo_Id = raffle.id;
    Sorteo_Title = raffle.title;
    Sorteo_Descr = raffle.description;
    Sorteo_DTime = raffle.draws_at;
    Sorteo_Precio = raffle.price;
    // A raffle without an area takes the zone of the user at the moment of choosing, so
    // chosen_raffle may give back an area where the row had none.
    Sorteo_Zone = raffle.area.empty() ? work_zone() : raffle.area;
    Sorteo_nBoletos = raffle.digits;
}

Raffle chosen_raffle() {
    // Filled by position: the order must be that of the fields of Raffle. Most are strings, so two
    // of them swapped would still compile.
    return {Sorteo_Id,     Sorteo_Title, Sorteo_Descr, Sorteo_DTime,
            Sorteo_Precio, Sorteo_Zone,  _Event_Type,  Sorteo_nBoletos};
}

// "2026/03/05 14:20"
static std::string draw_date(const std::string& draws_at) {
    // "2026_03_05_14_20": the left 10 characters become "2026/03/05" and the right 5 become
    // "14:20". This relies on months, days, hours and minutes having two digits each.
    return _Replace(_Left(draws_at, 10), "_", "/") + " " + _Replace(_Right(draws_at, 5), "_", ":");
}
static std::string draw_caption(const Raffle& raffle) {
    return captioned(raffle.type == 0 ? _Word("Raffle Date") : _Word("Event Date"),
                     draw_date(raffle.draws_at));
}

// Type 0 with id 7 gives "Sorteo_Foto__7.jpg"; other types begin with "Evento_Foto__". The picture
// passed in already shows a stock image.
static void show_raffle_picture(Object picture, double type, const std::string& id) {
    const std::string name = (type == 0 ? "Sorteo_Foto__" : "Evento_Foto__") + id + ".jpg";
    show_remote_picture(picture, name, "$T_" + name);
}

std::string raffle_zone() { return work_zone(); }

// ---- how it looks

constexpr double picture_height = 200, inner = look::inner_width - 48, line_height = 24;

// Measured with the width `inner` and size 16, which must match how draw_description sets the
// text, or the end is cut off. An empty description takes no room at all.
static double description_height(const Raffle& raffle) {
    return raffle.description.empty() ? 0 : _Get_Text_Height(raffle.description, inner, "", false, 16) + 4;
}

// Types 0 and 1 have tickets. This decides on the price line, the winners' buttons and whether a
// tap can lead to a purchase.
static bool has_tickets(const Raffle& raffle) { return raffle.type <= 1; }

// Photo, gap, title, lines and lower edge: 200 + 16 + 32 + 3 * 24 + 16 = 336 with tickets, or 312
// without the price line. A line added to draw_raffle must be counted here too.
static double height_without_description(const Raffle& raffle) {
    const double lines = has_tickets(raffle) ? 3 : 2;
    return picture_height + 16 + 32 + lines * line_height + 16;
}

static double raffle_height(const Raffle& raffle) {
    return height_without_description(raffle) + description_height(raffle);
}

static void draw_description(const Raffle& raffle, double y, double height) {
    const double whole = description_height(raffle);
    const auto draw = [&](double x, double top) {
        text("desc", x, top + whole / 2, inner, whole, raffle.description, look::body, look::muted);
    };
    // The exact comparison holds: draw_raffle takes the height with std::min, which hands back the
    // whole height unchanged when there is room for it.
    if (height == whole) return draw(24, y);
    // With less room the whole text goes into a scroll view, 8 lower than the room so that a gap
    // stays below it. Inside it the text starts at 0, 0.
    const Inside view(engine::make_scroll({_scene_globalScene, 24, y, inner, height - 8, 0, 0},
                                          /*vertical=*/true,
                                          /*horizontal=*/false, {inner, whole}));
    draw(0, 0);
}

// With top 100, bottom 500 and tickets, least is 336 and room 64: a description of 150 is cut to
// 64 and scrolls, and the card ends at 500. With bottom 456 the room is 20, less than a line, so
// the description is dropped and the card ends at 436. If even `least` does not fit, the card runs
// past `bottom`.
double draw_raffle(const Raffle& raffle, double top, double bottom) {
    const double least = height_without_description(raffle), room = bottom - top - least,
                 description = room < line_height ? 0 : std::min(description_height(raffle), room),
                 height = least + description;
    const Inside inside(
        card("raffle_" + raffle.id, look::center, top + height / 2, look::inner_width, height));
    // Round at the corners of the card alone: what lies below the photo covers its lower ones.
    constexpr double photo_height = picture_height + look::card_radius;
    const Object photo = picture("photo_sorteo", look::inner_width / 2, photo_height / 2, look::inner_width,
                                 photo_height, "Backgrounds/Lottery.png", {}, look::card_radius);
    show_raffle_picture(photo, raffle.type, raffle.id);
    // Covers y 200 to 216, right below the part of the photo that is to be seen. It must come
    // after the photo to lie over it.
    engine::make_shape(place_for(look::inner_width / 2, picture_height + 8, look::inner_width, 16),
                       {.fill = look::card});
    double y = picture_height + 16;
    // Puts a line at y and moves y on by its height, so the order of the calls is the order on the
    // card.
    const auto line = [&](const char* name, double height, const std::string& content,
                          const engine::Font& font, const engine::Color& color) {
        text(name, 24, y + height / 2, inner, height, content, font, color);
        y += height;
    };
    line("title", 32, raffle.title, look::heading, look::ink);
    if (description > 0) draw_description(raffle, y, description);
    y += description;
    line("fecha", line_height, draw_caption(raffle), look::strong, look::success);
    line("zone", line_height, captioned(_Word("Huso Horario basado en"), _Huso_Horario), look::caption,
         look::muted);
    if (has_tickets(raffle))
        line("precio", line_height,
             captioned(_Word("Ticket Price"), _Currency_Format(_Int(_Val(raffle.price)))), look::strong,
             look::ink);
    return top + height;
}

// The date stands in the row itself, above the paper; what follows `inside` is placed within the
// paper. The paper takes y 26 to 226 of a row of 232.
void TicketCard::draw() const {
    // The paper of the picture begins at the margins.
    constexpr double ticket_height = 200, text_x = 140, text_width = look::width - look::margin - text_x - 24,
                     photo_width = 160, photo_height = 84, beside_photo = text_x + photo_width + 12;
    text("fecha_sorteo", look::margin, 20, 250, 24, draw_caption(raffle), look::caption, look::muted);
    const Object paper = picture("Tiquete", look::center, 26 + ticket_height / 2, look::width, ticket_height,
                                 has_won ? "Backgrounds/Lottery_Winner.png" : "Backgrounds/Lottery.png");
    const Inside inside(paper);
    text("title_sorteo", text_x, 34, text_width, 28, raffle.title, look::strong, look::ink);
    const Object photo = picture("Sorteo_Photo", text_x + photo_width / 2, 94, photo_width, photo_height,
                                 "Backgrounds/Lottery.png", {}, 8);
    show_raffle_picture(photo, raffle.type, raffle.id);
    text("p_type", beside_photo, 94, 118, 60, note, look::caption,
         has_won ? look::warning_text : look::muted);
    // The number is formatted by the raffle's own digits, so `raffle` must have that field filled,
    // not only the title and date.
    text("boleto_sorteo", text_x, 158, text_width, 28,
         captioned(_Word("Ticket Number"), _Rset_Zero(number, raffle.digits)), look::heading, look::brand);
}

// ---- the lists

constexpr double tabs_y = page_top + 76, list_top = tabs_y + 34, winners_height = 64;
constexpr double on_sale = 1, over = 2;  // the tabs

// Keeps the address of `tab`, and the callbacks capture `this`: both the variable and this object
// must stay in place as long as the list is used. The other methods follow tab_, which is null
// until this has run.
void RaffleList::create(const std::string& name, double& tab, void (*on_back)()) {
    name_ = name;
    tab_ = &tab;
    band_head("back_" + name, "", on_back);
    page_intro("intro_" + name, 48, "");
    list_.create({.name = "lista_" + name,
                  .load = [this] { load(); },
                  .draw_row = [this](const Row& row) { draw(raffle_of(row)); },
                  .open_row = [this](const Row& row) { open(raffle_of(row)); },
                  .height_of = [this](const Row& row) { return height_of(raffle_of(row)); },
                  .nothing = _Word("There is nothing here yet."),
                  .nothing_picture = "No_Sorteos.png",
                  .waiting = band_wait("loading_" + name)},
                 list_top, look::height - look::tabbar_height);
}

// Title and introduction were created empty and are filled in here, as the events screen changes
// them with the kind.
void RaffleList::renew(const std::string& title, const std::string& introduction) {
    _Text("label_page_title", title);
    _Text("label_intro_" + name_, introduction);
    show_tabs();
    renew_rows();
    _Create_Floating_Tabbar(0);
}

// The chips take their selected state when made, so this must run again after *tab_ changes. With
// a value other than 1 or 2 neither is selected, and load fetches what is on sale.
void RaffleList::show_tabs() {
    constexpr double width = (look::inner_width - look::gap) / 2;
    chip(name_ + "_activo", look::margin + width / 2, tabs_y, width, _Word("Active [raffles]"),
         *tab_ == on_sale, [this] { choose(on_sale); });
    chip(name_ + "_finalizado", look::width - look::margin - width / 2, tabs_y, width, _Word("Finalized"),
         *tab_ == over, [this] { choose(over); });
}

// Written through the pointer first, since both calls below read *tab_. The caller's variable
// changes too, so the choice outlasts the visit.
void RaffleList::choose(double tab) {
    *tab_ = tab;
    show_tabs();
    renew_rows();
}

// Coming back from a draw, the user finds the list where he left it.
void RaffleList::renew_rows() {
    const std::pair wanted(_Event_Type, *tab_);
    // std::exchange stores the new pair and returns the old one. Going from type 1 to type 2 on
    // the same tab therefore forgets the rows, while coming back to the same pair keeps them. At
    // first shown_ is {0, 0}, which matches neither tab.
    if (std::exchange(shown_, wanted) != wanted) list_.forget();
    list_.renew();
}

void RaffleList::load() {
    static Response Resp_Get_Lista_Sorteos{"Resp_Get_Lista_Sorteos"};
    list_.fill(*tab_ == over ? sql::raffles_over : sql::raffles_on_sale,
               {{"type", _Event_Type}, {"zone", raffle_zone()}}, Resp_Get_Lista_Sorteos);
}

// The 16 is the 8 that draw leaves above the card and as much below. A finished raffle without
// description needs 336 + 16 + 64 = 416, the 64 being for the two buttons.
double RaffleList::height_of(const Raffle& raffle) const {
    constexpr double apart = 16;
    const bool has_winners = *tab_ == over && has_tickets(raffle);
    return raffle_height(raffle) + apart + (has_winners ? winners_height : 0);
}

// Two languages have a band with its word.
static void draw_band() {
    // The card starts at 8 in its row, so this is the middle of the photo: 8 + 100 = 108.
    constexpr double middle = 8 + picture_height / 2, tilt = -12;
    const std::string language = _System_Language_Code();
    const bool has_word = language == "es" || language == "en";
    // "es" gives "Backgrounds/red_band_ES.png". Other languages get the plain band, with the
    // translated word laid over it and tilted.
    picture("red_band", look::center, middle, look::inner_width, picture_height,
            "Backgrounds/red_band" + (has_word ? "_" + _Ucase(language) : "") + ".png");
    if (!has_word)
        text("red_band_word", look::center, middle, 300, 40, _Word("Finalized [raffle]"), {"", true, 28},
             look::white, engine::Align::center)
            .rotate(tilt);
}

void RaffleList::draw(const Raffle& raffle) {
    constexpr double endless = 1e6;  // its row is as high as it needs
    // With so much room the description is neither cut nor scrolled, as height_of has counted it
    // in full.
    const double end = draw_raffle(raffle, 8, endless);
    if (*tab_ != over) return;
    draw_band();
    if (!has_tickets(raffle)) return;
    constexpr double width = (look::inner_width - look::gap) / 2;
    // The handler copies the raffle: the reference leads to a temporary that create's draw_row
    // makes from the row, gone long before a tap.
    button(
        "ganadores_id_" + raffle.id, look::margin + width / 2, end + 36, width, _Word("Winning Numbers"),
        [this, raffle] { show_winners(raffle, screens::winners); }, ButtonRole::outlined);
    button(
        "premiacion_id_" + raffle.id, look::width - look::margin - width / 2, end + 36, width,
        _Word("Award Event"), [this, raffle] { show_winners(raffle, screens::award); }, ButtonRole::outlined);
}

void RaffleList::open(const Raffle& raffle) {
    // Asked first, so an event without tickets gets this message on both tabs. Only a raffle with
    // tickets that is not over gets as far as choose_raffle.
    if (!has_tickets(raffle))
        return _Msgbox("", _Word("There is no need to buy tickets to assist to this event"));
    if (*tab_ == over)
        return _Msgbox(
            "", raffle.type == 0 ? _Word("This raffle has finalized.") : _Word("This event has finalized."));
    choose_raffle(raffle);
    _Goto(screens::choose_ticket);
}

void RaffleList::show_winners(const Raffle& raffle, const std::string& screen) {
    // Must come before _Goto, as the next screen takes its raffle from the globals set here.
    choose_raffle(raffle);
    _Goto(screen);
}

}  // namespace app

/*
 * Shows the driver an offer on a card that slides in from above the map, and takes it away again.
 * create_offer_card() has to come first, since it keeps the two answers and the usual place of the
 * SOS control. Each offer is drawn on a new card, in the order places, amounts, answers, and only
 * the finished card has the height from which the slide and the place of the SOS control are
 * worked out. The card, its time bar and the handlers are shared through statics, so there is one
 * offer at a time.
 */
#include "screens/trip/offer_card.h"

#include "app/display/news.h"
#include "app/platform/runtime.h"
#include "screens/ride/fares.h"
#include "screens/ride/who_pays.h"
#include "screens/trip/job_card.h"

namespace app::driver_console_screen {

// The first two are replaced with each offer drawn, so they always mean the latest card; the SOS
// control belongs to the screen and stays.
static Object offer_card, time_left, sos;
static double usual_sos_y = 0;
static std::function<void()> accept, reject;

// Also the time for which late touches are let pass, so that this lasts as long as the card needs
// to leave.
constexpr double slide_ms = 250;

// ---- what he is offered

static std::string kilometres(double metres) { return _Str(_Int(metres / 100) / 10) + " " + _Word("Kms."); }

static JobCard::Line line(const std::string& name, const std::string& text,
                          const engine::Font& font = look::strong, const engine::Color& color = look::ink,
                          double room = 0) {
    // The prefix is part of a contract: let_bonus_blink() finds the bonus line by its full name.
    // The number of lines is not given and stays at the default of the card.
    return {"new_ride_notification_" + name, text, font, color, room};
}

static std::string where_to_fetch(const Offer& offer) {
    return (offer.store_name.empty() ? "" : offer.store_name + " · ") + offer.origin.address;
}

// How far it is to the pickup decides most, and stands largest.
static void add_places(JobCard& job, const Offer& offer) {
    constexpr double distance_room = 140, lower = 4;
    const double room = has_package_details(offer) ? package_control_room : 0;
    // Stands at the right of the caption and does not move y(), so it is placed before the caption
    // is added. The caption leaves 140 free and this text takes 132, which keeps 8 between them.
    text("new_ride_notification_pickup_distance", JobCard::right, job.y() + 14, distance_room - 8, 34,
         kilometres(offer.metres_to_pickup), look::title, look::ink, engine::Align::right);
    job.add_gap(lower);
    // The address is left empty here, and takes no room, because the next line but one sets it
    // over the full width, below the large distance.
    job.add_place(look::success,
                  line("pickup_from_label", kind_of_pickup(offer), look::body, look::ink, distance_room), {});
    job.add_gap(lower);
    job.add(line("pickup_initial_adr", where_to_fetch(offer), look::heading));
    job.add_gap(4);
    // Placed at the height where the destination begins. That is why the two destination lines
    // leave `room`, while the pickup address does not.
    add_package_control("new_ride_notification_more_info", job.y() + look::touch_size / 2, offer);
    job.add_place(look::brand, line("destination_label", _Word("Destination"), look::body, look::ink, room),
                  line("destination", offer.destination.address, look::strong, look::ink, room));
}

static void add_amounts(JobCard& job, const Offer& offer) {
    const bool has_price = offer.fare.total > 0;  // what a store's own driver brings has none
    const std::string cost = captioned(_Word("Cost:"), _Currency_Format(offer.fare.total)) + "  ";
    const std::string bonus =
        captioned(_Word("Additional Incentive:"), "+ " + _Str(offer.bonus) + "%") + "\n" +
        captioned(_Word("Cost"), _Currency_Format(with_bonus(offer.fare.total, offer.bonus)));
    job.add_gap(4);
    job.add(line("cost_distance",
                 (has_price ? cost : "") + captioned(_Word("Distance:"), kilometres(offer.metres)),
                 look::heading));
    constexpr double roomy = 165;  // the SOS control lies below the card
    // Without a bonus the text is empty and the line vanishes. With one, its size depends on what
    // is above: a card that has already reached 165 gets the smaller font so as not to grow over
    // the SOS control.
    job.add(line("tip", offer.bonus == 0 ? "" : bonus, job.y() < roomy ? look::heading : look::strong,
                 color_of_bonus(offer.bonus)));
    if (offer.customer_owes > 0) job.add(line("at_door", who_pays(offer).at_door));
}

// ---- his answer

constexpr double button_width = 122;

static void answer_button(const std::string& name, double x, double y, const std::string& caption,
                          const engine::Color& color, const std::function<void()>& on_release) {
    engine::ButtonLook look = button_look(ButtonRole::tinted);
    look.color = look.color_pressed = look::white;
    look.box.fill = color;
    // A pressed button is the same colour at four fifths: a channel of 0.5 becomes 0.4.
    look.box_pressed.fill = {color.r * 0.8, color.g * 0.8, color.b * 0.8};
    entered(true, "button_", "new_ride_notification_" + name,
            engine::make_button({offer_card, x, y, button_width, look::button_height}, caption, look,
                                after_typing(on_release)));
}

// Between the two buttons.
static void add_payment(double y, const Offer& offer) {
    // What the two buttons and the edges leave free: the card's width less twice 20 + 122, so less
    // 284.
    constexpr double middle = JobCard::width / 2, width = JobCard::width - 2 * (JobCard::edge + button_width);
    const auto add = [&](const std::string& name, double y, const std::string& words,
                         const engine::Font& font) {
        text("new_ride_notification_" + name, middle, y, width - 12, 20, words, font, look::ink,
             engine::Align::center);
    };
    add("pay_type_title", y - 20, _Word("Payment"), look::caption);
    add("pay_type", y, _Word(offer.payment), look::strong);
    add("payer", y + 20, who_pays(offer).payer, look::caption);
}

static void add_answers(JobCard& job, const Offer& offer) {
    constexpr double edge = JobCard::edge, x = edge + button_width / 2, above = 8, below = 10;
    // The buttons are placed by their middle, 8 below the last line. Their x is 20 + 61 = 81 from
    // the left, and mirrored from the right.
    const double y = job.y() + above + look::button_height / 2;
    answer_button("accept", x, y, _Word("ACCEPT"), look::success, accept);
    answer_button("reject", JobCard::width - x, y, _Word("REJECT"), look::danger, reject);
    if (offer.fare.total > 0) add_payment(y, offer);
    // The buttons are no lines of the card and do not move y() themselves. Without this gap the
    // time bar would lie across them and the card would end too high.
    job.add_gap(above + look::button_height + below);
    // Anchored at its left end, so that scaling it in show_time_left() shortens it from the right.
    // It lies in the margin that end() adds below the last line.
    time_left = engine::make_shape({offer_card, edge, job.y(), JobCard::width - 2 * edge, 4, 0, 0.5},
                                   {.fill = look::brand, .radius = 2});
}

// ---- the card

void create_offer_card(Object sos_control, std::function<void()> on_accept, std::function<void()> on_reject) {
    sos = sos_control;
    // Read once, while no card has moved the control yet. Read later, it could take a displaced
    // position for the usual one.
    usual_sos_y = sos.position().y;
    accept = std::move(on_accept);
    reject = std::move(on_reject);
}

static void draw(const Offer& offer) {
    JobCard job("new_ride_notification_rounded_back");
    offer_card = job.card();
    add_places(job, offer);
    add_amounts(job, offer);
    add_answers(job, offer);
    // Must follow the answers: the height comes from everything added before, and
    // show_offer_card() reads it straight afterwards.
    job.end();
}

static void let_bonus_blink(bool on) {
    // Cancelled in either case, so that the blinking of an earlier offer ends before a new one
    // begins or the card leaves.
    _Transition_Cancel("IncentiveBonus");
    if (on) _Transition("label_new_ride_notification_tip", "IncentiveBonus", "blink", {.time = 1000});
}

static void slide(double y) {
    _Transition(offer_card, "offer", "moveTo", {.x = look::center, .y = y, .time = slide_ms});
}

// Some cards would cover half of it.
static void show_compass(bool shown) { _Visible("img_compass2", shown); }

// Help is in reach also while a long offer shows.
static void keep_sos_below(double card_bottom) {
    // Moves down only as far as the card demands. With a usual y of 200, a card ending at 260, a
    // gap of 10 and a control 60 high, it goes to 300; with a card bottom of 0 the sum is 40, and
    // the usual 200 wins.
    sos.move(sos.position().x, std::max(usual_sos_y, card_bottom + look::gap + sos.size().height / 2));
}

// As the middle of the card: one that is 300 high goes to -300, and its lower edge to -150, well
// out of sight.
static double hidden_y() { return -offer_card.size().height; }

void show_offer_card(const Offer& offer) {
    if (_a == screens::driver_console) _Remove("img__flying_box");  // nothing lies over an offer
    show_compass(false);
    draw(offer);
    let_bonus_blink(offer.bonus > 0);
    // draw() leaves the card at its final place. That is noted before the card is put above the
    // screen, since it is where the slide has to end.
    const double shown_y = offer_card.position().y;
    keep_sos_below(shown_y + offer_card.size().height / 2);
    _Y(offer_card, hidden_y());
    slide(shown_y);
}

// SOS comes back to where it was, which may be below it.
void let_late_answer_pass() {
    if (_a != screens::driver_console) return;
    // Takes the place where the card is now, so it belongs before hide_offer_card(), which starts
    // to move it away.
    const engine::Point place = offer_card.position();
    let_late_touch_pass(place.x, place.y, offer_card.size(), slide_ms);
}

void hide_offer_card() {
    // The details were opened from the offer and would otherwise stay open without it. The card
    // itself is not removed: it waits above the screen until the next one takes its name.
    Close_More_Info();
    show_compass(true);
    keep_sos_below(0);
    let_bonus_blink(false);
    slide(hidden_y());
}

void show_time_left(double part) {
    // The part is of the full width, not of what is left: 1 is the whole bar and 0.5 half of it.
    // Each new value is reached by gliding, and needs a bar that an offer has drawn.
    _Transition(time_left, "time left", "scaleTo", {.time = slide_ms, .x_scale = part});
}

}  // namespace app::driver_console_screen

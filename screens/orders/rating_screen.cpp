// Stars and a comment for the other side of a trip.
#include "screens/orders/rating_screen.h"

#include "app/display/news.h"
#include "app/platform/runtime.h"
#include "rating_screen.sql.h"
#include "screens/orders/both_places.h"
#include "screens/ride/trips.h"

namespace app {

// The screen reads this when it loads and again when the button is tapped, so it must be set
// before going there.
static Rated rated;
static const OfUser rated_by_user{rated};

void rate(const Rated& what) {
    if (visit_is_over()) return;  // he may be rating another one
    rated = what;
    _Goto(screens::rating);
}

namespace rating_screen {

static Response Resp_TripData_Rating_Passenger_Response{"Resp_TripData_Rating_Passenger_Response"};
static Object img_stars_white_cover, textbox_review_text;
static Wait wait_for_answer;

// Each place hangs on the one above it: review_top is page_top + 140, and places_top is page_top +
// 326.
constexpr double stars_y = page_top + 24, review_top = stars_y + 116, review_height = 162,
                 places_top = review_top + review_height + 24;

// ---- the stars

static double _Stars_Rating = 5;

constexpr double right_edge = 380;  // of the cover that pales what isn't given

constexpr double all_stars = 285;  // their width

// `covered` is how much of the stars the cover hides, from their right end. It stays at least 1
// wide, even with all five given. Callers must pass two values that agree, since neither is
// derived from the other here.
static void show_stars(double stars, double covered) {
    _Stars_Rating = stars;
    img_stars_white_cover.resize(std::max(covered, 1.0), 59);
    _Text("label_stars_rating", _Stars_Rating);
}

// The cover reaches from there to the finger. A touch right of it gives all stars.
static void img_stars_black_sensor_touch(const Touch& touch) {
    // The cover stops at 225 of the 285, so the least that a finger can give is 60 / 285 * 5 =
    // 1.05, cut to 1.
    constexpr double widest = 225;
    const double covered = std::min(right_edge - touch.at.x, widest);
    const double width = std::max(covered, 1.0);
    // Cut down to a tenth of a star: a touch at 280 covers 100, and 185 / 285 * 50 = 32.4 becomes
    // 32, which is 3.2 stars.
    show_stars(covered <= 0 ? 5 : _Int((all_stars - width) / all_stars * 5 * 10) / 10, width);
}

static void create_stars() {
    keep_free_of_news(picture("stars_assigned", 239, stars_y, 287, 58, "Businesses/All_Stars.png"));
    engine::Place cover = place_for(right_edge, stars_y, 1, 59);
    // Held at its right edge, the cover grows to the left when show_stars resizes it.
    cover.anchor_x = 1;
    engine::Color pale = look::page;
    pale.a = 0.8;
    img_stars_white_cover =
        entered(true, "img_", "stars_white_cover", engine::make_shape(cover, {.fill = pale}));
    text("stars_rating", look::center, stars_y + 48, 80, 24, "", look::strong, look::muted,
         engine::Align::center);
    _Alpha(_Create_Rectangle(true, "stars_black_sensor", 232, stars_y, 373, 74, "",
                             img_stars_black_sensor_touch, img_stars_black_sensor_touch),
           0.01);
}

// ---- sending

// One that a phone writes as two bytes is one.
static std::string review() {
    std::string text = _Get_Text(textbox_review_text);
    // "\r\n" becomes two line ends here, which the last step joins into one.
    for (const char* line_break : {"\n", "\r"}) text = replace_plain(text, line_break, line_end);
    return replace_plain(text, line_end + line_end, line_end);
}

static void leave(double order) {
    wait_for_answer(false);
    // Before the check of the visit, so that a rated trip is dropped even when the user has moved
    // on. A trip with another id stays.
    if (order == trip.id) trip = {};
    if (visit_is_over()) return;  // he may be in a store by now
    reset_portal();
    _Goto(screens::home);
}

// The handlers keep copies of both arguments, so "Try again" sends the same rating even if `rated`
// has changed since. A record in the answer means success. An answer that is neither empty nor
// marked DB_WARNINGERROR is treated as network trouble, and the rest as a refusal, which a user
// who has left gets as a plain message without a second try.
static void send(double order, const Parameters& rating) {
    const auto again = [=] { send(order, rating); };
    const auto go_on = [order] { leave(order); };
    const auto answered = [=] {
        const Response& answer = Resp_TripData_Rating_Passenger_Response;
        const bool has_left = visit_is_over();
        if (answer.found()) return go_on();
        if (!answer.none() && !(answer.DB_WARNINGERROR == true))
            return network_error(anywhere, again,
                                 {.title = has_left ? _Word("Rate this Trip") : "", .on_left = go_on});
        const std::string refusal = _Word("Your rating could not be stored.");
        has_left ? _Msgbox(anywhere, "", refusal)
                 : ask(refusal, {.yes = _Word("Try again"), .on_yes = again, .on_left = go_on});
    };
    wait_for_answer(true);
    _DB_Retrieve_Light(_Server_URL, sql::rate, rating, Resp_TripData_Rating_Passenger_Response, answered,
                       either_way);
}

static void button_rate_this_trip_onRelease() {
    send(rated.order, {{"tb", review()}, {"st", _Stars_Rating}, {"id", rated.order}, {"UID", UserID}});
}

// ---- the screen

static void create_review() {
    text("review_caption", look::margin, review_top - 20, look::inner_width, 24,
         _Word("Give us your comments"), look::strong, look::ink);
    const engine::Place place =
        place_for(look::center, review_top + review_height / 2, look::inner_width, review_height);
    textbox_review_text =
        entered(true, "textbox_", "review_text", engine::make_text_box(place, "", entry_look()));
}

static void create() {
    header_band("header_band");
    text("page_title", look::margin, look::header_height / 2, 300, 44, _Word("Checkout [trip]"),
         look::heading, look::white);
    create_stars();
    create_review();
    create_places(places_top);
    wait_for_answer = {
        button("rate_this_trip", look::height - 56, _Word("Rate this Trip"), button_rate_this_trip_onRelease),
        band_wait("wait_for_rate_this_trip")};
}

static void form20_Portrait_scene_beforeLoad() {
    Display_Ad_Campaign();
    wait_for_answer(false);
    const double stars = rated.stars > 0 ? rated.stars : 5;
    // Turns stars back into a width: 3 of them give 285 * (1 - 3 / 5) = 114. Without an earlier
    // rating, 5 is also what is sent if the stars aren't touched.
    show_stars(stars, all_stars * (1 - stars / 5));
    _Text(textbox_review_text, replace_plain(rated.review, line_end, "\n"));
    show_places(rated.origin, rated.destination);
}

static const Screen screen{{.number = 20, .create = create, .before_load = form20_Portrait_scene_beforeLoad}};

}  // namespace rating_screen
}  // namespace app

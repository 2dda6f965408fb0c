// The two goals of the referral programme: how far the user is in the current period, and what each brings.
#include "app/platform/runtime.h"
#include "screens/friends/referrals.h"

namespace app::goals_screen {

static void back_to_profile() { _Goto(screens::account); }

// One line of a goal; `value` is the label that Check_Goals_and_Prizes fills.
static void goal_row(const std::string& value, double y, const std::string& caption, const std::string& hint,
                     const std::string& unknown, const engine::Color& color = look::ink) {
    constexpr double padding = 16, right = look::inner_width - padding, value_width = 200;
    const double caption_width = hint.empty() ? 290 : right - value_width - padding;
    text(value + "_caption", padding, y, caption_width, hint.empty() ? 40 : 24, caption, look::strong, color);
    text(value, right, y, right - padding - caption_width, 24, unknown, look::strong, color,
         engine::Align::right);
    if (!hint.empty())
        text(value + "_hint", padding, y + 22, right - padding, 18, hint, look::caption, look::muted);
}

// `goal` is its name in those labels.
static void create_goal(const std::string& goal, double top, const std::string& title,
                        const std::string& required, const std::string& dates, const std::string& reached,
                        const std::string& raffle) {
    constexpr double card_top = 56, card_height = 292;
    heading(goal + "_title", top + 12, title);
    text(goal + "_subtitle", look::margin, top + 38, look::inner_width, 20, _Word("Driver"), look::body,
         look::muted);
    const Inside inside(
        card(goal, look::center, top + card_top + card_height / 2, look::inner_width, card_height));
    goal_row(goal + "_required", 28, _Word("Amount Required"), required, "...");
    goal_row(goal + "_period", 86, _Word("Current Period"), dates, "...");
    goal_row("current_" + goal, 144, _Word("Current Amount"), reached, "..");
    goal_row("current_" + goal + "_prize", 202, _Word("Prize in cash if goal is reached"), "", "..",
             look::danger);
    text(raffle, 16, 252, look::inner_width - 32, 60, "...", look::body, look::danger);
}

static std::string raffle_line() {
    if (_App_Referral_Raffle_n_Tickets == 0) return "";
    return _Word(_App_Referral_Raffle_n_Tickets == 1
                     ? "Prize of 1 ticket of the raffle \"{raffle}\" if the goal is reached."
                     : "Prize of {amount} tickets of the raffle \"{raffle}\" if the goal is reached.",
                 {{"amount", _Str(_App_Referral_Raffle_n_Tickets)}, {"raffle", _App_Referral_Raffle_Title}});
}

static void show_raffle(const std::string& line) {
    _Text("label_raffle_referral_reached", line);
    _Text("label_raffle_trips_reached", line);
}

// The raffle that was told at the sign-in may have been drawn since then.
static void renew_raffle() {
    _Get_Raffle_Referrals_Values(_Current_UserPay_Geofence, [] { show_raffle(raffle_line()); });
}

static void create() {
    constexpr double height = 372;
    band_head("back_from_goals", _Word("Goals and Prizes"));
    band_wait("wait_to_get_prizes_info");
    create_goal("referrals", page_top, _Word("Referrals"), _Word("Number of referrals to win prize"),
                _Word("Dates to search for referrals"), _Word("Current amount of referrals"),
                "raffle_referral_reached");
    create_goal("trips", page_top + height, _Word("Trips Offered"), _Word("Number of trips to win prize"),
                _Word("Dates to search for trips"), _Word("Current amount of trips"), "raffle_trips_reached");
    constexpr double between_looks = 10000;
    screen_timer(between_looks, [] {
        look_for_reached_goals();
        renew_raffle();
    });
}

static void form59_Portrait_scene_beforeLoad() {
    Display_Ad_Campaign();
    _Create_Floating_Tabbar(0);
    show_raffle("");
    renew_raffle();
    Check_Goals_and_Prizes();
}

static const Screen screen{{.number = 59,
                            .create = create,
                            .before_load = form59_Portrait_scene_beforeLoad,
                            .back = back_to_profile}};

}  // namespace app::goals_screen

/*
 * Fetches the ad campaigns of a zone, loads their pictures and shows them in three ways: a popup
 * over a new screen, a small banner, and a popup with a countdown that ends in a reward. All three
 * draw on the one list `campaigns`, take the first suitable entry whose picture has come and move
 * it to the end once shown. Both popups use the same layer name, and a set `on_closed` marks the
 * one with a reward. `shown_at` makes the ordinary popup wait after either kind.
 */
#include "app/platform/campaigns.h"

#include <algorithm>
#include <utility>

#include "app/display/dialogs.h"
#include "app/display/layout.h"
#include "app/display/objects.h"
#include "app/display/properties.h"
#include "app/display/screens.h"
#include "app/display/timers.h"
#include "app/platform/geofences.h"
#include "app/platform/instruction.h"
#include "app/platform/query.h"
#include "app/platform/transfers.h"
#include "app/values/at_start.h"
#include "app/values/dates.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/of_user.h"
#include "app/values/storage.h"
#include "app/values/text.h"
#include "campaigns.sql.h"
#include "engine/animation.h"
#include "engine/window.h"

namespace app {
namespace {

Response Resp_Ad_Campaigns{"Resp_Ad_Campaigns"};

struct Campaign {
    std::string picture, instructions;
    double show_ms = 0, fade_ms = 0, times_left = 0;
    bool is_ready = false;
};
std::vector<Campaign> campaigns;  // the next one to show is the first
double shown_at = 0;

constexpr const char* popup_name = "img__adpopup_block_background";
const OfUser popup_of_user{[] { _Remove(popup_name); }};
std::function<void()> on_closed;  // before its time, by the user
// `on_closed` is emptied before its function is called, so that function may open another popup
// that sets it anew.
void close_popup() {
    _Remove(popup_name);
    if (const auto tell = std::exchange(on_closed, nullptr)) tell();
}

void load_picture(const std::string& name) {
    _Download_File(name, "$T_" + name, [name](const Transfer& picture) {
        if (!picture.done) return;
        // Matched by name, as the list may have been refilled or turned while the picture was
        // loading.
        for (Campaign& campaign : campaigns) campaign.is_ready |= campaign.picture == name;
    });
}

// Pictures go with the other temporary files when these are deleted.
void renew_pictures() {
    for (Campaign& campaign : campaigns) {
        // Entries that aren't ready are passed over, since their download has been started
        // already.
        if (!campaign.is_ready || has_picture("$T_" + campaign.picture)) continue;
        campaign.is_ready = false;
        load_picture(campaign.picture);
    }
}

void take_campaigns() {
    // A failed request keeps the old list; a good answer replaces it, and the times left with it.
    if (Resp_Ad_Campaigns.failed()) return;
    campaigns.clear();
    for (const Row campaign : Resp_Ad_Campaigns.DB_REC) {
        // A SECONDS of 5 becomes 5000 ms, while FADE_MS is taken as it is.
        campaigns.push_back({.picture = "Ad_Campaign__" + campaign["ID"] + ".jpg",
                             .instructions = campaign["CLICK_INSTRUCTIONS"],
                             .show_ms = _Val(campaign["SECONDS"]) * 1000,
                             .fade_ms = _Val(campaign["FADE_MS"]),
                             .times_left = _Val(campaign["TIMES"])});
        load_picture(campaigns.back().picture);
    }
}

// Places are centres: half the picture, one margin and half the control lie between the two, which
// leaves a gap of one margin.
constexpr double width = 396, height = 540, y = look::height * 0.48, close_size = look::touch_size,
                 close_y = y + height / 2 + look::margin + close_size / 2;

// Answers the layer that holds all of it.
Object draw_popup(const Campaign& campaign, TouchHandler on_picture) {
    // The card and the close control are children of the veil, so removing it takes all of them
    // away. Emptying `on_closed` below drops the function of an earlier popup; one with a reward
    // must set its own after this call.
    const Object veil = cover(engine::overlay(), look::veil);
    register_object(popup_name, veil, every_screen);
    on_closed = nullptr;

    const Object card = engine::make_shape({veil, look::center, y, width, height},
                                           {.fill = look::card, .radius = 20, .shadow = true});
    const Object picture = engine::make_picture({card, width / 2, height / 2, width, height},
                                                disk_path("$T_" + campaign.picture), 20);
    on_tap(picture, std::move(on_picture));
    register_object("img__adpopup_picture", picture, every_screen);

    const Object close = engine::make_picture({veil, look::center, close_y, close_size, close_size},
                                              image_path("Other_Icons/cancel.png"));
    on_tap(close, close_popup);
    register_object("img__adpopup_close", close, every_screen);
    return veil;
}

// Its close control still works meanwhile. Its picture leads nowhere: the finger may mean what shows through.
void fade_out(Object veil, double ms) {
    if (!veil) return;
    _objItem("img__adpopup_picture").on_touch({});
    const auto gone = [veil] {
        veil.remove();
        let_late_touch_pass();
    };
    engine::animate(veil, "ad_campaign", {.alpha = 0, .ms = ms, .done = gone});
}

// All of it is there in the first moment of the screen: nobody aims at something below it.
void show_popup(const Campaign& campaign) {
    // The instructions are copied, since the list can be refilled while the popup shows. The popup
    // closes first, so that it doesn't lie over what the instruction opens.
    const Object veil = draw_popup(campaign, [instructions = campaign.instructions] {
        close_popup();
        open_instruction(instructions);
    });
    veil.enable(false);  // a touch this soon was meant for what was there before
    _Timer_Create(reaction_ms, [veil] { veil.enable(true); });
    // With 0 seconds or less it doesn't fade by itself.
    if (campaign.show_ms <= 0) return;
    _Timer_Create(campaign.show_ms, [veil, ms = campaign.fade_ms] { fade_out(veil, ms); });
}

constexpr const char* banner_name = "img__ad_banner";

void show_others_first(const Campaign* shown) {
    // With A, B, C and B shown, the list becomes A, C, B: A, which still waits for its picture,
    // keeps its place in front. The pointer then means another campaign, so callers do this last.
    const auto at = campaigns.begin() + (shown - campaigns.data());
    std::rotate(at, at + 1, campaigns.end());
}

Campaign* next_campaign() {
    renew_pictures();
    const auto next =
        std::find_if(campaigns.begin(), campaigns.end(), [](const Campaign& c) { return c.is_ready; });
    return next == campaigns.end() ? nullptr : &*next;
}

std::vector<std::function<bool()>>& reasons_against() {
    static std::vector<std::function<bool()>> all;
    return all;
}
bool none_may_come() {
    const auto& reasons = reasons_against();
    return Panic_Activated ||
           std::any_of(reasons.begin(), reasons.end(), [](const auto& holds) { return holds(); });
}

// One that promises a reward stays: its user watches it.
void make_room_for_message() {
    if (!on_closed) _Remove(popup_name);
}

// Counts the seconds down that are yet to be watched. A change of the screen takes the layer away, and with
// it the promise.
void watch(const Object& veil, const Object& counter, int seconds, std::function<void()> on_rewarded) {
    // Closing the popup removes the veil, so the next tick ends the count here without a reward.
    if (!veil) return;
    counter.set_text(_Str(seconds));
    if (seconds > 0) {
        _Timer_Create(1000, [=] { watch(veil, counter, seconds - 1, on_rewarded); });
        return;
    }
    // Emptied first, or `close_popup` would report the ad as not watched right before the reward.
    on_closed = nullptr;
    close_popup();
    let_late_touch_pass();
    on_rewarded();
}

}  // namespace

bool leave_ad_campaign() {
    if (!_objItem(popup_name)) return false;
    // On a popup with a reward this also runs `on_closed`, so leaving by the back key counts as
    // not watched.
    close_popup();
    return true;
}

// The reasons are asked anew each time and are not removed again, so whatever `is_busy` refers to
// must live as long as the program.
void no_ads_while(std::function<bool()> is_busy) { reasons_against().push_back(std::move(is_busy)); }

void Get_Ad_Campaigns() {
    const std::string zone =
        _Current_Global_GeoFence.empty() ? _Current_UserPay_Geofence : _Current_Global_GeoFence;
    _DB_Retrieve_Light(_Server_URL, sql::campaigns, {{"GeoF", zone}}, Resp_Ad_Campaigns, take_campaigns,
                       either_way);
}

// `on_fail` is called when no picture is ready, `on_not_watched` when the user closes early,
// `on_rewarded` after the ten seconds. Neither `none_may_come` nor the times left are asked here.
void _Admob_Rewarded(std::function<void()> on_fail, std::function<void()> on_rewarded,
                     std::function<void()> on_not_watched) {
    constexpr int seconds = 10;
    _Remove(banner_name);
    Campaign* next = next_campaign();
    if (!next) return on_fail();
    shown_at = _Timer();
    const Object veil = draw_popup(*next, block_touches);
    on_closed = std::move(on_not_watched);
    constexpr double chip = 48, chip_y = 188;  // between the title of the screen and the picture
    const Object round =
        engine::make_shape({veil, look::center, chip_y, chip, chip}, {.fill = look::ink, .radius = chip / 2});
    const Object counter = engine::make_label({round, chip / 2, chip / 2, chip, 32}, "",
                                              {.font = look::title, .color = look::white});
    watch(veil, counter, seconds, std::move(on_rewarded));
    show_others_first(next);
}

void _Try_to_Display_Banner() {
    // Being static, it is made on the first call only, so later banners add no second listener.
    static const AtStart goes_with_its_screen{[] { at_every_leave([] { _Remove(banner_name); }); }};
    _Remove(banner_name);
    Campaign* next = none_may_come() ? nullptr : next_campaign();
    if (!next) return;
    // As large as the turning pins of the disc game leave room for.
    constexpr double width = 70, height = 95, x = look::margin + width / 2, y = 84 + height / 2;
    // Half of 95 added to 84 puts the middle at 131.5, so the upper edge stands at 84.
    const Object banner = engine::make_picture({engine::overlay(), x, y, width, height}, "", 10);
    _Texture(banner, "$T_" + next->picture);
    register_object(banner_name, banner, every_screen);
    on_tap(banner, [instructions = next->instructions] { open_instruction(instructions); });
    show_others_first(next);
}

void Display_Ad_Campaign() {
    static const AtStart makes_room_for_messages{[] { at_every_message(make_room_for_message); }};
    constexpr double rest_ms = 120000;
    // After a popup at 30000 ms the next may come from 150000 ms on. A `shown_at` of 0 means none
    // yet, so the first doesn't wait.
    if (msgbox_is_open() || none_may_come() || (shown_at > 0 && _Timer() - shown_at < rest_ms)) return;
    renew_pictures();
    const auto next = std::find_if(campaigns.begin(), campaigns.end(), [](const Campaign& campaign) {
        return campaign.is_ready && campaign.times_left > 0;
    });
    if (next == campaigns.end()) return;
    shown_at = _Timer();
    // Only these popups use up TIMES; banners and those with a reward leave it alone.
    --next->times_left;
    show_popup(*next);
    std::rotate(next, next + 1, campaigns.end());  // the others come first now
}

}  // namespace app

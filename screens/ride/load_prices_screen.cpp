// On the way to the choice of a vehicle: gathers all that a price needs, side by side, and goes on with the
// last answer. Meanwhile the maps of that choice show already.
#include "app/platform/runtime.h"
#include "screens/maps/kept_places.h"
#include "screens/maps/place_maps.h"
#include "screens/ride/prices.h"
#include "screens/ride/ride.h"

namespace app::load_prices_screen {

static Object maps, img_back_to_select_target, img_wait_to_load_route;

static bool brings_order() { return ride.kind == Ride::Kind::store_delivery; }

static void img_back_to_select_target_ended_touch() { leave_prices(); }

static void create() {
    maps = create_both_places();
    img_back_to_select_target = map_back("back_to_select_target", img_back_to_select_target_ended_touch);
    img_wait_to_load_route =
        _Create_Animation(true, "wait_to_load_route", "Animations/Map_Loading_HD.png", look::center,
                          (places_bottom + look::height) / 2, 256, 256, 5, 4, 1499, 20);
}

// On a fast network all is there before anybody wonders: then nothing flashes up.
static void show_wait() {
    tell_long_wait(img_wait_to_load_route, [] { return true; });
    _Alpha(img_wait_to_load_route, 0);
    _Transition(img_wait_to_load_route, "wait_for_route", "fadeIn", {.time = 200, .delay = 400});
}

static void form7_Portrait_scene_beforeLoad() {
    _Visible(img_back_to_select_target, !brings_order());
    if (!brings_order()) {  // an order goes from its store to its customer, and has both places with it
        if (origin_was_chosen() || !ride.origin.has_position())
            ride.origin = ride_origin();  // else as he saw it
        ride.destination = kept_place(destination_file);
    }
    ride.metres = ride.seconds = 0;
    show_both_places(maps, ride.origin, ride.destination);
    show_wait();
}

static void form7_Portrait_scene_active() {
    if (!brings_order() && !origin_was_chosen() && !position_is_known())
        return _Msgbox("",
                       _Word("Your phone doesn't know yet where you are. Please choose the place where your "
                             "trip begins."),
                       leave_prices);
    ask_for_prices([] { _Goto(screens::choose_vehicle); }, leave_prices);
}

static const Screen screen{{.number = 7,
                            .create = create,
                            .before_load = form7_Portrait_scene_beforeLoad,
                            .active = form7_Portrait_scene_active,
                            .back = img_back_to_select_target_ended_touch,
                            .background = look::white}};

}  // namespace app::load_prices_screen

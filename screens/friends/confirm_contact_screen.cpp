// The last word before a trip is shared with somebody, or a store's order is handed to him.
#include "screens/friends/confirm_contact_screen.h"

#include "app/platform/runtime.h"
#include "confirm_contact_screen.sql.h"
#include "screens/friends/address_book.h"
#include "screens/ride/ride.h"
#include "screens/ride/trips.h"

namespace app {

// Handed over by confirm() and read by the screen, both when it is shown and when the button is
// tapped.
static Companion companion;
static const OfUser companion_of_user{companion};

// The companion has to be set before the screen changes, because before_load shows his name.
void confirm(const Companion& who) {
    companion = who;
    _Goto(screens::confirm_contact);
}

namespace confirm_contact_screen {

static Wait wait_for_server;

// ---- sharing. However often it is sent, the trip is shared once. It goes on after the user has left
// the screen, because he counts on being followed.

struct Share {
    double trip;
    Companion with;
    std::string id, code;  // without a code for an app user, who finds the trip in his list
};

// For a user of the app with id 7 the share's id is "7" each time, and the code stays empty. For a
// contact with id 7 random characters follow the "7", and a code is made that the message will
// carry.
static Share share_with(const Companion& with) {
    Share share{trip.id, with, _Str(with.id), ""};
    if (with.uses_app) return share;
    share.id += _RandomCod();
    share.code = "EE" + _RandomCod() + _Random_Digits(2) + _RandomCod();
    return share;
}

// Where sharing ends, whether it worked or the trip was over: first the change of screen, then the
// message.
static void tell(const std::string& message) {
    _Goto(screens::trip);
    _Flying_Box(anywhere, message);
}

// Nothing waits for the outcome of this message, unlike in send_code: the trip is in his list
// already, and the message just tells him so.
static void Share_Ride_Completed(const Share& share) {
    _Send_Whatsapp(_W_New_Ride_Shared_App, share.with.phone, _W_New_Ride_Shared_App_T, share.with.name);
    tell(_Word("Ride Shared Successfully using the App"));
    _Msgbox(anywhere, "",
            _Word("Your route has been shared succesfully. Ask your emergency contact to open the App and "
                  "locate Profile - Routes and Panic Alerts"));
}

// Without the message nobody knows the code: it is shared when that has gone out.
static void send_code(const Share& share) {
    // Static, because the answer arrives after this function has returned. The lambda copies
    // `share` but reaches the response itself.
    static Response Resp_Whatsapp_Sharing_Route{"Resp_Whatsapp_Sharing_Route"};
    wait_for_server(true);
    const auto Share_Ride_Completed2 = [share] {
        if (Resp_Whatsapp_Sharing_Route.failed()) {
            wait_for_server(false);
            // The repeat sends the same share again and not a new one: its code is the one that
            // the server was given in send().
            return network_error(anywhere, [share] { send_code(share); });
        }
        _PreLoaded_Play(bip);
        tell(_Word("Ride Shared Successfully"));
    };
    _Send_Whatsapp(_W_New_Ride_Shared_Url, full_number(share.with.phone), _W_New_Ride_Shared_Url_T, "",
                   "Por seguridad", _User_Full_Name, "", share.code, Resp_Whatsapp_Sharing_Route,
                   Share_Ride_Completed2);
}

static void send(const Share& share) {
    static Response Resp_Ride_Shared_Successfully{"Resp_Ride_Shared_Successfully"};
    const auto Ride_Shared_Successfully = [share] {
        // An answer without a row means that there is no running trip to share, so nobody gets a
        // message.
        if (Resp_Ride_Shared_Successfully.none()) return tell(_Word("This ride has ended."));
        // The server has the share by now, so a code that goes out from here belongs to a trip it
        // knows.
        share.with.uses_app ? Share_Ride_Completed(share) : send_code(share);
    };
    wait_for_server(true);
    _DB_Retrieve_Light(_Server_URL, sql::share_trip,
                       {{"JID", share.trip}, {"UID", UserID}, {"id", share.id}, {"EShortCode", share.code}},
                       Resp_Ride_Shared_Successfully, Ride_Shared_Successfully);
}

// ---- the screen

static void hand_over_order() {
    ride.own_driver = companion.id;
    ride.own_driver_name = companion.contact_name;
    _Goto(screens::load_prices);
}

static void button_confirm_share_onRelease() {
    if (_Delivery_Contacts) return hand_over_order();
    // The random parts are drawn once for each tap, before the first request, so that what is
    // repeated further on carries the same id and code.
    send(share_with(companion));
}

// A delivery goes back to the choice of a contact, a shared ride to the trip itself.
static void button_cancel_confirmation_onRelease() {
    _Goto(_Delivery_Contacts ? screens::choose_contact : screens::trip);
}

static void create() {
    band_title("");
    page_intro("share_prompt", 48, "");
    text("share_full_name", look::center, 184, look::inner_width, 64, "", look::title, look::brand,
         engine::Align::center);
    const Object button_confirm_share = button("confirm_share", 280, "", button_confirm_share_onRelease);
    button("cancel_confirmation", 344, _Word("Cancel"), button_cancel_confirmation_onRelease,
           ButtonRole::plain);
    picture("secure_ride2", look::center, 680, 320, 150, "Backgrounds/Secure_Ride.png");
    wait_for_server = {button_confirm_share, band_wait("wait_for_confirmation")};
}

static void form46_Portrait_scene_beforeLoad() {
    Display_Ad_Campaign();
    const bool delivers = _Delivery_Contacts;
    _Create_Floating_Tabbar(0);
    // After a successful share the wait is still on, since tell() just leaves the screen. Without
    // this line the next visit would find the button locked.
    wait_for_server(false);
    _Text("label_share_full_name", companion.name);
    _Text("label_page_title", delivers ? _Word("Deliver Order") : _Word("Share Ride"));
    _Text("label_share_prompt", delivers ? _Word("You are about to deliver the order with:")
                                         : _Word("You are about to share your Ride with:"));
    _Text("button_confirm_share", delivers ? _Word("Confirm Delivery") : _Word("Confirm Share"));
}

static const Screen screen{{.number = 46,
                            .create = create,
                            .before_load = form46_Portrait_scene_beforeLoad,
                            .back = button_cancel_confirmation_onRelease}};

}  // namespace confirm_contact_screen
}  // namespace app

// Gift codes: puts what a code is worth into the wallet.
#include <cctype>

#include "app/platform/runtime.h"
#include "gift_code_screen.sql.h"
#include "screens/wallet/payments.h"

namespace app::gift_code_screen {

static Response Resp_Pin_Data{"Resp_Pin_Data"};

static Object textfield_pin_gift_code, button_add_pin;
static Wait wait_for_server;

static void img_back_to_wallet_from_pin_ended_touch() { _Goto(screens::wallet); }

static void stop_with(const std::string& text) {
    wait_for_server(false);
    _Msgbox("", text);
}

// Ends the wait first, however the payment ended. An end that wasn't asked for or that brings its
// own reason is told as it is, and a bare refusal gets the text below. What remains is told with
// the way back to the wallet as its next step.
static void Gift_Card_Consumed_Completed(const PaymentEnd& end) {
    wait_for_server(false);
    if (!end.was_asked || end.has_reason) return tell_payment(end);
    if (end.how == PaymentEnd::How::refused)
        return tell_payment(
            {.how = PaymentEnd::How::refused,
             .text = _Word("There was a problem trying to add the amount from this card to your account. "
                           "Please try again or contact us.")});
    tell_payment(end, img_back_to_wallet_from_pin_ended_touch);
}

// In capital letters and without blanks, however it was typed or pasted.
static std::string as_usually_written(std::string code) {
    code = _Ucase(code);
    // The letter is taken as unsigned char because std::isspace is undefined for negative values,
    // which a plain char may have outside ASCII. " ab 12c" ends as "AB12C".
    std::erase_if(code, [](unsigned char letter) { return std::isspace(letter); });
    return code;
}
// Both can_begin_payment() and pay() get this text, one from what was typed and one from the
// server's PIN. Written the usual way, "ab 12" and "AB12" both give "gift code AB12".
static std::string gift_code(const std::string& typed) { return "gift code " + as_usually_written(typed); }

static void Pin_Data_Received() {
    if (Resp_Pin_Data.failed()) {
        wait_for_server(false);
        return network_error();
    }
    if (Resp_Pin_Data.none())
        return stop_with(_Word("This Pin does not exist, is expired or has already been consumed."));
    // A row can also carry a pause instead of a code to redeem, so this is looked at before pay().
    const double pause = _Val(Resp_Pin_Data["PAUSE_MINUTES"]);
    if (pause > 0)
        return stop_with(
            _Word("Too many wrong codes. Please try again in {minutes} min.", {{"minutes", _Str(pause)}}));
    // The wait stays on from here until Gift_Card_Consumed_Completed() ends it.
    pay({.booking = sql::redeem_gift_card,
         .values = {{"GeoF", _Current_UserPay_Geofence}, {"uid", UserID}, {"pin", Resp_Pin_Data["PIN"]}},
         .about = gift_code(Resp_Pin_Data["PIN"])},
        unless_left(Gift_Card_Consumed_Completed));
}

static void button_add_funds22_onRelease() {
    const std::string typed = _Get_Text(textfield_pin_gift_code), usual = as_usually_written(typed);
    // Blanks alone are an empty entry too, since `usual` has lost them.
    if (usual.empty()) return _Msgbox("", _Word("Enter Pin - Code"));
    // Asked before the wait begins, so that a refusal leaves the screen without a wait that
    // nothing would end.
    if (!can_begin_payment(gift_code(typed))) return;
    wait_for_server(true);
    _DB_Retrieve_Light(_Server_URL, sql::gift_card, {{"pin", typed}, {"usual", usual}, {"uid", UserID}},
                       Resp_Pin_Data, unless_left(Pin_Data_Received), either_way);
}

static void create() {
    band_head("back_to_wallet_from_pin", _Word("Add PIN - Gift Code"));
    textfield_pin_gift_code = captioned_entry("pin_gift_code", 156, _Word("PIN - Gift Code"),
                                              engine::Typing::any, _Word("Enter Pin - Code"));
    button_add_pin = button("add_funds22", 224, _Word("Add"), button_add_funds22_onRelease);
    // Takes the button as it is now, so it has to be made before.
    wait_for_server = {button_add_pin, band_wait("wait_for_pin_process")};
}

static void form74_Portrait_scene_beforeLoad() {
    use_settings_of_wallet();
    wait_for_server(false);
}

static const Screen screen{{.number = 74,
                            .create = create,
                            .before_load = form74_Portrait_scene_beforeLoad,
                            .active = [] { _Focus_Keyboard(textfield_pin_gift_code); },
                            .back = img_back_to_wallet_from_pin_ended_touch}};

}  // namespace app::gift_code_screen

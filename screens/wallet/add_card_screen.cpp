// Adding a card, with a test charge that proves later whose it is (card_proof.h). Its number and CVC are in
// the fields and in the request to the gateway, nowhere else.
#include "add_card_screen.sql.h"
#include "app/platform/gateway.h"
#include "app/platform/runtime.h"
#include "app/values/at_start.h"
#include "app/values/build_settings.h"
#include "app/values/json.h"
#include "engine/letters.h"
#include "screens/wallet/card_proof.h"
#include "screens/wallet/cards.h"
#include "screens/wallet/payments.h"

namespace app::add_card_screen {

static Response Resp_Card_Created{"Resp_Card_Created"}, Resp_Get_Email{"Resp_Get_Email"};

static Object img_generic_card, label_number_hidden, label_name_on_card, label_date_on_card,
    label_cvc_on_card;
static Object textfield_card_number, textfield_cvc, textfield_holder_name, textfield_year, textfield_month;
static Object button_save_card;
static Wait wait_for_server;
static bool is_adding() { return !button_save_card.is_enabled(); }

// ---- captions: that of a wrong field blinks until the field is changed

struct Caption {
    std::string name, tag;
    void mark(bool is_wrong) const {
        const engine::Color color = is_wrong ? look::danger : look::muted;
        _Transition_Cancel(tag);
        _Alpha(name, 1);
        _Text_Color_RGB_Alpha(name, color.r, color.g, color.b, color.a);
        if (is_wrong) _Transition(name, tag, "blink");
    }
};
static const Caption year_caption{"label_add_card_date", "bad_year"},
    month_caption{"label_add_card_date2", "bad_month"}, cvc_caption{"label_add_card_cvc", "bad_cvc"},
    number_caption{"label_add_card_number", "bad_number"},
    holder_caption{"label_add_card_full_name", "bad_name"};

static void mark_nothing() {
    for (const Caption* caption :
         {&year_caption, &month_caption, &cvc_caption, &number_caption, &holder_caption})
        caption->mark(false);
}

// ---- typing, mirrored by the picture of a card

struct Brand {
    std::string first_digits, code, name, picture;
    double digits = 16;
};
static const Brand& brand_of(const std::string& number) {
    static const Brand brands[] = {{"4", "1", "Visa", "Businesses/visa_card.png"},
                                   {"5", "2", "MasterCard", "Businesses/master_card.png"},
                                   {"6", "4", "Discover", "Businesses/discover_card.png"},
                                   {"34", "3", "Amex", "Businesses/amex_card.png", 15},
                                   {"37", "3", "Amex", "Businesses/amex_card.png", 15}};
    static const Brand unknown{"", "", "", "Businesses/generic_card.png"};
    for (const Brand& brand : brands)
        if (number.starts_with(brand.first_digits)) return brand;
    return unknown;
}

static std::string digits_of(const std::string& typed) {
    std::string digits;
    for (const char sign : typed)
        if (sign >= '0' && sign <= '9') digits += sign;
    return digits;
}

// A number may be pasted with its blanks, and be too long.
static std::string keep(const Object& field, const std::string& allowed) {
    if (_Get_Text(field).text() != allowed) _Text(field, allowed);
    return allowed;
}

static std::string keep_digits(const Object& field, double most) {
    return keep(field, _Left(digits_of(_Get_Text(field)), most));
}

static void textfield_card_number_editing() {
    number_caption.mark(false);
    const Brand& brand = brand_of(digits_of(_Get_Text(textfield_card_number)));
    const std::string last = _Mid(keep_digits(textfield_card_number, brand.digits), brand.digits - 3, 4);
    _Text(label_number_hidden, last.empty() ? "____" : last);
    _Texture(img_generic_card, brand.picture);
}

static void show_date() {
    const std::string month = keep_digits(textfield_month, 2), year = keep_digits(textfield_year, 2);
    _Text(label_date_on_card, month.empty() && year.empty() ? "" : month + "/" + year);
}

static void textfield_year_editing() {
    year_caption.mark(false);
    show_date();
}

static void textfield_month_editing() {
    month_caption.mark(false);
    show_date();
}

static void textfield_cvc_editing() {
    cvc_caption.mark(false);
    _Text(label_cvc_on_card, keep_digits(textfield_cvc, 4));
}

// A name must not hold the signs that separate the fields of a stored card.
static void textfield_holder_name_editing() {
    holder_caption.mark(false);
    std::string name = _Get_Text(textfield_holder_name);
    for (const char* sign : {"[", "]", "|"}) name = replace_plain(name, sign, "");
    _Text(label_name_on_card, engine::in_capitals(keep(textfield_holder_name, name)));
}

static void forget_what_was_typed() {
    for (const Object* field :
         {&textfield_card_number, &textfield_cvc, &textfield_holder_name, &textfield_year, &textfield_month})
        _Text(*field, "");
}

// ---- the checks

// All of it is looked at, so that every wrong field shows at once.
static bool is_well_filled(const Card& card, const std::string& number, const std::string& cvc) {
    const std::pair<const Caption&, bool> checks[] = {
        {year_caption, _Len(card.year) < 2 || _Val(card.year) < 22},
        {month_caption, _Len(card.month) < 2 || _Val(card.month) < 1 || _Val(card.month) > 12},
        {cvc_caption, _Len(cvc) < 3},
        {number_caption, _Len(number) < 15 || card.brand.empty()},
        {holder_caption, _Len(card.holder) <= 1}};
    bool is_well = true;
    for (const auto& [caption, is_wrong] : checks) {
        caption.mark(is_wrong);
        is_well &= !is_wrong;
    }
    return is_well;
}

// ---- leaving

static void img_back_to_credit_cards_ended_touch() {
    if (is_adding())
        return _Flying_Box(
            _Word("Please wait, we are currently completing adding the credit card to the "
                  "system, please try again in a few seconds."));
    forget_what_was_typed();
    mark_nothing();
    _Goto(screens::wallet);
}

// The news of a card may come when its user is somewhere else, or fills in another one; the wallet then lists
// it anew.
static Attempt adding;
static void Mensaje_Leido() {
    if (adding.goes_on()) return img_back_to_credit_cards_ended_touch();
    if (_a == screens::wallet) _Goto(screens::wallet);
}

// ---- adding. The gateway names a card once it has charged it for its test, and the phone keeps all else of
// it before that: whatever is lost or ends then, the card joins the list, once.

// What was asked for last, until it is stored. When an answer was lost, the server is asked whether the card
// was charged, and only then can it be charged again: with the same charge, so that a gateway that knows it
// makes it once.
struct Asked {
    std::string method, number;  // of the request
    double test_charge = 0;
    DueId kept = 0;
    bool is_unknown = false;  // nobody has told yet whether it was charged
};
static Asked asked;
static const OfUser asked_of_user{asked};

static void tell_failure(const std::string& more = "") {
    _Msgbox(_Word("Creation of Card Failed"),
            _Word("The card could not be created. Try again. If the error persists, contact us to help you "
                  "with this operation.") +
                more);
}

static void creation_failed() {
    adding.end();
    wait_for_server(false);
    tell_failure();
}

static void creation_unanswered() {
    wait_for_server(false);
    tell_failure("\n\n" + _Word("Our server didn't answer. If this card was charged already, it isn't "
                                "charged again when you try again."));
}

// What is added where cards are charged is a real one, also of a user at whose home they aren't.
static bool is_demo_card() { return _Payments_Demo && setting_of(work_zone(), "PAYMENTS_DEMO") != "F"; }

static void tell_how_to_validate(bool is_demo) {
    const std::string text =
        is_demo ? _Word(
                      "To verify ownership of this credit card, we sent you an email with a validation "
                      "code. Check your email, get the validation code and return to 'Payment Methods' to "
                      "confirm.")
                : _Word(
                      "To verify ownership of this credit card, we charged you a small amount. Go to your "
                      "online bank, check the exact amount and return to 'Payment Methods' to confirm.");
    _Msgbox(is_demo ? _Word("Payments in DEMO MODE") : _Word("Credit Card Validation"),
            replace_plain(text, "&quot;", "'"), Mensaje_Leido);
}

static void tell_it_is_late() {
    _Msgbox(_Word("Card on its Way"),
            _Word("Your card is kept on this phone. It joins your payment methods as soon as our server has "
                  "it."),
            Mensaje_Leido);
}

// Of both requests that are kept.
static Parameters request(const std::string& record, double user, const std::string& number,
                          const Parameters& more = {}) {
    Parameters values{{"new_card", enciphered_card(record)}, {"uid", user}, {"rid", number}};
    values.insert(values.end(), more.begin(), more.end());
    return values;
}
static std::string record_in(const DueState& state) {
    return _dDen(state["new_card"], build::card_keys.first, build::card_keys.second);
}
static double owner_in(const DueState& state) { return state["uid"].number(); }
static std::string number_in(const DueState& state) { return state["rid"]; }

// Another phone of the user may have validated or removed it before this answer came.
static void New_Card_Added_to_User(const DueState& state) {
    if (owner_in(state) != UserID) return;  // he finds it in the list when he signs in again
    if (state.how == DueState::How::refused_again) return;
    const bool is_awaited = number_in(state) == asked.number;
    if (state.response.found()) take_cards(state.response["CCS"]);
    if (is_awaited && state.is_done()) asked = {};
    if (is_awaited && adding.goes_on()) {
        wait_for_server(false);
        forget_what_was_typed();
    }
    if (!state.is_done()) return tell_it_is_late();
    // A card is stored twice if its user left before the gateway answered: by that answer, and by what the
    // phone kept. It is told once.
    static std::string last_told;  // stays: the number of a request, which no other has
    if (std::exchange(last_told, number_in(state)) == number_in(state)) return;
    for (const Card& card : saved_cards())
        if (card.record == record_in(state)) return tell_how_to_validate(card.token == demo_card);
    if (is_awaited) Mensaje_Leido();
}
static const AtStart hears_of_cards{[] { on_due_state("card", New_Card_Added_to_User); }};

static void store_card(double user, const std::string& record, const std::string& number) {
    send_until_answered(nobody, sql::add_card, request(record, user, number), "card");
}

// The gateway's answer was lost, or the app has ended before it came.
static void Charged_Card_Found(const DueState& state) {
    const bool is_awaited = owner_in(state) == UserID && number_in(state) == asked.number;
    if (is_awaited) asked.is_unknown = !state.is_done();
    if (state.response.found())
        return store_card(owner_in(state), with_token(record_in(state), state.response["CARD_TOKEN"]),
                          number_in(state));
    const bool is_waiting = is_awaited && is_adding() && _a == screens::add_card;
    if (is_waiting) state.is_done() ? creation_failed() : creation_unanswered();
}
static const AtStart hears_of_charges{[] { on_due_state("charged card", Charged_Card_Found); }};

static void Card_Creation_Completed(const Asked& card, const std::string& record) {
    if (Resp_Card_Created.failed()) return send_due(card.kept);
    const std::string token = _Json_to_Array(Resp_Card_Created)["id"];
    const bool is_refused = _Instr(1, Resp_Card_Created, "failed") || token.empty();
    is_refused ? creation_failed() : store_card(UserID, with_token(record, token), card.number);
    forget_due(card.kept);
}

static void Email_Sent_Credit_Card(const Asked& card) {
    if (!Resp_Get_Email.failed()) return send_due(card.kept);
    forget_due(card.kept);
    creation_unanswered();
}

// On a full phone nothing is charged, because the request couldn't be kept.
static bool keep(const Statement& statement, const Parameters& values, const std::string& kind) {
    const DueId kept = keep_due(nobody, statement, values, kind);
    if (kept) {
        forget_due(std::exchange(asked.kept, kept));
        return true;
    }
    wait_for_server(false);
    _Msgbox(_Word("Creation of Card Failed"),
            _Word("Your phone's storage is full. Nothing has been charged: please free some space and try "
                  "again."));
    return false;
}

static void send_code(const std::string& record) {
    if (!keep(sql::add_card, request(record, UserID, asked.number), "card")) return;
    _Send_Email("Demo Credit Card Validation", _User_Email, {{"CODE", _Str(asked.test_charge)}},
                Resp_Get_Email, [card = asked] { Email_Sent_Credit_Card(card); });
}

static void charge(const Card& card, const std::string& record) {
    const std::string amount = _Str(asked.test_charge), number = _Get_Text(textfield_card_number),
                      cvc = _Get_Text(textfield_cvc);
    const Parameters kept =
        request(record, UserID, asked.number, {{"last4", card.last4}, {"amount", amount}});
    if (!keep(sql::charged_card, kept, "charged card")) return;
    signed_request("/Create_Card_Token",
                   {_ZelPay_Merchant_Id, _User_ZelPay_Customer_Token, "Rider", _Str(UserID), number,
                    card.month, "20" + card.year, cvc, card.holder, amount, _Currency_Test_Charge},
                   Resp_Card_Created, [card = asked, record] { Card_Creation_Completed(card, record); });
}

// The answer for the last card may have been lost: if it was charged, it joins the list all the same.
static void leave_last_card() { send_due(asked.kept); }

static void button_save_card_onRelease() {
    if (cards_are_blocked() || !can_begin_payment("")) return;
    const std::string number = _Get_Text(textfield_card_number);
    const Brand& brand = brand_of(number);
    const Card card{brand.name, engine::in_capitals(_Trim(_Get_Text(textfield_holder_name))),
                    _Right(number, 4), _Get_Text(textfield_year), _Get_Text(textfield_month)};
    if (!is_well_filled(card, number, _Get_Text(textfield_cvc))) return;
    for (const Card& saved : saved_cards())
        if (saved.is_same_as(card))
            return _Msgbox(_Word("Card duplicated"),
                           _Word("This card is already registered in your account, if you want to add it "
                                 "again, please delete it first and then try again."));
    adding.begin();
    if (asked.method == card.method() && asked.is_unknown) {
        deliver_what_is_due();
        return creation_unanswered();
    }
    wait_for_server(true);
    if (asked.method != card.method()) {
        leave_last_card();
        asked = {card.method(), new_order_number(), new_test_charge()};
    }
    const bool is_demo = is_demo_card();
    const std::string record = card_record({.brand = brand.code,
                                            .holder = card.holder,
                                            .number = card.last4,
                                            .year = card.year,
                                            .month = card.month,
                                            .test_charge = asked.test_charge,
                                            .token = is_demo ? demo_card : ""});
    is_demo ? send_code(record) : charge(card, record);
}

// ---- the screen

constexpr double card_width = 400, card_height = 252, card_top = 156;

static Object on_card(const std::string& name, double x, double y, double width, const engine::Font& font,
                      const engine::Color& color = look::white, engine::Align align = engine::Align::left) {
    return text(name, look::center - card_width / 2 + x, card_top + y, width, 32, "", font, color, align);
}

static void create_card_picture() {
    const Inside layer(fixed_layer());
    const double y = card_top + card_height / 2;
    card("card_shadow", look::center, y, card_width - 2, card_height - 2);
    img_generic_card = picture("generic_card", look::center, y, card_width, card_height,
                               "Businesses/generic_card.png", {}, look::card_radius);
    label_number_hidden = on_card("number_hidden", 256, 150, 120, look::title);
    _Text(label_number_hidden, "____");
    label_name_on_card = on_card("name_on_card", 28, 209, 190, look::strong);
    label_date_on_card = on_card("date_on_card", 226, 209, 80, look::strong);
    label_cvc_on_card = on_card("cvc_on_card", 343, 209, 54, look::strong, look::ink, engine::Align::center);
}

// A field with its caption under it.
static Object captioned_entry(const std::string& name, double left, double width, double y,
                              engine::Typing typing, std::function<void()> on_edit,
                              const std::string& caption_name, const std::string& caption) {
    text(caption_name, left + 2, y + 40, width - 4, 20, caption, look::caption, look::muted);
    return entry(name, left + width / 2, y, width, typing, std::move(on_edit));
}

static void create() {
    band_head("back_to_credit_cards", _Word("Add Card"));
    page_intro("add_card_title2", 24, _Word("Add your credit card details"));
    create_card_picture();

    using engine::Typing;
    constexpr double left = look::margin, gap = 16, cvc_width = 120, half = (look::inner_width - gap) / 2;
    constexpr double number_width = look::inner_width - gap - cvc_width;
    textfield_card_number =
        captioned_entry("card_number", left, number_width, 456, Typing::number, textfield_card_number_editing,
                        "add_card_number", _Word("Card Number (no spaces)"));
    textfield_cvc = captioned_entry("cvc", left + number_width + gap, cvc_width, 456, Typing::number,
                                    textfield_cvc_editing, "add_card_cvc", _Word("CVC"));
    textfield_holder_name =
        captioned_entry("holder_name", left, look::inner_width, 548, Typing::no_emoji,
                        textfield_holder_name_editing, "add_card_full_name", _Word("Card Holder Name"));
    textfield_year = captioned_entry("year", left, half, 640, Typing::number, textfield_year_editing,
                                     "add_card_date", _Word("Expiration Year (##)"));
    textfield_month =
        captioned_entry("month", left + half + gap, half, 640, Typing::number, textfield_month_editing,
                        "add_card_date2", _Word("Expiration Month (##)"));

    button_save_card = button("save_card", 744, _Word("Add Card"), button_save_card_onRelease);
    wait_for_server = {button_save_card, band_wait("wait_hour_glass2")};
}

static void form21_Portrait_scene_beforeLoad() {
    use_settings_of_wallet();
    _default_keyboard_slide_dy_(80);
    wait_for_server(false);
    forget_what_was_typed();
    mark_nothing();
}

static const Screen screen{{.number = 21,
                            .create = create,
                            .before_load = form21_Portrait_scene_beforeLoad,
                            .back = img_back_to_credit_cards_ended_touch,
                            .leave = leave_last_card}};

}  // namespace app::add_card_screen

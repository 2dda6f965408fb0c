// Adding a card, with a test charge that proves later whose it is (card_proof.h). Its number and CVC are in
// the fields and in the request to the gateway, nowhere else.
#include "add_card_screen.sql.h"
#include "app/platform/gateway.h"
#include "app/platform/runtime.h"
#include "app/values/build_settings.h"
#include "app/values/json.h"
#include "engine/letters.h"
#include "screens/wallet/card_proof.h"
#include "screens/wallet/cards.h"

namespace app::add_card_screen {

static Response Resp_Card_Created{"Resp_Card_Created", answers::json}, Resp_Get_Email{"Resp_Get_Email"};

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

// What separates the fields of a stored card belongs to no name.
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

// The news of a card may come when its user is somewhere else; the wallet then lists it anew.
static void Mensaje_Leido(const MsgboxEvent&) {
    if (_a == screens::add_card) return img_back_to_credit_cards_ended_touch();
    if (_a == screens::wallet) _Goto(screens::wallet);
}

// ---- adding

// The test charge of the card that was asked for last, until that is stored. When an answer was lost, the
// same card is asked for again with the same charge: the gateway knows it then, and makes it once.
static std::string asked_for;
static double test_charge = 0;
static std::string being_stored;  // its enciphered record

static void tell_failure(const std::string& more = "") {
    _Msgbox(_Word("Creation of Card Failed"),
            _Word("The card could not be created. Try again. If the error persists, contact us to help you "
                  "with this operation.") +
                more);
}

static void creation_failed() {
    wait_for_server(false);
    tell_failure();
}

static void creation_unanswered() {
    wait_for_server(false);
    tell_failure("\n\n" + _Word("Our server didn't answer. If this card was charged already, it isn't "
                                "charged again when you try again."));
}

static void store_card(NewCard card, const std::string& token) {
    card.token = token;
    being_stored = enciphered_card(card_record(card));
    send_until_answered(UserID, sql::add_card, {{"new_card", being_stored}, {"uid", UserID}}, "card");
}

static void tell_how_to_validate() {
    const bool is_demo = _Payments_Demo == "T";
    const std::string text =
        is_demo ? _Word(
                      "To verify ownership of this credit card, we sent you an email with a validation "
                      "code. Check your email, get the validation code and return to 'Payment Methods' to "
                      "confirm.")
                : _Word(
                      "To verify ownership of this credit card, we charged you a small amount. Go to your "
                      "online bank, check the exact amount and return to 'Payment Methods' to confirm.");
    _Msgbox(is_demo ? _Word("Payments in DEMO MODE") : _Word("Credit Card Validation"),
            replace_plain(text, "&quot;", "'"), _Word("OK"), "", "", Mensaje_Leido);
}

static void tell_it_is_late() {
    _Msgbox(_Word("Card on its Way"),
            _Word("There is no connection right now. Your card is kept on this phone and joins your payment "
                  "methods as soon as our server can be reached."),
            _Word("OK"), "", "", Mensaje_Leido);
}

// A card joins the list only now: one that was validated before would be stored a second time.
static void add_to_list(const std::string& enciphered) {
    const std::string record = _dDen(enciphered, build::card_keys.first, build::card_keys.second);
    if (!_Instr(1, _User_CCs, record)) _User_CCs += record;
}

static void New_Card_Added_to_User(const DueNews& news) {
    if (news.user != UserID) return;  // who signs in again finds it in the list
    const std::string enciphered = news.parameters.front().second;
    const bool is_stored = news.is_answered && news.response.done();
    const bool is_refused = news.is_answered && !is_stored;
    if (is_stored) add_to_list(enciphered);
    if (enciphered == being_stored) {
        wait_for_server(false);
        if (is_stored) asked_for = "";
        if (!is_refused) forget_what_was_typed();
    }
    if (is_refused) return tell_failure();
    is_stored ? tell_how_to_validate() : tell_it_is_late();
}
static const bool hears_of_cards = (on_due_news("card", New_Card_Added_to_User), true);

static void Card_Creation_Completed(const NewCard& card) {
    if (Resp_Card_Created.failed()) return creation_unanswered();
    const std::string token = _Json_to_Array(Resp_Card_Created)["id"];
    if (_Instr(1, Resp_Card_Created, "failed") || token.empty()) return creation_failed();
    store_card(card, token);
}

static void Email_Sent_Credit_Card(const NewCard& card) {
    Resp_Get_Email.failed() ? creation_unanswered() : store_card(card, "TEST");
}

static void button_save_card_onRelease() {
    if (cards_are_blocked()) return;
    const std::string number = _Get_Text(textfield_card_number), cvc = _Get_Text(textfield_cvc);
    const Brand& brand = brand_of(number);
    const Card card{brand.name, engine::in_capitals(_Trim(_Get_Text(textfield_holder_name))),
                    _Right(number, 4), _Get_Text(textfield_year), _Get_Text(textfield_month)};
    if (!is_well_filled(card, number, cvc)) return;
    for (const Card& saved : saved_cards())
        if (saved.is_same_as(card))
            return _Msgbox(_Word("Card duplicated"),
                           _Word("This card is already registered in your account, if you want to add it "
                                 "again, please delete it first and then try again."));
    wait_for_server(true);
    if (asked_for != card.method()) test_charge = new_test_charge();
    asked_for = card.method();
    const NewCard new_card{.brand = brand.code,
                           .holder = card.holder,
                           .number = card.last4,
                           .year = card.year,
                           .month = card.month,
                           .test_charge = test_charge};
    const std::string amount = _Str(test_charge);
    if (_Payments_Demo == "T")
        return _Send_Email("Demo Credit Card Validation", _User_Email, {{"CODE", amount}}, Resp_Get_Email,
                           [new_card] { Email_Sent_Credit_Card(new_card); });
    signed_request("/Create_Card_Token",
                   {_ZelPay_Merchant_Id, _User_ZelPay_Customer_Token, "Rider", _Str(UserID), number,
                    card.month, "20" + card.year, cvc, card.holder, amount, _Currency_Test_Charge},
                   Resp_Card_Created, [new_card] { Card_Creation_Completed(new_card); });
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
    text("add_card_title2", look::center, 126, look::inner_width, 24, _Word("Add your credit card details"),
         look::body, look::muted, engine::Align::center);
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
    _default_keyboard_slide_dy_(80);
    wait_for_server(false);
    forget_what_was_typed();
    mark_nothing();
}

static const Screen screen{{.number = 21,
                            .create = create,
                            .before_load = form21_Portrait_scene_beforeLoad,
                            .back = img_back_to_credit_cards_ended_touch}};

}  // namespace app::add_card_screen

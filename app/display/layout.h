#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "app/display/look.h"
#include "app/display/objects.h"

// The parts that most screens are made of, each in the app's look whatever the style defaults are. They are
// registered as the creators do; `y` is the centre, and what has no width runs from margin to margin.
namespace app {

// A layer over all that a screen or the overlay has, up to the edges of any window. It ends the typing.
Object cover(Object display, const engine::Color& color);
// The dark band behind the head of a screen, up to the edges of any window.
Object header_band(const std::string& name);
// The head of a titled page: on the dark band its title, and at its left the control that leads back,
// registered as "img_" and the name. It does what the screen's `back` does, unless it is told otherwise.
// There is room for `band_wait` at its right.
Object band_head(const std::string& name, const std::string& title, TouchHandler on_back = {});
// The same without the band, only for home's rooms, chats, maps and pictures.
Object light_head(const std::string& name, const std::string& title, TouchHandler on_back = {});
// Below a dark band the first card, heading or line begins at `page_top`; only what reaches the band, such as
// a map, stands higher. A light head has its own.
constexpr double page_top = look::header_height + 16, light_page_top = 104;
// The text that a page begins with: its first line is at `page_top`, however many there are.
Object page_intro(const std::string& name, double height, const std::string& text,
                  const engine::Font& font = look::body, const engine::Color& color = look::muted);
// The same for a screen that is left by the tab bar or its own buttons.
Object band_title(const std::string& title);
// The control alone, for a band that tells more than a title; that begins at `beside_back`.
Object band_back(const std::string& name, TouchHandler on_back = {});
constexpr double beside_back = look::margin + 64;
Object title(const std::string& name, double y, const std::string& text);
Object heading(const std::string& name, double y, const std::string& text);
// A paragraph of the height it may take; a longer one is set smaller.
Object paragraph(const std::string& name, double y, double height, const std::string& text,
                 const engine::Color& color = look::muted);
// Any text: `x` is its left edge, centre or right edge, as it is aligned.
Object text(const std::string& name, double x, double y, double width, double height, const std::string& text,
            const engine::Font& font, const engine::Color& color, engine::Align align = engine::Align::left);
Object link(const std::string& name, double y, const std::string& text, TouchHandler on_tap);

// `form_end` is outlined, and ends one of several forms on a screen: Enter in its last field presses it.
enum class ButtonRole { filled, outlined, tinted, plain, form_end };
engine::ButtonLook button_look(ButtonRole role);
Object button(const std::string& name, double y, const std::string& caption, std::function<void()> on_release,
              ButtonRole role = ButtonRole::filled);
Object button(const std::string& name, double x, double y, double width, const std::string& caption,
              std::function<void()> on_release, ButtonRole role = ButtonRole::filled);
// For forms and lists that are worked with the keys alone: Tab leads to this control, too, and Enter presses
// it.
Object reached_by_keys(const Object& control);
// The round control with a cross, at the top, that leaves a screen. It reads "X".
Object close_button(const std::string& name, std::function<void()> on_release);

// A field for one line of text; `hint` shows while it is empty. A secret one leaves room for an icon at its
// right, because nothing may lie over an input field.
Object entry(const std::string& name, double y, const std::string& hint,
             engine::Typing = engine::Typing::any);
// One that shares its line with others. `on_edit` runs at each change of what is typed.
Object entry(const std::string& name, double x, double y, double width, engine::Typing,
             std::function<void()> on_edit = {});
Object secret_entry(const std::string& name, double y, const std::string& hint);
// The small text above a field at `y`, which tells what it holds also while it is filled.
Object entry_caption(const std::string& name, double y, const std::string& caption);
// Both; the hint is the caption, too, unless there is more to tell.
Object captioned_entry(const std::string& name, double y, const std::string& caption,
                       engine::Typing = engine::Typing::any, const std::string& hint = "");
engine::InputLook entry_look();
constexpr double entry_icon_x = look::width - look::margin - look::touch_size / 2;

Object card(const std::string& name, double x, double y, double width, double height,
            TouchHandler on_tap = {});
// One from margin to margin, as high as what comes onto it: that is drawn first, then the card is placed.
Object open_card(const std::string& name);
double place_card(const Object& card, double top, double height);  // answers where it ends
// One of a few choices beside each other; the chosen one is filled. Draw it again when that changes.
Object chip(const std::string& name, double x, double y, double width, const std::string& caption,
            bool is_chosen, TouchHandler on_tap);
// Whether the row that holds it is the chosen one of its list: a tick, or an empty circle.
Object choice_mark(const std::string& name, double x, double y, bool is_chosen);
Object picture(const std::string& name, double x, double y, double width, double height,
               const std::string& image, TouchHandler on_tap = {}, double radius = 0);
// An icon that is touched: the area around it is large enough for a finger.
Object icon(const std::string& name, double x, double y, double size, const std::string& image,
            TouchHandler on_tap);
// With its words below it, which belong to it: `width` is theirs, and all of it is touched.
Object captioned_icon(const std::string& name, double x, double y, double size, double width,
                      const std::string& image, const std::string& caption, TouchHandler on_tap);
// Over the whole screen: what lies in it is never mirrored, such as texts that must fit into a picture.
Object fixed_layer();
// The turning picture that tells that the app waits; hidden until it is needed.
Object wait_picture(const std::string& name, double x, double y, double size = 60);
// The same at the right end of the dark band: white, and small.
Object band_wait(const std::string& name);

// While the server is asked, the control that asked is locked and the waiting picture turns:
//
//     static Wait wait_for_server;                                            // in create():
//     wait_for_server = {button_login, wait_picture("wait_hourglass3", look::center, 560)};
//     wait_for_server(true);                                                  // in the handler
//
// An answer to an earlier visit ends no waiting of a later one. After a long wait the user is told that it is
// for the server. A request that leaves its failure to the base needs no `wait_for_server(false)` for it.
struct Wait {
    Object control, picture;
    int visit = 0;  // that has used it last
    void operator()(bool waiting);
};
bool waits_for_server();  // the visit on the screen
// Tells the same after a long wait that shows in another way: while `is_waiting`, at this visit. What is
// hidden or covered meanwhile waits for its user.
void tell_long_wait(Object picture, std::function<bool()> is_waiting);
// For a request that somebody waits for: while this lives, a small card with a waiting picture shows that,
// over the touched control or in the middle of the screen. It comes after a moment, and only where the screen
// itself shows nothing of the kind.
std::shared_ptr<const void> sign_of_waiting();
// Ends the waiting that the same visit and tap have begun as the running code, and no other: a payment that
// is under way stays locked. The answer tells what has ended.
std::vector<Wait> end_waiting();

}  // namespace app

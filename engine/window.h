#pragma once
#include <functional>
#include <string>

#include "engine/object.h"

namespace engine {

struct WindowOptions {
    std::string title;
    double width = 480, height = 1040;  // the content area, fitted into a window of any size
    bool from_right = false;            // screens are mirrored, for languages that run from right to left
};

// Opens the window. Without a display the phone runs off screen.
void start(const WindowOptions&, int argc = 0, char** argv = nullptr);
[[noreturn]] void run();  // until quit() or the window's end, which ends the program
void quit(int code = 0);
std::string private_folder(const std::string& app);  // where the device lets the app keep its files
Size content_size();
// Where the window ends, in units of the content area, which begins at (0, 0) and is fitted into it.
struct Edges {
    double left = 0, top = 0, right = 0, bottom = 0;
};
Edges window_edges();
double pixels_per_unit();  // of the screen: 2.25 on a phone that is 1080 pixels wide

Object stage();    // holds the scenes
Object overlay();  // dialogs and pickers of the services, above all scenes
void set_background(Color);

struct Key {
    std::string name;  // "back", "left", "enter" ...
    bool down = true;
};
void on_key(std::function<bool(const Key&)>);             // true: handled
void on_background(std::function<void(bool suspended)>);  // the app goes to the background, or comes back
bool is_in_background();

// Pictures of what shows. `keep_picture` renews the file after every change.
bool save_picture(const std::string& file, double scale = 1);
void keep_picture(const std::string& file);
int frames_drawn();
void once_drawn(std::function<void()> work);  // what the first picture of the app needn't wait for

// For tests: what a user does. Finger 0 touches at any speed, while two quick taps of another one are a
// double tap, as from the window system.
void touch_screen(Touch::Phase, double x, double y, int finger = 0);
// Into the focused field; while it is unfinished, the keyboard may still change it.
void type_text(const std::string&, bool unfinished = false);
void press_key(const std::string& name);  // "back", "left", "enter", "tab", "back tab"
void send_to_background(bool suspended);
void use_other_window(bool other);  // as that of a second phone on the same desk
void pump(double ms = 0);           // handles waiting events, and those of the next `ms` milliseconds

}  // namespace engine

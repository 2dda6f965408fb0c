#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "screen_names.h"
#include "tests/stranger.h"

// A phone for tests. A `World` is a fresh local server with the demo data; each `Phone` is the real app in a
// process of its own, off screen and on folders of its own, worked as a user works it. Its clock stands still
// unless a call here turns it, so an hour of waiting takes milliseconds, and games that take their chance
// from it play the same in every run. No advertisement shows, and no fare depends on the hour, until a test
// asks for it in SQL. A call that can't do what it says fails the test.
//
//     World world;
//     Phone ana(world);
//     ana.sign_in("ana@demo.test");
//     ana.touch("Horno Azul");
//     ana.wait_for("Concha de vainilla");
//     EXPECT_EQ(world.value("SELECT COUNT(*) FROM Favourites WHERE USER_ID=1"), "2");
//
// Its screen 990 has a button for services that other screens call, such as "sos" (phone_services.cpp).
namespace tests {

namespace screens = app::screens;

class World {
  public:
    explicit World(bool demo = true);
    ~World();
    World(const World&) = delete;

    std::string address() const;
    std::string folder() const;
    // Runs SQL on the server's data, as the platform's staff would.
    void run(const std::string& sql);
    std::string value(const std::string& sql);                // the first value, "" without a row
    std::vector<std::string> column(const std::string& sql);  // the first column
    // The server stops answering, as after a crash; the data stays.
    void stop();
    void go_on();
    // The server does what it is asked, but its answer gets lost whenever this SQL then gives a value other
    // than 0: so the answer to one certain write can be lost. "" ends it.
    void lose_answers_when(const std::string& sql);
    // Somebody in the network meddles with the next requests that hold this text, in their statement, address
    // or file name; "" is every request. Phones may run already. The test fails when he has met none.
    void let_in(Stranger, const std::string& text = "", int times = 1);
    void throw_out_strangers();  // nobody meddles any more
    // What phones have asked for since the last call, from the first one on: by their names in the .sql files
    // ("-- top_up:"), or their addresses. Strangers know them by the same text.
    std::vector<std::string> requests();

  private:
    struct Parts;
    std::unique_ptr<Parts> parts_;
};

struct PhoneOptions {
    std::string location = "20.6476,-87.0830";  // "none": the phone never finds its position
    std::string language = "en";
    std::string folder;   // of an earlier phone, to start the app again with what it kept
    std::string version;  // of the installed app; "": a desk's, where everybody is a tester
    std::string photos;   // a folder with the pictures of the device; "": the simulator's one
    std::string brand = "quorvia";
    bool is_other_build = false;  // without a panic button, and with routing numbers for banks
    int width = 480, height = 1040;
};

class Phone {
  public:
    explicit Phone(World&, PhoneOptions = {});
    ~Phone();
    Phone(Phone&&) noexcept;
    Phone& operator=(Phone&&) noexcept;

    // ---- what a user does. Objects go by their name or by the text that shows on them.
    // What a list has scrolled away is neither seen nor touched before scroll_to, nor is what a popup covers.
    void touch(const std::string& what);
    void touch_twice(const std::string& what);  // before anything can answer the first touch
    void press(const std::string& what);        // the finger stays down ...
    void release();                             // ... and is lifted
    void drag(double from_x, double from_y, double to_x, double to_y);
    void scroll_to(const std::string& what);  // drags the list of the screen, down and then up
    void type(const std::string& field, const std::string& text);  // replaces what it held
    void key(const std::string& name);                             // "back", "enter"
    void read_news(const std::string& text);                       // waits for it, and closes it
    void go_to_background(bool away);
    void stand_at(double latitude, double longitude, double heading = 0);
    // The receiver says this, true or not.
    struct Position {
        double latitude, longitude, heading = 0, accuracy = 0, age = 0;
        int times = 1;
    };
    void hear_position(const Position&);
    void lose_position(const std::string& error = "no signal");
    // The receiver reports nothing more by itself, as where nothing moves, or not even when it is asked anew,
    // as in a car park.
    void silence_receiver(bool answers = false);
    void cut_network(bool cut);
    void fill_up(bool full = true);  // nothing more can be written, as on a full phone
    // The phone dies when it is about to change a file for the so many-th time from now on, of those that it
    // keeps. Whatever is asked of it then throws; start it again on its folder.
    void end_at_change(int number);
    // The phone doesn't hear the answers to requests that hold this text, in their statement or address,
    // until let_answers() names it again. "" is every request, or every text.
    void hold_answers(const std::string& to = "");
    void let_answers(const std::string& to = "", bool newest_first = false);
    // The next requests that hold this text never reach the server, or their answers get lost. It is a piece
    // of the statement, not its name. The test fails when no request has had it.
    void lose_requests(const std::string& with, int times = 1);
    void lose_answers(const std::string& to, int times = 1);
    // How long it waits for a silent network, in real time: half a minute without this.
    void give_up_after(double seconds);

    // The clock that people see is corrected. Nothing that was agreed may depend on it.
    void set_clock_ahead(double hours);

    // ---- what happens meanwhile
    void pass(double seconds);  // turns the clock and lets requests finish
    // Turns the clock until it is so, at most a minute of the phone's time.
    void wait_for_screen(const std::string& code);
    void wait_for(const std::string& text);
    void wait_until(const std::function<bool()>& is_so, const std::string& what);

    // ---- what a user finds
    std::string screen();                   // scene code
    bool sees(const std::string& text);     // somewhere on the screen
    bool shows(const std::string& object);  // by registered name
    bool can_use(const std::string& object);
    std::string text(const std::string& object);  // of a picture its file
    std::vector<std::string> texts();             // all that can be read, line by line from the left
    // What is wrong with the texts on the screen (see proofreader.h): without room, or with raw values. Any
    // look or touch fails the test for it, unless the test has asked here before.
    std::vector<std::string> complaints();
    // Looks at the screen, and saves a picture of it into the folder that PHONE_PICTURES names, if it is set.
    void picture(const std::string& name);

    // ---- what the phone keeps
    std::string kept(const std::string& device_key);
    void keep(const std::string& device_key, const std::string& text);
    std::string folder() const;
    std::vector<std::string> opened();  // addresses that the app opened outside

    // Opens a screen as the one that shows would. For screens whose own way in is not what the test is about.
    void open_screen(const std::string& code);

    // Goes from the welcome screen to the sign-in form and sends it; sign_in() also goes home, out of the
    // trip that the user may have in hand.
    void send_login(const std::string& email, const std::string& password = "demo1234");
    void sign_in(const std::string& email, const std::string& password = "demo1234");

  private:
    struct Parts;
    std::unique_ptr<Parts> parts_;
};

// Puts a file into a phone's folder before it starts: "documents/name" or "temporary/name".
void phone_file(const std::string& folder, const std::string& name, const std::string& content);

}  // namespace tests

#pragma once
#include <string>
#include <utility>

#include "app/display/screens.h"
#include "app/platform/server_list.h"
#include "app/values/record.h"

// Raffles and events, as their lists, the choice of a ticket and the draw show them.
namespace app {

struct Raffle {
    std::string id, title, description;
    std::string draws_at;  // 2026_03_05_14_20, in the time zone of the platform
    std::string price;     // of a ticket
    std::string area;      // in whose money; "": where it is bought
    double type = 0;       // as _Event_Type has it
    double digits = 0;     // of a ticket number
};
Raffle raffle_of(const Row&);

// What the next screens are about: screens::choose_ticket and those after it, screens::winners
// and screens::award.
void choose_raffle(const Raffle&);
Raffle chosen_raffle();

std::string raffle_zone();  // the largest zone that holds the phone; "" outside of all

// What a raffle is about, drawn into the active display below `top`. Answers where it ends. Above `bottom`
// date and price always show: a long description scrolls, and one without any room is left out.
double draw_raffle(const Raffle&, double top,
                   double bottom = look::height - look::tabbar_height - 2 * look::gap);

// A ticket, drawn into a row of this height: what it is for, and its number.
struct TicketCard {
    Raffle raffle;
    std::string number, note;  // how it was paid, or what it has won
    bool has_won = false;
    static constexpr double height = 232, above = 12;  // of which `above` is free above its first line
    void draw() const;
};

// The two lists of a kind, on sale and over, of which one shows.
class RaffleList {
  public:
    // `tab` is 1 for what is on sale or still to come, 2 for what is over.
    void create(const std::string& name, double& tab, void (*on_back)());
    void renew(const std::string& title, const std::string& introduction);

  private:
    void choose(double tab);
    void show_tabs();
    void renew_rows();
    void load();
    double height_of(const Raffle&) const;
    void draw(const Raffle&);
    void open(const Raffle&);
    void show_winners(const Raffle&, const std::string& screen);

    ServerList list_;
    std::string name_;
    double* tab_ = nullptr;
    std::pair<double, double> shown_;  // the kind and the tab of the rows
};

}  // namespace app

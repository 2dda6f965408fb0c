#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "app/platform/query.h"
#include "engine/object.h"

// Lists over the whole screen from which the user picks one record of the server's answer. Each kind of
// record is one constant:
//
//     static const Picker cities = {.name = "User_Cities",
//                                   .title = "Select City",
//                                   .rows = sql::cities,
//                                   .lines = {{{"CITY"}}},
//                                   .nothing = "There are no cities yet."};
//
//     pick_from(cities, {{"country", country}}, [](const Row& city) { _Text(button_city, city["CITY"]);
//     });
namespace app {

struct PickerColumn {
    const char* name;
    double share = 1;  // of the line's width, beside the others
    engine::Align align = engine::Align::left;
    // How people read it: _Word for "Active", which shows in the user's language.
    std::string (*shown_as)(const std::string&) = nullptr;
    // For what several values of the row tell together, such as a price and its period.
    std::string (*made_of)(const Row&) = nullptr;
};
using PickerLine = std::vector<PickerColumn>;

// Its texts are English; each shows in the user's language.
struct Picker {
    const char* name;  // of its list: "table_select_" and this
    const char* title;
    Statement rows;
    // What a row shows, from top to bottom; the first line says what it is. A value that names a file of the
    // app ("$R_...") shows as that picture.
    std::vector<PickerLine> lines;
    const char* nothing;                 // says why there are no rows
    std::vector<const char*> note = {};  // paragraphs below the rows, if there are any
    const char* picture = "";            // and under them
    // Long lists are asked for by their first letter: the title of that question, and the statement's name
    // for the letter.
    const char *letter_title = "", *letter = "";
};

// Opens the list. `on_pick` gets the row that was touched, after the list has closed. The control at the top,
// the back key and a change of the screen close it without a pick; no answer has a say after that. After the
// first two `on_leave` runs, or the letters show again, which are left the same way.
void pick_from(const Picker&, Parameters, std::function<void(const Row&)> on_pick,
               std::function<void()> on_leave = {});

}  // namespace app

// Pages for a browser: what the platform's staff does in /Admin, and a few short texts.
#include <algorithm>
#include <set>

#include "server/codec.h"
#include "server/database.h"
#include "server/html.h"
#include "server/listener.h"
#include "server/web.h"

namespace server {

namespace {

// Other sites can make a browser post here, but they can't read this token out of the page.
const std::string& form_token() {
    // Made at the first use and kept until the process ends. form writes it into the page and act
    // compares it, so a page loaded before a restart can't post afterwards.
    static const std::string token = random_token();
    return token;
}

// ---- What each button does

void approve(const std::string& table, const std::string& id, const std::string& approved) {
    // A table name can't be bound as a parameter, so it is joined into the statement; act passes
    // fixed names. Rows that aren't SAVED stay as they are, and the lists on the page leave them
    // out too.
    Database::local().run("UPDATE " + table + " SET APPROVED=? WHERE ID=? AND SAVED='T'", {approved, id});
}

// Finds the driver by e-mail, ignoring outer spaces and capitals in the input. An unknown or blank
// address changes nothing. Naming the present driver again changes nothing either, so
// CURRENT_STATE isn't reset by pressing the button twice.
void assign_driver(const std::string& vehicle, const std::string& email) {
    Database::local().run(
        "UPDATE Vehicles SET DRIVER_ID=u.ID,CURRENT_STATE='F' FROM Users u WHERE Vehicles.ID=? "
        "AND u.EMAIL=lower(trim(?)) AND u.EMAIL<>'' AND u.ID<>DRIVER_ID",
        {vehicle, email});
}

// Clears the flag by which alerts picks people; the time of the alert stays in the row.
void end_alert(const std::string& user) {
    Database::local().run("UPDATE Users SET PANIC_ACTIVE='F' WHERE ID=?", {user});
}

// Numbers that win: sold ones as long as there are any.
std::vector<std::string> draw_numbers(const std::string& raffle, int digits, size_t count) {
    // How many different numbers exist: 3 digits give 1000. The loop below stops there, since a
    // request for 15 different one-digit numbers would otherwise never end.
    size_t all = 1;
    for (int i = 0; i < digits; ++i) all *= 10;
    // Pads with zeros to the width of the drawn texts, so ticket 7 with 3 digits is "007" and
    // compares equal to a random "007". The random order of the rows is the draw itself.
    Rows sold = Database::local().run(
        "SELECT printf('%0*d',CAST(? AS INTEGER),BOLETO_BASE_10) AS X FROM Tickets WHERE EVENT_ID=? "
        "ORDER BY random()",
        {std::to_string(digits), raffle});
    std::vector<std::string> numbers;
    std::set<std::string> drawn;
    // i walks through the sold tickets first and then past their end, where random numbers fill
    // up. With 2 different numbers sold and 3 wanted, the third is random. Duplicates move i on
    // but don't count.
    for (size_t i = 0; drawn.size() < std::min(count, all); ++i) {
        std::string number = i < sold.rows.size() ? sold.rows[i].front() : random_digits(digits);
        // The set sorts its content, so the vector keeps the order of the draw.
        if (drawn.insert(number).second) numbers.push_back(number);
    }
    return numbers;
}

// Draws the winners and closes the raffle in one transaction. The row is read only while FINALIZED
// is 'F', so a second press of the button finds nothing and leaves the first result alone.
void finish_raffle(const std::string& id) {
    Database& db = Database::local();
    db.transaction([&] {
        Rows raffle = db.run(
            "SELECT EVENT_TYPE,NBOLETOS,N_PREMIOS_MAYOR,N_PREMIOS_SECUNDARIO,N_PREMIOS_TERCIARIOS "
            "FROM Raffles WHERE ID=? AND FINALIZED='F'",
            {id});
        if (raffle.empty()) return;
        // Empty or unreadable text counts as 0, and so does a negative number.
        auto number = [&](const char* column) { return std::max(0, std::atoi(raffle.get(column).c_str())); };
        // The same order as lists and as the columns in the UPDATE below; change all three
        // together.
        const int prizes[] = {number("N_PREMIOS_MAYOR"), number("N_PREMIOS_SECUNDARIO"),
                              number("N_PREMIOS_TERCIARIOS")};
        size_t listed = static_cast<size_t>(prizes[0] + prizes[1] + prizes[2]);
        // NBOLETOS serves as the number of digits, held between 1 and 6. At least one number is
        // drawn even without listed prizes, because numbers.front() below needs it.
        auto numbers = draw_numbers(id, std::clamp(number("NBOLETOS"), 1, 6), std::max<size_t>(listed, 1));

        std::string lists[3];
        // Runs on across the three kinds, so no number wins twice. Prizes of 1, 2 and 0 with the
        // numbers 07, 42, 13 give "07", "42,13" and an empty list. If the numbers run out, the
        // later lists stay short.
        size_t next = 0;
        for (int kind = 0; kind < 3; ++kind)
            for (int i = 0; i < prizes[kind] && next < numbers.size(); ++i)
                lists[kind] += (i ? "," : "") + numbers[next++];
        // The award of a raffle shows one number, that of an event its lists.
        bool single = listed == 0 || raffle.get("EVENT_TYPE") == "0";
        // Either the single number or one of the lists is filled, which verify_event_status needs
        // before it answers T.
        db.run(
            "UPDATE Raffles SET FINALIZED='T',WINNING_TICKET_NUMBER=?,WINNING_TICKET_NUMBERS_PREMIO_MAYOR=?,"
            "WINNING_TICKET_NUMBERS_PREMIO_SECUNDARIO=?,WINNING_TICKET_NUMBERS_PREMIO_TERCIARIO=? WHERE ID=?",
            {single ? numbers.front() : "", lists[0], lists[1], lists[2], id});
    });
}

// Carries out one button of the admin page. What id means depends on the action: a vehicle, a
// business, a user or a raffle.
void act(const Request& request, Response& response) {
    // Checked before anything else is read or changed.
    if (!same_secret(parameter(request, "token"), form_token())) return answer_error(response, 403);
    std::string action = parameter(request, "action"), id = parameter(request, "id");
    if (action == "approve-vehicle") {
        approve("Vehicles", id, "T");
    } else if (action == "stop-vehicle") {
        approve("Vehicles", id, "F");
    } else if (action == "approve-business") {
        approve("Businesses", id, "T");
    } else if (action == "stop-business") {
        approve("Businesses", id, "F");
    } else if (action == "assign-driver") {
        assign_driver(id, parameter(request, "driver"));
    } else if (action == "end-alert") {
        end_alert(id);
    } else if (action == "finish-raffle") {
        finish_raffle(id);
    } else {
        // Leaves before the redirect, so an unknown action shows as an error.
        return answer_error(response, 400);
    }
    // The browser then loads the page with GET, so reloading it doesn't repeat the action. An
    // action that matched no row ends here too.
    response.set_redirect("/Admin");
}

// ---- The page

std::string form(const std::string& action, const std::string& id, const std::string& controls) {
    // Only id is escaped. action and controls go in as they are, so controls must be finished HTML
    // with its values already escaped.
    return "<form method=post action=\"/Admin\"><input type=hidden name=token value=\"" + form_token() +
           "\"><input type=hidden name=action value=\"" + action + "\"><input type=hidden name=id value=\"" +
           escape_html(id) + "\">" + controls + "</form>";
}

// label and look are put in unescaped; the callers pass fixed texts.
std::string button(const std::string& action, const std::string& id, const std::string& label,
                   const std::string& look = "") {
    return form(action, id, "<button class=\"" + look + "\">" + label + "</button>");
}

// Offers the opposite of the present state. kind completes the action name, "vehicle" giving
// "stop-vehicle", and must match a name that act knows.
std::string approval_button(const std::string& kind, const Rows& rows, size_t row) {
    bool approved = rows.get("APPROVED", row) == "T";
    return approved ? button("stop-" + kind, rows.get("ID", row), "Stop", "danger")
                    : button("approve-" + kind, rows.get("ID", row), "Approve", "filled");
}

// A section with one table: the named columns as texts, then whatever controls gives for the row, as HTML.
using Columns = std::vector<std::pair<const char*, const char*>>;  // heading, column
// Cells are escaped here; title, headings, when_empty and the result of controls are not. An empty
// controls function leaves out the last column in the heading and in the rows alike.
std::string section(const std::string& title, const std::string& when_empty, const Rows& rows,
                    const Columns& columns, const std::function<std::string(size_t row)>& controls) {
    std::string html = "<section><h2>" + title + "</h2>";
    if (rows.empty()) return html + "<p class=muted>" + when_empty + "</p></section>";
    html += "<table><tr>";
    for (const auto& [heading, column] : columns) html += std::string("<th>") + heading + "</th>";
    html += controls ? "<th></th></tr>" : "</tr>";
    for (size_t row = 0; row < rows.rows.size(); ++row) {
        html += "<tr>";
        for (const auto& [heading, column] : columns)
            html += "<td>" + escape_html(rows.get(column, row)) + "</td>";
        html += controls ? "<td class=actions>" + controls(row) + "</td></tr>" : "</tr>";
    }
    return html + "</table></section>";
}

// The link that a message brings, as a button. That of a shared ride is made of its code by the template.
std::string link_of(const std::string& text, const std::string& shared_code) {
    // A shared code goes first; the text is searched for a recovery link only without one.
    std::string link = "Shared?code=" + shared_code;
    if (shared_code.empty()) {
        const size_t start = text.find("Recovery_Url/?E=");
        if (start == std::string::npos) return "";
        // Ends at the first space or line break, or takes the rest if there is none. "Open
        // Recovery_Url/?E=abc now" gives "Recovery_Url/?E=abc". Whatever stood before it, such as
        // a host, is dropped, so the button stays on this server.
        link = text.substr(start, text.find_first_of(" \n", start) - start);
    }
    return "<a class=button href=\"/" + escape_html(link) + "\">Open</a>";
}

// Shows the newest 25 messages. SHARED is a code from Short_Codes that occurs in the body, or
// empty, and link_of chooses the link by it. From a time written YYYY-MM-DD HH:MM:SS, substr keeps
// MM-DD HH:MM.
std::string outbox() {
    Rows sent = Database::local().run(
        "SELECT substr(FECHO,6,11) AS AT,CHANNEL,TARGET,TEMPLATE,BODY,"
        "COALESCE((SELECT CODE FROM Short_Codes WHERE instr(BODY,CODE)>0),'') AS SHARED "
        "FROM Outbox ORDER BY ID DESC LIMIT 25");
    return section(
        "Sent messages", "Nothing was sent yet.", sent,
        {{"When", "AT"}, {"By", "CHANNEL"}, {"To", "TARGET"}, {"Message", "TEMPLATE"}, {"Text", "BODY"}},
        [&](size_t row) { return link_of(sent.get("BODY", row), sent.get("SHARED", row)); });
}

std::string alerts() {
    // The longest running alert comes first.
    Rows people = Database::local().run(
        "SELECT ID,FULL_NAME,PHONE,datetime(PANIC_BUTTON_DATE_TIME,'localtime') AS SINCE,"
        "CURRENT_LAT||', '||CURRENT_LON AS PLACE FROM Users "
        "WHERE PANIC_ACTIVE='T' ORDER BY PANIC_BUTTON_DATE_TIME,ID");
    // Without alerts the whole section disappears, so the empty text passed below is never shown.
    if (people.empty()) return "";
    return section(
        "Panic alerts", "", people,
        {{"Person", "FULL_NAME"}, {"Phone", "PHONE"}, {"Since", "SINCE"}, {"Place", "PLACE"}},
        [&](size_t row) { return button("end-alert", people.get("ID", row), "End alert", "danger"); });
}

// The left joins keep vehicles without a known owner or driver, with empty names. Sorting by
// APPROVED puts 'F' before 'T', so those waiting for a decision lead and aren't the ones cut off
// by the limit first.
std::string vehicles() {
    Rows cars = Database::local().run(
        "SELECT v.ID,trim(MAKE||' '||MODEL||' '||YEAR) AS CAR,LICENSEPLATE,CARTYPE1,v.PLAN_NAME,APPROVED,"
        "COALESCE(o.FULL_NAME,'') AS OWNER,COALESCE(d.EMAIL,'') AS DRIVER FROM Vehicles v "
        "LEFT JOIN Users o ON o.ID=OWNER_ID LEFT JOIN Users d ON d.ID=DRIVER_ID WHERE SAVED='T' "
        "ORDER BY APPROVED,v.ID DESC LIMIT 100");
    auto controls = [&](size_t row) {
        // list=people refers to the datalist that people adds at the end of the page. The field
        // starts with the present driver, whom assign_driver leaves unchanged.
        std::string driver = "<input name=driver list=people aria-label=Driver value=\"" +
                             escape_html(cars.get("DRIVER", row)) + "\"><button>Set driver</button>";
        return form("assign-driver", cars.get("ID", row), driver) + approval_button("vehicle", cars, row);
    };
    return section("Vehicles", "No vehicle was registered yet.", cars,
                   {{"Vehicle", "CAR"},
                    {"Plate", "LICENSEPLATE"},
                    {"Type", "CARTYPE1"},
                    {"Plan", "PLAN_NAME"},
                    {"Owner", "OWNER"}},
                   controls);
}

// Sorted like the vehicles, with unapproved ones first and the newest leading within each group.
std::string businesses() {
    Rows shops = Database::local().run(
        "SELECT b.ID,BUSINESS_NAME,CASE ONLY_ADVERTISEMENT WHEN 'T' THEN 'Advertisement' ELSE 'Store' END AS "
        "KIND,b.PLAN_NAME,APPROVED,COALESCE(o.FULL_NAME,'') AS OWNER FROM Businesses b "
        "LEFT JOIN Users o ON o.ID=OWNER_ID WHERE SAVED='T' ORDER BY APPROVED,b.ID DESC LIMIT 100");
    return section("Businesses and advertisements", "No business was registered yet.", shops,
                   {{"Name", "BUSINESS_NAME"}, {"Kind", "KIND"}, {"Plan", "PLAN_NAME"}, {"Owner", "OWNER"}},
                   [&](size_t row) { return approval_button("business", shops, row); });
}

std::string raffles() {
    // Tickets are counted in a subquery, so a raffle that sold none still appears, with 0. A
    // finished one drops out of this list.
    Rows open = Database::local().run(
        "SELECT ID,TITLE,CASE EVENT_TYPE WHEN 0 THEN 'Raffle' ELSE 'Event' END AS KIND,DRAW_AT,"
        "(SELECT COUNT(*) FROM Tickets t WHERE t.EVENT_ID=Raffles.ID) AS SOLD FROM Raffles "
        "WHERE FINALIZED='F' ORDER BY DRAW_AT,ID LIMIT 100");
    return section(
        "Raffles and events", "None is open.", open,
        {{"Title", "TITLE"}, {"Kind", "KIND"}, {"Draw", "DRAW_AT"}, {"Tickets sold", "SOLD"}},
        [&](size_t row) { return button("finish-raffle", open.get("ID", row), "Draw and finish"); });
}

// Suggestions for the driver fields. An address beyond the first 500 can still be typed, since
// assign_driver looks it up in Users.
std::string people() {
    Rows users =
        Database::local().run("SELECT EMAIL,FULL_NAME FROM Users WHERE EMAIL<>'' ORDER BY EMAIL LIMIT 500");
    std::string html = "<datalist id=people>";
    for (size_t row = 0; row < users.rows.size(); ++row)
        html += "<option value=\"" + escape_html(users.get("EMAIL", row)) + "\">" +
                escape_html(users.get("FULL_NAME", row)) + "</option>";
    return html + "</datalist>";
}

// Each part queries the database anew at every load and returns finished HTML. Alerts stand on
// top.
void show_admin(const Request&, Response& response) {
    answer_page(response, "Admin",
                "<main><h1>Admin</h1><p class=muted>What the platform's staff would see and decide. "
                "Load the page again for news.</p>" +
                    alerts() + outbox() + vehicles() + businesses() + raffles() + people() + "</main>");
}

// ---- What somebody without the app sees of a ride that is shared with him

void show_shared_ride(const Request& request, Response& response) {
    // The code leads to a FRIEND_ID and that to the ride: 12 joins SR_CODE 'SR12'. Whole seconds
    // divided by 60 drop the remainder, so an age of 150 gives 2 minutes.
    Rows ride = Database::local().run(
        "SELECT FULL_NAME,DRIVER_NAME,VEHICLE_DESC,ADR2,CURRENT_LAT,CURRENT_LON,POSITION_AGE/60 AS MINUTES "
        "FROM Short_Codes JOIN Shared_Rides ON SR_CODE='SR'||FRIEND_ID WHERE CODE=? AND UNDER_WAY='T'",
        {parameter(request, "code")});
    // An unknown code and a ride no longer under way get the same answer, and this page doesn't
    // refresh itself.
    if (ride.empty())
        return answer_page(response, "Shared ride",
                           "<main class=narrow><section><h1>Shared ride</h1><p>This ride has ended, or the "
                           "link is incomplete.</p></section></main>");
    // Every column passes through here, so the pieces below can be joined into HTML and attributes
    // without escaping them again.
    const auto text = [&](const char* column) { return escape_html(ride.get(column)); };
    // Without a position both parts are empty and just the comma remains, which the page tests for
    // below.
    const std::string place = text("CURRENT_LAT") + "," + text("CURRENT_LON");
    // Written as &amp; because the address stands inside an attribute; the browser requests it
    // with a plain &.
    const std::string picture =
        "/v3/staticmap?size=432x432&amp;zoom=16&amp;center=" + place + "&amp;markers=" + place;
    // Screens with twice the pixel density load the variant with scale=2; the displayed size stays
    // the same.
    const std::string map = "<img alt=Map width=432 height=432 src=\"" + picture + "\" srcset=\"" + picture +
                            "&amp;scale=2 2x\">";
    const std::string minutes = text("MINUTES");
    // Under a minute the position counts as current and no age is shown.
    const std::string age = minutes == "0" ? "" : "<p>Last position " + minutes + " min ago</p>";
    // Makes the browser load the page again after 5 seconds, so the position moves without a
    // script.
    response.set_header("Refresh", "5");
    answer_page(
        response, "Shared ride",
        "<main class=narrow><section><h1>" + text("FULL_NAME") + "</h1><p>is on the way to " + text("ADR2") +
            "</p>" +
            (place == "," ? "<p>The position of the car is not known yet.</p>" : "<p>" + map + "</p>" + age) +
            "<p class=muted>" + text("DRIVER_NAME") + ", " + text("VEHICLE_DESC") + "</p></section></main>");
}

// The handler copies the two pointers, not the texts, and runs long after this call has returned.
// Pass string literals or other texts that live as long as the server. They go into the page
// unescaped.
void add_text(Listener& server, const char* path, const char* title, const char* text) {
    server.get(path, [title, text](const Request&, Response& response) {
        answer_page(response, title,
                    std::string("<main class=narrow><section><h1>") + title + "</h1><p>" + text +
                        "</p></section></main>");
    });
}

}  // namespace

// GET on /Admin just shows the page; changes go through POST, where act checks the token.
void add_page_routes(Listener& server) {
    server.get("/Admin", show_admin);
    server.post("/Admin", act);
    server.get("/Shared", show_shared_ride);
    add_text(server, "/terms", "Terms of use",
             "These are the terms of a development server: try everything, rely on nothing.");
    add_text(server, "/Transportation_Contract", "Transportation contract",
             "The driver takes you from the pickup to the destination for the fare that the app showed.");
}

}  // namespace server

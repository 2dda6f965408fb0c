// E-mails, message gateways, chat, coins and the results of events.
#include "server/messages.h"

#include <algorithm>
#include <array>
#include <deque>
#include <functional>
#include <mutex>

#include "server/codec.h"
#include "server/database.h"
#include "server/json.h"
#include "server/listener.h"
#include "server/web.h"

namespace server {

// Answers requests about messages, chats, coins and raffles with short plain texts, working on the
// local database. The e-mail and gateway handlers check their input, build a text body and reach
// write_outbox through send_once, whose list of numbers they share, so a number used by one also
// counts as sent for the other. The handlers for chat, coins and events each run a single
// statement and keep nothing between requests. add_message_routes ties the paths to the handlers.
void write_outbox(const Message& message) {
    Database::local().run("INSERT INTO Outbox (CHANNEL,TARGET,TEMPLATE,BODY,FECHO) VALUES (?,?,?,?,NOW())",
                          {message.channel, message.target, message.name, message.body});
}

namespace {

using Json = nlohmann::json;

// A message is sent once, however often the network repeats its request. Without a number each is another
// one.
void send_once(const std::string& number, const std::function<void()>& send) {
    // Bounds the memory: entry 1001 pushes out the oldest, and a request with that number would
    // then count as new.
    constexpr size_t most = 1000;
    static std::mutex mutex;
    static std::deque<std::string> sent;
    // Held while send runs, so two copies of a request arriving together can't both miss the
    // number in the list. send must not call send_once itself, as this mutex can't be locked twice
    // by one thread.
    const std::lock_guard lock(mutex);
    if (!number.empty() && std::find(sent.begin(), sent.end(), number) != sent.end()) return;
    // Comes before the number is stored: if send throws, the number stays unknown and a repeat can
    // try again.
    send();
    sent.push_back(number);
    if (sent.size() > most) sent.pop_front();
}

// ---- E-mails by template

constexpr std::array<std::string_view, 7> email_purposes = {
    "Notify user for reset password",
    "To Send Phone Verification to the User",
    "Demo Credit Card Validation",
    "Notify admin about Vehicle Added or Updated",
    "Notify admin about business Item Added or Updated",
    "Notify admin about Business Added or Updated",
    "Transferencia_a_Banco",
};

// The values arrive as one base64 text or as plain keys. Mail server settings among them are not looked at.
void send_email_template(const Request& request, Response& response) {
    std::string packed = parameter(request, "__Combo_Data64");
    auto pairs = pairs_of(base64_decode(packed).value_or(""));
    // One source serves all values: once __Combo_Data64 has text, plain keys beside it are
    // ignored.
    auto value = [&](const std::string& name) {
        return packed.empty() ? parameter(request, name) : pairs[name];
    };

    std::string purpose = value("Email_Purpose"), body;
    if (std::find(email_purposes.begin(), email_purposes.end(), purpose) == email_purposes.end())
        return answer_error(response, 400);
    // Names count from 1 and end at the first empty one, so with Param_Name1 and Param_Name3 just
    // the first is used. Name "Code" with value "1234" becomes the line "Code: 1234".
    for (int i = 1; i <= 20; ++i) {
        std::string name = value("Param_Name" + std::to_string(i));
        if (name.empty()) break;
        body += (body.empty() ? "" : "\n") + name + ": " + value("Param_Value" + std::to_string(i));
    }
    // A repeat writes nothing, yet is answered with OK like the first request.
    send_once(value("number"), [&] { write_outbox({"email", value("Customer_Email"), purpose, body}); });
    answer_text(response, "OK");
}

// ---- The gateways for template messages, SMS and push notices

std::string text_of(const Json& value) { return value.is_string() ? value.get<std::string>() : value.dump(); }

// An object gives "name: value" lines, an array bare values without its empty texts: ["", "Hi", 5]
// becomes "Hi" and "5" on two lines.
std::string lines_of(const Json& values) {
    std::string lines;
    for (const auto& [name, value] : values.items()) {
        std::string line = values.is_object() ? name + ": " + text_of(value) : text_of(value);
        if (!line.empty()) lines += (lines.empty() ? "" : "\n") + line;
    }
    return lines;
}

void send_message(const Request& request, Response& response) {
    const Json message = read_json(request.body);
    // contains and value below need an object; value throws on other JSON types.
    if (!message.is_object()) return answer_error(response, 400);
    auto text = [&](const char* name) {
        return message.contains(name) ? text_of(message[name]) : std::string();
    };
    std::string channel = text("channel");
    if (channel != "template" && channel != "sms" && channel != "push") return answer_error(response, 400);
    if (text("target").empty()) return answer_error(response, 400);
    Json values = message.value("values", Json::array());
    // text turns a JSON number into its digits, so 42 and "42" are the same message.
    send_once(text("number"), [&] {
        write_outbox({channel, text("target"), text("template"),
                      values.is_structured() ? lines_of(values) : text_of(values)});
    });
    answer_text(response, "OK");
}

// ---- Chat

// What a user has not read: only to those who talk there now, and only what was said on their trip.
void get_chat_messages(const Request& request, Response& response) {
    // The bars around the id make it match whole: user 2 isn't found in "|12|". Bars in the
    // message become spaces because a bar separates the messages in the answer. Nothing is marked
    // as read here.
    Rows unread = Database::local().run(
        "SELECT id,'' AS f2,replace(message,'|',' ') AS f3,post_yyyymmddhhmmss,'' AS f5,'' AS f6,user_id,"
        "CAST(w_img AS INTEGER),CAST(h_img AS INTEGER),CAST(audio_length AS INTEGER) "
        "FROM Chats c JOIN __Chat_Messages m ON m.chat_id=c.CHAT_ID AND m.trip_id=c.TRIP_ID "
        "WHERE c.CHAT_ID=?1 AND ?2 IN (c.PASSENGER,c.DRIVER) "
        "AND instr(read_by_users,'|'||?2||'|')=0 ORDER BY id",
        {parameter(request, "Chat_Id"), parameter(request, "id")});
    std::string answer;
    for (const auto& row : unread.rows) {
        if (!answer.empty()) answer += '|';
        for (size_t i = 0; i < row.size(); ++i) answer += (i ? "~~F~~" : "") + row[i];
    }
    answer_text(response, answer);
}

// ---- Coins

void get_coins_balance(const Request& request, Response& response) {
    Rows user = Database::local().run("SELECT COINS FROM Users WHERE ID=?", {parameter(request, "User_Id")});
    answer_text(response, user.empty() ? "0" : user.get("COINS"));
}

void update_user_coins(const Request& request, Response& response) {
    // Digits alone are taken, so no sign or fraction. Up to 18 of them fit a signed 64-bit
    // integer, while 19 might not.
    std::string coins = parameter(request, "Coins");
    bool whole =
        !coins.empty() && coins.size() <= 18 && coins.find_first_not_of("0123456789") == std::string::npos;
    if (!whole) return answer_error(response, 400);
    Database::local().run("UPDATE Users SET COINS=? WHERE ID=?", {coins, parameter(request, "User_Id")});
    answer_text(response, "OK");
}

// ---- Raffles and events

void verify_event_status(const Request& request, Response& response) {
    // Rif_Type 1 finds the row when its EVENT_TYPE is 0, any other value when it isn't. READY also
    // needs a result to show, so a finalized row whose result columns are all empty gives F.
    Rows event = Database::local().run(
        "SELECT FINALIZED='T' AND (SORTEO_URL||WINNING_TICKET_NUMBER||WINNING_TICKET_NUMBERS_PREMIO_MAYOR||"
        "WINNING_TICKET_NUMBERS_PREMIO_SECUNDARIO||WINNING_TICKET_NUMBERS_PREMIO_TERCIARIO)<>'' AS READY "
        "FROM Raffles WHERE ID=? AND (EVENT_TYPE=0)=(?='1')",
        {parameter(request, "Id"), parameter(request, "Rif_Type")});
    if (event.empty()) return answer_text(response, "ERR");  // an answer of its own, not a failure
    answer_text(response, event.get("READY") == "1" ? "T" : "F");
}

}  // namespace

// The paths for add_protected are patterns, hence the escaped dot before asp.
void add_message_routes(Listener& server) {
    add_protected(server, R"(/__Chat_Get_Messages\.asp)", get_chat_messages);
    add_protected(server, R"(/Get_Coins_Balance\.asp)", get_coins_balance);
    add_protected(server, R"(/update_user_coins\.asp)", update_user_coins);
    add_protected(server, R"(/Verify_Sor_Eve_Status\.asp)", verify_event_status);
    server.get("/Send_Email_Template", send_email_template);
    server.post("/Gateway/Message", send_message);
}

}  // namespace server

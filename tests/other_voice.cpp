#include "tests/other_voice.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <map>
#include <nlohmann/json.hpp>

#include "app/values/encoding.h"
#include "server/codec.h"
#include "server/database.h"

namespace tests {
namespace {

using Json = nlohmann::ordered_json;
using server::Response;

const std::string line_end = "\r\n";

bool has(const std::string& text, const std::string& part) { return text.find(part) != text.npos; }

std::string replaced(std::string text, const std::string& find, const std::string& by) {
    for (size_t at = 0; (at = text.find(find, at)) != text.npos; at += by.size())
        text.replace(at, find.size(), by);
    return text;
}

std::vector<std::string> split(const std::string& text, const std::string& mark) {
    std::vector<std::string> parts;
    for (size_t at = 0;;) {
        const size_t end = text.find(mark, at);
        parts.push_back(text.substr(at, end == text.npos ? end : end - at));
        if (end == text.npos) return parts;
        at = end + mark.size();
    }
}

std::string joined(const std::vector<std::string>& parts, const std::string& mark) {
    std::string text;
    for (size_t i = 0; i < parts.size(); ++i) text += (i ? mark : "") + parts[i];
    return text;
}

// ---- records

// What forms have stored stands with markers in place of these.
const std::pair<std::string, std::string> markers[] = {
    {"'", "SQuote"}, {"&", "Amp"},  {"/", "Slash"}, {":", "Colon"},    {"#", "HashTag"},
    {"%", "PERC"},   {"(", "Open"}, {")", "Close"}, {"?", "Question"}, {"á", "a"},
    {"é", "e"},      {"í", "i"},    {"ó", "o"},     {"ú", "u"},        {"ñ", "n"},
};

// Puts write(value) in the place of each quoted text of a record.
template <class Write>
std::string with_values(const std::string& record, Write write) {
    std::string text;
    for (size_t at = 0; at < record.size();) {
        if (record[at] != '"') {
            text += record[at++];
            continue;
        }
        size_t end = at + 1;
        while (record[end] != '"') end += record[end] == '\\' ? 2 : 1;
        text += write(record.substr(at + 1, end - at - 1));
        at = end + 1;
    }
    return text;
}

std::string in_lines(const std::string& text, size_t length) {
    std::string lines;
    for (size_t at = 0; at < text.size(); at += length) lines += text.substr(at, length) + line_end;
    return lines;
}

// A bank approves in words of its own, and stored quotation marks have two forms.
std::string with_words_of_bank(const std::string& record) {
    return replaced(record, "`approved`", "*DQUOT*Autorizada*DQUOT*");
}

// It knows plans by their names alone.
std::string without_plan_ids(std::string record) {
    const std::string column = ",PLAN_ID={";
    const size_t start = record.find(column), first = start + column.size();
    return start == record.npos ? record : record.erase(first, record.find('}', first) - first);
}

bool is_number(const std::string& text) {
    return !text.empty() && text.find_first_not_of("0123456789") == text.npos;
}

// Numbers may stand without quotes, and blanks beside each sign.
std::string query_answer(const std::string& body) {
    const std::string record = with_words_of_bank(without_plan_ids(server::base64_decode(body).value_or("")));
    const auto write = [](const std::string& value) {
        return is_number(value) ? value : "~~^~~" + with_markers(value) + "~~^~~";
    };
    const std::string text =
        replaced(replaced(with_values(record, write), "_DB_REC={", "_DB_REC = { "), "ERROR=", "ERROR = ");
    return in_lines(
        app::_Enc_base64("\xEF\xBB\xBF" + replaced(text, "};~~#v#~~", "};" + line_end + ";~~#v#~~")), 76);
}

// A line ends after each field and in the middle of values: none of that belongs to them.
std::string script_answer(const std::string& body) {
    const auto broken = [](const std::string& value) {
        const size_t middle = has(value, "\\") ? 0 : value.size() / 2;
        return "\"" + value.substr(0, middle) + line_end + value.substr(middle) + "\"";
    };
    return replaced(with_values(body, broken), ";", ";" + line_end);
}

// ---- texts and JSON

// Over several lines, and with more than anybody reads.
std::string more_json(const std::string& body) {
    Json json = Json::parse(body, nullptr, false);
    if (!json.is_object()) return body;
    Json more{{"server", "web-02"}, {"warnings", Json::array()}};
    more.update(json);
    more["took_ms"] = 12.5;
    return more.dump(3);
}

std::string payment(const std::string& body) {
    if (has(body, "\"approved\"")) return "Payment \"approved\" by the bank, reference 7781";
    if (has(body, "Customer_is_Blocked.")) return "Refused with error: Customer_is_Blocked. Please call us";
    return "Declined by the bank";
}

std::string mandate(const std::string& body) {
    return has(body, "success") ? "<p>El cargo recurrente fue cancelado</p>" : more_json(body);
}

std::string customer(const std::string& body) {
    return has(body, "\"id\"") ? more_json(body) : "This customer was refused";
}

std::string card(const std::string& body) {
    return has(body, "\"id\"") ? more_json(body) : "Card creation failed (57)";
}

// Position and heading. What stands behind that is the server's own, and tells neither whether the ride still
// goes on nor how old the position is.
std::string ride_position(const std::string& body) {
    std::vector<std::string> fields = split(body, "|");
    fields.resize(3);
    return joined(fields, "|") + "|F|7200";
}

std::string person_position(const std::string& body) {
    std::vector<std::string> fields = split(body, "|");
    fields.resize(3);
    if (fields[2] != "F") fields[2] = "Active";
    return joined(fields, "|") + "|7200";
}

// If the driver has cancelled meanwhile, there is no vehicle any more.
std::string driver_ready(const std::string& body) {
    const server::Rows running = server::Database::local().run(
        "SELECT 1 FROM Orders WHERE VEHICLE_ID=? AND KIND='TRIP' AND ORDER_TYPE='Ride in Progress'", {body});
    return running.empty() ? "No driver yet" : body;
}

// A number may have a fraction, and what is 0 may be left out.
std::string offer(const std::string& body) {
    if (body.empty()) return "ERR: nothing near you";
    std::vector<std::string> fields = split(body, "|");
    fields[1] += ".37";
    if (fields[13] == "0") fields[13] = "";
    return joined(fields, "|");
}

// The passenger's cancellation is all that a driver hears by reporting where he is, somewhere in the text.
std::string report(const std::string& body) {
    return body == "Ride Cancelled by Customer" ? "<p>Stored (" + body + ")</p>" : "<p>Stored</p>";
}

std::string same(const std::string& body) { return body; }

auto says(const char* words) {
    return [words](const std::string&) { return std::string(words); };
}
const char* const stored = "1 record updated";
const char* const sent = "<p>Message sent</p>";
const char* const filed = "<p>1 file stored</p>";
const char* const converted = "<p>1 file converted</p>";

struct Endpoint {
    std::string hears;  // the names of its parameters, in small letters; "": all
    std::function<std::string(const std::string& body)> says;
};

const std::map<std::string, Endpoint> endpoints = {
    {"/test_data.asp", {"", query_answer}},
    {"/Script", {"", script_answer}},
    {"/Verify_Driver_Ready.asp", {"db pwd temporary_transaction_code", driver_ready}},
    {"/Search_Pending_Trips.asp",
     {"db pwd currentuserid current_lat current_lon vehicleid maxdistance maxold vehicle_type dow", offer}},
    {"/Reject_Pending_Trip.asp", {"db pwd vehicle_id pending_id", says("<p>1 record updated</p>")}},
    {"/Accept_Pending_Trip.asp",
     {"job_order_id_for_business db pwd driver_id vehicle_id pending_id",
      [](const std::string& body) {
          return body == "GONE" ? "<p>This trip is not pending any more</p>" : body;
      }}},
    {"/Verify_Pending_Trip_Status.asp",
     {"db pwd pending_id",
      [](const std::string& body) { return body == "GONE" ? "Not pending any more" : body; }}},
    {"/Update_Driver_Location_Get_Order_Type.asp",
     {"db pwd vehicle_id vehicle_lat vehicle_lon vehicle_ang jobid", report}},
    {"/Update_Driver_Location.asp", {"db pwd vehicle_id vehicle_lat vehicle_lon vehicle_ang", says(stored)}},
    {"/Verify_Driver_Location_Get_Order_Type.asp", {"db pwd vehicle_id jobid", same}},
    // The local server tells nobody but a friend: it has to know the user who asks.
    {"/Verify_Driver_Location.asp", {"db pwd vehicle_id my_id", ride_position}},
    {"/Verify_User_Location.asp", {"db pwd user_id my_id", person_position}},
    {"/__Chat_Get_Messages.asp", {"pwd db id chat_id", same}},
    {"/__Get_Virtual_GPS2.asp",
     {"pwd db adminuser", [](const std::string& body) { return replaced(body, "|", " | "); }}},
    {"/Get_Coins_Balance.asp",
     {"db pwd user_id", [](const std::string& body) { return body == "0" ? "" : body + ".00"; }}},
    {"/update_user_coins.asp", {"db pwd user_id coins", says("<p>1 record updated</p>")}},
    {"/Verify_Sor_Eve_Status.asp",
     {"db pwd id rif_type",
      [](const std::string& body) { return body == "T"   ? "True"
                                           : body == "F" ? "Not yet"
                                                         : body; }}},
    {"/DecBase64", {"temp_code", says(stored)}},
    {"/Autenticate_Card_From_App",
     {"vemail vcodigo",
      [](const std::string& body) { return body == "OK" ? "Amount OK, card confirmed" : "Wrong amount"; }}},
    {"/Create_Customer_Token", {"hash256 data", customer}},
    {"/Create_Card_Token", {"hash256 data", card}},
    {"/Process_Card_Payment", {"hash256 data", payment}},
    {"/service/entregapagoligatoken/CheckPost.asp",
     {"url_id", [](const std::string& body) { return body == "0" ? body : "paid"; }}},
    {"/Send_Email_Template", {"", says(sent)}},
    {"/Execute_Audio_Converter.asp", {"param0 param1 param2", says(converted)}},
    {"/Upload_dedazozeve.php", {"", says(filed)}},
    {"/upload_dedazozeve.php", {"", says(filed)}},
    {"/Tarvelmoni/Service/GenerarLigaDomiciliacionIndi", {"", more_json}},
    {"/Tarvelmoni/Service/CancelarDomiciliacionIndi", {"", mandate}},
    {"/maps/api/geocode/json", {"", more_json}},
    {"/language/translate/v2", {"", more_json}},
    {"/Gateway/Message", {"", says(sent)}},
};

// What people look at and the app doesn't read, and the files.
const char* const shown[] = {"/Maps/",
                             "/Playa.zip",
                             "/Palenque.zip",
                             "/App_Map",
                             "/users_image/",
                             "/v1/directions/",
                             "/v3/staticmap",
                             "/Bank/",
                             "/Recovery_Url/",
                             "/terms",
                             "/Transportation_Contract",
                             "/Shared",
                             "/Admin"};

std::string path_of(const server::Request& request) {
    return request.target.substr(0, request.target.find('?'));
}

std::string small_letters(std::string text) {
    for (char& c : text) c = static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
    return text;
}

// No way is an answer of its own, whatever its status.
void answer_directions(Response& response) {
    if (has(response.body, "NoRoute")) response.status = 400;
    response.body = more_json(response.body);
}

// What the user hasn't read of all that was ever said between a passenger and the drivers of a vehicle: this
// server knows no trips. Three of the fields are its own.
void answer_chat(const server::Request& request, Response& response) {
    const server::Rows unread = server::Database::local().run(
        "SELECT id,'0',message,post_yyyymmddhhmmss,'T','1900-01-01',user_id,w_img,h_img,audio_length "
        "FROM __Chat_Messages WHERE chat_id=? AND instr(read_by_users,'|'||?||'|')=0 ORDER BY id DESC",
        {server::parameter(request, "Chat_Id"), server::parameter(request, "id")});
    std::vector<std::string> rows;
    for (const auto& row : unread.rows) rows.push_back(joined(row, "~~F~~"));
    response.body = joined(rows, "|");
}

// The page lies in a folder, to which the server leads.
void lead_to_map_page(const server::Request& request, Response& response) {
    response = {};
    response.set_redirect(replaced(request.target, "/App_Map", "/App_Map/"));
}

// A web server gives no file whose ending it doesn't know, and a page in place of one that it lacks.
void answer_file(const std::string& path, Response& response) {
    const bool is_missing = response.status == 404 || path.ends_with(".wav2");
    if (!is_missing) return;
    response = {};
    response.set_content("<html><body><h1>The file can't be found.</h1></body></html>", "text/html");
}

}  // namespace

std::string with_markers(std::string text) {
    for (const auto& [character, name] : markers) text = replaced(text, character, "~~" + name + "~~");
    return text;
}

bool speaks_with_other_voice() {
    const char* voice = std::getenv("SERVER_VOICE");
    return voice && std::string(voice) == "other";
}

void hear_as_others(server::Request& request) {
    const auto endpoint = endpoints.find(path_of(request));
    if (endpoint == endpoints.end() || endpoint->second.hears.empty()) return;
    const size_t begin = request.target.find('?') + 1;
    const std::vector<std::string> known = split(endpoint->second.hears, " ");
    std::vector<std::string> heard;
    for (const std::string& pair : split(request.target.substr(begin), "&"))
        if (std::count(known.begin(), known.end(), small_letters(pair.substr(0, pair.find('=')))))
            heard.push_back(pair);
    request.target = request.target.substr(0, begin) + joined(heard, "&");
}

void answer_as_others(const server::Request& request, Response& response) {
    const std::string path = path_of(request);
    if (path.starts_with("/v1/directions/")) return answer_directions(response);
    if (path.starts_with("/users_image/")) return answer_file(path, response);
    if (path == "/__Chat_Get_Messages.asp") answer_chat(request, response);
    if (path == "/App_Map") return lead_to_map_page(request, response);
    if (std::any_of(std::begin(shown), std::end(shown),
                    [&](const char* each) { return path.starts_with(each); }))
        return;
    const auto endpoint = endpoints.find(path);
    if (endpoint == endpoints.end()) return server::answer_error(response, 404);
    const bool is_refusal = path == "/test_data.asp" &&
                            has(server::base64_decode(response.body).value_or(""), "WARNINGERROR=true");
    if (response.status / 100 == 2) response.body = endpoint->second.says(response.body) + line_end;
    if (is_refusal) response.status = 500;           // which is an answer all the same
    if (has(path, "pload_")) response.status = 500;  // whatever that says, the file is there
}

}  // namespace tests

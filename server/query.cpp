#include <algorithm>
#include <cctype>
#include <iostream>
#include <iterator>
#include <memory>

#include "server/codec.h"
#include "server/database.h"
#include "server/listener.h"
#include "server/statements.h"
#include "server/web.h"

namespace server {

namespace {

// A value as the app's record reader takes it. The reader joins lines and puts quotes and its variable's name
// in place of two signs that begin with "~~", so line ends and such signs are written as numbers.
void write_quoted(std::string& out, const std::string& value) {
    static constexpr char digits[] = "0123456789";
    out += '"';
    for (size_t i = 0; i < value.size(); i++) {
        const auto c = static_cast<unsigned char>(value[i]);
        const char next = i + 1 < value.size() ? value[i + 1] : '\0';
        if (c == '"' || c == '\\') {
            out += '\\';
            out += value[i];
        } else if (c == '\n') {
            out += "\\n";
        } else if (c < 32 || (c == '~' && (next == '^' || next == '#'))) {
            out += '\\';
            for (const int part : {c / 100, c / 10 % 10, c % 10}) out += digits[part];
        } else {
            out += value[i];
        }
    }
    out += '"';
}

template <class Write>
void write_list(std::string& out, size_t count, Write write) {
    out += '{';
    for (size_t i = 0; i < count; i++) {
        if (i) out += ',';
        write(i);
    }
    out += '}';
}

void write_names(std::string& out, const Rows& rows) {
    write_list(out, rows.columns.size(), [&](size_t i) { write_quoted(out, rows.columns[i]); });
}

void write_column(std::string& out, const Rows& rows, size_t column) {
    const auto is_missing = [&](size_t row) {
        return std::binary_search(rows.missing.begin(), rows.missing.end(), std::make_pair(row, column));
    };
    write_list(out, rows.rows.size(), [&](size_t row) {
        if (rows.rows[row][column].empty() && is_missing(row))
            out += "nil";
        else
            write_quoted(out, rows.rows[row][column]);
    });
}

std::string upper(std::string text) {
    std::transform(text.begin(), text.end(), text.begin(), [](unsigned char c) { return std::toupper(c); });
    return text;
}

// The answer to a statement, with the sign that the app replaces by its variable's name.
std::string record_text(const Rows& rows) {
    std::string out = "~~#v#~~_DB_REC={FIELDCOUNT=" + std::to_string(rows.columns.size()) +
                      ",RECORDCOUNT=" + std::to_string(rows.rows.size()) + ",FIELDS={NAME=";
    write_names(out, rows);
    out += '}';
    for (size_t i = 0; i < rows.columns.size(); i++) {
        out += "," + upper(rows.columns[i]) + "=";
        write_column(out, rows, i);
    }
    return out + "};~~#v#~~_DB_WARNINGERROR=false;";
}

std::string refusal_text(const std::string& variable, const std::string& record, const std::string& reason) {
    std::string out = variable + "_DB_REC=" + record + ";" + variable + "_DB_WARNINGERROR=true;" + variable +
                      "_DB_WARNINGERRORMESSAGE=";
    write_quoted(out, reason);
    return out + ";";
}

std::string run_request(const Statements& statements, const std::string& text) {
    constexpr char no_record[] = "{FIELDCOUNT=0,RECORDCOUNT=0,FIELDS={NAME={}}}";
    const std::optional<Statements::Call> call = statements.find(text);
    if (!call) return refusal_text("~~#v#~~", no_record, "This statement is unknown to the server.");
    try {
        return record_text(Database::local().run_script(*call->sql, call->values));
    } catch (const Database::Failure& failure) {
        if (failure.passes) throw;  // no refusal: the app asks again
        return refusal_text("~~#v#~~", no_record, failure.reason);
    }
}

void answer_query(const Statements& statements, const Request& request, Response& response) {
    const auto field = [&request](const char* name) { return base64_decode(parameter(request, name)); };
    const auto name = field("Db"), password = field("Pwd"), text = field("DB64");
    if (!name || !password || !same_secret(*name, options().access_name) ||
        !same_secret(*password, options().access_password))
        return answer_error(response, 403);
    if (!text || text->empty()) return answer_error(response, 400);
    answer_text(response, base64_encode(run_request(statements, *text)));
}

// All numbers of the raffle's digits that have no ticket. N: minutes since the draw, negative before it,
// unless the staff has ended it early.
constexpr char tickets_for_sale[] =
    "WITH RECURSIVE r AS (SELECT * FROM Raffles WHERE ID=?),"
    " n(X) AS (SELECT 0 FROM r UNION ALL SELECT X+1 FROM n, r"
    "          WHERE X+1 < CAST('1'||substr('000000',1,r.NBOLETOS) AS INTEGER))"
    "SELECT r.TIEMPO_CIERRE_MINS,"
    " CASE r.FINALIZED WHEN 'T' THEN 0"
    "                  ELSE -((strftime('%s',r.DRAW_AT)-strftime('%s',NOW())+59)/60) END AS N,"
    " COALESCE((SELECT group_concat(BASE54(X),' ') FROM n WHERE NOT EXISTS"
    "  (SELECT 1 FROM Tickets WHERE EVENT_ID=r.ID AND BOLETO_BASE_10=X)),'') AS BOLETOS FROM r";

// The server's own statements, which the app asks for by number. Their parameters are bound in this order.
struct NumberedStatement {
    const char* number;
    std::vector<const char*> parameters;
    const char* sql;
};

// A new record is found again by its random key r, so a repeated request does not make a second one. A saved
// one is never taken for it: the app deletes a new record that its user gives up.
const NumberedStatement numbered_statements[] = {
    {"82530",  // new vehicle
     {"r", "GeoReg", "only_business", "did", "r", "did"},
     "INSERT INTO Vehicles (RID, OWNER_ID, DRIVER_ID, GEOFENCE_REG, ONLY_FOR_BUSINESS)"
     " SELECT ?, ID, ID, ?, COALESCE((SELECT MAX(ONLY_FOR_BUSINESS) FROM Vehicles WHERE DRIVER_ID=Users.ID),"
     "  CASE ? WHEN 'T' THEN 'T' ELSE 'F' END)"
     " FROM Users WHERE ID=? ON CONFLICT DO NOTHING;"
     "SELECT ID AS NEWID FROM Vehicles WHERE RID=? AND OWNER_ID=? AND SAVED='F'"},
    {"49564",  // new business
     {"r", "Lat", "Lon", "GeoReg", "did", "r", "did"},
     "INSERT INTO Businesses (RID, OWNER_ID, LATITUDE, LONGITUDE, GEOFENCE_REG, ZONE, CITY, STATE, "
     "COUNTRY_CODE)"
     " SELECT ?, ID, ?, ?, ?, REGION, CITY, STATE, COUNTRY_CODE2 FROM Users WHERE ID=? ON CONFLICT DO "
     "NOTHING;"
     "SELECT ID AS NEWID FROM Businesses WHERE RID=? AND OWNER_ID=? AND SAVED='F'"},
    {"72917",  // new business that only advertises
     {"r", "Lat", "Lon", "GeoReg", "did", "r", "did"},
     "INSERT INTO Businesses (ONLY_ADVERTISEMENT, RID, OWNER_ID, LATITUDE, LONGITUDE, GEOFENCE_REG, ZONE, "
     "CITY,"
     " STATE, COUNTRY_CODE)"
     " SELECT 'T', ?, ID, ?, ?, ?, REGION, CITY, STATE, COUNTRY_CODE2 FROM Users WHERE ID=? ON CONFLICT DO "
     "NOTHING;"
     "SELECT ID AS NEWID FROM Businesses WHERE RID=? AND OWNER_ID=? AND SAVED='F'"},
    {"11701",  // new store item
     {"r", "did", "r", "did"},
     "INSERT INTO Store_Items (RID, BUSINESS_ID) SELECT ?, ID FROM Businesses WHERE ID=? ON CONFLICT DO "
     "NOTHING;"
     "SELECT ID AS NEWID FROM Store_Items WHERE RID=? AND BUSINESS_ID=? AND SAVED='F'"},
    {"41368", {"BID"}, tickets_for_sale},  // of a raffle
    {"36545", {"BID"}, tickets_for_sale},  // of an event
};

// The pairs come in base64 or, under another name, plain.
std::map<std::string, std::string> parameter_pairs(const Request& request) {
    const std::string coded = parameter(request, "__Combo_Data64");
    return pairs_of(coded.empty() ? parameter(request, "__Combo_Data") : base64_decode(coded).value_or(""));
}

bool is_name(const std::string& text) {
    return !text.empty() && !std::isdigit(static_cast<unsigned char>(text[0])) &&
           std::all_of(text.begin(), text.end(), [](unsigned char c) { return std::isalnum(c) || c == '_'; });
}

void answer_script(const Request& request, Response& response) {
    const std::string& target = request.target;
    const size_t start = std::min(target.size(), target.find('?')) + 1;
    const std::string key =
        start < target.size() ? target.substr(start, target.find('&', start) - start) : "";
    if (!same_secret(key, options().script_key)) return answer_error(response, 403);
    const std::string variable = parameter(request, "Q_R_VAR"), number = parameter(request, "rnd");
    const auto* statement =
        std::find_if(std::begin(numbered_statements), std::end(numbered_statements),
                     [&number](const NumberedStatement& s) { return number == s.number; });
    if (!is_name(variable) || statement == std::end(numbered_statements)) return answer_error(response, 400);

    constexpr char no_record[] = "{FIELDCOUNT = 0, RECORDCOUNT = 0, FIELDS={}}";
    std::map<std::string, std::string> pairs = parameter_pairs(request);
    std::vector<std::string> values;
    for (const char* name : statement->parameters) values.push_back(pairs[name]);
    if (values[0].empty())
        return answer_text(response, refusal_text(variable, no_record, "A parameter is missing."));
    try {
        const Rows rows = Database::local().run_script(statement->sql, values);
        const std::string record = variable + "_DB_REC";
        std::string out = record + "=" + no_record + ";" + record +
                          ".FIELDCOUNT=" + std::to_string(rows.columns.size()) + ";" + record +
                          ".RECORDCOUNT=" + std::to_string(rows.rows.size()) + ";" + record + ".FIELDS.NAME=";
        write_names(out, rows);
        for (size_t i = 0; i < rows.columns.size(); i++) {
            out += ";" + record + "." + upper(rows.columns[i]) + "=";
            write_column(out, rows, i);
        }
        answer_text(response, out + ";" + variable + "_DB_WARNINGERROR=false;");
    } catch (const Database::Failure& failure) {
        if (failure.passes) throw;
        answer_text(response, refusal_text(variable, no_record, failure.reason));
    }
}

}  // namespace

void add_query_routes(Listener& server) {
    const auto statements = std::make_shared<Statements>();
    for (const std::string& folder : options().statement_folders)
        for (const std::string& fault : statements->add_folder(folder)) std::cerr << fault << "\n";
    server.get("/test_data\\.asp", [statements](const Request& request, Response& response) {
        answer_query(*statements, request, response);
    });
    server.get("/Script", answer_script);
}

}  // namespace server

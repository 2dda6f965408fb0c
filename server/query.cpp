/*
 * Lets a client run SQL over two routes and answers with a text of assignments that hold the
 * record. One route takes a whole statement and looks it up in a Statements object filled when the
 * routes are added; the other takes a number and a coded text, which must equal the code computed
 * here for that number. Both run the SQL known here with bound values and write the Rows column by
 * column. A Database::Failure becomes a refusal text with its reason, unless its passes flag is
 * set: then it is thrown on out of the handler.
 */
#include <algorithm>
#include <cctype>
#include <iostream>
#include <map>
#include <memory>
#include <regex>
#include <sstream>

#include "app/values/encoding.h"
#include "server/codec.h"
#include "server/database.h"
#include "server/listener.h"
#include "server/schema.h"
#include "server/statements.h"
#include "server/web.h"
#include "tools/statement_file.h"

namespace server {

namespace {

// A value as the app's record reader takes it. The reader joins lines and puts quotes and its variable's name
// in place of two signs that begin with "~~", so line ends and such signs are written as numbers.
void write_quoted(std::string& out, const std::string& value) {
    static constexpr char digits[] = "0123456789";
    out += '"';
    for (size_t i = 0; i < value.size(); i++) {
        const auto c = static_cast<unsigned char>(value[i]);
        // At the last character this is a zero byte, so a "~" at the end of a value is written
        // plainly.
        const char next = i + 1 < value.size() ? value[i + 1] : '\0';
        if (c == '"' || c == '\\') {
            out += '\\';
            out += value[i];
        } else if (c == '\n') {
            out += "\\n";
        } else if (c < 32 || (c == '~' && (next == '^' || next == '#'))) {
            out += '\\';
            // There are three digits even for small numbers, so a digit that follows in the value
            // can't join them: a tab before "5" becomes \0095, read as \009 and then 5. In "~^"
            // only the "~" is written as a number, \126^, which is enough to break up the sign.
            for (const int part : {c / 100, c / 10 % 10, c % 10}) out += digits[part];
        } else {
            out += value[i];
        }
    }
    out += '"';
}

// Writes only the braces and commas. The callback gets an index and must append that element to
// the same string itself; a count of 0 gives {}.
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

// Each column becomes one list in row order, so the same position in all the lists belongs to the
// same row. That is why a missing value needs an entry too: leaving it out would shift the ones
// behind it.
void write_column(std::string& out, const Rows& rows, size_t column) {
    const auto is_missing = [&](size_t row) {
        // The binary search needs rows.missing sorted by row and then by column.
        return std::binary_search(rows.missing.begin(), rows.missing.end(), std::make_pair(row, column));
    };
    write_list(out, rows.rows.size(), [&](size_t row) {
        // A missing value has an empty text in the rows, so only empty ones are looked up. The app
        // can then tell nil from "".
        if (rows.rows[row][column].empty() && is_missing(row))
            out += "nil";
        else
            write_quoted(out, rows.rows[row][column]);
    });
}

// The lambda takes unsigned char because toupper is undefined for negative values, which bytes
// above 127 can be as plain char.
std::string upper(std::string text) {
    std::transform(text.begin(), text.end(), text.begin(), [](unsigned char c) { return std::toupper(c); });
    return text;
}

// The answer to a statement, with the sign that the app replaces by its variable's name.
std::string record_text(const Rows& rows) {
    // A column id with the rows 7 and 8 gives
    // {FIELDCOUNT=1,RECORDCOUNT=2,FIELDS={NAME={"id"}},ID={"7","8"}}. FIELDS keeps the names as
    // the database gives them, while the keys of the lists are in capitals.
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

// Only the reason is quoted. The variable and the record go in as they are, so a caller must pass
// a checked name or the app's sign, and an empty record in the form of its own route.
std::string refusal_text(const std::string& variable, const std::string& record, const std::string& reason) {
    std::string out = variable + "_DB_REC=" + record + ";" + variable + "_DB_WARNINGERROR=true;" + variable +
                      "_DB_WARNINGERRORMESSAGE=";
    write_quoted(out, reason);
    return out + ";";
}

// The sent text serves only to find a statement and its values. The call points to SQL inside the
// Statements object, which therefore has to outlive the run.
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
    // This comes before the statement is looked at, so a wrong key gets 403 whatever else was
    // sent. A name or password that isn't base64 counts as wrong.
    if (!name || !password || !is_access_key(*name, *password)) return answer_error(response, 403);
    if (!text || text->empty()) return answer_error(response, 400);
    // Refusals travel in the same way as records, so the app finds them in the decoded text and
    // not in the status.
    answer_text(response, app::_Enc_base64(run_request(statements, *text)));
}

// A statement of sql/numbered.sql. Its values are bound by their names, in this order.
struct NumberedStatement {
    std::string sql;
    // A name that the statement uses twice stands here twice, once for each ? in the SQL.
    std::vector<std::string> names;
    std::string code;  // the text as the app sends it
};

std::map<std::string, NumberedStatement> read_numbered_statements() {
    static const std::regex marker("'@@(\\w+)@@'");
    const auto names_in = [](const std::string& text) {
        // The 1 picks the group inside the marker, so '@@x@@' gives x without quotes and signs.
        return std::vector<std::string>(std::sregex_token_iterator(text.begin(), text.end(), marker, 1), {});
    };
    const auto& [key1, key2] = options().script_statement_keys;
    std::map<std::string, NumberedStatement> by_number;
    std::istringstream file{std::string(sql_files.at("numbered"))};
    // A block with several numbers is stored under each; if a number comes again, the later block
    // replaces the earlier. From A='@@x@@' AND B='@@y@@' come the SQL A=? AND B=? and the names x,
    // y. The code is made from the text with its markers, as the values are sent apart from it.
    for (const StatementBlock& block : read_statements(file, "numbered.sql"))
        for (const std::string& number : numbers_of(block))
            by_number[number] = {std::regex_replace(block.text, marker, "?"), names_in(block.text),
                                 app::script_code(block.text, key1, key2)};
    return by_number;
}

// The pairs come in base64 or, under another name, plain.
std::map<std::string, std::string> parameter_pairs(const Request& request) {
    // The coded form wins when both are sent. If it can't be decoded, it counts as empty text, and
    // the plain form isn't tried.
    const std::string coded = parameter(request, "__Combo_Data64");
    return pairs_of(coded.empty() ? parameter(request, "__Combo_Data") : base64_decode(coded).value_or(""));
}

// The variable's name is written into the answer without quotes, so nothing but a plain name may
// pass: "a_1" does, "1a" and "" don't.
bool is_name(const std::string& text) {
    return !text.empty() && !std::isdigit(static_cast<unsigned char>(text[0])) &&
           std::all_of(text.begin(), text.end(), [](unsigned char c) { return std::isalnum(c) || c == '_'; });
}

void answer_script(const Request& request, Response& response) {
    const std::string& target = request.target;
    // The key is the first part of the query, without a name: in "/Script?abc&rnd=5" start is 8,
    // the "&" is at 11, and the 3 characters between are the key. Without a "?" start lies behind
    // the end and the key stays empty; without a "&" it reaches to the end.
    const size_t start = std::min(target.size(), target.find('?')) + 1;
    const std::string key =
        start < target.size() ? target.substr(start, target.find('&', start) - start) : "";
    if (!same_secret(key, options().script_key)) return answer_error(response, 403);
    const std::string variable = parameter(request, "Q_R_VAR"), number = parameter(request, "rnd");
    // Built by the first request that gets this far and kept from then on; requests that arrive
    // meanwhile on other threads wait for it.
    static const std::map<std::string, NumberedStatement> statements = read_numbered_statements();
    const auto found = statements.find(number);
    if (!is_name(variable) || found == statements.end()) return answer_error(response, 400);
    const NumberedStatement& statement = found->second;
    // Nothing is ever deciphered and run: what is sent has to be what is known here.
    if (parameter(request, "Q_RS") != statement.code) return answer_error(response, 400);

    constexpr char no_record[] = "{FIELDCOUNT = 0, RECORDCOUNT = 0, FIELDS={}}";
    std::map<std::string, std::string> pairs = parameter_pairs(request);
    std::vector<std::string> values;
    // A name that wasn't sent gives an empty text, so each ? still gets its value.
    for (const std::string& name : statement.names) values.push_back(pairs[name]);
    if (values[0].empty())
        return answer_text(response, refusal_text(variable, no_record, "A parameter is missing."));
    try {
        const Rows rows = Database::local().run_script(statement.sql, values);
        const std::string record = variable + "_DB_REC";
        // The empty record is assigned first because the assignments after it set fields inside it
        // and inside its FIELDS.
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

// Adding a statement also checks it on Database::local(), so the database must be open before this
// call. Faults are only printed, and the routes are added all the same.
void add_query_routes(Listener& server) {
    const auto statements = std::make_shared<Statements>();
    for (const std::string& folder : options().statement_folders)
        for (const std::string& fault : statements->add_folder(folder)) std::cerr << fault << "\n";
    // The handler holds a share of the statements, which keeps them alive after this function
    // returns. From here on they are only read.
    server.get("/test_data\\.asp", [statements](const Request& request, Response& response) {
        answer_query(*statements, request, response);
    });
    server.get("/Script", answer_script);
}

}  // namespace server

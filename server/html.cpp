/*
 * Builds complete HTML answers around a body that the caller has already put together. answer_page
 * wraps it in a fixed head with an inline style sheet, sets the status and headers, and hands the
 * page to the response. escape_html turns plain text into text that HTML shows literally;
 * answer_page uses it for the title, while the body passes through as markup.
 */
#include "server/html.h"

namespace server {

namespace {

// The sheet counts on the callers' tables: td:nth-last-child(2) lets the cell before the last one
// wrap and keep its line breaks, so a column added at the end of a table moves that effect.
constexpr std::string_view style = R"(
:root { color-scheme: light; --ink: #14181f; --muted: #667085; --line: #e4e7ec; --brand: #1557ff; }
* { box-sizing: border-box; }
body { margin: 0; background: #f5f7fa; color: var(--ink); font: 16px/1.5 system-ui, sans-serif; }
main { max-width: 1080px; margin: 0 auto; padding: 32px 24px 64px; }
main.narrow { max-width: 480px; }
h1 { font-size: 26px; margin: 0 0 8px; }
h2 { font-size: 20px; margin: 0 0 12px; }
p { margin: 0 0 16px; }
.muted { color: var(--muted); font-size: 13px; }
section > :last-child { margin-bottom: 0; }
section { background: #fff; border-radius: 14px; box-shadow: 0 1px 3px #14181f1f; padding: 24px; margin-top: 24px;
  overflow-x: auto; }
table { border-collapse: collapse; width: 100%; }
th { text-align: left; color: var(--muted); font-size: 13px; font-weight: 500; }
th, td { padding: 8px 16px 8px 0; border-bottom: 1px solid var(--line); vertical-align: middle; white-space: nowrap; }
td:nth-last-child(2) { white-space: pre-line; overflow-wrap: anywhere; min-width: 120px; }
td.actions { text-align: right; white-space: nowrap; padding-right: 0; }
td form { display: inline-flex; gap: 8px; margin: 0 0 0 8px; }
tr:last-child td { border-bottom: 0; }
button, .button { font: inherit; font-weight: 600; border: 1px solid var(--brand); border-radius: 12px; padding: 10px 16px;
  background: #fff; color: var(--brand); cursor: pointer; text-decoration: none; display: inline-block; }
button.filled, .button.filled { background: var(--brand); color: #fff; }
button.danger { border-color: #d92d20; color: #d92d20; }
button:hover, .button:hover { filter: brightness(.94); }
td button, td .button { padding: 4px 12px; border-radius: 8px; font-size: 14px; white-space: nowrap; }
input { font: inherit; font-size: 14px; width: 180px; padding: 4px 8px; border: 1px solid var(--line);
  border-radius: 8px; }
img { max-width: 100%; border-radius: 14px; display: block; }
.code { font: 600 26px/1.5 ui-monospace, monospace; letter-spacing: 1px; }
.good { color: #12a150; } .bad { color: #d92d20; }
)";

}  // namespace

// Works in one pass over the source, so the ampersands it writes are not escaped again: R&D grows
// from 3 to 7 bytes. Text that is already escaped would be escaped twice.
std::string escape_html(std::string_view text) {
    std::string escaped;
    escaped.reserve(text.size());
    for (char c : text) {
        switch (c) {
            case '&':
                escaped += "&amp;";
                break;
            case '<':
                escaped += "&lt;";
                break;
            case '>':
                escaped += "&gt;";
                break;
            case '"':
                escaped += "&quot;";
                break;
            case '\'':
                escaped += "&#39;";
                break;
            default:
                escaped += c;
        }
    }
    return escaped;
}

// Plain text inside body must have gone through escape_html before it gets here.
void answer_page(Response& response, std::string_view title, std::string_view body, int status) {
    std::string page = "<!doctype html>\n<html>\n<head><meta charset=\"utf-8\">";
    page += "<meta name=\"viewport\" content=\"width=device-width, initial-scale=1\"><title>";
    page += escape_html(title);
    page += "</title><style>";
    page += style;
    page += "</style></head>\n<body>";
    page += body;
    page += "</body>\n</html>\n";
    response.status = status;
    response.set_header("Cache-Control", "no-store");
    // default-src covers neither form-action nor frame-ancestors, so both are stated.
    // 'unsafe-inline' is needed for the style element written above; without it the page would
    // show unstyled.
    response.set_header("Content-Security-Policy",
                        "default-src 'none'; img-src 'self'; style-src 'unsafe-inline'; form-action 'self'; "
                        "frame-ancestors 'none'");
    response.set_content(page, "text/html; charset=utf-8");
}

}  // namespace server

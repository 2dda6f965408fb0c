// The page behind the link of a recovery message: it gives the account a temporary password.
#include "app/values/encoding.h"
#include "server/codec.h"
#include "server/database.h"
#include "server/html.h"
#include "server/listener.h"
#include "server/web.h"

namespace server {

namespace {

// Title and body go into the page as they are, so callers must pass values from the account
// through escape_html first.
void answer_recovery(Response& response, const std::string& title, const std::string& body) {
    answer_page(response, title,
                "<main class=narrow><section><h1>" + title + "</h1>" + body + "</section></main>");
}

// The link carries the address in coded form in E. LINK then tells the state: an empty
// RECOVERY_UNTIL means used, because give_password empties it, and a time that has been reached
// means over. Accounts without an address are left out, so an empty E can't pick one of them.
Rows account_of(const Request& request) {
    const auto& [first, second] = options().recovery_keys;
    return Database::local().run(
        "SELECT ID,EMAIL,FIRST_NAME,CASE WHEN RECOVERY_UNTIL='' THEN 'used' WHEN RECOVERY_UNTIL<=UTC() THEN "
        "'over' ELSE 'open' END AS LINK FROM Users WHERE EMAIL=? AND EMAIL<>''",
        {app::_dDen(parameter(request, "E"), first, second)});
}

// Any state other than used or over gets the last text, so callers should come here only when the
// link isn't open.
void refuse(Response& response, const Rows& account) {
    const std::string link = account.get("LINK");
    const char* reason =
        link == "used"
            ? "This link has been used already. If you still can't sign in, ask for a new one in the app."
        : link == "over"
            ? "This link has ended: it works for one hour. Please ask for a new one in the app."
            : "This link is incomplete or was changed. Please open it from the message again, or ask "
              "for a new one in the app.";
    answer_recovery(response, "Account recovery", std::string("<p>") + reason + "</p>");
}

// Messengers open links on their own to show a preview, so only the button uses it up.
void offer_password(const Request& request, Response& response) {
    const Rows account = account_of(request);
    if (account.get("LINK") != "open") return refuse(response, account);
    // The form names no address, so the button posts to the present one and E is sent along again.
    answer_recovery(response, "Account recovery",
                    "<p>Hello " + escape_html(account.get("FIRST_NAME")) +
                        ", here you get a temporary password for <b>" + escape_html(account.get("EMAIL")) +
                        "</b>. Your present one stops working then.</p>"
                        "<form method=post><button class=filled>Get a temporary password</button></form>");
}

void give_password(const Request& request, Response& response) {
    const Rows account = account_of(request);
    const std::string email = account.get("EMAIL"), password = random_token().substr(0, 10);
    Database& db = Database::local();
    // The condition in the UPDATE decides, not the earlier look at the account: of two presses at
    // once, the first empties RECOVERY_UNTIL and the second changes no row. Only a hash goes into
    // the table, made with the address as the account has it.
    db.run("UPDATE Users SET PASSWORD=?,RECOVERY_UNTIL='' WHERE ID=? AND RECOVERY_UNTIL>UTC()",
           {sha256(email + password + email), account.get("ID")});
    // The account is read anew because the first look may be out of date. After a double press it
    // would still say open, and refuse would call the link incomplete instead of used.
    if (db.changed() != 1) return refuse(response, account_of(request));
    answer_recovery(response, "Temporary password",
                    "<p class=code>" + password + "</p><p>Sign in to the app with <b>" + escape_html(email) +
                        "</b> and this password, then set your own in your profile.</p>"
                        "<p class=muted>It is shown only this once.</p>");
}

}  // namespace

// Both methods share one address, with or without a slash at the end: GET only shows the button,
// POST changes the password.
void add_recovery_routes(Listener& server) {
    server.get("/Recovery_Url/?", offer_password);
    server.post("/Recovery_Url/?", give_password);
}

}  // namespace server

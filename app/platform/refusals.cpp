/*
 * Tells refusals that a user can understand from all other errors, by comparing the server's
 * message with a fixed list.
 */
#include "app/platform/refusals.h"

#include <algorithm>
#include <string_view>

#include "app/values/dictionary.h"

namespace app {

// The server's rules say these.
static constexpr std::string_view reasons[] = {
    "The wallet balance is too low.",
    "This wallet is kept in another currency.",
    "The transfer has no recipient.",
    "This is more than you may transfer in a day.",
    "The gift code is not valid.",
    "This card is no longer among your payment methods. Please choose another one.",
    "There is no such raffle or event.",
    "There is no ticket with this number.",
    "There are no more tickets on sale: the draw is about to start or is over.",
    "This ticket is already sold. Please choose another number.",
    "This order has its driver already, or it is closed.",
    "This order has its driver. It is completed when he has delivered it.",
    "The order is already in work.",
    "The order is already paid.",
    "The order is closed."};

// The message has to equal an entry to the letter: without its full stop "The order is closed"
// gives "". The entries are also the keys that _Word translates, so a changed wording on the
// server needs the same change here and in the dictionary.
std::string reason_to_read(const Response& response) {
    const std::string& said = response.DB_WARNINGERRORMESSAGE;
    const bool is_known = std::find(std::begin(reasons), std::end(reasons), said) != std::end(reasons);
    return response.DB_WARNINGERROR == true && is_known ? _Word(said) : "";
}

}  // namespace app

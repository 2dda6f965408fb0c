#pragma once
#include <functional>
#include <string>

#include "app/display/registry.h"
#include "app/values/of_user.h"

// The wallet, and how something is paid. The server holds the money; screens read here what they may offer.
namespace app {

// The signed-in user's balance, as the server has told it last.
inline double _Wallet_Current_Balance = 0;
// What he owes the platform by now, told with it. The fee of a sale counts once his store has earned from it.
inline double _Wallet_Debt = 0;
// In which the wallet is kept: see is_money_of_wallet(). "" while nobody has told it.
inline std::string _Wallet_Currency;
inline const OfUser balance_of_user{_Wallet_Current_Balance, _Wallet_Debt, _Wallet_Currency};
// Asks for it, shows it in a label when one is named, and calls on_known. Without an answer it is 0 or what
// is owed, so that nobody pays from a balance that isn't known, the label shows "...", and on_unknown is
// called: free there what waits for the answer. By default the user is told of the network error where
// somebody waits.
void _Get_Wallet_Balance(const std::string& label = "", std::function<void()> on_known = {},
                         std::function<void()> on_unknown = {});

// Movements, newest first: "0" for none, otherwise records joined by "<br>", each with eight fields joined by
// "|": amount, type, order id, date, "", payment method, and for what was earned from a sale its price and
// all that the user has of it. Reports: 0 wallet and 1 all of the last 30 days,
// 2 unpaid orders, 3 all of this month, 4 wallet of the month before. A failure goes as for the balance.
void _Get_Wallet_Transactions(double user, double report,
                              std::function<void(const std::string& movements)> listener,
                              std::function<void()> on_unknown = {});

// At sign-in: if the user owes more than his credit limit, his vehicles and businesses stay idle until his
// wallet is filled again.
void Check_Initial_Wallet_Ballance();
// Says so where such an owner wants to work, and what he owes, as his wallet shows it.
void tell_idle(double debt);
// Refuses what a debt above the credit limit forbids: names both, and leads to topping up.
void tell_debt(const std::string& what_is_refused, double debt, double credit_limit);

// How a card has paid for a job. unanswered: the server doesn't say whether it was charged, and nothing else
// may pay for the job before it does.
enum class CardPayment { approved, refused, unanswered };
// Charges the card recorded with the job, once, and tells the latest who has asked. Where an answer is lost,
// it asks whether the card was charged before it charges it again. One that nobody answers for after three
// charges counts as refused: change_payment() (trips.h) then closes it, or finds that it has paid.
void _Pay_Credit_Card_Order(double job, std::function<void(CardPayment)> on_end);

// "Visa ....4242" for "Visa|4242", and "Cash" in the user's language.
std::string method_to_read(const std::string& method);
// Shows a payment method ("Visa|1234", "Cash|") as its logo and last digits.
void Display_Selected_Credit_Card_Shopping(const std::string& method, const Target& image,
                                           const Target& label);

}  // namespace app

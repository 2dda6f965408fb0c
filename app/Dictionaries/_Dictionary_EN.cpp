/*
 * Gives the English wording for texts whose key can't be shown as it stands. One call hands the
 * table to add_words as pairs, the key first and the text for the screen second. Three kinds of
 * keys have an entry: those with a meaning in brackets, which come out without it, those whose
 * English had to be worded differently, and those written in Spanish. Run after another table, it
 * replaces the translations of the keys that both contain.
 */
#include "app/Dictionaries/dictionaries.h"

namespace app {

// The screens are written in English, but for these: their texts are the keys of all other tables. What
// stands in brackets tells two meanings of a text apart.
void _Set_Dictionary_EN() {
    // A key has to stay exactly as the screens spell it, slips such as "amountor" included; a
    // better wording belongs in the second text. "Active [raffles]" and "Active [option]" both
    // give "Active" here, yet another language can give them two different words. Where a key
    // contains {amount}, its translation needs the same mark, or the amount has no place to go.
    // Long texts are split into adjacent literals, which C++ joins with nothing between them, so
    // the space that ends a piece counts: without it "people " and "joins" would run together.
    add_words({
        {"Active [raffles]", "Active"},
        {"Pickup [code]", "Pickup"},
        {"Delivery [code]", "Delivery"},
        {"Checkout [trip]", "Checkout"},
        {"Pending [counter]", "Pending"},
        {"Accept Order [counter]", "Accept Order"},
        {"GO [to work]", "GO"},
        {"OFF [from work]", "OFF"},
        {"All [zones]", "All"},
        {"Login [signed in]", "Login"},
        {"and [then]", "and"},
        {"Back [document]", "Back"},
        {"late [by minutes]", "late"},
        {"Businesses [found]", "Businesses"},
        {"Inactive [plan]", "Inactive"},
        {"Status [on sale]", "Status"},
        {"To proceed with this transfer you will be charged {amount}. Do you wish to proceed with this transfer? [fee]", "To proceed with this transfer you will be charged {amount}. Do you wish to proceed with this transfer?"},
        {"Security Code [alarm]", "Security Code"},
        {"Active [option]", "Active"},
        {"Inactive [option]", "Inactive"},
        {"Business [menu]", "Business"},
        {"Ride [movement]", "Ride"},
        {"Delivery [send a package]", "Delivery"},
        {"Order Details [movement]", "Order Details"},
        {"Login [guest]", "Login"},
        {"Checkout [button]", "Checkout"},
        {"Businesses [stores]", "Businesses"},
        {"Send again [code]", "Send again"},
        {"Finalized [raffle]", "Finalized"},
        {"Already have an account? Sign up now", "Don't have an account? Sign up now"},
        {"Nombre", "First Name"},
        {"Order Rejected", "Reject Order"},
        {"Order_ID:", "Order number:"},
        {"OTP:", "Pickup code:"},
        {"OTP2:", "Delivery code:"},
        {"Phone Number or Email address must contain at least 8 digits.",
         "The phone number or e-mail address must have at least 8 characters."},
        {"Huso Horario basado en", "Time zone"},
        {"Play games, collect tickets and win real money prizes. Up to $ 1000 USD every month. The more people "
         "joins the more money will giveaway.",
         "Play games, collect tickets and win real money prizes. Up to $1,000 USD every month. The more people "
         "join, the more money we give away."},
        {"The minimum transference must at least {amount}", "The minimum transfer must be at least {amount}"},
        {"There is not enough balance to bet. Try with a another amountor play another game to get more credits. You "
         "can also use our services to earn credits.",
         "There is not enough balance to bet. Try another amount, or play another game to get more coins. You can also "
         "use our services to earn coins."},
        {"You can receive a Reward or {amount} coins, if you watch a Reward Ad. Do you want to continue ?",
         "You can receive a reward of {amount} coins if you watch an advertisement. Do you want to continue?"},
        {"Mejoras en la visualizacion de transacciones.", "Your transactions are easier to read now."},
        {"No hay Ad", "No advertisement"},
        {"No tengo mas Ads que mostrarte por el momento, trata de nuevo !",
         "There is no advertisement to show you right now. Please try again."},
        {"Fallaste", "No reward"},
        {"No viste el Ad, no ganaste nada", "You didn't watch the advertisement to its end."},
        {"No lo viste completo", "No reward"},
        {"Solo te puedo recompensar si lo ves en su totalidad, trata de nuevo !",
         "The reward is for watching the whole advertisement. Please try again."},
    });
}

}  // namespace app

#pragma once
#include <string>

#include "app/values/globals.h"

// The ticket that is being bought: the lists of raffles and events choose what it is for, the ticket choice
// its number, the payment screen pays and books it. `_Pay_For_Tickets` and its amount are in globals.h.
namespace app {

inline double _Event_Type = 0;  // 0 a raffle, 1 an event with a raffle; 2 and 3 sell no tickets
inline std::string Sorteo_Id, Sorteo_Title, Sorteo_Descr, Sorteo_Precio;
inline std::string Sorteo_Zone;     // whose money its tickets cost
inline std::string Sorteo_DTime;    // of the draw: 2026_03_05_14_20
inline double Sorteo_nBoletos = 0;  // digits of a ticket number

inline std::string _Selected_Boleto_Number;          // with all its digits: 007
inline bool steps_back_to_ticket = false;            // the next choice begins with that number
inline std::string _Base_54_Selected_Boleto_Number;  // as the numbers for sale are listed

// A seller buys it for a customer while `_Customer_Buying_a_ticket_Process` is on.
inline std::string _Customer_Buying_a_ticket_ID, _Customer_Buying_a_ticket_Full_Name;

inline const OfUser raffle_of_user{Sorteo_Id,     Sorteo_Title, Sorteo_Descr,
                                   Sorteo_Precio, Sorteo_Zone,  Sorteo_DTime};
inline const OfUser ticket_of_user{_Selected_Boleto_Number, _Base_54_Selected_Boleto_Number,
                                   steps_back_to_ticket, _Customer_Buying_a_ticket_ID,
                                   _Customer_Buying_a_ticket_Full_Name};

}  // namespace app

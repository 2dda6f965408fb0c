#pragma once
#include <optional>
#include <string>

// The transaction that the order details are opened for: whoever goes to "25p" sets it before.
namespace app {

inline double _Get_Details_Order_Id = 0;
inline std::optional<double> _Get_Details_Order_Amount;  // below 0: paid by the user; unset: none was chosen
inline std::string _Get_Details_Order_Date;
inline std::string _Get_Details_Order_Dsc, _Get_Details_Order_Icon;  // as transaction_type() gives them
inline std::string _Get_Details_Order_CreditCard;                    // the payment method, or ""

}  // namespace app

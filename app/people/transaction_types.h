#pragma once
#include <string>

// How each kind of transaction is called and pictured, wherever one is named.
namespace app {

struct TransactionType {
    std::string title;  // in the user's language
    std::string icon;   // a picture among the resources, without its ".png"
};
// Not every list has every kind.
enum class TransactionList { movements, business_orders, customer_orders };

// By the type that the server gives it, compared as a whole. Both texts are empty for one that the list
// doesn't have.
TransactionType transaction_type(const std::string& type, TransactionList);

}  // namespace app

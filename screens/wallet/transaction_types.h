#pragma once
#include <string>

// How each kind of transaction is called and pictured, wherever one is named.
namespace app {

struct TransactionType {
    std::string title;  // in the user's language
    std::string icon;   // a picture among the resources, without its ".png"
};
// By the type that the server gives it, compared as a whole. Both texts are empty for an unknown one. A
// purchase reads as a sale for the one who `earns` by it.
TransactionType transaction_type(const std::string& type, bool earns = false);

}  // namespace app

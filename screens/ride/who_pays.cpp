#include "screens/ride/who_pays.h"

#include "app/values/dictionary.h"
#include "app/values/numbers.h"
#include "app/values/text.h"
#include "screens/ride/ride.h"

namespace app {

// The one who has asked for the job pays. Of a package he may be the sender or the receiver.
static std::string payer_of(const Ride& job) {
    switch (job.kind) {
        case Ride::Kind::ride:
            return _Word("The passenger pays");
        case Ride::Kind::package:
            return _Word("The customer pays");
        case Ride::Kind::store_delivery:
            return _Word("The store pays");
    }
    return "";
}

// What a customer hasn't paid for his order is the store's money: the driver takes it for the store, which
// marks the order as paid once it has it.
static std::string money_at_door(const Ride& job) {
    if (job.kind != Ride::Kind::store_delivery) return "";
    if (job.customer_owes == 0) return _Word("The customer has already paid.");
    return captioned(_Word("Cash from the customer, for the store"), _Currency_Format(job.customer_owes));
}

JobMoney who_pays(const Ride& job) {
    const std::string at_door = money_at_door(job);
    if (job.cost() == 0) return {.at_door = at_door};  // a store's own driver
    const std::string payer = payer_of(job);
    return {payer, captioned(payer, _Currency_Format(job.cost()) + " · " + _Word(job.payment)), at_door};
}

}  // namespace app

/*
 * Checks the texts that who_pays makes from a job: who pays, how much and by what means, and what
 * the driver is told for the door. The amount is the fare's total plus the bonus.
 */
#include "screens/ride/who_pays.h"

#include <gtest/gtest.h>

#include "screens/ride/ride.h"

using namespace app;

namespace {

TEST(WhoPays, StandsBesideTheAmountOfEveryJob) {
    using Kind = Ride::Kind;
    // A fare of 100 with a bonus of 20 is told as $120. Only store deliveries have a text for the
    // door, which depends on customer_owes alone. Without a fare there is no payer and no amount,
    // but the text for the door remains.
    const struct {
        Kind kind;
        double fare, bonus, customer_owes;
        const char *payment, *payer, *told, *at_door;
    } cases[] = {
        {Kind::ride, 100, 0, 0, "Cash", "The passenger pays", "The passenger pays: $100 · Cash", ""},
        {Kind::ride, 100, 20, 0, "Wallet", "The passenger pays", "The passenger pays: $120 · Wallet", ""},
        {Kind::package, 50, 0, 0, "Credit Card", "The customer pays", "The customer pays: $50 · Credit Card",
         ""},
        {Kind::store_delivery, 50, 0, 0, "Cash", "The store pays", "The store pays: $50 · Cash",
         "The customer has already paid."},
        {Kind::store_delivery, 50, 0, 209.5, "Wallet", "The store pays", "The store pays: $50 · Wallet",
         "Cash from the customer, for the store: $209.5"},
        // by the store's own driver
        {Kind::store_delivery, 0, 0, 0, "Cash", "", "", "The customer has already paid."},
        {Kind::store_delivery, 0, 0, 209, "Cash", "", "", "Cash from the customer, for the store: $209"},
    };
    int number = 0;
    for (const auto& c : cases) {
        // Names the row, counted from one, in the message of a failed expectation.
        SCOPED_TRACE("case " + std::to_string(++number));
        Ride job{.kind = c.kind, .customer_owes = c.customer_owes, .payment = c.payment, .bonus = c.bonus};
        job.fare.total = c.fare;
        const JobMoney money = who_pays(job);
        EXPECT_EQ(money.payer, c.payer);
        EXPECT_EQ(money.fare, c.told);
        EXPECT_EQ(money.at_door, c.at_door);
    }
}

}  // namespace

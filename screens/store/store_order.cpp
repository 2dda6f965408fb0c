/*
 * Turns a business record into a seller, reckons what an order costs and who gets which share, and
 * sends the order as a payment. payment_for() writes the receipt to a file under a new code and
 * hands that code to the server as a value of the booking. When on_booked() reports a store order,
 * finish_order() empties the cart of what was ordered, tells the store and has the receipt
 * completed. The code ties the two halves together, so the file's name and the value sent have to
 * stay the same.
 */
#include "screens/store/store_order.h"

#include "app/platform/due_files.h"
#include "app/platform/geofences.h"
#include "app/platform/notices.h"
#include "app/platform/settings.h"
#include "app/values/at_start.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/of_user.h"
#include "app/values/storage.h"
#include "app/values/text.h"
#include "app/values/web_text.h"
#include "screens/maps/kept_places.h"
#include "screens/store/cart.h"
#include "screens/wallet/cards.h"
#include "screens/wallet/payment_rules.h"
#include "screens/wallet/payments.h"
#include "store_order.sql.h"

namespace app {

static Response Dec_explosion_completed_resp{"Dec_explosion_completed_resp"};

// PLACE is one text with its parts divided by "|". They are picked by number, in the order in
// which the fields of Place are filled and not in the order of the text.
Seller seller_of(const Row& business) {
    const auto part = [place = business["PLACE"].text()](double n) { return _Pick_Value_C(place, n, "|"); };
    Seller seller{.id = business["ID"],
                  .name = business["BUSINESS_NAME"],
                  .owner = business["OWNER_ID"],
                  .phone = business["PHONE"],
                  .place = {part(3), part(1), part(2), part(6), part(5), part(7), part(4)},
                  .is_open = business.is("CURRENT_STATE"),
                  .delivers = business.is("DELIVERY") || business.is("DELIVERY_BY_OWN_BUSINESS"),
                  .has_pickup = business.is("PICKUP"),
                  .plan = business["PLAN_NAME"],
                  .commission_type = business["COMMISSION_TYPE"],
                  .commission = _Val(business["APP_COMMISSION"]),
                  .asked_at = business["ASKED_AT"]};
    // If a store offers neither way, its customers pick up their orders.
    if (!seller.delivers) seller.has_pickup = true;
    return seller;
}

// ---- what it costs

// What the platform takes of a sale by the business's plan, or by its own rate where that goes before plans.
static double commission_on(double sale, const Seller& seller, std::string& plan) {
    // The plan goes back through the reference on each way out. It is replaced only where the
    // platform's own rate applies.
    plan = seller.plan;
    if (!_Overwrite_All_Rates) {
        // The commission is a part and not a percentage: 0.1 on a sale of 40 gives 4. A fixed one
        // is the same for any sale.
        if (seller.commission_type == "% per Transaction") return sale * seller.commission;
        if (seller.commission_type == "Fixed per Transaction") return seller.commission;
        // A plan with neither of these two types costs nothing per sale. Only a seller without a
        // plan falls through to the platform's rate.
        if (!seller.plan.empty()) return 0;
    }
    plan = "overwrite all rates";
    return sale * _Rate_Commision;
}

// For example, items 40, delivery 5, tip 10 percent, usage 1, a commission of 0.1 and no card: the
// sale is 45, the tip 4 and the total 50. The business gets 45 - 4.5 + 4 = 44.5, the platform 5.5.
OrderCharges charges_of(const Seller& seller, double items, double metres, Handover handover,
                        double tip_percent) {
    OrderCharges charges{.items = items, .usage = _Platform_Usage_Charge_User};
    // On a pickup the delivery stays 0. A way of 2500 metres adds 2.5 times the rate per kilometre
    // to the basic charge.
    if (handover == Handover::delivery)
        charges.delivery =
            _Int(_Money(_Basic_Charge_for_Delivery + metres / 1000 * _Additional_Charge_for_Delivery_per_Km));
    charges.tip = cut_to_price(items * tip_percent / 100);
    // The commission is taken on items and delivery alone, so tip and usage have to stay out of
    // `sale`.
    const double sale = items + charges.delivery, without_fee = sale + charges.tip + charges.usage;
    // The card fee is reckoned on everything else the customer pays, tip and usage included, so it
    // has to come after them.
    if (payment_kind() == "Credit Card") charges.card_fee = _Money(card_fee_for(without_fee));
    charges.total = without_fee + charges.card_fee;
    const double commission = commission_on(sale, seller, charges.plan);
    charges.for_business = _Money(sale - commission + charges.tip);
    // Taken as what is left of the total, so that the shares add up to it. Commission, usage and
    // card fee all end up here.
    charges.for_platform = _Money(charges.total - charges.for_business);
    return charges;
}

// ---- the receipt, which the server joins with the order by its code

static std::string receipt_text(const StoreOrder& order) {
    const OrderCharges& charges = order.charges;
    const auto line = [](const char* name, double amount) {
        return line_end + " " + name + ": " + amount_in_receipt(amount);
    };
    const std::string totals = "\r\r" + line("Delivery", charges.delivery) + line("Tip", charges.tip) +
                               line("User Platform Usage", charges.usage) +
                               (charges.card_fee > 0 ? line("Card fee", charges.card_fee) : "") +
                               line("Total", charges.total);
    // Both forms of the receipt get the same totals, and the mark between them tells where the
    // second begins.
    return order.receipt.text + totals + "~~~~~~~~~~|~~~~~~~~~~" + order.receipt.base + totals;
}

static std::string new_code() {
    std::string code;
    for (int i = 0; i < 5; ++i) code += _RandomCod();
    return code;
}

// ---- once it stands

static void tell_store(const Row& order) {
    // The order is captured by copy, because the notice may be sent after the caller's row is
    // gone.
    once_settings_are_known([order] {
        send_notice({_W_Notification_Sound_New_Business_Order, order["STORE_PHONE"],
                     _W_Notification_Sound_New_Business_Order_T, order["STORE_NAME"]},
                    sql::order_waits_for_store, {{"Oid", order["ID"]}});
    });
}

static std::vector<void (*)()> cart_was_ordered;

void on_cart_ordered(void (*listener)()) { cart_was_ordered.push_back(listener); }

// finish_receipt() knows receipts among other files by this start, and cuts it off to get the
// code.
static const std::string receipt_start = "Receipt_";
static std::string receipt_file(const std::string& code) { return receipt_start + code + ".txt"; }

// Asked for both when the order is booked and when its file arrives, so it doesn't matter which of
// the two comes last.
static void complete_receipt(const std::string& code) {
    _Plain_Request("/DecBase64", {{"temp_code", code}}, Dec_explosion_completed_resp);
}

static bool take_out_of_cart(double customer, const std::string& order) {
    const DocumentsOf his(customer);  // somebody else may be signed in by now
    // The count before and after tells whether anything has left. If the lines are already gone,
    // the result is false and no listener runs again.
    const double items = items_in_cart();
    take_out_ordered(order);
    return items_in_cart() < items;
}

static void finish_order(double customer, const Row& answer) {
    // Other bookings are reported here too. Those without cart lines or of another kind are left
    // alone.
    if (!answer.has("CART_LINES") || answer["KIND"] != "STORE") return;
    // The cart is cleared first, whoever is signed in. With the conditions swapped, the lines
    // would stay with a customer who has signed out meanwhile. Only the listeners depend on the
    // current user.
    if (take_out_of_cart(customer, answer["CART_LINES"]) && customer == UserID)
        for (const auto tell : cart_was_ordered) tell();
    tell_store(answer);
    const std::string code = answer["CODE"];
    complete_receipt(code);
    send_file_until_there("$D_" + receipt_file(code));  // the app ended while it was on its way
}
static void finish_receipt(const std::string& file) {
    // From "Receipt_ab12.txt" this cuts 8 characters at the front and stops at the dot at 12,
    // which leaves "ab12".
    const size_t at = receipt_start.size();
    if (file.starts_with(receipt_start)) complete_receipt(file.substr(at, file.find('.') - at));
}
static const AtStart finishes_orders{[] {
    on_booked(finish_order);
    on_file_arrival(finish_receipt);
}};

// ---- the way to the server

static Payment payment_for(const StoreOrder& order) {
    // Each call makes a new code and writes a new file, before the payment that names it exists.
    const std::string code = new_code(), receipt = "$D_" + receipt_file(code);
    _Save_To_Disk(receipt, receipt_text(order));
    const OrderCharges& charges = order.charges;
    const Seller& seller = order.seller;
    const std::string kind = payment_kind();
    // Cash, the wallet and demo payments all go out with demo "T" and a card total of 0.
    const bool is_charged = kind == "Credit Card" && !_Payments_Demo;
    // The handover goes out as the number of its enumerator, delivery 0 and pickup 1, so their
    // order matters. The business's own fee comes from its share: with a rate of 0.02 and a share
    // of 50, `fee` is 1 and `fee_percent` 2.
    return {.booking = sql::place_order,
            .values = {{"rid", _Random_Digits(15)},
                       {"code", code},
                       {"OTP", _Random_Digits(6)},
                       {"id", UserID},
                       {"bid", seller.id},
                       {"DelMet", int(order.handover)},
                       {"PM", kind},
                       {"UCC", Selected_Credit_Card},
                       {"demo", is_charged ? "F" : "T"},
                       {"cost", charges.total},
                       {"DeliveryCharge", charges.delivery},
                       {"DeliveryTip", charges.tip},
                       {"Total_Platform_Usage", charges.usage},
                       {"AProv", charges.for_business},
                       {"APlat", charges.for_platform},
                       {"CreditFee", charges.card_fee},
                       {"PBP", charges.plan},
                       {"fee", _Money(charges.for_business * _Platform_Usage_Charge_Business)},
                       {"fee_percent", _Platform_Usage_Charge_Business * 100},
                       {"TDT", order.metres},
                       {"geo", geodata_of(seller.place, order.customer)},
                       {"Current_Business_GeoFence", work_zone(seller.place.lat(), seller.place.lon())},
                       {"asked_at", seller.asked_at},
                       {"lines", order.lines}},
            .about = order_from(seller.id),
            .card_total = is_charged ? charges.total : 0,
            .description = "eCommerce Payment",
            .file = receipt,
            .kind = PaymentKind::order};
}

std::string order_from(const std::string& store) { return "order from " + store; }

// The payment method is read again here while the charges are already fixed, so it has to be the
// one that charges_of() reckoned with.
void place_order(const StoreOrder& order, std::function<void(const PaymentEnd&)> on_end) {
    pay(payment_for(order), std::move(on_end));
}

}  // namespace app

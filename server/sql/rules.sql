-- What always holds, whichever statement writes.

-- Money

-- Sums of cents stay whole numbers: what no order can cost would end every reading of that wallet. Where the provider's
-- share is below 0, as after fixed fees on a small fare, the platform's is above the total. The two triggers hold the same
-- text, because none can watch both inserts and updates.

CREATE TRIGGER New_Amounts_Are_Possible BEFORE INSERT ON Orders
BEGIN
    SELECT CASE
        WHEN 'text' IN (typeof(NEW.AMOUNT_TOTAL_PAID), typeof(NEW.AMOUNT_FOR_PROVIDER), typeof(NEW.AMOUNT_FOR_PLATFORM))
            THEN RAISE(ABORT, 'An amount is not a number.')
        WHEN min(NEW.AMOUNT_TOTAL_PAID, NEW.AMOUNT_FOR_PLATFORM) < 0
          OR max(NEW.AMOUNT_TOTAL_PAID, abs(NEW.AMOUNT_FOR_PROVIDER), NEW.AMOUNT_FOR_PLATFORM) > 1e12
            THEN RAISE(ABORT, 'An amount is below 0 or too high.')
        WHEN NEW.AMOUNT_FOR_PROVIDER > 0
         AND WHOLE_CENTS(NEW.AMOUNT_FOR_PROVIDER + NEW.AMOUNT_FOR_PLATFORM) > WHOLE_CENTS(NEW.AMOUNT_TOTAL_PAID)
            THEN RAISE(ABORT, 'The shares are higher than the total.')
    END;
END;

CREATE TRIGGER Changed_Amounts_Are_Possible
BEFORE UPDATE OF AMOUNT_TOTAL_PAID, AMOUNT_FOR_PROVIDER, AMOUNT_FOR_PLATFORM ON Orders
BEGIN
    SELECT CASE
        WHEN 'text' IN (typeof(NEW.AMOUNT_TOTAL_PAID), typeof(NEW.AMOUNT_FOR_PROVIDER), typeof(NEW.AMOUNT_FOR_PLATFORM))
            THEN RAISE(ABORT, 'An amount is not a number.')
        WHEN min(NEW.AMOUNT_TOTAL_PAID, NEW.AMOUNT_FOR_PLATFORM) < 0
          OR max(NEW.AMOUNT_TOTAL_PAID, abs(NEW.AMOUNT_FOR_PROVIDER), NEW.AMOUNT_FOR_PLATFORM) > 1e12
            THEN RAISE(ABORT, 'An amount is below 0 or too high.')
        WHEN NEW.AMOUNT_FOR_PROVIDER > 0
         AND WHOLE_CENTS(NEW.AMOUNT_FOR_PROVIDER + NEW.AMOUNT_FOR_PLATFORM) > WHOLE_CENTS(NEW.AMOUNT_TOTAL_PAID)
            THEN RAISE(ABORT, 'The shares are higher than the total.')
    END;
END;

-- What is in the ledger stays as it was booked. The split of a trip may still come after its payment: the driver's phone
-- sends it when the trip is accepted, and nobody has earned from it before its end.
CREATE TRIGGER Booked_Keeps_Amounts
BEFORE UPDATE OF AMOUNT_TOTAL_PAID, AMOUNT_FOR_PROVIDER, AMOUNT_FOR_PLATFORM ON Orders
BEGIN
    SELECT RAISE(ABORT, 'The order is already paid.')
    WHERE NEW.AMOUNT_TOTAL_PAID <> OLD.AMOUNT_TOTAL_PAID
      AND (OLD.KIND IN ('TRIP', 'STORE') AND OLD.PAID = 'T' OR EXISTS (SELECT 1 FROM Movements WHERE ORDER_ID = OLD.ID))
       OR (NEW.AMOUNT_FOR_PROVIDER, NEW.AMOUNT_FOR_PLATFORM) <> (OLD.AMOUNT_FOR_PROVIDER, OLD.AMOUNT_FOR_PLATFORM)
      AND EXISTS (SELECT 1 FROM Movements WHERE ORDER_ID = OLD.ID AND USER_ID = OLD.DRIVER_ID);
END;

-- Once it has its driver, a trip costs what its passenger was told, with the bonus that he has offered.
CREATE TRIGGER Bonus_Is_Part_Of_Fare AFTER UPDATE OF ORDER_TYPE ON Orders
WHEN OLD.ORDER_TYPE = 'Ride Pending' AND NEW.ORDER_TYPE = 'Ride in Progress' AND NEW.AMOUNT_BONUS > 0
BEGIN
    UPDATE Orders SET AMOUNT_BONUS = 0, AMOUNT_TOTAL_PAID = TOTAL, CREDIT_CARD_FEE = FEE,
                      AMOUNT_FOR_PLATFORM = ROUND(AMOUNT_FOR_PLATFORM + FEE - CREDIT_CARD_FEE, 2),
                      AMOUNT_FOR_PROVIDER = ROUND(AMOUNT_FOR_PROVIDER + TOTAL - AMOUNT_TOTAL_PAID - FEE + CREDIT_CARD_FEE, 2)
    FROM (SELECT WITH_BONUS(NEW.AMOUNT_TOTAL_PAID, NEW.AMOUNT_BONUS, NEW.GEOFENCE) AS TOTAL,
                 WITH_BONUS(NEW.CREDIT_CARD_FEE, NEW.AMOUNT_BONUS, NEW.GEOFENCE) AS FEE)
    WHERE ID = NEW.ID;
END;

-- The driver's phone writes the shares that his plan gives, and nothing else: the passenger's card may have been refused
-- meanwhile.
CREATE TRIGGER Shares_Change_No_Fare AFTER UPDATE OF PLAN_NAME ON Orders
WHEN NEW.KIND = 'TRIP' AND (NEW.AMOUNT_TOTAL_PAID, NEW.CREDIT_CARD_FEE) <> (OLD.AMOUNT_TOTAL_PAID, OLD.CREDIT_CARD_FEE)
BEGIN
    UPDATE Orders SET AMOUNT_TOTAL_PAID = OLD.AMOUNT_TOTAL_PAID, CREDIT_CARD_FEE = OLD.CREDIT_CARD_FEE,
                      AMOUNT_FOR_PLATFORM = ROUND(OLD.AMOUNT_TOTAL_PAID - NEW.AMOUNT_FOR_PROVIDER, 2)
    WHERE ID = NEW.ID;
END;

-- The movements of a paid order went by its payment method: a late change of the method changes nothing.
CREATE TRIGGER Paid_Keeps_Method BEFORE UPDATE OF PAYMENT_METHOD ON Orders
WHEN OLD.PAID = 'T' AND NEW.PAYMENT_METHOD <> OLD.PAYMENT_METHOD
BEGIN
    SELECT RAISE(IGNORE);
END;

-- Who has used his wallet gets no zone with another money: what is in it, or comes back to it, stays what it is worth.
CREATE TRIGGER Wallet_Keeps_Its_Money BEFORE UPDATE OF GEOFENCE_REG ON Users
WHEN EXISTS (SELECT 1 FROM Balances JOIN Wallets w USING (USER_ID)
             WHERE USER_ID = NEW.ID AND OTHER_MONEY(w.CURRENCY, CURRENCY_OF(NEW.GEOFENCE_REG)))
BEGIN
    SELECT RAISE(IGNORE);
END;

-- The staff may name the currency of a zone later, or write it in another way: it is the same money.
CREATE TRIGGER Renamed_Money_Stays_The_Same AFTER UPDATE OF BASE_CURRENCY_INITIALS ON Settings
WHEN NEW.BASE_CURRENCY_INITIALS <> OLD.BASE_CURRENCY_INITIALS
BEGIN
    UPDATE Balances SET CURRENCY = NEW.BASE_CURRENCY_INITIALS
    WHERE CURRENCY = OLD.BASE_CURRENCY_INITIALS
      AND SETTINGS_OF((SELECT GEOFENCE_REG FROM Users WHERE ID = USER_ID)) = NEW.ID;
END;

CREATE TRIGGER Wallet_Pays_Nothing_Abroad BEFORE UPDATE OF PAYMENT_METHOD ON Orders
WHEN NEW.PAYMENT_METHOD = 'Wallet' AND OLD.PAYMENT_METHOD <> 'Wallet' AND NEW.ID IN (SELECT ID FROM Orders_Abroad WHERE ID = NEW.ID)
BEGIN
    SELECT RAISE(IGNORE);
END;

-- What a new order must fulfil. These are one trigger, because the first line goes before all others.
CREATE TRIGGER New_Order_Is_Allowed BEFORE INSERT ON Orders
BEGIN
    -- A repeated request has a number that its payer has used: it does nothing.
    SELECT RAISE(IGNORE)
    WHERE NEW.KIND <> 'FEE'
      AND EXISTS (SELECT 1 FROM Orders WHERE PASSENGER_ID = NEW.PASSENGER_ID AND ORDER_NUMBER = NEW.ORDER_NUMBER
                                         AND ORDER_NUMBER <> '' AND KIND <> 'FEE');

    -- So does a request for a driver that arrives after it was cancelled.
    SELECT RAISE(IGNORE)
    WHERE NEW.KIND = 'TRIP' AND EXISTS (SELECT 1 FROM Ended_Requests WHERE CODE = NEW.TEMPORARY_TRANSACTION_CODE);

    -- A trip that is cancelled where prices are in another money than the wallet costs nothing.
    SELECT RAISE(IGNORE)
    FROM Wallets
    WHERE USER_ID = NEW.PASSENGER_ID AND NEW.KIND = 'FEE'
      AND NEW.ORDER_TYPE IN ('Ride Cancelled by Customer', 'Ride Cancelled by Driver')
      AND OTHER_MONEY(CURRENCY, CURRENCY_OF(NEW.GEOFENCE));

    SELECT RAISE(ABORT, 'This wallet is kept in another currency.')
    FROM Wallets payer
    WHERE payer.USER_ID = NEW.PASSENGER_ID AND NEW.PAYMENT_METHOD = 'Wallet' AND NEW.AMOUNT_TOTAL_PAID > 0
      AND CASE WHEN NEW.KIND = 'STORE' OR NEW.ORDER_TYPE IN ('Ride Pending', 'Wallet Debit - Purchase Ticket')
               THEN OTHER_MONEY(CURRENCY, CURRENCY_OF(NEW.GEOFENCE))
               WHEN NEW.ORDER_TYPE = 'Wallet Transfer'
               THEN OTHER_MONEY(CURRENCY, (SELECT CURRENCY FROM Wallets WHERE USER_ID = NEW.DRIVER_ID)) END;

    SELECT RAISE(ABORT, 'The wallet balance is too low.')
    WHERE (NEW.KIND = 'WALLET' AND NEW.ORDER_TYPE IN ('Wallet Transfer', 'Wallet Withdraw', 'Payment for Business Plan')
           -- A customer's ticket is paid with what a seller has just given for it.
           OR NEW.ORDER_TYPE = 'Wallet Debit - Purchase Ticket' AND NEW.FOR_ORDER_NUMBER = ''
           OR NEW.KIND = 'STORE' AND NEW.PAYMENT_METHOD = 'Wallet'
           OR NEW.ORDER_TYPE = 'Ride Pending' AND NEW.PAYMENT_METHOD = 'Wallet' AND NEW.AMOUNT_TOTAL_PAID > 0)
      AND COALESCE((SELECT CENTS FROM Balances WHERE USER_ID = NEW.PASSENGER_ID), 0) < WHOLE_CENTS(NEW.AMOUNT_TOTAL_PAID);

    -- Money that nobody would get stays where it is: a closed account has no wallet that anybody can open.
    SELECT RAISE(ABORT, 'The transfer has no recipient.')
    WHERE NEW.ORDER_TYPE = 'Wallet Transfer' AND NOT EXISTS (SELECT 1 FROM Users WHERE ID = NEW.DRIVER_ID AND STATUS = 'T');

    -- As the settings of its zone say. A ticket that a seller pays for a customer is no such transfer.
    SELECT RAISE(ABORT, 'This is more than you may transfer in a day.')
    FROM Settings
    WHERE ID = SETTINGS_OF(NEW.GEOFENCE) AND NEW.ORDER_TYPE = 'Wallet Transfer' AND NEW.WALLET_DESCRIPTION <> 'Ticket'
      AND (SELECT COALESCE(-SUM(CENTS), 0) FROM Movements
           WHERE USER_ID = NEW.PASSENGER_ID AND MTYPE = 'Amount Transfered to Another Account' AND FECHO >= date(NOW()))
          + WHOLE_CENTS(NEW.AMOUNT_TOTAL_PAID) > WHOLE_CENTS(MAX_AMOUNT_WALLET_TRANSFERS_PER_DAY);

    -- A gift code is asked for before it is redeemed, and wrong questions are few (Gift_Code_Pauses). Unasked, one that
    -- exists answers like one that doesn't.
    SELECT RAISE(IGNORE)
    WHERE NEW.ORDER_TYPE = 'Wallet Gift Card'
      AND NOT EXISTS (SELECT 1 FROM Gift_Code_Tries WHERE USER_ID = NEW.PASSENGER_ID AND PIN = NEW.GIFT_PIN);

    SELECT RAISE(ABORT, 'The gift code is not valid.')
    WHERE NEW.ORDER_TYPE = 'Wallet Gift Card'
      AND NOT EXISTS (SELECT 1 FROM Open_Gift_Cards WHERE PIN = NEW.GIFT_PIN AND AMOUNT = NEW.AMOUNT_TOTAL_PAID);

    -- A code without an area is good in all of them.
    SELECT RAISE(ABORT, 'This wallet is kept in another currency.')
    FROM Gift_Cards g JOIN Wallets w ON w.USER_ID = NEW.PASSENGER_ID
    WHERE NEW.ORDER_TYPE = 'Wallet Gift Card' AND g.PIN = NEW.GIFT_PIN AND g.GEOFENCE <> ''
      AND OTHER_MONEY(w.CURRENCY, CURRENCY_OF(g.GEOFENCE));

    -- Unless payments are a demo, what came from a card was charged to a card of the same user, and is booked once.
    SELECT RAISE(ABORT, 'No card was charged for this payment.')
    WHERE (NEW.ORDER_TYPE IN ('Wallet Recharge', 'Ticket Purchase') OR NEW.KIND = 'STORE' AND NEW.PAYMENT_METHOD = 'Credit Card')
      AND (SELECT PAYMENTS_DEMO FROM Settings WHERE ID = SETTINGS_OF(NEW.GEOFENCE)) IS NOT 'T'
      AND NOT EXISTS (SELECT 1 FROM Open_Charges
                      WHERE PAYER = NEW.PASSENGER_ID AND CENTS = WHOLE_CENTS(NEW.AMOUNT_TOTAL_PAID)
                        AND FOR_NUMBER IN (NEW.ORDER_NUMBER, '') AND FOR_STORE = (NEW.KIND = 'STORE'));

    -- It was removed on another phone of its user.
    SELECT RAISE(ABORT, 'This card is no longer among your payment methods. Please choose another one.')
    WHERE NEW.ORDER_TYPE = 'Ride Pending'
      AND EXISTS (SELECT 1 FROM Gateway_Cards WHERE CARD_TOKEN = NEW.CARD_TOKEN AND REMOVED = 'T');

    -- One driver delivers a store order.
    SELECT RAISE(ABORT, 'This order has its driver already, or it is closed.')
    WHERE NEW.KIND = 'TRIP' AND NEW.ORDER_ID_FOR_BUSINESS <> 0
      AND (EXISTS (SELECT 1 FROM Orders WHERE ORDER_ID_FOR_BUSINESS = NEW.ORDER_ID_FOR_BUSINESS
                                          AND ORDER_TYPE = 'Ride in Progress' AND TRIP_ENDED_BY_DRIVER = 'F')
           OR EXISTS (SELECT 1 FROM Orders WHERE ID = NEW.ORDER_ID_FOR_BUSINESS
                                             AND ORDER_TYPE IN ('eCommerce Sale', 'eCommerce Cancelled by Business')));
END;

CREATE TRIGGER Gift_Card_Is_Used AFTER INSERT ON Orders WHEN NEW.ORDER_TYPE = 'Wallet Gift Card'
BEGIN
    UPDATE Gift_Cards SET USED_BY = NEW.PASSENGER_ID, USED_AT = NOW() WHERE PIN = NEW.GIFT_PIN;
END;

CREATE TRIGGER Charge_Is_Booked AFTER INSERT ON Orders
WHEN NEW.ORDER_TYPE IN ('Wallet Recharge', 'Ticket Purchase')
  OR NEW.PAYMENT_METHOD = 'Credit Card' AND (NEW.KIND = 'STORE' OR NEW.ORDER_TYPE = 'Wallet Admin Credit')
BEGIN
    UPDATE Gateway_Charges SET BOOKED = 'T'
    WHERE ORDER_NUMBER = (SELECT ORDER_NUMBER FROM Open_Charges
                          WHERE PAYER = NEW.PASSENGER_ID AND CENTS = WHOLE_CENTS(NEW.AMOUNT_TOTAL_PAID)
                            AND (FOR_NUMBER = NEW.ORDER_NUMBER OR FOR_NUMBER = '' AND NEW.ORDER_TYPE = 'Wallet Recharge')
                          ORDER BY FOR_NUMBER = '' LIMIT 1);
END;

-- A card pays a trip by being charged for it, and at once: its passenger may cancel before the driver's phone tells so.
CREATE TRIGGER Charge_Pays_Trip AFTER INSERT ON Gateway_Charges WHEN NEW.DESCRIPTION = 'Ride Payment'
BEGIN
    UPDATE Orders SET PAID = 'T' WHERE ORDER_NUMBER = NEW.ORDER_NUMBER AND KIND = 'TRIP' AND PAID = 'F';
END;

CREATE TRIGGER Nothing_Else_Pays_By_Card BEFORE UPDATE OF PAID ON Orders
WHEN NEW.PAID = 'T' AND OLD.PAID = 'F' AND NEW.KIND = 'TRIP' AND NEW.PAYMENT_METHOD = 'Credit Card' AND NEW.AMOUNT_TOTAL_PAID > 0
 AND (SELECT PAYMENTS_DEMO FROM Settings WHERE ID = SETTINGS_OF(NEW.GEOFENCE)) IS NOT 'T'
 AND NOT EXISTS (SELECT 1 FROM Gateway_Charges WHERE ORDER_NUMBER = NEW.ORDER_NUMBER AND DESCRIPTION = 'Ride Payment')
BEGIN
    SELECT RAISE(ABORT, 'No card was charged for this payment.');
END;

CREATE TRIGGER New_Order_Paid_At AFTER INSERT ON Orders WHEN NEW.PAID = 'T' AND NEW.PAID_DATE = ''
BEGIN
    UPDATE Orders SET PAID_DATE = NEW.FECHO WHERE ID = NEW.ID;
END;

-- A cash order of a store waits for its money with a day in 1900.
CREATE TRIGGER Order_Paid_At AFTER UPDATE OF PAID ON Orders WHEN NEW.PAID = 'T' AND NEW.PAID_DATE < '1901'
BEGIN
    UPDATE Orders SET PAID_DATE = NOW() WHERE ID = NEW.ID;
END;

-- Cards

-- A card is added once. The answer may get lost, and the user may remove the card on another phone before the request comes
-- again.
CREATE TRIGGER Removed_Card_Ends_Its_Request AFTER DELETE ON Cards WHEN OLD.RID <> ''
BEGIN
    INSERT OR IGNORE INTO Ended_Requests (CODE) VALUES (OLD.RID);
END;

CREATE TRIGGER Removed_Card_Stays_Removed BEFORE INSERT ON Cards
WHEN EXISTS (SELECT 1 FROM Ended_Requests WHERE CODE = NEW.RID)
BEGIN
    SELECT RAISE(IGNORE);
END;

-- Tickets

-- A ticket is refused when its order came too late or when somebody else has it. A card has been charged before that: its
-- money goes to the wallet in place of the ticket.
CREATE TRIGGER Ticket_Is_For_Sale BEFORE INSERT ON Tickets
BEGIN
    -- A repeated request
    SELECT RAISE(IGNORE)
    WHERE NEW.ORDER_ID <> 0 AND EXISTS (SELECT 1 FROM Tickets WHERE EVENT_ID = NEW.EVENT_ID
                                          AND BOLETO_BASE_10 = NEW.BOLETO_BASE_10 AND ORDER_ID = NEW.ORDER_ID);

    UPDATE Orders SET ORDER_TYPE = 'Wallet Admin Credit'
    WHERE ID = NEW.ORDER_ID AND ORDER_TYPE = 'Ticket Purchase'
      AND (EXISTS (SELECT 1 FROM Tickets WHERE EVENT_ID = NEW.EVENT_ID AND BOLETO_BASE_10 = NEW.BOLETO_BASE_10)
           OR NOT EXISTS (SELECT 1 FROM Ticket_Sales WHERE EVENT_ID = NEW.EVENT_ID AND ENDS_AT > Orders.FECHO
                                                       AND NEW.BOLETO_BASE_10 BETWEEN 0 AND LAST_NUMBER));
    SELECT RAISE(IGNORE) WHERE EXISTS (SELECT 1 FROM Orders WHERE ID = NEW.ORDER_ID AND ORDER_TYPE = 'Wallet Admin Credit');

    -- Without an order it is a prize: for these there is no closing time.
    SELECT CASE
        WHEN NOT EXISTS (SELECT 1 FROM Ticket_Sales WHERE EVENT_ID = NEW.EVENT_ID)
            THEN RAISE(ABORT, 'There is no such raffle or event.')
        WHEN NOT EXISTS (SELECT 1 FROM Ticket_Sales
                         WHERE EVENT_ID = NEW.EVENT_ID AND NEW.BOLETO_BASE_10 BETWEEN 0 AND LAST_NUMBER)
            THEN RAISE(ABORT, 'There is no ticket with this number.')
        WHEN NEW.ORDER_ID <> 0
         AND NOT EXISTS (SELECT 1 FROM Orders WHERE ID = NEW.ORDER_ID
                                                AND ORDER_TYPE IN ('Ticket Purchase', 'Wallet Debit - Purchase Ticket'))
            THEN RAISE(ABORT, 'This payment was not for a ticket.')
        WHEN NEW.ORDER_ID <> 0
         AND NOT EXISTS (SELECT 1 FROM Ticket_Sales JOIN Orders o ON o.ID = NEW.ORDER_ID
                         WHERE EVENT_ID = NEW.EVENT_ID AND ENDS_AT > o.FECHO)
            THEN RAISE(ABORT, 'There are no more tickets on sale: the draw is about to start or is over.')
        WHEN EXISTS (SELECT 1 FROM Tickets WHERE EVENT_ID = NEW.EVENT_ID AND BOLETO_BASE_10 = NEW.BOLETO_BASE_10)
            THEN RAISE(ABORT, 'This ticket is already sold. Please choose another number.')
    END;
END;

CREATE TRIGGER Tickets_Are_Counted AFTER INSERT ON Tickets
BEGIN
    UPDATE Raffles SET SOLD = SOLD + 1 WHERE ID = NEW.EVENT_ID;
END;

CREATE TRIGGER Lost_Tickets_Are_Counted AFTER DELETE ON Tickets
BEGIN
    UPDATE Raffles SET SOLD = SOLD - 1 WHERE ID = OLD.EVENT_ID;
END;

-- Accounts

-- Nobody waits for the driver or the stores of an account that is closed, or that the staff disables. What is under way goes on:
-- the passenger in his car gets where she wants to, and an open order keeps its money until it is handed over or rejected.
CREATE TRIGGER Disabled_Account_Takes_No_Work AFTER UPDATE OF STATUS ON Users WHEN NEW.STATUS = 'F' AND OLD.STATUS <> 'F'
BEGIN
    UPDATE Vehicles SET CURRENT_STATE = 'F' WHERE DRIVER_ID = NEW.ID;
    UPDATE Businesses SET CURRENT_STATE = 'F' WHERE OWNER_ID = NEW.ID;
END;

-- His phone may still be signed in. (What he drives, Cars_Ready leaves out.)
CREATE TRIGGER Disabled_Owner_Opens_No_Store AFTER UPDATE OF CURRENT_STATE ON Businesses
WHEN NEW.CURRENT_STATE = 'T' AND (SELECT STATUS FROM Users WHERE ID = NEW.OWNER_ID) = 'F'
BEGIN
    UPDATE Businesses SET CURRENT_STATE = 'F' WHERE ID = NEW.ID;
END;

-- Trips and store orders

-- A vehicle may lose its plan or its approval while it is online. A trip under way goes on, and is shared by the plan that it
-- was accepted with. A driver who has crossed a border online earns nothing there: his wallet is in another money.
CREATE TRIGGER Only_Ready_Vehicles_Get_Jobs BEFORE UPDATE OF VEHICLE_ID ON Orders
WHEN NEW.KIND = 'TRIP' AND NEW.VEHICLE_ID <> OLD.VEHICLE_ID
 AND (NOT EXISTS (SELECT 1 FROM Cars_Ready WHERE ID = NEW.VEHICLE_ID)
      OR NEW.OWN_DRIVER_ID = 0
         AND OTHER_MONEY((SELECT CURRENCY FROM Cars_Ready WHERE ID = NEW.VEHICLE_ID), CURRENCY_OF(NEW.GEOFENCE)))
BEGIN
    SELECT RAISE(IGNORE);
END;

-- A driver gets no job that he has rejected: his "accept" may arrive later. Nor one for less than he was told: its passenger
-- may have taken a bonus back meanwhile.
CREATE TRIGGER Drivers_Get_What_They_Took BEFORE UPDATE OF VEHICLE_ID ON Orders
WHEN NEW.KIND = 'TRIP' AND NEW.VEHICLE_ID <> OLD.VEHICLE_ID
 AND (EXISTS (SELECT 1 FROM Rejections WHERE ORDER_ID = NEW.ID AND VEHICLE_ID = NEW.VEHICLE_ID)
      OR EXISTS (SELECT 1 FROM Told_Bonuses
                 WHERE ORDER_ID = NEW.ID AND VEHICLE_ID = NEW.VEHICLE_ID AND BONUS > OLD.AMOUNT_BONUS))
BEGIN
    SELECT RAISE(IGNORE);
END;

CREATE TRIGGER Trip_Keeps_Its_Plan AFTER UPDATE OF VEHICLE_ID ON Orders
WHEN NEW.KIND = 'TRIP' AND NEW.VEHICLE_ID <> OLD.VEHICLE_ID
BEGIN
    INSERT OR REPLACE INTO Trip_Plans (TRIP_ID, PLAN_NAME, COMMISSION_TYPE, APP_COMMISSION)
    SELECT NEW.ID, PLAN_NAME, COMMISSION_TYPE, APP_COMMISSION FROM Cars_Ready WHERE ID = NEW.VEHICLE_ID;
END;

-- When he should be at the pickup, seven minutes for each kilometre. Up to then his passenger can cancel without a fee.
CREATE TRIGGER Driver_Sets_Out AFTER UPDATE OF ORDER_TYPE ON Orders
WHEN OLD.ORDER_TYPE = 'Ride Pending' AND NEW.ORDER_TYPE = 'Ride in Progress'
BEGIN
    UPDATE Orders SET DRIVER_ARRIVES_AT = datetime(UTC(), '+' || MINUTES || ' minutes')
    FROM (SELECT max(5, 1 + COALESCE(CAST(7 * NULLIF(METERS(CURRENT_LAT, CURRENT_LON, NEW.LAT1, NEW.LON1), 99999999) / 1000
                                          AS INTEGER), 0)) AS MINUTES
          FROM Vehicles WHERE ID = NEW.VEHICLE_ID)
    WHERE ID = NEW.ID;
END;

-- A business may take a sold order back into work, so a sale is not among these.
CREATE TRIGGER Closed_Stays_Closed BEFORE UPDATE OF ORDER_TYPE ON Orders
WHEN NEW.ORDER_TYPE <> OLD.ORDER_TYPE
 AND OLD.ORDER_TYPE IN ('Ride', 'Ride Cancelled by Customer', 'Ride Cancelled by Driver', 'eCommerce Cancelled by Business')
BEGIN
    SELECT RAISE(ABORT, 'The order is closed.');
END;

-- Nor can one be rejected from which the owner has earned, or that a driver brings, even when it was taken back to the first
-- state: its customer would get both the goods and the money.
CREATE TRIGGER Business_Rejects_Only_New_Orders BEFORE UPDATE OF ORDER_TYPE ON Orders
WHEN NEW.ORDER_TYPE = 'eCommerce Cancelled by Business' AND OLD.ORDER_TYPE <> 'eCommerce Cancelled by Business'
 AND (OLD.ORDER_TYPE <> 'eCommerce Sale Pending'
      OR EXISTS (SELECT 1 FROM Movements WHERE ORDER_ID = OLD.ID AND MTYPE = 'Earned from eCommerce Sale')
      OR EXISTS (SELECT 1 FROM Orders WHERE ORDER_ID_FOR_BUSINESS = OLD.ID AND ORDER_TYPE = 'Ride in Progress'
                                        AND TRIP_ENDED_BY_DRIVER = 'F'))
BEGIN
    SELECT RAISE(ABORT, 'The order is already in work.');
END;

-- The owner may have two phones: what one has rejected can't be paid in cash at the other. (A card's late approval is booked
-- and refunded.)
CREATE TRIGGER Rejected_Takes_No_Cash BEFORE UPDATE OF PAID ON Orders
WHEN NEW.PAID = 'T' AND OLD.PAID = 'F' AND OLD.ORDER_TYPE = 'eCommerce Cancelled by Business' AND OLD.PAYMENT_METHOD = 'Cash'
BEGIN
    SELECT RAISE(ABORT, 'The order is closed.');
END;

CREATE TRIGGER Trip_Is_Complete AFTER UPDATE OF PAID, TRIP_ENDED_BY_DRIVER ON Orders
WHEN NEW.KIND = 'TRIP' AND NEW.ORDER_TYPE = 'Ride in Progress' AND NEW.PAID = 'T' AND NEW.TRIP_ENDED_BY_DRIVER = 'T'
BEGIN
    UPDATE Orders SET ORDER_TYPE = 'Ride' WHERE ID = NEW.ID;
END;

-- After a trip a driver is shown to passengers only when his phone says that he is back: until then it looks for no jobs. The
-- parked drivers of the demo world are back at once.
CREATE TRIGGER Driver_Rests_After_Trip AFTER UPDATE OF ORDER_TYPE, TRIP_ENDED_BY_DRIVER ON Orders
WHEN NEW.KIND = 'TRIP' AND OLD.ORDER_TYPE = 'Ride in Progress' AND OLD.TRIP_ENDED_BY_DRIVER = 'F'
 AND (NEW.TRIP_ENDED_BY_DRIVER = 'T' OR NEW.ORDER_TYPE IN ('Ride Cancelled by Customer', 'Ride Cancelled by Driver'))
BEGIN
    UPDATE Vehicles SET CURRENT_STATE = 'F'
    WHERE ID = NEW.VEHICLE_ID AND (SELECT EMAIL FROM Users WHERE ID = Vehicles.DRIVER_ID) <> '';
END;

-- A passenger waits for one driver: a new request ends the one that nobody has taken. What a store sends has an order. (The sign +
-- keeps the planner from looking for it among all that have none.)
CREATE TRIGGER New_Request_Ends_The_Last AFTER INSERT ON Orders
WHEN NEW.KIND = 'TRIP' AND NEW.ORDER_TYPE = 'Ride Pending' AND NEW.ORDER_ID_FOR_BUSINESS = 0
BEGIN
    DELETE FROM Orders WHERE PASSENGER_ID = NEW.PASSENGER_ID AND KIND = 'TRIP' AND ORDER_TYPE = 'Ride Pending'
                         AND VEHICLE_ID = 0 AND +ORDER_ID_FOR_BUSINESS = 0 AND ID <> NEW.ID;
END;

CREATE TRIGGER Ended_Request_Stays_Ended AFTER DELETE ON Orders
WHEN OLD.KIND = 'TRIP' AND OLD.TEMPORARY_TRANSACTION_CODE <> ''
BEGIN
    INSERT OR IGNORE INTO Ended_Requests (CODE) VALUES (OLD.TEMPORARY_TRANSACTION_CODE);
END;

-- A store order follows the trip that delivers it, and both have the same two codes.

CREATE TRIGGER Delivery_Is_Requested AFTER INSERT ON Orders
WHEN NEW.KIND = 'TRIP' AND NEW.ORDER_ID_FOR_BUSINESS <> 0
BEGIN
    -- A second request ends the first, which nobody has taken.
    DELETE FROM Orders WHERE ORDER_ID_FOR_BUSINESS = NEW.ORDER_ID_FOR_BUSINESS AND ORDER_TYPE = 'Ride Pending'
                         AND VEHICLE_ID = 0 AND ID <> NEW.ID;
    -- The checkout draws one code only; the first trip brings what the order lacks.
    UPDATE Orders SET OTP = CASE OTP WHEN '' THEN NEW.OTP ELSE OTP END, OTP2 = CASE OTP2 WHEN '' THEN NEW.OTP2 ELSE OTP2 END
    WHERE ID = NEW.ORDER_ID_FOR_BUSINESS AND KIND = 'STORE';
    UPDATE Orders SET DELIVERY = 'T', DELIVERY_RESTAURANT = 'T', (OTP, OTP2) =
        (SELECT s.OTP, s.OTP2 FROM Orders s WHERE s.ID = NEW.ORDER_ID_FOR_BUSINESS)
    WHERE ID = NEW.ID AND EXISTS (SELECT 1 FROM Orders WHERE ID = NEW.ORDER_ID_FOR_BUSINESS AND KIND = 'STORE');
END;

-- Nobody is to come for an order that is not to be delivered now.
CREATE TRIGGER Undelivered_Order_Asks_For_No_Driver AFTER UPDATE OF ORDER_TYPE ON Orders
WHEN NEW.KIND = 'STORE' AND NEW.ORDER_TYPE NOT IN ('eCommerce Delivery Pending', 'eCommerce Delivery in Progress')
BEGIN
    DELETE FROM Orders WHERE ORDER_ID_FOR_BUSINESS = NEW.ID AND ORDER_TYPE = 'Ride Pending' AND VEHICLE_ID = 0;
END;

-- The driver on the road knows best that it is under way, also if its business has taken it back or closed it meanwhile.
CREATE TRIGGER Delivery_Is_Under_Way AFTER UPDATE OF ORDER_TYPE, TRIP_STARTED_BY_DRIVER ON Orders
WHEN NEW.ORDER_ID_FOR_BUSINESS <> 0 AND NEW.ORDER_TYPE = 'Ride in Progress'
 AND (OLD.ORDER_TYPE = 'Ride Pending' OR OLD.TRIP_STARTED_BY_DRIVER = 'F' AND NEW.TRIP_STARTED_BY_DRIVER = 'T')
BEGIN
    UPDATE Orders SET ORDER_TYPE = 'eCommerce Delivery in Progress'
    WHERE ID = NEW.ORDER_ID_FOR_BUSINESS AND KIND = 'STORE' AND ORDER_TYPE <> 'eCommerce Cancelled by Business';
END;

-- From then on only he ends it: its customer tells him the code at her door, and he may bring it back. Nor is it sold while he takes it
-- at the store. (Until he is there, its customer may fetch it herself: then it is closed, and stays so when the driver cancels.) Who
-- hasn't ended it for a day has lost his phone: the store gets its money without him.
CREATE TRIGGER Driver_Ends_What_He_Brings BEFORE UPDATE OF ORDER_TYPE ON Orders
WHEN NEW.KIND = 'STORE' AND NEW.ORDER_TYPE <> 'eCommerce Delivery in Progress'
 AND EXISTS (SELECT 1 FROM Orders WHERE ORDER_ID_FOR_BUSINESS = NEW.ID AND ORDER_TYPE = 'Ride in Progress' AND TRIP_ENDED_BY_DRIVER = 'F'
                                    AND (TRIP_STARTED_BY_DRIVER = 'T' OR DRIVER_WAITS_UNTIL <> '' AND NEW.ORDER_TYPE = 'eCommerce Sale')
                                    AND FECHO > datetime(NOW(), '-1 day'))
BEGIN
    SELECT RAISE(ABORT, 'This order has its driver. It is completed when he has delivered it.');
END;

CREATE TRIGGER Delivery_Has_Ended AFTER UPDATE OF TRIP_ENDED_BY_DRIVER ON Orders
WHEN NEW.ORDER_ID_FOR_BUSINESS <> 0 AND OLD.TRIP_ENDED_BY_DRIVER = 'F' AND NEW.TRIP_ENDED_BY_DRIVER = 'T'
BEGIN
    UPDATE Orders SET ORDER_TYPE = 'eCommerce Sale'
    WHERE ID = NEW.ORDER_ID_FOR_BUSINESS AND KIND = 'STORE' AND ORDER_TYPE <> 'eCommerce Cancelled by Business';
END;

-- Nobody else gets what a store has asked its own driver for: his "reject" ends the request, and the store hears it as any cancellation.
CREATE TRIGGER Own_Driver_Rejects AFTER INSERT ON Rejections
BEGIN
    UPDATE Orders SET ORDER_TYPE = 'Ride Cancelled by Driver'
    WHERE ID = NEW.ORDER_ID AND ORDER_TYPE = 'Ride Pending' AND OWN_DRIVER_ID <> 0
      AND OWN_DRIVER_ID = (SELECT DRIVER_ID FROM Vehicles WHERE ID = NEW.VEHICLE_ID);
END;

CREATE TRIGGER Delivery_Is_Cancelled AFTER UPDATE OF ORDER_TYPE ON Orders
WHEN NEW.ORDER_ID_FOR_BUSINESS <> 0 AND OLD.ORDER_TYPE IN ('Ride Pending', 'Ride in Progress')
 AND NEW.ORDER_TYPE IN ('Ride Cancelled by Customer', 'Ride Cancelled by Driver')
BEGIN
    UPDATE Orders SET ORDER_TYPE = 'eCommerce Delivery Pending'
    WHERE ID = NEW.ORDER_ID_FOR_BUSINESS AND ORDER_TYPE = 'eCommerce Delivery in Progress';
END;

-- A user is registered today, whatever his phone's clock shows: the prize for inviting him goes by this day.
CREATE TRIGGER User_Registers_Now AFTER INSERT ON Users WHEN NEW.RID <> ''
BEGIN
    UPDATE Users SET REGISTERED_AT = NOW(), LAST_ONLINE = NOW() WHERE ID = NEW.ID;
END;

-- Goals

-- A goal is paid for when it is reached: by a new user who has come with the code, or by the end of a trip. It wins tickets of
-- the raffle that is drawn next.

CREATE TRIGGER New_User_Reaches_Goals AFTER UPDATE OF REGISTERED_AT, REFERRED_BY ON Users WHEN NEW.REFERRED_BY <> 0
BEGIN
    INSERT INTO Due_Prizes SELECT * FROM Due_Prizes WHERE USER_ID = NEW.REFERRED_BY;
END;

CREATE TRIGGER Trip_Reaches_Goals AFTER UPDATE OF TRIP_ENDED_BY_DRIVER ON Orders
WHEN NEW.KIND = 'TRIP' AND NEW.TRIP_ENDED_BY_DRIVER = 'T' AND OLD.TRIP_ENDED_BY_DRIVER = 'F'
BEGIN
    INSERT INTO Due_Prizes SELECT * FROM Due_Prizes WHERE USER_ID = NEW.DRIVER_ID;
END;

CREATE TRIGGER Prize_Is_Given INSTEAD OF INSERT ON Due_Prizes
BEGIN
    INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, GEOFENCE, PASSENGER_ID, AMOUNT_TOTAL_PAID, PAYMENT_METHOD, CREDIT_CARD,
                        PAID, RECEIPT_BASE_VERSION)
    SELECT 'WALLET', 'Wallet Admin Credit', NEW.ORDER_NUMBER, GEOFENCE_REG, ID, NEW.PRIZE, 'Wallet', 'Wallet|', 'T',
           'Goal reached: ' || CASE NEW.GOAL WHEN 'trips' THEN 'Trips Offered' ELSE 'Referrals' END
    FROM Users WHERE ID = NEW.USER_ID;

    INSERT INTO Tickets (EVENT_TYPE, EVENT_ID, BOLETO_BASE_10, USER_ID)
    SELECT 0, RAFFLE, NUMBER, NEW.USER_ID FROM Goal_Tickets
    WHERE RAFFLE = (SELECT RAFFLE FROM Next_Raffles WHERE USER_ID = NEW.USER_ID)
    LIMIT (SELECT COALESCE(SUM(TICKETS), 0) FROM Next_Raffles WHERE USER_ID = NEW.USER_ID);
END;

-- Plans

-- Free months are given once, and a plan that is in force, such as one that another phone of its owner has just taken, is not
-- paid again. A repeated request does nothing. The order tells by its PLAN_NAME that its plan was taken.
CREATE TRIGGER Plan_Is_Taken INSTEAD OF INSERT ON New_Plans
BEGIN
    SELECT RAISE(IGNORE)
    WHERE EXISTS (SELECT 1 FROM Orders WHERE PASSENGER_ID = NEW.OWNER AND ORDER_NUMBER = NEW.ORDER_NUMBER)
       OR NOT IN_FORCE('T', NEW.EXPIRES)  -- a booking may arrive days late
       OR NOT EXISTS (SELECT 1 FROM Plan_Holders
                      WHERE KIND = NEW.KIND AND ID = NEW.HOLDER AND OWNER_ID = NEW.OWNER
                        AND NOT (NEW.TERMS = 'promotional' AND HAD_GRACE_PERIOD = 'T')
                        AND NOT (PLAN_ID = NEW.PLAN AND IS_IN_FORCE));

    -- What a plan asks for, and what a business earns with it, would be in another money. A plan for all zones is in any.
    SELECT RAISE(ABORT, 'This wallet is kept in another currency.')
    FROM Plans p JOIN Wallets w ON w.USER_ID = NEW.OWNER
    WHERE p.ID = NEW.PLAN
      AND (p.GEOFENCE <> '' AND OTHER_MONEY(w.CURRENCY, CURRENCY_OF(p.GEOFENCE))
           OR NEW.KIND IN ('business', 'advertisement') AND OTHER_MONEY(w.CURRENCY, CURRENCY_OF(NEW.GEOFENCE)));

    INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, GEOFENCE, PASSENGER_ID, PLAN_NAME, AMOUNT_TOTAL_PAID,
                        AMOUNT_FOR_PLATFORM, PAYMENT_METHOD, CREDIT_CARD, PAID, RECEIPT_BASE_VERSION)
    VALUES ('WALLET', CASE NEW.TERMS WHEN 'paid' THEN 'Payment for Business Plan' ELSE 'Business Plan' END, NEW.ORDER_NUMBER,
            NEW.GEOFENCE, NEW.OWNER, NEW.PLAN_NAME, NEW.AMOUNT, CASE NEW.KIND WHEN 'advertisement' THEN 0 ELSE NEW.AMOUNT END,
            'Wallet', 'Wallet|', 'T', NEW.RECEIPT);

    -- A paid plan with the SOS service takes the place of the owner's own plan.
    UPDATE Users SET PLAN_NAME = ''
    WHERE ID = NEW.OWNER AND NEW.KIND <> 'user' AND NEW.TERMS <> 'promotional'
      AND (SELECT PANIC FROM Plans WHERE ID = NEW.PLAN) = 'T';

    -- The name comes first, because a new one ends what was in force. A business belongs to the zone whose plan it has.
    UPDATE Users SET PLAN_NAME = NEW.PLAN_NAME WHERE NEW.KIND = 'user' AND ID = NEW.HOLDER;
    UPDATE Vehicles SET PLAN_NAME = NEW.PLAN_NAME WHERE NEW.KIND = 'vehicle' AND ID = NEW.HOLDER;
    UPDATE Businesses SET PLAN_NAME = NEW.PLAN_NAME, GEOFENCE_REG = NEW.GEOFENCE
    WHERE NEW.KIND IN ('business', 'advertisement') AND ID = NEW.HOLDER;

    UPDATE Users SET PLAN_ID = NEW.PLAN, PLAN_ON = 'T', PLAN_COVERAGE_EXPIRES_YYYY_MM_DD = NEW.EXPIRES,
                     HAD_GRACE_PERIOD = CASE NEW.TERMS WHEN 'promotional' THEN 'T' ELSE HAD_GRACE_PERIOD END
    WHERE NEW.KIND = 'user' AND ID = NEW.HOLDER;
    UPDATE Vehicles SET PLAN_ID = NEW.PLAN, PLAN_ON = 'T', PLAN_COVERAGE_EXPIRES_YYYY_MM_DD = NEW.EXPIRES,
                        HAD_GRACE_PERIOD = CASE NEW.TERMS WHEN 'promotional' THEN 'T' ELSE HAD_GRACE_PERIOD END
    WHERE NEW.KIND = 'vehicle' AND ID = NEW.HOLDER;
    UPDATE Businesses SET PLAN_ID = NEW.PLAN, PLAN_ON = 'T', PLAN_COVERAGE_EXPIRES_YYYY_MM_DD = NEW.EXPIRES,
                          HAD_GRACE_PERIOD = CASE NEW.TERMS WHEN 'promotional' THEN 'T' ELSE HAD_GRACE_PERIOD END
    WHERE NEW.KIND IN ('business', 'advertisement') AND ID = NEW.HOLDER;
END;

-- A new name covers nothing until it is paid for or promotional. Who writes a name alone means the plan that Named_Plans tells.
CREATE TRIGGER User_Plan_Changes AFTER UPDATE OF PLAN_NAME ON Users WHEN NEW.PLAN_NAME <> OLD.PLAN_NAME
BEGIN
    UPDATE Users SET PLAN_ID = (SELECT PLAN FROM Named_Plans WHERE KIND = 'user' AND HOLDER = NEW.ID),
                     PLAN_ON = 'F', PLAN_COVERAGE_EXPIRES_YYYY_MM_DD = ''
    WHERE ID = NEW.ID;
END;

CREATE TRIGGER Vehicle_Plan_Changes AFTER UPDATE OF PLAN_NAME ON Vehicles WHEN NEW.PLAN_NAME <> OLD.PLAN_NAME
BEGIN
    UPDATE Vehicles SET PLAN_ID = (SELECT PLAN FROM Named_Plans WHERE KIND = 'vehicle' AND HOLDER = NEW.ID),
                        PLAN_ON = 'F', PLAN_COVERAGE_EXPIRES_YYYY_MM_DD = ''
    WHERE ID = NEW.ID;
END;

CREATE TRIGGER Business_Plan_Changes AFTER UPDATE OF PLAN_NAME ON Businesses WHEN NEW.PLAN_NAME <> OLD.PLAN_NAME
BEGIN
    UPDATE Businesses SET PLAN_ID = (SELECT PLAN FROM Named_Plans WHERE KIND IN ('business', 'advertisement') AND HOLDER = NEW.ID),
                          PLAN_ON = 'F', PLAN_COVERAGE_EXPIRES_YYYY_MM_DD = ''
    WHERE ID = NEW.ID;
END;

CREATE TRIGGER New_User_Has_Plan AFTER INSERT ON Users WHEN NEW.PLAN_NAME <> '' AND NEW.PLAN_ID = 0
BEGIN
    UPDATE Users SET PLAN_ID = (SELECT PLAN FROM Named_Plans WHERE KIND = 'user' AND HOLDER = NEW.ID) WHERE ID = NEW.ID;
END;

CREATE TRIGGER New_Vehicle_Has_Plan AFTER INSERT ON Vehicles WHEN NEW.PLAN_NAME <> '' AND NEW.PLAN_ID = 0
BEGIN
    UPDATE Vehicles SET PLAN_ID = (SELECT PLAN FROM Named_Plans WHERE KIND = 'vehicle' AND HOLDER = NEW.ID) WHERE ID = NEW.ID;
END;

CREATE TRIGGER New_Business_Has_Plan AFTER INSERT ON Businesses WHEN NEW.PLAN_NAME <> '' AND NEW.PLAN_ID = 0
BEGIN
    UPDATE Businesses SET PLAN_ID = (SELECT PLAN FROM Named_Plans WHERE KIND IN ('business', 'advertisement') AND HOLDER = NEW.ID)
    WHERE ID = NEW.ID;
END;

-- Alerts

-- While an alert runs, somebody else may hold the phone of the person in danger.

CREATE TRIGGER Alert_Begins_Or_Ends AFTER UPDATE OF PANIC_ACTIVE ON Users WHEN NEW.PANIC_ACTIVE <> OLD.PANIC_ACTIVE
BEGIN
    DELETE FROM Sos_Code_Tries WHERE USER_ID = NEW.ID;
    DELETE FROM Alert_Contacts WHERE USER_ID = NEW.ID;
    INSERT OR IGNORE INTO Alert_Contacts (USER_ID, PHONE)
    SELECT USER_ID, PHONE_KEY(PHONE_NUMBER) FROM Contacts
    WHERE USER_ID = NEW.ID AND MODE = 'emergency' AND NEW.PANIC_ACTIVE = 'T';
END;

-- The rest of what is saved with a new code, such as the address, is saved.
CREATE TRIGGER Code_Of_Running_Alert_Stays AFTER UPDATE OF PANIC_BUTTON_SECURITY_CODE ON Users
WHEN OLD.PANIC_ACTIVE = 'T' AND NEW.PANIC_BUTTON_SECURITY_CODE <> OLD.PANIC_BUTTON_SECURITY_CODE
BEGIN
    UPDATE Users SET PANIC_BUTTON_SECURITY_CODE = OLD.PANIC_BUTTON_SECURITY_CODE WHERE ID = NEW.ID;
END;

-- Any code does where none was ever chosen. One typed before another phone has raised an alert doesn't end that one. The same wrong
-- one again, as from a phone that has heard no answer, is no new try.
CREATE TRIGGER Code_Ends_Alert INSTEAD OF INSERT ON Typed_Sos_Codes
BEGIN
    SELECT RAISE(IGNORE) WHERE EXISTS (SELECT 1 FROM Sos_Code_Pauses WHERE USER_ID = NEW.OWNER);

    INSERT INTO Sos_Code_Tries (USER_ID, CODE)
    SELECT ID, trim(NEW.CODE) FROM Users
    WHERE ID = NEW.OWNER AND trim(NEW.CODE) <> '' AND trim(PANIC_BUTTON_SECURITY_CODE) NOT IN ('', trim(NEW.CODE))
    ON CONFLICT DO NOTHING;
    SELECT RAISE(IGNORE) FROM Users
    WHERE ID = NEW.OWNER AND trim(PANIC_BUTTON_SECURITY_CODE) NOT IN ('', trim(NEW.CODE));

    UPDATE Users SET PANIC_ACTIVE = 'F'
    WHERE ID = NEW.OWNER
      AND PANIC_BUTTON_DATE_TIME <= max(NEW.TYPED_AT, COALESCE((SELECT STARTED FROM Raised_Alerts WHERE RID = NEW.ALERT), ''));
    INSERT INTO Raised_Alerts (RID, USER_ID) SELECT NEW.ALERT, ID FROM Users WHERE ID = NEW.OWNER AND NEW.ALERT <> ''
    ON CONFLICT DO NOTHING;
END;

-- Stores

-- A renamed group takes its items along: customers find them below its new name from that moment on.
CREATE TRIGGER Renamed_Group_Keeps_Its_Items AFTER UPDATE OF BUSINESS_ITEM_GROUPS ON Businesses
WHEN NEW.BUSINESS_ITEM_GROUPS <> OLD.BUSINESS_ITEM_GROUPS
BEGIN
    UPDATE Store_Items
    SET BUSINESS_ITEM_GROUP = RENAMED_GROUP(BUSINESS_ITEM_GROUP, OLD.BUSINESS_ITEM_GROUPS, NEW.BUSINESS_ITEM_GROUPS)
    WHERE BUSINESS_ID = NEW.ID;
END;

CREATE TRIGGER Searches_Are_Counted AFTER INSERT ON Search_Log
BEGIN
    INSERT INTO Wanted_Phrases (FOLDED, SEARCH_PHRASE) VALUES (FOLD(NEW.SEARCH_PHRASE), NEW.SEARCH_PHRASE)
    ON CONFLICT (FOLDED) DO UPDATE SET N = N + 1, SEARCH_PHRASE = min(SEARCH_PHRASE, excluded.SEARCH_PHRASE);
END;

-- Positions

-- A position that is reported, even the same again, is where the car is now.
CREATE TRIGGER Vehicle_Tells_Position AFTER UPDATE OF CURRENT_LAT, CURRENT_LON ON Vehicles
WHEN NEW.POSITION_AT = OLD.POSITION_AT
BEGIN
    UPDATE Vehicles SET POSITION_AT = UTC() WHERE ID = NEW.ID;
END;

-- The wallet ledger. No statement writes Movements: it inserts or updates an order, and the triggers below add what
-- that order owes and what is not there yet. The table's unique key makes each movement happen once, whatever is
-- repeated or arrives out of order. Nothing is changed or deleted: a refund is a movement of its own.

CREATE VIEW Due_Movements AS
WITH o AS NOT MATERIALIZED (
    SELECT ID, KIND, ORDER_TYPE, ORDER_NUMBER, PAID, PAYMENT_METHOD,
           PASSENGER_ID AS PAYER, DRIVER_ID AS PROVIDER,
           WHOLE_CENTS(AMOUNT_TOTAL_PAID) AS TOTAL,
           WHOLE_CENTS(AMOUNT_FOR_PROVIDER) AS SHARE,
           WHOLE_CENTS(AMOUNT_FOR_PLATFORM) AS PLATFORM_SHARE,
           ORDER_TYPE IN ('Ride Cancelled by Customer', 'Ride Cancelled by Driver',
                          'eCommerce Cancelled by Business') AS CANCELLED,
           -- A provider earns when a sale is both paid and finished.
           PAID = 'T' AND (KIND = 'TRIP' AND TRIP_ENDED_BY_DRIVER = 'T'
                               AND ORDER_TYPE NOT IN ('Ride Cancelled by Customer', 'Ride Cancelled by Driver')
                           OR KIND = 'STORE' AND ORDER_TYPE = 'eCommerce Sale') AS SETTLED,
           CASE WHEN KIND = 'STORE' THEN 'Earned from eCommerce Sale'
                WHEN DELIVERY = 'T' THEN 'Earned from a Delivery'
                ELSE 'Earned from a Ride' END AS EARNED
    FROM Orders),
due (ORDER_ID, USER_ID, MTYPE, CENTS, IN_WALLET) AS NOT MATERIALIZED (
    -- Trips and store orders
    SELECT ID, PAYER, CASE KIND WHEN 'TRIP' THEN 'Paid for a Ride' ELSE 'Payment for eCommerce Purchase' END,
           -TOTAL, CASE PAYMENT_METHOD WHEN 'Wallet' THEN 'T' ELSE 'F' END
    FROM o WHERE KIND IN ('TRIP', 'STORE') AND PAID = 'T'
    UNION ALL
    SELECT ID, PROVIDER, EARNED, SHARE, 'T' FROM o WHERE SETTLED AND PAYMENT_METHOD <> 'Cash'
    UNION ALL
    SELECT ID, PROVIDER, EARNED, TOTAL, 'F' FROM o WHERE SETTLED AND PAYMENT_METHOD = 'Cash'
    UNION ALL
    SELECT ID, PROVIDER, CASE KIND WHEN 'TRIP' THEN 'Amount Owed to Platform from Ride Cash Sale'
                                   ELSE 'Amount Owed to Platform from eCommerce Cash Sale' END,
           -PLATFORM_SHARE, 'T'
    FROM o WHERE SETTLED AND PAYMENT_METHOD = 'Cash'
    UNION ALL
    SELECT ID, PAYER, CASE KIND WHEN 'TRIP' THEN 'Payment for Ride Refunded' ELSE 'Payment from eCommerce Refunded' END,
           TOTAL, CASE WHEN PAYMENT_METHOD = 'Credit Card'
                            AND EXISTS (SELECT 1 FROM Orders_Abroad a WHERE a.ID = o.ID) THEN 'F' ELSE 'T' END
    FROM o WHERE KIND IN ('TRIP', 'STORE') AND PAID = 'T' AND CANCELLED AND PAYMENT_METHOD <> 'Cash'
    UNION ALL
    SELECT o.ID, o.PROVIDER, 'Amount Not Owed to Platform due to Cancellation', fee.TOTAL, 'T'
    FROM o CROSS JOIN Orders f ON f.FOR_ORDER_NUMBER = o.ORDER_NUMBER AND f.PASSENGER_ID = o.PROVIDER
                              AND f.ORDER_TYPE = 'Wallet Admin Debit'
           JOIN o fee ON fee.ID = f.ID
    WHERE o.KIND = 'STORE' AND o.CANCELLED AND o.ORDER_NUMBER <> ''
    UNION ALL
    -- Money events. A card's payment whose ticket or store was gone comes back as a credit.
    SELECT ID, PAYER, ORDER_TYPE, TOTAL,
           CASE WHEN ORDER_TYPE = 'Wallet Admin Credit' AND PAYMENT_METHOD = 'Credit Card'
                     AND EXISTS (SELECT 1 FROM Orders_Abroad a WHERE a.ID = o.ID) THEN 'F' ELSE 'T' END
    FROM o
    WHERE KIND IN ('WALLET', 'FEE')
      AND ORDER_TYPE IN ('Wallet Recharge', 'Wallet Admin Credit', 'Commission for Ticket Sale')
    UNION ALL
    SELECT ID, PAYER, 'Gift Pin Card Added', TOTAL, 'T' FROM o WHERE KIND = 'WALLET' AND ORDER_TYPE = 'Wallet Gift Card'
    UNION ALL
    SELECT ID, PAYER, ORDER_TYPE, -TOTAL, 'T' FROM o
    WHERE KIND IN ('WALLET', 'FEE')
      AND ORDER_TYPE IN ('Wallet Admin Debit', 'Payment for Business Plan', 'Wallet Debit - Purchase Ticket')
    UNION ALL
    SELECT ID, PAYER, 'Amount Transfered to Another Account', -TOTAL, 'T' FROM o
    WHERE KIND = 'WALLET' AND ORDER_TYPE = 'Wallet Transfer'
    UNION ALL
    SELECT ID, PROVIDER, 'Amount Received from a Wallet Transfer', TOTAL, 'T' FROM o
    WHERE KIND = 'WALLET' AND ORDER_TYPE = 'Wallet Transfer'
    UNION ALL
    SELECT ID, PAYER, 'Amount Withdraw from Wallet to Bank Account', -TOTAL, 'T' FROM o
    WHERE KIND = 'WALLET' AND ORDER_TYPE = 'Wallet Withdraw'
    UNION ALL
    SELECT ID, PAYER, 'Payment for Ticket Purchase', -TOTAL, 'F' FROM o
    WHERE KIND = 'WALLET' AND ORDER_TYPE = 'Ticket Purchase'
    UNION ALL
    SELECT ID, PAYER, ORDER_TYPE, -TOTAL, 'T' FROM o WHERE KIND = 'FEE' AND CANCELLED
    UNION ALL
    SELECT ID, PROVIDER, 'Earned from a Ride', SHARE, 'T' FROM o WHERE KIND = 'FEE' AND CANCELLED)
SELECT * FROM due WHERE CENTS <> 0 AND USER_ID <> 0;

CREATE TRIGGER Balance_Follows_Movements AFTER INSERT ON Movements WHEN NEW.IN_WALLET = 'T'
BEGIN
    INSERT INTO Balances (USER_ID, CENTS, CURRENCY)
    VALUES (NEW.USER_ID, NEW.CENTS, CURRENCY_OF((SELECT GEOFENCE_REG FROM Users WHERE ID = NEW.USER_ID)))
    ON CONFLICT (USER_ID) DO UPDATE SET CENTS = CENTS + excluded.CENTS;
END;

CREATE TRIGGER Balance_Follows_Deletions AFTER DELETE ON Movements WHEN OLD.IN_WALLET = 'T'
BEGIN
    UPDATE Balances SET CENTS = CENTS - OLD.CENTS WHERE USER_ID = OLD.USER_ID;
END;

CREATE TRIGGER Book_New_Order AFTER INSERT ON Orders
BEGIN
    INSERT INTO Movements (ORDER_ID, USER_ID, MTYPE, CENTS, IN_WALLET, FECHO)
    SELECT ORDER_ID, USER_ID, MTYPE, CENTS, IN_WALLET, NEW.FECHO FROM Due_Movements WHERE ORDER_ID = NEW.ID
    ON CONFLICT DO NOTHING;
END;

-- The columns are those that Due_Movements reads.
CREATE TRIGGER Book_Changed_Order AFTER UPDATE OF KIND, ORDER_TYPE, ORDER_NUMBER, FOR_ORDER_NUMBER, PASSENGER_ID, DRIVER_ID,
    PAID, PAYMENT_METHOD, TRIP_ENDED_BY_DRIVER, DELIVERY, AMOUNT_TOTAL_PAID, AMOUNT_FOR_PROVIDER, AMOUNT_FOR_PLATFORM
ON Orders
BEGIN
    INSERT INTO Movements (ORDER_ID, USER_ID, MTYPE, CENTS, IN_WALLET, FECHO)
    SELECT ORDER_ID, USER_ID, MTYPE, CENTS, IN_WALLET, NOW() FROM Due_Movements WHERE ORDER_ID = NEW.ID
    ON CONFLICT DO NOTHING;
END;

-- A usage fee may arrive after its order was cancelled: then that order owes it back at once. It is booked by its own trigger:
-- Due_Movements finds one order quickly only where its id is known, and looks through all of them for one that is searched there.
CREATE TRIGGER Book_Late_Fee AFTER INSERT ON Orders WHEN NEW.FOR_ORDER_NUMBER <> ''
BEGIN
    UPDATE Orders SET KIND = KIND
    WHERE ORDER_NUMBER = NEW.FOR_ORDER_NUMBER AND KIND = 'STORE' AND DRIVER_ID = NEW.PASSENGER_ID;
END;

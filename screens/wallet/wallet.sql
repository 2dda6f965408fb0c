-- wallet_balance: what the user has in the wallet, in which currency, and what he owes the platform by now
SELECT WALLET_BALANCE, DEBT, CURRENCY FROM Wallets WHERE USER_ID='@@UID@@';

-- wallet_movements: what the wallet, or all payments, moved in the period of a report. Of what the user has earned from a sale:
-- its PRICE, and what he has of it in all his movements; of a fee, what it was taken from, and what is left of that
SELECT m.CENTS/100.0 AS AMOUNT,
       CASE WHEN o.KIND='FEE' AND m.MTYPE='Earned from a Ride' THEN 'Earned from a Cancelled Ride' ELSE m.MTYPE END AS MTYPE,
       m.ORDER_ID, strftime('%d/%m/%Y %H:%M',m.FECHO) AS FECHO, o.PAYMENT_METHOD,
       CASE WHEN m.MTYPE LIKE 'Earned from %' OR m.MTYPE LIKE 'Amount Owed to Platform %'
            THEN WHOLE_CENTS(o.AMOUNT_TOTAL_PAID)/100.0
            ELSE COALESCE((SELECT SHARE_CENTS/100.0 FROM Sale_Fees WHERE ID=o.ID),'') END AS PRICE,
       (COALESCE((SELECT SHARE_CENTS FROM Sale_Fees WHERE ID=o.ID),0)
        +(SELECT SUM(CENTS) FROM Movements WHERE ORDER_ID=m.ORDER_ID AND USER_ID=m.USER_ID))/100.0 AS EARNED
FROM Movements m JOIN Orders o ON o.ID=m.ORDER_ID
WHERE m.USER_ID='@@UID@@' AND (m.IN_WALLET='T' OR '@@report@@' IN ('1','3'))
  AND m.FECHO>=CASE '@@report@@' WHEN '3' THEN datetime(NOW(),'start of month')
                                 WHEN '4' THEN datetime(NOW(),'start of month','-1 month')
                                 ELSE datetime(NOW(),'-30 days') END
  AND ('@@report@@'<>'4' OR m.FECHO<datetime(NOW(),'start of month'))
ORDER BY m.FECHO DESC, m.rowid DESC;

-- unpaid_orders: rides and store orders whose cash was not handed over yet; the customer owes it, the provider awaits it
SELECT CASE WHEN PASSENGER_ID='@@UID@@' THEN -AMOUNT_TOTAL_PAID ELSE AMOUNT_TOTAL_PAID END AS AMOUNT,
       ORDER_TYPE AS MTYPE, ID AS ORDER_ID, strftime('%d/%m/%Y %H:%M',FECHO) AS FECHO, PAYMENT_METHOD, '' AS PRICE, '' AS EARNED
FROM Orders
WHERE KIND IN ('TRIP','STORE') AND PAYMENT_METHOD='Cash' AND PAID='F' AND (PASSENGER_ID='@@UID@@' OR DRIVER_ID='@@UID@@')
  AND ORDER_TYPE NOT IN ('Ride Pending','Ride Cancelled by Customer','Ride Cancelled by Driver','eCommerce Cancelled by Business')
ORDER BY Orders.FECHO DESC, ID DESC;

-- trip_card: the card that pays the driver's trip, and what it pays
SELECT ORDER_NUMBER, CUSTOMER_TOKEN, CARD_TOKEN, AMOUNT_TOTAL_PAID, PAID, PLAN_NAME,
       CASE WHEN EXISTS (SELECT 1 FROM Gateway_Charges WHERE ORDER_NUMBER=Orders.ORDER_NUMBER AND DESCRIPTION='Ride Payment')
            THEN 'T' ELSE 'F' END AS IS_CHARGED
FROM Orders WHERE ID='@@JobID@@' AND DRIVER_ID='@@UID@@' AND KIND='TRIP' AND PAYMENT_METHOD='Credit Card';

-- trip_is_paid: the card of the driver's trip was charged for it; a passenger who has cancelled it meanwhile gets the money back
UPDATE Orders SET PAID='T'
WHERE ID='@@JobID@@' AND DRIVER_ID='@@UID@@' AND KIND='TRIP' AND PAYMENT_METHOD='Credit Card' AND PAID='F';

-- trips_of_user: all trips that somebody has under way, in whatever seat, and those that have ended within a day, unless he has been told of
-- them ('|12|15|'). Of a cancelled one also what it has cost, as it was booked. FEE: all that who cancelled late, or let the driver wait,
-- has paid. IS_OWN_FEE: the reader did. EARNED, REFUNDED: what he got. IS_BROUGHT: the order that it was for waits for no driver any more.
-- OWN_STARS, OWN_REVIEW: what he has given as its passenger.
SELECT t.*, IIF(o.PASSENGER_ID='@@UID@@',o.PASSENGER_STARS,0) AS OWN_STARS,
       IIF(o.PASSENGER_ID='@@UID@@',o.PASSENGER_REVIEW,'') AS OWN_REVIEW, CASE f.PASSENGER_ID WHEN '@@UID@@' THEN 'T' ELSE 'F' END AS IS_OWN_FEE,
       (SELECT -COALESCE(SUM(CENTS),0)/100.0 FROM Movements WHERE ORDER_ID=f.ID AND USER_ID=f.PASSENGER_ID) AS FEE,
       (SELECT COALESCE(SUM(CENTS),0)/100.0 FROM Movements WHERE ORDER_ID=f.ID AND USER_ID='@@UID@@' AND CENTS>0) AS EARNED,
       (SELECT COALESCE(SUM(CENTS),0)/100.0 FROM Movements
        WHERE ORDER_ID=t.ID AND USER_ID='@@UID@@' AND MTYPE='Payment for Ride Refunded') AS REFUNDED,
       IIF(EXISTS (SELECT 1 FROM Card_Refunds WHERE ORDER_ID=t.ID),'T','F') AS IS_BACK_ON_CARD,
       IIF(s.ORDER_TYPE<>'eCommerce Delivery Pending','T','F') AS IS_BROUGHT
FROM (SELECT ID FROM Orders WHERE PASSENGER_ID='@@UID@@' AND KIND='TRIP' AND ORDER_TYPE IN ('Ride Pending','Ride in Progress')
      UNION SELECT ID FROM Orders WHERE DRIVER_ID='@@UID@@' AND KIND='TRIP' AND ORDER_TYPE='Ride in Progress'
      UNION SELECT ID FROM (SELECT ID FROM Orders WHERE PASSENGER_ID='@@UID@@' AND KIND='TRIP' AND ORDER_TYPE='Ride'
                            ORDER BY ID DESC LIMIT 10)
      UNION SELECT ID FROM (SELECT ID FROM Orders WHERE DRIVER_ID='@@UID@@' AND KIND='TRIP' AND ORDER_TYPE='Ride'
                            ORDER BY ID DESC LIMIT 3)
      UNION SELECT ID FROM (SELECT ID FROM Orders WHERE PASSENGER_ID='@@UID@@' AND KIND='TRIP'
                            AND ORDER_TYPE IN ('Ride Cancelled by Customer','Ride Cancelled by Driver') ORDER BY ID DESC LIMIT 20)
      UNION SELECT ID FROM (SELECT ID FROM Orders WHERE DRIVER_ID='@@UID@@' AND KIND='TRIP'
                            AND ORDER_TYPE IN ('Ride Cancelled by Customer','Ride Cancelled by Driver') ORDER BY ID DESC LIMIT 20)
      UNION SELECT d.ID FROM (SELECT ID FROM Orders WHERE PASSENGER_ID='@@UID@@' AND KIND='STORE' ORDER BY ID DESC LIMIT 20) b
                        JOIN Orders d ON d.ORDER_ID_FOR_BUSINESS=b.ID AND d.ORDER_TYPE<>'Ride Pending') latest
JOIN Orders o ON o.ID=latest.ID
JOIN Trips t ON t.ID=latest.ID
LEFT JOIN Orders f ON f.KIND='FEE' AND f.ORDER_NUMBER='F'||t.TEMPORARY_TRANSACTION_CODE
LEFT JOIN Orders s ON s.ID=t.ORDER_ID_FOR_BUSINESS AND s.KIND='STORE'
WHERE t.ORDER_TYPE IN ('Ride Pending','Ride in Progress') OR o.FECHO>datetime(NOW(),'-1 day') AND instr('@@told@@','|'||t.ID||'|')=0
ORDER BY t.ID;

-- awaited_orders: what stores are to send the user, for a day; HAS_DRIVER: somebody brings it
SELECT IIF(EXISTS (SELECT 1 FROM Orders WHERE ORDER_ID_FOR_BUSINESS=o.ID AND ORDER_TYPE='Ride in Progress'),'T','F') AS HAS_DRIVER
FROM Orders o
WHERE PASSENGER_ID='@@UID@@' AND KIND='STORE' AND DELIVERY_TYPE=0 AND FECHO>datetime(NOW(),'-1 day')
  AND ORDER_TYPE NOT IN ('eCommerce Sale','eCommerce Cancelled by Business')
ORDER BY HAS_DRIVER DESC;

-- wait_on: the passenger of a request still waits for a driver; one that has ended without him stays so
UPDATE Orders SET WAITED_FOR_AT=UTC() WHERE ID='@@id@@' AND PASSENGER_ID='@@UID@@' AND EXISTS (SELECT 1 FROM Open_Requests WHERE ID='@@id@@');

-- change_payment: takes an unpaid trip from its card to cash or, if it holds the fare, to the passenger's wallet; the card's fee is no part of the fare then.
-- Its number is closed at the gateway before that: a card that was charged all the same has paid the trip, and one that wasn't never will be.
INSERT INTO Gateway_Charges (ORDER_NUMBER, DESCRIPTION)
SELECT ORDER_NUMBER,'Given up' FROM Orders
WHERE ID='@@id@@' AND DRIVER_ID='@@UID@@' AND ORDER_TYPE='Ride in Progress' AND PAID='F' AND PAYMENT_METHOD='Credit Card'
ON CONFLICT DO NOTHING;
UPDATE Orders SET PAID='T'
WHERE ID='@@id@@' AND DRIVER_ID='@@UID@@' AND ORDER_TYPE='Ride in Progress' AND PAID='F' AND PAYMENT_METHOD='Credit Card'
  AND EXISTS (SELECT 1 FROM Gateway_Charges WHERE ORDER_NUMBER=Orders.ORDER_NUMBER AND DESCRIPTION='Ride Payment');
UPDATE Orders SET PAYMENT_METHOD='@@method@@', CREDIT_CARD='@@method@@|', CREDIT_CARD_FEE=0,
                  AMOUNT_TOTAL_PAID=WHOLE_CENTS(AMOUNT_TOTAL_PAID-CREDIT_CARD_FEE)/100.0,
                  AMOUNT_FOR_PLATFORM=WHOLE_CENTS(AMOUNT_FOR_PLATFORM-CREDIT_CARD_FEE)/100.0
WHERE ID='@@id@@' AND DRIVER_ID='@@UID@@' AND ORDER_TYPE='Ride in Progress' AND PAID='F' AND PAYMENT_METHOD='Credit Card'
  AND ('@@method@@'='Cash'
       OR WHOLE_CENTS(AMOUNT_TOTAL_PAID-CREDIT_CARD_FEE)
          <=(SELECT WHOLE_CENTS(WALLET_BALANCE) FROM Wallets WHERE USER_ID=PASSENGER_ID));
SELECT * FROM Trips WHERE ID='@@id@@' AND DRIVER_ID='@@UID@@';

-- trip: a trip as its people know it: passenger, driver, and the customer of the store order that it brings
SELECT * FROM Trips WHERE (ID='@@id@@' OR TEMPORARY_TRANSACTION_CODE='@@code@@' AND '@@code@@'<>'') AND ORDER_TYPE<>'Ride Pending'
  AND (CAST('@@UID@@' AS INTEGER) IN (PASSENGER_ID,DRIVER_ID)
       OR ORDER_ID_FOR_BUSINESS<>0 AND EXISTS (SELECT 1 FROM Orders s WHERE s.ID=Trips.ORDER_ID_FOR_BUSINESS AND s.PASSENGER_ID='@@UID@@'));

-- job_in_hand: the trip that a driver has taken and not yet been paid for
SELECT * FROM Trips WHERE DRIVER_ID='@@UID@@' AND ORDER_TYPE='Ride in Progress' ORDER BY ID DESC LIMIT 1;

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

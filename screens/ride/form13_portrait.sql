-- delete_request: deletes a passenger's request while nobody has it; answers who has taken it, no row when it is gone
DELETE FROM Orders WHERE PASSENGER_ID='@@id@@' AND TEMPORARY_TRANSACTION_CODE='@@TTC@@' AND KIND='TRIP'
                     AND ORDER_TYPE='Ride Pending' AND VEHICLE_ID=0;
SELECT VEHICLE_ID FROM Orders WHERE PASSENGER_ID='@@id@@' AND TEMPORARY_TRANSACTION_CODE='@@TTC@@' AND KIND='TRIP'
                                AND ORDER_TYPE='Ride in Progress';

-- offer_bonus: sets the bonus of a request that waits, if a wallet that pays can bear it; answers the one that holds now
UPDATE Orders SET AMOUNT_BONUS=CAST('@@Bonus@@' AS NUMERIC)
WHERE PASSENGER_ID='@@id@@' AND TEMPORARY_TRANSACTION_CODE='@@TTC@@' AND KIND='TRIP'
  AND ORDER_TYPE='Ride Pending' AND VEHICLE_ID=0
  AND (PAYMENT_METHOD<>'Wallet' OR CAST('@@Bonus@@' AS NUMERIC)<=AMOUNT_BONUS
       OR WHOLE_CENTS(AMOUNT_TOTAL_PAID*(1+'@@Bonus@@'/100.0))
          <=(SELECT WHOLE_CENTS(WALLET_BALANCE) FROM Wallets WHERE USER_ID=PASSENGER_ID));
SELECT AMOUNT_BONUS, ORDER_TYPE FROM Orders
WHERE PASSENGER_ID='@@id@@' AND TEMPORARY_TRANSACTION_CODE='@@TTC@@' AND KIND='TRIP';

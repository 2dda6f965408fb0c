-- offer_bonus: sets the bonus of a request that waits, if a wallet that pays can bear it; answers the one that holds now
UPDATE Orders SET AMOUNT_BONUS=CAST('@@Bonus@@' AS NUMERIC)
WHERE PASSENGER_ID='@@id@@' AND TEMPORARY_TRANSACTION_CODE='@@TTC@@' AND KIND='TRIP'
  AND ORDER_TYPE='Ride Pending' AND VEHICLE_ID=0
  AND (PAYMENT_METHOD<>'Wallet' OR CAST('@@Bonus@@' AS NUMERIC)<=AMOUNT_BONUS
       OR WHOLE_CENTS(WITH_BONUS(AMOUNT_TOTAL_PAID,'@@Bonus@@',GEOFENCE))
          <=(SELECT WHOLE_CENTS(WALLET_BALANCE) FROM Wallets WHERE USER_ID=PASSENGER_ID));
SELECT AMOUNT_BONUS, ORDER_TYPE FROM Orders
WHERE PASSENGER_ID='@@id@@' AND TEMPORARY_TRANSACTION_CODE='@@TTC@@' AND KIND='TRIP';

-- request: its vehicle once a driver has taken it, even if he has cancelled since; the bonus that holds now, whichever phone has offered it; and whether (T) the store's own driver isn't there for the request; no row once that was deleted or replaced
SELECT VEHICLE_ID, AMOUNT_BONUS, ORDER_TYPE,
       IIF(OWN_DRIVER_ID=0 OR EXISTS (SELECT 1 FROM Cars_For_Businesses WHERE DRIVER_ID=OWN_DRIVER_ID),'F','T') AS OWN_DRIVER_IS_AWAY
FROM Orders
WHERE PASSENGER_ID='@@id@@' AND TEMPORARY_TRANSACTION_CODE='@@TTC@@' AND KIND='TRIP';

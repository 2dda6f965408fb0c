-- change_payment: the declined card's ride is paid otherwise, without the fee of the card; from the wallet only if it holds
-- the amount; answers the trip as it stands
UPDATE Orders SET PAYMENT_METHOD='@@method@@', CREDIT_CARD='@@method@@|', CREDIT_CARD_FEE=0,
    AMOUNT_TOTAL_PAID=WHOLE_CENTS(AMOUNT_TOTAL_PAID-CREDIT_CARD_FEE)/100.0,
    AMOUNT_FOR_PLATFORM=max(WHOLE_CENTS(AMOUNT_FOR_PLATFORM-CREDIT_CARD_FEE),0)/100.0
WHERE ID='@@id@@' AND DRIVER_ID='@@UID@@' AND ORDER_TYPE='Ride in Progress' AND PAID='F' AND PAYMENT_METHOD='Credit Card'
  AND ('@@method@@'='Cash' OR '@@method@@'='Wallet' AND WHOLE_CENTS(AMOUNT_TOTAL_PAID-CREDIT_CARD_FEE)<=
       COALESCE((SELECT SUM(CENTS) FROM Movements WHERE USER_ID=PASSENGER_ID AND IN_WALLET='T'),0));
SELECT * FROM Trips WHERE ID='@@id@@' AND DRIVER_ID='@@UID@@';

-- end_trip: its driver has brought the passenger or the package; answers the trip as it stands
UPDATE Orders SET TRIP_ENDED_BY_DRIVER='T', FECHO_ENDED_BY_DRIVER=NOW(),
    PROOF_PHOTO_ID='@@Delivery_CPID@@', PROOF_DESCRIPTION='@@Delivery_CDES@@'
WHERE ID='@@id@@' AND DRIVER_ID='@@UID@@' AND ORDER_TYPE='Ride in Progress'
  AND TRIP_STARTED_BY_DRIVER='T' AND TRIP_ENDED_BY_DRIVER='F';
SELECT * FROM Trips WHERE ID='@@id@@' AND DRIVER_ID='@@UID@@';

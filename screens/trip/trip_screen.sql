-- end_trip: its driver has brought the passenger or the package; answers the trip as it stands
UPDATE Orders SET TRIP_ENDED_BY_DRIVER='T', FECHO_ENDED_BY_DRIVER=NOW(),
    PROOF_PHOTO_ID='@@Delivery_CPID@@', PROOF_DESCRIPTION='@@Delivery_CDES@@'
WHERE ID='@@id@@' AND DRIVER_ID='@@UID@@' AND ORDER_TYPE='Ride in Progress'
  AND TRIP_STARTED_BY_DRIVER='T' AND TRIP_ENDED_BY_DRIVER='F';
SELECT * FROM Trips WHERE ID='@@id@@' AND DRIVER_ID='@@UID@@';

-- customer_owes: what the customer of a store order still owes that store in cash, for the driver who brings it
SELECT CUSTOMER_OWES FROM Trips WHERE ID='@@id@@' AND DRIVER_ID='@@UID@@';

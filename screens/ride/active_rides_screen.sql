-- active_rides: requests that wait for a driver and trips under way, newest first
SELECT ID, FECHO, CREDIT_CARD, ADR1, ADR2, DELIVERY, DELIVERY_RESTAURANT, VEHICLE_TYPE, VEHICLE_DESC, VEHICLE_ID
FROM Trips
WHERE PASSENGER_ID='@@UID@@' AND ORDER_TYPE IN ('Ride Pending','Ride in Progress') AND (UNDER_WAY='T' OR SILENCE<>'')
ORDER BY Trips.ID DESC;

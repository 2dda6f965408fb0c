-- current_ride: a passenger's trip or request, to go on with; no row when it has ended
SELECT t.*, CASE t.VEHICLE_ID WHEN 0 THEN o.AMOUNT_BONUS ELSE 0 END AS AMOUNT_BONUS,
       COALESCE(v.ID,0) AS VEHICLE_TYPE_ID, COALESCE(d.FULL_NAME,'') AS OWN_DRIVER_NAME
FROM Trips t JOIN Orders o ON o.ID=t.ID
LEFT JOIN Vehicle_Types v ON v.VTYPE=t.VEHICLE_TYPE
LEFT JOIN Users d ON d.ID=t.OWN_DRIVER_ID
WHERE t.ID='@@FID@@' AND t.PASSENGER_ID='@@UID@@' AND (t.UNDER_WAY='T' OR t.ORDER_TYPE='Ride Pending');

-- delivery_of_order: the trip that brings a store order to its customer; no row when none is under way
SELECT t.*, CASE t.VEHICLE_ID WHEN 0 THEN o.AMOUNT_BONUS ELSE 0 END AS AMOUNT_BONUS,
       COALESCE(v.ID,0) AS VEHICLE_TYPE_ID, COALESCE(d.FULL_NAME,'') AS OWN_DRIVER_NAME
FROM Trips t JOIN Orders o ON o.ID=t.ID
JOIN Orders s ON s.ID=t.ORDER_ID_FOR_BUSINESS AND s.PASSENGER_ID='@@UID@@'
LEFT JOIN Vehicle_Types v ON v.VTYPE=t.VEHICLE_TYPE
LEFT JOIN Users d ON d.ID=t.OWN_DRIVER_ID
WHERE t.ORDER_ID_FOR_BUSINESS='@@FID@@' AND t.UNDER_WAY='T'
ORDER BY t.ID DESC LIMIT 1;

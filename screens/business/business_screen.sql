-- active_counts: how many approved vehicles the user drives, and whether they take only jobs of businesses ('' without any); in
-- the second row, how many approved businesses are his. Vehicles and businesses with a job or an order in hand count too,
-- approved or not: it has to be ended.
SELECT N, ONLY_FOR_BUSINESS
FROM (SELECT 1 AS PLACE, COUNT(*) AS N, COALESCE(MAX(ONLY_FOR_BUSINESS),'') AS ONLY_FOR_BUSINESS
      FROM Vehicles v WHERE DRIVER_ID='@@UserID@@'
        AND (APPROVED='T' OR EXISTS (SELECT 1 FROM Orders WHERE VEHICLE_ID=v.ID AND DRIVER_ID='@@UserID@@'
                                                                AND ORDER_TYPE='Ride in Progress'))
      UNION ALL
      SELECT 2, COUNT(*), '' FROM Businesses b
      WHERE OWNER_ID='@@UserID@@' AND ONLY_ADVERTISEMENT='F'
        AND (APPROVED='T' OR EXISTS (SELECT 1 FROM Orders WHERE BUSINESS_ID=b.ID AND KIND='STORE'
                                       AND ORDER_TYPE NOT IN ('eCommerce Sale','eCommerce Cancelled by Business'))))
ORDER BY PLACE;

-- end_double_rides: a driver has one ride at a time; of several, nobody knows which one he is on, and all are cancelled
UPDATE Orders SET ORDER_TYPE='Ride Cancelled by Driver'
WHERE DRIVER_ID='@@UID@@' AND KIND='TRIP' AND ORDER_TYPE='Ride in Progress' AND TRIP_ENDED_BY_DRIVER='F'
  AND (SELECT COUNT(*) FROM Trips WHERE DRIVER_ID='@@UID@@' AND ORDER_TYPE='Ride in Progress' AND UNDER_WAY='T')>1;

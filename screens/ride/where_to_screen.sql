-- current_ride: a passenger's trip or request, to go on with until it is paid, and what he has rated it with; no row when it is over
SELECT t.*, o.PASSENGER_STARS AS OWN_STARS, o.PASSENGER_REVIEW AS OWN_REVIEW FROM Trips t JOIN Orders o ON o.ID=t.ID
WHERE t.ID='@@FID@@' AND t.PASSENGER_ID='@@UID@@' AND t.ORDER_TYPE IN ('Ride in Progress','Ride Pending');

-- delivery_of_order: the trip that brings a store order to its customer; no row when none is under way
SELECT t.* FROM Trips t JOIN Orders s ON s.ID=t.ORDER_ID_FOR_BUSINESS AND s.PASSENGER_ID='@@UID@@'
WHERE t.ORDER_ID_FOR_BUSINESS='@@FID@@' AND t.UNDER_WAY='T'
ORDER BY t.ID DESC LIMIT 1;

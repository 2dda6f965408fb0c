-- login: the account with this e-mail and password digest, with what every screen needs to know of it, and where somebody waits for this user: his job as a driver, or his own ride of the last day, until he has rated its end.
-- Of several rides the one that he sits in comes first, then the one that he waits for. A package that he sends comes after them: its driver isn't his.
SELECT U.ID, U.STATUS, U.EMAIL, U.PHONE, U.FULL_NAME, U.GEOFENCE_REG, U.ZELPAY_CUSTOMER_TOKEN,
       U.CREDIT_LIMIT, U.REFERRAL_CODE, U.PANIC_ACTIVE AS PANIC_BUTTON,
       CASE trim(U.PANIC_BUTTON_SECURITY_CODE) WHEN '' THEN 'F' ELSE 'T' END AS HAS_SOS_CODE,
       COALESCE((SELECT group_concat(CARD,'|')
                 FROM (SELECT CARD FROM Cards C WHERE C.USER_ID=U.ID ORDER BY C.POSITION, C.ID)),'') AS CCS,
       COALESCE((SELECT max(ID) FROM Trips WHERE DRIVER_ID=U.ID AND ORDER_TYPE='Ride in Progress'),0) AS JOB_IN_HAND,
       COALESCE((SELECT ID FROM Orders WHERE KIND='TRIP' AND PASSENGER_ID=U.ID AND ORDER_ID_FOR_BUSINESS=0
                                         AND ORDER_TYPE IN ('Ride in Progress','Ride Pending')
                                         AND (ORDER_TYPE<>'Ride Pending' OR EXISTS (SELECT 1 FROM Open_Requests WHERE ID=Orders.ID))
                                         AND (TRIP_ENDED_BY_DRIVER='F' OR PASSENGER_STARS=0) AND FECHO>datetime(NOW(),'-1 day')
                 ORDER BY DELIVERY='T', TRIP_ENDED_BY_DRIVER='T', TRIP_STARTED_BY_DRIVER='F', VEHICLE_ID=0, ID DESC LIMIT 1),0) AS RIDE_IN_HAND
FROM Users U
WHERE U.EMAIL='@@user@@' AND U.PASSWORD='@@pwd@@';

-- vehicles_offline: nobody offers jobs to vehicles whose driver has just signed in
UPDATE Vehicles SET CURRENT_STATE='F' WHERE DRIVER_ID='@@UID@@';

-- favourite_places: the user's Home and Work
SELECT ADDRESS, LATITUDE, LONGITUDE, ETYPE, ZONE, CITY, STATE, COUNTRY_CODE
FROM Favourite_Places WHERE USER_ID='@@UID@@' ORDER BY ID;

-- login: the account with this e-mail and password digest, with what every screen needs to know of it
SELECT U.ID, U.STATUS, U.EMAIL, U.PHONE, U.FULL_NAME, U.GEOFENCE_REG, U.ZELPAY_CUSTOMER_TOKEN,
       U.CREDIT_LIMIT, U.REFERRAL_CODE, U.PANIC_ACTIVE AS PANIC_BUTTON,
       COALESCE((SELECT group_concat(CARD,'|')
                 FROM (SELECT CARD FROM Cards C WHERE C.USER_ID=U.ID ORDER BY C.POSITION, C.ID)),'') AS CCS
FROM Users U
WHERE U.EMAIL='@@user@@' AND U.PASSWORD='@@pwd@@';

-- vehicles_offline: nobody offers jobs to vehicles whose driver has just signed in
UPDATE Vehicles SET CURRENT_STATE='F' WHERE DRIVER_ID='@@UID@@';

-- favourite_places: the user's Home and Work
SELECT ADDRESS, LATITUDE, LONGITUDE, ETYPE, ZONE, CITY, STATE, COUNTRY_CODE
FROM Favourite_Places WHERE USER_ID='@@UID@@' ORDER BY ID;

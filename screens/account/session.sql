-- login: the account with this e-mail and password digest, with what every screen needs to know of it
SELECT U.ID, U.STATUS, U.EMAIL, U.PHONE, U.FULL_NAME, U.GEOFENCE_REG, U.GPS_TYPE, U.ZELPAY_CUSTOMER_TOKEN,
       U.CREDIT_LIMIT, U.REFERRAL_CODE, U.COUNTRY, U.CITY, U.STATE, U.HAD_GRACE_PERIOD,
       U.PANIC_ACTIVE AS PANIC_BUTTON,
       CASE WHEN EXISTS (SELECT 1 FROM Fleet F WHERE F.OWNER_ID=U.ID) THEN 'T' ELSE 'F' END AS FLEET_MANAGER,
       (SELECT COUNT(*) FROM Vehicles V WHERE V.SAVED='T' AND (V.OWNER_ID=U.ID OR V.DRIVER_ID=U.ID)) AS NVEHICLES,
       COALESCE((SELECT group_concat(CARD,'|')
                 FROM (SELECT CARD FROM Cards C WHERE C.USER_ID=U.ID ORDER BY C.POSITION, C.ID)),'') AS CCS
FROM Users U
WHERE U.EMAIL='@@user@@' AND U.PASSWORD='@@pwd@@';

-- vehicles_offline: nobody offers jobs to vehicles whose driver has just signed in or off
UPDATE Vehicles SET CURRENT_STATE='F' WHERE DRIVER_ID='@@UID@@';

-- favourite_places: the user's Home and Work
SELECT ADDRESS, LATITUDE, LONGITUDE, ETYPE, ZONE, CITY, STATE, COUNTRY_CODE
FROM Favourite_Places WHERE USER_ID='@@UID@@' ORDER BY ID;

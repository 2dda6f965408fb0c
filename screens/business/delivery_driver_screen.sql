-- delivery: the newest delivery of an order of the user's stores, with its driver and vehicle; no row while there is no driver
SELECT s.ORDER_TYPE, s.OTP, s.OTP2, s.ADR2,
       COALESCE(strftime('%d/%m/%Y %H:%M',NULLIF(t.FECHO_STARTED_BY_DRIVER,'')),'') AS FECHO_STARTED_BY_DRIVER,
       COALESCE(strftime('%d/%m/%Y %H:%M',NULLIF(t.FECHO_ENDED_BY_DRIVER,'')),'') AS FECHO_ENDED_BY_DRIVER,
       t.ORDER_TYPE AS TRIP_TYPE,
       d.FIRST_NAME, d.LAST_NAME, d.EMAIL, d.PHONE, v.CARTYPE1, v.MAKE, v.MODEL, v.YEAR, v.LICENSEPLATE, v.COLOR,
       t.DRIVER_ID, t.VEHICLE_ID
FROM Store_Orders s
JOIN Orders t ON t.ID=(SELECT MAX(ID) FROM Orders WHERE ORDER_ID_FOR_BUSINESS=s.ID)
JOIN Users d ON d.ID=t.DRIVER_ID
JOIN Vehicles v ON v.ID=t.VEHICLE_ID
WHERE s.ID='@@Oid@@' AND s.OWNER_ID='@@UID@@';

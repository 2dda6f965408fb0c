-- request_driver: asks for a ride or a delivery, once for its code; no row when that request has ended or its fare is out of date
INSERT INTO Ended_Requests (CODE)
SELECT '@@earlier@@' WHERE '@@earlier@@'<>'' AND NOT EXISTS (SELECT 1 FROM Orders WHERE TEMPORARY_TRANSACTION_CODE='@@earlier@@')
ON CONFLICT DO NOTHING;
INSERT INTO Orders (KIND, ORDER_TYPE, RID, ORDER_NUMBER, TEMPORARY_TRANSACTION_CODE, GEOFENCE, PASSENGER_ID, OWN_DRIVER_ID,
                    ORDER_ID_FOR_BUSINESS, BUSINESS_ID, PAYMENT_METHOD, CREDIT_CARD, CUSTOMER_TOKEN, CARD_TOKEN,
                    AMOUNT_TOTAL_PAID, REQUEST_PRICE, CREDIT_CARD_FEE, REQUEST_CARD_FEE, AMOUNT_FOR_PROVIDER,
                    AMOUNT_FOR_PLATFORM, AMOUNT_PASSENGER_PLATFORM_USAGE_FEE, AMOUNT_PROVIDER_PLATFORM_USAGE_FEE,
                    VEHICLE_TYPE, TOTAL_DISTANCE_TRIP, OTP, OTP2, DELIVERY, DELIVERY_PHOTO_ID, DELIVERY_DESCRIPTION, GEODATA,
                    ADR1, LAT1, LON1, ZON1, CIT1, STA1, COU1, ADR2, LAT2, LON2, ZON2, CIT2, STA2, COU2)
SELECT 'TRIP','Ride Pending','@@rid@@','@@ON@@','@@code@@','@@This_Trip_GeoFence@@','@@id@@','@@DOW@@',
        '@@ORDBUS@@',COALESCE((SELECT BUSINESS_ID FROM Orders WHERE ID='@@ORDBUS@@'),0),'@@PM@@','@@UCC@@','@@Cus_Token@@',
        '@@Car_Token@@',
        '@@cost@@','@@cost@@','@@CCFEE@@','@@CCFEE@@','@@AFProv@@',
        '@@AFPlat@@','@@Vehic_Type_Current_Platform_Usage_Charge_User@@','@@Platform_Usage_Charge_Driver@@',
        '@@VTNAME@@','@@distance@@','@@OTP@@','@@OTP2@@','@@DeliveryType@@','@@DPID@@','@@DDES@@','@@geo@@',
        '@@Initial_Address@@','@@Initial_Address_Lat@@','@@Initial_Address_Lon@@','@@Initial_Zon@@','@@Initial_Cit@@',
        '@@Initial_Sta@@','@@Initial_Cou@@',
        '@@Ending_Address@@','@@Ending_Address_Lat@@','@@Ending_Address_Lon@@','@@Ending_Zon@@','@@Ending_Cit@@',
        '@@Ending_Sta@@','@@Ending_Cou@@'
WHERE '@@DOW@@'<>'0' OR UTC()<=datetime('@@asked_at@@','+15 minutes')
ON CONFLICT DO NOTHING;
SELECT OTP, OTP2 FROM Orders WHERE TEMPORARY_TRANSACTION_CODE='@@code@@' AND PASSENGER_ID='@@id@@';

-- drivers_to_tell: who can take a request that waits, the closest first; a store's own delivery person is the only one
SELECT DRIVERID, PHONE, MIN(FAR) AS FAR
FROM (SELECT u.ID AS DRIVERID, u.PHONE, METERS(o.LAT1,o.LON1,c.CURRENT_LAT,c.CURRENT_LON) AS FAR
      FROM Open_Requests o
      JOIN Cars_Free c ON c.CARTYPE1=o.VEHICLE_TYPE AND c.DRIVER_ID NOT IN (o.PASSENGER_ID,o.CUSTOMER_ID)
                          AND (o.DELIVERY='F' OR c.DELIVERIES='T') AND NOT OTHER_MONEY(c.CURRENCY,CURRENCY_OF(o.GEOFENCE))
      JOIN Users u ON u.ID=c.DRIVER_ID
      WHERE o.TEMPORARY_TRANSACTION_CODE='@@code@@' AND o.OWN_DRIVER_ID=0
      UNION ALL
      SELECT u.ID, u.PHONE, 0
      FROM Open_Requests o JOIN Users u ON u.ID=o.OWN_DRIVER_ID AND u.ID NOT IN (o.PASSENGER_ID,o.CUSTOMER_ID)
      WHERE o.TEMPORARY_TRANSACTION_CODE='@@code@@')
WHERE FAR<=CAST('@@MaxDistance@@' AS REAL)
GROUP BY DRIVERID
ORDER BY FAR, DRIVERID;

-- request_waits: a request that no driver has taken yet
SELECT ID FROM Open_Requests WHERE TEMPORARY_TRANSACTION_CODE='@@code@@';

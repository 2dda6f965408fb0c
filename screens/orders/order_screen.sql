-- order_details: an order, ride or movement of money, as one of the two who have a part in it sees it. CODE is what he is to
-- tell, or to hear from a customer who picks up, as long as somebody will ask for it: whether codes are asked for, the order's place says.
-- What a card has paid in vain came back as a credit: that has no receipt but the name of what was bought
SELECT d.OID, d.KIND, d.ORDER_TYPE, d.FECHO, d.PAYMENT_METHOD, d.BNAME, d.BUSINESS_TYPE, d.BUSINESS_CATEGORY,
       d.ADR1, d.STA1, d.CIT1,
       CASE o.DELIVERY_TYPE WHEN 1 THEN '' ELSE d.ADR2 END AS ADR2, d.STA2, d.CIT2, d.DRIVER_NAME, d.VEHICLE, d.PLATE, d.COLOR, d.WALLET_DESCRIPTION,
       CASE d.ORDER_TYPE WHEN 'Wallet Transfer' THEN d.EMAIL ELSE '' END AS EMAIL,
       d.AMOUNT_TOTAL_PAID, d.AMOUNT_FOR_PROVIDER, d.AMOUNT_FOR_PLATFORM, d.AMOUNT_PROVIDER_PLATFORM_USAGE_FEE, d.AMOUNT_PASSENGER_PLATFORM_USAGE_FEE,
       (SELECT COALESCE(SUM(CENTS),0)/100.0 FROM Sale_Fees WHERE SALE=d.ID) AS SALE_FEE,
       CASE WHEN d.ORDER_TYPE='Wallet Admin Credit' AND d.PAYMENT_METHOD='Credit Card' THEN d.WALLET_DESCRIPTION
            WHEN d.RECEIPT_TEXT_VERSION='' OR d.KIND='STORE' AND o.IS_MINE='F' THEN d.RECEIPT_BASE_VERSION
            ELSE d.RECEIPT_TEXT_VERSION END AS RECEIPT,
       CASE WHEN d.KIND IN ('WALLET','FEE')
            THEN (SELECT COALESCE(SUM(CENTS),0)/100.0 FROM Movements WHERE ORDER_ID=d.ID AND USER_ID='@@UID@@')
            WHEN o.IS_MINE='T' THEN -d.AMOUNT_TOTAL_PAID ELSE d.AMOUNT_TOTAL_PAID END AS AMOUNT,
       (SELECT COALESCE(SUM(CENTS),0)/100.0 FROM Movements WHERE ORDER_ID=d.ID AND USER_ID='@@UID@@' AND IN_WALLET='F') AS IN_CASH,
       (SELECT COALESCE(SUM(CENTS),0)/100.0 FROM Movements WHERE ORDER_ID=d.ID AND USER_ID='@@UID@@' AND IN_WALLET='T') AS IN_WALLET,
       (SELECT COALESCE(SUM(CENTS),0)/100.0 FROM Movements
        WHERE ORDER_ID=d.ID AND USER_ID='@@UID@@'
          AND MTYPE IN ('Payment from eCommerce Refunded','Payment for Ride Refunded','Wallet Admin Credit')) AS REFUNDED,
       COALESCE((SELECT FULL_NAME FROM Users WHERE ID=d.PASSENGER_ID),'') AS PAYER_NAME,
       o.IS_MINE, o.IS_OPEN, o.PAID, o.DELIVERY, o.DELIVERY_TYPE, o.OWN_STARS, o.OWN_REVIEW,
       CASE WHEN t.ID IS NOT NULL AND o.IS_MINE='T' THEN 'T' ELSE 'F' END AS CAN_BE_FOLLOWED,
       CASE WHEN o.IS_OPEN='F' OR o.ASKS_CODE='F' THEN ''
            WHEN d.KIND='STORE' AND (o.DELIVERY_TYPE=1 OR o.IS_MINE='F' AND COALESCE(t.TRIP_STARTED_BY_DRIVER,'F')='F') THEN d.OTP
            WHEN d.KIND='STORE' AND o.IS_MINE='T' THEN d.OTP2
            WHEN d.ORDER_TYPE='Ride in Progress' AND o.IS_MINE='T' AND o.TRIP_STARTED_BY_DRIVER='F' THEN d.OTP
            WHEN d.ORDER_TYPE='Ride in Progress' AND o.IS_MINE='T' AND o.DELIVERY='T' AND o.DELIVERY_RESTAURANT='F' THEN d.OTP2
            ELSE '' END AS CODE
FROM Details d
JOIN (SELECT ID, PAID, DELIVERY_TYPE, DELIVERY, DELIVERY_RESTAURANT, TRIP_STARTED_BY_DRIVER,
             (SELECT IIF(Orders.KIND='TRIP' AND Orders.DELIVERY='F',RIDE_SECURITY_CODE,ECOMMERCE_SECURITY_CODE)
              FROM Settings WHERE ID=SETTINGS_OF(Orders.GEOFENCE)) AS ASKS_CODE,
             CASE PASSENGER_ID WHEN '@@UID@@' THEN 'T' ELSE 'F' END AS IS_MINE,
             CASE PASSENGER_ID WHEN '@@UID@@' THEN PASSENGER_STARS ELSE DRIVER_STARS END AS OWN_STARS,
             CASE PASSENGER_ID WHEN '@@UID@@' THEN PASSENGER_REVIEW ELSE DRIVER_REVIEW END AS OWN_REVIEW,
             CASE WHEN KIND IN ('TRIP','STORE') AND TRIP_ENDED_BY_DRIVER='F'
                   AND ORDER_TYPE NOT IN ('eCommerce Sale','eCommerce Cancelled by Business','Ride','Ride Cancelled by Customer',
                                          'Ride Cancelled by Driver') THEN 'T' ELSE 'F' END AS IS_OPEN
      FROM Orders) o ON o.ID=d.ID
LEFT JOIN Orders t ON t.ORDER_ID_FOR_BUSINESS=d.ID AND t.ORDER_TYPE='Ride in Progress' AND t.TRIP_ENDED_BY_DRIVER='F'
WHERE d.ID='@@oid@@' AND '@@UID@@'<>'0' AND CAST('@@UID@@' AS INTEGER) IN (d.PASSENGER_ID,d.DRIVER_ID);

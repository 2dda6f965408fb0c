-- orders: a page of the orders in one state of the user's stores, the newest first, and how many there are in all
SELECT s.ID, s.BUSINESS_ID, s.BUSINESS_NAME, s.FECHO, s.PAYMENT_METHOD, s.PAIDSTATUS, s.AMOUNT_TOTAL_PAID, s.ADR2,
       COALESCE(u.FULL_NAME,'') AS CUSTOMER_NAME,
       (SELECT COUNT(*) FROM Orders WHERE DRIVER_ID='@@UID@@' AND KIND='STORE' AND ORDER_TYPE='@@type@@') AS TOTAL
FROM (SELECT ID FROM Orders WHERE DRIVER_ID='@@UID@@' AND KIND='STORE' AND ORDER_TYPE='@@type@@' ORDER BY ID DESC
      LIMIT CAST('@@last_row@@' AS INTEGER)-CAST('@@first_row@@' AS INTEGER)+1 OFFSET CAST('@@first_row@@' AS INTEGER)-1) page
JOIN Store_Orders s ON s.ID=page.ID LEFT JOIN Users u ON u.ID=s.PASSENGER_ID
ORDER BY s.ID DESC;

-- order: one of them as it is now, who brings it, what its store offers, and what its owner owes if that is too much. OTP: where its
-- place asks for codes
SELECT s.ID, s.ORDER_TYPE, s.BUSINESS_ID, s.BUSINESS_NAME, s.FECHO, s.PAYMENT_METHOD, s.PAIDSTATUS, s.AMOUNT_TOTAL_PAID,
       s.DELIVERY_TYPE,
       CASE WHEN t.ORDER_TYPE='Ride in Progress' AND t.TRIP_STARTED_BY_DRIVER='T'
              OR (SELECT ECOMMERCE_SECURITY_CODE FROM Settings WHERE ID=SETTINGS_OF(o.GEOFENCE))='F' THEN '' ELSE s.OTP END AS OTP,
       s.RECEIPT_BASE_VERSION, o.AMOUNT_FOR_PROVIDER, o.AMOUNT_FOR_PLATFORM,
       (SELECT COALESCE(SUM(CENTS),0)/100.0 FROM Sale_Fees WHERE SALE=s.ID) AS SALE_FEE,
       o.ADR1, o.LAT1, o.LON1, o.ZON1, o.CIT1, o.STA1, o.COU1, s.ADR2, o.LAT2, o.LON2, o.ZON2, o.CIT2, o.STA2, o.COU2,
       b.DELIVERY, b.DELIVERY_BY_OWN_BUSINESS, b.PICKUP,
       CASE WHEN t.ORDER_TYPE='Ride Pending' THEN 'T' ELSE 'F' END AS LOOKS_FOR_DRIVER,
       CASE WHEN t.ORDER_TYPE='Ride Pending' AND t.OWN_DRIVER_ID<>0
             AND NOT EXISTS (SELECT 1 FROM Cars_For_Businesses WHERE DRIVER_ID=t.OWN_DRIVER_ID)
            THEN 'T' ELSE 'F' END AS IS_DRIVER_AWAY,
       CASE WHEN t.DRIVER_ID<>0 AND t.VEHICLE_ID<>0 THEN 'T' ELSE 'F' END AS IS_DRIVER_KNOWN,
       CASE WHEN EXISTS (SELECT 1 FROM Orders WHERE ORDER_ID_FOR_BUSINESS=s.ID AND ORDER_TYPE='Ride in Progress'
                                                AND TRIP_ENDED_BY_DRIVER='F')
            THEN 'T' ELSE 'F' END AS HAS_DRIVER,
       COALESCE((SELECT FULL_NAME FROM Users WHERE ID=s.PASSENGER_ID),'') AS CUSTOMER_NAME,
       COALESCE(d.DEBT,0) AS DEBT, COALESCE(d.CREDIT_LIMIT,0) AS CREDIT_LIMIT
FROM Store_Orders s JOIN Orders o ON o.ID=s.ID JOIN Businesses b ON b.ID=s.BUSINESS_ID
LEFT JOIN Debtors d ON d.USER_ID=s.OWNER_ID
LEFT JOIN Orders t ON t.ID=(SELECT MAX(ID) FROM Orders WHERE ORDER_ID_FOR_BUSINESS=s.ID)
WHERE s.ID='@@Oid@@' AND s.OWNER_ID='@@UID@@';

-- move_order: takes an order from one state to another; whom to tell, when it stands there, and whether this move has done it
UPDATE Orders SET ORDER_TYPE='@@Oty@@', LAST_MOVE='@@move@@'
WHERE ID=(SELECT ID FROM Store_Orders WHERE ID='@@Oid@@' AND OWNER_ID='@@UID@@' AND ORDER_TYPE='@@from@@');
SELECT ORDER_TYPE, BUSINESS_NAME, PASSENGER_PHONE, CASE LAST_MOVE WHEN '@@move@@' THEN 'T' ELSE 'F' END AS IS_OWN_MOVE
FROM Store_Orders WHERE ID='@@Oid@@' AND OWNER_ID='@@UID@@' AND ORDER_TYPE='@@Oty@@';

-- moved_order: the same answer again, in case the first one was lost
SELECT ORDER_TYPE, BUSINESS_NAME, PASSENGER_PHONE, CASE LAST_MOVE WHEN '@@move@@' THEN 'T' ELSE 'F' END AS IS_OWN_MOVE
FROM Store_Orders WHERE ID='@@Oid@@' AND OWNER_ID='@@UID@@' AND ORDER_TYPE='@@Oty@@';

-- take_cash: the customer has paid an order in cash; a row when that is known
UPDATE Orders SET PAID='T'
WHERE ID=(SELECT ID FROM Store_Orders WHERE ID='@@Oid@@' AND OWNER_ID='@@UID@@' AND PAIDSTATUS='CashF'
                                        AND ORDER_TYPE<>'eCommerce Cancelled by Business');
SELECT ID FROM Store_Orders WHERE ID='@@Oid@@' AND OWNER_ID='@@UID@@' AND PAIDSTATUS='CashT';

-- cancelled_trips: the latest trips of somebody that were cancelled within a day, with what he was charged or got for it, as it
-- was booked. IS_FOR_STORE: it was to bring a store's order. IS_BROUGHT: that order waits for no driver any more. FEE: all that who cancelled late, or let the driver wait, has paid. IS_OWN_FEE: the reader did
SELECT t.ID, t.ORDER_TYPE, t.ADR2 AS ADDRESS, CASE t.DRIVER_ID WHEN '@@UID@@' THEN 'T' ELSE 'F' END AS HAS_DRIVEN,
       IIF(t.ORDER_ID_FOR_BUSINESS<>0,'T','F') AS IS_FOR_STORE, IIF(s.ORDER_TYPE<>'eCommerce Delivery Pending','T','F') AS IS_BROUGHT,
       CASE f.PASSENGER_ID WHEN '@@UID@@' THEN 'T' ELSE 'F' END AS IS_OWN_FEE,
       (SELECT -COALESCE(SUM(CENTS),0)/100.0 FROM Movements WHERE ORDER_ID=f.ID AND USER_ID=f.PASSENGER_ID) AS FEE,
       (SELECT COALESCE(SUM(CENTS),0)/100.0 FROM Movements WHERE ORDER_ID=f.ID AND USER_ID='@@UID@@' AND CENTS>0) AS EARNED,
       (SELECT COALESCE(SUM(CENTS),0)/100.0 FROM Movements
        WHERE ORDER_ID=t.ID AND USER_ID='@@UID@@' AND MTYPE='Payment for Ride Refunded') AS REFUNDED
FROM (SELECT ID FROM (SELECT ID FROM Orders WHERE PASSENGER_ID='@@UID@@' AND KIND='TRIP'
                      AND ORDER_TYPE IN ('Ride Cancelled by Customer','Ride Cancelled by Driver') ORDER BY ID DESC LIMIT 20)
      UNION
      SELECT ID FROM (SELECT ID FROM Orders WHERE DRIVER_ID='@@UID@@' AND KIND='TRIP'
                      AND ORDER_TYPE IN ('Ride Cancelled by Customer','Ride Cancelled by Driver') ORDER BY ID DESC LIMIT 20)) latest
JOIN Orders t ON t.ID=latest.ID
LEFT JOIN Orders f ON f.KIND='FEE' AND f.ORDER_NUMBER='F'||t.TEMPORARY_TRANSACTION_CODE
LEFT JOIN Orders s ON s.ID=t.ORDER_ID_FOR_BUSINESS AND s.KIND='STORE' AND t.PASSENGER_ID='@@UID@@'
WHERE t.ORDER_TYPE IN ('Ride Cancelled by Customer','Ride Cancelled by Driver') AND t.FECHO>datetime(NOW(),'-1 day')
ORDER BY t.ID;

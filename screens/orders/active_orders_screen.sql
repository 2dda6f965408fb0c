-- orders_of_customer: what the user waits for from stores, and where; for a day also what a store has rejected
SELECT o.ID, o.ORDER_TYPE, o.BUSINESS_ID, b.BUSINESS_NAME AS NAME, strftime('%d/%m/%Y %H:%M',o.FECHO) AS FECHO,
       o.AMOUNT_TOTAL_PAID, o.PAYMENT_METHOD, CASE o.DELIVERY_TYPE WHEN 1 THEN o.ADR1 ELSE o.ADR2 END AS PLACE,
       CASE WHEN EXISTS (SELECT 1 FROM Orders t WHERE t.ORDER_ID_FOR_BUSINESS=o.ID AND t.ORDER_TYPE='Ride in Progress'
                                                  AND t.TRIP_ENDED_BY_DRIVER='F') THEN 'T' ELSE 'F' END AS CAN_BE_FOLLOWED
FROM Orders o JOIN Businesses b ON b.ID=o.BUSINESS_ID
WHERE o.PASSENGER_ID='@@UID@@' AND o.KIND='STORE' AND o.ORDER_TYPE<>'eCommerce Sale'
  AND (o.ORDER_TYPE<>'eCommerce Cancelled by Business' OR o.FECHO>datetime(NOW(),'-1 day'))
ORDER BY o.ID DESC;

-- orders_of_businesses: what customers wait for from the user's stores
SELECT o.ID, o.ORDER_TYPE, o.BUSINESS_ID, COALESCE(u.FULL_NAME,'') AS NAME, strftime('%d/%m/%Y %H:%M',o.FECHO) AS FECHO,
       o.AMOUNT_TOTAL_PAID, o.PAYMENT_METHOD, CASE o.DELIVERY_TYPE WHEN 1 THEN '' ELSE o.ADR2 END AS PLACE,
       'F' AS CAN_BE_FOLLOWED
FROM Orders o LEFT JOIN Users u ON u.ID=o.PASSENGER_ID
WHERE o.DRIVER_ID='@@UID@@' AND o.KIND='STORE' AND o.ORDER_TYPE NOT IN ('eCommerce Sale','eCommerce Cancelled by Business')
ORDER BY o.ID DESC;

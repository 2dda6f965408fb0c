-- rejected_orders: the last ones that the user's stores have rejected
SELECT o.ID, o.BUSINESS_ID, o.BUSINESS_NAME, COALESCE(u.FULL_NAME,'') AS CUSTOMER_NAME, o.PASSENGER_PHONE, o.FECHO,
       o.PAYMENT_METHOD, o.AMOUNT_TOTAL_PAID, o.ADR2, o.RECEIPT_BASE_VERSION
FROM Store_Orders o LEFT JOIN Users u ON u.ID=o.PASSENGER_ID
WHERE o.OWNER_ID='@@UserID@@' AND o.ORDER_TYPE='eCommerce Cancelled by Business'
ORDER BY o.ID DESC LIMIT 25;

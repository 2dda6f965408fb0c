-- new_orders: how many orders wait for the user to accept them, and what he owes where that has closed his stores; no row without
-- a store
SELECT (SELECT COUNT(*) FROM Store_Orders WHERE OWNER_ID=u.ID AND ORDER_TYPE='eCommerce Sale Pending') AS N,
       COALESCE(d.DEBT,0) AS DEBT, COALESCE(d.CREDIT_LIMIT,0) AS CREDIT_LIMIT
FROM Users u
LEFT JOIN Debtors d ON d.USER_ID=u.ID
                   AND EXISTS (SELECT 1 FROM Businesses WHERE OWNER_ID=u.ID AND ONLY_ADVERTISEMENT='F' AND CURRENT_STATE='T')
WHERE u.ID='@@UID@@' AND EXISTS (SELECT 1 FROM Businesses WHERE OWNER_ID='@@UID@@' AND ONLY_ADVERTISEMENT='F');

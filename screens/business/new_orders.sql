-- new_orders: how many orders wait for the user to accept them; no row without a store
SELECT (SELECT COUNT(*) FROM Store_Orders WHERE OWNER_ID='@@UID@@' AND ORDER_TYPE='eCommerce Sale Pending') AS N
WHERE EXISTS (SELECT 1 FROM Businesses WHERE OWNER_ID='@@UID@@' AND ONLY_ADVERTISEMENT='F');

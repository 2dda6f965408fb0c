-- order_counters: how many orders of the user's stores are in each state, and the newest of them
SELECT ORDER_TYPE, COUNT(*) AS N, MAX(ID) AS NEWEST FROM Store_Orders WHERE OWNER_ID='@@UID@@'
GROUP BY ORDER_TYPE ORDER BY ORDER_TYPE;

-- order_counters: how many orders of the user's stores are in each state, and the newest of them
SELECT ORDER_TYPE, COUNT(*) AS N, MAX(ID) AS NEWEST FROM Orders WHERE DRIVER_ID='@@UID@@' AND KIND='STORE'
GROUP BY ORDER_TYPE ORDER BY ORDER_TYPE;

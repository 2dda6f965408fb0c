-- cancel_request: ends a request that no driver has taken, also one that has yet to arrive; the trip if one was faster
DELETE FROM Orders
WHERE TEMPORARY_TRANSACTION_CODE='@@code@@' AND PASSENGER_ID='@@id@@' AND ORDER_TYPE='Ride Pending' AND VEHICLE_ID=0;
INSERT INTO Ended_Requests (CODE)
SELECT '@@code@@' WHERE NOT EXISTS (SELECT 1 FROM Orders WHERE TEMPORARY_TRANSACTION_CODE='@@code@@')
ON CONFLICT DO NOTHING;
SELECT VEHICLE_ID FROM Orders
WHERE TEMPORARY_TRANSACTION_CODE='@@code@@' AND PASSENGER_ID='@@id@@' AND ORDER_TYPE='Ride in Progress';

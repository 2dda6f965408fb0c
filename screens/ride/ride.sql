-- cancel_request: ends a request that no driver has taken, also one that has yet to arrive; the trip if one was faster
INSERT INTO Ended_Requests (CODE)
SELECT '@@code@@' WHERE NOT EXISTS (SELECT 1 FROM Orders WHERE TEMPORARY_TRANSACTION_CODE='@@code@@')
ON CONFLICT DO NOTHING;
DELETE FROM Orders
WHERE TEMPORARY_TRANSACTION_CODE='@@code@@' AND PASSENGER_ID='@@id@@' AND ORDER_TYPE='Ride Pending' AND VEHICLE_ID=0;
SELECT VEHICLE_ID FROM Orders
WHERE TEMPORARY_TRANSACTION_CODE='@@code@@' AND PASSENGER_ID='@@id@@' AND ORDER_TYPE='Ride in Progress';

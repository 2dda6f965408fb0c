-- How phones of former versions cancel a request, which may still be due on them.

-- cancel_waiting_request: as cancel_request, but only a server's own rule keeps a request ended that was there
INSERT INTO Ended_Requests (CODE)
SELECT '@@code@@' WHERE NOT EXISTS (SELECT 1 FROM Orders WHERE TEMPORARY_TRANSACTION_CODE='@@code@@')
ON CONFLICT DO NOTHING;
DELETE FROM Orders
WHERE TEMPORARY_TRANSACTION_CODE='@@code@@' AND PASSENGER_ID='@@id@@' AND ORDER_TYPE='Ride Pending' AND VEHICLE_ID=0;
SELECT VEHICLE_ID FROM Orders
WHERE TEMPORARY_TRANSACTION_CODE='@@code@@' AND PASSENGER_ID='@@id@@' AND ORDER_TYPE='Ride in Progress';

-- vehicle_suspended: the driver's app went to the background: no offers for this vehicle
UPDATE Vehicles SET SUSPENDED='T' WHERE ID='@@VID@@' AND SHIFT='@@shift@@';

-- vehicle_resumed: the driver's app is back
UPDATE Vehicles SET SUSPENDED='F' WHERE ID='@@VID@@' AND SHIFT='@@shift@@';

-- vehicle_state: whether this driver's shift goes on, and may
SELECT CASE COUNT(*) WHEN 0 THEN 'F' ELSE 'T' END AS CURRENT_STATE FROM Cars_Ready
WHERE ID='@@VID@@' AND DRIVER_ID='@@UID@@' AND CURRENT_STATE='T' AND SHIFT='@@shift@@';

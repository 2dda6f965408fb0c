-- vehicle_suspended: the driver's app went to the background: no offers for this vehicle
UPDATE Vehicles SET SUSPENDED='T' WHERE ID='@@VID@@';

-- vehicle_resumed: the driver's app is back
UPDATE Vehicles SET SUSPENDED='F' WHERE ID='@@VID@@';

-- vehicle_state: whether the vehicle is still online
SELECT CURRENT_STATE FROM Vehicles WHERE ID='@@VID@@';

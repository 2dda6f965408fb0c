-- arrive: the driver waits at the pickup since so many seconds, once for each trip; answers the arrival that counts
UPDATE Orders SET DRIVER_WAITS_UNTIL=datetime(UTC(),'-@@waited@@ seconds',
    (SELECT DRIVER_STANDARD_WAITING_TIME FROM Settings WHERE ID=SETTINGS_OF(Orders.GEOFENCE))||' minutes'), LAST_MOVE='@@arrival@@'
WHERE ID='@@id@@' AND DRIVER_ID='@@UID@@' AND ORDER_TYPE='Ride in Progress' AND TRIP_STARTED_BY_DRIVER='F' AND DRIVER_WAITS_UNTIL='';
SELECT ID FROM Orders WHERE ID='@@id@@' AND DRIVER_ID='@@UID@@' AND LAST_MOVE='@@arrival@@' AND DRIVER_WAITS_UNTIL<>'';

-- leave_pickup: he wasn't there, or has left again: no wait is counted
UPDATE Orders SET DRIVER_WAITS_UNTIL=''
WHERE ID='@@id@@' AND DRIVER_ID='@@UID@@' AND ORDER_TYPE='Ride in Progress' AND TRIP_STARTED_BY_DRIVER='F' AND '@@waited@@'<>'';

-- start_trip: the driver has the passenger with him, so both sides go on; answers how the trip stands
UPDATE Orders SET TRIP_STARTED_BY_DRIVER='T', TRIP_STARTED_BY_PASSENGER='T', FECHO_STARTED_BY_DRIVER=NOW()
WHERE ID='@@id@@' AND DRIVER_ID='@@UID@@' AND ORDER_TYPE='Ride in Progress' AND TRIP_STARTED_BY_DRIVER='F';
SELECT * FROM Trips WHERE ID='@@id@@' AND DRIVER_ID='@@UID@@';

-- vehicles_state: the driver's app is in front again
UPDATE Vehicles SET SUSPENDED='F', ONLY_FOR_BUSINESS='@@only_business@@' WHERE DRIVER_ID='@@UID@@';

-- work_zone: gives a zone to a user whose own one is missing or no longer served; answers the one that holds
UPDATE Users SET GEOFENCE_REG='@@GeoF@@'
WHERE ID='@@UID@@' AND '@@GeoF@@'<>''
  AND NOT EXISTS (SELECT 1 FROM GeoFences WHERE KIND='area' AND MAIN_AREA='T' AND GEOFENCE=GEOFENCE_REG);
SELECT GEOFENCE_REG FROM Users WHERE ID='@@UID@@';

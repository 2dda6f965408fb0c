-- cars_nearby: vehicles that can take a job now, around a point; no type stands for every type
SELECT ID, CURRENT_LAT, CURRENT_LON, CURRENT_ANGLE
FROM Cars_Free
WHERE ('@@Type@@'='' OR VEHICLE_TYPE_ID=CAST('@@Type@@' AS INTEGER))
  AND METERS(CURRENT_LAT,CURRENT_LON,'@@Lat@@','@@Lon@@')<=CAST('@@Radius@@' AS REAL)
ORDER BY ID;

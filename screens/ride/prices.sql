-- fixed_fares: the fares between the zones in which a route starts and ends, also those told for its way back
SELECT * FROM geozones
WHERE FIXED_RATE='T'
  AND (instr(ROUTE_STARTS,'['||'@@PickUp_Zone@@'||']')>0 AND instr(ZONE_KEYWORDS,'['||'@@DropOff_Zone@@'||']')>0
       OR BOTH_WAYS='T' AND instr(ROUTE_STARTS,'['||'@@DropOff_Zone@@'||']')>0
          AND instr(ZONE_KEYWORDS,'['||'@@PickUp_Zone@@'||']')>0)
ORDER BY ID;

-- ride_types: the types of vehicles that take passengers in a work zone; their prices go by the time of the day
SELECT *, UTC() AS ASKED_AT FROM Vehicle_Types
WHERE FOR_RIDE='T' AND (AREAS='' OR instr(AREAS,'['||'@@Current_Area_Found@@'||']')>0)
ORDER BY ID;

-- delivery_types: the types of vehicles that take packages in a work zone
SELECT *, UTC() AS ASKED_AT FROM Vehicle_Types
WHERE FOR_DELIVERY='T' AND (AREAS='' OR instr(AREAS,'['||'@@Current_Area_Found@@'||']')>0)
ORDER BY ID;

-- own_driver_types: those of them with which a store's own delivery person works for it right now
SELECT *, UTC() AS ASKED_AT FROM Vehicle_Types
WHERE FOR_DELIVERY='T' AND (AREAS='' OR instr(AREAS,'['||'@@Current_Area_Found@@'||']')>0)
  AND VTYPE IN (SELECT CARTYPE1 FROM Cars_For_Businesses WHERE DRIVER_ID='@@Own_Driver@@')
ORDER BY ID;

-- closest_cars: how far the closest vehicle of each type is that can take this job now
SELECT VEHICLE_TYPE_ID, MIN(METERS(CURRENT_LAT,CURRENT_LON,'@@CurrentLat@@','@@CurrentLon@@')) AS MIN_MTS
FROM Cars_Free
WHERE ('@@Delivery@@'='F' OR DELIVERIES='T') AND NOT OTHER_MONEY(CURRENCY,CURRENCY_OF('@@GeoF@@'))
GROUP BY VEHICLE_TYPE_ID
HAVING MIN_MTS<=CAST('@@MaxDistance@@' AS REAL)
ORDER BY VEHICLE_TYPE_ID;

-- own_closest_cars: the same for the vehicles of a store's own delivery person
SELECT VEHICLE_TYPE_ID, MIN(METERS(CURRENT_LAT,CURRENT_LON,'@@CurrentLat@@','@@CurrentLon@@')) AS MIN_MTS
FROM Cars_For_Businesses
WHERE DRIVER_ID='@@DID@@' AND SUSPENDED='F'
GROUP BY VEHICLE_TYPE_ID
HAVING MIN_MTS<=CAST('@@MaxDistance@@' AS REAL)
ORDER BY VEHICLE_TYPE_ID;

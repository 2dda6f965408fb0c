-- geofences: every service area with its corners
SELECT C, GEOFENCE, AREAKM2, MAIN_AREA FROM GeoFences WHERE KIND='area' ORDER BY ID;

-- fixed_rate_zones: every zone of fixed fares with its corners
SELECT C, GEOFENCE, AREAKM2, MAIN_AREA FROM GeoFences WHERE KIND='rate' ORDER BY ID;

-- surcharge_zones: zones in which a ride costs more when it begins or ends there
SELECT Z.ZONE_NAME, Z.SURCHARGE, Z.PICKUP, Z.DROPOFF, G.C, G.AREAKM2
FROM geozones Z JOIN GeoFences G ON G.KIND='rate' AND G.GEOFENCE=Z.ZONE_NAME
WHERE Z.FIXED_RATE='F' ORDER BY Z.ID;

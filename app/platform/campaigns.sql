-- campaigns: what is advertised in the zone
SELECT ID, SECONDS, FADE_MS, TIMES, CLICK_INSTRUCTIONS FROM Ad_Campaigns
WHERE ACTIVE='T' AND TIMES>0 AND GEOFENCE IN ('','@@GeoF@@') ORDER BY ID;

-- vehicle: as its owner edits it; a plan that has run out is none and can be taken again
SELECT MAKE, MODEL, YEAR, LICENSEPLATE, COLOR, CARTYPE1, DELIVERIES, HAD_GRACE_PERIOD,
       CASE WHEN IN_FORCE(PLAN_ON,PLAN_COVERAGE_EXPIRES_YYYY_MM_DD) THEN PLAN_ID ELSE '' END AS PLAN_ID,
       CASE WHEN IN_FORCE(PLAN_ON,PLAN_COVERAGE_EXPIRES_YYYY_MM_DD) THEN PLAN_NAME ELSE '' END AS PLAN_NAME,
       COALESCE(strftime('%d/%m/%Y',replace(PLAN_COVERAGE_EXPIRES_YYYY_MM_DD,'_','-')),'') AS PLAN_COVERAGE_EXPIRES_YYYY_MM_DD
FROM Vehicles WHERE ID='@@id@@' AND OWNER_ID='@@UID@@';

-- save_vehicle: changes what was edited but the plan, which is taken when it is paid. Another car than the approved one needs
-- a new approval. A row when the vehicle is there
UPDATE Vehicles SET APPROVED='F'
WHERE ID='@@id@@' AND OWNER_ID='@@UID@@'
  AND (MAKE,MODEL,YEAR,LICENSEPLATE,COLOR,CARTYPE1)<>(EDITED(MAKE,'@@MAKE@@'),EDITED(MODEL,'@@MODEL@@'),
       EDITED(YEAR,'@@YEAR@@'),EDITED(LICENSEPLATE,'@@LICENSEPLATE@@'),EDITED(COLOR,'@@COLOR@@'),
       EDITED(CARTYPE1,'@@CARTYPE1@@'));
UPDATE Vehicles SET MAKE=EDITED(MAKE,'@@MAKE@@'), MODEL=EDITED(MODEL,'@@MODEL@@'), YEAR=EDITED(YEAR,'@@YEAR@@'),
       LICENSEPLATE=EDITED(LICENSEPLATE,'@@LICENSEPLATE@@'), COLOR=EDITED(COLOR,'@@COLOR@@'),
       CARTYPE1=EDITED(CARTYPE1,'@@CARTYPE1@@'), DELIVERIES=EDITED(DELIVERIES,'@@DELIVERIES@@'), SAVED='T'
WHERE ID='@@id@@' AND OWNER_ID='@@UID@@';
SELECT LICENSEPLATE, APPROVED FROM Vehicles WHERE ID='@@id@@' AND OWNER_ID='@@UID@@';

-- discard_vehicle: deletes a new vehicle that was given up, also if a lost answer has hidden that it was saved, but none that
-- has got its plan; and what its owner has left unsaved for a day
DELETE FROM Vehicles
WHERE OWNER_ID='@@UID@@' AND ((ID='@@id@@' AND PLAN_ON='F') OR (SAVED='F' AND REGISTERED_AT<datetime(NOW(),'-1 day')));

-- makes: those that begin with a letter
SELECT MAKE FROM Makes WHERE substr(FOLD(MAKE),1,1)=FOLD('@@_parameter__Make_Selected_Letter@@') ORDER BY FOLD(MAKE), ID;

-- vehicle_plans: what a work zone offers for vehicles
SELECT ID AS PLAN_ID, GRACE_PERIOD_MONTH, COMMISSION_TYPE||'|'||PANIC AS COMMISSION_TYPE, APP_COMMISSION, PLAN_NAME,
       PLAN_DESCRIPTION1, PLAN_DESCRIPTION2, date(NOW()) AS TODAY
FROM Plans
WHERE KIND='vehicle' AND '@@_parameter__Current_Vehicle_GeoFence@@'<>''
  AND GEOFENCE IN ('','@@_parameter__Current_Vehicle_GeoFence@@')
ORDER BY APP_COMMISSION, ID;

-- vehicle_types: all of them
SELECT VTYPE FROM Vehicle_Types GROUP BY VTYPE ORDER BY MIN(ID);

-- business: as its owner edits it, with the names of its codes; a plan that has run out is none and can be taken again
SELECT BUSINESS_NAME, PHONE, ADDRESS, ADDRESS2, BUSINESS_TYPE_CODE1, COALESCE(BUSINESS_TYPE,'') AS BUSINESS_TYPE,
       BUSINESS_CATEGORY_CODE1, COALESCE(BUSINESS_CATEGORY,'') AS BUSINESS_CATEGORY, LATITUDE, LONGITUDE, PICKUP, DELIVERY,
       DELIVERY_BY_OWN_BUSINESS, BUSINESS_ITEM_GROUPS, HAD_GRACE_PERIOD,
       CASE WHEN IN_FORCE(PLAN_ON,PLAN_COVERAGE_EXPIRES_YYYY_MM_DD) THEN PLAN_ID ELSE '' END AS PLAN_ID,
       CASE WHEN IN_FORCE(PLAN_ON,PLAN_COVERAGE_EXPIRES_YYYY_MM_DD) THEN PLAN_NAME ELSE '' END AS PLAN_NAME,
       COALESCE(strftime('%d/%m/%Y',replace(PLAN_COVERAGE_EXPIRES_YYYY_MM_DD,'_','-')),'') AS PLAN_COVERAGE_EXPIRES_YYYY_MM_DD
FROM Businesses
LEFT JOIN Business_Types t ON t.BUSINESS_CODE=BUSINESS_TYPE_CODE1
LEFT JOIN Business_Categories ON BUSINESS_CATEGORY_CODE=BUSINESS_CATEGORY_CODE1
WHERE ID='@@id@@' AND OWNER_ID='@@UID@@';

-- discard_business: deletes a new business that was given up, also if a lost answer has hidden that it was saved, but none that
-- has got its plan; and what its owner has left unsaved for a day
DELETE FROM Businesses
WHERE OWNER_ID='@@UID@@' AND ((ID='@@id@@' AND PLAN_ON='F') OR (SAVED='F' AND REGISTERED_AT<datetime(NOW(),'-1 day')));

-- business_categories: those of a type
SELECT BUSINESS_CATEGORY_CODE, BUSINESS_CATEGORY FROM Business_Categories
WHERE BUSINESS_CODE='@@_parameter_Type_to_Search@@' ORDER BY POSITION, BUSINESS_CATEGORY_CODE;

-- business_plans: what a work zone offers for businesses of a type, those that sell or those that only advertise
SELECT ID AS PLAN_ID, GRACE_PERIOD_MONTH, COMMISSION_TYPE||'|'||PANIC AS COMMISSION_TYPE, APP_COMMISSION, PLAN_NAME,
       PLAN_DESCRIPTION1, PLAN_DESCRIPTION2, date(NOW()) AS TODAY
FROM Plans
WHERE KIND='@@kind@@' AND BUSINESS_CODE IN ('','@@_parameter__Current_Business_Type@@')
  AND '@@_parameter__Current_Business_GeoFence@@'<>'' AND GEOFENCE IN ('','@@_parameter__Current_Business_GeoFence@@')
ORDER BY APP_COMMISSION, ID;

-- business: as its owner edits it, with the names of its codes; a plan that has run out is none and can be taken again
SELECT BUSINESS_NAME, PHONE, ADDRESS, ADDRESS2, BUSINESS_TYPE_CODE1, COALESCE(BUSINESS_TYPE,'') AS BUSINESS_TYPE,
       BUSINESS_CATEGORY_CODE1, COALESCE(BUSINESS_CATEGORY,'') AS BUSINESS_CATEGORY, LATITUDE, LONGITUDE, PICKUP, DELIVERY,
       DELIVERY_BY_OWN_BUSINESS, BUSINESS_ITEM_GROUPS, HAD_GRACE_PERIOD,
       CASE WHEN PLAN_ON='T' AND (PLAN_COVERAGE_EXPIRES_YYYY_MM_DD='' OR PLAN_COVERAGE_EXPIRES_YYYY_MM_DD>=strftime('%Y_%m_%d',NOW()))
            THEN PLAN_NAME ELSE '' END AS PLAN_NAME,
       COALESCE(strftime('%d/%m/%Y',replace(PLAN_COVERAGE_EXPIRES_YYYY_MM_DD,'_','-')),'') AS PLAN_COVERAGE_EXPIRES_YYYY_MM_DD
FROM Businesses
LEFT JOIN Business_Types t ON t.BUSINESS_CODE=BUSINESS_TYPE_CODE1
LEFT JOIN Business_Categories ON BUSINESS_CATEGORY_CODE=BUSINESS_CATEGORY_CODE1
WHERE ID='@@id@@' AND OWNER_ID='@@UID@@';

-- take_business_plan: books a plan, names it and sets its last day, all or nothing and once for its number; a row when the
-- business has it. Free months are given once, and a plan that is in force is not paid again. The order tells by its own
-- PLAN_NAME that its plan was taken. The business belongs to the zone whose plan it has.
INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, GEOFENCE, PASSENGER_ID, AMOUNT_TOTAL_PAID, AMOUNT_FOR_PLATFORM,
                    PAYMENT_METHOD, CREDIT_CARD, PAID, RECEIPT_BASE_VERSION)
SELECT 'WALLET', CASE '@@terms@@' WHEN 'paid' THEN 'Payment for Business Plan' ELSE 'Business Plan' END, '@@ON@@','@@GeoF@@',
       '@@PID@@','@@Am@@',CASE ONLY_ADVERTISEMENT WHEN 'T' THEN 0 ELSE '@@Am@@' END,'Wallet','Wallet|','T','@@PD@@'
FROM Businesses WHERE ID='@@UID@@' AND OWNER_ID='@@PID@@' AND ('@@terms@@'<>'promotional' OR HAD_GRACE_PERIOD='F')
  AND NOT (PLAN_NAME='@@plan@@' AND PLAN_ON='T'
           AND (PLAN_COVERAGE_EXPIRES_YYYY_MM_DD='' OR PLAN_COVERAGE_EXPIRES_YYYY_MM_DD>=strftime('%Y_%m_%d',NOW())))
ON CONFLICT DO NOTHING;
UPDATE Businesses SET PLAN_NAME='@@plan@@', GEOFENCE_REG='@@GeoF@@'
WHERE ID='@@UID@@' AND EXISTS (SELECT 1 FROM Orders WHERE PASSENGER_ID='@@PID@@' AND ORDER_NUMBER='@@ON@@' AND PLAN_NAME='');
UPDATE Businesses SET PLAN_ON='T', PLAN_COVERAGE_EXPIRES_YYYY_MM_DD='@@EXP@@',
       HAD_GRACE_PERIOD=CASE '@@terms@@' WHEN 'promotional' THEN 'T' ELSE HAD_GRACE_PERIOD END
WHERE ID='@@UID@@' AND EXISTS (SELECT 1 FROM Orders WHERE PASSENGER_ID='@@PID@@' AND ORDER_NUMBER='@@ON@@' AND PLAN_NAME='');
UPDATE Users SET PLAN_NAME=''
WHERE ID='@@PID@@' AND '@@sos@@'='T' AND '@@terms@@'<>'promotional'
  AND EXISTS (SELECT 1 FROM Orders WHERE PASSENGER_ID='@@PID@@' AND ORDER_NUMBER='@@ON@@' AND PLAN_NAME='');
UPDATE Orders SET PLAN_NAME='@@plan@@' WHERE PASSENGER_ID='@@PID@@' AND ORDER_NUMBER='@@ON@@';
SELECT PLAN_NAME FROM Orders WHERE PASSENGER_ID='@@PID@@' AND ORDER_NUMBER='@@ON@@';

-- discard_business: deletes a new business that was given up, also if a lost answer has hidden that it was saved, but none that
-- has got its plan; and what its owner has left unsaved for a day
DELETE FROM Businesses
WHERE OWNER_ID='@@UID@@' AND ((ID='@@id@@' AND PLAN_ON='F') OR (SAVED='F' AND REGISTERED_AT<datetime(NOW(),'-1 day')));

-- business_categories: those of a type
SELECT BUSINESS_CATEGORY_CODE, BUSINESS_CATEGORY FROM Business_Categories
WHERE BUSINESS_CODE='@@_parameter_Type_to_Search@@' ORDER BY POSITION, BUSINESS_CATEGORY_CODE;

-- business_plans: what a work zone offers for businesses of a type, those that sell or those that only advertise
SELECT GRACE_PERIOD_MONTH, COMMISSION_TYPE||'|'||PANIC AS COMMISSION_TYPE, APP_COMMISSION, PLAN_NAME, PLAN_DESCRIPTION1,
       PLAN_DESCRIPTION2
FROM Plans
WHERE KIND='@@kind@@' AND BUSINESS_CODE IN ('','@@_parameter__Current_Business_Type@@')
  AND '@@_parameter__Current_Business_GeoFence@@'<>'' AND GEOFENCE IN ('','@@_parameter__Current_Business_GeoFence@@')
ORDER BY APP_COMMISSION, ID;

-- profile: what a user has told the platform, but no SOS code while an alert runs; and the own plan: one that has run out is none and can
-- be taken again
SELECT COALESCE(p.PLAN_ID,'') AS PLAN_ID, COALESCE(p.PLAN_NAME,'') AS PLAN_NAME,
       COALESCE(strftime('%d/%m/%Y',replace(PLAN_COVERAGE_EXPIRES_YYYY_MM_DD,'_','-')),'') AS PLAN_COVERAGE_EXPIRES_YYYY_MM_DD,
       HAD_GRACE_PERIOD, PANIC_ACTIVE,
       CASE PANIC_ACTIVE WHEN 'T' THEN '' ELSE PANIC_BUTTON_SECURITY_CODE END AS PANIC_BUTTON_SECURITY_CODE, FIRST_NAME, LAST_NAME,
       ADDRESS, ADDRESS2, COUNTRY, STATE, CITY, COUNTRY_CODE2
FROM Users LEFT JOIN User_Plans_In_Force p ON USER_ID=ID WHERE ID='@@id@@';

-- save_profile: changes what was edited but the plan, which is taken when it is paid; a row when the user is there
UPDATE Users SET PANIC_BUTTON_SECURITY_CODE=trim(EDITED(PANIC_BUTTON_SECURITY_CODE,'@@PANIC_BUTTON_SECURITY_CODE@@')),
       FIRST_NAME=EDITED(FIRST_NAME,'@@FIRST_NAME@@'), LAST_NAME=EDITED(LAST_NAME,'@@LAST_NAME@@'),
       ADDRESS=EDITED(ADDRESS,'@@ADDRESS@@'), ADDRESS2=EDITED(ADDRESS2,'@@ADDRESS2@@'),
       COUNTRY_CODE2=EDITED(COUNTRY_CODE2,'@@COUNTRY_CODE2@@'), COUNTRY=EDITED(COUNTRY,'@@COUNTRY@@'),
       STATE=EDITED(STATE,'@@STATE@@'), CITY=EDITED(CITY,'@@CITY@@')
WHERE ID='@@id@@';
SELECT FULL_NAME, COUNTRY, STATE, CITY, PANIC_ACTIVE,
       CASE PANIC_ACTIVE WHEN 'T' THEN '' ELSE PANIC_BUTTON_SECURITY_CODE END AS PANIC_BUTTON_SECURITY_CODE
FROM Users WHERE ID='@@id@@';

-- countries: those that begin with a letter
SELECT COUNTRY2, COUNTRY FROM Countries
WHERE substr(FOLD(COUNTRY),1,1)=FOLD('@@_parameter__Country_Selected_Letter@@') ORDER BY FOLD(COUNTRY), ID;

-- states: those of a country that begin with a letter
SELECT DISTINCT STATE FROM Cities
WHERE COUNTRY='@@_parameter__User_Current_Country@@'
  AND substr(FOLD(STATE),1,1)=FOLD('@@_parameter__State_Selected_Letter@@') ORDER BY FOLD(STATE);

-- cities: those of a state that begin with a letter
SELECT CITY FROM Cities
WHERE COUNTRY='@@_parameter__User_Current_Country@@' AND STATE='@@_parameter__User_Current_State@@'
  AND substr(FOLD(CITY),1,1)=FOLD('@@_parameter__City_Selected_Letter@@') ORDER BY FOLD(CITY), ID;

-- user_plans: what a work zone offers to its users. Only a registration gives the default plan: it can be kept, not taken.
SELECT ID AS PLAN_ID, GRACE_PERIOD_MONTH, COMMISSION_TYPE, APP_COMMISSION, PLAN_NAME, PLAN_DESCRIPTION1,
       PLAN_DESCRIPTION2, date(NOW()) AS TODAY
FROM Plans
WHERE KIND='user' AND '@@_parameter__Current_Profile_GeoFence@@'<>''
  AND GEOFENCE IN ('','@@_parameter__Current_Profile_GeoFence@@')
  AND (IS_DEFAULT='F' OR ID=(SELECT PLAN_ID FROM User_Plans_In_Force WHERE USER_ID='@@_parameter_UserID@@'))
ORDER BY APP_COMMISSION, ID;

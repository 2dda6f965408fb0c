-- profile: what a user has told the platform, and the own plan; one that has run out is none and can be taken again
SELECT COALESCE((SELECT PLAN_NAME FROM User_Plans_In_Force WHERE USER_ID=Users.ID),'') AS PLAN_NAME,
       COALESCE(strftime('%d/%m/%Y',replace(PLAN_COVERAGE_EXPIRES_YYYY_MM_DD,'_','-')),'') AS PLAN_COVERAGE_EXPIRES_YYYY_MM_DD,
       HAD_GRACE_PERIOD, PANIC_BUTTON_SECURITY_CODE, FIRST_NAME, LAST_NAME,
       ADDRESS, ADDRESS2, COUNTRY, STATE, CITY, COUNTRY_CODE2
FROM Users WHERE ID='@@id@@';

-- save_profile: changes all of it but the plan, which is taken when it is paid; a row when the user is there
UPDATE Users SET PANIC_BUTTON_SECURITY_CODE=trim(PLAIN('@@PANIC_BUTTON_SECURITY_CODE@@')), FIRST_NAME=PLAIN('@@FIRST_NAME@@'),
       LAST_NAME=PLAIN('@@LAST_NAME@@'), ADDRESS=PLAIN('@@ADDRESS@@'), ADDRESS2=PLAIN('@@ADDRESS2@@'),
       COUNTRY_CODE2=PLAIN('@@COUNTRY_CODE2@@'), COUNTRY=PLAIN('@@COUNTRY@@'), STATE=PLAIN('@@STATE@@'), CITY=PLAIN('@@CITY@@')
WHERE ID='@@id@@';
SELECT FULL_NAME, COUNTRY, STATE, CITY, PANIC_BUTTON_SECURITY_CODE FROM Users WHERE ID='@@id@@';

-- take_user_plan: books a plan, names it and sets its last day, all or nothing and once for its number; a row when the
-- user has it. Free months are given once, and a plan that is in force, such as one that another phone of the user has
-- just taken, is not paid again. The order tells by its own PLAN_NAME that its plan was taken.
INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, GEOFENCE, PASSENGER_ID, AMOUNT_TOTAL_PAID, AMOUNT_FOR_PLATFORM,
                    PAYMENT_METHOD, CREDIT_CARD, PAID, RECEIPT_BASE_VERSION)
SELECT 'WALLET', CASE '@@terms@@' WHEN 'paid' THEN 'Payment for Business Plan' ELSE 'Business Plan' END, '@@ON@@','@@GeoF@@',
       '@@PID@@','@@Am@@','@@Am@@','Wallet','Wallet|','T','@@PD@@'
FROM Users WHERE ID='@@UID@@' AND ('@@terms@@'<>'promotional' OR HAD_GRACE_PERIOD='F')
  AND NOT EXISTS (SELECT 1 FROM User_Plans_In_Force WHERE USER_ID='@@UID@@' AND PLAN_NAME='@@plan@@')
ON CONFLICT DO NOTHING;
UPDATE Users SET PLAN_NAME='@@plan@@'
WHERE ID='@@UID@@' AND EXISTS (SELECT 1 FROM Orders WHERE PASSENGER_ID='@@PID@@' AND ORDER_NUMBER='@@ON@@' AND PLAN_NAME='');
UPDATE Users SET PLAN_ON='T', PLAN_COVERAGE_EXPIRES_YYYY_MM_DD='@@EXP@@',
       HAD_GRACE_PERIOD=CASE '@@terms@@' WHEN 'promotional' THEN 'T' ELSE HAD_GRACE_PERIOD END
WHERE ID='@@UID@@' AND EXISTS (SELECT 1 FROM Orders WHERE PASSENGER_ID='@@PID@@' AND ORDER_NUMBER='@@ON@@' AND PLAN_NAME='');
UPDATE Orders SET PLAN_NAME='@@plan@@' WHERE PASSENGER_ID='@@PID@@' AND ORDER_NUMBER='@@ON@@';
SELECT PLAN_NAME FROM Orders WHERE PASSENGER_ID='@@PID@@' AND ORDER_NUMBER='@@ON@@';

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
SELECT GRACE_PERIOD_MONTH, COMMISSION_TYPE, APP_COMMISSION, PLAN_NAME, PLAN_DESCRIPTION1, PLAN_DESCRIPTION2 FROM Plans
WHERE KIND='user' AND '@@_parameter__Current_Profile_GeoFence@@'<>''
  AND GEOFENCE IN ('','@@_parameter__Current_Profile_GeoFence@@')
  AND (IS_DEFAULT='F' OR PLAN_NAME=(SELECT PLAN_NAME FROM User_Plans_In_Force WHERE USER_ID='@@_parameter_UserID@@'))
ORDER BY APP_COMMISSION, ID;

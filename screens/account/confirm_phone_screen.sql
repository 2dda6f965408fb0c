-- users_with_code: how many users have this referral code
SELECT COUNT(*) AS N FROM Users WHERE REFERRAL_CODE=FOLD('@@firstname@@');

-- highest_code: the highest number after this word among the referral codes, no row when there is none
SELECT MAX(CAST(NUMBER AS INTEGER)) AS N
FROM (SELECT substr(REFERRAL_CODE,length('@@firstname@@')+1) AS NUMBER FROM Users
      WHERE REFERRAL_CODE BETWEEN FOLD('@@firstname@@')||'0' AND FOLD('@@firstname@@')||':')
WHERE length(NUMBER) BETWEEN 1 AND 9 AND NUMBER NOT GLOB '*[^0-9]*'
HAVING COUNT(*)>0;

-- create_user: registers the user once, however often it is asked for, with the plan that his area gives to new users; whether the
-- e-mail's account is this one
INSERT INTO Users (RID, FIRST_NAME, LAST_NAME, EMAIL, PASSWORD, PHONE,
    ADDRESS, REGION, CITY, STATE, COUNTRY, COUNTRY_CODE2,
    GEOFENCE_REG, GPS_TYPE, CURRENT_LAT, CURRENT_LON, DEVICE_INFO,
    REFERRAL_CODE, REFERRED_BY,
    REGISTERED_AT, LAST_ONLINE,
    PLAN_ID, PLAN_NAME, PLAN_ON, HAD_GRACE_PERIOD, PLAN_COVERAGE_EXPIRES_YYYY_MM_DD)
SELECT '@@rowid@@', '@@First_Name@@', '@@Last_Name@@', '@@Email@@', '@@Password@@', '@@Phone@@',
    '@@address@@', '@@Region@@', '@@City@@', '@@State@@', '@@Country@@', '@@Country_Code2@@',
    '@@Current_Profile_GeoFence@@', '@@Gps_Type@@', '@@LatReg@@', '@@LonReg@@', '@@DEVINFO@@',
    FOLD('@@referral_code@@')||CASE WHEN EXISTS (SELECT 1 FROM Users WHERE REFERRAL_CODE=FOLD('@@referral_code@@'))
                                    THEN '@@rowid@@' ELSE '' END,
    COALESCE((SELECT ID FROM Users WHERE REFERRAL_CODE<>''
              AND REFERRAL_CODE=FOLD(trim('@@referral_code_used_during_registration@@'))),0),
    '@@RegistrationDateTime@@',
    substr(SEEN,1,4)||'-'||substr(SEEN,5,2)||'-'||substr(SEEN,7,2)||' '||replace(substr(SEEN,10),'_',':')||':00',
    COALESCE(PLAN,0), COALESCE(PLAN_NAME,''), COALESCE(HAS_PLAN,'F'), COALESCE(HAS_PLAN,'F'), COALESCE(LAST_DAY,'')
FROM (SELECT '@@LastOnline_YYYYMMDD_HHMM@@' AS SEEN)
LEFT JOIN (SELECT ID AS PLAN, PLAIN(PLAN_NAME) AS PLAN_NAME, 'T' AS HAS_PLAN,
                  replace(date(NOW(),'+'||PLAN_PROMOTIONAL_DAYS||' days'),'-','_') AS LAST_DAY
           FROM Plans
           WHERE KIND='user' AND IS_DEFAULT='T' AND '@@Current_Profile_GeoFence@@'<>''
             AND GEOFENCE IN ('','@@Current_Profile_GeoFence@@')
           ORDER BY GEOFENCE='', ID LIMIT 1)
WHERE TRUE
ON CONFLICT DO NOTHING;
SELECT CASE RID WHEN '@@rowid@@' THEN 'T' ELSE 'F' END AS IS_NEW FROM Users WHERE EMAIL='@@Email@@';

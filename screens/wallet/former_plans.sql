-- How phones of former versions take a plan. No code of this one sends these texts, but a payment that is due on a phone
-- keeps its text until the server has answered, also over an update. New plans are taken with plans.sql.

-- take_user_plan: the own plan of a user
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

-- take_vehicle_plan: that of a vehicle
INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, GEOFENCE, PASSENGER_ID, AMOUNT_TOTAL_PAID, AMOUNT_FOR_PLATFORM,
                    PAYMENT_METHOD, CREDIT_CARD, PAID, RECEIPT_BASE_VERSION)
SELECT 'WALLET', CASE '@@terms@@' WHEN 'paid' THEN 'Payment for Business Plan' ELSE 'Business Plan' END, '@@ON@@','@@GeoF@@',
       '@@PID@@','@@Am@@','@@Am@@','Wallet','Wallet|','T','@@PD@@'
FROM Vehicles WHERE ID='@@UID@@' AND OWNER_ID='@@PID@@' AND ('@@terms@@'<>'promotional' OR HAD_GRACE_PERIOD='F')
  AND NOT (PLAN_NAME='@@plan@@' AND PLAN_ON='T'
           AND (PLAN_COVERAGE_EXPIRES_YYYY_MM_DD='' OR PLAN_COVERAGE_EXPIRES_YYYY_MM_DD>=strftime('%Y_%m_%d',NOW())))
ON CONFLICT DO NOTHING;
UPDATE Vehicles SET PLAN_NAME='@@plan@@'
WHERE ID='@@UID@@' AND EXISTS (SELECT 1 FROM Orders WHERE PASSENGER_ID='@@PID@@' AND ORDER_NUMBER='@@ON@@' AND PLAN_NAME='');
UPDATE Vehicles SET PLAN_ON='T', PLAN_COVERAGE_EXPIRES_YYYY_MM_DD='@@EXP@@',
       HAD_GRACE_PERIOD=CASE '@@terms@@' WHEN 'promotional' THEN 'T' ELSE HAD_GRACE_PERIOD END
WHERE ID='@@UID@@' AND EXISTS (SELECT 1 FROM Orders WHERE PASSENGER_ID='@@PID@@' AND ORDER_NUMBER='@@ON@@' AND PLAN_NAME='');
UPDATE Users SET PLAN_NAME=''
WHERE ID='@@PID@@' AND '@@sos@@'='T' AND '@@terms@@'<>'promotional'
  AND EXISTS (SELECT 1 FROM Orders WHERE PASSENGER_ID='@@PID@@' AND ORDER_NUMBER='@@ON@@' AND PLAN_NAME='');
UPDATE Orders SET PLAN_NAME='@@plan@@' WHERE PASSENGER_ID='@@PID@@' AND ORDER_NUMBER='@@ON@@';
SELECT PLAN_NAME FROM Orders WHERE PASSENGER_ID='@@PID@@' AND ORDER_NUMBER='@@ON@@';

-- take_business_plan: that of a business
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

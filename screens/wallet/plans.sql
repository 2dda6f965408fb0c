-- take_plan: books a plan for a user, a vehicle or a business, once for its number; a row when it is taken
INSERT INTO New_Plans (KIND, HOLDER, OWNER, ORDER_NUMBER, GEOFENCE, PLAN_NAME, TERMS, AMOUNT, EXPIRES, HAS_SOS, RECEIPT)
VALUES ('@@kind@@',CAST('@@UID@@' AS INTEGER),CAST('@@PID@@' AS INTEGER),'@@ON@@','@@GeoF@@','@@plan@@','@@terms@@','@@Am@@',
        '@@EXP@@','@@sos@@','@@PD@@');
SELECT PLAN_NAME FROM Orders WHERE PASSENGER_ID='@@PID@@' AND ORDER_NUMBER='@@ON@@';

-- take_plan: books a plan for a user, a vehicle or a business, once for its number; a row when it is taken. It is the one that was
-- shown, as long as the staff has not removed it or changed its price; without its id, the one of that name and price
INSERT INTO New_Plans (KIND, HOLDER, OWNER, ORDER_NUMBER, GEOFENCE, PLAN, PLAN_NAME, TERMS, AMOUNT, EXPIRES, RECEIPT)
SELECT KIND,CAST('@@UID@@' AS INTEGER),CAST('@@PID@@' AS INTEGER),'@@ON@@','@@GeoF@@',ID,PLAN_NAME,'@@terms@@','@@Am@@','@@EXP@@','@@PD@@'
FROM Plans
WHERE KIND='@@kind@@' AND (ID='@@plan_id@@' OR '@@plan_id@@'='') AND PLAIN(PLAN_NAME)='@@plan@@'
  AND PLAIN(COMMISSION_TYPE)='@@rule@@' AND ROUND(APP_COMMISSION,6)=ROUND('@@price@@',6)
ORDER BY GEOFENCE<>'@@GeoF@@', ID LIMIT 1;
SELECT PLAN_NAME FROM Orders WHERE PASSENGER_ID='@@PID@@' AND ORDER_NUMBER='@@ON@@';

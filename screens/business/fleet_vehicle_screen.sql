-- fleet_vehicle_details: one vehicle of this owner's fleet with its driver, its trips and the last of them; distances in
-- kilometres
WITH Rides AS (
    SELECT O.ID, O.ORDER_TYPE, O.ADR1, O.ADR2, O.FECHO, date(O.FECHO) AS DAY, CAST(O.TOTAL_DISTANCE_TRIP AS REAL)/1000 AS KMS
    FROM Orders O WHERE O.KIND='TRIP' AND O.VEHICLE_ID='@@vid@@'
), Done AS (SELECT * FROM Rides WHERE ORDER_TYPE='Ride'), Today AS (SELECT date(NOW()) AS DAY)
SELECT F.CARTYPE1, F.MAKE, F.MODEL, F.LICENSEPLATE, F.YEAR, F.COLOR, F.PLAN_NAME, F.PLAN_COVERAGE_EXPIRES_YYYY_MM_DD,
       F.DELIVERIES, strftime('%d/%m/%Y %H:%M',F.REGISTERED_AT) AS VEH_REG, F.FULLNAME, COALESCE(D.EMAIL,'') AS EMAIL,
       COALESCE(D.PHONE,'') AS PHONE, COALESCE(D.ADDRESS,'') AS ADDRESS, COALESCE(D.STATUS,'') AS USER_STATUS,
       COALESCE(strftime('%d/%m/%Y %H:%M',D.REGISTERED_AT),'') AS USER_REG,
       F.WALLET_BALANCE,
       (SELECT COUNT(*) FROM Done, Today WHERE Done.DAY=Today.DAY) AS RIDES_TODAY,
       (SELECT COUNT(*) FROM Done, Today WHERE Done.DAY=date(Today.DAY,'-1 day')) AS RIDES_YESTERDAY,
       (SELECT COUNT(*) FROM Done, Today WHERE Done.DAY>date(Today.DAY,'-7 days')) AS RIDES_LAST_SEVEN_DAYS,
       (SELECT round(COALESCE(SUM(KMS),0),2) FROM Done, Today WHERE Done.DAY=Today.DAY) AS KMS_TODAY,
       (SELECT round(COALESCE(SUM(KMS),0),2) FROM Done, Today WHERE Done.DAY=date(Today.DAY,'-1 day')) AS KMS_YESTERDAY,
       (SELECT round(COALESCE(SUM(KMS),0),2) FROM Done, Today WHERE Done.DAY>date(Today.DAY,'-7 days')) AS KMS_LAST_SEVEN_DAYS,
       COALESCE(strftime('%d/%m/%Y %H:%M',L.FECHO),'') AS FECHO, COALESCE(L.ORDER_TYPE,'') AS ORDER_TYPE,
       COALESCE(L.ADR1,'') AS ADR1, COALESCE(L.ADR2,'') AS ADR2
FROM Fleet F LEFT JOIN Users D ON D.ID=F.DRIVER_ID
LEFT JOIN Rides L ON L.ID=(SELECT MAX(ID) FROM Rides)
WHERE F.ID='@@vid@@' AND F.OWNER_ID='@@UID@@';

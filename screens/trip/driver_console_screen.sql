-- vehicles: takes the driver offline, with one vehicle or ('') with all, unless another shift has begun; answers his vehicles that can take jobs
UPDATE Vehicles SET CURRENT_STATE='F' WHERE DRIVER_ID='@@UID@@' AND (ID='@@VID@@' OR '@@VID@@'='') AND '@@shift@@' IN (SHIFT,'');
SELECT ID, PLAN_NAME, CARTYPE1, MAKE, MODEL, YEAR, LICENSEPLATE, COLOR FROM Cars_Ready
WHERE DRIVER_ID='@@UID@@' ORDER BY MAKE, MODEL, ID;

-- vehicle_online: the driver gets jobs with this vehicle alone, in that zone; answers it if it can take some
UPDATE Vehicles SET CURRENT_STATE=CASE ID WHEN '@@VID@@' THEN 'T' ELSE 'F' END, SHIFT='@@shift@@', SUSPENDED='F',
                    CURRENT_GEOFENCE='@@Current_Vehicle_GeoFence@@'
WHERE DRIVER_ID='@@UID@@' AND EXISTS (SELECT 1 FROM Cars_Ready WHERE ID='@@VID@@' AND DRIVER_ID='@@UID@@');
SELECT CARTYPE1, MAKE, MODEL, LICENSEPLATE FROM Cars_Ready
WHERE ID='@@VID@@' AND DRIVER_ID='@@UID@@' AND CURRENT_STATE='T';

-- plan_of_job: the plan that a job was accepted with, as long as it lacks the fare that its driver writes; an area may have one commission
-- for all plans
SELECT p.PLAN_NAME, IIF(s.OVERWRITE_ALL_RATES='T','% per Transaction',p.COMMISSION_TYPE) AS COMMISSION_TYPE,
       IIF(s.OVERWRITE_ALL_RATES='T',s.RATE_COMMISION,p.APP_COMMISSION) AS APP_COMMISSION
FROM Orders o JOIN Trip_Plans p ON p.TRIP_ID=o.ID LEFT JOIN Settings s ON s.ID=SETTINGS_OF(o.GEOFENCE)
WHERE o.ID='@@JobID@@' AND o.DRIVER_ID='@@UID@@' AND o.ORDER_TYPE='Ride in Progress' AND o.PLAN_NAME='';

-- accepted_fare: the fare of a job with its bonus and shares, written once by the driver who has it
UPDATE Orders SET PLAN_NAME='@@BarePlan@@', AMOUNT_BONUS=0, CREDIT_CARD_FEE='@@CCFEE@@', AMOUNT_TOTAL_PAID='@@APaid@@',
    AMOUNT_FOR_PROVIDER='@@Apro@@', AMOUNT_FOR_PLATFORM='@@APlat@@'
WHERE ID='@@JobID@@' AND DRIVER_ID='@@UID@@' AND PLAN_NAME='';

-- tell_offer: keeps which bonus a driver is told, so that he gets the job for no less; answers whose order it is, and what its customer still owes that store in cash
INSERT OR REPLACE INTO Told_Bonuses (ORDER_ID,VEHICLE_ID,BONUS) VALUES ('@@id@@','@@VID@@','@@Bonus@@');
SELECT BUSINESS_NAME, CUSTOMER_OWES FROM Trips WHERE ID='@@id@@' AND ORDER_TYPE='Ride Pending';

-- give_up_job: the driver has stopped waiting to hear whether a job is his. He doesn't get it any more; if he has it already, its passenger hears that he doesn't come
INSERT INTO Rejections (ORDER_ID,VEHICLE_ID)
SELECT o.ID, v.ID FROM Orders o JOIN Vehicles v ON v.ID='@@VID@@' WHERE o.ID='@@id@@' AND o.KIND='TRIP' ON CONFLICT DO NOTHING;
UPDATE Orders SET ORDER_TYPE='Ride Cancelled by Driver', CANCELLATION_REASON='Driver had no connection - No fee'
WHERE ID='@@id@@' AND DRIVER_ID='@@UID@@' AND VEHICLE_ID='@@VID@@' AND ORDER_TYPE='Ride in Progress' AND TRIP_STARTED_BY_DRIVER='F';

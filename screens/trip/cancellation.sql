-- cancel_trip: ends a trip from either seat, with the fee that somebody owes for it, in one step; answers how it stands.
-- A phone that does not know yet that it has started cancels nothing: its user has agreed to another fee.
-- FARE has the bonus in it, also while the driver's phone has not written it yet.
INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, GEOFENCE, PAYMENT_METHOD, PASSENGER_ID, DRIVER_ID, VEHICLE_ID,
                    AMOUNT_TOTAL_PAID, AMOUNT_FOR_PROVIDER, AMOUNT_FOR_PLATFORM, AMOUNT_PASSENGER_PLATFORM_USAGE_FEE,
                    AMOUNT_PROVIDER_PLATFORM_USAGE_FEE, ADR1, LAT1, LON1, ADR2, LAT2, LON2, TOTAL_DISTANCE_TRIP)
SELECT 'FEE', '@@state@@', 'F'||TEMPORARY_TRANSACTION_CODE, GEOFENCE, 'Wallet', '@@payer@@',
       CASE PASSENGER_ID WHEN '@@payer@@' THEN DRIVER_ID ELSE 0 END, VEHICLE_ID,
       FARE*'@@fee@@', (FARE-PLATFORM)*'@@fee@@', PLATFORM*'@@fee@@',
       AMOUNT_PASSENGER_PLATFORM_USAGE_FEE*'@@fee@@', AMOUNT_PROVIDER_PLATFORM_USAGE_FEE*'@@fee@@',
       ADR1, LAT1, LON1, ADR2, LAT2, LON2, TOTAL_DISTANCE_TRIP
FROM (SELECT *, min(FARE, AMOUNT_PASSENGER_PLATFORM_USAGE_FEE+AMOUNT_PROVIDER_PLATFORM_USAGE_FEE) AS PLATFORM
      FROM (SELECT *, WHOLE_CENTS(AMOUNT_TOTAL_PAID*(1+AMOUNT_BONUS/100.0))/100.0 AS FARE FROM Orders))
WHERE ID='@@id@@' AND ORDER_TYPE='Ride in Progress' AND TRIP_ENDED_BY_DRIVER='F' AND TRIP_STARTED_BY_DRIVER='@@started@@'
  AND '@@fee@@'*FARE>0
  AND (DRIVER_ID='@@UID@@' OR PASSENGER_ID='@@UID@@' AND TRIP_STARTED_BY_DRIVER='F')
ON CONFLICT DO NOTHING;
UPDATE Vehicles SET APPROVED='F', CURRENT_STATE='F'
WHERE '@@stop@@'='T' AND ID=(SELECT VEHICLE_ID FROM Orders WHERE ID='@@id@@' AND DRIVER_ID='@@UID@@'
                             AND ORDER_TYPE='Ride in Progress' AND TRIP_ENDED_BY_DRIVER='F'
                             AND TRIP_STARTED_BY_DRIVER='@@started@@');
UPDATE Orders SET ORDER_TYPE='@@state@@', CANCELLATION_REASON='@@reason@@'
WHERE ID='@@id@@' AND ORDER_TYPE='Ride in Progress' AND TRIP_ENDED_BY_DRIVER='F' AND TRIP_STARTED_BY_DRIVER='@@started@@'
  AND (DRIVER_ID='@@UID@@' OR PASSENGER_ID='@@UID@@' AND TRIP_STARTED_BY_DRIVER='F');
SELECT ORDER_TYPE FROM Orders WHERE ID='@@id@@' AND CAST('@@UID@@' AS INTEGER) IN (PASSENGER_ID,DRIVER_ID);

-- settle: the trip that its driver has ended is paid, once, unless a card has to be charged for it or its fare is still on its way; he gets no new jobs until he goes online again; answers how the trip stands
UPDATE Vehicles SET CURRENT_STATE='F'
WHERE DRIVER_ID='@@UID@@' AND EXISTS (SELECT 1 FROM Orders WHERE ID='@@id@@' AND DRIVER_ID='@@UID@@' AND TRIP_ENDED_BY_DRIVER='T');
UPDATE Orders SET PAID='T'
WHERE ID='@@id@@' AND DRIVER_ID='@@UID@@' AND ORDER_TYPE='Ride in Progress' AND TRIP_ENDED_BY_DRIVER='T' AND PAID='F'
  AND (AMOUNT_TOTAL_PAID=0 OR PLAN_NAME<>'' AND CASE PAYMENT_METHOD
           WHEN 'Wallet' THEN 1
           WHEN 'Cash' THEN WHOLE_CENTS(AMOUNT_TOTAL_PAID)=WHOLE_CENTS(CAST('@@taken@@' AS REAL))
           ELSE 'T'=(SELECT PAYMENTS_DEMO FROM Settings WHERE ID=SETTINGS_OF(Orders.GEOFENCE)) END);
SELECT * FROM Trips WHERE ID='@@id@@' AND DRIVER_ID='@@UID@@';

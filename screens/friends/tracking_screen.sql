-- alerts: who has raised an alert and counts this user among the emergency contacts, the latest first
SELECT ID, FULL_NAME, PHONE, strftime('%d/%m/%Y %H:%M',A.PANIC_BUTTON_DATE_TIME,'localtime') AS PANIC_BUTTON_DATE_TIME,
       PANIC_BUTTON_SECURITY_CODE, PANIC_BUTTON_DEVICE_INFO
FROM Alerts A WHERE FRIEND_ID='@@id@@' ORDER BY A.PANIC_BUTTON_DATE_TIME DESC, ID;

-- shared_rides: what others share with this user, now or (F) before, the latest first
SELECT ID, FECHO, VEHICLE_ID, CREDIT_CARD, ADR1, ADR2, DELIVERY, DELIVERY_RESTAURANT, VEHICLE_TYPE, VEHICLE_DESC, FULL_NAME
FROM Shared_Rides WHERE FRIEND_ID='@@id@@' AND UNDER_WAY='@@now@@' ORDER BY ID DESC;

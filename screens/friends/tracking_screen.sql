-- alerts: who has raised an alert and counts this user among the emergency contacts, the latest first
SELECT U.ID, U.FULL_NAME, U.PHONE, strftime('%d/%m/%Y %H:%M',U.PANIC_BUTTON_DATE_TIME) AS PANIC_BUTTON_DATE_TIME,
       U.PANIC_BUTTON_SECURITY_CODE, U.PANIC_BUTTON_DEVICE_INFO
FROM Users U JOIN Users ME ON ME.ID='@@id@@'
WHERE U.PANIC_ACTIVE='T' AND PHONE_KEY(ME.PHONE)<>''
  AND EXISTS (SELECT 1 FROM Contacts C WHERE C.USER_ID=U.ID AND C.MODE='emergency' AND PHONE_KEY(C.PHONE_NUMBER)=PHONE_KEY(ME.PHONE))
ORDER BY U.PANIC_BUTTON_DATE_TIME DESC, U.ID;

-- shared_rides: what others share with this user, now or (F) before, the latest first; no more of it than a friend needs
SELECT T.ID, T.FECHO, T.VEHICLE_ID, T.CREDIT_CARD, T.ADR1, T.ADR2, T.DELIVERY, T.DELIVERY_RESTAURANT, T.VEHICLE_TYPE,
       T.VEHICLE_DESC, COALESCE(U.FULL_NAME,'') AS FULL_NAME
FROM Trip_Shares S JOIN Trips T ON T.ID=S.TRIP_ID LEFT JOIN Users U ON U.ID=S.SHARER_ID
WHERE S.SHARE_ID='@@id@@' AND T.UNDER_WAY='@@now@@' ORDER BY T.ID DESC;

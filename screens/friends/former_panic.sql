-- How phones of former versions raise and end an alert: nobody in danger waits for an update. Newer ones send panic.sql. The texts that
-- end one don't count wrong codes: the server knows them, and runs what stands below them.

-- raise_panic_now: the user needs help; an alert that already runs keeps its start
UPDATE Users SET PANIC_BUTTON_DATE_TIME=CASE PANIC_ACTIVE WHEN 'T' THEN PANIC_BUTTON_DATE_TIME ELSE NOW() END,
                 PANIC_ACTIVE='T', PANIC_BUTTON_DEVICE_INFO='@@device@@'
WHERE ID='@@UID@@';

-- raise_panic_now_today: the same
UPDATE Users SET PANIC_BUTTON_DATE_TIME=CASE PANIC_ACTIVE WHEN 'T' THEN PANIC_BUTTON_DATE_TIME ELSE UTC() END,
                 PANIC_ACTIVE='T', PANIC_BUTTON_DEVICE_INFO='@@device@@'
WHERE ID='@@UID@@';

-- end_panic_now: ends the alert of the user who knows the SOS code; any code does where none was ever chosen
UPDATE Users SET PANIC_ACTIVE='F' WHERE ID='@@UID@@' AND trim(PANIC_BUTTON_SECURITY_CODE) IN ('',trim('@@code@@'));
SELECT PANIC_ACTIVE FROM Users WHERE ID='@@UID@@';

-- end_panic_now_today: the same, after few wrong codes
INSERT INTO Typed_Sos_Codes (OWNER,CODE,ALERT,TYPED_AT) VALUES ('@@UID@@','@@code@@','','9999');
SELECT PANIC_ACTIVE FROM Users WHERE ID='@@UID@@';

-- end_panic_by_code: as end_panic, but it calls the alert over whenever the code is right, also where another one runs
UPDATE Users SET PANIC_ACTIVE='F'
WHERE ID='@@UID@@' AND trim(PANIC_BUTTON_SECURITY_CODE) IN ('',trim('@@code@@'))
  AND PANIC_BUTTON_DATE_TIME<=max(datetime(NOW(),'-@@age@@ seconds'),
                                  COALESCE((SELECT STARTED FROM Raised_Alerts WHERE RID='@@alert@@'),''));
INSERT INTO Raised_Alerts (RID,USER_ID)
SELECT '@@alert@@', ID FROM Users
WHERE ID='@@UID@@' AND trim(PANIC_BUTTON_SECURITY_CODE) IN ('',trim('@@code@@')) ON CONFLICT DO NOTHING;
SELECT CASE WHEN trim(PANIC_BUTTON_SECURITY_CODE) IN ('',trim('@@code@@')) THEN 'T'
            WHEN PANIC_ACTIVE='F' AND EXISTS (SELECT 1 FROM Raised_Alerts WHERE RID='@@alert@@') THEN 'T'
            ELSE 'F' END AS IS_OVER
FROM Users WHERE ID='@@UID@@';

-- end_panic_by_code_today: the same, after few wrong codes
INSERT INTO Typed_Sos_Codes (OWNER,ALERT,CODE,TYPED_AT)
VALUES ('@@UID@@','@@alert@@','@@code@@',datetime(UTC(),'-@@age@@ seconds'));
SELECT CASE WHEN MINUTES IS NULL AND trim(PANIC_BUTTON_SECURITY_CODE) IN ('',trim('@@code@@')) THEN 'T'
            WHEN PANIC_ACTIVE='F' AND EXISTS (SELECT 1 FROM Raised_Alerts WHERE RID='@@alert@@') THEN 'T'
            ELSE 'F' END AS IS_OVER
FROM Users LEFT JOIN Sos_Code_Pauses ON USER_ID=ID WHERE ID='@@UID@@';

-- raise_panic_by_local_time: as raise_panic
UPDATE Users SET CURRENT_LAT='@@LatInfo@@', CURRENT_LON='@@LonInfo@@', POSITION_AT=datetime(NOW(),'-@@age@@ seconds')
WHERE ID='@@UID@@' AND '@@LatInfo@@'<>'0' AND (CURRENT_LAT='' OR POSITION_AT<datetime(NOW(),'-@@age@@ seconds'))
  AND NOT EXISTS (SELECT 1 FROM Raised_Alerts WHERE RID='@@alert@@');
UPDATE Users SET PANIC_BUTTON_DATE_TIME=CASE PANIC_ACTIVE WHEN 'T' THEN PANIC_BUTTON_DATE_TIME
                                        ELSE datetime(NOW(),'-@@age@@ seconds') END,
                 PANIC_ACTIVE='T', PANIC_BUTTON_DEVICE_INFO='@@device@@'
WHERE ID='@@UID@@' AND NOT EXISTS (SELECT 1 FROM Raised_Alerts WHERE RID='@@alert@@');
INSERT INTO Raised_Alerts (RID,USER_ID,STARTED)
SELECT '@@alert@@', ID, PANIC_BUTTON_DATE_TIME FROM Users WHERE ID='@@UID@@' ON CONFLICT DO NOTHING;
SELECT PANIC_ACTIVE, CASE trim(PANIC_BUTTON_SECURITY_CODE) WHEN '' THEN 'F' ELSE 'T' END AS HAS_CODE
FROM Users WHERE ID='@@UID@@';

-- raise_panic_by_local_time_today: the same
UPDATE Users SET CURRENT_LAT='@@LatInfo@@', CURRENT_LON='@@LonInfo@@', POSITION_AT=datetime(UTC(),'-@@age@@ seconds')
WHERE ID='@@UID@@' AND '@@LatInfo@@'<>'0' AND (CURRENT_LAT='' OR POSITION_AT<datetime(UTC(),'-@@age@@ seconds'))
  AND NOT EXISTS (SELECT 1 FROM Raised_Alerts WHERE RID='@@alert@@');
UPDATE Users SET PANIC_BUTTON_DATE_TIME=CASE PANIC_ACTIVE WHEN 'T' THEN PANIC_BUTTON_DATE_TIME
                                        ELSE datetime(UTC(),'-@@age@@ seconds') END,
                 PANIC_ACTIVE='T', PANIC_BUTTON_DEVICE_INFO='@@device@@'
WHERE ID='@@UID@@' AND NOT EXISTS (SELECT 1 FROM Raised_Alerts WHERE RID='@@alert@@');
INSERT INTO Raised_Alerts (RID,USER_ID,STARTED)
SELECT '@@alert@@', ID, PANIC_BUTTON_DATE_TIME FROM Users WHERE ID='@@UID@@' ON CONFLICT DO NOTHING;
SELECT PANIC_ACTIVE, CASE trim(PANIC_BUTTON_SECURITY_CODE) WHEN '' THEN 'F' ELSE 'T' END AS HAS_CODE
FROM Users WHERE ID='@@UID@@';

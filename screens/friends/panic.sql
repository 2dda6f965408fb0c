-- raise_panic: the user needs help since so many seconds, at a place that is told as in panic_location; answers whether the alert runs,
-- and whether it takes a code to end it. One that runs already keeps its start, and one that has ended meanwhile doesn't come up again
UPDATE Users SET CURRENT_LAT='@@LatInfo@@', CURRENT_LON='@@LonInfo@@', POSITION_METRES='@@metres@@',
                 POSITION_AT=datetime(UTC(),'-@@place_age@@ seconds')
WHERE ID='@@UID@@' AND '@@LatInfo@@'<>'0' AND (CURRENT_LAT='' OR POSITION_AT<=datetime(UTC(),'-@@place_age@@ seconds'));
UPDATE Users SET PANIC_BUTTON_DATE_TIME=CASE PANIC_ACTIVE WHEN 'T' THEN PANIC_BUTTON_DATE_TIME
                                        ELSE datetime(UTC(),'-@@age@@ seconds') END,
                 PANIC_ACTIVE='T', PANIC_BUTTON_DEVICE_INFO='@@device@@'
WHERE ID='@@UID@@' AND NOT EXISTS (SELECT 1 FROM Raised_Alerts WHERE RID='@@alert@@');
INSERT INTO Raised_Alerts (RID,USER_ID,STARTED)
SELECT '@@alert@@', ID, PANIC_BUTTON_DATE_TIME FROM Users WHERE ID='@@UID@@' ON CONFLICT DO NOTHING;
SELECT PANIC_ACTIVE, CASE trim(PANIC_BUTTON_SECURITY_CODE) WHEN '' THEN 'F' ELSE 'T' END AS HAS_CODE
FROM Users WHERE ID='@@UID@@';

-- end_panic: so many seconds ago the user has typed the SOS code; any code does where none was ever chosen. Ends the alert, though not
-- one that another phone has raised since. Answers whether the code is right, whether this alert, or another one, still runs, and
-- for how many minutes no code is looked at after too many wrong ones
INSERT INTO Typed_Sos_Codes (OWNER,ALERT,CODE,TYPED_AT)
VALUES ('@@UID@@','@@alert@@','@@code@@',datetime(UTC(),'-@@age@@ seconds'));
SELECT CASE WHEN MINUTES IS NULL AND trim(PANIC_BUTTON_SECURITY_CODE) IN ('',trim('@@code@@')) THEN 'T' ELSE 'F' END AS IS_RIGHT,
       PANIC_ACTIVE, CASE WHEN EXISTS (SELECT 1 FROM Raised_Alerts WHERE RID='@@alert@@') THEN 'T' ELSE 'F' END AS IS_KNOWN,
       COALESCE(MINUTES,0) AS PAUSE_MINUTES
FROM Users LEFT JOIN Sos_Code_Pauses ON USER_ID=ID WHERE ID='@@UID@@';

-- panic_location: where a person who needs help was so many seconds ago, unless the phone doesn't know, and how many metres that may
-- be off; answers whether the alert still runs. Another phone may know better
UPDATE Users SET CURRENT_LAT='@@LatInfo@@', CURRENT_LON='@@LonInfo@@', POSITION_METRES='@@metres@@',
                 POSITION_AT=datetime(UTC(),'-@@place_age@@ seconds')
WHERE ID='@@UID@@' AND '@@LatInfo@@'<>'0' AND (CURRENT_LAT='' OR POSITION_AT<=datetime(UTC(),'-@@place_age@@ seconds'));
SELECT PANIC_ACTIVE FROM Users WHERE ID='@@UID@@';

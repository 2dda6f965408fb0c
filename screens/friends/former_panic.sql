-- How phones of former versions raise and end an alert: nobody in danger waits for an update. Newer ones send panic.sql.

-- raise_panic_now: the user needs help; an alert that already runs keeps its start
UPDATE Users SET PANIC_BUTTON_DATE_TIME=CASE PANIC_ACTIVE WHEN 'T' THEN PANIC_BUTTON_DATE_TIME ELSE NOW() END,
                 PANIC_ACTIVE='T', PANIC_BUTTON_DEVICE_INFO='@@device@@'
WHERE ID='@@UID@@';

-- end_panic_now: ends the alert of the user who knows the SOS code; any code does where none was ever chosen
UPDATE Users SET PANIC_ACTIVE='F' WHERE ID='@@UID@@' AND trim(PANIC_BUTTON_SECURITY_CODE) IN ('',trim('@@code@@'));
SELECT PANIC_ACTIVE FROM Users WHERE ID='@@UID@@';

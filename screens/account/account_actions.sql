-- alert_runs: whether an alert of the user runs, raised by whatever phone
SELECT PANIC_ACTIVE FROM Users WHERE ID='@@UID@@';

-- new_sos_code: the code that ends the user's panic alerts; it stays as it is while one runs, which is answered
UPDATE Users SET PANIC_BUTTON_SECURITY_CODE='@@new_code@@' WHERE ID='@@UID@@';
SELECT PANIC_ACTIVE FROM Users WHERE ID='@@UID@@';

-- cancel_sos_plan: ends the plan that the user was asked about; one that he has taken since then stays
UPDATE Users SET PLAN_NAME=''
WHERE ID='@@UID@@' AND PLAIN(PLAN_NAME)='@@plan@@' AND (PLAN_ID='@@plan_id@@' OR '@@plan_id@@'='');

-- deactivate_account: nobody signs in with it any more, and nobody waits for its driver or its stores. Or what its user still
-- has in hand: then nothing changes
UPDATE Users SET STATUS='F' WHERE ID='@@UID@@' AND NOT EXISTS (SELECT 1 FROM In_Hand WHERE USER_ID='@@UID@@');
UPDATE Vehicles SET CURRENT_STATE='F' WHERE DRIVER_ID IN (SELECT ID FROM Users WHERE ID='@@UID@@' AND STATUS='F');
UPDATE Businesses SET CURRENT_STATE='F' WHERE OWNER_ID IN (SELECT ID FROM Users WHERE ID='@@UID@@' AND STATUS='F');
SELECT WHAT FROM In_Hand WHERE USER_ID='@@UID@@' LIMIT 1;

-- sos_cover: the plan in force that covers the user with the SOS service, the own one first
SELECT PLAN_NAME, strftime('%d/%m/%Y',replace(PLAN_COVERAGE_EXPIRES_YYYY_MM_DD,'_','-')) AS EXPIRES, KIND
FROM Panic_Cover WHERE USER_ID='@@UID@@'
ORDER BY KIND<>'user', PLAN_COVERAGE_EXPIRES_YYYY_MM_DD<>'', PLAN_COVERAGE_EXPIRES_YYYY_MM_DD DESC, PLAN_NAME LIMIT 1;

-- user_plan: the plan that the user has taken, while it is in force
SELECT PLAN_NAME, PLAN_ID, strftime('%d/%m/%Y',replace(PLAN_COVERAGE_EXPIRES_YYYY_MM_DD,'_','-')) AS EXPIRES
FROM Users WHERE ID='@@UID@@' AND EXISTS (SELECT 1 FROM User_Plans_In_Force WHERE USER_ID=Users.ID);

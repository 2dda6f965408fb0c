-- has_fleet: whether any vehicle of this owner belongs to a fleet
SELECT ID FROM Fleet WHERE OWNER_ID='@@UID@@' LIMIT 1;

-- fleet_vehicles: those of this owner with their drivers, also one that nobody drives yet
SELECT ID, CAR, PLAN_NAME, PLAN_COVERAGE_EXPIRES_YYYY_MM_DD, FLEET_STATUS AS STATUS, FULLNAME, WALLET_BALANCE
FROM Fleet WHERE OWNER_ID='@@_parameter_UserID@@' ORDER BY CAR, ID;

-- fleet_vehicles_online: those that work right now
SELECT ID, CAR, PLAN_NAME, PLAN_COVERAGE_EXPIRES_YYYY_MM_DD, FLEET_STATUS AS STATUS, FULLNAME
FROM Fleet WHERE OWNER_ID='@@_parameter_UserID@@' AND FLEET_STATUS='Online' ORDER BY CAR, ID;

-- fleet_vehicles_offline: the others
SELECT ID, CAR, PLAN_NAME, PLAN_COVERAGE_EXPIRES_YYYY_MM_DD, FLEET_STATUS AS STATUS, FULLNAME
FROM Fleet WHERE OWNER_ID='@@_parameter_UserID@@' AND FLEET_STATUS='Offline' ORDER BY CAR, ID;

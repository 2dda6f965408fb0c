-- fleet_position: where a vehicle of this owner's fleet is, and whether it works
SELECT CURRENT_LAT, CURRENT_LON, CURRENT_ANGLE, POSITION_AGE, CURRENT_STATE, CARTYPE1, MAKE, MODEL, LICENSEPLATE
FROM Fleet WHERE ID='@@vid@@' AND OWNER_ID='@@UID@@';

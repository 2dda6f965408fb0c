-- What the app sends to the script endpoint: a number, at the end of the name, the enciphered text, and the values for it.
-- The first value must not be empty.

-- A new record is found again by its random key r, so a repeated request does not make a second one. A saved one is never
-- taken for it: the app deletes a new record that its user gives up.

-- new_vehicle_82530: the number of a new vehicle
INSERT INTO Vehicles (RID, OWNER_ID, DRIVER_ID, GEOFENCE_REG, ONLY_FOR_BUSINESS)
SELECT '@@r@@', ID, ID, '@@GeoReg@@',
       COALESCE((SELECT MAX(ONLY_FOR_BUSINESS) FROM Vehicles WHERE DRIVER_ID=Users.ID),
                CASE '@@only_business@@' WHEN 'T' THEN 'T' ELSE 'F' END)
FROM Users WHERE ID='@@did@@' ON CONFLICT DO NOTHING;
SELECT ID AS NEWID FROM Vehicles WHERE RID='@@r@@' AND OWNER_ID='@@did@@' AND SAVED='F'

-- new_business_49564: the number of a new business
INSERT INTO Businesses (RID, OWNER_ID, LATITUDE, LONGITUDE, GEOFENCE_REG, ZONE, CITY, STATE, COUNTRY_CODE)
SELECT '@@r@@', ID, '@@Lat@@', '@@Lon@@', '@@GeoReg@@', REGION, CITY, STATE, COUNTRY_CODE2
FROM Users WHERE ID='@@did@@' ON CONFLICT DO NOTHING;
SELECT ID AS NEWID FROM Businesses WHERE RID='@@r@@' AND OWNER_ID='@@did@@' AND SAVED='F'

-- new_advertiser_72917: the number of a new business that only advertises
INSERT INTO Businesses (RID, ONLY_ADVERTISEMENT, OWNER_ID, LATITUDE, LONGITUDE, GEOFENCE_REG, ZONE, CITY, STATE, COUNTRY_CODE)
SELECT '@@r@@', 'T', ID, '@@Lat@@', '@@Lon@@', '@@GeoReg@@', REGION, CITY, STATE, COUNTRY_CODE2
FROM Users WHERE ID='@@did@@' ON CONFLICT DO NOTHING;
SELECT ID AS NEWID FROM Businesses WHERE RID='@@r@@' AND OWNER_ID='@@did@@' AND SAVED='F'

-- new_item_11701: the number of a new store item
INSERT INTO Store_Items (RID, BUSINESS_ID) SELECT '@@r@@', ID FROM Businesses WHERE ID='@@did@@' ON CONFLICT DO NOTHING;
SELECT ID AS NEWID FROM Store_Items WHERE RID='@@r@@' AND BUSINESS_ID='@@did@@' AND SAVED='F'

-- tickets_41368_36545: of a raffle or an event, all numbers of its digits that have no ticket
-- The minutes N count from the draw and are negative before it, unless the staff has ended it early.
SELECT TIEMPO_CIERRE_MINS,
       CASE FINALIZED WHEN 'T' THEN 0 ELSE -((59-AGE(DRAW_AT))/60) END AS N,
       FREE_TICKETS(LAST_NUMBER,(SELECT group_concat(BOLETO_BASE_10,' ') FROM Tickets WHERE EVENT_ID=Raffles.ID)) AS BOLETOS
FROM Raffles JOIN Ticket_Sales ON EVENT_ID=ID WHERE ID='@@BID@@'

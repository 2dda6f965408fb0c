-- share_trip: lets somebody follow a trip that is under way, an app user by his id, anybody else by a code; answers whether he can
INSERT INTO Trip_Shares (TRIP_ID, SHARE_ID, SHARER_ID)
SELECT ID, '@@id@@', '@@UID@@' FROM Trips
WHERE ID='@@JID@@' AND UNDER_WAY='T'
  AND (CAST('@@UID@@' AS INTEGER) IN (PASSENGER_ID,DRIVER_ID)
       OR EXISTS (SELECT 1 FROM Orders s WHERE s.ID=Trips.ORDER_ID_FOR_BUSINESS AND s.PASSENGER_ID='@@UID@@'))
ON CONFLICT DO NOTHING;
INSERT INTO Short_Codes (CODE, SR_CODE, USER_ID)
SELECT '@@EShortCode@@', 'SR'||SHARE_ID, SHARER_ID FROM Trip_Shares
WHERE TRIP_ID='@@JID@@' AND SHARE_ID='@@id@@' AND '@@EShortCode@@'<>''
ON CONFLICT DO NOTHING;
SELECT FRIEND_ID FROM Shared_Rides WHERE ID='@@JID@@' AND FRIEND_ID='@@id@@' AND UNDER_WAY='T';

-- save_favourite: the user's Home or Work is this place from now on
INSERT INTO Favourite_Places (USER_ID, ETYPE, ADDRESS, LATITUDE, LONGITUDE, ZONE, CITY, STATE, COUNTRY_CODE)
VALUES ('@@usr@@','@@et@@','@@ad@@','@@lat@@','@@lon@@','@@LZ@@','@@LC@@','@@LS@@','@@LCC@@')
ON CONFLICT (USER_ID, ETYPE) DO UPDATE
SET ADDRESS=excluded.ADDRESS, LATITUDE=excluded.LATITUDE, LONGITUDE=excluded.LONGITUDE, ZONE=excluded.ZONE,
    CITY=excluded.CITY, STATE=excluded.STATE, COUNTRY_CODE=excluded.COUNTRY_CODE;

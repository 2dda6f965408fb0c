-- panic_location: where a person who needs help is now
UPDATE Users SET CURRENT_LAT='@@LatInfo@@', CURRENT_LON='@@LonInfo@@' WHERE ID='@@UID@@';

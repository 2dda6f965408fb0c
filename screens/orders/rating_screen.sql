-- rate: the user's stars and comment, in the columns of the passenger or of the driver; the order when they are stored
UPDATE Orders SET PASSENGER_REVIEW='@@tb@@', PASSENGER_STARS='@@st@@' WHERE ID='@@id@@' AND PASSENGER_ID='@@UID@@';
UPDATE Orders SET DRIVER_REVIEW='@@tb@@', DRIVER_STARS='@@st@@'
WHERE ID='@@id@@' AND DRIVER_ID='@@UID@@' AND PASSENGER_ID<>'@@UID@@';
SELECT ID FROM Orders WHERE ID='@@id@@' AND CAST('@@UID@@' AS INTEGER) IN (PASSENGER_ID,DRIVER_ID);

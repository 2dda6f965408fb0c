-- virtual_gps_user: whether there is an account with the right to a virtual position and this password
SELECT COUNT(*) AS N FROM Users
WHERE EMAIL=lower('@@user@@') AND VGPS_PASSWORD='@@pwd@@' AND VGPS_PASSWORD<>'';

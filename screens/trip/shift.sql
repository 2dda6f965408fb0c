-- end_shift: nobody offers jobs to a driver who has left, unless he works again
UPDATE Vehicles SET CURRENT_STATE='F' WHERE DRIVER_ID='@@UID@@' AND SHIFT='@@shift@@';

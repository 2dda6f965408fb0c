-- shared_ride: how many seconds ago the car of a ride that is shared with this user told where it is, and whether who shares it has raised an alert; no row once the ride has ended
SELECT POSITION_AGE, IIF(EXISTS (SELECT 1 FROM Alerts A WHERE A.FRIEND_ID='@@id@@' AND A.ID=SHARER_ID),'T','F') AS HAS_ALERT
FROM Shared_Rides WHERE FRIEND_ID='@@id@@' AND ID='@@who@@' AND UNDER_WAY='T';

-- alert: the same for somebody who has raised an alert, and how many metres that place may be off; no row once the alert has ended
SELECT POSITION_AGE, POSITION_METRES FROM Alerts WHERE FRIEND_ID='@@id@@' AND ID='@@who@@';

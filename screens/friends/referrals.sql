-- referral_raffle: the next raffle that gives tickets for a reached goal
SELECT REFERRAL_TICKETS, TITLE FROM Goal_Raffles WHERE GEOFENCE IN ('','@@GeoF@@') ORDER BY DRAW_AT, ID LIMIT 1;

-- goals: how far both goals are
SELECT GOAL, REQUIRED, REACHED, PRIZE, strftime('%d/%m/%Y',FIRST_DAY)||' - '||strftime('%d/%m/%Y',LAST_DAY) AS PERIOD
FROM Goals WHERE USER_ID='@@UID@@' ORDER BY GOAL;

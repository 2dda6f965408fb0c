-- referral_raffle: the next open raffle that gives tickets for a reached goal
SELECT REFERRAL_TICKETS, TITLE FROM Raffles
WHERE EVENT_TYPE=0 AND REFERRAL_TICKETS>0 AND FINALIZED='F' AND GEOFENCE IN ('','@@GeoF@@') AND DRAW_AT>NOW()
ORDER BY DRAW_AT, ID LIMIT 1;

-- goals: credits what the user has reached and not been given yet, also in periods in which he has never looked, with
-- tickets of the raffle for each, and answers how far both goals are
INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, GEOFENCE, PASSENGER_ID, AMOUNT_TOTAL_PAID, PAYMENT_METHOD, CREDIT_CARD,
                    PAID, RECEIPT_BASE_VERSION)
SELECT 'WALLET','Wallet Admin Credit','PRIZE-'||g.GOAL||'-'||g.FIRST_DAY,u.GEOFENCE_REG,u.ID,g.PRIZE,'Wallet','Wallet|','T',
       CASE g.GOAL WHEN 'trips' THEN '@@trips_text@@' ELSE '@@referrals_text@@' END
FROM Goals_Of_A_Year g JOIN Users u ON u.ID=g.USER_ID
WHERE g.USER_ID='@@UID@@' AND g.REQUIRED>0 AND g.REACHED>=g.REQUIRED
ON CONFLICT DO NOTHING;
WITH RECURSIVE
raffle AS (SELECT r.ID, r.NBOLETOS, r.REFERRAL_TICKETS*changes() AS WON FROM Raffles r JOIN Users u ON u.ID='@@UID@@'
           WHERE r.EVENT_TYPE=0 AND r.REFERRAL_TICKETS>0 AND r.FINALIZED='F' AND r.GEOFENCE IN ('',u.GEOFENCE_REG)
             AND r.DRAW_AT>NOW() AND changes()>0
           ORDER BY r.DRAW_AT, r.ID LIMIT 1),
number (X) AS (SELECT 0 FROM raffle UNION ALL SELECT X+1 FROM number, raffle
               WHERE X+1<CAST('1'||substr('000000',1,NBOLETOS) AS INTEGER))
INSERT INTO Tickets (EVENT_TYPE, EVENT_ID, BOLETO_BASE_10, USER_ID)
SELECT 0,raffle.ID,X,'@@UID@@' FROM raffle, number
WHERE NOT EXISTS (SELECT 1 FROM Tickets WHERE EVENT_ID=raffle.ID AND BOLETO_BASE_10=X)
ORDER BY random() LIMIT (SELECT COALESCE(MAX(WON),0) FROM raffle);
SELECT GOAL, REQUIRED, REACHED, PRIZE, strftime('%d/%m/%Y',FIRST_DAY)||' - '||strftime('%d/%m/%Y',LAST_DAY) AS PERIOD
FROM Goals WHERE USER_ID='@@UID@@' ORDER BY GOAL;

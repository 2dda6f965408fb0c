-- friends_of_period: who came with the user's code since the period of that goal began; without a goal, this month
SELECT FULL_NAME, PHONE FROM Users
WHERE REFERRED_BY='@@UID@@'
  AND date(REGISTERED_AT)>=COALESCE((SELECT FIRST_DAY FROM Goals WHERE USER_ID='@@UID@@' AND GOAL='referrals'),
                                    date(NOW(),'start of month'))
ORDER BY REGISTERED_AT DESC, ID DESC;

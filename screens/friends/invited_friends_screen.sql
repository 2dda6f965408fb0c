-- friends_of_period: who came with the user's code in this period, half a month or a whole one as his zone has it
SELECT FULL_NAME, PHONE FROM Users
WHERE REFERRED_BY='@@UID@@'
  AND REGISTERED_AT>=(SELECT CASE WHEN s.REFERRALS_DRIVER_PERIOD_OF_TIME=15 AND strftime('%d',NOW())>'15'
                                        THEN strftime('%Y-%m-16',NOW()) ELSE date(NOW(),'start of month') END
                            FROM Users u JOIN Settings s ON s.ID=SETTINGS_OF(u.GEOFENCE_REG) WHERE u.ID='@@UID@@')
ORDER BY REGISTERED_AT DESC, ID DESC;

-- account_by_phone: the account with this phone number; of two that share their last ten digits, the one that matches in all N characters typed
SELECT ID, STATUS, FIRST_NAME, EMAIL, PHONE FROM Users
WHERE PHONE_KEY(PHONE)=PHONE_KEY('@@phone@@') AND length(PHONE_KEY('@@phone@@'))=10
ORDER BY substr(replace(replace(PHONE,' ',''),'+',''),-CAST('@@N@@' AS INTEGER))='@@phone@@' DESC, ID
LIMIT 1;

-- open_account_by_email: the link sent to the account's phone lets its user in for an hour
UPDATE Users SET RECOVERY_UNTIL=datetime(UTC(),'+1 hour') WHERE EMAIL='@@usr@@' AND EMAIL<>'';

-- set_first_email: gives an account its first address; no row when the address is another account's, or the account has another one
UPDATE OR IGNORE Users SET EMAIL='@@email@@' WHERE ID='@@uid@@' AND EMAIL='';
SELECT ID FROM Users WHERE ID='@@uid@@' AND EMAIL='@@email@@';

-- open_account_by_id: the link sent to the account's phone lets its user in for an hour
UPDATE Users SET RECOVERY_UNTIL=datetime(NOW(),'+1 hour') WHERE ID='@@uid@@';

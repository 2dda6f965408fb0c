-- set_first_email: gives an account its address; no row when it is another account's, or this one has another
-- Until the account has a password, the user may still correct the address.
UPDATE OR IGNORE Users SET EMAIL='@@email@@' WHERE ID='@@uid@@' AND (EMAIL='' OR PASSWORD='');
SELECT ID FROM Users WHERE ID='@@uid@@' AND EMAIL='@@email@@';

-- open_account_by_id: the link sent to the account's phone lets its user in for an hour
UPDATE Users SET RECOVERY_UNTIL=datetime(UTC(),'+1 hour') WHERE ID='@@uid@@';

-- user_with_email: the account that has this e-mail, no row when it is free
SELECT ID FROM Users WHERE EMAIL=lower('@@email@@');

-- user_with_phone: the accounts that have this phone number, however it is written; no row when it is free
SELECT ID FROM Users WHERE PHONE_KEY(PHONE)=PHONE_KEY('@@phone@@') AND PHONE<>'' ORDER BY ID;

-- customer_by_email_or_phone: who a ticket is sold to
SELECT ID, FULL_NAME FROM Users
WHERE STATUS='T' AND (EMAIL=lower(trim('@@p_or_e@@')) OR PHONE_KEY(PHONE)<>'' AND PHONE_KEY(PHONE)=PHONE_KEY('@@p_or_e@@'))
ORDER BY ID LIMIT 1;

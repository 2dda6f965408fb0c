-- card_list: the user's payment cards, in their order
SELECT COALESCE((SELECT group_concat(CARD,'|')
                 FROM (SELECT CARD FROM Cards WHERE USER_ID='@@uid@@' ORDER BY POSITION, ID)),'') AS CCS;

-- remove_card: takes a card out of the user's list
DELETE FROM Cards WHERE USER_ID='@@uid@@' AND CARD='@@del_card@@';

-- card_mandate: how a card pays, and what the bank calls it where that is by direct debit
SELECT DEBIT_TOKEN AS X, PAYMENT_METHOD FROM Gateway_Cards WHERE CARD_TOKEN='@@card_token@@';

-- gateway_customer: how the platform serves this payer
SELECT BLOCKED, PAYMENT_METHOD, API_KEY FROM Gateway_Customers
WHERE CUSTOMER_TOKEN='@@User_ZelPay_Customer_Token@@' AND CUSTOMER_TOKEN<>'';

-- payer_data: what the card gateway wants to know of a new customer
SELECT ID, FIRST_NAME, LAST_NAME, ADDRESS, CITY, STATE, COUNTRY_CODE2, PHONE, EMAIL FROM Users WHERE EMAIL='@@email@@';

-- keep_customer_token: the user is a customer of the card gateway now
UPDATE Users SET ZELPAY_CUSTOMER_TOKEN='@@CToken@@' WHERE ID='@@UID@@';

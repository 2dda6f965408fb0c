-- card_list: the user's payment cards, in their order
SELECT COALESCE((SELECT group_concat(CARD,'|')
                 FROM (SELECT CARD FROM Cards WHERE USER_ID='@@uid@@' ORDER BY POSITION, ID)),'') AS CCS;

-- remove_card: takes a card out of the user's list, also where another phone of his has validated it; it pays nothing any more
DELETE FROM Cards WHERE USER_ID='@@uid@@' AND CARD IN ('@@del_card@@','@@valid_card@@');
UPDATE Gateway_Cards SET REMOVED='T'
WHERE CARD_TOKEN='@@card_token@@' AND CUSTOMER_TOKEN=(SELECT CUSTOMER_TOKEN FROM Gateway_Customers WHERE USER_ID='@@uid@@');

-- card_mandate: how a card pays, what the bank calls it where that is by direct debit, and whether a ride of today waits to be paid with it
SELECT COALESCE(c.DEBIT_TOKEN,'') AS X, COALESCE(c.PAYMENT_METHOD,'') AS PAYMENT_METHOD,
       EXISTS (SELECT 1 FROM Orders WHERE PASSENGER_ID=u.ID AND KIND='TRIP' AND CARD_TOKEN='@@card_token@@' AND PAYMENT_METHOD='Credit Card'
                                      AND PAID='F' AND ORDER_TYPE IN ('Ride Pending','Ride in Progress')
                                      AND FECHO>datetime(NOW(),'-1 day')) AS PAYS_RIDE
FROM Users u LEFT JOIN Gateway_Cards c ON c.CARD_TOKEN='@@card_token@@' WHERE u.ID='@@uid@@';

-- gateway_customer: how the platform serves this payer today
SELECT BLOCKED, PAYMENT_METHOD, API_KEY, date(NOW()) AS TODAY FROM Gateway_Customers
WHERE CUSTOMER_TOKEN='@@User_ZelPay_Customer_Token@@' AND CUSTOMER_TOKEN<>'';

-- payer_data: what the card gateway wants to know of a new customer
SELECT ID, FIRST_NAME, LAST_NAME, ADDRESS, CITY, STATE, COUNTRY_CODE2, PHONE, EMAIL FROM Users WHERE EMAIL='@@email@@';

-- keep_customer_token: the user is a customer of the card gateway now
UPDATE Users SET ZELPAY_CUSTOMER_TOKEN='@@CToken@@' WHERE ID='@@UID@@';

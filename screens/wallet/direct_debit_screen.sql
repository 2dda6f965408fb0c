-- link_payments: how the bank has decided on the payments of a link, as long as no card was made of them; without any, a row tells the day alone
SELECT COALESCE(p.ID,'') AS ID, COALESCE(p.DESCRIPTION,'') AS DESCRIPTION, date(NOW()) AS TODAY
FROM (SELECT '@@URL_Id@@' AS LINK) LEFT JOIN Link_Payments p ON p.URL_ID=LINK AND LINK<>'' AND p.USED='F'
ORDER BY p.ID;

-- delete_denied_payment: forgets a payment that the bank has refused
DELETE FROM Link_Payments WHERE ID='@@id@@' AND instr(lower(DESCRIPTION),'denied')>0;

-- keep_enrolment: keeps what the bank calls the card of an approved payment, once; a row when it is kept
INSERT INTO Gateway_Cards (CARD_TOKEN, CUSTOMER_TOKEN, LAST4, CONFIRMED, PAYMENT_METHOD, DEBIT_TOKEN, REFERENCE, URL_ID,
                           LINK_PAYMENT_ID, REQUEST_HASH)
SELECT '@@Zel_Card_Token@@', CUSTOMER_TOKEN, '@@cc_number@@', 'T', PAYMENT_METHOD, '@@number_tkn@@',
       '@@Current_Santander_Reference@@', '@@id_url@@', '@@id@@', '@@Current_Santander_Sha256@@'
FROM Gateway_Customers
WHERE USER_ID='@@uid@@' AND EXISTS (SELECT 1 FROM Link_Payments WHERE ID='@@id@@' AND URL_ID='@@id_url@@' AND USED='F')
ON CONFLICT DO NOTHING;
SELECT LINK_PAYMENT_ID FROM Gateway_Cards WHERE CARD_TOKEN='@@Zel_Card_Token@@';

-- store_debit_card: puts the card of an approved payment behind the others and its money into the wallet, once; a row when both are there
INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, GEOFENCE, PASSENGER_ID, AMOUNT_TOTAL_PAID, PAYMENT_METHOD, CREDIT_CARD,
                    PAID, WALLET_DESCRIPTION)
SELECT 'WALLET','Wallet Recharge','@@ON@@','@@GeoF@@','@@uid@@','@@tcam@@','Credit Card','@@UCC@@','T','@@tc@@'
FROM Link_Payments p JOIN Gateway_Cards c ON c.LINK_PAYMENT_ID=p.ID
     JOIN Gateway_Customers g ON g.CUSTOMER_TOKEN=c.CUSTOMER_TOKEN
WHERE p.ID='@@id@@' AND p.USED='F' AND g.USER_ID='@@uid@@'
ON CONFLICT DO NOTHING;
INSERT INTO Cards (USER_ID, POSITION, CARD)
SELECT '@@uid@@', (SELECT COALESCE(MAX(POSITION),0)+1 FROM Cards WHERE USER_ID='@@uid@@'), '@@new_card@@'
FROM Link_Payments WHERE ID='@@id@@' AND USED='F'
  AND EXISTS (SELECT 1 FROM Orders WHERE PASSENGER_ID='@@uid@@' AND ORDER_NUMBER='@@ON@@');
UPDATE Link_Payments SET USED='T'
WHERE ID='@@id@@' AND EXISTS (SELECT 1 FROM Orders WHERE PASSENGER_ID='@@uid@@' AND ORDER_NUMBER='@@ON@@');
SELECT ID FROM Orders WHERE PASSENGER_ID='@@uid@@' AND ORDER_NUMBER='@@ON@@';

-- confirm_card: puts a card in front, because its test charge was told right, and gives the charge back, once; a row when it is valid
INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, GEOFENCE, PASSENGER_ID, AMOUNT_TOTAL_PAID, PAYMENT_METHOD, CREDIT_CARD,
                    PAID, WALLET_DESCRIPTION)
SELECT 'WALLET','Wallet Recharge','@@ON@@','@@GeoF@@','@@uid@@','@@tcam@@','Credit Card','@@UCC@@','T','@@tc@@'
WHERE EXISTS (SELECT 1 FROM Cards WHERE USER_ID='@@uid@@' AND CARD='@@del_card@@')
ON CONFLICT DO NOTHING;
UPDATE Cards SET CARD='@@add_card@@', POSITION=(SELECT MIN(POSITION)-1 FROM Cards WHERE USER_ID='@@uid@@')
WHERE USER_ID='@@uid@@' AND CARD='@@del_card@@';
SELECT ID FROM Cards WHERE USER_ID='@@uid@@' AND CARD='@@add_card@@';

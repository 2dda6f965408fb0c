-- gift_card: what a code is worth; no row when it can't be redeemed
SELECT AMOUNT AS N FROM Gift_Cards
WHERE PIN='@@pin@@' AND USED_BY=0 AND AMOUNT>0 AND EXPIRES>=substr(NOW(),1,length(EXPIRES));

-- redeem_gift_card: puts what a code is worth into the wallet, once; a row when it is there
INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, GEOFENCE, PASSENGER_ID, AMOUNT_TOTAL_PAID, PAYMENT_METHOD, CREDIT_CARD,
                    PAID, GIFT_PIN)
SELECT 'WALLET','Wallet Gift Card','@@ON@@','@@GeoF@@','@@uid@@',AMOUNT,'Wallet','Wallet|','T',PIN
FROM Gift_Cards WHERE PIN='@@pin@@'
ON CONFLICT DO NOTHING;
SELECT AMOUNT_TOTAL_PAID AS N FROM Orders WHERE PASSENGER_ID='@@uid@@' AND ORDER_NUMBER='@@ON@@';

-- gift_card: what a code is worth, as typed or else as usually written; after too many wrong ones the minutes to wait; no row when it can't be redeemed
INSERT OR IGNORE INTO Gift_Code_Tries (USER_ID, PIN)
SELECT ID, coalesce((SELECT PIN FROM Gift_Cards WHERE PIN='@@pin@@'),'@@usual@@')
FROM Users WHERE ID='@@uid@@' AND NOT EXISTS (SELECT 1 FROM Gift_Code_Pauses WHERE USER_ID=Users.ID);
SELECT PIN, AMOUNT AS N, 0 AS PAUSE_MINUTES FROM Open_Gift_Cards JOIN Gift_Code_Tries USING (PIN)
WHERE USER_ID='@@uid@@' AND PIN IN ('@@pin@@','@@usual@@')
UNION ALL SELECT '', 0, MINUTES FROM Gift_Code_Pauses WHERE USER_ID='@@uid@@' LIMIT 1;

-- redeem_gift_card: puts what a code is worth into the wallet, once; a row when it is there
INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, GEOFENCE, PASSENGER_ID, AMOUNT_TOTAL_PAID, PAYMENT_METHOD, CREDIT_CARD,
                    PAID, GIFT_PIN)
SELECT 'WALLET','Wallet Gift Card','@@ON@@','@@GeoF@@','@@uid@@',AMOUNT,'Wallet','Wallet|','T',PIN
FROM Gift_Cards WHERE PIN='@@pin@@'
ON CONFLICT DO NOTHING;
SELECT AMOUNT_TOTAL_PAID AS GIFT_AMOUNT FROM Orders WHERE PASSENGER_ID='@@uid@@' AND ORDER_NUMBER='@@ON@@';

-- recipient: the account in use of an e-mail address, and what the user has sent to others today
SELECT ID,
       (SELECT COALESCE(-SUM(CENTS),0)/100.0 FROM Movements
        WHERE USER_ID='@@uid@@' AND MTYPE='Amount Transfered to Another Account' AND FECHO>=date(NOW())) AS SENT_TODAY
FROM Users WHERE EMAIL='@@email@@' AND EMAIL<>'' AND STATUS='T';

-- transfer_to_user: amount and commission leave the wallet together, once; a row when they have
INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, FOR_ORDER_NUMBER, GEOFENCE, PASSENGER_ID, AMOUNT_TOTAL_PAID,
                    AMOUNT_FOR_PLATFORM, PAYMENT_METHOD, CREDIT_CARD, PAID)
SELECT 'FEE','Wallet Admin Debit','F'||'@@ON@@','@@ON@@','@@GeoF@@','@@uid@@','@@fee@@','@@fee@@','Wallet','Wallet|','T'
WHERE CAST('@@fee@@' AS REAL)>0
ON CONFLICT DO NOTHING;
INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, GEOFENCE, PASSENGER_ID, DRIVER_ID, AMOUNT_TOTAL_PAID,
                    AMOUNT_FOR_PROVIDER, PAYMENT_METHOD, CREDIT_CARD, PAID)
VALUES ('WALLET','Wallet Transfer','@@ON@@','@@GeoF@@','@@uid@@','@@tid@@','@@tcam@@','@@tcam@@','Wallet','Wallet|','T')
ON CONFLICT DO NOTHING;
SELECT ID FROM Orders WHERE PASSENGER_ID='@@uid@@' AND ORDER_NUMBER='@@ON@@';

-- payout_account: where a user's money goes, and whether it may: to owners of approved vehicles and of businesses
SELECT BANKACCOUNTHOLDERNAME, BANKNAME, ACCOUNTNUMBER, BIC_SWIFT_CODE,
       (SELECT COUNT(*) FROM Vehicles WHERE OWNER_ID='@@UID@@' AND SAVED='T' AND APPROVED='T')
       +(SELECT COUNT(*) FROM Businesses WHERE OWNER_ID='@@UID@@' AND SAVED='T') AS OWNED
FROM Users WHERE ID='@@UID@@';

-- transfer_to_bank: amount and fee leave the wallet together with the order to pay out, once; when they have, what was sent and whom to tell of it
INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, FOR_ORDER_NUMBER, GEOFENCE, PASSENGER_ID, AMOUNT_TOTAL_PAID,
                    AMOUNT_FOR_PLATFORM, PAYMENT_METHOD, CREDIT_CARD, PAID)
SELECT 'WALLET','Wallet Admin Debit','F'||'@@ON@@','@@ON@@','@@GeoF@@','@@uid@@','@@fee@@','@@fee@@','Wallet','Wallet|','T'
WHERE CAST('@@fee@@' AS REAL)>0
ON CONFLICT DO NOTHING;
INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, GEOFENCE, PASSENGER_ID, AMOUNT_TOTAL_PAID, PAYMENT_METHOD, CREDIT_CARD,
                    PAID)
VALUES ('WALLET','Wallet Withdraw','@@ON@@','@@GeoF@@','@@uid@@','@@tcam@@','Wallet','Wallet|','T')
ON CONFLICT DO NOTHING;
INSERT INTO Bank_Payouts (RID, USER_ID, AMOUNT, FEE, GEOFENCE)
SELECT '@@r@@',PASSENGER_ID,AMOUNT_TOTAL_PAID,'@@fee@@',GEOFENCE
FROM Orders WHERE PASSENGER_ID='@@uid@@' AND ORDER_NUMBER='@@ON@@' AND ORDER_TYPE='Wallet Withdraw'
ON CONFLICT DO NOTHING;
SELECT p.AMOUNT AS SENT_TO_BANK, u.PHONE, u.EMAIL
FROM Bank_Payouts p JOIN Users u ON u.ID=p.USER_ID WHERE p.USER_ID='@@uid@@' AND p.RID='@@r@@';

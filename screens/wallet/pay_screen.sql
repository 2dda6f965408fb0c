-- ticket_sale: how long a raffle or event still sells tickets, in minutes since its draw, for how much, and whether one
-- number is sold
SELECT TIEMPO_CIERRE_MINS, PRECIO_BOLETO,
       CASE FINALIZED WHEN 'T' THEN 0 ELSE -((59-AGE(DRAW_AT))/60) END AS N,
       (SELECT COUNT(*) FROM Tickets WHERE EVENT_ID=Raffles.ID AND BOLETO_BASE_10='@@Boleto@@') AS SOLD
FROM Raffles WHERE ID='@@BID@@';

-- top_up: puts into the wallet what a card was charged, less the fee, once; a row when it is there. A wallet that has got another
-- currency meanwhile, on another phone, doesn't take it
INSERT INTO Gateway_Charges (ORDER_NUMBER, DESCRIPTION) VALUES ('@@ON@@','Given up') ON CONFLICT DO NOTHING;
INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, GEOFENCE, PASSENGER_ID, AMOUNT_TOTAL_PAID, AMOUNT_FOR_PLATFORM,
                    CREDIT_CARD_FEE, PAYMENT_METHOD, CREDIT_CARD, PAID, WALLET_DESCRIPTION)
SELECT 'WALLET',CASE WHEN OTHER_MONEY((SELECT CURRENCY FROM Wallets WHERE USER_ID='@@uid@@'),CURRENCY_OF('@@GeoF@@'))
                     THEN 'Wallet Admin Credit' ELSE 'Wallet Recharge' END,
       '@@ON@@','@@GeoF@@','@@uid@@','@@tcam@@','@@tcam@@','@@CreditFee@@','Credit Card','@@UCC@@','T','@@tc@@'||' '||'@@tc4@@'
WHERE '@@demo@@'='T' OR EXISTS (SELECT 1 FROM Open_Charges WHERE PAYER='@@uid@@' AND FOR_NUMBER='@@ON@@')
ON CONFLICT DO NOTHING;
INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, FOR_ORDER_NUMBER, GEOFENCE, PASSENGER_ID, AMOUNT_TOTAL_PAID,
                    AMOUNT_FOR_PLATFORM, PAYMENT_METHOD, CREDIT_CARD, PAID)
SELECT 'FEE','Wallet Admin Debit','F'||ORDER_NUMBER,ORDER_NUMBER,GEOFENCE,PASSENGER_ID,CREDIT_CARD_FEE,CREDIT_CARD_FEE,
       'Wallet','Wallet|','T'
FROM Orders WHERE PASSENGER_ID='@@uid@@' AND ORDER_NUMBER='@@ON@@' AND CREDIT_CARD_FEE>0 AND ORDER_TYPE='Wallet Recharge'
ON CONFLICT DO NOTHING;
SELECT ORDER_TYPE, IIF(EXISTS (SELECT 1 FROM Card_Refunds WHERE ORDER_ID=ID),'T','F') AS IS_BACK_ON_CARD
FROM Orders WHERE PASSENGER_ID='@@uid@@' AND ORDER_NUMBER='@@ON@@';

-- ticket_by_card: gives a ticket for what a card was charged, once; a row when it is booked, also where the ticket was gone
INSERT INTO Gateway_Charges (ORDER_NUMBER, DESCRIPTION) VALUES ('@@ON@@','Given up') ON CONFLICT DO NOTHING;
INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, GEOFENCE, PASSENGER_ID, AMOUNT_TOTAL_PAID, AMOUNT_FOR_PLATFORM,
                    CREDIT_CARD_FEE, PAYMENT_METHOD, CREDIT_CARD, PAID, WALLET_DESCRIPTION)
SELECT 'WALLET','Ticket Purchase','@@ON@@','@@GeoF@@','@@uid@@','@@tcam@@','@@tcam@@','@@CreditFee@@','Credit Card','@@UCC@@',
       'T','@@TDsc@@'
WHERE '@@demo@@'='T' OR EXISTS (SELECT 1 FROM Open_Charges WHERE PAYER='@@uid@@' AND FOR_NUMBER='@@ON@@')
ON CONFLICT DO NOTHING;
INSERT INTO Tickets (EVENT_TYPE, EVENT_ID, BOLETO_BASE_10, BOLETO_ENCIPHERED, USER_ID, ORDER_ID, PRICE)
SELECT '@@ETYPE@@','@@EID@@','@@Boleto@@','@@BENC@@',PASSENGER_ID,ID,'@@AFtick@@'
FROM Orders WHERE PASSENGER_ID='@@uid@@' AND ORDER_NUMBER='@@ON@@'
ON CONFLICT DO NOTHING;
SELECT ORDER_TYPE, IIF(EXISTS (SELECT 1 FROM Card_Refunds WHERE ORDER_ID=ID),'T','F') AS IS_BACK_ON_CARD
FROM Orders WHERE PASSENGER_ID='@@uid@@' AND ORDER_NUMBER='@@ON@@';

-- ticket_by_wallet: gives a ticket for its price from the wallet, once; a row when it is booked
INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, GEOFENCE, PASSENGER_ID, AMOUNT_TOTAL_PAID, AMOUNT_FOR_PLATFORM,
                    PAYMENT_METHOD, CREDIT_CARD, PAID, WALLET_DESCRIPTION)
VALUES ('WALLET','Wallet Debit - Purchase Ticket','@@ON@@','@@GeoF@@','@@uid@@','@@AFtick@@','@@AFtick@@','Wallet','Wallet|',
        'T','@@TDsc@@')
ON CONFLICT DO NOTHING;
INSERT INTO Tickets (EVENT_TYPE, EVENT_ID, BOLETO_BASE_10, BOLETO_ENCIPHERED, USER_ID, ORDER_ID, PRICE)
SELECT '@@ETYPE@@','@@EID@@','@@Boleto@@','@@BENC@@',PASSENGER_ID,ID,'@@AFtick@@'
FROM Orders WHERE PASSENGER_ID='@@uid@@' AND ORDER_NUMBER='@@ON@@'
ON CONFLICT DO NOTHING;
SELECT ORDER_TYPE FROM Orders WHERE PASSENGER_ID='@@uid@@' AND ORDER_NUMBER='@@ON@@';

-- ticket_by_seller: the seller gives a customer the price, who pays a ticket with it, and earns a commission: all or nothing, once
INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, GEOFENCE, PASSENGER_ID, DRIVER_ID, AMOUNT_TOTAL_PAID, PAYMENT_METHOD,
                    CREDIT_CARD, PAID, WALLET_DESCRIPTION)
VALUES ('WALLET','Wallet Transfer','@@ON@@','@@GeoF@@','@@uid@@','@@tid@@','@@AFtick@@','Wallet','Wallet|','T','Ticket')
ON CONFLICT DO NOTHING;
INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, FOR_ORDER_NUMBER, GEOFENCE, PASSENGER_ID, AMOUNT_TOTAL_PAID,
                    AMOUNT_FOR_PLATFORM, PAYMENT_METHOD, CREDIT_CARD, PAID, WALLET_DESCRIPTION)
VALUES ('WALLET','Wallet Debit - Purchase Ticket','T'||'@@ON@@','@@ON@@','@@GeoF@@','@@tid@@','@@AFtick@@','@@AFtick@@','Wallet',
        'Wallet|','T','@@TDsc@@')
ON CONFLICT DO NOTHING;
INSERT INTO Tickets (EVENT_TYPE, EVENT_ID, BOLETO_BASE_10, BOLETO_ENCIPHERED, USER_ID, ORDER_ID, PRICE)
SELECT '@@ETYPE@@','@@EID@@','@@Boleto@@','@@BENC@@',PASSENGER_ID,ID,'@@AFtick@@'
FROM Orders WHERE PASSENGER_ID='@@tid@@' AND ORDER_NUMBER='T'||'@@ON@@'
ON CONFLICT DO NOTHING;
INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, FOR_ORDER_NUMBER, GEOFENCE, PASSENGER_ID, AMOUNT_TOTAL_PAID,
                    AMOUNT_FOR_PLATFORM, PAYMENT_METHOD, CREDIT_CARD, PAID, WALLET_DESCRIPTION)
VALUES ('FEE','Commission for Ticket Sale','C'||'@@ON@@','@@ON@@','@@GeoF@@','@@uid@@','@@Cmp_Amount@@','@@Cmp_Amount@@','Wallet',
        'Wallet|','T','@@TDsc@@')
ON CONFLICT DO NOTHING;
SELECT ORDER_TYPE FROM Orders WHERE PASSENGER_ID='@@uid@@' AND ORDER_NUMBER='@@ON@@';

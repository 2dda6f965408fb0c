-- place_order: a customer's order with the store's usage fee, once; a row when it stands, or when its money went to the wallet
-- Texts that may be long stand in it once: a request that no server takes would stay due for ever, and hold up all payments.
INSERT INTO Gateway_Charges (ORDER_NUMBER, DESCRIPTION) SELECT '@@ON@@','Given up' WHERE '@@demo@@'='F' ON CONFLICT DO NOTHING;
INSERT INTO Orders (KIND, ORDER_TYPE, RID, ORDER_NUMBER, TEMPORARY_TRANSACTION_CODE, GEOFENCE, PASSENGER_ID, DRIVER_ID, BUSINESS_ID,
                    PAID, PAID_DATE, PAYMENT_METHOD, CREDIT_CARD, AMOUNT_TOTAL_PAID, AMOUNT_FOR_PROVIDER, AMOUNT_FOR_PLATFORM,
                    CREDIT_CARD_FEE, AMOUNT_PASSENGER_PLATFORM_USAGE_FEE, DELIVERY_CHARGE, DELIVERY_TIP, PLAN_NAME,
                    ADR1, LAT1, LON1, ZON1, CIT1, STA1, COU1, ADR2, LAT2, LON2, ZON2, CIT2, STA2, COU2, GEODATA,
                    TOTAL_DISTANCE_TRIP, DELIVERY_TYPE, OTP, RECEIPT_TEXT_VERSION, RECEIPT_BASE_VERSION)
SELECT 'STORE','eCommerce Sale Pending','@@rid@@','@@ON@@','@@code@@','@@Current_Business_GeoFence@@','@@id@@',b.OWNER_ID,b.ID,
       CASE '@@PM@@' WHEN 'Cash' THEN 'F' ELSE 'T' END, CASE '@@PM@@' WHEN 'Cash' THEN '1900-01-01 00:00:00.000' ELSE NOW() END,
       '@@PM@@','@@UCC@@','@@cost@@','@@AProv@@','@@APlat@@',
       '@@CreditFee@@','@@Total_Platform_Usage@@','@@DeliveryCharge@@','@@DeliveryTip@@','@@PBP@@',
       GEO(g.PLACES,1),GEO(g.PLACES,2),GEO(g.PLACES,3),GEO(g.PLACES,4),GEO(g.PLACES,5),GEO(g.PLACES,6),GEO(g.PLACES,7),
       GEO(g.PLACES,8),GEO(g.PLACES,9),GEO(g.PLACES,10),GEO(g.PLACES,11),GEO(g.PLACES,12),GEO(g.PLACES,13),GEO(g.PLACES,14),
       g.PLACES,'@@TDT@@','@@DelMet@@','@@OTP@@',r.TEXT_VERSION,r.BASE_VERSION
FROM Businesses b JOIN Receipts r ON r.CODE='@@code@@' JOIN (SELECT '@@geo@@' AS PLACES) g
WHERE b.ID='@@bid@@' AND b.CURRENT_STATE='T' AND UTC()<=datetime('@@asked_at@@','+15 minutes')
  AND NOT OTHER_MONEY((SELECT CURRENCY FROM Wallets WHERE USER_ID=b.OWNER_ID),CURRENCY_OF('@@Current_Business_GeoFence@@'))
  AND ('@@demo@@'='T' OR EXISTS (SELECT 1 FROM Open_Charges WHERE PAYER='@@id@@' AND FOR_NUMBER='@@ON@@'))
ON CONFLICT DO NOTHING;
INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, GEOFENCE, PASSENGER_ID, AMOUNT_TOTAL_PAID, PAYMENT_METHOD, CREDIT_CARD, PAID,
                    WALLET_DESCRIPTION)
SELECT 'WALLET','Wallet Admin Credit','@@ON@@','@@Current_Business_GeoFence@@',PAYER,CENTS/100.0,'Credit Card','@@UCC@@','T',
       (SELECT BUSINESS_NAME FROM Businesses WHERE ID='@@bid@@')
FROM Open_Charges
WHERE PAYER='@@id@@' AND FOR_NUMBER='@@ON@@'
  AND NOT EXISTS (SELECT 1 FROM Orders WHERE PASSENGER_ID='@@id@@' AND ORDER_NUMBER='@@ON@@')
ON CONFLICT DO NOTHING;
INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, FOR_ORDER_NUMBER, GEOFENCE, PASSENGER_ID, AMOUNT_TOTAL_PAID, AMOUNT_FOR_PLATFORM,
                    PAYMENT_METHOD, CREDIT_CARD, PAID, WALLET_DESCRIPTION, RECEIPT_TEXT_VERSION, RECEIPT_BASE_VERSION)
SELECT 'WALLET','Wallet Admin Debit','U'||ORDER_NUMBER,ORDER_NUMBER,GEOFENCE,DRIVER_ID,'@@fee@@','@@fee@@','Wallet','Wallet|','T',
       'User pays a fee due to business platform usage',TEXT,TEXT
FROM (SELECT *,'Business Platform Usage~~ENTER~~Store Id:'||BUSINESS_ID||'~~ENTER~~Total paid by customer: $'||AMOUNT_TOTAL_PAID
               ||'~~ENTER~~Total for business: $'||AMOUNT_FOR_PROVIDER||'~~ENTER~~Platform Usage Fee: '||'@@fee_percent@@'||'%' AS TEXT
      FROM Orders WHERE PASSENGER_ID='@@id@@' AND ORDER_NUMBER='@@ON@@' AND KIND='STORE')
WHERE CAST('@@fee@@' AS REAL)>0
ON CONFLICT DO NOTHING;
SELECT o.ID, o.KIND, o.ORDER_TYPE, o.TEMPORARY_TRANSACTION_CODE AS CODE, '@@lines@@' AS CART_LINES,
       IIF(EXISTS (SELECT 1 FROM Card_Refunds WHERE ORDER_ID=o.ID),'T','F') AS IS_BACK_ON_CARD,
       COALESCE(b.BUSINESS_NAME,'') AS STORE_NAME, COALESCE(b.PHONE,'') AS STORE_PHONE
FROM Orders o LEFT JOIN Businesses b ON b.ID=o.BUSINESS_ID WHERE o.PASSENGER_ID='@@id@@' AND o.ORDER_NUMBER='@@ON@@';

-- order_waits_for_store: a row while its store has not answered it
SELECT ID FROM Orders WHERE ID='@@Oid@@' AND KIND='STORE' AND ORDER_TYPE='eCommerce Sale Pending';

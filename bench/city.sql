-- A city's worth of data beside the demo world, a year of it. Size.ORDERS says how much: a thousandth of the city is the small world
-- that it is compared with. No trigger runs meanwhile: all is as they would have left it.
--
-- A vehicle, a store and a raffle have the number of their owner. 1001 owns the busy store, 1002 is the busy driver, 1003 the
-- busy customer, and 1025 has a bit of everything, as thousands do.

CREATE TEMP TABLE People AS
WITH RECURSIVE n (ID) AS (SELECT 1001 UNION ALL SELECT ID + 1 FROM n WHERE ID < 1000 + (SELECT ORDERS / 20 FROM Size))
SELECT ID, ID < 1004 OR ID % 25 = 0 AS IS_WORKING FROM n;

INSERT INTO Users (ID, RID, FIRST_NAME, LAST_NAME, EMAIL, PASSWORD, PHONE, REFERRAL_CODE, REFERRED_BY, REGISTERED_AT, GEOFENCE_REG,
                   CREDIT_LIMIT, PLAN_NAME, PLAN_ON, ZELPAY_CUSTOMER_TOKEN, PANIC_BUTTON_SECURITY_CODE, PANIC_ACTIVE)
SELECT ID, 'u' || ID, 'Alma', 'Ruiz ' || ID, 'user' || ID || '@city.test', 'digest', '+52 984 ' || (2000000 + ID),
       char(97 + ID % 20, 97 + ID / 20 % 25) || (ID / 500),
       IIF(ID % 50 = 0, 1003, IIF(ID % 4 = 1, 1001 + ID * 31 % 5000, 0)), datetime(NOW(), (-ID % 365) || ' days'),
       'Zona Caribe', 500, (SELECT MIN(PLAN_NAME) FROM Plans WHERE KIND = 'user'), 'T', 'customer' || ID,
       '1234', IIF(ID % 5000 = 26, 'T', 'F')
FROM People;
INSERT INTO Contacts (USER_ID, RID, MODE, FULL_NAME, PHONE_NUMBER)
SELECT ID, N, IIF(N = 1, 'delivery', 'emergency'), 'Alma', '+52 984 ' || (2001001 + (ID * 7 + N) % (SELECT COUNT(*) FROM People))
FROM People JOIN (SELECT 1 AS N UNION ALL SELECT 2 UNION ALL SELECT 3);
INSERT INTO Cards (USER_ID, CARD, RID) SELECT ID, 'card' || ID, 'card' || ID FROM People;
INSERT INTO Gateway_Customers (CUSTOMER_TOKEN, USER_ID) SELECT 'customer' || ID, ID FROM People;
INSERT INTO Gateway_Cards (CARD_TOKEN, CUSTOMER_TOKEN, LAST4, CONFIRMED) SELECT 'card' || ID, 'customer' || ID, '4242', 'T' FROM People;
INSERT INTO Favourite_Places (USER_ID, ETYPE, ADDRESS) SELECT ID, 'House', 'Calle Laurel 291' FROM People;

-- What people work with. A twentieth of the vehicles is online.
INSERT INTO Vehicles (ID, RID, OWNER_ID, DRIVER_ID, MAKE, MODEL, LICENSEPLATE, CARTYPE1, DELIVERIES, GEOFENCE_REG, PLAN_NAME, PLAN_ON,
                      SAVED, APPROVED, CURRENT_STATE, SHIFT, CURRENT_LAT, CURRENT_LON)
SELECT ID, 'v', ID, ID, 'Norte', 'Familia', 'CITY-' || ID, 'Sedan', 'T', 'Zona Caribe',
       (SELECT PLAN_NAME FROM Plans WHERE FLEET = 'T'), 'T', 'T', 'T', IIF(ID < 1004 OR ID % 500 = 25, 'T', 'F'), 'shift',
       20.6 + ID % 100 / 1000.0, -87.1 + ID % 97 / 1000.0
FROM People WHERE IS_WORKING;
INSERT INTO Businesses (ID, RID, OWNER_ID, BUSINESS_NAME, PHONE, ADDRESS, LATITUDE, LONGITUDE, BUSINESS_TYPE_CODE1, BUSINESS_CATEGORY_CODE1,
                        BUSINESS_ITEM_GROUPS, PICKUP, DELIVERY, GEOFENCE_REG, PLAN_NAME, PLAN_ON, SAVED, APPROVED, CURRENT_STATE)
SELECT ID, 'b', ID, 'Tienda ' || ID, '+52 984 ' || (2000000 + ID), 'Calle Laurel 291', 20.6 + ID % 100 / 1000.0, -87.1 + ID % 97 / 1000.0,
       'food', 'bakery', '[Pan][Pizza]', 'T', 'T', 'Zona Caribe',
       (SELECT MIN(PLAN_NAME) FROM Plans WHERE KIND = 'business' AND BUSINESS_CODE = 'food'), 'T', 'T', 'T', 'T'
FROM People WHERE IS_WORKING;
UPDATE Users SET PLAN_ID = (SELECT PLAN FROM Named_Plans WHERE KIND = 'user' AND HOLDER = Users.ID) WHERE RID <> '';
UPDATE Vehicles SET PLAN_ID = (SELECT PLAN FROM Named_Plans WHERE KIND = 'vehicle' AND HOLDER = Vehicles.ID) WHERE RID <> '';
UPDATE Businesses SET PLAN_ID = (SELECT PLAN FROM Named_Plans WHERE KIND = 'business' AND HOLDER = Businesses.ID) WHERE RID <> '';
WITH RECURSIVE n (N) AS (SELECT 1 UNION ALL SELECT N + 1 FROM n WHERE N < 20)
INSERT INTO Store_Items (BUSINESS_ID, RID, TITLE, DESCRIPTION, BUSINESS_ITEM_GROUP, POSITION, PRICE_WITHOUT_TAX, SAVED)
SELECT ID, N, IIF(N % 10, 'Concha ', 'Pizza ') || N, 'Con queso y tomate', IIF(N % 2, 'Pan', 'Pizza'), N, '100', 'T'
FROM People JOIN n WHERE IS_WORKING;
INSERT INTO Favourites (USER_ID, ITEM_ID, BUSINESS_ID) SELECT ID, 0, ID / 25 * 25 FROM People WHERE ID >= 1025;
INSERT INTO Search_Log (RID, SEARCH_PHRASE) SELECT 'city' || ID, 'pizza ' || (ID % 1000) FROM People;
INSERT OR REPLACE INTO Wanted_Phrases (FOLDED, SEARCH_PHRASE, N)
SELECT FOLD(SEARCH_PHRASE), MIN(SEARCH_PHRASE), COUNT(*) FROM Search_Log GROUP BY 1;

-- Of a hundred orders 56 are trips, of which 20 bring store orders, 4 top-ups, and 20 store orders with a fee each. Only the last ones are
-- still open.
CREATE TEMP TABLE Made AS
WITH RECURSIVE n (N) AS (SELECT 1 UNION ALL SELECT N + 1 FROM n WHERE N < (SELECT ORDERS FROM Size))
SELECT N, N % 100 AS PART, N > ORDERS * 0.9997 AS IS_OPEN, datetime(NOW(), ((N - ORDERS) * 31536000 / ORDERS) || ' seconds') AS AT,
       IIF(N % 500 = 7, 1003, 1001 + N * 7919 % (ORDERS / 20)) AS CUSTOMER, 1025 + N * 104729 % (ORDERS / 500) * 25 AS WORKER
FROM n JOIN Size;

INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, TEMPORARY_TRANSACTION_CODE, RID, FECHO, GEOFENCE, PASSENGER_ID, DRIVER_ID, VEHICLE_ID,
                    BUSINESS_ID, PAID, PAYMENT_METHOD, AMOUNT_TOTAL_PAID, AMOUNT_FOR_PROVIDER, AMOUNT_FOR_PLATFORM, VEHICLE_TYPE,
                    ADR1, LAT1, LON1, ADR2, LAT2, LON2, TRIP_STARTED_BY_DRIVER, TRIP_ENDED_BY_DRIVER, FECHO_ENDED_BY_DRIVER, FOR_ORDER_NUMBER,
                    ORDER_ID_FOR_BUSINESS, DELIVERY, DELIVERY_RESTAURANT)
SELECT KIND, TYPE, IIF(KIND = 'WALLET', 'w', 'n') || N, IIF(KIND = 'WALLET', '', 'c' || N), 'r' || N, AT, 'Zona Caribe',
       IIF(TYPE = 'Wallet Admin Debit', SELLER, CUSTOMER), IIF(KIND = 'WALLET', 0, SELLER), IIF(KIND = 'TRIP', SELLER, 0),
       IIF(KIND = 'STORE', SELLER, 0), IIF(IS_OPEN, 'F', 'T'), IIF(KIND = 'WALLET' OR N % 3, 'Wallet', 'Cash'),
       IIF(TYPE = 'Wallet Admin Debit', 2, 100), IIF(KIND = 'WALLET', 0, 85), IIF(KIND = 'WALLET', 0, 15), 'Sedan',
       'Calle Laurel 291', '20.6455', '-87.0795', 'Avenida 28 Norte 239', '20.6476', '-87.083',
       IIF(KIND = 'TRIP', 'T', 'F'), IIF(KIND = 'TRIP' AND NOT IS_OPEN, 'T', 'F'), IIF(KIND = 'TRIP' AND NOT IS_OPEN, AT, ''),
       IIF(TYPE = 'Wallet Admin Debit', 'n' || (N - 20), ''),
       IIF(PART < 20 AND N > 40, (SELECT MAX(ID) FROM Orders) + N - 40, 0), IIF(PART < 20, 'T', 'F'), IIF(PART < 20, 'T', 'F')
FROM (SELECT *, CASE WHEN PART < 56 THEN 'TRIP' WHEN PART BETWEEN 60 AND 79 THEN 'STORE' ELSE 'WALLET' END AS KIND,
             CASE WHEN PART < 56 THEN IIF(IS_OPEN, 'Ride in Progress', IIF(PART < 3, 'Ride Cancelled by Customer', 'Ride'))
                  WHEN PART < 60 THEN 'Wallet Recharge' WHEN PART >= 80 THEN 'Wallet Admin Debit'
                  WHEN IS_OPEN THEN 'eCommerce Sale Pending' ELSE 'eCommerce Sale' END AS TYPE,
             -- The fee of an order stands 20 behind it.
             CASE WHEN PART % 20 < 4 AND PART >= 60 THEN 1001 WHEN N % 200 IN (10, 20, 30) THEN 1002
                  ELSE IIF(PART >= 80, 1025 + (N - 20) * 104729 % ((SELECT ORDERS FROM Size) / 500) * 25, WORKER) END AS SELLER
      FROM Made);

INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, FECHO, GEOFENCE, PAYMENT_METHOD, PASSENGER_ID, DRIVER_ID, VEHICLE_ID, AMOUNT_TOTAL_PAID,
                    AMOUNT_FOR_PROVIDER, AMOUNT_FOR_PLATFORM)
SELECT 'FEE', ORDER_TYPE, 'F' || TEMPORARY_TRANSACTION_CODE, FECHO, GEOFENCE, 'Wallet', PASSENGER_ID, DRIVER_ID, VEHICLE_ID, 10, 8, 2
FROM Orders WHERE ORDER_TYPE = 'Ride Cancelled by Customer' AND ID % 2;

-- What each of the four is in the middle of: a trip in either seat, a request, and an order in each state.
INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, TEMPORARY_TRANSACTION_CODE, FECHO, GEOFENCE, PASSENGER_ID, DRIVER_ID, VEHICLE_ID, BUSINESS_ID,
                    PAYMENT_METHOD, AMOUNT_TOTAL_PAID, AMOUNT_FOR_PROVIDER, AMOUNT_FOR_PLATFORM, VEHICLE_TYPE, REQUEST_PRICE,
                    TRIP_STARTED_BY_DRIVER, LAT1, LON1, LAT2, LON2)
SELECT KIND, TYPE, 'open' || ID || TYPE || STARTED, 'open' || ID || TYPE || STARTED, datetime(NOW(), '-5 minutes'), 'Zona Caribe',
       IIF(TYPE = 'Ride Pending', ID, 1004), IIF(TYPE = 'Ride Pending', 0, ID), IIF(TYPE = 'Ride in Progress', ID, 0),
       IIF(KIND = 'STORE', ID, 0), 'Cash', 100, 85, 15, 'Sedan', 100, STARTED, '20.6455', '-87.0795', '20.6476', '-87.083'
FROM (SELECT 1001 AS ID UNION ALL SELECT 1002 UNION ALL SELECT 1003 UNION ALL SELECT 1025)
JOIN (SELECT 'TRIP' AS KIND, 'Ride Pending' AS TYPE, 'F' AS STARTED UNION ALL SELECT 'TRIP', 'Ride in Progress', 'F'
      UNION ALL SELECT 'TRIP', 'Ride in Progress', 'T' UNION ALL SELECT 'STORE', 'eCommerce Sale Pending', 'F'
      UNION ALL SELECT 'STORE', 'eCommerce Sale in Progress', 'F' UNION ALL SELECT 'STORE', 'eCommerce Delivery Pending', 'F'
      UNION ALL SELECT 'STORE', 'eCommerce Pickup Pending', 'F');

INSERT INTO Movements (ORDER_ID, USER_ID, MTYPE, CENTS, IN_WALLET, FECHO)
SELECT d.ORDER_ID, d.USER_ID, d.MTYPE, d.CENTS, d.IN_WALLET, o.FECHO FROM Due_Movements d CROSS JOIN Orders o ON o.ID = d.ORDER_ID
WHERE TRUE ON CONFLICT DO NOTHING;

INSERT OR REPLACE INTO Balances (USER_ID, CENTS, CURRENCY)
SELECT USER_ID, SUM(CENTS), CURRENCY_OF(GEOFENCE_REG) FROM Movements JOIN Users ON Users.ID = USER_ID WHERE IN_WALLET = 'T' GROUP BY USER_ID;

INSERT INTO Gateway_Charges (ORDER_NUMBER, CUSTOMER_TOKEN, CENTS, DESCRIPTION, BOOKED)
SELECT 'w' || N, 'customer' || CUSTOMER, 10000, 'Wallet Recharge', 'T' FROM Made WHERE PART BETWEEN 56 AND 59;
INSERT INTO Trip_Shares (TRIP_ID, SHARE_ID, SHARER_ID)
SELECT ID, PASSENGER_ID + 1, PASSENGER_ID FROM Orders WHERE KIND = 'TRIP' AND (ID % 20 = 0 OR ORDER_TYPE = 'Ride in Progress');
INSERT OR IGNORE INTO Trip_Plans (TRIP_ID, PLAN_NAME, COMMISSION_TYPE, APP_COMMISSION)
SELECT o.ID, p.PLAN_NAME, COMMISSION_TYPE, APP_COMMISSION FROM Orders o JOIN Plans p ON p.FLEET = 'T'
WHERE o.KIND = 'TRIP' AND VEHICLE_ID <> 0;
INSERT INTO Ended_Requests (CODE) SELECT 'ended' || N FROM Made WHERE PART = 5;
INSERT INTO Receipts (CODE) SELECT 'c' || N FROM Made WHERE PART BETWEEN 60 AND 79 UNION ALL SELECT 'new';
INSERT INTO __Chat_Messages (chat_id, user_id, message, number, trip_id)
SELECT 'Vehicle_Id_' || VEHICLE_ID || '_Passenger_Id_' || PASSENGER_ID, 'User' || PASSENGER_ID, 'Hola', 'm' || ID, ID
FROM Orders WHERE KIND = 'TRIP' AND VEHICLE_ID <> 0 AND (ID % 5 = 0 OR ORDER_TYPE = 'Ride in Progress');

-- The first raffle has as many numbers as the city has orders, and a fifth of them are sold.
INSERT INTO Raffles (ID, TITLE, DRAW_AT, PRECIO_BOLETO, TIPO_SORTEO, NBOLETOS, GEOFENCE, REFERRAL_TICKETS)
SELECT ID, 'Coche', datetime(NOW(), '+9 days'), 25, 'Bingo Digital', IIF(ID = 1001, length(ORDERS) - 1, 2), 'Zona Caribe', ID = 1001
FROM People JOIN Size WHERE ID IN (1001, 1002, 1003, 1025);
INSERT INTO Tickets (EVENT_ID, BOLETO_BASE_10, USER_ID, PRICE) SELECT 1001, N - 1, CUSTOMER, 25 FROM Made WHERE N % 5 = 0;
UPDATE Raffles SET SOLD = (SELECT COUNT(*) FROM Tickets WHERE EVENT_ID = Raffles.ID);
DROP TABLE Made;
DROP TABLE People;

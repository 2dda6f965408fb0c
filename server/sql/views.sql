-- What the app's statements read in place of repeating the same joins. Made anew at every start.

-- What a store pays the platform for each sale, besides the commission. SHARE_CENTS: the store's share of the sale, of which it is taken;
-- none of one that it has rejected.
CREATE VIEW Sale_Fees AS
SELECT f.ID, f.PASSENGER_ID AS OWNER, WHOLE_CENTS(f.AMOUNT_TOTAL_PAID) AS CENTS, o.ID AS SALE,
       CASE o.ORDER_TYPE WHEN 'eCommerce Cancelled by Business' THEN NULL ELSE WHOLE_CENTS(o.AMOUNT_FOR_PROVIDER) END AS SHARE_CENTS
FROM Orders f JOIN Orders o ON o.ORDER_NUMBER = f.FOR_ORDER_NUMBER AND o.KIND = 'STORE' AND o.DRIVER_ID = f.PASSENGER_ID
WHERE f.KIND = 'WALLET' AND f.FOR_ORDER_NUMBER <> '' AND f.ORDER_TYPE = 'Wallet Admin Debit';

-- Sales from which no store has earned yet: they are not completed, or their cash was not handed over. (Orders_Unearned_Sales finds
-- them by the same conditions.)
CREATE VIEW Open_Sales AS
SELECT ID, DRIVER_ID AS OWNER FROM Orders
WHERE KIND = 'STORE' AND ORDER_TYPE <> 'eCommerce Cancelled by Business' AND (ORDER_TYPE <> 'eCommerce Sale' OR PAID = 'F')
  AND NOT EXISTS (SELECT 1 FROM Movements WHERE ORDER_ID = Orders.ID AND MTYPE = 'Earned from eCommerce Sale');

-- DEBT: what a user owes the platform by now, without the fees of open sales: one is booked with the order, and paid from what the sale
-- brings. The debt decides who may work, the balance who can pay. CURRENCY: that of the user's zone when the first money came in,
-- or its present one where it had no name then.
CREATE VIEW Wallets AS
SELECT ID AS USER_ID, COALESCE((SELECT CENTS FROM Balances WHERE USER_ID = Users.ID), 0) / 100.0 AS WALLET_BALANCE,
       COALESCE((SELECT max(0, -CENTS - (SELECT COALESCE(SUM(f.CENTS), 0) FROM Open_Sales s CROSS JOIN Sale_Fees f ON f.SALE = s.ID
                                         WHERE s.OWNER = Users.ID)) / 100.0
                 FROM Balances WHERE USER_ID = Users.ID AND CENTS < 0), 0) AS DEBT,
       max(0, CREDIT_LIMIT) AS CREDIT_LIMIT,
       COALESCE(NULLIF((SELECT CURRENCY FROM Balances WHERE USER_ID = Users.ID), ''), CURRENCY_OF(GEOFENCE_REG)) AS CURRENCY
FROM Users;

-- Orders whose prices are in another money than their payer's wallet. It pays none of them, and gets nothing back from them: that goes
-- where it came from.
CREATE VIEW Orders_Abroad AS
SELECT o.ID FROM Orders o JOIN Wallets w ON w.USER_ID = o.PASSENGER_ID WHERE OTHER_MONEY(w.CURRENCY, CURRENCY_OF(o.GEOFENCE));

-- Orders of which the money has gone back to a card.
CREATE VIEW Card_Refunds AS
SELECT ORDER_ID FROM Movements
WHERE IN_WALLET = 'F' AND MTYPE IN ('Payment for Ride Refunded', 'Payment from eCommerce Refunded', 'Wallet Admin Credit');

-- Users who owe more than their credit limit. Until they have added funds they can open no store and move no order: what comes in
-- waits. They are told what their wallet shows, open fees included.
CREATE VIEW Debtors AS
SELECT USER_ID, -WALLET_BALANCE AS DEBT, CREDIT_LIMIT FROM Wallets w WHERE w.DEBT > CREDIT_LIMIT;

-- Approved charges that no top-up, ticket or store order has booked yet. FOR_NUMBER is the order number that books one; the charges
-- that proved a card to be its user's have none: their amount is enough.
CREATE VIEW Open_Charges AS
SELECT c.ORDER_NUMBER, g.USER_ID AS PAYER, c.CENTS, c.DESCRIPTION = 'eCommerce Payment' AS FOR_STORE,
       CASE c.DESCRIPTION WHEN 'Card Validation' THEN '' ELSE c.ORDER_NUMBER END AS FOR_NUMBER
FROM Gateway_Charges c JOIN Gateway_Customers g USING (CUSTOMER_TOKEN)
WHERE c.BOOKED = 'F' AND c.DESCRIPTION IN ('Wallet Recharge', 'Card Validation', 'eCommerce Payment');

-- Gift codes that can be redeemed. EXPIRES may be a day or a moment; both are compared in their own length.
CREATE VIEW Open_Gift_Cards AS
SELECT PIN, AMOUNT FROM Gift_Cards WHERE USED_BY = 0 AND AMOUNT > 0 AND EXPIRES >= substr(NOW(), 1, length(EXPIRES));

-- Nobody finds one by trying: after five wrong ones within an hour, a user waits until the first of them is an hour ago.
CREATE VIEW Gift_Code_Pauses AS
SELECT USER_ID, (strftime('%s', min(TRIED_AT)) + 3600 + 59 - strftime('%s', UTC())) / 60 AS MINUTES
FROM Gift_Code_Tries t
WHERE TRIED_AT > datetime(UTC(), '-1 hour')
  AND NOT EXISTS (SELECT 1 FROM Open_Gift_Cards WHERE PIN = t.PIN)
  AND NOT EXISTS (SELECT 1 FROM Gift_Cards WHERE PIN = t.PIN AND USED_BY = t.USER_ID)
GROUP BY USER_ID HAVING COUNT(*) >= 5;

-- What tickets a raffle or event has, and until when they are sold. The staff may end it before its draw.
CREATE VIEW Ticket_Sales AS
SELECT ID AS EVENT_ID, CAST('1' || substr('000000', 1, NBOLETOS) AS INTEGER) - 1 AS LAST_NUMBER,
       CASE WHEN FINALIZED = 'T' AND DRAW_AT > NOW() THEN ''
            ELSE datetime(DRAW_AT, 'utc', -TIEMPO_CIERRE_MINS || ' minutes', 'localtime') END AS ENDS_AT
FROM Raffles;

-- Who can have a plan of which kind: users, vehicles, and businesses that sell or only advertise.
CREATE VIEW Plan_Holders AS
SELECT 'user' AS KIND, ID, ID AS OWNER_ID, GEOFENCE_REG, '' AS BUSINESS_CODE, PLAN_ID, PLAN_NAME,
       IN_FORCE(PLAN_ON, PLAN_COVERAGE_EXPIRES_YYYY_MM_DD) AS IS_IN_FORCE, HAD_GRACE_PERIOD
FROM Users
UNION ALL
SELECT 'vehicle', ID, OWNER_ID, GEOFENCE_REG, '', PLAN_ID, PLAN_NAME, IN_FORCE(PLAN_ON, PLAN_COVERAGE_EXPIRES_YYYY_MM_DD),
       HAD_GRACE_PERIOD
FROM Vehicles
UNION ALL
SELECT CASE ONLY_ADVERTISEMENT WHEN 'T' THEN 'advertisement' ELSE 'business' END, ID, OWNER_ID, GEOFENCE_REG, BUSINESS_TYPE_CODE1,
       PLAN_ID, PLAN_NAME, IN_FORCE(PLAN_ON, PLAN_COVERAGE_EXPIRES_YYYY_MM_DD), HAD_GRACE_PERIOD
FROM Businesses;

-- The plan that a record's PLAN_NAME means where somebody has written nothing else: of several with this name the one that its own
-- zone has for its type.
CREATE VIEW Named_Plans AS
SELECT KIND, ID AS HOLDER,
       COALESCE((SELECT ID
                 FROM (SELECT ID, GEOFENCE, GEOFENCE NOT IN (h.GEOFENCE_REG, '') AS IS_ELSEWHERE,
                              BUSINESS_CODE NOT IN (h.BUSINESS_CODE, '') AS IS_FOR_OTHERS
                       FROM Plans WHERE KIND = h.KIND AND PLAIN(PLAN_NAME) = PLAIN(h.PLAN_NAME))
                 ORDER BY IS_ELSEWHERE, IS_FOR_OTHERS, GEOFENCE = '', ID LIMIT 1), 0) AS PLAN
FROM Plan_Holders h;

-- Always empty: a plan is taken by inserting it here, and rules.sql does the rest (Plan_Is_Taken). TERMS: paid, promotional
-- (free months) or unbilled.
CREATE VIEW New_Plans AS
SELECT '' AS KIND, 0 AS HOLDER, 0 AS OWNER, '' AS ORDER_NUMBER, '' AS GEOFENCE, 0 AS PLAN, '' AS PLAN_NAME, '' AS TERMS,
       0 AS AMOUNT, '' AS EXPIRES, '' AS RECEIPT
WHERE 0;

-- What owners keep, as they find it in their lists. STATUS: whether it gets jobs, or customers find it.
CREATE VIEW Own_Vehicles AS
SELECT ID, OWNER_ID, trim(MAKE || ' ' || MODEL || ' ' || LICENSEPLATE) AS CAR, PLAN_ID, PLAN_NAME,
       COALESCE(strftime('%d/%m/%Y', replace(PLAN_COVERAGE_EXPIRES_YYYY_MM_DD, '_', '-')), '') AS PLAN_EXPIRES,
       CASE WHEN APPROVED <> 'T' THEN 'Pending' WHEN EXISTS (SELECT 1 FROM Cars_Ready WHERE ID = v.ID) THEN 'Active'
            WHEN (SELECT STATUS FROM Users WHERE ID = v.DRIVER_ID) = 'F' THEN 'Account Disabled'
            ELSE 'It has no plan in force.' END AS STATUS
FROM Vehicles v WHERE SAVED = 'T';

-- PAID_ORDERS: those that a store has still to complete.
CREATE VIEW Own_Businesses AS
SELECT ID, OWNER_ID, ONLY_ADVERTISEMENT, BUSINESS_NAME, ADDRESS, CURRENT_STATE, BUSINESS_ITEM_GROUPS, PLAN_ID, PLAN_NAME,
       COALESCE(strftime('%d/%m/%Y', replace(PLAN_COVERAGE_EXPIRES_YYYY_MM_DD, '_', '-')), '') AS PLAN_EXPIRES,
       CASE WHEN APPROVED <> 'T' THEN 'Pending' WHEN (SELECT STATUS FROM Users WHERE ID = b.OWNER_ID) = 'F' THEN 'Account Disabled'
            WHEN EXISTS (SELECT 1 FROM Stores WHERE ID = b.ID) THEN 'Active'
            ELSE 'It has no plan in force.' END AS STATUS,
       (SELECT COUNT(*) FROM Orders
        WHERE BUSINESS_ID = b.ID AND KIND = 'STORE' AND PAID = 'T'
          AND ORDER_TYPE NOT IN ('eCommerce Sale', 'eCommerce Cancelled by Business')) AS PAID_ORDERS
FROM Businesses b WHERE SAVED = 'T';

-- Approved vehicles with a plan in force, whose driver's account isn't disabled. CURRENCY: in which he earns.
CREATE VIEW Cars_Ready AS
SELECT v.*, CAST(COALESCE(t.ID, 0) AS INTEGER) AS VEHICLE_TYPE_ID, p.COMMISSION_TYPE, p.APP_COMMISSION,
       (SELECT CURRENCY FROM Wallets WHERE USER_ID = v.DRIVER_ID) AS CURRENCY
FROM Vehicles v
JOIN Plans p ON p.ID = v.PLAN_ID
LEFT JOIN Vehicle_Types t ON t.ID = (SELECT COALESCE(min(IIF(instr(AREAS, '[' || v.GEOFENCE_REG || ']') > 0, ID, NULL)), min(ID))
                                     FROM Vehicle_Types WHERE VTYPE = v.CARTYPE1)  -- as its own zone has it, if it does
WHERE v.APPROVED = 'T'
  AND IN_FORCE(v.PLAN_ON, v.PLAN_COVERAGE_EXPIRES_YYYY_MM_DD)
  AND (SELECT STATUS FROM Users WHERE ID = v.DRIVER_ID) IS NOT 'F';

-- Those that can take a job right now. A phone that has said nothing for two minutes may be switched off. Only the parked
-- drivers of the demo world have none.
CREATE VIEW Cars_Free AS
SELECT * FROM Cars_Ready c
WHERE CURRENT_STATE = 'T' AND SUSPENDED = 'F' AND ONLY_FOR_BUSINESS = 'F' AND CURRENT_LAT <> '' AND CURRENT_LON <> ''
  AND (POSITION_AT > (SELECT datetime(UTC(), '-2 minutes')) OR (SELECT EMAIL FROM Users WHERE ID = c.DRIVER_ID) = '')
  AND NOT EXISTS (SELECT 1 FROM Orders WHERE VEHICLE_ID = c.ID AND ORDER_TYPE = 'Ride in Progress');

-- Those that hear of what a store asks its own delivery person for: he is online, and drives only for businesses. While his
-- app is in the background, a message brings him back to it.
CREATE VIEW Cars_For_Businesses AS
SELECT * FROM Cars_Ready WHERE CURRENT_STATE = 'T' AND ONLY_FOR_BUSINESS = 'T';

-- Requests that a driver can take: as long as somebody waits for them. A phone that has said nothing for a quarter of an hour
-- is off or forgotten, and nobody is to come for it, or to pay for him. A store waits as long as it is open. SILENCE: seconds since its
-- passenger's phone has said that he waits. CUSTOMER_ID: who has ordered what a store sends; he doesn't bring it to himself.
CREATE VIEW Open_Requests AS
SELECT *, strftime('%s', UTC()) - strftime('%s', WAITED_FOR_AT) AS SILENCE,
       CAST(COALESCE((SELECT PASSENGER_ID FROM Orders WHERE ID = o.ORDER_ID_FOR_BUSINESS AND KIND = 'STORE'), 0) AS INTEGER) AS CUSTOMER_ID
FROM Orders o
WHERE KIND = 'TRIP' AND ORDER_TYPE = 'Ride Pending' AND VEHICLE_ID = 0
  AND (WAITED_FOR_AT > datetime(UTC(), '-15 minutes')
       OR EXISTS (SELECT 1 FROM Orders s JOIN Businesses b ON b.ID = s.BUSINESS_ID
                  WHERE s.ID = o.ORDER_ID_FOR_BUSINESS AND b.CURRENT_STATE = 'T'));

-- Trips with their people and vehicle. FIRST_NAME and LAST_NAME are the passenger's. What brings a store order has its customer
-- too, with what he still owes the store in cash. UNDER_WAY: running, not ended. Only
-- then is the vehicle's position here: where it goes afterwards is for its next passengers. SECONDS_...: below 0 when the moment
-- has passed, '' without one; what cancelling costs depends on them, and on no phone's clock. SILENCE: as in Open_Requests.
-- HAS_COME: its driver has been at the pickup, though he may have left again.
CREATE VIEW Trips AS
SELECT o.ID, o.ORDER_TYPE, o.ORDER_NUMBER, o.TEMPORARY_TRANSACTION_CODE, o.GEOFENCE,
       strftime('%d/%m/%Y %H:%M', o.FECHO) AS FECHO,
       o.PASSENGER_ID, o.DRIVER_ID, o.VEHICLE_ID, o.BUSINESS_ID, o.OWN_DRIVER_ID, o.ORDER_ID_FOR_BUSINESS,
       o.PAID, o.PAYMENT_METHOD, o.CREDIT_CARD, o.AMOUNT_TOTAL_PAID, o.AMOUNT_FOR_PROVIDER, o.AMOUNT_FOR_PLATFORM,
       o.CREDIT_CARD_FEE, o.AMOUNT_PASSENGER_PLATFORM_USAGE_FEE, o.AMOUNT_PROVIDER_PLATFORM_USAGE_FEE,
       o.REQUEST_PRICE, o.REQUEST_CARD_FEE, o.AMOUNT_BONUS, o.PLAN_NAME,
       o.ADR1, o.LAT1, o.LON1, o.ZON1, o.CIT1, o.STA1, o.COU1,
       o.ADR2, o.LAT2, o.LON2, o.ZON2, o.CIT2, o.STA2, o.COU2, o.GEODATA, o.TOTAL_DISTANCE_TRIP,
       o.DELIVERY, o.DELIVERY_RESTAURANT, o.DELIVERY_PHOTO_ID, o.DELIVERY_DESCRIPTION, o.OTP, o.OTP2,
       o.TRIP_STARTED_BY_DRIVER, o.TRIP_STARTED_BY_PASSENGER, o.TRIP_ENDED_BY_DRIVER,
       COALESCE(strftime('%s', o.DRIVER_ARRIVES_AT) - strftime('%s', UTC()), '') AS SECONDS_TO_ARRIVAL,
       COALESCE(strftime('%s', o.DRIVER_WAITS_UNTIL) - strftime('%s', UTC()), '') AS SECONDS_TO_WAIT,
       CASE o.DRIVER_WAITS_UNTIL WHEN '' THEN '' ELSE
            strftime('%s', UTC()) - strftime('%s', o.DRIVER_WAITS_UNTIL)
            + 60 * (SELECT DRIVER_STANDARD_WAITING_TIME FROM Settings WHERE ID = SETTINGS_OF(o.GEOFENCE)) END AS SECONDS_WAITED,
       IIF(o.LAST_MOVE <> '', 'T', 'F') AS HAS_COME,
       COALESCE((SELECT SILENCE FROM Open_Requests WHERE ID = o.ID), '') AS SILENCE,
       COALESCE(p.FIRST_NAME, '') AS FIRST_NAME, COALESCE(p.LAST_NAME, '') AS LAST_NAME,
       COALESCE(p.FULL_NAME, '') AS PASSENGER_NAME, COALESCE(p.PHONE, '') AS PASSENGER_PHONE,
       COALESCE(d.FULL_NAME, '') AS DRIVER_NAME, COALESCE(d.PHONE, '') AS DRIVER_PHONE,
       COALESCE((SELECT FULL_NAME FROM Users WHERE ID = o.OWN_DRIVER_ID), '') AS OWN_DRIVER_NAME,
       COALESCE(b.BUSINESS_NAME, '') AS BUSINESS_NAME, CAST(COALESCE(c.ID, 0) AS INTEGER) AS CUSTOMER_ID,
       COALESCE(c.FULL_NAME, '') AS CUSTOMER_NAME, COALESCE(c.PHONE, '') AS CUSTOMER_PHONE,
       CASE WHEN s.PAYMENT_METHOD = 'Cash' AND s.PAID = 'F' THEN s.AMOUNT_TOTAL_PAID ELSE 0 END AS CUSTOMER_OWES,
       CASE o.VEHICLE_TYPE WHEN '' THEN COALESCE(v.CARTYPE1, '') ELSE o.VEHICLE_TYPE END AS VEHICLE_TYPE,
       CAST(COALESCE((SELECT COALESCE(min(IIF(instr(AREAS, '[' || o.GEOFENCE || ']') > 0, ID, NULL)), min(ID)) FROM Vehicle_Types
                      WHERE VTYPE = CASE o.VEHICLE_TYPE WHEN '' THEN v.CARTYPE1 ELSE o.VEHICLE_TYPE END), 0) AS INTEGER)
           AS VEHICLE_TYPE_ID,
       COALESCE(v.MAKE, '') AS MAKE, COALESCE(v.MODEL, '') AS MODEL, COALESCE(v.COLOR, '') AS COLOR,
       COALESCE(v.YEAR, '') AS YEAR, COALESCE(v.LICENSEPLATE, '') AS LICENSEPLATE,
       COALESCE(w.CURRENT_LAT, '') AS CURRENT_LAT, COALESCE(w.CURRENT_LON, '') AS CURRENT_LON,
       COALESCE(w.CURRENT_ANGLE, '') AS CURRENT_ANGLE,
       COALESCE(strftime('%s', UTC()) - strftime('%s', w.POSITION_AT), '') AS POSITION_AGE,
       COALESCE(trim(v.MAKE || ' ' || v.MODEL || ' ' || v.COLOR || ' ' || v.LICENSEPLATE), '') AS VEHICLE_DESC,
       CASE WHEN o.ORDER_TYPE = 'Ride in Progress' AND o.TRIP_ENDED_BY_DRIVER = 'F'
            THEN 'T' ELSE 'F' END AS UNDER_WAY
FROM Orders o
LEFT JOIN Users p ON p.ID = o.PASSENGER_ID
LEFT JOIN Users d ON d.ID = o.DRIVER_ID
LEFT JOIN Vehicles v ON v.ID = o.VEHICLE_ID
LEFT JOIN Vehicles w ON w.ID = o.VEHICLE_ID AND o.ORDER_TYPE = 'Ride in Progress' AND o.TRIP_ENDED_BY_DRIVER = 'F'
LEFT JOIN Orders s ON s.ID = o.ORDER_ID_FOR_BUSINESS AND s.KIND = 'STORE'
LEFT JOIN Users c ON c.ID = s.PASSENGER_ID
LEFT JOIN Businesses b ON b.ID = s.BUSINESS_ID
WHERE o.KIND = 'TRIP';

-- What somebody is needed for: rides and orders in either seat, and an alert that others follow. What has been left open for a month holds
-- only who can end it himself: a store with its share to earn, and a driver.
CREATE VIEW In_Hand AS
SELECT PASSENGER_ID AS USER_ID, 'trip' AS WHAT FROM Orders
WHERE KIND = 'TRIP' AND ORDER_TYPE IN ('Ride Pending', 'Ride in Progress')
  AND (TRIP_STARTED_BY_DRIVER = 'F' OR FECHO > datetime(NOW(), '-30 days'))
UNION ALL
SELECT DRIVER_ID, 'trip' FROM Orders WHERE KIND = 'TRIP' AND ORDER_TYPE = 'Ride in Progress'
UNION ALL
SELECT PASSENGER_ID, 'order' FROM Orders
WHERE KIND = 'STORE' AND ORDER_TYPE NOT IN ('eCommerce Sale', 'eCommerce Cancelled by Business')
  AND FECHO > datetime(NOW(), '-30 days')
UNION ALL
SELECT DRIVER_ID, 'order' FROM Orders
WHERE KIND = 'STORE' AND ORDER_TYPE NOT IN ('eCommerce Sale', 'eCommerce Cancelled by Business')
  AND (PAID = 'T' OR FECHO > datetime(NOW(), '-30 days'))
UNION ALL
SELECT ID, 'alert' FROM Users WHERE PANIC_ACTIVE = 'T';

-- What friends see, and which of them. POSITION_AGE: seconds since they were there. All that shows them a ride or an alert reads it here.

-- A ride is seen by whom one of its people has let follow it (FRIEND_ID is a user's id, or a code for somebody without the
-- app): while it is under way with the car's position, later as a past ride. No more of it than a friend needs.
CREATE VIEW Shared_Rides AS
SELECT s.SHARE_ID AS FRIEND_ID, s.SHARER_ID, COALESCE(u.FULL_NAME, '') AS FULL_NAME, t.ID, t.FECHO, t.VEHICLE_ID, t.CREDIT_CARD,
       t.ADR1, t.ADR2, t.DELIVERY, t.DELIVERY_RESTAURANT, t.VEHICLE_TYPE, t.VEHICLE_DESC, t.DRIVER_NAME,
       t.CURRENT_LAT, t.CURRENT_LON, t.CURRENT_ANGLE, t.POSITION_AGE, t.UNDER_WAY
FROM Trip_Shares s
JOIN Trips t ON t.ID = s.TRIP_ID
LEFT JOIN Users u ON u.ID = s.SHARER_ID;

-- A person in danger is seen by the users whose phone is among that person's emergency contacts, until the alert ends. Somebody
-- else may hold the phone meanwhile: the contacts that he removes still see it, and those that he adds don't get the code that
-- ends it. The person's own number follows nothing: he could make an account with it.
CREATE VIEW Alerts AS
SELECT f.ID AS FRIEND_ID, u.ID, u.FULL_NAME, u.PHONE, u.PANIC_BUTTON_DATE_TIME,
       CASE WHEN EXISTS (SELECT 1 FROM Alert_Contacts WHERE USER_ID = u.ID AND PHONE = PHONE_KEY(f.PHONE))
            THEN u.PANIC_BUTTON_SECURITY_CODE ELSE '' END AS PANIC_BUTTON_SECURITY_CODE,
       u.PANIC_BUTTON_DEVICE_INFO, u.CURRENT_LAT, u.CURRENT_LON, u.POSITION_METRES,
       strftime('%s', UTC()) - strftime('%s', u.POSITION_AT) AS POSITION_AGE
FROM Users u
JOIN Users f ON PHONE_KEY(f.PHONE) NOT IN ('', PHONE_KEY(u.PHONE))
            AND (EXISTS (SELECT 1 FROM Alert_Contacts WHERE USER_ID = u.ID AND PHONE = PHONE_KEY(f.PHONE))
                 OR EXISTS (SELECT 1 FROM Contacts c
                            WHERE c.USER_ID = u.ID AND c.MODE = 'emergency'
                              AND PHONE_KEY(c.PHONE_NUMBER) = PHONE_KEY(f.PHONE)))
WHERE u.PANIC_ACTIVE = 'T';

-- Nobody ends an alert by trying codes: after five wrong ones within a quarter of an hour, none is looked at until the first of
-- them is as long ago. Somebody who is safe and has mistyped her own code waits no longer than that.
CREATE VIEW Sos_Code_Pauses AS
SELECT USER_ID, (strftime('%s', min(TRIED_AT)) + 900 + 59 - strftime('%s', UTC())) / 60 AS MINUTES
FROM Sos_Code_Tries
WHERE TRIED_AT > datetime(UTC(), '-15 minutes')
GROUP BY USER_ID HAVING COUNT(*) >= 5;

-- Always empty: an SOS code that is typed to end an alert is inserted here, and rules.sql does the rest (Code_Ends_Alert). ALERT:
-- the one of Raised_Alerts that the phone knows.
CREATE VIEW Typed_Sos_Codes AS SELECT 0 AS OWNER, '' AS ALERT, '' AS CODE, '' AS TYPED_AT WHERE 0;

-- The two people in the chat of a running trip. A vehicle and a passenger have one chat, whoever drives: what was said on an
-- earlier trip is not for the present driver.
CREATE VIEW Chats AS
SELECT ID AS TRIP_ID, 'Vehicle_Id_' || VEHICLE_ID || '_Passenger_Id_' || PASSENGER_ID AS CHAT_ID,
       'User' || PASSENGER_ID AS PASSENGER, 'User' || DRIVER_ID AS DRIVER
FROM Orders WHERE KIND = 'TRIP' AND ORDER_TYPE = 'Ride in Progress';

-- Store orders as the lists show them. What its customer picks up goes nowhere: his address is his own.
CREATE VIEW Store_Orders AS
SELECT o.ID, o.ORDER_TYPE, o.ORDER_NUMBER, strftime('%d/%m/%Y %H:%M', o.FECHO) AS FECHO, o.RECEIPT_BASE_VERSION,
       o.BUSINESS_ID, b.BUSINESS_NAME, o.DRIVER_ID AS OWNER_ID,
       o.PASSENGER_ID, COALESCE(u.PHONE, '') AS PASSENGER_PHONE,
       o.PAYMENT_METHOD, o.PAYMENT_METHOD || o.PAID AS PAIDSTATUS,
       printf('$%.2f', o.AMOUNT_TOTAL_PAID) AS AMOUNT_TOTAL_PAID,
       o.ADR1, CASE o.DELIVERY_TYPE WHEN 1 THEN '' ELSE o.ADR2 END AS ADR2, o.OTP, o.OTP2, o.DELIVERY_TYPE, o.LAST_MOVE
FROM Orders o
JOIN Businesses b ON b.ID = o.BUSINESS_ID
LEFT JOIN Users u ON u.ID = o.PASSENGER_ID
WHERE o.KIND = 'STORE';

-- Any order, whatever its kind, as the details screen shows it. A transfer's recipient is DRIVER_NAME and EMAIL.
CREATE VIEW Details AS
SELECT o.ID, o.ID AS OID, o.KIND, o.ORDER_TYPE, o.ORDER_NUMBER, strftime('%d/%m/%Y %H:%M', o.FECHO) AS FECHO,
       o.PASSENGER_ID, o.DRIVER_ID, o.PAYMENT_METHOD, o.RECEIPT_TEXT_VERSION, o.RECEIPT_BASE_VERSION,
       o.WALLET_DESCRIPTION, o.OTP, o.OTP2,
       COALESCE(b.BUSINESS_NAME, '') AS BNAME, COALESCE(t.BUSINESS_TYPE, '') AS BUSINESS_TYPE,
       COALESCE(c.BUSINESS_CATEGORY, '') AS BUSINESS_CATEGORY,
       o.ADR1, o.CIT1, o.STA1, o.ADR2, o.CIT2, o.STA2, o.TOTAL_DISTANCE_TRIP,
       COALESCE(d.FULL_NAME, '') AS DRIVER_NAME, COALESCE(d.EMAIL, '') AS EMAIL,
       COALESCE(trim(v.MAKE || ' ' || v.MODEL), '') AS VEHICLE, COALESCE(v.LICENSEPLATE, '') AS PLATE,
       COALESCE(v.COLOR, '') AS COLOR,
       o.AMOUNT_TOTAL_PAID, o.AMOUNT_FOR_PROVIDER, o.AMOUNT_FOR_PLATFORM, o.CREDIT_CARD_FEE,
       o.AMOUNT_PASSENGER_PLATFORM_USAGE_FEE, o.AMOUNT_PROVIDER_PLATFORM_USAGE_FEE
FROM Orders o
LEFT JOIN Users d ON d.ID = o.DRIVER_ID
LEFT JOIN Vehicles v ON v.ID = o.VEHICLE_ID
LEFT JOIN Businesses b ON b.ID = o.BUSINESS_ID
LEFT JOIN Business_Types t ON t.BUSINESS_CODE = b.BUSINESS_TYPE_CODE1
LEFT JOIN Business_Categories c ON c.BUSINESS_CATEGORY_CODE = b.BUSINESS_CATEGORY_CODE1;

-- Approved businesses with a plan in force, whose owner's account isn't disabled, as customers find them. CURRENT_STATE: whether one
-- takes orders. Lists of thousands don't look at the owners of those that do: a disabled account has none
-- (Disabled_Account_Takes_No_Work).
CREATE VIEW Stores AS
SELECT b.ID, b.ID AS BID, b.OWNER_ID, b.ONLY_ADVERTISEMENT, b.BUSINESS_NAME, b.PHONE, b.LATITUDE, b.LONGITUDE,
       b.BUSINESS_TYPE_CODE1, b.BUSINESS_CATEGORY_CODE1 AS BCODE, b.PICKUP, b.DELIVERY, b.DELIVERY_BY_OWN_BUSINESS, b.PLAN_NAME,
       b.CURRENT_STATE,
       trim(COALESCE(t.BUSINESS_TYPE, '') || ' · ' || COALESCE(c.BUSINESS_CATEGORY, ''), ' ·') AS DESCRIPTION,
       p.COMMISSION_TYPE, p.APP_COMMISSION,
       b.LATITUDE || '|' || b.LONGITUDE || '|' || replace(b.ADDRESS, '|', ' ') || '|' || b.COUNTRY_CODE || '|'
           || replace(b.CITY, '|', ' ') || '|' || replace(b.ZONE, '|', ' ') || '|' || replace(b.STATE, '|', ' ') AS PLACE
FROM Businesses b
JOIN Plans p ON p.ID = b.PLAN_ID
LEFT JOIN Business_Types t ON t.BUSINESS_CODE = b.BUSINESS_TYPE_CODE1
LEFT JOIN Business_Categories c ON c.BUSINESS_CATEGORY_CODE = b.BUSINESS_CATEGORY_CODE1
WHERE b.APPROVED = 'T'
  AND IN_FORCE(b.PLAN_ON, b.PLAN_COVERAGE_EXPIRES_YYYY_MM_DD)
  AND (b.CURRENT_STATE = 'T' OR (SELECT STATUS FROM Users WHERE ID = b.OWNER_ID) IS NOT 'F');

-- Vehicles whose plan makes their owner a fleet manager, with their drivers.
CREATE VIEW Fleet AS
SELECT v.*, trim(v.MAKE || ' ' || v.MODEL || ' ' || v.LICENSEPLATE) AS CAR,
       CASE v.CURRENT_STATE WHEN 'T' THEN 'Online' ELSE 'Offline' END AS FLEET_STATUS,
       strftime('%s', UTC()) - strftime('%s', v.POSITION_AT) AS POSITION_AGE,
       COALESCE(d.FULL_NAME, '') AS FULLNAME, COALESCE(w.WALLET_BALANCE, 0) AS WALLET_BALANCE
FROM Vehicles v
JOIN Plans p ON p.ID = v.PLAN_ID
LEFT JOIN Users d ON d.ID = v.DRIVER_ID
LEFT JOIN Wallets w ON w.USER_ID = v.DRIVER_ID
WHERE v.SAVED = 'T' AND p.FLEET = 'T';

-- The plans in force that give a user the SOS service: the own one, those of vehicles owned or driven, and those of
-- businesses owned.
CREATE VIEW Panic_Cover AS
WITH taken (USER_ID, KIND, PLAN_ID, PLAN_NAME, PLAN_ON, PLAN_COVERAGE_EXPIRES_YYYY_MM_DD) AS NOT MATERIALIZED (
    SELECT ID, 'user', PLAN_ID, PLAN_NAME, PLAN_ON, PLAN_COVERAGE_EXPIRES_YYYY_MM_DD FROM Users
    UNION ALL
    SELECT OWNER_ID, 'vehicle', PLAN_ID, PLAN_NAME, PLAN_ON, PLAN_COVERAGE_EXPIRES_YYYY_MM_DD FROM Vehicles
    UNION ALL
    SELECT DRIVER_ID, 'vehicle', PLAN_ID, PLAN_NAME, PLAN_ON, PLAN_COVERAGE_EXPIRES_YYYY_MM_DD FROM Vehicles
    WHERE DRIVER_ID <> OWNER_ID
    UNION ALL
    SELECT OWNER_ID, 'business', PLAN_ID, PLAN_NAME, PLAN_ON, PLAN_COVERAGE_EXPIRES_YYYY_MM_DD FROM Businesses)
SELECT t.USER_ID, t.KIND, t.PLAN_NAME, t.PLAN_COVERAGE_EXPIRES_YYYY_MM_DD
FROM taken t JOIN Plans p ON p.ID = t.PLAN_ID
WHERE p.PANIC = 'T'
  AND IN_FORCE(t.PLAN_ON, t.PLAN_COVERAGE_EXPIRES_YYYY_MM_DD);

-- The own plans of users that are paid or promotional and have not run out.
CREATE VIEW User_Plans_In_Force AS
SELECT ID AS USER_ID, PLAN_ID, PLAN_NAME FROM Users
WHERE PLAN_NAME <> '' AND IN_FORCE(PLAN_ON, PLAN_COVERAGE_EXPIRES_YYYY_MM_DD);

-- The two goals of the referral programme in their current periods: new users who came with the user's code, and trips offered as
-- a driver. 15 days are a half of the month, 7 days of trips a week from Monday on, all others the month.
CREATE VIEW Goals AS
WITH rules (USER_ID, GOAL, REQUIRED, PRIZE, DAYS) AS NOT MATERIALIZED (
    SELECT u.ID, 'referrals', REFERRALS_DRIVER_AMOUNT_REQUIRED, REFERRALS_DRIVER_PRIZE_AMOUNT, REFERRALS_DRIVER_PERIOD_OF_TIME
    FROM Users u JOIN Settings s ON s.ID = SETTINGS_OF(u.GEOFENCE_REG) WHERE APP_REFERRAL_SYSTEM = 'T'
    UNION ALL
    SELECT u.ID, 'trips', TRIPS_DRIVER_AMOUNT_REQUIRED, TRIPS_DRIVER_PRIZE_AMOUNT, TRIPS_DRIVER_PERIOD_OF_TIME
    FROM Users u JOIN Settings s ON s.ID = SETTINGS_OF(u.GEOFENCE_REG) WHERE APP_REFERRAL_SYSTEM = 'T'),
periods AS NOT MATERIALIZED (
    SELECT USER_ID, GOAL, REQUIRED, PRIZE,
           CASE WHEN GOAL = 'trips' AND DAYS = 7 THEN date(NOW(), 'weekday 0', '-6 days')
                WHEN DAYS = 15 AND strftime('%d', NOW()) > '15' THEN strftime('%Y-%m-16', NOW())
                ELSE date(NOW(), 'start of month') END AS FIRST_DAY,
           CASE WHEN GOAL = 'trips' AND DAYS = 7 THEN date(NOW(), 'weekday 0')
                WHEN DAYS = 15 AND strftime('%d', NOW()) <= '15' THEN strftime('%Y-%m-15', NOW())
                ELSE date(NOW(), 'start of month', '+1 month', '-1 day') END AS LAST_DAY
    FROM rules)
SELECT p.*, CASE GOAL
    WHEN 'trips' THEN (SELECT COUNT(*) FROM Orders
                       WHERE DRIVER_ID = p.USER_ID AND KIND = 'TRIP' AND TRIP_ENDED_BY_DRIVER = 'T'
                         AND FECHO_ENDED_BY_DRIVER >= p.FIRST_DAY)
    ELSE (SELECT COUNT(*) FROM Users WHERE REFERRED_BY = p.USER_ID AND REGISTERED_AT >= p.FIRST_DAY) END AS REACHED
FROM periods p;

-- Prizes of reached goals that nobody has been given yet: one in a period, also where the staff changes how long that is. One is
-- given by inserting it here, and rules.sql does the rest (Prize_Is_Given).
CREATE VIEW Due_Prizes AS
SELECT USER_ID, GOAL, 'PRIZE-' || GOAL || '-' || FIRST_DAY AS ORDER_NUMBER, PRIZE
FROM Goals g
WHERE REQUIRED > 0
  AND NOT EXISTS (SELECT 1 FROM Orders
                  WHERE PASSENGER_ID = g.USER_ID AND KIND = 'WALLET' AND ORDER_TYPE = 'Wallet Admin Credit'
                    AND ORDER_NUMBER LIKE 'PRIZE-' || g.GOAL || '-%' AND FECHO >= g.FIRST_DAY)
  AND REACHED >= REQUIRED;

-- The raffles whose tickets a reached goal wins, as long as there are any.
CREATE VIEW Goal_Raffles AS
SELECT ID, TITLE, GEOFENCE, REFERRAL_TICKETS, DRAW_AT, LAST_NUMBER
FROM Raffles r JOIN Ticket_Sales s ON s.EVENT_ID = r.ID
WHERE EVENT_TYPE = 0 AND REFERRAL_TICKETS > 0 AND FINALIZED = 'F' AND DRAW_AT > NOW()
  AND SOLD <= LAST_NUMBER;

-- The next one for each user.
CREATE VIEW Next_Raffles AS
SELECT u.ID AS USER_ID, r.ID AS RAFFLE, r.REFERRAL_TICKETS AS TICKETS
FROM Users u
JOIN Goal_Raffles r ON r.ID = (SELECT ID FROM Goal_Raffles WHERE GEOFENCE IN ('', u.GEOFENCE_REG) ORDER BY DRAW_AT, ID LIMIT 1);

-- Their free numbers, from any one on.
CREATE VIEW Goal_Tickets AS
WITH RECURSIVE numbers (RAFFLE, NUMBER, LAST_NUMBER, MORE) AS (
    SELECT ID, abs(random() % (LAST_NUMBER + 1)), LAST_NUMBER, LAST_NUMBER FROM Goal_Raffles
    UNION ALL
    SELECT RAFFLE, (NUMBER + 1) % (LAST_NUMBER + 1), LAST_NUMBER, MORE - 1 FROM numbers WHERE MORE > 0)
SELECT RAFFLE, NUMBER FROM numbers
WHERE NOT EXISTS (SELECT 1 FROM Tickets WHERE EVENT_ID = RAFFLE AND BOLETO_BASE_10 = NUMBER);

-- own_stores: the user's stores, and whether customers find them
SELECT ID, BUSINESS_NAME, ADDRESS, CURRENT_STATE, STATUS FROM Own_Businesses WHERE OWNER_ID='@@UserID@@' AND ONLY_ADVERTISEMENT='F' ORDER BY ID;

-- open_store: it takes orders, unless its owner owes the platform too much; a DEBT above 0 tells that, and its status whether
-- customers find it
UPDATE Businesses SET CURRENT_STATE='T'
WHERE ID='@@Bid@@' AND OWNER_ID='@@UserID@@' AND NOT EXISTS (SELECT 1 FROM Debtors WHERE USER_ID='@@UserID@@');
SELECT COALESCE((SELECT DEBT FROM Debtors WHERE USER_ID='@@UserID@@'),0) AS DEBT, STATUS
FROM Own_Businesses WHERE ID='@@Bid@@' AND OWNER_ID='@@UserID@@';

-- close_store: it takes no more orders
UPDATE Businesses SET CURRENT_STATE='F' WHERE ID='@@Bid@@' AND OWNER_ID='@@UserID@@';
SELECT ID FROM Businesses WHERE ID='@@Bid@@' AND OWNER_ID='@@UserID@@';

-- own_stores: the user's stores, and whether customers find them
SELECT ID, BUSINESS_NAME, ADDRESS, CURRENT_STATE, STATUS
FROM Own_Businesses WHERE OWNER_ID='@@UserID@@' AND ONLY_ADVERTISEMENT='F' ORDER BY ID;

-- open_store: it takes orders, unless its owner owes the platform money; his debt tells which, and its status whether
-- customers find it
UPDATE Businesses SET CURRENT_STATE='T'
WHERE ID='@@Bid@@' AND OWNER_ID='@@UserID@@'
  AND OWNER_ID IN (SELECT USER_ID FROM Wallets WHERE USER_ID='@@UserID@@' AND DEBT=0);
SELECT DEBT, STATUS
FROM Wallets JOIN Own_Businesses b ON b.OWNER_ID=USER_ID WHERE USER_ID='@@UserID@@' AND b.ID='@@Bid@@';

-- close_store: it takes no more orders
UPDATE Businesses SET CURRENT_STATE='F' WHERE ID='@@Bid@@' AND OWNER_ID='@@UserID@@';
SELECT ID FROM Businesses WHERE ID='@@Bid@@' AND OWNER_ID='@@UserID@@';

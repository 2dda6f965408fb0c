-- own_stores: the user's stores, and whether customers find them: approved, and with a plan in force
SELECT b.ID, b.BUSINESS_NAME, b.ADDRESS, b.CURRENT_STATE, b.APPROVED,
       CASE WHEN EXISTS (SELECT 1 FROM Stores WHERE ID=b.ID) THEN 'T' ELSE 'F' END AS IS_FOUND
FROM Businesses b
WHERE b.OWNER_ID='@@UserID@@' AND b.ONLY_ADVERTISEMENT='F' AND b.SAVED='T'
ORDER BY b.ID;

-- open_store: it takes orders, unless its owner owes the platform money; his balance tells which
UPDATE Businesses SET CURRENT_STATE='T'
WHERE ID='@@Bid@@' AND OWNER_ID='@@UserID@@'
  AND OWNER_ID IN (SELECT USER_ID FROM Wallets WHERE USER_ID='@@UserID@@' AND WALLET_BALANCE>=0);
SELECT WALLET_BALANCE FROM Wallets WHERE USER_ID='@@UserID@@';

-- close_store: it takes no more orders
UPDATE Businesses SET CURRENT_STATE='F' WHERE ID='@@Bid@@' AND OWNER_ID='@@UserID@@';
SELECT ID FROM Businesses WHERE ID='@@Bid@@' AND OWNER_ID='@@UserID@@';

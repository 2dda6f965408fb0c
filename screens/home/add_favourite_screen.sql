-- item_to_like: an item as its business wrote it, who sells it, and which of the two the user likes
SELECT TITLE, DESCRIPTION, BUSINESS_ID,
       CASE WHEN EXISTS (SELECT 1 FROM Favourites WHERE USER_ID='@@uid@@' AND ITEM_ID=I.ID) THEN 'T' ELSE 'F' END AS LIKED,
       CASE WHEN EXISTS (SELECT 1 FROM Favourites WHERE USER_ID='@@uid@@' AND BUSINESS_ID=I.BUSINESS_ID)
            THEN 'T' ELSE 'F' END AS BUSINESS_LIKED
FROM Store_Items I WHERE ID='@@Sid@@' AND SAVED='T';

-- add_favourite: the user likes an item (bid 0) or a business (sid 0) from now on; a row when he does
INSERT INTO Favourites (USER_ID, ITEM_ID, BUSINESS_ID)
SELECT ID, '@@sid@@', '@@bid@@' FROM Users WHERE ID='@@uid@@'
ON CONFLICT DO NOTHING;
SELECT USER_ID FROM Favourites WHERE USER_ID='@@uid@@' AND ITEM_ID='@@sid@@' AND BUSINESS_ID='@@bid@@';

-- remove_favourite: he likes it no more; a row when that is so
DELETE FROM Favourites WHERE USER_ID='@@uid@@' AND ITEM_ID='@@sid@@' AND BUSINESS_ID='@@bid@@';
SELECT ID FROM Users WHERE ID='@@uid@@';

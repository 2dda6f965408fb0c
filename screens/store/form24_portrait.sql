-- item_to_like: an item as its business wrote it, and who sells it
SELECT TITLE, DESCRIPTION, BUSINESS_ID FROM Store_Items WHERE ID='@@Sid@@' AND SAVED='T';

-- add_favourite: the user likes an item (bid 0) or a business (sid 0) from now on; a row when he does
INSERT INTO Favourites (USER_ID, ITEM_ID, BUSINESS_ID)
SELECT ID, '@@sid@@', '@@bid@@' FROM Users WHERE ID='@@uid@@'
ON CONFLICT DO NOTHING;
SELECT USER_ID FROM Favourites WHERE USER_ID='@@uid@@' AND ITEM_ID='@@sid@@' AND BUSINESS_ID='@@bid@@';

-- remove_favourite: he likes it no more; a row when that is so
DELETE FROM Favourites WHERE USER_ID='@@uid@@' AND ITEM_ID='@@sid@@' AND BUSINESS_ID='@@bid@@';
SELECT ID FROM Users WHERE ID='@@uid@@';

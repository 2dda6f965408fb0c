-- How phones of former versions add a card, which may still be due on them.

-- add_card_once: puts a card at the end of the user's list, unless it is there
INSERT INTO Cards (USER_ID, POSITION, CARD)
SELECT '@@uid@@',(SELECT COALESCE(MAX(POSITION),0)+1 FROM Cards WHERE USER_ID='@@uid@@'),'@@new_card@@'
WHERE NOT EXISTS (SELECT 1 FROM Cards WHERE USER_ID='@@uid@@' AND CARD='@@new_card@@');

-- charged_card: what the gateway calls a card that it has charged for its test; no row when it hasn't
SELECT c.CARD_TOKEN FROM Gateway_Cards c JOIN Gateway_Customers g USING (CUSTOMER_TOKEN)
WHERE g.USER_ID='@@uid@@' AND c.LAST4='@@last4@@' AND c.TEST_AMOUNT='@@amount@@' AND c.REMOVED='F'
ORDER BY c.rowid DESC LIMIT 1;

-- add_card: puts a card at the end of the user's list, once for its request; answers the list, which another phone of his may have changed since
INSERT INTO Cards (USER_ID, POSITION, CARD, RID)
VALUES ('@@uid@@', (SELECT COALESCE(MAX(POSITION),0)+1 FROM Cards WHERE USER_ID='@@uid@@'), '@@new_card@@', '@@rid@@')
ON CONFLICT DO NOTHING;
SELECT COALESCE((SELECT group_concat(CARD,'|')
                 FROM (SELECT CARD FROM Cards WHERE USER_ID='@@uid@@' ORDER BY POSITION, ID)),'') AS CCS;

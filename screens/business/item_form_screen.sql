-- item: of a store, as its owner edits it
SELECT I.TITLE, I.BUSINESS_ITEM_GROUP, I.STATUS, I.POSITION, I.PRICE_WITHOUT_TAX, I.DESCRIPTION, I.OPTIONS_FORMULATION
FROM Store_Items I JOIN Businesses B ON B.ID=I.BUSINESS_ID
WHERE I.ID='@@id@@' AND B.OWNER_ID='@@UID@@';

-- save_item: changes what was edited; a row when the item is there
UPDATE Store_Items
SET TITLE=EDITED(TITLE,'@@TITLE@@'), BUSINESS_ITEM_GROUP=EDITED(BUSINESS_ITEM_GROUP,'@@BUSINESS_ITEM_GROUP@@'),
    STATUS=EDITED(STATUS,'@@STATUS@@'), POSITION=EDITED(POSITION,'@@POSITION@@'),
    PRICE_WITHOUT_TAX=EDITED(PRICE_WITHOUT_TAX,'@@PRICE_WITHOUT_TAX@@'), DESCRIPTION=EDITED(DESCRIPTION,'@@DESCRIPTION@@'),
    OPTIONS_FORMULATION=EDITED(OPTIONS_FORMULATION,'@@OPTIONS_FORMULATION@@'), SAVED='T'
WHERE ID='@@id@@' AND BUSINESS_ID IN (SELECT ID FROM Businesses WHERE OWNER_ID='@@UID@@');
SELECT I.TITLE FROM Store_Items I JOIN Businesses B ON B.ID=I.BUSINESS_ID WHERE I.ID='@@id@@' AND B.OWNER_ID='@@UID@@';

-- discard_item: deletes a new item that was given up, also if a lost answer has hidden that it was saved; and what its owner
-- has left unsaved for a day
DELETE FROM Store_Items
WHERE BUSINESS_ID IN (SELECT ID FROM Businesses WHERE OWNER_ID='@@UID@@')
  AND (ID='@@id@@' OR (SAVED='F' AND REGISTERED_AT<datetime(NOW(),'-1 day')));

-- item_groups: the groups "[A][B]" of a store, one a row, as they stand there
SELECT substr(REST,1,instr(REST||']',']')-1) AS BUSINESS_GROUP
FROM (WITH RECURSIVE Groups (PLACE, REST) AS (
        SELECT 0, '@@_parameter_Business_Groups_Query@@'
        UNION ALL
        SELECT PLACE+1, substr(REST,instr(REST,'[')+1) FROM Groups WHERE instr(REST,'[')>0)
      SELECT PLACE, REST FROM Groups)
WHERE PLACE>0 ORDER BY PLACE;

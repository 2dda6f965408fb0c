-- portal_types: the types of business that can be found near a point
SELECT BUSINESS_CODE, BUSINESS_TYPE FROM Business_Types T
WHERE EXISTS (SELECT 1 FROM Stores WHERE BUSINESS_TYPE_CODE1=T.BUSINESS_CODE
                                     AND METERS(LATITUDE,LONGITUDE,'@@lat@@','@@lon@@')<=CAST('@@radius@@' AS INTEGER))
ORDER BY POSITION, BUSINESS_CODE;

-- portal_categories: the categories of one type that can be found near a point
SELECT BUSINESS_CATEGORY_CODE, BUSINESS_CATEGORY FROM Business_Categories C
WHERE BUSINESS_CODE='@@type@@'
  AND EXISTS (SELECT 1 FROM Stores WHERE lower(BCODE)=lower(C.BUSINESS_CATEGORY_CODE)
                                     AND METERS(LATITUDE,LONGITUDE,'@@lat@@','@@lon@@')<=CAST('@@radius@@' AS INTEGER))
ORDER BY POSITION, BUSINESS_CATEGORY_CODE;

-- portal_businesses: the businesses near a point, nearest first; of every type or category when none is named
WITH Near AS MATERIALIZED (
    SELECT ID, METERS(LATITUDE,LONGITUDE,'@@lat@@','@@lon@@') AS MTS FROM Stores
    WHERE ('@@type@@'='' OR BUSINESS_TYPE_CODE1='@@type@@') AND ('@@category@@'='' OR lower(BCODE)=lower('@@category@@'))
      AND MTS<=CAST('@@radius@@' AS INTEGER)
    ORDER BY MTS, ID LIMIT 100)
SELECT S.ID, S.BUSINESS_NAME, S.DESCRIPTION, lower(S.BCODE) AS BCODE, S.ONLY_ADVERTISEMENT, S.CURRENT_STATE, S.PHONE, S.PLACE, Near.MTS
FROM Near CROSS JOIN Stores S ON S.ID=Near.ID ORDER BY Near.MTS, S.ID;

-- portal_business: one business, as in the list
SELECT S.ID, S.BUSINESS_NAME, S.DESCRIPTION, lower(S.BCODE) AS BCODE, S.ONLY_ADVERTISEMENT, S.CURRENT_STATE, S.PHONE, S.PLACE,
       METERS(S.LATITUDE,S.LONGITUDE,'@@lat@@','@@lon@@') AS MTS
FROM Stores S WHERE S.ID='@@business@@';

-- portal_items: what a business offers, in the order of its groups, and what of it the user likes
SELECT I.ID, I.TITLE, I.DESCRIPTION, I.BUSINESS_ITEM_GROUP, I.PRICE_WITHOUT_TAX, I.OPTIONS_FORMULATION,
       CASE WHEN EXISTS (SELECT 1 FROM Favourites F WHERE F.USER_ID='@@UID@@' AND F.ITEM_ID=I.ID) THEN 'T' ELSE 'F' END AS LIKED
FROM Store_Items I JOIN Businesses B ON B.ID=I.BUSINESS_ID
WHERE I.BUSINESS_ID='@@business@@' AND I.STATUS='T' AND I.SAVED='T'
ORDER BY instr(B.BUSINESS_ITEM_GROUPS,'['||I.BUSINESS_ITEM_GROUP||']'), I.BUSINESS_ITEM_GROUP,
         CAST(I.POSITION AS INTEGER), I.ID;

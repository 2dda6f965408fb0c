-- most_wanted: what is searched most, each phrase once whatever its accents
SELECT MIN(SEARCH_PHRASE) AS SEARCH_PHRASE, COUNT(*) AS N
FROM Search_Log GROUP BY FOLD(SEARCH_PHRASE) ORDER BY N DESC, SEARCH_PHRASE LIMIT 8;

-- log_search: keeps what somebody has searched, once for each row key
INSERT INTO Search_Log (RID, SEARCH_PHRASE) VALUES ('@@rowid@@', '@@search@@') ON CONFLICT DO NOTHING;

-- search_items: items near a point that hold every word in their title, description or group, nearest first
SELECT ID, BID, TITLE, PRICE_WITHOUT_TAX, BUSINESS_NAME, BCODE, MTS
FROM (SELECT I.ID, S.BID, I.TITLE, I.PRICE_WITHOUT_TAX, S.BUSINESS_NAME, lower(S.BCODE) AS BCODE,
             METERS(S.LATITUDE,S.LONGITUDE,'@@gLat@@','@@gLon@@') AS MTS,
             FOLD(I.TITLE||' '||I.DESCRIPTION||' '||I.BUSINESS_ITEM_GROUP) AS WORDS
      FROM Stores S JOIN Store_Items I ON I.BUSINESS_ID=S.ID
      WHERE I.STATUS='T' AND I.SAVED='T')
WHERE MTS<=CAST('@@BSRM@@' AS INTEGER) AND instr(WORDS,FOLD('@@W1@@'))>0
  AND instr(WORDS,FOLD('@@W2@@'))>0 AND instr(WORDS,FOLD('@@W3@@'))>0
ORDER BY MTS, instr(FOLD(TITLE),FOLD('@@W1@@'))=0, ID LIMIT 50;

-- search_businesses: businesses near a point that hold every word in their name, type or category, nearest first
SELECT BID, BUSINESS_NAME, DESCRIPTION, BCODE, MTS
FROM (SELECT S.BID, S.BUSINESS_NAME, S.DESCRIPTION, lower(S.BCODE) AS BCODE,
             METERS(S.LATITUDE,S.LONGITUDE,'@@gLat@@','@@gLon@@') AS MTS,
             FOLD(S.BUSINESS_NAME||' '||S.DESCRIPTION) AS WORDS
      FROM Stores S)
WHERE MTS<=CAST('@@BSRM@@' AS INTEGER) AND instr(WORDS,FOLD('@@W1@@'))>0
  AND instr(WORDS,FOLD('@@W2@@'))>0 AND instr(WORDS,FOLD('@@W3@@'))>0
ORDER BY MTS, BID LIMIT 50;

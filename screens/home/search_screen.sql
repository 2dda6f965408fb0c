-- most_wanted: what is searched most, each phrase once whatever its accents
SELECT SEARCH_PHRASE, N FROM Wanted_Phrases ORDER BY N DESC, SEARCH_PHRASE LIMIT 8;

-- log_search: keeps what somebody has searched, once for each row key
INSERT INTO Search_Log (RID, SEARCH_PHRASE) VALUES ('@@rowid@@', '@@search@@') ON CONFLICT DO NOTHING;

-- search_items: items near a point that hold every word in their title, description or group, nearest first
WITH S AS MATERIALIZED (SELECT BID, BUSINESS_NAME, lower(BCODE) AS BCODE,
                               METERS(LATITUDE,LONGITUDE,'@@gLat@@','@@gLon@@') AS MTS FROM Stores)
SELECT I.ID, S.BID, I.TITLE, I.PRICE_WITHOUT_TAX, S.BUSINESS_NAME, S.BCODE, S.MTS
FROM S CROSS JOIN Store_Items I ON I.BUSINESS_ID=S.BID
WHERE S.MTS<=CAST('@@BSRM@@' AS INTEGER) AND I.STATUS='T' AND I.SAVED='T' AND instr(I.WORDS,FOLD('@@W1@@'))>0
  AND instr(I.WORDS,FOLD('@@W2@@'))>0 AND instr(I.WORDS,FOLD('@@W3@@'))>0
ORDER BY S.MTS, instr(FOLD(I.TITLE),FOLD('@@W1@@'))=0, I.ID LIMIT 50;

-- search_businesses: businesses near a point that hold every word in their name, type or category, nearest first
SELECT BID, BUSINESS_NAME, DESCRIPTION, BCODE, MTS
FROM (SELECT S.BID, S.BUSINESS_NAME, S.DESCRIPTION, lower(S.BCODE) AS BCODE,
             METERS(S.LATITUDE,S.LONGITUDE,'@@gLat@@','@@gLon@@') AS MTS,
             FOLD(S.BUSINESS_NAME||' '||S.DESCRIPTION) AS WORDS
      FROM Stores S)
WHERE MTS<=CAST('@@BSRM@@' AS INTEGER) AND instr(WORDS,FOLD('@@W1@@'))>0
  AND instr(WORDS,FOLD('@@W2@@'))>0 AND instr(WORDS,FOLD('@@W3@@'))>0
ORDER BY MTS, BID LIMIT 50;

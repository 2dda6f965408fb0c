-- most_wanted: what is searched most, each phrase once whatever its accents
SELECT SEARCH_PHRASE, N FROM Wanted_Phrases ORDER BY N DESC, SEARCH_PHRASE LIMIT 8;

-- log_search: keeps what somebody has searched, once for each row key
INSERT INTO Search_Log (RID, SEARCH_PHRASE) VALUES ('@@rowid@@', '@@search@@') ON CONFLICT DO NOTHING;

-- search_items: items near a point that hold every word in their title, description or group, nearest first. The 50 nearest
-- stores that have one have all that is answered
WITH S AS MATERIALIZED (
    SELECT BID, BUSINESS_NAME, lower(BCODE) AS BCODE, METERS(LATITUDE,LONGITUDE,'@@gLat@@','@@gLon@@') AS MTS
    FROM Stores CROSS JOIN (SELECT FOLD('@@W1@@') AS W1, FOLD('@@W2@@') AS W2, FOLD('@@W3@@') AS W3)
    WHERE MTS<=CAST('@@BSRM@@' AS INTEGER)
      AND EXISTS (SELECT 1 FROM Store_Items WHERE BUSINESS_ID=BID AND STATUS='T' AND SAVED='T'
                                              AND instr(WORDS,W1)>0 AND instr(WORDS,W2)>0 AND instr(WORDS,W3)>0)
    ORDER BY MTS, BID LIMIT 50)
SELECT I.ID, S.BID, I.TITLE, I.PRICE_WITHOUT_TAX, S.BUSINESS_NAME, S.BCODE, S.MTS
FROM S CROSS JOIN Store_Items I ON I.BUSINESS_ID=S.BID
WHERE I.STATUS='T' AND I.SAVED='T' AND instr(I.WORDS,FOLD('@@W1@@'))>0
  AND instr(I.WORDS,FOLD('@@W2@@'))>0 AND instr(I.WORDS,FOLD('@@W3@@'))>0
ORDER BY S.MTS, instr(FOLD(I.TITLE),FOLD('@@W1@@'))=0, I.ID LIMIT 50;

-- search_businesses: businesses near a point that hold every word in their name, type or category, nearest first
WITH S AS MATERIALIZED (
    SELECT BID, BUSINESS_NAME, DESCRIPTION, lower(BCODE) AS BCODE, METERS(LATITUDE,LONGITUDE,'@@gLat@@','@@gLon@@') AS MTS,
           FOLD(BUSINESS_NAME||' '||DESCRIPTION) AS WORDS
    FROM Stores WHERE MTS<=CAST('@@BSRM@@' AS INTEGER))
SELECT BID, BUSINESS_NAME, DESCRIPTION, BCODE, MTS FROM S
WHERE instr(WORDS,FOLD('@@W1@@'))>0 AND instr(WORDS,FOLD('@@W2@@'))>0 AND instr(WORDS,FOLD('@@W3@@'))>0
ORDER BY MTS, BID LIMIT 50;

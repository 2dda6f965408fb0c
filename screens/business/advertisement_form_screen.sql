-- advertisement_types: those that a work zone has
SELECT BUSINESS_CODE, BUSINESS_TYPE FROM Business_Types
WHERE AREAS='' OR instr(AREAS,'['||'@@_parameter__Current_Business_GeoFence@@'||']')>0 ORDER BY POSITION, BUSINESS_CODE;

-- save_advertisement: changes all of it but the plan, which is taken when it is paid. Another business than the approved one
-- needs a new approval. A row when the business is there
UPDATE Businesses SET APPROVED='F'
WHERE ID='@@id@@' AND OWNER_ID='@@UID@@'
  AND (BUSINESS_NAME,BUSINESS_TYPE_CODE1,BUSINESS_CATEGORY_CODE1)<>(PLAIN('@@BUSINESS_NAME@@'),PLAIN('@@BUSINESS_TYPE_CODE1@@'),
      PLAIN('@@BUSINESS_CATEGORY_CODE1@@'));
UPDATE Businesses SET BUSINESS_NAME=PLAIN('@@BUSINESS_NAME@@'), PHONE=PLAIN('@@PHONE@@'), ADDRESS=PLAIN('@@ADDRESS@@'),
       ADDRESS2=PLAIN('@@ADDRESS2@@'), LATITUDE=PLAIN('@@LATITUDE@@'), LONGITUDE=PLAIN('@@LONGITUDE@@'),
       BUSINESS_TYPE_CODE1=PLAIN('@@BUSINESS_TYPE_CODE1@@'), BUSINESS_CATEGORY_CODE1=PLAIN('@@BUSINESS_CATEGORY_CODE1@@'), SAVED='T'
WHERE ID='@@id@@' AND OWNER_ID='@@UID@@';
SELECT BUSINESS_NAME, PHONE FROM Businesses WHERE ID='@@id@@' AND OWNER_ID='@@UID@@';

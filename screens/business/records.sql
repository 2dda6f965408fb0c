-- own_vehicles: what an owner drives or lets drive
SELECT ID, CAR, PLAN_ID, PLAN_NAME, PLAN_EXPIRES, STATUS FROM Own_Vehicles WHERE OWNER_ID='@@UID@@' ORDER BY ID;

-- own_businesses: an owner's stores (only_advertises F), businesses that only advertise (T), or both ('')
SELECT ID, BUSINESS_NAME, BUSINESS_ITEM_GROUPS, PLAN_ID, PLAN_NAME, PLAN_EXPIRES, STATUS, PAID_ORDERS
FROM Own_Businesses
WHERE OWNER_ID='@@UID@@' AND ('@@only_advertises@@'='' OR ONLY_ADVERTISEMENT='@@only_advertises@@')
ORDER BY ID;

-- items_of_business: all that an owner's store sells or has sold, in the order in which customers see it
SELECT I.ID, I.TITLE, I.STATUS AS ON_OFFER, CASE I.STATUS WHEN 'T' THEN 'Active' ELSE 'Inactive' END AS STATUS
FROM Store_Items I JOIN Businesses B ON B.ID=I.BUSINESS_ID
WHERE I.BUSINESS_ID='@@BID@@' AND B.OWNER_ID='@@UID@@' AND I.SAVED='T'
ORDER BY instr(B.BUSINESS_ITEM_GROUPS,'['||I.BUSINESS_ITEM_GROUP||']'), I.BUSINESS_ITEM_GROUP,
         CAST(I.POSITION AS INTEGER), I.ID;

-- cancel_vehicle_plan: takes the plan that the owner has seen from his vehicle; answers which one it has now, if any
UPDATE Vehicles SET PLAN_NAME=''
WHERE ID='@@id@@' AND OWNER_ID='@@UID@@' AND PLAIN(PLAN_NAME)='@@plan@@' AND (PLAN_ID='@@plan_id@@' OR '@@plan_id@@'='');
SELECT ID, CAR, PLAN_ID, PLAN_NAME, PLAN_EXPIRES, STATUS FROM Own_Vehicles WHERE ID='@@id@@' AND OWNER_ID='@@UID@@';

-- cancel_business_plan: the same for a business
UPDATE Businesses SET PLAN_NAME=''
WHERE ID='@@id@@' AND OWNER_ID='@@UID@@' AND PLAIN(PLAN_NAME)='@@plan@@' AND (PLAN_ID='@@plan_id@@' OR '@@plan_id@@'='');
SELECT ID, BUSINESS_NAME, PLAN_ID, PLAN_NAME, PLAN_EXPIRES, STATUS, PAID_ORDERS
FROM Own_Businesses WHERE ID='@@id@@' AND OWNER_ID='@@UID@@';

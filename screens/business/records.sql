-- own_vehicles: what an owner drives or lets drive
SELECT ID, trim(MAKE||' '||MODEL||' '||LICENSEPLATE) AS CAR, PLAN_NAME,
       COALESCE(strftime('%d/%m/%Y',replace(PLAN_COVERAGE_EXPIRES_YYYY_MM_DD,'_','-')),'') AS PLAN_EXPIRES,
       CASE APPROVED WHEN 'T' THEN 'Active' ELSE 'Pending' END AS STATUS
FROM Vehicles WHERE OWNER_ID='@@UID@@' AND SAVED='T' ORDER BY ID;

-- own_businesses: an owner's stores
SELECT ID, BUSINESS_NAME, BUSINESS_ITEM_GROUPS, PLAN_NAME,
       COALESCE(strftime('%d/%m/%Y',replace(PLAN_COVERAGE_EXPIRES_YYYY_MM_DD,'_','-')),'') AS PLAN_EXPIRES,
       CASE APPROVED WHEN 'T' THEN 'Active' ELSE 'Pending' END AS STATUS
FROM Businesses WHERE OWNER_ID='@@UID@@' AND SAVED='T' AND ONLY_ADVERTISEMENT='F' ORDER BY ID;

-- own_advertisements: businesses that only advertise
SELECT ID, BUSINESS_NAME, PLAN_NAME,
       COALESCE(strftime('%d/%m/%Y',replace(PLAN_COVERAGE_EXPIRES_YYYY_MM_DD,'_','-')),'') AS PLAN_EXPIRES,
       CASE APPROVED WHEN 'T' THEN 'Active' ELSE 'Pending' END AS STATUS
FROM Businesses WHERE OWNER_ID='@@UID@@' AND SAVED='T' AND ONLY_ADVERTISEMENT='T' ORDER BY ID;

-- items_of_business: all that an owner's store sells or has sold
SELECT I.ID, I.TITLE, CASE I.STATUS WHEN 'T' THEN 'Active' ELSE 'Inactive' END AS STATUS
FROM Store_Items I JOIN Businesses B ON B.ID=I.BUSINESS_ID
WHERE I.BUSINESS_ID='@@BID@@' AND B.OWNER_ID='@@UID@@' AND I.SAVED='T'
ORDER BY I.BUSINESS_ITEM_GROUP, CAST(I.POSITION AS INTEGER), I.ID;

-- cancel_vehicle_plan: takes the plan that the owner has seen from his vehicle; a row when it has none now
UPDATE Vehicles SET PLAN_NAME='' WHERE ID='@@id@@' AND OWNER_ID='@@UID@@' AND PLAN_NAME='@@plan@@';
SELECT ID FROM Vehicles WHERE ID='@@id@@' AND OWNER_ID='@@UID@@' AND PLAN_NAME='';

-- cancel_business_plan: the same for a business
UPDATE Businesses SET PLAN_NAME='' WHERE ID='@@id@@' AND OWNER_ID='@@UID@@' AND PLAN_NAME='@@plan@@';
SELECT ID FROM Businesses WHERE ID='@@id@@' AND OWNER_ID='@@UID@@' AND PLAN_NAME='';

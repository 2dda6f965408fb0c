-- save_contact: changes a contact, or adds it where there is none yet; a repeat with the same `r` adds no second one.
-- Answers whether it is as sent: another contact of the same mode may have the number
INSERT INTO Contacts (RID, USER_ID, MODE)
SELECT '@@r@@','@@usr@@','@@mode@@'
WHERE NOT EXISTS (SELECT 1 FROM Contacts WHERE USER_ID='@@usr@@' AND MODE='@@mode@@'
                  AND (ID='@@id@@' OR PHONE_KEY(PHONE_NUMBER)=PHONE_KEY('@@phone@@')))
ON CONFLICT DO NOTHING;
UPDATE Contacts SET PRIMARY_CONTACT='@@primary@@', FULL_NAME='@@full_name@@', PHONE_NUMBER='@@phone@@'
WHERE USER_ID='@@usr@@' AND MODE='@@mode@@' AND (ID='@@id@@' OR RID='@@r@@')
  AND NOT EXISTS (SELECT 1 FROM Contacts AS other WHERE other.USER_ID='@@usr@@' AND other.MODE='@@mode@@'
                  AND other.ID<>Contacts.ID AND PHONE_KEY(other.PHONE_NUMBER)=PHONE_KEY('@@phone@@'));
SELECT ID, CASE WHEN ID='@@id@@' OR RID='@@r@@' THEN 'T' ELSE 'F' END AS IS_SAVED
FROM Contacts WHERE USER_ID='@@usr@@' AND MODE='@@mode@@' AND PHONE_KEY(PHONE_NUMBER)=PHONE_KEY('@@phone@@')
ORDER BY Contacts.ID LIMIT 1;

-- remove_contact: removes one contact of the user
DELETE FROM Contacts WHERE ID='@@id@@' AND USER_ID='@@usr@@';

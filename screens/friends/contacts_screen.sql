-- contacts: the user's contacts of one mode, "emergency" or "delivery"
SELECT ID, PRIMARY_CONTACT, FULL_NAME, PHONE_NUMBER FROM Contacts
WHERE USER_ID='@@usr@@' AND MODE='@@mode@@' ORDER BY ID;

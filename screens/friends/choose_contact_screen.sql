-- person_behind: one of the user's contacts, and how many users of the app have that number; with one, also who that is, and whether he has ordered what he is to deliver
SELECT C.ID AS CONTACT_ID, C.FULL_NAME AS CONTACT_NAME, C.PHONE_NUMBER, COUNT(U.ID) AS USERS,
       COALESCE(MAX(U.ID),0) AS ID, COALESCE(U.FULL_NAME,'') AS FULL_NAME, COALESCE(U.PHONE,'') AS PHONE,
       IIF(MAX(U.ID)=(SELECT PASSENGER_ID FROM Orders WHERE ID='@@order@@' AND KIND='STORE'),'T','F') AS IS_CUSTOMER
FROM Contacts C LEFT JOIN Users U ON PHONE_KEY(U.PHONE)=PHONE_KEY(C.PHONE_NUMBER) AND PHONE_KEY(U.PHONE)<>'' AND U.STATUS='T'
WHERE C.ID='@@contact@@' AND C.USER_ID='@@usr@@' GROUP BY C.ID;

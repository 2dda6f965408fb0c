-- seller: how a business hands over what it sells, its plan and whether it is open, and what the customer has in the wallet
SELECT S.ID, S.BUSINESS_NAME, S.OWNER_ID, S.PHONE, S.PLACE, S.CURRENT_STATE, S.PICKUP, S.DELIVERY, S.DELIVERY_BY_OWN_BUSINESS,
       S.PLAN_NAME, S.COMMISSION_TYPE, S.APP_COMMISSION, UTC() AS ASKED_AT,
       (SELECT WALLET_BALANCE FROM Wallets WHERE USER_ID='@@UID@@') AS WALLET_BALANCE
FROM Stores S WHERE S.ID='@@BID@@';

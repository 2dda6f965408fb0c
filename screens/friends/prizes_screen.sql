-- prizes_won: what reached goals have brought the user, newest first
SELECT strftime('%d/%m/%Y %H:%M',FECHO) AS FECHO, AMOUNT_TOTAL_PAID, RECEIPT_BASE_VERSION FROM Orders
WHERE PASSENGER_ID='@@UID@@' AND KIND='WALLET' AND ORDER_TYPE='Wallet Admin Credit' AND substr(ORDER_NUMBER,1,6)='PRIZE-' ORDER BY Orders.ID DESC;

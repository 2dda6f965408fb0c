-- charge: a row when a card of this user was charged under this number
SELECT ORDER_NUMBER FROM Open_Charges WHERE PAYER='@@uid@@' AND FOR_NUMBER='@@ON@@';

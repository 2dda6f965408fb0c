-- items_on_offer: what a business sells now, and what it costs
SELECT ID, PRICE_WITHOUT_TAX, OPTIONS_FORMULATION FROM Store_Items
WHERE BUSINESS_ID='@@business@@' AND STATUS='T' AND SAVED='T';

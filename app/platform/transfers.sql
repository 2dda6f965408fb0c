-- server_is_there: what no hotel's page answers
SELECT 'T' AS IS_THERE;

-- store_state: whether a store takes orders right now; no row when its customers don't find it any more
SELECT CURRENT_STATE FROM Stores WHERE ID='@@business@@';

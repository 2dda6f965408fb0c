-- trip_at_stage: a trip, while a message about that stage is still news
SELECT ID FROM Trips WHERE ID='@@id@@' AND CASE '@@stage@@'
    WHEN 'to pickup' THEN UNDER_WAY='T' AND TRIP_STARTED_BY_DRIVER='F'
    WHEN 'under way' THEN UNDER_WAY='T'
    WHEN 'to be paid' THEN ORDER_TYPE='Ride in Progress' AND TRIP_ENDED_BY_DRIVER='T'
    ELSE TRIP_ENDED_BY_DRIVER='T' END;

-- raffles_on_sale: raffles or events of a kind that are still to come, in this zone or everywhere
SELECT ID, EVENT_TYPE, TITLE, DESCR, strftime('%Y_%m_%d_%H_%M',DRAW_AT) AS FECHA_YYYY_MM_DD_HH_MM, PRECIO_BOLETO,
       TIPO_SORTEO, NBOLETOS, GEOFENCE
FROM Raffles WHERE FINALIZED='F' AND EVENT_TYPE='@@type@@' AND GEOFENCE IN ('','@@zone@@') ORDER BY DRAW_AT, ID;

-- raffles_over: those that have ended, the latest first. Events are for people from everywhere, and those without tickets
-- have one list.
SELECT ID, EVENT_TYPE, TITLE, DESCR, strftime('%Y_%m_%d_%H_%M',DRAW_AT) AS FECHA_YYYY_MM_DD_HH_MM, PRECIO_BOLETO,
       TIPO_SORTEO, NBOLETOS, GEOFENCE
FROM Raffles
WHERE FINALIZED='T' AND CASE '@@type@@' WHEN '0' THEN EVENT_TYPE=0 AND GEOFENCE IN ('','@@zone@@')
                                        WHEN '1' THEN EVENT_TYPE=1 ELSE EVENT_TYPE IN (2,3) END
ORDER BY DRAW_AT DESC, ID DESC;

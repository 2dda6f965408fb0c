-- active_tickets: what this user may still win with, the next draw first; those given to him say so
SELECT R.ID, R.EVENT_TYPE, R.TITLE, '' AS DESCR, strftime('%Y_%m_%d_%H_%M',R.DRAW_AT) AS FECHA_YYYY_MM_DD_HH_MM,
       R.PRECIO_BOLETO, R.NBOLETOS, R.GEOFENCE, T.BOLETO_BASE_10, COALESCE(O.PAYMENT_METHOD,'@@PMio@@') AS PAYMENT_METHOD,
       T.TIPO_VENTA_LOTE
FROM Tickets T JOIN Raffles R ON R.ID=T.EVENT_ID LEFT JOIN Orders O ON O.ID=T.ORDER_ID
WHERE T.USER_ID='@@UID@@' AND R.FINALIZED='F' ORDER BY R.DRAW_AT, R.ID, T.BOLETO_BASE_10;

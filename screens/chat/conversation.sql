-- add_chat_message: says something to the other person of a running trip, once; who says it has read it
INSERT INTO __Chat_Messages (chat_id, message, post_yyyymmddhhmmss, user_id, w_img, h_img, audio_length, number, trip_id, read_by_users)
SELECT CHAT_ID, '@@message@@', '@@yyyymmddhhmmss@@', '@@user_id@@', '@@w_img@@', '@@h_img@@', '@@audio_length@@', '@@number@@', TRIP_ID,
       '|'||'@@user_id@@'||'|'
FROM Chats WHERE CHAT_ID='@@c_id@@' AND '@@user_id@@' IN (PASSENGER, DRIVER)
ON CONFLICT DO NOTHING;
SELECT id AS ID FROM __Chat_Messages WHERE number='@@number@@' AND user_id='@@user_id@@';

-- chat_messages_read: notes who has read these messages ("|12||15|") and when
UPDATE __Chat_Messages SET read_by_users=read_by_users||'@@user_id@@'||'|', read_dates=read_dates||'@@yyyymmddhhmmss@@'||'|'
WHERE chat_id='@@c_id@@' AND instr('@@ids@@', '|'||id||'|')>0 AND instr(read_by_users, '|'||'@@user_id@@'||'|')=0;

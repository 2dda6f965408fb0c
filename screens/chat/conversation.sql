-- add_chat_message: says something to the other person of a running trip, once; its writer counts as having read it
INSERT INTO __Chat_Messages (chat_id, message, post_yyyymmddhhmmss, user_id, w_img, h_img, audio_length, number, trip_id, read_by_users)
SELECT CHAT_ID, '@@message@@', '@@yyyymmddhhmmss@@', '@@user_id@@', '@@w_img@@', '@@h_img@@', '@@audio_length@@', '@@number@@', TRIP_ID,
       '|'||'@@user_id@@'||'|'
FROM Chats WHERE CHAT_ID='@@c_id@@' AND '@@user_id@@' IN (PASSENGER, DRIVER)
ON CONFLICT DO NOTHING;
SELECT id AS ID FROM __Chat_Messages WHERE number='@@number@@' AND user_id='@@user_id@@';

-- chat_messages: what both have said on their trip, from whatever phone: these messages ("|12||15|") and all after that id
SELECT id AS ID, number AS NUMBER, message AS MESSAGE, post_yyyymmddhhmmss AS POSTED, user_id AS SENDER, w_img AS W_IMG, h_img AS H_IMG,
       audio_length AS AUDIO_LENGTH
FROM Chats c JOIN __Chat_Messages m ON m.chat_id=c.CHAT_ID AND m.trip_id=c.TRIP_ID
WHERE c.CHAT_ID='@@c_id@@' AND '@@user_id@@' IN (c.PASSENGER, c.DRIVER) 
  AND (m.id>CAST('@@after@@' AS INTEGER) OR instr('@@ids@@', '|'||m.id||'|')>0)
ORDER BY m.id;

-- chat_messages_read: notes who has read these messages ("|12||15|") and when
UPDATE __Chat_Messages SET read_by_users=read_by_users||'@@user_id@@'||'|', read_dates=read_dates||'@@yyyymmddhhmmss@@'||'|'
WHERE chat_id='@@c_id@@' AND instr('@@ids@@', '|'||id||'|')>0 AND instr(read_by_users, '|'||'@@user_id@@'||'|')=0;

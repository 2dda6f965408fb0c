-- change_password: sets a new password digest where the one that signed this device in still holds; no row when it doesn't
UPDATE Users SET PASSWORD='@@pwd@@' WHERE EMAIL='@@email@@' AND PASSWORD='@@current@@';
SELECT ID FROM Users WHERE EMAIL='@@email@@' AND PASSWORD='@@pwd@@';

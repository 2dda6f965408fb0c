/*
 * Checks how files reach the server and leave it again: pictures, receipts and sound recordings in
 * users_image. Whole requests go through put and get; for phones that stop halfway, say opens a
 * bare socket, begin_upload and half_an_upload send part of a request on it, and answer_on
 * collects the reply. Such sockets stay open until the test closes them, which is how the tests
 * occupy the server while asking it for something else.
 */
#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstdint>
#include <fstream>

#include "server_world.h"

namespace {

class Files : public ServerWorld {
  protected:
    // An upload is a PUT with the bare file as its body and the name in a header, not a form.
    std::string put(const std::string& name, const std::string& body,
                    const std::string& path = "/Upload_dedazozeve.php?Cmp_FolderUpload=users_image") {
        return told(client().Put(path, {{"filename", name}}, body, "image/jpeg"));
    }
    // Counts whatever is in the folder, so a temporary file left by a broken upload shows too.
    int files() const {
        std::filesystem::directory_iterator all(folder() + "/users_image");
        return static_cast<int>(std::distance(begin(all), end(all)));
    }
    // A connection on which these words have been sent.
    int say(const std::string& words) const {
        // A full HTTP client would complete its requests, so this writes to the socket directly.
        // The caller owns the socket and has to close it, or hand it to answer_on.
        const int socket = ::socket(AF_INET, SOCK_STREAM, 0);
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(static_cast<uint16_t>(port()));
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        EXPECT_EQ(::connect(socket, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
        EXPECT_EQ(::write(socket, words.data(), words.size()), static_cast<ssize_t>(words.size()));
        return socket;
    }
    // The headers are left open, so rest decides where the request stops: within a header, before
    // the body or in the middle of it.
    int begin_upload(const std::string& name, const std::string& rest) const {
        return say(
            "PUT /Upload_dedazozeve.php?Cmp_FolderUpload=users_image HTTP/1.1\r\nHost: "
            "localhost\r\nConnection: "
            "close\r\nfilename: " +
            name + "\r\nContent-Type: image/jpeg\r\n" + rest);
    }
    // Announces 8 bytes and sends 4; another "half" on the same socket completes it.
    int half_an_upload(const std::string& name) const {
        return begin_upload(name, "Content-Length: 8\r\n\r\nhalf");
    }
    // All that the server answers until it ends the connection.
    static std::string answer_on(int socket) {
        // The requests ask for Connection: close, so the end of the stream marks the end of the
        // answer. The socket is closed here and must not be used again.
        std::string answer;
        std::vector<char> bytes(1 << 16);
        for (ssize_t size; (size = ::read(socket, bytes.data(), bytes.size())) > 0;)
            answer.append(bytes.data(), static_cast<size_t>(size));
        ::close(socket);
        return answer;
    }
};

TEST_F(Files, ComeBackAsTheyWere) {
    std::string picture(100000, '\0');
    // Steps of 7 run through all 256 byte values, zero and line ends among them, so any treatment
    // as text would show.
    for (size_t i = 0; i < picture.size(); ++i) picture[i] = static_cast<char>(i * 7);
    EXPECT_EQ(put("Profile__7.jpg", picture), "OK");
    EXPECT_EQ(get("/users_image/Profile__7.jpg"), picture);
    EXPECT_EQ(get("/users_image/profile__7.jpg?rnd=0.25"), picture)
        << "passengers ask in another letter case";

    // A new picture takes the name of the old one, so a phone that stored its copy would go on
    // showing that.
    auto reply = client().Get("/users_image/Profile__7.jpg");
    EXPECT_EQ(reply->get_header_value("Cache-Control"), "no-store");
    EXPECT_EQ(reply->get_header_value("Content-Type"), "image/jpeg");
    EXPECT_EQ(client().Head("/users_image/Profile__7.jpg")->get_header_value("Content-Length"),
              std::to_string(reply->body.size()));

    EXPECT_EQ(put("profile__7.jpg", "new", "/upload_dedazozeve.php?Cmp_FolderUpload=users_image"), "OK");
    EXPECT_EQ(get("/users_image/Profile__7.jpg"), "new") << "one picture, however its name is written";
    EXPECT_EQ(files(), 1);
}

TEST_F(Files, MissingOnesAnswerAPage) {
    // %2F is a slash and %2e a dot, so two of these names point out of the folder once decoded.
    for (const char* name : {"vehicle_1__9.jpg", "..%2Fplatform.db", "%2e%2e", ".upload-x", "platform"}) {
        std::string reply = get(std::string("/users_image/") + name);
        EXPECT_TRUE(reply.starts_with("404 ")) << name;
        EXPECT_NE(reply.find("<html>"), std::string::npos) << name;
    }
}

TEST_F(Files, BadUploadsLeaveNothing) {
    for (const char* name :
         {"", "../platform.db", "a/b.jpg", "a..jpg", ".jpg", "jpg.", "a b.jpg", "a.jpg;ls", "plain"})
        EXPECT_EQ(put(name, "x"), "400 ERR") << name;
    EXPECT_EQ(put("a.jpg", "x", "/Upload_dedazozeve.php?Cmp_FolderUpload=.."), "400 ERR");
    // One byte more than 16 MiB, which is answered with 413 and not with 400.
    EXPECT_EQ(put("big.jpg", std::string((16 << 20) + 1, 'x')), "413 ERR");
    EXPECT_EQ(files(), 0);
}

TEST_F(Files, HalfAnUploadKeepsTheOldPicture) {
    put("Profile__7.jpg", "whole");
    ::close(half_an_upload("Profile__7.jpg"));
    // The name keeps its old content until an upload is complete, and the half that arrived does
    // not stay as a second file.
    EXPECT_EQ(get("/users_image/Profile__7.jpg"), "whole");
    EXPECT_EQ(files(), 1);
}

// Of each kind there are more than the server has threads, and they stay open while others are answered.
TEST_F(Files, SilentUploadsHoldUpNobody) {
    std::vector<int> silent;
    // They stop at different points: before the body, within a chunk or in a header. Some give a
    // length that is negative, huge or, with twenty digits, too large for 64 bits.
    for (const char* rest :
         {"Content-Length: 8\r\nExpect: 100-continue\r\n\r\n", "Transfer-Encoding: chunked\r\n\r\n",
          "Transfer-Encoding: chunked\r\n\r\n8\r\nhalf", "Content-Length: -1\r\n\r\n",
          "Content-Length: 99999999999\r\n\r\n", "Content-Length: 99999999999999999999\r\n\r\n",
          "Content-Length: 8\r\nUnfinished"}) {
        for (int i = 0; i < 30; i++) silent.push_back(begin_upload("silent.jpg", rest));
        for (int i = 0; i < 30; i++) EXPECT_EQ(get("/DecBase64"), "OK") << rest;
    }
    for (const int phone : silent) ::close(phone);
    EXPECT_EQ(files(), 0);
}

// There are more of them than the server has threads.
TEST_F(Files, PhonesThatStopHoldUpNobody) {
    // 8 MiB are more than the socket buffers usually take, so the server cannot finish sending
    // while a phone does not read.
    const std::string picture(8 << 20, 'x');
    put("Profile__0.jpg", picture);
    std::vector<int> senders, readers;
    for (int i = 1; i <= 20; i++) {
        senders.push_back(half_an_upload("Profile__" + std::to_string(i) + ".jpg"));
        readers.push_back(
            say("GET /users_image/Profile__0.jpg HTTP/1.1\r\nHost: localhost\r\nConnection: close\r\n\r\n"));
    }
    // All forty connections are still unfinished at this point.
    EXPECT_EQ(get("/DecBase64"), "OK");
    for (const int phone : readers) EXPECT_TRUE(answer_on(phone).ends_with(picture));
    for (const int phone : senders) {
        // A slow phone is not cut off: the missing four bytes still complete its upload.
        EXPECT_EQ(::write(phone, "half", 4), 4);
        EXPECT_TRUE(answer_on(phone).starts_with("HTTP/1.1 200 OK"));
    }
    EXPECT_EQ(get("/users_image/Profile__20.jpg"), "halfhalf");
}

TEST_F(Files, ReceiptsReachTheirOrders) {
    // One file has two versions of the receipt, parted by a bar with tildes on both sides; the
    // ~~ENTER~~ before it belongs to the first. The code comes from the file's name.
    put("Receipt_A1-b2.txt", "Total: $ 5~~ENTER~~~~~~~~~~~~|~~~~~~~~~~Total (base): $ 5");
    EXPECT_EQ(sql("SELECT TEXT_VERSION||'/'||BASE_VERSION FROM Receipts WHERE CODE='A1-b2'"),
              "Total: $ 5~~ENTER~~/Total (base): $ 5");
    std::string late = add("Orders", {{"KIND", "STORE"}, {"TEMPORARY_TRANSACTION_CODE", "A1-b2"}});
    // The texts are cleared so that the request below has to bring them back from the stored
    // receipt. A code without a receipt is answered with OK as well.
    sql("UPDATE Orders SET RECEIPT_TEXT_VERSION='',RECEIPT_BASE_VERSION=''");
    EXPECT_EQ(get("/DecBase64", {{"temp_code", "A1-b2"}}), "OK");
    EXPECT_EQ(sql("SELECT RECEIPT_BASE_VERSION FROM Orders WHERE ID=?", {late}), "Total (base): $ 5");
    EXPECT_EQ(get("/DecBase64", {{"temp_code", "unknown"}}), "OK");
}

TEST_F(Files, RecordingsBecomePlayable) {
    // The size field says 40, the 48 bytes of the file less the first 8. The length 4 is given
    // because the zeros would otherwise end the text.
    std::string sound = "RIFF" + std::string("\x28\0\0\0", 4) + "WAVEfmt " + std::string(32, '\0');
    put("SOS_AUDIO_7_1.wav2", sound);
    put("noise.aac", "not a sound");
    // The names have a * where the file has its dot.
    auto convert = [&](const std::string& from, const std::string& to,
                       const std::string& where = "users_image") {
        return get("/Execute_Audio_Converter.asp", {{"Param0", where}, {"Param1", from}, {"Param2", to}});
    };
    EXPECT_EQ(convert("SOS_AUDIO_7_1*wav2", "SOS_AUDIO_7_1*wav"), "OK");
    // The recording is a WAV already, so its bytes appear unchanged under the new name.
    EXPECT_EQ(get("/users_image/SOS_AUDIO_7_1.wav"), sound);
    EXPECT_EQ(convert("noise*aac", "noise*wav"), "415 ERR");
    EXPECT_EQ(convert("missing*wav2", "missing*wav"), "404 ERR");
    // Only the ending may change, and only to a sound's; another name, a jpg or another folder is
    // refused.
    EXPECT_EQ(convert("SOS_AUDIO_7_1*wav2", "other*wav"), "400 ERR");
    EXPECT_EQ(convert("SOS_AUDIO_7_1*wav2", "SOS_AUDIO_7_1*jpg"), "400 ERR");
    EXPECT_EQ(convert("SOS_AUDIO_7_1*wav2", "SOS_AUDIO_7_1*wav", "/etc"), "400 ERR");
}

}  // namespace

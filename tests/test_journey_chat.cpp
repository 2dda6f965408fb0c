// What Ana and her driver Dario write and say to each other while he is on his way to her.
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <optional>

#include "server/pictures.h"
#include "tests/agreed_trip.h"

using namespace tests;

namespace {

// The phones are optional, so that a test can end an app with reset() and start it again with
// emplace(). Both are empty until meet() has run, and a chat has to be opened before say() finds
// its text box.
class ChatJourney : public AgreedTrip {
  protected:
    ChatJourney() : AgreedTrip("DRIVER_ID=2, VEHICLE_ID=1, PLAN_NAME='Conductor 15%'") {
        server::draw_demo_pictures(photos);
    }
    ~ChatJourney() override { std::filesystem::remove_all(photos); }

    // Reads the whole table without a filter. A bare column suits a test with a single message;
    // with more of them the tests pass an aggregate such as COUNT(*).
    std::string messages(const std::string& what) {
        return world.value("SELECT " + what + " FROM __Chat_Messages");
    }
    std::string notices(const std::string& phone) {
        return world.value("SELECT COUNT(*) FROM Outbox WHERE TEMPLATE='new_chat_message' AND TARGET='" +
                           phone + "'");
    }

    // The control isn't there until the phone has learnt of the trip, so touching it without
    // waiting could come too early.
    static void open(Phone& phone, const std::string& control) {
        phone.wait_until([&] { return phone.shows(control); }, "the control of the chat");
        phone.touch(control);
    }
    void ana_goes_to_trip() {
        ana->wait_for_screen(screens::home);
        ana->touch("Ride");
        ana->wait_for("Calle Laurel 291");
        ana->touch("Calle Laurel 291");
        ana->wait_for_screen(screens::driver_coming);
    }
    // Takes a copy of the options to fill in the photos for both. Ana's phone is made before the
    // location is set, so the place given here is Dario's alone.
    void meet(PhoneOptions options = {}) {
        options.photos = photos;
        ana.emplace(world, options);
        options.location = "20.6600,-87.0830";  // he has a few streets to go
        dario.emplace(world, options);
        ana->sign_in("ana@demo.test");
        ana_goes_to_trip();
        dario->sign_in("dario@demo.test");
        dario->open_screen(screens::driver_console);
    }
    void both_open() {
        open(*ana, ana_control);
        open(*dario, dario_control);
    }
    // The name of the chat is part of its controls' names, and his side has the one with the 2.
    // This returns without waiting for the message to be sent, which is left to the tests.
    static void say(Phone& phone, const std::string& chat, const std::string& text) {
        phone.type("textbox__Chat_" + chat + "_text", text);
        phone.touch("img__chat_" + chat + "_send");
    }
    void ana_says(const std::string& text) { say(*ana, "Driver_Passenger", text); }
    void dario_says(const std::string& text) { say(*dario, "Driver_Passenger2", text); }

    const std::string ana_control = "img_chat_with_driver", dario_control = "img_chat_with_passenger";
    // The process number keeps tests apart that run at the same time in several processes. Within
    // one process the destructor removes the folder before the next test draws into it.
    const std::string photos =
        (std::filesystem::temp_directory_path() / ("chat_photos_" + std::to_string(getpid()))).string();
    std::optional<Phone> ana, dario;
};

// Picks out the requests that store a message, so that a test can lose just those or their
// answers.
const std::string insert = "INSERT INTO __Chat_Messages";

TEST_F(ChatJourney, CarriesTexts) {
    meet();
    both_open();
    ana_says("Estoy en la esquina, junto a la panadería. ¿Cuánto tardas?");
    dario->wait_for("Estoy en la esquina, junto a la panadería. ¿Cuánto tardas?");
    // The bar also separates the names in read_by_users, and must not break a text apart.
    dario_says("Two minutes · I see the bakery | and you²");
    ana->wait_for("Two minutes · I see the bakery | and you²");
    // The writer heads the list and the reader follows, so the first row, from Ana, reads
    // "|User1|User2|" and Dario's the other way round.
    const std::vector<std::string> by_both{"|User1|User2|", "|User2|User1|"};
    ana->wait_until([&] { return world.column("SELECT read_by_users FROM __Chat_Messages") == by_both; },
                    "both to have read all");
    dario->wait_until([&] { return notices("529841000001") == "1"; }, "the notice to Ana");
    EXPECT_EQ(notices("529841000002"), "1");
    // Nothing but blanks and line breaks makes no message. The next one shows that they are also
    // cut from both ends of a real text.
    for (const char* empty : {"  ", "\n", " \n\n "}) ana_says(empty);
    ana_says("\nI see you.\n \n");
    dario->wait_for("I see you.");
    ana_says("السيارة عند الزاوية الثانية بعد المخبز الكبير، أنتظرك هناك مع حقيبة حمراء");
    ana_says("Donaudampfschifffahrtselektrizitätenhauptbetriebswerkbauunterbeamtengesellschaft");
    const std::string long_text = "Long" + std::string(4900, '.');
    // 4 + 4900 + 200 = 5104 characters are too many and bring up a message to dismiss, while the
    // 4904 that follow go through.
    ana_says(long_text + std::string(200, '.'));
    ana->touch("OK");
    ana_says(long_text);
    ana_says("notification_x.jpg");
    dario->wait_for("notification_x.jpg");
    // Each comparison yields 1 or 0, so the sum counts the messages that Dario has read or
    // written. Six from Ana and one from him make 7; the blank ones and the one that was too long
    // would raise the count if they had been stored.
    const auto all_read = [&] { return messages("SUM(instr(read_by_users,'|User2|')>0)") == "7"; };
    dario->wait_until(all_read, "the long one, which no screen shows whole");
    ana->picture("chat_ana");
    dario->picture("chat_dario");
}

TEST_F(ChatJourney, SendsInOrderOnceTheNetworkIsBack) {
    meet();
    both_open();
    ana->cut_network(true);
    ana_says("Where are you?");
    ana_says("I am in front of the bakery.");
    ana->wait_for("Not sent\nSend again");
    ana->picture("chat_not_sent");
    // Five minutes without a network don't make the phone give up: it then sends both without
    // another touch.
    ana->pass(300);
    ana->cut_network(false);
    ana->wait_until([&] { return messages("COUNT(*)") == "2"; }, "the messages to be sent");
    dario->wait_for("I am in front of the bakery.");

    ana->cut_network(true);
    ana_says("Do you see me?");
    // The unsent message has to outlast the app. It is kept in the folder, which the next phone
    // takes over.
    const std::string folder = ana->folder();
    ana.reset();
    ana.emplace(world, PhoneOptions{.folder = folder});
    // The server stores the message but the phone isn't told, so it sends it again. The count of
    // four further down fails if that makes a second copy.
    ana->lose_answers(insert);
    ana->wait_for_screen(screens::driver_coming);
    open(*ana, ana_control);
    ana_says("I am waving.");
    ana->wait_until([&] { return messages("COUNT(*)") == "4"; }, "the messages to be sent");
    dario->wait_for("I am waving.");
    ana->pass(3);
    EXPECT_FALSE(ana->sees("Not sent\nSend again")) << "it comes back with the next messages";
    EXPECT_EQ(messages("group_concat(length(message)>0)"), "1,1,1,1") << "each once";
    EXPECT_EQ(notices("529841000002"), "4");
    const std::vector<std::string> texts = dario->texts();
    // A text that isn't found counts as the end of the list. Both later texts are waited for
    // beforehand, so the comparisons are about order and not absence.
    const auto place = [&](const char* text) { return std::find(texts.begin(), texts.end(), text); };
    EXPECT_LT(place("Where are you?"), place("I am in front of the bakery."));
    EXPECT_LT(place("Do you see me?"), place("I am waving."));
}

TEST_F(ChatJourney, TellsWhatCannotGoAnyMore) {
    meet();
    both_open();
    ana->lose_requests(insert, 100);
    ana_says("Where are you?");
    // Her finger is still on the button when the start of the trip takes the chat away, and is
    // lifted on the next screen.
    ana->press("img__chat_Driver_Passenger_record");
    set("TRIP_STARTED_BY_DRIVER='T', TRIP_STARTED_BY_PASSENGER='T'");
    ana->wait_for_screen(screens::trip);
    ana->wait_for("Where are you?\nMessage");
    ana->picture("chat_unsent");
    ana->release();
}

TEST_F(ChatJourney, TellsItAtOnceOnWhateverScreen) {
    meet();
    both_open();
    for (Phone* phone : {&*ana, &*dario}) phone->lose_requests(insert, 100);
    ana_says("Where are you?");
    dario_says("I can't find you.");
    // Each is in the middle of typing on a screen without the chat. The notice has to reach them
    // there and leave the typed address as it was.
    for (Phone* phone : {&*ana, &*dario}) {
        phone->open_screen(screens::transfer);
        phone->type("textfield_email_target", "eva@demo.test");
    }
    set("ORDER_TYPE='Ride Cancelled by Driver'");
    ana->wait_for("Where are you?");
    dario->wait_for("I can't find you.");
    ana->picture("chat_unsent_elsewhere");
    for (Phone* phone : {&*ana, &*dario}) {
        EXPECT_TRUE(phone->sees("Not sent"));
        phone->touch("OK");
        phone->pass(10);
        EXPECT_FALSE(phone->sees("Not sent")) << "once";
        EXPECT_EQ(phone->text("textfield_email_target"), "eva@demo.test");
    }
}

TEST_F(ChatJourney, IsNoBusinessOfTheNextUser) {
    meet();
    open(*ana, ana_control);
    // The first message fails once and the second is written right after it, so both may still be
    // waiting when she signs off. Neither they nor a notice about them may turn up for Eva.
    ana->lose_requests(insert);
    ana_says("Where are you?");
    ana->pass(1);
    ana_says("I am in front of the bakery.");
    ana->open_screen("990p");
    ana->touch("sign off");
    ana->sign_in("eva@demo.test");
    ana->pass(60);
    EXPECT_FALSE(ana->shows("img__msgbox_background") || ana->shows("img__news"));
    EXPECT_EQ(ana->screen(), screens::home);
}

TEST_F(ChatJourney, IsThereAgainAfterARestart) {
    meet();
    dario->lose_requests("read_dates", 2);
    open(*dario, dario_control);
    open(*ana, ana_control);
    ana_says("I have a dog with me.");
    dario->wait_for("I have a dog with me.");
    dario_says("It can ride in front.");
    ana->wait_for("It can ride in front.");
    const std::string folder = dario->folder();
    dario.reset();
    // The folder brings back his sign-in and the chat, but the location is an option of the phone
    // and has to be given again.
    dario.emplace(world, PhoneOptions{.location = "20.6600,-87.0830", .folder = folder});
    dario->wait_for_screen(screens::driver_console);
    open(*dario, dario_control);
    // Leaves time for the messages to be fetched again, which must not show them twice.
    dario->pass(10);
    const std::vector<std::string> texts = dario->texts();
    for (const char* text : {"I have a dog with me.", "It can ride in front."})
        EXPECT_EQ(std::count(texts.begin(), texts.end(), text), 1) << text;
    EXPECT_EQ(messages("group_concat(read_by_users)"), "|User1|User2|,|User2|User1|");
    ana->key("back");
    ana->touch("img_back_to_main_menu");
    ana_goes_to_trip();
    dario_says("I see you.");
    open(*ana, ana_control);
    ana->wait_for("I see you.");
}

TEST_F(ChatJourney, IsOnAllPhonesOfAUser) {
    meet();
    both_open();
    ana_says("I have a dog with me.");
    dario_says("It can ride in front.");
    ana->wait_for("It can ride in front.");
    Phone tablet(world);  // as empty as a phone whose user has signed off and comes back
    // After the swap "ana" is the empty phone, and "tablet" the one that is signed in with the
    // chat open. What she sees from here on must have come from the server.
    std::swap(*ana, tablet);
    ana->sign_in("ana@demo.test");
    ana_goes_to_trip();
    open(*ana, ana_control);
    ana->wait_for("I have a dog with me.");
    EXPECT_TRUE(ana->sees("It can ride in front."));
    dario_says("I see you.");
    for (Phone* phone : {&*ana, &tablet}) phone->wait_for("I see you.");
    ana_says("Good!");
    tablet.wait_for("Good!");
    const std::vector<std::string> texts = ana->texts();
    // Her own message also comes back to her from the server and must not be added to the one
    // already on the screen.
    EXPECT_EQ(std::count(texts.begin(), texts.end(), "Good!"), 1);
}

TEST_F(ChatJourney, TellsTheDayAsItsReaderSaysIt) {
    meet();
    dario.reset();
    open(*ana, ana_control);
    ana_says("I am here.");
    ana->wait_until([&] { return messages("COUNT(*)") == "1"; }, "the message");
    // The modifier takes noon as local time and turns it into UTC, so six hours west of it the
    // column gets 20241231180000. The reader's phone has to turn it back to name the right day.
    world.run(
        "UPDATE __Chat_Messages SET post_yyyymmddhhmmss=strftime('%Y%m%d%H%M%S','2024-12-31 12:00','utc')");
    const std::pair<const char*, const char*> cases[] = {
        {"en", "December 31 2024"}, {"es", "31 de diciembre de 2024"}, {"pt", "31 de dezembro de 2024"}};
    for (const auto& [language, day] : cases) {
        Phone reader(world, {.location = "20.6600,-87.0830", .language = language});
        reader.sign_in("dario@demo.test");
        reader.open_screen(screens::driver_console);
        open(reader, dario_control);
        reader.wait_for(day);
        reader.picture(std::string("chat_day_") + language);
    }
}

// They share the name of the conversation, and nothing of what was said in it.
TEST_F(ChatJourney, TheNextDriverOfTheSameCarKnowsNothing) {
    meet();
    dario.reset();
    open(*ana, ana_control);
    ana_says("The key is under the mat.");
    ana->wait_until([&] { return messages("COUNT(*)") == "1"; }, "the message");
    ana->pass(1);
    set("ORDER_TYPE='Ride Cancelled by Driver', TEMPORARY_TRANSACTION_CODE='OLD'");
    ana->read_news("The Order has been cancelled by the driver");
    // The first order has just been given the code OLD, by which this statement finds it. The copy
    // gets ABC and keeps the passenger, the places and the fare, and then goes to another driver
    // in the same car.
    world.run(
        "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, TEMPORARY_TRANSACTION_CODE, VEHICLE_TYPE, "
        "PAYMENT_METHOD, CREDIT_CARD, ADR1, LAT1, LON1, ADR2, LAT2, LON2, AMOUNT_TOTAL_PAID, OTP, OTP2) "
        "SELECT KIND, 'Ride Pending', PASSENGER_ID, 'ABC', VEHICLE_TYPE, PAYMENT_METHOD, CREDIT_CARD, ADR1, "
        "LAT1, LON1, ADR2, LAT2, LON2, AMOUNT_TOTAL_PAID, OTP, OTP2 FROM Orders "
        "WHERE TEMPORARY_TRANSACTION_CODE='OLD'");
    set("ORDER_TYPE='Ride in Progress', DRIVER_ID=5, VEHICLE_ID=1, PLAN_NAME='Conductor 15%'");
    Phone eva(world, {.location = "20.6600,-87.0830"});
    eva.sign_in("eva@demo.test");
    eva.open_screen(screens::driver_console);
    open(eva, dario_control);
    ana_goes_to_trip();
    open(*ana, ana_control);
    say(eva, "Driver_Passenger2", "Here I am.");
    ana->wait_for("Here I am.");
    // The old text is gone for Ana too, although she wrote it herself.
    for (Phone* phone : {&*ana, &eva}) EXPECT_FALSE(phone->sees("The key is under the mat."));
}

TEST_F(ChatJourney, TellsOfNewsAndEndsWithTheTrip) {
    meet();
    open(*ana, ana_control);
    ana_says("Hello?");
    dario->pass(5);
    EXPECT_FALSE(dario->sees("Hello?"));
    dario->touch(dario_control);
    EXPECT_TRUE(dario->sees("Hello?"));
    dario->key("back");
    EXPECT_FALSE(dario->sees("Hello?"));
    ana->type("textbox__Chat_Driver_Passenger_text", "I am");
    ana->key("back");
    ana->key("back");
    ana->touch(ana_control);
    EXPECT_EQ(ana->text("textbox__Chat_Driver_Passenger_text"), "I am");
    ana->touch("img__chat_Driver_Passenger_attach");

    // Her next request for messages stays unanswered until the trip has begun. The answer then
    // arrives after the chat has closed, and must neither show anything nor mark his message as
    // read: its list keeps "|User2|" alone.
    ana->hold_answers("__Chat_Get_Messages");
    ana->pass(4);
    dario->touch(dario_control);
    dario_says("I have found you.");
    set("TRIP_STARTED_BY_DRIVER='T', TRIP_STARTED_BY_PASSENGER='T'");
    ana->wait_for_screen(screens::trip);
    ana->let_answers("__Chat_Get_Messages");
    ana->pass(10);
    EXPECT_FALSE(ana->sees("Hello?"));
    EXPECT_EQ(world.value("SELECT read_by_users FROM __Chat_Messages WHERE user_id='User2'"), "|User2|")
        << "nobody asks any more";
}

TEST_F(ChatJourney, KeepsWhatIsTypedWhenItsScreenIsLeft) {
    meet();
    open(*ana, ana_control);
    ana->type("textbox__Chat_Driver_Passenger_text", "I am");
    ana->open_screen(screens::home);
    ana->open_screen(screens::driver_coming);
    ana->touch(ana_control);
    EXPECT_EQ(ana->text("textbox__Chat_Driver_Passenger_text"), "I am");
}

TEST_F(ChatJourney, EndsForTheDriverWhoseJobIsCancelled) {
    meet();
    open(*dario, dario_control);
    // The job is cancelled while he is recording. Lifting the finger afterwards must not bring up
    // the preview with its "Send".
    dario->press("img__chat_Driver_Passenger2_record");
    set("ORDER_TYPE='Ride Cancelled by Customer'");
    dario->wait_for("The Order has been cancelled by the passenger");
    dario->release();
    EXPECT_FALSE(dario->shows("img_hide_chat"));
    EXPECT_FALSE(dario->shows(dario_control));
    EXPECT_FALSE(dario->sees("Send"));
}

TEST_F(ChatJourney, CarriesPictures) {
    meet();
    both_open();
    ana->touch("img__chat_Driver_Passenger_attach");
    ana->picture("chat_attach");
    ana->touch("label_attach_gallery");  // the words belong to the icon
    ana->picture("chat_gallery");
    // The picture is uploaded before its message is stored. With the upload lost there is no
    // message yet, so Dario can't be told of a picture that isn't there.
    ana->lose_requests("/upload_dedazozeve.php");
    // His first download fails as well, which keeps the placeholder on his screen long enough to
    // be seen before the picture replaces it.
    dario->lose_answers("users_image/notification_");
    ana->touch("img__photo_1");
    ana->wait_for("Not sent\nSend again");
    EXPECT_EQ(messages("COUNT(*)"), "0");
    ana->wait_until([&] { return messages("COUNT(*)") == "1"; }, "the picture");
    const std::string picture = "img_notification_" + messages("number") + ".jpg";
    dario->wait_until([&] { return dario->shows("img_wait_notification_" + messages("number") + ".jpg"); },
                      "its place");
    dario->picture("chat_picture_missing");
    dario->wait_until([&] { return dario->shows(picture); }, "the picture");
    ana->picture("chat_picture_ana");
    dario->picture("chat_picture_dario");
    dario->touch(picture);
    dario->picture("chat_picture_large");
    dario->key("back");
    EXPECT_TRUE(dario->shows(picture));
}

TEST_F(ChatJourney, CarriesVoiceNotes) {
    meet();
    both_open();
    const std::string record = "img__chat_Driver_Passenger_record";
    ana->press(record);
    ana->pass(2);
    ana->picture("chat_recording");
    ana->release();
    ana->picture("chat_preview");
    EXPECT_TRUE(ana->sees("00:02"));
    ana->touch("Cancel");
    // Pulling the finger away from the button before lifting it drops the recording, without a
    // preview.
    ana->drag(166, 888, 300, 500);
    EXPECT_FALSE(ana->sees("Send")) << "dropped";
    ana->press(record);
    ana->pass(75);
    ana->release();
    // The preview stays while the chat is closed, so the note can still be sent afterwards.
    ana->key("back");
    ana->touch(ana_control);
    ana->touch("Send");
    dario->wait_for("01:15");
    const std::string note = "notification_" + messages("number") + ".wav";
    dario->wait_until([&] { return dario->shows("img_" + note); }, "the note");
    dario->touch("img_" + note);
    dario->pass(5);
    dario->picture("chat_playing");
    EXPECT_EQ(dario->text("label_" + note), "00:05");
    dario->touch("img_" + note);
    dario->pass(5);
    EXPECT_EQ(dario->text("label_" + note), "00:05") << "paused";
    dario->touch("img_" + note);
    // Five seconds have been played, and 5 + 71 = 76 is past the 75 of the note. It has therefore
    // ended, and the label shows the whole length again.
    dario->pass(71);
    EXPECT_EQ(dario->text("label_" + note), "01:15") << "at its beginning again";
    // Of three recordings one was cancelled and one dropped, so a single message remains.
    EXPECT_EQ(messages("COUNT(*)"), "1");
}

TEST_F(ChatJourney, ANoteEndsWhereNoPhoneCouldPlayMore) {
    meet();
    open(*ana, ana_control);
    ana->press("img__chat_Driver_Passenger_record");
    // One second beyond the limit: the recording stops by itself at 05:00 with the finger still
    // down, and what was recorded can be sent.
    ana->pass(5 * 60 + 1);
    EXPECT_TRUE(ana->sees("05:00"));
    ana->release();
    ana->touch("Send");
    ana->wait_until([&] { return messages("COUNT(*)") == "1"; }, "the note");
}

// Another phone can send whatever it likes.
TEST_F(ChatJourney, TellsOfWhatItCannotShowOrPlay) {
    meet();
    open(*ana, ana_control);
    ana->touch("img__chat_Driver_Passenger_attach");
    ana->touch("label_attach_gallery");
    ana->touch("img__photo_1");
    ana->wait_until([&] { return messages("COUNT(*)") == "1"; }, "the picture");
    // Replaces the file of the newest message, so it has to run before the next message is stored.
    // The stream is a temporary that closes at the end of its statement; resize_file() then fills
    // the file up with zeros to the wanted size.
    const auto put_in_place = [&](const std::string& ending, const std::string& bytes, uintmax_t size) {
        const std::string file = world.folder() + "/users_image/notification_" +
                                 world.value("SELECT number FROM __Chat_Messages ORDER BY id DESC") + ending;
        std::ofstream(file, std::ios::binary) << bytes;
        std::filesystem::resize_file(file, size);
    };
    put_in_place(".jpg", "\xFF\xD8\xFF\xD9", 21'000'000);
    ana->press("img__chat_Driver_Passenger_record");
    ana->pass(2);
    ana->release();
    ana->touch("Send");
    ana->wait_until([&] { return messages("COUNT(*)") == "2"; }, "the note");
    // The length of 24 is given because the bytes contain zeros, at the first of which a plain
    // literal would end.
    const std::string hours{".snd\0\0\0\x18\xFF\xFF\xFF\xFF\0\0\0\1\0\0\x1F\x40\0\0\0\1", 24};
    put_in_place(".wav", hours, 33'000'000);

    // Dario opens the chat after both files have been replaced, so his phone never gets to see the
    // original ones.
    open(*dario, dario_control);
    dario->wait_for("This picture can't be opened.");
    const std::string note =
        "img_notification_" + world.value("SELECT number FROM __Chat_Messages ORDER BY id DESC") + ".wav";
    dario->wait_until([&] { return dario->shows(note); }, "the note");
    dario->picture("chat_refused_picture");
    dario->touch(note);
    EXPECT_TRUE(dario->sees("This voice message can't be played."));
    dario->picture("chat_refused_note");
}

TEST_F(ChatJourney, FitsASmallPhone) {
    // The size goes to both phones, as meet() passes the same options on.
    meet({.width = 360, .height = 640});
    both_open();
    ana_says("Estoy en la esquina, junto a la panadería. ¿Cuánto tardas?");
    dario->wait_for("Estoy en la esquina, junto a la panadería. ¿Cuánto tardas?");
    ana->picture("chat_small");
    ana->touch("img__chat_Driver_Passenger_attach");
    ana->picture("chat_small_attach");
}

}  // namespace

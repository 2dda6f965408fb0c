#include "screens/chat/conversation.h"

#include <algorithm>
#include <utility>

#include "app/display/device.h"
#include "app/display/timers.h"
#include "app/display/visit.h"
#include "app/platform/messaging.h"
#include "app/platform/photos.h"
#include "app/platform/settings.h"
#include "app/platform/transfers.h"
#include "app/values/dates.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "app/values/storage.h"
#include "app/values/text.h"
#include "conversation.sql.h"
#include "screens/chat/voice_notes.h"
#include "screens/ride/trips.h"

namespace app {

static std::string compact(const std::string& date_time) {
    std::string digits = date_time;
    std::erase_if(digits, [](char c) { return c < '0' || c > '9'; });
    return digits;
}

constexpr int most_quiet = 4;  // questions without news

std::string chat_recording(const std::string& number) { return "$T_" + chat_file(number, ".aac"); }

static std::string chat_user() { return "User" + _Str(UserID); }

Conversation::Conversation(const std::string& name, const Trip& trip, std::function<void(bool)> on_change)
    : name_(name),
      on_change_(std::move(on_change)),
      Resp_Messages_Received_("_Resp_Chat_" + name + "_ASP_Messages_Received" + trip.code),
      Resp_Messages_("_Resp_Chat_" + name + "_Messages" + trip.code),
      Confirmation_Data_("_" + name + "_Confirmation_Data" + trip.code),
      Confirmation_ReadDate_Updated_("_" + name + "_Confirmation_ReadDate_Updated" + trip.code),
      trip_(trip),
      id_("Vehicle_Id_" + trip.vehicle_id + "_Passenger_Id_" + _Str(trip.passenger.id)),
      user_(chat_user()),
      messages_(messages_of_history(_Read_From_Disk(history_key()))) {
    for (const ChatMessage& message : messages_) known_.insert(message.id);
    send_next();
    listen();
}

// ---- its life

bool Conversation::goes_on() const {
    const Trip* now = find_trip(trip_.code);
    return now && !now->is_started && !now->is_over() && user_ == chat_user();
}

// An answer that comes after its end changes nothing.
std::function<void()> Conversation::while_it_runs(std::function<void()> work) {
    return [this, lives = std::weak_ptr(lives_), work = std::move(work)] {
        if (!lives.expired() && goes_on()) whatever_shows(work);
    };
}

// What a passenger has said to the former driver of a vehicle doesn't show beside the present one's name.
std::string Conversation::history_key() const {
    return "$T__chat_" + name_ + "_" + id_ + "_" + user_ + "_Driver_Id_" + _Str(trip_.driver.id) + "_.txt";
}

void Conversation::keep(const ChatMessage& message) {
    _Append_To_Disk(history_key(), history_record(message));
}

// ---- what both say. The chat endpoint tells that there is something which this user hasn't read on any of
// his phones. It knows no trips, and not which phone has said what: the conversation itself comes by a
// statement. That is asked now and then also without news, for what the user says and reads on another phone.

// One question at a time, and a pause between them.
void Conversation::listen() {
    _Plain_Request("/__Chat_Get_Messages.asp",
                   {{"Pwd", _ASP_Pwd},
                    {"Db", _ASP_Db},
                    {"id", user_},
                    {"Chat_Id", id_},
                    {"auto_Messages_Table_Name", "__Chat_Messages"},
                    {"auto_Messages_Chat_Group_Field_Name", "chat_id"},
                    {"auto_Messages_Chat_Read_by_Users_Field_Name", "read_by_users"},
                    {"auto_Messages_Chat_PostDate_Field_Name", "post_yyyymmddhhmmss"}},
                   Resp_Messages_Received_, while_it_runs([this] { hear(); }));
}

void Conversation::hear() {
    const bool is_answered = Resp_Messages_Received_.done();
    const std::string unread = is_answered ? unread_messages(Resp_Messages_Received_) : "";
    if (is_answered && _Timer() >= next_try_) send_next();  // there is a network again
    if (unread.empty() && ++quiet_ < most_quiet) return pause();
    read(unread);
}

void Conversation::read(const std::string& unread) {
    const auto told = while_it_runs([this, unread] {
        if (Resp_Messages_.failed()) return pause();
        quiet_ = 0;
        take(messages_of(Resp_Messages_.DB_REC));
        unread.empty() ? pause() : mark_read(unread);
    });
    _DB_Retrieve_Light(_Server_URL, sql::chat_messages,
                       {{"c_id", id_}, {"user_id", user_}, {"ids", unread}, {"after", newest_}},
                       Resp_Messages_, told, either_way);
}

static void beep() { _Play_Sound("_chat_beep.mp3"); }

void Conversation::take(const std::vector<ChatMessage>& told) {
    bool is_changed = false, is_new = false, is_news = false;
    for (const ChatMessage& message : told) {
        newest_ = std::max(newest_, _Val(message.id));
        if (message.sender.empty() || !known_.insert(message.id).second) continue;
        is_changed = true;
        if (ChatMessage* said_here = find(message.number)) {
            arrived(*said_here, message.id);
            continue;
        }
        keep(message);
        messages_.push_back(message);
        is_new = true;
        is_news = is_news || !is_mine(message);
    }
    if (is_new) beep();
    if (is_changed) on_change_(is_news);
}

void Conversation::mark_read(const std::string& ids) {
    _DB_Retrieve_Light(
        _Server_URL, sql::chat_messages_read,
        {{"ids", ids}, {"user_id", user_}, {"yyyymmddhhmmss", compact(_Date_Time24_UTC())}, {"c_id", id_}},
        Confirmation_ReadDate_Updated_, while_it_runs([this] { pause(); }), either_way);
}

void Conversation::pause() {
    constexpr double pause_ms = 1500;  // so an answer arrives within two seconds
    _Timer_Create(pause_ms, while_it_runs([this] { listen(); }));
}

// ---- what this one says

// What has to be at the server before the message.
static std::string file_of(const ChatMessage& message) {
    return message.is_voice() ? chat_recording(message.number) : "$T_" + message.content;
}

// An earlier trip of the same two people is over, and a file can go with the other temporary ones.
Conversation::State Conversation::state_of(const ChatMessage& message) const {
    if (!message.id.empty() || message.number.empty()) return State::arrived;
    const bool can_go = message.trip == trip_.id && (message.is_text() || _Exists(file_of(message)));
    if (!can_go) return State::lost;
    return is_held_up_ ? State::held_up : State::on_its_way;
}

std::vector<ChatMessage> Conversation::unsent() const {
    std::vector<ChatMessage> found;
    for (const ChatMessage& message : messages_)
        if (message.trip == trip_.id && state_of(message) != State::arrived) found.push_back(message);
    return found;
}

ChatMessage* Conversation::find(const std::string& number) {
    const auto found = std::find_if(messages_.begin(), messages_.end(), [&](const ChatMessage& message) {
        return message.number == number && !number.empty();
    });
    return found == messages_.end() ? nullptr : &*found;
}

void Conversation::add(ChatMessage message) {
    if (!goes_on()) return;
    message.sender = user_;
    message.name = replace_plain(_User_Full_Name, "|", " ");
    message.posted = compact(_Date_Time24());
    message.trip = trip_.id;
    keep(message);
    messages_.push_back(message);
    send_again();
}

void Conversation::say(const std::string& text) {
    add({.number = new_order_number(), .content = replace_plain(text, "\r", "")});
}

void Conversation::send_picture(const std::string& number) {
    const std::string file = chat_file(number, ".jpg");
    const auto [width, height] = _Get_Image_Size("$T_" + file);
    add({.number = number, .content = file, .width = width, .height = height});
}

void Conversation::send_voice(const std::string& number, double length) {
    const std::string file = chat_file(number, ".wav");
    _Copy_File(chat_recording(number), "$T_" + file);  // to be heard here, too
    add({.number = number, .content = file, .length = length});
}

void Conversation::send_again() {
    is_held_up_ = false;
    send_next();
    on_change_(false);
}

void Conversation::send_next() {
    if (!on_its_way_.empty()) return;
    for (const ChatMessage& message : messages_) {
        const State state = state_of(message);
        if (state != State::on_its_way && state != State::held_up) continue;
        on_its_way_ = message.number;
        return send(message);
    }
}

// Its file goes first: nobody hears of a picture that the server doesn't have.
void Conversation::send(const ChatMessage& message) {
    const auto next = while_it_runs([this, number = message.number] { insert(number); });
    const auto give_up = while_it_runs([this, number = message.number] { failed(number); });
    if (message.is_text()) return next();
    if (message.is_voice()) return upload_recording(file_of(message), next, give_up);
    _Upload_File(file_of(message), [next, give_up](const Transfer& upload) {
        if (upload.done) next();
        if (upload.failed) give_up();
    });
}

void Conversation::insert(const std::string& number) {
    const ChatMessage& message = *find(number);
    _DB_Retrieve_Light(_Server_URL, sql::add_chat_message,
                       {{"c_id", id_},
                        {"message", enciphered_body(message)},
                        {"yyyymmddhhmmss", compact(_Date_Time24_UTC())},
                        {"user_id", user_},
                        {"w_img", message.width},
                        {"h_img", message.height},
                        {"audio_length", message.length},
                        {"number", number}},
                       Confirmation_Data_, while_it_runs([this, number] { inserted(number); }), either_way);
}

static void tell_other_person(const Trip& trip) {
    const bool drives = trip.is_mine_to_drive();
    _Send_Whatsapp(_W_Notification_Sound_New_Chat_Message, drives ? trip.passenger.phone : trip.driver.phone,
                   _W_Notification_Sound_New_Chat_Message_T, drives ? _User_Full_Name : "Conductor",
                   drives ? "conductor" : "pasajero");
}

void Conversation::inserted(const std::string& number) {
    if (!Confirmation_Data_.found()) return failed(number);
    arrived(*find(number), Confirmation_Data_["ID"]);
    send_next();
    on_change_(false);
}

// Told by the answer to it or, when that gets lost, with all that was said.
void Conversation::arrived(ChatMessage& message, const std::string& id) {
    if (!message.id.empty()) return;
    message.id = id;
    keep(message);
    if (message.is_voice()) _Delete_File(chat_recording(message.number));
    if (on_its_way_ == message.number) on_its_way_ = "";
    is_held_up_ = false;
    next_try_ = pause_ms_ = 0;
    beep();
    tell_other_person(trip_);
}

// The next answer for which there is a network sends it again, but not each time when it is the message that
// the server doesn't take.
void Conversation::failed(const std::string& number) {
    constexpr double first_pause_ms = 2000, longest_pause_ms = 60000;
    if (on_its_way_ != number) return;  // it has arrived all the same
    on_its_way_ = "";
    is_held_up_ = true;
    quiet_ = most_quiet;  // it may have arrived, and only its answer got lost
    pause_ms_ = std::clamp(2 * pause_ms_, first_pause_ms, longest_pause_ms);
    next_try_ = _Timer() + pause_ms_;
    on_change_(false);
}

}  // namespace app

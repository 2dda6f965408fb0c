/*
 * Sends template, text and push messages through a gateway and e-mails through the server, and
 * translates lists of texts. The gateway messages share one form, built by message_text and posted
 * by send_to_gateway; an e-mail packs its values into the address of the request instead.
 * Translations are kept on the device, so only texts without a kept one go to the service. Sending
 * and translating both end in a callback, and a text that could not be translated comes back as it
 * was.
 */
#include "app/platform/messaging.h"

#include <memory>

#include "app/display/device.h"
#include "app/values/build_settings.h"
#include "app/values/encoding.h"
#include "app/values/json.h"
#include "app/values/numbers.h"
#include "app/values/phone_number.h"
#include "app/values/storage.h"
#include "app/values/text.h"

namespace app {

std::string _Clickatell_SMS_Key, _Google_Cloud_Key, _Base_Language_Code = "es";
// These pairs come first in each e-mail request, before the purpose and the recipient.
Parameters _Email_Parameters;

namespace {

engine::HttpRequest json_request(const std::string& url, const std::string& body) {
    engine::HttpRequest request;
    request.method = "POST";
    request.url = url;
    request.headers = {{"Content-Type", "application/json; charset=utf-8"}};
    request.body = body;
    request.timeout_seconds = _default_network_timer_secs;
    return request;
}

void send_message(engine::HttpRequest request, Response& response, std::function<void()> on_sent) {
    response.expect(answers::no_error);
    request_text(std::move(request), response, std::move(on_sent));
}

// The network may repeat a request by itself: this number tells the server that it is the same message.
std::string message_number() { return _Random_Digits(15); }

// For requests whose reply nobody reads.
Response& unread_reply() {
    // Static, so that it is still there when an answer comes after the caller has returned. Such
    // requests share it, so what it holds cannot be tied to one of them.
    static Response reply{"_Unread_Reply"};
    return reply;
}

// A number that was stored as it was typed may lack its country's code.
std::string digits_of(const std::string& phone) { return replace_plain(full_number(phone), "+", ""); }

Tree fields(const Parameters& values) {
    Tree tree = Tree::fields();
    // Empty values are left out, and callers count on it: they pass empty text for a header,
    // template or parameter that they do not have.
    for (const auto& [name, value] : values)
        if (!value.text().empty()) tree.add(name, value);
    return tree;
}

std::string message_text(const std::string& channel, const std::string& target, const std::string& name,
                         const Parameters& values) {
    // The message number is drawn here, once for each message built. Building the same message
    // again makes it a new one for the server.
    Tree message =
        fields({{"channel", channel}, {"target", target}, {"template", name}, {"number", message_number()}});
    message.add("values", fields(values));
    return _Json_Prettify(message);
}

}  // namespace

void send_to_gateway(const std::string& message, const std::string& key, Response& response,
                     std::function<void()> on_sent) {
    engine::HttpRequest request = json_request(service(build::message_gateway) + "/Gateway/Message", message);
    // Without a key the request has no Authorization header at all, not an empty one.
    if (!key.empty()) request.headers.emplace_back("Authorization", key);
    send_message(std::move(request), response, std::move(on_sent));
}

std::string template_message(const std::string& system, const std::string& phone, const std::string& name,
                             const List& texts, const std::string& header) {
    Parameters values{{"system", system}, {"header", header}};
    // The names are the places in the list, counted from 1. An empty text drops out later but does
    // not shift the rest: of three texts with the second empty, 1 and 3 are sent.
    for (double i = 1; i <= texts.count(); ++i) values.emplace_back(_Str(i), texts[i]);
    return message_text("template", digits_of(phone), name, values);
}

std::string pairs_text(const Parameters& parameters) {
    std::string text;
    for (const auto& [name, value] : parameters) {
        std::string clean = value;
        // Braces mark where a pair begins and ends, so a value must not hold any: the name A with
        // the value x{y}z becomes {A:xyz}. Names are taken as they are.
        std::erase_if(clean, [](char c) { return c == '{' || c == '}'; });
        text += "{" + name + ":" + clean + "}";
    }
    return text;
}

void _Send_Email(const std::string& purpose, const std::string& recipient, const Parameters& values,
                 Response& response, std::function<void()> on_sent) {
    Parameters pairs = _Email_Parameters;
    pairs.insert(pairs.end(), {{"Email_Purpose", purpose}, {"Customer_Email", recipient}});
    for (size_t i = 0; i < values.size(); ++i) {
        // Names and values go as numbered pairs from 1 on: the first becomes Param_Name1 and
        // Param_Value1.
        const std::string number = std::to_string(i + 1);
        pairs.emplace_back("Param_Name" + number, values[i].first);
        pairs.emplace_back("Param_Value" + number, values[i].second);
    }
    pairs.emplace_back("number", message_number());
    engine::HttpRequest request;
    request.url = _Server_URL + "/Send_Email_Template?" + _DB_Data64(pairs_text(pairs));
    request.timeout_seconds = _default_network_timer_secs;
    send_message(std::move(request), response, std::move(on_sent));
}

void _Send_Email(const std::string& purpose, const std::string& recipient, const Parameters& values) {
    _Send_Email(purpose, recipient, values, unread_reply());
}

void _Send_Whatsapp(const std::string& system, const std::string& phone, const std::string& name,
                    const std::string& header, const std::string& p1, const std::string& p2,
                    const std::string& p3, const std::string& p4, Response& response,
                    std::function<void()> on_sent) {
    send_to_gateway(template_message(system, phone, name, {p1, p2, p3, p4}, header), "", response,
                    std::move(on_sent));
}

void _Send_Whatsapp(const std::string& system, const std::string& phone, const std::string& name,
                    const std::string& p1, const std::string& p2, const std::string& p3) {
    _Send_Whatsapp(system, phone, name, "", p1, p2, p3, "", unread_reply());
}

void _Clickatell_SMS(const std::string& key, const std::string& phone, const std::string& text,
                     Response& response, std::function<void()> on_sent) {
    // The empty name leaves the template out of the message. Each plus sign in the text becomes a
    // space: 2+1 is sent as 2 1.
    send_to_gateway(message_text("sms", digits_of(phone), "", {{"text", replace_plain(text, "+", " ")}}), key,
                    response, std::move(on_sent));
}

void _Notification_System_Version_A_Message(const std::string& recipient, const std::string& url,
                                            const std::string& path, const std::string& sound) {
    // The recipient goes in unchanged, not through digits_of as phone numbers do.
    send_to_gateway(
        message_text("push", recipient, "voice note", {{"url", url}, {"path", path}, {"sound", sound}}), "",
        unread_reply());
}

namespace {

// The service answers in markup: what it escapes there is plain again where people read it.
std::string without_escapes(std::string text) {
    // The ampersand has to come last. Replaced first, it would turn &amp;lt; into &lt; and then
    // into <, though the text meant the characters &lt; themselves.
    constexpr std::pair<const char*, const char*> escapes[] = {
        {"&quot;", "\""}, {"&#39;", "'"}, {"&lt;", "<"}, {"&gt;", ">"}, {"&amp;", "&"}};
    for (const auto& [escaped, plain] : escapes) text = replace_plain(text, escaped, plain);
    return text;
}

// The texts of one call that the device has no translation for, with their places in the list.
struct Translation {
    List texts;
    std::string target;
    // Counted from 1, and in the order in which the texts are sent; take_reply relies on that
    // order to match the answers.
    std::vector<double> pending;
    std::function<void(const List&)> on_done;
    Response reply{"_Translation"};

    std::string kept_as(const std::string& text) const {
        // The name depends on the target and the original text, not on the source language. The
        // hash gives texts of any length and content a short name.
        return "$D__word_" + target + "_" + _Sha256(text) + ".txt";
    }

    void take_kept() {
        for (double i = 1; i <= texts.count(); ++i) {
            // An empty text is neither looked up nor sent, and stays empty in the result.
            if (texts[i].empty()) continue;
            const std::string kept = _Read_From_Disk(kept_as(texts[i]));
            if (kept.empty()) {
                pending.push_back(i);
            } else {
                texts.set(i, kept);
            }
        }
    }

    void take_reply() {
        const Tree answer = reply.done() ? _Json_to_Array(reply) : Tree();
        const Tree& translations = answer["data"]["translations"];
        for (size_t i = 0; i < pending.size(); ++i) {
            // Answers count from 1 and follow the order of pending. If texts 2 and 5 were sent,
            // the second answer belongs to text 5.
            const Tree& translation = translations[static_cast<double>(i + 1)];
            const std::string translated = without_escapes(translation["translatedText"]);
            // The text keeps its original wording and nothing is saved, so a later call asks for
            // it again.
            if (translated.empty()) continue;
            // Saved before the text is replaced, because the file name is made from the original.
            _Save_To_Disk(kept_as(texts[pending[i]]), translated);
            texts.set(pending[i], translated);
        }
    }

    engine::HttpRequest request(const std::string& key) const {
        Tree body = Tree::fields();
        Tree& questions = body.add("q", Tree::list());
        for (const double place : pending) questions.add(texts[place]);
        body.add("target", target);
        engine::HttpRequest request = json_request(
            service(build::translation_service) + "/language/translate/v2?key=" + _Encode_URL(key),
            _Json_Prettify(body));
        request.headers.emplace_back("Accept-Language", "en-US");
        // Replaces the usual limit that json_request has set.
        request.timeout_seconds = 180;
        return request;
    }
};

}  // namespace

void _Translate_Google(List texts, const std::string& source, const std::string& target,
                       std::function<void(const List&)> on_done, const std::string& key) {
    const std::string device = _System_Language_Code();
    // Shared with the callback below, which keeps the texts and the reply alive until the answer
    // has been read.
    auto translation = std::make_shared<Translation>();
    translation->texts = std::move(texts);
    translation->target = target.empty() ? device : target;
    translation->on_done = std::move(on_done);
    const std::string& from = source.empty() ? device : source;
    // With equal languages, whatever their case, nothing becomes pending, and the texts go back
    // unchanged.
    if (_Lcase(from) != _Lcase(translation->target)) translation->take_kept();
    // Here on_done runs before this call returns, otherwise only after the reply; callers must be
    // ready for both.
    if (translation->pending.empty()) {
        if (translation->on_done) translation->on_done(translation->texts);
        return;
    }
    static std::string _Google_Translation_Key;
    // A key given once also serves later calls that bring none. Until then _Google_Cloud_Key is
    // used.
    if (!key.empty()) _Google_Translation_Key = key;
    const std::string& own_key = _Google_Translation_Key;
    const engine::HttpRequest request = translation->request(own_key.empty() ? _Google_Cloud_Key : own_key);
    request_text(request, translation->reply, [translation] {
        translation->take_reply();
        if (translation->on_done) translation->on_done(translation->texts);
    });
}

void _Translate_Text(const std::string& text,
                     std::function<void(const std::string&, const std::string&)> on_done) {
    const std::string device = _System_Language_Code();
    const bool speaks_other = _Lcase(device) != _Lcase(_Base_Language_Code);
    // Translates from the device's language into the base one, or into English where both are the
    // same. With the base es, a device set to de asks for es, and one set to es asks for en.
    _Translate_Google({text}, device, speaks_other ? _Base_Language_Code : "en",
                      [text, on_done = std::move(on_done)](const List& translated) {
                          if (on_done) on_done(text, translated[1]);
                      });
}

}  // namespace app

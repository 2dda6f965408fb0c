/*
 * Calls the messaging functions against a small server of its own, which answers each POST with
 * `reply`, keeps its parsed body in `asked` and decodes mail requests into `email`. A test sets
 * the reply, makes the call, pumps until the completion has run, and then compares what the server
 * received with what the caller was told. `asked` holds just the latest POST, so a check on it has
 * to come before the next request.
 */
#include "app/platform/messaging.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "app/values/encoding.h"
#include "app/values/globals.h"
#include "app/values/json.h"
#include "app/values/storage.h"
#include "tests/small_server.h"

using namespace app;

namespace {

class Messaging : public testing::Test {
  protected:
    void SetUp() override {
        std::filesystem::remove_all(folder);
        _Set_Device_Folders({folder + "/documents/", folder + "/temporary/", folder + "/resources/"});
        // The pattern takes whatever path a gateway posts to. `requests` counts the posts, which
        // lets a test prove that nothing was sent.
        server.routes.Post(".*", [this](const httplib::Request& request, httplib::Response& response) {
            asked = _Json_to_Array(request.body);
            ++requests;
            response.set_content(reply, "application/json");
        });
        server.routes.Get("/Send_Email_Template",
                          [this](const httplib::Request& request, httplib::Response& response) {
                              // The value is cut out of the raw target, since reading it as a
                              // parameter would turn a '+' of the base64 into a space.
                              email = _Dec_base64(request.target.substr(request.target.find('=') + 1));
                              response.set_content("OK", "text/plain");
                          });
        server.open();
    }
    void TearDown() override {
        // The cut is a state of the engine and outlives the fixture, so it is undone here even
        // after a failed ASSERT.
        engine::http_cut_network(false);
        std::filesystem::remove_all(folder);
    }

    List translate(const List& texts, const std::string& source, const std::string& target) {
        bool ready = false;
        List result;
        _Translate_Google(texts, source, target, [&](const List& translated) {
            result = translated;
            ready = true;
        });
        EXPECT_TRUE(pump_until([&] { return ready; }));
        return result;
    }

    const std::string folder = testing::TempDir() + "messaging_" + std::to_string(getpid());
    Tree asked;
    std::string email, reply = "OK";
    int requests = 0;
    Response response{"Resp_Message_Sent"};
    SmallServer server;
};

TEST_F(Messaging, GatewaysGetCleanNumbersAndReadableTexts) {
    bool sent = false;
    _Send_Whatsapp("system 1", "+52 984 100 0001", "welcome", "", "Ana \"A\"", "", "", "", response,
                   [&] { sent = true; });
    ASSERT_TRUE(pump_until([&] { return sent; }));
    EXPECT_TRUE(response.done());
    EXPECT_EQ(asked["channel"].value().text(), "template");
    // Plus sign and spaces are gone: "+52 984 100 0001" is sent as "529841000001".
    EXPECT_EQ(asked["target"].value().text(), "529841000001");
    EXPECT_EQ(asked["values"]["1"].value().text(), "Ana \"A\"");

    default_country_code = "+52";
    phone_length = 10;
    // With a length of 10, "9841000001" gets the 52 put before it, while "52 984.100.0001" has
    // twelve digits and already carries it. All three end as the same number.
    for (const char* stored : {"9841000001", "(984) 100-0001", "52 984.100.0001"}) {
        sent = false;
        _Clickatell_SMS("key", stored, "Su+Cod+1234", response, [&] { sent = true; });
        ASSERT_TRUE(pump_until([&] { return sent; }));
        EXPECT_EQ(asked["target"].value().text(), "529841000001") << stored;
    }
    EXPECT_EQ(asked["values"]["text"].value().text(), "Su Cod 1234");

    // The text of the answer decides. One that speaks of an error means failure, in plain text or
    // HTML; an empty answer counts as sent.
    for (const auto& [answer, is_sent] : {std::pair{"error: no credit left", false},
                                          {"<p>Error 57</p>", false},
                                          {"<p>Message sent</p>", true},
                                          {"", true}}) {
        sent = false;
        reply = answer;
        _Clickatell_SMS("key", "52984", "Su+Cod+1234", response, [&] { sent = true; });
        ASSERT_TRUE(pump_until([&] { return sent; }));
        EXPECT_EQ(response.done(), is_sent) << answer;
    }

    sent = false;
    engine::http_cut_network(true);
    _Clickatell_SMS("key", "52984", "Su+Cod+1234", response, [&] { sent = true; });
    ASSERT_TRUE(pump_until([&] { return sent; }));  // it runs in any case
    EXPECT_TRUE(response.failed());
}

TEST_F(Messaging, NoValueOfAnEmailAddsAPair) {
    _Email_Parameters = {{"_Email_Name_From", "Quorvia"}};
    // The braces in the value would close its pair and open another Customer_Email. They are
    // dropped, so the rest stays inside Param_Value1.
    _Send_Email("Notify user for reset password", "a@x", {{"URL", "x}{Customer_Email:thief@x"}}, response);
    ASSERT_TRUE(pump_until([&] { return response.done(); }));
    EXPECT_EQ(email.substr(0, email.find("{number:")),
              "{_Email_Name_From:Quorvia}{Email_Purpose:Notify user for reset password}{Customer_Email:a@x}"
              "{Param_Name1:URL}{Param_Value1:xCustomer_Email:thief@x}");
}

TEST_F(Messaging, EachTextIsTranslatedOnce) {
    // "ES" and "es" are one language, and an empty list holds nothing to translate, so neither
    // costs a request.
    EXPECT_EQ(translate({"Pan"}, "ES", "es"), (List{"Pan"}));
    EXPECT_EQ(translate({}, "es", "en"), List());
    EXPECT_EQ(requests, 0);

    // Two translations come back for three texts. They are dealt out in order past the empty text,
    // and "Sal", which gets none, stays as it was.
    reply = R"({"data":{"translations":[{"translatedText":"Bread"},{"translatedText":"Milk \"fresh\""}]}})";
    EXPECT_EQ(translate({"Pan", "", "Leche", "Sal"}, "es", "en"),
              (List{"Bread", "", "Milk \"fresh\"", "Sal"}));
    EXPECT_EQ(asked["target"].value().text(), "en");

    reply = "<html>refused</html>";
    // The reply can't be parsed, yet "Leche" is known from before. "Sal" was not stored
    // untranslated, so it is asked for again.
    EXPECT_EQ(translate({"Leche", "Sal"}, "es", "en"), (List{"Milk \"fresh\"", "Sal"}));
    EXPECT_EQ(asked["q"].count(), 1);  // only what the device doesn't know
    EXPECT_EQ(translate({"Pan", "Leche"}, "es", "en"), (List{"Bread", "Milk \"fresh\""}));
    EXPECT_EQ(requests, 2);
}

TEST_F(Messaging, TranslationsArePlainText) {
    reply =
        R"({"data":{"translations":[{"translatedText":""},{"translatedText":"Ann&#39;s bread &amp;lt; salt"}]}})";
    // An empty translation leaves the original. Entities are decoded once: "&amp;lt;" becomes
    // "&lt;" and not "<".
    EXPECT_EQ(translate({"~", "Pan de Ana &lt; sal"}, "es", "en"), (List{"~", "Ann's bread &lt; salt"}));
}

}  // namespace

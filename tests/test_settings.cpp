/*
 * Loads the app's settings from a local server and reads the outcome from the globals they set.
 * Each answer carries its running number as the key of the maps, so _LocationIQ_Key tells which
 * answer is in force, while columns holds the rest of the record and applied counts the callbacks.
 * The later tests hold answers back, cut the network or stop the clock to fix the order of events.
 */
#include "app/platform/settings.h"

#include <gtest/gtest.h>

#include <atomic>
#include <cstdlib>
#include <filesystem>

#include "app/display/screens.h"
#include "app/display/visit.h"
#include "app/platform/geofences.h"
#include "app/platform/location.h"
#include "app/values/encoding.h"
#include "app/values/globals.h"
#include "app/values/storage.h"
#include "engine/clock.h"
#include "tests/small_server.h"

using namespace app;

namespace {

const Screen checkout{{.number = 17}}, home{{.number = 4}};

// A server whose every answer is one settings record; its key of the maps is the answer's number.
class Settings : public testing::Test {
  protected:
    void SetUp() override {
        folder = (std::filesystem::temp_directory_path() / "settings_XXXXXX").string();
        ASSERT_TRUE(mkdtemp(folder.data()));
        _Set_Device_Folders({folder + "/documents", folder + "/temporary", ""});
        server.routes.Get("/test_data.asp", [this](const httplib::Request&, httplib::Response& response) {
            const std::string number = std::to_string(++loads);
            server.wait("load " + number);
            response.set_content(_Enc_base64("~~#v#~~_DB_REC={RECORDCOUNT=1,LOCATIONIQ_KEY={\"" + number +
                                             "\"}," + columns + "}"),
                                 "text/plain");
        });
        server.open();
        _ASP_Set_DB_Pwd("DodeRoz", "secret");
    }
    void TearDown() override {
        // The cut does not end with the fixture, so it is undone here, or the next test would
        // start offline.
        engine::http_cut_network(false);
        std::filesystem::remove_all(folder);
    }
    void load(const std::string& record) {
        columns = record;
        const int before = applied;
        Get_App_Settings(20, -87, count);
        EXPECT_TRUE(pump_until([&] { return applied > before; }));
    }

    // East lies from 86 to 87 degrees west; the user is outside of it.
    void know_area() {
        // The server reads columns when it answers, so the fence record must stay there until
        // settle returns, and only then is the old one put back. Corners are split by ^, with [1]
        // the longitude and [2] the latitude. This request counts in loads too.
        const std::string record =
            std::exchange(columns, R"(GEOFENCE={"East"},AREAKM2={"9"},MAIN_AREA={"T"},)"
                                   R"(C={"[1]=-87;[2]=20^[1]=-86;[2]=20^[1]=-86;[2]=21^[1]=-87;[2]=21"})");
        Get_GeoFences();
        settle();
        columns = record;
    }

    // All answers arrive, but those that the server holds back.
    void settle(int held = 0) {
        EXPECT_TRUE(pump_until([&] { return engine::http_pending() == held; }));
    }

    std::string folder, columns = "ID={\"1\"}";
    std::atomic<int> loads = 0;
    int applied = 0;
    const std::function<void()> count = [this] { ++applied; };
    // Declared last, so that it is destroyed first, while the members its handlers use still
    // exist.
    SmallServer server;
};

TEST_F(Settings, KeepThePresetsOfLimitsFromTheFirstMissingOneOn) {
    load(R"(PAYMENT_OPTIONS_RIDE={"Cash"},PAYMENT_OPTIONS_BUSINESS={"Card"},PAYMENT_OPTIONS_DELIVERY={""},)"
         R"(PAYMENT_OPTIONS_DELIVERY4={"Cash"},MAX_CASH_CHARGE={"1"},MAX_CREDITCARD_CHARGE={"3"})");
    EXPECT_EQ(_Payment_Options_Ride + _Payment_Options_Delivery, "Cash");
    EXPECT_EQ(_Max_Cash_Charge, 1);
    // The wallet limit is missing from the record, so it and the card limit after it stay at 2500,
    // though the record gives 3 for the card.
    EXPECT_EQ(_Max_Wallet_Charge, 2500);
    EXPECT_EQ(_Max_CreditCard_Charge, 2500);
    // A record without these columns brings the presets back instead of keeping the last values.
    load(R"(ID={"2"})");
    EXPECT_EQ(_Payment_Options_Ride, "Cash-Card-Wallet");
    EXPECT_EQ(_Max_Cash_Charge, 600);
    EXPECT_EQ(_W_Notification_Sound_Recover_Password_T, "reset_password");
}

TEST_F(Settings, ChooseTheMerchantByTheUsersZone) {
    const std::string merchants =
        R"(ZELPAY_MERCHANT_ID={"one"},ZELPAY_MERCHANT_ID2={"two"},ZELPAY_MERCHANT_ID3={"three"},)"
        R"(ZELPAY_AVAILABLE_AREA2={"[Sur][Norte]"},ZELPAY_AVAILABLE_AREA3={"[Norte]"})";
    // "Norte" stands in both lists and gets the third merchant, so the later match wins; "sur"
    // matches neither, as case counts, and falls back to the first.
    for (const auto& [zone, merchant] : std::initializer_list<std::pair<const char*, const char*>>{
             {"", "one"}, {"Sur", "two"}, {"Norte", "three"}, {"sur", "one"}}) {
        _Current_UserPay_Geofence = zone;
        load(merchants);
        EXPECT_EQ(_ZelPay_Merchant_Id, merchant) << zone;
    }
}

TEST_F(Settings, OfAPlaceHoldWhileTheirScreenShows) {
    know_area();
    const std::string here = _LocationIQ_Key;
    _Goto(screens::checkout);
    Get_App_Settings(20.5, -86.5, count);
    settle();
    EXPECT_EQ(applied, 1);
    const std::string there = _LocationIQ_Key;
    EXPECT_NE(there, here);
    _Goto(screens::home);
    EXPECT_EQ(_LocationIQ_Key, here) << "at once";
    use_settings_of("East");
    EXPECT_EQ(_LocationIQ_Key, there);
    engine::clock_hold();
    // The held clock moves by this step alone, six minutes in milliseconds. The kept settings then
    // count as old, and the call that was enough before now leads to a new answer.
    engine::clock_advance(6 * 60 * 1000);
    use_settings_of("East");
    settle();
    EXPECT_NE(_LocationIQ_Key, there) << "they were old";
}

TEST_F(Settings, OfAPlaceThatIsLeftLeadToNothing) {
    know_area();
    const std::string here = _LocationIQ_Key;
    const int before = loads;
    _Goto(screens::checkout);
    // Holds just the next answer: with loads at 1 after know_area, that is "load 2". Once loads
    // has risen, the request has reached the server, and the screen is left while its answer
    // hangs.
    server.hold("load " + std::to_string(before + 1));
    Get_App_Settings(20.5, -86.5, count);
    EXPECT_TRUE(pump_until([&] { return loads > before; }));
    _Goto(screens::home);
    server.hold("");
    settle();
    EXPECT_EQ(_LocationIQ_Key, here);
    EXPECT_EQ(applied, 0);

    _Goto(screens::checkout);
    engine::http_cut_network(true);
    Get_App_Settings(20.5, -86.5, count);
    settle();
    EXPECT_EQ(applied, 1) << "those that the phone has of that place do";
}

TEST_F(Settings, ThatWereMissedUnseenAreAskedForAfterAWhile) {
    engine::clock_hold();
    App_Settings_Ready = false;
    once_settings_are_known(count);
    engine::http_cut_network(true);
    Execute_Location_Functionality(20, -87, 0);
    ++_visit;  // the user moves on before the failure: no message can offer to try again
    // The failure must arrive while the network is still cut; restored any earlier, the request
    // could succeed and the later retry would go untested.
    EXPECT_TRUE(pump_until([] { return engine::http_pending() == 0; }));
    engine::http_cut_network(false);
    engine::clock_advance(10000);
    EXPECT_TRUE(pump_until([&] { return applied == 1; }));
}

}  // namespace

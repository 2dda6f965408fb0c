/*
 * Presses the buttons of the staff page and opens the recovery links and short texts as a browser
 * would, then checks the pages and the changed rows. A press needs the token that the staff page
 * contains, so a test calls token() first and hands the result to press(); one token serves for
 * several presses.
 */
#include "app/values/encoding.h"
#include "server_world.h"

namespace {

class Pages : public ServerWorld {
  protected:
    std::string token() {
        std::string page = get("/Admin");
        // The searched text has 18 characters, so the token starts at + 18 and the next 32 are
        // taken. Without a match the result is empty, which press() sends as an empty token.
        size_t at = page.find("name=token value=\"");
        return at == std::string::npos ? "" : page.substr(at + 18, 32);
    }
    std::string press(const std::string& action, const std::string& id, const std::string& token,
                      const std::string& more = "") {
        // The value of more goes into the form as it is, so the caller has to encode it.
        return told(client().Post("/Admin", "action=" + action + "&id=" + id + "&token=" + token + more,
                                  "application/x-www-form-urlencoded"));
    }
};

TEST_F(Pages, StaffDecidesWhatWaits) {
    std::string celia = add("Users", {{"EMAIL", "celia@demo.test"}, {"PANIC_ACTIVE", "T"}});
    std::string bruno = add("Users", {{"EMAIL", "bruno+x@demo.test"}});
    std::string moto = add("Vehicles", {{"OWNER_ID", celia}, {"DRIVER_ID", celia}, {"SAVED", "T"}});
    std::string shop =
        add("Businesses", {{"OWNER_ID", celia}, {"BUSINESS_NAME", "<script>x</script>"}, {"SAVED", "T"}});
    add("Outbox", {{"CHANNEL", "sms"}, {"TARGET", "5298"}, {"BODY", "CODE: 471100"}});

    std::string page = get("/Admin"), key = token();
    EXPECT_NE(page.find("CODE: 471100"), std::string::npos);
    EXPECT_EQ(page.find("<script>"), std::string::npos);

    EXPECT_EQ(press("approve-vehicle", moto, key), "303 ");
    // %2B and %40 stand for "+" and "@"; a bare "+" in a form would arrive as a space.
    EXPECT_EQ(press("assign-driver", moto, key, "&driver=bruno%2Bx%40demo.test"), "303 ");
    EXPECT_EQ(press("approve-business", shop, key), "303 ");
    EXPECT_EQ(press("end-alert", celia, key), "303 ");
    EXPECT_EQ(sql("SELECT APPROVED||DRIVER_ID FROM Vehicles"), "T" + bruno);
    EXPECT_EQ(sql("SELECT APPROVED FROM Businesses"), "T");
    EXPECT_EQ(sql("SELECT PANIC_ACTIVE FROM Users WHERE ID=?", {celia}), "F");
    press("stop-vehicle", moto, key);
    // An unknown address must leave the driver as he was, which the last line checks.
    press("assign-driver", moto, key, "&driver=nobody");
    EXPECT_EQ(sql("SELECT APPROVED||DRIVER_ID FROM Vehicles"), "F" + bruno);
}

TEST_F(Pages, RafflesEndWithSoldNumbers) {
    std::string raffle =
        add("Raffles", {{"NBOLETOS", "3"}, {"TIPO_SORTEO", "Bingo Digital"}, {"N_PREMIOS_MAYOR", "1"}});
    add("Tickets", {{"EVENT_ID", raffle}, {"BOLETO_BASE_10", "7"}});
    std::string event = add(
        "Raffles",
        {{"EVENT_TYPE", "1"}, {"NBOLETOS", "1"}, {"N_PREMIOS_MAYOR", "2"}, {"N_PREMIOS_TERCIARIOS", "20"}});
    std::string key = token();
    press("finish-raffle", raffle, key);
    press("finish-raffle", event, key);
    // Ticket 7 is the only one sold, so it has to win, and NBOLETOS 3 pads it to the three digits
    // "007".
    EXPECT_EQ(sql("SELECT FINALIZED||WINNING_TICKET_NUMBER FROM Raffles WHERE ID=?", {raffle}), "T007");
    std::string lists =
        sql("SELECT WINNING_TICKET_NUMBER||'/'||WINNING_TICKET_NUMBERS_PREMIO_MAYOR||'/'||"
            "WINNING_TICKET_NUMBERS_PREMIO_TERCIARIO FROM Raffles WHERE ID=?",
            {event});
    // With NBOLETOS 1 there are only the numbers 0 to 9, so the 20 smaller prizes can't each have
    // one and the list must end early.
    EXPECT_EQ(lists.size(), 1 + 3 + 1 + 15U) << lists << ": ten numbers are all there are";
}

TEST_F(Pages, OtherSitesCanPressNothing) {
    std::string moto = add("Vehicles", {{"SAVED", "T"}});
    EXPECT_EQ(press("approve-vehicle", moto, ""), "403 ERR");
    EXPECT_EQ(press("approve-vehicle", moto, std::string(32, '0')), "403 ERR");
    // The token is right this time, so the refusal is about the unknown action.
    EXPECT_EQ(press("drop", moto, token()), "400 ERR");
    EXPECT_EQ(sql("SELECT APPROVED FROM Vehicles"), "F");
}

TEST_F(Pages, RecoveryLinksSayWhyTheyGiveNoPassword) {
    const auto& [first, second] = server::options().recovery_keys;
    const std::string link = app::_dEnc("ana@demo.test", first, second);
    add("Users",
        {{"EMAIL", "ana@demo.test"}, {"PASSWORD", "old"}, {"RECOVERY_UNTIL", "2020-01-01 10:00:00"}});
    // Opening the link and sending its form must both give the reason.
    const auto expect = [&](const std::string& coded, const char* reason) {
        const std::string address = "/Recovery_Url/?E=" + coded;
        EXPECT_NE(get(address).find(reason), std::string::npos) << coded;
        EXPECT_NE(told(client().Post(address)).find(reason), std::string::npos) << coded;
    };
    expect(link, "has ended");
    sql("UPDATE Users SET RECOVERY_UNTIL=''");
    expect(link, "used already");
    // With an hour left, time is no longer a reason, so the refusals below come from the link
    // itself: nothing, a lost first letter, letters added, an empty address, and the two keys
    // swapped.
    sql("UPDATE Users SET RECOVERY_UNTIL=datetime(UTC(),'+1 hour')");
    for (const std::string& changed :
         {std::string(), link.substr(1), link + "123", app::_dEnc("", first, second),
          app::_dEnc("ana@demo.test", second, first)})
        expect(changed, "incomplete or was changed");
    EXPECT_EQ(sql("SELECT PASSWORD FROM Users"), "old");
}

TEST_F(Pages, ShortTextsAreThere) {
    for (const char* path : {"/Shared", "/terms", "/Transportation_Contract"})
        EXPECT_NE(get(path).find("<h1>"), std::string::npos) << path;
}

}  // namespace

// What Ana and her driver Dario write and say to each other while he is on his way to her.
#include <gtest/gtest.h>

#include <filesystem>
#include <optional>

#include "server/pictures.h"
#include "tests/phone.h"

using namespace tests;

namespace {

class ChatJourney : public testing::Test {
  protected:
    ChatJourney() {
        server::draw_demo_pictures(photos);
        world.run(
            "INSERT INTO Orders (KIND, ORDER_TYPE, PASSENGER_ID, TEMPORARY_TRANSACTION_CODE, VEHICLE_TYPE, "
            "PAYMENT_METHOD, CREDIT_CARD, ADR1, LAT1, LON1, ADR2, LAT2, LON2, AMOUNT_TOTAL_PAID, "
            "REQUEST_PRICE, OTP, OTP2) VALUES ('TRIP', 'Ride Pending', 1, 'ABC', 'Sedan', 'Cash', 'Cash|', "
            "'Avenida 28 Norte 239', '20.6476', '-87.083', 'Calle Laurel 291', '20.6455', '-87.0795', 100, "
            "100, '012345', '678901')");
        set("ORDER_TYPE='Ride in Progress', DRIVER_ID=2, VEHICLE_ID=1, PLAN_NAME='Drive 15%'");
    }
    ~ChatJourney() override { std::filesystem::remove_all(photos); }

    void set(const std::string& columns) {
        world.run("UPDATE Orders SET " + columns + " WHERE TEMPORARY_TRANSACTION_CODE='ABC'");
    }
    std::string messages(const std::string& what) {
        return world.value("SELECT " + what + " FROM __Chat_Messages");
    }
    std::string notices(const std::string& phone) {
        return world.value("SELECT COUNT(*) FROM Outbox WHERE TEMPLATE='new_chat_message' AND TARGET='" +
                           phone + "'");
    }

    static void open(Phone& phone, const std::string& control) {
        phone.wait_until([&] { return phone.shows(control); }, "the control of the chat");
        phone.touch(control);
    }
    void ana_goes_to_trip() {
        ana->wait_for_screen("4p");
        ana->touch("Ride");
        ana->wait_for("Calle Laurel 291");
        ana->touch("Calle Laurel 291");
        ana->wait_for_screen("14p");
    }
    void meet(PhoneOptions options = {}) {
        options.photos = photos;
        ana.emplace(world, options);
        dario.emplace(world, options);
        ana->sign_in("ana@demo.test");
        ana_goes_to_trip();
        dario->sign_in("dario@demo.test");
        dario->open_screen("32p");
    }
    void both_open() {
        open(*ana, ana_control);
        open(*dario, dario_control);
    }
    static void say(Phone& phone, const std::string& chat, const std::string& text) {
        phone.type("textbox__Chat_" + chat + "_text", text);
        phone.touch("img__chat_" + chat + "_send");
    }
    void ana_says(const std::string& text) { say(*ana, "Driver_Passenger", text); }
    void dario_says(const std::string& text) { say(*dario, "Driver_Passenger2", text); }

    const std::string ana_control = "img_chat_with_driver", dario_control = "img_chat_with_passenger";
    const std::string photos = (std::filesystem::temp_directory_path() / "chat_photos").string();
    World world;
    std::optional<Phone> ana, dario;
};

TEST_F(ChatJourney, CarriesTexts) {
    meet();
    both_open();
    ana_says("Estoy en la esquina, junto a la panadería. ¿Cuánto tardas?");
    dario->wait_for("Estoy en la esquina, junto a la panadería. ¿Cuánto tardas?");
    dario_says("Two minutes · I see the bakery | and you²");
    ana->wait_for("Two minutes · I see the bakery | and you²");
    ana_says("السيارة عند الزاوية الثانية بعد المخبز الكبير، أنتظرك هناك مع حقيبة حمراء");
    ana_says("Donaudampfschifffahrtselektrizitätenhauptbetriebswerkbauunterbeamtengesellschaft");
    dario->pass(4);
    ana->picture("chat_ana");
    dario->picture("chat_dario");
}

}  // namespace

// Jobs for a driver who is online: he looks for one each second, and has five to take what was found.
#include "screens/trip/offers.h"

#include "app/platform/runtime.h"
#include "driver_console_screen.sql.h"
#include "screens/ride/trip_notices.h"
#include "screens/ride/trips.h"
#include "screens/trip/driver_console_screen.h"
#include "screens/trip/job_card.h"
#include "screens/trip/offer_card.h"
#include "screens/trip/suspension.h"

namespace app::driver_console_screen {

static Response Job_Requested_Resp{"Job_Requested_Resp"};
static Response Resp_Offer_Told{"Resp_Offer_Told"};
static Response Verify_Pending_Job_Resp{"Verify_Pending_Job_Resp"};
static Response Pending_Trip_Rejected_Resp{"Pending_Trip_Rejected_Resp"};
static Response Pending_Trip_Accepted_Resp{"Pending_Trip_Accepted_Resp", answers::any};

constexpr double second_ms = 1000;

static Offer offer;

static void ask_server(const std::string& path, const Parameters& about, Response& response,
                       std::function<void()> on_answer) {
    Parameters all{{"Db", _ASP_Db}, {"Pwd", _ASP_Pwd}};
    all.insert(all.end(), about.begin(), about.end());
    _Plain_Request(path, all, response, in_this_state(std::move(on_answer)));
}

// ---- looking for one

static void search_now();
static void reject();
static Poll jobs{{.ask = search_now, .pause_ms = second_ms, .tells_silence = [] { return false; }}};
static const OfUser jobs_of_user{[] { jobs.end(); }};
static Timer first_search, silence;
static std::string rejected;  // the latest of this user
static const OfUser offer_to_user{offer, rejected};

// 20 fields, joined by "|". What a passenger writes about his package may hold more of these: the fields
// behind it are counted from the end.
static Offer offer_in(const std::string& reply) {
    constexpr double description = 13, field_count = 20;
    const List fields = _String_to_Table(reply, "|");
    const double surplus = std::max(fields.count() - field_count, 0.0);
    const auto field = [&](double i) { return fields[i > description ? i + surplus : i]; };
    const List places = _String_to_Table(_Dec_base64(field(8)), "~~|~~");
    Offer found;
    found.id = field(3);
    found.metres_to_pickup = _Val(field(2));
    found.kind = field(10) != "T"   ? Ride::Kind::ride
                 : field(11) == "T" ? Ride::Kind::store_delivery
                                    : Ride::Kind::package;
    found.store_order = _Val(field(14));
    found.metres = _Val(field(5));
    found.fare.total = _Val(field(4));
    found.bonus = _Val(field(9));
    found.payment = field(20);
    found.origin.address = places[1];
    found.destination.address = places[8];
    found.photo_id = field(12);
    found.description = field(description);
    for (double i = 1; i <= surplus; ++i) found.description += "|" + fields[description + i];
    return found;
}

// The console tells it in place of "online", until the next answer.
static void wait_for_silence() {
    constexpr double long_silence_ms = 12000;
    _Timer_Cancel(silence);
    silence = _Timer_Create(long_silence_ms, in_this_state([] { show_silence(true); }));
}

// The server keeps which bonus he is told: he gets the job for no less. It knows whose order it is, and
// whether he will have to take money for it. Without an answer the next search finds the same offer.
static void tell_offer() {
    const auto show = [found = offer]() mutable {
        if (!Resp_Offer_Told.found()) return;
        found.store_name = Resp_Offer_Told["BUSINESS_NAME"];
        found.customer_owes = Resp_Offer_Told["CUSTOMER_OWES"].number();
        offer = found;
        go_on_with(State::offered);
    };
    _DB_Retrieve_Light(_Server_URL, sql::tell_offer,
                       {{"id", offer.id}, {"VID", Vehic_Id_Selected.value_or("")}, {"Bonus", offer.bonus}},
                       Resp_Offer_Told, in_this_state(show), either_way);
}

static void Job_Requested_Received() {
    const std::string reply = Job_Requested_Resp;
    show_silence(false);
    wait_for_silence();
    deliver_what_is_due();  // he gets no job while the server lacks the end of the last one
    if (reply.empty() || reply.starts_with("ERR")) return;
    offer = offer_in(reply);
    const bool is_own_delivery = offer.cost() == 0;  // of a store, for those who work for it
    if (offer.id == rejected) reject();              // the server hasn't heard it
    if (offer.id == rejected || (is_own_delivery && !_Delivery_Own_Driver_Vehicle)) return;
    tell_offer();
}

// Where nobody knows how far away he is, he gets no passengers, and reads why.
static void search_now() {
    constexpr double oldest_minutes = 1000;
    if (!position_is_known()) return;
    ask_server("/Search_Pending_Trips.asp",
               {{"CurrentUserId", UserID},
                {"current_lat", _Global_Lat},
                {"current_lon", _Global_Lon},
                {"vehicleid", Vehic_Id_Selected.value_or("")},
                {"MaxDistance", _Driver_Dispatch_Radius_Mts},
                {"MaxOld", oldest_minutes},
                {"Vehicle_Type", _Enc_base64(_Current_Vehicle_Type)},
                {"DOW", _Delivery_Own_Driver_Vehicle ? "T" : "F"}},
               Job_Requested_Resp, jobs.answer(Job_Requested_Resp, Job_Requested_Received));
}

void search(bool is_on) {
    _Timer_Cancel(first_search);
    _Timer_Cancel(silence);
    jobs.end();
    if (!is_on) return;
    first_search = _Timer_Create(second_ms, in_this_state([] { jobs.begin(); }));
    wait_for_silence();
}

// ---- while it shows

static Timer every_second;
static double Job_Time_Out_Counter = 0;  // seconds

static void leave_offer() { go_on_with(State::online); }
static void lose_offer() {
    let_late_answer_pass();
    leave_offer();
}

static void Job_Verification_Received() {
    const Response& answer = Verify_Pending_Job_Resp;
    if (!answer.failed() && !(answer == "AVAILABLE")) lose_offer();
}

// They run on whatever screen he is: an offer that he doesn't see goes to the next driver.
static void count_second() {
    constexpr double seconds_to_answer = 5;
    if (is_reading_details() && _a == screens::driver_console) return;  // he has all his time afterwards
    if (++Job_Time_Out_Counter == seconds_to_answer) return lose_offer();
    show_time_left(1 - Job_Time_Out_Counter / seconds_to_answer);
    ask_server("/Verify_Pending_Trip_Status.asp", {{"Pending_Id", offer.id}}, Verify_Pending_Job_Resp,
               Job_Verification_Received);
}

void show_offer(bool is_on) {
    _Timer_Cancel(every_second);
    if (!is_on) return hide_offer_card();
    Job_Time_Out_Counter = 0;
    show_offer_card(offer);
    every_second = _Timer_Create(anywhere, second_ms, in_this_state(count_second), 0);
}

// ---- the driver's answer

static void reject() {
    rejected = offer.id;
    ask_server("/Reject_Pending_Trip.asp",
               {{"vehicle_id", Vehic_Id_Selected.value_or("")}, {"Pending_Id", offer.id}},
               Pending_Trip_Rejected_Resp, [] {});
}

static void reject_offer() {
    if (state() != State::offered) return;
    reject();
    leave_offer();
}

static void refuse(bool is_taken) {
    leave_offer();
    if (is_taken) return tell_of_offer(_Word("This Ride is taken already !"), "");
    check_vehicle();  // which may have lost its plan or its approval
    tell_of_offer(_Word("This Ride is not available anymore !"),
                  _Word("Restart your service to check the status of your vehicle."));
}

// The server may refuse him with a page, and a hotel answers with one in its place: it counts when it comes
// again.
static bool is_refused() {
    static std::string doubted;  // stays: the number of a job, which no other has
    const Response& answer = Pending_Trip_Accepted_Resp;
    if (answer.failed()) return false;
    return answers::no_page(answer) || std::exchange(doubted, offer.id) == offer.id;
}

// The job's record tells whose it is. The answer to "accept" may be cut or lost: the job is then his, but a
// second try hears that it is taken.
static void Pending_Trip_Accepted() {
    const bool is_taken = Pending_Trip_Accepted_Resp == "TAKEN_BY_ANOTHER";
    const auto go_on = [is_refused = is_refused(), is_taken] {
        if (!drives()) return is_refused ? refuse(is_taken) : ask_again();
        send_trip_notice(delivery_goes_on, job.customer.phone, "esta en progreso", job.id,
                         TripStage::under_way);
        take_up_job();
    };
    look_at_trips(in_this_state(go_on), in_this_state(ask_again));
}

static void accept() {
    ask_server("/Accept_Pending_Trip.asp",
               {{"Job_Order_Id_for_Business", offer.store_order},
                {"driver_id", UserID},
                {"vehicle_id", Vehic_Id_Selected.value_or("")},
                {"Pending_Id", offer.id}},
               Pending_Trip_Accepted_Resp, Pending_Trip_Accepted);
}

// Whether the job is his already or not: the server hears it as soon as it can be reached.
static void give_up() {
    rejected = offer.id;
    send_until_answered(nobody, sql::give_up_job,
                        {{"id", offer.id}, {"UID", UserID}, {"VID", Vehic_Id_Selected.value_or("")}});
    leave_offer();
}

static void accept_offer() {
    if (state() != State::offered) return;
    go_on_with(State::accepting, give_up);
    show_trip_status(_Word("Wait"), captioned(kind_of_pickup(offer), offer.origin.address));
    ask_until_answered(accept);
}

void create_offers(Object sos) { create_offer_card(sos, accept_offer, reject_offer); }

}  // namespace app::driver_console_screen

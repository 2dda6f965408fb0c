/*
 * Asks the server whether a user has SOS cover and which plan the signed-in user has, and stores
 * the answers for other code to read. Each question has its own Response, which its callback
 * reads. A failed answer leaves the last known values in place.
 */
#include "screens/wallet/sos_plan.h"

#include "app/display/properties.h"
#include "app/platform/query.h"
#include "app/values/dictionary.h"
#include "app/values/globals.h"
#include "sos_plan.sql.h"

namespace app {

static Response Resp_Alerta_SOS_Status{"Resp_Alerta_SOS_Status"};
static Response Resp_User_Plan{"Resp_User_Plan"};

static std::string plan_line(const Row& plan) {
    const std::string name = plan["PLAN_NAME"], expires = plan["EXPIRES"];
    if (name.empty()) return captioned(_Word("Plan SOS"), _Word("Inactive [plan]"));
    return captioned(_Word("Plan SOS"), name + (expires.empty() ? "" : " (" + expires + ")"));
}

// `result` is written when the answer arrives, so it must outlive the request: a global does, a
// caller's local may not.
void Get_Alerta_SOS_Status(double user, bool& result, const std::string& label) {
    const auto received = [&result, label] {
        if (Resp_Alerta_SOS_Status.failed()) return;
        result = Resp_Alerta_SOS_Status.found();
        if (!label.empty()) _Text(label, plan_line(Resp_Alerta_SOS_Status.DB_REC));
    };
    _DB_Retrieve_Light(_Server_URL, sql::sos_cover, {{"UID", user}}, Resp_Alerta_SOS_Status, received,
                       either_way);
}

void Get_User_Plan_Information(std::function<void(bool is_known)> done) {
    const auto received = [done = std::move(done)] {
        if (!Resp_User_Plan.failed()) {
            _Current_User_Plan_Id = Resp_User_Plan["PLAN_ID"];
            _Current_User_Plan = Resp_User_Plan["PLAN_NAME"];
            _Current_User_Plan_Expires = Resp_User_Plan["EXPIRES"];
        }
        // Called after a failure too, so that a waiting caller can go on. True means the server
        // has answered, not that there is a plan.
        if (done) done(!Resp_User_Plan.failed());
    };
    _DB_Retrieve_Light(_Server_URL, sql::user_plan, {{"UID", UserID}}, Resp_User_Plan, received, either_way);
}

}  // namespace app

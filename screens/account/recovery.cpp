#include "screens/account/recovery.h"

#include "app/display/dialogs.h"
#include "app/display/screens.h"
#include "app/display/visit.h"
#include "app/platform/settings.h"
#include "app/values/build_settings.h"
#include "app/values/dictionary.h"
#include "app/values/encoding.h"

namespace app {

static Response Resp_Set_Account_Recovery_Mode{"Resp_Set_Account_Recovery_Mode"};
static Response Resp_Whatsapp_Sent_Recovery{"Resp_Whatsapp_Sent_Recovery"};

static void tell_sent() {
    _Goto(screens::sign_in);
    _Msgbox("", _Word("The message to recover your account is on its way to your phone."));
}

static void tell_not_sent() {
    _Msgbox("",
            _Word("We couldn't send the message to your phone. Please check your internet connection and try "
                  "again."));
}

static void send_message(const std::function<void()>& not_sent) {
    const std::string recovery_url =
        _dEnc(_Email_Address_to_Recovery, build::recovery_keys.first, build::recovery_keys.second);
    _Send_Whatsapp(_W_Notification_Sound_Recover_Password, _Phone_Number_to_Recovery,
                   _W_Notification_Sound_Recover_Password_T, "", _First_Name_to_Recovery, "", "",
                   "Recovery_Url/?E=" + recovery_url, Resp_Whatsapp_Sent_Recovery, [not_sent] {
                       if (Resp_Whatsapp_Sent_Recovery.done()) return tell_sent();
                       not_sent();
                       tell_not_sent();
                   });
}

void send_recovery_link(const Statement& open_account, const Parameters& account,
                        std::function<void()> not_sent) {
    // A link to an account that isn't open for recovery would lead nowhere: the message waits for the answer.
    _DB_Retrieve_Light(_Server_URL, open_account, account, Resp_Set_Account_Recovery_Mode,
                       unless_left([not_sent] {
                           if (Resp_Set_Account_Recovery_Mode.done()) return send_message(not_sent);
                           not_sent();
                           tell_not_sent();
                       }),
                       either_way);
}

}  // namespace app

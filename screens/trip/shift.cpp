/*
 * Remembers the code of the latest shift; ending it keeps the code, so what is sent afterwards can
 * still name that shift.
 */
#include "screens/trip/shift.h"

#include "app/platform/outbox.h"
#include "app/values/globals.h"
#include "app/values/numbers.h"
#include "shift.sql.h"

namespace app {

static std::string code;
static const OfUser shift_of_user{code};

void begin_shift() { code = new_order_number(); }
std::string shift() { return code; }

void end_shift() {
    if (!code.empty()) send_until_answered(nobody, sql::end_shift, {{"UID", UserID}, {"shift", code}});
}

}  // namespace app

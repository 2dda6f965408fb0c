#pragma once

namespace app {

// Money of this user is still on its way to the server: what it tells of wallet and codes is then without it.
// Says so and sends it now. Ask before something new is paid, so that nobody pays twice out of impatience.
bool payment_is_on_its_way();

}  // namespace app

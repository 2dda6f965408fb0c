#pragma once

namespace app {

// Empties the shopping cart: its index, the keys of every line, and the totals.
void Delete_Shopping_Cart();

}  // namespace app

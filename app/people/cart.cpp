/*
 * Deletes the stored keys that `_Dir` finds for each "|"-separated entry of the index, then the
 * index itself, which must be readable until then.
 */
#include "app/people/cart.h"

#include "app/values/globals.h"
#include "app/values/storage.h"
#include "app/values/text.h"

namespace app {

void Delete_Shopping_Cart() {
    for (const std::string& line : _String_to_Table(_Read_From_Disk("$D_Full_Cart"), "|"))
        for (const std::string& key : _String_to_Table(_Dir("$D_", line), field_separator))
            _Delete_File("$D_" + key);
    _Delete_File("$D_Full_Cart");
    _Total_Number_Items_In_Cart = _Total_Price_Items_In_Cart = 0;
}

}  // namespace app

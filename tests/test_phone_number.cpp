#include "app/values/phone_number.h"

#include <gtest/gtest.h>

#include "app/values/globals.h"

using namespace app;

namespace {

TEST(PhoneNumber, IsCompleteHoweverItWasTyped) {
    default_country_code = "+52";
    phone_length = 10;
    const std::pair<const char*, const char*> cases[] = {
        {"(984) 555-1234", "+529845551234"},
        {"52 984 555 1234", "+529845551234"},
        {" +1 305.555.0100", "+13055550100"},
        {"+47 40 61 23 45", "+4740612345"},  // as long as a number without its code
        {"0049 170 1234567", "+491701234567"},
        {"+0049 170 1234567", "+491701234567"},  // as it was stored once
        {"+34 600 1000", "+346001000"},
        {"911", "911"},  // none
        {"", ""},
    };
    for (const auto& [typed, number] : cases) EXPECT_EQ(full_number(typed), number) << typed;
}

}  // namespace

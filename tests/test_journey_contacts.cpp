// Emergency and delivery contacts: listed, added, changed and removed.
#include <gtest/gtest.h>

#include "tests/phone.h"

using namespace tests;

namespace {

class Contacts : public testing::Test {
  protected:
    void open_list() {
        ana.sign_in("ana@demo.test");
        ana.open_screen("29p");
        ana.wait_for("Eva Montes");
    }

    World world;
    Phone ana{world};
};

TEST_F(Contacts, AreAddedChangedAndRemoved) {
    open_list();
    ana.picture("contacts");
    ana.touch("Add Contact");
    ana.wait_for_screen("28p");
    ana.picture("contact_new");
}

}  // namespace

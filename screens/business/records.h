#pragma once
#include <functional>
#include <string>

#include "app/platform/form.h"
#include "app/values/of_user.h"

// What an owner keeps on the platform. All kinds are created, found again, edited and given up in the same
// way; each has an editor, which is a Form.
namespace app {

enum class RecordKind { vehicle, business, advertisement, item };

struct EditedRecord {
    std::string id;
    bool is_new = false;           // created for this visit: it goes when it is given up
    std::string business, groups;  // of an item: the store that sells it, and that store's groups "[A][B]"
};
inline EditedRecord edited;
inline const OfUser edited_by_user{edited};

// From the hub: creates a record, or lets the owner pick one, and opens its editor.
void add_record(RecordKind, Wait& wait_for_server);
void edit_record(RecordKind);
// Lets him pick a vehicle, or a business of either kind, and cancels its plan if he is sure.
void cancel_plan_of(RecordKind, Wait& wait_for_server);

// ---- for the editors

// Fills a form with the record; its title tells whether that is new.
void open_editor(Form&, const char* title_of_new, const char* title);
void leave_editor();  // to the hub
// The same after a save and all that belongs to it, such as its plan: there the owner hears what else he is
// to know of it.
void leave_saved();
void tell_at_hub(const std::string& title, const std::string& text);
// What comes next, in English, where the record that the server has now waits for its approval.
void tell_of_approval(const Row& saved, const std::string& name, const char* then);
// Lists what the store of the edited item sells, over its editor: that goes on with another one, or is left.
void edit_next_item();
// A record that is new is deleted: by its id, and nothing else but what the owner himself has left unsaved
// for a day. `discard` gets 'id' and 'UID'.
void give_up(const Statement& discard);

// Tells the platform's staff that something waits for their approval, where the settings name somebody.
struct StaffNotice {
    std::string system, phone, name;  // of the message, as _Send_Whatsapp wants them
    std::string what, details;        // its texts
    std::string purpose, email;
    Parameters values;  // of the e-mail
};
void tell_staff(const StaffNotice&);

}  // namespace app

#pragma once
#include <functional>
#include <list>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "app/display/layout.h"
#include "app/display/screens.h"
#include "app/display/visit.h"
#include "app/platform/photo_slot.h"
#include "app/platform/picker.h"

// A form shows one record of the server, and saves what was changed. Each is a table of its fields:
//
//     static Form form;
//     form.create({.name = "Bank_Profile",  // in create()
//                  .title = "Bank Data",
//                  .fields = {{.column = "BANKNAME", .caption = "Bank Name", .needed = "Which bank is it?"},
//                             {"ACCOUNTNUMBER", "Account Number"}},
//                  .read = sql::bank_data,
//                  .save = sql::save_bank_data,
//                  .leave = [] { _Goto(screens::account); }});
//     form.open(UserID);                    // at each visit
//
// Saving tells the user what is missing or wrong, and leads him to that field. Enter goes on to the next
// field, and saves only in the last one. Tab leads through all that can be touched, down to the button that
// saves; where it has led, Enter opens the list or presses the button. After such a pick the form goes on to
// what comes next.
namespace app {

enum class FieldKind {
    text,
    words,   // without pictograms
    number,  // digits
    phone,
    lines,   // a text of several lines
    choice,  // of a list
    mark,    // "T" when it is ticked
    fixed,   // only shown
    hidden,  // goes along with a choice, never shown
    // These are no values of the record, and have names instead of columns:
    heading,  // the caption, and under it a note
    photos,   // of the record, beside each other
    action    // a button
};

// What a choice takes from the row that is picked.
struct Choice {
    const Picker* list = nullptr;
    const char* name = "";  // of the record and the row: what people call the value, if that is a code
    std::function<Parameters()> among = {};  // the values of the list's statement
    struct Taken {
        const char *field, *column;  // of the form, of the row
    };
    std::vector<Taken> takes = {};
    const char* after = "";                      // the choice that must be made before
    std::function<std::string()> obstacle = {};  // why there is nothing to choose from, in words; or ""
    std::vector<const char*> clears = {};        // what another pick makes void
    std::function<void(const Row&)> on_pick = [](const Row&) {};
};

struct FormField {
    const char* column;        // of the record, and the statement's name for the value
    const char* caption = "";  // in English
    FieldKind kind = FieldKind::text;
    Choice choice = {};
    const char* note = "";  // under the field, in English: what may be written there
    std::vector<RecordPhoto> photos = {};
    std::function<void()> run = {};  // of an action
    const char* needed = "";         // what the user is told, in English, if he leaves it empty; "": he may
    // What is wrong with the value that stands there, in words, or "".
    std::function<std::string(const std::string&)> slip = {};
};

class Form {
  public:
    struct Parts {
        const char* name;  // its objects are "textfield__auto_form_<name>_<COLUMN>" and so on
        const char* title;
        const char *save_icon, *cancel_icon;  // names of the two at the top
        std::vector<FormField> fields;
        Statement read, save;  // by 'id' and the user 'UID'; each answers the record as it is then, a row
                               // when it is there
        std::function<void()> leave;        // after a save, and by the back key
        std::function<void()> cancel = {};  // by the two controls that give up; leaves, by default
        std::function<void()> close = {};   // by the one at the top, where that is something else
        std::function<void(const Record&)> on_read = [](const Record&) {};  // before it is shown
        // Between the check and the save: calls `save`, or go_on() when nothing is to be saved.
        std::function<void(std::function<void()> save)> before_save = [](const auto& save) { save(); };
        // Hears what the server has now, also when the user has left meanwhile.
        std::function<void(const Record&)> on_saved = [](const Record&) {};
        // What follows a save, fixed when it is sent: it runs once the server has the record, also when the
        // user has gone back meanwhile. Leaves, by default.
        std::function<std::function<void()>()> after_save = {};
        const char* read_error =
            "There was an error trying to retrieve the information! Please check your internet connection "
            "and try again.";
        const char* save_error =
            "There was an error trying to update the information! Please check your internet connection and "
            "try again.";
    };
    Form() = default;
    Form(const Form&) = delete;  // it is known to what it asks

    void create(Parts);
    // Empties all fields and reads the record. What was asked for an earlier one fills nothing any more.
    void open(const Value& id);
    // Checks and saves. Until that has ended, nothing can be changed; what was typed stays if it fails. The
    // statement gets the word "~~Same~~" for what wasn't changed, which may be another value by now.
    void save();
    void go_on();  // unlocks what a check or a payment has kept locked
    // Tells what is wrong with a field, and leads there. What is `needed` or a `slip` comes here by itself.
    void complain(std::string_view column, const std::string& text, const std::string& title = "");
    void lead_to(std::string_view column);  // brings it into view, and begins the typing
    void set_title(const std::string& title);

    // What stands in a field. A choice that hasn't been made is empty, whatever its button says.
    std::string operator[](std::string_view column) const;
    bool is_empty(std::string_view column) const;  // blanks say nothing
    void set(std::string_view column, const std::string& value);
    bool is_changed(std::string_view column) const;  // by its user, since it was read
    // Puts what the user means in place of what he has typed. A field that he has left alone stays as it is.
    void correct(std::string_view column, const std::string& value);
    void show(std::string_view column, bool shown);  // with its caption; the others move together
    std::string was(std::string_view column) const;  // as it was read, also what no field shows

  private:
    struct Field {
        FormField is;
        Object row, control;
        std::string value;     // of what isn't typed
        std::string filled;    // what stood there before the user changed it
        bool is_sent = false;  // another value was: the server may have it, also without an answer
        bool is_shown = true;
        double height = 0;
    };
    Field& field(std::string_view column);
    const Field& field(std::string_view column) const;
    std::string object_name(const std::string& rest) const;
    void add(const FormField&);
    void make_control(Field&, double y);
    void make_text(Field&, double y);
    void make_photos(Field&, double top);
    void add_buttons();
    void lay_out();
    void choose(std::string_view column);
    void take(const Choice&, const Row&);
    void show_name(Field&, const std::string& name);
    void fill();
    void keep_as_filled();
    std::string slip_in(const Field&) const;
    const Field* first_slip() const;
    bool is_missing(const Field&) const;
    const Field* after_text(const Field&) const;
    void enter(std::string_view column);
    void go_on_after_pick(std::string_view column);
    void send();
    void close();
    bool is_changed() const;
    void give_up(const std::function<void()>& leave);

    Parts parts_;
    std::vector<Field> fields_;
    Object scroll_, buttons_, update_;
    std::list<PhotoSlot> photos_;
    Wait wait_;
    Record record_;
    Value id_;
    Attempt opening_;          // lasts until it is left or opened anew
    bool is_checked_ = false;  // by before_save
    std::shared_ptr<std::function<void()>> after_save_;
};

}  // namespace app

// The phone's own contacts: to invite friends with the user's referral code, or to choose one for another
// screen.
#include "screens/friends/phone_contacts_screen.h"

#include <set>

#include "app/platform/runtime.h"
#include "screens/friends/person_card.h"

namespace app {
namespace phone_contacts_screen {

static Response Resp_Whatsapp_Select_Contact{"Resp_Whatsapp_Select_Contact"};

static Object controls, textfield_contact_to_search, table_list_of_contacts;
static Object button_search_first, button_search_again, button_invite_nobody, button_complete_sharing_option;
static Object img_wait_for_list_of_contacts;

// The whole list from the last successful answer, which outlives the visit. Searches show a
// selection and leave it whole, so that show_people can tell a phone without usable contacts from
// a search without a match.
static std::vector<PhoneContact> people;
// The numbers of the people to invite. A mark stays through searches and goes with its visit, but for those
// whom the user has invited and whose invitation hasn't gone out.
static std::set<std::string> marked, still_to_invite;
// True from the first sending until stop_inviting. Meanwhile contacts_ready leaves the controls
// locked, even if the phone's contacts arrive in between.
static bool is_inviting = false;

namespace {
// With both functions empty the user invites friends, and leaving goes to the account screen.
struct Choice {
    std::function<void(const PhoneContact&)> on_chosen;  // none: the user invites friends
    std::function<void()> on_cancel;
};
}  // namespace
// A request waits in next_choice until the screen loads, which moves it to choice and empties
// next_choice. A later plain opening therefore invites friends instead of answering an old
// request.
static Choice choice, next_choice;
static const OfUser people_of_user{people, marked, still_to_invite, is_inviting, choice, next_choice};

// Refused access and finished invitations take this way out, too. The local copy keeps the
// function alive while it runs, even if it leads to choice being replaced.
static void img_585283602_ended_touch() {
    if (const auto on_cancel = choice.on_cancel) return on_cancel();
    _Goto(screens::account);
}

static void show_waiting(bool waiting) {
    controls.enable(!waiting);
    img_wait_for_list_of_contacts.show(waiting);
}

// ---- invitations

static bool is_marked(const PhoneContact& person) { return marked.count(full_number(person.number)) > 0; }

// The filled button is the next step.
static void show_buttons() {
    // Without a mark, the filled search button shows, with the disabled invite button below it
    // once the list is visible. With one mark, search turns outlined and the filled invite button
    // appears. When choosing for another screen, only the filled search button shows.
    const bool invites = !choice.on_chosen, can_invite = invites && !marked.empty();
    button_search_first.show(!can_invite);
    button_search_again.show(can_invite);
    button_invite_nobody.show(invites && !can_invite && _Is_Visible(table_list_of_contacts));
    button_complete_sharing_option.show(can_invite);
}

static void invite_next();

// The common end of success and failure. The rows are drawn again because each invitation that
// went out has lost its mark.
static void stop_inviting() {
    is_inviting = false;
    show_waiting(false);
    _Reload_Rows(table_list_of_contacts);
    show_buttons();
}

static void Whatsapp_Enviado_Select_Contact(const std::string& number) {
    // An answer that comes after the user has left changes neither the marks nor the waiting
    // state.
    if (user_has_left()) return;
    if (Resp_Whatsapp_Select_Contact.failed()) {
        stop_inviting();
        // The failed number is still marked and the delivered ones aren't, so running invite_next
        // again resumes with just those that are left.
        if (!visit_is_over()) return network_error(invite_next);
        return _Flying_Box(anywhere,
                           _Word("Some friends could not be invited. They are still marked in your list."));
    }
    // Only a success takes the mark away, and that is what ends the chain: three marks mean three
    // sendings, then invite_next finds the set empty.
    marked.erase(number);
    invite_next();
}

// One after the other: where the network fails, the others stay marked.
static void invite_next() {
    // Copied anew before each sending, so it holds just those whose success isn't known yet. A
    // later visit takes its marks from here; once the last one is sent, the copy is empty as well.
    still_to_invite = marked;
    if (marked.empty()) {
        stop_inviting();
        // A user who has gone on to another screen isn't pulled away from it.
        if (visit_is_over()) return;
        img_585283602_ended_touch();
        return _Flying_Box(_Word("Your invitations are on their way."));
    }
    is_inviting = true;
    show_waiting(true);
    // A copy, because the answer needs the number after the set may have changed. It is in the
    // form of full_number, the same key that touch_person and is_marked use.
    const std::string number = *marked.begin();
    _Send_Whatsapp(_App_Referral_Template_System, number, _App_Referral_Template, "",
                   _App_Referral_Invitation, _Referral_Code, "", "", Resp_Whatsapp_Select_Contact,
                   [number] { Whatsapp_Enviado_Select_Contact(number); });
}

// ---- the list

static void touch_person(const PhoneContact& person) {
    if (const auto on_chosen = choice.on_chosen) return on_chosen(person);
    const std::string number = full_number(person.number);
    // The first touch erases nothing and so inserts; the second erases the number and leaves it
    // out. Two contacts with the same full number share one mark.
    if (!marked.erase(number)) marked.insert(number);
    // Otherwise a mark that the user takes away would come back at the next visit, which starts
    // from still_to_invite.
    still_to_invite.erase(number);
    _Reload_Rows(table_list_of_contacts);
    show_buttons();
}

static void table_list_of_contacts_onRowRender(const RowEvent& event) {
    // Cells 1 and 2 are the name and number as show_people added them.
    const PhoneContact person{event.data[1], event.data[2]};
    // A row without a number is a message, with its text in the place of the name.
    if (person.number.empty()) return (void)paragraph("nobody", 60, 60, person.name);
    const double box_width = choice.on_chosen ? 0 : 40;
    const Inside inside(person_card(person.name, person.number, box_width));
    // The box and the row itself both lead to touch_person, so they follow the same rules.
    if (box_width)
        _Create_Checkbox(false, "invited", 30, person_card_height / 2, is_marked(person), "",
                         [person] { touch_person(person); });
}

static void table_list_of_contacts_onRowRelease(const RowEvent& event) {
    if (!event.data[2].text().empty()) touch_person({event.data[1], event.data[2]});
}

static void show_people(const std::vector<PhoneContact>& found) {
    _Delete_All_Rows(table_list_of_contacts);
    for (const PhoneContact& person : found)
        add_clear_row(table_list_of_contacts, person_row_height, false, person.name, person.number);
    // No result still gives one row, whose empty number keeps it from being touched as a person.
    if (found.empty())
        add_clear_row(table_list_of_contacts, 120, true,
                      people.empty() ? _Word("There is nobody with a mobile number in your phone's contacts.")
                                     : _Word("Nobody in your phone's contacts matches."),
                      "");
    // This has to precede show_buttons, which asks whether the list is visible before it shows the
    // disabled invite button.
    _Visible(table_list_of_contacts, true);
    _Visible("img_select_contact_icon", false);
    show_buttons();
}

// Nobody is invited unseen.
static void show_marked() {
    // Filters a copy, as people must stay complete for the next search. Without marks the list
    // stays hidden and the picture remains.
    std::vector<PhoneContact> found = people;
    std::erase_if(found, [](const PhoneContact& person) { return !is_marked(person); });
    if (!found.empty()) show_people(found);
}

// An empty search shows everybody.
static void button_search_contacts_onRelease() {
    show_people(phone_contacts_with(people, _Trim(_Get_Text(textfield_contact_to_search))));
    _Text(textfield_contact_to_search, "");
}

// ---- the phone's contacts

static void forget_who_is_gone() {
    // Needs people to be the new list already. Numbers that are no longer in it leave both sets;
    // otherwise somebody whom the list can't show would still be invited.
    std::set<std::string> numbers;
    for (const PhoneContact& person : people) numbers.insert(full_number(person.number));
    for (std::set<std::string>* invited : {&marked, &still_to_invite})
        std::erase_if(*invited, [&](const std::string& number) { return !numbers.count(number); });
    _Reload_Rows(table_list_of_contacts);
    show_buttons();
}

static void contacts_ready(const Tree& answer) {
    // While invitations are being sent, the lock belongs to them and stop_inviting lifts it.
    if (!is_inviting) show_waiting(false);
    const std::string status = answer["status"];
    // The status itself is the message, and the earlier list and marks stay as they were.
    if (status != "success") return _Msgbox(_Word("Contacts Access"), status);
    people = phone_contacts(answer);
    forget_who_is_gone();
    // Only an empty phone is reported at once. Otherwise the list waits for a search, unless
    // show_marked has already filled it.
    if (people.empty()) show_people({});
}

static void initiate_process() {
    ask_for_contacts(unless_left([](const std::string& status) {
        // Any other status leaves as the back control does, so a screen that waits for a choice
        // gets its on_cancel.
        if (status != "access granted") return img_585283602_ended_touch();
        fetch_contacts(contacts_ready);
    }));
}

// ---- the screen

constexpr double search_y = 164, invite_y = 228, list_top = 260,
                 list_height = look::height - look::header_height - list_top;

// Two pairs of buttons share their places, one pair at search_y and one at invite_y. show_buttons
// decides which of each pair is seen.
static void create_buttons() {
    const auto add = [](const std::string& name, double y, const char* caption, ButtonRole role,
                        bool is_for_enter, void (*on_release)()) {
        engine::ButtonLook look = button_look(role);
        look.is_main = is_for_enter;
        const engine::Place place{_scene_globalScene, look::center, y, look::inner_width,
                                  look::button_height};
        return entered(true, "button_", name,
                       engine::make_button(place, _Word(caption), look, after_typing(on_release)));
    };
    // Enter searches, also where he can invite.
    button_search_first = add("search_contacts", search_y, "Search Contacts", ButtonRole::filled, true,
                              button_search_contacts_onRelease);
    button_search_again = add("search_contacts_again", search_y, "Search Contacts", ButtonRole::outlined,
                              true, button_search_contacts_onRelease);
    button_invite_nobody =
        add("invite_nobody", invite_y, "Invite Contacts", ButtonRole::outlined, false, invite_next);
    // It only announces the step to come: with nobody marked, there is nothing to send.
    button_invite_nobody.enable(false);
    button_complete_sharing_option =
        add("complete_sharing_option", invite_y, "Invite Contacts", ButtonRole::filled, false, invite_next);
}

static void create() {
    band_head("585283602", _Word("Select Contact"));
    img_wait_for_list_of_contacts = band_wait("wait_for_list_of_contacts");
    // The group begins under the header and the places in it count from there, which is why
    // list_height takes off both header_height and list_top.
    controls = engine::make_group(
        {_scene_globalScene, 0, look::header_height, look::width, look::height - look::header_height, 0, 0});
    const Inside inside(controls);
    paragraph("select_contact", 36, 48, "");
    textfield_contact_to_search = entry("contact_to_search", 100, _Word("Name or phone and search"));
    create_buttons();
    table_list_of_contacts =
        _Create_Table("list_of_contacts", look::center, list_top + list_height / 2, look::width, list_height,
                      table_list_of_contacts_onRowRender, table_list_of_contacts_onRowRelease);
    picture("select_contact_icon", look::center, list_top + 160, 320, 150, "Refer_a_Friend.png");
}

static void form63_Portrait_scene_beforeLoad() {
    // Must come first, as the rest of the loading depends on whether somebody is to be chosen.
    choice = std::exchange(next_choice, {});
    if (!choice.on_chosen) Display_Ad_Campaign();
    _Delete_All_Rows(table_list_of_contacts);
    _Visible(table_list_of_contacts, false);
    // Where nobody is invited, the list takes the place of that button, too.
    _Y(table_list_of_contacts,
       list_top + list_height / 2 - (choice.on_chosen ? look::button_height + look::gap : 0));
    _Visible("img_select_contact_icon", true);
    _Text("label_select_contact",
          choice.on_chosen ? _Word("Search a contact and touch it")
                           : _Word("Search one or multiple contacts, select them and touch Invite Contacts"));
    _Text(textfield_contact_to_search, "");
    // Set before show_buttons and show_marked, which both read it.
    marked = still_to_invite;
    show_buttons();
    // Uses the people of an earlier visit, so pending marks are seen before the phone has answered
    // again.
    if (!choice.on_chosen) show_marked();
    // Stays until contacts_ready has an answer.
    show_waiting(true);
}

static const Screen screen{{.number = 63,
                            .create = create,
                            .before_load = form63_Portrait_scene_beforeLoad,
                            .active = initiate_process,
                            .back = img_585283602_ended_touch}};

}  // namespace phone_contacts_screen

void choose_phone_contact(std::function<void(const PhoneContact&)> on_chosen,
                          std::function<void()> on_cancel) {
    if (visit_is_over()) return;
    // Has to be set before the screen changes, because loading the screen takes it over.
    phone_contacts_screen::next_choice = {std::move(on_chosen), std::move(on_cancel)};
    _Goto(screens::phone_contacts);
}

}  // namespace app

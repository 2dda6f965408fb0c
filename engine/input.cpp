/*
 * Builds the fields in which the user types, of one line or of several, and finds the one that has
 * the keyboard. A box holds a hint and a Qt Quick entry; the entry's signals lead to changed(),
 * which cleans the text, shows or hides the hint and tells the listener. The functions at the end
 * take an Object and reach its node through with_input(). A listener may remove its own field, so
 * code that goes on after telling one works with local copies. The focus is not stored here but
 * read from the window each time.
 */
#include "engine/input.h"

#include <algorithm>

#include <QtGui/QGuiApplication>
#include <QtGui/QInputMethod>

#include "engine/inside/box.h"
#include "engine/inside/direction.h"
#include "engine/inside/form.h"
#include "engine/inside/look.h"
#include "engine/inside/node.h"
#include "engine/inside/qt_private.h"

namespace engine {
namespace {

// Emoji lie in the planes above the basic one and, among older symbols, in the basic one. With them go the
// marks that join them, colour other characters or frame them.
bool is_emoji(char32_t c) {
    // Both ends of a range belong to it. The ranges take in whole blocks, so a plain sign such as
    // the check mark 0x2713 goes too.
    static constexpr std::pair<char32_t, char32_t> ranges[] = {
        {0x200D, 0x200D}, {0x20E3, 0x20E3},   {0x231A, 0x231B},  {0x23E9, 0x23F3},
        {0x25FD, 0x25FE}, {0x2600, 0x27BF},   {0x2B1B, 0x2B1C},  {0x2B50, 0x2B55},
        {0xFE0F, 0xFE0F}, {0x1F000, 0x1FAFF}, {0xE0020, 0xE007F}};
    return std::any_of(std::begin(ranges), std::end(ranges),
                       [c](const auto& range) { return c >= range.first && c <= range.second; });
}

// Works on whole code points, as an emoji above the basic plane is two QChars: "a", 0x1F600 and
// "b" are four QChars and come out as "ab".
QString without_emoji(const QString& text) {
    QString out;
    for (const char32_t c : text.toUcs4())
        if (!is_emoji(c)) out += QString::fromUcs4(&c, 1);
    return out;
}

// Keyboards of some languages write digits of their own. Numbers, codes and addresses are sent and compared
// with the usual ones.
QString with_usual_digits(QString text) {
    for (QChar& c : text) {
        // The Arabic digit 0x0663 has the value 3 and becomes "3". One character replaces one, so
        // the length and the cursor's place stay the same.
        if (c.isDigit()) c = QChar('0' + c.digitValue());
        if (c == QChar(0x066B)) c = '.';  // the Arabic decimal separator
    }
    return text;
}

QString cleaned(const QString& text, Typing typing) {
    if (typing == Typing::any) return text;
    // All kinds but these two get the usual digits, an email address as well.
    return typing == Typing::no_emoji ? without_emoji(text) : with_usual_digits(text);
}

// Hints only choose the keyboard. What may stay in the text is decided by cleaned().
Qt::InputMethodHints hints(Typing typing) {
    switch (typing) {
        case Typing::email:
            return Qt::ImhEmailCharactersOnly | Qt::ImhNoAutoUppercase | Qt::ImhNoPredictiveText;
        case Typing::number:
            return Qt::ImhFormattedNumbersOnly;
        case Typing::phone:
            return Qt::ImhDialableCharactersOnly;
        default:
            return Qt::ImhNone;
    }
}

// The field whose typing item this is.
Object field_of(QQuickItem* typing) {
    // Climbs from the item itself to the nearest box, since in a text box a scroller lies between
    // the two. Null, or an item outside such a box, gives an empty Object.
    for (QQuickItem* up = typing; up; up = up->parentItem())
        if (auto* box = dynamic_cast<Touchable<Box>*>(up)) return box->node ? box->node->self : Object();
    return {};
}

// What the Enter key of a phone's keyboard does, and so what stands on it.
Qt::EnterKeyType enter_key_of(Object field) {
    // Here Enter starts a new line, whatever field follows.
    if (field.kind() == Kind::text_box) return Qt::EnterKeyReturn;
    return field_after(field) ? Qt::EnterKeyNext : Qt::EnterKeyDone;
}

// Typing begins when the finger is lifted: one that goes on to scroll the form wants no keyboard.
template <class Entry>
class Tapped : public Entry {
  public:
    using Entry::Entry;
    using Entry::inputMethodQuery;
    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override {
        // Qt asks this of the item that has the focus. The answer is worked out at each question,
        // so it fits the fields that follow at that time.
        if (query != Qt::ImEnterKeyType) return Entry::inputMethodQuery(query);
        return int(enter_key_of(field_of(const_cast<Tapped*>(this))));
    }

  protected:
    void keyPressEvent(QKeyEvent* event) override {
        constexpr bool has_one_line = std::is_same_v<Entry, QQuickTextInput>;
        const int key = event->key();
        // Taken before the entry sees it, or Tab would be typed into a text box instead of leaving
        // it.
        if (key == Qt::Key_Tab || key == Qt::Key_Backtab) return go_to_next_stop(key == Qt::Key_Backtab);
        // Held down, Enter would run through the whole form and send it.
        const bool is_enter = key == Qt::Key_Return || key == Qt::Key_Enter;
        // In a text box, Enter held down may go on adding lines.
        if (has_one_line && is_enter && event->isAutoRepeat()) return;
        Entry::keyPressEvent(event);
    }
    void mousePressEvent(QMouseEvent* event) override {
        if (!is_enabled(field_of(this))) return;
        // An entry without the focus must not take it on the press, but one that has it keeps Qt's
        // usual handling, which places the cursor. The setting is put back right after the event.
        this->setFocusOnPress(this->hasActiveFocus());
        Entry::mousePressEvent(event);
        this->setFocusOnPress(true);
    }
    void mouseReleaseEvent(QMouseEvent* event) override {
        Entry::mouseReleaseEvent(event);
        // Lifting the finger outside the entry is no tap. The field is asked again, as it may have
        // been disabled since the press.
        const bool is_tap = this->contains(event->position()) && is_enabled(field_of(this));
        if (is_tap && !this->hasActiveFocus()) this->forceActiveFocus();
    }
};

// What fields of one and of several lines share. `Entry` is the Qt Quick item that takes the typing.
template <class Entry>
class InputNode : public Node {
  public:
    InputNode(Touchable<Box>* box, Kind kind, const InputLook& look, InputListener listener)
        : Node(box, kind), box_(box), look_(look), listener_(std::move(listener)) {
        box->belong_to(*this);
        box->setZ(1);  // input lies above everything else of its display
        hint_ = new QQuickText(box);
        hint_->setFont(qt(look.font));
        hint_->setColor(qt(look.hint));
        hint_->setElideMode(QQuickText::ElideRight);
        hint_->setRenderType(text_rendering<QQuickText>());
        apply_box(box, look.box);
    }

    const QQuickText* words() const override { return hint_->isVisible() ? hint_ : nullptr; }
    // given_ is set before setText(), because that runs changed() and the listener, who may ask
    // was_typed() at once. It holds the cleaned text, as changed() will leave the same in the
    // entry: an Arabic 3 given to a number field is kept as "3" in both and doesn't count as
    // typed.
    void set_text(const std::string& text) override {
        // A listener may remove the field: then this node is gone, and the entry goes a little later.
        Entry* const typed = entry;
        // While the user is typing, the app only tidies up his text, which still counts as typed.
        if (!typed->hasFocus()) given_ = cleaned(qt(text), typing_);
        // Otherwise shown() would insert the old unfinished word into the new text.
        if (!typed->preeditText().isEmpty()) forget_unfinished_word(typed);
        typed->setText(qt(text));
        if (!typed->hasFocus()) typed->setCursorPosition(0);  // shows how a long one begins
    }
    std::string text() const override { return bytes(shown()); }
    // Compares texts and doesn't count keys: "Anna" changed to "Annab" and back is not typed.
    bool was_typed() const { return shown() != given_; }
    // Restores what the user had typed earlier. With given_ empty, any text left in the entry
    // counts as typed again, although the app has set it.
    void put_back(const std::string& typed) {
        set_text(typed);
        given_.clear();
    }
    void set_color(const Color& color) override { entry->setColor(qt(color)); }
    void enabled_changed(bool on) override {
        entry->setReadOnly(!on);
        entry->setOpacity(on ? 1 : 0.6);
    }
    void set_hint(const QString& text) { hint_->setText(for_reading(text)); }
    // Text that is already there is cleaned only at its next change.
    void set_typing(Typing typing) {
        typing_ = typing;
        entry->setInputMethodHints(hints(typing));
    }
    void take_focus() {
        Entry* const typed = entry;  // as in set_text()
        // The cursor goes to the end only when the field gains the focus. In a field already in
        // use it stays where the user has put it.
        if (!typed->hasActiveFocus()) typed->setCursorPosition(typed->length());
        typed->forceActiveFocus();
        QGuiApplication::inputMethod()->show();  // Enter has hidden it
    }

    // Null until prepare(). The constructor of each derived class must call that before anything
    // else here uses the entry.
    Entry* entry = nullptr;

  protected:
    void prepare(Entry* e) {
        entry = e;
        e->setFont(qt(look_.font));
        e->setColor(qt(look_.color));
        e->setSelectByMouse(true);
        e->setSelectionColor(QColor(0x15, 0x57, 0xff, 70));
        e->setSelectedTextColor(qt(look_.color));
        QObject::connect(e, &Entry::textChanged, &life_, [this] { changed(); });
        // A phone's keyboard can hold a whole word here while the text itself stays the same. The
        // hint must give way to it, and the listener hears of it.
        QObject::connect(e, &Entry::preeditTextChanged, &life_, [this] { changed(); });
        // Not the active focus: that goes, and comes back, with each look at another window.
        QObject::connect(e, &QQuickItem::focusChanged, &life_, [this](bool focused) {
            if (focused) typing_began();
            apply_box(box_, focused ? look_.box_focused : look_.box);
            // Comes last, since the listener may remove the field and this node with it.
            tell(focused ? InputPhase::began : InputPhase::ended);
        });
    }
    void tell(InputPhase phase) {
        // A copy, because the listener may destroy this node, and listener_ with it, while it
        // still runs.
        const auto listener = listener_;
        if (listener) listener(phase);
    }

    Touchable<Box>* box_;
    QQuickText* hint_;
    InputLook look_;
    QObject life_;  // its connections end with it; the items go a little later

  private:
    // The keyboard is told to drop its word, and the empty event clears what the entry still shows
    // of it.
    static void forget_unfinished_word(Entry* typed) {
        QGuiApplication::inputMethod()->reset();
        QInputMethodEvent nothing;
        QCoreApplication::sendEvent(typed, &nothing);
    }
    // With the word that a phone's keyboard hasn't handed over yet.
    QString shown() const { return entry->text().insert(entry->cursorPosition(), entry->preeditText()); }
    // If cleaning alters the text, setText() leads back into this method with the clean text, and
    // that inner call tells the listener. So cleaning a text twice must give the same as cleaning
    // it once, or this would not end.
    void changed() {
        const QString typed = entry->text(), clean = cleaned(typed, typing_);
        if (clean != typed) {
            // Only what stands before the cursor counts: after "a" and an emoji of two QChars the
            // cursor is at 3, the cleaned part is "a", and the cursor goes to 1.
            const int cursor = int(cleaned(typed.left(entry->cursorPosition()), typing_).size());
            Entry* const item = entry;  // as in set_text()
            item->setText(clean);
            return item->setCursorPosition(cursor);
        }
        const QString now = shown();
        hint_->setVisible(now.isEmpty());
        // Both signals can come for the same visible text, as when a word passes from the keyboard
        // into the entry; it is told once. told_ is replaced before the call, so a listener that
        // turns "ab" into "AB" is told of "AB" and then no more. Texts set by the app are told as
        // well.
        if (std::exchange(told_, now) != now) tell(InputPhase::editing);
    }

    InputListener listener_;
    // The text last told to the listener, and the text last given by the app.
    QString told_, given_;
    Typing typing_ = Typing::any;
};

class FieldNode : public InputNode<QQuickTextInput> {
  public:
    FieldNode(Touchable<Box>* box, const InputLook& look, InputListener listener)
        : InputNode(box, Kind::field, look, std::move(listener)) {
        auto* input = new Tapped<QQuickTextInput>(box);
        input->setVAlign(QQuickTextInput::AlignVCenter);
        input->setHAlign(look.align == Align::center  ? QQuickTextInput::AlignHCenter
                         : look.align == Align::right ? QQuickTextInput::AlignRight
                                                      : QQuickTextInput::AlignLeft);
        input->setRenderType(text_rendering<QQuickTextInput>());
        input->setClip(true);
        input->setAutoScroll(true);
        hint_->setVAlign(QQuickText::AlignVCenter);
        // The two enums share Qt's alignment values, so the hint stands where the typed text will.
        hint_->setHAlign(QQuickText::HAlignment(int(input->hAlign())));
        prepare(input);
        QObject::connect(input, &QQuickTextInput::accepted, &life_, [this] {
            // Once the listener has removed the field, neither this node nor its self can be used.
            // The form moves on only if the focus is still here, so a listener that has sent it
            // elsewhere has its way.
            const Object field = self;  // the listener may remove it
            tell(InputPhase::submitted);
            if (focused_field() == field) finish_field();
        });
        // Needs the entry and the hint, so it can't run before prepare().
        resized();
    }
    void resized() override {
        // With a margin of 12, a width of 200 leaves 176, and a width of 20 leaves 0 rather than
        // -4.
        const QSizeF inner(std::max(0.0, item->width() - 2 * look_.margin), item->height());
        for (QQuickItem* part : {static_cast<QQuickItem*>(entry), static_cast<QQuickItem*>(hint_)}) {
            part->setPosition(QPointF(look_.margin, 0));
            part->setSize(inner);
        }
    }
    void turn_back() override {
        turn_letters_back(entry);
        turn_letters_back(hint_);
    }
    void set_secure(bool secure) {
        entry->setEchoMode(secure ? QQuickTextInput::Password : QQuickTextInput::Normal);
    }
    // For a secure field these are the masking characters, not what was typed.
    std::string shown_text() const { return bytes(entry->displayText()); }
};

class TextBoxNode : public InputNode<QQuickTextEdit> {
  public:
    TextBoxNode(Touchable<Box>* box, const InputLook& look, InputListener listener)
        : InputNode(box, Kind::text_box, look, std::move(listener)) {
        // Holds the entry alone. The hint belongs to the box and doesn't scroll.
        view_ = new Scroller(box);
        view_->setClip(true);
        view_->setFlickableDirection(QQuickFlickable::VerticalFlick);
        auto* edit = new Tapped<QQuickTextEdit>(view_->contentItem());
        edit->setWrapMode(QQuickTextEdit::Wrap);
        edit->setTextFormat(QQuickTextEdit::PlainText);
        edit->setRenderType(text_rendering<QQuickTextEdit>());
        hint_->setWrapMode(QQuickText::Wrap);
        prepare(edit);
        // Must follow prepare(), which turns it on.
        edit->setSelectByMouse(false);  // a drag scrolls, the text or what holds the box
        QObject::connect(edit, &QQuickTextEdit::contentSizeChanged, &life_, [this] { fit_content(); });
        QObject::connect(edit, &QQuickTextEdit::cursorRectangleChanged, &life_, [this] { follow_cursor(); });
        resized();
    }
    void resized() override {
        // The margin above and below is at most 10: with a margin of 16, a box of 300 by 100
        // leaves 268 by 80.
        const double m = std::min(look_.margin, 10.0);
        const QSizeF inner(std::max(0.0, item->width() - 2 * look_.margin),
                           std::max(0.0, item->height() - 2 * m));
        for (QQuickItem* part : {static_cast<QQuickItem*>(view_), static_cast<QQuickItem*>(hint_)}) {
            part->setPosition(QPointF(look_.margin, m));
            part->setSize(inner);
        }
        fit_content();
    }
    void turn_back() override {
        turn_letters_back(entry);
        turn_letters_back(hint_);
    }

  private:
    void fit_content() override {
        // The entry fills at least the view, so a tap below the last line still reaches it. In a
        // view of 80, a text of 50 gives an entry of 80 that can't be dragged; a text of 120 can
        // be scrolled by 40.
        entry->setSize(QSizeF(view_->width(), std::max(view_->height(), entry->contentHeight())));
        view_->setContentWidth(view_->width());
        view_->setContentHeight(entry->height());
        view_->setInteractive(entry->height() > view_->height());
    }
    // Scrolls just as far as needed: in a view of 80 that stands at 0, a cursor from 90 to 110
    // moves it to 30. A cursor in full view moves nothing.
    void follow_cursor() {
        const QRectF cursor = entry->cursorRectangle();
        if (cursor.top() < view_->contentY()) view_->setContentY(cursor.top());
        if (cursor.bottom() > view_->contentY() + view_->height())
            view_->setContentY(cursor.bottom() - view_->height());
    }
    Scroller* view_;
};

Touchable<Box>* box_for(const Place& place) {
    auto* box = new Touchable<Box>;
    // Set before the node exists, as the node's constructor lays out its parts by this size.
    box->setSize(QSizeF(place.width, place.height));
    return box;
}

}  // namespace

template <class Input>
static Object make_input(const Place& place, const std::string& text, const InputLook& look,
                         InputListener listener) {
    const Object field = enter(std::make_unique<Input>(box_for(place), look, std::move(listener)), place);
    // An empty text needs no call: given_ starts empty too, so the field doesn't count as typed.
    if (!text.empty()) field.set_text(text);
    field.on_touch([field](const Touch& touch) {  // its margin
        if (touch.is_tap()) focus(field);
    });
    return field;
}

// The two classes share only a template, so the work is a generic lambda compiled for each. For
// any other object it isn't run, and the callers below then change nothing.
template <class Work>
static void with_input(Object field, Work work) {
    if (auto* one_line = node_as<FieldNode>(field)) work(*one_line);
    if (auto* several = node_as<TextBoxNode>(field)) work(*several);
}

Object make_field(const Place& place, const std::string& text, const InputLook& look,
                  InputListener listener) {
    return make_input<FieldNode>(place, text, look, std::move(listener));
}

Object make_text_box(const Place& place, const std::string& text, const InputLook& look,
                     InputListener listener) {
    return make_input<TextBoxNode>(place, text, look, std::move(listener));
}

bool was_typed(Object field) {
    bool is = false;
    with_input(field, [&](auto& input) { is = input.was_typed(); });
    return is;
}

void put_back(Object field, const std::string& typed) {
    with_input(field, [&](auto& input) { input.put_back(typed); });
}

void set_hint(Object field, const std::string& text) {
    with_input(field, [&](auto& input) { input.set_hint(qt(text)); });
}

void set_secure(Object field, bool secure) {
    // Only a field of one line can hide its text; a text box ignores this.
    if (auto* n = node_as<FieldNode>(field)) n->set_secure(secure);
}

std::string shown_text(Object object) {
    const auto* field = node_as<FieldNode>(object);
    return field ? field->shown_text() : object.text();
}

void set_typing(Object field, Typing typing) {
    with_input(field, [=](auto& input) { input.set_typing(typing); });
}

void focus(Object field) {
    with_input(field, [](auto& input) { input.take_focus(); });
}

// Also while another window is in use: the keyboard comes back with this one.
QQuickItem* keyboard_item() {
    // Follows the focus from scope to scope down to the item that holds it. The result is null
    // without a stage or where a scope has no focused item.
    QQuickItem* item = stage_item() ? stage_item()->window()->contentItem() : nullptr;
    while (item && item->isFocusScope()) item = item->scopedFocusItem();
    return item;
}

static QQuickItem* typing_item() {
    QQuickItem* item = keyboard_item();
    // An item that has the focus but takes no text, such as a button, doesn't count as typing.
    return item && item->flags() & QQuickItem::ItemAcceptsInputMethod ? item : nullptr;
}

static std::function<void()> typing_end_listener;

void typing_may_have_ended() {
    const auto listener = typing_end_listener;  // it may name the next one
    // When the focus passes from one field to another, typing goes on and nobody is told.
    if (listener && !typing_item()) listener();
}

void end_typing() {
    if (QQuickItem* item = typing_item()) {
        item->setFocus(false);
        // While another window is in use, the active focus item need not change, so the signal
        // can't be relied on. When it does come, the listener hears of the same end twice and must
        // bear that.
        typing_may_have_ended();
    }
    if (QGuiApplication::inputMethod()) QGuiApplication::inputMethod()->hide();
}

void on_typing_end(std::function<void()> listener) {
    // One listener at a time: a new one replaces the last and uses the connection already made.
    // The first call needs the stage to be in its window.
    const bool is_first = !std::exchange(typing_end_listener, std::move(listener));
    if (is_first)
        QObject::connect(stage_item()->window(), &QQuickWindow::activeFocusItemChanged,
                         typing_may_have_ended);
}

// Empty when nobody is typing.
Object focused_field() { return field_of(typing_item()); }

std::string enter_key() {
    if (!typing_item()) return {};
    // Asks the same way as the keyboard does, so the answer is the one that Tapped gives it.
    QInputMethodQueryEvent question(Qt::ImEnterKeyType);
    QCoreApplication::sendEvent(typing_item(), &question);
    const int answer = question.value(Qt::ImEnterKeyType).toInt();
    return answer == Qt::EnterKeyNext ? "next" : answer == Qt::EnterKeyDone ? "done" : "return";
}

}  // namespace engine

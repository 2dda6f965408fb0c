/*
 * Builds the things that a screen shows. Each is a Qt Quick item that draws, wrapped in a Node
 * that takes the engine's calls. The make_ functions size the item, make the node and hand it to
 * enter(), whose Object the callers keep; later calls find the node through that Object and change
 * nothing when it is gone or of another kind. Text goes through LabelItem, which evens out the
 * line heights of different alphabets and picks the size of the letters, and ruler() measures with
 * the same class. Pictures go through PictureNode::renew(), which turns points into pixels of the
 * window.
 */
#include "engine/make.h"

#include <QtGui/QFontDatabase>
#include <QtGui/QFontMetricsF>
#include <QtGui/QTextLayout>

#include <algorithm>
#include <cstdint>
#include <map>
#include <set>

#include "engine/clock.h"
#include "engine/cover.h"
#include "engine/inside/box.h"
#include "engine/inside/direction.h"
#include "engine/inside/drawing.h"
#include "engine/inside/image_item.h"
#include "engine/inside/look.h"
#include "engine/inside/node.h"
#include "engine/inside/pictures.h"
#include "engine/inside/qt_private.h"
#include "engine/photos.h"
#include "engine/system.h"
#include "engine/window.h"

namespace engine {

// What the font calls itself.
static QString family_in(const std::string& file) {
    const QString own = own_family;
    // Each file is registered with Qt once. Its family is remembered here, also when loading
    // failed, so a bad file isn't tried again.
    static std::map<std::string, QString> read;
    if (file.empty()) return own;
    const auto [family, is_new] = read.try_emplace(file, own);
    if (is_new) {
        const int font = QFontDatabase::addApplicationFont(qt(file));
        // A file that can't be loaded has an empty list of families, and value() then gives our
        // own.
        family->second = QFontDatabase::applicationFontFamilies(font).value(0, own);
    }
    return family->second;
}

// For letters that our own font lacks. Chinese, Japanese and Korean share their signs, but each writes them
// in its own way. Arabic and Hebrew share the marks of their direction, which are as high as other letters.
static QStringList families_of_language() {
    const std::string language = language_code();
    const QString signs = language == "ja"   ? "Noto Sans CJK JP"
                          : language == "ko" ? "Noto Sans CJK KR"
                                             : "Noto Sans CJK SC",
                  arabic = "Noto Sans Arabic", hebrew = "Noto Sans Hebrew";
    // Qt takes a letter from the first family in the list that has it. Arabic and Hebrew fonts
    // both have the marks of direction, so the one of the reader's language goes first. "iw" is
    // the older code for Hebrew.
    const bool is_hebrew = language == "he" || language == "iw";
    return is_hebrew ? QStringList{hebrew, arabic, signs} : QStringList{arabic, hebrew, signs};
}

QFont qt(const Font& font) {
    // Chosen at the first call and kept for the rest of the run.
    static const QStringList others = families_of_language();
    wait_for_fonts();
    QFont out(QStringList{family_in(font.file)} + others);
    // Qt refuses a pixel size of 0, so 0.4 becomes 1 instead of rounding down to nothing.
    out.setPixelSize(std::max(1, int(std::lround(font.size))));
    out.setWeight(font.bold ? QFont::DemiBold : QFont::Normal);
    return out;
}

void apply_box(Box* rectangle, const BoxLook& look) {
    rectangle->setColor(qt(look.fill));
    rectangle->setRadius(look.radius);
    // A border needs both a width and some opacity. Otherwise its width is set to 0, which also
    // takes away the border of an earlier look, as when a button changes between pressed and
    // released.
    const bool framed = look.border_width > 0 && look.border.a > 0;
    rectangle->border()->setWidth(framed ? look.border_width : 0);
    if (framed) rectangle->border()->setColor(qt(look.border));
}

namespace {

// ---- groups and shapes

class ShapeNode : public Node {
  public:
    explicit ShapeNode(Touchable<Box>* box, Kind kind = Kind::shape) : Node(box, kind), box_(box) {
        box->belong_to(*this);
    }
    void resized() override {
        // The picture is placed by its middle: in a shape of 100 by 40 it goes to 50, 20.
        picture_.resize(item->width(), item->height());
        picture_.move(item->width() / 2, item->height() / 2);
    }
    void set_color(const Color& color) override { box_->setColor(qt(color)); }
    // It takes the place of the colour, within the same corners and border.
    void set_picture(const std::string& file) override {
        // A file whose width can't be told leaves the colour, so the shape doesn't vanish without
        // a picture to replace it.
        if (picture_size(file).width > 0) box_->setColor(Qt::transparent);
        // A later file goes into the same picture, which keeps the corners and the border that it
        // was made with.
        if (picture_) return picture_.set_picture(file);
        const double width = item->width(), height = item->height();
        // The picture is a child of the box and covers the box's own border, so the same border is
        // drawn once more as the picture's frame.
        const QColor color = box_->border()->color();
        const BoxLook frame{.border = {color.redF(), color.greenF(), color.blueF(), color.alphaF()},
                            .border_width = box_->border()->width()};
        picture_ = make_picture({self, width / 2, height / 2, width, height}, file, box_->radius(), frame);
        picture_.to_back();
    }
    std::string picture() const override {
        const Node* shown = node(picture_);
        return shown ? shown->picture() : std::string();
    }

  private:
    Touchable<Box>* box_;
    Object picture_;
};

class GroupNode : public Node {
  public:
    explicit GroupNode(Touchable<QQuickItem>* item) : Node(item, Kind::group) { item->belong_to(*this); }
};

// Its children are cut off at its edges until it is opened; its band lies outside of that.
class SceneNode : public GroupNode {
  public:
    // Two layers: the item itself, which isn't clipped, and inside_, which is and which content()
    // gives out for the children. The band is put into the outer one, so clipping the children
    // never cuts it.
    explicit SceneNode(Touchable<QQuickItem>* item) : GroupNode(item), inside_(new QQuickItem(item)) {
        inside_->setSize(item->size());
        inside_->setClip(true);
        QObject::connect(item, &QQuickItem::visibleChanged, view_changed);
    }
    QQuickItem* content() const override { return inside_; }
    void open() { inside_->setClip(false); }
    void set_band(const Color& color, double height) {
        if (!band_) band_ = new Box(item);
        // Behind inside_, so that the children are drawn above the band.
        band_->stackBefore(inside_);
        band_->setColor(qt(color));
        band_->setPosition(QPointF(-beyond, -beyond));
        // It starts at -beyond and is beyond + height high, so its lower edge lies at height: with
        // 50 it ends at y = 50, whatever beyond is. It sticks out by beyond at the left, at the
        // right and above.
        band_->setSize(QSizeF(item->width() + 2 * beyond, beyond + height));
    }

  private:
    QQuickItem* inside_;
    Box* band_ = nullptr;
};

// ---- labels

// A mark that stands apart, as in French, begins no line.
QString with_marks_kept(QString text) {
    // In "Bonjour !" the space becomes one that doesn't break, so the mark stays with its word
    // when the line wraps. The text keeps its length.
    for (const QChar mark : {'?', '!', ':', ';'})
        text.replace(QString(' ') + mark, QString(QChar::Nbsp) + mark);
    return text;
}

// Nobody sees it, and it turns nothing around, but its line is as high as one with Arabic or Hebrew letters.
static const QString high_mark = "\u2067\u200F\u2069";

// The fonts of Arabic and Hebrew have higher lines than ours, with more air above and below their letters.
// There is room for ours: this is their part of a line.
static double part_of_line_with(QChar letter) {
    const QFont font = qt(Font{.size = 100});
    QTextLayout sample(high_mark + for_reading(letter), font);
    sample.beginLayout();
    QTextLine line = sample.createLine();
    // Wide enough for a single letter, so that the one line made here holds the whole sample.
    line.setLineWidth(font.pixelSize() * 2);
    sample.endLayout();
    return std::min(1.0, QFontMetricsF(font).height() / line.height());
}

static double part_of_letters(const QString& text) {
    constexpr char16_t first_hebrew = 0x0590;
    // Text that stays below the Hebrew block, and empty text too, needs no measuring. The samples
    // below are laid out at the first text that goes beyond it.
    if (std::all_of(text.begin(), text.end(), [](QChar letter) { return letter < first_hebrew; })) return 1;
    static const double in_arabic = part_of_line_with(u'ع'), in_hebrew = part_of_line_with(u'א');
    const auto has = [&](QChar::Script script) {
        return std::any_of(text.begin(), text.end(), [&](QChar letter) { return letter.script() == script; });
    };
    // With both alphabets in one text, Arabic decides. Others above the limit, such as Chinese,
    // count as 1.
    return has(QChar::Script_Arabic) ? in_arabic : has(QChar::Script_Hebrew) ? in_hebrew : 1;
}

// A line of foreign words alone would be lower than the others, and get too little room.
static QString with_even_lines(QString text) {
    if (part_of_letters(text) == 1) return text;
    // A wrapped line can begin after any space, so the mark stands there too, not just at the
    // start and after each newline. The shown text gets longer by this, which is why LabelItem
    // keeps the given one in said_.
    return high_mark + text.replace(' ', ' ' + high_mark).replace('\n', '\n' + high_mark);
}

// Of all lines together, without the air around them, which may lie outside of their box. Lines that are
// closer to each other than their font wants are counted with some of it.
static double height_of_letters(const QQuickText& words) {
    // With normal line height the air is what leave_out_air() took off by negative paddings. The
    // shift cancels out: for a shift of 3 and an air of 10 they are -2 and -8, together 10 again.
    // For closer lines it is the part left out of one line: at 0.75 and a font height of 30 that
    // is 7.5, rounded down to 7.
    const double air =
        words.lineHeight() == 1
            ? -words.topPadding() - words.bottomPadding()
            : std::floor((1 - words.lineHeight()) * std::ceil(QFontMetricsF(words.font()).height()));
    return words.contentHeight() - air;
}

class LabelItem : public Touchable<QQuickText> {
  public:
    LabelItem(const Place& place, const std::string& text, const LabelLook& look) {
        classBegin();  // lay the text out once, when everything is set
        setSize(QSizeF(place.width, place.height));
        // Otherwise Qt might take a text with angle brackets for markup.
        setTextFormat(PlainText);
        setRenderType(text_rendering<QQuickText>());
        setFont(qt(look.font));
        setColor(qt(look.color));
        setHAlign(look.align == Align::left    ? AlignLeft
                  : look.align == Align::right ? AlignRight
                                               : AlignHCenter);
        setVAlign(look.center_vertically ? AlignVCenter : AlignTop);
        // Without a width the text breaks at its own newlines only.
        if (place.width > 0) setWrapMode(Wrap);
        if (look.margin != 0) setLeftPadding(look.margin), setRightPadding(look.margin);
        shift_down_ = look.shift_down;
        fits_ = look.fit;
        centered_ = look.center_vertically;
        say(text);
        choose_sizes();
        // The layout happens here. The number of lines and the height of the text are known from
        // now on, so the paddings and the alignment, which depend on them, are settled afterwards.
        componentComplete();
        leave_out_air();
        keep_beginning();
    }

    void say(const std::string& text) {
        // The text as it was given. The shown one has other spaces and marks of direction in it,
        // so whoever asks for the text must get this one.
        said_ = qt(text);
        setText(with_even_lines(for_reading(with_marks_kept(said_))));
        leave_out_air();
    }
    const QString& said() const { return said_; }

    // After every change of its text, font or size.
    void fit() {
        // The order matters: the size of the letters decides how many lines there are, the lines
        // decide line height and paddings, and these decide whether the text is too high.
        choose_sizes();
        leave_out_air();
        keep_beginning();
    }

  private:
    void leave_out_air() {
        // How much higher a line is than one of our font: with a font height of 30 and a part of
        // 0.75 the line is 40 high and the air is 10. Half of it goes off above and half below, as
        // negative padding.
        const double part = part_of_letters(said_),
                     air = part == 1 ? 0 : QFontMetricsF(font()).height() * (1 / part - 1);
        // Several lines are also moved closer together. For a single line the paddings are enough.
        setLineHeight(lineCount() > 1 ? part : 1);
        // The shift is added above and taken away below, so the text moves while the sum of the
        // paddings stays the same.
        setTopPadding(shift_down_ - air / 2);
        setBottomPadding(-shift_down_ - air / 2);
    }

    // How small its letters may get. Empty lines at its end need no room.
    void choose_sizes() {
        constexpr double smallest = 0.7, readable = 11;
        const double size = font().pixelSize(), line = size * 1.2;
        // Letters shrink only if that is wished, if the box has room for one line at full size,
        // and if the words don't fit already once the empty lines at their end are left out.
        const bool fits = fits_ && height() >= line && !only_empty_lines_are_too_many();
        // Two lines at the smallest size don't fit. Letters of 20 pixels have lines of 24, so two
        // small ones need 33.6: a box of 30 gets one line, a box of 40 may wrap.
        const bool has_one_line = height() < 2 * line * smallest;
        // One line only has to be narrow enough: letters of other alphabets are higher than ours.
        setFontSizeMode(!fits ? FixedSize : has_one_line ? HorizontalFit : Fit);
        // With wrapping on, a long text would break into a second line instead of getting
        // narrower.
        if (width() > 0) setWrapMode(fits && has_one_line ? NoWrap : Wrap);
        // Letters of 25 pixels may shrink to 17, those of 12 only to 11, which is the readable
        // limit.
        setMinimumPixelSize(int(std::max(readable, size * smallest)));
        // If one line is too wide even at its smallest size, it ends in an ellipsis.
        setElideMode(fits && has_one_line ? ElideRight : ElideNone);
    }

    // A text higher than its box shows its beginning.
    void keep_beginning() {
        const bool is_too_high = height() > 0 && height_of_letters(*this) > height();
        // A centred text that is too high would lose its first line as well as its last. It goes
        // back to the middle as soon as a shorter text fits. Labels that begin at the top need no
        // change.
        if (centered_) setVAlign(is_too_high ? AlignTop : AlignVCenter);
    }
    bool only_empty_lines_are_too_many() const {
        QString words = said_;
        // Text without empty lines at its end is judged by the usual fitting alone.
        if (!words.endsWith('\n')) return false;
        while (words.endsWith('\n')) words.chop(1);
        // Measured at full size and with wrapping, as the label would show the words if nothing
        // shrank.
        const QRectF room(0, 0, width(), height());
        return QFontMetricsF(font()).boundingRect(room, Qt::TextWordWrap, words).height() <= height();
    }

    QString said_;
    double shift_down_ = 0;
    bool centered_ = false, fits_ = false;
};

class LabelNode : public Node {
  public:
    LabelNode(LabelItem* label, const LabelLook& look) : Node(label, Kind::label), label_(label) {
        label->belong_to(*this);
        if (!look.has_box) return;
        box_ = new Box(label);
        // A child with a z below 0 is drawn behind its parent, so the letters stay above their
        // box.
        box_->setZ(-1);
        apply_box(box_, look.box);
        if (look.box.shadow) add_shadow(label);
        // Gives the box its size, which it doesn't have yet.
        resized();
    }
    void resized() override {
        if (box_) box_->setSize(item->size());
        label_->fit();
    }
    void set_text(const std::string& text) override {
        // say() changes the text and its paddings but not the size of the letters, so fit() has to
        // follow.
        label_->say(text);
        label_->fit();
    }
    std::string text() const override { return bytes(label_->said()); }
    const QQuickText* words() const override { return label_; }
    void turn_back() override {
        is_turned = true;
        turn_letters_back<QQuickText>(label_);
    }
    void set_color(const Color& color) override { label_->setColor(qt(color)); }
    void set_font(const Font& font) {
        label_->setFont(qt(font));
        label_->fit();
    }
    // Rounded up, so that a box of this size isn't a fraction too narrow for the last word.
    Size text_size() const { return {std::ceil(label_->contentWidth()), std::ceil(label_->contentHeight())}; }

  private:
    LabelItem* label_;
    Box* box_ = nullptr;
};

// ---- pictures

class PictureNode;
// Plain pointers, which nodes add when they are made and take out when they are destroyed, so
// pictures_rescaled() meets living ones only.
std::set<PictureNode*>& all_pictures() {
    static std::set<PictureNode*> pictures;
    return pictures;
}

class PictureNode : public Node {
  public:
    PictureNode(Touchable<ImageItem>* image, PictureWish wish) : Node(image, Kind::picture), image_(image) {
        wish_ = std::move(wish);
        // renew() overwrites the radius within wish_ with one in pixels. The one in points is kept
        // apart, or each renewal would scale it once more.
        radius_ = wish_.radius;
        image->belong_to(*this);
        all_pictures().insert(this);
    }
    ~PictureNode() override { all_pictures().erase(this); }
    void resized() override {
        if (frame_) frame_->setSize(item->size());
        renew();
    }
    void set_frame(BoxLook look) {
        if (look.border_width <= 0 || look.border.a <= 0) return;
        // The frame lies above the picture, so its own fill has to be transparent.
        look.fill = {0, 0, 0, 0};
        look.radius = radius_;
        frame_ = new Box(item);
        frame_->setSize(item->size());
        apply_box(frame_, look);
    }
    void set_picture(const std::string& file) override {
        // Comes before turn_back(), which judges by the new file.
        wish_.file = file;
        if (is_mirrored) turn_back();
        renew();
    }
    std::string picture() const override { return wish_.file; }
    // Arrows and the like point where the screen runs. A photo may come into the place of one.
    void turn_back() override {
        // On a mirrored screen a photo has to be mirrored back and a pointing picture must not be.
        // So there is something to do only when both answers are equal: a photo not yet turned, or
        // an arrow in the place of a turned photo. A second call with the same file changes
        // nothing.
        if (is_turned != is_pointing(wish_.file)) return;
        mirror(item);  // mirrored twice, it is as it was
        is_turned = !is_turned;
    }
    void set_mask(const std::string& file) {
        wish_.mask = file;
        renew();
    }
    void set_blur(double radius) {
        blur_ = radius;
        renew();
    }
    void renew() {
        const double scale = window_scale();
        // In pixels of the window, rounded up so that the picture isn't stretched over a missing
        // fraction: 33 points at a scale of 1.5 are 49.5, so 50 are asked for.
        wish_.width = int(std::ceil(item->width() * scale));
        wish_.height = int(std::ceil(item->height() * scale));
        wish_.radius = radius_ * scale;
        wish_.blur = blur_ * scale;
        image_->show_image(engine::picture(wish_));
    }

  private:
    Touchable<ImageItem>* image_;
    Box* frame_ = nullptr;
    PictureWish wish_;
    double radius_ = 0, blur_ = 0;
};

// Runs by the engine's clock while its item is visible.
class VisibleTimer : public QObject {
  public:
    VisibleTimer(QQuickItem* item, double ms, std::function<void()> run)
        : item_(item), ms_(ms), run_(std::move(run)) {
        connect(item, &QQuickItem::visibleChanged, this, [this] { follow(); });
    }
    // The engine would otherwise go on calling run_, whose captured pointers may be gone by then.
    ~VisibleTimer() override { timer_cancel(timer_); }
    void turn(bool on) {
        on_ = on;
        follow();
    }
    bool is_on() const { return on_; }

  private:
    void follow() {
        // Hiding the item stops the timer but leaves on_ as it is, so it runs again when the item
        // is back.
        const bool runs = on_ && item_->isVisible();
        // A timer that isn't 0 is running. If that is already as it should be, nothing happens, so
        // repeated calls never start a second one.
        if (runs == (timer_ != 0)) return;
        if (!runs) timer_cancel(timer_);
        timer_ = runs ? frame_timer_start(ms_, run_, 0) : 0;
    }

    QQuickItem* item_;
    double ms_;
    std::function<void()> run_;
    TimerId timer_ = 0;
    bool on_ = false;
};

// Shows one frame of a sheet after the other while it is visible.
class SpriteItem : public Touchable<ImageItem> {
  public:
    // run_ms is the time of one whole run: 800 ms with 8 frames give 100 ms for each. The lower
    // limit of 1 keeps a count of 0 from dividing.
    SpriteItem(const Place& place, const std::string& sheet, const SpriteCut& cut)
        : cut_(cut), frames_(this, cut.run_ms / std::max(1, cut.count), [this] { next(); }) {
        setSize(QSizeF(place.width, place.height));
        const auto pixels = [](double points, int frames) {
            // Each frame is rounded up before it is multiplied, so frames begin at whole pixels:
            // 33 points at a scale of 1.5 and 4 columns give 50 * 4 = 200.
            return int(std::ceil(points * window_scale())) * frames;
        };
        read_sheet(sheet, pixels(place.width, cut.columns), pixels(place.height, cut.rows), this,
                   [this](QImage image) {
                       frame_ =
                           QSizeF(double(image.width()) / cut_.columns, double(image.height()) / cut_.rows);
                       show_image(image);
                       // Shows the step that has been reached when the sheet arrives, not the
                       // first one again.
                       show_frame(step_);
                   });
    }
    void play(bool on) { frames_.turn(on); }
    bool is_playing() const { return frames_.is_on(); }
    void show_frame(int step) {
        step_ = step;
        // The step may run on over several loops. With first 2, a count of 6 and step 7, within is
        // 1 and the frame is 3; backwards, within is 4 and the frame is 6, which in a sheet of 4
        // columns is column 2 of row 1, counted from 0.
        const int within = cut_.backwards ? cut_.count - 1 - step % cut_.count : step % cut_.count;
        const int frame = cut_.first + within;
        const QPointF corner(frame_.width() * (frame % cut_.columns),
                             frame_.height() * (frame / cut_.columns));
        show_part(QRectF(corner, frame_));
    }

  private:
    void next() {
        // With 6 frames and 2 loops it stops at step 11, and that last frame stays visible.
        // Without a limit the step starts over at 0 after each run, so it can't grow without end.
        if (cut_.loops > 0 && step_ + 1 >= cut_.count * cut_.loops) return play(false);
        show_frame(cut_.loops > 0 ? step_ + 1 : (step_ + 1) % cut_.count);
    }

    SpriteCut cut_;
    VisibleTimer frames_;
    QSizeF frame_;
    int step_ = 0;
};

class SpriteNode : public Node {
  public:
    explicit SpriteNode(SpriteItem* sprite) : Node(sprite, Kind::sprite), sprite_(sprite) {
        sprite->belong_to(*this);
    }
    void turn_back() override { turn_back_wholly(); }
    void set_value(double playing) override { sprite_->play(playing != 0); }
    double value() const override { return sprite_->is_playing(); }

  private:
    SpriteItem* sprite_;
};

// ---- buttons

class ButtonNode : public Node {
  public:
    ButtonNode(Touchable<Box>* box, const std::string& caption, const ButtonLook& look)
        : Node(box, Kind::button), box_(box), look_(look) {
        box->belong_to(*this);
        LabelLook text;
        text.font = look.font;
        text.color = look.color;
        text.align = look.align;
        // Made without a parent. caption_width() already works here, since the item and look_ are
        // set before this body runs.
        caption_ = new LabelItem({{}, 0, 0, caption_width(), box->height()}, caption, text);
        // The parent item makes it visible within the box; the QObject parent below makes the box
        // delete it. Qt keeps the two apart.
        caption_->setParentItem(box);
        caption_->setParent(box);
        // A margin wider than half the button is cut to that half: 80 in a button of 100 becomes
        // 50.
        caption_->setX(std::min(look.left, box->width() / 2));
        draw(false);
        if (look.box.shadow) add_shadow(box);
    }
    void resized() override {
        caption_->setSize(QSizeF(caption_width(), item->height()));
        caption_->fit();
    }
    void set_text(const std::string& text) override {
        caption_->say(text);
        caption_->fit();
    }
    std::string text() const override { return bytes(caption_->said()); }
    const QQuickText* words() const override { return caption_; }
    void turn_back() override { turn_letters_back<QQuickText>(caption_); }
    bool is_main_button() const override { return look_.is_main; }
    void set_color(const Color& color) override {
        look_.color = color;
        draw(false);
    }
    void enabled_changed(bool on) override {
        caption_->setOpacity(on ? 1 : 0.55);
        // Back to the released look, in case the change comes in the middle of a press.
        draw(false);
    }
    void draw(bool pressed) {
        apply_box(box_, pressed ? look_.box_pressed : look_.box);
        caption_->setColor(qt(pressed ? look_.color_pressed : look_.color));
    }

  private:
    double caption_width() const { return std::max(0.0, item->width() - look_.left - look_.right); }
    Touchable<Box>* box_;
    LabelItem* caption_;
    ButtonLook look_;
};

void press_button(Object button, const Touch& touch, const std::function<void()>& on_release) {
    auto* node = node_as<ButtonNode>(button);
    if (!node) return;
    // The button looks pressed while the finger is down, within it and not taken over by something
    // else. In the other phases it is drawn released.
    const bool holds = touch.phase == Touch::Phase::began || touch.phase == Touch::Phase::moved;
    node->draw(holds && touch.inside && !touch.taken_over);
    // Last, because the callback may remove the button, and node isn't used after it.
    if (touch.is_tap() && on_release) on_release();
}

// ---- scroll views

class ScrollItem : public Touchable<Scroller> {};

class ScrollNode : public Node {
  public:
    ScrollNode(ScrollItem* view, bool vertical, bool horizontal)
        : Node(view, Kind::scroll), vertical(vertical), horizontal(horizontal), view_(view) {
        view->belong_to(*this);
        // Tells of children that come or go, but not of one that grows or moves. For those the
        // content is measured again when a movement starts, on the next line.
        QObject::connect(content(), &QQuickItem::childrenChanged, &life_, [this] { changed(); });
        QObject::connect(view, &QQuickFlickable::movementStarted, &life_, [this] { fit_content(); });
    }
    QQuickItem* content() const override { return view_->contentItem(); }
    void set_least(Size least) {
        least_ = least;
        fit_content();
    }
    void fit_content() override {
        waiting_ = false;
        // Grows only in the directions that scroll; in the other one the size stays at least_.
        // Children that reach to the left of 0 or above it add nothing.
        double right = least_.width, bottom = least_.height;
        for (const QQuickItem* child : content()->childItems()) {
            if (horizontal) right = std::max(right, child->x() + child->width());
            if (vertical) bottom = std::max(bottom, child->y() + child->height());
        }
        view_->setContentWidth(right);
        view_->setContentHeight(bottom);
    }

    const bool vertical, horizontal;

  private:
    // Measured once for any number of new children.
    void changed() {
        // The first change queues a measurement, and others return here until fit_content() has
        // cleared the flag.
        if (std::exchange(waiting_, true)) return;
        // Queued, so that a child which has just been added can get its place and size first. With
        // life_ as its context the call is dropped if the node is destroyed before.
        QMetaObject::invokeMethod(
            &life_, [this] { fit_content(); }, Qt::QueuedConnection);
    }

    ScrollItem* view_;
    Size least_;
    bool waiting_ = false;
    QObject life_;  // its connections end with it; the item goes a little later
};

// Scroll views and tables alike, ready to be measured.
QQuickFlickable* flickable(Object object) {
    Node* n = node(object);
    if (!n) return nullptr;
    // A queued measurement may not have run yet. Measuring now gives the callers sizes that
    // include the newest children.
    n->fit_content();
    return qobject_cast<QQuickFlickable*>(n->item);
}

template <class Item>
Item* fresh(const Place& place) {
    auto* item = new Item;
    // Set before the node is made, because constructors such as those of SceneNode and ButtonNode
    // read the size.
    item->setSize(QSizeF(place.width, place.height));
    return item;
}

}  // namespace

Object make_group(const Place& place, bool clipped) {
    auto* item = fresh<Touchable<QQuickItem>>(place);
    item->setClip(clipped);
    return enter(std::make_unique<GroupNode>(item), place);
}

Object make_scene() {
    const auto [width, height] = content_size();
    const Place place{stage(), 0, 0, width, height, 0, 0};
    return enter(std::make_unique<SceneNode>(fresh<Touchable<QQuickItem>>(place)), place);
}

void set_band(Object display, const Color& color, double height) {
    // Goes up from the display to the nearest cover or scene and stops at the first that takes the
    // band. If there is none, nothing changes.
    for (; display; display = display.parent()) {
        if (set_cover_band(display, color, height)) return;
        if (auto* scene = node_as<SceneNode>(display)) return scene->set_band(color, height);
    }
}

void open_scene(Object scene) {
    if (auto* found = node_as<SceneNode>(scene)) found->open();
}

Object make_shape(const Place& place, const BoxLook& look) {
    auto* box = fresh<Touchable<Box>>(place);
    apply_box(box, look);
    if (look.shadow) add_shadow(box);
    return enter(std::make_unique<ShapeNode>(box), place);
}

Object make_label(const Place& place, const std::string& text, const LabelLook& look) {
    return enter(std::make_unique<LabelNode>(new LabelItem(place, text, look), look), place);
}

Object make_picture(const Place& place, const std::string& file, double radius, const BoxLook& frame) {
    PictureWish wish;
    wish.file = file;
    wish.radius = radius;
    auto node = std::make_unique<PictureNode>(fresh<Touchable<ImageItem>>(place), std::move(wish));
    node->set_frame(frame);
    // The first request for the picture, as the constructor only stores the wish.
    node->renew();
    return enter(std::move(node), place);
}

Object make_button(const Place& place, const std::string& caption, const ButtonLook& look,
                   std::function<void()> on_release) {
    auto* box = fresh<Touchable<Box>>(place);
    const Object button = enter(std::make_unique<ButtonNode>(box, caption, look), place);
    // The callback keeps the Object and not the node, so press_button() can find out that the
    // button is gone.
    button.on_touch([button, on_release = std::move(on_release)](const Touch& touch) {
        press_button(button, touch, on_release);
    });
    return button;
}

Object make_sprite(const Place& place, const std::string& sheet, const SpriteCut& cut, bool play) {
    auto* sprite = new SpriteItem(place, sheet, cut);
    const Object object = enter(std::make_unique<SpriteNode>(sprite), place);
    sprite->play(play);
    return object;
}

void turn_steadily(Object picture, double degrees, double ms) {
    Node* n = node(picture);
    if (!n) return;
    QQuickItem* item = n->item;
    // Each step adds to the rotation of that moment: 6 degrees every 50 ms are 120 degrees a
    // second.
    auto* steps = new VisibleTimer(item, ms, [=] { item->setRotation(item->rotation() + degrees); });
    // The item owns the timer, which holds a plain pointer to it, so both end together.
    steps->setParent(item);
    steps->turn(true);
}

Object make_line(Object parent, Point from, Point to, Color color, double width) {
    const double dx = to.x - from.x, dy = to.y - from.y;
    // A flat shape around the middle of both points, turned afterwards. It is longer by its width,
    // so the round ends reach half a width beyond each point. From 0, 0 to 30, 40 with a width of
    // 4 the middle is 15, 20, the length 54 and the angle about 53 degrees.
    const Place place{parent, (from.x + to.x) / 2, (from.y + to.y) / 2, std::hypot(dx, dy) + width, width};
    Object line = make_shape(place, {.fill = color, .radius = width / 2});
    line.rotate(std::atan2(dy, dx) * 180 / M_PI);
    return line;
}

Object make_path(const Place& place, const std::vector<Point>& points, Color color, double width) {
    QPolygonF line;
    for (const Point& point : points) line << QPointF(point.x, point.y);
    const QPen pen(qt(color), width, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin);
    // Holds copies of the line and the pen, since the item may be painted long after this function
    // has returned.
    const auto paint = [line, pen](QPainter& painter) {
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(pen);
        painter.drawPolyline(line);
    };
    return enter(std::make_unique<Node>(new Drawing(paint), Kind::shape), place);
}

Object make_scroll(const Place& place, bool vertical, bool horizontal, Size content) {
    auto* view = fresh<ScrollItem>(place);
    view->setClip(true);
    auto node = std::make_unique<ScrollNode>(view, vertical, horizontal);
    node->set_least(content);
    const Object scroll = enter(std::move(node), place);
    // Locks nothing, but sets the directions in which a finger can move the view. It needs the
    // Object, so it comes after enter().
    lock_scroll(scroll, false, false);
    return scroll;
}

void lock_scroll(Object scroll, bool vertical, bool horizontal) {
    QQuickFlickable* view = flickable(scroll);
    if (!view) return;
    const auto* made = node_as<ScrollNode>(scroll);  // nothing for a table, which scrolls vertically
    // A direction is open if it isn't locked and the view has it. A table has the vertical one
    // only.
    const bool down = !vertical && (!made || made->vertical),
               across = !horizontal && made && made->horizontal;
    // This holds back the finger alone; scroll_to() still moves a locked view. If neither
    // direction is open, the one set below has no effect.
    view->setInteractive(down || across);
    view->setFlickableDirection(down && across ? QQuickFlickable::HorizontalAndVerticalFlick
                                : across       ? QQuickFlickable::HorizontalFlick
                                               : QQuickFlickable::VerticalFlick);
}

Point scroll_position(Object scroll) {
    const QQuickFlickable* view = flickable(scroll);
    return view ? Point{view->contentX(), view->contentY()} : Point{};
}

Size scroll_content(Object scroll) {
    const QQuickFlickable* view = flickable(scroll);
    return view ? Size{view->contentWidth(), view->contentHeight()} : Size{};
}

void set_scroll_content(Object scroll, Size content) {
    auto* view = node_as<ScrollNode>(scroll);
    if (!view) return;
    view->set_least(content);
    // The content may have become smaller than the current position allows, so the view is brought
    // back within it.
    flickable(scroll)->returnToBounds();
}

void scroll_to(Object scroll, Point content, double ms) {
    static std::map<uint64_t, TimerId> under_way;  // of each view that scrolls slowly
    QQuickFlickable* view = flickable(scroll);
    if (!view) return;
    const auto end_slow_one = [id = scroll.id()] {
        timer_cancel(under_way[id]);
        under_way.erase(id);
    };
    // Ends a slow scroll of the same view that is still under way, or the two would pull it to
    // different places in turn.
    end_slow_one();
    view->cancelFlick();
    // Kept within the content: with 1000 of content in a view of 400, a wish for 700 ends at 600.
    // Content smaller than the view stays at 0.
    const Point to{std::clamp(content.x, 0.0, std::max(0.0, view->contentWidth() - view->width())),
                   std::clamp(content.y, 0.0, std::max(0.0, view->contentHeight() - view->height()))};
    if (ms <= 0) {
        view->setContentX(to.x);
        view->setContentY(to.y);
        return;
    }
    constexpr double frame_ms = 16;
    const int frames = std::max(1, int(ms / frame_ms));
    const Point from = scroll_position(scroll);
    // Shared, because the timer's function holds its captures as constants and may be copied,
    // while the count must go on.
    const auto drawn = std::make_shared<int>(0);
    under_way[scroll.id()] = timer_start(
        frame_ms,
        [=] {
            // Looked up anew at each step, as the view may have been removed meanwhile.
            QQuickFlickable* view = flickable(scroll);
            // A finger on the view wins over the slow scroll. Otherwise the timer ends one step
            // after the last frame was drawn.
            if (!view || view->isDragging() || ++*drawn > frames) return end_slow_one();
            // Fast at first and slow at the end: with 18 frames, frame 9 has already covered 0.875
            // of the way, and frame 18 gives exactly 1, so the view arrives at its goal.
            const double eased = 1 - std::pow(1 - double(*drawn) / frames, 3);
            view->setContentX(from.x + (to.x - from.x) * eased);
            view->setContentY(from.y + (to.y - from.y) * eased);
        },
        0);
}

void set_font(Object label, const Font& font) {
    if (auto* n = node_as<LabelNode>(label)) n->set_font(font);
}

void set_mask(Object picture, const std::string& mask_file) {
    if (auto* n = node_as<PictureNode>(picture)) n->set_mask(mask_file);
}

void set_blur(Object picture, double radius) {
    if (auto* n = node_as<PictureNode>(picture)) n->set_blur(radius);
}

void pictures_rescaled() {
    // The pictures were asked for in pixels of the former scale, so each asks again with the
    // present one.
    for (PictureNode* picture : all_pictures()) picture->renew();
}

static const QQuickText& ruler(const QString& text, const QFont& font, double width) {
    // One label that is never shown serves all measurements. The next call changes it, so callers
    // read their results before they measure again.
    static auto* ruler = new LabelItem({}, "", {});
    // Font, width and wrapping come before the text, because say() reads the font and the number
    // of lines to set the paddings.
    ruler->setFont(font);
    ruler->setWidth(width);
    ruler->setWrapMode(width > 0 ? QQuickText::Wrap : QQuickText::NoWrap);
    // A width of 0 would still count as one that was set. Reset, the label is as wide as its text.
    if (width <= 0) ruler->resetWidth();
    ruler->say(bytes(text));
    return *ruler;
}

Size measure_text(const std::string& text, const Font& font, double width) {
    const QQuickText& measured = ruler(qt(text), qt(font), width);
    // The height leaves out the air of higher fonts, as it may lie outside of the box. Both are
    // rounded up, so a box of this size has room for the text.
    return {std::ceil(measured.contentWidth()), std::ceil(height_of_letters(measured))};
}

Size text_size(Object label) {
    const auto* n = node_as<LabelNode>(label);
    return n ? n->text_size() : Size{};
}

// From the left in every language.
static QRectF place_in_picture(const QQuickItem* item) {
    QRectF at = item->mapRectToItem(stage_item(), item->boundingRect());
    // On a mirrored stage the right edge becomes the left one: on a width of 400, an item from 300
    // to 380 begins at 400 - 380 = 20.
    if (is_stage_mirrored()) at.moveLeft(content_size().width - at.right());
    return at;
}

TextFit text_fit(Object object) {
    const Node* n = node(object);
    if (!n) return {};
    const QQuickText* words = n->words();
    const bool has_words = words && !words->text().isEmpty();
    // For a button with a caption this is the place of the caption, not of the button.
    const QRectF at = place_in_picture(has_words ? words : n->item);
    if (!has_words) return {{at.center().x(), at.center().y()}, {at.width(), at.height()}};
    const auto beyond = [](double content, double room) {
        // A room of 0 means that no size was set, so nothing can go beyond it.
        return room > 0 ? std::max(0.0, content - room) : 0;
    };
    const double line = words->contentHeight() / words->lineCount(), height = height_of_letters(*words);
    // The same text laid out at its full size. Comparing the heights of one line tells how far the
    // letters have shrunk: 2 lines of 36 together have 18 each, 3 wished lines of 72 have 24 each,
    // so letters is 0.75. Letters at full size give 1.
    const QQuickText& wished = ruler(words->text(), words->font(), words->width());
    return {.middle = {at.center().x(), at.center().y()},
            .size = {at.width(), height},
            .is_cut = words->truncated(),
            .too_wide = beyond(words->contentWidth(), words->width()),
            .too_high = beyond(height, words->height()),
            .letters = line * wished.lineCount() / wished.contentHeight()};
}

}  // namespace engine

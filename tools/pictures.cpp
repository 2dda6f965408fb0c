// Draws the app's pictures from resources/pictures.txt, which also explains its lines.
//
//   pictures TABLE OUTPUT_FOLDER ICON_FONT ICON_NAMES
//
// ICON_FONT and ICON_NAMES are the font file and the style sheet of the icon font's package.
#include <png.h>
#include <QDir>
#include <QDirIterator>
#include <QFile>
#include <QGuiApplication>
#include <QHash>
#include <QImage>
#include <QPainter>
#include <QPainterPath>
#include <QRawFont>
#include <QRegularExpression>
#include <QSet>
#include <QSvgRenderer>
#include <QTemporaryDir>
#include <atomic>
#include <cmath>
#include <cstdio>
#include <map>
#include <stdexcept>
#include <thread>
#include <vector>

namespace {

constexpr double icon_grid = 24;   // every icon is drawn on a grid of 24 x 24
constexpr double shadow_room = 4;  // points that a raised ground leaves free around itself
constexpr double usual_scale = 3;  // pixels for a point

// Errors leave through here as exceptions: read_table adds the line they belong to, and write_all
// and main print them.
[[noreturn]] void fail(const QString& reason) { throw std::runtime_error(reason.toStdString()); }

QByteArray read(const QString& path) {
    QFile file(path);
    // Only a file that can't be opened is an error; an empty one gives an empty array.
    if (!file.open(QIODevice::ReadOnly)) fail("cannot read " + path);
    return file.readAll();
}

// A colour role, mixed with white when a share in per cent stands behind a slash ("brand", "success/12"), or
// a colour's own number.
QColor colour(const QString& text) {
    static const std::map<QString, QColor> roles{
        {"ink", "#14181F"},     {"muted", "#5A6478"},         {"hairline", "#E4E7EC"},
        {"page", "#F5F7FA"},    {"card", "#FFFFFF"},          {"white", "#FFFFFF"},
        {"brand", "#1557FF"},   {"brand_pressed", "#0E43CC"}, {"brand_tint", "#E8EFFF"},
        {"success", "#0C7F3E"}, {"warning", "#E58A00"},       {"danger", "#C9271B"},
    };
    if (text.startsWith('#')) return QColor(text);
    // Without a slash, section() returns the whole text, so plain and mixed roles are looked up
    // alike.
    const auto role = roles.find(text.section('/', 0, 0));
    if (role == roles.end()) fail("no colour role \"" + text + "\"");
    const QColor result = role->second;
    if (!text.contains('/')) return result;
    const double share = text.section('/', 1).toDouble() / 100;
    // The result is an opaque colour, not a translucent one. For "success/12" red is 12 * 0.12 +
    // 255 * 0.88 = 225.84, so 226.
    const auto mix = [&](int value) { return int(std::lround(value * share + 255 * (1 - share))); };
    return QColor(mix(result.red()), mix(result.green()), mix(result.blue()));
}

// Finds an icon's outline by its name: the style sheet gives the code for the name, and the font
// gives the shape for the code. It is complete after construction and isn't changed afterwards.
class Icons {
  public:
    // The font is loaded at a size of 24 pixels so that its outlines come out in units of the icon
    // grid.
    Icons(const QString& font_file, const QString& names_file) : font_(font_file, icon_grid) {
        if (!font_.isValid()) fail("cannot use the icon font " + font_file);
        // An entry such as .mdi-car:before { content: "\F0123" } gives the name "car" and the code
        // 0xF0123.
        static const QRegularExpression entry(
            R"(\.mdi-([\w-]+):before\s*\{\s*content:\s*"\\([0-9A-Fa-f]+)\")");
        const QString names = QString::fromUtf8(read(names_file));
        for (auto found = entry.globalMatch(names); found.hasNext();) {
            const auto match = found.next();
            codes_.insert(match.captured(1), match.captured(2).toUInt(nullptr, 16));
        }
    }

    // The icon's outline on the icon grid.
    QPainterPath outline(const QString& name) const {
        // Without this check an unknown name would get code 0 and be drawn as whatever the font
        // has for it.
        if (!codes_.contains(name)) fail("the icon font has no icon \"" + name + "\"");
        // The codes can lie beyond 16 bits, so they are kept as char32_t, and fromUcs4 makes the
        // two QChars that such a code needs.
        const char32_t code = codes_.value(name);
        const auto glyphs = font_.glyphIndexesForString(QString::fromUcs4(&code, 1));
        // A glyph's outline has its origin on the baseline and rises into negative y. Moving it
        // down by the ascent puts it on the grid, whose origin is the top left corner.
        return font_.pathForGlyph(glyphs.value(0)).translated(0, font_.ascent());
    }

  private:
    QRawFont font_;
    QHash<QString, char32_t> codes_;
};

QString path_data(const QPainterPath& path) {
    QString data;
    for (int i = 0; i < path.elementCount(); ++i) {
        const auto element = path.elementAt(i);
        if (element.type == QPainterPath::MoveToElement) data += "M";
        if (element.type == QPainterPath::LineToElement) data += "L";
        // Qt keeps a curve as this element and two more that hold its other points. Those get no
        // letter, so the six numbers follow one "C" as SVG wants them. Subpaths aren't closed with
        // a "Z", which filling doesn't need.
        if (element.type == QPainterPath::CurveToElement) data += "C";
        data += QString("%1 %2 ").arg(element.x, 0, 'f', 3).arg(element.y, 0, 'f', 3);
    }
    return data;
}

// The words that a drawing moves by. `time` runs from 0 to 1 in one run of the animation.
double movement(const QString& word, double time) {
    // Only the fraction counts, so a head start may lead past the end: 0.9 + 0.25 = 1.15 becomes
    // 0.15.
    time -= std::floor(time);
    if (word == "turn") return 360 * time;
    if (word == "grow") return time;
    if (word == "fade") return 1 - time;
    // Pulse goes from 0 to 1 at half time and back, and swing from 1 to -1 and back. Both end
    // where they began, so the animation repeats without a jump.
    if (word == "pulse") return (1 - std::cos(2 * M_PI * time)) / 2;
    if (word == "swing") return std::cos(2 * M_PI * time);
    fail("a drawing holds the unknown word {" + word + "}");
}

// What a line of the table hands to its drawing, so that one drawing serves many pictures.
struct Details {
    // The tone stays "brand" when the line names none, and an empty symbol or text leaves its
    // place in the drawing empty.
    QString tone = "brand", symbol, text;
};

// Fills in a drawing's words in braces: colour roles, icon outlines, the line's details and movements, these
// with an optional head start: {brand}, {icon car}, {tone}, {symbol}, {text}, {fade 0.25}.
QByteArray fill_in(const QString& drawing, const Details& details, const Icons& icons, double time) {
    // Braces with other content, such as a style rule with a colon in it, don't match and stay in
    // the drawing as they are.
    static const QRegularExpression word(R"(\{([\w]+)(?: ([\w.-]+))?\})");
    QString result;
    qsizetype done = 0;
    for (auto found = word.globalMatch(drawing); found.hasNext();) {
        const auto match = found.next();
        const QString name = match.captured(1), argument = match.captured(2);
        static const QStringList movements{"turn", "grow", "fade", "pulse", "swing"};
        // Copies the text between the previous match and this one; `done` is where the previous
        // one ended.
        result += QStringView(drawing).mid(done, match.capturedStart() - done);
        if (name == "icon") {
            result += path_data(icons.outline(argument));
        } else if (name == "symbol") {
            // A line may go without a symbol, and the word then vanishes, whereas {icon} without a
            // known name is an error.
            if (!details.symbol.isEmpty()) result += path_data(icons.outline(details.symbol));
        } else if (name == "text") {
            // The text becomes part of an XML document, where a bare "&" or "<" would make the
            // drawing invalid.
            result += details.text.toHtmlEscaped();
        } else if (name == "tone") {
            result += colour(details.tone).name();
        } else if (movements.contains(name)) {
            result += QString::number(movement(name, time + argument.toDouble()), 'f', 4);
        } else {
            // Any other word has to be a colour role, so a misspelt word ends here with an error.
            // The pattern allows no slash in a word, so a mixed colour such as "success/12"
            // reaches a drawing only through {tone}.
            result += colour(name).name();
        }
        done = match.capturedEnd();
    }
    result += QStringView(drawing).mid(done);
    return result.toUtf8();
}

struct Ground {
    QString shape;  // "" for none
    QColor colour;
    bool raised = false;
};

// One line of the table, ready to be drawn. read_line fills either the icon, with or without a
// ground, or a ground alone for a panel, or the frames; draw and write tell the kinds apart by
// which of these are empty.
struct Picture {
    QString name;
    QSizeF size;  // points; of one frame
    QSizeF room;  // of the drawing, in the middle of it; empty: all
    double scale = usual_scale;
    int columns = 1, rows = 1;
    bool points = false;  // to where lines run
    Ground ground;
    QPainterPath icon;
    QColor icon_colour;
    std::vector<QByteArray> frames;  // a drawing's SVG texts
};

double radius_of(const Ground& ground, const QRectF& area) {
    const double side = std::min(area.width(), area.height());
    if (ground.shape == "square") return 0;
    // A rounded corner grows with the shorter side up to 14 points: a side of 40 gives 11.2, and a
    // side of 60 gives 14 instead of 16.8. Circles and pills take half the shorter side.
    return ground.shape == "rounded" ? std::min(14.0, side * 0.28) : side / 2;
}

void draw_ground(QPainter& painter, const Ground& ground, QRectF area) {
    // The shadow has to fit into the picture, so the ground shrinks by 4 points on each side.
    if (ground.raised) area.adjust(shadow_room, shadow_room, -shadow_room, -shadow_room);
    const double radius = radius_of(ground, area);
    if (ground.raised) {
        constexpr int layers = 12;
        // Each layer is nearly transparent. Where more of them overlap the shadow gets darker,
        // which makes its soft edge.
        painter.setBrush(QColor(16, 24, 40, 5));
        for (int i = 0; i < layers; ++i) {
            // Runs from 3.5 points outside the ground to about 3.8 inside it. The corner radius
            // changes by the same amount to keep the outlines parallel, and the shift by 1 lets
            // the shadow fall downwards.
            const double spread = shadow_room * (1 - 2.0 * i / layers) - 0.5;
            painter.drawRoundedRect(area.adjusted(-spread, -spread + 1, spread, spread + 1), radius + spread,
                                    radius + spread);
        }
    }
    painter.setBrush(ground.colour);
    painter.drawRoundedRect(area, radius, radius);
}

void draw_icon(QPainter& painter, const Picture& picture) {
    // The share of the shorter side that the icon takes. A raised ground is itself smaller: of 48
    // points it keeps 40, and an icon of 24 covers 0.6 of that, close to the 0.58 on a flat one.
    const double room = picture.ground.shape.isEmpty() ? 1 : picture.ground.raised ? 0.5 : 0.58;
    const double side = std::min(picture.size.width(), picture.size.height()) * room;
    // The painter isn't set back afterwards. That is possible because a picture with an icon has
    // no frames that would be drawn after it.
    painter.translate((picture.size.width() - side) / 2, (picture.size.height() - side) / 2);
    painter.scale(side / icon_grid, side / icon_grid);
    painter.fillPath(picture.icon, picture.icon_colour);
}

QImage draw(const Picture& picture) {
    // All frames go into one image, side by side in columns and rows; the other kinds have one
    // column and one row.
    const QSizeF sheet(picture.size.width() * picture.columns, picture.size.height() * picture.rows);
    QImage image((sheet * picture.scale).toSize(), QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    // From here on coordinates are in points, and the scale turns them into pixels.
    painter.scale(picture.scale, picture.scale);
    if (!picture.ground.shape.isEmpty()) draw_ground(painter, picture.ground, QRectF({0, 0}, picture.size));
    if (!picture.icon.isEmpty()) draw_icon(painter, picture);
    for (size_t i = 0; i < picture.frames.size(); ++i) {
        // Frames fill the sheet row by row. With 4 columns, frame 6 goes to column 2 of row 1,
        // both counted from zero.
        const QPointF corner(picture.size.width() * (i % picture.columns),
                             picture.size.height() * (i / picture.columns));
        QSvgRenderer renderer(picture.frames[i]);
        if (!renderer.isValid()) fail(picture.name + ": its drawing is no valid SVG");
        QRectF area(corner, picture.size);
        painter.save();
        // Keeps a drawing that reaches over its edge out of the neighbouring frames.
        painter.setClipRect(area);
        // With a room, the drawing is centred in it and keeps its proportions: a room of 40 x 30
        // in 60 x 40 leaves 10 points at the sides and 5 above and below. Without one it is
        // stretched to the whole frame.
        if (!picture.room.isEmpty()) {
            const QSizeF edge = (picture.size - picture.room) / 2;
            area.adjust(edge.width(), edge.height(), -edge.width(), -edge.height());
            renderer.setAspectRatioMode(Qt::KeepAspectRatio);
        }
        renderer.render(&painter, area);
        painter.restore();
    }
    return image;
}

// The words behind "on" or "panel": [raised] SHAPE ROLE.
Ground read_ground(QStringList words) {
    Ground ground;
    if (words.value(0) == "raised") {
        ground.raised = true;
        words.removeFirst();
    }
    // Counted after "raised" has been taken off, so the check holds for both forms. An empty list,
    // as after a bare "on", fails here too.
    if (words.size() != 2) fail("a ground is a shape and a colour role");
    ground.shape = words[0];
    if (!QStringList{"circle", "rounded", "pill", "square"}.contains(ground.shape))
        fail("no ground \"" + words[0] + "\"");
    ground.colour = colour(words[1]);
    return ground;
}

Picture read_line(const QString& line, const QDir& drawings, const Icons& icons) {
    // Takes a line such as "car.png 24x24(16x16)@2> icon car brand" apart: name, size, room,
    // scale, the mark for a picture that points, kind and the rest. Room, scale and mark may be
    // missing.
    static const QRegularExpression form(R"(^(.+?)\s+([\d.]+)x([\d.]+)(?:\((\d+)x(\d+)\))?(?:@([\d.]+))?(>?))"
                                         R"(\s+(icon|panel|drawing|frames)\s+(.+)$)");
    const auto match = form.match(line);
    if (!match.hasMatch()) fail("not a line of the table");
    Picture picture;
    picture.name = match.captured(1);
    picture.size = {match.captured(2).toDouble(), match.captured(3).toDouble()};
    // Groups that didn't match are empty and give 0 x 0, which draw takes as no room.
    picture.room = {match.captured(4).toDouble(), match.captured(5).toDouble()};
    if (!match.captured(6).isEmpty()) picture.scale = match.captured(6).toDouble();
    picture.points = !match.captured(7).isEmpty();
    const QString kind = match.captured(8);
    QStringList words = match.captured(9).split(' ', Qt::SkipEmptyParts);
    if (kind == "icon") {
        // Two words are enough; with any other number the third has to be "on". A missing role
        // makes value(2) empty and so fails here as well.
        if (words.size() != 2 && words.value(2) != "on") fail("an icon line is: icon NAME ROLE [on GROUND]");
        picture.icon = icons.outline(words[0]);
        picture.icon_colour = colour(words.value(1));
        if (words.size() > 2) picture.ground = read_ground(words.mid(3));
        return picture;
    }
    if (kind == "panel") {
        picture.ground = read_ground(words);
        return picture;
    }
    // A plain drawing is an animation of one frame, taken at time 0.
    int count = 1;
    if (kind == "frames") {
        const QStringList cut = words.takeFirst().split('x');
        picture.columns = cut.value(0).toInt();
        picture.rows = cut.value(1).toInt();
        // What isn't a number reads as 0 and makes the count 0, which the next line refuses.
        count = picture.columns * picture.rows;
        if (count < 1) fail("frames are told as COLUMNSxROWS");
    }
    const QString drawing = QString::fromUtf8(read(drawings.filePath(words.value(0) + ".svg")));
    Details details;
    if (words.size() > 1) details.tone = words[1];
    // A "-" keeps the symbol's place in a line that has a text but no symbol.
    if (words.size() > 2 && words[2] != "-") details.symbol = words[2];
    // The words were split at blanks, so several blanks in a row become one here.
    details.text = words.mid(3).join(' ');
    for (int i = 0; i < count; ++i) {
        // Four frames show the times 0, 0.25, 0.5 and 0.75. Time 1 is left out because it equals
        // time 0 and would show the same frame twice. The conversion to double avoids an integer
        // division, which would give 0 throughout.
        picture.frames.push_back(fill_in(drawing, details, icons, double(i) / count));
    }
    return picture;
}

std::vector<Picture> read_table(const QString& path, const Icons& icons) {
    // The drawings are looked for beside the table, not in the current folder.
    const QDir drawings(QFileInfo(path).dir().filePath("drawings"));
    const QStringList lines = QString::fromUtf8(read(path)).split('\n');
    std::vector<Picture> pictures;
    for (qsizetype i = 0; i < lines.size(); ++i) {
        const QString line = lines[i].trimmed();
        if (line.isEmpty() || line.startsWith('#')) continue;
        try {
            pictures.push_back(read_line(line, drawings, icons));
        } catch (const std::exception& error) {
            // Adds the file and the line, counted from one. The first bad line ends the reading,
            // so nothing is written from a faulty table.
            fail(QString("%1:%2: %3").arg(path).arg(i + 1).arg(error.what()));
        }
    }
    return pictures;
}

// Twice as large as they could be, drawings are read two to three times as fast: a screen shows in that time.
void save_png(const QImage& picture, const QString& path) {
    // Closes the file on every way out, also when an exception leaves the function.
    const std::unique_ptr<FILE, decltype(&fclose)> file(fopen(qPrintable(path), "wb"), fclose);
    if (!file) fail("cannot write " + path);
    // libpng's error function must not return. This one throws, so the failure reaches write_all
    // like the others.
    const auto stop = [](png_structp, png_const_charp reason) { throw std::runtime_error(reason); };
    png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, stop, nullptr);
    png_infop info = png_create_info_struct(png);
    png_init_io(png, file.get());
    // This filter uses only the pixel to the left, so a reader needs no previous row to undo it.
    png_set_filter(png, PNG_FILTER_TYPE_BASE, PNG_FILTER_SUB);
    png_set_compression_level(png, 1);

    // The picture was painted with colours multiplied by their alpha. PNG stores them
    // unmultiplied, in the order red, green, blue, alpha.
    QImage image = picture.convertToFormat(QImage::Format_RGBA8888);
    png_set_IHDR(png, info, png_uint_32(image.width()), png_uint_32(image.height()), 8, PNG_COLOR_TYPE_RGBA,
                 PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    // The texts have to be set before png_write_info, which writes them ahead of the pixels.
    // libpng copies them, so the two arrays may end with each round.
    for (const QString& key : image.textKeys()) {
        QByteArray name = key.toLatin1(), value = image.text(key).toLatin1();
        png_text text{.compression = PNG_TEXT_COMPRESSION_NONE, .key = name.data(), .text = value.data()};
        png_set_text(png, info, &text, 1);
    }
    png_write_info(png, info);
    for (int y = 0; y < image.height(); ++y) png_write_row(png, image.constScanLine(y));
    png_write_end(png, info);
    png_destroy_write_struct(&png, &info);
}

// Every picture is written as PNG whatever its name ends in: the app knows file types by their content.
void write(const Picture& picture, const QDir& folder) {
    const QString path = folder.filePath(picture.name);
    QImage image = draw(picture);
    // These tell the app its size in points, whether languages that run from right to left need it mirrored,
    // and how much at the edges of a panel keeps its size.
    image.setText("scale", QString::number(picture.scale));
    if (picture.points) image.setText("points", "forward or back");
    const double shadow = picture.ground.raised ? shadow_room : 0;
    // Only panels get this. A raised, rounded panel of 60 x 60 has a radius of 14 and 4 points for
    // the shadow, so 18 points at its edges keep their size.
    if (picture.icon.isEmpty() && picture.frames.empty())
        image.setText("edge", QString::number(radius_of(picture.ground, {{0, 0}, picture.size}) + shadow));
    save_png(image, path);
}

// A picture left from a former table would hide that it is missing in this one.
void remove_others(const std::vector<Picture>& pictures, const QDir& folder) {
    // Names in the table may contain folders, so files are compared by their path relative to the
    // output folder. Files with other endings than these two aren't touched.
    QSet<QString> names;
    for (const Picture& picture : pictures) names.insert(picture.name);
    for (QDirIterator all(folder.path(), {"*.png", "*.jpg"}, QDir::Files, QDirIterator::Subdirectories);
         all.hasNext();)
        if (const QString file = all.next(); !names.contains(folder.relativeFilePath(file)))
            QFile::remove(file);
}

// Draws the pictures on all processor cores. A picture that fails is reported and the others are
// still drawn, so one run shows all failures; only at the end does the function itself fail.
void write_all(const std::vector<Picture>& pictures, const QDir& folder) {
    // Folders are made before the workers start, since save_png can't create a file in a missing
    // one.
    for (const Picture& picture : pictures) folder.mkpath(QFileInfo(picture.name).path());
    std::atomic<size_t> next = 0;
    std::atomic<bool> failed = false;
    const auto work = [&] {
        // Taking the index and raising it is one atomic step, so no two workers get the same
        // picture. A worker ends when the index passes the last one.
        for (size_t i; (i = next++) < pictures.size();) {
            // The exception has to be caught inside the thread; one that left it would end the
            // whole program.
            try {
                write(pictures[i], folder);
            } catch (const std::exception& error) {
                std::fprintf(stderr, "pictures: %s\n", error.what());
                failed = true;
            }
        }
    };
    std::vector<std::jthread> workers;
    // hardware_concurrency() may return 0 when the number isn't known, and at least one worker is
    // needed.
    for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); ++i)
        workers.emplace_back(work);
    // Destroying a jthread joins it, so all pictures are finished before the folder is tidied and
    // `failed` is read.
    workers.clear();
    remove_others(pictures, folder);
    if (failed) fail("not every picture could be drawn");
}

}  // namespace

int main(int count, char** arguments) {
    // Has to be set before the application object exists, which chooses its platform then.
    // Offscreen, the tool runs on machines without a display.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QTemporaryDir private_folder;  // Qt wants one and complains where the machine has none
    if (!qEnvironmentVariableIsSet("XDG_RUNTIME_DIR")) {
        qputenv("XDG_RUNTIME_DIR", private_folder.path().toLocal8Bit());
    }
    QGuiApplication application(count, arguments);
    // Qt has removed its own options from this list. What remains has to be the program's name and
    // four arguments.
    const QStringList words = application.arguments();
    if (words.size() != 5) {
        std::fprintf(stderr, "usage: pictures TABLE OUTPUT_FOLDER ICON_FONT ICON_NAMES\n");
        return 2;
    }
    try {
        // The outlines are copied into the pictures while the table is read, so the workers don't
        // use the font.
        const Icons icons(words[3], words[4]);
        write_all(read_table(words[1], icons), QDir(words[2]));
    } catch (const std::exception& error) {
        std::fprintf(stderr, "pictures: %s\n", error.what());
        return 1;
    }
}

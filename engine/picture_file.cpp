#include "engine/inside/picture_file.h"

#include <QtCore/QtEndian>
#include <algorithm>
#include <cmath>
#include <map>

#include "engine/inside/file_bytes.h"
#include "engine/photos.h"

namespace engine {
namespace {

// How often a decoder goes through all pixels of a JPEG: once, unless it comes in layers. Those lie in memory
// until they are put together.
int passes_of(const QByteArray& jpeg) {
    constexpr uchar end = 0xD9, layer = 0xDA, first_restart = 0xD0, tables[] = {0xC4, 0xC8, 0xCC};
    const auto byte = [&](qsizetype at) { return at < jpeg.size() ? uchar(jpeg[at]) : uchar(0); };
    int layers = 0, colours = 0;
    bool has_layers = false;
    for (qsizetype at = 0; (at = jpeg.indexOf('\xFF', at)) >= 0;) {
        const uchar mark = byte(at + 1);
        if (mark == end) break;
        const bool is_frame = mark >> 4 == 0xC && std::ranges::find(tables, mark) == std::end(tables);
        if (is_frame) {
            colours = byte(at + 9);
            has_layers = mark % 4 == 2;  // each makes the picture sharper
        } else if (mark == layer) {
            ++layers;
            has_layers |= byte(at + 4) < colours;  // each has some of the colours
        }
        const bool is_alone = mark < 2 || (mark >= first_restart && mark < end);
        at += mark == 0xFF ? 1 : is_alone ? 2 : 2 + 256 * byte(at + 2) + byte(at + 3);
    }
    return has_layers ? layers + 1 : 1;
}

// Packed texts can unfold to gigabytes, and nobody here reads them.
QByteArray without_packed_texts(const QByteArray& file) {
    const QByteArrayView png(file);
    constexpr qsizetype head = 8, frame = 12;  // of the file; around the contents of each part
    QByteArray kept;
    qsizetype seen = 0;  // up to here
    for (qsizetype at = head; at + frame <= png.size();) {
        const qsizetype next = at + frame + qFromBigEndian<quint32>(png.data() + at);
        const QByteArrayView kind = png.sliced(at + 4, 4);
        if (kind == "zTXt" || kind == "iTXt") {
            kept.append(png.sliced(seen, at - seen));
            seen = std::min(next, png.size());
        }
        at = next;
    }
    return seen == 0 ? file : kept.append(png.sliced(seen));
}

std::map<QString, QByteArray>& held_pictures() {
    static std::map<QString, QByteArray> all;
    return all;
}

}  // namespace

void hold_picture(const std::string& file, const std::string& bytes) {
    constexpr size_t most = 300;
    if (held_pictures().size() >= most) held_pictures().clear();  // what still shows is asked for again
    held_pictures()[QString::fromStdString(file)] = QByteArray::fromStdString(bytes);
}

bool is_held_picture(const std::string& file) {
    return held_pictures().contains(QString::fromStdString(file));
}

// The app's own pictures are PNG, of whatever name: told so, Qt loads no plugin to find it out.
PictureFile::PictureFile(const QString& name) : file_(name) {
    QImageReader::setAllocationLimit(256);  // megabytes: a photo is read somewhat finer than it is wanted
    const auto held = held_pictures().find(name);
    const QByteArray bytes = held == held_pictures().end() ? bytes_of(file_) : held->second;
    const bool is_png = bytes.startsWith("\x89PNG");
    is_photo_ = bytes.startsWith("\xFF\xD8");
    bytes_.setData(is_png ? without_packed_texts(bytes) : bytes);
    bytes_.open(QIODevice::ReadOnly);
    reader_.setDevice(&bytes_);
    reader_.setAutoTransform(true);
    if (is_png) reader_.setFormat("png");
    reader_.setAutoDetectImageFormat(!is_png);
    reader_.setDecideFormatFromContent(!is_png);
    is_refused_ = costs_too_much();
    if (is_refused_) reader_.setDevice(nullptr);
}

bool PictureFile::costs_too_much() const {
    constexpr double most_work = 250e6;  // a good camera's photo has 200 million pixels
    const QSize size = reader_.size();
    const double pixels = double(size.width()) * size.height();
    const int passes = is_photo_ ? passes_of(bytes_.data()) : 1;
    const bool is_held_whole = !is_photo_ || passes > 1;
    return pixels * passes > most_work || (is_held_whole && pixels > most_pixels);
}

bool PictureFile::lies_on_its_side() const {
    return reader_.transformation() & QImageIOHandler::TransformationRotate90;
}

QSize PictureFile::size() const { return lies_on_its_side() ? reader_.size().transposed() : reader_.size(); }

QImage PictureFile::read(const QSize& shown) {
    QSize wanted = shown.isEmpty() ? size() : shown;
    const double pixels = double(wanted.width()) * wanted.height();
    if (pixels > most_pixels) wanted *= std::sqrt(most_pixels / pixels);
    if (wanted != size()) reader_.setScaledSize(lies_on_its_side() ? wanted.transposed() : wanted);
    return reader_.read();
}

}  // namespace engine

#include "engine/inside/picture_file.h"

#include <QtCore/QtEndian>
#include <algorithm>
#include <cmath>

#include "engine/inside/file_bytes.h"

namespace engine {
namespace {

// How often a decoder goes through all pixels of a JPEG: once, or for each of the layers by which it gets
// sharper.
int layers_of(const QByteArray& jpeg) {
    constexpr uchar end = 0xD9, layer = 0xDA, first_restart = 0xD0;
    int layers = 0;
    for (qsizetype at = 0; (at = jpeg.indexOf('\xFF', at)) >= 0 && at + 4 <= jpeg.size();) {
        const uchar mark = uchar(jpeg[at + 1]);
        if (mark == end) break;
        layers += mark == layer;
        const bool is_alone = mark < 2 || (mark >= first_restart && mark < end);
        const auto length = is_alone ? 0 : qFromBigEndian<quint16>(jpeg.constData() + at + 2);
        at += mark == 0xFF ? 1 : 2 + length;
    }
    return layers;
}

// Packed texts can unfold to gigabytes, and nobody here reads them.
QByteArray without_packed_texts(const QByteArray& png) {
    constexpr qsizetype head = 8, frame = 12;  // of the file; around the contents of each part
    QByteArray kept;
    qsizetype seen = 0;  // up to here
    for (qsizetype at = head; at + frame <= png.size();) {
        const qsizetype next = at + frame + qFromBigEndian<quint32>(png.constData() + at);
        const QByteArray kind = png.sliced(at + 4, 4);
        if (kind == "zTXt" || kind == "iTXt") {
            kept += png.sliced(seen, at - seen);
            seen = std::min(next, png.size());
        }
        at = next;
    }
    return seen == 0 ? png : kept + png.sliced(seen);
}

}  // namespace

// The app's own pictures are PNG, of whatever name: told so, Qt loads no plugin to find it out.
PictureFile::PictureFile(const QString& name) : file_(name) {
    QImageReader::setAllocationLimit(256);  // megabytes: a photo is read somewhat finer than it is wanted
    const QByteArray bytes = bytes_of(file_);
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
    const int layers = is_photo_ ? layers_of(bytes_.data()) : 1;
    const bool is_held_whole = !is_photo_ || layers > 1;
    return pixels * layers > most_work || (is_held_whole && pixels > most_pixels);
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

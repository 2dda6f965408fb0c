/*
 * Measures, shrinks and cuts picture files, and lets two folders of a desktop act as photo library
 * and camera. PictureFile does the reading, so its limits hold here too, and save_jpeg writes what
 * was shrunk or cut. part_behind measures as cut_picture does, so its result can be handed
 * straight on.
 */
#include "engine/photos.h"

#include <QtCore/QDir>
#include <QtGui/QImageReader>
#include <QtGui/QPainter>
#include <algorithm>

#include "engine/files.h"
#include "engine/inside/desk.h"
#include "engine/inside/node.h"
#include "engine/inside/picture_file.h"
#include "engine/inside/pictures.h"

namespace engine {
namespace {

// JPEG has no transparency: it turns white.
bool save_jpeg(const QImage& picture, const std::string& file, double quality) {
    // RGB32 stores no alpha, so the white must lie there before the picture is painted over it.
    // The painter is a temporary that ends before the image is encoded.
    QImage opaque(picture.size(), QImage::Format_RGB32);
    if (opaque.isNull()) return false;
    opaque.fill(Qt::white);
    QPainter(&opaque).drawImage(0, 0, picture);
    return save_image(opaque, "JPEG", file, int(std::clamp(quality, 0.0, 1.0) * 100));
}

std::vector<std::string> pictures_in(const std::string& folder) {
    std::vector<std::string> files;
    // QDir would take an empty name for the current directory.
    if (folder.empty()) return files;
    const QDir dir(QString::fromStdString(folder));
    for (const QFileInfo& file : dir.entryInfoList(QDir::Files | QDir::Readable, QDir::Time)) {
        if (!QImageReader::imageFormat(file.filePath()).isEmpty()) {
            files.push_back(file.absoluteFilePath().toStdString());
        }
    }
    return files;
}

}  // namespace

Size picture_size(const std::string& file) {
    const PictureFile picture(qt(file));
    const QSize size = picture.size();
    if (size.isEmpty()) return {};
    // A missing text reads as 0, which becomes 1. With a scale of 3, 600 pixels measure 200.
    const double scale = std::max(1.0, picture.text("scale").toDouble());
    return {size.width() / scale, size.height() / scale};
}

bool is_refused_picture(const std::string& file) { return PictureFile(qt(file)).is_refused(); }

bool shrink_picture(const std::string& file, double max_width, double max_height, double quality) {
    PictureFile source(qt(file));
    const QSize size = source.size(), limits{int(max_width), int(max_height)};
    if (size.isEmpty() || limits.isEmpty()) return false;
    const bool fits = size.width() <= limits.width() && size.height() <= limits.height();
    // With limits of 1000 x 1000, 4000 x 3000 becomes 1000 x 750. A long strip keeps a side of at
    // least 1. What fits is still written again as JPEG.
    const QImage picture =
        fits ? source.read() : source.read(size.scaled(limits, Qt::KeepAspectRatio).expandedTo(QSize(1, 1)));
    return !picture.isNull() && save_jpeg(picture, file, quality);
}

bool cut_picture(const std::string& source, const Cut& cut, Size size, const std::string& target) {
    PictureFile file(qt(source));
    const double whole_width = picture_size(source).width;
    if (cut.width <= 0 || cut.height <= 0 || whole_width <= 0) return false;
    // No finer than the result can show, for the sake of large photos.
    const double finest = std::min(1.0, 2 * std::max(size.width / cut.width, size.height / cut.height));
    // For 2000 x 2000 of a 4000 x 3000 photo at 400 x 400, the factor is 0.4: 1600 x 1200 are
    // read.
    const QImage picture = file.read((QSizeF(file.size()) * finest).toSize().expandedTo(QSize(1, 1)));
    QImage result(int(size.width), int(size.height), QImage::Format_RGB32);
    if (picture.isNull() || result.isNull()) return false;
    result.fill(Qt::white);
    QPainter painter(&result);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    // These apply to the picture from last to first: it grows to the cut's measure, the cut's
    // corner moves to 0, 0, and the cut is fitted to the result. The last factor uses the width
    // really read, as read() may give fewer pixels than asked for.
    painter.scale(result.width() / cut.width, result.height() / cut.height);
    painter.translate(-cut.x, -cut.y);
    painter.scale(whole_width / picture.width(), whole_width / picture.width());
    painter.drawImage(0, 0, picture);
    painter.end();
    return save_jpeg(result, target, 0.9);
}

std::string shown_picture(Object picture) {
    const Node* n = node(picture);
    return n ? n->picture() : std::string();
}

Cut part_behind(Object frame, Object picture) {
    const Node *window = node(frame), *shown = node(picture);
    if (!window || !shown) return {};
    const QRectF part = shown->item->mapRectFromItem(window->item, window->item->boundingRect());
    // A picture 1200 wide, shown 300 wide, gives 4: a frame that begins 50 inside it begins at 200
    // in the file.
    const double pixels = picture_size(shown->picture()).width / shown->item->width();
    return {part.x() * pixels, part.y() * pixels, part.width() * pixels, part.height() * pixels};
}

bool has_photo_library() { return !desk_setting("PHOTOS").empty(); }
std::vector<std::string> photo_library() { return pictures_in(desk_setting("PHOTOS")); }

bool copy_photo(const std::string& photo, const std::string& file) { return copy_file(photo, file); }

bool has_camera() { return !pictures_in(desk_setting("CAMERA")).empty(); }

bool take_photo(const std::string& file) {
    // Kept between calls: three pictures are taken as 0, 1, 2, 0.
    static size_t shots = 0;
    const auto views = pictures_in(desk_setting("CAMERA"));
    if (views.empty()) return false;
    return copy_photo(views[shots++ % views.size()], file);
}

}  // namespace engine

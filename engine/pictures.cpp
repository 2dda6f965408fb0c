#include "engine/inside/pictures.h"

#include <QtCore/QBuffer>
#include <QtCore/QFileInfo>
#include <QtCore/QHash>
#include <QtCore/QPointer>
#include <QtCore/QThreadPool>
#include <QtGui/QPainter>
#include <QtGui/QPainterPath>

#include <map>

#include "engine/clock.h"
#include "engine/files.h"
#include "engine/inside/node.h"
#include "engine/inside/picture_file.h"
#include "engine/make.h"

namespace engine {
namespace {

// Pictures that show are in memory anyway, so they are always kept here. Of the others, those that were used
// last stay.
class KnownPictures {
  public:
    const QImage* find(const QString& key) {
        const auto known = pictures_.find(key);
        if (known == pictures_.end()) return nullptr;
        known->used = ++uses_;
        return &known->image;
    }
    void keep(const QString& key, const QImage& image) {
        pictures_[key] = {image, ++uses_};
        forget_some();
    }

  private:
    struct Known {
        QImage image;
        quint64 used = 0;
    };
    void forget_some() {
        constexpr qsizetype room = 8 << 20;
        std::map<quint64, QString, std::greater<>> unseen;  // the last one first
        for (auto known = pictures_.cbegin(); known != pictures_.cend(); ++known)
            if (known->image.isDetached()) unseen[known->used] = known.key();
        qsizetype bytes = 0;
        for (const auto& [used, key] : unseen)
            if ((bytes += pictures_[key].image.sizeInBytes()) > room) pictures_.remove(key);
    }

    QHash<QString, Known> pictures_;
    quint64 uses_ = 0;
};
KnownPictures& known_pictures() {
    static KnownPictures pictures;
    return pictures;
}

// A file that was written anew is another picture.
QString stamp_of(const QString& file) {
    const QFileInfo info(file);
    return QString::number(info.lastModified().toMSecsSinceEpoch()) + "-" + QString::number(info.size());
}

// A panel of the app has the same corners in every size.
QImage stretch_panel(const QImage& image, int width, int height) {
    const double scale = window_scale();
    const QSizeF usual = QSizeF(image.size()) * scale / image.text("scale").toDouble();
    const QImage panel =
        image.scaled(usual.toSize().expandedTo(QSize(1, 1)), Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    const int edge = std::min({int(std::ceil(image.text("edge").toDouble() * scale)), width / 2, height / 2,
                               (panel.width() - 1) / 2, (panel.height() - 1) / 2});
    QImage out(width, height, QImage::Format_ARGB32_Premultiplied);
    out.fill(Qt::transparent);
    QPainter painter(&out);
    stretch(painter, out.rect(), edge, panel, edge);
    return out;
}

// The middle of a long strip, as far as it shows: as a whole it would be scaled to thousands of screens.
QImage without_long_ends(const QImage& image, int width, int height) {
    constexpr double long_strip = 4;  // times what shows
    const QSize shown = QSize(width, height).scaled(image.size(), Qt::KeepAspectRatio).expandedTo({1, 1});
    const QPoint corner((image.width() - shown.width()) / 2, (image.height() - shown.height()) / 2);
    const double whole = double(image.width()) * image.height();
    return whole > long_strip * shown.width() * shown.height() ? image.copy(QRect(corner, shown)) : image;
}

QImage cover(const QImage& image, int width, int height) {
    if (width <= 0 || height <= 0 || image.size() == QSize(width, height)) return image;
    if (!image.text("edge").isEmpty()) return stretch_panel(image, width, height);
    if (double(width) * height > most_pixels) return image;  // stretched where it is drawn
    // An object's sides are rounded to pixels. A picture of the same shape loses no edge for that, however
    // long it is.
    const QSize whole = image.size().scaled(width, height, Qt::KeepAspectRatio);
    if (width - whole.width() <= 1 && height - whole.height() <= 1)
        return image.scaled(width, height, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    const QImage scaled =
        without_long_ends(image, width, height)
            .scaled(width, height, Qt::KeepAspectRatioByExpanding, Qt::SmoothTransformation);
    if (scaled.size() == QSize(width, height)) return scaled;
    return scaled.copy((scaled.width() - width) / 2, (scaled.height() - height) / 2, width, height);
}

QImage rounded(const QImage& image, double radius) {
    if (radius <= 0) return image;
    QImage out(image.size(), QImage::Format_ARGB32_Premultiplied);
    out.fill(Qt::transparent);
    QPainter painter(&out);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setBrush(QBrush(image));
    painter.setPen(Qt::NoPen);
    painter.drawRoundedRect(QRectF(out.rect()), radius, radius);
    return out;
}

QImage masked(const QImage& image, const std::string& mask_file) {
    if (mask_file.empty()) return image;
    const QImage mask = read_picture(mask_file);
    if (mask.isNull()) return image;
    QImage out = image.convertToFormat(QImage::Format_ARGB32_Premultiplied);
    QPainter painter(&out);
    painter.setCompositionMode(QPainter::CompositionMode_DestinationIn);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawImage(out.rect(), mask);
    return out;
}

// Smaller, and larger again in small steps: close to a Gaussian blur and cheap.
QImage blurred(QImage image, double radius) {
    if (radius < 1 || image.isNull()) return image;
    const QSize size = image.size();
    const auto scale_to = [&](const QSize& to) {
        image = image.scaled(to.expandedTo(QSize(2, 2)), Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    };
    scale_to(size / (1 + radius / 2));
    while (image.width() * 1.5 < size.width()) scale_to(image.size() * 1.5);
    scale_to(size);
    return image;
}

}  // namespace

void stretch(QPainter& painter, const QRect& pixels, int edge, const QImage& image, int edge_of_image) {
    const auto part = [](int index, int length, int edge) {  // where it begins, and its length
        return index == 0   ? std::pair(0, edge)
               : index == 1 ? std::pair(edge, length - 2 * edge)
                            : std::pair(length - edge, edge);
    };
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column) {
            const auto [x, w] = part(column, pixels.width(), edge);
            const auto [y, h] = part(row, pixels.height(), edge);
            const auto [from_x, from_w] = part(column, image.width(), edge_of_image);
            const auto [from_y, from_h] = part(row, image.height(), edge_of_image);
            if (w > 0 && h > 0 && from_w > 0 && from_h > 0)
                painter.drawImage(QRect(pixels.x() + x, pixels.y() + y, w, h), image,
                                  QRect(from_x, from_y, from_w, from_h));
        }
}

// In the form in which it is drawn and scaled: nothing has to convert it again, in other memory.
static QImage decode(PictureFile& file, const QSize& shown = {}) {
    QImage image = file.read(shown);
    if (image.format() == QImage::Format_ARGB32) image.convertTo(QImage::Format_ARGB32_Premultiplied);
    return image;
}
static QImage decode(const QString& name) {
    PictureFile file(name);
    return decode(file);
}

QImage read_picture(const std::string& file) {
    const QString name = qt(file);
    const QString key = name + stamp_of(name);
    if (const QImage* known = known_pictures().find(key)) return *known;
    const QImage image = decode(name);
    if (!image.isNull()) known_pictures().keep(key, image);
    return image;
}

// Without reading the rest: it may be a large photo.
bool is_pointing(const std::string& file) {
    return !file.empty() && !PictureFile(qt(file)).text("points").isEmpty();
}

// A camera's photo is read no finer than it shows. What is made of a large picture stays in memory, not the
// picture itself: there is room for more screens.
static QImage read_to_shape(const PictureWish& wish) {
    constexpr qsizetype large = 256 << 10;
    constexpr int large_photo = 3;  // times what shows
    const QString name = qt(wish.file), key = name + stamp_of(name);
    if (const QImage* known = known_pictures().find(key)) return *known;
    PictureFile file(name);
    const QSize shown = file.size().scaled(wish.width, wish.height, Qt::KeepAspectRatioByExpanding);
    if (file.is_photo() && !shown.isEmpty() && file.size().width() >= large_photo * shown.width())
        return decode(file, shown);
    const QImage image = decode(file);
    if (!image.isNull() && image.sizeInBytes() < large) known_pictures().keep(key, image);
    return image;
}

static QImage shape(const PictureWish& wish) {
    const QImage image = read_to_shape(wish);
    if (image.isNull()) return image;
    const QImage cut = cover(image, wish.width, wish.height);
    return rounded(masked(blurred(cut, wish.blur), wish.mask), wish.radius);
}

QImage picture(const PictureWish& wish) {
    if (wish.file.empty()) return {};
    const QString key = QString("%1 %2 %3x%4 r%5 b%6 m%7")
                            .arg(qt(wish.file), stamp_of(qt(wish.file)))
                            .arg(wish.width)
                            .arg(wish.height)
                            .arg(wish.radius)
                            .arg(wish.blur)
                            .arg(qt(wish.mask));
    if (const QImage* known = known_pictures().find(key)) return *known;
    const QImage image = shape(wish);
    const bool is_the_file = !image.isDetached();  // known already: it needed no shaping
    if (!image.isNull() && !is_the_file) known_pictures().keep(key, image);
    return image;
}

void read_sheet(const std::string& file, int width, int height, QObject* owner,
                std::function<void(QImage)> ready) {
    const QString name = qt(file), key = QString("%1 %2 sheet %3").arg(name, stamp_of(name)).arg(width);
    if (const QImage* known = known_pictures().find(key)) return ready(*known);
    QThreadPool::globalInstance()->start([=, owner = QPointer(owner)] {
        QImage image = decode(name);
        if (width < image.width())
            image = image.scaled(width, height, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
        post([=] {
            if (image.isNull()) return;
            known_pictures().keep(key, image);
            if (owner) ready(image);
        });
    });
}

bool save_image(const QImage& image, const char* format, const std::string& file, int quality) {
    QBuffer bytes;
    return bytes.open(QIODevice::WriteOnly) && image.save(&bytes, format, quality) &&
           replace_file(file, {bytes.data().constData(), size_t(bytes.size())});
}

}  // namespace engine

#include "engine/inside/pictures.h"

#include <QtQuick/private/qquickimage_p.h>
#include <QtCore/QCache>
#include <QtCore/QFileInfo>
#include <QtCore/QThreadPool>
#include <QtCore/QUrlQuery>
#include <QtGui/QImageReader>
#include <QtGui/QPainter>
#include <QtGui/QPainterPath>
#include <QtQuick/QQuickImageProvider>

#include "engine/inside/node.h"
#include "engine/make.h"

namespace engine {
namespace {

constexpr int cache_kilobytes = 24 * 1024;
QCache<QString, QImage>& cache() {
    static QCache<QString, QImage> images(cache_kilobytes);
    return images;
}

void keep(const QString& key, const QImage& image) {
    cache().insert(key, new QImage(image), int(image.sizeInBytes() / 1024) + 1);
}

// A file that was written anew is another picture.
QString stamp_of(const QString& file) {
    const QFileInfo info(file);
    return QString::number(info.lastModified().toMSecsSinceEpoch()) + "-" + QString::number(info.size());
}

QImage cover(const QImage& image, int width, int height) {
    if (width <= 0 || height <= 0 || image.size() == QSize(width, height)) return image;
    const QImage scaled =
        image.scaled(width, height, Qt::KeepAspectRatioByExpanding, Qt::SmoothTransformation);
    return scaled.copy((scaled.width() - width) / 2, (scaled.height() - height) / 2, width, height);
}

// A photo of a camera, read no finer than it shows: that takes a fraction of the time and memory. Nothing for
// other pictures.
QImage read_photo(const QString& file, int side) {
    QImageReader reader(file);
    reader.setDecideFormatFromContent(true);
    reader.setAutoTransform(true);
    if (side <= 0 || reader.format() != "jpeg") return {};
    const QSize size = reader.size();
    if (std::min(size.width(), size.height()) < 3 * side) return {};
    reader.setScaledSize(size.scaled(side, side, Qt::KeepAspectRatioByExpanding));
    return reader.read();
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

QImage make_shadow() {
    constexpr int margin = shadow_margin, side = margin * 2 + 8;
    QImage image(side, side, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x) {
            const double dx = std::max({margin - x, x - (side - 1 - margin), 0});
            const double dy = std::max({margin - y, y - (side - 1 - margin), 0});
            const double far = std::min(1.0, std::hypot(dx, dy) / margin);
            const double soft = (1 - far) * (1 - far) * (1 + 2 * far);
            image.setPixelColor(x, y, QColor(16, 24, 40, int(soft * 26)));
        }
    return image;
}

class PictureProvider : public QQuickImageProvider {
  public:
    PictureProvider() : QQuickImageProvider(Image) {}

    QImage requestImage(const QString& id, QSize* size, const QSize&) override {
        if (QImage* known = cache().object(id)) return sized(*known, size);
        const QImage image = id == "shadow" ? make_shadow() : shape(QUrlQuery(id));
        if (!image.isNull()) keep(id, image);
        return sized(image, size);
    }

  private:
    static QImage sized(const QImage& image, QSize* size) {
        if (size) *size = image.size();
        if (!image.isNull()) return image;
        QImage empty(1, 1, QImage::Format_ARGB32_Premultiplied);  // a missing file shows nothing
        empty.fill(Qt::transparent);
        return empty;
    }
    static QImage shape(const QUrlQuery& wish) {
        const auto value = [&](const char* key) { return wish.queryItemValue(key, QUrl::FullyDecoded); };
        const int width = value("w").toInt(), height = value("h").toInt();
        const QImage photo = read_photo(value("f"), std::max(width, height));
        const QImage image = photo.isNull() ? read_picture(bytes(value("f"))) : photo;
        if (image.isNull()) return image;
        const QImage cut = cover(image, width, height);
        return rounded(masked(blurred(cut, value("b").toDouble()), bytes(value("m"))), value("r").toDouble());
    }
};

}  // namespace

static QImage decode(const QString& file) {
    QImageReader reader(file);
    reader.setDecideFormatFromContent(true);
    reader.setAutoTransform(true);
    return reader.read();
}

QImage read_picture(const std::string& file) {
    const QString name = qt(file);
    const QString key = name + stamp_of(name);
    if (QImage* known = cache().object(key)) return *known;
    const QImage image = decode(name);
    if (!image.isNull()) keep(key, image);
    return image;
}

std::map<std::string, QImage> read_pictures(const std::set<std::string>& files) {
    std::map<std::string, QImage> images;
    std::map<std::string, QString> fresh;  // under which key each is to be kept
    QThreadPool workers;
    for (const std::string& file : files) {
        const QString name = qt(file), key = name + stamp_of(name);
        QImage& image = images[file];
        if (const QImage* known = cache().object(key)) {
            image = *known;
            continue;
        }
        fresh[file] = key;
        workers.start([&image, name] { image = decode(name); });
    }
    workers.waitForDone();
    for (const auto& [file, key] : fresh)
        if (!images[file].isNull()) keep(key, images[file]);
    return images;
}

QUrl picture_url(const PictureWish& wish) {
    if (wish.file.empty()) return {};
    const QString file = qt(wish.file);
    QString id = "f=" + QString::fromLatin1(QUrl::toPercentEncoding(file)) + "&s=" + stamp_of(file) +
                 "&w=" + QString::number(wish.width) + "&h=" + QString::number(wish.height);
    if (wish.radius > 0) id += "&r=" + QString::number(wish.radius);
    if (wish.blur > 0) id += "&b=" + QString::number(wish.blur);
    if (!wish.mask.empty()) id += "&m=" + QString::fromLatin1(QUrl::toPercentEncoding(qt(wish.mask)));
    return QUrl("image://phone/" + id);
}

QUrl shadow_url() { return QUrl("image://phone/shadow"); }
QQmlImageProviderBase* make_picture_provider() { return new PictureProvider; }

}  // namespace engine

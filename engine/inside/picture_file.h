#pragma once
// For the engine's own sources only: picture files of anybody.
#include <QtCore/QBuffer>
#include <QtCore/QFile>
#include <QtGui/QImageReader>

namespace engine {

constexpr double most_pixels = 32e6;  // of a picture that lies in memory as a whole

// Known by its content, and measured as it is seen: a camera notes which way is up. What would take too much
// memory or time is no picture; that is known before anything of it is decoded.
class PictureFile {
  public:
    explicit PictureFile(const QString& name);

    QSize size() const;  // empty for no picture
    // No finer than it shows, if that is told: for a camera's photo that is a fraction of time and memory.
    QImage read(const QSize& shown = {});
    bool is_photo() const { return is_photo_; }
    bool is_refused() const { return is_refused_; }
    QString text(const char* key) const { return reader_.text(key); }

  private:
    bool costs_too_much() const;
    bool lies_on_its_side() const;

    QFile file_;
    QBuffer bytes_;
    QImageReader reader_;
    bool is_photo_ = false, is_refused_ = false;
};

}  // namespace engine

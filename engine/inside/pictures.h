#pragma once
// For the engine's own sources only: pictures from files, cut and shaped for where they show.
#include <QtCore/QObject>
#include <QtGui/QImage>
#include <functional>
#include <string>

class QPainter;

namespace engine {

struct PictureWish {
    std::string file;
    int width = 0, height = 0;  // pixels; 0: as the file has it
    double radius = 0;          // pixels
    std::string mask;
    double blur = 0;
};

// The picture as it is wished; empty when there is no such file.
QImage picture(const PictureWish&);
// A sheet of frames, no larger than the given pixels, read beside the event loop unless it is at hand.
void read_sheet(const std::string& file, int width, int height, QObject* owner,
                std::function<void(QImage)> ready);
// Draws the image with its own corners: only what lies between its edges is stretched.
void stretch(QPainter&, const QRect& pixels, int edge, const QImage&, int edge_of_image);
QImage read_picture(const std::string& file);  // kept in memory while it shows, or was used lately
bool is_pointing(const std::string& file);     // forward or back, as resources/pictures.txt tells
void pictures_rescaled();                      // the window has another size
// `quality` is 0 to 100. False when the device has no room for it.
bool save_image(const QImage&, const char* format, const std::string& file, int quality = -1);

}  // namespace engine

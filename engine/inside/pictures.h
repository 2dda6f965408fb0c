#pragma once
// For the engine's own sources only: pictures from files, cut and shaped for where they show.
#include <QtCore/QUrl>
#include <QtGui/QImage>
#include <map>
#include <set>
#include <string>

class QQmlImageProviderBase;

namespace engine {

struct PictureWish {
    std::string file;
    int width = 0, height = 0;  // pixels; 0: as the file has it
    double radius = 0;          // pixels
    std::string mask;
    double blur = 0;
};

QUrl picture_url(const PictureWish&);  // for the `source` of a Qt Quick image
QUrl shadow_url();                     // a soft shadow to be stretched around a box
constexpr int shadow_margin = 24;      // its frame, in points
QQmlImageProviderBase* make_picture_provider();
QImage read_picture(const std::string& file);  // kept in memory while it is in use often
std::map<std::string, QImage> read_pictures(const std::set<std::string>& files);  // at the same time
void pictures_rescaled();  // the window has another size

}  // namespace engine

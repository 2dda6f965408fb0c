#pragma once
#include <string>
#include <vector>

#include "engine/object.h"

namespace engine {

std::string shown_picture(Object);  // its file

// As the picture is seen: in pixels, one of the app's own in points; 0 and 0 when it cannot be read.
Size picture_size(const std::string& file);

// One that would take more memory or time than any picture may: it's shown nowhere, whatever its name.
bool is_refused_picture(const std::string& file);

// A picture that the device has no room for is read from memory, as if it lay in that file: the latest few
// hundred, until the app ends.
void hold_picture(const std::string& file, const std::string& bytes);
bool is_held_picture(const std::string& file);

// Shrinks a picture in its file, as JPEG, until it fits into the limits. It keeps its proportions and is
// never enlarged. `quality` is 0 to 1.
bool shrink_picture(const std::string& file, double max_width, double max_height, double quality = 1);

struct Cut {
    double x = 0, y = 0, width = 0, height = 0;
};
// Saves a part of a picture (measured as picture_size() does; what lies outside it is white) as JPEG of the
// given size.
bool cut_picture(const std::string& source, const Cut&, Size, const std::string& target);
Cut part_behind(Object frame, Object picture);  // what a frame that lies over a picture holds of its file

// The pictures of the device, the newest first. A desktop has those of the folder PHONE_PHOTOS.
bool has_photo_library();
std::vector<std::string> photo_library();
bool copy_photo(const std::string& photo, const std::string& file);

// Takes a photo into a file; false: the device is full. A desktop's camera sees the pictures of the folder
// named by PHONE_CAMERA, one after the other, or there is none.
bool has_camera();
bool take_photo(const std::string& file);

}  // namespace engine

#pragma once
#include <functional>
#include <string>
#include <utility>

// The user's pictures: to choose, take, frame, shrink and measure them. Files are named by device keys.
namespace app {

// Lets the user choose one picture of the device, or take one, and writes it to the file. The listener hears
// whether there is one; a full phone is told before. The simulator gives the app's icon at once.
using PhotoListener = std::function<void(bool completed)>;
void pick_photo(const std::string& file, PhotoListener);
void take_photo(const std::string& file, PhotoListener);

// Shrinks a picture in its file until it fits, and never enlarges it. `quality` is 0 to 1.
void _Resize_Picture_Max_Width_Height(const std::string& file, double max_width, double max_height,
                                      double quality = 1);
// auto [width, height] = ... in pixels, or for the app's own pictures in points; 0 and 0 without a picture.
std::pair<double, double> _Get_Image_Size(const std::string& file);

// A full-screen view in which the user frames a picture. What is framed is saved with the given size under
// `target`, and also sent to the server's users' image folder when `folder` names it or the target is a
// temporary file. A screen that hides its fields meanwhile shows them again in both listeners.
void _Resize_Picture_Tool(const std::string& label, const std::string& option, double width, double height,
                          const std::string& folder, const std::string& source, const std::string& target,
                          const std::string& scene, std::function<void()> on_done,
                          std::function<void()> on_cancel = {});

// Shows a picture on the whole screen, where fingers move and zoom it.
void show_photo(const std::string& file);

// Gives up the view that is open, as its "Cancel" does; false when none is.
bool leave_photo_view();
// Takes it away without telling who has opened it: his screen was left.
void close_photo_view();

}  // namespace app

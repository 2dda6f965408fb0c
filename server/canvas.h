#pragma once
#include <string>
#include <vector>

typedef struct _cairo cairo_t;
typedef struct _cairo_surface cairo_surface_t;

namespace server {

struct Color {
    double red = 0, green = 0, blue = 0, alpha = 1;

    // A web colour such as 0x1557FF.
    constexpr explicit Color(unsigned rgb, double opacity = 1)
        : red((rgb >> 16 & 255) / 255.0),
          green((rgb >> 8 & 255) / 255.0),
          blue((rgb & 255) / 255.0),
          alpha(opacity) {}
    constexpr Color(double r, double g, double b, double a) : red(r), green(g), blue(b), alpha(a) {}
    // This colour moved towards another one; 0 keeps it, 1 gives the other.
    constexpr Color mix(Color other, double share) const {
        return {red + (other.red - red) * share, green + (other.green - green) * share,
                blue + (other.blue - blue) * share, alpha + (other.alpha - alpha) * share};
    }
    constexpr Color faded(double opacity) const { return {red, green, blue, alpha * opacity}; }
};

struct Pixel {
    double x = 0, y = 0;
};

enum class Weight { normal, bold };
enum class Align { left, center, right };

// A small anti-aliased drawing surface. A path is built first, then filled or stroked; fill and stroke start
// a new path unless told to keep it.
class Canvas {
  public:
    Canvas(int width, int height, bool transparent = false);
    ~Canvas();
    Canvas(const Canvas&) = delete;
    Canvas& operator=(const Canvas&) = delete;

    int width() const { return width_; }
    int height() const { return height_; }

    Canvas& move_to(double x, double y);
    Canvas& line_to(double x, double y);
    Canvas& curve_to(double x1, double y1, double x2, double y2, double x, double y);
    Canvas& arc(double x, double y, double radius, double from, double to);
    Canvas& close();
    Canvas& polygon(const std::vector<Pixel>& points);
    Canvas& polyline(const std::vector<Pixel>& points);
    Canvas& rectangle(double x, double y, double width, double height);
    Canvas& rounded(double x, double y, double width, double height, double radius);
    Canvas& circle(double x, double y, double radius);
    Canvas& ellipse(double x, double y, double radius_x, double radius_y);

    void fill(Color color, bool keep_path = false);
    // A gradient from the first point and colour to the second.
    void fill(Pixel from, Color first, Pixel to, Color second, bool keep_path = false);
    void stroke(Color color, double width, bool round_ends = true, bool keep_path = false);
    void clear(Color color);

    // Text stands on its base line; drawn as a shape, so it is the same wherever a picture is cut.
    void text(double x, double y, const std::string& text, double size, Weight weight, Color color,
              Align align = Align::left, Color halo = Color(0, 0), double halo_width = 0);
    static double text_width(const std::string& text, double size, Weight weight);

    // Saves the state (position, scale, clip) until restore.
    void save();
    void restore();
    void translate(double x, double y);
    void rotate(double radians);
    void scale(double x, double y);
    void clip();  // to the path

    Color color_at(int x, int y) const;
    std::string png() const;
    // Of an opaque picture, with at most 256 colours: less than half the size, and flat ones look the same.
    std::string small_png() const;
    std::string jpeg(int quality = 88) const;

  private:
    int width_, height_;
    cairo_surface_t* surface_;
    cairo_t* pen_;
};

}  // namespace server

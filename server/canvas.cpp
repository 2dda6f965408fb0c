/*
 * Draws shapes and text on a Cairo surface in memory and returns the picture as PNG or JPEG bytes.
 * The shape methods add to the pen's current path and return the canvas, so they can be chained;
 * nothing is painted until fill() or stroke(), which use the path up unless told to keep it.
 * Transformations and clip belong to the pen's state, which save() and restore() bracket. The
 * methods that read pixels flush the surface first and rely on four bytes for each pixel.
 */
#include "server/canvas.h"

#include <cairo/cairo.h>
#include <jpeglib.h>
#include <png.h>

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <mutex>
#include <unordered_map>

namespace server {

namespace {

const char* const font_family = "Inter";

// The pen's font, as long as this lives. All threads share the library's fonts, and one that gives the last
// reference back while another finds it again ends the program: texts are shaped one at a time.
class FontInUse {
  public:
    // The pen's state is saved here and restored by the destructor, so font, size and options
    // don't outlast the object.
    FontInUse(cairo_t* pen, double size, Weight weight) : pen_(pen) {
        cairo_save(pen);
        cairo_select_font_face(pen, font_family, CAIRO_FONT_SLANT_NORMAL,
                               weight == Weight::bold ? CAIRO_FONT_WEIGHT_BOLD : CAIRO_FONT_WEIGHT_NORMAL);
        cairo_set_font_size(pen, size);
        // Unhinted shapes keep their place to the fraction of a pixel.
        cairo_font_options_t* options = cairo_font_options_create();
        cairo_font_options_set_hint_style(options, CAIRO_HINT_STYLE_NONE);
        cairo_font_options_set_hint_metrics(options, CAIRO_HINT_METRICS_OFF);
        cairo_set_font_options(pen, options);
        cairo_font_options_destroy(options);
    }
    ~FontInUse() { cairo_restore(pen_); }  // the path stays
    FontInUse(const FontInUse&) = delete;

    double width(const std::string& text) const {
        cairo_text_extents_t extents;
        cairo_text_extents(pen_, text.c_str(), &extents);
        // The advance, not the inked width: it counts spaces at the ends too, and is how far the
        // pen moves on.
        return extents.x_advance;
    }

  private:
    static inline std::mutex one_at_a_time;
    // Declared before pen_ and locked before the constructor's body runs. It is released after the
    // destructor's body, so cairo_restore(), which may give a font back, still has its turn. The
    // mutex isn't recursive: a second FontInUse on the same thread would wait for itself.
    const std::lock_guard<std::mutex> turn_{one_at_a_time};
    cairo_t* pen_;
};

// Compares blue, green and red one by one. With `most` 3, 0x102030 and 0x132030 are alike,
// 0x102030 and 0x142030 are not. The casts to int let a difference be negative.
bool alike(uint32_t a, uint32_t b, int most) {
    for (int shift : {0, 8, 16})
        if (std::abs(static_cast<int>(a >> shift & 255) - static_cast<int>(b >> shift & 255)) > most)
            return false;
    return true;
}

struct Palette {
    std::vector<uint32_t> colors;
    std::unordered_map<uint32_t, uint8_t> place;  // of every colour of the picture
};

// Colours, the most used first, each joined to the first chosen one that looks like it. What counts as alike
// grows until 256 are enough, so no colour is ever far off.
Palette find_palette(const std::vector<uint32_t>& pixels) {
    std::unordered_map<uint32_t, int> uses;
    for (uint32_t pixel : pixels) uses[pixel]++;
    std::vector<std::pair<int, uint32_t>> ranked;
    // Negative counts make the ascending sort put the most used first. Equal counts are ordered by
    // colour, so the same picture gives the same palette.
    for (const auto& [color, count] : uses) ranked.emplace_back(-count, color);
    std::sort(ranked.begin(), ranked.end());
    // Each round starts afresh with a wider tolerance: 3, 6, 9 and so on. It must end, since at
    // 255 or more everything is alike.
    for (int most = 3;; most += 3) {
        Palette palette;
        for (const auto& [count, color] : ranked) {
            const auto found =
                std::find_if(palette.colors.begin(), palette.colors.end(),
                             [&, wanted = color](uint32_t chosen) { return alike(chosen, wanted, most); });
            // Taken before the colour is added: for a new one, `found` is the end, whose index is
            // the place it is about to get. Index 256 would wrap to 0 here, but then the palette
            // grows to 257 and the round is thrown away.
            palette.place[color] = static_cast<uint8_t>(found - palette.colors.begin());
            if (found == palette.colors.end()) palette.colors.push_back(color);
            if (palette.colors.size() > 256) break;
        }
        if (palette.colors.size() <= 256) return palette;
    }
}

}  // namespace

// The pen is made from the surface, so the class must declare surface_ before pen_. Cairo starts
// the surface at zero: transparent with ARGB32, black with RGB24.
Canvas::Canvas(int width, int height, bool transparent)
    : width_(width),
      height_(height),
      surface_(
          cairo_image_surface_create(transparent ? CAIRO_FORMAT_ARGB32 : CAIRO_FORMAT_RGB24, width, height)),
      pen_(cairo_create(surface_)) {
    cairo_set_line_join(pen_, CAIRO_LINE_JOIN_ROUND);
}

Canvas::~Canvas() {
    cairo_destroy(pen_);
    cairo_surface_destroy(surface_);
}

Canvas& Canvas::move_to(double x, double y) {
    cairo_move_to(pen_, x, y);
    return *this;
}

Canvas& Canvas::line_to(double x, double y) {
    cairo_line_to(pen_, x, y);
    return *this;
}

Canvas& Canvas::curve_to(double x1, double y1, double x2, double y2, double x, double y) {
    cairo_curve_to(pen_, x1, y1, x2, y2, x, y);
    return *this;
}

// Angles are in radians and run clockwise on the screen, as y grows downwards. If the path has a
// current point, Cairo joins it to the start of the arc with a line.
Canvas& Canvas::arc(double x, double y, double radius, double from, double to) {
    cairo_arc(pen_, x, y, radius, from, to);
    return *this;
}

Canvas& Canvas::close() {
    cairo_close_path(pen_);
    return *this;
}

Canvas& Canvas::polygon(const std::vector<Pixel>& points) {
    // Without this check an empty list would close whatever path was begun before.
    return points.empty() ? *this : polyline(points).close();
}

Canvas& Canvas::polyline(const std::vector<Pixel>& points) {
    if (points.empty()) return *this;
    move_to(points[0].x, points[0].y);
    for (size_t n = 1; n < points.size(); n++) line_to(points[n].x, points[n].y);
    return *this;
}

Canvas& Canvas::rectangle(double x, double y, double width, double height) {
    cairo_rectangle(pen_, x, y, width, height);
    return *this;
}

Canvas& Canvas::rounded(double x, double y, double width, double height, double radius) {
    // Keeps the first arc from being joined to an earlier point. The joining lines between the
    // four arcs are wanted: they are the straight sides. For 100 by 40 at 0, 0 with radius 10, the
    // first arc ends at (100, 10) and the second starts at (100, 30).
    cairo_new_sub_path(pen_);
    arc(x + width - radius, y + radius, radius, -M_PI / 2, 0);
    arc(x + width - radius, y + height - radius, radius, 0, M_PI / 2);
    arc(x + radius, y + height - radius, radius, M_PI / 2, M_PI);
    arc(x + radius, y + radius, radius, M_PI, M_PI * 1.5);
    return close();
}

Canvas& Canvas::circle(double x, double y, double radius) {
    cairo_new_sub_path(pen_);
    return arc(x, y, radius, 0, 2 * M_PI).close();
}

// A unit circle drawn under a stretched matrix. The matrix is put back before anything is stroked,
// so the line keeps an even width. Neither radius may be 0, because Cairo refuses such a scale and
// the pen stays in error.
Canvas& Canvas::ellipse(double x, double y, double radius_x, double radius_y) {
    cairo_matrix_t before;
    cairo_get_matrix(pen_, &before);
    cairo_translate(pen_, x, y);
    cairo_scale(pen_, radius_x, radius_y);
    circle(0, 0, 1);
    cairo_set_matrix(pen_, &before);
    return *this;
}

void Canvas::fill(Color color, bool keep_path) {
    cairo_set_source_rgba(pen_, color.red, color.green, color.blue, color.alpha);
    keep_path ? cairo_fill_preserve(pen_) : cairo_fill(pen_);
}

void Canvas::fill(Pixel from, Color first, Pixel to, Color second, bool keep_path) {
    cairo_pattern_t* pattern = cairo_pattern_create_linear(from.x, from.y, to.x, to.y);
    cairo_pattern_add_color_stop_rgba(pattern, 0, first.red, first.green, first.blue, first.alpha);
    cairo_pattern_add_color_stop_rgba(pattern, 1, second.red, second.green, second.blue, second.alpha);
    cairo_set_source(pen_, pattern);
    keep_path ? cairo_fill_preserve(pen_) : cairo_fill(pen_);
    // Gives up only this reference; the pen holds its own. Beyond `from` and `to` the end colours
    // continue.
    cairo_pattern_destroy(pattern);
}

void Canvas::stroke(Color color, double width, bool round_ends, bool keep_path) {
    cairo_set_source_rgba(pen_, color.red, color.green, color.blue, color.alpha);
    cairo_set_line_width(pen_, width);
    cairo_set_line_cap(pen_, round_ends ? CAIRO_LINE_CAP_ROUND : CAIRO_LINE_CAP_BUTT);
    keep_path ? cairo_stroke_preserve(pen_) : cairo_stroke(pen_);
}

void Canvas::clear(Color color) {
    cairo_save(pen_);
    // Replaces the pixels, alpha included, where the usual operator would blend a transparent
    // colour into nothing. A clip still limits it.
    cairo_set_operator(pen_, CAIRO_OPERATOR_SOURCE);
    cairo_set_source_rgba(pen_, color.red, color.green, color.blue, color.alpha);
    cairo_paint(pen_);
    cairo_restore(pen_);
}

void Canvas::text(double x, double y, const std::string& text, double size, Weight weight, Color color,
                  Align align, Color halo, double halo_width) {
    {
        const FontInUse font(pen_, size, weight);
        // For a text 80 wide at x 200, centred starts at 160 and right-aligned at 120.
        if (align != Align::left) x -= font.width(text) / (align == Align::center ? 2 : 1);
        // Drops an unpainted path, which would otherwise be painted along with the letters.
        cairo_new_path(pen_);
        cairo_move_to(pen_, x, y);
        cairo_text_path(pen_, text.c_str());
    }
    // The path now holds outlines, so painting needs no font and the lock is already released. A
    // stroke lies half inside its outline: doubling the width leaves halo_width outside, and the
    // fill then covers the inner half.
    if (halo_width > 0) stroke(halo, halo_width * 2, true, true);
    fill(color);
}

double Canvas::text_width(const std::string& text, double size, Weight weight) {
    // Measuring needs a pen but no picture. Each thread has its own, as a pen can't be used by two
    // at once.
    thread_local Canvas measure(1, 1);
    return FontInUse(measure.pen_, size, weight).width(text);
}

void Canvas::save() { cairo_save(pen_); }
void Canvas::restore() { cairo_restore(pen_); }
void Canvas::translate(double x, double y) { cairo_translate(pen_, x, y); }
void Canvas::rotate(double radians) { cairo_rotate(pen_, radians); }
void Canvas::scale(double x, double y) { cairo_scale(pen_, x, y); }
// Uses the path up and can only narrow the area; restore() brings back the one from the matching
// save().
void Canvas::clip() { cairo_clip(pen_); }

// The point must lie inside the picture. Alpha is cut off, and ARGB32 holds colours multiplied by
// it: half-transparent white reads as about 0x808080.
Color Canvas::color_at(int x, int y) const {
    cairo_surface_flush(surface_);
    const unsigned char* row = cairo_image_surface_get_data(surface_) +
                               static_cast<size_t>(y) * cairo_image_surface_get_stride(surface_);
    return Color(reinterpret_cast<const uint32_t*>(row)[x] & 0xffffff);
}

std::string Canvas::png() const {
    std::string bytes;
    auto append = [](void* target, const unsigned char* data, unsigned length) {
        static_cast<std::string*>(target)->append(reinterpret_cast<const char*>(data), length);
        return CAIRO_STATUS_SUCCESS;
    };
    cairo_surface_write_to_png_stream(surface_, append, &bytes);
    return bytes;
}

// A PNG with at most 256 colours and no transparency, as alpha is masked away before the palette
// is made.
std::string Canvas::small_png() const {
    cairo_surface_flush(surface_);
    std::vector<uint32_t> pixels(static_cast<size_t>(width_) * height_);
    const unsigned char* data = cairo_image_surface_get_data(surface_);
    const int stride = cairo_image_surface_get_stride(surface_);
    for (int y = 0; y < height_; y++)
        for (int x = 0; x < width_; x++)
            pixels[static_cast<size_t>(y) * width_ + x] =
                reinterpret_cast<const uint32_t*>(data + static_cast<size_t>(y) * stride)[x] & 0xffffff;

    const Palette palette = find_palette(pixels);
    std::vector<uint8_t> places, colors;
    for (uint32_t pixel : pixels) places.push_back(palette.place.at(pixel));
    for (uint32_t color : palette.colors)
        for (int shift : {16, 8, 0}) colors.push_back(static_cast<uint8_t>(color >> shift));

    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<png_uint_32>(width_);
    image.height = static_cast<png_uint_32>(height_);
    image.format = PNG_FORMAT_RGB_COLORMAP;
    image.colormap_entries = static_cast<png_uint_32>(palette.colors.size());
    // An upper limit for the buffer; writing sets `size` to the true length, to which the bytes
    // are then cut.
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    std::string bytes(size, '\0');
    // If the palette picture can't be written, the full-colour one is returned.
    if (!png_image_write_to_memory(&image, bytes.data(), &size, 0, places.data(), 0, colors.data()))
        return png();
    bytes.resize(size);
    return bytes;
}

std::string Canvas::jpeg(int quality) const {
    cairo_surface_flush(surface_);
    jpeg_compress_struct writer{};
    jpeg_error_mgr errors{};
    writer.err = jpeg_std_error(&errors);
    jpeg_create_compress(&writer);
    unsigned char* buffer = nullptr;
    unsigned long length = 0;
    jpeg_mem_dest(&writer, &buffer, &length);
    writer.image_width = width_;
    writer.image_height = height_;
    writer.input_components = 4;
    writer.in_color_space = JCS_EXT_BGRX;  // the surface's own order of bytes
    // Needs the input colour space set above, and sets a quality of its own, so jpeg_set_quality()
    // has to follow it.
    jpeg_set_defaults(&writer);
    jpeg_set_quality(&writer, quality, TRUE);
    jpeg_start_compress(&writer, TRUE);
    unsigned char* pixels = cairo_image_surface_get_data(surface_);
    const int stride = cairo_image_surface_get_stride(surface_);
    while (writer.next_scanline < writer.image_height) {
        JSAMPROW row = pixels + static_cast<size_t>(writer.next_scanline) * stride;
        jpeg_write_scanlines(&writer, &row, 1);
    }
    // Writes out what is still held back and settles buffer and length, so the bytes are copied
    // after it. The library allocated the buffer, and freeing it is left to the caller.
    jpeg_finish_compress(&writer);
    std::string bytes(reinterpret_cast<char*>(buffer), length);
    std::free(buffer);
    jpeg_destroy_compress(&writer);
    return bytes;
}

}  // namespace server

/*
 * Paints one rectangular window of the world onto a canvas, from the open country up to the text.
 * MapWindow converts between flat metres and the pixels of a level; MapPainter uses it to find the
 * range of grid corners in view, and its drawing steps walk that range and ask the world what lies
 * there. What looks random comes from chance() fed with grid positions, not with the window, so
 * that neighbouring windows agree on a house or a wood. Later steps paint over earlier ones, so
 * their order is part of the picture.
 */
#include "server/map_drawing.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace server {

using namespace world;

namespace {

constexpr Color country_color(0xEEF1E6), town_color(0xF4F2ED), park_color(0xD3E9C8), wood_color(0xDFECD3),
    sea_color(0xB4DAEE), shallow_color(0xC9E6F4), beach_color(0xF6EACB), building_color(0xE9E5DC),
    building_edge(0xDCD7CC), airport_color(0xE6E8F0), runway_color(0xF9FAFC), white(0xFFFFFF);

// How one kind of street looks. The first level with a width above 0 is where the kind appears: 14
// for small streets, 11 for main ones, 10 for highways.
struct StreetLook {
    Color fill, edge;
    // Widths in pixels at levels 8 to 19; 0 is not drawn.
    std::array<double, 12> widths;
    // Level 8 reads the first entry, so level 12 reads widths[4]. Levels past the deepest keep the
    // last width, and those under 8 must not reach the array at all.
    double width(int level) const { return level < 8 ? 0 : widths[std::min(level, deepest_level) - 8]; }
};
const StreetLook small_look{white, Color(0xDDD9CF), {0, 0, 0, 0, 0, 0, 1.1, 2.6, 5, 9, 17, 32}};
const StreetLook main_look{
    Color(0xFFFBF0), Color(0xDFD3B6), {0, 0, 0, 0.9, 1.3, 2.2, 3.6, 5.6, 9, 15, 27, 50}};
const StreetLook highway_look{
    Color(0xFFE9AE), Color(0xE2C177), {0, 0, 1.3, 1.9, 2.6, 3.6, 5, 7.4, 11.5, 18, 32, 60}};

// A text to place on the map. Of two that overlap only the one with the higher rank is drawn.
struct Label {
    std::string text;
    // The middle of the text, around which it is also turned.
    Pixel at;
    // The angle is in radians. The size must be above zero, because overlaps() uses it as the step
    // of its loops.
    double angle = 0, size = 11;
    Weight weight = Weight::normal;
    Color color{0x5B6472};
    int rank = 0;
    // Decides between labels of equal rank. It is taken from the place on the grid, so that each
    // window settles the matter alike.
    unsigned tie = 0;
    // Left at 0 by those who make a label; add() measures the text and sets it.
    double width = 0;
    bool dot = false;  // a dot over the text marks the place

    // A strict order: of two labels equal in rank and tie neither is above the other, and then
    // neither hides the other.
    bool above(const Label& other) const { return rank != other.rank ? rank > other.rank : tie > other.tie; }
    // The label as a row of circles, which holds at every angle.
    bool overlaps(const Label& other) const {
        // A cheap test on the distance of the middles spares most pairs the loops below. Widths 60
        // and 40 with sizes 12 and 10 give 50 + 22 = 72 pixels.
        const double far = (width + other.width) / 2 + size + other.size;
        if (std::abs(at.x - other.at.x) > far || std::abs(at.y - other.at.y) > far) return false;
        const double near = (size + other.size) * 0.85;
        // The circles stand one text size apart, and the loop runs up to one size past the end so
        // that the last letters are covered too. A width of 60 at size 12 gives seven circles,
        // from -30 to 42. Two circles touch when their middles are closer than 0.85 of both sizes
        // together.
        for (double a = -width / 2; a <= width / 2 + size; a += size)
            for (double b = -other.width / 2; b <= other.width / 2 + other.size; b += other.size)
                if (std::hypot(at.x + a * std::cos(angle) - other.at.x - b * std::cos(other.angle),
                               at.y + a * std::sin(angle) - other.at.y - b * std::sin(other.angle)) < near)
                    return true;
        return false;
    }
};

// Paints one window once. It keeps references to the canvas and the window, which must outlive it,
// and gathers labels that it doesn't clear, so a second draw() would add them again.
class MapPainter {
  public:
    // The scale is measured as the distance in pixels between two points one flat metre apart,
    // where the window's own offset cancels out. The range reaches 24 pixels past the window, so
    // that wide strokes from just outside still show at its rim.
    MapPainter(Canvas& canvas, const MapWindow& window) : canvas_(canvas), window_(window) {
        pixels_per_meter_ = window.pixel(Flat{1, 0}).x - window.pixel(Flat{0, 0}).x;
        find_range(24, first_, last_);
    }

    // Goes from the ground up. The sea comes after the squares because it has to cover the ground
    // that runs past the coast. Parks and buildings come after the sea and so test for water
    // themselves. Streets hide the edges of the blocks, and the text lies over everything.
    void draw() {
        canvas_.clear(country_color);
        if (window_.level >= 9) draw_woods();
        if (window_.level >= 10) draw_squares();
        draw_sea();
        if (window_.level >= 14) draw_parks();
        if (window_.level >= 16) draw_buildings();
        draw_streets();
        draw_labels();
    }

  private:
    // The corners that cover the window and some pixels around it.
    void find_range(double margin, Corner& first, Corner& last) const {
        // Starts inside out, so that the first point looked at replaces all four limits.
        Grid low{1e18, 1e18}, high{-1e18, -1e18};
        constexpr int steps = 4;
        for (int a = 0; a <= steps; a++)
            for (int b = 0; b <= steps; b++) {
                // Looks at 5 by 5 points, the rim included. For a width of 256 and a margin of 24
                // they lie at x = -24, 52, 128, 204 and 280. The corners alone would not do, since
                // a straight window edge is a bent line on the grid.
                const Grid at =
                    world::grid(window_.flat({(window_.width + 2 * margin) * a / steps - margin,
                                              (window_.height + 2 * margin) * b / steps - margin}));
                low = {std::min(low.u, at.u), std::min(low.v, at.v)};
                high = {std::max(high.u, at.u), std::max(high.v, at.v)};
            }
        // The grid's lines are bent: leave room for what bulges between the points looked at.
        const double room = std::min(700.0, (high.u - low.u) * 0.06) + 60;
        // The room is 6 percent of the width found, at most 700, and 60 more: a width of 1000
        // gives 120 on each side. A range that is too large costs time, one that is too small
        // leaves holes at the rim.
        first = corner_before({low.u - room, low.v - room});
        last = corner_before({high.u + room, high.v + room});
        // One corner further, because the last corner serves the streets as an end and not as a
        // start.
        last = {last.column + 1, last.row + 1};
    }

    // Grid positions pass through the flat map on their way to pixels. That step bends the
    // streets, so a line that should follow them has to be converted point by point.
    Pixel pixel(Grid at) const { return window_.pixel(world::flat(at)); }
    Pixel pixel(Corner at) const { return window_.pixel(world::flat(at)); }

    // Calls the work for each square that the corner range touches, even in part. It takes
    // floor_div because "/" rounds towards zero and would put the columns on both sides of 0 into
    // the same square.
    template <class Work>
    void each_square(Work work) const {
        for (int a = floor_div(first_.column, columns_per_square);
             a <= floor_div(last_.column, columns_per_square); a++)
            for (int b = floor_div(first_.row, rows_per_square); b <= floor_div(last_.row, rows_per_square);
                 b++)
                work(a, b);
    }

    // The outline of the blocks from one corner to another, following the bent streets.
    void add_ground(Corner from, Corner to) {
        // Walks round the four sides. Each loop leaves out its last corner, with which the next
        // one begins, so no point comes twice: one block gives 4 points, two blocks side by side
        // give 6.
        std::vector<Pixel> outline;
        for (int c = from.column; c < to.column; c++) outline.push_back(pixel(Corner{c, from.row}));
        for (int r = from.row; r < to.row; r++) outline.push_back(pixel(Corner{to.column, r}));
        for (int c = to.column; c > from.column; c--) outline.push_back(pixel(Corner{c, to.row}));
        for (int r = to.row; r > from.row; r--) outline.push_back(pixel(Corner{from.column, r}));
        // Only adds to the path. The caller fills once after all blocks of a colour, which leaves
        // no seams between neighbours.
        canvas_.polygon(outline);
    }

    // Cuts the country into cells of two highways by two, with at most one wood in each. A wood
    // can reach well out of its cell, so one more cell is looked at on every side; otherwise it
    // would be cut off at the window's rim.
    void draw_woods() {
        const int wide = 2 * columns_per_highway, high = 2 * rows_per_highway;
        for (int a = floor_div(first_.column, wide) - 1; a <= floor_div(last_.column, wide) + 1; a++)
            for (int b = floor_div(first_.row, high) - 1; b <= floor_div(last_.row, high) + 1; b++) {
                const unsigned number = chance(a, b, 31);
                // Leaves about half of the cells without a wood.
                if (number % 10 < 5) continue;
                const Grid corner = world::grid(Corner{a * wide, b * high});
                // Other digits of the same number place the middle 0 to 4399 from the cell's
                // corner each way, so that the place doesn't hang on the digit that let the wood
                // exist.
                const Grid middle{corner.u + number / 10 % 4400, corner.v + number / 4000 % 4400};
                std::vector<Pixel> outline;
                for (int step = 0; step < 48; step++) {
                    const double angle = step * 2 * M_PI / 48;
                    // The base radius is 700 to 1799. The three waves add up to at most 0.5 either
                    // way, so the factor stays between 0.5 and 1.5 and the radius above zero, and
                    // the outline can't cross itself. The waves have whole numbers of turns, 2, 3
                    // and 7, so the end meets the start.
                    const double radius =
                        (700 + number % 1100) *
                        (1 + 0.28 * std::sin(2 * angle + number % 7) +
                         0.15 * std::sin(3 * angle + number % 11) + 0.07 * std::sin(7 * angle + number % 5));
                    outline.push_back(pixel(
                        Grid{middle.u + radius * std::cos(angle), middle.v + radius * std::sin(angle)}));
                }
                canvas_.polygon(outline);
            }
        canvas_.fill(wood_color);
    }

    // Goes over the squares once for each kind of ground, because a fill colours all that was
    // added to the path before it.
    void draw_squares() {
        for (Land kind : {Land::town, Land::park, Land::airport}) {
            each_square([&](int a, int b) {
                if (land(a, b) != kind) return;
                add_ground({a * columns_per_square, b * rows_per_square},
                           {(a + 1) * columns_per_square, (b + 1) * rows_per_square});
            });
            // Seen from afar a town must stand out by its ground, not by its streets.
            const Color town =
                town_color.mix(Color(0xDAD6CC), std::clamp((14 - window_.level) / 3.0, 0.0, 1.0));
            // The factor of the mix is 0 from level 14 on, 2/3 at level 12 and 1 at level 11 and
            // farther out.
            canvas_.fill(kind == Land::town ? town : kind == Land::park ? park_color : airport_color);
        }
        each_square([&](int a, int b) {
            if (land(a, b) != Land::airport || land(a, b - 1) == Land::airport ||
                land(a - 1, b) == Land::airport)
                return;
            // Counts through land() and not through the visible range, so the length of the runway
            // doesn't depend on where the window ends.
            int rows = 1;
            while (land(a, b + rows) == Land::airport) rows++;
            draw_runway({(a + 1) * columns_per_square, b * rows_per_square}, rows * rows_per_square);
        });
    }

    // The runway follows a column of corners and leaves out the first and the last row: of 6 rows
    // it joins the corners 1 to 5. The strokes lie on one another from wide to narrow, so the
    // first shows only as a rim.
    void draw_runway(Corner start, int rows) {
        std::vector<Pixel> line;
        for (int row = 1; row < rows; row++) line.push_back(pixel(Corner{start.column, start.row + row}));
        // The extra pixel keeps the rim visible at levels where the 4 metres of difference shrink
        // to nothing.
        canvas_.polyline(line).stroke(Color(0xCFD4E2), 48 * pixels_per_meter_ + 1, false);
        canvas_.polyline(line).stroke(runway_color, 44 * pixels_per_meter_, false);
        if (window_.level >= 15)
            canvas_.polyline(line).stroke(Color(0xC3C9DA), 1.2 * pixels_per_meter_, false);
    }

    // The coast is sampled every 12 metres, or at the next power of two that makes at least 2
    // pixels. With 0.1 pixels per metre 2 / 0.1 = 20 is raised to 32 metres. Point n lies at n
    // times the step in every window of a level, so the lines meet at the rims.
    void draw_sea() {
        // Points at fixed places along the coast, so that neighbouring windows draw the same line.
        const double step = std::max(12.0, std::exp2(std::ceil(std::log2(2 / pixels_per_meter_))));
        const double from = world::grid(first_).v, to = world::grid(last_).v;
        // One step more at both ends, so that the line runs out of the range before it stops.
        const int first = static_cast<int>(std::floor(from / step)) - 1,
                  last = static_cast<int>(std::ceil(to / step)) + 1;
        std::vector<Pixel> near, far;
        for (int n = first; n <= last; n++) {
            near.push_back(pixel(Grid{coast(n * step), n * step}));
            far.push_back(pixel(Grid{far_coast(n * step), n * step}));
        }
        std::vector<Pixel> water = near;
        // The far coast is added backwards, so that the outline goes along one shore and returns
        // along the other. In the same direction the two sides would cross.
        water.insert(water.end(), far.rbegin(), far.rend());
        const bool detailed = window_.level >= 12;
        // The stroke is 64 metres wide with the coast in its middle. The water painted next covers
        // the outer half and leaves 32 metres of beach, so it has to come before the sea.
        if (detailed) canvas_.polyline(near).stroke(beach_color, 2 * 32 * pixels_per_meter_, false);
        canvas_.polygon(water).fill(sea_color);
        if (!detailed) return;
        canvas_.save();
        // Keeps the shallow strokes off the land. The clip holds until restore(), which must come
        // before the pier, as that begins on the shore.
        canvas_.polygon(water).clip();
        // Half of each stroke lies in the water: a band of 150 metres and one of 75. Near the
        // shore the two half-clear coats lie on one another and look lighter than farther out.
        for (double width : {150.0, 75.0})
            canvas_.polyline(near).stroke(shallow_color.faded(0.6), 2 * width * pixels_per_meter_, false);
        canvas_.restore();
        draw_pier();
    }

    // A stem from 40 metres before the coast line to 260 past it, with a head of 80 metres across
    // its end. Both parts get their edge before either gets its fill, so that no edge runs through
    // the place where they join.
    void draw_pier() {
        const double v = world::grid(Corner{0, -14}).v;
        const std::vector<Pixel> line{pixel(Grid{coast(v) - 40, v}), pixel(Grid{coast(v) + 260, v})};
        const std::vector<Pixel> head{pixel(Grid{coast(v) + 260, v - 40}),
                                      pixel(Grid{coast(v) + 260, v + 40})};
        for (const auto& part : {line, head})
            canvas_.polyline(part).stroke(Color(0xC7CBD3), 14 * pixels_per_meter_ + 1.5, false);
        for (const auto& part : {line, head})
            canvas_.polyline(part).stroke(Color(0xF7F8FA), 14 * pixels_per_meter_, false);
    }

    // Adds the park blocks one by one and fills them together. A block is left out when the corner
    // two columns further on is in the sea, so that no green is painted over the water drawn
    // before.
    void draw_parks() {
        for (int column = first_.column; column <= last_.column; column++)
            for (int row = first_.row; row <= last_.row; row++)
                if (is_park(column, row) && !at_sea(world::grid(Corner{column + 2, row})))
                    add_ground({column, row}, {column + 1, row + 1});
        canvas_.fill(park_color);
    }

    // Takes a block, while land() wants a square, so both numbers are divided first. Blocks that
    // in_park() accepts on other ground than a town don't count here.
    static bool is_park(int column, int row) {
        return in_park({column, row}) &&
               land(floor_div(column, columns_per_square), floor_div(row, rows_per_square)) == Land::town;
    }

    // Houses stand on the town blocks that are not parks. The path of all houses in view is built
    // first and then painted in one go.
    void draw_buildings() {
        for (int column = first_.column; column <= last_.column; column++)
            for (int row = first_.row; row <= last_.row; row++) {
                if (land(floor_div(column, columns_per_square), floor_div(row, rows_per_square)) !=
                    Land::town)
                    continue;
                if (!in_park({column, row})) add_buildings({column, row});
            }
        // The second argument keeps the path, so that the same outlines can be stroked next.
        canvas_.fill(building_color, true);
        canvas_.stroke(building_edge, window_.level >= 18 ? 1 : 0.6);
    }

    // Two lines of houses back to back, each facing its street.
    void add_buildings(Corner block) {
        const Grid from = world::grid(block), to = world::grid(Corner{block.column + 1, block.row + 1});
        constexpr double front = 13;
        // Half the block less the front and one metre more, so that the two rows never touch at
        // the back. For a block 60 deep this is 30 - 13 - 1 = 16; a house set back by 3 is then at
        // most 13 deep and ends 1 before the middle.
        const double deepest = (to.v - from.v) / 2 - front - 1;
        for (int side = 0; side < 2; side++) {
            double u = from.u + front;
            // Another lot begins only while more than 8 metres are left. Lots without a house are
            // counted too, so those after them keep their numbers.
            for (int lot = 0; u < to.u - front - 8; lot++) {
                // Gives each of the first 16 lots on either side of a block its own pair of
                // numbers: lot 2 of column 3 asks with 50, side 1 of row 5 with 11.
                const unsigned number = chance(block.column * 16 + lot, block.row * 2 + side, 32);
                // 11 to 24 metres, the last house cut to what is left of the block.
                const double width = std::min(11.0 + number % 14, to.u - front - u);
                const double set_back = number / 256 % 4,
                             depth = std::min(11.0 + number / 16 % 13, deepest - set_back);
                // Side 0 faces the street at the low v and grows away from it, side 1 faces the
                // one at the high v and grows the other way.
                const double near = side ? to.v - front - set_back : from.v + front + set_back;
                const double deep = side ? near - depth : near + depth;
                // One lot in twelve or so stays empty. The water is tested 45 metres past the
                // house, which keeps the shore free.
                if (number / 1024 % 12 && width > 7 && !at_sea({u + width + 45, near}))
                    canvas_.polygon({pixel(Grid{u, near}), pixel(Grid{u + width, near}),
                                     pixel(Grid{u + width, deep}), pixel(Grid{u, deep})});
                // Moves on whether or not a house was built, with a gap of 1.5 to 3.5 metres.
                u += width + 1.5 + number / 4096 % 3;
            }
        }
    }

    // All streets of one kind, gathered before any is painted. The look is a reference to one of
    // the constants above.
    struct StreetLayer {
        Street kind;
        const StreetLook& look;
        // Each entry is one unbroken run of streets, with at least two points.
        std::vector<std::vector<Pixel>> lines = {};
    };
    using StreetLayers = std::array<StreetLayer, 3>;

    // Adds the streets that lie one behind the other from a corner on, each kind to its layer.
    void collect_streets(StreetLayers& layers, Corner from, int count, Way way) const {
        // Starting from none makes the first street open a line of its own.
        Street running = Street::none;
        for (int n = 0; n < count; n++, from = next(from, way)) {
            const Street kind = street(from, way);
            // Streets of one kind in a row become a single line, so that the stroke bends at the
            // corners instead of starting anew. The row small, small, none, main gives a small
            // line of three points and a main line of two.
            const bool begins = kind != running;
            running = kind;
            if (kind == Street::none) continue;
            // The kind's number less one is the index, so the layers must stand in the order of
            // the enum: small, main, highway.
            auto& lines = layers[static_cast<size_t>(kind) - 1].lines;
            if (begins) lines.push_back({pixel(from)});
            // Where no line begins, the kind is that of the street before, so the last line of
            // this layer is the one under way.
            lines.back().push_back(pixel(next(from, way)));
        }
    }

    // Gathers all streets in view and then paints them in two rounds, all edges before all fills.
    // A fill so covers the edges of the streets it meets, and crossings look open. Within a round
    // the highways come last and lie on top.
    void draw_streets() {
        StreetLayers layers{StreetLayer{Street::small, small_look}, StreetLayer{Street::main, main_look},
                            StreetLayer{Street::highway, highway_look}};
        // Spares a whole line when its kind has no width at this level. From the size of the steps
        // alone it tells what a line can be; the kind of each piece is settled by street().
        const auto shown = [&](int line, int square, int highway) {
            if (line % highway == 0) return highway_look.width(window_.level) > 0;
            if (line % square == 0) return main_look.width(window_.level) > 0;
            return small_look.width(window_.level) > 0;
        };
        for (int column = first_.column; column <= last_.column; column++)
            if (shown(column, columns_per_square, columns_per_highway))
                collect_streets(layers, {column, first_.row}, last_.row - first_.row, Way::along_column);
        for (int row = first_.row; row <= last_.row; row++)
            if (shown(row, rows_per_square, rows_per_highway))
                collect_streets(layers, {first_.column, row}, last_.column - first_.column, Way::along_row);

        for (const StreetLayer& layer : layers) {
            const double width = layer.look.width(window_.level);
            if (width < 2) continue;
            for (const auto& line : layer.lines) canvas_.polyline(line);
            // The edge shows 1 pixel on each side of wide streets and 0.65 on the others.
            canvas_.stroke(layer.look.edge, width + (width > 8 ? 2 : 1.3));
        }
        for (const StreetLayer& layer : layers) {
            const double width = layer.look.width(window_.level);
            // A line let through as a highway can have pieces of a lesser kind that this level
            // doesn't show.
            if (width <= 0) continue;
            for (const auto& line : layer.lines) canvas_.polyline(line);
            // Thin lines have no edge and must stand out by themselves.
            const bool pale = width < 2 && layer.kind == Street::highway;
            // Applies to highways at levels 10 and 11, where they are 1.3 and 1.9 pixels wide.
            canvas_.stroke(pale ? layer.look.edge.mix(layer.look.fill, 0.4) : layer.look.fill, width);
        }
    }

    // ---- Labels

    void add(Label label) {
        // The width is needed by overlaps() and by draw_label(), so every label has to come in
        // through here.
        label.width = Canvas::text_width(label.text, label.size, label.weight);
        labels_.push_back(std::move(label));
    }

    // Gathers the labels of a range wider than the window, drops those that must give way and
    // draws the rest. Labels outside have to be known, because one of them may push out a label
    // that reaches into the window, and the neighbouring window must come to the same choice.
    void draw_labels() {
        // A label may reach this far into the window, and so may one that takes its place.
        Corner first, last;
        find_range(2 * 150, first, last);
        // The methods that add labels walk first_ and last_, so the wide range takes their place
        // for a while and is put back at the end.
        std::swap(first, first_);
        std::swap(last, last_);
        if (window_.level >= 8) add_towns();
        if (window_.level >= 13) add_grounds();
        if (window_.level >= 14) add_streets();
        for (const Label& label : labels_) {
            // A label gives way to a higher one even if that one is itself hidden by a third. So
            // the choice needs only the direct neighbours, and no chain of labels can carry it in
            // from far away. Each label is compared with the others, so the time grows with the
            // square of their number.
            const bool free = std::none_of(labels_.begin(), labels_.end(), [&](const Label& other) {
                return &other != &label && other.above(label) && other.overlaps(label);
            });
            if (free) draw_label(label);
        }
        std::swap(first, first_);
        std::swap(last, last_);
    }

    void draw_label(const Label& label) {
        // Half the width and two sizes more covers the text, its halo and the dot at every angle.
        const double reach = label.width / 2 + label.size * 2;
        if (label.at.x + reach < 0 || label.at.y + reach < 0 || label.at.x - reach > window_.width ||
            label.at.y - reach > window_.height)
            return;
        canvas_.save();
        // Moves the origin to the label's place and turns the canvas there, so the text can be set
        // as if it were level. The base line lies 0.36 of the size lower, which puts the middle of
        // the letters on the place.
        canvas_.translate(label.at.x, label.at.y);
        canvas_.rotate(label.angle);
        if (label.dot) {
            canvas_.circle(0, -label.size, 4.6).fill(white);
            canvas_.circle(0, -label.size, 3.4).fill(label.color);
        }
        canvas_.text(-label.width / 2, label.size * 0.36, label.text, label.size, label.weight, label.color,
                     Align::left, white.faded(0.85), label.size > 12 ? 2 : 1.6);
        canvas_.restore();
    }

    // Towns with a radius over 2000 are named from level 8, smaller ones from 10, and none past
    // 14, where districts and streets take over. The size grows by one from level 12 to 14. Ranks
    // begin at 100, over all other labels, and grow with the town: a radius of 2500 gives 125.
    void add_towns() {
        if (window_.level > 14) return;
        for (const Town& town : towns_between(first_, last_)) {
            const bool large = town.radius > 2000;
            if (!large && window_.level < 10) continue;
            const double size = (large ? 15 : 11.5) + std::clamp(window_.level - 11, 0, 3) * 1.0;
            add({town.name, pixel(town.center), 0, size, large ? Weight::bold : Weight::normal,
                 Color(large ? 0x2F3747 : 0x4A5364), 100 + static_cast<int>(town.radius / 100),
                 chance(town.center.column, town.center.row, 41)});
        }
    }

    // Names what lies on the squares, with more at each closer level. A district's name goes to
    // the squares whose number comes out again from floor_div(a, 3) * 3 + 1, such as -2, 1 and 4.
    // Its tie comes from the square, as for the others.
    void add_grounds() {
        each_square([&](int a, int b) {
            const Corner from{a * columns_per_square, b * rows_per_square};
            const Pixel middle = pixel(Grid{world::grid(from).u + 275, world::grid(from).v + 280});
            const Land kind = land(a, b);
            const unsigned tie = chance(a, b, 42);
            if (kind == Land::airport && a == -10 && b == 2)
                add({"Aeropuerto", pixel(Corner{from.column + 2, from.row + 3}), 0, 12, Weight::bold,
                     Color(0x5E6B94), 90, tie});
            // Squares with water near their middle get no names. The airport's label stands before
            // this test and is not bound by it.
            if (at_sea({world::grid(from).u + 400, world::grid(from).v + 280})) return;
            if (kind == Land::park && window_.level >= 14)
                add({park_name(a, b), middle, 0, 11.5, Weight::normal, Color(0x4B8A4A), 60, tie});
            if (kind != Land::town) return;
            if (window_.level >= 17) add_sights(a, b);
            // One name for a district of three squares by three, at its middle.
            if (floor_div(a, 3) * 3 + 1 == a && floor_div(b, 3) * 3 + 1 == b && window_.level >= 14 &&
                window_.level <= 17)
                add({district_name(a, b), middle, 0, window_.level == 14 ? 11.5 : 13.5, Weight::bold,
                     Color(0x7B8496), 70, tie});
            if (window_.level >= 16) add_park_name(a, b, tie);
        });
        // The same corner as in draw_pier(); the two must change together. The name stands 330
        // metres out, past the pier's head at 260. It is added for every window, and draw_label()
        // drops it where it is out of view.
        const double v = world::grid(Corner{0, -14}).v;
        if (window_.level >= 14)
            add({"Muelle", pixel(Grid{coast(v) + 330, v}), 0, 11.5, Weight::normal, Color(0x3E7FA6), 65, 1});
    }

    // Shops and public places, each on a house at the front of its block.
    void add_sights(int a, int b) {
        struct Sight {
            const char* name;
            unsigned color;
        };
        static constexpr std::array sights{
            Sight{"Café Caracola", 0xC9772B}, Sight{"Farmacia", 0x2E9E6B},
            Sight{"Panadería", 0xC9772B},     Sight{"Escuela", 0x7A6FB0},
            Sight{"Mercado", 0x3C7DD9},       Sight{"Museo del Mar", 0x7A6FB0},
            Sight{"Banco", 0x5D6B85},         Sight{"Cine Faro", 0x7A6FB0},
            Sight{"Clínica", 0xD2524A},       Sight{"Taquería El Sol", 0xC9772B},
            Sight{"Librería", 0x3C7DD9},      Sight{"Hotel Brisa", 0xB0568F},
            Sight{"Heladería", 0xC9772B},     Sight{"Gimnasio", 0x3C7DD9},
            Sight{"Biblioteca", 0x7A6FB0},
        };
        // Tries five places in a square. Those in a park or near the water are dropped and not
        // replaced, so there can be fewer.
        for (int n = 0; n < 5; n++) {
            // With steps of 8 for each square the five numbers of one square don't meet those of
            // the next.
            const unsigned number = chance(a * 8 + n, b, 46);
            const Corner block{a * columns_per_square + static_cast<int>(number % columns_per_square),
                               b * rows_per_square + static_cast<int>(number / 8 % rows_per_square)};
            const Grid from = world::grid(block);
            if (in_park(block) || at_sea({from.u + 160, from.v})) continue;
            // Steps of 4 through 15 names give five different ones: from 3 on they are 3, 7, 11, 0
            // and 4. With 16 names the fifth would be the first again, so mind this when the list
            // changes.
            const Sight& sight = sights[(chance(a, b, 47) + n * 4) % sights.size()];
            // Set 26 metres in from the street, among the houses of the front row. The rank of 20
            // puts sights over small streets and under large ones. The 0 is the width, which add()
            // fills in.
            add({sight.name, pixel(Grid{from.u + 25 + number / 1024 % 60, from.v + 26}), 0, 10.5,
                 Weight::normal, Color(sight.color).mix(Color(0x2F3747), 0.25), 20, number, 0, true});
        }
    }

    // Finds the first park block of the square, column by column, and names the park after it. It
    // returns after that block in any case, so a square gets one name at most.
    void add_park_name(int a, int b, unsigned tie) {
        for (int column = a * columns_per_square; column < (a + 1) * columns_per_square; column++)
            for (int row = b * rows_per_square; row < (b + 1) * rows_per_square; row++) {
                if (!in_park({column, row})) continue;
                if (at_sea(world::grid(Corner{column + 2, row}))) return;
                // Counts the blocks to both sides from the first one, no further than the size of
                // a square. The name goes halfway between the opposite corners of that area.
                int columns = 1, rows = 1;
                while (in_park({column + columns, row}) && columns < columns_per_square) columns++;
                while (in_park({column, row + rows}) && rows < rows_per_square) rows++;
                const Pixel from = pixel(Corner{column, row}),
                            to = pixel(Corner{column + columns, row + rows});
                add({park_name(a, b),
                     {(from.x + to.x) / 2, (from.y + to.y) / 2},
                     0,
                     11,
                     Weight::normal,
                     Color(0x4B8A4A),
                     55,
                     tie});
                return;
            }
    }

    // A street carries its name at even distances, turned so that it reads from the left.
    void add_streets() {
        const int level = window_.level;
        // The distance between names in squares. For large streets it is halved, but at least one:
        // at levels 14 and 15 they are named every 2 squares, from 16 on in every square.
        const int every = level >= 17 ? 1 : level == 16 ? 2 : 4;
        for (int column = first_.column; column <= last_.column; column++)
            for (int row = first_.row; row <= last_.row; row++)
                for (Way way : {Way::along_column, Way::along_row}) {
                    const bool is_column = way == Way::along_column;
                    const int line = is_column ? column : row, along = is_column ? row : column;
                    const int square = is_column ? rows_per_square : columns_per_square;
                    const bool large = line % (is_column ? columns_per_square : rows_per_square) == 0;
                    // Small streets are named from level 16 on.
                    if (!large && level < 16) continue;
                    // Streets side by side carry their names at different places.
                    const int shift = large ? square / 2 : static_cast<int>(chance(line, 0, 43) % square);
                    // Only a remainder of zero counts, so this holds for negative rows and columns
                    // as well.
                    if ((along - shift) % (square * (large ? std::max(1, every / 2) : every)) != 0) continue;
                    add_street({column, row}, way);
                }
    }

    // Puts the name on the middle of one street piece, turned along it.
    void add_street(Corner from, Way way) {
        const Street kind = street(from, way);
        if (kind == Street::none) return;
        const Pixel a = pixel(from), b = pixel(next(from, way));
        double angle = std::atan2(b.y - a.y, b.x - a.x);
        // Brings the angle to between -90 and 90 degrees, so that no name stands on its head: 3.0
        // becomes about -0.14. A street straight up and one straight down both end at 90.
        if (angle > M_PI / 2) angle -= M_PI;
        if (angle <= -M_PI / 2) angle += M_PI;
        const bool small = kind == Street::small;
        // Grows by half a pixel a level up to a limit, then by 1.5 at once from level 18: small
        // streets go from 9.5 over 10 to 11.5, the others from 9.5 to 12.5.
        const double size =
            std::min(small ? 10.0 : 11.0, 9.5 + (window_.level - 14) * 0.5) + (window_.level >= 18 ? 1.5 : 0);
        add({street_name(from, way),
             {(a.x + b.x) / 2, (a.y + b.y) / 2},
             angle,
             size,
             Weight::normal,
             Color(kind == Street::highway ? 0x7A5E1F
                   : small                 ? 0x7C8594
                                           : 0x5F6776),
             small ? 10 : 30 + static_cast<int>(kind),
             chance(from.column, from.row, way == Way::along_row ? 44 : 45)});
    }

    Canvas& canvas_;
    const MapWindow& window_;
    // Pixels for one metre of the flat map, for widths that must grow with the map.
    double pixels_per_meter_ = 1;
    // The corners that the drawing steps walk; wider while draw_labels() runs.
    Corner first_, last_;
    // All candidates, also those that end up hidden or out of view.
    std::vector<Label> labels_;
};

// The side of the whole map in pixels. It doubles with each level: 256 at level 0, 2048 at level
// 3.
double level_size(int level) { return tile_size * std::exp2(level); }
// Where the flat map's middle lies on the whole map, from 0 to 1, and how long that map is in flat metres.
const double flat_length = earth_length * std::cos(center_lat * M_PI / 180);
// Longitude runs evenly over the map: -180 gives 0, the zero meridian 0.5.
const double middle_x = (center_lon + 180) / 360;
// The height on a Mercator map, with 0 at the north end and 0.5 at the equator.
const double middle_y = 0.5 - std::asinh(std::tan(center_lat * M_PI / 180)) / (2 * M_PI);

}  // namespace

// Tiles are counted from the top left of the whole map: x 3 and y 5 begin at 768 and 1280.
MapWindow MapWindow::of_tile(int level, int x, int y) {
    return {level, double(x) * tile_size, double(y) * tile_size, tile_size, tile_size};
}

// Measures the centre in a window that begins at the map's corner, where the result is the place
// on the whole map, and moves the window by it. Rounding puts the window on whole pixels, so the
// centre can be off by half a pixel.
MapWindow MapWindow::around(Place center, int level, int width, int height) {
    MapWindow window{level, 0, 0, width, height};
    const Pixel middle = window.pixel(center);
    window.left = std::round(middle.x - width / 2.0);
    window.top = std::round(middle.y - height / 2.0);
    return window;
}

// Turns metres into a share of the whole map, then into pixels of the level, and takes off the
// window's corner. flat() undoes the same steps in reverse, so a change to one needs the same
// change in the other.
Pixel MapWindow::pixel(Flat at) const {
    const double size = level_size(level);
    return {(at.x / flat_length + middle_x) * size - left, (at.y / flat_length + middle_y) * size - top};
}

Flat MapWindow::flat(Pixel at) const {
    const double size = level_size(level);
    return {((at.x + left) / size - middle_x) * flat_length, ((at.y + top) / size - middle_y) * flat_length};
}

void draw_map(Canvas& canvas, const MapWindow& window) { MapPainter(canvas, window).draw(); }

std::string draw_tile(int level, int x, int y, int density) {
    Canvas canvas(tile_size * density, tile_size * density);
    // The drawing goes on in units of a tile of 256, whatever the density, so that text and
    // streets keep their size: density 2 gives 512 pixels each way.
    canvas.scale(density, density);
    draw_map(canvas, MapWindow::of_tile(level, x, y));
    return canvas.small_png();
}

}  // namespace server

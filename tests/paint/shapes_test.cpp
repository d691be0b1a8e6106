/*
 * Draws shapes at small, known coordinates on a page in memory and looks at the pixels. Most tests
 * hand a pen and a drawing function to a helper that draws while it is constructed and is only
 * read afterwards; others keep a canvas and drive its painter themselves, because they change its
 * state between shapes. Some expectations are literal pictures, others a second way to the same
 * pixels: recorded or direct, in parts or whole, turned or straight. Where antialiasing may round
 * differently, the five red bits of a pixel are compared with a tolerance. Some of the arrowhead
 * tests check numbers and paint nothing.
 */
#include <gtest/gtest.h>

#include <array>
#include <functional>
#include <vector>

#include "engine/paint/line_end.h"
#include "engine/paint/tool_selection.h"
#include "tests/paint/canvas.h"

namespace kx {
namespace {

using Draw = std::function<void(RasterPainter&)>;

// Draws inside the constructor because the painter gets the addresses of the pen and the brush, a
// parameter and a local that exist only until the constructor returns. After that, read the page
// through picture(), pixels() or at() and draw nothing more on it. The brush is black whatever the
// pen is, so a blue outline can be told from the fill.
struct Painted : TestCanvas {
    Painted(int32_t width, int32_t height, RasterPen pen, const Draw& draw) : TestCanvas(width, height) {
        RasterBrush brush(kBlack);
        painter.selectPen(&pen);
        painter.selectBrush(&brush);
        draw(painter);
    }
};

// No edge is level or upright, so antialiasing takes part wherever the kite is drawn.
const std::array<VxPoint, 4> kKite = {{{10, 20}, {50, 4}, {60, 30}, {31, 55}}};
// Two Bézier segments that share the point (40, 30): a start and then three points for each
// segment. The calls that go on from the current point leave out the first one.
const std::array<VxPoint, 7> kCurve = {{{5, 50}, {15, 0}, {35, 0}, {40, 30}, {45, 60}, {60, 60}, {62, 10}}};
// Both squares run in the same direction, so the inner one is a hole under the even-odd rule only;
// the winding rule would fill it.
const std::array<VxPoint, 8> kTwoSquares = {
    {{5, 5}, {55, 5}, {55, 55}, {5, 55}, {20, 20}, {40, 20}, {40, 40}, {20, 40}}};
// How many points belong to each square; together they must come to the eight points above.
const std::array<int32_t, 2> kFourEach = {4, 4};

// A line lies on the pixels above or to the left of its coordinate: y = 2 with a pen 1 wide fills
// row 1, and x = 3 with a pen 3 wide fills columns 1 to 3. The far end is left out, so a line from
// x = 1 to 5 fills columns 1 to 4. Filled shapes without height or width become such a line, but
// one without both paints nothing.
TEST(Shapes, ThinLinesCoverWholePixels) {
    struct Case {
        const char* name;
        int32_t penWidth;
        Draw draw;
        const char* picture;
    };
    const Case cases[] = {
        {"level", 1, [](auto& p) { p.drawLine(1, 2, 5, 2); },
         "......\n"
         ".####.\n"
         "......\n"
         "......\n"},
        {"upright, three wide", 3, [](auto& p) { p.drawLine(3, 1, 3, 3); },
         "......\n"
         ".###..\n"
         ".###..\n"
         "......\n"},
        {"along the edge", 1,
         [](auto& p) {
             // At y = 0 the usual shift would put the line on row -1, off the page. It is kept on
             // row 0 instead.
             p.strokePolyline(std::array{VxPoint(0, 0), VxPoint(5, 0)});
         },
         ".####.\n"
         "......\n"
         "......\n"
         "......\n"},
        {"no length", 3, [](auto& p) { p.drawLine(3, 2, 3, 2); },
         "......\n"
         "......\n"
         "......\n"
         "......\n"},
        {"frame", 1, [](auto& p) { p.frameRect(5, 4, 0, 0); },
         "#####.\n"
         "#...#.\n"
         "#...#.\n"
         "#####.\n"},
        {"filled from the edge", 1, [](auto& p) { p.fillRect(0, 0, 2, 2); },
         "##....\n"
         "##....\n"
         "......\n"
         "......\n"},
        {"a rectangle without height", 1, [](auto& p) { p.fillRect(1, 3, 5, 3); },
         "......\n"
         "......\n"
         ".####.\n"
         "......\n"},
        {"a recorded rectangle without height", 1,
         [](auto& p) {
             // With a pen that draws nothing, the pixels in row 2 can only come from the fill.
             RasterPen none(kPenNone, 1, kBlack);
             PenSelection selection(p, none);
             p.beginPath();
             p.fillRect(1, 3, 5, 3);
             p.endPath();
             p.fillPath();
         },
         "......\n"
         "......\n"
         ".####.\n"
         "......\n"},
        {"a polygon of two points", 1,
         [](auto& p) {
             p.fillPolygon(std::array{VxPoint(2, 0), VxPoint(2, 4)});
         },
         ".#....\n"
         ".#....\n"
         ".#....\n"
         ".#....\n"},
        {"a polygon that lies on the edge and comes back", 1,
         [](auto& p) {
             // The points run back and forth along x = 0, from 1 to 4 and back to 0. The column
             // has to cover their whole extent, 0 to 4, and not just the way from the first point
             // to the last.
             p.fillPolygon(std::array{VxPoint(0, 1), VxPoint(0, 4), VxPoint(0, 2), VxPoint(0, 0)});
         },
         "#.....\n"
         "#.....\n"
         "#.....\n"
         "#.....\n"},
        {"the frame of a polygon without height", 1,
         [](auto& p) {
             // The points reach from x = 1 to 4, which gives columns 1 to 3. Neither the repeated
             // first point nor the closing edge from 3 to 4 may add a dot or lengthen the line.
             p.strokePolygon(std::array{VxPoint(4, 3), VxPoint(4, 3), VxPoint(1, 3), VxPoint(3, 3)});
         },
         "......\n"
         "......\n"
         ".###..\n"
         "......\n"},
        {"a rectangle without size", 1, [](auto& p) { p.fillRect(3, 3, 3, 3); },
         "......\n"
         "......\n"
         "......\n"
         "......\n"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(Painted(6, 4, RasterPen(kPenSolid, c.penWidth, kBlack), c.draw).picture(), c.picture);
    }
}

// Each point is given twice and the first once more at the end, so a triangle a, b, c becomes a,
// a, b, b, c, c, a. Edges without length must change neither the fill nor the outline, not even
// for a polygon of two points.
TEST(Shapes, PolygonsMayRepeatTheirPoints) {
    const std::vector<VxPoint> polygons[] = {
        {{10, 10}, {50, 10}, {50, 50}},
        {{10, 10}, {50, 10}, {50, 50}, {10, 50}},
        {{10, 10}, {50, 40}, {10, 50}},
        {{10, 10}, {50, 40}},
    };
    for (const std::vector<VxPoint>& points : polygons) {
        std::vector<VxPoint> repeated;
        for (VxPoint point : points) repeated.insert(repeated.end(), 2, point);
        repeated.push_back(points[0]);
        // Without a pen only the fill is compared. The wide pen adds the joins, where an edge
        // between two equal points has no direction to join by.
        for (const RasterPen& pen : {RasterPen(kPenNone, 1, kBlack), RasterPen(kPenSolid, 5, kBlue)}) {
            EXPECT_EQ(Painted(60, 60, pen, [&](auto& p) { p.drawPolygon(repeated); }).pixels(),
                      Painted(60, 60, pen, [&](auto& p) { p.drawPolygon(points); }).pixels())
                << points.size() << " points, pen of " << pen.width;
        }
    }
}

// The ellipse has its centre in the middle of the page, (32, 32), so half a turn must map the page
// onto itself. Each pixel is compared with the one opposite, which shows a side that is thicker,
// paler or shifted without needing a reference picture.
TEST(Shapes, EllipsesAreRoundAllAround) {
    constexpr int32_t kSize = 64;
    for (LineKind kind : {LineKind::single, LineKind::twice, LineKind::thickThin, LineKind::triple}) {
        for (int32_t width : {1, 3, 5, 9}) {
            for (int32_t angle : {0, 30, 90}) {
                RasterPen pen(kPenSolid, width, kBlack);
                pen.setLineKind(kind);
                const Painted page(kSize, kSize, pen, [&](auto& p) {
                    p.state.rotation = angle;
                    p.frameEllipse(10, 16, 54, 48);
                });
                // An upright line lies on whole pixels, up and left of the ideal one, and turns with them.
                const bool isAligned = kind == LineKind::single && angle != 30;
                // Without alignment, x lies opposite 63 - x. The shift of an aligned line by half
                // a pixel up and left makes that 62 - x. A quarter turn makes the shift point up
                // and right, so the sum across becomes 64 while the one down stays 62.
                const int32_t acrossX = kSize - 1 + (isAligned ? angle == 90 ? 1 : -1 : 0);
                const int32_t acrossY = kSize - 1 - (isAligned ? 1 : 0);
                int differences = 0;
                // The outermost pixels are skipped because the one opposite may be off the page:
                // 62 - 63 is -1, and 64 - 0 is 64.
                for (int32_t y = 1; y < kSize - 1; ++y) {
                    for (int32_t x = 1; x < kSize - 1; ++x) {
                        const int opposite = page.at(acrossX - x, acrossY - y) >> 11;
                        // Red has 32 steps, so antialiasing may differ by a quarter of the range
                        // before a pixel counts.
                        differences += std::abs((page.at(x, y) >> 11) - opposite) > 8;
                    }
                }
                EXPECT_EQ(differences, 0) << "kind " << int(kind) << ", " << width << " wide, at " << angle;
            }
        }
    }
}

// Straight lines at x = 10 and 60 and y = 10 and 50 would fill columns 9 and 59 and rows 9 and 49.
// The curves have to be dark on these same pixels: a line spread evenly over two pixels would
// leave about 15 of 31 in each, which is over the limit of 10.
TEST(Shapes, ThinCurvesAreAsDarkAsStraightEdges) {
    const RasterPen pen(kPenSolid, 1, kBlack);
    const Painted round(70, 60, pen, [](auto& p) { p.frameRoundRect(10, 10, 60, 50, 30, 30); });
    const Painted oval(70, 60, pen, [](auto& p) { p.frameEllipse(10, 10, 60, 50); });
    // Where they touch the sides of their box; the corners of the rectangle begin a little further on.
    for (const VxPoint place : {VxPoint(9, 24), VxPoint(59, 24), VxPoint(24, 9), VxPoint(24, 49)})
        EXPECT_LT(round.at(place.x, place.y) >> 11, 10) << place.x << ", " << place.y;
    for (const VxPoint place : {VxPoint(9, 29), VxPoint(59, 29), VxPoint(34, 9), VxPoint(34, 49)})
        EXPECT_LT(oval.at(place.x, place.y) >> 11, 10) << place.x << ", " << place.y;
}

// As in metafiles, whose corners may be larger than the box.
TEST(Shapes, CornersFillTheirBoxAtMost) {
    for (int32_t width : {1, 6}) {
        const RasterPen pen(kPenSolid, width, kBlue);
        // The box is 50 wide and 40 high. Each direction is limited by itself, so 900 becomes 50
        // and 41 becomes 40.
        EXPECT_EQ(Painted(70, 60, pen, [](auto& p) { p.drawRoundRect(10, 10, 60, 50, 900, 41); }).pixels(),
                  Painted(70, 60, pen, [](auto& p) { p.drawRoundRect(10, 10, 60, 50, 50, 40); }).pixels());
    }
}

// A pen 2 wide has dashes of 8 with gaps of 4, a period of 12. Both -12,000,000 and -12 are
// multiples of 12, so the two lines must show the same phase on the page, and the distant start
// must not cost precision or time.
TEST(Shapes, DashesAndParallelLines) {
    RasterPen dashed(kPenDash, 2, kBlack);
    // However far away a line begins.
    EXPECT_EQ(Painted(26, 3, dashed, [](auto& p) { p.drawLine(-12'000'000, 1, 26, 1); }).picture(),
              Painted(26, 3, dashed, [](auto& p) { p.drawLine(-12, 1, 26, 1); }).picture());
    EXPECT_EQ(Painted(26, 3, dashed, [](auto& p) { p.drawLine(0, 1, 26, 1); }).picture(),
              "########....########....##\n########....########....##\n..........................\n");
    // A square end lengthens the line by half the pen width, here 1, and the pattern starts there.
    // The first dash therefore runs from -1 to 7, and 7 of its 8 pixels are on the page.
    dashed.cap = LineCap::square;
    EXPECT_EQ(Painted(26, 3, dashed, [](auto& p) { p.drawLine(0, 1, 26, 1); }).picture(),
              "#######....########....###\n#######....########....###\n..........................\n");

    // Of a double line, each has thinner ends.
    RasterPen both(2, 6, kBlack);
    // The pen of 6 is split into two lines of 2 with a gap of 2. Square ends add half of a single
    // line, 1, and not half of the pen, 3: the first dash of 6 begins at -1 and shows 5 pixels.
    both.setLineKind(LineKind::twice);
    both.cap = LineCap::square;
    EXPECT_EQ(Painted(28, 8, both, [](auto& p) { p.drawLine(0, 4, 28, 4); }).picture(),
              "............................\n"
              "#####......######......#####\n"
              "#####......######......#####\n"
              "............................\n"
              "............................\n"
              "#####......######......#####\n"
              "#####......######......#####\n"
              "............................\n");

    // A pen 1 wide has no room for two lines, so it is drawn as if it were 3 wide: line, gap,
    // line. The side at x = 3 then fills columns 1 and 3, and the side at x = 8 fills columns 6
    // and 8.
    RasterPen twice(kPenSolid, 1, kBlack);
    twice.setLineKind(LineKind::twice);
    Draw frame = [](RasterPainter& p) { p.frameRect(3, 3, 8, 7); };
    EXPECT_EQ(Painted(10, 9, twice, frame).picture(),
              "..........\n"
              ".########.\n"
              ".#......#.\n"
              ".#.####.#.\n"
              ".#.#..#.#.\n"
              ".#.####.#.\n"
              ".#......#.\n"
              ".########.\n"
              "..........\n");

    // Passes through the same corners as the frame. Without closeFigure there would be no left
    // side, and two ends instead of a join at (3, 3).
    Draw outline = [](RasterPainter& p) {
        p.beginPath();
        p.moveTo(3, 3);
        for (const auto& [x, y] : {std::pair(8, 3), {8, 7}, {3, 7}}) p.lineTo(x, y);
        p.closeFigure();
        p.endPath();
        p.strokePath();
    };
    EXPECT_EQ(Painted(10, 9, twice, outline).picture(), Painted(10, 9, twice, frame).picture());

    // The order of the two lines matters: the thin one, of one pixel, has to lie outside and the
    // thick one, of two pixels, inside.
    RasterPen unequal(kPenSolid, 1, kBlack);
    unequal.setLineKind(LineKind::thinThick);
    EXPECT_EQ(Painted(15, 13, unequal, [](auto& p) { p.frameRect(4, 4, 11, 10); }).picture(),
              "...............\n"
              ".############..\n"
              ".#..........#..\n"
              ".#..........#..\n"
              ".#..#######.#..\n"
              ".#..#######.#..\n"
              ".#..##...##.#..\n"
              ".#..##...##.#..\n"
              ".#..#######.#..\n"
              ".#..#######.#..\n"
              ".#..........#..\n"
              ".############..\n"
              "...............\n");

    // An override that the viewer sets while it must be quick.
    Draw plainFrame = [&](RasterPainter& p) {
        // Wins over the kind of line in the pen, so the double pen must draw just what a default
        // pen draws.
        p.state.solidOnly = true;
        frame(p);
    };
    EXPECT_EQ(Painted(10, 9, twice, plainFrame).picture(), Painted(10, 9, RasterPen(), frame).picture());
}

// What is recorded and then stroked or filled looks as if it had been drawn at once.
TEST(Shapes, RecordedPathsLookLikeShapes) {
    struct Case {
        const char* name;
        Draw draw;
        // Tells which call has to succeed once the path has ended: fillPath if true, otherwise
        // strokePath.
        bool fills;
    };
    const Case cases[] = {
        {"line", [](auto& p) { p.moveTo(5, 5), p.lineTo(60, 40.5); }, false},
        {"polyline", [](auto& p) { p.strokePolyline(kKite); }, false},
        {"polyline from a point", [](auto& p) { p.moveTo(3, 3), p.polylineTo(kKite); }, false},
        {"polygon", [](auto& p) { p.strokePolygon(kKite); }, false},
        {"polygons", [](auto& p) { p.framePolyPolygon(kTwoSquares, kFourEach); }, false},
        {"curves", [](auto& p) { p.polyBezier(kCurve); }, false},
        {"curves from a point",
         [](auto& p) { p.moveTo(5, 50), p.polyBezierTo(std::span(kCurve).subspan(1)); }, false},
        {"rectangle", [](auto& p) { p.frameRect(50, 5, 10, 40); }, false},
        {"rounded rectangle", [](auto& p) { p.frameRoundRect(10, 5, 50, 40, 15, 21); }, false},
        {"ellipse", [](auto& p) { p.frameEllipse(10, 5, 51, 40); }, false},
        {"arc", [](auto& p) { p.arc(10, 5, 51, 40, 30, 200); }, false},
        {"arc from a point", [](auto& p) { p.moveTo(3, 60), p.arcTo(10, 5, 51, 40, 30, 200); }, false},
        {"pie", [](auto& p) { p.framePie(10, 5, 51, 40, 30, 200); }, false},
        {"filled polygon", [](auto& p) { p.fillPolygon(kKite); }, true},
        {"filled curves", [](auto& p) { p.fillPolyBezier(kCurve); }, true},
        {"filled rectangle", [](auto& p) { p.fillRect(50, 5, 10, 40); }, true},
        {"filled rounded rectangle", [](auto& p) { p.fillRoundRect(10, 5, 50, 40, 15, 21); }, true},
        {"filled ellipse", [](auto& p) { p.fillEllipse(10, 5, 51, 40); }, true},
        {"filled chord", [](auto& p) { p.fillChord(10, 5, 51, 40, 30, 200); }, true},
        {"filled pie", [](auto& p) { p.fillPie(10, 5, 51, 40, 30, 200); }, true},
    };
    RasterPen thin(kPenSolid, 1, kBlack), wide(kPenSolid, 6, kBlack), dashed(kPenDashDot, 2, kBlack);
    // Round caps and a different arrowhead at each end make it visible if a recording loses its
    // ends or runs the wrong way round.
    wide.cap = LineCap::round;
    wide.end = {ArrowheadType::stealth, 5};
    wide.start = {ArrowheadType::oval, 9};
    for (const Case& c : cases) {
        for (const RasterPen& pen : {thin, wide, dashed}) {
            SCOPED_TRACE(testing::Message() << c.name << ", pen of " << pen.width);
            Draw recorded = [&](RasterPainter& p) {
                p.beginPath();
                c.draw(p);
                // Both calls have to refuse, and they must not use up what is recorded so far,
                // since the same path is painted after endPath.
                EXPECT_FALSE(p.strokePath() || p.fillPath());  // while it is open
                p.endPath();
                EXPECT_TRUE(c.fills ? p.fillPath() : p.strokePath());
            };
            std::vector<uint16_t> direct = Painted(70, 65, pen, c.draw).pixels();
            // White is 0xFFFF. Without this check, a shape that paints nothing either way would
            // pass the comparison below.
            EXPECT_NE(direct, std::vector<uint16_t>(70 * 65, 0xFFFF));
            EXPECT_EQ(Painted(70, 65, pen, recorded).pixels(), direct);
        }
    }
}

TEST(Shapes, PathsHoldSeveralFigures) {
    RasterPen pen(kPenSolid, 4, kBlack);
    // The closing edge runs from (50, 50) to (10, 10) and so passes (30, 30). The last line starts
    // at (10, 10) and passes (10, 40); had closeFigure left the current point at (50, 50), that
    // pixel would stay empty.
    Draw corner = [](RasterPainter& p) {
        p.beginPath();
        p.moveTo(10, 10);
        p.lineTo(50, 10);
        p.polylineTo(std::array{VxPoint(50, 50)});
        p.closeFigure();
        p.lineTo(10, 60);  // from where the figure began
        p.endPath();
        p.strokePath();
    };
    std::string picture = Painted(64, 64, pen, corner).picture();
    // Each row of the picture is 64 characters and a line break, hence 65.
    auto at = [&](int x, int y) { return picture[size_t(y) * 65 + size_t(x)]; };
    EXPECT_EQ(at(51, 9), '+');  // the corner is round, not cut
    EXPECT_EQ(at(30, 30), '#');
    EXPECT_EQ(at(10, 40), '#');

    // Thin lines have plain corners. A line that is left can't be closed any more.
    EXPECT_EQ(Painted(7, 6, RasterPen(),
                      [](RasterPainter& p) {
                          p.beginPath();
                          p.moveTo(1, 1);
                          p.lineTo(5, 1);
                          p.lineTo(5, 5);
                          p.lineTo(1, 5);
                          p.moveTo(3, 3);
                          // Finds only the single point (3, 3) to close, which paints nothing.
                          p.closeFigure();
                          p.endPath();
                          p.strokePath();
                      })
                  .picture(),
              ".####..\n....#..\n....#..\n....#..\n.####..\n.......\n");

    // One fill: where the two overlap the even-odd rule leaves a hole.
    TestCanvas canvas(30, 30);
    RasterBrush brush(kBlack);
    canvas.painter.selectBrush(&brush);
    canvas.painter.beginPath();
    canvas.painter.fillRect(2, 2, 20, 20);
    canvas.painter.fillRect(10, 10, 28, 28);
    canvas.painter.endPath();
    EXPECT_TRUE(canvas.painter.fillPath());
    EXPECT_EQ(canvas.at(5, 5), 0);
    // (15, 15) is inside both squares, an even number, while (5, 5) and (25, 25) are inside one
    // each.
    EXPECT_EQ(canvas.at(15, 15), 0xFFFF);
    EXPECT_EQ(canvas.at(25, 25), 0);
}

// Pixel (x, y) has to turn up at (63 - y, x) after the quarter turn and at (63 - x, y) after the
// flip. For example, (10, 5) goes to (58, 10) and to (53, 5). This holds only if the shift onto
// whole pixels turns along with the shape.
TEST(Shapes, AQuarterTurnMovesEveryPixel) {
    constexpr int32_t kSize = 64;
    const Draw shapes[] = {
        [](auto& p) { p.fillRect(10, 5, 30, 20); },
        [](auto& p) { p.drawRect(10, 5, 30, 20); },
        [](auto& p) { p.fillPolygon(kKite); },
        [](auto& p) { p.strokePolyline(kKite); },
        [](auto& p) { p.fillEllipse(4, 10, 60, 30); },
        [](auto& p) { p.frameRoundRect(10, 5, 50, 40, 15, 20); },
        [](auto& p) { p.polyBezier(kCurve); },
    };
    for (size_t i = 0; i < std::size(shapes); ++i) {
        SCOPED_TRACE(i);
        TestCanvas straight(kSize, kSize), turned(kSize, kSize), flipped(kSize, kSize);
        RasterBrush brush(kBlue);
        RasterPen pen(kPenSolid, 4, kBlack);
        for (TestCanvas* canvas : {&straight, &turned, &flipped}) {
            canvas->painter.selectBrush(&brush);
            canvas->painter.selectPen(&pen);
            // The comparison below takes the middle of the page as the centre of both the turn and
            // the flip, also for shapes that lie away from it, so each canvas gets the whole page
            // as bounds.
            canvas->painter.setFillBounds(0, 0, kSize, kSize);
        }
        turned.painter.state.rotation = 90;
        flipped.painter.state.flip = FlipMode::horizontal;
        for (TestCanvas* canvas : {&straight, &turned, &flipped}) shapes[i](canvas->painter);

        int differences = 0;
        for (int32_t y = 0; y < kSize; ++y) {
            for (int32_t x = 0; x < kSize; ++x) {
                // Slanted edges may be rounded otherwise along the other axis.
                auto differ = [](uint16_t a, uint16_t b) { return std::abs((a >> 11) - (b >> 11)) > 1; };
                differences += differ(straight.at(x, y), turned.at(kSize - 1 - y, x));
                differences += differ(straight.at(x, y), flipped.at(kSize - 1 - x, y));
            }
        }
        EXPECT_EQ(differences, 0);
    }
}

// Only what is near the clip rectangle is outlined, which must not show.
TEST(Shapes, LongLinesLookTheSameInEveryPartOfThePage) {
    constexpr int32_t kSize = 96, kPart = 16;
    std::vector<VxPoint> scribble;
    // Jumps about without a random generator, so each run draws the same line. The coordinates go
    // from -17 to 113 across and from -15 to 111 down, beyond the page on all sides; the first
    // points are (-17, -15) and (42, 17). The largest product, 149 * 149 * 7919, still fits into
    // 32 bits.
    for (int32_t i = 0; i < 150; ++i)
        scribble.push_back({48 + i * i * 7919 % 131 - 65, 48 + (i * 31 + i * i) % 127 - 63});
    for (LineJoin join : {LineJoin::round, LineJoin::miter, LineJoin::bevel}) {
        for (int32_t width : {1, 2, 7, 20}) {
            for (int32_t angle : {0, 25}) {
                RasterPen pen(kPenSolid, width, kBlack);
                pen.join = join;
                const auto draw = [&](RasterPainter& p) {
                    p.state.rotation = angle;
                    p.strokePolyline(scribble);
                };
                const auto drawParts = [&](RasterPainter& p) {
                    for (int32_t y = 0; y < kSize; y += kPart) {
                        for (int32_t x = 0; x < kSize; x += kPart) {
                            p.setClipRect({x, y, x + kPart, y + kPart});
                            draw(p);
                        }
                    }
                };
                const Painted parts(kSize, kSize, pen, drawParts), whole(kSize, kSize, pen, draw);
                int differences = 0;
                for (int32_t y = 0; y < kSize; ++y) {
                    // Edges that the clip rectangle cuts may be rounded otherwise.
                    for (int32_t x = 0; x < kSize; ++x)
                        differences += std::abs((parts.at(x, y) >> 11) - (whole.at(x, y) >> 11)) > 1;
                }
                EXPECT_EQ(differences, 0) << width << " wide at " << angle;
            }
        }
    }
}

TEST(Shapes, InvertingTwiceRestores) {
    TestCanvas canvas(64, 64, 0x336699);
    std::string before = canvas.picture();
    RasterBrush brush(kRed);
    canvas.painter.selectBrush(&brush);
    canvas.painter.setDrawMode(DrawMode::exclusiveOr);
    // Every call here also has to be repeatable to the pixel: exclusive-or restores the page only
    // if the second round changes the same pixels by the same value.
    auto draw = [&] {
        canvas.painter.fillPolygon(kKite);
        canvas.painter.fillPolyPolygon(kTwoSquares, kFourEach);
        canvas.painter.drawRect(3, 3, 30, 40);
        canvas.painter.fillRectRGB(20, 30, 10, 5, 1, 200, 3);
    };
    // The page still has a single colour, so this pixel stands for all of them.
    uint16_t pixel = canvas.at(30, 30);
    // A neighbour may have the same edge.
    canvas.painter.fillPolygon(std::array{VxPoint(10, 30), VxPoint(50, 30), VxPoint(30, 30)});
    // Otherwise a polygon without height becomes a line, but here it must paint nothing: two
    // neighbours that both painted a shared edge would cancel each other. A line at y = 30 would
    // lie on row 29, so that row is checked too.
    EXPECT_EQ(canvas.at(30, 30), pixel);
    EXPECT_EQ(canvas.at(30, 29), pixel);
    draw();
    // Makes sure that the first round painted at all. (30, 30) lies in the kite and in the hole
    // between the two squares, so it is inverted once.
    EXPECT_NE(canvas.at(30, 30), pixel);
    draw();
    for (int32_t y = 0; y < 64; ++y) {
        for (int32_t x = 0; x < 64; ++x) ASSERT_EQ(canvas.at(x, y), pixel) << x << ", " << y;
    }
}

// Sizes run from 1 to 9. With 0, with 10 and with the type none, the result is an empty LineEnd
// that takes nothing from the line.
TEST(Shapes, ArrowheadSizes) {
    struct Case {
        int32_t width;
        Arrowhead arrowhead;
        LineEnd size;
    };
    const Case cases[] = {
        {1, {ArrowheadType::triangle, 5}, {9, 4.5, 9, 8}},
        {1, {ArrowheadType::triangle, 9}, {14, 7, 14, 13}},
        {1, {ArrowheadType::open, 1}, {4.8, 2.4, 2.4, 2.4}},
        {6, {ArrowheadType::stealth, 3}, {28, 6, 18, 17}},
        {3, {ArrowheadType::diamond, 4}, {3, 4.5, 3, 0}},
        {3, {ArrowheadType::none, 3}, {}},
        {3, {ArrowheadType::triangle, 0}, {}},
        {3, {ArrowheadType::triangle, 10}, {}},
    };
    for (const Case& c : cases) {
        LineEnd size = LineEnd::metrics(RasterPen(kPenSolid, c.width, kBlack), c.arrowhead);
        EXPECT_DOUBLE_EQ(size.length, c.size.length);
        EXPECT_DOUBLE_EQ(size.halfWidth, c.size.halfWidth);
        EXPECT_DOUBLE_EQ(size.notch, c.size.notch);
        EXPECT_DOUBLE_EQ(size.cut, c.size.cut);
    }
}

// The length follows the zoom and the resolution, not the pen width, which is rounded to whole
// pixels. The last view shows the difference: 25 percent at 192 dpi is a scale of one half, so the
// length is 4.5 although the pen is still 1 wide.
TEST(Shapes, ArrowheadsOfThinLinesGrowWithThePage) {
    struct View {
        int32_t zoom, dpi, width;
    };
    for (const View& view : {View{100, 96, 1}, View{300, 96, 3}, View{100, 576, 6}, View{25, 192, 1}}) {
        RasterPen pen(kPenSolid, view.width, kBlack);
        pen.setZoomPercent(view.zoom, view.dpi);
        EXPECT_DOUBLE_EQ(LineEnd::metrics(pen, {ArrowheadType::triangle, 5}).length,
                         9.0 * view.zoom / 100 * view.dpi / 96);
    }
}

// The line is 20 long with its corner at 10. Cutting 4 and 13 leaves the piece from 4 to 7, and
// the corner goes with the part that is cut off.
TEST(Shapes, LinesEndWhereTheirArrowheadsBegin) {
    const std::array<PointD, 3> line = {PointD(0, 0), PointD(10, 0), PointD(10, 10)};
    LineEnd start, end;
    start.cut = 4;
    end.cut = 13;
    CutLine cut = CutLineEnds(line, start, end);
    ASSERT_EQ(cut.points.size(), 2u);
    EXPECT_DOUBLE_EQ(cut.points[0].x, 4);
    EXPECT_DOUBLE_EQ(cut.points[1].x, 7);
    // Now 4 + 17 is more than 20, so no line is left. The place behind the end arrowhead is still
    // needed and is measured on its own: 20 - 17 = 3 from the start, even before the start's own
    // cut.
    end.cut = 17;
    cut = CutLineEnds(line, start, end);
    EXPECT_TRUE(cut.points.empty());
    EXPECT_DOUBLE_EQ(cut.behindEnd.x, 3);
}

// The box of an arc rarely ends on whole pixels.
TEST(Shapes, MirroredArcsStayInPlace) {
    // The chord is symmetrical about x = 25, which is also the middle of the page, so its mirror
    // image has to match the original within one step of red.
    TestCanvas plain(50, 30), mirrored(50, 30);
    RasterBrush brush(kBlack);
    mirrored.painter.state.flip = FlipMode::horizontal;
    for (TestCanvas* canvas : {&plain, &mirrored}) {
        canvas->painter.selectBrush(&brush);
        canvas->painter.fillChord(10, 5, 40, 35, 45, 135);
    }
    for (int32_t x = 0; x < 50; ++x) EXPECT_NEAR(mirrored.at(x, 8) >> 11, plain.at(x, 8) >> 11, 1) << x;
}

// From 340 to 0 degrees on a radius of 22 is an arc less than 8 long, too short to leave any line
// between two arrowheads of a pen 6 wide. The heads themselves must close the gap.
TEST(Shapes, ShortArcsJoinTheirArrowheads) {
    RasterPen pen(kPenSolid, 6, kBlack);
    pen.start = pen.end = {ArrowheadType::triangle, 1};
    const Draw arc = [](RasterPainter& p) { p.arc(10, 10, 54, 54, 340, 0); };
    const Draw recorded = [&](RasterPainter& p) {
        p.beginPath();
        arc(p);
        p.endPath();
        p.strokePath();
    };
    for (const Draw& draw : {arc, recorded}) {
        Painted page(64, 64, pen, [&](auto& p) {
            // Decides which way the arc goes: 20 degrees this way, 340 the other. Its middle, at
            // 350 degrees, is near (53.7, 35.8), where the pixels are checked.
            p.state.arcDirection = ArcDirection::counterClockwise;
            draw(p);
        });
        // Halfway, where the tips of both touch.
        for (int32_t x = 51; x < 56; ++x) EXPECT_EQ(page.at(x, 35), 0) << x;
    }
}

}  // namespace
}  // namespace kx

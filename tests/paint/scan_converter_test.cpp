/*
 * Tests the rasterizer that turns outlines into coverage per pixel. Outlines go in through
 * addPath(), setInside() or single moves and lines; sweep() then hands the covered pixels to a
 * sink, as runs of equal coverage or as spans with one value each. A sweep uses up the outline, so
 * the next path starts afresh, while settings such as clip box, fill rule and coverage mode stay.
 * Small shapes are compared pixel by pixel through a map, large ones through whole pages.
 */
#include "engine/paint/raster/scan_converter.h"

#include <gtest/gtest.h>

#include <map>

#include "engine/paint/figure.h"

namespace kx {
namespace {

// The coverage of every pixel that an outline touches.
using Coverage = std::map<std::pair<int, int>, int>;

// Collects a sweep in a map. Pixels that aren't reported have no entry, so a reported coverage of
// 0 would make a comparison fail.
Coverage Sweep(ScanlineRasterizer& rasterizer) {
    struct Sink {
        Coverage& result;
        void run(int x, int y, int length, uint8_t coverage) {
            for (int i = 0; i < length; ++i) result[{x + i, y}] = coverage;
        }
        void span(int x, int y, int length, const uint8_t* coverages) {
            for (int i = 0; i < length; ++i) result[{x + i, y}] = coverages[i];
        }
    };
    Coverage result;
    rasterizer.sweep(Sink{result});
    return result;
}

PaintPath Polygon(std::initializer_list<PointD> points) {
    PaintPath path;
    path.addPolyline(std::vector<PointD>(points), true);
    return path;
}

// Comes with a clip box of 100 by 100, which most of the tests draw in.
struct Rasterizer : ScanlineRasterizer {
    Rasterizer() { setClipBox({0, 0, 100, 100}); }
};

TEST(ScanConverter, CoversPixelsByTheirShare) {
    Rasterizer raw;
    PaintPath whole, shifted;
    whole.addRectD(2, 2, 4, 3);
    shifted.addRectD(2.5, 2, 4.5, 3);
    raw.addPath(whole);
    EXPECT_EQ(Sweep(raw), (Coverage{{{2, 2}, 255}, {{3, 2}, 255}}));
    raw.addPath(shifted);
    // From 2.5 to 4.5 the outer pixels are half covered, 128 of 255.
    EXPECT_EQ(Sweep(raw), (Coverage{{{2, 2}, 128}, {{3, 2}, 255}, {{4, 2}, 128}}));
    raw.coverageMode = CoverageMode::squared;
    raw.addPath(shifted);
    // Squaring turns 128 into 128 * 128 / 255 = 64 and leaves 255 as it is.
    EXPECT_EQ(Sweep(raw), (Coverage{{{2, 2}, 64}, {{3, 2}, 255}, {{4, 2}, 64}}));
}

TEST(ScanConverter, ARectangleOfWholePixelsCoversWhatItsEdgesEnclose) {
    // Besides a plain box there are ones with swapped corners, ones partly or wholly off the page,
    // one far taller than 32-bit subpixels allow, one that starts at half a pixel and one without
    // width. Whatever way setInside() takes for them, it must match the edges, also when turned.
    const PaintBox boxes[] = {{2, 2, 4, 3},     {4, 3, 2, 2},    {-5, -5, 200, 200}, {99, 99, 101, 101},
                              {150, 0, 160, 5}, {-9, 3, 2, 1e8}, {2.5, 2, 4, 3},     {7, 7, 7, 9}};
    const agg::trans_affine turn = agg::trans_affine_rotation(0.5);
    for (const PaintBox& box : boxes) {
        for (const agg::trans_affine* transform : {static_cast<const agg::trans_affine*>(nullptr), &turn}) {
            PaintPath path;
            path.addRectD(box.left, box.top, box.right, box.bottom);
            Rasterizer edges, inside;
            edges.addPath(path, transform);
            inside.setInside(path, transform);
            EXPECT_EQ(inside.getBounds(), edges.getBounds()) << box.left;
            EXPECT_EQ(Sweep(inside), Sweep(edges)) << box.left;
            // The rasterizer that used setInside() now gets an ordinary path, which must not be
            // mixed with the earlier rectangle.
            inside.addPath(path, transform);  // nothing is left over
            edges.addPath(path, transform);
            EXPECT_EQ(Sweep(inside), Sweep(edges)) << box.left;
        }
    }
}

TEST(ScanConverter, FillRuleDecidesAboutTheMiddleOfAStar) {
    // The outline winds around the middle twice in the same direction: an even count is outside by
    // one rule, a count other than zero is inside by the other.
    PaintPath star = Polygon({{50, 5}, {77, 88}, {6, 37}, {94, 37}, {23, 88}});
    for (FillRule rule : {FillRule::evenOdd, FillRule::winding}) {
        Rasterizer rasterizer;
        rasterizer.fillRule = rule;
        rasterizer.addPath(star);
        EXPECT_EQ(Sweep(rasterizer).contains({50, 50}), rule == FillRule::winding);
    }
}

TEST(ScanConverter, AliasedEdgesTakeWholePixels) {
    Rasterizer rasterizer;
    rasterizer.aliased = true;
    rasterizer.addPath(Polygon({{1, 1}, {5, 1}, {1, 5}}));
    Coverage triangle;
    for (int y = 1; y < 5; ++y) {
        // The slope runs along x + y = 6, straight through the pixels at its border. Those, such
        // as (4, 1), are half covered and still count in full.
        for (int x = 1; x < 6 - y; ++x) triangle[{x, y}] = 255;
    }
    EXPECT_EQ(Sweep(rasterizer), triangle);

    // This sliver stays between 10.1 and 10.9, within a single row, and leaves nothing.
    rasterizer.addPath(Polygon({{10, 10.1}, {20, 10.9}, {10, 10.9}}));
    EXPECT_TRUE(Sweep(rasterizer).empty());
}

// Figures that close to the start of the first one: a square and a triangle in its corner make one outline.
TEST(ScanConverter, FiguresCanShareTheirStart) {
    for (FigureMode mode : {FigureMode::standard, FigureMode::keepStart, FigureMode::keepFirstStart}) {
        Rasterizer rasterizer;
        rasterizer.moveTo(0, 0);
        rasterizer.setFigureMode(mode);
        // This mode takes its start from the first move made after it is set, whereas keepStart
        // uses the move made before.
        if (mode == FigureMode::keepFirstStart) rasterizer.moveTo(0, 0);
        rasterizer.lineTo(10, 0);
        rasterizer.moveTo(10, 0);
        rasterizer.lineTo(10, 10);
        rasterizer.closePolygon();
        // Closing to (0, 0) encloses a triangle that contains (8, 4). In standard mode the second
        // figure closes to its own start, (10, 0), and both are mere lines without an area.
        EXPECT_EQ(Sweep(rasterizer).contains({8, 4}), mode != FigureMode::standard) << int(mode);
    }
}

TEST(ScanConverter, BoundsKnowWhatWasClippedAway) {
    Rasterizer rasterizer;
    rasterizer.addPath(Polygon({{-20.5, 10}, {150.2, 10}, {30, 99.9}}));
    // Bounds come from the unclipped outline and are rounded down on all sides: -20.5 to -21,
    // 150.2 to 150 and 99.9 to 99.
    EXPECT_EQ(rasterizer.getBounds(), VxRect(-21, 10, 150, 99));
}

TEST(ScanConverter, SurvivesAnyCoordinate) {
    constexpr double kInfinity = std::numeric_limits<double>::infinity();
    for (double odd : {kInfinity, -kInfinity, std::nan(""), 1e300, -1e300, 3e9}) {
        Rasterizer rasterizer;
        rasterizer.addPath(Polygon({{odd, 0}, {50, odd}, {odd, odd}, {20, 90}}));
        // No particular picture is expected, only that the sweep comes to an end.
        Sweep(rasterizer);
    }
}

TEST(ScanConverter, EdgesOfAnyLength) {
    ScanlineRasterizer rasterizer;
    rasterizer.setClipBox({0, 0, 40000, 4});
    rasterizer.fillRule = FillRule::evenOdd;
    rasterizer.addPath(Polygon({{0, 0}, {40000, 2}, {40000, 4}, {0, 4}}));
    Coverage coverage = Sweep(rasterizer);
    EXPECT_EQ(coverage[std::pair(39000, 3)], 255);
    // The upper edge falls 2 rows in 40000 columns, so at column 10000 it is at 0.5 and covers
    // half of the pixel.
    EXPECT_EQ(coverage[std::pair(10000, 0)], 128);
}

// Far more edges than the cells have room for must give what they give in parts.
TEST(ScanConverter, AnyNumberOfEdges) {
    PaintPath stripes;
    for (int i = 0; i < 1000; ++i) stripes.addRectD(i * 0.75, i % 100, i + 7.5, 900 - i % 10);
    // Writes straight into a page of 1000 by 1000 without checking bounds, so the clip box must
    // never reach beyond it.
    struct Sink {
        std::vector<uint8_t>& page;
        void run(int x, int y, int length, uint8_t coverage) {
            std::fill_n(page.begin() + y * 1000 + x, length, coverage);
        }
        void span(int x, int y, int length, const uint8_t* coverages) {
            std::copy_n(coverages, length, page.begin() + y * 1000 + x);
        }
    };
    std::vector<uint8_t> whole(1000 * 1000), parts(1000 * 1000);
    auto sweep = [&](const VxRect& clip, std::vector<uint8_t>& page) {
        ScanlineRasterizer rasterizer;
        rasterizer.fillRule = FillRule::evenOdd;
        rasterizer.setClipBox(clip);
        rasterizer.addPath(stripes);
        rasterizer.sweep(Sink{page});
    };
    // Each strip holds only a quarter of the rows and so needs fewer cells. Put together, the
    // strips must equal the page that is swept at once.
    for (int top = 0; top < 1000; top += 250) sweep({0, top, 1000, top + 250}, parts);
    sweep({0, 0, 1000, 1000}, whole);
    // Two empty pages would be equal too, so this makes sure that much was painted.
    EXPECT_GT(std::ranges::count(whole, 255), 100000);
    EXPECT_TRUE(whole == parts);
}

}  // namespace
}  // namespace kx

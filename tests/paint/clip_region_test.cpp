#include "engine/paint/clip_region.h"

#include <gtest/gtest.h>

#include <array>
#include <functional>

#include "tests/paint/canvas.h"

namespace kx {
namespace {

constexpr int32_t kSize = 40;
using Mask = std::vector<uint8_t>;

Mask MaskOf(ClipRegion& region) {
    const uint8_t* mask = region.buildMask();
    return mask ? Mask(mask, mask + kSize * kSize) : Mask();
}

const std::array<VxPoint, 3> kTriangle = {{{5, 35}, {35, 30}, {20, 5}}};

void AddRect(ClipRegion& region, CombineMode mode) { region.addRect(10, 10, 30, 20, mode); }
void AddEllipse(ClipRegion& region, CombineMode mode) { region.addEllipse(30, 38, 5, 15, mode); }
void AddTriangle(ClipRegion& region, CombineMode mode) { region.addPolygon(kTriangle, mode); }

Mask Alone(void (*add)(ClipRegion&, CombineMode)) {
    ClipRegion region(kSize, kSize);
    add(region, CombineMode::intersect);  // the first shape starts the region all the same
    return MaskOf(region);
}

TEST(ClipRegion, CombinesTheMasksOfItsShapes) {
    const Mask rect = Alone(AddRect), ellipse = Alone(AddEllipse), triangle = Alone(AddTriangle);
    EXPECT_EQ(rect[10 * kSize + 10], 255);
    EXPECT_EQ(rect[19 * kSize + 29], 255);
    EXPECT_EQ(rect[20 * kSize + 29], 0);

    struct Case {
        CombineMode mode;
        std::function<uint8_t(uint8_t, uint8_t)> combine;
    };
    const Case cases[] = {
        {CombineMode::intersect, [](uint8_t a, uint8_t b) { return a & b; }},
        {CombineMode::exclusiveOr, [](uint8_t a, uint8_t b) { return a ^ b; }},
        {CombineMode::subtract, [](uint8_t a, uint8_t b) { return b ? 0 : a; }},
        {CombineMode::subtractFrom, [](uint8_t a, uint8_t b) { return a ? 0 : b; }},
    };
    for (const Case& c : cases) {
        ClipRegion region(kSize, kSize);
        AddRect(region, CombineMode::unite);
        AddEllipse(region, c.mode);
        AddTriangle(region, c.mode);
        Mask expected;
        for (size_t i = 0; i < rect.size(); ++i) {
            expected.push_back(c.combine(c.combine(rect[i], ellipse[i]), triangle[i]));
        }
        EXPECT_EQ(MaskOf(region), expected) << int(c.mode);
        ClipRegion copy = region;
        EXPECT_EQ(MaskOf(copy), expected);
    }
}

// Whichever way round an outline runs, what lies in two shapes lies in their union.
TEST(ClipRegion, UnitesOverlappingShapes) {
    ClipRegion region(kSize, kSize);
    AddRect(region, CombineMode::unite);
    AddTriangle(region, CombineMode::unite);
    const Mask rect = Alone(AddRect), triangle = Alone(AddTriangle), both = MaskOf(region);
    for (size_t i = 0; i < both.size(); ++i) EXPECT_GE(both[i], std::max(rect[i], triangle[i])) << i;
}

TEST(ClipRegion, ShapesWithoutPointsChangeNothing) {
    ClipRegion region(kSize, kSize);
    AddRect(region, CombineMode::unite);
    const int32_t none = 0;
    EXPECT_TRUE(region.addPolyPolygon(kTriangle, {&none, 1}, CombineMode::subtract));
    EXPECT_EQ(MaskOf(region), Alone(AddRect));
}

TEST(ClipRegion, WithoutAMaskEverythingIsVisible) {
    ClipRegion region;
    EXPECT_TRUE(region.isVisible(3, 3));
    region.addRect(0, 0, 2, 2, CombineMode::unite);
    EXPECT_TRUE(region.isVisible(3, 3));
    region.setSize(10, 10);  // drops the rectangle
    EXPECT_TRUE(region.isVisible(3, 3));
    region.addRect(0, 0, 2, 2, CombineMode::unite);
    EXPECT_FALSE(region.isVisible(3, 3));
    EXPECT_FALSE(region.isVisible(-1, 0));
    EXPECT_FALSE(region.addPolygon(std::span(kTriangle).first(1), CombineMode::unite));
}

TEST(ClipRegion, LimitsAPainter) {
    TestCanvas canvas(8, 4);
    ClipRegion region(8, 4);
    region.addRect(1, 1, 4, 3, CombineMode::unite);
    ClipRegion* before = canvas.painter.selectClipRegion(&region);
    canvas.painter.fillSolidRect(0, 0, 8, 4, kBlack);
    EXPECT_EQ(canvas.picture(), "........\n.###....\n.###....\n........\n");

    canvas.painter.beginPath();
    canvas.painter.fillRect(3, 0, 6, 4);
    EXPECT_FALSE(canvas.painter.selectClipPath(CombineMode::unite));
    canvas.painter.endPath();
    EXPECT_TRUE(canvas.painter.selectClipPath(CombineMode::exclusiveOr));
    canvas.bitmap.fill(kWhite);
    canvas.painter.fillSolidRect(0, 0, 8, 4, kBlack);
    EXPECT_EQ(canvas.picture(), "...###..\n.##.##..\n.##.##..\n...###..\n");

    const std::vector<uint8_t> mask(8 * 4, 0);
    EXPECT_FALSE(canvas.painter.setClipMask(mask.data(), 4, 8));
    EXPECT_TRUE(canvas.painter.setClipMask(mask.data(), 8, 4));
    canvas.painter.fillSolidRect(0, 0, 8, 4, kRed);
    EXPECT_EQ(canvas.at(4, 0), 0);
    canvas.painter.selectClipRegion(before);
    canvas.painter.fillSolidRect(0, 0, 8, 4, kBlack);
    EXPECT_EQ(canvas.pixels(), std::vector<uint16_t>(8 * 4, 0));
}

}  // namespace
}  // namespace kx

#include <gtest/gtest.h>

#include <functional>

#include "engine/image/bitmap/stretch_draw.h"
#include "engine/paint/gradient_rings.h"
#include "engine/paint/raster/gradients.h"
#include "tests/paint/canvas.h"

namespace kx {
namespace {

std::vector<int> Reds(const std::vector<Rgba>& table) {
    std::vector<int> reds;
    for (const Rgba& color : table) reds.push_back(color.red);
    return reds;
}

Gradient BlackToWhite(GradientType type, uint8_t variant) { return {type, variant, kBlack, kWhite, {}}; }

TEST(Gradients, Tables) {
    Gradient down = BlackToWhite(GradientType::down, 1);
    std::vector<int> reds = Reds(buildGradientTable(down, 255, {0, 0, 50, 100}));
    ASSERT_EQ(reds.size(), 100u);
    EXPECT_EQ(std::vector<int>(reds.begin(), reds.begin() + 5), (std::vector<int>{1, 3, 6, 8, 11}));
    EXPECT_EQ(std::vector<int>(reds.end() - 3, reds.end()), (std::vector<int>{246, 248, 251}));

    struct Case {
        GradientType type;
        uint8_t variant;
        size_t count;
        int first, middle, last;  // how bright
    };
    const Case cases[] = {
        {GradientType::down, 2, 100, 254, 127, 3},
        {GradientType::down, 3, 100, 1, 254, 6},
        {GradientType::down, 4, 100, 254, 1, 248},
        {GradientType::across, 1, 50, 1, 127, 248},
        {GradientType::diagonalDown, 3, 110, 1, 254, 5},
        {GradientType::corner, 4, 50, 1, 127, 248},
        {GradientType::centre, 1, 50, 1, 127, 248},
        {GradientType::focus, 2, 50, 254, 127, 6},
        {GradientType::down, 5, 0, 0, 0, 0},
        {GradientType{9}, 1, 0, 0, 0, 0},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(testing::Message() << int(c.type) << ", " << int(c.variant));
        Gradient gradient = BlackToWhite(c.type, c.variant);
        reds = Reds(buildGradientTable(gradient, 255, {0, 0, 50, 100}));
        ASSERT_EQ(reds.size(), c.count);
        if (reds.empty()) continue;
        EXPECT_NEAR(reds.front(), c.first, 1);
        EXPECT_NEAR(reds[reds.size() / 2], c.middle, 3);
        EXPECT_NEAR(reds.back(), c.last, 1);
    }
}

TEST(Gradients, StopsHaveTheirColorsWhereTheyLie) {
    RasterBrush brush;
    brush.setGradient(GradientType::down, 3,
                      ColorStops{{0, kBlack}, {0.5, kWhite}, {0.5, kBlack}, {1, kBlack, 0}});
    const std::vector<Rgba> table = buildGradientTable(brush.gradient(), 200, {0, 0, 50, 200});
    ASSERT_EQ(table.size(), 200u);
    const std::tuple<size_t, int, int> expected[] = {
        {0, 0, 200}, {25, 127, 200}, {49, 249, 200}, {50, 0, 200}, {75, 0, 100}, {100, 0, 0}, {199, 5, 200}};
    for (const auto& [place, red, alpha] : expected) {
        EXPECT_NEAR(table[place].red, red, 1) << place;
        EXPECT_NEAR(table[place].alpha, alpha, 1) << place;
    }
}

TEST(Gradients, NearlyEqualColorsGiveTheOneBetween) {
    for (int type = 1; type <= 7; ++type) {
        for (uint32_t color2 : {0x414141, 0x424242, 0x434343}) {
            Gradient gradient{GradientType(type), 1, 0x404040, color2, {}};
            std::vector<int> reds = Reds(buildGradientTable(gradient, 255, {0, 0, 50, 100}));
            ASSERT_FALSE(reds.empty()) << type;
            EXPECT_NEAR(reds[0], 0x41, 1);
        }
    }
}

// A shape in two pieces, each filled by itself, looks like one.
TEST(Gradients, PiecesShareTheirEdges) {
    Gradient whole = BlackToWhite(GradientType::across, 3), pieces = whole;
    pieces.span = GradientSpan{10, 110};
    std::vector<int> all = Reds(buildGradientTable(whole, 255, {10, 0, 110, 5}));
    std::vector<int> left = Reds(buildGradientTable(pieces, 255, {10, 0, 40, 5}));
    std::vector<int> right = Reds(buildGradientTable(pieces, 255, {40, 0, 110, 5}));
    left.insert(left.end(), right.begin(), right.end());
    ASSERT_EQ(left.size(), all.size());
    for (size_t i = 0; i < all.size(); ++i) EXPECT_NEAR(left[i], all[i], 1) << i;

    pieces.span = GradientSpan{};
    buildGradientTable(pieces, 255, {10, 0, 110, 5});
    EXPECT_EQ(pieces.span->right, 110);
}

TEST(Gradients, DistancesFromACorner) {
    OctantGradient even(0, 0, 10, 10), level(0, 0, 10, 0);
    EXPECT_EQ(even.calculate(32, 16, 0), 32);
    EXPECT_EQ(even.calculate(16, 32, 0), 32);
    EXPECT_EQ(level.calculate(100, 7, 0), 7);
    EXPECT_EQ(LineGradient(0, 0, 10, 0).calculate(5, 5, 0), 0);
    EXPECT_EQ(LineGradient(0, 0, 30, 40).calculate(30 * 16, 40 * 16, 0), 50 * 16);
    EXPECT_EQ(LineGradient(30, 0, 0, 40).calculate(0, 40 * 16, 0), 50 * 16);
}

struct Filled : TestCanvas {
    Filled(int32_t size, RasterBrush brush, const std::function<void(RasterPainter&)>& draw)
        : TestCanvas(size, size) {
        painter.selectBrush(&brush);
        draw(painter);
    }
};

TEST(BrushFill, GradientsSpanTheirBox) {
    RasterBrush brush;
    brush.setGradient(GradientType::down, 1, kBlack, kWhite);
    Filled rect(120, brush, [](auto& p) { p.fillRect(0, 10, 50, 110); });
    EXPECT_EQ(rect.at(20, 10), RgbToRgb565(1, 1, 1));
    EXPECT_EQ(rect.at(20, 109), RgbToRgb565(253, 253, 253));
    EXPECT_EQ(rect.at(20, 110), 0xFFFF);

    Filled plain(120, brush, [](auto& p) {
        p.state.solidOnly = true;
        p.fillRect(0, 10, 50, 110);
    });
    EXPECT_EQ(plain.at(20, 10), RgbToRgb565(127, 127, 127));

    // With the fill bounds, a small shape shows a part of a large gradient.
    Filled part(120, brush, [](auto& p) {
        p.setFillBounds(0, 10, 50, 110);
        p.fillRect(0, 60, 50, 70);
    });
    EXPECT_EQ(part.at(20, 65), rect.at(20, 65));
}

TEST(BrushFill, RingsSpreadFromTheirCentreToTheFarthestCorner) {
    const auto shownBy = [](RingCentre centre) {
        RasterBrush brush;
        brush.setGradient(GradientType::focus, RingVariantOf(centre), kBlack, kWhite);
        return Filled(100, brush, [](auto& p) { p.fillRect(0, 0, 100, 50); });
    };
    const auto redAt = [](const Filled& canvas, int x, int y) { return canvas.at(x, y) >> 11; };
    const Filled middle = shownBy({}), corner = shownBy({1, 0});
    EXPECT_LT(redAt(middle, 50, 25), 2);
    EXPECT_GT(redAt(middle, 1, 48), 28);
    EXPECT_NEAR(redAt(middle, 1, 25), redAt(middle, 50, 1), 1) << "they have the proportions of the box";
    EXPECT_NEAR(redAt(middle, 1, 25), 22, 1);
    EXPECT_LT(redAt(corner, 99, 0), 2);
    EXPECT_GT(redAt(corner, 0, 49), 29);
}

// A page is drawn in pieces, in which most shapes begin to the left or above.
TEST(BrushFill, LooksTheSameWhereverTheBitmapBegins) {
    std::vector<RasterBrush> brushes;
    for (int type = 1; type <= 7; ++type) {
        brushes.emplace_back().setGradient(GradientType(type), 1, kRed, kBlue);
        brushes.emplace_back(brushes.back()).setRotationFlag(true);
    }
    brushes.emplace_back().setBitPattern(HatchPatternTable[1], kRed, kBlue);
    constexpr int32_t kSize = 100, kShift = 50;
    for (size_t i = 0; i < brushes.size(); ++i) {
        for (const int32_t angle : {0, 90, 150, 180, 270}) {
            const auto draw = [&](int32_t shift) {
                return [=](RasterPainter& p) {
                    p.state.rotation = angle;
                    p.fillRect(20 - shift, 10 - shift, 60 - shift, 90 - shift);
                };
            };
            const Filled whole(kSize, brushes[i], draw(0)), part(kSize, brushes[i], draw(kShift));
            int32_t difference = 0;
            for (int32_t y = kShift; y < kSize; ++y)
                for (int32_t x = kShift; x < kSize; ++x)
                    difference = std::max(difference, std::abs((whole.at(x, y) >> 11) -
                                                               (part.at(x - kShift, y - kShift) >> 11)));
            EXPECT_LE(difference, 1) << "brush " << i << " turned by " << angle;
        }
    }
}

TEST(BrushFill, PatternsStartAtEachShape) {
    RasterBrush brush;
    brush.setBitPattern(HatchPatternTable[0], kBlack, kWhite);
    Filled two(40, brush, [](auto& p) {
        p.fillRect(1, 1, 9, 9);
        p.fillRect(13, 20, 39, 30);
    });
    EXPECT_EQ(two.at(4, 5), 0);
    EXPECT_EQ(two.at(5, 5), 0xFFFF);
    for (int32_t x : {16, 24, 32}) EXPECT_EQ(two.at(x, 25), 0) << x;
}

PixelBlockPtr Checkers(int32_t width, int32_t height) {
    PixelBlockPtr picture = DibCreateEngine(width, height);
    for (int32_t y = 0; y < height; ++y) {
        for (int32_t x = 0; x < width; ++x) picture->row16(y)[x] = static_cast<uint16_t>(y << 8 | x);
    }
    return picture;
}

TEST(BrushFill, PicturesTileAndStretch) {
    RasterBrush brush;
    brush.setPatternBitmap(Checkers(20, 20));
    Filled tiles(60, brush, [](auto& p) { p.fillRect(3, 5, 60, 60); });
    EXPECT_EQ(tiles.at(3, 5), 0);
    EXPECT_EQ(tiles.at(3 + 25, 5 + 47), 7 << 8 | 5);

    brush.setPatternBitmap(Checkers(20, 20), -1, 200);
    Filled doubled(60, brush, [](auto& p) { p.fillRect(3, 5, 60, 60); });
    EXPECT_EQ(doubled.at(3 + 25, 5 + 47), 3 << 8 | 12);
    // Small pictures are resized before they are tiled.
    brush.setPatternBitmap(Checkers(4, 4), -1, 200);
    Filled small(60, brush, [](auto& p) { p.fillRect(3, 5, 60, 60); });
    EXPECT_EQ(small.at(3, 5), 0);
    EXPECT_NE(small.at(3 + 4, 5), small.at(3, 5));
    EXPECT_EQ(small.at(3 + 7, 5 + 6), small.at(3 + 7 + 8, 5 + 6 + 16));

    brush.setImageBrush(Checkers(10, 10));
    Filled image(60, brush, [](auto& p) { p.fillRect(0, 0, 50, 30); });
    EXPECT_EQ(image.at(49, 29), 9 << 8 | 9);
    EXPECT_EQ(image.at(12, 19), 6 << 8 | 2);
    brush.setImageBrush(Checkers(10, 10), nullptr, true);
    Filled covering(60, brush, [](auto& p) { p.fillRect(0, 0, 50, 20); });
    EXPECT_EQ(covering.at(12, 12), 2 << 8 | 2);

    // Turned by a quarter with its shape.
    brush.setImageBrush(Checkers(10, 10));
    brush.setRotationFlag(true);
    Filled turned(60, brush, [](auto& p) {
        p.state.rotation = 90;
        p.fillRect(0, 0, 50, 50);
    });
    EXPECT_EQ(turned.at(49, 0), 0);
    EXPECT_EQ(turned.at(49, 49), 0 << 8 | 9);
    EXPECT_EQ(turned.at(0, 0), 9 << 8 | 0);
}

TEST(BrushFill, ATurnedPictureShowsAllOfItsPixelsHoweverSmallItIsDrawn) {
    constexpr int32_t kSide = 240, kDrawn = 30;
    PixelBlockPtr scan = DibCreateEngine(kSide, kSide, 1);  // every eighth column is black
    scan->palette[1] = {255, 255, 255, 0};
    std::memset(scan->pixels, 0x7F, GetDibImageSize(*scan));
    RasterBrush brush;
    brush.setImageBrush(scan);
    brush.setRotationFlag(true);
    for (const int32_t angle : {0, 90, 180, 30}) {
        const Filled small(kDrawn, brush, [=](auto& p) {
            p.state.rotation = angle;
            p.fillRect(0, 0, kDrawn, kDrawn);
        });
        EXPECT_NEAR(small.at(kDrawn / 2, kDrawn / 2) >> 11, 31 * 7 / 8, 1) << angle;
        const Filled drawn(kDrawn, brush, [&](auto& p) {
            p.state.rotation = angle;
            p.stretchDIB(0, 0, kDrawn, kDrawn, *scan, 0, 0, kSide, kSide);
        });
        EXPECT_NEAR(drawn.at(kDrawn / 2, kDrawn / 2) >> 11, 31 * 7 / 8, 1) << angle;
    }
}

TEST(BrushFill, WhileFingersMoveAMirroredOrTurnedPictureIsMadeOfTheNearestPixels) {
    constexpr int32_t kSide = 50, kPixels = 10;
    RasterBrush brush;
    brush.setImageBrush(Checkers(kPixels, kPixels));
    brush.setRotationFlag(true);
    const RoughScaling rough;
    const Filled image(kSide, brush, [](auto& p) {
        p.state.flip = FlipMode::horizontal;
        p.fillRect(0, 0, kSide, kSide);
    });
    for (int32_t x = 0; x < kSide; ++x) EXPECT_EQ(image.at(x, 12), 2 << 8 | (kPixels - 1 - x / 5)) << x;
    const Filled turned(kSide, brush, [](auto& p) {
        p.state.rotation = 90;
        p.fillRect(0, 0, kSide, kSide);
    });
    for (int32_t y = 0; y < kSide; ++y) EXPECT_EQ(turned.at(12, y), 7 << 8 | y / 5) << y;
}

TEST(BrushFill, TilesOfAMirroredShapeAreItsMirrorImage) {
    constexpr int32_t kSide = 50;
    RasterBrush brush;
    brush.setPatternBitmap(Checkers(20, 20));
    brush.setRotationFlag(true);
    const auto fill = [&](FlipMode flip) {
        return Filled(kSide, brush, [=](auto& p) {
            p.state.flip = flip;
            p.fillRect(0, 0, kSide, kSide);
        });
    };
    const Filled upright = fill(FlipMode::none), mirrored = fill(FlipMode::horizontal);
    for (int32_t x = 0; x < kSide; ++x) EXPECT_EQ(mirrored.at(kSide - 1 - x, 7), upright.at(x, 7)) << x;
}

TEST(BrushFill, PensDrawInPatterns) {
    TestCanvas canvas(20, 20);
    RasterPen pen;
    ASSERT_TRUE(pen.setBitPattern(4, HatchPatternTable[0], kBlack, kRed));
    canvas.painter.selectPen(&pen);
    canvas.painter.drawLine(0, 10, 20, 10);
    EXPECT_EQ(canvas.at(3, 10), 0);
    EXPECT_EQ(canvas.at(4, 10), 0xF800);
    EXPECT_EQ(canvas.at(11, 10), 0);
}

}  // namespace
}  // namespace kx

/*
 * Tests how SurfaceRenderer mixes colours into a row of 16-bit pixels. Solid colours go through
 * blendRun(), with one coverage for all pixels, and blendSpan(), with one for each; picture
 * colours go through blendColors(). The draw mode governs the first two and the raster operation
 * the third, while the clip mask applies to all three. The tests set these fields on the renderer,
 * blend, and compare the raw pixels.
 */
#include "engine/paint/raster/pixels565.h"

#include <gtest/gtest.h>

#include <vector>

#include "tests/paint/canvas.h"

namespace kx {
namespace {

constexpr Rgba kOpaqueWhite{255, 255, 255, 255};

// A surface one row high, filled with a single pixel value, and a renderer that draws on it.
struct Surface {
    explicit Surface(int32_t width, uint16_t pixel = 0) : block(DibCreateEngine(width, 1)), renderer(*block) {
        std::fill_n(block->row16(0), width, pixel);
    }
    std::vector<uint16_t> pixels() const { return {block->row16(0), block->row16(0) + block->width}; }

    // The block must stay declared before the renderer, which is built from it; members are
    // initialized in this order.
    PixelBlockPtr block;
    SurfaceRenderer renderer;
};

TEST(Pixels565, SolidColorsMeetPixels) {
    struct Case {
        const char* name;
        uint16_t before;
        Rgba color;
        uint8_t coverage;
        DrawMode mode;
        uint16_t after;
    };
    // Half of white on black is 31 * 128 / 255 = 15 and 63 * 128 / 255 = 31, or 0x7BEF. Inverting
    // takes the exclusive or first, 0x1234 ^ 0xFFFF = 0xEDCB, and coverage then mixes that result
    // with the old pixel.
    const Case cases[] = {
        {"half covered white on black", 0, kOpaqueWhite, 128, DrawMode::copy, 0x7BEF},
        {"uncovered", 0x1234, kOpaqueWhite, 0, DrawMode::copy, 0x1234},
        {"covered", 0x1234, kOpaqueWhite, 255, DrawMode::copy, 0xFFFF},
        {"transparent", 0x1234, {255, 255, 255, 0}, 255, DrawMode::copy, 0x1234},
        {"inverted", 0x1234, kOpaqueWhite, 255, DrawMode::exclusiveOr, 0xEDCB},
        {"half covered and inverted", 0, kOpaqueWhite, 128, DrawMode::exclusiveOr, 0x7BEF},
        {"left alone", 0x1234, kOpaqueWhite, 255, DrawMode::nothing, 0x1234},
        {"any other mode copies", 0x1234, kOpaqueWhite, 255, DrawMode{3}, 0xFFFF},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        Surface run(3, c.before), span(3, c.before);
        run.renderer.drawMode = span.renderer.drawMode = c.mode;
        run.renderer.blendRun(1, 0, 2, c.color, c.coverage);
        const uint8_t coverages[] = {c.coverage, c.coverage};
        span.renderer.blendSpan(1, 0, 2, c.color, coverages);
        // Pixel 0 lies before the run and must keep its value.
        EXPECT_EQ(run.pixels(), (std::vector{c.before, c.after, c.after}));
        EXPECT_EQ(span.pixels(), run.pixels());
    }
}

TEST(Pixels565, RasterOperations) {
    constexpr uint16_t kSource = 0xF00F, kBelow = 0x3CF3;
    struct Case {
        uint32_t operation;
        uint16_t after;
    };
    // The operations work on the bits of whole pixels: merging, for one, is ~0xF00F | 0x3CF3 =
    // 0x3FF3. Whiteness, blackness and kRawPixel ignore the source and put down operationColor,
    // here red. An unknown operation copies.
    const Case cases[] = {
        {kSourceCopy, kSource},
        {kSourceInvert, kSource ^ kBelow},
        {kSourcePaint, kSource | kBelow},
        {kSourceAnd, kSource & kBelow},
        {kMergePaint, 0x3FF3},
        {kNotSourceCopy, 0x0FF0},
        {kNotSourceErase, 0x0300},
        {kSourceErase, 0xC00C},
        {kDestinationInvert, 0xC30C},
        {kWhiteness, 0xF800},
        {kBlackness, 0xF800},
        {kRawPixel, 0xF800},
        {0x123456, kSource},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(testing::Message() << std::hex << c.operation);
        Surface surface(1, kBelow);
        surface.renderer.rasterOperation = c.operation;
        surface.renderer.operationColor = {255, 0, 0, 255};
        // These channels shrink to 30, 0 and 15, which make up kSource.
        const Rgba source{0xF0, 0x00, 0x78, 255};
        surface.renderer.blendColors(0, 0, 1, &source, nullptr, 255);
        EXPECT_EQ(surface.pixels()[0], c.after);
    }
}

TEST(Pixels565, RunsAreCutToTheSurfaceAndTheMask) {
    // The first three pixels fall off the left edge. Their small coverages would show if the rest
    // were not moved along with the cut.
    const uint8_t coverages[] = {1, 2, 3, 255, 255, 255, 255};
    const std::vector<Rgba> colors(7, kOpaqueWhite);
    // The mask is indexed by the place on the surface, not by the place in the run.
    const uint8_t mask[] = {255, 128, 0, 255};
    const std::vector<uint16_t> expected = {0xFFFF, 0x7BEF, 0, 0xFFFF};
    for (int way = 0; way < 3; ++way) {
        Surface surface(4);
        surface.renderer.clipMask = mask;
        if (way == 0) surface.renderer.blendRun(-3, 0, 7, kOpaqueWhite, 255);
        if (way == 1) surface.renderer.blendSpan(-3, 0, 7, kOpaqueWhite, coverages);
        // The single coverage of 0 has no effect, as it is used only without an array.
        if (way == 2) surface.renderer.blendColors(-3, 0, 7, colors.data(), coverages, 0);
        EXPECT_EQ(surface.pixels(), expected) << way;
        surface.renderer.blendRun(4, 0, 10, kOpaqueWhite, 255);
        surface.renderer.blendRun(0, 1, 4, kOpaqueWhite, 255);
        surface.renderer.blendRun(0, -1, 4, kOpaqueWhite, 255);
        EXPECT_EQ(surface.pixels(), expected) << way;
    }
}

}  // namespace
}  // namespace kx

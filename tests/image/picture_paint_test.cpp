/*
 * Checks how a picture becomes the bitmap a page shows, through preparePictureBitmap, and how
 * DrawPagePicture paints it. Two tests attach a DrawnSource, request sizes and read back the
 * bitmap; the others use BMP bytes built in memory and a random picture painted twice. Where a
 * source is attached by raw pointer, it is declared before the bitmaps so that it outlives them.
 */
#include "engine/image/codec/picture_paint.h"

#include <gmock/gmock.h>

#include "engine/common/stream/byte_writer.h"
#include "engine/common/task/work_budget.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/bitmap/picture_source.h"
#include "engine/image/codec/image_load.h"
#include "engine/paint/raster_painter.h"
#include "tests/image/test_picture.h"

namespace kx {
namespace {

// Like a chart: it has no bytes, and draws itself at any size.
class DrawnSource : public PictureSource {
public:
    bool loadBitmap(const DecodeOptions& options, EngineBitmap& target, bool) override {
        widths.push_back(options.width);
        constexpr int32_t kBeyondMemory = 1 << 20;
        // 2^20 by 2^20 pixels are 2^40, so create itself fails here, whereas canDraw refuses
        // before a bitmap is tried.
        if (options.width > widest) return target.create(kBeyondMemory, kBeyondMemory);
        return canDraw && target.create(options.width, options.height);
    }
    SharedBytes getData() override { return {}; }

    bool canDraw = true;
    int32_t widest = INT32_MAX;  // that the memory has room for
    std::vector<int32_t> widths;
};

TEST(PagePicture, ASourceWithoutBytesDrawsItselfOnceForEachSize) {
    DrawnSource source;
    EngineBitmap picture, shown;
    picture.setSourceStream(&source);
    for (PixelSize size : {PixelSize{40, 30}, {40, 30}, {20, 15}}) {
        ASSERT_TRUE(preparePictureBitmap(picture, size, {}, shown));
        EXPECT_EQ(shown.getSize(), size);
    }
    // Three requests reach the source twice: the repeated 40 reuses the earlier drawing, while 20
    // is drawn anew, not scaled down from 40.
    EXPECT_THAT(source.widths, testing::ElementsAre(40, 20));

    source.canDraw = false;
    EXPECT_FALSE(preparePictureBitmap(picture, {60, 45}, {}, shown));
}

TEST(PagePicture, IsSmallerWhereTheMemoryIsShortAndTheDrawingTellsWhenItIsLeftOut) {
    // A size that finds no room is halved: room for 39 gives 40, then 20; room for 5 gives 40, 20,
    // 10, 5.
    const struct {
        int32_t widest, shown;
    } cases[] = {{40, 40}, {39, 20}, {5, 5}, {0, 0}};
    for (const auto& expected : cases) {
        DrawnSource source;
        source.widest = expected.widest;
        EngineBitmap picture, shown;
        picture.setSourceStream(&source);
        // Not passed to the call, yet changed by it, so it must exist before; a new one for each
        // case keeps a failure from carrying over.
        const WorkBudget drawing;
        EXPECT_EQ(preparePictureBitmap(picture, {40, 40}, {}, shown), expected.shown > 0);
        EXPECT_EQ(shown.width(), expected.shown);
        EXPECT_EQ(drawing.isWhole(), expected.shown > 0);
    }
}

// RGB 565 has no such orange.
TEST(PagePicture, AColorIsTransparentThoughThePictureIsShownInFewer) {
    constexpr int32_t kSide = 8;
    ByteWriter bmp;
    // The headers take 54 bytes; rows of 8 * 3 = 24 bytes need no padding to a multiple of four.
    bmp.u8('B')
        .u8('M')
        .u32(54 + 3 * kSide * kSide)
        .u32(0)
        .u32(54)
        .u32(40)
        .u32(kSide)
        .u32(kSide)
        .u16(1)
        .u16(24);
    bmp.zeros(24);
    // BMP rows run from the bottom up, so the first eight pixels, with green 200, become row 7,
    // the only opaque one.
    for (int i = 0; i < kSide * kSide; ++i) bmp.u8(0).u8(i < kSide ? 200 : 120).u8(255);
    for (const std::shared_ptr<PictureSource>& owner :
         {std::shared_ptr<PictureSource>(),
          std::shared_ptr<PictureSource>(std::make_shared<DrawnSource>())}) {
        EngineBitmap picture, shown;
        picture.setSourceRecord({.data = SharedBytes::borrowed(bmp.data()), .picture = owner});
        ASSERT_TRUE(preparePictureBitmap(picture, {kSide, kSide}, {.transparentColor = 0x0078FF}, shown));
        ASSERT_TRUE(shown.mask());
        for (int32_t y = 0; y < kSide; ++y) EXPECT_EQ(shown.mask()->row(y)[3], y == kSide - 1 ? 255 : 0) << y;
    }
}

TEST(PagePicture, AMirrorImageIsAsSmoothAsThePicture) {
    constexpr int32_t kWidth = 70, kHeight = 40;
    EngineBitmap picture;
    picture.setPixels(RandomPicture(7, 4, 16));
    const auto drawn = [&](FlipMode flip) {
        EngineBitmap page;
        page.create(kWidth, kHeight);
        RasterPainter painter;
        painter.attachBitmap(&page);
        painter.state.flip = flip;
        EXPECT_TRUE(DrawPagePicture(painter, picture, {0, 0, kWidth, kHeight}, {}));
        return page.pixels();
    };
    const PixelBlockPtr upright = drawn(FlipMode::none), mirrored = drawn(FlipMode::horizontal);
    for (int32_t y = 0; y < kHeight; ++y)
        for (int32_t x = 0; x < kWidth; ++x)
            for (const int channel : {0, 6, 11}) {  // in 32 steps each
                // Green starts at bit 5, so a shift by 6 drops its lowest bit and leaves five,
                // like the other two.
                const auto level = [&](const PixelBlock& page, int32_t column) {
                    return page.row16(y)[column] >> channel & 31;
                };
                ASSERT_NEAR(level(*mirrored, kWidth - 1 - x), level(*upright, x), 1) << x << ", " << y;
            }
}

}  // namespace
}  // namespace kx

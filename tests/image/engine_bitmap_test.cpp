/*
 * Checks how an EngineBitmap shares, moves, copies and restores its pixels. A block has an owner
 * and may have borrowers; the tests tell them apart by isBorrowed() and by comparing block
 * addresses while a block passes from one bitmap to the next. Further tests cover the limits set
 * by the size of the block, by locked pixels and by pixels on the platform's heap, then snapshots
 * and the source bytes that a PictureSource hands over.
 */
#include "engine/image/bitmap/engine_bitmap.h"

#include "engine/image/bitmap/bitmap_snapshot.h"
#include "engine/image/bitmap/picture_source.h"
#include "tests/image/test_picture.h"

namespace kx {
namespace {

int32_t CornerOf(const EngineBitmap& bitmap) { return PixelAt(*bitmap.pixels(), 0, 0); }

// The order in which bitmaps that share a block go away must not matter.
TEST(EngineBitmap, SharesPixelsSafely) {
    EngineBitmap screen;
    {
        // The owner lives in an inner scope, so that it is destroyed while screen still borrows
        // its block. The checks after the scope read the block through the borrower.
        EngineBitmap page;
        ASSERT_TRUE(page.createWithMask(30, 20));
        page.fill(kRawPixel | 0x1234);
        ASSERT_TRUE(screen.borrowFrom(page));
        screen.fill(kRawPixel | 0x4321);
        EXPECT_EQ(CornerOf(page), 0x4321);
        // A borrower may write into the block, but not change its size, and the refusal leaves it
        // a borrower.
        EXPECT_FALSE(screen.setVisibleSize(10, 10));
        EXPECT_TRUE(screen.isBorrowed());
    }
    EXPECT_EQ(CornerOf(screen), 0x4321);
    EXPECT_TRUE(screen.mask());

    EngineBitmap taker;
    // Taking from a borrower passes on the borrowed state, not ownership. It also empties screen,
    // which is why the second attempt below finds nothing to take.
    ASSERT_TRUE(taker.takePixels(screen));
    EXPECT_TRUE(taker.isBorrowed());
    EXPECT_FALSE(screen.hasPixels());
    EXPECT_FALSE(taker.takePixels(screen));
}

TEST(EngineBitmap, MovesPixelsByAssigning) {
    EngineBitmap original, copy;
    ASSERT_TRUE(original.createWithMask(5, 5));
    const PixelBlock* block = original.pixels().get();

    // With true as the last argument both bitmaps keep the block: copy becomes its owner and
    // original stays on as a borrower. With false, as further down, an owner gives its block away.
    EXPECT_TRUE(copy.assign(original, false, true));
    EXPECT_EQ(copy.pixels().get(), block);
    EXPECT_FALSE(copy.isBorrowed());
    EXPECT_TRUE(original.isBorrowed());

    // From a borrower comes a copy.
    EngineBitmap second;
    EXPECT_TRUE(second.assign(original, false, false));
    EXPECT_NE(second.pixels().get(), block);
    EXPECT_FALSE(second.isBorrowed());
    EXPECT_TRUE(second.mask());

    EngineBitmap third;
    EXPECT_TRUE(third.assign(copy, false, false));
    EXPECT_FALSE(copy.hasPixels());
    // Assigning a bitmap to itself has to leave it alone, as moving the block out would empty the
    // very bitmap that is to receive it.
    EXPECT_TRUE(third.assign(third, false, false));
    EXPECT_EQ(third.pixels().get(), block);
}

TEST(EngineBitmap, CopiesIntoAPictureOfTheSameForm) {
    EngineBitmap source, same, other;
    source.setPixels(RandomPicture(7, 5, 8));
    same.setPixels(RandomPicture(7, 5, 8, 2));
    // This mask has to be gone after assignPixels(), because source has none, even though the
    // block of pixels itself is kept and overwritten.
    same.setMask(DibCreateMask(7, 5, MaskFill::opaque));
    const PixelBlock* block = same.pixels().get();
    EXPECT_TRUE(same.assignPixels(source));
    EXPECT_EQ(same.pixels().get(), block);
    EXPECT_FALSE(same.mask());
    EXPECT_TRUE(other.assignPixels(source));
    for (const EngineBitmap* copy : {&same, &other}) {
        EXPECT_EQ(copy->pixels()->palette, source.pixels()->palette);
        EXPECT_TRUE(HasPixels(*copy->pixels(),
                              [&](int32_t x, int32_t y) { return PixelAt(*source.pixels(), x, y); }));
    }
    EXPECT_FALSE(other.assignPixels(EngineBitmap(), true));
}

TEST(EngineBitmap, ShowsASmallerPictureInItsBlock) {
    EngineBitmap bitmap;
    ASSERT_TRUE(bitmap.create(9, 8, 1));  // two bytes a row
    EXPECT_TRUE(bitmap.setVisibleSize(-1, -1));
    EXPECT_FALSE(bitmap.setVisibleSize(1, 72));  // as many pixels, more bytes
    // What counts is the bytes: 8 by 16 are 128 pixels instead of 72, but at one byte a row they
    // fit the 16 bytes of the block.
    EXPECT_TRUE(bitmap.setVisibleSize(8, 16));
    EXPECT_EQ(bitmap.getImageSize(), 16u);
    EXPECT_TRUE(bitmap.setVisibleSize(3, 3));
    EXPECT_TRUE(bitmap.setVisibleSize(-1, -1));
    EXPECT_EQ(bitmap.getSize(), (PixelSize{9, 8}));
    EXPECT_FALSE(bitmap.setVisibleSize(0, 5));
}

TEST(EngineBitmap, KeepsPixelsOfThePlatformToItself) {
    EngineBitmap bitmap(PixelHeap::platform), other;
    ASSERT_TRUE(bitmap.create(4, 4) && other.create(8, 8));
    // Whatever would swap the block for another is refused here, and so is giving it away. Copying
    // with assignPixels() still works, even from a picture of another size.
    EXPECT_FALSE(bitmap.attachPixels(DibCreateEngine(2, 2)));
    EXPECT_FALSE(bitmap.borrowFrom(other));
    EXPECT_FALSE(bitmap.takePixels(other));
    EXPECT_FALSE(bitmap.assign(other, false, true));
    EXPECT_EQ(bitmap.detachPixels(), nullptr);
    EXPECT_TRUE(bitmap.assignPixels(other));
    EXPECT_EQ(bitmap.width(), 8);
}

TEST(EngineBitmap, StaysWhenItsOwnPixelsAreAttached) {
    EngineBitmap bitmap;
    ASSERT_TRUE(bitmap.createWithMask(4, 4));
    // The block is already there, so its mask and its owner stay as they were; the lock is still
    // applied.
    EXPECT_TRUE(bitmap.attachPixels(bitmap.pixels(), Ownership::borrowed, true));
    EXPECT_TRUE(bitmap.isLocked() && bitmap.mask());
    EXPECT_FALSE(bitmap.isBorrowed());
}

TEST(EngineBitmap, LeavesLockedPixelsAlone) {
    EngineBitmap bitmap;
    bitmap.setPixels(DibCreateEngine(4, 4), Ownership::owned, true);
    bitmap.fill(0xFFFFFF);
    EXPECT_EQ(CornerOf(bitmap), 0);
    EXPECT_FALSE(bitmap.setVisibleSize(2, 2));
}

TEST(EngineBitmap, ComesBackFromASnapshot) {
    EngineBitmap bitmap;
    bitmap.setPixels(RandomPicture(40, 30, 4));
    bitmap.setMask(DibCreateMask(40, 30, MaskFill::opaque));
    PixelBlockPtr before = bitmap.pixels();
    // The bare snapshot leaves out the mask. Restoring it second shows that it also removes the
    // mask which the whole one has just brought back.
    auto whole = bitmap.takeSnapshot(), bare = bitmap.takeSnapshot(true);

    ASSERT_TRUE(bitmap.restoreSnapshot(*whole));
    EXPECT_EQ(bitmap.pixels()->palette, before->palette);
    EXPECT_TRUE(HasPixels(*bitmap.pixels(), [&](int32_t x, int32_t y) { return PixelAt(*before, x, y); }));
    EXPECT_TRUE(HasPixels(*bitmap.mask(), [](int32_t, int32_t) { return 255; }));
    EXPECT_TRUE(bitmap.mask()->isMask);
    ASSERT_TRUE(bitmap.restoreSnapshot(*bare));
    EXPECT_FALSE(bitmap.mask());
    EXPECT_EQ(EngineBitmap().takeSnapshot(), nullptr);
}

TEST(EngineBitmap, AsksItsPictureForTheBytesOnce) {
    struct Picture : PictureSource {
        int reads = 0;
        bool loadBitmap(const DecodeOptions&, EngineBitmap&, bool) override { return false; }
        SharedBytes getData() override {
            ++reads;
            return SharedBytes(HeapBlock::zeroed(10));
        }
    } picture;
    EngineBitmap bitmap, copy;
    bitmap.setSourceStream(&picture);
    // With false the bitmap hands out bytes that it already has and does not ask the picture, so
    // the result is empty before the first real read.
    EXPECT_FALSE(bitmap.getSourceData(false));
    EXPECT_EQ(bitmap.getSourceData().size(), 10u);
    EXPECT_EQ(bitmap.getSourceData().size(), 10u);
    EXPECT_EQ(picture.reads, 1);

    // The bytes outlive the bitmap that read them.
    ASSERT_TRUE(copy.assign(bitmap, true, true));
    bitmap.clear();
    EXPECT_EQ(copy.getSourceData().data()[9], 0);
    EXPECT_EQ(copy.getSourcePicture(), &picture);
    EXPECT_FALSE(bitmap.setSourceBuffer({}));
}

}  // namespace
}  // namespace kx

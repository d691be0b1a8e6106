/*
 * Checks how pictures are pooled, loaded, framed and painted, also when memory is short or the
 * data is damaged. Most tests make a small picture in two colours, put it in the document's pool,
 * wrap it in a picture frame and look for the colours on the painted page, which shows whether it
 * was turned, mirrored or cropped. Others hand a frame a picture source of their own. Heap limit
 * and screen size are state of the whole process, so a test that changes them has to put them
 * back.
 */
#include <gtest/gtest.h>

#include "engine/common/errors.h"
#include "engine/common/memory/heap_account.h"
#include "engine/common/scoped_value.h"
#include "engine/common/screen.h"
#include "engine/image/bitmap/image_attributes.h"
#include "engine/image/bitmap/picture_source.h"
#include "engine/image/codec/image_load.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame_turns.h"
#include "tests/image/test_picture.h"
#include "tests/support/independent.h"
#include "tests/xwp/painted_document.h"

namespace kx {
namespace {

using Page = PaintedDocument;

// Of 40 by 20 pixels, one colour on each side.
PooledImage AddPicture(Page& document, uint32_t left, uint32_t right) {
    // The whole bitmap gets the left colour first, then the right half is painted over it.
    EngineBitmap bitmap;
    bitmap.create(40, 20);
    bitmap.fill(left);
    DibFillRect(*bitmap.pixels(), 20, 0, 20, 20, right, 255);
    // The picture goes through a file so that the pool gets encoded data, as from a real document.
    // The folder lives until the return value has been made, after the file was read.
    const TestFolder folder;
    EXPECT_TRUE(bitmap.saveToFile(folder / "a.bmp", kFormatBmp));
    return document.m_ImagePool->addImage(LoadPictureFile(folder / "a.bmp"));
}

TEST(PicturePool, KeepsEqualPicturesOnceAndOthersOfTheSameSizeApart) {
    Page document;
    PooledImage first = AddPicture(document, Page::kRed, Page::kBlue);
    const PooledImage other = AddPicture(document, Page::kBlue, Page::kRed);
    // The same pixels encode to the same bytes, and the pool answers with the image it already
    // has. `other` has the same size in bytes, so a comparison of sizes would not do.
    EXPECT_EQ(AddPicture(document, Page::kRed, Page::kBlue), first);
    EXPECT_NE(other->m_nId, first->m_nId);

    // The number is read before `first` is moved away, because the handle can't be asked
    // afterwards.
    const int32_t id = first->m_nId;
    // The frame made here is a temporary that ends with the statement, and `first` was moved into
    // it. From then on the clone is the only holder, so resetting it must take the picture out of
    // the pool.
    std::unique_ptr<CFrame> copy = XwpCreatePictureFrame(document, std::move(first))->clone();
    EXPECT_TRUE(document.m_ImagePool->findById(id));
    copy.reset();
    EXPECT_FALSE(document.m_ImagePool->findById(id));
    EXPECT_EQ(document.m_ImagePool->getImages(), std::vector{other});
}

TEST(PicturePool, HasMorePicturesThanMemory) {
    constexpr size_t kPicture = 1 << 20;
    constexpr int32_t kCount = 40;
    const auto bytesOf = [](int32_t number) {
        HeapBlock bytes = HeapBlock::zeroed(kPicture);
        // The pictures differ in their last byte only, so equality has to be judged over the full
        // length.
        bytes.data()[kPicture - 1] = static_cast<uint8_t>(number);
        return SharedBytes(std::move(bytes));
    };
    Page document;
    // There is room for ten pictures beyond what is used already, yet forty are added. At least
    // thirty of them can't be in memory and have to be fetched again when they are asked for.
    const ScopedValue limit(g_HeapAccount.limit, g_HeapAccount.used() + 10 * kPicture);
    std::vector<PooledImage> pictures;
    for (int32_t i = 0; i < kCount; ++i) pictures.push_back(document.m_ImagePool->addImage(bytesOf(i)));
    // Picture 3 has to be recognised even if its bytes are no longer in memory.
    EXPECT_EQ(document.m_ImagePool->addImage(bytesOf(3)), pictures[3]);
    for (int32_t i = 0; i < kCount; ++i) {
        // The bytes are let go at the end of each round, so reading all forty stays within the
        // limit too.
        const SharedBytes bytes = pictures[i]->m_pPicture->getEncodedData();
        ASSERT_EQ(bytes.size(), kPicture);
        EXPECT_EQ(bytes.data()[kPicture - 1], i);
    }
}

TEST(PictureFrames, ShowTheWordsThatADocumentHasForAPictureThatIsMissing) {
    Page document;
    CLine& line = document.addParagraph(u"a", {.size = 400, .size2 = 400, .textColor = Page::kBlue});
    const VxRect place{1000, 1000, 3000, 2000};
    CPictureFrame& picture = document.addFloating(XwpCreatePictureFrame(document, nullptr), place);
    picture.m_bPictureMissing = true;
    // The replacement text takes its look from the line that the frame is anchored in, which is
    // why blue is looked for below.
    picture.m_pAnchorLine = &line;
    // Without words for the picture, the only blue is the paragraph above the frame.
    EXPECT_LT(BoundsOfColor(document.paint(), Page::kBlue).bottom, place.top);
    picture.m_strTag = RefString(u"HHH");
    for (const DocumentType type : {DocumentType::html, DocumentType::note, DocumentType::docx}) {
        document.m_nTypeCode = type;
        EXPECT_GT(BoundsOfColor(document.paint(), Page::kBlue).bottom, place.top);
    }
    // The tag is still set, but slides don't show it.
    document.m_bSlides = true;
    EXPECT_LT(BoundsOfColor(document.paint(), Page::kBlue).bottom, place.top);
}

TEST(PictureFrames, ShowAPhotoAsTheCameraWasHeld) {
    EngineBitmap bitmap;
    bitmap.create(40, 20);
    bitmap.fill(Page::kRed);
    DibFillRect(*bitmap.pixels(), 20, 0, 20, 20, Page::kBlue, 255);
    // 11811 pixels per metre are 300 dpi and 5906 are 150. The photo is turned by a quarter, so
    // the two change places along with width and height: 40 by 20 at 300 by 150 becomes 20 by 40
    // at 150 by 300.
    bitmap.pixels()->xPelsPerMeter = 11811;
    bitmap.pixels()->yPelsPerMeter = 5906;
    constexpr char kTurnedToTheRight = 6;
    const TestFolder folder;
    WriteTestFile(folder / "a.jpg", AsPhoto(TextOf(bitmap.encodeToBuffer(kFormatJpeg)), kTurnedToTheRight));
    Page document;
    PooledImage photo = document.m_ImagePool->addImage(LoadPictureFile(folder / "a.jpg"));
    ImageInfo info;
    ASSERT_TRUE(photo->m_pPicture->getImageInfo(info));
    EXPECT_EQ(PixelSize(info.width, info.height), PixelSize(20, 40));
    EXPECT_EQ(std::pair(info.xDpi, info.yDpi), std::pair(150, 300));
    document.addFloating(XwpCreatePictureFrame(document, std::move(photo)), {1000, 1000, 2000, 3000});
    const EngineBitmap page = document.paint();
    // A quarter turn to the right brings the left side to the top, so red is above blue.
    EXPECT_EQ(PureColorAt(page, {1500, 1200}), Page::kRed);
    EXPECT_EQ(PureColorAt(page, {1500, 2800}), Page::kBlue);
}

TEST(PictureFrames, APhotoWithoutRoomToTurnItIsRefused) {
    const TestFolder folder;
    const std::string photo = PlainJpeg({8000, 6000});
    constexpr char kAsStored = 1, kUpsideDown = 3;
    // Measured once the photo has been made, so that its bytes count as used and the 4 MiB below
    // are really free.
    const size_t limit = EngineHeapLimit(), used = limit - EngineHeapFreeBytes();
    for (const char orientation : {kAsStored, kUpsideDown}) {
        WriteTestFile(folder / "a.jpg", AsPhoto(photo, orientation));
        SetEngineHeapLimit(used + (4 << 20));
        // A photo that is shown as stored can stay encoded and fits. Turning one means decoding 48
        // million pixels, far more than 4 MiB, and then the loader returns null.
        EXPECT_EQ(LoadPictureFile(folder / "a.jpg") == nullptr, orientation == kUpsideDown);
        // The limit is raised again in each round, or the next file could not be prepared.
        SetEngineHeapLimit(limit);
    }
}

TEST(PictureFrames, APhotoThatHasRoomOnlyWithFewerPixelsHasEnoughForTheScreen) {
    const TestFolder folder;
    constexpr char kOnItsSide = 6;
    WriteTestFile(folder / "a.jpg", AsPhoto(PlainJpeg({4000, 3000}), kOnItsSide));
    const int32_t width = GetScreenWidth(), height = GetScreenHeight();
    const size_t limit = EngineHeapLimit(), used = limit - EngineHeapFreeBytes();
    // The first number is the short side of the screen, the second the free memory in MiB. The 12
    // million pixels don't fit into any of these, but a smaller version does if 700 are enough.
    // For 2800 it would have to be too large, and the photo is refused.
    for (const auto& [shortSide, room] : {std::pair{700, 8}, {700, 5}, {2800, 8}}) {
        SetScreenSize(shortSide, 4000);
        SetEngineHeapLimit(used + (room << 20));
        const std::unique_ptr<CPictureData> photo = LoadPictureFile(folder / "a.jpg");
        SetEngineHeapLimit(limit);
        ImageInfo info;
        EXPECT_EQ(photo && photo->getImageInfo(info), shortSide == 700);
        // After a refusal `info` is as it was constructed, so only zero is asked of it.
        EXPECT_GE(info.height, photo ? shortSide : 0);
        // The stored photo is wider than high, so this holds only if the smaller version was
        // turned as well.
        EXPECT_LE(info.width, info.height);
    }
    SetScreenSize(width, height);
}

TEST(PictureFrames, AreStretchedMirroredTurnedAndCropped) {
    const VxRect place(1000, 1000, 3000, 2000);
    const VxPoint left(1200, 1500), right(2800, 1500);
    Page document;
    CPictureFrame& picture = document.addFloating(
        XwpCreatePictureFrame(document, AddPicture(document, Page::kRed, Page::kBlue)), place);
    const auto colorsAt = [&](VxPoint a, VxPoint b) {
        const EngineBitmap page = document.paint();
        return std::pair(PureColorAt(page, a), PureColorAt(page, b));
    };
    for (const bool isCutToForm : {true, false}) {
        // The picture is drawn both cut to an ellipse and plain, and both ways have to agree. The
        // plain one comes last because the crops below are made without a form.
        picture.m_pShapeAttr = isCutToForm ? CPresetShape::create(CPresetShape::kEllipse, place) : nullptr;
        if (isCutToForm) picture.m_pShapeAttr->m_bUprightBox = true;
        EXPECT_EQ(colorsAt(left, right), std::pair(Page::kRed, Page::kBlue));
        picture.flipHorizontal();
        EXPECT_EQ(colorsAt(left, right), std::pair(Page::kBlue, Page::kRed));
        // In a mirrored frame the angle runs the other way: blue is at the left and goes to the
        // bottom, not to the top.
        picture.setRotation(90);
        EXPECT_EQ(colorsAt({2000, 700}, {2000, 2300}), std::pair(Page::kRed, Page::kBlue));
        // Mirroring what is seen swaps left and right only, and the two colours now lie above each
        // other, so nothing changes. It also undoes the first flip, which leaves the frame as the
        // next round expects it.
        picture.flipHorizontal();
        EXPECT_EQ(colorsAt({2000, 700}, {2000, 2300}), std::pair(Page::kRed, Page::kBlue));
        picture.setRotation(0);
    }

    // `cropTo` stores the crop and returns the rectangle, which has to be set separately. The wish
    // is limited to the picture: from 2000 on, half of the 1000 to 3000 is cut off at the left,
    // hence 0.5.
    picture.setRect(picture.cropTo({2000, 0, 9000, 9000}));
    EXPECT_EQ(picture.getPictureAttr().crop, (ImageCrop{.left = 0.5}));
    EXPECT_EQ(colorsAt(left, {2200, 1500}), std::pair(Page::kWhite, Page::kBlue));
    // Asked for more than there is, it finds the full extent again from the cropped one: 1000 wide
    // with half cut off is 2000 wide. The crop is gone then, but the rectangle is still the small
    // one until `setRect`.
    EXPECT_EQ(picture.cropTo({0, 0, 9000, 9000}), place);
    EXPECT_FALSE(picture.getPictureAttr().crop);

    picture.setRect(place);
    picture.flipHorizontal();
    setSeenAngle(picture, 90);
    // The crop is given in the frame's upright coordinates. In a mirrored picture their left half
    // is the right half of the image, so `right` becomes 0.5. The rectangle returned must also
    // have another centre, as the part that is kept has to stay at the bottom of the turned
    // picture.
    picture.setRect(picture.cropTo({2000, 0, 9000, 9000}));
    EXPECT_EQ(picture.getPictureAttr().crop, (ImageCrop{.right = 0.5}));
    EXPECT_EQ(colorsAt({2000, 700}, {2000, 2300}), std::pair(Page::kWhite, Page::kRed));
}

TEST(PictureFrames, ShowTheFillOfTheirFormWhereThePictureIsClear) {
    const VxRect place(1000, 1000, 3000, 2000);
    Page document;
    CPictureFrame& picture = document.addFloating(
        XwpCreatePictureFrame(document, AddPicture(document, Page::kRed, Page::kBlue)), place);
    picture.setPictureAttr({.transparentColor = Page::kRed});
    picture.m_pShapeAttr = CPresetShape::create(CPresetShape::kEllipse, place);
    picture.m_pShapeAttr->m_Fill.setColor(Page::kGreen);
    const EngineBitmap page = document.paint();
    // Red is the transparent colour, and this point lies inside the ellipse, so its fill shows
    // through.
    EXPECT_EQ(PureColorAt(page, {1400, 1500}), Page::kGreen);
    EXPECT_EQ(PureColorAt(page, {2600, 1500}), Page::kBlue);
}

TEST(PictureFrames, InALineOfAnExactHeightDoNotCoverTheTextAbove) {
    Page document;
    document.addParagraph(u"above", {});
    CParaAttr exact;
    exact.lineRule = LineRule::exact;
    exact.lineValue = 500;
    CLine& line = document.addParagraph(u"", {}, exact);
    CFrame& picture = document.addFloating(
        XwpCreatePictureFrame(document, AddPicture(document, Page::kRed, Page::kRed)), {0, 0, 1000, 1500});
    picture.m_nInlineMode = CFrame::kInline;
    ASSERT_TRUE(attachAnchorAt(picture, &line, 0));
    const VxRect seen = BoundsOfColor(document.paint(), Page::kRed);
    // Standing on the baseline 400 below the top of the line, a picture 1500 high would begin 1100
    // above the line. That part has to be cut off, or it would cover the paragraph before.
    const int32_t top = 200 + line.getTop();
    EXPECT_NEAR(seen.top, top, 10);
    EXPECT_NEAR(seen.bottom, top + 400, 10) << "down to the baseline";
}

TEST(PictureFrames, OneWithoutRoomInTheMemoryDoesNotHideTheOthers) {
    // Declared ahead of the document, which keeps only a pointer to it, and so destroyed after it.
    // The error that `getData` throws must not end the painting of the page.
    struct Large : PictureSource {
        bool loadBitmap(const DecodeOptions&, EngineBitmap&, bool) override { return false; }
        SharedBytes getData() override { throw EngineError(kErrorOutOfMemory, "a large picture"); }
    } large;
    Page document;
    document.addFloating(XwpCreatePictureFrame(document, nullptr), {0, 1000, 1000, 2000})
        .setPictureSource(&large);
    document.addFloating(XwpCreatePictureFrame(document, AddPicture(document, Page::kRed, Page::kBlue)),
                         {1000, 1000, 3000, 2000});
    EXPECT_EQ(PureColorAt(document.paint(), {1200, 1500}), Page::kRed);
}

TEST(PictureFrames, DrawAChartForEachSizeInsteadOfMakingItSmaller) {
    struct Chart : PictureSource {
        bool loadBitmap(const DecodeOptions& size, EngineBitmap& target, bool) override {
            return target.create(size.width, size.height);
        }
        SharedBytes getData() override { return {}; }
    } chart;
    Page document;
    auto& frame = document.addFloating(XwpCreatePictureFrame(document, nullptr), {0, 1000, 3000, 2500});
    frame.setPictureSource(&chart);
    const auto pixelsAt = [&](int32_t width) {
        const EngineBitmap* shown = frame.renderDisplayBitmap({width, width / 2});
        return shown ? shown->width() : 0;
    };
    // Going down to 200 and up to 600 again shows that the bitmap is made anew each time: a scaled
    // or kept one would have another width.
    for (const int32_t width : {600, 200, 600}) EXPECT_EQ(pixelsAt(width), width);
    // They are limited, but not below what the screen shows.
    EXPECT_EQ(pixelsAt(3000), 1500);
    SetScreenSize(1440, 3200);
    EXPECT_EQ(pixelsAt(3000), 3000);
    // Back to no known screen size, or the limit would be higher for the tests that follow.
    SetScreenSize(0, 0);
}

TEST(PictureFrames, ShowThatTheirPictureIsDamaged) {
    Page document;
    // The signature of a PNG with two bytes behind it, so it is recognised as a PNG but has no
    // complete chunk.
    const uint8_t kTorn[] = {0x89, 'P', 'N', 'G', 13, 10, 26, 10, 0, 0};
    const PooledImage image = document.m_ImagePool->addImage(SharedBytes::borrowed(kTorn));
    document.addFloating(XwpCreatePictureFrame(document, image), {1000, 1000, 3000, 2000});
    const EngineBitmap page = document.paint();
    // Ten units are one pixel here, so the row at 150 crosses the middle of the frame, and pixels
    // 100 to 300 are its width. Something must be drawn there in place of the picture.
    const uint16_t* row = page.pixels()->row16(150);
    EXPECT_TRUE(std::any_of(row + 100, row + 300, [](uint16_t pixel) { return pixel != 0xFFFF; }));
}

}  // namespace
}  // namespace kx

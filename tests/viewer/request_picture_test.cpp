/*
 * Checks that pictures opened from a path or from bytes arrive already turned upright. Each test
 * writes an orientation into a sample picture, passes it through PictureFileOf and examines the
 * returned bytes.
 */
#include "engine/viewer/open/request_picture.h"

#include <gtest/gtest.h>

#include "engine/common/screen.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/codec/image_detect.h"
#include "engine/image/codec/image_load.h"
#include "tests/image/test_picture.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

TEST(RequestPicture, APhotoStandsAsTheCameraWasHeld) {
    constexpr char kTurnedToTheRight = 6;
    const std::string photo = AsPhoto(ReadTestFile(KX_TEST_DATA "/image/color.jpg"), kTurnedToTheRight);
    const TestFolder folder;
    WriteTestFile(folder / "a.jpg", photo);
    ImageEvent file, bytes;
    file.path = folder / "a.jpg";
    bytes.data.assign(photo.begin(), photo.end());
    SetScreenSize(5, 5);  // all pixels are kept all the same
    for (const ImageEvent& request : {file, bytes}) {
        ImageInfo info;
        ASSERT_TRUE(GetImageInfo(PictureFileOf(request).span(), info));
        // A quarter turn swaps width and height.
        EXPECT_EQ(PixelSize(info.width, info.height), PixelSize(19, 27));
        // No turn may remain in the file, or the picture would be turned twice.
        EXPECT_EQ(info.turn, PictureTurn());
    }
    SetScreenSize(0, 0);
}

TEST(RequestPicture, AScanIsTurnedWithoutLoss) {
    std::string scan = ReadTestFile(KX_TEST_DATA "/image/strips.tif");
    // The length is given because the bytes contain zeros, at which the text would otherwise end.
    // The value to change follows directly after them.
    const std::string_view orientation("\x12\x01\x03\0\x01\0\0\0", 8);
    constexpr char kUpsideDown = 3;
    scan[scan.find(orientation) + orientation.size()] = kUpsideDown;
    ImageEvent request;
    request.data.assign(scan.begin(), scan.end());
    const SharedBytes turned = PictureFileOf(request);
    EngineBitmap expected, shown;
    // The expected pixels come from turning the scan while decoding; they must match exactly,
    // without tolerance.
    ASSERT_TRUE(expected.decodeMemory(BytesOf(scan), {.standsUpright = true}));
    ASSERT_TRUE(shown.decodeMemory(turned.span(), {}));
    EXPECT_TRUE(
        HasPixels(*shown.pixels(), [&](int32_t x, int32_t y) { return PixelAt(*expected.pixels(), x, y); }));
}

}  // namespace
}  // namespace kx

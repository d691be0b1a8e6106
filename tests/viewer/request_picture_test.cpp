#include "engine/viewer/open/request_picture.h"

#include <gtest/gtest.h>

#include "engine/image/codec/image_detect.h"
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
    for (const ImageEvent& request : {file, bytes}) {
        ImageInfo info;
        ASSERT_TRUE(GetImageInfo(PictureFileOf(request).span(), info));
        EXPECT_EQ(PixelSize(info.width, info.height), PixelSize(19, 27));
        EXPECT_EQ(info.turn, PictureTurn());
    }
}

}  // namespace
}  // namespace kx

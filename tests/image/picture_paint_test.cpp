#include "engine/image/codec/picture_paint.h"

#include <gmock/gmock.h>

#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/bitmap/picture_source.h"
#include "engine/image/codec/image_load.h"

namespace kx {
namespace {

// Like a chart: it has no bytes, and draws itself at any size.
class DrawnSource : public PictureSource {
public:
    bool loadBitmap(const DecodeOptions& options, EngineBitmap& target, bool) override {
        widths.push_back(options.width);
        return canDraw && target.create(options.width, options.height);
    }
    SharedBytes getData() override { return {}; }

    bool canDraw = true;
    std::vector<int32_t> widths;
};

TEST(PagePicture, ASourceWithoutBytesDrawsItselfOnceForEachSize) {
    DrawnSource source;
    EngineBitmap picture, shown;
    picture.setSourceStream(&source);
    for (PixelSize size : {PixelSize{40, 30}, {40, 30}, {20, 15}}) {
        ASSERT_TRUE(PreparePagePicture(picture, size, {}, shown));
        EXPECT_EQ(shown.getSize(), size);
    }
    EXPECT_THAT(source.widths, testing::ElementsAre(40, 20));

    source.canDraw = false;
    EXPECT_FALSE(PreparePagePicture(picture, {60, 45}, {}, shown));
}

}  // namespace
}  // namespace kx

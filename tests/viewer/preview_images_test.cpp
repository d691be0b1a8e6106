/*
 * Draws samples of fonts and borders and checks their pixels. SampleTexts answers for the app and
 * is registered for as long as it lives, so the font test creates it before it draws. Both tests
 * set the document kind of their view to text before they ask for a picture that they compare.
 */
#include "engine/viewer/output/preview_images.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "engine/api/protocol/results.h"
#include "engine/common/platform_java.h"
#include "tests/viewer/view_of_page.h"

namespace kx {

namespace {

class SampleTexts : public AppQueries {
public:
    SampleTexts() { SetAppQueries(this); }
    ~SampleTexts() override { SetAppQueries(nullptr); }
    std::optional<ResourceText> BNativeOnGetResStringID(int32_t) override { return ResourceText{u"Sample"}; }
};

// Copies the pixels, so that one picture can still be compared after others are drawn. Rows follow
// each other without padding.
std::vector<uint16_t> PixelsOf(const PictureResult& picture) {
    return {picture.pixels, picture.pixels + picture.width * picture.height};
}

std::vector<uint16_t> DrawFont(uint16_t size, int32_t zoom, uint32_t flags = 0) {
    return PixelsOf(DrawFontPreview({.font = "Liberation Sans",
                                     .size = size,
                                     .flags = flags,
                                     .width = 120,
                                     .height = 40,
                                     .previewZoom = zoom}));
}

TEST(PreviewImages, FontsHaveTheirSizeAndStyle) {
    SampleTexts texts;
    ViewOfPage view(kA4);
    // Asked before the kind is set to text, this gives no pixels.
    EXPECT_EQ(DrawFontPreview({.width = 9, .height = 9}).pixels, nullptr);
    view->kind = DocumentKind::text;
    const std::vector<uint16_t> plain = DrawFont(12, 75);
    EXPECT_GT(plain.size() - std::ranges::count(plain, 0xFFFF), 50u);
    // Size 0 and a zoom of 5 are replaced by 12 and 75, the values of the plain sample.
    EXPECT_EQ(DrawFont(0, 5), plain);  // the usual size and zoom
    // The zoom is capped, so the largest number gives the same picture as 1000.
    EXPECT_EQ(DrawFont(12, INT32_MAX), DrawFont(12, 1000));
    constexpr uint32_t kBold = 0x400, kItalic = 0x200, kUnderline = 0x100, kStrikeout = 0x80, kRaised = 1;
    // Each style alone has to change the picture; the message names the flag that did not.
    for (const uint32_t flag : {kBold, kItalic, kUnderline, kStrikeout, kRaised})
        EXPECT_NE(DrawFont(12, 75, flag), plain) << flag;
}

TEST(PreviewImages, BordersStandWhereTheyAreChosen) {
    ViewOfPage view(kA4);
    view->kind = DocumentKind::text;
    const PictureResult picture = DrawBorderPreview({.width = 101,
                                                     .height = 51,
                                                     .flags = BorderSample::kHasLines | BorderSample::kFilled,
                                                     .fillColor = 0x0000FF,
                                                     .lines = BorderSample::kLeft | BorderSample::kRight});
    std::string row;
    for (int32_t x = 0; x < picture.width; ++x) {
        // Row 20 of 51 crosses both upright lines. The fill 0x0000FF is red and is read back as
        // 0xF800.
        const uint16_t pixel = picture.pixels[20 * picture.width + x];
        row += pixel == 0 ? '|' : pixel == 0xF800 ? 'r' : pixel == 0xFFFF ? '.' : ' ';
    }
    EXPECT_EQ(row.find('|'), 19u) << row;
    EXPECT_EQ(row.rfind('|'), 80u) << row;
    // Two black pixels in the row, at 19 and 80, mean that each line is one pixel wide.
    EXPECT_EQ(std::ranges::count(row, '|'), 2) << row;
    EXPECT_EQ(row[30], 'r') << row;
}

}  // namespace

}  // namespace kx

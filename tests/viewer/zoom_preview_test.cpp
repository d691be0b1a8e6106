/*
 * Checks how an earlier picture stands in for a new view: DrawMovedText() takes what was drawn at
 * one zoom and origin and puts it where another zoom and origin want it. A black rectangle is
 * moved this way and found again by its pixels.
 */
#include "engine/viewer/view/zoom_preview.h"

#include <gtest/gtest.h>

#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/viewer/paint_xwp/edit_view.h"

namespace kx {
namespace {

constexpr int32_t kDpi = 96;  // 15 twips are a pixel at 100 percent

// A white picture with one black rectangle.
EngineBitmap PictureWith(const VxRect& black) {
    EngineBitmap picture;
    picture.create(200, 300);
    picture.fill(0xFFFFFF);
    DibFillRect(*picture.pixels(), black.left, black.top, black.right - black.left, black.bottom - black.top,
                0, 255);
    return picture;
}

VxRect FindBlack(const EngineBitmap& picture) {
    VxRect found(picture.width(), picture.height(), 0, 0);
    for (int32_t y = 0; y < picture.height(); ++y) {
        for (int32_t x = 0; x < picture.width(); ++x) {
            // In RGB 565 this bit is the highest of red, so a blended pixel at an edge counts as
            // black when it is nearer to black.
            if (picture.pixels()->row16(y)[x] < 0x8000) found.unite({x, y, x + 1, y + 1});
        }
    }
    return found;
}

TEST(ZoomPreview, MovesAndScalesWhatWasDrawn) {
    const VxRect black(100, 100, 140, 160);  // 1500, 1500 to 2100, 2400 twips at 100 percent
    struct Case {
        XwpViewPlace now;
        VxRect place;
    };
    // Origins are twips of the unscaled page. At 200 percent the left edge is (1500 - 1200) / 15 *
    // 2 = 40.
    for (const auto& [now, place] : std::initializer_list<Case>{
             {{100, {0, 0}}, {100, 100, 140, 160}},
             {{200, {1200, 1350}}, {40, 20, 120, 140}},
             {{50, {0, 0}}, {50, 50, 70, 80}},
             {{50, {-750, -1500}}, {75, 100, 95, 130}},  // the view reaches beyond what was drawn
             {{50, {750, 1500}}, {25, 0, 45, 30}},
         }) {
        // The screen starts all black, so a part left unpainted would widen the rectangle that is
        // found.
        EngineBitmap screen = PictureWith({0, 0, 200, 300});
        DrawMovedText(screen, PictureWith(black), {.now = now, .drawn = {100, {0, 0}}}, kDpi);
        EXPECT_EQ(FindBlack(screen), place) << now.zoom << " at " << now.origin.x;
    }
}

}  // namespace
}  // namespace kx

/*
 * Draws page shadows on a bitmap of 9 by 7 pixels and compares the result, as rows of letters,
 * with the picture expected. Draw() puts the settings into the global properties, as
 * DrawPageShadow is not handed them, and clears them again, so no test sees those of another.
 */
#include "engine/viewer/view/page_shadow.h"

#include <gtest/gtest.h>

#include <string>

#include "engine/api/state/globals.h"
#include "engine/image/bitmap/engine_bitmap.h"

namespace kx {
namespace {

// The picture as text: shadow, frame, background of the corners, and what was not drawn on.
std::string Draw(const VxRect& page, uint8_t position, bool hasFrame) {
    ViewerProperties& settings = Globals().properties;
    settings = {.pageEdgeWidth = 2, .pageEdgePosition = position, .pageOutline = hasFrame};
    // The colours come after the assignment above, which would reset them. The low byte is red:
    // 0x0000FF is read back as the RGB 565 pixel 0xF800.
    settings.backgroundColor = 0x00FF00;
    settings.edgeColor = 0x0000FF;
    settings.outlineColor = 0xFF0000;
    EngineBitmap screen;
    screen.create(9, 7);
    DrawPageShadow(screen, page);
    Globals().properties = {};

    std::string picture;
    for (int32_t y = 0; y < 7; ++y) {
        for (int32_t x = 0; x < 9; ++x) {
            const uint16_t pixel = screen.pixels()->row16(y)[x];
            picture += pixel == 0xF800 ? 's' : pixel == 0x07E0 ? '_' : pixel == 0x001F ? '|' : '.';
        }
        picture += '\n';
    }
    return picture;
}

// Position 0 puts the shadow right of and below the page, position 2 left of and above it.
TEST(PageShadow, LiesAtTheCornerThatTheAppWants) {
    const VxRect page(3, 2, 6, 5);
    EXPECT_EQ(Draw(page, 0, false),
              ".........\n"
              ".........\n"
              "......__.\n"
              "......__.\n"
              "......ss.\n"
              "..__ssss.\n"
              "..__ssss.\n");
    EXPECT_EQ(Draw(page, 2, false),
              "ssss__...\n"
              "ssss__...\n"
              "sss......\n"
              "___......\n"
              "___......\n"
              ".........\n"
              ".........\n");
}

TEST(PageShadow, StaysOffSidesWithoutRoom) {
    EXPECT_EQ(Draw({0, 2, 9, 4}, 0, true),
              ".........\n"
              ".........\n"
              ".........\n"
              "|||||||||\n"
              "|||||||||\n"
              "sssssssss\n"
              ".........\n");
    // A page that just fills the screen and one that reaches past it leave no side with room, so
    // the different positions must not show.
    EXPECT_EQ(Draw({0, 0, 9, 7}, 1, true), Draw({-4, -4, 20, 20}, 3, true));
}

}  // namespace
}  // namespace kx

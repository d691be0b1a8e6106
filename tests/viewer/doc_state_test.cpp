/*
 * Checks how the scroll follows a page that grows, and when a page counts as a single canvas. Both
 * depend on the shared globals, so each test resets them at its end.
 */
#include "engine/viewer/view/doc_state.h"

#include <gtest/gtest.h>

#include "engine/api/state/globals.h"

namespace kx {
namespace {

// Growing from 480 to 800 moves the scroll by half of 320, shifted by 2 either way depending on
// the shadow corner. A side that keeps its length does not scroll, nor does a page that grows one
// way and shrinks the other.
TEST(DocState, TheMiddleOfAGrowingPageStays) {
    struct {
        VxPoint from;
        VxPoint to;
        uint8_t shadowCorner;
        VxPoint scroll;
    } cases[] = {
        {{480, 480}, {800, 800}, 0, {-158, -158}},
        {{480, 480}, {800, 800}, 2, {-162, -162}},
        {{480, 480}, {480, 800}, 1, {0, -162}},
        {{480, 800}, {800, 480}, 0, {0, 0}},
    };
    for (const auto& c : cases) {
        Globals().properties.pageEdgePosition = c.shadowCorner;
        PageView view;
        CentreScrollOnGrowth(view, c.from, c.to);
        EXPECT_EQ(view.scroll, c.scroll) << c.to.x << " x " << c.to.y;
    }
    Globals().startAnew();
}

TEST(DocState, PagesOfCellsScrollCellByCell) {
    Globals().document.type = DocumentType::xls;
    PageView view;
    EXPECT_TRUE(IsSingleCanvasView(view));
    // The flag overrides the document type, which alone would make the view a single canvas.
    view.viewFlags = PageView::kSingleBitmap;
    EXPECT_FALSE(IsSingleCanvasView(view));
    Globals().startAnew();
}

}  // namespace
}  // namespace kx

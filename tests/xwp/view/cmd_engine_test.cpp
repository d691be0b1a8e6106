/*
 * Checks how a scrolled and zoomed view finds its visible pages, converts points between page and
 * screen, and limits or centres its origin. The fixture sets page sizes, resolution and view size
 * before updatePages; a test that changes the layout mode calls updatePages again before it moves
 * the view.
 */
#include <gtest/gtest.h>

#include "tests/xwp/painted_document.h"

namespace kx {
namespace {

// Five pages of 400 by 300 pixels in a view of 200 by 400.
class PagesInView : public testing::Test {
protected:
    PagesInView() {
        // These join the page that the document begins with. At a resolution of 144, 4000 units
        // make 400 pixels, ten units to a pixel.
        for (int i = 0; i < 4; ++i) document.m_Pages.append(std::make_unique<CPage>())->m_Size = {4000, 3000};
        view.m_nResX = view.m_nResY = 144;
        view.m_szView = {200, 400};
        view.updatePages();
    }
    std::pair<int32_t, int32_t> visible() const {
        return {view.m_nFirstVisiblePage, view.m_nLastVisiblePage};
    }

    PaintedDocument document;
    CCmdEngine& view = *document.m_CmdEngine;
};

TEST_F(PagesInView, ScrollingFindsTheVisiblePagesAndTheOneUnderAFinger) {
    // Leaves 50 pixels of page 2 at the top, then the whole of page 3 and the beginning of page 4.
    view.setScrollPixels(0, view.lengthToScreenY(view.getPageTop(2)) + 250);
    EXPECT_EQ(visible(), std::pair(2, 4));
    EXPECT_EQ(view.getMostVisiblePage(), 3);
    EXPECT_EQ(view.pageAtScreenPoint({100, 20}), &document.page(2));
    EXPECT_EQ(view.pageAtScreenPoint({100, 390}), &document.page(4));
    // Both coordinates are multiples of ten units, thus whole pixels, and come back without
    // rounding.
    const VxPoint place(1230, 450);
    EXPECT_EQ(view.screenToPagePoint(&document.page(3), view.docToScreenPoint(&document.page(3), place)),
              place);
}

TEST_F(PagesInView, TheViewEndsWithTheDocumentAndCentresANarrowOne) {
    view.gotoPage(5);
    EXPECT_EQ(view.getCurPageNum(), 5);
    EXPECT_EQ(view.getScrollPixels().y, view.lengthToScreenY(view.m_szDoc.y) - 400);

    // Each page is now 100 by 75 pixels, so all five fit in the view, and the spare width is
    // shared between left and right.
    view.setZoom(25);
    view.clampViewOrigin();
    const VxRect page = view.getPageScreenRect(document.page(1));
    EXPECT_NEAR(page.left, 200 - page.right, 1);
    EXPECT_EQ(visible(), std::pair(1, 5));
    view.chooseCurPage(4);
    EXPECT_EQ(view.getMostVisiblePage(), 4) << "where one works, as the others are seen as much";
}

TEST_F(PagesInView, OnePageAtATimeShowsOnlyThat) {
    view.m_nLayoutMode = LayoutMode::singlePage;
    view.updatePages();
    view.gotoPage(3);
    EXPECT_EQ(visible(), std::pair(3, 3));
    const VxRect page = view.getPageScreenRect(document.page(3));
    EXPECT_NEAR(page.top, 400 - page.bottom, 1);
}

}  // namespace
}  // namespace kx

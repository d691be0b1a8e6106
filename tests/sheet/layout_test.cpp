/*
 * Checks to the pixel how rows are placed and scrolled, how anchors become rectangles and back,
 * and how double borders meet. The axis tests lay a sheet out, compare the entries as text, then
 * change the same axis further, so later results rest on the hidden rows, freezing and scrolling
 * set before them.
 */
#include <random>

#include "engine/sheet/layout/anchor.h"
#include "engine/sheet/layout/scroll_axis.h"
#include "tests/formula/book.h"

namespace kx::sheet {
namespace {

// Rows of 20 pixels below 10 of headings, in a window of 100.
struct RowAxis : testing::Test {
    RowAxis() {
        axis.setup(sheet, xlsScrollAxis::Kind::rows, {});
        axis.headerPixels = 10;
        axis.viewExtent = 100;
    }
    // A "|" for the line behind an entry.
    std::string layout() {
        axis.layout();
        std::string text;
        for (const auto& entry : axis.entries())
            text += std::to_string(entry.index) + "@" + std::to_string(entry.start) +
                    (entry.endsSection ? "|" : " ");
        return text;
    }

    TestBook book;
    xlsSheet& sheet = book.sheet();
    xlsScrollAxis axis;
};

TEST_F(RowAxis, LaysOutHiddenFrozenAndBrokenRows) {
    sheet.setRowsHidden(2, 100, true);
    sheet.pageSetup.rowBreaks = {50, 103};
    // Break 50 lies among the hidden rows 2 to 100, so its line falls behind row 1. Row 103 would
    // reach from 90 to 110, past the window's 100, which leaves 102 as the last visible row.
    EXPECT_EQ(layout(), "0@10 1@30|101@50 102@70|103@90 ");
    EXPECT_EQ(axis.lastVisible(), 102);

    axis.setFrozen(0, 1);
    axis.setFirstVisible(200);
    axis.setOffset(5);
    // Row 200 starts at 30 less the offset of 5, but frozen row 0 keeps the pixels up to 29.
    EXPECT_EQ(layout(), "0@10|200@25 201@45 202@65 203@85 ");
    EXPECT_EQ(axis.indexAtPixel(29), 0);
    EXPECT_EQ(axis.indexAtPixel(30), 200);
    EXPECT_EQ(axis.hitTest(55, 256).fraction, 128);
    EXPECT_EQ(axis.pixelSpan(0, 300), (PixelSpan{10, 2044}));

    EXPECT_TRUE(axis.ensureVisible(kLastRow));
    EXPECT_EQ(layout(), "0@10|65533@30 65534@50 65535@70|");
    EXPECT_FALSE(axis.scrollBy(50));
    EXPECT_FALSE(axis.ensureVisible(65534));
}

TEST_F(RowAxis, TellsHowFarItHasScrolled) {
    std::mt19937 dice(3);
    for (int32_t row = 0; row < 300; ++row)
        sheet.setRowHeights(row, row, static_cast<int32_t>(dice() % 4) * 200);
    axis.setFrozen(0, 2);
    axis.layout();
    const int32_t top = axis.pixelSpan(400, 400).start;
    for (int32_t step = 0, scrolled = 0; step < 500; ++step) {
        const int32_t wanted = static_cast<int32_t>(dice() % 200) - 100;
        // Scrolling back stops at the top: with 30 scrolled, a wanted -100 moves only -30, and
        // with nothing scrolled scrollBy returns false.
        const int32_t distance = std::max(wanted, -scrolled);
        EXPECT_EQ(axis.scrollBy(wanted), distance != 0);
        const auto moved = axis.relayout();
        scrolled += distance;
        ASSERT_EQ(moved ? moved->delta : 0, -distance) << step;
        ASSERT_EQ(axis.pixelSpan(400, 400).start, top - scrolled);
    }
}

TEST(SheetAnchors, GoToPixelsAndBack) {
    TestBook book;
    book.sheet().setColumnsHidden(0, 0, true);
    const xlsClientAnchor anchor = anchorFromPositions(3, 40000, 1.5, 2.25).value();
    // The smaller column and row come first. Column 1.5 becomes column 1 and 512 of 1024 parts,
    // row 2.25 becomes row 2 and 64 of 256 parts.
    EXPECT_EQ(anchor, (xlsClientAnchor{{2, 1, 40000, 3}, 512, 64, 0, 0}));
    EXPECT_EQ(anchorToPixels(book.sheet(), anchor), VxRect(40 + 36 - 1, 33 + 45 - 1, 40 + 144, 33 + 800000));
    EXPECT_EQ(pixelsToAnchor(book.sheet(), {36, 45, 144, 800000}), anchor);
    EXPECT_FALSE(anchorFromPositions(0, 0, kColumnCount, 1));
}

TEST(SheetBorders, DoubleLinesMeetInTheCorner) {
    const BorderLine line{BorderStyle::doubleLine, 10};
    std::vector<BorderStroke> strokes;
    xlsBorder{.left = line, .top = line}.draw(strokes, {10, 20, 50, 40});
    const auto stroke = [](VxPoint from, VxPoint to) {
        return BorderStroke{from, to, 1, BorderStroke::kSolid, 10};
    };
    // The outer strokes share the corner (9, 19) and the inner ones (11, 21), so neither pair
    // crosses the other's gap.
    EXPECT_EQ(strokes, (std::vector{stroke({9, 19}, {51, 19}), stroke({11, 21}, {51, 21}),
                                    stroke({9, 19}, {9, 41}), stroke({11, 21}, {11, 41})}));
}

}  // namespace
}  // namespace kx::sheet

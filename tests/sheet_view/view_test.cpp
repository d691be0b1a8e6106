// What the view of a sheet paints, looked at pixel by pixel.
#include <gtest/gtest.h>

#include <random>

#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/sheet/frame/sheet_page.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/shapes/drawing_list.h"
#include "engine/sheet/shapes/shape_factory.h"
#include "engine/sheet/view/auto_fit.h"
#include "engine/sheet/view/sheet_view.h"

namespace kx::sheet {
namespace {

constexpr uint16_t kWhite = 0xFFFF, kYellow = 0xFFE0, kBlack = 0;

xlsSheet& FirstSheet(xlsWorkbook& workbook) {
    workbook.setupDefaults();
    return *workbook.getSheet(0);
}

// Gives the tests a sheet, its view and a bitmap of the view's size, so that layout coordinates
// are also pixel coordinates. Tests change the sheet, call paint() and then look at pixels or at
// row heights, since painting also lets rows grow. box() asks the layout anew, so a rectangle kept
// from before a change shows the old place.
class SheetWindow : public testing::Test {
protected:
    SheetWindow() {
        bitmap.create(480, 320);
        view.resize({480, 320}, 96);
        // Far outside the 480 by 320 pixels, so that the mark of the selection adds no dark pixels
        // to the cells under test.
        sheet.window.selection().selectCell({500, 100});
    }

    std::vector<uint16_t> paint() {
        view.paint(bitmap);
        std::vector<uint16_t> pixels;
        for (int32_t y = 0; y < bitmap.height(); ++y)
            pixels.insert(pixels.end(), bitmap.pixels()->row16(y),
                          bitmap.pixels()->row16(y) + bitmap.width());
        return pixels;
    }
    SheetRect box(const xlsCellRange& cells) { return view.getLayout().cellRect(cells); }
    uint16_t at(int32_t x, int32_t y) { return bitmap.pixels()->row16(y)[x]; }
    // On the grid line right of the cell, above its text and below its border.
    uint16_t edgeOf(const xlsCellRange& cells) { return at(box(cells).right() - 1, box(cells).y + 1); }
    // Dark pixels within its grid lines.
    int32_t ink(const xlsCellRange& cells) {
        const SheetRect area = box(cells);
        int32_t count = 0;
        for (int32_t y = area.y; y < area.bottom() - 1; ++y) {
            // Below 0x8000 the top bit of red is clear. Black counts as ink, while white, yellow
            // and pure red do not, so a filled cell can still have no ink. The last column and row
            // belong to the grid lines and are left out.
            for (int32_t x = area.x; x < area.right() - 1; ++x) count += at(x, y) < 0x8000;
        }
        return count;
    }
    void format(const xlsCellRange& cells, const std::function<void(xlsXF&)>& change) {
        sheet.changeFormats(cells, change);
    }

    const RefString longText = "A text that is far too long for one cell or even for two";
    // The order of these members matters: they are initialised from top to bottom, sheet needs
    // workbook and view needs sheet.
    xlsWorkbook workbook;
    xlsSheet& sheet = FirstSheet(workbook);
    SheetView view{sheet};
    EngineBitmap bitmap;
};

TEST_F(SheetWindow, ATextRunsOverEmptyNeighboursAndANumberNever) {
    sheet.setCellText(0, 0, longText);
    // This value ends the run of the text, which can cover columns 1 and 2 but not 3. So the grid
    // line after column 0 vanishes and the one after column 2 stays.
    sheet.setCellValue(0, 3, true);
    sheet.setCellValue(1, 0, 1e15);
    sheet.applyNumberFormat({1, 0}, 4);
    paint();
    EXPECT_GT(ink({0, 2}), 0);
    EXPECT_EQ(edgeOf({0, 0}), kWhite);
    EXPECT_NE(edgeOf({0, 2}), kWhite);
    EXPECT_GT(ink({1, 0}), 0);
    EXPECT_EQ(ink({1, 1}), 0);

    // A border that it runs over is not drawn, nor is that behind a hidden column.
    format({0, 2}, [&](xlsXF& xf) { xf.border = workbook.addBorder({.left = {BorderStyle::thin}}); });
    // With column 1 hidden, the left border of column 2 lies on the right edge of column 0, where
    // the text passes.
    sheet.setColumnsHidden(1, 1, true);
    paint();
    EXPECT_EQ(edgeOf({0, 0}), kWhite);
    sheet.setColumnsHidden(1, 1, false);
    paint();

    // Also from a cell that is out of sight.
    const int32_t before = ink({0, 2});
    view.setScrollPosition({0, 2});
    paint();
    EXPECT_EQ(ink({0, 2}), before);
}

TEST_F(SheetWindow, ATextThatIsCentredAcrossCellsRunsOverTheirBorders) {
    sheet.setCellText(0, 0, "Centred over four");
    const BorderLine thin{BorderStyle::thin};
    // Columns 1 to 3 are empty but share the alignment, so the text is centred over all four. The
    // inner borders give way to it, and the border after column 3 closes the group.
    format({0, 0, 0, 3}, [&](xlsXF& xf) {
        xf.horizontalAlign = HorizontalAlign::centerAcross;
        xf.border = workbook.addBorder({thin, thin, thin, thin});
    });
    paint();
    EXPECT_EQ(edgeOf({0, 1}), kWhite);
    EXPECT_EQ(edgeOf({0, 3}), kBlack);
}

TEST_F(SheetWindow, TextsThatFitKeepTheirMargin) {
    sheet.setCellText(0, 0, "WWWWWWWWWW");
    format({0, 0}, [&](xlsXF& xf) { xf.shrinkToFit = true; });
    // From right to left, in two fonts.
    const auto runs = std::make_shared<const std::vector<RichRun>>(std::vector<RichRun>{{5, 1}});
    sheet.createCellAt(1, 0).setRichText(RefString(u"\u05E9\u05DC\u05D5\u05DD \u05E2\u05DC"), runs);
    paint();
    for (const xlsCellRange cell : {xlsCellRange(0, 0), xlsCellRange(1, 0)}) {
        EXPECT_GT(ink(cell), 0);
        const SheetRect area = box(cell);
        for (int32_t y = area.y; y < area.bottom() - 1; ++y) EXPECT_EQ(at(area.right() - 2, y), kWhite);
    }
}

TEST_F(SheetWindow, AWideBorderAlongFrozenRowsIsWholeAlsoBeforeHiddenOnes) {
    format({1, 0}, [&](xlsXF& xf) { xf.border = workbook.addBorder({.bottom = {BorderStyle::thick}}); });
    // Rows 0 and 1 are frozen, so the line lies on the seam. It is three pixels thick, and the
    // lowest one falls into the first visible row below, which is row 3 once row 2 is hidden.
    sheet.window.setFrozen({}, 2, 0);
    for (const bool isHidden : {false, true}) {
        sheet.setRowsHidden(2, 2, isHidden);
        paint();
        const SheetRect cell = box({1, 0});
        for (const int32_t y : {-1, 0, 1})
            EXPECT_EQ(at(cell.centerX(), cell.bottom() - 1 + y), kBlack) << isHidden << y;
    }
}

TEST_F(SheetWindow, AMergedBlockIsOneCellWithOneBorder) {
    const xlsCellRange block(1, 1, 3, 2);
    const BorderLine thin{BorderStyle::thin};
    sheet.merged.add(block);
    format(block, [&](xlsXF& xf) { xf.border = workbook.addBorder({thin, thin, thin, thin}); });
    // Just the first cell gets the fill, yet it must cover the whole block. The yellow pixel
    // between columns 1 and 2 shows that neither an inner border nor a grid line is drawn there.
    format({1, 1}, [&](xlsXF& xf) {
        xf.fill = workbook.addFill({xlsFill::kSolid, ExplicitColor(0xFFFF00)});
    });
    paint();
    const SheetRect area = box(block);
    EXPECT_EQ(edgeOf({2, 1}), kYellow);
    EXPECT_EQ(ink(block), 0);
    for (const int32_t x : {area.x - 1, area.right() - 1}) {
        for (const int32_t y : {area.y - 1, area.centerY(), area.bottom() - 1}) EXPECT_EQ(at(x, y), kBlack);
    }
}

TEST_F(SheetWindow, ABlockOnTheEdgeOfFrozenCellsShowsTheMarkOfItsComment) {
    constexpr uint16_t kRed = 0xF800;
    const xlsCellRange block(1, 1, 3, 2);
    sheet.merged.add(block);
    sheet.comments.comments.push_back({.cell = {1, 1}});
    for (const int32_t frozenColumns : {0, 2}) {
        // With two frozen columns the seam runs through the block: column 1 with the comment is
        // frozen, but the corner with the mark is in column 2, which scrolls.
        sheet.window.setFrozen({}, 0, frozenColumns);
        paint();
        EXPECT_EQ(at(box(block).right() - 3, box(block).y + 4), kRed) << frozenColumns;
    }
}

TEST_F(SheetWindow, TheFirstCellsHaveAllTheirBorders) {
    for (const BorderStyle style : {BorderStyle::thin, BorderStyle::thick}) {
        const BorderLine line{style};
        format({0, 0}, [&](xlsXF& xf) { xf.border = workbook.addBorder({line, line, line, line}); });
        paint();
        const SheetRect cell = box({0, 0});
        // No cell comes before row 0 or column 0, so the left and top lines are drawn on the
        // cell's own first pixels, not one pixel earlier as around the merged block above.
        EXPECT_EQ(at(cell.x, cell.centerY()), kBlack);
        EXPECT_EQ(at(cell.centerX(), cell.y), kBlack);
        EXPECT_EQ(ink({0, 1}) > 0, style == BorderStyle::thick);
    }
}

TEST_F(SheetWindow, ABlockKeepsItsBorderWhereItsOuterRowsAndColumnsAreHidden) {
    const xlsCellRange block(1, 1, 4, 4);
    const BorderLine thin{BorderStyle::thin};
    sheet.merged.add(block);
    format({1, 1, 1, 4}, [&](xlsXF& xf) { xf.border = workbook.addBorder({.top = thin}); });
    format({4, 1, 4, 4}, [&](xlsXF& xf) { xf.border = workbook.addBorder({.bottom = thin}); });
    // The rows that carry the borders are hidden, and so is the column of the block's first cell.
    // The lines must move to the edges of rows 2 and 3, which are still visible.
    sheet.setRowsHidden(1, 1, true);
    sheet.setRowsHidden(4, 4, true);
    sheet.setColumnsHidden(1, 1, true);
    paint();
    const SheetRect area = box(block);
    for (const int32_t y : {area.y - 1, area.bottom() - 1}) EXPECT_EQ(at(area.centerX(), y), kBlack);
}

TEST_F(SheetWindow, ABlankThatKeepsWordsTogetherIsAsWideAsAnyOther) {
    sheet.setCellText(0, 0, "12 500 km");
    sheet.setCellText(1, 0, RefString(u"12\u00A0500\u00A0km"));
    EXPECT_EQ(AutoFit(sheet).textWidth({0, 0}), AutoFit(sheet).textWidth({1, 0}));
}

TEST_F(SheetWindow, RowsWithoutAHeightGrowForWrappedText) {
    for (const int32_t row : {1, 2}) sheet.setCellText(row, 0, longText);
    format({1, 0, 2, 0}, [](xlsXF& xf) { xf.wrapText = true; });
    sheet.setRowHeights(2, 2, 400);
    paint();
    EXPECT_GT(sheet.getRowHeight(1), 3 * sheet.getRowHeight(0));
    EXPECT_EQ(sheet.getRowHeight(2), 400);
    EXPECT_EQ(ink({1, 1}), 0);

    // Column 0 becomes wide enough for the text on one line, so row 1 needs no more than an empty
    // row. Column 1 is empty and keeps its width.
    AutoFit(sheet).autoFitColumns(0, 1);
    EXPECT_EQ(AutoFit(sheet).neededHeight(1), sheet.getRowHeight(0));
    EXPECT_EQ(sheet.getColumnWidth(1), sheet.getColumnWidth(2));
}

TEST_F(SheetWindow, AnObjectAtAPlaceOfTheSheetStaysThereWhenRowsGrow) {
    const SheetRect place{600, 2000, 1000, 700};
    std::unique_ptr<xlsShapeBase> object = ShapeFactory(kRectangleShape, sheet);
    // The anchor is tied to cells, so it must be recalculated when row 1, which lies above the
    // object, grows. Otherwise the object would move down with the rows.
    object->anchor = {twipsToAnchor(sheet, place), Placement::free, VxPoint{place.width, place.height}};
    const xlsShapeBase& shape = *xlsDrawingList::of(sheet).append(std::move(object));
    sheet.setCellText(1, 0, longText);
    format({1, 0}, [](xlsXF& xf) { xf.wrapText = true; });
    paint();
    EXPECT_GT(sheet.getRowHeight(1), sheet.getRowHeight(0));
    EXPECT_NEAR(anchorToTwips(sheet, shape.anchor).y, place.y, 2);
}

// The heights are those that files of other programs have.
TEST(FittedRows, HaveRoomForTheLinesOfOtherPrograms) {
    xlsWorkbook workbook;
    workbook.addFont({.name = "Calibri", .height = 220});
    xlsSheet& sheet = FirstSheet(workbook);
    // Font size in twentieths of a point, text, and height needed. Three lines at size 220 take 3
    // * 300 = 900, and two at 280 take 2 * 375 = 750. An empty text counts as one line.
    const std::tuple<int32_t, const char*, int32_t> cases[] = {
        {220, "one\ntwo\nthree", 900}, {280, "one\ntwo", 750}, {280, "", 375}, {220, "", 300}};
    for (const auto& [size, text, height] : cases) {
        sheet.setCellText(1, 0, text);
        sheet.changeFormats({1, 0}, [&](xlsXF& xf) {
            xf.font = workbook.addFont({.name = "Calibri", .height = size});
            xf.wrapText = true;
        });
        EXPECT_EQ(AutoFit(sheet).neededHeight(1), height) << size << text;
    }
}

TEST_F(SheetWindow, RowsGrowForTheTitleAboveSeveralColumnsButNotForOneOverSeveralRows) {
    const auto largeFont = workbook.addFont({.name = "Arial", .height = 600});
    for (const xlsCellRange& block : {xlsCellRange(1, 0, 1, 3), xlsCellRange(3, 0, 4, 3)}) {
        sheet.setCellText(block.firstRow, 0, longText);
        sheet.merged.add(block);
        format(block, [&](xlsXF& xf) {
            xf.font = largeFont;
            xf.wrapText = true;
        });
    }
    paint();
    EXPECT_GT(sheet.getRowHeight(1), 600);
    EXPECT_LT(sheet.getRowHeight(1), 1200);  // one line
    EXPECT_EQ(sheet.getRowHeight(3), sheet.getRowHeight(0));
}

TEST_F(SheetWindow, FrozenCellsStayAndARightToLeftSheetIsMirrored) {
    sheet.window.selection().selectCell({2, 1});
    view.toggleFreezePanes();
    const SheetRect frozen = box({1, 0});
    EXPECT_EQ(view.scrollByPixels({100, 1000}), VxPoint(100, 1000));
    EXPECT_EQ(box({1, 0}), frozen);
    // The result is the distance really scrolled: after 100 and 1000 pixels forward, no more than
    // that can be taken back.
    EXPECT_EQ(view.scrollByPixels({-500, -5000}), VxPoint(-100, -1000));
    EXPECT_FALSE(view.canScroll({-1, -1}));

    sheet.window.rightToLeft = true;
    EXPECT_EQ(box({1, 0}).right(), 480 - frozen.x);
    // Mirroring takes pixel x to 479 - x in a window 480 pixels wide. Scrolling to the left now
    // leads to further columns, so it is possible from the start.
    EXPECT_EQ(view.getLayout().hitTest({479 - frozen.x, frozen.y}), (CellPosition{1, 0}));
    EXPECT_TRUE(view.canScroll({-1, 0}));
}

TEST_F(SheetWindow, FormulasAreShownInColumnsOfTwiceTheWidth) {
    paint();
    const SheetRect usual = box({0, 0});
    sheet.window.showFormulas = true;
    paint();
    EXPECT_EQ(box({0, 0}).width, 2 * usual.width);
    EXPECT_EQ(box({0, 0}).x, usual.x);
}

TEST_F(SheetWindow, ZoomingKeepsTheCellUnderTheFingers) {
    view.scrollByPixels({1000, 5000});
    const VxPoint focus(box({255, 16}).centerX(), box({255, 16}).centerY());
    // Each zoom starts from the result of the one before, so rounding errors could add up and move
    // the focus to another cell.
    for (const int32_t zoom : {400, 50, 173, 100}) {
        view.setZoom(zoom, focus);
        EXPECT_EQ(view.getLayout().hitTest(focus), (CellPosition{255, 16})) << zoom;
    }
}

TEST_F(SheetWindow, AfterAnyScrollingAndZoomingThePictureIsThatOfAFreshView) {
    // The seed is fixed and the standard defines the sequence, so each run gives the same sheet.
    // Later cells may overwrite earlier ones, as 400 draws share 60 * 20 = 1200 places.
    std::mt19937 random(7);
    for (int32_t i = 0; i < 400; ++i) {
        const CellPosition cell{static_cast<int32_t>(random() % 60), static_cast<int32_t>(random() % 20)};
        sheet.setCellValue(cell.row, cell.col, i % 3 ? xlsOperand(i * 1234.5) : xlsOperand(longText));
        format(xlsCellRange(cell), [&](xlsXF& xf) {
            xf.horizontalAlign = static_cast<HorizontalAlign>(random() % 8);
            xf.rotation = random() % 4 ? 0 : static_cast<uint8_t>(random());
            xf.shrinkToFit = random() % 5 == 0;
            xf.border = workbook.addBorder({.left = {static_cast<BorderStyle>(random() % 14)}});
        });
    }
    sheet.setColumnsHidden(4, 5, true);
    // Painting can make rows grow. The heights must be settled before the first picture, or the
    // last one could not be compared with it.
    AutoFit(sheet).autoFitRows(0, kLastRow, AutoFit::Rows::all);
    const std::vector<uint16_t> fresh = paint();
    for (int32_t i = 0; i < 30; ++i) {
        view.scrollByPixels(
            {static_cast<int32_t>(random() % 400) - 150, static_cast<int32_t>(random() % 900) - 300});
        view.setZoom(static_cast<int32_t>(50 + random() % 350), {200, 100});
        // True for i = 1, 6 and so on up to 26. The last pass has i = 29, and 29 % 5 is 4, so the
        // sheet ends left to right, as in the first picture.
        sheet.window.rightToLeft = i % 5 == 1;
        paint();
    }
    view.setZoom(100);
    // Scrolling stops at the edges, so the extreme values serve to reach the first and later the
    // last cells from wherever the view is.
    view.scrollByPixels({INT32_MIN, INT32_MIN});
    EXPECT_TRUE(paint() == fresh);

    view.scrollByPixels({INT32_MAX, INT32_MAX});
    paint();
    EXPECT_EQ(view.getLayout().rows.lastVisible(), kLastRow);
    EXPECT_FALSE(view.canScroll({1, 1}));
}

TEST_F(SheetWindow, PaperHasWhatThereIsToSeeOrWhatTheUserHasChosen) {
    const auto fill = [&](const xlsCellRange& cells) {
        const auto yellow = static_cast<uint16_t>(workbook.addFill({xlsFill::kSolid, ExplicitColor(0xFFFF)}));
        format(cells, [&](xlsXF& xf) { xf.fill = yellow; });
    };
    sheet.setCellValue(1, 1, 7);
    // Neither this empty cell nor the fill across 256 columns extends the paper, but a fill on two
    // cells does: row 5 and column 3 become the last ones.
    sheet.createCellAt(40, 250);  // formatted like all others
    EXPECT_EQ(fitForPaper(sheet), std::vector{xlsCellRange(0, 0, 1, 1)});
    fill({0, 0, 0, 255});  // a coloured line, as older files have it
    EXPECT_EQ(fitForPaper(sheet), std::vector{xlsCellRange(0, 0, 1, 1)});
    fill({5, 2, 5, 3});
    EXPECT_EQ(fitForPaper(sheet), std::vector{xlsCellRange(0, 0, 5, 3)});

    const auto define = [&](const char* text, std::u16string_view cells) {
        xlsDefinedName& name = workbook.appendName();
        name.setNameText(text);
        name.setSheet(1);
        ASSERT_TRUE(name.setDefinition(cells));
    };
    define("Print_Area", u"Sheet1!$B$2:$C$9");
    define("Print_Titles", u"Sheet1!$A:$A,Sheet1!$3:$4");
    EXPECT_EQ(fitForPaper(sheet), std::vector{xlsCellRange(1, 1, 8, 2)});
    // This adds a second name beside the first, and its ranges follow those of the first. Results
    // count from 0: $E$1:$F$2 gives rows 0 to 1 and columns 4 to 5.
    define("Print_Area", u"Sheet1!$E$1:$F$2,Sheet1!$A$9");
    EXPECT_EQ(fitForPaper(sheet),
              (std::vector{xlsCellRange(1, 1, 8, 2), xlsCellRange(0, 4, 1, 5), xlsCellRange(8, 0, 8, 0)}));
    const PrintTitles titles = getPrintTitles(sheet);
    EXPECT_EQ((std::array{titles.rows.first, titles.rows.count, titles.columns.first, titles.columns.count}),
              (std::array{2, 2, 0, 1}));
    EXPECT_EQ(getPrintTitles(sheet, 1000).rows.count, 0) << "they leave no room for the other cells";

    // The titles come first, and only the piece's own cells after them.
    sheet.setCellText(2, 0, longText);
    const SheetRect title = box({2, 0});
    // Title rows 2 and 3 come first, then rows 20 and 21, all taken to be as high as row 2. So the
    // strips checked below hold the long text, nothing, the x of row 20 and again nothing, because
    // the x of row 22 lies outside the piece.
    SheetPiece piece{.cells = {20, 1, 21, 2}, .medium = xlsSheetLayout::Medium::paper};
    piece.titleRows = titles.rows;
    piece.titleColumns = titles.columns;
    sheet.setCellText(20, 1, "x");
    sheet.setCellText(22, 1, "x");
    paintSheetPiece(sheet, piece, bitmap);
    const auto inkBetween = [&](int32_t top, int32_t bottom) {
        int32_t count = 0;
        for (int32_t y = top; y < bottom; ++y)
            for (int32_t x = 0; x < bitmap.width(); ++x) count += at(x, y) < 0x8000;
        return count;
    };
    EXPECT_GT(inkBetween(0, title.height), 0);
    EXPECT_EQ(inkBetween(title.height, 2 * title.height), 0);
    EXPECT_GT(inkBetween(2 * title.height, 3 * title.height), 0);
    EXPECT_EQ(inkBetween(3 * title.height, bitmap.height()), 0);
}

}  // namespace
}  // namespace kx::sheet

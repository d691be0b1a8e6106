/*
 * Checks that formulas go on naming the same cells when cells, rows, columns or sheets are
 * inserted, deleted or moved. Two tests draw random layouts from fixed seeds and compare with a
 * result reached another way: a sum taken straight from the numbers, or a second book changed step
 * by step. The others enter a few formulas, make a change and compare the printed text, some also
 * the value. Shift goes through calls that adjust references themselves, while Move shifts the
 * cells and then adjusts the references as a second step.
 */
#include "engine/sheet/formula/reference_change.h"

#include <random>
#include <ranges>

#include "engine/sheet/model/cells/shift_cells.h"
#include "tests/formula/book.h"

namespace kx::sheet {
namespace {

void Shift(TestBook& book, const xlsCellRange& cells, ShiftAxis axis, bool inserts) {
    if (inserts)
        insertCells(book.sheet(), cells, axis);
    else
        deleteCells(book.sheet(), cells, axis);
}

// The cells go first, so that formulas among them are adjusted at their new place. The target is
// given by its first cell alone.
void Move(TestBook& book, const xlsCellRange& cells, int32_t rows, int32_t columns) {
    book.sheet().cells.moveCells(cells, rows, columns);
    book.engine().adjustReferences(ReferenceChange::move(book.sheet(), cells, book.sheet(),
                                                         cells.firstRow + rows, cells.firstCol + columns));
}

// Every cell of a grid has a number of its own, so a sum shows which cells a reference names.
TEST(ReferenceChanges, EveryReferenceGoesOnNamingItsCells) {
    constexpr int32_t kSide = 12;
    std::mt19937 random(5);
    const auto randomRange = [&] {
        const auto any = [&] { return static_cast<int32_t>(random() % kSide); };
        xlsCellRange range{any(), any(), any(), any()};
        range.normalize();
        return range;
    };
    // Cubes make it unlikely that two different blocks have the same sum, and the sum over all 144
    // cells, 108,993,600, is still exact in a double.
    const auto weight = [](int32_t row, int32_t column) { return std::pow(row * kSide + column + 1, 3); };

    for (int round = 0; round < 600; ++round) {
        TestBook book;
        for (int32_t row = 0; row < kSide; ++row)
            for (int32_t column = 0; column < kSide; ++column)
                book.sheet().setCellValue(row, column, weight(row, column));
        const xlsCellRange named = randomRange();
        xlsStringBuffer text = u"SUM(";
        AppendRangeRefA1(text, named, {random() % 2 == 0, random() % 2 == 0},
                         {random() % 2 == 0, random() % 2 == 0});
        // Z30 lies outside the 12 by 12 grid, so a change can push the formula along but never
        // delete it.
        book.enter("Z30", Utf16ToUtf8(text + u")"));

        const xlsCellRange lines = randomRange();
        // Four rounds go through the cases in turn: delete rows, insert rows, delete columns,
        // insert columns.
        const bool inserts = round % 2;
        const bool ofRows = round % 4 < 2;
        const xlsCellRange changed = ofRows ? xlsCellRange::wholeRows(lines.firstRow, lines.lastRow)
                                            : xlsCellRange::wholeColumns(lines.firstCol, lines.lastCol);
        Shift(book, changed, ofRows ? ShiftAxis::Vertical : ShiftAxis::Horizontal, inserts);

        double sum = 0;
        // After an insertion the reference must still cover all its old numbers, after a deletion
        // those that are left. SUM(B2:C3) with row 2 deleted gives 26^3 + 27^3 = 37259.
        for (int32_t row = named.firstRow; row <= named.lastRow; ++row)
            for (int32_t column = named.firstCol; column <= named.lastCol; ++column)
                sum += inserts || !changed.contains(row, column) ? weight(row, column) : 0;
        book.workbook.recalculate();
        xlsOperand result;
        book.sheet().cells.forEachCell(xlsCellRange::wholeSheet(),
                                       [&](int32_t, int32_t, const xlsCell& cell) {
                                           if (cell.hasFormula()) result = cell.value();
                                       });
        // Each weight is at least 1, so a sum of 0 means that all the named cells were deleted.
        ASSERT_EQ(result, sum > 0 ? xlsOperand(sum) : CellError::Ref)
            << Utf16ToUtf8(text) << " in round " << round;
    }
}

std::string NameOf(const xlsCellRange& range) {
    xlsStringBuffer name;
    AppendRangeRefA1(name, range, {}, {});
    return Utf16ToUtf8(name);
}

TEST(ReferenceChanges, SeveralBlocksAreDeletedLikeOneAfterAnother) {
    constexpr int32_t kSide = 12;
    std::mt19937 random(6);
    const auto any = [&](int32_t end) { return static_cast<int32_t>(random() % end); };
    for (int round = 0; round < 200; ++round) {
        const ShiftAxis axis = round % 2 ? ShiftAxis::Vertical : ShiftAxis::Horizontal;
        xlsCellRange columns(0, any(kSide), 0, any(kSide));
        columns.normalize();
        if (round % 4 == 3) columns = xlsCellRange::wholeRows(0, 0);
        std::vector<xlsCellRange> blocks;
        // The blocks come in rising order with at least one row between them: after a block in
        // rows 1 to 2 the next begins at row 4 or later.
        for (int32_t row = any(4); row < kSide; row += 2 + any(4)) {
            blocks.push_back({row, columns.firstCol, row + any(2), columns.lastCol});
            row = blocks.back().lastRow;
        }

        TestBook together, oneByOne;
        for (int i = 0; i < 40; ++i) {
            xlsCellRange named(any(kSide), any(kSide), any(kSide), any(kSide));
            named.normalize();
            const std::string cell = NameOf({any(kSide), any(kSide)});
            for (TestBook* book : {&together, &oneByOne}) book->enter(cell, NameOf(named));
        }
        for (TestBook* book : {&together, &oneByOne})
            for (int32_t row = 0; row < kSide; ++row) book->sheet().rowRuns.setSize(row, row, 100 + row);
        deleteCells(together.sheet(), blocks, axis);
        // Goes from the last block up, since deleting an earlier one first could shift the cells
        // of a later one away from its coordinates.
        for (const xlsCellRange& block : std::views::reverse(blocks))
            deleteCells(oneByOne.sheet(), block, axis);

        for (int32_t row = 0; row < kSide; ++row) {
            ASSERT_EQ(together.sheet().rowRuns.getSize(row), oneByOne.sheet().rowRuns.getSize(row));
            for (int32_t column = 0; column < kSide; ++column) {
                const std::string cell = NameOf({row, column});
                ASSERT_EQ(together.formula(cell), oneByOne.formula(cell)) << cell << " in round " << round;
            }
        }
    }
}

TEST(ReferenceChanges, OnlyWhatLiesWhollyInTheWayShifts) {
    TestBook book({"One", "Two"});
    book.enter("Two!A1", "SUM(One!B2:B9,One!B2:C9,One!B:B,One!B5:B65536,One!B65536,B5)");
    book.workbook.defineName("Here", u"One!$B$5+One!$B5");
    // Two cells go in at B3:B4, so only column B shifts, from row 3 down. B2:C9 stays because
    // column C does not shift, B5:B65536 keeps its end on the last row, and B65536 is pushed off
    // the sheet.
    Shift(book, {2, 1, 3, 1}, ShiftAxis::Vertical, true);
    EXPECT_EQ(book.formula("Two!A1"), "SUM(One!B2:B11,One!B2:C9,One!B:B,One!B7:B65536,#REF!,B5)");
    EXPECT_EQ(book.workbook.getName(0)->getFormulaText(), "One!$B$7+One!$B5");
}

TEST(ReferenceChanges, AMoveTakesReferencesAlongAndEndsThoseThatItOverwrites) {
    TestBook book;
    book.enter("H1", "A1+A5+SUM(A1:A3)+SUM(A1:B1)");
    book.enter("B1", "H9+A1");
    // A1:B1 goes to A5:B5. What stood in A5 is overwritten, so its reference ends; A1:A3 stays, as
    // only a part of it moves.
    Move(book, {0, 0, 0, 1}, 4, 0);
    EXPECT_EQ(book.formula("H1"), "A5+#REF!+SUM(A1:A3)+SUM(A5:B5)");
    EXPECT_EQ(book.formula("B5"), "H9+A5");
    Move(book, {2, 0}, 1, 0);
    EXPECT_EQ(book.formula("H1"), "A5+#REF!+SUM(A1:A4)+SUM(A5:B5)");
}

TEST(ReferenceChanges, AMoveStretchesNoReferenceOverItsOwnFormula) {
    TestBook book;
    book.set("A1", 1);
    book.set("A2", 2);
    book.set("A3", 3);
    book.enter("A4", "SUM(A1:A3)");
    book.enter("B4", "SUM(A1:A3)");
    book.enter("A5", "A1:A3", {.arrayBlock = xlsCellRange(4, 0, 5, 0)});
    // A3 goes to A8. Stretched to A1:A8, the formulas in A4 and in A5:A6 would take in their own
    // cells, so only the one in B4 follows.
    Move(book, {2, 0}, 5, 0);
    EXPECT_EQ(book.formula("A4"), "SUM(A1:A3)");
    EXPECT_EQ(book.formula("A6"), "A1:A3");
    EXPECT_EQ(book.formula("B4"), "SUM(A1:A8)");
    book.set("A2", 5);
    EXPECT_EQ(book.value("A4"), 6);
}

TEST(ReferenceChanges, AnAreaWhoseEdgeIsMovedIntoItsMidstKeepsTheOtherCells) {
    TestBook book;
    book.enter("J9", "SUM(A1:A5)+SUM(A1:E1)");
    for (const int32_t edge : {4, 0}) {
        Move(book, {edge, 0}, 2 - edge, 0);
        Move(book, {0, edge}, 0, 2 - edge);
        EXPECT_EQ(book.formula("J9"), "SUM(A1:A5)+SUM(A1:E1)");
    }
    Move(book, {4, 0}, 2, 0);
    EXPECT_EQ(book.formula("J9"), "SUM(A1:A7)+SUM(A1:E1)");
}

TEST(ReferenceChanges, AMoveToAnotherSheetNamesTheSheets) {
    TestBook book({"One", "Two"});
    book.enter("C1", "A1");
    // No cells are moved here: the formula is put by hand into E5, where A2 would land, but is
    // parsed as if it still stood in A2.
    book.sheet(1).setCellFormula(4, 4, parseFormulaText(u"B1+A1", book.site("A2")));
    book.engine().adjustReferences(ReferenceChange::move(book.sheet(), {0, 0, 1, 0}, book.sheet(1), 3, 4));
    EXPECT_EQ(book.formula("C1"), "Two!E4");
    EXPECT_EQ(book.formula("Two!E5"), "One!B1+E4");
}

TEST(ReferenceChanges, AnArrayFormulaMovesAsOne) {
    TestBook book;
    book.set("A2", 3);
    book.enter("C4", "A1:A2*2", {.arrayBlock = xlsCellRange(3, 2, 4, 2)});
    // The new row 3 pushes the block from C4:C5 to C5:C6, while A1:A2 lies above it and stays. C6
    // shows the second element, 3 * 2 = 6.
    Shift(book, xlsCellRange::wholeRows(2, 2), ShiftAxis::Vertical, true);
    EXPECT_EQ(book.formula("C6"), "A1:A2*2");
    EXPECT_EQ(book.value("C6"), 6);
    EXPECT_EQ(book.sheet().getCell(4, 2)->formula(), book.sheet().getCell(5, 2)->formula());
}

TEST(ReferenceChanges, SheetsComeGoAndMove) {
    TestBook book({"Home", "Aa", "Bb", "Cc", "Dd"});
    book.enter("A1", "Bb!A1+SUM(Aa:Cc!A1)+SUM(Bb:Dd!A1)");
    book.workbook.insertSheets(1, 2);
    EXPECT_EQ(book.formula("A1"), "Bb!A1+SUM(Aa:Cc!A1)+SUM(Bb:Dd!A1)");
    // The two inserted sheets have moved Bb from index 2 to 4. The reference to Bb alone is lost,
    // but the span Bb:Dd draws its end in to Cc.
    book.workbook.deleteSheets(4, 1);
    EXPECT_EQ(book.formula("A1"), "#REF!A1+SUM(Aa:Cc!A1)+SUM(Cc:Dd!A1)");
    EXPECT_EQ(book.value("A1"), CellError::Ref);
    book.workbook.moveSheets(5, 1, 1);
    EXPECT_EQ(book.formula("A1"), "#REF!A1+SUM(Aa:Cc!A1)+SUM(Dd:Cc!A1)");
}

}  // namespace
}  // namespace kx::sheet

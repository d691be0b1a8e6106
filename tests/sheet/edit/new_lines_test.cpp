// Lines that are added to lists: what is typed, pasted or copied into new rows counts, and changes no others.
#include "engine/api/protocol/events_objects.h"
#include "engine/sheet/chart/object/chart_object.h"
#include "engine/sheet/shapes/drawing_list.h"
#include "tests/sheet/edit/edited_book.h"

namespace kx::sheet {
namespace {

// Sends a workbook the events of a user and checks how formulas, charts and tables take in rows
// and columns that are inserted, pasted or typed. The tests fill cells, select lines, insert, cut
// or paste, and then compare formulas as text: in what entries returns, a bar parts rows, a space
// parts cells and _ is an empty cell. The helpers share text, which copy sets and pasteAt sends,
// so a copy has to come before a paste of its text. Formulas that have to grow often stand beside
// others that have to stay.
class NewLine : public EditedBook {
protected:
    // With inserts false the same event deletes the selected rows. Its result is not asserted, so
    // a refusal shows only in the entries compared afterwards.
    void insertRows(const char* rows, bool inserts = true) {
        select(rows);
        ask(EventCode::insertRows, SheetInsertEvent{.kind = 1, .insert = inserts});
    }
    // A failed ASSERT leaves only this helper, not the test, and text then keeps what an earlier
    // copy gave.
    void copy(const char* from) {
        select(from);
        ASSERT_EQ(ask(EventCode::copy), kDone);
        text = result.clipboard.text;
    }
    void pasteAt(const char* address) {
        select(address);
        ASSERT_EQ(ask(EventCode::paste, ClipboardEvent{.text = text}), kDone);
    }
    // What has just been done is one step.
    void undoAndRedo(const std::string& before, const char* cells) {
        const std::string after = entries(cells);
        ask(EventCode::undo);
        EXPECT_EQ(entries(cells), before);
        ask(EventCode::redo);
        EXPECT_EQ(entries(cells), after);
    }
    std::string text;
};

TEST_F(NewLine, CopiedFormulasFollowWhatShiftsBeforeTheyArePasted) {
    fill("A1:C5", {"Rent", "600", "=B1/$B$4", "Food", "300", "=B2/$B$4", "Fun", "100", "=B3/$B$4", "Sum",
                   "=SUM(B1:B3)", "", "", "", "=SUM(C1:C3)"});
    copy("2:2");
    // The sum moves from B4 to B5 after the copy, so the pasted formula has to read $B$5, while
    // its B2 becomes B3 because it lands one row lower.
    insertRows("3:3");
    pasteAt("A3");
    EXPECT_EQ(entries("C2:C4"), "=B2/$B$5|=B3/$B$5|=B4/$B$5");
    ask(EventCode::undo);
    ask(EventCode::undo);
    pasteAt("A7");
    EXPECT_EQ(entries("C7"), "=B7/$B$4") << "the row was taken back";

    // Now the insert comes first: at the copy, Food is in row 4 and the sum in B6. A copy is no
    // step, so the undo takes back the insert and the sum returns to B4.
    insertRows("1:2");
    copy("4:4");
    ask(EventCode::undo);
    pasteAt("A8");
    EXPECT_EQ(entries("C8"), "=B8/$B$4") << "and so was one from before the copy";
    ask(EventCode::undo);
    ask(EventCode::redo);
    EXPECT_EQ(entries("C8"), "=B8/$B$4");

    copy("B4:B5");
    // The copied sum grows from B1:B3 to B1:B4 and moves to B5, so in E5 it has to take in four
    // cells, not three.
    insertRows("2:2");
    pasteAt("E5");
    EXPECT_EQ(entries("E5"), "=SUM(E1:E4)");
    insertRows("5:5", false);
    pasteAt("F5");
    EXPECT_EQ(entries("F5"), "=SUM(F1:F4)") << "of a cell that is gone";

    showSheet(1);
    fill("A1:B4", {"1", "=A1", "2", "=B1+A2", "3", "=B2+A3", "4", "=B3+A4"});
    copy("3:3");
    // The copied row moves down to row 4, where it reads =B2+A4. Carried from there to row 3 it
    // would give =B1+A3; the distances at the time of the copy have to count.
    insertRows("3:3");
    pasteAt("A3");
    EXPECT_EQ(entries("B3:B5"), "=B2+A3|=B2+A4|=B4+A5") << "room above the copied row";
}

// Each formula goes from A3 to A5. A range in a function grows if it ends in A2, right above the
// new rows, even the single cell of MAX(A2). SUM(A1:A1) ends one row earlier and A2*1.1 has no
// function, so both stay.
TEST_F(NewLine, ATotalTakesInRowsThatAreInsertedRightAboveIt) {
    fill("A1:B2", {"1", "2", "3", "4"});
    for (const auto& [total, after] : {std::pair("=SUM(A1:A2)", "=SUM(A1:A4)"),
                                       {"=SUM($A$1:$A$2)*1.1", "=SUM($A$1:$A$4)*1.1"},
                                       {"=SUMIF(B1:B2,\">1\",A1:A2)", "=SUMIF(B1:B4,\">1\",A1:A4)"},
                                       {"=MAX(A2)", "=MAX(A2:A4)"},
                                       {"=SUM(A1:A1)", "=SUM(A1:A1)"},
                                       {"=A2*1.1", "=A2*1.1"}}) {
        fill("A3:C3", {total, "", "=SUM(B1:B2)"});
        insertRows("3:4");
        EXPECT_EQ(entries("A5"), after);
        EXPECT_EQ(entries("C5"), "=SUM(B1:B4)");
        ask(EventCode::undo);
        EXPECT_EQ(entries("A3"), total) << "one step";
    }
    enter("A4", "=SUM(A1:A2)");
    enter("A3", "5");
    EXPECT_EQ(entries("A4"), "=SUM(A1:A2)") << "what is typed changes no formula";
}

TEST_F(NewLine, ALastLineThatIsMovedBetweenTheOthersLeavesTheTotalWhole) {
    fill("A1:A6", {"Amount", "300", "500", "40", "20", "=SUM(A2:A5)"});
    insertRows("3:3");
    select("A6");
    ask(EventCode::cut);
    // The 20 comes from A6, the last cell of A2:A6. A range that followed its moved corner would
    // end in A3 and lose the 500 and 40; whole, it gives 300 + 20 + 500 + 40 = 860.
    pasteAt("A3");
    EXPECT_EQ(shown("A3:A7"), "20|500|40|_|860");
    EXPECT_EQ(entries("A7"), "=SUM(A2:A6)");
}

TEST_F(NewLine, ANewFirstRowCountsBelowAHeading) {
    fill("A1:C4", {"All", "=SUM(A3:A4)", "", "Amount", "So far", "", "1", "=SUM(A$3:A3)", "", "2",
                   "=SUM(A$3:A4)", ""});
    enter("A5", "=SUM(A3:A4)");
    // A plain shift would turn A3:A4 into A4:A5. Below the text in A2 the start stays at row 3
    // instead, for the total, the sum in B1 and the running sums alike.
    insertRows("3:3");
    EXPECT_EQ(entries("A1:B6"),
              "All =SUM(A3:A5)|Amount So far|_ _|1 =SUM(A$3:A4)|2 =SUM(A$3:A5)|=SUM(A3:A5) _");
    enter("A2", "2026");
    insertRows("3:3");
    EXPECT_EQ(entries("A7"), "=SUM(A4:A6)") << "a number may be an amount";
}

TEST_F(NewLine, CountsOnceWhereTheGrandTotalBeginsWithItsTotal) {
    fill("A1:A7", {"Cost", "=B2*2", "", "=SUM(A2:A3)", "=A4*0.2", "=SUM(A4:A5)", "=MAX(A4:A5)"});
    // The new A4 belongs to the first total, now in A5. The grand total has to begin at A5: from
    // A4 on, a 10 typed there would count twice, once by itself and once within A5.
    insertRows("4:4");
    EXPECT_EQ(entries("A4:A8"), "_|=SUM(A2:A4)|=A5*0.2|=SUM(A5:A6)|=MAX(A5:A6)");
}

TEST_F(NewLine, AChartShowsANewFirstRowBelowItsHeadings) {
    fill("A1:B3", {"Month", "Sales", "Jan", "3", "Feb", "5"});
    select("A1:B3");
    ASSERT_EQ(ask(EventCode::insertChart, InsertChartEvent{.seriesIn = 1}), kDone);
    frame->selection().clearShapes();
    // Shifted only, the series would show B3:B4. Values and categories have to start at row 2
    // together, or labels and amounts would no longer match.
    insertRows("2:2");
    const auto* chart = chart::xlsChartObject::of(xlsDrawingList::of(sheet()).objects().front().get());
    EXPECT_EQ(NameOf(chart->refs[0][chart::ValueKind::values].areas(sheet()).at(0).range), "B2:B4");
    EXPECT_EQ(NameOf(chart->refs[0][chart::ValueKind::categories].areas(sheet()).at(0).range), "A2:A4");
}

TEST_F(NewLine, AverageOfTheLastRowsStaysOne) {
    fill("A1:B6", {"Km", "Last two", "1", "", "2", "=AVERAGE(A2:A3)", "3", "=AVERAGE(A3:A4)", "=SUM(A2:A4)",
                   "", "", ""});
    // Both the first average and the sum begin right below the heading, but only the sum takes in
    // the new row; each average keeps its two cells.
    insertRows("2:2");
    EXPECT_EQ(entries("B4:B5"), "=AVERAGE(A3:A4)|=AVERAGE(A4:A5)");
    EXPECT_EQ(entries("A6"), "=SUM(A2:A5)");
}

TEST_F(NewLine, AColumnInsertedRightBeforeTheTotalCounts) {
    fill("A1:D3", {"a", "1", "2", "=SUM(B1:C1)", "b", "3", "4", "=SUM(B2:C2)", "", "=SUM(B1:B2)",
                   "=SUM(C1:C2)", "=SUM(B3:C3)"});
    select("D:D");
    ask(EventCode::insertColumns, SheetInsertEvent{.kind = 1, .insert = true});
    EXPECT_EQ(entries("E1:E3"), "=SUM(B1:D1)|=SUM(B2:D2)|=SUM(B3:D3)");
    // Unlike a new row below a heading, a new column after the texts in A stays out: the amounts
    // move to C:E and the total only follows them.
    select("B:B");
    ask(EventCode::insertColumns, SheetInsertEvent{.kind = 1, .insert = true});
    EXPECT_EQ(entries("F1"), "=SUM(C1:E1)") << "codes stand before the amounts";
}

TEST_F(NewLine, ATotalLeavesOutWhatOnlyStandsBesideItsAmounts) {
    fill("A1:E2", {"Rent", "", "10", "20", "=SUM(C1:D1)", "Food", "", "1", "2", "=SUM(C2:D2)"});
    fill("B1:B2", {"4711", "2026"});
    EXPECT_EQ(entries("E1:E2"), "=SUM(C1:D1)|=SUM(C2:D2)") << "codes before the months";

    showSheet(1);
    fill("A1:B5", {"Hotel", "300", "Train", "100", "Persons", "", "Total", "=SUM(B1:B2)", "Each", "=B4/B3"});
    // The 4 is typed between the amounts and their total. If it counted, B5 would be 404 / 4 = 101
    // instead of 400 / 4 = 100.
    enter("B3", "4");
    EXPECT_EQ(entries("B4"), "=SUM(B1:B2)");
    EXPECT_EQ(shown("B5"), "100");
}

TEST_F(NewLine, WhatNamesTheSameCellsAsTheTotalGoesAlong) {
    fill("A1:C5", {"Sum", "Share", "So far", "1", "=A2/SUM(A$2:A$3)", "=SUM(A$2:A2)", "3", "=A3/SUM(A$2:A$3)",
                   "=SUM(A$2:A3)", "=SUM(A2:A3)", "", "", "=AVERAGE(A2:A3)"});
    showSheet(1);
    enter("A1", "=SUM(Sheet1!A2:A3)");
    showSheet(0);
    // C3 names the same cells as the total, A2:A3, but is a running sum that ends in its own row,
    // so it stays while the shares, the average and the sum on the other sheet grow.
    insertRows("4:4");
    enter("A4", "4");
    EXPECT_EQ(entries("A2:C4"), "1 =A2/SUM(A$2:A$4) =SUM(A$2:A2)|3 =A3/SUM(A$2:A$4) =SUM(A$2:A3)|4 _ _");
    EXPECT_EQ(entries("A5:A6"), "=SUM(A2:A4)|=AVERAGE(A2:A4)");
    showSheet(1);
    EXPECT_EQ(shown("A1"), "8");
    showSheet(0);
    insertRows("2:2");
    enter("A2", "10");
    EXPECT_EQ(entries("A6:A7"), "=SUM(A2:A5)|=AVERAGE(A2:A5)") << "a first line";
    enter("A1", "2026");
    insertRows("2:2");
    enter("A2", "10");
    EXPECT_EQ(entries("A7"), "=SUM(A3:A6)") << "not below a heading";
}

TEST_F(NewLine, NothingIsWrittenIntoCellsThatNobodyTouched) {
    fill("B1:B5", {"1", "2", "3", "", "=SUM(B1:B3)"});
    enter("B4", "=SUM(B1:B3)");
    EXPECT_EQ(entries("B4:B5"), "=SUM(B1:B3)|=SUM(B1:B3)");

    fill("D1:F5", {"Number", "Price", "Sum", "3", "2", "=D2*E2", "1", "5", "=D3*E3", "4", "6", "=D4*E4", "7",
                   "8", ""});
    enter("F3", "");
    // The copy sets text for both pastes and leaves E3 selected for the cut. The value that
    // returns to E3 must not fill the cleared F3 as a new entry would.
    copy("E3");
    ask(EventCode::cut);
    pasteAt("E9");
    select("E9");
    ask(EventCode::cut);
    pasteAt("E3");
    insertRows("3:3");
    fill("D3:E3", {"2", "2"});
    EXPECT_EQ(entries("F2:F6"), "=D2*E2|_|_|=D5*E5|_") << "put back, inserted, and below the list";
}

TEST_F(NewLine, OfATableGetsTheFormulasOfItsColumns) {
    fill("H1:J2", {"Number", "Price", "Sum", "2", "3", "=H2*I2"});
    ASSERT_TRUE(addTable(sheet(), {.name = "Sales", .range = Cells("H1:J2")}));
    enter("L1", "=SUM(Sales[Sum])");
    fill("H3:I3", {"4", "5"});
    EXPECT_EQ(entries("J3"), "=H3*I3");
    EXPECT_EQ(shown("L1"), "26");
    // The pasted row is a copy of 4 * 5, so the column sums to 6 + 20 + 20 = 46 only if the table
    // has grown to row 4.
    copy("H3:J3");
    pasteAt("H4");
    EXPECT_EQ(shown("L1"), "46") << "pasted below it";

    insertRows("2:3");
    EXPECT_EQ(entries("J2:J4"), "=H2*I2|=H3*I3|=H4*I4");
    undoAndRedo("=H2*I2|=H3*I3|=H4*I4", "J2:J4");
    enter("J3", "");
    enter("H3", "1");
    EXPECT_EQ(entries("J3"), "_") << "an old row";
    // With a sum in the last row of the table, an entry in row 7 must bring neither this sum nor
    // the product of the other rows into J7.
    enter("J6", "=SUM(J2:J5)");
    enter("H7", "1");
    EXPECT_EQ(entries("J7"), "_") << "a formula of one row is not the column's";
}

}  // namespace
}  // namespace kx::sheet

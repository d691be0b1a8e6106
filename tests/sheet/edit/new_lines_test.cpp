// Lines that are added to lists: what is typed, pasted or copied into new rows counts.
#include "engine/api/protocol/events_objects.h"
#include "engine/sheet/chart/object/chart_object.h"
#include "engine/sheet/shapes/drawing_list.h"
#include "tests/sheet/edit/edited_book.h"

namespace kx::sheet {
namespace {

class NewLine : public EditedBook {
protected:
    void insertRows(const char* rows, bool inserts = true) {
        select(rows);
        ask(EventCode::insertRows, SheetInsertEvent{.kind = 1, .insert = inserts});
    }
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
    insertRows("3:3");
    pasteAt("A3");
    EXPECT_EQ(entries("C2:C4"), "=B2/$B$5|=B3/$B$5|=B4/$B$5");
    ask(EventCode::undo);
    ask(EventCode::undo);
    pasteAt("A7");
    EXPECT_EQ(entries("C7"), "=B7/$B$4") << "the row was taken back";

    insertRows("1:2");
    copy("4:4");
    ask(EventCode::undo);
    pasteAt("A8");
    EXPECT_EQ(entries("C8"), "=B8/$B$4") << "and so was one from before the copy";
    ask(EventCode::undo);
    ask(EventCode::redo);
    EXPECT_EQ(entries("C8"), "=B8/$B$4");

    copy("B4:B5");
    insertRows("2:2");
    pasteAt("E5");
    EXPECT_EQ(entries("E5"), "=SUM(E1:E4)");
    insertRows("5:5", false);
    pasteAt("F5");
    EXPECT_EQ(entries("F5"), "=SUM(F1:F4)") << "of a cell that is gone";

    showSheet(1);
    fill("A1:B4", {"1", "=A1", "2", "=B1+A2", "3", "=B2+A3", "4", "=B3+A4"});
    copy("3:3");
    insertRows("3:3");
    pasteAt("A3");
    EXPECT_EQ(entries("B3:B5"), "=B2+A3|=B3+A4|=B4+A5") << "room above the copied row";
}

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

TEST_F(NewLine, ANewFirstRowCountsBelowAHeading) {
    fill("A1:C4", {"All", "=SUM(A3:A4)", "", "Amount", "So far", "", "1", "=SUM(A$3:A3)", "", "2",
                   "=SUM(A$3:A4)", ""});
    enter("A5", "=SUM(A3:A4)");
    insertRows("3:3");
    EXPECT_EQ(entries("A1:B6"),
              "All =SUM(A3:A5)|Amount So far|_ _|1 =SUM(A$3:A4)|2 =SUM(A$3:A5)|=SUM(A3:A5) _");
    enter("A2", "2026");
    insertRows("3:3");
    EXPECT_EQ(entries("A7"), "=SUM(A4:A6)") << "a number may be an amount";
}

TEST_F(NewLine, CountsOnceWhereTheGrandTotalBeginsWithItsTotal) {
    fill("A1:A7", {"Cost", "=B2*2", "", "=SUM(A2:A3)", "=A4*0.2", "=SUM(A4:A5)", "=MAX(A4:A5)"});
    insertRows("4:4");
    EXPECT_EQ(entries("A4:A8"), "_|=SUM(A2:A4)|=A5*0.2|=SUM(A5:A6)|=MAX(A5:A6)");
}

TEST_F(NewLine, AChartShowsANewFirstRowBelowItsHeadings) {
    fill("A1:B3", {"Month", "Sales", "Jan", "3", "Feb", "5"});
    select("A1:B3");
    ASSERT_EQ(ask(EventCode::insertChart, InsertChartEvent{.seriesIn = 1}), kDone);
    frame->selection().clearShapes();
    insertRows("2:2");
    const auto* chart = chart::xlsChartObject::of(xlsDrawingList::of(sheet()).objects().front().get());
    EXPECT_EQ(NameOf(chart->refs[0][chart::ValueKind::values].areas(sheet()).at(0).range), "B2:B4");
    EXPECT_EQ(NameOf(chart->refs[0][chart::ValueKind::categories].areas(sheet()).at(0).range), "A2:A4");
}

TEST_F(NewLine, AverageOfTheLastRowsStaysOne) {
    fill("A1:B6", {"Km", "Last two", "1", "", "2", "=AVERAGE(A2:A3)", "3", "=AVERAGE(A3:A4)", "=SUM(A2:A4)",
                   "", "", ""});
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
    insertRows("4:4");
    enter("A4", "4");
    EXPECT_EQ(entries("A2:C4"),
              "1 =A2/SUM(A$2:A$4) =SUM(A$2:A2)|3 =A3/SUM(A$2:A$4) =SUM(A$2:A3)|"
              "4 =A4/SUM(A$2:A$4) =SUM(A$2:A4)");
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

TEST_F(NewLine, GetsTheFormulasThatAllOthersHave) {
    const std::vector<std::string> invoice = {"Item", "Number", "Price", "Sum",        "Pen", "3",
                                              "2",    "=B2*C2", "Ink",   "1",          "5",   "=B3*C3",
                                              "Sum",  "",       "",      "=SUM(D2:D3)"};
    fill("A1:D4", invoice);
    for (const char* row : {"4", "3", "2"}) {
        const std::string cells = "A" + std::string(row) + ":C" + row, sum = "D" + std::string(row);
        insertRows((std::string(row) + ":" + row).c_str());
        fill(cells, {"Tea"});
        EXPECT_EQ(entries(sum), "_") << "a heading has none";
        fill("B" + std::string(row) + ":B" + row, {"=1+1"});
        EXPECT_EQ(entries(sum), "=B" + std::string(row) + "*C" + row);
        undoAndRedo("_", sum.c_str());
        fill("C" + std::string(row) + ":C" + row, {"10"});
    }
    EXPECT_EQ(shown("D2:D7"), "20|6|20|5|20|71");

    insertRows("7:7");
    fill("A7:C7", {"Total", "=SUM(B2:B6)", "=SUM(C2:C6)"});
    EXPECT_EQ(entries("D7"), "_") << "totals are no line";
    insertRows("8:8");
    fill("A8:C8", {"Cup", "none", "1"});
    EXPECT_EQ(entries("D8"), "_") << "it would be an error";
    fill("A9:C9", {"Persons", "4", "12"});
    EXPECT_EQ(entries("D9"), "=SUM(D2:D8)");
}

TEST_F(NewLine, ARemarkBringsNoFormulaBack) {
    fill("A1:C4", {"Number", "Price", "Sum", "3", "2", "=A2*B2", "1", "5", "=A3*B3", "4", "6", "=A4*B4"});
    for (const char* row : {"3", "4"}) {
        const std::string sum = "C" + std::string(row);
        enter(sum.c_str(), "");
        enter(("D" + std::string(row)).c_str(), "free");
        EXPECT_EQ(entries(sum), "_");
    }
}

TEST_F(NewLine, AHeadingThatIsANumberGetsNoFormula) {
    fill("B3:D4", {"3", "2", "=B3-C3", "1", "5", "=B4-C4"});
    fill("B2:C2", {"2025", "2026"});
    EXPECT_EQ(entries("D2"), "_");
    enter("A1", "Costs");
    fill("B2:C2", {"", ""});
    fill("B2:C2", {"2025", "2026"});
    EXPECT_EQ(entries("D2"), "_") << "below a title";
}

TEST_F(NewLine, ARunningBalanceGoesThroughIt) {
    fill("A1:B5", {"In", "Balance", "100", "=A2", "50", "=B2+A3", "25", "=B3+A4", "10", "=B4+A5"});
    insertRows("4:5");
    EXPECT_EQ(entries("B6"), "=B3+A6");
    enter("A4", "1000");
    EXPECT_EQ(entries("B4:B7"), "=B3+A4|_|=B4+A6|=B6+A7");
    undoAndRedo("_|_|=B3+A6|=B6+A7", "B4:B7");
    enter("A5", "1");
    EXPECT_EQ(entries("B4:B7"), "=B3+A4|=B4+A5|=B5+A6|=B6+A7");
    enter("A8", "5");
    insertRows("3:3");
    enter("A3", "2");
    EXPECT_EQ(entries("B2:B4"), "=A2|=B2+A3|=B3+A4") << "behind the first row";
}

TEST_F(NewLine, GetsFormulasOnlyWithinItsList) {
    fill("A1:B6", {"Hours", "Pay", "1", "=A2*10", "2", "=A3*10", "=SUM(A2:A3)", "=SUM(B2:B3)", "3", "=A5*10",
                   "4", "=A6*10"});
    enter("A7", "200");
    EXPECT_EQ(entries("B7"), "_") << "behind its end stands anything, such as a goal";
    insertRows("4:6");
    fill("A4:A5", {"6", "7"});
    EXPECT_EQ(shown("B4:B7"), "60|70|_|160") << "several rows";

    showSheet(1);
    fill("A1:E4",
         {"No",        "In", "Out",   "Balance", "", "1",         "", "", "100", "",   "=A2+1", "50", "",
          "=D2+B3-C3", "",   "=A3+1", "20",      "", "=D3+B4-C4", ""});
    insertRows("4:4");
    enter("C4", "30");
    EXPECT_EQ(shown("D4:D5"), "120|140") << "whichever column is filled";
    EXPECT_EQ(entries("A4"), "_") << "a running number reads none of it";
}

TEST_F(NewLine, FormulasThatMeanTheSameCellsByHandStaySo) {
    fill("A1:C4", {"1", "", "=A1*2", "2", "", "=MAX(A1:A2)", "3", "", "=MAX(A1:A2)", "4", "", "=MAX(A1:A2)"});
    enter("B3", "5");
    EXPECT_EQ(entries("C2:C4"), "=MAX(A1:A2)|=MAX(A1:A2)|=MAX(A1:A2)");
    fill("A6:E8",
         {"a", "1", "", "=VLOOKUP(\"b\",A6:B8,2,0)", "", "b", "2", "", "", "", "c", "3", "", "", ""});
    enter("C6", "5");
    EXPECT_EQ(entries("D6"), "=VLOOKUP(\"b\",A6:B8,2,0)");
}

TEST_F(NewLine, InATableOneOtherRowIsEnough) {
    fill("H1:J2", {"Number", "Price", "Sum", "2", "3", "=H2*I2"});
    ASSERT_TRUE(addTable(sheet(), {.name = "Sales", .range = Cells("H1:J2")}));
    enter("L1", "=SUM(Sales[Sum])");
    fill("H3:I3", {"4", "5"});
    EXPECT_EQ(entries("J3"), "=H3*I3");
    EXPECT_EQ(shown("L1"), "26");
    copy("H3:J3");
    pasteAt("H4");
    EXPECT_EQ(shown("L1"), "46") << "pasted below it";
}

}  // namespace
}  // namespace kx::sheet

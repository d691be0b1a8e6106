/*
 * Builds a small workbook from text, lets a Java process edit it through the natives, and compares
 * all that the process printed with one transcript. The workbook has to be written first, since
 * the two processes share nothing but the test folder. Steps build on what earlier ones left: once
 * the filter is on, its rectangles turn up in later lines too.
 */
#include "tests/jni/java_program.h"
#include "tests/workbook/package_text.h"

namespace kx::sheet {
namespace {

TEST(CellSessionTest, CellsAreFormattedAndSheetsRearrangedThroughTheNatives) {
#ifdef KX_SANITIZE
    // GTEST_SKIP returns from the test body, so no Java process is started, though the code below
    // is still compiled.
    GTEST_SKIP() << "A plain Java machine cannot load a library with sanitizers.";
#endif
    const TestFolder folder;
    // B1 is a text above the numbers 3, 10 and 6, which gives the filter a heading row. The
    // package is a temporary that lives until this statement ends, long enough to be copied to the
    // file.
    WriteTestFile(folder / "cells.xlsx", *PackageOfText(R"(--- book
<workbook xmlns:r='r'><sheets><sheet name='Fruit' r:id='one'/></sheets></workbook>
--- one
<worksheet><sheetData>
<row r='1'><c r='A1' t='str'><v>Fruit</v></c><c r='B1' t='str'><v>Count</v></c></row>
<row r='2'><c r='A2' t='str'><v>Plums and pears</v></c><c r='B2'><v>3</v></c></row>
<row r='3'><c r='A3' t='str'><v>Apples</v></c><c r='B3'><v>10</v></c></row>
<row r='4'><c r='A4' t='str'><v>Figs</v></c><c r='B4'><v>6</v></c></row>
</sheetData></worksheet>
--- comments
<comments><authors><author>Ann</author></authors><commentList>
<comment ref='B2' authorId='0'><text><t>few</t></text></comment>
<comment ref='A4' authorId='0'><text><t>ripe</t></text></comment>
</commentList></comments>
)"));

    // The filter's eight numbers are two rectangles, 40 to 112 and 112 to 184 across, both 33 to
    // 53 down. So 112 53 184 93 is the two rows of 20 below the second, the cells B2:B3 that the
    // sum takes. In =SUM() offset 6 is the end and 5 lies between the brackets; in =SUM(B2:B3)
    // these are 11 and 10.
    EXPECT_EQ(RunJavaProgram(folder, "CellSession", "cells.xlsx"), R"(1 sheets: szSheetName='Fruit'
wrapped: seen
aligned: seen OnSetNameBoxText(B2)
border: seen OnHidAction(0)(2)
wNegative=3 wDate=65535 wTime=65535 wHorizontalAlignment=266 wVerticalAlignment=270 szFontName='Calibri' nFontSize=11 dwFontColor=ff000000 dwFontMask=16871 dwBorderStyle=2228224 dwBorderLeftColor=ffff0000 dwBorderTopColor=ffff0000 dwBorderRightColor=ff000000 dwBorderBottomColor=ff000000 dwBorderVerticalColor=ff000000 dwBorderHorizontalColor=ff000000 dwCellType=1
currency: seen
color: seen
plain: seen
cleared: seen OnSetFormulaFieldText() OnSetFormulaFieldSelection(0, 0)
cells: seen
columns: seen
page break: seen
more could be sorted: 1
filter: false
filter: OnSheetAutoFilterIndexCellRect([40, 33, 112, 53, 112, 33, 184, 53], 2)
filter: true
filtered: seen OnSheetAutoFilterIndexCellRect([40, 33, 112, 53, 112, 33, 184, 53], 2)
all: seen OnSheetAutoFilterIndexCellRect([40, 33, 112, 53, 112, 33, 184, 53], 2)
calculated: OnNotify(-258) OnSheetAutoFilterIndexCellRect([40, 33, 112, 53, 112, 33, 184, 53], 2)
few, ripe, few, few
112 53 184 93
sums: seen OnSetNameBoxText(B2) OnSheetFunction(0, 0, 0) OnSheetAutoFilterIndexCellRect([40, 33, 112, 53, 112, 33, 184, 53], 2)
sum: seen OnSetFormulaFieldText(=SUM())(=SUM(B2:B3)) OnSetFormulaFieldSelection(6, 6)(6, 6)(5, 5)(11, 11)(10, 10) OnSetNameBoxText(SUM) OnSheetAutoFilterIndexCellRect([40, 33, 112, 53, 112, 33, 184, 53], 2)
focus: OnGetFormulaFieldText() OnGetFormulaFieldSelection() OnSheetFocus() OnSheetAutoFilterIndexCellRect([40, 33, 112, 53, 112, 33, 184, 53], 2)
entered: seen OnGetFormulaFieldText() OnGetFormulaFieldSelection() OnSetFormulaFieldText() OnSetFormulaFieldSelection(0, 0) OnSetNameBoxText(B5) OnSheetInputField(1, 0) OnSheetAutoFilterIndexCellRect([40, 33, 112, 53, 112, 33, 184, 53], 2)
frozen: seen
thawed: seen
sort: seen OnSetFormulaFieldText(10) OnSetFormulaFieldSelection(2, 2) OnSheetSort(1)
today: 9999-99-99 99-99-9999
first: Fruit
typed: OnGetFormulaFieldText() OnGetFormulaFieldSelection()
chart: seen OnSetFormulaFieldText() OnSetFormulaFieldSelection(0, 0) OnSetNameBoxText(AutoShape 1) OnSheetChart(1)
sheet: seen OnSetNameBoxText(A1) OnSheetEdit(0, 1)
protected: OnSheetProtection(1)
)");
}

}  // namespace
}  // namespace kx::sheet

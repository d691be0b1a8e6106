/*
 * Checks what a workbook holds after a spreadsheet package has been read: values, formulas,
 * formats, the view of a sheet and the signs that something was left out. A package is spelled as
 * text, in a data file or in the test itself, and goes through PackageOfText to WorkbookOpen;
 * loadAllSheets has to run before cells are looked at. Some tests then recalculate and compare the
 * workbook through DumpOf, others look at single cells and flags. The memory test lowers the heap
 * limit of the engine and has to put it back.
 */
#include "engine/common/memory/heap_account.h"
#include "engine/office/workbook_file.h"
#include "engine/sheet/model/cells/cell_text.h"
#include "engine/sheet/model/partial_source.h"
#include "tests/formula/book.h"
#include "tests/support/independent.h"
#include "tests/workbook/package_text.h"
#include "tools/inspect/inspect.h"

namespace kx::sheet {
namespace {

// Leaves the closing tags to the caller, so that a test can also hand over a sheet that breaks off
// in the middle.
std::unique_ptr<xlsWorkbook> OpenSheetData(const std::string& rows) {
    return WorkbookOpen(PackageOfText(
        "--- book\n<workbook xmlns:r='r'><sheets><sheet name='S' r:id='one'/></sheets></workbook>\n"
        "--- one\n<worksheet><sheetData>" +
        rows));
}

TEST(XlsxReader, ReadsWhatDifferentProgramsWrite) {
    const auto workbook =
        WorkbookOpen(PackageOfText(ReadTestFile(KX_TEST_DATA "/workbook/quirks.xlsx_parts")));
    // Loading brings in the cells, and the recalculation gives the results behind the formulas.
    // Late is the 9 of the other sheet, so Early is 10, and B4:B5*Early gives 3*10 = 30 in D4 and
    // 1.5*10 = 15 in D5.
    workbook->loadAllSheets();
    workbook->recalculate();
    // A1 holds a carriage return, so the raw string is closed behind its first letter, an ordinary
    // literal spells the "\r", and a second raw string goes on. The _x0041_ behind it has to come
    // out as these characters and not as the letter A.
    EXPECT_EQ(DumpOf(*workbook), R"dump(dates from 1904
default font "Serif" 10.5
name Early =Late+1
name Late ='Two b'!$A$1
name Print_Area on "One" =One!$A:$B
name Rows =Table1[#All]
sheet "One" protected no-grid frozen 2x0 zoom 75
  columns 1-1 1080 fill 9#FFFFFF#ABCDEF top 6#0000FF diagonal 1#000000 align 0/0 rotation 135 wrap
  columns 2-3 1005
  columns 5-5 1080 hidden
  columns 9-32768 1080 hidden
  rows 2-2 600
  A1 "a)dump"
                                 "\r"
                                 R"dump(b_x0041_"
  B1 "plain slanted" [6 "Mono" 8 italic]
  C1 ""
  D1 "inline"
  A2 1.5 font "Sans" 11 bold underline raised #102030 code 0.0 "€" fill 1#FF0000 align 3/2 unlocked
  B2 TRUE code "Hide 200" fill 63#FFFFFF#00FF00
  C2 #N/A
  D2 2.5
  B4 =$A$2+A2 3
  C4 stored=MAXIFS(B4,$A1) 3
  D4 array=B4:B5*Early 30
  B5 =$A$2+A3 1.5
  C5 stored=MAXIFS(B5,$A2) ""
  D5 array=B4:B5*Early 15
  E5 4
  merged F1:G65536
  link A1 "" "'Two b'!A1" "there"
  comment B1 "Ann" "Ann: look"
  filter A1:D5 | 0 blanks "x" | 1 both >1.5 ="a*" | sorted B2:B5 descending
sheet "Two b" hidden
  A1 9
)dump");
    const xlsSheet& sheet = *workbook->getSheet(0);
    EXPECT_EQ(workbook->window.activeSheet, 0);
    // Two rows are frozen, so the part that scrolls starts at row index 2.
    EXPECT_EQ(sheet.window.firstVisible, (CellPosition{2, 0}));
    EXPECT_EQ(sheet.window.selection().activeRange(), xlsCellRange(3, 3));
    // A2 has a format code of its own, so its number has to lie in the range for such codes and
    // not among the built-in ones.
    EXPECT_GE(sheet.getCellOrEmptyXF(1, 0).numberFormat, xlsWorkbook::kFirstUserFormat);
    EXPECT_EQ(workbook->externalReferences.at(0).sheets.at(0).values.at({1, 2}), 1e-7);
}

// The table has its headings in row 1, data in rows 2 and 3 and totals in row 4. In the column
// name No. '['#'] the apostrophes escape the characters that would otherwise belong to the syntax
// of the reference.
TEST(XlsxReader, FormulasNameTheirTables) {
    const auto workbook =
        WorkbookOpen(PackageOfText(ReadTestFile(KX_TEST_DATA "/workbook/tables.xlsx_parts")));
    workbook->loadAllSheets();
    // ThisPrice depends on the row that asks: in A3 it is the 4 of B3, which gives 8. Prices is
    // 2+4 = 6, and with the total of 15 the first cell of Sums becomes 21. ROWS counts headings
    // and totals too and gives 4, while COUNT(Sales) sees the 2x3 data cells. Sales[Lost] names no
    // column of the table and keeps its result of 1.
    workbook->recalculateNow();
    const std::string dump = DumpOf(*workbook);
    // Compares from the first name on; what the dump says of the workbook before that does not
    // matter here.
    EXPECT_EQ(dump.substr(dump.find("name")), R"dump(name Prices =Sales[Price]
name ThisPrice =Sales[@Price]
sheet "Shop"
  B2 2
  C2 3
  D2 =[@Price]*[@[No. '['#']]] 6
  A3 =ThisPrice*2 8
  B3 4
  C3 5
  D3 =SUM([@[Price]:[No. '['#']]]) 9
  D4 =SUM(Sales[Sum]) 15
  filter B1:D3
sheet "Sums"
  A1 =Sales[[#Totals],[Sum]]+SUM(Prices) 21
  B1 =ROWS(Sales[#All])&"Sales[Sum]" "4Sales[Sum]"
  C1 =COUNT(Sales) 6
  D1 stored=Sales[Lost] 1
)dump");
}

// The text is "a big one" with a bold word from 2 to 5. The part behind it names no font, so it
// takes that of its cell: the same shared string needs another second run in A1 than in the italic
// B1.
TEST(XlsxReader, TextBehindAFormattedWordLooksLikeItsCell) {
    const auto workbook = WorkbookOpen(PackageOfText(R"(--- book
<workbook xmlns:r="r"><sheets><sheet name="S" r:id="one"/></sheets></workbook>
--- styles
<styleSheet><fonts><font/><font><i/></font></fonts><cellXfs><xf/><xf fontId="1"/></cellXfs></styleSheet>
--- strings
<sst><si><r><t>a </t></r><r><rPr><b/></rPr><t>big</t></r><r><t> one</t></r></si></sst>
--- one
<worksheet><sheetData><row><c t="s"><v>0</v></c><c t="s" s="1"><v>0</v></c><c t="s" s="1"><v>0</v></c></row></sheetData></worksheet>)"));
    workbook->loadAllSheets();
    const xlsSheet& sheet = *workbook->getSheet(0);
    for (const int32_t col : {0, 1}) {
        const auto runs = sheet.getCell(0, col)->richRuns();
        // The plain start needs no run. The first run is the bold word, the second begins at 2+3 =
        // 5.
        ASSERT_EQ(runs.size(), 2u);
        EXPECT_TRUE(workbook->fonts[runs[0].font].bold);
        EXPECT_EQ(runs[1], (RichRun{5, workbook->getXF(sheet.getXFIndexAt(0, col)).font}));
    }
}

// The cells have the colours that other programs show.
TEST(XlsxReader, LighterAndDarkerColoursStayStrong) {
    // The tint acts on the lightness and leaves hue and saturation alone. Halving 5B9BD5 takes its
    // lightness from 152 to 76 of 255 and gives 1F4E79; halving the three channels instead would
    // give the duller 2D4D6A. White with -0.15 becomes 255*0.85, about 217, which is D9.
    const auto workbook = WorkbookOpen(PackageOfText(R"(--- book
<workbook xmlns:r="r"><sheets><sheet name="S" r:id="one"/></sheets></workbook>
--- styles
<styleSheet><fills><fill/>
<fill><patternFill patternType="solid"><fgColor rgb="FF1F497D" tint="0.79998168889431442"/></patternFill></fill>
<fill><patternFill patternType="solid"><fgColor rgb="FFF79646" tint="-0.249977111117893"/></patternFill></fill>
<fill><patternFill patternType="solid"><fgColor rgb="FF5B9BD5" tint="-0.499984740745262"/></patternFill></fill>
<fill><patternFill patternType="solid"><fgColor rgb="FFFFFFFF" tint="-0.14999847407452621"/></patternFill></fill></fills>
<cellXfs><xf/><xf fillId="1"/><xf fillId="2"/><xf fillId="3"/><xf fillId="4"/></cellXfs></styleSheet>
--- one
<worksheet><sheetData><row><c s="1"/><c s="2"/><c s="3"/><c s="4"/></row></sheetData></worksheet>)"));
    workbook->loadAllSheets();
    const std::string dump = DumpOf(*workbook);
    EXPECT_EQ(dump.substr(dump.find("  A1")),
              "  A1 fill 1#C6D9F1\n  B1 fill 1#E46C0A\n  C1 fill 1#1F4E79\n  D1 fill 1#D9D9D9\n");
}

// The file has D1, E2 and D4, but the two arrays cover D1:E2 and D4:D6, so E1, D2, D5 and D6 have
// to be created. B2 and A3 are empty and count as 0: E2 becomes 0 in place of the 7 from the file,
// and D6 becomes 0+1 = 1.
TEST(XlsxReader, AnArrayFormulaFillsCellsThatTheFileLeavesOut) {
    const auto workbook = WorkbookOpen(PackageOfText(
        "--- book\n<workbook xmlns:r='r'><sheets><sheet name='S' r:id='one'/></sheets></workbook>\n"
        "--- one\n<worksheet><sheetData><row><c><v>1</v></c><c><v>2</v></c>"
        "<c r='D1'><f t='array' ref='D1:E2'>A1:B2*10</f></c></row><row><c><v>3</v></c><c "
        "r='E2'><v>7</v></c></row>"
        "<row r='4'><c r='D4'><f t='array' ref='D4:D6'>A1:A3+1</f></c></row></sheetData></worksheet>"));
    workbook->loadAllSheets();
    workbook->recalculateNow();
    EXPECT_EQ(DumpOf(*workbook), R"dump(default font "Calibri" 11
sheet "S"
  A1 1
  B1 2
  D1 array=A1:B2*10 10
  E1 array=A1:B2*10 20
  A2 3
  D2 array=A1:B2*10 30
  E2 array=A1:B2*10 0
  D4 array=A1:A3+1 2
  D5 array=A1:A3+1 4
  D6 array=A1:A3+1 1
)dump");
}

// The range has over 17 thousand million cells. B1 has its result, C1 must not come into being,
// and the workbook must not count as cut because of it.
TEST(XlsxReader, AnArrayFormulaThatClaimsTheWholeSheetFillsNoMemory) {
    const auto workbook = OpenSheetData(
        "<row><c><v>2</v></c><c><f t='array' ref='B1:XFD1048576'>A1*2</f><v>4</v></c></row></sheetData></"
        "worksheet>");
    workbook->loadAllSheets();
    EXPECT_EQ(workbook->getSheet(0)->valueAt(0, 1), xlsOperand(4.0));
    EXPECT_FALSE(workbook->getSheet(0)->getCell(0, 2));
    EXPECT_FALSE(workbook->wasCutOnReading);
}

TEST(XlsxReader, CalculatesOnceForAFileWithoutResultsThatIsCalculatedByHand) {
    const auto workbook = WorkbookOpen(PackageOfText(
        "--- book\n<workbook xmlns:r='r'><sheets><sheet name='S' r:id='one'/><sheet name='T' "
        "r:id='two'/></sheets>"
        "<calcPr calcMode='manual' fullCalcOnLoad='1'/></workbook>\n"
        "--- one\n<worksheet><sheetData><row><c><f>T!A1*2</f></c></row></sheetData></worksheet>\n"
        "--- two\n<worksheet><sheetData><row><c><v>4</v></c></row></sheetData></worksheet>"));
    // The formula has no result in the file and refers to the sheet behind its own, so it can only
    // be calculated once both sheets are there: 4*2 = 8.
    workbook->loadAllSheets();
    EXPECT_EQ(workbook->getSheet(0)->valueAt(0, 0).getValue(), 8);
    workbook->getSheet(1)->getCell(0, 0)->setResult(5.0);
    workbook->markForRecalculation();
    // In manual mode this leaves the marked formula alone. Otherwise the new 5 in T would turn the
    // result into 10.
    workbook->recalculateIfAutomatic();
    EXPECT_EQ(workbook->getSheet(0)->valueAt(0, 0).getValue(), 8);
}

// Files count the room around the digits as a part of the width.
TEST(XlsxReader, AFormulaKnowsHowManyDigitsFitIntoAColumn) {
    // 20.7109375 is 20 digits and 0.7109375 for the room around them. The same room taken from
    // 9.140625 leaves about 8.43, of which CELL gives 8. The factor 100 puts both into one result:
    // 8*100+20.
    const auto workbook = WorkbookOpen(PackageOfText(
        "--- book\n<workbook xmlns:r='r'><sheets><sheet name='S' r:id='one'/></sheets></workbook>\n--- one\n"
        "<worksheet><cols><col min='1' max='1' width='9.140625'/><col min='2' max='2' "
        "width='20.7109375'/></cols>"
        "<sheetData><row><c><f>CELL(\"width\",A1)*100+CELL(\"width\",B1)</f></c></row></sheetData></"
        "worksheet>"));
    workbook->loadAllSheets();
    workbook->markForRecalculation();
    workbook->recalculateIfAutomatic();
    EXPECT_EQ(workbook->getSheet(0)->valueAt(0, 0).getValue(), 820);
}

// Most formulas are recognised as the one above, filled down.
TEST(XlsxReader, FormulasBelowEachOtherStayAsWritten) {
    // Each pair is the formula of A1 and the one below it in A2. Some are filled down exactly;
    // others look like it but differ in an absolute part, a text, a constant, a function or a name
    // of a sheet. Q1, A1, LOG10 and TAX1 look like cells, so counting up their digits proves
    // nothing by itself. A2:A65536 reaches the last row that the sheet takes.
    const std::pair<const char*, const char*> cases[] = {
        {"A1+$A1*A$1", "A2+$A2*A$1"},
        {"A1+$A1*A$1", "A2+$A1*A$2"},
        {"A1", "A1"},
        {"A1", "A3"},
        {"A1", "B2"},
        {"SUM(A$2:A1)", "SUM(A$2:A2)"},
        {"SUM(1:3)", "SUM(1:3)"},
        {"SUM($1:3)", "SUM($1:4)"},
        {"SUM(A:B,A1:A65535)", "SUM(A:B,A2:A65536)"},
        {"LOG10(100)", "LOG11(100)"},
        {"\"A1\"+A1+1.5", "\"A1\"+A2+1.5"},
        {"\"A1\"+A1", "\"A2\"+A2"},
        {"Q1!A1+'A1'!A1", "Q1!A2+'A1'!A2"},
        {"Q1!A1", "Q2!A2"},
        {"SUM(Q1:Q4!A1)", "SUM(Q2:Q4!A2)"},
        {"TAX1+A1", "TAX2+A2"},
        {"TAX1", "TAX1+1"},
        {"{1,2}+A1", "{1,3}+A2"},
        {"IFERROR(A1,A$1)", "IFERROR(A2,A$1)"},
        {"IFERROR(A1,A$1)", "IF(A2,A$1)"},
    };
    // Reads the formula in A2 below the given first cell and returns its text as the workbook
    // spells it, which need not be the spelling of the file.
    const auto read = [](const std::string& firstCell, const std::string& formula, const char* names) {
        const auto workbook = WorkbookOpen(PackageOfText(
            "--- book\n<workbook xmlns:r='r'><sheets><sheet name='S' r:id='one'/><sheet name='Q1'/>"
            "<sheet name='Q2'/><sheet name='Q4'/><sheet name='A1'/></sheets>" +
            std::string(names) + "</workbook>\n--- one\n<worksheet><sheetData><row>" + firstCell +
            "</row><row><c><f>" + formula + "</f></c></row></sheetData></worksheet>"));
        workbook->loadAllSheets();
        return Utf16ToUtf8(getFormulaText(*workbook->getSheet(0), 1, 0).view());
    };
    // With the second entry TAX2 is a defined name, so that the same characters have another
    // meaning.
    for (const char* names : {"", "<definedNames><definedName name='TAX2'>7</definedName></definedNames>"}) {
        for (const auto& [above, formula] : cases) {
            // Without a cell above there is nothing to compare with, so this is the formula read
            // by itself. It must not be empty, or two failed readings would count as equal.
            const std::string alone = read("", formula, names);
            EXPECT_FALSE(alone.empty()) << formula;
            EXPECT_EQ(read("<c><f>" + std::string(above) + "</f></c>", formula, names), alone) << above;
        }
    }
}

TEST(XlsxReader, NotesTheContentThatNoSaveKeeps) {
    // An ordinary formula is kept. A data table is not, and neither is the text of a cell that
    // points to string 9 in a package without strings.
    const std::pair<std::string, bool> cases[] = {{"<c><f>A1</f></c>", false},
                                                  {"<c><f t='dataTable' ref='A1:A2'/></c>", true},
                                                  {"<c t='s'><v>9</v></c>", true}};
    for (const auto& [cell, isSkipped] : cases) {
        const auto workbook = OpenSheetData("<row>" + cell + "</row></sheetData></worksheet>");
        workbook->loadAllSheets();
        EXPECT_EQ(dynamic_cast<PartialWorkbookSource&>(*workbook->source()).hasSkippedContent, isSkipped)
            << cell;
    }
}

TEST(XlsxReader, AWorkbookThatLacksCellsOfItsFileSaysSoAndKeepsItsResults) {
    // The 3 counts a cell that is missing after loading. A new calculation would see just the 1 in
    // B1, so recalculate has to leave the 3.
    const std::string sum = "<row><c><f>SUM(B:B)</f><v>3</v></c><c><v>1</v></c></row>";
    for (const char* rest :
         {"<row r='65537'><c r='B65537'><v>2</v></c></row></sheetData></worksheet>", "<"}) {
        const auto workbook = OpenSheetData(sum + rest);
        workbook->loadAllSheets();
        workbook->recalculate();
        EXPECT_TRUE(workbook->wasCutOnReading);
        EXPECT_EQ(TextOf(*workbook), "3\t1\n");
    }
}

TEST(XlsxReader, LeavesMemoryForShowingTheSheet) {
    std::string row = "<row>", rows;
    for (int col = 0; col < 50; ++col) row += "<c><v>1</v></c>";
    for (int count = 0; count < 5000; ++count) rows += row + "</row>";
    const auto workbook = OpenSheetData(rows + "</sheetData></worksheet>");

    g_HeapAccount.restartObjects();  // as for each document: what other tests have left does not count
    const size_t limit = EngineHeapLimit();
    // The limit less what is free is what is in use, so 4 MB are left for loading 250000 cells.
    // Loading has to stop by itself with more than 512 KB to spare.
    SetEngineHeapLimit(limit - EngineHeapFreeBytes() + (4 << 20));
    workbook->loadAllSheets();
    EXPECT_GT(EngineHeapFreeBytes(), 512u * 1024);
    // Has to come before the test ends, as the limit also holds for the tests that follow. The
    // check above is an EXPECT for this reason: an ASSERT would leave before this line.
    SetEngineHeapLimit(limit);
    EXPECT_TRUE(workbook->wasCutOnReading);
    EXPECT_GT(workbook->getSheet(0)->cells.rowCount(), 500);
}

}  // namespace
}  // namespace kx::sheet

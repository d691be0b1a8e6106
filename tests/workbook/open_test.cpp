// Workbooks of both formats, as another program has saved them from tests/data/workbook/budget.fods.
#include "engine/common/stream/stream.h"
#include "engine/common/stream/text_bytes.h"
#include "engine/office/crypto/decryption_context.h"
#include "engine/office/storage/compound_file.h"
#include "engine/office/workbook_file.h"
#include "tests/formula/book.h"
#include "tests/support/independent.h"
#include "tools/inspect/inspect.h"

namespace kx::sheet {
namespace {

std::string Fixture(const std::string& name) { return KX_TEST_DATA "/" + name; }

std::unique_ptr<xlsWorkbook> OpenBytes(const std::string& bytes) {
    auto file = std::make_shared<CMemStream>();
    file->write(bytes.data(), bytes.size());
    file->seek(0);
    return WorkbookOpen(file);
}

// 0 means that the bytes opened without an error.
int32_t ErrorOfOpening(const std::string& bytes) {
    try {
        OpenBytes(bytes);
    } catch (const EngineError& error) {
        return error.code();
    }
    return 0;
}

// B2 is 1234.56 * 2 + 2: the 2 of 'Tax rates'!A1 is used once through the name Rate and once
// directly. The array formula in A5:B5 doubles A3 and B3.
constexpr const char* kBudget = R"(default font "Arial" 10
name _FilterDatabase on "Budget" =Budget!$A$1:$C$4
name Rate ='Tax rates'!$A$1
sheet "Budget"
  rows 4-4 256 hidden
  A1 "가계부" font "DejaVu Sans" 10 #0000FF fill 1#FFFF00 bottom 7#FF0000 align 2/2 wrap
  B1 "Sum due" [0 "Arial" 10] [4 "Arial" 10 italic]
  C1 "Bank" font "Arial" 10 #0000FF
  A2 1234.56 code #,##0.0" €"
  B2 =A2*Rate+'Tax rates'!A1 2471.12
  C2 =IF(A2>100,"much",CHOOSE(2,1,-2%)) "much"
  A3 -7
  B3 =A3*Rate+'Tax rates'!A2 -14
  C3 =1/(A3+7) #DIV/0!
  A4 0.01
  B4 =A4*Rate+'Tax rates'!A3 0.02
  C4 =SUM(A:A)>SUM({1,2;3,4}) TRUE
  A5 array=A3:B3*2 -14
  B5 array=A3:B3*2 -28
  C5 =EDATE(100,1)+0 130
  A6 "Both"
  B6
  merged A6:B6
  link C1 "https://example.org/a" "" ""
  comment A1 "Ann" "Per month"
  filter A1:C4 | 2 <>"x*"
sheet "Tax rates" hidden protected
  A1 2
)";

TEST(WorkbookOpen, BothFormatsGiveTheSameWorkbookAndItCalculates) {
    for (const char* name : {"budget.xls", "budget.xlsx"}) {
        const auto workbook = WorkbookOpen(Fixture("workbook/") + name);
        EXPECT_EQ(workbook->getBaseName(), name);
        // Opening the workbook leaves this sheet unread until it is asked for.
        EXPECT_FALSE(workbook->getSheet(1)->isLoaded);
        // The formats tell the standard width in different ways.
        workbook->loadAllSheets();
        for (const auto& sheet : workbook->sheets()) sheet->colRuns = xlsSegmentList::forColumns();
        EXPECT_EQ(DumpOf(*workbook), kBudget) << name;

        workbook->getSheet(1)->setCellValue(0, 0, 3);
        workbook->recalculate();
        // With a rate of 3, B3 is -7 * 3 = -21, and B5, the second cell of the array formula, is
        // twice that.
        EXPECT_EQ(workbook->getSheet(0)->valueAt(4, 1), -42) << name;
    }
}

TEST(WorkbookOpen, TheStreamOfAWorkbookMayBeAFileOfItsOwn) {
    const std::string path = Fixture("workbook/budget.xls");
    const HeapBlock stream = CompoundFile(Utf8Text(path)).openStream(u"Workbook")->readRest();
    // The records alone, without the compound file around them, have to open like the whole file.
    const auto workbook = OpenBytes(std::string(AsText(stream.span())));
    EXPECT_EQ(DumpOf(*workbook), DumpOf(*WorkbookOpen(path)));
}

TEST(WorkbookOpen, SheetsAreReadBeforeTheirOrderChanges) {
    for (const char* name : {"budget.xls", "budget.xlsx"}) {
        const auto workbook = WorkbookOpen(Fixture("workbook/") + name);
        // Comes before the sheets are loaded. Budget becomes the second sheet, and its formula
        // must still find 'Tax rates', which now stands first.
        ASSERT_TRUE(workbook->moveSheets(1, 1, 0));
        workbook->recalculateNow();
        EXPECT_EQ(workbook->getSheet(1)->valueAt(1, 1), 2471.12) << name;
    }
}

TEST(WorkbookOpen, AProtectedOneNeedsItsPassword) {
    const std::string bytes = ReadTestFile(Fixture("office/protected.xls"));
    EXPECT_EQ(ErrorOfOpening(bytes), kErrorPasswordNeeded);
    GetDecryptionContext().setPassword("wrong");
    EXPECT_EQ(ErrorOfOpening(bytes), kErrorWrongPassword);
    // The escape takes exactly four digits, so the digit after them is a character of the
    // password.
    GetDecryptionContext().setPassword("Sésame\u04161");
    EXPECT_NE(TextOf(*OpenBytes(bytes)).find("The secret cell"), std::string::npos);
    // The context outlives this test, and the tests that follow must not find its password there.
    GetDecryptionContext().setPassword("");
}

TEST(WorkbookOpen, TextBecomesASheetAndOtherFilesAreRefused) {
    using namespace std::literals;
    EXPECT_EQ(TextOf(*OpenBytes("\xEF\xBB\xBFItem\tPrice\r\nTé\t50%\r\n")), "Item\tPrice\nTé\t50%\n");
    // The literal is in pieces because \xFE would take the a as a further digit, and \0 the 1. The
    // suffix s keeps the zeros inside the string.
    EXPECT_EQ(TextOf(*OpenBytes("\xFF\xFE"
                                "a\0\t\0"
                                "1\0"s)),
              "a\t1\n");
    // The second column under colspan stays empty, while the hidden cell takes no column at all.
    EXPECT_EQ(
        TextOf(*OpenBytes("<html><p>Orders &amp; more</p><table><tr><th colspan=2>Item<th>Total<tr><td>Pens"
                          "<td style='display:none'>x<td><b>red</b> ink<td>12</table>")),
        "Orders & more\nItem\t\tTotal\nPens\tred ink\t12\n");
    EXPECT_EQ(ErrorOfOpening("<Workbook><Table><Row><Cell/></Row></Table></Workbook>"),
              kErrorUnknownFileKind);
    EXPECT_EQ(ErrorOfOpening("\x09\x00\x04\x00\x02\x00\x10\x00"s), kErrorOldWorkbook);
    // A first record that promises 16 bytes and has 4, or a ZIP signature with no archive behind
    // it, looks right at first and must still be refused.
    for (const std::string& bytes : {"abc"s, "\x09\x08\x10\x00\x00\x06\x05\x00"s, "PK\x03\x04 no more"s,
                                     ReadTestFile(Fixture("office/protected.doc"))})
        EXPECT_EQ(ErrorOfOpening(bytes), kErrorCannotOpen);
}

TEST(WorkbookOpen, NoDamagedByteDoesMoreThanCostTheFile) {
    const std::string whole = ReadTestFile(Fixture("workbook/budget.xls"));
    size_t opened = 0;
    // Each round damages one byte: at odd places all its bits are inverted, at even ones a single
    // bit. An EngineError is an accepted answer; another exception fails the test.
    for (size_t at = 0; at < whole.size(); ++at) {
        std::string bytes = whole;
        bytes[at] ^= at % 2 ? 0xFF : 0x04;
        try {
            // Asks for the text too, because the cells are not read on opening.
            TextOf(*OpenBytes(bytes));
            ++opened;
        } catch (const EngineError&) {
        }
    }
    // A reader that refused the file for every small damage would fail here: more than nine tenths
    // of the copies have to open.
    EXPECT_GT(opened, whole.size() * 9 / 10);
}

}  // namespace
}  // namespace kx::sheet

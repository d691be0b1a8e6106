/*
 * Saves workbooks and opens them again to check what survives. The books are built in memory, read
 * from sample files or spelled out as package text; they go through WorkbookSave and WorkbookOpen,
 * and the copy is compared by dump or field by field. The fixture runs its tests once for XLS and
 * once for XLSX, the plain tests look at one format, and PassOn sends one book through three saves
 * in a row. The result of WorkbookSave counts too: false is expected where content gets lost.
 * Tests that look into the sheets of a copy call loadAllSheets first.
 */
#include "engine/common/text/utf8.h"
#include "engine/office/crypto/decryption_context.h"
#include "engine/office/workbook_file.h"
#include "engine/office/workbook_save.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/package/part_text.h"
#include "engine/sheet/layout/char_metrics.h"
#include "engine/sheet/model/blip.h"
#include "engine/sheet/model/cells/cell_text.h"
#include "engine/sheet/model/cells/shift_cells.h"
#include "engine/sheet/model/partial_source.h"
#include "engine/sheet/shapes/drawing_list.h"
#include "engine/sheet/shapes/picture.h"
#include "engine/sheet/shapes/shape_factory.h"
#include "tests/formula/book.h"
#include "tests/support/independent.h"
#include "tests/workbook/package_text.h"
#include "tools/inspect/inspect.h"

namespace kx::sheet {
namespace {

// A text that is no reference makes value() throw, so a typing error in a test fails at once
// instead of giving some other range.
xlsCellRange Range(std::u16string_view text) { return parseRangeReference(text).value(); }

// Holds a book with three sheets and a folder for the files of one test. GetParam() is the format
// to save in, so an expectation that differs between formats has to ask for it.
class SavedWorkbook : public testing::TestWithParam<WorkbookFormat> {
protected:
    // Of what was read back. It must calculate to the results that it came with.
    std::string savedDump() {
        EXPECT_TRUE(WorkbookSave(book.workbook, path, GetParam()));
        const auto copy = WorkbookOpen(path);
        // This dump holds the results as they came from the file. It has to be taken before
        // recalculateNow(), since afterwards nothing would show that a stored result was wrong.
        const std::string dump = DumpOf(*copy);
        copy->recalculateNow();
        EXPECT_EQ(DumpOf(*copy), dump);
        return dump;
    }
    // The open workbook is dumped after the save, so whatever saving changes in it is part of the
    // comparison.
    void expectSameAfterSaving() {
        const std::string saved = savedDump();
        EXPECT_EQ(saved, DumpOf(book.workbook));
    }

    // The second name has an apostrophe, which formulas must double, and angle brackets, which XML
    // must escape.
    TestBook book{{"One", "It's <two>", "Three"}};
    // Must stay above path: members are initialized in the order of their declaration, and path is
    // made from the folder.
    TestFolder folder;
    const std::string path = folder / "saved";
};

// The values sit at borders of the formats. 536870912 is 2^29, one more than a signed integer of
// 30 bits can hold. Column 255 is the last one of an XLS file. The text _x0041_ looks like an XLSX
// escape for the letter A and must not come back as A, and the character 1 is not allowed in XML
// as it is. The emoji takes two UTF-16 units.
TEST_P(SavedWorkbook, KeepsEveryKindOfValue) {
    int32_t row = 0;
    for (const xlsOperand& value : std::initializer_list<xlsOperand>{
             0.1, -12.34, 536870912.0, -1e-300, 1.0 / 3, true, false, CellError::DivZero,
             RefString(u" a\t<b>\n& "), RefString(u"_x0041_\x01"), RefString(u"가😀")})
        book.sheet().setCellValue(row++, 255, value);
    // Texts that cross the borders of records at every phase, narrow and wide.
    for (int32_t index = 0; index < 40; ++index)
        book.sheet(1).setCellText(index, 0,
                                  RefString(std::u16string(4090 + index, index % 3 ? u'é' : u'가')));
    // The longest text that a cell can hold, in the last row that an XLS file has. The formula
    // below makes a text result of 9000 characters, or 18000 bytes in UTF-16, which is more than
    // one XLS record can take.
    book.set("Three!A65536", RefString(std::u16string(xlsCell::kMaxTextLength, u'가')));
    book.enter("Three!B1", "LEFT(A65536,9000)");
    // The dates of the book now count from 1904. A file that lost this would shift them by about
    // four years.
    book.workbook.dateSystem = DateSystem::from1904;
    expectSameAfterSaving();
}

// Each formula is there for its own way of being written: percent, union, intersection, a left out
// argument, whole rows and columns, constant arrays, a range over several sheets, names, and
// functions that once came from an add-in. With B1 = 2 and B2 = 3, IF(B1>2,1,IF(B2,,3)) takes the
// empty argument, and SUM(B1:B2 B2:C2) meets in B2 alone and gives 3.
TEST_P(SavedWorkbook, KeepsEveryKindOfFormula) {
    book.set("B1", 2.0);
    book.set("B2", 3.0);
    book.set("Three!B1", 5.0);
    ASSERT_TRUE(book.workbook.defineName("Rate", u"Three!$B$1"));
    // A name that rests on another name. With 5 in Three!B1 it gives 10, so Twice+Three!B1 is 15.
    ASSERT_TRUE(book.workbook.defineName("Twice", u"Rate*2"));
    int32_t row = 1;
    for (const char* formula :
         {"-B1%+(B$2^2-$B1)/70000", "B1&\"a\"\"가\"", "B1<>B2", "1/0", "\"\"", "IF(B1>2,1,IF(B2,,3))",
          "IF(B1,2)", "CHOOSE(B1,1,B2,3)", "SUM((B1,B2))", "SUM(B1:B2 B2:C2)", "SUM(B:B,100:101)",
          "SUM(B1:INDEX(B1:B2,2))", "SUM({1,2;-3,4.5})&INDEX({\"a\",TRUE,#N/A},1)",
          "SUM('It''s <two>:Three'!B1)", "Twice+Three!B1", "EDATE(100,B1)", "GCD(4,6)+PI()", "OFFSET(B1,1,0)",
          "SUMPRODUCT(--(B1:B2>2))"})
        book.enter("A" + std::to_string(row++), formula);
    // One formula fills four cells: with 2 and 3 in B1:B2 the block is 2 and 20 above 3 and 30.
    // The file has to keep the block as well as the formula.
    book.enter("D1", "B1:B2*{1,10}", {.arrayBlock = Range(u"D1:E2")});
    expectSameAfterSaving();
}

// Sets one thing of each kind, such as formats, rich text, row heights, merged cells, the window,
// comments, links, a filter, visibility and protection, and leaves the comparison to the dumps.
TEST_P(SavedWorkbook, KeepsTheLookOfItsSheetsAndWhatIsAttachedToCells) {
    xlsSheet& sheet = book.sheet();
    sheet.changeFormats(Range(u"A1:B2"), [](xlsXF& xf) {
        xf.horizontalAlign = HorizontalAlign::center;
        xf.wrapText = true;
        xf.locked = false;
        xf.rotation = 45;
    });
    sheet.changeFormats(Range(u"D1"), [](xlsXF& xf) {
        xf.horizontalAlign = HorizontalAlign::distributed;
        xf.verticalAlign = VerticalAlign::justify;
        xf.indent = 3;
    });
    xlsFont font = book.workbook.fonts[0];
    // Sets the double and the accounting underline together, a combination that two separate kinds
    // of underline could not express.
    font.italic = font.underline = font.underlineIsDouble = font.underlineIsAccounting = true;
    const auto italic = static_cast<uint16_t>(book.workbook.fonts.findOrAdd(font));
    // A run gives the position where its font begins. The italic font starts at 4, the first
    // letter of "two", and font 0 comes back at 7, right behind it.
    sheet.createCellAt(3, 0).setRichText(
        "one two three", std::make_shared<std::vector<RichRun>>(std::vector<RichRun>{{4, italic}, {7, 0}}));
    sheet.setRowHeights(2, 3, 600);
    sheet.setRowsHidden(7, 7, true);
    sheet.merged.add(Range(u"A1:B2"));
    sheet.window.frozenRowCount = 2;
    sheet.window.zoom = 150;
    // A cell is given as row and column, both from 0, so this is B5. The text has a line break and
    // a letter outside Latin.
    sheet.comments.addOrReplace({4, 1}, RefString(u"Due\n가"));
    // The ampersand in the address has to be escaped in XML and must come back as a single
    // character.
    sheet.hyperlinks.push_back({.range = Range(u"C1"),
                                .kind = xlsHyperlink::kWebAddress,
                                .address = "https://example.org/?a&b",
                                .tooltip = "Bank"});
    sheet.hyperlinks.push_back(
        {.range = Range(u"C2"), .kind = xlsHyperlink::kLocationOnly, .location = "Three!A1"});
    // Three kinds of columns: one that shows two listed values, one with a condition, and one that
    // merely hides its button. The star and the question mark in "5* ~?" belong to the value and
    // must not come back as wildcards, nor the tilde as an escape.
    sheet.autoFilterInfo = {
        .filterRange = Range(u"A5:C9"),
        .columns = {
            {.columnId = 0, .values = {"Mon", "5* ~?"}},
            {.columnId = 1, .customFilters = {{FilterOperatorCode::greaterThan, 2.0}}, .hidesButton = true},
            {.columnId = 2, .hidesButton = true}}};
    book.sheet(1).visibility = SheetVisibility::hidden;
    book.sheet(2).setProtected(true);
    expectSameAfterSaving();
    // Other programs know the range of the filter by this name.
    ASSERT_EQ(book.workbook.getNameCount(), 1);
    // The test defines no name itself, so this one stems from the filter. Its definition is
    // absolute: A5:C9 becomes $A$5:$C$9.
    EXPECT_TRUE(book.workbook.getName(0)->is(BuiltInName::filterDatabase));
    EXPECT_TRUE(book.workbook.getName(0)->getFormulaText().view().ends_with(u"$A$5:$C$9"));
}

// The last link is empty on purpose: an object without a link must not get one on the way.
TEST_P(SavedWorkbook, KeepsTheLinksOfObjectsAndTheColorsOfComments) {
    const xlsHyperlink links[] = {
        {.kind = xlsHyperlink::kWebAddress, .address = "https://example.org/?a&b", .tooltip = "Bank"},
        {.kind = xlsHyperlink::kLocationOnly, .location = "'It''s <two>'!B3"},
        {.kind = xlsHyperlink::kFilePath, .address = "plans/may.xlsx"},
        {}};
    for (const xlsHyperlink& link : links) {
        std::unique_ptr<xlsShapeBase> shape = ShapeFactory(kRectangleShape, book.sheet());
        shape->setFrameInTwips({1000, 1000, 2000, 2000});
        shape->link = link;
        xlsDrawingList::of(book.sheet()).append(std::move(shape));
    }
    // Two comments, of which the first alone gets a color. The second shows that a comment without
    // one comes back without one, and not with a default that was written out.
    book.sheet().comments.addOrReplace({4, 1}, "Due");
    book.sheet().comments.addOrReplace({5, 1}, "Paid");
    book.sheet().comments.comments[0].boxColor = 0xC0FFC1;

    ASSERT_TRUE(WorkbookSave(book.workbook, path, GetParam()));
    const auto copy = WorkbookOpen(path);
    copy->loadAllSheets();
    std::vector<xlsHyperlink> found;
    for (const auto& object : xlsDrawingList::objectsOf(*copy->getSheet(0))) found.push_back(object->link);
    // Compares the number and the order as well. The boxes of the two comments must not turn up as
    // objects next to the four shapes.
    EXPECT_THAT(found, testing::ElementsAreArray(links));
    const std::vector<CellCommentRecord>& comments = copy->getSheet(0)->comments.comments;
    ASSERT_EQ(comments.size(), 2u);
    EXPECT_EQ(comments[0].boxColor, 0xC0FFC1u);
    EXPECT_EQ(comments[1].boxColor, std::nullopt);
}

// The note is given by its runs alone. They differ in being bold, and the second begins with a
// blank, which must not get lost between the runs.
TEST_P(SavedWorkbook, KeepsTheFontsOfNotes) {
    const std::vector<CellCommentRun> runs = {{.text = "Ann:", .fontName = "Serif", .size = 9, .bold = true},
                                              {.text = " due in May", .fontName = "Serif", .size = 9}};
    book.sheet().comments.comments.push_back({.cell = {4, 1}, .runs = runs});
    ASSERT_TRUE(WorkbookSave(book.workbook, path, GetParam()));
    const auto copy = WorkbookOpen(path);
    copy->loadAllSheets();
    ASSERT_EQ(copy->getSheet(0)->comments.comments.size(), 1u);
    EXPECT_TRUE(copy->getSheet(0)->comments.comments[0].runs == runs);
}

TEST_P(SavedWorkbook, KeepsHowItIsPrinted) {
    // Picks the fields to compare and joins them to a tuple. A field that is not named here, such
    // as noPrinterSettings or the header, is not checked by the comparisons below.
    const auto print = [](const xlsPageSetup& setup) {
        return std::tuple(setup.printGridlines, setup.landscape, setup.fitToPage, setup.centerHorizontally,
                          setup.paperSize, setup.scale, setup.fitHeight, Utf16ToUtf8(setup.footerText),
                          setup.topMargin, setup.rowBreaks, setup.columnBreaks);
    };
    // Sets a scale and fitting to pages at the same time, so that a file which kept just the one
    // in use would be noticed. The height of 0 and the breaks must come back too.
    book.sheet().pageSetup = {.printGridlines = false,
                              .centerHorizontally = true,
                              .landscape = true,
                              .noPrinterSettings = false,
                              .fitToPage = true,
                              .paperSize = xlsPageSetup::kA4Paper,
                              .scale = 80,
                              .fitHeight = 0,
                              .footerText = "&P of &N",
                              .topMargin = 0.25,
                              .rowBreaks = {10, 40},
                              .columnBreaks = {3}};
    // The first save is always XLS, so the book saved next comes from a file and carries both a
    // sheet that was read and one that was inserted after reading.
    ASSERT_TRUE(WorkbookSave(book.workbook, folder / "file", WorkbookFormat::xls));
    const auto file = WorkbookOpen(folder / "file");
    file->insertSheets(1, 1);
    ASSERT_TRUE(WorkbookSave(*file, path, GetParam()));
    const auto copy = WorkbookOpen(path);
    copy->loadAllSheets();
    EXPECT_EQ(print(copy->getSheet(0)->pageSetup), print(book.sheet().pageSetup));
    // The headers and grid lines of a new sheet are for XLS files only.
    const bool isXls = GetParam() == WorkbookFormat::xls;
    EXPECT_EQ(print(copy->getSheet(1)->pageSetup), print(isXls ? xlsPageSetup() : xlsPageSetup::ofFile()));
    EXPECT_EQ(copy->getSheet(1)->pageSetup.headerText, RefString(isXls ? "&A" : ""));
}

// In digits: how wide these are depends on the format.
TEST_P(SavedWorkbook, KeepsTheWidthsOfColumnsFromBothFormats) {
    constexpr int32_t kPixel = 40;
    // Measures with the character metrics of the given workbook. The raw widths of two workbooks
    // cannot be compared when their metrics differ.
    const auto widthOf = [](const xlsWorkbook& book, int32_t col) {
        return xlsCharMetrics::ofFile(book).toCharUnits(book.getSheet(0)->getColumnWidth(col));
    };
    // Both sources are saved in the format of the test, so the two runs together cover the four
    // pairs of formats.
    for (const char* file : {KX_TEST_DATA "/workbook/budget.xls", KX_TEST_DATA "/workbook/budget.xlsx"}) {
        const auto source = WorkbookOpen(file);
        source->loadAllSheets();
        // Column 1 gets a width of its own, while 0 and 100 keep what the source gives them. The
        // loop below looks at all three.
        source->getSheet(0)->setColumnWidths(1, 1, 3000);
        ASSERT_TRUE(WorkbookSave(*source, path, GetParam()));
        const auto copy = WorkbookOpen(path);
        copy->loadAllSheets();
        for (int32_t col : {0, 1, 100})
            EXPECT_NEAR(widthOf(*copy, col), widthOf(*source, col), kPixel) << file << " " << col;
    }
}

// The book carries the name of the file and the mark that reading was cut short. Saving over that
// file would destroy the part that was not read, so it must throw and leave the bytes alone.
TEST_P(SavedWorkbook, NeverReplacesAFileThatHoldsMoreThanWasRead) {
    WriteTestFile(path, "more");
    book.workbook.setName(RefString(Wide(path)));
    book.workbook.wasCutOnReading = true;
    // "./saved" is another spelling of the same path. Comparing the two as texts would miss that
    // and replace the file.
    EXPECT_THROW(WorkbookSave(book.workbook, folder / "./saved", GetParam()), EngineError);
    EXPECT_EQ(ReadTestFile(path), "more");
    // Another file gets what there is, and the user is told that it is not all.
    EXPECT_FALSE(WorkbookSave(book.workbook, folder / "other", GetParam()));
    // The file must be there although the save returned false: a loss is reported, but the rest is
    // written.
    EXPECT_TRUE(std::filesystem::exists(folder / "other"));
}

// IW is column 257, the first that an XLS file lacks.
TEST_P(SavedWorkbook, TellsWhenTheFormatIsTooNarrow) {
    book.set("IW1", 7.0);
    book.enter("A1", "IW1+1");
    const bool isWide = GetParam() == WorkbookFormat::xlsx;
    EXPECT_EQ(WorkbookSave(book.workbook, path, GetParam()), isWide);
    const auto copy = WorkbookOpen(path);
    copy->loadAllSheets();
    EXPECT_EQ(copy->getSheet(0)->valueAt(0, 0), xlsOperand(8.0));
    // A1 shows 8 in both formats. In XLS its formula would point at a cell that cannot exist
    // there, so the cell keeps the result as a plain value.
    EXPECT_EQ(copy->getSheet(0)->getCell(0, 0)->hasFormula(), isWide);

    // XFE is the first column behind XFD, the last of XLSX, so now the save reports a loss in both
    // formats.
    book.set("XFE1", 7.0);
    EXPECT_FALSE(WorkbookSave(book.workbook, path, GetParam()));
}

// The new object may lie at the same place in the memory.
TEST_P(SavedWorkbook, ANewPictureIsNotTakenForADeletedOneOfTheFile) {
    // The pictures borrow these bytes instead of owning them, so both strings must outlive the
    // workbooks of this test. They are declared first and thus destroyed last.
    const std::string colored = ReadTestFile(KX_TEST_DATA "/image/color.jpg"),
                      grey = ReadTestFile(KX_TEST_DATA "/image/grey.jpg");
    const auto insert = [](xlsWorkbook& workbook, const std::string& file) {
        xlsSheet& sheet = *workbook.getSheet(0);
        xlsDrawingList::of(sheet).append(
            xlsShapeImage::fromBytes(sheet, SharedBytes::borrowed(BytesOf(file)), {1, 1}));
    };
    insert(book.workbook, colored);
    ASSERT_TRUE(WorkbookSave(book.workbook, path, GetParam()));
    // Each picture differs from the one that the file holds at that moment: color is replaced by
    // grey, grey by color, and color by grey again. Each save goes over the file that was just
    // opened.
    for (const std::string* file : {&grey, &colored, &grey}) {
        const auto opened = WorkbookOpen(path);
        opened->loadAllSheets();
        xlsDrawingList& list = xlsDrawingList::of(*opened->getSheet(0));
        ASSERT_EQ(list.objects().size(), 1u);
        // Removing comes before inserting, which is what allows the new object to get the memory
        // of the old one. In the other order both would exist at once and the case could not
        // occur.
        list.remove(*list.objects()[0]);
        insert(*opened, *file);
        ASSERT_TRUE(WorkbookSave(*opened, path, GetParam()));

        const auto copy = WorkbookOpen(path);
        copy->loadAllSheets();
        const auto* shown =
            dynamic_cast<const xlsShapeImage*>(xlsDrawingList::objectsOf(*copy->getSheet(0))[0].get());
        ASSERT_TRUE(shown);
        // Compares the bytes of the picture itself. If the old one had been written again, the
        // number of objects would still be right.
        EXPECT_TRUE(
            std::ranges::equal(copy->getBlip(shown->pictureIndex)->loadData().span(), BytesOf(*file)));
    }
}

// The password is set on the source of a plain file, and the saves take it from there. The second
// file is saved without naming it again, so it has to travel with the opened book.
TEST_P(SavedWorkbook, KeepsItsPasswordFromFormatToFormat) {
    const auto plain = WorkbookOpen(KX_TEST_DATA "/workbook/budget.xlsx");
    dynamic_cast<PartialWorkbookSource&>(*plain->source()).password = u"Sesame";
    WorkbookSave(*plain, path, GetParam());
    for (WorkbookFormat next : {WorkbookFormat::xls, WorkbookFormat::xlsx}) {
        // The context is shared by the calls that open files, so it needs the password before the
        // first of them and must be emptied before the last.
        GetDecryptionContext().setPassword("Sesame");
        WorkbookSave(*WorkbookOpen(path), folder / "second", next);
        EXPECT_EQ(TextOf(*WorkbookOpen(folder / "second")), TextOf(*plain));
        GetDecryptionContext().setPassword("");
        // Opening must fail without the password. This is the proof that the second file was
        // encrypted, since the comparison of texts would also pass for a plain one.
        EXPECT_THROW(WorkbookOpen(folder / "second"), EngineError);
    }
}

// GoogleTest expands the suite when the program starts, so a TEST_P further down runs in both
// formats too. The last argument makes readable names that end in xls or xlsx.
INSTANTIATE_TEST_SUITE_P(, SavedWorkbook, testing::Values(WorkbookFormat::xls, WorkbookFormat::xlsx),
                         [](const auto& test) { return test.param == WorkbookFormat::xls ? "xls" : "xlsx"; });

// An XLS file names two values for each column, shown or hidden ones.
TEST(SavedXls, AFilterThatShowsManyValuesNamesThoseThatItHides) {
    TestBook book;
    for (int32_t row = 0; const char* name : {"Fruit", "Fig", "Pear", "Plum", "P*", "", "Pear"})
        book.sheet().setCellText(row++, 0, name);
    book.sheet().autoFilterInfo = {.filterRange = Range(u"A1:A7"),
                                   .filterMode = true,
                                   .columns = {{.columnId = 0, .values = {"Fig", "Pear", "Plum"}}}};
    TestFolder folder;
    EXPECT_TRUE(WorkbookSave(book.workbook, folder / "saved", WorkbookFormat::xls));
    const auto copy = WorkbookOpen(folder / "saved");
    copy->loadAllSheets();
    const xlsFilterColumn& column = copy->getSheet(0)->autoFilterInfo->columns.at(0);
    // The star has to be escaped as "P~*". Without the tilde the condition would be a pattern and
    // hide Pear and Plum as well. The second condition has no value and stands for the blank.
    EXPECT_EQ(column.customFilters,
              (std::vector<xlsCustomFilter>{{FilterOperatorCode::notEqual, RefString("P~*")},
                                            {FilterOperatorCode::notEqual, {}}}));
    // Both conditions must hold. If one were enough, each row would pass, since no value equals
    // both "P*" and the blank.
    EXPECT_TRUE(column.needsBoth);
}

// The conditions have no room there. The rows can be shown again all the same.
TEST(SavedXls, AFilterStillHidesItsRowsWhenItsConditionsAreLost) {
    TestBook book;
    for (int32_t row = 0; row < 8; ++row) book.sheet().setCellText(row, 0, RefString::number(row));
    book.sheet().autoFilterInfo = {.filterRange = Range(u"A1:A8"),
                                   .filterMode = true,
                                   .columns = {{.columnId = 0, .values = {"1", "2", "3"}}}};
    TestFolder folder;
    EXPECT_FALSE(WorkbookSave(book.workbook, folder / "saved", WorkbookFormat::xls));
    const auto copy = WorkbookOpen(folder / "saved");
    copy->loadAllSheets();
    EXPECT_TRUE(copy->getSheet(0)->autoFilterInfo->filterMode);
}

// The file takes 200 of the 250 ranges. With range 249 active, keeping simply the first 200 would
// lose the active one, so both ends of the list are tried.
TEST(SavedXls, OfVeryManySelectedRangesItKeepsThoseUpToTheActiveOne) {
    for (const int32_t active : {0, 249}) {
        TestBook book;
        std::vector<xlsCellRange> ranges;
        // Takes every second row, so that no two ranges touch and could be joined to one.
        for (int32_t row = 0; row < 250; ++row) ranges.emplace_back(2 * row, 1);
        book.sheet().window.selection().restore(ranges, ranges[active].topLeft(), active);
        TestFolder folder;
        ASSERT_TRUE(WorkbookSave(book.workbook, folder / "saved", WorkbookFormat::xls));
        const auto copy = WorkbookOpen(folder / "saved");
        copy->loadAllSheets();
        const xlsSelection& selection = copy->getSheet(0)->window.selection();
        EXPECT_EQ(selection.ranges().size(), 200u);
        EXPECT_EQ(selection.activeRange(), ranges[active]);
    }
}

// TAX is column 13570 and so lies within the 16384 of XLSX, which makes Tax2023 a cell there.
// "_Tax2023" is taken already, so the name gets a second underscore. "Tax" has no row number and
// stays.
TEST(SavedXlsx, NamesThatWouldBeCellsThereGetOthers) {
    TestBook book;
    for (const char* text : {"Tax2023", "_Tax2023", "Tax"}) {
        xlsDefinedName& name = book.workbook.appendName();
        name.setNameText(text);
        ASSERT_TRUE(name.setDefinition(u"$B$1"));
    }
    book.set("B1", 5.0);
    book.enter("A1", "Tax2023*2+Tax");
    TestFolder folder;
    EXPECT_TRUE(WorkbookSave(book.workbook, folder / "saved", WorkbookFormat::xlsx));
    EXPECT_EQ(getFormulaText(book.sheet(), 0, 0), "Tax2023*2+Tax") << "the open workbook stays as it is";
    const auto copy = WorkbookOpen(folder / "saved");
    copy->loadAllSheets();
    EXPECT_EQ(getFormulaText(*copy->getSheet(0), 0, 0), "__Tax2023*2+Tax");
    copy->recalculateNow();
    // B1 is 5 and the names refer to it: 5 * 2 + 5 = 15. The formula thus still finds the renamed
    // name after it was read again.
    EXPECT_EQ(copy->getSheet(0)->valueAt(0, 0), xlsOperand(15.0));
}

// Looks at the XML instead of opening the file as a workbook, because what matters is the mark
// that tells other readers to keep the blanks.
TEST(SavedXlsx, OtherProgramsKeepTheBlanksAroundAResult) {
    TestBook book;
    TestFolder folder;
    book.enter("A1", "\" a \"");
    ASSERT_TRUE(WorkbookSave(book.workbook, folder / "saved", WorkbookFormat::xlsx));
    OpcPackage saved{Utf8Text(folder / "saved")};
    const std::string cells = TextOf(saved.openItem(saved.findPart({{"worksheet"}}))->readRest());
    EXPECT_NE(cells.find("<v xml:space=\"preserve\"> a </v>"), std::string::npos) << cells;
}

// They would get the format of their row or column there if they named none.
TEST(SavedXlsx, PlainCellsStayPlainInOtherPrograms) {
    TestBook book;
    TestFolder folder;
    xlsSheet& sheet = book.sheet();
    // A1 and C3 lie outside the formatted row and column, B1 lies in the column, A2 in the row and
    // B2 in both.
    for (const char* cell : {"A1", "B1", "A2", "B2", "C3"}) book.set(cell, 5.0);
    xlsXF format = book.workbook.getXF(kDefaultXF);
    format.wrapText = true;
    const XFIndex wrapped = book.workbook.addXF(format);
    // Changes index 1 of the columns and of the rows, that is B and row 2. The cells that exist
    // already keep their default format, and this difference is what the file must express.
    for (xlsSegmentList* runs : {&sheet.colRuns, &sheet.rowRuns})
        runs->change(1, 1, [&](RunFormat& run) { run.xf = wrapped; });
    ASSERT_TRUE(WorkbookSave(book.workbook, folder / "saved", WorkbookFormat::xlsx));
    OpcPackage saved{Utf8Text(folder / "saved")};
    const std::string cells = TextOf(saved.openItem(saved.findPart({{"worksheet"}}))->readRest());
    // The three cells within the formatted row or column must name format 0. For A1 and C3 the tag
    // ends right behind the address, so they name none.
    for (const char* cell :
         {"r=\"B1\" s=\"0\"", "r=\"A2\" s=\"0\"", "r=\"B2\" s=\"0\"", "r=\"A1\">", "r=\"C3\">"})
        EXPECT_NE(cells.find(cell), std::string::npos) << cell << " in " << cells;
}

// Some programs write a built-in name a second time, as text. Twice in an XLSX file it would be damage.
TEST(SavedXlsx, ANameIsWrittenOnce) {
    TestBook book;
    // Makes the same name on the same sheet in two ways, by its code and by its text. In XLSX both
    // would be written as _xlnm.Print_Titles.
    for (const bool isBuiltIn : {true, false}) {
        xlsDefinedName& name = book.workbook.appendName();
        isBuiltIn ? name.setBuiltInCode(static_cast<uint8_t>(BuiltInName::printTitles))
                  : name.setNameText("_xlnm.Print_Titles");
        name.setSheet(1);
        ASSERT_TRUE(name.setDefinition(u"$3:$3"));
    }
    TestFolder folder;
    EXPECT_TRUE(WorkbookSave(book.workbook, folder / "saved", WorkbookFormat::xlsx));
    EXPECT_EQ(WorkbookOpen(folder / "saved")->getNameCount(), 1);
}

// The last column of the format moves on to one that the format lacks.
TEST(SavedXlsx, AReferenceToAnEmptyCellBeyondItsLastColumnStaysOneToAnEmptyCell) {
    TestBook book{{"One", "Two"}};
    book.enter("A1", "IF(XFD$7=\"\",5,6)+Two!XFD3");
    // The only cell with a value near the border. The insertion moves it from XFC4 to XFD4, the
    // last column, where it is still written.
    book.set("XFC4", 7.0);
    book.enter("A2", "XFC4+1");
    book.enter("A3", "XFD4+1");
    book.enter("A4", "SUM(B1:XFC1)+SUM(C:XFD)");
    ASSERT_TRUE(insertCells(book.sheet(), Range(u"B:B"), ShiftAxis::Horizontal));
    ASSERT_TRUE(insertCells(book.sheet(1), Range(u"B:C"), ShiftAxis::Horizontal));
    TestFolder folder;
    // Returns true even though one of the formulas gets an error in the file.
    EXPECT_TRUE(WorkbookSave(book.workbook, folder / "saved", WorkbookFormat::xlsx));
    const auto copy = WorkbookOpen(folder / "saved");
    copy->loadAllSheets();
    const auto formula = [&](int32_t row) { return Utf16ToUtf8(getFormulaText(*copy->getSheet(0), row, 0)); };
    EXPECT_EQ(formula(0), "IF(XFD$7=\"\",5,6)+Two!XFD3");
    // This reference follows its value by one column and still fits. The next formula pointed at
    // XFD4 and now means the empty XFE4. Writing XFD4 for it would read the 7 that has moved
    // there.
    EXPECT_EQ(formula(1), "XFD4+1");
    EXPECT_EQ(formula(2), "#REF!+1");  // XFD4 now has a value
    // B1:XFC1 fits after moving by one. C:XFD becomes D:XFE, which is cut at the last column of
    // the format.
    EXPECT_EQ(formula(3), "SUM(C1:XFD1)+SUM(D:XFD)");
}

// Not every program knows an address behind the error.
TEST(SavedXlsx, AReferenceToADeletedSheetIsAnErrorAlone) {
    // Uses a range and a single cell, since both kinds of reference must shrink to the bare error
    // once the sheet is gone.
    TestBook book{{"One", "Two"}};
    book.enter("A1", "SUM(Two!B2:B3)+Two!B2");
    ASSERT_TRUE(book.workbook.deleteSheets(1, 1));
    TestFolder folder;
    EXPECT_TRUE(WorkbookSave(book.workbook, folder / "saved", WorkbookFormat::xlsx));
    const auto copy = WorkbookOpen(folder / "saved");
    copy->loadAllSheets();
    EXPECT_EQ(Utf16ToUtf8(getFormulaText(*copy->getSheet(0), 0, 0)), "SUM(#REF!)+#REF!");
}

// The grid here is wider than that of the format. None of this makes the save return false.
TEST(SavedXlsx, WhatLiesBeyondItsLastColumnIsNotWritten) {
    TestBook book;
    const CellCommentRecord comment{.cell = {0, kLastColumn}};
    // Half of this range fits, but cut at XFD it would be a single cell, and that is no merged
    // range. The next one lies outside completely.
    book.sheet().merged.add(Range(u"XFD1:XFE1"));
    book.sheet().merged.add(Range(u"XFF1:XFG1"));
    book.sheet().comments.comments.push_back(comment);
    book.sheet().hyperlinks.push_back({.range = Range(u"XFF1"), .location = "One!A1"});
    TestFolder folder;
    EXPECT_TRUE(WorkbookSave(book.workbook, folder / "saved", WorkbookFormat::xlsx));
    const auto copy = WorkbookOpen(folder / "saved");
    copy->loadAllSheets();
    EXPECT_TRUE(copy->getSheet(0)->merged.isEmpty());
    EXPECT_TRUE(copy->getSheet(0)->hyperlinks.empty());
    EXPECT_TRUE(copy->getSheet(0)->comments.comments.empty());
}

// Relative parts of names wrap around the grid, which has another size in each format and here.
TEST_P(SavedWorkbook, NamesOfCellsToTheLeftAndAboveKeepTheirMeaning) {
    book.set("B2", 3.0);
    book.set("A4", 5.0);
    ASSERT_TRUE(book.workbook.defineName("Left", u"One!AVLG1"));
    ASSERT_TRUE(book.workbook.defineName("Above", u"One!A65535"));
    // Reaches 40000 rows down, which is more than half of the 65536. It must not be mistaken for a
    // reference upwards when the names above are turned into one.
    ASSERT_TRUE(book.workbook.defineName("List", u"One!$A1:$A40000"));
    book.enter("C4", "Left*10+SUM(List)");
    book.enter("B4", "Above*10");
    book.workbook.recalculate();
    // Left is A4 with 5, and the list seen from C4 holds the same 5, so 5 * 10 + 5 = 55. Above is
    // B2 with 3, which gives 30. Both are checked before saving, so that a failure later is one of
    // the file.
    ASSERT_EQ(book.value("C4"), 55);
    ASSERT_EQ(book.value("B4"), 30);
    expectSameAfterSaving();
}

TEST(SavedXlsx, KeepsItsLinksToOtherWorkbooksAndItsProtection) {
    const auto source = WorkbookOpen(PackageOfText(ReadTestFile(KX_TEST_DATA "/workbook/quirks.xlsx_parts")));
    source->loadAllSheets();
    TestFolder folder;
    EXPECT_FALSE(WorkbookSave(*source, folder / "saved", WorkbookFormat::xlsx))
        << "a cell has a text that the file has lost";
    const auto copy = WorkbookOpen(folder / "saved");
    copy->loadAllSheets();
    const XlsxExternalReference& link = copy->externalReferences.at(0);
    // The address stays escaped, with %20 for the blank. Decoding it on the way would change the
    // link.
    EXPECT_EQ(link.address, "file:///C:/old%20books/far.xlsx");
    EXPECT_EQ(link.names.at(0).refersTo, RefString("=Far!$C$2"));
    EXPECT_TRUE(copy->getSheet(0)->hasProtectionPassword());
    EXPECT_EQ(copy->getSheet(0)->protectionOptions.at("sort"), "0");
}

// XLS files keep the program and its document as the name of a workbook.
TEST(SavedXlsx, LinksToOtherProgramsAreNoLinksToWorkbooks) {
    TestBook book{{"One"}};
    const RefString source(u"QUOTE\x03NYSE");
    // The flag has to come out as advise="1" in the XML below.
    book.engine().findOrAddSupBook(source).findOrAddExternName("AB.C,Last").flags = 0x0002;
    book.enter("A1", Utf16ToUtf8(u"'" + std::u16string(source.view()) + u"'!'AB.C,Last'"));
    TestFolder folder;
    ASSERT_TRUE(WorkbookSave(book.workbook, folder / "saved", WorkbookFormat::xlsx));

    OpcPackage package{Utf8Text(folder / "saved")};
    const std::string link = ReadXmlPart(package, package.findPart({{"externalLink"}}));
    EXPECT_NE(link.find(R"(<ddeLink ddeService="QUOTE" ddeTopic="NYSE"><ddeItems>)"
                        R"(<ddeItem name="AB.C,Last" advise="1" /></ddeItems></ddeLink>)"),
              std::string::npos)
        << link;
    const auto copy = WorkbookOpen(folder / "saved");
    copy->loadAllSheets();
    // There is no file name to show for such a link, so the formula names it by its number.
    EXPECT_EQ(getEditText(*copy->getSheet(0), 0, 0), "=[1]!'AB.C,Last'");
}

// Saves the package in one format after the other, and looks at it each time that it is opened again.
void PassOn(std::string_view package, const std::function<void(xlsWorkbook&)>& check) {
    TestFolder folder;
    std::unique_ptr<xlsWorkbook> book = WorkbookOpen(PackageOfText(package));
    for (WorkbookFormat format : {WorkbookFormat::xlsx, WorkbookFormat::xls, WorkbookFormat::xlsx}) {
        SCOPED_TRACE(format == WorkbookFormat::xls ? "xls" : "xlsx");
        // The name depends on where the book came from. The package and the first copy are no XLS,
        // so both are saved as "first", the second time over the very file that the book was
        // opened from. The XLS copy is then saved as "second".
        const std::string path = folder / (book->origin() == xlsWorkbook::Origin::xls ? "second" : "first");
        ASSERT_TRUE(WorkbookSave(*book, path, format));
        // The new workbook is opened before the assignment destroys the old one.
        book = WorkbookOpen(path);
        book->loadAllSheets();
        check(*book);
    }
}

TEST(PassedOnWorkbook, FormulasOnOtherWorkbooksGoFromFormatToFormat) {
    PassOn(R"(
--- book
<workbook><sheets><sheet name="One" r:id="one"/></sheets>
<externalReferences><externalReference r:id="link"/></externalReferences>
<definedNames><definedName name="Far">[1]Far!$C$2</definedName></definedNames></workbook>
--- _rels/link.rels
<Relationships><Relationship Id="a" TargetMode="External" Target="file:///C:/old%20books/far.xlsx"
 Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/externalLinkPath"/></Relationships>
--- link
<externalLink><externalBook><sheetNames><sheetName val="Near"/><sheetName val="Far"/></sheetNames>
<definedNames><definedName name="Rate" refersTo="=Far!$C$2"/><definedName name="All" refersTo="=Near!$A$1:$B$9"/></definedNames><sheetDataSet>
<sheetData sheetId="1"><row r="2"><cell r="C2"><v>7</v></cell></row></sheetData></sheetDataSet></externalBook></externalLink>
--- one
<worksheet><sheetData><row r="1"><c r="A1"><v>1</v></c><c r="B1"><f>A1+[1]Far!C2</f><v>8</v></c>
<c r="C1"><f>SUM([1]Near!A1:A9)+Far</f><v>12</v></c><c r="D1"><f>[1]!Rate*SUM([1]!All)</f><v>3</v></c></row></sheetData></worksheet>)",
           [](xlsWorkbook& book) {
               xlsSheet& sheet = *book.getSheet(0);
               // Counts on from round to round, because the changed book is the one saved next: A1
               // is 1 in the package, so typed is 2, then 3, then 4. This shows that B1 is really
               // calculated again.
               const double typed = sheet.valueAt(0, 0).getValue() + 1;
               sheet.setCellValue(0, 0, typed);
               book.recalculate();
               EXPECT_EQ(getEditText(sheet, 0, 1), "=A1+[far.xlsx]Far!C2");
               // The 7 is the value that the link keeps for Far!C2. The other workbook itself is
               // not there.
               EXPECT_EQ(sheet.valueAt(0, 1), xlsOperand(typed + 7));
               // The link keeps no cells of Near, so this sum cannot be calculated. Taking them as
               // empty would give 0 + 7 = 7, but the result from the file must stay.
               EXPECT_EQ(sheet.valueAt(0, 2), xlsOperand(12.0));
               EXPECT_EQ(sheet.valueAt(0, 3), xlsOperand(3.0));
               // The definitions of names inside the link are looked at in the XLSX copies, the
               // last of which has gone through XLS.
               if (book.origin() == xlsWorkbook::Origin::xls) return;
               const std::vector<XlsxExternalReference::Name>& names = book.externalReferences.at(0).names;
               EXPECT_EQ(names.at(0).refersTo, RefString("=Far!$C$2"));
               EXPECT_EQ(names.at(1).refersTo, RefString("=Near!$A$1:$B$9"));
           });
}

// The package has no styles at all, so the alignment checked here comes from the defaults that
// reading and saving fill in.
TEST(PassedOnWorkbook, ItsNormalStyleLeavesTextsAtTheBottom) {
    PassOn(
        "--- book\n<workbook><sheets><sheet name='One' r:id='one'/></sheets></workbook>\n--- one\n"
        "<worksheet><sheetData><row r='1'><c r='A1'><v>1</v></c></row></sheetData></worksheet>",
        [](xlsWorkbook& book) {
            for (const XFIndex format : {XFIndex{0}, kDefaultXF})
                EXPECT_EQ(book.getXF(format).verticalAlign, VerticalAlign::bottom) << format;
        });
}

// The formulas must keep their text, including the prefixes. Nothing is recalculated in the check,
// so the values compared are those that the files carried along.
TEST(PassedOnWorkbook, FunctionsThatWeDoNotKnowGoFromFormatToFormat) {
    PassOn(R"(
--- book
<workbook><sheets><sheet name="One" r:id="one"/></sheets></workbook>
--- one
<worksheet><sheetData><row r="1"><c r="A1"><f>IFERROR(B1/0,_xlfn.MAXIFS(B:B,B:B,"&gt;1"))</f><v>3</v></c>
<c r="B1"><v>1</v></c></row><row r="2"><c r="A2"><f>_xlfn._xlws.SORT(B1:B9)+1</f><v>4</v></c>
<c r="B2"><f>Tax(B1)</f><v>5</v></c></row>
<row r="3"><c r="A3"><f t="array" ref="A3:B4">_xlfn.UNIQUE(A1:B2)</f><v>3</v></c><c r="B3"><v>1</v></c><c r="C3"><v>8</v></c></row>
<row r="4"><c r="A4"><v>4</v></c><c r="B4" t="str"><v>x</v></c></row></sheetData></worksheet>)",
           [](xlsWorkbook& book) {
               xlsSheet& sheet = *book.getSheet(0);
               EXPECT_EQ(getEditText(sheet, 0, 0), "=IFERROR(B1/0,_xlfn.MAXIFS(B:B,B:B,\">1\"))");
               EXPECT_EQ(getEditText(sheet, 1, 0), "=_xlfn._xlws.SORT(B1:B9)+1");
               EXPECT_EQ(getEditText(sheet, 1, 1), "=Tax(B1)");
               // A formula may be held as a real one or merely stored with its text and result.
               // The block A3:B4 is asked for in whichever form the cell has.
               const xlsCell& first = *sheet.getCell(2, 0);
               EXPECT_EQ(getEditText(sheet, 2, 0), "=_xlfn.UNIQUE(A1:B2)");
               EXPECT_EQ(
                   first.hasFormula() ? first.formula()->arrayBlock() : first.storedFormula()->arrayBlock,
                   xlsCellRange(2, 0, 3, 1));
               // B3 and B4 lie inside the array block and C3 beside it. Their values must survive
               // next to a formula that cannot fill them.
               EXPECT_EQ(sheet.valueAt(2, 1), xlsOperand(1.0));
               EXPECT_EQ(sheet.valueAt(2, 2), xlsOperand(8.0));
               EXPECT_EQ(sheet.valueAt(3, 1), xlsOperand(RefString("x")));
               EXPECT_EQ(sheet.valueAt(0, 0), xlsOperand(3.0));
           });
}

TEST(PassedOnWorkbook, WhatIsAllowedOnAProtectedSheetGoesFromFormatToFormat) {
    PassOn(R"(
--- book
<workbook><sheets><sheet name="One" r:id="one"/></sheets></workbook>
--- one
<worksheet><sheetData/><sheetProtection sheet="1" objects="1" sort="0" autoFilter="0" selectLockedCells="1"/></worksheet>)",
           [](xlsWorkbook& book) {
               EXPECT_TRUE(book.getSheet(0)->protectedFlag);
               // The options are kept as the texts of their attributes, so "0" and "1" stay apart
               // from an option that was not given. The attribute "sheet" is not among them, as it
               // becomes protectedFlag.
               EXPECT_EQ(
                   book.getSheet(0)->protectionOptions,
                   (std::map<std::string, std::string>{
                       {"autoFilter", "0"}, {"objects", "1"}, {"selectLockedCells", "1"}, {"sort", "0"}}));
           });
}

TEST(PassedOnWorkbook, ThePasswordToModifyGoesFromFormatToFormat) {
    PassOn(R"(
--- book
<workbook><fileSharing userName="Ann" reservationPassword="CE4B"/><sheets><sheet name="One" r:id="one"/></sheets></workbook>
--- one
<worksheet><sheetData/></worksheet>)",
           [](xlsWorkbook& book) {
               // The attribute is hexadecimal text in XLSX and has to become the same number in
               // both formats.
               EXPECT_EQ(book.sharing.passwordHash, 0xCE4B);
               EXPECT_EQ(book.sharing.author, "Ann");
               EXPECT_FALSE(book.sharing.recommendsReading);
           });
}

TEST(PassedOnWorkbook, TitleAndAuthorGoFromFormatToFormat) {
    PassOn(R"(
--- _rels/.rels
<Relationships><Relationship Id="a" Target="book" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/officeDocument"/>
<Relationship Id="b" Target="core" Type="r/core-properties"/><Relationship Id="c" Target="app" 
 Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/extended-properties"/>
<Relationship Id="d" Target="custom" Type="r/custom-properties"/></Relationships>
--- core
<cp:coreProperties xmlns:cp="cp" xmlns:dc="dc" xmlns:dcterms="t"><dc:title>Zahlen für 2024</dc:title><dc:creator>Ann</dc:creator>
<dcterms:created>2020-01-02T03:04:05Z</dcterms:created><dcterms:modified>2020-01-02T03:04:05Z</dcterms:modified></cp:coreProperties>
--- app
<Properties><Company>Pears</Company></Properties>
--- custom
<Properties xmlns:vt="vt">
  <property name="Pages">
    <vt:i4>12</vt:i4>
  </property>
</Properties>
--- book
<workbook><sheets><sheet name="One" r:id="one"/></sheets></workbook>
--- one
<worksheet><sheetData/></worksheet>)",
           [](xlsWorkbook& book) {
               // The properties belong to the source and not to the workbook, so they are read
               // from there. The cast throws if the source is of another kind.
               const DocumentProperties found =
                   dynamic_cast<const PartialWorkbookSource&>(*book.source()).properties();
               EXPECT_EQ(found.core.at("dc:title"), "Zahlen für 2024");
               EXPECT_EQ(found.core.at("dc:creator"), "Ann");
               EXPECT_EQ(found.core.at("dcterms:created"), "2020-01-02T03:04:05Z");
               // Dates in this form sort as text in the order of time. Saving must have put in a
               // new date, as the one from 2020 in the package would be less. The date of creation
               // above stays.
               EXPECT_GT(found.core.at("dcterms:modified"), "2026");
               EXPECT_EQ(found.company, "Pears");
               // The line breaks and blanks around the vt:i4 element are not part of the value.
               EXPECT_EQ(found.custom, (std::vector<CustomProperty>{{"Pages", "i4", "12"}}));
           });
}

// The used area is two columns by two rows. Empty cells keep their place, so the first line ends
// in a tab and the second begins with one. The formula is written as its result, and each line
// ends in a carriage return and a line feed.
TEST(SavedSheet, IsTextWithTabs) {
    TestBook book;
    book.set("A1", RefString(u"가"));
    book.enter("B2", "1/4");
    TestFolder folder;
    SaveSheetAsText(book.sheet(), folder / "text");
    EXPECT_EQ(ReadTestFile(folder / "text"), "가\t\r\n\t0.25\r\n");
}

}  // namespace
}  // namespace kx::sheet

// What a workbook has no place for stays in its XLS file, and goes on meaning the same cells.
#include "engine/common/xml/xml_source.h"
#include "engine/office/storage/compound_file.h"
#include "engine/office/storage/compound_writer.h"
#include "engine/office/workbook_file.h"
#include "engine/office/workbook_save.h"
#include "engine/office/xls/record_stream.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/package/part_text.h"
#include "engine/sheet/edit/block_shift.h"
#include "engine/sheet/edit/clipboard.h"
#include "engine/sheet/edit/sheet_copy.h"
#include "engine/sheet/edit/undo_record.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/shapes/drawing_list.h"
#include "engine/sheet/shapes/picture.h"
#include "engine/sheet/shapes/shape_factory.h"
#include "tests/support/independent.h"
#include "tests/workbook/biff_records.h"

namespace kx::xls {
namespace {

using namespace sheet;

constexpr const char* kNoLooks = "00000000 0000";  // no font, border or fill of its own

// Writes a small XLS file record by record, opens it and looks at the records that a save gives.
// Hex digits are little-endian and rows and columns count from 0, so 0200 0500 0100 0100 is B3:B6.
// The book is saved over the very file it was read from, often several times in a test, so kept
// records have to outlast that.
class KeptRecords : public testing::Test {
protected:
    void open(const std::string& globals, const std::string& sheet) {
        // The record that names the sheet holds the position where the sheet starts, which is the
        // length of this head. The position takes the same room whatever its value, so the head is
        // built once with 0 to measure it and then again with its length.
        const auto head = [&](size_t position) {
            return R(Record::Bof, "0006 0500") +
                   Raw(Record::BoundSheet, Word(position) + Bytes("0000 0000 01 00 'S'")) + globals +
                   R(Record::Eof);
        };
        const std::string bytes = head(head(0).size()) + R(Record::Bof, "0006 1000") + sheet + R(Record::Eof);
        const auto stream = std::make_shared<CMemStream>();
        stream->write(bytes.data(), bytes.size());
        // A stream that has nothing to do with cells. The last test looks whether it is still
        // there after saving.
        const auto macros = std::make_shared<CMemStream>();
        macros->write("macros", 6);
        CompoundFileWriter writer;
        writer.addStream(u"Workbook", stream);
        writer.addStream(u"Macros", macros);
        writer.commit(Utf8Text(path));
        book = WorkbookOpen(path);
        ASSERT_TRUE(book->loadAllSheets());
    }

    // The data of all records of this kind, as digits.
    std::string saved(Record id) {
        // Not an ASSERT, as those need a function that returns nothing.
        EXPECT_TRUE(WorkbookSave(*book, path, WorkbookFormat::xls));
        const CompoundFile file{Utf8Text(path)};
        BiffRecordStream records(file.openStream(u"Workbook"), BiffVersion::biff8);
        std::string digits;
        while (records.nextRecord()) {
            if (records.id() != id) continue;
            for (const uint8_t byte : records.readBytes(records.left())) {
                constexpr const char* kDigits = "0123456789ABCDEF";
                digits += {kDigits[byte >> 4], kDigits[byte & 15]};
            }
            // The space closes a record even when it has no data. So the number of spaces is the
            // number of records, and an empty result means that there is none.
            digits += ' ';
        }
        return digits;
    }
    // Brings spaced digits into the form in which saved() gives one record. The closing space
    // makes sure that a comparison covers the record up to its end.
    static std::string digitsOf(std::string_view spelled) {
        std::string digits(spelled);
        std::erase(digits, ' ');
        return digits + ' ';
    }

    // Inserts or deletes cells of the first sheet and moves those below. Callers pass whole rows,
    // from column 0 to kLastColumn. The edit ends here, so tests go back by the opposite shift and
    // not by undo.
    void shift(const xlsCellRange& cells, bool isInsertion) {
        xlsSheet& sheet = *book->getSheet(0);
        xlsSSUndoableEdit edit(sheet);
        ASSERT_TRUE(isInsertion ? insertBlock(sheet, cells, ShiftAxis::Vertical, edit)
                                : deleteBlocks(sheet, {&cells, 1}, ShiftAxis::Vertical, edit));
    }

    // The order matters: path is made from folder, and the book goes before both of them.
    TestFolder folder;
    const std::string path = folder / "book.xls";
    std::unique_ptr<xlsWorkbook> book;
};

// B3:B6 is marked where it is less than the cell on its left, and than D1.
TEST_F(KeptRecords, RulesFollowTheirCells) {
    // One rule, then the area around its cells, the number of ranges and the ranges themselves.
    // With a single range both areas are the same and have to change together.
    const std::string format = R(Record::CondFmt, "0100 0200 0200 0500 0100 0100 0100 0200 0500 0100 0100");
    // 4C 0000 FFC0 is a relative reference, no row and one column back, and 44 0000 0300 is $D$1.
    // The first is stored as a distance and stays the same when the range moves.
    const std::string rule =
        Raw(Record::Cf, Bytes("0106 0500 0500") + Bytes(kNoLooks) + Bytes("4C 0000 FFC0 44 0000 0300"));
    // The last number of DVal is the number of Dv records that follow. The list comes from 25 0800
    // 0900 0300 0300, which is $D$9:$D$10, and applies to the same B3:B6.
    const std::string validation =
        R(Record::DVal, "0400 00000000 00000000 FFFFFFFF 01000000") +
        R(Record::Dv,
          "03010C00 0100 00 00 0100 00 00 0100 00 00 0100 00 00 0900 0000 25 0800 0900 0300 0300 "
          "0000 0000 0100 0200 0500 0100 0100");
    open("", format + rule + validation);
    EXPECT_EQ(saved(Record::CondFmt), digitsOf("0100 0200 0200 0500 0100 0100 0100 0200 0500 0100 0100"));

    shift({6, 0, 7, kLastColumn}, true);  // behind them: the new rows have their formats, and so their rules
    EXPECT_EQ(saved(Record::CondFmt), digitsOf("0100 0200 0200 0700 0100 0100 0100 0200 0700 0100 0100"));
    EXPECT_TRUE(saved(Record::Dv).ends_with(digitsOf("0100 0200 0700 0100 0100")));
    // Takes the two rows out again, and the range ends at row index 5 as before.
    shift({6, 0, 7, kLastColumn}, false);
    EXPECT_EQ(saved(Record::CondFmt), digitsOf("0100 0200 0200 0500 0100 0100 0100 0200 0500 0100 0100"));

    // Another format says the same in its own words.
    shift({1, 0, 1, kLastColumn}, true);
    const std::string other = folder / "book.xlsx";
    ASSERT_TRUE(WorkbookSave(*book, other, WorkbookFormat::xlsx));
    OpcPackage package{Utf8Text(other)};
    const std::string xml = ReadXmlPart(package, package.findPart({{"worksheet"}}));
    EXPECT_EQ(XmlSource::RootOf(xml).child("conditionalFormatting").text,
              "<conditionalFormatting sqref=\"B4:B7\"><cfRule type=\"cellIs\" dxfId=\"0\" priority=\"1\" "
              "stopIfTrue=\"1\" operator=\"lessThan\"><formula>A4</formula><formula>$D$1</formula></cfRule>"
              "</conditionalFormatting>");
    EXPECT_EQ(XmlSource::RootOf(xml).child("dataValidations").content(),
              "<dataValidation type=\"list\" errorStyle=\"stop\" operator=\"between\" allowBlank=\"1\" "
              "showInputMessage=\"1\" showErrorMessage=\"1\" sqref=\"B4:B7\">"
              "<formula1>$D$10:$D$11</formula1></dataValidation>");

    // B4 goes and the cells below move up, so the range still starts at row index 3 but now ends
    // at 5. The list is back at 0800 0900, and the bytes of the rule do not change.
    shift({3, 0, 3, kLastColumn}, false);  // the first of its cells
    EXPECT_EQ(saved(Record::CondFmt), digitsOf("0100 0200 0300 0500 0100 0100 0100 0300 0500 0100 0100"));
    EXPECT_EQ(saved(Record::Cf), digitsOf("0106 0500 0500 00000000 0000 4C 0000 FFC0 44 0000 0300"));
    EXPECT_EQ(saved(Record::Dv), digitsOf("03010C00 0100 00 00 0100 00 00 0100 00 00 0100 00 00 0900 0000 "
                                          "25 0800 0900 0300 0300 0000 0000 0100 0300 0500 0100 0100"));

    // With the last cell of the range both CondFmt and its Cf have to go, as one means nothing
    // without the other. DVal stays with a count of 0.
    shift({3, 0, 5, kLastColumn}, false);
    EXPECT_EQ(saved(Record::CondFmt), "");
    EXPECT_EQ(saved(Record::Cf), "");
    EXPECT_EQ(saved(Record::DVal), digitsOf("0400 00000000 00000000 FFFFFFFF 00000000"));
}

TEST_F(KeptRecords, RulesGoAlongToAnotherSheetAndOutlastTheirOwn) {
    open("",
         R(Record::CondFmt, "0100 0200 0200 0500 0100 0100 0100 0200 0500 0100 0100") +
             Raw(Record::Cf, Bytes("0106 0500 0500") + Bytes(kNoLooks) + Bytes("4C 0000 FFC0 44 0000 0300")) +
             R(Record::DVal, "0400 00000000 00000000 FFFFFFFF 01000000") +
             R(Record::Dv,
               "03010C00 0100 00 00 0100 00 00 0100 00 00 0100 00 00 0900 0000 25 0000 0100 0300 "
               "0300 0000 0000 0100 0200 0500 0100 0100"));
    ASSERT_TRUE(book->insertSheets(1, 1));
    xlsSheet &from = *book->getSheet(0), &to = *book->getSheet(1);
    from.setCellValue(0, 0, xlsOperand(1));
    xlsSSUndoableEdit edit(from);
    SheetClipboard clipboard;
    from.window.selection().clear();
    // A1:D6 takes in the ranges, $D$1 and the list in D1:D2. As this is a cut, references to these
    // cells move too: ten rows down, 0000 becomes 0A00 and B3:B6 becomes B13:B16.
    from.window.selection().selectRange({0, 0, 5, 3});
    ASSERT_TRUE(clipboard.cut(from, edit));
    to.window.selection().selectCell({10, 0});
    ASSERT_TRUE(clipboard.paste(to, CopyMode::everything, edit));
    // The second round deletes the sheet from which the rules came. They have to be written as
    // before, so they must not depend on anything that goes with that sheet.
    for (const bool isDeleted : {false, true}) {
        ASSERT_TRUE(!isDeleted || book->deleteSheets(0, 1));
        EXPECT_EQ(saved(Record::CondFmt), digitsOf("0100 0200 0C00 0F00 0100 0100 0100 0C00 0F00 0100 0100"));
        EXPECT_TRUE(saved(Record::Cf).ends_with(digitsOf("4C 0000 FFC0 44 0A00 0300")));
        // The first sheet still writes its DVal, though it has no validations left. It disappears
        // with the sheet.
        EXPECT_EQ(std::ranges::count(saved(Record::DVal), ' '), isDeleted ? 1 : 2);
        EXPECT_TRUE(
            saved(Record::Dv).ends_with(digitsOf("0A00 0B00 0300 0300 0000 0000 0100 0C00 0F00 0100 0100")))
            << saved(Record::Dv);
        const std::string other = folder / "book.xlsx";
        ASSERT_TRUE(WorkbookSave(*book, other, WorkbookFormat::xlsx));
        OpcPackage package{Utf8Text(other)};
        const std::string xml =
            ReadXmlPart(package, package.findParts(package.mainPart(), "worksheet").at(isDeleted ? 0 : 1));
        EXPECT_NE(xml.find("<conditionalFormatting sqref=\"B13:B16\">"), xml.npos) << xml;
        EXPECT_NE(xml.find("<formula>A13</formula><formula>$D$11</formula>"), xml.npos) << xml;
    }
}

TEST_F(KeptRecords, RulesGoAlongWithCellsThatAreCopiedToAnotherSheet) {
    open("",
         R(Record::CondFmt, "0100 0200 0200 0500 0100 0100 0100 0200 0500 0100 0100") +
             Raw(Record::Cf, Bytes("0106 0500 0500") + Bytes(kNoLooks) + Bytes("4C 0000 FFC0 44 0000 0300")));
    ASSERT_TRUE(book->insertSheets(1, 1));
    xlsSheet &from = *book->getSheet(0), &to = *book->getSheet(1);
    xlsSSUndoableEdit edit(to);
    SheetClipboard clipboard;
    from.window.selection().clear();
    // A1:D4 has only two of the four cells of the rule, so the copy covers B13:B14, which is 0C00
    // 0D00.
    from.window.selection().selectRange({0, 0, 3, 3});
    ASSERT_TRUE(clipboard.copy(from));
    to.window.selection().selectCell({10, 0});
    ASSERT_TRUE(clipboard.paste(to, CopyMode::everything, edit));
    const std::string own = digitsOf("0100 0200 0200 0500 0100 0100 0100 0200 0500 0100 0100");
    const std::string copy = digitsOf("0100 0200 0C00 0D00 0100 0100 0100 0C00 0D00 0100 0100");
    EXPECT_EQ(saved(Record::CondFmt), own + copy);
    // Unlike after a cut, $D$1 stays row 0: a copied absolute reference means the same address on
    // the new sheet.
    EXPECT_TRUE(saved(Record::Cf).ends_with(digitsOf("4C 0000 FFC0 44 0000 0300")));
    // Undo takes away the copied rule and leaves that of the first sheet as it was.
    edit.undo();
    EXPECT_EQ(saved(Record::CondFmt), own);
}

TEST_F(KeptRecords, RulesGoAlongWithACopyOfTheirSheet) {
    open("", R(Record::SxView, "0200 0400 0000 0100 0200 0300 0100 0000") +
                 R(Record::CondFmt, "0100 0200 0200 0500 0100 0100 0100 0200 0500 0100 0100") +
                 Raw(Record::Cf, Bytes("0106 0300 0000") + Bytes(kNoLooks) + Bytes("1E 0700")) +
                 R(Record::DVal, "0400 00000000 00000000 FFFFFFFF 01000000") +
                 R(Record::Dv,
                   "03010C00 0100 00 00 0100 00 00 0100 00 00 0100 00 00 0900 0000 25 0800 0900 0300 0300 "
                   "0000 0000 0100 0200 0500 0100 0100"));
    shift({0, 0, 0, kLastColumn}, true);
    // The new sheet comes to the front, so the one from the file now has index 1 and is the source
    // of the copy.
    ASSERT_TRUE(book->insertSheets(0, 1));
    CopySheet(*book->getSheet(1), *book->getSheet(0));
    // shift() works on the first sheet, which is the copy. Its rule moves on to rows 4 to 7 while
    // the other stays at 3 to 6, which shows that the two do not share their ranges.
    shift({0, 0, 0, kLastColumn}, true);  // in the copy
    EXPECT_EQ(saved(Record::CondFmt), digitsOf("0100 0200 0400 0700 0100 0100 0100 0400 0700 0100 0100") +
                                          digitsOf("0100 0200 0300 0600 0100 0100 0100 0300 0600 0100 0100"));
    EXPECT_EQ(std::ranges::count(saved(Record::Dv), ' '), 2);
    EXPECT_EQ(std::ranges::count(saved(Record::SxView), ' '), 1) << "only one sheet can have it";

    const std::string other = folder / "book.xlsx";
    // False tells that something was lost. The file is written all the same, and is opened below.
    EXPECT_FALSE(WorkbookSave(*book, other, WorkbookFormat::xlsx)) << "the pivot table stays behind";
    OpcPackage package{Utf8Text(other)};
    const std::vector<std::string> sheets = package.findParts(package.mainPart(), "worksheet");
    ASSERT_EQ(sheets.size(), 2u);
    for (const std::string& part : sheets)
        EXPECT_NE(ReadXmlPart(package, part).find("<conditionalFormatting"), std::string::npos) << part;
}

TEST_F(KeptRecords, WhatHangsTogetherGoesTogether) {
    // A pivot table in A3:B5, and the cells that it sums up.
    const std::string source = R(Record::SxStreamId, "0100") + R(Record::SxVs, "0100") +
                               R(Record::DConRef, "0900 0C00 00 01 0200 00 02 'S' 0000");
    const std::string pivot = R(Record::SxView, "0200 0400 0000 0100 0200 0300 0100 0000") + R(Record::SxEx);
    open(source, pivot);
    shift({0, 0, 0, kLastColumn}, true);
    // Besides the area itself, the rows of the headings and of the first data move on by one, from
    // 0200 0300 to 0300 0400.
    EXPECT_EQ(saved(Record::SxView), digitsOf("0300 0500 0000 0100 0300 0400 0100 0000"));
    // The name comes back with two bytes for each character, hence the 01 before it. In the check
    // after the new name its length grows from 2 to 4: the mark and three letters.
    EXPECT_EQ(saved(Record::DConRef), digitsOf("0A00 0D00 00 01 0200 01 0200 5300 0000"));
    ASSERT_TRUE(book->getSheet(0)->renameSheet("Sum"));
    EXPECT_EQ(saved(Record::DConRef), digitsOf("0A00 0D00 00 01 0400 01 0200 5300 7500 6D00 0000"));

    // Rows 3 to 5 are the whole table by now. SxEx has no position of its own and has to go along
    // with SxView.
    shift({3, 0, 5, kLastColumn}, false);
    EXPECT_EQ(saved(Record::SxView), "");
    EXPECT_EQ(saved(Record::SxEx), "");
}

// A1:B9 is filtered by what stands in B, in a way that the workbook does not know.
TEST_F(KeptRecords, AnUnknownFilterStaysUntilAllIsShown) {
    // The hidden built-in name 0D holds the range of the filter: rows 0 to 8 and columns 0 to 1 of
    // the sheet. The filter records of the sheet give just the number of columns.
    const std::string range = R(Record::SupBook, "0100 0104") +
                              R(Record::ExternSheet, "0100 0000 0000 0000") +
                              R(Record::Lbl,
                                "2100 00 01 0B00 0000 0100 00000000 00 0D "
                                "3B 0000 0000 0800 0000 0100");
    // Begins with its own kind of record and the range once more. The 0100 behind that is the
    // column within the range, here B.
    const std::string condition = "7E08 0000 0000 0800 0000 0100 0100 00000000 01000000";
    open(range,
         R(Record::FilterMode) + R(Record::AutoFilterInfo, "0200") + R(Record::AutoFilter12, condition));
    std::optional<xlsAutoFilter>& filter = book->getSheet(0)->autoFilterInfo;
    ASSERT_TRUE(filter);
    EXPECT_TRUE(filter->filterMode);
    EXPECT_EQ(saved(Record::AutoFilter12), digitsOf(condition));
    // Without conditions nothing is filtered, so the kept record must not be written again, or the
    // filter would come back in the saved file.
    filter->columns.clear();
    EXPECT_EQ(saved(Record::AutoFilter12), "");
}

// One that puts 5 into B4 and 6 into B6, and one that puts 7 into B4. Their result is in B8.
TEST_F(KeptRecords, ScenariosFollowTheirCells) {
    // The number of changed cells is put in front below. Then come the lengths and texts of name
    // and user, the cells as row and column, a text for each cell and two spare bytes for each
    // cell. All of these have to shrink together when a cell goes.
    const std::string
        two = "0000 01 00 01 00 78 0100 00 75 0300 0100 0500 0100 0100 00 35 0100 00 36 0000 0000",
        one = "0000 01 00 01 00 79 0100 00 75 0300 0100 0100 00 37 0000";
    open("", R(Record::ScenMan, "0200 0100 0100 0100 0700 0700 0100 0100") +
                 R(Record::Scenario, "0200" + two) + R(Record::Scenario, "0100" + one));
    EXPECT_EQ(saved(Record::Scenario), digitsOf("0200" + two) + digitsOf("0100" + one));

    shift({0, 0, 0, kLastColumn}, true);
    // After the first shift the cells are B5 and B7, and B5 is deleted here. The first scenario
    // keeps the 6 alone, now in B6. The second has no cell left and goes.
    shift({4, 0, 4, kLastColumn}, false);
    EXPECT_EQ(saved(Record::Scenario),
              digitsOf("0100 0000 01 00 01 00 78 0100 00 75 0500 0100 0100 00 36 0000"));
    // One scenario is left, and the current one and the one last shown are both 0. The result went
    // down by one row and up again, so it is in B8 as before.
    EXPECT_EQ(saved(Record::ScenMan), digitsOf("0100 0000 0000 0100 0700 0700 0100 0100"));
    // Deletes B6, the last changed cell. Without scenarios there is no need for their manager
    // either.
    shift({5, 0, 5, kLastColumn}, false);
    EXPECT_EQ(saved(Record::ScenMan), "");
}

TEST_F(KeptRecords, FormulasThatTheEngineLacksStayWithTheirResults) {
    for (const std::string function : {"6801" /* PHONETIC */, "7201" /* THAIDIGIT */}) {
        const auto formula = [&](std::string_view cell, std::string_view reference) {
            // The result is the number 5 as eight bytes. The formula is a reference to A2 followed
            // by the function, together 8 bytes long.
            return Bytes(cell) + Bytes("0F00 0000000000001440 0000 00000000 0800") + Bytes("24") +
                   Bytes(reference) + Bytes("41 " + function);
        };
        open(R(Record::RecalcId, "C1010000 00000001"),
             Raw(Record::Formula, formula("0200 0100", "0100 00C0")) +
                 Raw(Record::Formula, formula("0300 0100", "0100 00C0")));
        EXPECT_EQ(book->getSheet(0)->valueAt(2, 1), xlsOperand(5.0));
        // Both cells and the reference move down by one row: the first formula is now in B4 and
        // refers to A3.
        shift({0, 0, 0, kLastColumn}, true);
        // A value in place of the second formula has to drop its kept tokens, or they would come
        // back on saving. This leaves one record.
        book->getSheet(0)->setCellValue(4, 1, 6.0);
        EXPECT_EQ(saved(Record::Formula),
                  digitsOf("0300 0100 0F00 0000000000001440 0000 00000000 0800 24 0200 00C0 41 " + function));
        // So that other programs calculate it.
        EXPECT_EQ(saved(Record::RecalcId), "");
    }
}

// Builds a file with a picture, clears a flag in its bytes and looks whether the picture is still
// recognised.
TEST_F(KeptRecords, APictureStaysThatTheFileDoesNotMarkAsOne) {
    const std::string file = ReadTestFile(KX_TEST_DATA "/image/color.jpg");
    book = std::make_unique<xlsWorkbook>();
    book->setupDefaults();
    const auto picture = SharedBytes::borrowed(BytesOf(file));
    xlsDrawingList::of(*book->getSheet(0))
        .append(xlsShapeImage::fromBytes(*book->getSheet(0), picture, {1, 1}));
    ASSERT_TRUE(WorkbookSave(*book, path, WorkbookFormat::xls));
    std::string bytes = ReadTestFile(path);
    // A property of the shape as six bytes: its number 0104, here with the flag 4000 that marks it
    // as the number of a picture, and the value 1. The lengths are given because the zero bytes
    // would end the text early.
    const std::string_view marked("\x04\x41\x01\0\0\0", 6), unmarked("\x04\x01\x01\0\0\0", 6);
    ASSERT_NE(bytes.find(marked), bytes.npos);
    WriteTestFile(path, bytes.replace(bytes.find(marked), marked.size(), unmarked));
    // The second round reads what the first one has saved, so the picture has to outlast a file
    // written by the engine too.
    for (int32_t save = 0; save < 2; ++save) {
        book = WorkbookOpen(path);
        ASSERT_TRUE(book->loadAllSheets());
        EXPECT_EQ(xlsDrawingList::objectsOf(*book->getSheet(0)).size(), 1u) << save;
        ASSERT_TRUE(WorkbookSave(*book, path, WorkbookFormat::xls));
    }
}

// A check box for B2, a list of A1:A3 for B3, a button, and a box that the workbook knows.
TEST_F(KeptRecords, ControlsFollowTheirCells) {
    WriteTestFile(path, ReadTestFile(KX_TEST_DATA "/workbook/controls.xls"));
    book = WorkbookOpen(path);
    ASSERT_TRUE(book->loadAllSheets());
    // Of the four objects in the file the list has one, the box. The controls are kept apart from
    // it, but are saved with it.
    ASSERT_EQ(xlsDrawingList::objectsOf(*book->getSheet(0)).size(), 1u);
    EXPECT_FALSE(WorkbookSave(*book, folder / "other.xlsx", WorkbookFormat::xlsx))
        << "which has none of them";
    // The cells of the controls move down by a row: B2 becomes 24 0200 0100, B3 becomes 24 0300
    // 0100, and A1:A3 becomes 25 0100 0300.
    shift({0, 0, 0, kLastColumn}, true);
    const std::string objects = saved(Record::Obj);
    EXPECT_EQ(std::ranges::count(objects, ' '), 4);
    for (const char* tokens : {"24 0200 0100", "24 0300 0100", "25 0100 0300 0000 0000"})
        EXPECT_NE(objects.find(digitsOf(tokens).substr(0, digitsOf(tokens).size() - 1)), objects.npos)
            << tokens;

    // They lie on the sheet, and no cell that people move takes a corner of one along.
    const std::string places = saved(Record::MsoDrawing);
    // Moves A to C of the first 20 rows far to the right, one row after the other. An anchor that
    // followed its cells would change the drawing.
    for (int32_t row = 0; row < 20; ++row)
        book->getFormulaEngine().adjustReferences(
            ReferenceChange::move(*book->getSheet(0), {row, 0, row, 2}, *book->getSheet(0), row, 60),
            nullptr);
    EXPECT_EQ(saved(Record::MsoDrawing), places);

    // What is left of a deleted object is nothing, and the controls stay.
    xlsDrawingList& list = xlsDrawingList::of(*book->getSheet(0));
    // Removes the box that the workbook knows. Its record has to go, and the three controls stay.
    list.remove(*list.objects()[0]);
    const std::string rest = saved(Record::Obj);
    EXPECT_EQ(std::ranges::count(rest, ' '), 3);
}

// The lists of a filter in A5:B9, which their program has not marked as its own, and the one in B1 from which
// the page of the pivot table in A3:B4 is chosen.
TEST_F(KeptRecords, OnlyThePivotTableKeepsItsDropDownList) {
    // Makes the shape of a drop-down list in column B and the record that belongs to it. The two
    // share the id: the shape has 1024 more than the object. The first list lies in B1, the second
    // in B5, in the first row of the filter.
    const auto list = [](int32_t row, int32_t id, std::string_view flags, std::string_view purpose) {
        const std::string shape = Bytes("920C 0AF0 08000000") + Word(1024 + id) + Word(0) +
                                  Bytes("000A0000") + Bytes("0000 10F0 12000000 0100 0100 0000") + Word(row) +
                                  Bytes("0000 0200 0000") + Word(row + 1) + Bytes("0000") +
                                  Bytes("0000 11F0 00000000");
        return std::pair(Bytes("0F00 04F0") + Word(shape.size()) + Word(0) + shape,
                         Raw(Record::Obj, Bytes("1500 1200 1400") + Word(id) + Bytes(flags) +
                                              std::string(12, '\0') + Bytes("1300 EE1F 0000 0000 0000 01") +
                                              Bytes(purpose) + Bytes("0000 0200 0800 0000 0000 0000")));
    };
    const auto page = list(0, 7, "0121", "01"), filter = list(4, 8, "0120", "03");
    const std::string patriarch = Bytes("0F00 04F0 28000000 0100 09F0 10000000") + std::string(16, '\0') +
                                  Bytes("0200 0AF0 08000000 00040000 05000000");
    const std::string group = patriarch + page.first + filter.first;
    // The lengths count both lists, though this record ends after the first; the shape of the
    // second follows in a record of its own behind the first object. The 24 are the 16 bytes of
    // the drawing's own entry and the 8 of the header of the group.
    const std::string drawing = Bytes("0F00 02F0") + Word(group.size() + 24) + Word(0) +
                                Bytes("1000 08F0 08000000 03000000 08040000") + Bytes("0F00 03F0") +
                                Word(group.size()) + Word(0) + patriarch + page.first;
    // The last word of SxPi is 7, the id of the first list. This ties the list to the page of the
    // pivot table.
    open(R(Record::SupBook, "0100 0104") + R(Record::ExternSheet, "0100 0000 0000 0000") +
             R(Record::Lbl, "2100 00 01 0B00 0000 0100 00000000 00 0D 3B 0000 0400 0800 0000 0100"),
         R(Record::AutoFilterInfo, "0200") + Raw(Record::MsoDrawing, drawing) + page.second +
             Raw(Record::MsoDrawing, filter.first) + filter.second +
             R(Record::SxView, "0200 0300 0000 0100 0200 0300 0100 0000") +
             R(Record::SxPi, "0000 FD7F 0700"));
    const std::string objects = saved(Record::Obj);
    // The filter makes the lists of its two columns itself. If the one from the file were kept as
    // well, there would be four objects.
    EXPECT_EQ(std::ranges::count(objects, ' '), 3)
        << "one for the page, and one for each column: " << objects;
    EXPECT_TRUE(objects.starts_with("15001200140007000121")) << objects;

    // Deletes the rows of the pivot table but not B1. Its list has to go all the same, and the two
    // of the filter are left.
    shift({2, 0, 3, kLastColumn}, false);
    EXPECT_EQ(std::ranges::count(saved(Record::Obj), ' '), 2);
}

// Its item has no value that could stand behind the name.
TEST_F(KeptRecords, ADataLinkStaysAsItIs) {
    open(R(Record::SupBook, "0000 0800 00 'MTX' 03 'DATA'") +
             R(Record::ExternName, "E27F 00000000 04 00 'RATE'") +
             R(Record::ExternSheet, "0100 0000 FEFF FEFF"),
         R(Record::Formula, "0000 0000 0F00 0000000000000000 0000 00000000 0700 59 0000 0100 0000"));
    EXPECT_EQ(saved(Record::ExternName), digitsOf("E27F 00000000 04 00 52415445"));
}

// Rate belongs to the first sheet, Total to the workbook.
TEST_F(KeptRecords, ANameOfAnotherSheetIsWrittenAsSuch) {
    // The 0100 makes Rate belong to the first sheet, and 0000 makes Total belong to the workbook.
    // Their formulas are the numbers 5 and 7.
    open(R(Record::Lbl, "0000 00 04 0300 0000 0100 00000000 00 'Rate' 1E 0500") +
             R(Record::Lbl, "0000 00 05 0300 0000 0000 00000000 00 'Total' 1E 0700"),
         "");
    ASSERT_TRUE(book->insertSheets(1, 1));
    for (int32_t index = 0; index < 2; ++index)
        ASSERT_TRUE(book->getSheet(index)->setFormulaText(0, 0, u"S!Rate+Total"));
    const std::string formulas = saved(Record::Formula);
    // On its own sheet Rate is a plain name, 43 with the number 1. The formula is 5+5+1 = 11 bytes
    // long, the 0B00 in front.
    EXPECT_NE(formulas.find(digitsOf("0B00 43 01000000 43 02000000 03")), formulas.npos) << formulas;
    // From the second sheet Rate needs the longer token 59, which goes through an entry of
    // ExternSheet, so the length is 7+5+1 = 13. The entry FEFF FEFF below names no single sheet.
    EXPECT_TRUE(formulas.ends_with(digitsOf("0D00 59 0000 01000000 43 02000000 03"))) << formulas;
    EXPECT_EQ(saved(Record::ExternSheet), digitsOf("0100 0000 FEFF FEFF"));

    book = WorkbookOpen(path);
    ASSERT_TRUE(book->loadAllSheets());
    book->recalculateNow();
    // Both names have to be found again when the file is read: 5+7 = 12.
    EXPECT_EQ(book->getSheet(1)->valueAt(0, 0), xlsOperand(12.0));
}

TEST_F(KeptRecords, OnlyTextBoxesHaveAnEmptyText) {
    open("", "");
    xlsSheet& sheet = *book->getSheet(0);
    for (const uint16_t kind : {kRectangleShape, kTextBoxShape})
        xlsDrawingList::of(sheet).append(ShapeFactory(kind, sheet));
    // Two shapes are saved, but a text record is written just for the text box, though neither has
    // a text.
    EXPECT_EQ(std::ranges::count(saved(Record::TxO), ' '), 1);
}

// Red grid lines, the preview of page breaks, two panes side by side, and totals above their rows.
TEST_F(KeptRecords, TheWindowAndTheOutlineStay) {
    constexpr const char* kWindow = "960E 0000 0000 0A00 0000 3C00 5000 0000 0000";
    constexpr const char* kPane = "8403 0000 0000 0300 0100";
    // In WsBool the bit 0040, which puts totals below their rows, is not set. The pane is split at
    // 0384 from the left, and its right side starts at column 3.
    open("", R(Record::WsBool, "8104") + R(Record::Window2, kWindow) + R(Record::Pane, kPane));
    EXPECT_EQ(saved(Record::Window2), digitsOf(kWindow));
    EXPECT_EQ(saved(Record::Pane), digitsOf(kPane));
    // The first selection belongs to pane 1, the active one according to the pane record.
    EXPECT_TRUE(saved(Record::Selection).starts_with("01"));
    EXPECT_EQ(saved(Record::WsBool), "8104 ");

    book->getSheet(0)->window.setFrozen({}, 1, 0);
    // Freezing one row replaces the split: the position is now a number of rows, 1, the lower part
    // starts at row 1, and pane 2 is the active one.
    EXPECT_EQ(saved(Record::Pane), digitsOf("0000 0100 0100 0000 0200"));

    const std::string other = folder / "book.xlsx";
    ASSERT_TRUE(WorkbookSave(*book, other, WorkbookFormat::xlsx));
    book = WorkbookOpen(other);
    // The place of the totals has to come through XLSX as well, from which this workbook was read.
    EXPECT_EQ(saved(Record::WsBool), "8104 ");
}

// Comments are printed at the end and errors as dashes. The other options are those of the workbook.
TEST_F(KeptRecords, WhatIsPrintedOfCommentsAndErrorsStays) {
    constexpr const char* kMargins = "00000000 0000E03F 00000000 0000E03F";
    open("", R(Record::Setup, "0900 6400 0100 0100 0100 220A 5802 5802" + std::string(kMargins) + "0100"));
    book->getSheet(0)->pageSetup.landscape = true;
    // 0A22 becomes 0A20: landscape clears the single bit for portrait. The bits for comments and
    // errors in the same word have to stay.
    EXPECT_EQ(saved(Record::Setup),
              digitsOf("0900 6400 0100 0100 0100 200A 5802 5802" + std::string(kMargins) + "0100"));
}

TEST_F(KeptRecords, FormatsKeepTheirNumbers) {
    const std::string ownCode = R(Record::Format, "0500 0600 00 'A#,##0'");  // of a built-in one
    // The cell format refers to number 5, for which the file has its own code. It has to be saved
    // with 0500 still.
    open(ownCode + R(Record::Xf, "0000 0500 F5FF 2000 0000 0000 0000 0000 0000 C020"), "");
    EXPECT_TRUE(saved(Record::Xf).starts_with("00000500"));
}

// The second one crosses only the columns that are printed.
TEST_F(KeptRecords, PageBreaksStayAsWideAsTheyAre) {
    // After the number of breaks come the row and the first and last column of each. Row 5 is
    // crossed from 0 to 255, row 9 from 1 to 7.
    open("", R(Record::HorizontalPageBreaks, "0200 0500 0000 FF00 0900 0100 0700"));
    BreakList& breaks = book->getSheet(0)->pageSetup.rowBreaks;
    EXPECT_EQ(breaks, (BreakList{5, 9}));
    // The list has rows alone, so a new break gets the full width, while those from the file keep
    // theirs.
    breaks.insert(7);
    EXPECT_EQ(saved(Record::HorizontalPageBreaks),
              digitsOf("0300 0500 0000 FF00 0700 0000 FF00 0900 0100 0700"));
    // The break at row 9 moves to 10 and takes its columns 1 to 7 along; the one at 7 lies above
    // the new row.
    shift({8, 0, 8, kLastColumn}, true);
    breaks.erase(5);
    EXPECT_EQ(saved(Record::HorizontalPageBreaks), digitsOf("0200 0700 0000 FF00 0A00 0100 0700"));
    breaks.erase(10);
    EXPECT_EQ(saved(Record::HorizontalPageBreaks), digitsOf("0100 0700 0000 FF00"));
}

// Files of before BIFF8 number their own formats from 50 on. One of them reads like a built-in format, which
// other programs show with parentheses.
TEST_F(KeptRecords, ThoseThatEndEarlyDoNotKeepTheWorkbookFromBeingSaved) {
    // The style has one byte, the second horizontal break lacks its columns, and the vertical ones
    // do not even have a whole count. Reading and saving have to succeed nevertheless, and the
    // useless count is not written again.
    open(R(Record::Style, "00"),
         R(Record::HorizontalPageBreaks, "0200 0500 0100 0700 0900") + R(Record::VerticalPageBreaks, "01"));
    EXPECT_EQ(saved(Record::VerticalPageBreaks), "");
}

TEST_F(KeptRecords, FormatsKeepTheirCodes) {
    // The code has number 50, which is 3200 here, and 23 characters. The XF refers to it by that
    // number.
    open(R(Record::Format, "3200 1700 00 '#,##0.00;[Red]-#,##0.00'") +
             R(Record::Xf, "0000 3200 F5FF 2000 0000 0000 0000 0000 0000 C020"),
         "");
    const std::string other = folder / "book.xlsx";
    // Gives A1 the XF from the file, so that the sheet has a cell with this format.
    book->getSheet(0)->createCellAt(0, 0).setXFIndex(0);
    ASSERT_TRUE(WorkbookSave(*book, other, WorkbookFormat::xlsx));
    OpcPackage package{Utf8Text(other)};
    const std::string styles = ReadXmlPart(package, package.findPart({{"styles"}}));
    EXPECT_NE(styles.find("formatCode=\"#,##0.00;[Red]-#,##0.00\""), styles.npos) << styles;
}

TEST_F(KeptRecords, OtherStreamsAndSettingsStay) {
    // A view of a certain user has its page breaks and header between its begin and end. They must
    // not be taken for those of the sheet: the header of the sheet stays h and does not become x.
    const std::string view = R(Record::UserSViewBegin, "00") +
                             R(Record::HorizontalPageBreaks, "0100 0500 0000 FF00") +
                             R(Record::Header, "0100 00 'x'") + R(Record::UserSViewEnd, "0100");
    open(R(Record::ObProj) + R(Record::Protect, "0100") + R(Record::Password, "3412") +
             R(Record::Country, "0700 3100") + R(Record::RecalcId, "C1010000 00000001"),
         R(Record::Header, "0100 00 'h'") + view + R(Record::SheetExt, "62"));
    EXPECT_EQ(book->getSheet(0)->pageSetup.headerText, RefString("h"));
    EXPECT_EQ(saved(Record::Password), "3412 ");
    EXPECT_EQ(saved(Record::Country), digitsOf("0700 3100"));
    EXPECT_EQ(saved(Record::RecalcId), digitsOf("C1010000 00000001"));
    // Both headers are written, first that of the sheet and then that of the view, each as length,
    // flag and one letter: 68 is h and 78 is x.
    EXPECT_EQ(saved(Record::Header),
              "010000"
              "68 010000"
              "78 ");
    // The saves above have rewritten the file several times, and the stream still has its six
    // bytes.
    const std::unique_ptr<CStream> macros = CompoundFile(Utf8Text(path)).openStream(u"Macros");
    ASSERT_TRUE(macros);
    EXPECT_EQ(TextOf(macros->readRest()), "macros");
}

}  // namespace
}  // namespace kx::xls

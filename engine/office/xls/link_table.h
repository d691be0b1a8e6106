// What the formulas of a file name by number: its sheets, its defined names, other workbooks and their names.
// It takes in the records that list them, and hands out the formula engine's entries.
#pragma once

#include <vector>

#include "engine/office/xls/record_stream.h"
#include "engine/sheet/formula/extern_book.h"
#include "engine/sheet/formula/formula_token.h"
#include "engine/sheet/model/source_cells.h"

namespace kx::xls {

// What a SupBook record has in place of the length of a path.
constexpr uint16_t kOwnWorkbookMark = 0x0401;
constexpr uint16_t kAddInMark = 0x3A01;

enum PathCode : char16_t {
    kVolume = 1,
    kRoot = 2,
    kFolder = 3,
    kParent = 4,
    kLongVolume = 5,
    kLastPathCode = 9
};

// [MS-XLS] 2.5.277 VirtualPath, as a path with its folders.
std::u16string DecodeVirtualPath(std::u16string_view encoded);

// [MS-XLS] 2.5.192 SerAr: a value of an array constant or of another workbook's cell.
sheet::xlsOperand ReadSerializedValue(ByteReader& data, const BiffRecordStream& records);
// A text within a formula, whose count has been read.
RefString ReadTokenString(ByteReader& data, size_t count, const BiffRecordStream& records);

class LinkTable {
public:
    // `cells` has the sheets in the order of the file, also those that are left out.
    LinkTable(sheet::xlsWorkbook& workbook, const sheet::SourceCells& cells)
        : m_workbook(workbook), m_cells(cells) {}

    // Null for one that is left out, or has been deleted.
    sheet::xlsSheet* sheetAt(int32_t fileIndex) const;
    // Whether the current record is one of the table's.
    bool readRecord(BiffRecordStream& records);
    // In the older version each sheet has a list of its own.
    void beginOlderSheet();

    // ---- Null, or nothing, for a number that the file has not listed

    const sheet::xlsExternSheet* externSheet(uint16_t index);
    // The same, when it is one sheet of this workbook.
    const sheet::SourceSheet* sourceSheet(uint16_t index) const;
    // Of the older version: a number from 1 in the list, or a negative one for sheets of this workbook.
    const sheet::xlsExternSheet* olderExternSheet(int16_t number, int16_t firstSheet, int16_t lastSheet);
    // Names count from 1.
    std::optional<sheet::TokenName> definedName(uint16_t number) const;
    std::optional<sheet::TokenName> externName(uint16_t sheetIndex, uint16_t number);
    std::optional<sheet::TokenName> olderExternName(int16_t listNumber, uint16_t number);

private:
    struct Book {
        sheet::xlsExternBook* entry = nullptr;  // null: this workbook
        std::vector<int32_t> sheets;            // the entry's indexes for those of the file
        std::vector<const sheet::xlsExternName*> names;
    };
    struct SheetSpan {
        uint16_t book;
        int16_t first;
        int16_t last;
        const sheet::xlsExternSheet* entry = nullptr;  // once it has been asked for
    };

    void readSupBook(BiffRecordStream& records);
    void readExternSheets(BiffRecordStream& records);
    void readOlderExternSheet(BiffRecordStream& records);
    void readExternName(BiffRecordStream& records);
    void readCachedSheet(BiffRecordStream& records);
    void readCachedCells(BiffRecordStream& records);
    sheet::xlsExternBook* currentBook() const { return m_books.empty() ? nullptr : m_books.back().entry; }
    const sheet::xlsExternSheet& resolve(const Book& book, int16_t first, int16_t last);
    std::optional<sheet::TokenName> nameIn(const Book& book, uint16_t number);

    sheet::xlsWorkbook& m_workbook;
    const sheet::SourceCells& m_cells;
    std::vector<Book> m_books;
    std::vector<SheetSpan> m_spans;
    bool m_listIsInherited = false;
};

}  // namespace kx::xls

// Maps the numbers in a file's formulas to sheets, defined names, other workbooks and their names. Reads the
// records that list them, and returns the entries of the formula engine.
#pragma once

#include <vector>

#include "engine/office/xls/record_stream.h"
#include "engine/sheet/formula/extern_book.h"
#include "engine/sheet/formula/formula_token.h"
#include "engine/sheet/model/source_cells.h"

namespace kx::xls {

// Special values of a SupBook record instead of the length of a path.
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
// A text within a formula, after its count.
RefString ReadTokenString(ByteReader& data, size_t count, const BiffRecordStream& records);

class LinkTable {
public:
    // `cells` has all sheets in the order of the file, including those that are not supported.
    LinkTable(sheet::xlsWorkbook& workbook, const sheet::SourceCells& cells)
        : m_workbook(workbook), m_cells(cells) {}

    // Null for a sheet that is not supported, or has been deleted.
    sheet::xlsSheet* sheetAt(int32_t fileIndex) const;
    // Reads the current record if it belongs to the table; returns whether it does.
    bool readRecord(BiffRecordStream& records);
    // In the older version each sheet has its own list.
    void beginOlderSheet();

    // ---- Null, or nothing, for a number that is not listed in the file

    const sheet::xlsExternSheet* externSheet(uint16_t index);
    // The same, if it is a single sheet of this workbook.
    const sheet::SourceSheet* sourceSheet(uint16_t index) const;
    // For the older version: a number from 1 in the list, or a negative one for sheets of this workbook.
    const sheet::xlsExternSheet* olderExternSheet(int16_t number, int16_t firstSheet, int16_t lastSheet);
    // Names count from 1.
    std::optional<sheet::TokenName> definedName(uint16_t number) const;
    std::optional<sheet::TokenName> externName(uint16_t sheetIndex, uint16_t number);
    std::optional<sheet::TokenName> olderExternName(int16_t listNumber, uint16_t number);

private:
    struct Book {
        sheet::xlsExternBook* entry = nullptr;  // null: this workbook
        std::vector<int32_t> sheets;            // maps the file's indexes to those of the entry
        std::vector<const sheet::xlsExternName*> names;
    };
    struct SheetSpan {
        uint16_t book;
        int16_t first;
        int16_t last;
        const sheet::xlsExternSheet* entry = nullptr;  // set on first use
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

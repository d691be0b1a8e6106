/*
 * Turns the numbers that formulas in a workbook file use for sheets and names into entries of the
 * formula engine. readRecord fills two lists in file order: m_books, the workbooks referred to,
 * and in the newer version m_spans, ranges of sheets within a book. ExternName, Xct and Crn
 * records belong to the book added last, so records must be passed in the order of the file.
 * Lookups then go from a number to a span or a book, and through resolve to an engine entry. The
 * older version has no spans, and its numbers lead straight to a book.
 */
#include "engine/office/xls/link_table.h"

#include <utility>

#include "engine/sheet/formula/formula_engine.h"
#include "engine/sheet/model/workbook.h"

namespace kx::xls {

using namespace sheet;

namespace {

// Indexes come from the file and can be negative or past the end. Callers that count from 1 pass
// number - 1, so 0 becomes -1 and also gives null. The pointer is into the vector and must not be
// kept while the list grows.
template <typename T>
const T* ElementOrNull(const std::vector<T>& list, int32_t index) {
    return index >= 0 && index < std::ssize(list) ? &list[index] : nullptr;
}

}  // namespace

std::u16string DecodeVirtualPath(std::u16string_view encoded) {
    if (!encoded.starts_with(kVolume)) return std::u16string(encoded);
    std::u16string path;
    // The units 1, 1, 'C', 'a', 3, 'b' give "C:\a/b": the second 1 takes the next unit as a drive
    // letter, and 3 becomes a slash. An '@' in place of the letter gives "//". Codes 6 to 9 have
    // no branch and are dropped.
    for (size_t i = 1; i < encoded.size(); ++i) {
        char16_t unit = encoded[i];
        if (unit == kVolume && ++i < encoded.size())
            path += encoded[i] == '@' ? std::u16string(2, '/') : std::u16string{encoded[i], ':', '\\'};
        else if (unit == kRoot || unit == kFolder)
            path += '/';
        else if (unit == kParent)
            path += u"../";
        else if (unit == kLongVolume)
            ++i;  // the length of the address that follows
        else if (unit > kLastPathCode)
            path += unit;
    }
    return path;
}

RefString ReadTokenString(ByteReader& data, size_t count, const BiffRecordStream& records) {
    if (!records.isBiff8()) return RefString(records.decodeBytes(data.bytes(count)));
    // This byte exists only in the newer version, where `count` is in characters: bit 0 tells
    // whether each takes two bytes or one.
    bool isWide = Bit(data.u8(), 0);
    std::u16string text;
    while (text.size() < count) text += isWide ? data.u16() : data.u8();
    return RefString(text);
}

xlsOperand ReadSerializedValue(ByteReader& data, const BiffRecordStream& records) {
    enum Type : uint8_t { kNumber = 0x01, kText = 0x02, kBoolean = 0x04, kError = 0x10 };
    uint8_t type = data.u8();
    if (type == kText) return ReadTokenString(data, records.isBiff8() ? data.u16() : data.u8(), records);
    // Values other than text take eight bytes after the type, even a boolean that uses one.
    // Cutting out all eight keeps `data` at the start of the next value, also for an unknown type,
    // which gives an empty operand.
    ByteReader value = data.part(sizeof(double));
    switch (type) {
        case kNumber:
            return value.f64();
        case kBoolean:
            return value.u8() != 0;
        case kError:
            return ErrorFromBiff(value.u8());
        default:
            return {};
    }
}

xlsSheet* LinkTable::sheetAt(int32_t fileIndex) const {
    const SourceSheet* sheet = ElementOrNull(m_cells.sheets(), fileIndex);
    return sheet ? sheet->sheet : nullptr;
}

bool LinkTable::readRecord(BiffRecordStream& records) {
    switch (records.id()) {
        case Record::SupBook:
            readSupBook(records);
            break;
        case Record::ExternSheet:
            records.isBiff8() ? readExternSheets(records) : readOlderExternSheet(records);
            break;
        case Record::ExternName:
            readExternName(records);
            break;
        case Record::Xct:
            readCachedSheet(records);
            break;
        case Record::Crn:
            readCachedCells(records);
            break;
        default:
            return false;
    }
    return true;
}

// The list is not cleared here but by the first ExternSheet record that follows, so a sheet
// without such records goes on using the list read before it.
void LinkTable::beginOlderSheet() { m_listIsInherited = true; }

void LinkTable::readSupBook(BiffRecordStream& records) {
    xlsFormulaEngine& engine = m_workbook.getFormulaEngine();
    // Added first, so that the following books keep their numbers if this one is damaged.
    Book& book = m_books.emplace_back();
    uint16_t sheetCount = records.readUInt16();
    uint16_t length = records.readUInt16();
    // Nothing follows a mark, whereas a path with 0x0401 characters would still have its text in
    // the record.
    if (records.left() == 0 && (length == kOwnWorkbookMark || length == kAddInMark)) {
        if (length == kAddInMark) book.entry = &engine.addInBook();
        return;
    }
    book.entry = &engine.findOrAddSupBook(RefString(DecodeVirtualPath(records.readString(length).view())));
    // The entry can already hold sheets from elsewhere, so the index in the file and the one in
    // the entry can differ; book.sheets maps the first to the second.
    while (book.sheets.size() < sheetCount)
        book.sheets.push_back(book.entry->findOrAddSheet(records.readLongString()));
}

void LinkTable::readExternSheets(BiffRecordStream& records) {
    // Spans are appended, so a second record continues the numbering of the first. The braces
    // guarantee that the three numbers are read from left to right.
    for (uint16_t count = records.readUInt16(); count > 0; --count)
        m_spans.push_back({records.readUInt16(), records.readInt16(), records.readInt16()});
}

// One sheet in each record: "path[book]sheet" after a byte with its kind.
void LinkTable::readOlderExternSheet(BiffRecordStream& records) {
    constexpr char16_t kAddIns = ':';
    if (std::exchange(m_listIsInherited, false)) m_books.clear();
    Book& book = m_books.emplace_back();
    records.skip(1);  // the length, which is too small by one for some kinds
    std::u16string name = records.decodeBytes(records.readRest());
    xlsFormulaEngine& engine = m_workbook.getFormulaEngine();
    // The book stays in the list without an entry, so the numbers of the following ones still fit.
    // olderExternSheet finds nothing for it, and olderExternName looks among the names of this
    // workbook.
    if (name.empty() || (name[0] >= kRoot && name[0] <= kParent)) return;
    if (name[0] == kAddIns) {
        book.entry = &engine.addInBook();
        return;
    }
    std::u16string path = DecodeVirtualPath(name);
    // "C:\a/[b.xls]S" gives the sheet "S" and the path "C:\a/b.xls". Without a bracket the whole
    // text serves as both path and sheet name.
    size_t end = path.find(']');
    std::u16string sheetName = end == path.npos ? path : path.substr(end + 1);
    path = path.substr(0, end);
    std::erase(path, '[');
    book.entry = &engine.findOrAddSupBook(RefString(path));
    book.sheets.push_back(book.entry->findOrAddSheet(RefString(sheetName)));
}

void LinkTable::readExternName(BiffRecordStream& records) {
    if (!currentBook()) return;
    // The place is taken before anything is read. If reading throws, it stays null, which nameIn
    // checks for, and later names keep their numbers.
    const xlsExternName*& listed = m_books.back().names.emplace_back();
    uint16_t flags = records.readUInt16();
    records.skip(sizeof(uint32_t));
    xlsExternName& name = currentBook()->findOrAddExternName(records.readShortString());
    name.flags = flags;
    if (records.isBiff8()) name.definition = records.readRest();
    listed = &name;
}

void LinkTable::readCachedSheet(BiffRecordStream& records) {
    records.skip(sizeof(uint16_t));
    int16_t index = records.left() > 0 ? records.readInt16() : 0;
    if (!currentBook()) return;
    const int32_t* sheet = ElementOrNull(m_books.back().sheets, index);
    // The rows that readCachedCells adds carry no sheet, so this call must come before them. An
    // index that is not listed is passed on as -1.
    currentBook()->beginSheetCache(sheet ? *sheet : -1);
}

void LinkTable::readCachedCells(BiffRecordStream& records) {
    std::vector<uint8_t> bytes = records.readRest();
    ByteReader data(bytes);
    int32_t last = data.u8();
    int32_t first = data.u8();
    int32_t row = data.u16();
    std::vector<xlsOperand> values;
    // The last column comes first in the record: 3 and 1 mean three values, for columns 1 to 3.
    // The counter is wider than a byte, since one of 8 bits could never pass a last column of 255.
    for (int32_t col = first; col <= last; ++col) values.push_back(ReadSerializedValue(data, records));
    if (currentBook()) currentBook()->addCachedRow(row, first, values);
}

const xlsExternSheet& LinkTable::resolve(const Book& book, int16_t first, int16_t last) {
    // Negative indexes are special values and pass unchanged. With book.sheets {4, 2}, index 1
    // gives 2 and index 5 gives kDeleted. For this workbook a sheet that is not supported also
    // becomes kDeleted.
    auto indexOf = [&](int16_t fileIndex) -> int32_t {
        if (fileIndex < 0) return fileIndex;
        if (!book.entry) return sheetAt(fileIndex) ? sheetAt(fileIndex)->index() : xlsExternSheet::kDeleted;
        const int32_t* index = ElementOrNull(book.sheets, fileIndex);
        return index ? *index : xlsExternSheet::kDeleted;
    };
    xlsFormulaEngine& engine = m_workbook.getFormulaEngine();
    return engine.findOrAddExternSheet(book.entry ? *book.entry : engine.findOrAddSupBook(m_workbook),
                                       indexOf(first), indexOf(last));
}

const xlsExternSheet* LinkTable::externSheet(uint16_t index) {
    if (index >= m_spans.size() || m_spans[index].book >= m_books.size()) return nullptr;
    SheetSpan& span = m_spans[index];
    // The result is kept for later calls, so the sheets must be known before the first use.
    if (!span.entry) span.entry = &resolve(m_books[span.book], span.first, span.last);
    return span.entry;
}

const SourceSheet* LinkTable::sourceSheet(uint16_t index) const {
    const SheetSpan* span = ElementOrNull(m_spans, index);
    const Book* book = span && span->first == span->last ? ElementOrNull(m_books, span->book) : nullptr;
    // Unlike sheetAt, this also returns a listed sheet whose `sheet` pointer is null.
    return book && !book->entry ? ElementOrNull(m_cells.sheets(), span->first) : nullptr;
}

const xlsExternSheet* LinkTable::olderExternSheet(int16_t number, int16_t firstSheet, int16_t lastSheet) {
    if (number < 0) return &resolve({}, firstSheet, lastSheet);
    const Book* book = ElementOrNull(m_books, number - 1);
    // An older book has at most one sheet, hence index 0. The add-in book has none, so resolve
    // turns the 0 into kDeleted.
    return book && book->entry ? &resolve(*book, 0, 0) : nullptr;
}

std::optional<TokenName> LinkTable::definedName(uint16_t number) const {
    xlsDefinedName* name = m_workbook.getName(number - 1);
    return name ? std::optional(TokenName{name}) : std::nullopt;
}

std::optional<TokenName> LinkTable::nameIn(const Book& book, uint16_t number) {
    if (!book.entry) return definedName(number);
    const xlsExternName* const* name = ElementOrNull(book.names, number - 1);
    if (!name || !*name) return std::nullopt;
    return TokenName{nullptr, &resolve(book, xlsExternSheet::kBookLevel, xlsExternSheet::kBookLevel), *name};
}

std::optional<TokenName> LinkTable::externName(uint16_t sheetIndex, uint16_t number) {
    const SheetSpan* span = ElementOrNull(m_spans, sheetIndex);
    // Only the book of the span matters here; its sheets are not used.
    const Book* book = span ? ElementOrNull(m_books, span->book) : nullptr;
    return book ? nameIn(*book, number) : std::nullopt;
}

std::optional<TokenName> LinkTable::olderExternName(int16_t listNumber, uint16_t number) {
    if (listNumber < 0) return definedName(number);
    const Book* book = ElementOrNull(m_books, listNumber - 1);
    return book ? nameIn(*book, number) : std::nullopt;
}

}  // namespace kx::xls

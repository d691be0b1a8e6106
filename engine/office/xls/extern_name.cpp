/*
 * Converts the definition of an external name between its bytes in the file and a text such as
 * =Sheet1!$A$1. Both directions handle one cell or one area on a single sheet of the book, and
 * return an empty result for anything else. The sheet is stored as an index into the book's list
 * of sheets.
 */
#include "engine/office/xls/extern_name.h"

#include "engine/common/errors.h"
#include "engine/common/stream/byte_reader.h"
#include "engine/common/stream/byte_writer.h"
#include "engine/office/xls/record_stream.h"
#include "engine/sheet/text/reference_text.h"

namespace kx::xls {

using namespace sheet;

namespace {

constexpr uint8_t kExternRef = 0x3A, kExternArea = 0x3B;

}  // namespace

RefString TextOfExternName(std::span<const uint8_t> definition, const xlsExternBook& book) {
    try {
        ByteReader formula(definition);
        formula.skip(sizeof(uint16_t));  // its size
        const uint8_t kind = formula.u8();
        if (kind != kExternRef && kind != kExternArea) return {};
        const uint16_t firstSheet = formula.u16(), lastSheet = formula.u16();
        const RefString sheet = book.sheetNameAt(firstSheet);
        // The reference must stay on one sheet, and the book must have a name for it.
        if (firstSheet != lastSheet || sheet.isEmpty()) return {};
        xlsCellRange cells;
        cells.firstRow = cells.lastRow = formula.u16();
        if (kind == kExternArea) cells.lastRow = formula.u16();
        // The mask drops the bits above the column number.
        cells.firstCol = cells.lastCol = formula.u16() & kLastBiffColumn;
        if (kind == kExternArea) cells.lastCol = formula.u16() & kLastBiffColumn;
        constexpr Absolute kFixed{.row = true, .column = true};
        xlsStringBuffer text(u"=");
        AppendSheetRangeRef(text, sheet.view(), cells, kFixed, kFixed);
        return RefString(text);
    } catch (const DamagedData&) {
        return {};
    }
}

std::vector<uint8_t> DefinitionOfExternName(std::u16string_view text, const xlsExternBook& book) {
    // The last mark is taken, because a sheet's name may contain one too.
    const size_t mark = text.rfind(u'!');
    if (!text.starts_with(u'=') || mark == text.npos) return {};
    xlsStringBuffer name(text.substr(1, mark - 1));
    if (name.size() > 2 && name.front() == '\'') {
        // The outer quotes go first, then doubled ones become single: 'Jan''s' gives Jan's.
        name = name.substr(1, name.size() - 2);
        replaceText(name, u"''", u"'");
    }
    const int32_t sheet = book.indexOfSheet(RefString(name));
    const std::optional<xlsCellRange> cells = parseRangeReference(text.substr(mark + 1));
    if (sheet < 0 || !cells || cells->firstCol > kLastBiffColumn) return {};

    const bool isArea = !cells->isSingleCell();
    ByteWriter formula;
    formula.u8(isArea ? kExternArea : kExternRef).u16(sheet).u16(sheet).u16(cells->firstRow);
    if (isArea) formula.u16(cells->lastRow);
    formula.u16(cells->firstCol);
    // An area that begins within the format's columns is cut at the last one.
    if (isArea) formula.u16(std::min(cells->lastCol, kLastBiffColumn));
    ByteWriter definition;
    // The size counts only the formula: 9 bytes for a cell, 13 for an area.
    definition.u16(formula.data().size()).bytes(formula.data());
    return {definition.data().begin(), definition.data().end()};
}

}  // namespace kx::xls

/*
 * Walks through the tokens of a formula and overwrites in place what depends on where things are:
 * the numbers of sheets and names, and the rows and columns of references. FormulaMover finds the
 * old numbers in the link tables of the read file, asks its cell map where the cells are now, and
 * takes the new numbers from the LinkWriter. No token changes its length. A reference that can no
 * longer be expressed becomes the error token with the same size of fields.
 */
#include "engine/office/xls_writer/source/source_formula.h"

#include "engine/office/xls/ptg_codes.h"
#include "engine/office/xls/xls_reader.h"
#include "engine/office/xls_writer/link_writer.h"
#include "engine/sheet/formula/formula_engine.h"

namespace kx::xls {

using namespace sheet;

namespace {

constexpr uint8_t Code(Ptg ptg) { return static_cast<uint8_t>(ptg); }

constexpr uint8_t kPtgTbl = 0x02;
constexpr uint8_t kPtgExtended = 0x18;

// The size of the fields after the code of a token. Nothing for an invalid code.
std::optional<size_t> FieldsSizeOf(uint8_t ptg) {
    if (ptg >= Code(Ptg::Add) && ptg <= Code(Ptg::MissingArg)) return 0;
    switch (ptg) {
        case Code(Ptg::Error):
        case Code(Ptg::Bool):
            return 1;
        case kPtgInt:
        case Code(Ptg::Func):
        // For the memory tokens, only the fields are counted and not the expression that they
        // enclose, so the walk goes on into that expression and updates its references too.
        case kPtgMemFunc:
        case kPtgMemAreaN:
        case kPtgMemNoMemN:
            return 2;
        case Code(Ptg::FuncVar):
            return 3;
        case kPtgExp:
        case kPtgTbl:
        case Code(Ptg::Name):
        case Code(Ptg::Ref):
        case kPtgRefN:
        case kPtgRefErr:
            return 4;
        case kPtgExtended:
            return 5;
        case kPtgMemArea:
        case kPtgMemErr:
        case kPtgMemNoMem:
        case Code(Ptg::NameX):
        case Code(Ptg::Ref3d):
        case kPtgRefErr3d:
            return 6;
        case Code(Ptg::Array):
            return 7;
        case Code(Ptg::Number):
        case Code(Ptg::Area):
        case kPtgAreaN:
        case kPtgAreaErr:
            return 8;
        case Code(Ptg::Area3d):
        case kPtgAreaErr3d:
            return 10;
        default:
            return std::nullopt;
    }
}

// The token that replaces a reference to deleted cells.
uint8_t ErrorOf(uint8_t ptg) {
    switch (ptg) {
        case Code(Ptg::Ref):
        case kPtgRefN:
            return kPtgRefErr;
        case Code(Ptg::Area):
        case kPtgAreaN:
            return kPtgAreaErr;
        case Code(Ptg::Ref3d):
            return kPtgRefErr3d;
        default:
            return kPtgAreaErr3d;
    }
}

class FormulaMover {
public:
    FormulaMover(std::span<uint8_t> tokens, const SourceSheet* own,
                 const std::optional<SourceCells::KeptCell>& cell, const xlsSheet* target, BiffReader& file,
                 LinkWriter& links)
        : m_tokens(tokens), m_own(own), m_cell(cell), m_target(target), m_file(file), m_links(links) {}

    // The size is taken before the token is moved, since moving can change its code. Checking it
    // first keeps the reads and writes of the move methods within the formula. When a token
    // throws, the ones before it have already been changed.
    void run() {
        while (m_at < m_tokens.size()) {
            const uint8_t ptg = WithoutClass(m_tokens[m_at++]);
            const size_t size = sizeOf(ptg);
            if (size > m_tokens.size() - m_at) throw DamagedData("a formula ends within a token");
            moveToken(ptg);
            m_at += size;
        }
    }

private:
    // One of the two corners of a reference, as it is stored.
    struct Corner {
        uint16_t row;
        uint16_t column;
    };

    uint16_t u16(size_t offset) const { return ByteReader(m_tokens).partAt(m_at + offset, 2).u16(); }
    void put(size_t offset, uint32_t value) {
        m_tokens[m_at + offset] = static_cast<uint8_t>(value);
        m_tokens[m_at + offset + 1] = static_cast<uint8_t>(value >> 8);
    }

    size_t sizeOf(uint8_t ptg) const {
        if (ptg == Code(Ptg::String)) {
            ByteReader text(m_tokens.subspan(m_at));
            const size_t count = text.u8();
            return 2 + count * (Bit(text.u8(), 0) ? 2 : 1);
        }
        if (ptg == Code(Ptg::Attr)) {
            ByteReader attribute(m_tokens.subspan(m_at));
            const bool hasTable = attribute.u8() & kAttrChoose;
            const size_t count = attribute.u16();
            // The table has one offset more than the count says: with a count of 3, the fields
            // take 3 + 4 * 2 = 11 bytes.
            return 3 + (hasTable ? (count + 1) * sizeof(uint16_t) : 0);
        }
        if (const auto size = FieldsSizeOf(ptg)) return *size;
        throw DamagedData("unknown token in a formula");
    }

    void moveToken(uint8_t ptg) {
        switch (ptg) {
            case Code(Ptg::Name):
                return moveName();
            case Code(Ptg::NameX):
                return moveExternName();
            case Code(Ptg::Ref):
            case Code(Ptg::Area):
                return moveReference(ptg, ptg == Code(Ptg::Area), 0, m_own, false);
            case kPtgRefN:
            case kPtgAreaN:
                return moveReference(ptg, ptg == kPtgAreaN, 0, m_own, true);
            case Code(Ptg::Ref3d):
            case Code(Ptg::Area3d):
                return moveReference3d(ptg);
            // The cells stay deleted, but the sheet number still has to become the one that the
            // LinkWriter gives.
            case kPtgRefErr3d:
            case kPtgAreaErr3d:
                return moveSheets();
            default:
                break;
        }
    }

    // Invalid numbers are not changed.
    void moveSheets() {
        if (const xlsExternSheet* sheets = m_file.links.externSheet(u16(0))) put(0, m_links.indexOf(*sheets));
    }

    void moveName() {
        if (const auto name = m_file.links.definedName(u16(0))) put(0, m_links.numberOf(*name->definedName));
    }

    void moveExternName() {
        const auto name = m_file.links.externName(u16(0), u16(2));
        if (!name) return;
        if (name->definedName)
            moveSheets();
        else
            put(0, m_links.indexOf(*name->externSheet));
        put(2, name->definedName ? m_links.numberOf(*name->definedName)
                                 : m_links.numberOf(*name->externSheet->book, *name->externName));
    }

    void moveReference3d(uint8_t ptg) {
        // Has to come before moveSheets, which overwrites the number that is looked up here.
        const SourceSheet* sheet = m_file.links.sourceSheet(u16(0));
        moveSheets();
        // Without a cell, the relative parts of a 3D reference are distances; with one, they are
        // ordinary positions.
        if (sheet) moveReference(ptg, ptg == Code(Ptg::Area3d), 2, sheet, !m_cell);
    }

    // With `isDistance`, relative parts are distances from the cell.
    void moveReference(uint8_t ptg, bool isArea, size_t offset, const SourceSheet* sheet, bool isDistance) {
        // Both rows come before both columns: in an Area3d, whose offset is 2, the rows are at 2
        // and 4 and the columns at 6 and 8.
        Corner first{u16(offset), 0}, last = first;
        if (isArea) last.row = u16(offset + 2);
        const size_t columns = offset + (isArea ? 4 : 2);
        first.column = u16(columns);
        last.column = isArea ? u16(columns + 2) : first.column;
        // A distance without a cell to count from points to no particular cells, so the reference
        // keeps its fields even if only one part is relative.
        const bool isOpen =
            isDistance && !m_cell && ((first.column | last.column) & (kRowRelative | kColumnRelative));
        if (!sheet || isOpen) return;

        // Distances are resolved from where the cell was and stored again from where it is. If the
        // cell moves from row 10 to row 12 and still refers to row 8, the distance changes from -2
        // to -4.
        const CellPosition base = isDistance && m_cell ? m_cell->before : CellPosition();
        xlsCellRange range{rowOf(first, base, isDistance), columnOf(first, base, isDistance),
                           rowOf(last, base, isDistance), columnOf(last, base, isDistance)};
        range.normalize();
        // All columns of the file's grid stand for whole rows, so the range is widened to the
        // workbook's grid for the lookup. The last column is cut back when it is stored.
        if (range.firstCol == 0 && range.lastCol == kLastBiffColumn) range.lastCol = kLastColumn;
        const auto place = m_file.cells.placeOf(*sheet, range);
        // A token without a sheet field has offset 0 and can only refer to the target sheet. The
        // first column must fit in the file's grid; only the last one may be cut off.
        const bool canBeNamed =
            place && place->range.firstCol <= kLastBiffColumn && (place->sheet == m_target || offset > 0);
        if (!canBeNamed) {
            uint8_t& code = m_tokens[m_at - 1];
            // Adding the difference of the codes keeps the class bits: a Ref of 0x44 becomes a
            // RefErr of 0x4A.
            code = static_cast<uint8_t>(code + ErrorOf(ptg) - ptg);
            return;
        }
        // moveReference3d has already written the number of the former sheet, which is wrong only
        // if the cells are on another sheet now.
        if (offset > 0 && place->sheet != sheet->sheet)
            put(0, m_links.indexOf(m_file.workbook.getFormulaEngine().findOrAddExternSheet(*place->sheet)));

        const CellPosition today = isDistance && m_cell ? m_cell->today : CellPosition();
        put(offset, rowField(place->range.firstRow, first, today, isDistance));
        if (isArea) put(offset + 2, rowField(place->range.lastRow, last, today, isDistance));
        put(columns, columnField(place->range.firstCol, first, today, isDistance));
        if (isArea)
            put(columns + 2,
                columnField(std::min(place->range.lastCol, kLastBiffColumn), last, today, isDistance));
    }

    // Distances wrap around at the edges of the file's grid.
    static int32_t rowOf(const Corner& corner, CellPosition base, bool isDistance) {
        return isDistance && (corner.column & kRowRelative) ? (corner.row + base.row) & kLastRow : corner.row;
    }
    // With 256 columns, a stored distance of 0xFE from column 5 gives (254 + 5) & 0xFF = 3.
    static int32_t columnOf(const Corner& corner, CellPosition base, bool isDistance) {
        const int32_t column = corner.column & kLastBiffColumn;
        return isDistance && (corner.column & kColumnRelative) ? (column + base.col) & kLastBiffColumn
                                                               : column;
    }
    static uint32_t rowField(int32_t row, const Corner& before, CellPosition base, bool isDistance) {
        return isDistance && (before.column & kRowRelative) ? row - base.row : row;
    }
    // The mask wraps a negative distance, such as 3 - 5 = -2 to 0xFE, and keeps it out of the flag
    // bits.
    static uint32_t columnField(int32_t column, const Corner& before, CellPosition base, bool isDistance) {
        const int32_t stored = isDistance && (before.column & kColumnRelative) ? column - base.col : column;
        return (stored & kLastBiffColumn) | (before.column & (kRowRelative | kColumnRelative));
    }

    std::span<uint8_t> m_tokens;
    size_t m_at = 0;  // the position after the code of the token
    const SourceSheet* m_own;
    const std::optional<SourceCells::KeptCell>& m_cell;
    const xlsSheet* m_target;  // where references without a sheet refer to today
    BiffReader& m_file;
    LinkWriter& m_links;
};

}  // namespace

// If `own` is null, references without a sheet stay as they are, while names and 3D references are
// still updated.
void SourceFormulas::bringUpToDate(std::span<uint8_t> tokens, const SourceSheet* own,
                                   std::optional<SourceCells::KeptCell> cell, const xlsSheet* target) const {
    FormulaMover(tokens, own, cell, target, m_file, m_links).run();
}

}  // namespace kx::xls

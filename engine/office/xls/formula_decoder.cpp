/*
 * Turns the postfix tokens of a stored formula into a formula of the engine. DecodeFormula runs a
 * FormulaDecoder, which reads token by token and hands operands, operators and calls to an
 * xlsFormulaBuilder that assembles the result. Two readers advance side by side: one over the
 * tokens, the other over the data behind them, from which array constants and cached areas are
 * taken in the order of their tokens. The owner decides whether a reference is a position or a
 * distance, and the file's version decides the widths of the fields. Unreadable input gives null.
 */
#include "engine/office/xls/formula_decoder.h"

#include "engine/office/xls/ptg_codes.h"
#include "engine/sheet/formula/formula_builder.h"
#include "engine/sheet/formula/function_def.h"

namespace kx::xls {

using namespace sheet;

namespace {

constexpr uint8_t Code(Ptg ptg) { return static_cast<uint8_t>(ptg); }

// How many arguments a call has whose token does not say it, although their number varies.
enum class Uncounted : uint8_t { least, oneMore };

// Each function returns false when the formula cannot be read.
class FormulaDecoder {
public:
    FormulaDecoder(ByteReader bytes, size_t tokenLength, const FormulaOwner& owner, LinkTable& links,
                   const BiffRecordStream& records, Uncounted uncounted)
        : m_tokens(bytes.part(tokenLength)),
          m_extra(bytes),
          m_owner(owner),
          m_links(links),
          m_records(records),
          m_uncounted(uncounted) {}

    FormulaPtr run() {
        while (!m_tokens.atEnd()) {
            if (!readToken(WithoutClass(m_tokens.u8()))) return nullptr;
        }
        if (m_owner.kind == FormulaOwner::Kind::arrayFormula) return m_builder.endArrayFormula(m_owner.cells);
        return m_builder.endFormula(m_owner.kind == FormulaOwner::Kind::name ? FormulaKind::Reference
                                                                             : FormulaKind::Cell);
    }

private:
    bool isBiff8() const { return m_records.isBiff8(); }
    // A row takes two bytes; a column takes two in BIFF8 and one before it.
    size_t cornerSize() const { return isBiff8() ? 4 : 3; }

    // Names and formulas of several cells. Some writers do not mark these references otherwise.
    bool hasDistances() const {
        return m_owner.kind == FormulaOwner::Kind::name || m_owner.kind == FormulaOwner::Kind::sharedFormula;
    }

    bool readToken(uint8_t ptg) {
        // The codes of the operators are contiguous and equal to the values of Ptg, so they go to
        // the builder unchanged.
        if (ptg >= Code(Ptg::Add) && ptg <= Code(Ptg::Percent)) {
            m_builder.addOperator(static_cast<Ptg>(ptg));
            return true;
        }
        switch (ptg) {
            case kPtgParen:
                m_builder.parenthesizeLast();
                return true;
            case Code(Ptg::MissingArg):
                return addConstant({});
            case Code(Ptg::String):
                return addConstant(ReadTokenString(m_tokens, m_tokens.u8(), m_records));
            case Code(Ptg::Error):
                return addConstant(ErrorFromBiff(m_tokens.u8()));
            case Code(Ptg::Bool):
                return addConstant(m_tokens.u8() != 0);
            case kPtgInt:
                return addConstant(int32_t{m_tokens.u16()});
            case Code(Ptg::Number):
                return addConstant(m_tokens.f64());
            case Code(Ptg::Array):
                return readArray();
            case Code(Ptg::Attr):
                return readAttribute();
            case Code(Ptg::Func):
                return readUncountedCall();
            case Code(Ptg::FuncVar):
                return readCall();
            case Code(Ptg::Name):
                return readName();
            case Code(Ptg::NameX):
                return readExternName();
            case Code(Ptg::Ref):
            case Code(Ptg::Area):
                return readReference(ptg == Code(Ptg::Area), hasDistances(), m_owner.home);
            case kPtgRefN:
            case kPtgAreaN:
                return readReference(ptg == kPtgAreaN, true, m_owner.home);
            case Code(Ptg::Ref3d):
            case Code(Ptg::Area3d):
                return readReference3d(ptg == Code(Ptg::Area3d));
            case kPtgRefErr3d:
            case kPtgAreaErr3d:
                // Read just to get past the fields of the sheets; the operand becomes an error
                // value whichever they are.
                readSheets();
                [[fallthrough]];
            case kPtgRefErr:
            case kPtgAreaErr:
                return skipReference(ptg == kPtgAreaErr || ptg == kPtgAreaErr3d);
            // These only have cached information on the following tokens.
            case kPtgMemArea:
                // The cases fall through from the longest layout to the shortest: four bytes, then
                // the two-byte length of the tokens that follow. Those tokens are not skipped,
                // since they are the actual expression and the loop in run reads them as usual.
                skipCachedAreas();
                [[fallthrough]];
            case kPtgMemErr:
            case kPtgMemNoMem:
                m_tokens.skip(sizeof(uint32_t));
                [[fallthrough]];
            case kPtgMemFunc:
            case kPtgMemAreaN:
            case kPtgMemNoMemN:
                m_tokens.skip(sizeof(uint16_t));
                return true;
            default:
                return false;
        }
    }

    bool addConstant(const xlsOperand& value) {
        m_builder.addConstant(value);
        return true;
    }

    bool readArray() {
        constexpr size_t kUnusedBytes = 7;
        constexpr size_t kSmallestValue = 2;
        m_tokens.skip(kUnusedBytes);
        int32_t columns = m_extra.u8();
        int32_t rows = m_extra.u16();
        // BIFF8 stores both sizes less one: 2 and 1 mean three columns and two rows. Older files
        // store them as they are, with 0 for 256 columns, which do not fit in a byte.
        if (isBiff8()) {
            ++columns;
            ++rows;
        }
        if (columns == 0) columns = kLastBiffColumn + 1;
        // The claimed size is checked against the remaining data before memory is taken for the
        // matrix.
        m_extra.require(static_cast<uint64_t>(rows) * columns, kSmallestValue);
        xlsOperandMatrix values(rows, columns);
        for (xlsOperand& value : values.values()) value = ReadSerializedValue(m_extra, m_records);
        m_builder.addArrayConstant(std::move(values));
        return rows > 0;
    }

    void skipCachedAreas() {
        if (m_extra.left() < sizeof(uint16_t)) return;
        // Each area has two corners: 3 areas take 24 bytes in BIFF8 and 18 before it. A count that
        // goes beyond the data skips to its end.
        size_t size = m_extra.u16() * 2 * cornerSize();
        m_extra.skip(std::min(size, m_extra.left()));
    }

    // Jumps are ignored, since the builder creates its own.
    bool readAttribute() {
        uint8_t flags = m_tokens.u8();
        size_t count = m_tokens.u16();
        // The jump table has one entry more than its count: 3 choices have 4 offsets of two bytes.
        if (flags & kAttrChoose) m_tokens.skip((count + 1) * sizeof(uint16_t));
        // A sum of one argument can be stored as this attribute, without a call token.
        if (flags & kAttrSum) m_builder.addFunction(kFunctionSum, 1);
        return true;
    }

    bool readUncountedCall() {
        const int32_t number = m_tokens.u16();
        const xlsFunctionDef* function = GetFunctionDef(number);
        if (!function) return false;
        // For a function of two or three arguments, such as MATCH, the first attempt of
        // DecodeFormula assumes two and the second three. A fixed count is the same in both.
        const int32_t more = m_uncounted == Uncounted::oneMore && function->hasVariableCount();
        m_builder.addFunction(number, function->minArgs + more);
        return true;
    }

    bool readCall() {
        int32_t count = Bits(m_tokens.u8(), 0, 7);
        m_builder.addFunction(m_tokens.u16(), count);
        return true;
    }

    bool addName(const std::optional<TokenName>& name) {
        if (name) m_builder.addName(*name);
        return name.has_value();
    }

    bool readName() {
        uint16_t number = m_tokens.u16();
        m_tokens.skip(isBiff8() ? 2 : 12);
        return addName(m_links.definedName(number));
    }

    bool readExternName() {
        uint16_t link = m_tokens.u16();
        m_tokens.skip(isBiff8() ? 0 : 8);
        uint16_t number = m_tokens.u16();
        m_tokens.skip(isBiff8() ? 2 : 12);
        return addName(isBiff8() ? m_links.externName(link, number)
                                 : m_links.olderExternName(static_cast<int16_t>(link), number));
    }

    // ---- References

    const xlsExternSheet* readSheets() {
        // BIFF8 stores the number of an entry in the link table. Older files have the link and the
        // first and last sheet in the token itself.
        if (isBiff8()) return m_links.externSheet(m_tokens.u16());
        int16_t link = m_tokens.i16();
        m_tokens.skip(8);
        int16_t first = m_tokens.i16();
        return m_links.olderExternSheet(link, first, m_tokens.i16());
    }

    bool readReference3d(bool isArea) {
        const xlsExternSheet* sheets = readSheets();
        // Null must not reach readReference, where it stands for a reference that names no sheet.
        return sheets && readReference(isArea, hasDistances(), sheets);
    }

    bool skipReference(bool isArea) {
        m_tokens.skip(cornerSize() * (isArea ? 2 : 1));
        return addConstant(CellError::Ref);
    }

    uint16_t readColumn() { return isBiff8() ? m_tokens.u16() : m_tokens.u8(); }

    // Relative parts are cell positions, or with `hasOffsets` distances, which wrap around at the edges of
    // the file's grid.
    RefCorner makeCorner(uint16_t rowField, uint16_t columnField, bool hasOffsets) const {
        // BIFF8 keeps both flags in the column field, older files in the row field, which leaves
        // 14 bits there for the row.
        uint16_t flags = isBiff8() ? columnField : rowField;
        bool rowRelative = flags & kRowRelative;
        bool columnRelative = flags & kColumnRelative;
        CellPosition base = m_owner.cells.topLeft();
        int32_t row = isBiff8() ? rowField : rowField & kLastBiff5Row;
        int32_t column = columnField & kLastBiffColumn;
        // Before BIFF8 a distance above 8191 is negative: 16383 means one row up, so from row 4 it
        // gives 4 + 16383 - 16384 = 3.
        if (hasOffsets && rowRelative)
            row += base.row - (!isBiff8() && row > kLastBiff5Row / 2 ? kLastBiff5Row + 1 : 0);
        if (hasOffsets && columnRelative) {
            // The distance is a signed byte: 255 means one column to the left. From column 0 this
            // gives -1, which the mask turns into 255, the last column of the file. In a name it
            // stays negative.
            column = base.col + static_cast<int8_t>(column);
            if (m_owner.kind != FormulaOwner::Kind::name) column &= kLastBiffColumn;
        }
        return RefCorner::at(row, column, rowRelative, columnRelative, base.row, base.col);
    }

    bool readReference(bool isArea, bool hasOffsets, const xlsExternSheet* sheets) {
        // The fields come as row, row, column, column, so both rows are read before either column.
        uint16_t firstRow = m_tokens.u16();
        uint16_t lastRow = isArea ? m_tokens.u16() : firstRow;
        RefCorner first = makeCorner(firstRow, readColumn(), hasOffsets);
        if (!isArea) {
            m_builder.addCellRef(first, sheets);
            return true;
        }
        RefCorner last = makeCorner(lastRow, readColumn(), hasOffsets);
        // What reaches the end of the sheet, also whole rows and columns, does so on our larger grid.
        CellPosition base = m_owner.cells.topLeft();
        const bool isDistance = m_owner.kind == FormulaOwner::Kind::name && last.columnRelative;
        // Columns 0 to 255 are whole rows. They become the full width of our grid, and absolute,
        // so that they do not shift with the cell that uses them.
        if (first.columnFrom(base.col) == 0 && last.columnFrom(base.col) == kLastBiffColumn) {
            first.column = 0;
            last.column = kLastColumn;
            first.columnRelative = last.columnRelative = false;
        } else if (!isDistance && first.columnFrom(base.col) < kLastBiffColumn &&
                   last.columnFrom(base.col) == kLastBiffColumn) {
            // An area that merely ends at the file's last column, such as C1:IV1, is stretched too
            // but keeps its relative parts. One that lies wholly in that column, such as IV1:IV9,
            // is left alone, and so is a name whose last column is a distance.
            last = RefCorner::at(last.rowFrom(base.row), kLastColumn, last.rowRelative, last.columnRelative,
                                 base.row, base.col);
        }
        if (first.rowFrom(base.row) == 0 &&
            last.rowFrom(base.row) == (isBiff8() ? kLastRow : kLastBiff5Row)) {
            first.row = 0;
            last.row = kLastRow;
            first.rowRelative = last.rowRelative = false;
        }
        m_builder.addArea(first, last, sheets);
        return true;
    }

    // The order of these two members matters: taking the tokens moves the constructor's reader on,
    // and m_extra is then initialised from what is left.
    ByteReader m_tokens;
    ByteReader m_extra;
    const FormulaOwner& m_owner;
    LinkTable& m_links;
    const BiffRecordStream& m_records;
    const Uncounted m_uncounted;
    xlsFormulaBuilder m_builder;
};

}  // namespace

FormulaPtr DecodeFormula(std::span<const uint8_t> bytes, size_t tokenLength, const FormulaOwner& owner,
                         LinkTable& links, const BiffRecordStream& records) {
    try {
        // Some writers do not count the arguments of MATCH, INDEX and the like, and leave out none of them.
        for (const Uncounted uncounted : {Uncounted::least, Uncounted::oneMore}) {
            // Each attempt needs a new decoder, since a failed one has used up its readers and
            // partly filled its builder. The second runs only if the first returned null;
            // DamagedData leaves the loop and ends both.
            FormulaDecoder decoder(ByteReader(bytes), tokenLength, owner, links, records, uncounted);
            if (FormulaPtr formula = decoder.run()) return formula;
        }
    } catch (const DamagedData&) {
    }
    return nullptr;
}

}  // namespace kx::xls

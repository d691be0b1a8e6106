/*
 * Reads the row and cell records of an XLS sheet into the model, one record per call of
 * readRecord. A cell's handler takes the position, then calls cellAt, which reads the format index
 * and yields the cell, and then reads the value, so the calls must keep the order of the fields.
 * Formulas reach beyond their record: m_awaitsText remembers the cell whose text result is still
 * to come, and m_sharedFormulas keeps formulas that later cells refer to.
 */
#include "engine/office/xls/cell_records.h"

#include <bit>
#include <cmath>
#include <utility>

#include "engine/office/xls/formula_decoder.h"
#include "engine/office/xls/ptg_codes.h"
#include "engine/sheet/formula/compiled_formula.h"

namespace kx::xls {

using namespace sheet;

namespace {

// Infinities and NaN, which the bytes of a file can spell, become the #NUM! error.
xlsOperand FiniteNumber(double number) { return std::isfinite(number) ? xlsOperand(number) : CellError::Num; }

// [MS-XLS] 2.5.133 FormulaValue. A text result follows in a separate record.
xlsOperand ReadCachedValue(BiffRecordStream& records) {
    enum Kind : uint8_t { kText, kBoolean, kError, kEmptyText };
    uint32_t low = records.readUInt32();
    uint32_t high = records.readUInt32();
    // Upper bits of 0xFFFF would make the double a NaN, so no finite number is mistaken for
    // another kind. 1.0 has 0x3FF0 there and is read as a number.
    if (Bits(high, 16, 16) != 0xFFFF) return FiniteNumber(std::bit_cast<double>(uint64_t{high} << 32 | low));
    // With `low` at 0x00010001 the kind is 1, a boolean, and the detail is 1, so the value is
    // true.
    auto detail = static_cast<uint8_t>(Bits(low, 16, 8));
    switch (Bits(low, 0, 8)) {
        case kBoolean:
            return detail != 0;
        case kError:
            return ErrorFromBiff(detail);
        default:
            // Stands for both kinds of text; for kText the real string comes with a later String
            // record.
            return RefString();
    }
}

}  // namespace

bool CellRecordReader::readRecord() {
    switch (m_records.id()) {
        case Record::Row:
            readRow();
            break;
        case Record::Blank:
            // The cell is created even without a value, since it carries a format.
            cellAt(readPosition()).clearValue();
            break;
        case Record::Number:
            cellAt(readPosition()).setValue(FiniteNumber(m_records.readDouble()));
            break;
        case Record::Rk:
            cellAt(readPosition()).setValue(FiniteNumber(m_records.readRK()));
            break;
        case Record::MulRk:
            readSeveral(true);
            break;
        case Record::MulBlank:
            readSeveral(false);
            break;
        case Record::BoolErr:
        case Record::BoolErrOld:
            readBooleanOrError();
            break;
        case Record::Label:
            readLabel(false);
            break;
        case Record::RString:
            readLabel(true);
            break;
        case Record::LabelSst:
            readSharedString();
            break;
        // Some writers use the older numbers in newer files.
        case Record::FormulaOfBiff3:
        case Record::FormulaOfBiff4:
        case Record::Formula:
            readFormula();
            break;
        case Record::String:
            // The exchange clears the position, so one formula takes at most one String record.
            // The cell is looked up again because it may have been dropped and then is not in the
            // sheet.
            if (std::optional<CellPosition> at = std::exchange(m_awaitsText, std::nullopt)) {
                if (xlsCell* cell = m_sheet.getCell(at->row, at->col))
                    cell->setResult(m_records.readLongString());
            }
            break;
        default:
            return false;
    }
    return true;
}

xlsCell& CellRecordReader::cellAt(CellPosition position) {
    // Read before the cell can be refused, so that the stream stands at the value in either case.
    XFIndex xf = m_file.knownXF(m_records.readUInt16());
    // Callers write to m_dropped as to a real cell, which spares them a check of their own;
    // nothing of it enters the sheet.
    if (position.col > kLastBiffColumn || !m_guard.admitsCell()) return m_dropped;
    xlsCell& cell = m_sheet.cells.getOrCreateCell(position.row, position.col);
    cell.setXFIndex(xf);
    return cell;
}

void CellRecordReader::readRow() {
    int32_t row = m_records.readUInt16();
    m_records.skip(4);  // its first and last column
    uint16_t height = m_records.readUInt16();
    m_records.skip(4);
    uint16_t options = m_records.readUInt16();
    uint16_t format = m_records.readUInt16();

    xlsSegmentList& runs = m_sheet.rowRuns;
    // With options of 0x0061 the row has level 1, is hidden, and has autoFlag off. Bit 7 is clear,
    // so the format field is ignored and the default format applies.
    RunFormat run{.size = static_cast<int32_t>(Bits(height, 0, 15)),
                  .xf = Bit(options, 7) ? m_file.knownXF(Bits(format, 0, 12)) : kDefaultXF,
                  .autoFlag = !Bit(options, 6),
                  .hidden = Bit(options, 5),
                  .collapsed = Bit(options, 4),
                  .level = static_cast<uint8_t>(Bits(options, 0, 3))};
    // Compared with the defaults as they are now, so these must be set before the first Row record
    // is read.
    run.usesDefault = run.autoFlag == runs.autoFlag() && run.size == runs.defaultSize();
    runs.setRange(row, row, run);
}

// The record ends with the index of the last column.
void CellRecordReader::readSeveral(bool withNumbers) {
    // The two bytes left at the end are the last column, not another cell. A MulRk with two cells
    // has 12 bytes after the position and then these 2, so the loop runs twice. In each round
    // cellAt takes the format index before the number is read, as C++17 evaluates the object of a
    // call before its arguments.
    for (CellPosition at = readPosition(); m_records.left() > sizeof(uint16_t); ++at.col)
        cellAt(at).setValue(withNumbers ? FiniteNumber(m_records.readRK()) : xlsOperand());
}

void CellRecordReader::readBooleanOrError() {
    xlsCell& cell = cellAt(readPosition());
    // The value comes before the byte that tells whether it is an error code or a boolean, so it
    // is kept until that one is read.
    uint8_t value = m_records.readByte();
    cell.setValue(m_records.readByte() ? xlsOperand(ErrorFromBiff(value)) : xlsOperand(value != 0));
}

// An RString has the runs of its text at the end.
void CellRecordReader::readLabel(bool isRString) {
    xlsCell& cell = cellAt(readPosition());
    uint16_t length = m_records.readUInt16();
    if (!isRString || m_records.isBiff8()) {
        // In BIFF8 the length counts characters, and the runs are read only if there is room for
        // their count.
        RichText text = m_records.readUnicodeString(length);
        if (isRString && m_records.left() >= sizeof(uint16_t))
            text.runs = m_records.readRuns(m_records.readUInt16());
        return cell.setRichText(std::move(text.text), std::move(text.runs));
    }
    // Before BIFF8 the text is in bytes of a code page, kept undecoded at first because the runs
    // refer to byte offsets.
    std::vector<uint8_t> bytes = m_records.readBytes(length);
    std::vector<RichRun> runs(m_records.readByte());
    for (RichRun& run : runs) {
        // The offsets in the file are in bytes.
        size_t offset = std::min<size_t>(m_records.readByte(), bytes.size());
        // Decoding the part before the offset gives the position in characters: after two
        // characters of two bytes each, offset 4 becomes 2.
        run = {static_cast<uint16_t>(m_records.decodeBytes(std::span(bytes).first(offset)).size()),
               m_records.readByte()};
    }
    cell.setRichText(RefString(m_records.decodeBytes(bytes)),
                     std::make_shared<const std::vector<RichRun>>(std::move(runs)));
}

void CellRecordReader::readSharedString() {
    xlsCell& cell = cellAt(readPosition());
    uint32_t index = m_records.readUInt32();
    const bool isThere = index < m_file.sharedStrings.size();
    // An index beyond the table leaves an empty text in the cell, and the file is marked as not
    // completely read.
    m_file.hasSkippedContent |= !isThere;
    if (isThere)
        cell.setRichText(m_file.sharedStrings[index].text, m_file.sharedStrings[index].runs);
    else
        cell.setValue(RefString());
}

void CellRecordReader::readFormula() {
    CellPosition at = readPosition();
    xlsCell& cell = cellAt(at);
    cell.setValue(ReadCachedValue(m_records));
    // Replaces what an earlier formula left, so a String record that never came cannot hand its
    // place to a wrong cell.
    m_awaitsText = cell.value().isText() ? std::optional(at) : std::nullopt;
    m_records.skip(6);  // options, and a field that only the writing program uses
    uint16_t length = m_records.readUInt16();
    // Copied out of the record, because sharedFormula may move the stream on to the next one.
    std::vector<uint8_t> bytes = m_records.readRest();

    ByteReader tokens(bytes);
    tokens.require(length);
    // This token says that the formula is stored elsewhere; the row and the column of the cell it
    // is filed under follow it. Braces evaluate from left to right, so the row is read first.
    if (length > 0 && tokens.u8() == kPtgExp) {
        cell.setFormula(sharedFormula(at, {tokens.u16(), tokens.u16()}));
    } else {
        FormulaPtr own = DecodeFormula(bytes, length, {FormulaOwner::Kind::cell, xlsCellRange(at)},
                                       m_file.links, m_records);
        // For BIFF8 the bytes of a formula that could not be decoded are kept with its cell. The
        // cell still shows the cached value set above.
        if (!own && length > 0 && m_records.isBiff8())
            m_file.unreadFormulas[&m_sheet].push_back({at, length, std::move(bytes), {}});
        cell.setFormula(m_sheet.cells.sharedWithCellAbove(at, std::move(own)));
    }
    if (cell.hasFormula()) m_file.workbook.getFormulaEngine();
}

// The record of the first cell with a shared or array formula is followed by that formula.
FormulaPtr CellRecordReader::sharedFormula(CellPosition cell, CellPosition master) {
    // The stream moves on only if the next record is of this kind; otherwise the formula must
    // already be in the map.
    bool isArray = m_records.nextRecordIf(Record::Array);
    if (isArray || m_records.nextRecordIf(Record::ShrFmla)) {
        xlsCellRange range;
        range.firstRow = m_records.readUInt16();
        range.lastRow = m_records.readUInt16();
        range.firstCol = m_records.readByte();
        range.lastCol = m_records.readByte();
        m_records.skip(isArray ? 6 : 2);
        uint16_t length = m_records.readUInt16();
        // An array formula belongs to its whole range, but a shared one is decoded as seen from
        // the current cell, and its own range only serves the validity check below.
        FormulaOwner owner = isArray ? FormulaOwner{FormulaOwner::Kind::arrayFormula, range}
                                     : FormulaOwner{FormulaOwner::Kind::sharedFormula, xlsCellRange(cell)};
        // A range that is invalid stores null, so that later cells referring to it get no formula
        // either.
        m_sharedFormulas[master] =
            range.isInvalid() ? nullptr
                              : DecodeFormula(m_records.readRest(), length, owner, m_file.links, m_records);
    }
    auto found = m_sharedFormulas.find(master);
    FormulaPtr formula = found == m_sharedFormulas.end() ? nullptr : found->second;
    // A cell outside the block of an array formula gets none: with a block of A1:A3, a reference
    // from A5 gives null.
    return formula && formula->isArray() && !formula->arrayBlock()->contains(cell) ? nullptr : formula;
}

}  // namespace kx::xls

// Writes the grid of a worksheet: its columns, and its rows in blocks, each block followed by its cells.
#include "engine/common/task/progress.h"
#include "engine/common/task/task.h"
#include "engine/office/xls/ptg_codes.h"
#include "engine/office/xls_writer/formula_encoder.h"
#include "engine/office/xls_writer/save_state.h"
#include "engine/sheet/formula/later_functions.h"
#include "engine/sheet/layout/char_metrics.h"
#include "engine/sheet/model/saved_layout.h"

namespace kx::xls {

using namespace sheet;

namespace {

constexpr int32_t kRowsPerBlock = 32;
constexpr int32_t kWidthUnitsPerDigit = 256;

// Writes the cells of a sheet row by row. The rows must come in ascending order: an array formula
// found in an upper row is kept for the cells below it and dropped once its last row has passed.
class BiffCellWriter {
public:
    BiffCellWriter(BiffRecordWriter& records, SaveState& save, const xlsSheet& sheet)
        : m_records(records), m_save(save), m_sheet(sheet) {}

    void writeRow(int32_t row, std::span<const xlsCell> cells) {
        m_row = row;
        // Done before any cell of the row, so that storedArrayAround cannot find an array that
        // ended above.
        std::erase_if(m_storedArrays,
                      [&](const FormulaPtr& array) { return array->arrayBlock()->lastRow < row; });
        while (!cells.empty()) cells = cells.subspan(writeNext(cells));
    }

private:
    uint16_t formatOf(const xlsCell& cell) const { return m_save.styles.numberOf(cell.getXFIndex()); }
    BiffRecordWriter& begin(Record id, const xlsCell& cell) {
        return m_records.beginRecord(id).cell({m_row, cell.column()}).u16(formatOf(cell));
    }

    // Returns how many cells it has written.
    size_t writeNext(std::span<const xlsCell> cells) {
        // Tries the compiled or parsed formula first, then the tokens kept from the file, and at
        // last the plain value.
        const xlsCell& cell = cells.front();
        const FormulaPtr formula = formulaOf(cell);
        m_save.hasKeptResults |= KeepsResultOfFile(cell);
        if (formula ? writeFormula(cell, *formula) : writeUnreadFormula(cell)) return 1;
        // Reached when no formula was written. The cell keeps its value, but a formula that it had
        // is lost, which counts as truncation.
        m_save.isTruncated |= cell.hasFormula() || cell.storedFormula();

        const xlsOperand& value = cell.value();
        // RK is a number packed into four bytes. One that does not fit needs the eight bytes of a
        // Number record below.
        if (value.isEmpty() || value.toRK()) return writeRun(cells);
        if (value.isNumber()) {
            begin(Record::Number, cell).f64(value.getValue());
        } else if (value.isText()) {
            // Counts cells, not different texts, as several cells can refer to one shared string.
            ++m_save.stringCells;
            m_save.isTruncated |= value.getText().length() > xlsCell::kMaxTextLength;
            begin(Record::LabelSst, cell)
                .u32(m_save.strings.numberOf({value.getText(), cell.sharedRichRuns()}));
        } else {
            // The second byte tells errors from booleans: TRUE is written as 1, 0 and an error as
            // its code, 1.
            begin(Record::BoolErr, cell)
                .u8(value.isError() ? value.getBiffErrorCode() : value.isTrue())
                .u8(value.isError());
        }
        return 1;
    }

    // Adjacent cells that are all blank, or all RK numbers, share a record.
    size_t writeRun(std::span<const xlsCell> cells) {
        const bool isBlank = !cells.front().hasValue();
        // Compares a cell with its left neighbour, so the index must be at least 1. A run has room
        // for formats and values alone. Cells with any kind of formula must therefore end it,
        // including those inside a stored array, which have no formula of their own in the model.
        const auto belongs = [&](size_t index) {
            const xlsCell& cell = cells[index];
            if (cell.column() != cells[index - 1].column() + 1 || cell.hasFormula() || cell.storedFormula() ||
                unreadFormulaOf(cell) || storedArrayAround(cell))
                return false;
            return isBlank ? !cell.hasValue() : cell.value().toRK().has_value();
        };
        size_t count = 1;
        while (count < cells.size() && belongs(count)) ++count;

        const Record id = count == 1 ? (isBlank ? Record::Blank : Record::Rk)
                                     : (isBlank ? Record::MulBlank : Record::MulRk);
        // Numbers in columns 2 to 4 become one MulRk: the row, 2, three pairs of format and
        // number, and 4 as the last column. The single records end without that column.
        m_records.beginRecord(id).cell({m_row, cells.front().column()});
        for (const xlsCell& cell : cells.first(count)) {
            m_records.u16(formatOf(cell));
            if (!isBlank) m_records.u32(cell.value().toRK().value_or(0));
        }
        if (count > 1) m_records.u16(cells[count - 1].column());
        return count;
    }

    // [MS-XLS] 2.5.133 FormulaValue
    void putResult(const xlsOperand& value) {
        // The values are the type codes of the file, so their order must not change.
        enum Type : uint8_t { kText, kBoolean, kError, kEmptyText };
        constexpr uint16_t kIsNoNumber = 0xFFFF;
        if (value.isNumber() || value.isEmpty()) {
            m_records.f64(value.getValue());
            return;
        }
        const Type type = value.isBoolean()           ? kBoolean
                          : value.isError()           ? kError
                          : value.getText().isEmpty() ? kEmptyText
                                                      : kText;
        // These eight bytes take the place of a double. With 0xFFFF at the end they would be a
        // NaN, which tells them from a number. TRUE becomes 1, 1, 0xFFFF. Empty text has its own
        // type because no String record follows it.
        m_records.u16(type)
            .u32(value.isError() ? value.getBiffErrorCode() : value.getValue() != 0)
            .u16(kIsNoNumber);
    }

    void putFormula(const EncodedFormula& formula) {
        // The length counts the tokens alone; the data of array constants follows outside it.
        m_records.u16(formula.tokens.size()).bytes(formula.tokens.data()).bytes(formula.arrays.data());
    }

    // Also for a formula that the engine cannot calculate. Null if the cell has no formula that the format
    // supports.
    FormulaPtr formulaOf(const xlsCell& cell) {
        const StoredFormula* stored = cell.storedFormula();
        // Without stored text, the cell has a compiled formula, or it may lie in an array whose
        // first cell was parsed earlier.
        if (!stored) return cell.hasFormula() ? cell.formula() : storedArrayAround(cell);
        const std::optional<xlsCellRange>& block = stored->arrayBlock;
        // Each cell of an array needs a Formula record of its own, so a block with missing cells
        // cannot be written as an array.
        if (block && !isFilled(*block)) return {};
        const FormulaSite site(const_cast<xlsSheet&>(m_sheet), m_row, cell.column());
        FormulaPtr formula =
            parseFormulaText(stored->text.view(), site,
                             {.kind = block ? FormulaKind::Array : FormulaKind::Cell,
                              .arrayBlock = block,
                              .nameOfFunction = std::bind_front(&LinkWriter::nameOfFunction, &m_save.links)});
        // Remembered for the other cells of the block, which find it through storedArrayAround. An
        // array of one cell has no others.
        if (formula && block && !block->isSingleCell()) m_storedArrays.push_back(formula);
        return formula;
    }

    // In the model, only the first cell of such an array has the formula.
    FormulaPtr storedArrayAround(const xlsCell& cell) const {
        const auto found = std::ranges::find_if(m_storedArrays, [&](const FormulaPtr& array) {
            return array->arrayBlock()->contains(m_row, cell.column());
        });
        return found == m_storedArrays.end() ? FormulaPtr() : *found;
    }

    // Counts the cells that exist in the block: one of 2 rows and 3 columns must give 6. The count
    // has 64 bits, as a block can be very large.
    bool isFilled(const xlsCellRange& block) const {
        int64_t cells = 0;
        m_sheet.cells.forEachCell(block, [&](int32_t, int32_t, const xlsCell&) { ++cells; });
        return cells == block.cellCount();
    }

    // [MS-XLS] 2.4.127. The cells of an array formula refer to the first one, which is followed by a record
    // with the formula.
    bool writeFormula(const xlsCell& cell, const xlsCompiledFormula& formula) {
        const std::optional<xlsCellRange>& block = formula.arrayBlock();
        const CellPosition at{m_row, cell.column()};
        // Done for each cell of an array, although only the first one writes the tokens. This way
        // all of them agree on whether the formula can be written. The tokens are relative to the
        // first cell.
        const std::optional<EncodedFormula> encoded =
            encodeFormula(formula, {&m_sheet, block ? block->topLeft() : at}, m_save.links);
        // Nothing may be written before this point, since on false the caller writes another
        // record for the same cell.
        if (!encoded || (block && !holdsWholeArray(*block))) return false;

        // Bit 0 asks for calculation each time, bit 1 for calculation on loading because there is
        // no result yet.
        const uint32_t flags = AtBit(0, formula.isVolatile()) | AtBit(1, !cell.hasValue());
        begin(Record::Formula, cell);
        putResult(cell.value());
        m_records.u16(flags).u32(0);
        // Five bytes: the token, then two each for the row and column of the first cell.
        if (block) m_records.u16(5).u8(kPtgExp).cell(block->topLeft());
        // The order is Formula, Array, String. In the first cell of an array, the tokens land in
        // the Array record just begun; in a plain cell, they land in the Formula record.
        if (block && block->topLeft() == at)
            m_records.beginRecord(Record::Array).shortRange(*block).u16(flags).u32(0);
        if (!block || block->topLeft() == at) putFormula(*encoded);
        if (!cell.value().getText().isEmpty())
            m_records.beginRecord(Record::String).writeLongString(cell.value().getText().view());
        return true;
    }

    const UnreadFormula* unreadFormulaOf(const xlsCell& cell) const {
        return m_save.source ? m_save.source->unreadFormulaAt(m_sheet, {m_row, cell.column()}) : nullptr;
    }

    bool writeUnreadFormula(const xlsCell& cell) {
        const UnreadFormula* formula = unreadFormulaOf(cell);
        if (!formula) return false;
        m_save.hasKeptResults = true;
        begin(Record::Formula, cell);
        putResult(cell.value());
        // As in putFormula, the length leaves out the array constants at the end of the bytes. The
        // tokens are copied as they were read.
        m_records.u16(0).u32(0).u16(formula->tokenLength).bytes(formula->bytes);
        if (!cell.value().getText().isEmpty())
            m_records.beginRecord(Record::String).writeLongString(cell.value().getText().view());
        return true;
    }

    // The first cell must exist and still have the formula of exactly this block, and the block
    // must end within the columns of the file. Otherwise the other cells would point to an Array
    // record that is not written.
    bool holdsWholeArray(const xlsCellRange& block) const {
        const xlsCell* first = m_sheet.getCell(block.firstRow, block.firstCol);
        if (block.lastCol > kLastBiffColumn || !first) return false;
        if (first->storedFormula()) return first->storedFormula()->arrayBlock == block;
        return first->hasFormula() && first->formula()->arrayBlock() == block;
    }

    BiffRecordWriter& m_records;
    SaveState& m_save;
    const xlsSheet& m_sheet;
    // Set by writeRow; the cells themselves are asked for their column alone.
    int32_t m_row = 0;
    std::vector<FormulaPtr> m_storedArrays;  // those of several cells that reach this row or a later one
};

// Cuts the row at the last column of the file. WriteRows reports values beyond it as truncation.
std::span<const xlsCell> CellsOf(const xlsSheet& sheet, int32_t row) {
    const xlsRow* stored = sheet.cells.getRow(row);
    return stored ? stored->cells(0, kLastBiffColumn) : std::span<const xlsCell>();
}

// [MS-XLS] 2.4.221
void WriteRow(BiffRecordWriter& records, int32_t row, const RunFormat& run, uint16_t format,
              std::span<const xlsCell> cells) {
    constexpr int32_t kHighestRow = 8192;
    // The second column is one past the last: cells in columns 1 to 3 give 1 and 4, and a row
    // without cells gives 0 and 0.
    records.beginRecord(Record::Row)
        .u16(row)
        .u16(cells.empty() ? 0 : cells.front().column())
        .u16(cells.empty() ? 0 : cells.back().column() + 1);
    records.u16(std::min(run.size, kHighestRow)).u32(0);
    // A hidden row is marked by bit 5, while the height above stays run.size, so it is not lost.
    // Bit 6 marks a height that is not automatic, bit 7 a format of the row's own.
    records.u16(AtBit(0, run.level) | AtBit(4, run.collapsed) | AtBit(5, run.shownSize() <= 0) |
                AtBit(6, !run.autoFlag) | AtBit(7, format != kDefaultXF) | AtBit(8, true));
    records.u16(format);
}

// [MS-XLS] 2.4.90
void WriteDimensions(BiffRecordWriter& records, const xlsCellRange& used) {
    // The ends are exclusive: rows 2 to 9 give 2 and 10. A negative start is raised to 0.
    records.beginRecord(Record::Dimensions).u32(std::max(used.firstRow, 0)).u32(used.lastRow + 1);
    records.u16(std::clamp(used.firstCol, 0, kLastBiffColumn))
        .u16(std::min(used.lastCol, kLastBiffColumn) + 1)
        .u16(0);
}

// The number of digits that is read as this width, or the nearest one.
int32_t DefaultDigitsOf(const xlsCharMetrics& metrics, int32_t twips) {
    constexpr int32_t kUsualDigits = 8, kMostDigits = 255;
    if (metrics.defaultWidthFor(kUsualDigits) == twips) return kUsualDigits;
    // Character units are 1/256 of a digit, and one digit is taken off: 2432 units are 9 whole
    // digits, which gives 8.
    return std::clamp(metrics.toCharUnits(twips) / kWidthUnitsPerDigit - 1, 0, kMostDigits);
}

}  // namespace

// [MS-XLS] 2.4.99 DxGCol, if the number of digits is not exact.
void WriteDefaultWidth(BiffRecordWriter& records, const xlsSheet& sheet) {
    const xlsCharMetrics metrics = xlsCharMetrics::ofFile(sheet.workbook());
    const int32_t width = sheet.colRuns.defaultSize();
    if (metrics.defaultWidthFor(DefaultDigitsOf(metrics, width)) != width)
        records.beginRecord(Record::DxGCol).u16(metrics.toCharUnits(width));
}

// [MS-XLS] 2.4.53
void WriteColumns(BiffRecordWriter& records, SaveState& save, const xlsSheet& sheet) {
    const xlsCharMetrics metrics = xlsCharMetrics::ofFile(save.workbook);
    const auto widthOf = [&](int32_t twips) {
        return std::clamp<int32_t>(metrics.toCharUnits(twips), 0, UINT16_MAX);
    };
    records.beginRecord(Record::DefColWidth).u16(DefaultDigitsOf(metrics, sheet.colRuns.defaultSize()));
    for (const xlsSegment& run : sheet.colRuns.segments()) {
        // Columns with the look of the default need no record, since DefColWidth covers them.
        if (run.firstIndex > kLastBiffColumn || LooksAlike(run, sheet.colRuns.defaultFormat())) continue;
        records.beginRecord(Record::ColInfo)
            .u16(run.firstIndex)
            .u16(std::min(run.lastIndex, kLastBiffColumn))
            .u16(widthOf(run.size))
            .u16(save.styles.numberOf(run.xf));
        // Bit 0 hides the columns; the width before it is run.size, so it survives. Bit 1 says
        // that the width differs from the default.
        records
            .u16(AtBit(0, run.shownSize() <= 0) | AtBit(1, true) | AtBit(8, run.level) |
                 AtBit(12, run.collapsed))
            .u16(0);
    }
}

void WriteRows(BiffRecordWriter& records, SaveState& save, const xlsSheet& sheet) {
    WriteDimensions(records, sheet.cells.getUsedRange());
    save.isTruncated |= HasValuesBeyond(sheet, kLastBiffColumn);

    const RunFormat usual = UsualRunOf(sheet.rowRuns);
    BiffCellWriter cells(records, save, sheet);
    // Goes through all rows of the sheet, as a row below the last cell can still have its own
    // height or format.
    for (int32_t first = 0; first < kRowCount; first += kRowsPerBlock) {
        for (int32_t row = first; row < first + kRowsPerBlock; ++row) {
            const xlsSegment& run = sheet.rowRuns.seek(row);
            if (!CellsOf(sheet, row).empty() || !LooksAlike(run, usual))
                WriteRow(records, row, run, save.styles.numberOf(run.xf), CellsOf(sheet, row));
        }
        // Not the end of the loop: later blocks have no cells, but may still need Row records.
        if (first >= sheet.cells.rowCount()) continue;
        for (int32_t row = first; row < first + kRowsPerBlock; ++row)
            cells.writeRow(row, CellsOf(sheet, row));
        ProgressTick();
        YieldToNextTask();
    }
}

}  // namespace kx::xls

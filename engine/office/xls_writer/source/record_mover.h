// Updates the cell references in records that are copied from the original XLS file to the present positions
// of the cells.
#pragma once

#include <map>
#include <optional>
#include <vector>

#include "engine/common/stream/byte_reader.h"
#include "engine/common/stream/byte_writer.h"
#include "engine/office/xls/record_ids.h"
#include "engine/office/xls_writer/source/source_formula.h"

namespace kx::xls {

class RecordMover {
public:
    // For the records of `sheet`, in the order of the file; null for those of the globals.
    RecordMover(const sheet::SourceCells& cells, const SourceFormulas& formulas,
                const sheet::SourceSheet* sheet)
        : m_cells(cells), m_formulas(formulas), m_sheet(sheet), m_target(sheet ? sheet->sheet : nullptr) {}
    // For its conditional formats and validation, as far as their cells have been moved to `target`. The
    // numbers of the formats are raised by `numbersInUse`.
    RecordMover(const sheet::SourceCells& cells, const SourceFormulas& formulas,
                const sheet::SourceSheet& sheet, const sheet::xlsSheet& target, uint16_t numbersInUse)
        : m_cells(cells),
          m_formulas(formulas),
          m_sheet(&sheet),
          m_target(&target),
          m_numbersInUse(numbersInUse) {}

    // Returns false when all its cells have been deleted. Throws DamagedData.
    bool move(Record id, std::vector<uint8_t>& data);

private:
    using Move = bool (RecordMover::*)();
    struct Row;
    static const Row kMoves[];

    // Data shared by the rules of one CondFmt record.
    struct Rule {
        sheet::xlsCellRange bounds = sheet::xlsCellRange::unset();
        std::optional<sheet::SourceCells::KeptCell> cell;
    };

    ByteWriter& copy(size_t count) { return m_out.bytes(m_in.bytes(count)); }
    uint8_t copyU8();
    uint16_t copyU16();
    sheet::xlsCellRange readRange();
    std::optional<sheet::xlsCellRange> onThisSheet(
        const std::optional<sheet::SourceCells::Place>& place) const;
    std::optional<sheet::xlsCellRange> rangeToday(const sheet::xlsCellRange& range) const;
    std::vector<sheet::xlsCellRange> readRanges(size_t count);
    std::vector<sheet::xlsCellRange> readRuleRanges(size_t count,
                                                    std::optional<sheet::SourceCells::KeptCell>& kept);
    void moveFormula(size_t size, const std::optional<sheet::SourceCells::KeptCell>& cell);

    bool moveFormatHead();
    bool moveWideFormatHead();
    bool moveFormat();
    bool moveWideFormat();
    bool moveFormatExtension();
    void moveThreshold();
    void moveThresholds(size_t sizeBehindEach);
    bool moveValidation();
    bool movePivotTable();
    bool moveSourceRange();
    bool moveFilter();
    bool moveScenarioResults();
    bool moveScenario();
    bool moveFeature();
    bool moveTable();
    bool movePhonetics();
    bool moveBreaks(sheet::ShiftAxis axis);
    bool moveRowBreaks() { return moveBreaks(sheet::ShiftAxis::Vertical); }
    bool moveColumnBreaks() { return moveBreaks(sheet::ShiftAxis::Horizontal); }

    const sheet::SourceCells& m_cells;
    const SourceFormulas& m_formulas;
    const sheet::SourceSheet* m_sheet;
    const sheet::xlsSheet* m_target;
    uint16_t m_numbersInUse = 0;
    ByteReader m_in;
    ByteWriter m_out;
    Rule m_rule;                       // of the last CondFmt or CondFmt12 record
    std::map<uint16_t, Rule> m_rules;  // by their numbers in the file
};

}  // namespace kx::xls

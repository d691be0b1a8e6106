// Reads an XLS workbook: at once what all sheets share, and each sheet when the workbook asks for it.
//
// A record that is damaged is left out and the rest is read. Where that loses cells, the workbook counts as
// cut. Most records that the workbook has no place for stay in the file, for a save to take over
// (xls_writer/source).
#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/office/xls/drawing_reader.h"
#include "engine/office/xls/link_table.h"
#include "engine/sheet/layout/char_metrics.h"
#include "engine/sheet/model/partial_source.h"

namespace kx::xls {

// From the stream "Workbook" or "Book". Throws EngineError where it is none, ends before its sheets are
// listed, or needs another password.
// `file` is the compound file that it lies in: a save takes over what else there is.
std::unique_ptr<sheet::xlsWorkbook> ReadXlsWorkbook(std::shared_ptr<CStream> stream,
                                                    std::shared_ptr<CStream> file = nullptr);

// A formula that the engine cannot calculate, such as one with a function that it does not know. Its cell has
// the result alone.
struct UnreadFormula {
    sheet::CellPosition cell;  // in the file
    size_t tokenLength;
    std::vector<uint8_t> bytes;  // the tokens, and behind them the data of array constants
    sheet::xlsOperand result;
};

// What the sheets need of the file and of its globals. The workbook owns it.
class BiffReader : public sheet::PartialWorkbookSource {
public:
    BiffReader(sheet::xlsWorkbook& workbook, std::shared_ptr<CStream> stream, BiffVersion version)
        : workbook(workbook),
          records(std::move(stream), version),
          cells(workbook),
          links(workbook, cells),
          drawings(*this) {}

    sheet::xlsWorkbook& workbook;
    std::shared_ptr<CStream> file;  // the compound file
    BiffRecordStream records;
    sheet::SourceCells cells;
    LinkTable links;
    BiffDrawingReader drawings;
    sheet::xlsCharMetrics metrics;
    HeapVector<RichText> sharedStrings;
    // Where they begin in the stream, in the order of the file.
    std::vector<size_t> sheetPositions;
    int32_t unreadSheetCount = 0;
    std::unordered_map<const sheet::xlsSheet*, std::vector<UnreadFormula>> unreadFormulas;

    // The default for one that the file has not defined.
    sheet::XFIndex knownXF(uint32_t index) const {
        return static_cast<sheet::XFIndex>(
            workbook.formats.has(static_cast<int32_t>(index)) ? index : sheet::kDefaultXF);
    }

    void loadSheet(sheet::xlsSheet& sheet) override;
    DocumentProperties properties() const override;
};

// Whether the current record is one of the settings of calculation, which are in globals and sheets alike.
bool ReadCalculationRecord(BiffRecordStream& records, sheet::CalculationSettings& settings);

}  // namespace kx::xls

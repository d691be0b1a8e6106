// Reads an XLS workbook: at once what all sheets share, and each sheet when the workbook asks for it.
//
// A record that is damaged is left out and the rest is read. Where that loses cells, the workbook counts as
// cut.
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
std::unique_ptr<sheet::xlsWorkbook> ReadXlsWorkbook(std::shared_ptr<CStream> stream);

// What the sheets need of the file and of its globals. The workbook owns it.
class BiffReader : public sheet::PartialWorkbookSource {
public:
    BiffReader(sheet::xlsWorkbook& workbook, std::shared_ptr<CStream> stream, BiffVersion version)
        : workbook(workbook), records(std::move(stream), version), links(workbook), drawings(*this) {}

    sheet::xlsWorkbook& workbook;
    BiffRecordStream records;
    LinkTable links;
    BiffDrawingReader drawings;
    sheet::xlsCharMetrics metrics;
    HeapVector<RichText> sharedStrings;
    // Of the sheets that are yet to be read, where they begin in the stream.
    std::unordered_map<const sheet::xlsSheet*, size_t> sheetPositions;

    // The default for one that the file has not defined.
    sheet::XFIndex knownXF(uint32_t index) const {
        return static_cast<sheet::XFIndex>(
            workbook.formats.has(static_cast<int32_t>(index)) ? index : sheet::kDefaultXF);
    }

    void loadSheet(sheet::xlsSheet& sheet) override;
};

// Whether the current record is one of the settings of calculation, which stand in globals and sheets alike.
bool ReadCalculationRecord(BiffRecordStream& records, sheet::CalculationSettings& settings);

}  // namespace kx::xls

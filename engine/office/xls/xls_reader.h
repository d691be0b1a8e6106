// Reads an XLS workbook: the global data immediately, and each sheet when the workbook needs it.
//
// Damaged records are skipped. If that loses cells, the workbook is marked as truncated. Most unsupported
// records are copied from the file when the workbook is saved (xls_writer/source).
#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/office/xls/drawing_reader.h"
#include "engine/office/xls/link_table.h"
#include "engine/sheet/layout/char_metrics.h"
#include "engine/sheet/model/partial_source.h"

namespace kx::xls {

// `stream` is "Workbook" or "Book". Throws EngineError if it is invalid, ends before the list of sheets, or
// needs another password. `file` is the compound file that contains it, whose other streams are copied when
// the workbook is saved.
std::unique_ptr<sheet::xlsWorkbook> ReadXlsWorkbook(std::shared_ptr<CStream> stream,
                                                    std::shared_ptr<CStream> file = nullptr);

// A formula that the engine cannot calculate, such as one with an unknown function. Its cell has only the
// result.
struct UnreadFormula {
    sheet::CellPosition cell;  // in the file
    size_t tokenLength;
    std::vector<uint8_t> bytes;  // the tokens, followed by the data of array constants
    sheet::xlsOperand result;
};

// The open file with its global data, for reading the sheets. Owned by the workbook.
class BiffReader : public sheet::PartialWorkbookSource {
public:
    BiffReader(sheet::xlsWorkbook& workbook, std::shared_ptr<CStream> stream, BiffVersion version)
        : PartialWorkbookSource(workbook),
          workbook(workbook),
          records(std::move(stream), version),
          links(workbook, cells),
          drawings(*this) {}

    sheet::xlsWorkbook& workbook;
    std::shared_ptr<CStream> file;  // the compound file
    BiffRecordStream records;
    LinkTable links;
    BiffDrawingReader drawings;
    sheet::xlsCharMetrics metrics;
    HeapVector<RichText> sharedStrings;
    int32_t formatCount = 0;  // without the built-in ones that the workbook adds
    // The positions of the sheets in the stream, in the order of the file.
    std::vector<size_t> sheetPositions;
    bool hasSearchedSheets = false;
    int32_t unreadSheetCount = 0;
    std::unordered_map<const sheet::xlsSheet*, std::vector<UnreadFormula>> unreadFormulas;

    // Returns the default format for an undefined index.
    sheet::XFIndex knownXF(int32_t index) const {
        return index < formatCount ? static_cast<sheet::XFIndex>(index) : sheet::kDefaultXF;
    }

    // Where the records of this sheet begin, or of the one that it was copied from.
    size_t positionOf(const sheet::SourceSheet& sheet) const;
    // For a file that lists other positions: finds the sheets one after the other. Searches only once.
    void findSheets();
    void loadSheet(sheet::xlsSheet& sheet) override;
    DocumentProperties properties() const override;
    void sheetWasCopied(const sheet::xlsSheet& original, sheet::xlsSheet& copy) override {
        cells.addCopy(original, copy);
    }
};

// Reads the current record if it is a calculation setting, and returns whether it is. These are in globals
// and sheets.
bool ReadCalculationRecord(BiffRecordStream& records, sheet::CalculationSettings& settings);

}  // namespace kx::xls

// Any bytes as a workbook: all sheets are read, every value is shown, every formula printed, and the first
// cells and drawings are painted; then it is saved in both formats. What was saved must open.
#pragma once

#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/office/workbook_file.h"
#include "engine/office/workbook_save.h"
#include "engine/sheet/model/cells/cell_text.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/view/sheet_view.h"
#include "tests/fuzz/fuzz_run.h"
#include "tests/fuzz/scratch_file.h"

namespace kx {

inline void ShowSheet(const sheet::xlsWorkbook& workbook, sheet::xlsSheet& sheet) {
    sheet::xlsFormattedText shown;
    sheet.cells.forEachCell(sheet::xlsCellRange::wholeSheet(),
                            [&](int32_t row, int32_t col, const sheet::xlsCell& cell) {
                                formatCell(workbook, cell, shown);
                                getEditText(sheet, row, col);
                                sheet.findMergedRange(row, col);
                            });
    if (EngineBitmap page; page.create(200, 200)) paintSheetPiece(sheet, {.zoom = 25}, page);
}

inline int FuzzWorkbook(std::shared_ptr<CStream> file) {
    return FuzzRun([&] {
        const std::unique_ptr<sheet::xlsWorkbook> workbook = WorkbookOpen(std::move(file));
        workbook->loadAllSheets();
        for (int32_t index = 0; index < workbook->getNameCount(); ++index)
            workbook->getName(index)->getFormulaText();
        for (const auto& sheet : workbook->sheets()) ShowSheet(*workbook, *sheet);
        workbook->recalculate();
        for (WorkbookFormat format : {WorkbookFormat::xls, WorkbookFormat::xlsx}) {
            const ScratchFile saved("-saved");
            WorkbookSave(*workbook, saved.path(), format);
            try {
                WorkbookOpen(saved.path())->loadAllSheets();
            } catch (const EngineError& error) {
                if (error.code() != kErrorOutOfMemory) __builtin_trap();
            }
        }
    });
}

}  // namespace kx

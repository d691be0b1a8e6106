// Opens a workbook, reads all sheets, shows every value, prints every formula and paints the first drawings.
#pragma once

#include "engine/common/errors.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/office/workbook_file.h"
#include "engine/sheet/model/cells/cell_text.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/view/sheet_view.h"

namespace kx {

inline void FuzzWorkbook(std::shared_ptr<CStream> file) {
    try {
        const std::unique_ptr<sheet::xlsWorkbook> workbook = WorkbookOpen(std::move(file));
        workbook->loadAllSheets();
        for (int32_t index = 0; index < workbook->getNameCount(); ++index)
            workbook->getName(index)->getFormulaText();
        sheet::xlsFormattedText shown;
        for (const auto& sheet : workbook->sheets()) {
            sheet->cells.forEachCell(sheet::xlsCellRange::wholeSheet(),
                                     [&](int32_t row, int32_t col, const sheet::xlsCell& cell) {
                                         formatCell(*workbook, cell, shown);
                                         getEditText(*sheet, row, col);
                                         sheet->findMergedRange(row, col);
                                     });
            if (EngineBitmap page; sheet->drawings && page.create(200, 200))
                paintSheetPiece(*sheet, {.zoom = 25}, page);
        }
    } catch (const EngineError&) {
    }
}

}  // namespace kx

// The interface through which views and frames are notified of changes in a workbook.
#pragma once

#include <cstdint>

#include "engine/sheet/model/cells/cell_range.h"
#include "engine/sheet/text/string_buffer.h"

namespace kx::sheet {

class xlsShapeBase;
class xlsSheet;

// What has changed: a combination of flags.
enum ChangeKind : uint32_t {
    kWorkbookReplaced = 1,
    kWorkbookWindowChanged = 2,
    kSheetLayoutChanged = 4,  // sizes of rows and columns, or the list of sheets
    kSheetWindowChanged = 8,
    kStructuralChange = 15,  // any of these four
    kRowsChanged = 32,
    kFormulaEntered = 64,
    kSelectionChanged = 256,
};

enum ChangeDetail : uint32_t {
    kCellFormats = 1,
    kCellValues = 2,
    kCellArea = 4 | 8,  // with either, all cells must be painted again
    kNamesChanged = 4,
    kFormulaResults = 8,
    kHeadings = 16,
    kEverythingShown = 63,
    kWorkbookWindowStale = 64,
    kSheetWindowStale = 128,
    kSheetsDeleted = 256,
    kSheetsInserted = 512,
    kSheetsMoved = 1024,
};

// An area of cells, which is the same on several consecutive sheets.
struct ChangedArea {
    int32_t firstSheet = 0;
    int32_t lastSheet = 0;
    xlsCellRange cells;

    static constexpr ChangedArea everything() { return {0, kMaxSheets - 1, xlsCellRange::wholeSheet()}; }
    // The neutral element of uniting areas.
    static constexpr ChangedArea nothing() { return {kMaxSheets, -2, {kRowCount, kColumnCount, -2, -2}}; }
};

enum class ValidationVerdict : uint8_t { refuseSilently, refuse, enterUnchecked, enterAndCheckAgain };

class xlsWorkbookListener {
public:
    // `flags` are ChangeKind, `detail` ChangeDetail.
    virtual void onCellsChanged(uint32_t /*flags*/, uint32_t /*detail*/, const ChangedArea&) {}
    void onChanged(uint32_t flags, uint32_t detail) { onCellsChanged(flags, detail, ChangedArea::nothing()); }
    // Formulas were recalculated.
    virtual void onRefreshRequest() {}
    virtual void onObjectChanged(xlsShapeBase&, bool /*redraw*/, bool /*reselect*/) {}
    virtual void onSheetObjectsChanged(xlsSheet&, bool /*redraw*/, bool /*reselect*/) {}
    // The sheet is about to leave the workbook: drop all pointers to it and its parts.
    virtual void onSheetLeaving(xlsSheet&) {}
    // It was put back by undo or redo, with all its parts at their addresses.
    virtual void onSheetReturned(xlsSheet&) {}
    // An entry does not comply with the validation rule of its cell. Each listener gets the verdict of the
    // previous one, and may change the text and the message.
    virtual ValidationVerdict filterValue(xlsSheet&, CellPosition, ValidationVerdict verdict,
                                          xlsStringBuffer& /*text*/, xlsStringBuffer& /*message*/) {
        return verdict;
    }

protected:
    ~xlsWorkbookListener() = default;
};

}  // namespace kx::sheet

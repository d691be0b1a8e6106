// What the editors note for the app while they work. It is reported before the next picture of the view, and
// then forgotten, but for what moves with the view: that is reported before each.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/api/protocol/edit_reports.h"
#include "engine/common/filter_menu.h"

namespace kx {

struct PendingNotifications {
    SelectionReport selection;  // reported each time

    // Spreadsheets
    VxFilterMenus* filterMenus = nullptr;           // of the sheet whose filter runs; reported each time
    std::vector<VxFormulaRangeInfo> formulaRanges;  // reported each time
    std::optional<SheetActionResult> sheetFunction;

    // Text and slides
    std::optional<FrameResult> frameEntered;
    std::optional<FrameResult> frameLeft;
    bool notePageChanged = false;
    bool contactTextEdited = false;
    bool externalUndo = false;
    bool externalRedo = false;
    bool externalUndoDeleted = false;
    bool redoCleared = false;
    bool undoReset = false;
};

}  // namespace kx

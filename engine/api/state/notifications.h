// Notifications that the editors queue for the app. They are sent once, before the next bitmap of the view,
// except positions that change with the view, which are sent before each bitmap.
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
